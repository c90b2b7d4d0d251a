// Which special hand tags a character brings into a duel from outside: what its technique declares, kept only
// where the character's own texts speak of that technique.
import { collectCustomDuelTexts } from '../custom-texts.ts';
import { SPECIAL_HAND_TAG_LIMIT } from './hand-tags.ts';

/** The tags of all sources in one list; 无 is how a form says that there are none. */
export function normalizeDuelSpecialHandTagsForImport(...sources: unknown[]): string[] {
  return collectCustomDuelTexts(...sources)
    .filter((tag) => tag !== '无')
    .slice(0, SPECIAL_HAND_TAG_LIMIT);
}

export function buildDuelSpecialTagEvidenceText(...sources: unknown[]): string {
  return collectCustomDuelTexts(...sources).join(' ');
}

/** 璆 is the construction user's whole name, so it counts only where it stands alone. */
const CONSTRUCTION =
  /构筑术式|真球|液态金属|昆虫铠甲|萨伦蒂|布莉丝|kelmaris|construction\s+sorcery|(?<![^\s、，,;；|/／])璆(?![^\s、，,;；|/／])/i;
const BLOOD =
  /zozo|穿血|血刃|zodi|超新星|血锁|血茧|阿布雷|abrevoth|多纳维贾索米|多納維賈索米|blood\s+manipulation/i;

export const hasDuelConstructionTechniqueEvidence = (text: string): boolean => CONSTRUCTION.test(text);
export const hasDuelBloodTechniqueEvidence = (text: string): boolean => BLOOD.test(text);

/** Seven families are dealt only to those who have the technique. */
const EVIDENCE_OF_TAGS: ReadonlyMap<string, RegExp> = new Map([
  ['construction', CONSTRUCTION],
  ['blood_manipulation', BLOOD],
  [
    'ten_shadows',
    /duraz|zud|十影|达弗雷伊斯|ysquell|维斯特哈|布丽默拉|布麗默拉|blimmerath|ten[_\s-]?shadows/i,
  ],
  ['projection_sorcery', /投射咒法|投射术式|二十四帧|帧率|瑟斯洛|赫米斯|projection\s+sorcery/i],
  ['star_rage', /星之怒|虚拟质量|佩尔德|黑洞|格沃特普雷|star\s+rage/i],
  ['limitless', /zov|柯特罗|[苍赫茈紫]|limitless|infinity/i],
  ['shrine', /汀瑞坎|凯维斯坦|摩沃恩|捌|斩击|shrine|cleave|dismantle/i],
]);

export function sanitizeDuelSpecialHandTagsForTechnique(tags: unknown, evidenceText: string): string[] {
  return normalizeDuelSpecialHandTagsForImport(tags).filter(
    (tag) => EVIDENCE_OF_TAGS.get(tag)?.test(evidenceText) ?? true,
  );
}

const BREZZIC = /布雷齐|brezzic/i;
const HIS_TECHNIQUE = /幻兽琥珀|电荷咒力|雷电咒力|一次性释放|mythical[_\s-]?beast[_\s-]?amber/i;
const HOLLOW_BASKET = /dudi|萦霜匣|縈霜匣|梅洛瓦|空篮|空籃|反领域能力|hollow[_\s-]?wicker[_\s-]?basket/i;

/** 布雷齐 is known by his name, his technique and his answer to domains; each tells of other cards. */
export function getBrezzicSpecialHandTagsByEvidence(...sources: unknown[]): string[] {
  const evidence = buildDuelSpecialTagEvidenceText(...sources);
  const isBrezzic = BREZZIC.test(evidence);
  return [
    ...(isBrezzic || HIS_TECHNIQUE.test(evidence) ? ['mythical_beast_amber', 'brezzic_mythical_beast'] : []),
    ...(isBrezzic || HOLLOW_BASKET.test(evidence) ? ['hollow_wicker_basket'] : []),
  ];
}
