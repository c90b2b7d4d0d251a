// The tags and families that a player's own character gets for its technique. Only the technique fields teach one,
// and only by a whole name: a domain, a tool or a note that mentions a technique does not.

import { isRecord, type JsonRecord } from '../../../base/json.ts';
import { distinct } from '../../../base/lists.ts';
import type { TextTest } from '../../../base/text-tests.ts';
import { splitCustomDuelList } from '../../../character/custom-texts.ts';
import {
  buildDuelSpecialTagEvidenceText,
  hasDuelBloodTechniqueEvidence,
  hasDuelConstructionTechniqueEvidence,
} from '../../../character/hand-tags/hand-tag-evidence.ts';
import { state } from '../../../state/state.ts';
import { uniqueFeatureList } from '../../feature-text.ts';
import { LIMITLESS_ATTACKS } from '../evaluation/renown.ts';
import { normalizeCustomDuelSpecialHandTags, type TextSource } from './tag-lists.ts';

/** What was typed, or what was picked in the definition library. */
type TechniqueSource = TextSource | Readonly<JsonRecord> | readonly Readonly<JsonRecord>[];

export function inferCustomDuelTechniqueSpecialHandTags(...sources: TechniqueSource[]): string[] {
  const names = listTechniqueNames(sources);
  const tokens = toTokens(names);
  const ofProfiles = Object.entries(state.strength?.techniqueProfiles ?? {}).flatMap(([key, profile]) => {
    const { displayName, owner, domainName, specialHandTags, 特殊手札, specialHandTag, specialTag } = profile;
    const aliases = normalizeCustomDuelSpecialHandTags(
      key,
      displayName,
      owner,
      domainName,
      specialHandTags,
      特殊手札,
    );
    const isNamed = aliases.some((alias) => tokens.has(toLookupText(alias)));
    return isNamed
      ? normalizeCustomDuelSpecialHandTags(specialHandTags, 特殊手札, specialHandTag, specialTag)
      : [];
  });
  // A record's names count as evidence too, and a text counts whole, beyond its first twelve items.
  const evidence = buildDuelSpecialTagEvidenceText(
    sources.flat().filter((source) => typeof source === 'string'),
    names,
  );
  return sanitizeCustomDuelTechniqueSpecialHandTags([...ofProfiles, ...familiesOf(tokens)], evidence);
}

/** Whether it deals the cards of a technique, whoever has that. */
export function isTechniqueTag(tag: string): boolean {
  return Object.values(state.strength?.techniqueProfiles ?? {}).some(({ specialHandTags }) =>
    specialHandTags?.includes(tag),
  );
}

export function inferCustomDuelTechniqueFamilies(text: string): string[] {
  return familiesOf(toTokens(splitCustomDuelList(text)));
}

/** Seven techniques keep their tag only where the evidence names them. */
export function sanitizeCustomDuelTechniqueSpecialHandTags(
  tags: readonly string[],
  evidence: string,
): string[] {
  return normalizeCustomDuelSpecialHandTags(tags).filter(
    (tag) => EVIDENCE_OF_TAGS.get(tag)?.(evidence) ?? true,
  );
}

const says =
  (...patterns: RegExp[]): TextTest =>
  (text) =>
    patterns.some((pattern) => pattern.test(text));

const EVIDENCE_OF_TAGS: ReadonlyMap<string, TextTest> = new Map([
  ['construction', hasDuelConstructionTechniqueEvidence],
  ['blood_manipulation', hasDuelBloodTechniqueEvidence],
  ['ten_shadows', says(/duraz|zud|十影|维斯特哈|布丽默拉|blimmerath|ten[_\s-]?shadows/i)],
  ['projection_sorcery', says(/投射术式|投射咒法|二十四帧|帧率|瑟斯洛|赫米斯|projection\s+sorcery/i)],
  ['star_rage', says(/星之怒|虚拟质量|佩尔德|黑洞|格沃特普雷|star\s+rage/i)],
  ['limitless', says(/zov|瑟拉顿|limitless|infinity/i, LIMITLESS_ATTACKS)],
  ['shrine', says(/汀瑞坎|凯维斯坦|摩沃恩|斩击|捌|morvane|shrine|cleave|dismantle/i)],
]);

const FAMILIES: readonly { aliases: readonly string[]; words: readonly string[] }[] = [
  {
    aliases: ['zov', 'zov术式', 'limitless', 'serathune', 'infinity'],
    words: ['limitless', 'ketrow_limitless', 'zov'],
  },
  { aliases: ['六眼', 'sixeyes'], words: ['six_eyes', '六眼'] },
  { aliases: ['duraz', 'zud', '十影', 'tenshadows'], words: ['ten_shadows', 'duraz'] },
  { aliases: ['汀瑞坎', 'shrine', 'morvaneslash'], words: ['shrine', '汀瑞坎'] },
];

function familiesOf(tokens: ReadonlySet<string>): string[] {
  return distinct(
    FAMILIES.flatMap(({ aliases, words }) => (aliases.some((alias) => tokens.has(alias)) ? words : [])),
  );
}

const NAME_FIELDS = ['id', 'key', 'value', 'name', 'label', 'displayName'];

function listTechniqueNames(sources: readonly TechniqueSource[]): string[] {
  return sources
    .flat()
    .flatMap((source) =>
      isRecord(source)
        ? uniqueFeatureList(NAME_FIELDS.map((field) => source[field]))
        : splitCustomDuelList(source),
    );
}

function toTokens(names: readonly string[]): Set<string> {
  return new Set(names.map(toLookupText).filter(Boolean));
}

/** The middle dot stays: "zov·改" is another technique than "zov". */
function toLookupText(name: string): string {
  return name.toLowerCase().replace(/[\s"'`“”‘’()[\]{}<>（）【】《》:：;；,，、/／\\|._-]/g, '');
}
