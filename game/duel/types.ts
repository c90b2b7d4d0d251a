// The records on which a duel is fought, one file a subject. One battle is one record, changed in place; every
// subject of the duel reads it and writes the fields that are its own.
export type * from './types/abilities.ts';
export type * from './types/action.ts';
export type * from './types/atomic.ts';
export type * from './types/battle.ts';
export type * from './types/black-bird.ts';
export type * from './types/blood.ts';
export type * from './types/copies.ts';
export type * from './types/counters.ts';
export type * from './types/cpu.ts';
export type * from './types/damage.ts';
export type * from './types/domains.ts';
export type * from './types/effects.ts';
export type * from './types/feature-card.ts';
export type * from './types/fighter.ts';
export type * from './types/gauntlet.ts';
export type * from './types/hand.ts';
export type * from './types/held-card.ts';
export type * from './types/projection.ts';
export type * from './types/resource.ts';
export type * from './types/result.ts';
export type * from './types/round.ts';
export type * from './types/special-blows.ts';
export type * from './types/star-rage.ts';
export type * from './types/sub-phases.ts';
export type * from './types/summons.ts';
export type * from './types/techniques.ts';
export type * from './types/units.ts';

/** The player stands left, the opponent right: for the whole battle, whoever looks on. */
export const DUEL_SIDES = ['left', 'right'] as const;
export type DuelSide = (typeof DUEL_SIDES)[number];

/** What each side holds under its name; a side may hold nothing yet. */
export type PerSide<Value> = Partial<Record<DuelSide, Value>>;

export function otherSide(side: DuelSide): DuelSide {
  return side === 'left' ? 'right' : 'left';
}

/** The answer of every gate. The reason is a sentence for the player, and empty while the way is open. */
export interface Verdict {
  available: boolean;
  reason: string;
}

export const OPEN: Readonly<Verdict> = Object.freeze({ available: true, reason: '' });

export function refused(reason: string): Verdict {
  return { available: false, reason };
}
