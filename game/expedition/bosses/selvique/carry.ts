// Both fights are saved after every round: his meters and statuses, and the domain that the player has standing.
import { oneOf, record } from '../../../base/shape.ts';
import type { DuelBattle } from '../../../duel/types.ts';
import { getEffectiveBattleRound } from '../../battle/scene.ts';
import type { PlayerCombatCarryover, VelinBattle } from '../../battle/types.ts';
import {
  CARRIED_DOMAIN_FIELDS,
  type CarriedDomain,
  captureDomain,
  restoreDomain,
} from '../contract/open-domain.ts';
import { saveFight } from '../contract/outcome.ts';
import { trackDamage } from './ends.ts';
import { selviqueScene } from './scene.ts';

interface CarriedPlayer extends PlayerCombatCarryover, CarriedDomain {}

const PLAYER_SCHEMA = 'vesk.velin.selvique-player-combat-carryover.v1';

/** Until its result is applied, the battle's round still names the one that is being played. */
export function persistSelviqueActiveEncounterSnapshot(
  battle: DuelBattle,
  { roundResultApplied = false } = {},
): boolean {
  const scene = selviqueScene.look(battle);
  if (!scene) return false;
  // A domain strikes after the turn is counted, and the next battle takes the HP that it finds for granted.
  trackDamage(scene);
  const own = scene.battle;
  const playerCombatCarryover: CarriedPlayer = { schema: PLAYER_SCHEMA, ...captureDomain(own, 'left') };
  const roundOffset = getEffectiveBattleRound(own) + (roundResultApplied ? 0 : 1);
  return saveFight(own, { roundOffset, playerCombatCarryover });
}

export const PLAYER_CARRY = {
  shape: record<CarriedPlayer>({ schema: oneOf(PLAYER_SCHEMA), ...CARRIED_DOMAIN_FIELDS }),
  restore: (battle: VelinBattle, carried: CarriedPlayer) => restoreDomain(battle, 'left', carried),
};
