/*
 * Covers a hunt whose boss carries a sword that can be hit on its own, in two encounters: an
 * escort and a street fight. Some tests call the boss's members directly, in the order prepare,
 * resolve the selections, complete; others play real rounds through `answer` and `strike`. Both
 * kinds read the outcome from the interaction state in the battle's activity context, while the
 * sword is a battlefield unit with health of its own. The last group plays whole fights, including
 * a change of fighter, reloads and damaged stored records.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { projectCardToRuntime } from '../../../../game/authoring/character/projection.ts';
import { normalizeCustomDuelDirectHandCardShape } from '../../../../game/authoring/pool-card/hand-shape.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import { updateDuelActionAvailability } from '../../../../game/duel/battle/availability.ts';
import { listScenarioTargets } from '../../../../game/duel/battle/moves.ts';
import { readAuthoredCard } from '../../../../game/duel/pool/authored/card.ts';
import { getDuelMiracleStockpile, setDuelMiracleStockpile } from '../../../../game/duel/stocks/miracles.ts';
import type { DuelAction, HandCard, SelectedHandEntry } from '../../../../game/duel/types.ts';
import { applyEnemyCarryover, captureEnemyCarryover } from '../../../../game/expedition/battle/carryover.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { getDravmireHandSword } from '../../../../game/expedition/bosses/dravmire/hand-sword.ts';
import { DRAVMIRE, DRAVMIRE_MEMBERS as members } from '../../../../game/expedition/bosses/dravmire/index.ts';
import { normalizeDravmireBossMechanic } from '../../../../game/expedition/bosses/dravmire/mechanic.ts';
import { classifyDravmireInteractionResponses } from '../../../../game/expedition/bosses/dravmire/responses.ts';
import { openHunt } from '../../../../game/expedition/bosses/dravmire/state.ts';
import { RESPONSE_IDS } from '../../../../game/expedition/bosses/dravmire/types.ts';
import { hasHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { makeMove } from '../../../../scripts/duels/replay.ts';
import { pickInOrder, planOrdinaryCards, playerOf } from '../../../../scripts/nights/answers.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { damageJson } from '../../damage.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

const ESCORT = 'manager_hunter';
const STREET = 'fenstrow_dravmire';
const id = 'dravmire_miracle_hunt';

const battleAt = async (encounterId: string) => (await openBossFight(encounterId)).battle();
const stateOf = (battle: VelinBattle) => given(battle.activityContext.dravmireInteraction);
const swordOf = (battle: VelinBattle) => given(getDravmireHandSword(battle));
const intentsOf = (battle: VelinBattle) => [
  stateOf(battle).dravmireIntent?.id,
  stateOf(battle).toolIntent?.id,
];
const lentOf = (battle: VelinBattle) => stateOf(battle).availableTactics.map((tactic) => tactic.id);
const statusesOf = (battle: VelinBattle) =>
  battle.resourceState.p2.statusEffects
    .filter((status) => status.id.startsWith('dravmire'))
    .map(({ label }) => label);

/** A real round with these tactics alone, for a fighter whose wounds are undone. */
function answer(battle: VelinBattle, ...tactics: string[]): Promise<void> {
  // Health is refilled before every round, so a long series of scripted answers can't be cut short
  // by the player's own fall and the outcome depends on the tactics.
  battle.resourceState.p1.hp = battle.resourceState.p1.maxHp;
  return playRound(battle, () => {
    planOrdinaryCards(battle);
    pickInOrder(
      battle,
      tactics.map((tactic) => `card_dravmire_tactic_${tactic}`),
    );
  });
}

/**
 * Wraps a bare action as an entry chosen by the left side in round 1, so that a test can hand it
 * straight to the boss's members without playing a round.
 */
function picked(action: DuelAction): SelectedHandEntry {
  const names = { id: action.id, actionId: action.id, cardInstanceId: '', label: '', source: '', status: '' };
  return { ...names, action, apCost: 1, ceCost: 0, selectedRound: 1, side: 'left' };
}

/** The turn of that number, as if the rounds before it had left no trace. */
function skipTo(battle: VelinBattle, turn: number): void {
  // The hunt's turn is the battle's round plus this offset: in a fresh battle at round 1, turn 3
  // needs an offset of 2. The turn has to be prepared afterwards, or the state would still show
  // the intents of the old one.
  battle.activityContext.roundOffset = turn - 1;
  members.prepareDravmireBossInteractionTurn(battle);
}

function setPressure(battle: VelinBattle, pressure: number): void {
  // The pressure is written to the stored state, while `stateOf` reads the interaction built for
  // display; initializing again brings the two together.
  given(battle.activityContext.dravmireInteractionState).pressure = pressure;
  members.initializeDravmireInteraction(battle);
}

beforeEach(() => void openNight());

describe('the document', () => {
  // Only the listed fields are compared. The third row shows that the ratio multiplier alone
  // selects the street variant. In the fourth, 7 charges are cut to 3 and a sword ratio of 0.9 to
  // 0.5. In the fifth, a maximum pressure of 1 is raised to 2, and the flat initial pressure of 0
  // wins over the nested 2. Switching the interaction off yields null, not an empty object.
  test.each([
    [{}, { miracleCharges: 2, cursedTool: { maxHpBossRatio: 0.1, guardPriority: 18 } }],
    [{}, { interaction: { variant: 'tutorial', protectee: { maxHp: 3 }, objectives: { minRounds: 3 } } }],
    [
      { fenstrowRatioFollowupMultiplier: 1.25, interaction: { objectives: { requireMaxPressure: false } } },
      {
        interaction: {
          variant: 'fenstrow',
          maxPressure: 4,
          objectives: { minProtectedRounds: 1, requireMaxPressure: false },
        },
      },
    ],
    [
      { miracleCharges: 7, handSword: { maxHpBossRatio: 0.9 } },
      { miracleCharges: 3, cursedTool: { maxHpBossRatio: 0.5 } },
    ],
    [
      {
        interaction: {
          maxPressure: 1,
          initialPressure: 0,
          pressure: { initial: 2 },
          escort: { maxHearts: 5 },
        },
      },
      { interaction: { maxPressure: 2, initialPressure: 0, protectee: { maxHp: 5, initialHp: 5 } } },
    ],
    [{ interaction: { enabled: false } }, { interaction: null }],
  ])('%j is read as %j', (written, read) => {
    expect(normalizeDravmireBossMechanic({ id, ...written })).toMatchObject(read);
  });

  test.each([ESCORT, STREET])('%s has a card for every intent', async (encounterId) => {
    const battle = await battleAt(encounterId);
    for (let turn = 1; turn <= 4; turn += 1) {
      skipTo(battle, turn);
      // Only the first counter of each intent has to be on offer. Should an intent be missing, the
      // check below would look for undefined among the lent tactics and fail as well.
      const { dravmireIntent, toolIntent } = stateOf(battle);
      for (const intent of [dravmireIntent, toolIntent])
        expect(lentOf(battle)).toContain(intent?.counterIds[0]);
    }
  });

  test('without intents and cards of its own, the built-in ones play, and he runs a step sooner', async () => {
    const battle = await battleAt(ESCORT);
    // Replaces the whole block with its id, so that whatever the following turns show must come
    // from the defaults.
    battle.activityContext.bossMechanic = { id };
    skipTo(battle, 2);
    expect(stateOf(battle).dravmireIntent).toMatchObject({ label: '佯装求饶', targetLabel: '辅助监督' });
    expect(lentOf(battle)).toEqual(['read_feint', 'suppress_tool']);
    // Set before turn 4 is prepared, because the intent is chosen during preparation and a later
    // change would not be seen by it.
    setPressure(battle, 2);
    skipTo(battle, 4);
    expect(intentsOf(battle)).toEqual(['slip_exit', 'tool_scout']);
  });
});

describe('a turn', () => {
  test('begins with his marks, his sword and both intents in the open', async () => {
    const battle = await battleAt(STREET);
    const { p1, p2 } = battle.resourceState;
    // The sword's health is a share of the boss's maximum and its damage a share of the player's,
    // so each follows a different fighter.
    expect(swordOf(battle)).toMatchObject({
      hp: Math.round(p2.maxHp * 0.14),
      damage: Math.round(p1.maxHp * 0.12),
    });
    // Wording and order are both fixed here. One label packs in the hearts, the pressure of 2 out
    // of 4 and the escape count of 0 out of 3, so a change to any starting value shows up in this
    // list too.
    expect(statusesOf(battle)).toEqual([
      '眼下印记（●●●；致死时褪色1枚并停在1体势）',
      '欺软避强（玩家体势≤35%时，追击伤害提高45%）',
      '七三追击窗口（惊魂未定时，芬斯卓斜律伤害+25%）',
      '手形刀柄咒具（投拳掩护；可压制、击破或明确绕过）',
      '护送 博斯特与斯佩罗 ♥♥｜压迫 2/4｜逃路 0/3',
      '制伏目标：护住博斯特与斯佩罗○；压制咒具或识破佯退○；截住真正逃离○；压迫满格○',
      '德拉米意图：追猎负伤者｜反制：掩护弱者',
    ]);
  });

  test('with both answers costs no heart, holds the sword still, and is settled once', async () => {
    const battle = await battleAt(ESCORT);
    await answer(battle, 'protect_target', 'suppress_tool');
    // Each entry carries the round number after its kind. The first joins both answers with a plus
    // sign; the second records 3 hearts, pressure 2, no step of escape and 2 marks left. Other
    // operations may stand beside them.
    expect(battle.operations).toEqual(
      expect.arrayContaining([
        'dravmire-response:1:protect_target+suppress_tool',
        'dravmire-scene:1:protectee:3:pressure:2:escape:0:marks:2',
      ]),
    );
    expect(swordOf(battle).dravmireSuppressedRound).toBe(1);
    expect(stateOf(battle).mentalState).toBe('狐疑');
    // The played round left escape at 0. Completing the next one by hand with no cards brings it
    // to 1, and the repeated call reports a duplicate and must add no second step.
    members.completeDravmireBossInteractionRound(battle, []);
    expect(members.completeDravmireBossInteractionRound(battle, [])).toMatchObject({ duplicate: true });
    expect(stateOf(battle).escapeProgress).toBe(1);
  });

  test('at full pressure shows him running, whatever his cycle says', async () => {
    const battle = await battleAt(STREET);
    // This fight starts at pressure 2 of 4, so a single round with both answers is enough to fill
    // it. On turn 2 he would otherwise feint.
    await answer(battle, 'protect_target', 'suppress_tool');
    expect(intentsOf(battle)).toEqual(['slip_exit', 'tool_intercept']);
  });

  const atBoss = { damage: 10, dravmireTargetChoice: 'boss' } as const;
  const atSword = { damage: 10, dravmireTargetChoice: 'cursed_tool' } as const;
  // The same card can count differently by encounter and turn. A block of 5 protects on turn 1 of
  // the escort, does nothing on its turn 2, and reads the feint on turn 2 of the street fight. A
  // blow needs a target choice: on turn 3 of the street fight, 10 damage aimed at the boss closes
  // the exit, while 10 damage without a choice counts for nothing.
  test.each<[string, number, Partial<DuelAction>, string[]]>([
    [ESCORT, 1, { block: 5 }, ['protect_target']],
    [ESCORT, 1, { label: '治疗' }, []],
    [ESCORT, 1, { label: '掩护' }, ['protect_target']],
    [ESCORT, 1, atSword, ['suppress_tool_attack']],
    [ESCORT, 1, { label: '束缚' }, ['suppress_tool']],
    [ESCORT, 2, atBoss, ['read_feint', 'close_distance']],
    [ESCORT, 2, atSword, []],
    [ESCORT, 2, { block: 5 }, []],
    [STREET, 2, { block: 5 }, ['read_feint']],
    [STREET, 2, atBoss, []],
    [STREET, 3, atBoss, ['block_exit', 'close_distance']],
    [STREET, 3, { damage: 10 }, []],
  ])('of %s, number %i, takes %j for %j', async (encounterId, turn, card, expected) => {
    const battle = await battleAt(encounterId);
    skipTo(battle, turn);
    const { responses } = classifyDravmireInteractionResponses(given(openHunt(battle)), [
      { id: 'x', ...card },
    ]);
    // Filtering the fixed list of responses gives the result a steady order, so the expected lists
    // have to follow that order too.
    expect(RESPONSE_IDS.filter((response) => responses[response])).toEqual(expected);
  });

  test.each([
    [0, 1, 'cursed_tool_disabled'],
    [1, 0, 'tool_fist'],
  ])('counts a blow that leaves the sword %i HP as %i suppressions', async (hp, count, nextIntent) => {
    const battle = await battleAt(ESCORT);
    const cards = [picked({ id: 'x', ...atSword })];
    members.resolveDravmireBossInteractionSelections(battle, cards);
    // Written between resolving and completing, where the blow's damage would land. At 1 HP the
    // sword counts as suppressed once and falls back to its fist; at 0 it is broken, which is a
    // different state and adds no suppression.
    swordOf(battle).hp = hp;
    members.completeDravmireBossInteractionRound(battle, cards);
    skipTo(battle, 2);
    expect(stateOf(battle)).toMatchObject({ toolSuppressedRounds: count, toolIntent: { id: nextIntent } });
  });

  test.each([
    ['block_exit', { pressure: 1, escapeProgress: 0 }],
    ['read_feint', { pressure: 0, escapeProgress: 1 }],
  ])('in which a real blow costs him a miracle, with %s, leaves %j', async (tactic, meters) => {
    const battle = await battleAt(ESCORT);
    // With 1 HP left, a blow that lands would kill him, so it costs a mark instead and one of the
    // two remains. The table shows that the tactic still decides the meters when this happens.
    battle.resourceState.p2.hp = 1;
    await strike(battle, 'right', tactic);
    expect(stateOf(battle).history[0]?.after).toMatchObject({ ...meters, miracleMarks: 1 });
  });

  // The boss's damage budget holds a blow at 18 %, so only one that spends an opening is heavy.
  test.each([
    [ESCORT, 'him', 1, 2],
    [ESCORT, 'him', 0, 0],
    [ESCORT, 'the sword', 1, 0],
    [STREET, 'him', 1, 0],
  ])(
    'of %s, with a crushing blow at %s and %i openings, adds %i pressure',
    async (encounterId, aim, openings, gain) => {
      const battle = await battleAt(encounterId);
      // Taken before the blow, so that the check at the end measures only the gain, whatever
      // pressure the encounter starts with.
      const { pressure } = stateOf(battle);
      // Lowering the maximum as well as the current health makes an ordinary blow a large share of
      // the whole. The fresh budget then has nothing dealt in round 1, which leaves the number of
      // openings as the only difference between the rows.
      Object.assign(battle.resourceState.p2, { hp: 8, maxHp: 8 });
      const budget = { round: 1, dealtThisRound: 0, overflowPressure: 0, totalOverflow: 0 };
      battle.activityContext.bossDamageBudgetState = { ...budget, openings };
      await strike(battle, aim === 'him' ? 'right' : swordOf(battle).id);
      // Proves that the blow landed. Without this, the rows that expect no gain would also pass if
      // the blow had missed.
      expect(
        aim === 'him' ? battle.resourceState.p2.hp < 8 : swordOf(battle).hp < swordOf(battle).maxHp,
      ).toBe(true);
      expect(stateOf(battle).pressure).toBe(pressure + gain);
    },
  );

  test('lets the ratio intercept cut at the sword, and at the exit once it is broken', async () => {
    const battle = await battleAt(STREET);
    pickInOrder(battle, ['activity_dravmire_fenstrow_ratio_intercept']);
    // A function, because the same selection is judged twice: once while the sword stands, and
    // again after its health has been set to 0.
    const read = () =>
      members.resolveDravmireBossInteractionSelections(battle, battle.selectedHandActions.left)?.responses;
    expect(read()).toMatchObject({ suppress_tool: true, block_exit: false });
    swordOf(battle).hp = 0;
    expect(read()).toMatchObject({ suppress_tool: false, block_exit: true, close_distance: true });
    expect(members.applyDravmireInteractionTactic(battle, 'fenstrow_ratio_intercept')?.escapeRouteState).toBe(
      'closed',
    );
  });
});

/** The first card that can be aimed, in a real round. */
function strike(battle: VelinBattle, targetId: string, ...tactics: string[]): Promise<void> {
  return playRound(battle, () => {
    planOrdinaryCards(battle);
    pickInOrder(
      battle,
      tactics.map((tactic) => `card_dravmire_tactic_${tactic}`),
    );
    // Chosen by having at least one target, not by id, so the test doesn't depend on a particular
    // hand. Passing `right` as the target means the boss; the sword is named by its unit id.
    const blow = given(battle.actionChoices.find((card) => listScenarioTargets(battle, card).length > 0));
    // A refused move fails here, where otherwise the round would go on without the blow and leave
    // a puzzling result later.
    expect(makeMove(battle, { kind: 'select', actionId: blow.id, targetId })).toBe('done');
  });
}

describe('the aim', () => {
  test.each([true, false])('at the sword (%s) wounds it, and past it does not', async (isAtSword) => {
    const battle = await battleAt(ESCORT);
    const sword = swordOf(battle);
    await strike(battle, isAtSword ? sword.id : 'right');
    expect(sword.hp < sword.maxHp).toBe(isAtSword);
  });

  test('is not asked for once the sword is broken, and every blow answers him', async () => {
    const battle = await battleAt(ESCORT);
    skipTo(battle, 2);
    swordOf(battle).hp = 0;
    await playRound(battle, () => {
      planOrdinaryCards(battle);
      const isBlow = (card: HandCard) => (card.effect?.damage ?? 0) > 0;
      // Picked without any target, unlike in `strike`. On turn 2 the boss feints, so a blow that
      // counts against him shows up as one feint read.
      pickInOrder(battle, [given(battle.actionChoices.find(isBlow)).id]);
    });
    expect(stateOf(battle).feintReadRounds).toBe(1);
  });

  // The two choices are the boss and the sword. A card without damage, with an area effect, of the
  // summon type or with a range adjustment offers none.
  test.each<[Partial<DuelAction>, number]>([
    [{}, 2],
    [{ damage: 0 }, 0],
    [{ tags: ['范围攻击'] }, 0],
    [{ label: 'AoE' }, 0],
    [{ cardType: 'summon' }, 0],
    [{ rangeAdjustment: true }, 0],
  ])('of a blow with %j has %i choices, and none without the sword', async (fields, count) => {
    const battle = await battleAt(ESCORT);
    const card = { id: 'x', damage: 10, ...fields };
    expect(listScenarioTargets(battle, card)).toHaveLength(count);
    swordOf(battle).hp = 0;
    expect(listScenarioTargets(battle, card)).toEqual([]);
  });

  test.each([
    ['solo', 2],
    ['aoe', 0],
  ])("of a player's own blow with the scope %s has %i choices", async (scope, count) => {
    // Takes the card all the way from its authored form to a playable one, to show that the
    // written scope survives every step. A single-target blow can be aimed at either target, an
    // area blow at neither.
    const written = projectCardToRuntime({ name: '横扫', power: { attack: 20 }, damage: { scope } });
    const card = given(readAuthoredCard(normalizeCustomDuelDirectHandCardShape(written), 'own'));
    expect(listScenarioTargets(await battleAt(ESCORT), card)).toHaveLength(count);
  });
});

describe('the fight', () => {
  test.each([
    [ESCORT, 'best', 'velin_dravmire_escort_complete'],
    [ESCORT, 'none', 'velin_dravmire_escaped'],
    [STREET, 'best', 'velin_dravmire_contained'],
    [STREET, 'none', 'velin_dravmire_escaped'],
  ] as const)('%s, played %s, ends with %s', async (encounterId, way, endReason) => {
    // Starting without milestones means that the one looked for below can only have been earned in
    // this fight. It belongs to the escort alone: winning in the street must not grant it.
    const fight = await openBossFight(encounterId, { seed: 1, milestones: [] });
    expect((await fight.play(way)).at(-1)?.endReason).toBe(endReason);
    if (way === 'best')
      expect(hasHistoryMilestone(fight.run().historyRewrite, 'support_line_preserved')).toBe(
        encounterId === ESCORT,
      );
  });

  test.each([
    [
      'nobody was covered',
      [
        ['suppress_tool', 'read_feint'],
        ['suppress_tool', 'read_feint'],
      ],
      5,
    ],
    [
      'the feint was missed, and the sword broken',
      [['protect_target'], [], ['block_exit'], ['block_exit']],
      6,
    ],
  ])('can still be won after %s', async (_name, missed, lastTurn) => {
    const battle = await battleAt(STREET);
    for (const tactics of missed) await answer(battle, ...tactics);
    swordOf(battle).hp = 0;
    // From here on only the first counter of his intent is played, with the sword already broken.
    // Two scripted turns and a win on turn 5 leave three such turns; four scripted turns and a win
    // on turn 6 leave two.
    while (!battle.resolved)
      await answer(battle, ...given(stateOf(battle).dravmireIntent).counterIds.slice(0, 1));
    expect(battle).toMatchObject({ endReason: 'velin_dravmire_contained', round: lastTurn });
  });

  test('is lost with the protectee, also in the turn that would have won it', async () => {
    const battle = await battleAt(ESCORT);
    // One successful response is already on record and the protectee has a single heart left. On
    // turn 4 only the sword is suppressed, so nobody is covered, and the loss of that heart has to
    // outweigh the win.
    Object.assign(stateOf(battle), { successfulDravmireResponses: 1 });
    given(battle.activityContext.dravmireInteractionState).escortHearts = 1;
    skipTo(battle, 4);
    await answer(battle, 'suppress_tool');
    expect(battle).toMatchObject({
      winnerSide: 'right',
      endDetail: '辅助监督在连续追猎中倒下，护送任务失败。',
    });
  });

  test('gives back neither miracle nor sword when it is set up again', async () => {
    const battle = await battleAt(ESCORT);
    setDuelMiracleStockpile(battle, 'right', 0);
    swordOf(battle).hp = 0;
    // Starting a second time must recognise what is already there: one battlefield unit and not
    // two, both marks still spent and the sword still broken.
    DRAVMIRE.start?.(battle);
    expect(battle.battlefieldUnits).toHaveLength(1);
    expect(statusesOf(battle)).toEqual(
      expect.arrayContaining([
        '眼下印记（○○；致死时褪色1枚并停在1体势）',
        '手形刀柄咒具已失效（侦测、拦截与独立追击停止）',
      ]),
    );
  });

  test('is finished by whoever takes over, through a reload', async () => {
    const fight = await openBossFight(STREET);
    const first = fight.battle();
    await answer(first, 'protect_target');
    setDuelMiracleStockpile(first, 'right', 2);
    swordOf(first).hp = swordOf(first).maxHp / 2;
    updateDuelActionAvailability(first);
    while (!first.resolved) {
      // At 1 HP in every round, with ordinary cards only, the first fighter soon falls, and the
      // hunt passes to the next with its marks and the half-broken sword.
      first.resourceState.p1.hp = 1;
      await playRound(first, () => void planOrdinaryCards(first));
    }

    await fight.reload();
    const second = fight.battle();
    expect(getDuelMiracleStockpile(second, 'right')).toBe(2);
    // Compared as a share, not in points, and with one digit of precision, which accepts a
    // difference below 0.05.
    expect(swordOf(second).hp / swordOf(second).maxHp).toBeCloseTo(0.5, 1);
    expect(lentOf(second)).not.toContain('fenstrow_ratio_intercept');
    // The hunt goes on at turn 3 for the new fighter instead of returning to turn 1, and the round
    // in which the first one protected still counts.
    expect(stateOf(second)).toMatchObject({
      protectedRounds: 1,
      roundPrepared: 3,
    });
    await playRound(second, playerOf('best'));
    // This is the new battle's own round, which starts again at 1 although the hunt is already at
    // its third turn.
    expect(swordOf(second).dravmireSuppressedRound).toBe(1);
    await fight.play('best');
    expect(second.endReason).toBe('velin_dravmire_contained');
  });

  test('begins anew after a reload in its middle, and can be won', async () => {
    const fight = await openBossFight(ESCORT);
    await answer(fight.battle());
    await fight.reload();
    // A reload in the middle of a fight throws away what the unanswered round did: three hearts
    // again, and turn 1 prepared. This differs from a change of fighter, where the progress is
    // kept.
    expect(stateOf(fight.battle())).toMatchObject({ protectee: { hp: 3 }, roundPrepared: 1 });
    expect((await fight.play('best')).at(-1)?.winnerSide).toBe('left');
  });

  test('goes on from whatever storage has made of its record', async () => {
    const battle = await battleAt(STREET);
    await answer(battle, 'protect_target');
    const carryover = captureEnemyCarryover(battle);
    // A fixed seed makes the 300 damaged records the same on every run, and the description of the
    // damage goes into the failure message, so a failing trial can be found again.
    const random = seededRandom('damage');
    for (let trial = 0; trial < 300; trial += 1) {
      const { json, how } = damageJson(JSON.stringify(carryover.bossMechanicState), random);
      applyEnemyCarryover(battle, { ...carryover, bossMechanicState: JSON.parse(json) });
      members.completeDravmireBossInteractionRound(battle, []);
      const { pressure, escapeProgress, protectee } = stateOf(battle);
      // The record may come back with other values, but these four must stay finite: one NaN would
      // spread through every later sum and comparison.
      expect([pressure, escapeProgress, protectee.hp, swordOf(battle).hp].every(Number.isFinite), how).toBe(
        true,
      );
      // All trials share one battle, so an ending reached with one damaged record is removed
      // before the next trial begins.
      delete battle.specialEndCondition;
    }
  });
});
