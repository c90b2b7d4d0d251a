// Cards and picks for the tests of a hand.
import { toHandCandidate } from '../../../../game/duel/hand/cards/candidate.ts';
import type { DuelAction, HandCandidate, HandCard, SelectedHandEntry } from '../../../../game/duel/types.ts';
import { newBattle } from '../battle.ts';

/** Wrapped as a deal wraps it, and free to be played. */
export function dealt(action: DuelAction, marks: Partial<HandCandidate> = {}): HandCandidate {
  return {
    ...toHandCandidate(action, { available: true, reason: '', costCe: 0 }, newBattle(), 'left'),
    ...marks,
  };
}

export function pickOf(action: DuelAction, selectedRound = 1): SelectedHandEntry {
  const { id } = action;
  const names = { id, actionId: id, label: id, cardInstanceId: '' };
  return { ...names, action, apCost: 1, ceCost: 0, source: '', status: '', selectedRound, side: 'left' };
}

export const cardsOf = (...ids: string[]): HandCard[] => ids.map((id) => ({ id }));
