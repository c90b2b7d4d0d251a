// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { activateBattlePage } from '../../../client/duel/battle-page/battle-page.ts';
import { rehearseBeforeFirstDuel } from '../../../client/duel/rehearsal.ts';
import { addDuelScenario } from '../../../game/duel/scenario.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { openPage, start, wait } from './runtime/page.ts';

beforeEach(() => openPage());

/** Every battle whose first hand is dealt from now on. */
function watchDeals(): Set<DuelBattle> {
  // A set counts a battle once, however many of its turns are prepared. The scenario gives back
  // its own removal, which runs when the test ends, so it does not watch the next one.
  const dealt = new Set<DuelBattle>();
  onTestFinished(addDuelScenario({ prepareTurn: (battle) => void dealt.add(battle) }));
  return dealt;
}

test('who comes to a battle page has one duel opened for him unseen, and still none on the page', async () => {
  const dealt = watchDeals();
  rehearseBeforeFirstDuel();
  activateBattlePage('solo');
  // The rehearsal comes some time after the page is opened, so the test has to wait. The second
  // page then shows that one rehearsal is enough.
  await wait(1000);
  activateBattlePage('karvelt');
  await wait(1000);
  expect(dealt.size).toBe(1);
  expect(state.duelBattle).toBeNull();
});

test('a real duel ends the rehearsal', async () => {
  const dealt = watchDeals();
  rehearseBeforeFirstDuel();
  activateBattlePage('solo');
  // The duel starts before the rehearsal has had its time; after the wait, the player's battle is
  // still the only one dealt.
  const battle = start();
  await wait(1000);
  expect([...dealt]).toEqual([battle]);
});
