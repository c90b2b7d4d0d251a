// The settings of a scripted boss, as the battle carries them, and the meters on which a boss is shown.
import { clamp } from '../base/numbers.ts';
import type { BossMechanic, DuelBattle } from '../duel/types.ts';

export const getAbrevothBossMechanicConfig = configOf('vesk.velin.abrevoth-boss.v1');
export const getYsquellGorvashBossMechanicConfig = configOf('vesk.velin.ysquell-gorvash-boss.v1');
export const getMorvaneBurraskBossMechanicConfig = configOf('vesk.velin.morvane-burrask-boss.v1');
export const getMorvaneBlimmerathBossMechanicConfig = configOf('vesk.velin.morvane-blimmerath-boss.v1');

/** A whole number from 0 to 100, for the meters of every boss. */
export function getTowerPercent(value: number, maximum: number): number {
  return clamp(Math.round((value / Math.max(1, maximum)) * 100), 0, 100);
}
export const getDravmirePercent = getTowerPercent;

/** The record itself, in that boss's battles only. */
function configOf(schema: string): (battle: DuelBattle) => BossMechanic | undefined {
  return ({ activityContext }) =>
    activityContext?.bossMechanic?.schema === schema ? activityContext.bossMechanic : undefined;
}

declare module '../duel/types/battle.ts' {
  interface BossMechanic {
    /** Says whose settings they are. */
    schema?: string;
  }
}
