/*
 * Plays real rounds of one boss fight with scripted picks and checks the state the boss keeps
 * between them. The night is opened before each test, because a fight can only be looked up and
 * played inside it. The helpers go from fight to battle to record: `open` yields the fight, `play`
 * runs one round with the given card ids, and `stateOf` reads the record through the challenge.
 * Tests that reload or finish the night keep hold of the fight itself, since run, score and
 * dialogs are reached through it.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { getCachedDuelActionPool } from '../../../../game/duel/hand/cards/offers.ts';
import { getEncounter } from '../../../../game/expedition/battle/scene.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { readFire } from '../../../../game/expedition/bosses/burrask/cards.ts';
import { getMorvaneBurraskBossMechanic } from '../../../../game/expedition/bosses/burrask/mechanic.ts';
import { completeMorvaneBurraskBossInteractionRound } from '../../../../game/expedition/bosses/burrask/round.ts';
import { challenge } from '../../../../game/expedition/bosses/burrask/scene.ts';
import { currentNode } from '../../../../game/expedition/run/nodes.ts';
import { scoreFor } from '../../../../game/expedition/run/score.ts';
import { pickInOrder, playerOf } from '../../../../scripts/nights/answers.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

const HEAT = 'burrask_heat_accumulation';
const LAVA = 'burrask_lava_field';
const INSECT = 'feature_disaster_flames_058';
const METEOR = 'feature_disaster_flames_059';

const open = (seed = 1) => openBossFight('morvane_burrask_challenge', { seed });
const stateOf = (battle: VelinBattle) => given(challenge.look(battle)).state;
/**
 * Called without ids, this still plays a full round, only with an empty wish list; the tests use
 * that as their round without fire.
 */
const play = (battle: VelinBattle, ...ids: string[]) => playRound(battle, () => pickInOrder(battle, ids));

beforeEach(() => void openNight());

test('the block needs its schema and exactly three stages', () => {
  const written = given(getEncounter('morvane_burrask_challenge').bossMechanic);
  expect(getMorvaneBurraskBossMechanic(written)?.stages).toHaveLength(3);
  // Each change is spread over the real block, so a null can only come from that one field. Two
  // and four stages stand on either side of the three that are accepted.
  for (const change of [{ schema: 'other' }, { stages: [{}, {}] }, { stages: [{}, {}, {}, {}] }])
    expect(getMorvaneBurraskBossMechanic({ ...written, ...change })).toBeNull();
});

test('only his own fire counts, and each card as what it is', async () => {
  const battle = (await open()).battle();
  const pool = getCachedDuelActionPool(battle.resourceState.p1, battle.resourceState.p2, battle);
  // Asks readFire about one card at a time, so a raised flag belongs to that card alone. Labels
  // are gathered in a set, which drops duplicates and makes the pool's order irrelevant.
  const named = (use: keyof ReturnType<typeof readFire>) =>
    new Set(pool.filter((card) => readFire([card])[use]).map(({ label }) => label));
  expect(named('usedFlameAction')).toEqual(
    new Set(['火山热积', '火砾虫', '熔岩地表', '掌心火山', '极之番陨', '盖上焖着']),
  );
  // The flags overlap: these two cards also stand in the list of flame actions above, as does the
  // single meteor card below.
  expect(named('usedHeatAction')).toEqual(new Set(['火山热积', '熔岩地表']));
  expect(named('usedMaximumMeteor')).toEqual(new Set(['极之番陨']));
});

describe('a round', () => {
  test('counts its fire once, and a round without any lowers the rating', async () => {
    const battle = (await open()).battle();
    for (const cards of [[], [HEAT, LAVA], [], [METEOR]]) await play(battle, ...cards);
    const meters = stateOf(battle).history.map((round) => [
      round.key,
      round.approachProgress,
      round.flameMomentum,
      round.morvaneInterest,
    ]);
    // Round 2 plays two fire cards, yet approach rises by 1 only, so the round is counted and not
    // its cards. Round 3 has no fire: approach and momentum stay at 1 and 3, and the rating drops
    // from 1 to 0. In round 1 the rating is already 0 and stays there. The key ends in the round
    // number.
    expect(meters).toEqual([
      ['velin_pursuit:1', 0, 0, 0],
      ['velin_pursuit:2', 1, 3, 1],
      ['maximum_meteor:3', 1, 3, 0],
      ['maximum_meteor:4', 2, 3, 2],
    ]);
  });

  test('is counted once, however often it is completed', async () => {
    const battle = (await open()).battle();
    completeMorvaneBurraskBossInteractionRound(battle, []);
    expect(completeMorvaneBurraskBossInteractionRound(battle, [])).toMatchObject({ duplicate: true });
    expect(stateOf(battle).totalRounds).toBe(1);
  });

  test('never hits 摩沃恩, and never lets 布拉斯 fall early', async () => {
    const battle = (await open()).battle();
    const { p1, p2 } = battle.resourceState;
    await play(battle, INSECT, LAVA);
    expect(p2.statusEffects.map(({ id }) => id)).not.toContain('lavaFooting');
    // The player's side is put at 0 and the boss at 5 before an empty round. Afterwards the fight
    // must still be open, the player above 0 and the boss back at full health.
    p1.hp = 0;
    p2.hp = 5;
    await play(battle);
    expect([battle.resolved, p1.hp > 0, p2.hp]).toEqual([false, true, p2.maxHp]);
  });
});

describe('the challenge', () => {
  test.each([1, 2, 3, 4])('with seed %i deals the meteor in turn 3, and ends in his fire', async (seed) => {
    const battle = (await open(seed)).battle();
    const holdsMeteor: boolean[] = [];
    while (!battle.resolved) {
      expect(battle.handState.left.pendingDiscardCount).toBeFalsy();
      // Recorded before the round is played, so index 0 is turn 1 and the first true, at index 2,
      // is turn 3. The five entries expected below also fix the length of the fight at five
      // rounds.
      holdsMeteor.push(battle.actionChoices.some(({ id }) => id === METEOR));
      await playRound(battle, playerOf('best'));
      expect(battle.resourceState.p2.domain.active).toBe(false);
    }
    expect(holdsMeteor).toEqual([false, false, true, true, true]);
    expect(battle.cpuActions.map(({ label }) => label)).toEqual(['灶·开']);
    expect(battle).toMatchObject({ winnerSide: 'right', endReason: 'velin_morvane_burrask_canon_defeat' });
  });

  test.each([
    ['best', 1, '极之番「陨」已释放但未命中；逼近 4 / 4。'],
    ['safe', 2 / 3, '极之番「陨」未主动打出；逼近 4 / 4。'],
    ['none', 0, '极之番「陨」未主动打出；逼近 0 / 4。'],
  ] as const)(
    'begun anew after a reload and played %s, is scored and lets the night go on',
    async (way, efficiency, account) => {
      const fight = await open();
      await play(fight.battle(), HEAT);
      await fight.reload();
      expect(stateOf(fight.battle()).totalRounds).toBe(0);
      // The expected score is worked out from the run as it stands before the fight is finished,
      // because playing on changes the run that scoreFor reads.
      const score = scoreFor(fight.run(), 'namedEmergency', { efficiency });
      await fight.play(way);

      const run = fight.run();
      expect(run.flags.morvaneBurraskOutcome).toMatchObject({ score, morvaneHit: false });
      // The run's total equals this one score, so nothing else was added to it, and the lost fight
      // leaves neither a boon nor a shared reward behind.
      expect([run.score, run.expedition.boonHistory, run.sharedBattleRewards]).toEqual([score, [], []]);
      expect(currentNode(run)?.encounterId).not.toBe('morvane_burrask_challenge');
      expect(fight.dialogs().at(-1)?.paragraphs).toContainEqual([{ strong: '攻势记录：' }, account]);
    },
  );
});
