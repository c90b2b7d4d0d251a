// What a card does beside its numbers, for its `effects`. What aims at the opponent lands only with a hit, and not
// when a unit takes the blow.
import type { BattleCardOperation, BattleCardStatus } from '../../game/duel/battle-cards/types.ts';

type Target = 'self' | 'opponent';

/** Factors: `outgoing` on the next attack, `cardOutput` on this card, the others on what the holder suffers. */
type FactorStage =
  'outgoing' | 'cardOutput' | 'incomingHp' | 'incomingCe' | 'sureHit' | 'domainPressure' | 'domainLoad';

type EventFamily =
  'initiative' | 'technique' | 'melee' | 'domain' | 'counter' | 'sustain' | 'resource' | 'finisher';

/** `rounds` 1 ends with this turn, 2 covers the next. An `evasionBonus` counts only above 0. */
export type Status = Pick<BattleCardStatus, 'id' | 'label' | 'rounds'> & {
  [Key in Exclude<keyof BattleCardStatus, 'id' | 'label' | 'rounds'>]?: number;
};

/** For the rest of the holder's turn. */
export function scale(stage: FactorStage, factor: number): BattleCardOperation {
  return modifyScale(stage, factor);
}

/** For the rest of the holder's turn: 0.12 is twelve points more. */
export function evade(bonus: number): BattleCardOperation {
  return modifyScale('evasion', bonus);
}

/** The opponent regains only this share of his cursed energy. */
export function slowRecovery(share: number): BattleCardOperation {
  return { ...modifyScale('ceRegen', share), target: 'opponent' };
}

/** The next attack meets everybody on the other side, with this share of its damage. */
export function widenNextAttack(share: number): BattleCardOperation {
  return { ...modifyScale('rangeAdjustment', 1), rangeAdjustmentDamageScale: share };
}

export function selfStatus(status: Status): BattleCardOperation {
  return addStatus('self', status);
}

export function opponentStatus(status: Status): BattleCardOperation {
  return addStatus('opponent', status);
}

/** `ce` is only gained, and only by the holder; 0.03 of `stability` is three points. */
export function changeResource(
  resource: 'ce' | 'stability' | 'domainLoad' | 'incomingHpReductionCap' | 'angelPurification',
  delta: number,
  target: Target = 'self',
): BattleCardOperation {
  return operation('modifyResource', { resource, delta, target });
}

/** Points, or a share of the holder's maximum. It never kills him. */
export function payHp(price: { points: number } | { share: number }): BattleCardOperation {
  const amount = 'points' in price ? { delta: price.points } : { ratio: price.share };
  return operation('modifyResource', { resource: 'hpCost', nonlethal: true, ...amount });
}

/** Only tilts the round's small event, so it is never all that a card does. */
export function tiltEvents(family: EventFamily, delta: number, target: Target = 'self'): BattleCardOperation {
  return operation('modifyWeight', { family, delta, target });
}

/** On a summon: these cards (`card_…`) enter the hand with the unit. */
export function handOver(...cardIds: string[]): BattleCardOperation {
  return operation('unlockCard', { cardIds });
}

function modifyScale(stage: string, value: number): BattleCardOperation {
  return operation('modifyScale', { stage, value, duration: 1, stacking: 'multiply' });
}

function addStatus(target: Target, { id, label, rounds, ...numbers }: Status): BattleCardOperation {
  const status: BattleCardStatus = {
    id,
    label,
    rounds,
    value: 1,
    outgoingScale: null,
    incomingHpScale: null,
    incomingCeScale: null,
    hitRateModifier: null,
    evasionBonus: null,
    techniqueWeightScale: null,
    domainLoadScale: null,
    ...numbers,
  };
  return operation('addStatus', { target, status, statusId: id, duration: rounds });
}

function operation(op: string, fields: Partial<BattleCardOperation>): BattleCardOperation {
  return {
    cardIds: null,
    condition: null,
    consume: null,
    delta: null,
    duration: null,
    family: null,
    freeUse: null,
    nonlethal: null,
    op,
    pool: null,
    rangeAdjustment: null,
    rangeAdjustmentDamageScale: null,
    ratio: null,
    resource: null,
    sourceField: null,
    stage: null,
    stacking: null,
    status: null,
    statusId: null,
    target: 'self',
    timing: 'postOutput',
    unlockKey: null,
    value: null,
    ...fields,
  };
}
