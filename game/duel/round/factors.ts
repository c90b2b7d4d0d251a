// How strongly one side leans towards each kind of event: by its fighter, its tactic, the marks that it bears and
// the cards that it has just played.
import { clamp, sum } from '../../base/numbers.ts';
import { hasDuelTrueDomainAccess } from '../domain-access.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import { getDuelActionContext } from '../resources/action-context.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { readStatusRules } from '../resources/rules.ts';
import { getDuelResourceRules } from '../rule-documents.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { getTacticOfSide } from '../tactics/modifiers.ts';
import { type DuelBattle, type DuelResource, type DuelSide, otherSide } from '../types.ts';

/** Cards and statuses move these eight. */
type Leaning =
  'initiative' | 'technique' | 'melee' | 'domain' | 'counter' | 'sustain' | 'resource' | 'finisher';
/**
 * Twelve figures. Only the eight of Leaning pass through `lean`; the other four rest on the
 * fighters' own figures, so no tactic, status or card moves them.
 */
export type DuelRoundFactors = Record<Leaning | 'power' | 'vesk' | 'body' | 'disruption', number>;

/**
 * Every clamp here bounds the fighter's own share alone. What tactic, statuses and cards add comes
 * on top unclamped, so a leaning can end beyond the ranges written below. Several figures compare
 * the two fighters, so the result holds for this side only.
 */
export function getDuelRoundFactors(battle: DuelBattle, side: DuelSide): DuelRoundFactors {
  const own = battle[side];
  const other = battle[otherSide(side)];
  const { vesk, body, insight, build } = own.axes;
  const { disruptionScore, flags, loadout, externalResource } = own;
  const hasResources = loadout.length > 0 || !['', '无'].includes(externalResource);

  // The zero stands after the spread so that it wins, and `lean` can index all eight leanings
  // alike: the tactic adds nothing to `resource`.
  const tactic = { ...getTacticOfSide(battle, side), resource: 0 };
  const ofStatuses = weighStatuses(getDuelResourcePair(battle, side));
  const ofCards = getDuelActionContext(battle, side).weightDeltas;
  // Cards may leave a leaning out, hence the fallback to 0; the tactic and the statuses must
  // supply every one, or the sum becomes NaN.
  const lean = (leaning: Leaning, ofFighter: number): number =>
    ofFighter + tactic[leaning] + ofStatuses[leaning] + (ofCards[leaning] ?? 0);

  // Adding 180 to both sides dampens the ratio between small values and keeps an opponent at 0
  // from dividing by zero. With 180 against 0 it is 360 / 180 = 2, so `power` becomes 2.1 * 1 =
  // 2.1; equal fighters get 0. The upper limit of 4.2 is met at a ratio of 4.
  const powerRatio = (own.combatPowerUnit.value + 180) / (other.combatPowerUnit.value + 180);
  // An axis of 5 is neutral: a `vesk` of 8 gives 2.25, and a `body` of 3 gives -1.44. Disruption
  // counts from a score above 3 and stops growing at 9, with 2.16. In round 3, a body of 8 and a
  // vesk of 7 give the finisher 1.3 + 2 = 3.3 before the rest is added.
  return {
    power: clamp(2.1 * Math.log2(powerRatio), -3.2, 4.2),
    vesk: clamp((vesk - 5) * 0.75, -1.5, 3.2),
    body: clamp((body - 5) * 0.72, -1.5, 3.2),
    disruption: 0.36 * clamp(disruptionScore - 3, 0, 6),
    initiative: lean('initiative', 0.22 * clamp(insight - 6, -1, 2) + getComeback(battle, side)),
    technique: lean('technique', clamp(build - 1.5, -0.8, 2.4) + 0.08 * disruptionScore),
    melee: lean('melee', 0.35 * clamp(body - other.axes.body, -2.4, 2.4)),
    domain: lean('domain', (hasDomain(own) ? 2.6 : -1.4) + 0.35 * clamp(vesk - other.axes.vesk, -2, 2)),
    counter: lean('counter', 0.16 * disruptionScore + 0.26 * clamp(insight - other.axes.insight, -2, 2)),
    sustain: lean('sustain', (flags.includes('jackpotSustain') ? 2.2 : 0) + (hasResources ? 0.7 : 0)),
    resource: lean('resource', (hasResources ? 1.4 : -0.6) + (flags.includes('trueYsmeerResource') ? 2 : 0)),
    finisher: lean('finisher', (battle.round >= 3 ? 1.3 : 0) + clamp(body + vesk - 13, -1.2, 2.4)),
  };
}

const hasDomain = oncePerFighter(hasDuelTrueDomainAccess);

/** Who trails by more than two points presses harder. */
function getComeback({ leftScore, rightScore }: DuelBattle, side: DuelSide): number {
  // Positive when this side trails, whichever side it is.
  const deficit = side === 'left' ? rightScore - leftScore : leftScore - rightScore;
  // A deficit of exactly 2 still gives 0, one of 3 gives 0.54, and from 8 on the cap of 1.4 holds.
  return deficit > 2 ? Math.min(1.4, deficit * 0.18) : 0;
}

/**
 * Statuses are first gathered into `restraint`, `pressure` and `disarmed`, then spread over the
 * leanings, so one status can weigh on several at once. Nothing is clamped: values that pile up go
 * through in full.
 */
function weighStatuses(resource: DuelResource): Record<Leaning, number> {
  const of = (...ids: string[]): number => sum(ids.map((id) => getDuelStatusEffectValue(resource, id)));
  // This weight alone comes from the rule document; all the others are written out below.
  const { weightPenalty } = readStatusRules(getDuelResourceRules()).techniqueImbalance;
  const imbalance = of('techniqueImbalance') * weightPenalty;
  const suppressed = of('domainActionSuppression');
  const noCards = of('domainScriptNoCard');
  const confiscated = of('techniqueConfiscated');
  const bound = of('curseTechniqueBound');
  const exorcism = of('exorcismOrderCandidate');
  const execution = of('executionStateCandidate');
  const cycle = of('jackpotCycleCandidate');
  const jackpot = of('jackpotStateCandidate');
  const summons = of('summonSuppressed', 'controllerRedirectPressure');
  const tools = of('cursedToolConfiscated', 'toolFunctionLocked');

  // What another's domain forbids, and how it presses.
  const restraint =
    0.75 * (suppressed + exorcism) +
    2.4 * noCards +
    1.25 * confiscated +
    1.05 * bound +
    0.55 * (of('incarnatedSuppressed', 'incarnatedStabilityDown') + tools) +
    0.65 * summons +
    0.45 * of('trialRulePressure');
  // Reaches only initiative and sustain. An `openSlashPressure` of 2 makes 1.1 here, which takes
  // 0.22 from the first and 0.385 from the second.
  const pressure =
    0.55 * of('openSlashPressure') +
    0.5 * of('soulTouchPressure') +
    0.45 * of('shikigamiAutoAttack') +
    0.25 * summons +
    0.18 * tools;
  // Weighs on the finisher alone, with weights of its own: some statuses in `restraint` also count
  // here, but `noCards` and `summons` do not.
  const disarmed = 1.1 * confiscated + 0.95 * bound + 0.75 * tools + 0.5 * suppressed + 0.35 * exorcism;

  // With `domainScriptNoCard` at 1 and nothing else, `restraint` is 2.4: initiative loses 1.6,
  // technique 2.4 and domain 0.85 * 2.4 = 2.04, while the finisher is untouched.
  return {
    initiative: -0.45 * suppressed - 1.6 * noCards - 0.2 * pressure,
    technique: 0.35 * execution - imbalance - restraint,
    melee: 0.45 * execution + 0.25 * jackpot,
    domain: -imbalance - 0.85 * restraint,
    counter: 0.65 * of('residueReading'),
    sustain: 0.8 * cycle + 1.7 * jackpot - 0.35 * pressure - 0.55 * exorcism,
    resource: 0.45 * cycle + 1.25 * jackpot - 0.9 * summons - 1.05 * tools,
    finisher: 1.4 * execution - imbalance - disarmed,
  };
}
