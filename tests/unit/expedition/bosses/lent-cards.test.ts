// The cards that a boss lends are nobody's own. The night vouches for those that it has dealt, and for no
// others; and whatever else scripts battles has no say in it.
import { beforeEach, expect, test } from 'vitest';
import '../../../../game/gauntlet/index.ts';
import { changeCard } from '../../../../game/duel/hand-card.ts';
import { askScenarios } from '../../../../game/duel/scenario.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { openNight } from '../night-fixture.ts';

beforeEach(() => void openNight());

// Each boss marks its cards with a field of its own, and some bosses share one.
test.each([
  ['manager_hunter', 'dravmireTacticId'],
  ['fenstrow_dravmire', 'dravmireTacticId'],
  ['tail_granny_gorvash', 'towerTacticId'],
  ['klothwin', 'towerTacticId'],
  ['pholbri_rotation', 'pholbriTacticId'],
  ['abrevoth_station', 'abrevothTacticId'],
  ['ysquell_gorvash', 'ysquellGorvashTacticId'],
  ['fenstrow_selvique_last_stand', 'selviqueSceneTacticId'],
  ['selvique_pursuit', 'selviqueSceneTacticId'],
])('%s lends the cards that bear its %s', async (encounterId, mark) => {
  const battle = (await openBossFight(encounterId)).battle();
  const hand = battle.handState.left;
  const lent = hand.cards.filter(({ cardType }) => cardType === 'activity_tactic');
  // Without this, a boss that lent nothing would pass, since the comparisons below would be
  // between empty lists.
  expect(lent).not.toEqual([]);
  const lends = (changes: Partial<DuelAction> = {}) =>
    lent.map((card) => askScenarios((scenario) => scenario.lendsCard?.(battle, changeCard(card, changes))));
  expect(lends()).toEqual(lent.map(() => true));
  // Each change is made alone, on a changed card, so each is enough by itself to lose the night's
  // word: another id, an emptied mark, or a different source in the hand.
  for (const changes of [{ id: 'other', actionId: 'other' }, { [mark]: '' }, { handSource: 'retained' }])
    expect(lends(changes)).toEqual(lent.map(() => false));
  // The cards in `lent` are unchanged, but they are no longer in the hand, and that alone makes
  // them refused.
  hand.cards = [];
  expect(lends()).toEqual(lent.map(() => false));
});
