// What the scripted scenes leave in the hands of those whom they cast.
import { beforeEach, expect, test } from 'vitest';
import {
  filterBySceneRules,
  HAND_SCENES,
  type HandScene,
  isDomainHandWithheld,
} from '../../../../game/duel/hand/scenes/scenes.ts';
import { buildDirectBattleCardActions } from '../../../../game/duel/pool/direct-cards.ts';
import type { DuelAction, DuelActivityContext, DuelBattle, DuelSide } from '../../../../game/duel/types.ts';
import { idsOf, newBattle, newFighter } from '../battle.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';
import { cardsOf, dealt } from './cards-at-hand.ts';

beforeEach(loadShippedDuel);

/**
 * Turns count from one and rounds from zero, so turn 3 is stored as round 2. The same id goes to
 * both seats, which lets a test look at either side and still find the fighter it is about.
 */
function sceneOf(id: string, turn: number, context: Omit<DuelActivityContext, 'type'>): DuelBattle {
  return shippedBattle(id, id, { round: turn - 1, activityContext: { type: 'velin', ...context } });
}

/** Of the fighter's own cards, and of these. */
function staged(scene: HandScene, battle: DuelBattle, more: DuelAction[] = [], side: DuelSide = 'right') {
  const actor = battle.resourceState[side === 'left' ? 'p1' : 'p2'];
  // The fighter's own cards come before the added ones, and `withheld` keeps that order; tests
  // that compare the whole list rely on it.
  const cards = [...buildDirectBattleCardActions(actor, battle), ...more].map((action) => dealt(action));
  const kept = filterBySceneRules(scene, cards, actor, battle);
  // Compared by id, so a card counts as withheld only if no card of the same id was kept.
  return { kept, withheld: idsOf(cards).filter((id) => !idsOf(kept).includes(id)) };
}

test('an enemy without a technique keeps plain cards only', () => {
  const battle = newBattle();
  const cards: DuelAction[] = [
    ...cardsOf('fist', 'defensive_frame', 'forced_output', 'hollow_wicker_basket_guard'),
    { id: 'heal', description: '反转术式' },
  ];
  // Without the tag on the fighter's profile the same scene takes nothing away, so the tag decides
  // and not the scene alone.
  expect(staged(HAND_SCENES.basicOnly, battle, cards).withheld).toEqual([]);
  battle.resourceState.p2.characterCardProfile = newFighter('right', { cardTags: ['velin_basic_only'] });
  expect(idsOf(staged(HAND_SCENES.basicOnly, battle, cards).kept)).toEqual(['fist', 'defensive_frame']);
});

test("at the tower's top the right side loses its tools", () => {
  // Three things must meet: the second phase, the flag, and the right side. The calls further down
  // change one of them at a time.
  const tower = (phase: number, noCursedToolAtTower = true) =>
    sceneOf('gorvash_dalvreth_velin_revenant', 1, {
      encounterId: 'tail_granny_gorvash',
      phase,
      bossMechanic: { id: 'tower_seance_gorvash', phase2: { noCursedToolAtTower } },
    });
  const scene = HAND_SCENES.bareHandedTower;
  // 'swing' is made up here and has nothing but the flag to show that it needs a tool.
  const { kept, withheld } = staged(scene, tower(2), [{ id: 'swing', requiresCursedTool: true }]);
  expect(withheld).toEqual(expect.arrayContaining(['cursed_tool_combo', 'wendrabo_heavy_blow', 'swing']));
  expect(idsOf(kept)).toContain('zero_ce_entry');
  for (const free of [
    staged(scene, tower(1)),
    staged(scene, tower(2, false)),
    staged(scene, tower(2), [], 'left'),
  ])
    expect(free.withheld).toEqual([]);
});

test.each([
  ['ysquell_dalvreth_velin', ['deer', 'blimmerath_tuning_ritual']],
  ['ysquell_dalvreth_frostrend', []],
])('%s lacks %j in any battle', (id, lacking) => {
  // The deer is known by its name and the ritual by its id. The tale mentions a name only in its
  // description, which must not be enough to withhold it.
  const more = [
    { id: 'deer', name: '柯兰黛' },
    { id: 'blimmerath_tuning_ritual' },
    { id: 'tale', description: '布丽默拉' },
  ];
  const { withheld } = staged(HAND_SCENES.shadowUser, shippedBattle(id, id), more, 'left');
  // Cards of the fighter's own that are withheld are left out here, so the table need not list
  // them.
  expect(withheld.filter((card) => idsOf(more).includes(card))).toEqual(lacking);
});

test('the volcano never opens his domain, and waits for the third turn with his meteor', () => {
  const at = (turn: number) => sceneOf('burrask_velin', turn, { encounterId: 'morvane_burrask_challenge' });
  const withheldAt = (turn: number) =>
    staged(HAND_SCENES.volcanoGuest, at(turn), cardsOf('domain_expand')).withheld;
  expect(withheldAt(2)).toEqual(expect.arrayContaining(['feature_disaster_flames_059', 'domain_expand']));
  expect(withheldAt(3)).toContain('domain_expand');
  expect(withheldAt(3)).not.toContain('feature_disaster_flames_059');
  // The actor is the same in both checks and only the battle differs: without the encounter his
  // domain hand is free.
  expect(isDomainHandWithheld(at(3).resourceState.p1, at(3))).toBe(true);
  expect(isDomainHandWithheld(at(3).resourceState.p1, newBattle())).toBe(false);
});

test('the king opens his domain from the third turn; from the fifth his fire cannot miss', () => {
  // 'lone' bears the whole tag and 'word' only a longer one that begins with it, so tags must be
  // matched whole and not by a part.
  const more = [{ id: 'domain_expand' }, { id: 'lone', tags: ['开'] }, { id: 'word', tags: ['开门'] }];
  const at = (turn: number) =>
    staged(
      HAND_SCENES.curseKingGuest,
      sceneOf('morvane_velin', turn, { encounterId: 'morvane_death_battle' }),
      more,
    );
  expect(at(2).withheld).toContain('domain_expand');
  // The list is exact: by the fourth turn the domain is free again, while the fire is still held
  // back.
  expect(at(4).withheld).toEqual(['shrine_furnace_open', 'lone']);
  // Expected both on the card and on the `action` inside it, so that the two cannot disagree about
  // the hit.
  const sure = {
    baseHitRate: 1,
    evasionAllowed: false,
    canonFixedOutcomeHit: true,
    accuracy: { hitRate: 1 },
  };
  expect(at(5).kept.find(({ id }) => id === 'shrine_furnace_open')).toMatchObject({ ...sure, action: sure });
  expect(at(5).kept.find(({ id }) => id === 'word')?.canonFixedOutcomeHit).toBeUndefined();
});

// The first and third rows differ only in the earlier turns, yet bring different cards: turn 1
// after three others does not restart the schedule.
test.each([
  ['fenstrow_selvique_last_stand', 0, 1, ['transfigured_swarm']],
  ['fenstrow_selvique_last_stand', 0, 3, ['body_morph_guard']],
  ['fenstrow_selvique_last_stand', 3, 1, ['soul_touch_pressure']],
  ['selvique_pursuit', 0, 4, ['body_morph_guard']],
  ['selvique_pursuit', 0, 5, ['idle_transfiguration_013', 'idle_transfiguration_014']],
  ['selvique_pursuit', 4, 9, ['idle_transfiguration_015']],
])('in %s, after %i earlier turns, turn %i brings %j', (encounterId, roundOffset, turn, scheduled) => {
  const battle = sceneOf('selvique_velin', turn, { encounterId, roundOffset });
  // The fist is offered and must be gone, since the schedule replaces the hand and does not add to
  // it. Sorting keeps the order of the pool out of the comparison.
  expect(idsOf(staged(HAND_SCENES.soulShaper, battle, cardsOf('fist')).kept).sort()).toEqual(scheduled);
  expect(staged(HAND_SCENES.soulShaper, battle, [], 'left').withheld).toEqual([]);
});

test("the gauntlet's boss calls the tamed general, and needs no ritual", () => {
  const { withholds } = HAND_SCENES.gauntletFirstLife;
  expect(withholds({ id: 'blimmerath_tuning_ritual' })).toBe(true);
  // The description speaks of the ritual only to say that none is needed, so a search of that text
  // would wrongly withhold the card.
  expect(withholds({ id: 'karvelt_subdued_blimmerath_summon', description: '无需调幅仪式' })).toBe(false);
});
