// The sentence of a round's event, made of short phrases from the two fighters' profiles.
import { includesAny } from '../../base/text.ts';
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

export function buildDuelProfileCombatHooks(profile: Described = {}): DuelCombatHooks {
  const { flags = [], loadout = [], specialTerms = [], survivalRounds } = profile;
  // Its name alone: what follows it describes the technique, and would not fit into a sentence.
  const [techniqueName] = (profile.techniqueText ?? '').split(' / ');
  const technique = cleanDuelNarrativeHook(techniqueName, ['未记录']);
  const domain = cleanDuelNarrativeHook(profile.domainProfile, ['无领域', '未记录']);
  // The gauntlet's boss has a remark for developers in its place.
  const resource = cleanDuelNarrativeHook([...loadout, profile.externalResource].filter(Boolean).join('、'), [
    '无',
    'boss-only',
  ]);
  const traits = cleanDuelNarrativeHook(profile.innateTraits?.join('、'));
  const terms = cleanDuelNarrativeHook(specialTerms.map(({ name }) => name).join('、'));
  const winPath = cleanDuelNarrativeHook(profile.winPaths?.[0]);
  const risk = cleanDuelNarrativeHook(profile.risks?.[0]);

  const build = (profile.axes?.body ?? 0) >= 7 ? '高强度肉体与近身压迫' : '';
  const barrier = flags.includes('antiDomain') ? '反领域手段' : '';
  const endurance = survivalRounds ? `耐活 ${survivalRounds} 回合` : '';
  return {
    primary: technique || domain || resource || traits || winPath,
    technique,
    domain,
    resource,
    traits,
    body: includesAny(traits, BODY_WORDS) ? traits : build,
    counter: terms || COUNTER_FLAGS.find(([flag]) => flags.includes(flag))?.[1] || winPath,
    defense: domain || barrier || endurance || risk,
    rule: terms || traits || winPath,
    winPath,
    risk,
  };
}

/** Short enough to stand in a sentence; empty when it holds one of the phrases that mean "none". */
function cleanDuelNarrativeHook(value = '', blocked: readonly string[] = []): string {
  const text = value.replace(/\s+/g, ' ').trim().slice(0, 1200);
  if (includesAny(text, blocked)) return '';
  return text.length > LONGEST_HOOK ? `${text.slice(0, LONGEST_HOOK)}...` : text;
}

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
