// What the compiler must refuse, and what it must let through. A line that is no error any more fails the type check.
import { expect, test } from 'vitest';
import { calculateBattleCardSettlement } from '../../../game/duel/battle-cards/settlement.ts';
import { calculateDuelCardFinalPreview } from '../../../game/duel/cards/numbers/final-numbers.ts';
import { readCounter } from '../../../game/duel/counters/state.ts';
import { getDuelResourcePair } from '../../../game/duel/resources/resource.ts';
import { getDuelTacticDefinition } from '../../../game/duel/tactics/tactics.ts';
import type { DuelAction, DuelBattle } from '../../../game/duel/types.ts';
import { newResource } from './battle.ts';
import { aCard } from './battle-cards/documents.ts';

// Only compiled, never called.
void ((card: DuelAction, battle: DuelBattle): void => {
  // @ts-expect-error A battle is no fighter.
  calculateBattleCardSettlement(card, battle);
  // @ts-expect-error Nor is a card.
  calculateBattleCardSettlement(card, undefined, card);
  // @ts-expect-error There are two sides.
  getDuelResourcePair(battle, 'lfet');
  // @ts-expect-error For counters too.
  readCounter(battle, 'lfet', 'star_rage', 'virtual_mass');
  // @ts-expect-error An action has no such field.
  card.dammage = 3;
  // @ts-expect-error There are seven tactics.
  battle.selectedTactic = 'asault';
  // @ts-expect-error Whoever asks for one.
  getDuelTacticDefinition('asault');
});

test('a battle card is an action as it stands, for the preview as for the settlement', () => {
  const action: DuelAction = aCard();
  const fighter = newResource('left');
  const { damage } = calculateBattleCardSettlement(action, fighter);
  expect(damage).toBeGreaterThan(0);
  expect(calculateDuelCardFinalPreview(aCard(), fighter).finalDamage).toBe(damage);
});
