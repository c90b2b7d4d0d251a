/*
 * Plays the encounters `fenstrow_selvique_last_stand` and `selvique_pursuit` and checks the
 * labels, operation marks, run flags, milestones and dialogs they leave behind. Some tests
 * complete a single turn directly through `selviqueScene.complete`, `answer` plays one round for
 * each named way, and `fight.play` carries a fight on to its end, through a handoff where there is
 * one. The last group reloads the page between turns, so there the stored run decides what the
 * battle knows. After a fall or a reload `fight.battle()` has to be asked again, because the
 * object held before belongs to the earlier battle.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { applyDuelDomainProfileOnActivation } from '../../../../game/duel/domain-opening/activation.ts';
import { getDuelActionEntry } from '../../../../game/duel/hand-card.ts';
import {
  applyEnemyCarryover,
  applyPlayerCombatCarryover,
} from '../../../../game/expedition/battle/carryover.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { findReadyMember } from '../../../../game/expedition/bosses/contract/outcome.ts';
import { selviqueScene } from '../../../../game/expedition/bosses/selvique/scene.ts';
import { hasHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { findOfficialCard } from '../../../../game/expedition/run/members.ts';
import { currentNode } from '../../../../game/expedition/run/nodes.ts';
import { partyMemberById } from '../../../../game/expedition/run/party.ts';
import type { VelinRun } from '../../../../game/expedition/types.ts';
import { pickInOrder, planOrdinaryCards, playerOf, type Way } from '../../../../scripts/nights/answers.ts';
import { type FightSetting, openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { damageJson } from '../../damage.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

/**
 * Both milestones are needed for 芬斯卓 to live. With only the first of them he falls even though the
 * stand is won.
 */
const BOTH_ROADS = { milestones: ['pholbri_exit_stable', 'burrask_passage_secured'] };
/**
 * Without these two, even six best answers in the finale end in retreat and absorption.
 */
const AWAKE = { milestones: ['curtain_opened', 'tahlix_remained_conscious'] };

const lastStand = (setting?: FightSetting) => openBossFight('fenstrow_selvique_last_stand', setting);
const finale = (setting?: FightSetting) => openBossFight('selvique_pursuit', setting);
const stateOf = (battle: VelinBattle) => given(selviqueScene.getState(battle));
/**
 * Labels of both sides go into one list, so an expectation does not depend on which fighter
 * carries a status.
 */
const labelsOf = ({ resourceState: { p1, p2 } }: VelinBattle) =>
  [...p1.statusEffects, ...p2.statusEffects].map(({ label }) => label);
const best = (turns: number): Way[] => Array(turns).fill('best');

/**
 * Builds a `prepare` hook that lowers a ready member's health before the fight: a ratio of 0.22
 * turns a maximum of 1000 into 220. It throws if the member is not ready, so a wrong id cannot
 * leave him unhurt in silence.
 */
const wounded = (id: string, ratio: number) => (run: VelinRun) => {
  const member = given(findReadyMember(run, id));
  member.currentHp = Math.round(member.maxHp * ratio);
};

/** With his wounds undone before each turn, so that only the answers decide. */
async function answer(battle: VelinBattle, ...ways: Way[]): Promise<void> {
  // One round per way, each awaited, so the next turn sees the result of the one before.
  for (const way of ways) {
    battle.resourceState.p1.hp = battle.resourceState.p1.maxHp;
    await playRound(battle, playerOf(way));
  }
}

/** He is down before the turn's hands, so the turn is still to be played. */
async function fall(battle: VelinBattle): Promise<void> {
  battle.resourceState.p1.hp = 0;
  await playRound(battle, () => {});
}

// `void` keeps the return value from vitest, which would run a returned function as cleanup after
// the test.
beforeEach(() => void openNight());

describe('a turn', () => {
  // All three tactics answer the same first intent. The best one leaves pressure 0 and gains an
  // opening, the safe one leaves pressure 1 and the miss pressure 2, both without an opening.
  test.each([
    ['clear_lane', 'best', '读准“改造人群遮住了走廊”｜本回合承伤降低22%', 0, 1],
    ['steady_step', 'safe', '稳住“改造人群遮住了走廊”｜本回合承伤降低10%，但没有制造空隙', 1, 0],
    ['guard_vitals', 'miss', '误判“改造人群遮住了走廊”｜本回合承伤提高32%', 2, 0],
  ])('answered with %s is %s', async (tactic, tier, label, pressure, opening) => {
    const battle = (await lastStand()).battle();
    pickInOrder(battle, [`card_selvique_scene_${tactic}`]);
    // The scene is completed directly, without a played round. No hand has struck by then, which
    // is why the mark below ends in `damage:0.0000`.
    selviqueScene.complete(battle, battle.selectedHandActions.left);
    expect(labelsOf(battle)).toEqual(
      expect.arrayContaining([
        label,
        `维林站构内｜接触压力 ${pressure}/5`,
        '塞维克的动向：改造人群遮住了走廊',
        '芬斯卓坚持 1/5｜或累计伤害达到50%',
      ]),
    );
    expect(battle.operations.at(-1)).toBe(
      `selvique-scene:clear_the_corridor:1:tier:${tier}:pressure:${pressure}:opening:${opening}:damage:0.0000`,
    );
  });

  // Seven and eight turns are two more than the five and six after which these encounters end, so
  // the cards past the authored turns are covered too.
  test.each([
    ['fenstrow_selvique_last_stand', 7],
    ['selvique_pursuit', 8],
  ])('of %s is played with the announced cards, also past its last one', async (encounterId, turns) => {
    const battle = (await openBossFight(encounterId)).battle();
    for (let turn = 1; turn <= turns; turn += 1) {
      // Read before the round is played, because afterwards the state may already speak of the
      // next turn.
      const announced = stateOf(battle).publicIntents[0]?.enemyCardIds;
      // Taking the counted turns back to 0 keeps the battle from ending by its turn limit.
      // Otherwise the last stand would be over after five turns and the later ones could not be
      // compared.
      stateOf(battle).totalRounds = 0;
      await answer(battle, 'safe');
      expect(
        battle.cpuActions.map((card) => getDuelActionEntry(card).cardId),
        `turn ${turn}`,
      ).toEqual(announced);
    }
    // The whole filtered list is compared, so eight turns of the finale must leave exactly one
    // such mark, for turn 5, and the last stand none.
    expect(battle.operations.filter((mark) => mark.startsWith('selvique-authored-combo:'))).toEqual(
      encounterId === 'selvique_pursuit' ? ['selvique-authored-combo:final_curse_fight:5:cards:2:ap:2'] : [],
    );
  });

  test('is logged under the stage in which it was played', async () => {
    const battle = (await lastStand()).battle();
    await answer(battle, 'best', 'none');
    // The state has already moved to the next stage here, while the log entry of round 2 must
    // still carry the title and wording of the stage it was played in.
    expect(stateOf(battle).stageId).toBe('selvique_closes_in');
    expect(battle.log).toContainEqual(
      expect.objectContaining({
        round: 2,
        title: '走廊里的改造人',
        detail: expect.stringMatching(/^当你辨清“变形的肢体从侧面逼近”时/),
      }),
    );
  });
});

describe('the last stand', () => {
  test('is won by lasting, and 芬斯卓 falls all the same', async () => {
    // Only one of the two roads is open, so lasting five turns wins the fight but does not save
    // him.
    const fight = await lastStand({ seed: 1, milestones: ['pholbri_exit_stable'] });
    await fight.play('best');
    const run = fight.run();
    expect(run.flags.fenstrowSelviqueOutcome).toMatchObject({
      outcomeMethod: 'survival',
      fenstrowFalls: true,
      totalRounds: 5,
    });
    expect(partyMemberById(run, 'fenstrow')).toMatchObject({
      currentHp: 0,
      present: false,
      incapacitated: true,
    });
    expect(fight.dialogs().at(-1)?.title).toBe('走廊尽头，脚步将至');
    expect(currentNode(run)?.action).toBe('fenstrow_ending');
  });

  test('with both roads kept open lets him live, even straight out of the fire', async () => {
    const fight = await lastStand({ seed: 3, ...BOTH_ROADS, prepare: wounded('fenstrow', 0.22) });
    const battles = await fight.play('best');
    expect(battles.at(-1)?.endDetail).not.toContain('倒下');
    expect(hasHistoryMilestone(fight.run(), 'fenstrow_survived')).toBe(true);
    // He leaves the party in either ending; `evacuated` here and `incapacitated` in the test above
    // tell the two apart.
    expect(partyMemberById(fight.run(), 'fenstrow')).toMatchObject({ present: false, evacuated: true });
    expect(fight.dialogs().at(-1)?.title).toBe('走廊尽头，终于有人赶到');
  });

  test('is lost without answers, by him and by whoever takes over', async () => {
    const fight = await lastStand({ seed: 1, prepare: wounded('fenstrow', 0.22) });
    // Two battles come back, first his and then that of whoever took over, and both end by lost
    // health.
    expect((await fight.play('none')).map(({ endReason }) => endReason)).toEqual([
      'hp_depleted',
      'hp_depleted',
    ]);
    expect(fight.dialogs().map(({ title }) => title)).toContain('行动失败');
  });

  test('ends with the hand that takes half of him; that turn counts, and is too early for a rescue', async () => {
    const fight = await lastStand(BOTH_ROADS);
    const battle = fight.battle();
    await answer(battle, 'best');
    await playRound(battle, () => {
      playerOf('best')(battle);
      // Set after the cards are picked, this leaves the total one point short of half: 499 for an
      // enemy that began with 1000. The hand just chosen then has to cross the threshold by its
      // own damage.
      battle.activityContext.cumulativeEnemyDamage = battle.activityContext.initialEnemyHp / 2 - 1;
    });
    expect(battle.endDetail).toBe(
      '累计削减塞维克至少50%体势，最后托付条件已经达成。塞维克没有在这里被祓除。',
    );
    // The turn cut short by that hand is counted, hence 2. Both roads are open, yet history is not
    // rewritten this early.
    expect(fight.run().flags.fenstrowSelviqueOutcome).toMatchObject({
      outcomeMethod: 'damage',
      totalRounds: 2,
      historyRewritten: false,
    });
  });

  test('after a handoff is won by damage alone', async () => {
    const fight = await lastStand({ character: 'strong', ...BOTH_ROADS });
    await answer(fight.battle(), ...best(3));
    await fall(fight.battle());
    // The fall opened a new battle for the heir, so it must be fetched again; the first one is
    // finished.
    const second = fight.battle();
    const { p2 } = second.resourceState;
    await answer(second, 'safe', 'none');
    const before = p2.hp;
    planOrdinaryCards(second);
    pickInOrder(second, ['card_selvique_scene_stand_and_strike']);
    selviqueScene.complete(second, second.selectedHandActions.left);
    // The tactic itself costs the enemy 5% of his maximum, 100 points out of 2000. Precision 0
    // accepts a difference below half a point, which leaves room for rounding.
    expect(before - p2.hp).toBeCloseTo(p2.maxHp * 0.05, 0);
    // Three turns before the fall and three after it are more than the five that would win by
    // lasting, so the battle going on shows that survival no longer counts.
    expect(second.resolved).toBe(false);
    expect(labelsOf(second)).toContainEqual(expect.stringMatching(/^接过战线｜累计伤害 \d+% \/ 50%$/));
    await fight.play('best');
    expect(fight.run().flags.fenstrowSelviqueOutcome).toMatchObject({
      outcomeMethod: 'damage',
      playerIntervention: true,
      historyRewritten: false,
    });
  });

  test('does not give the heir a turn again that was counted before the fall', async () => {
    const fight = await lastStand();
    // Completing the scene directly counts turn 1 without ending the round. The fall therefore
    // comes after the count, and the heir must begin at turn 2 with one turn counted.
    selviqueScene.complete(fight.battle(), []);
    await fall(fight.battle());
    expect(selviqueScene.look(fight.battle())).toMatchObject({ turn: 2, state: { totalRounds: 1 } });
  });
});

describe('the finale', () => {
  // Each row gives six answers. Absorption is prevented only when the milestones are set, at least
  // four answers are best and none is missed: two safe and four best pass, while five best with
  // one miss, or three best with three safe, do not.
  test.each<[string, FightSetting, Way[], boolean]>([
    ['four best answers and no miss', AWAKE, ['safe', 'safe', ...best(4)], true],
    ['one miss', AWAKE, ['none', ...best(5)], false],
    ['three best answers', AWAKE, ['safe', 'safe', 'safe', ...best(3)], false],
    ['a night in which 布伦沃 fell', {}, best(6), false],
  ])('with %s', async (_, setting, ways, isPrevented) => {
    const fight = await finale(setting);
    const battle = fight.battle();
    await answer(battle, ...ways);
    const run = fight.run();
    // A missing `endDetail` gives undefined, which equals neither boolean, so the check cannot
    // pass for lack of a text.
    expect(battle.endDetail?.includes('败退')).toBe(!isPrevented);
    expect(currentNode(run)?.label).toBe(`23:36 · ${isPrevented ? '未被吞下的灵魂' : '败退与吸收'}`);
    expect(hasHistoryMilestone(run, 'selvique_absorption_prevented')).toBe(isPrevented);
    expect(run.flags.selviqueFinaleOutcome).toMatchObject({
      absorbedAfterBattle: !isPrevented,
      totalRounds: 6,
    });
    expect(run.message).toContain(isPrevented ? '你截住败退路线' : '塞维克败退而非被普通体势归零祓除');
    expect(fight.dialogs().at(-1)?.title).toBe('在最后一记欧兰契之后');
  });

  test('holds him at 1 HP through six turns, and counts every answer once', async () => {
    const battle = (await finale()).battle();
    for (const way of best(6)) {
      expect(battle.resolved).toBe(false);
      // Put back to 1 before each turn, so that any hit could be the last and only the turn count
      // keeps him standing.
      battle.resourceState.p2.hp = 1;
      await answer(battle, way);
    }
    expect(battle.endReason).toBe('velin_selvique_defeated_and_retreats');
    // The expected pairs run from [1, 'best'] to [6, 'best']. A turn counted twice would add a row
    // or shift the numbers.
    expect(stateOf(battle).history.map(({ round, responseTier }) => [round, responseTier])).toEqual(
      best(6).map((tier, place) => [place + 1, tier]),
    );
  });

  test('is finished by the heir of a fallen 布伦沃', async () => {
    const fight = await finale({ seed: 1, character: 'strong', prepare: wounded('tahlix', 0.22) });
    // Two battles, the ally's and the heir's. Their turns add up to the six expected below, so the
    // heir does not start the count again.
    expect(await fight.play('none')).toHaveLength(2);
    expect(fight.run().flags.selviqueFinaleOutcome).toMatchObject({
      playerIntervention: true,
      totalRounds: 6,
    });
    expect(JSON.stringify(fight.dialogs().at(-1))).toContain('你的接管守住了中途战线。');
  });

  test('is lost where the heir falls too', async () => {
    const fight = await finale({ seed: 1, character: 'weak', prepare: wounded('tahlix', 0.22) });
    expect((await fight.play('none')).at(-1)?.winnerSide).toBe('right');
    expect(fight.dialogs().map(({ title }) => title)).toContain('行动失败');
  });
});

describe('a closed page', () => {
  // Three turns are played before the reload, which leaves 5 - 3 = 2 for the last stand and 6 - 3
  // = 3 for the finale.
  test.each([
    ['fenstrow_selvique_last_stand', 2],
    ['selvique_pursuit', 3],
  ])('finds %s at its next turn, with meters and wounds', async (encounterId, turnsLeft) => {
    const fight = await openBossFight(encounterId);
    const first = fight.battle();
    await answer(first, 'best', 'best', 'none');
    await fight.reload();

    const second = fight.battle();
    const { damageRatio } = stateOf(first);
    expect(selviqueScene.look(second)).toMatchObject({
      turn: 4,
      state: { pressure: 1, openingProgress: 2, missedResponses: 1, totalRounds: 3, damageRatio },
    });
    // Health is rounded when it is carried over, so the running battle's value has to be rounded
    // before the comparison.
    expect(second.resourceState.p2.hp).toBe(Math.round(first.resourceState.p2.hp));
    expect(second.resourceState.p1.hp).toBeLessThan(second.resourceState.p1.maxHp);
    await answer(second, ...best(turnsLeft));
    expect(second.winnerSide).toBe('left');
  });

  test('does not forget what a domain took after the turn was counted', async () => {
    const fight = await lastStand({
      prepare(run) {
        // His card is exchanged for one that can play `domain_expand` in the round below.
        given(partyMemberById(run, 'fenstrow')).card = given(findOfficialCard([], [], 'morvane_velin'));
      },
    });
    const first = fight.battle();
    await playRound(first, () => pickInOrder(first, ['domain_expand']));
    await fight.reload();
    const { hp, maxHp } = first.resourceState.p2;
    // The damage total must match the health really lost, for instance 400 when 4600 of 5000 are
    // left. A total taken at the moment the turn was counted would lack the domain's later share.
    expect(fight.battle().activityContext.cumulativeEnemyDamage).toBeCloseTo(maxHp - hp);
  });

  test('does not take a lost maximum for a full meter', async () => {
    const fight = await finale();
    // Against a maximum of 0, a progress of 1 would look like a full meter. The turn has to bring
    // the maximum back to 4 and keep the progress at 1.
    stateOf(fight.battle()).maxOpeningProgress = 0;
    await answer(fight.battle(), 'best');
    expect(stateOf(fight.battle())).toMatchObject({ openingProgress: 1, maxOpeningProgress: 4 });
  });

  test('leaves the fighter his open domain', async () => {
    const fight = await finale({
      prepare(run) {
        given(partyMemberById(run, 'tahlix')).card = given(findOfficialCard([], [], 'morvane_velin'));
      },
    });
    const first = fight.battle();
    const { p1, p2 } = first.resourceState;
    p1.domain.active = true;
    given(applyDuelDomainProfileOnActivation(p1, p2, first));
    await answer(first, 'safe');
    await fight.reload();
    // `active` is set in the expectation, so the comparison holds whatever the old battle's flag
    // says after its round, while all other domain fields must match it.
    expect(fight.battle().resourceState.p1.domain).toEqual({ ...p1.domain, active: true });
    expect(fight.battle().domainProfileStates.left).toEqual(given(first.domainProfileStates.left));
  });

  test('begins anew or goes on with sound numbers, however the record is damaged', async () => {
    const fight = await finale();
    await answer(fight.battle(), ...best(3));
    const { enemyCarryover, playerCombatCarryover } = given(fight.run().activeEncounter);
    // A fixed seed makes the same damage come up on every run, so a failing trial can be repeated.
    const random = seededRandom('damage');
    const damaged = (kept: unknown) => JSON.parse(damageJson(JSON.stringify(kept), random).json);
    const battle = (await finale()).battle();
    for (let trial = 0; trial < 300; trial += 1) {
      const carried = given(enemyCarryover);
      // Only the mechanic's own part of the enemy record is damaged; the other fields stay as they
      // were captured.
      applyEnemyCarryover(battle, { ...carried, bossMechanicState: damaged(carried.bossMechanicState) });
      applyPlayerCombatCarryover(battle, damaged(playerCombatCarryover));
      selviqueScene.complete(battle, []);
      const { pressure, totalRounds, openingProgress } = stateOf(battle);
      const { p1, p2 } = battle.resourceState;
      // A status without a scale counts as 1, since an undefined value would fail the finite check
      // below.
      const scales = p2.statusEffects.map(({ outgoingScale = 1 }) => outgoingScale);
      expect([pressure, totalRounds, openingProgress, p1.domain.load, ...scales].every(Number.isFinite)).toBe(
        true,
      );
      // The same battle serves all 300 trials. An end condition set by one record, perhaps through
      // a high turn count, must not reach the next trial.
      delete battle.specialEndCondition;
    }
  });
});
