/*
 * Checks a boss whose rule turns damage upside down: light blows land hard and heavy ones softly,
 * and a fitting mix in one turn earns clues and openings. Clues bring further tactics, and two
 * openings let the player destroy the nails and end the fight. `strike` counts a turn directly,
 * for exact numbers, while `play` goes through a whole round with real cards. Both work on the
 * live battle, whose tower state the tests read and sometimes set.
 */
import { beforeEach, expect, test } from 'vitest';
import { toSelectedHandEntry } from '../../../../game/duel/hand/play/picks.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { getShownAttack } from '../../../../game/expedition/bosses/tower/cards.ts';
import { getTowerInverseDamageAdjustment } from '../../../../game/expedition/bosses/tower/inverse.ts';
import { lookAtTower } from '../../../../game/expedition/bosses/tower/scene.ts';
import { completeTowerBossInteractionRound } from '../../../../game/expedition/bosses/tower/turn.ts';
import { nightConfig } from '../../../../game/expedition/night.ts';
import { hasHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { pickInOrder, planOrdinaryCards } from '../../../../scripts/nights/answers.ts';
import { type FightSetting, openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

const puzzle = (setting?: FightSetting) => openBossFight('klothwin', setting);
/**
 * This is the battle's own state and no copy: tests write clues and openings through it, and the
 * next turn counts with them.
 */
const stateOf = (battle: VelinBattle) => given(lookAtTower(battle)).state;
const tactic = (id: string) => `card_tower_tactic_${id}`;
const lent = (battle: VelinBattle) => stateOf(battle).availableTactics.map(({ id }) => id);
const HEAVY = 'ce_burst_strike';

/** With full pools, so that only the cards decide. */
async function play(battle: VelinBattle, ...actionIds: string[]): Promise<void> {
  // The pools are filled before every round, so neither wounds nor spent energy from the last one
  // can keep a card from being played.
  const { p1 } = battle.resourceState;
  Object.assign(p1, { hp: p1.maxHp, ce: p1.maxCe });
  await playRound(battle, () => pickInOrder(battle, actionIds));
}

/** Counts a turn of blows, given as numbers, and of tactics. Answers what becomes of 100 points of each blow. */
function strike(battle: VelinBattle, played: (number | string)[]) {
  const { p1, p2 } = battle.resourceState;
  const cards = played
    .map((each, place) =>
      typeof each === 'number'
        ? { id: `blow${place}`, damage: each }
        : { id: tactic(each), cardType: 'activity_tactic' },
    )
    .map((card) => toSelectedHandEntry(card, p1, battle));
  // The turn must be counted before any blow is asked about, because what a blow does depends on
  // the others: 36 alone lands as 22, but as 48 beside an 18.
  completeTowerBossInteractionRound(battle, cards);
  return cards
    .filter(({ action }) => action.damage)
    .map(({ action }) => getTowerInverseDamageAdjustment(action, p1, p2, battle, 100));
}

beforeEach(() => void openNight());

// Up to 18 is light, from 36 on is heavy, and between them a blow lands as 58. Light and heavy in
// the same turn raise 135 to 185 and 22 to 48 and earn one clue and one opening, however often the
// pair is repeated. The pincer can stand in for the light blow but does nothing alone. The pull
// makes a heavy blow light, so 40 and 50 become such a pair, while a 20 gives it nothing to pull.
test.each([
  [[36], [22], 0, 0],
  [[18], [135], 0, 0],
  [[19, 35, 40], [58, 58, 22], 0, 0],
  [[18, 36, 20], [185, 48, 58], 1, 1],
  [[10, 40, 10, 40, 'analyze_inverse'], [185, 48, 185, 48], 1, 1],
  [[40, 'toad_weak_pincer'], [48], 1, 1],
  [[30, 'toad_weak_pincer'], [58], 1, 1],
  [['toad_weak_pincer'], [], 0, 0],
  [[40, 50, 'last_moment_pull'], [85.5, 48], 1, 1],
  [[20, 'last_moment_pull', 'analyze_inverse'], [58], 1, 0],
])('%j land as %j, for %i clues and %i openings', async (played, landed, deductionClues, anchorOpenings) => {
  const battle = (await puzzle()).battle();
  const blows = strike(battle, played);
  expect(blows.map(({ damageAfter }) => damageAfter)).toEqual(landed);
  for (const blow of blows) expect(blow).toMatchObject({ label: '承伤异常' });
  expect(stateOf(battle)).toMatchObject({ deductionClues, anchorOpenings });
});

test('his own blows, and those that nobody picked, are left alone', async () => {
  const battle = (await puzzle()).battle();
  const { p1, p2 } = battle.resourceState;
  strike(battle, [40]);
  // The id is that of a blow just counted, so only the side that strikes can make the difference
  // here.
  expect(getTowerInverseDamageAdjustment({ id: 'blow0' }, p2, p1, battle, 100).applied).toBe(false);
  expect(getTowerInverseDamageAdjustment({ id: 'other' }, p1, p2, battle, 100).applied).toBe(false);
});

test.each([
  [[40, 'toad_weak_pincer'], true, '珂洛温来不及回身。布伦沃与达弗雷夺回并破坏了剩余两枚帐钉'],
  [[], undefined, '珂洛温仍护着帐钉。还要再逼他失位1次'],
])('with one opening, the reach for the nails beside %j', async (played, ended, message) => {
  const battle = (await puzzle()).battle();
  // One opening is already there. The 40 with the pincer earns the second in the same turn, before
  // the reach for the nails is judged; with nothing beside it, one is still lacking.
  stateOf(battle).anchorOpenings = 1;
  strike(battle, [...played, 'break_curtain_anchor']);
  expect(stateOf(battle).history[0]?.messages.at(-1)).toBe(message);
  expect(battle.specialEndCondition?.ended).toBe(ended);
});

test('布伦沃 holds a heavy blow from the first turn on, whatever he has prepared', async () => {
  for (const { id: buff } of nightConfig().bossPreparationBuffs) {
    const battle = (await puzzle({ buff })).battle();
    const blow = given(battle.actionChoices.find(({ id }) => id === HEAVY));
    // 36 is the least that counts as heavy. The buff is passed as the message, so that a failure
    // names it.
    expect(getShownAttack(battle, blow), buff).toBeGreaterThanOrEqual(36);
  }
});

test('two clues bring the other tactics, and two openings the nails and the curtain', async () => {
  const fight = await puzzle();
  const battle = fight.battle();
  expect(lent(battle)).toEqual(['analyze_inverse']);
  // Each analysis brings one clue, so the second one unlocks the other tactics.
  await play(battle, tactic('analyze_inverse'));
  planOrdinaryCards(battle);
  await play(battle, tactic('analyze_inverse'));
  expect(lent(battle)).toEqual([
    'toad_weak_pincer',
    'last_moment_pull',
    'analyze_inverse',
    'break_curtain_anchor',
  ]);

  // The reach is refused while openings are lacking, and the message counts them down. A heavy
  // blow with the pull then earns one opening in each pass.
  for (const missing of [2, 1]) {
    planOrdinaryCards(battle);
    pickInOrder(battle, [tactic('break_curtain_anchor')]);
    expect(battle.actionUiMessage).toBe(`还需 ${missing} 个夺钉机会`);
    await play(battle, HEAVY, tactic('last_moment_pull'));
  }
  // The pulled blow is brought to 18.0, the upper edge of what counts as light.
  expect(JSON.stringify(battle)).toMatch(/布伦沃在命中前把\d\d\.\d点可见重击收至18\.0点轻击/);

  planOrdinaryCards(battle);
  await play(battle, tactic('break_curtain_anchor'));
  expect(battle.endReason).toBe('velin_curtain_nails_destroyed');
  expect(hasHistoryMilestone(fight.run(), 'curtain_opened')).toBe(true);
});

test.each([
  ['best', 'left', 'velin_curtain_nails_destroyed'],
  ['none', 'right', 'hp_depleted'],
] as const)('played the %s way, the fight goes to the %s', async (way, winnerSide, endReason) => {
  expect((await (await puzzle()).play(way)).at(-1)).toMatchObject({ winnerSide, endReason });
});

test.each([
  [1, 'velin_klothwin_withdrew'],
  [0, undefined],
])(
  'his patience ends with the fifteenth turn, unless that fighter has fallen: %i HP',
  async (hp, endReason) => {
    const battle = (await puzzle()).battle();
    battle.resourceState.p1.hp = hp;
    // Rounds count from 0, so 14 is the fifteenth turn. The check at the head of the loop shows
    // that the fourteenth has not ended the fight either.
    for (battle.round = 13; battle.round < 15; battle.round += 1) {
      expect(battle.specialEndCondition).toBeFalsy();
      strike(battle, []);
    }
    expect(battle.specialEndCondition?.endReason).toBe(endReason);
  },
);

test('whoever takes over keeps clues and openings, also through a reload', async () => {
  const fight = await puzzle({ character: 'strong' });
  const first = fight.battle();
  Object.assign(stateOf(first), { deductionClues: 2, techniqueRevealed: true, anchorOpenings: 1 });
  first.resourceState.p1.hp = 0;
  await playRound(first);
  await fight.reload();
  // The battle is asked for anew, since `first` belongs to the fighter who fell.
  expect(stateOf(fight.battle())).toMatchObject({ anchorOpenings: 1, techniqueRevealed: true });
  expect((await fight.play('best')).at(-1)?.endReason).toBe('velin_curtain_nails_destroyed');
});
