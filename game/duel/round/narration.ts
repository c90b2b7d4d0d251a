// The sentence of a round's event, made of short phrases from the two fighters' profiles.
import { distinct } from '../../base/lists.ts';
import { includesAny } from '../../base/text.ts';
import { leavesDomainOut } from '../domain-declaration.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import type { DuelTactic } from '../tactics/tactics.ts';
import type { DuelCharacterProfile, DuelEventKind } from '../types.ts';

/** What a fighter attacks with, defends with, wins by ...; empty where his profile says nothing. */
export type DuelCombatHooks = Record<
  | 'primary'
  | 'technique'
  | 'domain'
  | 'resource'
  | 'traits'
  | 'body'
  | 'counter'
  | 'defense'
  | 'rule'
  | 'winPath'
  | 'risk',
  string
>;

/** A profile, or a summary of one that says how he may win and what he risks. */
type Described = Partial<DuelCharacterProfile> & { winPaths?: readonly string[]; risks?: readonly string[] };

/** Only what can stand in the sentences below: a name, not a remark about it, and no "none" by any name. */
export function buildDuelProfileCombatHooks(profile: Described = {}): DuelCombatHooks {
  const { flags = [], loadout = [], externalResource = '', specialTerms = [], survivalRounds } = profile;
  const technique = cleanDuelNarrativeHook([beforeRemark(profile.techniqueText)]);
  const domain = cleanDuelNarrativeHook([nameDomain(profile.domainProfile)]);
  const resource = cleanDuelNarrativeHook(
    [...loadout, ...externalResource.split(/[；;]/)].filter((thing) => !thing.includes(REMARK)),
  );
  const named = listNames(profile.innateTraits).filter((trait) => !DESCRIBES.test(trait));
  const traits = cleanDuelNarrativeHook(named);
  const terms = cleanDuelNarrativeHook(specialTerms.map(({ name }) => name));
  const winPath = cleanDuelNarrativeHook(profile.winPaths?.slice(0, 1));
  const risk = cleanDuelNarrativeHook(profile.risks?.slice(0, 1));

  const strength = cleanDuelNarrativeHook(named.filter((trait) => includesAny(trait, BODY_WORDS)));
  const build = (profile.axes?.body ?? 0) >= 7 ? '高强度肉体与近身压迫' : '';
  const barrier = flags.includes('antiDomain') ? '反领域手段' : '';
  const endurance = survivalRounds ? `耐活 ${survivalRounds} 回合` : '';
  return {
    primary: technique || domain || resource || traits || winPath,
    technique,
    domain,
    resource,
    traits,
    body: strength || build,
    counter: terms || COUNTER_FLAGS.find(([flag]) => flags.includes(flag))?.[1] || winPath,
    defense: domain || barrier || endurance || risk,
    // Many list their technique among their traits, and the sentence has named it by then.
    rule: terms || cleanDuelNarrativeHook(named.filter((trait) => trait !== technique)) || winPath,
    winPath,
    risk,
  };
}

/** Short enough to stand in a sentence; empty when there is nothing to name. */
function cleanDuelNarrativeHook(names: readonly string[] = []): string {
  const text = listNames(names).join('、');
  return text.length > LONGEST_HOOK ? `${text.slice(0, LONGEST_HOOK)}...` : text;
}

function listNames(texts: readonly string[] = []): string[] {
  const names = texts.map((text) =>
    text.slice(0, LONGEST_NAME).replace(ASIDE, '').replace(/\s+/g, ' ').trim(),
  );
  return distinct(names.filter((name) => !SAYS_NOTHING.test(name)));
}

const ASIDE = /（[^）]*）|。$/g;
/** The resource of the gauntlet's boss is a remark for developers. */
const SAYS_NOTHING =
  /未记录|boss-only|^(?:none|自定义|[^\p{L}\p{N}]*)$|^(?:暂?无|没有)(?:术式|领域|特质|$)|^(?:强度 |网站导出)/iu;
const REMARK = ' / ';
const beforeRemark = (text = ''): string => text.split(REMARK)[0] ?? '';

/** "领域展开：" comes before a domain's own name, or before a list of what a nameless one does. */
function nameDomain(text = ''): string {
  if (leavesDomainOut(text)) return '';
  const [kind = '', own = ''] = beforeRemark(text).split(/[：:]([^：:，、。]*)/);
  return own && !/类|必中|增幅|自动攻击|网站导出/.test(own) ? own : kind;
}

/** A trait that is a clause, a kind, or says how much or how little there is. Any other short one is a name. */
const DESCRIBES = /.{6}|很|得|被.*着|未(?!来)|不太|比较|非常|彻底|一般|懒惰|^没有|[差弱类]$/;

export function buildDuelRoundDetail(
  actor: DuelCharacterProfile,
  opponent: DuelCharacterProfile,
  kind: Exclude<DuelEventKind, 'backfire'>,
): string {
  return SENTENCES[kind](castOf(actor), castOf(opponent));
}

/** The owner of the tactic gives the other his opening. */
export function buildDuelTacticBackfireDetail(
  owner: DuelCharacterProfile,
  opponent: DuelCharacterProfile,
  { label }: DuelTactic,
): string {
  const [a, o] = [castOf(owner), castOf(opponent)];
  return `${a.name} 选择${label}时暴露节奏，${o.name}用${o.counter || o.primary || '反制'}绕开${a.primary || '主攻路线'}。`;
}

const LONGEST_HOOK = 42;
/** With its asides: each “（” is followed to its end, and a stranger may have written nothing else. */
const LONGEST_NAME = 400;
const BODY_WORDS = ['天与', '体术', '黑闪', '肉体', '暴君', '速度', '力量', '戈瓦什', '温莉丝'];
const COUNTER_FLAGS = [
  ['techniqueNullification', '接触破术'],
  ['techniqueDisruption', '术式干扰'],
  ['domainSureHitInvalid', '规避领域必中'],
  ['soulDamage', '灵魂伤害'],
] as const;

type Cast = DuelCombatHooks & { name: string };

const castOf = oncePerFighter(
  (profile): Cast => ({ ...buildDuelProfileCombatHooks(profile), name: profile.name }),
);

/** Of the actor `a` and the opponent `o`. */
const SENTENCES: Readonly<Record<Exclude<DuelEventKind, 'backfire'>, (a: Cast, o: Cast) => string>> = {
  initiative: (a, o) =>
    `${a.name} 以${a.primary || '咒力节奏'}抢先铺开攻势，迫使${o.name}用${o.defense || '防守和走位'}拆解第一波压制。`,
  technique: (a, o) =>
    `${a.name} 把${a.technique || '术式'}压进有效距离，利用${a.rule || '咒力操作'}撬开${o.name}的防线。`,
  melee: (a, o) =>
    `${a.name} 靠${a.body || '体术和咒力强化'}贴身交换，逼得${o.name}的${o.primary || '主轴'}难以完整展开。`,
  resource: (a) =>
    `${a.name} 调动${a.resource || '装备、式神或外部资源'}介入战场，把一次正面交换改成多点压迫。`,
  domain: (a, o) => `${a.name} 围绕${a.domain || '领域/反领域手段'}争夺结界主动权，压缩${o.name}的行动路线。`,
  counter: (a, o) =>
    `${a.name} 借${a.counter || '相性、扰动或反制手段'}抓到空档，让${o.name}的${o.primary || '攻势'}出现偏差。`,
  finisher: (a) =>
    `${a.name} 把${a.winPath || a.primary || '既有胜路'}压到收束点，试图在对手调整前结束交换。`,
  neutral: (a, o) =>
    `${a.name} 的${a.primary || '战斗主轴'}与${o.name}的${o.primary || '应对手段'}互相试探，双方都没有把情报交换成决定性收益。`,
};
