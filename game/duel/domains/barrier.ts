// The form of a domain: what kind of barrier it has, how complete that is, and how it takes each answer.
// What a profile leaves unsaid is worked out from its words.
import { listOf, readKey, recordOf } from '../../base/json.ts';
import { includesAny } from '../../base/text.ts';
import { authoredNumber, authoredText } from '../authored.ts';
import type { BarrierBehavior, DomainBarrier, DomainBarrierType, DomainCompletion } from '../types.ts';
import {
  DUEL_DOMAIN_BARRIER_LABELS,
  DUEL_DOMAIN_COMPLETION_LABELS,
  DUEL_DOMAIN_SWITCH_LABELS,
} from '../vocabulary.ts';

/** A domain as a document, a script or a foreign caller describes it. */
export type WrittenBarrier = Partial<
  Readonly<Record<keyof DomainBarrier | 'domainClass' | 'domainName' | 'effectTags', unknown>>
>;

/**
 * The three steps build on each other: the completion is inferred from the settled barrier type,
 * and the usual behaviour is looked up by both. The profile is spread first so that the settled
 * fields replace what was written. With barrierType 'closed' and nothing else, the short name
 * gives 'closed_barrier', the completion becomes 'complete', and the behaviour is the closed row
 * with a load of 1.
 */
export function normalizeDuelDomainBarrierProfile<Profile extends WrittenBarrier>(
  profile: Profile,
): Omit<Profile, keyof DomainBarrier> & DomainBarrier {
  const barrierType =
    readKey(DUEL_DOMAIN_BARRIER_LABELS, profile.barrierType) ??
    SHORT_NAMES.get(profile.barrierType) ??
    inferDuelDomainBarrierType(profile);
  const domainCompletion =
    readKey(DUEL_DOMAIN_COMPLETION_LABELS, profile.domainCompletion) ??
    inferDuelDomainCompletion(profile, barrierType);
  return {
    ...profile,
    barrierType,
    domainCompletion,
    domainSwitchability: readKey(DUEL_DOMAIN_SWITCH_LABELS, profile.domainSwitchability) ?? 'unknown',
    barrierBehavior: normalizeDuelBarrierBehavior(profile.barrierBehavior, barrierType, domainCompletion),
  };
}

/**
 * The written type is searched along with the other words, so a phrase that is neither a key nor a
 * short name can still decide. Rows are tried in order: a name with both 未完成 and 规则 in it gives
 * 'incomplete_barrier', because that row stands before the rule row.
 */
export function inferDuelDomainBarrierType(profile: WrittenBarrier): DomainBarrierType {
  const text = joinWords(profile, profile.barrierType);
  return BARRIER_WORDS.find(([, words]) => includesAny(text, words))?.[0] ?? 'unknown';
}

/**
 * The tests run from the strongest claim to the weakest, and the first that fits ends the search.
 * An incomplete barrier type therefore settles it before any word such as 不稳定 is looked at.
 */
export function inferDuelDomainCompletion(
  profile: WrittenBarrier,
  barrierType: DomainBarrierType,
): DomainCompletion {
  const text = joinWords(profile, profile.domainCompletion);
  if (barrierType === 'incomplete_barrier' || /incomplete|未完成|不完全|维斯特哈/.test(text))
    return 'incomplete';
  // Tested before the rule barrier below, so a rule domain that calls itself 不稳定 is 'unstable' and
  // not 'conditional', which later costs it the extra load factor of 1.12.
  if (/unstable|不稳定/.test(text)) return 'unstable';
  if (barrierType === 'rule_barrier' || /conditional|jackpot|rule_trial|规则|审判|赞德洛|佩利索/.test(text))
    return 'conditional';
  // With no telling word, an open, closed or hybrid barrier is taken to be complete; an unknown or
  // pseudo one claims nothing.
  return barrierType === 'unknown' || barrierType === 'pseudo_domain' ? 'unknown' : 'complete';
}

/**
 * Each field falls back on its own, so a profile may write a single number and keep the rest of
 * its row. An empty text counts as unwritten. The fallbacks depend on type and completion, which
 * must be settled before this is called.
 */
export function normalizeDuelBarrierBehavior(
  written: unknown,
  barrierType: DomainBarrierType,
  domainCompletion: DomainCompletion,
): BarrierBehavior {
  const given = recordOf(written);
  const yields = recordOf(given.counterplayModifier);
  const usual = getDefaultDuelBarrierBehavior(barrierType, domainCompletion);
  const usualYields = usual.counterplayModifier;
  return {
    escapeDifficulty: authoredText(given.escapeDifficulty) || usual.escapeDifficulty,
    externalBreakRisk: authoredText(given.externalBreakRisk) || usual.externalBreakRisk,
    sureHitStability: authoredText(given.sureHitStability) || usual.sureHitStability,
    domainLoadModifier: authoredNumber(given.domainLoadModifier, usual.domainLoadModifier),
    counterplayModifier: {
      domainClash: authoredNumber(yields.domainClash, usualYields.domainClash),
      simpleDomain: authoredNumber(yields.simpleDomain, usualYields.simpleDomain),
      hollowWickerBasket: authoredNumber(yields.hollowWickerBasket, usualYields.hollowWickerBasket),
      zeroCeBypass: authoredNumber(yields.zeroCeBypass, usualYields.zeroCeBypass),
      physicalBreak: authoredNumber(yields.physicalBreak, usualYields.physicalBreak),
    },
  };
}

/**
 * Builds new objects on each call, so a caller that changes its behaviour or its yields does not
 * change the shared table.
 */
export function getDefaultDuelBarrierBehavior(
  barrierType: DomainBarrierType,
  domainCompletion: DomainCompletion,
): BarrierBehavior {
  const [escapeDifficulty, externalBreakRisk, sureHitStability, domainLoadModifier, yields] =
    USUAL_BEHAVIOR[getBarrierKind({ barrierType, domainCompletion })];
  const [domainClash, simpleDomain, hollowWickerBasket, zeroCeBypass, physicalBreak] = yields;
  return {
    escapeDifficulty,
    externalBreakRisk,
    sureHitStability,
    domainLoadModifier,
    counterplayModifier: { domainClash, simpleDomain, hollowWickerBasket, zeroCeBypass, physicalBreak },
  };
}

/**
 * Keys both the usual behaviour and the risk hints; a kind added here does not compile until both
 * tables have an entry for it.
 */
export type BarrierKind = 'open' | 'incomplete' | 'rule' | 'closed' | 'other';

type BarrierShape = Pick<DomainBarrier, 'barrierType' | 'domainCompletion'>;

/** What counts most about a barrier. One that is open and incomplete counts as open. */
export function getBarrierKind(shape: BarrierShape): BarrierKind {
  if (shape.barrierType === 'open_barrier') return 'open';
  if (isIncomplete(shape)) return 'incomplete';
  if (shape.barrierType === 'rule_barrier') return 'rule';
  return shape.barrierType === 'closed_barrier' ? 'closed' : 'other';
}

/**
 * Either field is enough, since a written completion can make a closed or rule barrier incomplete
 * without changing its type. The kind and the form factors share this test and so agree.
 */
export function isIncomplete({ barrierType, domainCompletion }: BarrierShape): boolean {
  return barrierType === 'incomplete_barrier' || domainCompletion === 'incomplete';
}

const SHORT_NAMES = new Map<unknown, DomainBarrierType>([
  ['closed', 'closed_barrier'],
  ['open', 'open_barrier'],
  ['incomplete', 'incomplete_barrier'],
  ['rule', 'rule_barrier'],
  ['hybrid', 'hybrid_barrier'],
  ['pseudo', 'pseudo_domain'],
]);

/** The first row with a word in the profile names its barrier. */
const BARRIER_WORDS: readonly (readonly [DomainBarrierType, readonly string[]])[] = [
  ['open_barrier', ['open_barrier', 'open_domain', '开放', '凯维斯坦']],
  ['incomplete_barrier', ['incomplete_barrier', 'incomplete_domain', '未完成', '不完全', '维斯特哈']],
  ['rule_barrier', ['rule_barrier', 'rule_trial', 'jackpot_rule', '审判', '规则', '赞德洛', '佩利索']],
  ['hybrid_barrier', ['hybrid']],
  ['pseudo_domain', ['pseudo_domain', '类领域']],
  ['closed_barrier', ['closed', '封闭', '瑟拉顿', '陶梅洛', '奥什维']],
];

type BehaviorRow = readonly [
  escapeDifficulty: string,
  breakRisk: string,
  sureHit: string,
  load: number,
  yields: readonly [clash: number, simple: number, basket: number, zeroCe: number, physical: number],
];

/**
 * The yields divide what an answer leaves of the domain, so a higher number means a barrier that
 * gives way more. A domain clash, at 0.32, leaves about 0.27 of an incomplete domain (0.32 / 1.2)
 * but about 0.36 of an open one (0.32 / 0.9).
 */
const USUAL_BEHAVIOR: Readonly<Record<BarrierKind, BehaviorRow>> = {
  open: ['medium', 'low', 'high', 1.15, [0.9, 0.82, 0.82, 0.78, 0.25]],
  incomplete: ['medium', 'high', 'low', 1.25, [1.2, 1.1, 1, 0.95, 1.3]],
  rule: ['high', 'medium', 'medium', 0.92, [1, 0.9, 0.9, 0.75, 0.75]],
  closed: ['high', 'medium', 'high', 1, [1, 0.95, 0.95, 0.85, 1]],
  other: ['medium', 'medium', 'medium', 1, [1, 1, 1, 1, 1]],
};

/**
 * The spaces keep the end of one field and the start of the next from forming a word that neither
 * contains.
 */
function joinWords({ domainClass, domainName, effectTags }: WrittenBarrier, claimed: unknown): string {
  return [domainClass, claimed, domainName, ...listOf(effectTags)].map(authoredText).join(' ');
}
