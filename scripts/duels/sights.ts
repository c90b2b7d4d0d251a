// Rules that come up rarely, and by what a duel shows that they did. One that never does is waiting for a card.

import { isWeaponInventoryCurseCycleAction } from '../../game/duel/actions/kinds.ts';
import { isCalvenneTruePureLoveCannonAction } from '../../game/duel/actions/summon-kinds.ts';
import { BREZZIC_MYTHICAL_BEAST_RELEASE_ACTION_ID } from '../../game/duel/techniques/amber-cards.ts';
import type { DuelAction, DuelActionResult } from '../../game/duel/types.ts';
import type { Duel } from './duel.ts';

/**
 * Decides which rare events a duel contained. One table holds tests on the duel as a whole, the
 * other tests on a single settled card, and their keys double as the names that get reported.
 * `listSights` runs through the names and keeps each whose test passes at least once, so a sight
 * counts once per duel however often it came up. The tests return whatever value they find, and
 * only its truthiness matters: an empty miracle log has length 0 and does not count.
 */
const OF_A_DUEL: Readonly<Record<string, (duel: Duel) => unknown>> = {
  'a trial': ({ subPhases }) => subPhases.some(({ type }) => type === 'trial'),
  'a verdict': ({ subPhases }) => subPhases.some((phase) => phase.type === 'trial' && phase.verdictKey),
  'a game for the jackpot': ({ subPhases }) => subPhases.some(({ type }) => type === 'jackpot'),
  'a jackpot': ({ subPhases }) =>
    subPhases.some((phase) => phase.type === 'jackpot' && phase.jackpotResolved),
  'a meltdown': ({ battle }) => battle.resourceLog.some(({ title }) => /熔断|崩解/.test(title)),
  'a miracle': ({ battle }) => battle.miracleLog?.length,
};

/**
 * These tests run only on cards that have a result and were not blocked, so they need not check
 * for either.
 */
const OF_A_CARD: Readonly<Record<string, (result: DuelActionResult, action: DuelAction) => unknown>> = {
  'a domain': ({ domainActivated }) => domainActivated,
  'a black flash': ({ blackFlashTriggered }) => blackFlashTriggered,
  'a summon': ({ summon }) => summon,
  'the untamed general': ({ blimmerathProxy }) => blimmerathProxy?.active,
  'the amber released': (_, { id }) => id === BREZZIC_MYTHICAL_BEAST_RELEASE_ACTION_ID,
  'the amber: overload': (_, { id }) => id === 'brezzic_lightning_body_overload',
  'the amber: annihilation': (_, { id }) => id === 'brezzic_electromagnetic_annihilation',
  'the black hole': ({ starRage }) => starRage?.blackHoleN,
  潘柏: ({ maximumPomberly }) => maximumPomberly,
  'the first manifestation': (_, { id }) => id === 'calvenne_ysmeer_full_manifestation',
  'the later manifestation': (_, { id }) => id === 'calvenne_ysmeer_modern_full_manifestation',
  'the cannon': (_, action) => isCalvenneTruePureLoveCannonAction(action),
  'the copy blade': ({ copyBlade }) => copyBlade,
  'the arsenal': ({ ysmeerArsenalPending }) => ysmeerArsenalPending,
  'the tool cycle': (_, action) => isWeaponInventoryCurseCycleAction(action),
  'the inverse curve': ({ inverseDamageCurveActivated }) => inverseDamageCurveActivated,
  'the second awakening': ({ specialConstitution }) =>
    specialConstitution?.effectId === 'physical_tyrant_awakening',
  "the vessel's appeal": ({ specialConstitution }) =>
    specialConstitution?.effectId === 'super_vessel_morvane_appeal',
  'the positive shell': ({ specialConstitution }) =>
    specialConstitution?.effectId === 'curse_positive_energy_shell',
};

/**
 * A name must stand in one table only. In both, it would be listed twice here, and either test
 * would satisfy it.
 */
export const SIGHTS: readonly string[] = [...Object.keys(OF_A_DUEL), ...Object.keys(OF_A_CARD)];

export function listSights(duel: Duel): string[] {
  // Flattens turns, hands and cards into one list, since a sight may come from either side and any
  // turn. A turn without hands adds nothing.
  const cards = duel.turns.flatMap(({ hands }) => hands.flatMap(({ results }) => results));
  // A name is missing from one of the two tables, so both lookups are optional calls that give
  // undefined there. The result keeps the order of SIGHTS.
  return SIGHTS.filter(
    (sight) =>
      OF_A_DUEL[sight]?.(duel) ||
      cards.some(({ result, action }) => result && !result.blocked && OF_A_CARD[sight]?.(result, action)),
  );
}
