// Hands as whole rounds leave them: in the scenes, after a summon, inside a domain, and under damaged rules.

import { beforeEach, describe, expect, test } from 'vitest';
import { updateDuelActionAvailability } from '../../../../game/duel/battle/availability.ts';
import { selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { createDuelSeededRng } from '../../../../game/duel/chance.ts';
import { autoDiscardDuelHandOverflow } from '../../../../game/duel/hand/dealing/discards.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import type { DuelActivityContext, DuelBattle } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { damageJson } from '../../damage.ts';
import { idsOf } from '../battle.ts';
import { HUMAN } from '../domains/opening.ts';
import { blow, startDuel } from '../round/duel.ts';
import { fighter, loadShippedDuel } from '../shipped.ts';

beforeEach(loadShippedDuel);

/**
 * The type is only a default; a context that brings its own replaces it.
 */
function scene(left: string, right: string, context: Partial<DuelActivityContext>): DuelBattle {
  const activityContext = { type: 'velin', ...context };
  return startDuel({ left: fighter(left), right: fighter(right), activityContext });
}

/** Nobody falls or runs dry. Without a card the player stands by. */
function playRound(battle: DuelBattle, actionId?: string): void {
  const { p1, p2 } = battle.resourceState;
  // Both sides are restored before each round, so long runs depend on the dealing and not on who
  // is winning.
  for (const side of [p1, p2]) Object.assign(side, { hp: 1e5, maxHp: 1e5, ce: side.maxCe });
  autoDiscardDuelHandOverflow(p1, battle, 'test');
  // The card goes through the same move as a player's choice, so a missing or blocked card fails
  // right here.
  if (actionId) expect(selectDuelCard(battle, { actionId }).outcome).toBe('done');
  expect(runDuelRound(battle)).toBe('played');
}

/**
 * Cards can lie in the ordinary choices or in the domain hand, so a search has to look at both.
 */
const shown = (battle: DuelBattle) => idsOf([...battle.actionChoices, ...battle.domainHandCandidates]);

describe('a scene', () => {
  test('makes the shaper of souls play the announced card, and nothing that he kept', () => {
    const battle = scene(HUMAN, 'selvique_velin', { encounterId: 'selvique_pursuit', roundOffset: 1 });
    // The rounds run one after another in the same battle, and the ids are read after each, before
    // the next round replaces them.
    const played = [1, 2, 3].map(() => {
      playRound(battle);
      // join puts several ids into one text, so a second card in a round would fail the comparison
      // too.
      return battle.resolvedHandActionIds.right.join();
    });
    expect(played).toEqual(['soul_touch_pressure', 'transfigured_swarm', 'body_morph_guard']);
    expect(battle.domainHandState.right.cards).toEqual([]);
  });

  test("keeps the tower's promised tools from his hand in its second phase", () => {
    const bossMechanic = { id: 'tower_seance_gorvash', phase2: { noCursedToolAtTower: true } };
    // The two battles differ in the phase alone; the mechanic with its rule for phase 2 is present
    // in both.
    const holdsTool = (phase: number) => {
      const context = { encounterId: 'tail_granny_gorvash', phase, bossMechanic };
      const battle = scene(HUMAN, 'gorvash_dalvreth_velin_revenant', context);
      playRound(battle);
      return idsOf(battle.handState.right.cards).includes('cursed_tool_combo');
    };
    expect([holdsTool(1), holdsTool(2)]).toEqual([true, false]);
  });

  test('gives the king his domain in the third turn, and in the fifth a fire that is picked as a sure hit', () => {
    const battle = scene('morvane_velin', HUMAN, { encounterId: 'morvane_death_battle' });
    const waitFor = (id: string) => {
      // The bound stops the wait if the card never comes; the function then returns 7, which
      // matches neither expected turn.
      while (!shown(battle).includes(id) && battle.round < 6) playRound(battle);
      return battle.round + 1;
    };
    // Both waits use the same battle and run from left to right, so the second goes on where the
    // first stopped.
    expect([waitFor('domain_expand'), waitFor('shrine_furnace_open')]).toEqual([3, 5]);
    autoDiscardDuelHandOverflow(battle.resourceState.p1, battle, 'test');
    selectDuelCard(battle, { actionId: 'shrine_furnace_open' });
    // The sure hit must be on the picked action itself, since that is what gets played, and in
    // both places that state evasion.
    expect(battle.selectedHandActions.left[0]?.action).toMatchObject({
      evasionAllowed: false,
      accuracy: { hitRate: 1, evasionAllowed: false },
    });
  });
});

test.each([
  ['ten_shadows_hounds', false],
  ['ten_shadows_rabbit_escape', true],
])('%s, once summoned, is held again four turns later: %s', (id, isHeld) => {
  const battle = startDuel({ left: fighter('ysquell_dalvreth_velin') });
  const card = () => battle.actionChoices.find((held) => held.id === id);
  while (!card() && battle.round < 6) playRound(battle);
  playRound(battle, id);
  // Three turns are skipped by moving the counter and the fourth is really played, so the hand is
  // dealt for the later round.
  battle.round += 3;
  playRound(battle);
  expect(card() !== undefined).toBe(isHeld);
});

test.each(['奥洛佩', '奎隆伊斯蜜完全显现'])('%s leaves the hand when it has come once', (name) => {
  const lender = startDuel({ left: fighter('ysquell_dalvreth_velin') });
  // The spec is borrowed from a real summon, so that the made-up card can bring a unit to the
  // field.
  const summonSpec = lender.actionChoices.find(({ id }) => id === 'ten_shadows_hounds')?.summonSpec;
  const battle = startDuel();
  const card = blow(0, { id: 'call', name, label: name, type: 'summon', ...(summonSpec && { summonSpec }) });
  battle.handState.left.cards = [card];
  // The hand was written directly, so the choices must be worked out again before the card can be
  // picked.
  expect(idsOf(updateDuelActionAvailability(battle))).toContain('call');
  playRound(battle, 'call');
  // The unit proves that the summon took place; otherwise the card could be missing for another
  // reason.
  expect(battle.battlefieldUnits).toHaveLength(1);
  expect(shown(battle)).not.toContain('call');
});

test('inside his own domain a fighter holds what keeps it, and now and then its own move, which he can play', () => {
  // Which cards are dealt depends on chance, so thirty fixed seeds are tried and their hands taken
  // together. The same seeds give the same hands on each run.
  const inside = Array.from({ length: 30 }, (_, place) => {
    const battle = startDuel({ left: fighter('pholbri_velin_domain'), seed: `seed ${place}` });
    playRound(battle, 'domain_expand');
    return battle;
  });
  const held = new Set(inside.flatMap((battle) => idsOf(battle.domainHandCandidates)));
  // The list is exact: a card of another kind in one of the thirty hands would fail it.
  expect([...held].sort()).toEqual([
    'domain_compress',
    'domain_force_sustain',
    'domain_release',
    'shikigami_surge',
  ]);
  // There is no expectation here because playRound brings its own: the pick must be accepted and
  // the round played.
  for (const battle of inside.filter((one) => shown(one).includes('shikigami_surge')))
    playRound(battle, 'shikigami_surge');
});

test.each(['techniqueHandRules', 'duelCharacterCardRules'] as const)('a damaged %s still deals', (name) => {
  // Seeding with the document's name makes the damage repeatable, and different for the two
  // documents.
  const random = createDuelSeededRng(name);
  let json = JSON.stringify(state[name]);
  const start = { left: fighter('morvane_velin'), right: fighter('burrask_velin') };
  // The damage adds up, so that few duels meet many wrong values.
  for (let duel = 0; duel < 20; duel++) {
    // Ten more changes are made to the text left by the previous duel, so the last one starts from
    // a document changed up to 200 times.
    for (let hit = 0; hit < 10; hit++) ({ json } = damageJson(json, random));
    state[name] = JSON.parse(json);
    // The damaged text serves as the message, so a failure shows the document that caused it.
    expect(startDuel(start).actionChoices.length, json).toBeGreaterThan(0);
  }
  // Such an object cannot be turned into a number or a text: JavaScript throws a TypeError instead
  // of giving NaN. Random damage might not produce this case, so it is set by hand.
  state[name] = { hand: { maxHandSize: { toString: 1 } }, defaults: { tagBoost: { toString: 1 } } };
  expect(startDuel(start).actionChoices.length).toBeGreaterThan(0);
});
