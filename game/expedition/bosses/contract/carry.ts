// What a boss keeps from one battle of a fight to the next, beside the meters of his scene.
import { list, record, type Shape } from '../../../base/shape.ts';
import type { DuelStatusEffect } from '../../../duel/types.ts';
import type { CarriedBossState, VelinBattle } from '../../battle/types.ts';
import { statusShape } from './status-shape.ts';

export interface Carry<Carried> {
  shape: Shape<Carried>;
  capture(battle: VelinBattle): Carried;
  restore(battle: VelinBattle, carried: Carried): void;
}

/** `more` is restored first, so that the scene has the last word. */
export function carryAlso<Carried extends CarriedBossState, More>(
  scene: Carry<Carried>,
  more: Carry<More>,
): Carry<Carried & More> {
  return {
    shape: (value): value is Carried & More => scene.shape(value) && more.shape(value),
    capture: (battle) => ({ ...scene.capture(battle), ...more.capture(battle) }),
    restore(battle, carried) {
      more.restore(battle, carried);
      scene.restore(battle, carried);
    },
  };
}

export const ENEMY_STATUSES: Carry<{ enemyStatusEffects: DuelStatusEffect[] }> = {
  shape: record({ enemyStatusEffects: list(statusShape) }),
  capture: ({ resourceState }) => ({ enemyStatusEffects: resourceState.p2.statusEffects }),
  restore({ resourceState }, { enemyStatusEffects }) {
    resourceState.p2.statusEffects = enemyStatusEffects;
  },
};
