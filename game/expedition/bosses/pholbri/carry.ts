// It is the same curse in all three battles: with the water that it has raised, the cards that it holds, and its fish.
// Cards and fish are kept by name and made again by the duel, so storage never says what they do.
import { isRecord } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import { list, number, oneOf, record, text } from '../../../base/shape.ts';
import { COUNTER_SCHEMA, restoreCounterState, snapshotCounterState } from '../../../duel/counters/state.ts';
import { getDuelBattlefieldUnitsForSide } from '../../../duel/field/units.ts';
import { openActionPool } from '../../../duel/hand/cards/offers.ts';
import { getActionId } from '../../../duel/hand-card.ts';
import { applyDuelSummonAction } from '../../../duel/summons/summoning.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { type Carry, carryAlso, ENEMY_STATUSES } from '../contract/carry.ts';
import {
  CARRIED_DOMAIN_FIELDS,
  type CarriedDomain,
  captureDomain,
  restoreDomain,
} from '../contract/open-domain.ts';
import { pholbriScene } from './scene.ts';

interface CarriedSea extends CarriedDomain {
  /** The duel cleans its entries as it takes them. */
  counterState: { schema: typeof COUNTER_SCHEMA; sides: object };
  enemyHandIds: string[];
  enemyBattlefieldUnits: CarriedUnit[];
}

interface CarriedUnit {
  /** The card that called it. */
  spawnedBy: string;
  hp: number;
  /** Each battle counts its turns anew. 0 for one that stays. */
  turnsLeft: number;
}

const SEA: Carry<CarriedSea> = {
  shape: record<CarriedSea>({
    counterState: record<CarriedSea['counterState']>({ schema: oneOf(COUNTER_SCHEMA), sides: isRecord }),
    ...CARRIED_DOMAIN_FIELDS,
    enemyHandIds: list(text),
    enemyBattlefieldUnits: list(record<CarriedUnit>({ spawnedBy: text, hp: number, turnsLeft: number })),
  }),
  capture: (battle) => ({
    counterState: snapshotCounterState(battle),
    ...captureDomain(battle, 'right'),
    enemyHandIds: battle.handState.right.cards.map(getActionId),
    enemyBattlefieldUnits: listStayingUnits(battle),
  }),
  restore,
};

export const SEA_CARRY = carryAlso(carryAlso(pholbriScene.hooks.carry, ENEMY_STATUSES), SEA);

function listStayingUnits(battle: VelinBattle): CarriedUnit[] {
  const lastTurn = battle.handState.right.round;
  return getDuelBattlefieldUnitsForSide(battle, 'right')
    .filter(({ expiresAfterRound }) => expiresAfterRound === 0 || expiresAfterRound > lastTurn)
    .map(({ spawnedBy, hp, expiresAfterRound }) => ({
      spawnedBy,
      hp,
      turnsLeft: Math.max(0, expiresAfterRound - lastTurn),
    }));
}

function restore(battle: VelinBattle, carried: CarriedSea): void {
  const { p1: player, p2: boss } = battle.resourceState;
  restoreDomain(battle, 'right', carried);
  restoreCounterState(battle, carried.counterState);

  const { actions, offer } = openActionPool(boss, player, battle);
  const cardOf = (id: string) => actions.find((action) => action.id === id);
  battle.handState.right.cards = carried.enemyHandIds.flatMap((id) => cardOf(id) ?? []).map(offer);
  for (const { spawnedBy, hp, turnsLeft } of carried.enemyBattlefieldUnits) {
    const call = cardOf(spawnedBy);
    const unit = call && applyDuelSummonAction(call, boss, battle)?.unit;
    if (unit) Object.assign(unit, { hp: clamp(hp, 1, unit.maxHp), expiresAfterRound: turnsLeft });
  }
}
