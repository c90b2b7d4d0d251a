/*
 * Plays the tower fight `tail_granny_gorvash`, which has two phases: a ritual that ends by the
 * fifth turn at the latest, and a hunt of three turns against the one it called. The tests pick
 * one tactic per turn, or none, and follow the state that the scene keeps in the battle. Some call
 * the turn functions directly to see how one card is read or whether a turn is counted twice.
 * Others let a fighter fall or reload the page, since the state must then be carried over or built
 * again.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { toSelectedHandEntry } from '../../../../game/duel/hand/play/picks.ts';
import type { DuelAction, DuelResource } from '../../../../game/duel/types.ts';
import { applyEnemyCarryover, captureEnemyCarryover } from '../../../../game/expedition/battle/carryover.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { getTowerTacticSelectionGate } from '../../../../game/expedition/bosses/tower/cards.ts';
import { lookAtTower } from '../../../../game/expedition/bosses/tower/scene.ts';
import {
  completeTowerBossInteractionRound,
  evaluateTower,
  resolveTowerBossInteractionSelections,
} from '../../../../game/expedition/bosses/tower/turn.ts';
import { pickInOrder, planOrdinaryCards } from '../../../../scripts/nights/answers.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { damageJson } from '../../damage.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

const seance = (seed = 1) => openBossFight('tail_granny_gorvash', { seed });
const stateOf = (battle: VelinBattle) => given(lookAtTower(battle)).state;
const labelsOn = ({ statusEffects }: DuelResource) => statusEffects.map(({ label }) => label);
/**
 * The cards lent by the scene can be told from the ordinary ones by their type.
 */
const lent = ({ actionChoices }: VelinBattle) =>
  actionChoices.filter(({ cardType }) => cardType === 'activity_tactic');

/** A turn for each tactic, or for none. The wounds are undone before each, so that only the answers decide. */
async function answer(battle: VelinBattle, ...tactics: string[]): Promise<void> {
  for (const tactic of tactics) {
    Object.assign(battle.resourceState.p1, { hp: 2000, maxHp: 2000 });
    await playRound(battle, () => {
      // The ordinary cards are planned first and the tactic is added to them, so an empty string
      // still plays a normal turn, only without an answer.
      planOrdinaryCards(battle);
      if (tactic) pickInOrder(battle, [`card_tower_tactic_${tactic}`]);
    });
  }
}

/**
 * Plays one round from 0 HP, after which the fight goes on with whoever takes over.
 */
async function fall(battle: VelinBattle): Promise<void> {
  battle.resourceState.p1.hp = 0;
  await playRound(battle);
}

/**
 * Three turns without a tactic let the ritual run from 0 to 3 and so bring on the hunt.
 */
const RITUAL = ['', '', ''];
/**
 * One fitting answer for each turn of the hunt, in the order in which its moves come.
 */
const FLAWLESS = ['brace_impact', 'break_pursuit_line', 'refuse_pursuit'];

beforeEach(() => void openNight());

describe('the ritual', () => {
  test('is delayed twice, and ends with the fifth turn however often it is disturbed', async () => {
    const battle = (await seance()).battle();
    // Four disturbances are tried, but only the first two hold the ritual back, so the label reads
    // 2 of 3 and counts two.
    await answer(battle, ...Array(4).fill('interrupt_chant'));
    expect(labelsOn(battle.resourceState.p2)).toEqual(
      expect.arrayContaining([
        '降灵 2/3｜咏唱被扰乱 2次｜护卫被逼退 0次',
        '本回合动向：呼唤达弗雷戈瓦什 / 直逼要害',
      ]),
    );
    await answer(battle, 'interrupt_chant');
    expect(battle.activityContext.phase).toBe(2);
    // The progress after each of the five turns: it stands still twice, then rises by one each
    // time and reaches 3 on the fifth, which opens phase 2.
    expect(stateOf(battle).history.map(({ ritualProgress }) => ritualProgress)).toEqual([0, 0, 1, 2, 3]);
    expect(stateOf(battle).history[2]?.messages).toEqual(['干扰被孙挡在身前。皮芙蕾娜的咏唱没有停下']);
  });

  test('goes on behind a grandson who has no HP left', async () => {
    const battle = (await seance()).battle();
    battle.resourceState.p2.hp = 0;
    // The end check by itself must not close the battle while the ritual is running; it only
    // leaves a message.
    evaluateTower(battle);
    expect(battle.actionUiMessage).toBe('孙已经被逼退，但皮芙蕾娜的咏唱没有停。仪式仍在继续。');
    // Set again so that the round starts from 0 HP, whatever the check has done to it.
    battle.resourceState.p2.hp = 0;
    await answer(battle, 'suppress_grandson');
    expect(battle).toMatchObject({ resolved: false, round: 1, activityContext: { phase: 1 } });
    expect(stateOf(battle)).toMatchObject({ ritualProgress: 1, vesselInstability: 1 });
  });
});

// A card that carries no tactic is read by its numbers, tags, type and summary. One card can give
// two answers but opens at most one window on the damage taken, as in the first row. The last row
// shows a window that makes things worse, with 35% more.
test.each<[turnsBefore: number, Partial<DuelAction>, answers: string, window: string | undefined]>([
  [0, { damage: 9, block: 9 }, 'suppress_grandson guard_vitals', '逼退护卫 · 本回合承伤-22%'],
  [0, { summary: '束缚对方。' }, 'interrupt_chant', undefined],
  [1, { tags: ['压制'] }, 'suppress_grandson', undefined],
  [1, { cardType: 'support', summary: '稳定呼吸。' }, 'guard_vitals', '守住要害 · 本回合承伤-30%'],
  [
    3,
    { summary: '卸力，再改变来势的路线。' },
    'brace_impact break_pursuit_line',
    '看穿起手 · 本回合承伤-18%',
  ],
  [3, { damage: 9, summary: '观察。' }, 'refuse_pursuit', '追击压迫 · 本回合承伤+35%'],
])('after %i turns an ordinary card %j answers %s', async (turns, fields, answers, window) => {
  const battle = (await seance()).battle();
  // Three turns of pressing the guard do not delay the ritual, so the rows with 3 are judged by
  // the answers of the hunt.
  await answer(battle, ...Array(turns).fill('suppress_grandson'));
  const { p1 } = battle.resourceState;
  const card = toSelectedHandEntry({ id: 'ordinary', ...fields }, p1, battle);
  const { responses } = given(resolveTowerBossInteractionSelections(battle, [card]));
  // Joined into one string, so the order of the answers is checked too.
  expect(Object.keys(responses).join(' ')).toBe(answers);
  // Compared as a whole list: a second window, or one where none is expected, fails.
  expect(labelsOn(p1).filter((label) => label?.includes('本回合承伤'))).toEqual(window ? [window] : []);
});

describe('the switch', () => {
  test('brings 戈瓦什 unhurt into the same round, with cards of his own and new answers', async () => {
    const fight = await seance();
    const battle = fight.battle();
    // Kept from the ritual, to prove further down that a card lent then is refused after the
    // switch.
    const earlier = given(lent(battle)[0]);
    await answer(battle, ...RITUAL);

    const { p2: gorvash } = battle.resourceState;
    // The third turn makes the switch without moving the round on: one played turn leaves the
    // round at 1, and these three leave it at 2, not 3.
    expect(battle).toMatchObject({ round: 2, right: { name: '降灵·达弗雷戈瓦什' } });
    expect(battle.actionUiMessage).toMatch(/^皮芙蕾娜喊出了那个名字/);
    expect(gorvash).toMatchObject({ hp: 609, maxHp: 609, ce: 0, maxCe: 0, isZeroCe: true });
    expect(labelsOn(gorvash).slice(-4)).toEqual([
      '阶段压迫（危险3·伤害+30%）',
      '咒力：无｜徒手',
      '追击紧咬不放｜已撑过 0/3 回合',
      '本回合动向：直线突入',
    ]);
    expect(lent(battle).map(({ label }) => label)).toEqual(['架开冲撞', '横切换线', '不上他的钩']);
    expect(getTowerTacticSelectionGate(battle, earlier).reason).toBe('现在还用不上这一步');
    // The start round of the phase is stored in the run as well, where a reload can find it.
    expect(fight.run().activeEncounter).toMatchObject({ phase: 2, phaseStartRound: 2, phaseRoundOffset: 0 });

    await answer(battle, 'brace_impact');
    expect(battle.cpuActions.length).toBeGreaterThan(1);
    // Tags are optional on an action, so a missing list is taken as empty.
    expect(battle.cpuActions.filter(({ tags = [] }) => tags.includes('咒具'))).toEqual([]);
  });

  test('counts nothing twice', async () => {
    const battle = (await seance()).battle();
    completeTowerBossInteractionRound(battle, []);
    expect(completeTowerBossInteractionRound(battle, [])).toMatchObject({ duplicate: true, turn: 1 });
    // Puts the ritual one step before its end and clears the mark of the resolved round, so that
    // the next call counts as a new turn.
    Object.assign(stateOf(battle), { ritualProgress: 2, roundResolved: 0 });
    completeTowerBossInteractionRound(battle, []);
    // The repeated call still reports the switch but does not count as the first turn of the hunt,
    // which stays at 0.
    expect(completeTowerBossInteractionRound(battle, [])).toMatchObject({ phaseTransitioned: true });
    expect(stateOf(battle)).toMatchObject({ phase: 2, phaseRoundsCompleted: 0 });
  });

  test('is made up for by the end check, where a complete ritual was carried in', async () => {
    const battle = (await seance()).battle();
    // Marks the ritual as complete without a turn that would have made the switch, so the end
    // check has to do it. Three fitting answers then finish the hunt.
    stateOf(battle).phaseTransitionReady = true;
    evaluateTower(battle);
    await answer(battle, ...FLAWLESS);
    expect(battle.endReason).toBe('velin_gorvash_body_overwrite_breaks_vessel');
  });
});

describe('the whole fight', () => {
  // The left side is the player's. The same lack of answers survives with seed 3 and dies with
  // seed 1, so the seeds are part of each case.
  test.each([
    [1, 'best', 'left', 'velin_gorvash_body_overwrite_breaks_vessel'],
    [3, 'none', 'left', 'velin_survival_complete'],
    [1, 'none', 'right', 'hp_depleted'],
  ] as const)('seed %i, played the %s way, goes to the %s', async (seed, way, winnerSide, endReason) => {
    const battles = await (await seance(seed)).play(way);
    expect(battles.at(-1)).toMatchObject({ winnerSide, endReason });
  });

  // One hunt turn was completed before the fall, and the fall itself adds none. Two more turns
  // therefore bring the count to the 3 that end the hunt.
  test('whoever takes over in the hunt finds it as far as it had come', async () => {
    const fight = await seance();
    await answer(fight.battle(), ...RITUAL, 'brace_impact');
    await fall(fight.battle());
    const battle = fight.battle();
    expect(battle.resourceState.p2).toMatchObject({ maxCe: 0, isZeroCe: true });
    expect(stateOf(battle)).toMatchObject({ phase: 2, huntLock: 2, phaseRoundsCompleted: 1 });
    await answer(battle, '', '');
    expect(battle.endReason).toBe('velin_survival_complete');
  });

  test.each([false, true])(
    'a reload begins the hunt anew (handed over in the ritual: %s)',
    async (isHandedOver) => {
      const fight = await seance();
      // In the second case he falls in the first turn of the ritual, so a successor plays it and
      // the hunt up to the reload.
      if (isHandedOver) await fall(fight.battle());
      await answer(fight.battle(), ...RITUAL, 'brace_impact');
      await fight.reload();
      const battle = fight.battle();
      expect(battle.right.name).toBe('降灵·达弗雷戈瓦什');
      // All three answers are given again, although the first had already been given before the
      // reload.
      await answer(battle, ...FLAWLESS);
      expect(battle.endReason).toBe('velin_gorvash_body_overwrite_breaks_vessel');
    },
  );

  test('begins anew or goes on with sound meters, however its stored state is damaged', async () => {
    const battle = (await seance()).battle();
    // Taken one turn into the hunt, so the damage falls on a state of the second phase.
    await answer(battle, ...RITUAL, 'brace_impact');
    const carryover = captureEnemyCarryover(battle);
    const random = seededRandom('damage');
    for (let trial = 0; trial < 300; trial += 1) {
      const { json, how } = damageJson(JSON.stringify(carryover.bossMechanicState), random);
      applyEnemyCarryover(battle, { ...carryover, bossMechanicState: JSON.parse(json) });
      // A whole turn is completed on the damaged state, so the meters are checked after they have
      // been counted with, not only after loading.
      completeTowerBossInteractionRound(battle, []);
      const { huntLock, ritualProgress, phaseRoundsCompleted } = stateOf(battle);
      expect([huntLock, ritualProgress, phaseRoundsCompleted].every(Number.isFinite), how).toBe(true);
    }
  });
});
