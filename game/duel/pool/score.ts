// A cheap opinion of how well a card suits its holder now. It fills the offered choices and gives the CPU its
// first idea; the real planning is done on top of it.
import { isCurseRegenerationAction } from '../actions/kinds.ts';
import { hashDuelSeed } from '../chance.ts';
import { isDuelCurseTarget } from '../field/curses.ts';
import { getDuelBattlefieldUnitsForSide } from '../field/units.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { SUB_PHASE_MERITS } from '../sub-phases/choices.ts';
import { weighByTechniques } from '../techniques/orders.ts';
import {
  about,
  addUp,
  favour,
  type Row,
  type ScoredCard,
  type Situation,
  when,
} from '../techniques/situation.ts';
import type { DuelAction } from '../types.ts';
import { STRAINED_DOMAIN_LOAD } from './risk-label.ts';

/** Higher is better. Equal situations score alike, on every client of an online battle too. */
export function scoreDuelActionCandidate(action: DuelAction, situation: Situation): number {
  // `ROWS` is read at the call and not at load, which is why it may be declared at the bottom of
  // the file.
  return 1 + addUp(ROWS, { action, ...situation });
}

/**
 * Sets apart cards that would otherwise tie, without real randomness. The last three digits of the
 * hash become a fraction, so a hash of 123437 gives 0.437. The nudge stays under one point and
 * can't outweigh the larger merits below.
 */
function jitter({ action, actor, opponent, battle }: ScoredCard): number {
  // Only values that every client agrees on may go in here, or online players would see different
  // scores. The round is one of them, so the same card can get another nudge next round. Order and
  // separator matter too: changing either changes the hash input.
  const seed = [
    battle.seed,
    battle.round,
    actor.side,
    actor.id || actor.name,
    opponent.domain.active ? 'opponent-domain' : 'no-opponent-domain',
    battle.domainSubPhase?.type ?? 'normal',
    action.id,
  ];
  return (hashDuelSeed(seed.join('|')) % 1000) / 1000;
}

const CALM_CARDS = ['ce_compression', 'defensive_frame', 'residue_reading'];

function under(statuses: readonly string[], row: Row): Row {
  // One listed status with a value above 0 is enough, and two of them don't count the row twice.
  return when(({ actor }) => statuses.some((id) => getDuelStatusEffectValue(actor, id) > 0), row);
}

/**
 * Rows add up when several statuses are present: with a confiscated technique and suppressed
 * summons, `technique_interference` gets -4.5 and -2.2, together -6.7. Under blocked regeneration
 * the cheap limit is 3.5% of maxCe but at least 8, so a maxCe of 200 gives 8 and not 7, and a
 * maxCe of 1000 gives 35. A card without a price counts as costing 0.
 */
const STATUSES: readonly Row[] = [
  under(
    ['techniqueConfiscated', 'curseTechniqueBound'],
    about(['technique_interference', 'domain_expand', 'domain_force_sustain'], -4.5),
  ),
  under(['cursedToolConfiscated', 'toolFunctionLocked'], about('ce_reinforcement', -3.8)),
  under(
    ['summonSuppressed'],
    about(['ce_reinforcement', 'technique_interference', 'domain_force_sustain'], -2.2),
  ),
  under(['executionStateCandidate'], about(['ce_reinforcement', 'domain_clash'], 1.8)),
  under(['jackpotStateCandidate'], about(['ce_reinforcement', 'defensive_frame', 'ce_compression'], 1.6)),
  under(['techniqueImbalance'], favour(CALM_CARDS, 2, -2.2)),
  under(['ceRegenBlocked'], ({ action: { costCe = 0 }, actor }) =>
    costCe <= Math.max(8, 0.035 * actor.maxCe) ? 1.3 : -1.5,
  ),
];

/**
 * The limits are strict and leave a gap on purpose-free ground: a `ce` between 0.22 and 0.55
 * brings no energy row at all. Low energy, low health and low stability are tested apart, so a
 * holder in several kinds of trouble gets several rows.
 */
const RESOURCES: readonly Row[] = [
  when(({ ce }) => ce < 0.22, favour([...CALM_CARDS, 'domain_release'], 2.2, -2)),
  when(({ hp }) => hp < 0.38, about('defensive_frame', 2.4)),
  when(({ actor }) => actor.stability < 0.38, favour(CALM_CARDS, 2.1, -1.1)),
  when(({ ce, hp }) => ce > 0.55 && hp > 0.45, about(['ce_reinforcement', 'technique_interference'], 0.8)),
];

/**
 * The worth of healing grows as health falls. At hp 0.5 it is 0.8 + 5 * 0.5 = 3.3. At hp 0.3 the
 * sum 4.3 is cut to 4.2, and the row for hp below 0.38 adds 1.6, which makes 5.8. From 0.72 upward
 * the health part is 0. For healing turned outward, a single curse among the opponent and the
 * units on that side turns -6.5 into 7.5.
 */
const HEALING: readonly Row[] = [
  when(
    ({ action }) => (action.baseHealing ?? 0) > 0 || action.rctHealing || isCurseRegenerationAction(action),
    ({ hp }) => (hp < 0.72 ? Math.min(4.2, 0.8 + 5 * (1 - hp)) : 0),
    when(({ hp }) => hp < 0.38, 1.6),
    about(['reverse_cursed_technique_heal', 'curse_regen_candidate'], 1.8),
  ),
  when(
    ({ action }) => action.effects?.rctOutputExternal || action.rctOutput,
    ({ opponent, battle }) =>
      [opponent, ...getDuelBattlefieldUnitsForSide(battle, opponent.side)].some(isDuelCurseTarget)
        ? 7.5
        : -6.5,
  ),
];

/**
 * Uses the same load limit as the risk label, so advice and warning change together. Past it,
 * compressing or releasing is worth 2.4 + 2.8 = 5.2, while for `domain_force_sustain` the 2.4 is
 * cancelled by -2.4.
 */
const DOMAINS: readonly Row[] = [
  when(
    ({ actor }) => actor.domain.active,
    about(['domain_compress', 'domain_force_sustain', 'domain_release'], 2.4),
    when(
      ({ load }) => load > STRAINED_DOMAIN_LOAD,
      about(['domain_compress', 'domain_release'], 2.8),
      about('domain_force_sustain', -2.4),
    ),
  ),
  when(
    ({ actor, ce }) => !actor.domain.active && ce > 0.42 && actor.stability > 0.45,
    about('domain_expand', 2),
  ),
  when(({ action, opponent, answers }) => opponent.domain.active && answers.includes(action.id), 2.9),
];

/**
 * The groups are spread in while the module loads, so each must be declared above this line. A
 * refused card isn't removed here. It only loses 8 points, and callers still get a score for it.
 */
const ROWS: readonly Row[] = [
  jitter,
  when(({ action }) => !action.available, -8),
  ...SUB_PHASE_MERITS,
  ...STATUSES,
  ...RESOURCES,
  weighByTechniques,
  ...HEALING,
  ...DOMAINS,
];
