/*
 * Checks which rules the getters hand to a duel: the built-in ones while the state holds null, and
 * otherwise whatever the state holds, even an empty document.
 */
import { expect, test } from 'vitest';
import { BUILT_IN_HAND_RULES } from '../../../game/duel/built-in/hand-rules.ts';
import { getDuelActionRules, getDuelHandRules } from '../../../game/duel/rule-documents.ts';
import { state } from '../../../game/state/state.ts';
import { loadShippedDuel } from './shipped.ts';

test('the built-in actions stand in until a document is there, and never for one that failed to load', () => {
  state.duelActionRules = null;
  expect(getDuelActionRules().templates).toHaveLength(18);
  state.duelActionRules = {};
  expect(getDuelActionRules()).toEqual({});
});

test('a hand is dealt by the same numbers before and after its rules have loaded', () => {
  loadShippedDuel();
  const { notes: _notes, ...numbers } = BUILT_IN_HAND_RULES;
  // If the built-in object were still in force, the comparison below would pass without proving
  // anything about the loaded rules.
  expect(getDuelHandRules()).not.toBe(BUILT_IN_HAND_RULES);
  expect(getDuelHandRules()).toMatchObject(numbers);
});
