/*
 * Checks how a battle is judged finished and what is written down when it is. Most cases set the
 * HP of both sides through standing and pass the battle either to resolveDuelBattleEnd, which
 * returns a verdict, or to maybeResolveDuelBattle, which also stores the verdict, its label, a log
 * line and a final snapshot on the battle. Because resolving changes the battle, each case that
 * resolves builds its own. The last group calls the published duelEndCondition object with
 * partial, half-written or absent input. The debug flag lives in the shared state and is reset
 * after each test.
 */
import { afterEach, describe, expect, it } from 'vitest';
import {
  applyDuelBattleEndResult,
  maybeResolveDuelBattle,
  maybeResolveDuelBattleAfterHandActions,
} from '../../../../game/duel/battle/end-check.ts';
import { resolveDuelBattleEnd } from '../../../../game/duel/battle/end-conditions.ts';
import { getDuelResourceWinner } from '../../../../game/duel/battle/fallen.ts';
import { computeDuelBattleFinalRate } from '../../../../game/duel/battle/final-rate.ts';
import { duelEndCondition } from '../../../../game/duel/facades/end-condition.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { newBattle, newFighter, newProxy, newUnit } from '../battle.ts';
import { HUMAN, JUDGE, openDomain } from '../domains/opening.ts';
import { withScenario } from '../scenario.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';

loadShippedDuel();
// Runs even when an assertion fails, so a raised debug cap of 120 rounds can't leak into cases
// that expect 80.
afterEach(() => {
  state.debugMode = false;
});

/**
 * HP is written after the battle is built, since newBattle gives both rows 100. The changes must
 * not bring a resourceState that lacks p1 or p2.
 */
function standing(leftHp: number, rightHp: number, changes: Partial<DuelBattle> = {}): DuelBattle {
  const battle = newBattle(changes);
  battle.resourceState.p1.hp = leftHp;
  battle.resourceState.p2.hp = rightHp;
  return battle;
}

/**
 * The limit sits on the right fighter but shields the left one: with left at 0 HP the battle goes
 * on in round 11 and is lost in round 12.
 */
const survivor = newFighter('right', { survivalRounds: 12 });
/**
 * Battles made from this share the same proxy and unit objects, because newBattle spreads its
 * changes without copying them. A test that altered the unit would alter it for the others as
 * well.
 */
const general = { blimmerathProxy: { left: newProxy('left', 'unit') }, battlefieldUnits: [newUnit('left')] };
const declared = { ended: true, winnerSide: 'left', endReason: 'scene_won', detail: '天亮了。' } as const;

describe('the verdict', () => {
  // The order of precedence shows in pairs of rows. Lost HP beats a declared scene unless
  // preferSpecialEndCondition is set, and a scene condition that has not ended still hides a
  // pending one that has. With both sides at 0 HP the left proxy's unit keeps its side standing,
  // so the verdict is a win for the left and not a draw.
  it.each<[string, DuelBattle, string, string?]>([
    ['both stand', standing(1, 1, { round: 79 }), 'ongoing'],
    ['the left one is down', standing(0, 1), 'hp_depleted', 'right'],
    ['both are down', standing(0, 0), 'mutual_collapse', 'draw'],
    ["the other's promise holds", standing(0, 1, { right: survivor, round: 11 }), 'ongoing'],
    ['that promise has run out', standing(0, 1, { right: survivor, round: 12 }), 'hp_depleted', 'right'],
    ['a proxy fights on', standing(0, 0, general), 'hp_depleted', 'left'],
    [
      'the proxy has no unit',
      standing(0, 1, { blimmerathProxy: { left: newProxy('left', '') } }),
      'hp_depleted',
      'right',
    ],
    ['HP goes before a scene', standing(0, 1, { specialEndCondition: declared }), 'hp_depleted', 'right'],
    [
      'a scene asks to go first',
      standing(0, 1, { specialEndCondition: declared, preferSpecialEndCondition: true }),
      'scene_won',
      'left',
    ],
    [
      'a pending end says nothing more',
      standing(1, 1, { pendingSpecialEndCondition: { ended: true } }),
      'special_rule',
      'draw',
    ],
    [
      'an open scene hides a pending end',
      standing(1, 1, { specialEndCondition: { ended: false }, pendingSpecialEndCondition: declared }),
      'ongoing',
    ],
    ['the cap is reached', standing(1, 1, { round: 80 }), 'safety_cap_reached', 'draw'],
  ])('when %s', (_, battle, endReason, winnerSide) => {
    // Rows without a winner check the reason alone: spreading undefined adds no key to the
    // expected object.
    expect(resolveDuelBattleEnd(battle)).toMatchObject({ endReason, ...(winnerSide && { winnerSide }) });
  });

  // Rounds 119 and 120 lie on either side of the debug cap, and both are already past the normal
  // one of 80.
  it('waits longer in debug mode', () => {
    state.debugMode = true;
    expect(resolveDuelBattleEnd(standing(1, 1, { round: 119 })).ended).toBe(false);
    expect(resolveDuelBattleEnd(standing(1, 1, { round: 120 }))).toMatchObject({ safetyRoundCap: 120 });
  });
});

describe('the end', () => {
  it.each<[DuelBattle, string, string]>([
    [
      standing(1, 0, { round: 3 }),
      '体势崩溃',
      '第 3 回合：霜体势归零，无法继续战斗。胜者：岚。结束原因：体势崩溃。',
    ],
    [standing(0, 0), '双方体势崩溃', '第 0 回合：双方体势同时归零，无法继续战斗。结束原因：双方体势崩溃。'],
    [standing(1, 1, { specialEndCondition: declared }), '场景目标达成', '第 0 回合：天亮了。'],
    [
      standing(1, 1, { round: 80 }),
      '技术安全上限',
      '第 80 回合：战斗达到技术安全上限，未自然结束。系统判定为长期僵持，请导出反馈。结束原因：技术安全上限。',
    ],
  ])('is told in one line %#', (battle, title, detail) => {
    expect(maybeResolveDuelBattle(battle)).toBe(true);
    // An array in toMatchObject must also match in length, so this proves that exactly one line
    // was logged.
    expect(battle.resourceLog).toMatchObject([{ title, detail, type: 'system' }]);
    expect(battle.endReasonLabel).toBe(title);
    expect(battle.finalSnapshot).toMatchObject({ battleEnded: true, winner: battle.winnerSide });
  });

  // The ended hook resolves the same battle again from inside. It gets true and triggers no second
  // report, so the battle must count as resolved before the hook is called; otherwise the two
  // would call each other without end.
  it('comes once, and progress is heard only of a battle with a context', () => {
    const heard: string[] = [];
    withScenario({
      progressed: () => heard.push('progress'),
      ended: (battle) => heard.push(`end ${maybeResolveDuelBattle(battle)}`),
    });
    // This battle goes on but has no activityContext, so it adds nothing to the list of what was
    // heard.
    maybeResolveDuelBattle(standing(1, 1));
    const battle = standing(0, 1, { activityContext: { type: 'oc-challenge' } });
    // A verdict for the left, taken from another battle. Applying it after the right has already
    // won must change nothing.
    const otherVerdict = resolveDuelBattleEnd(standing(1, 0));
    maybeResolveDuelBattle(battle);
    maybeResolveDuelBattle(battle);
    applyDuelBattleEndResult(battle, otherVerdict);
    expect(heard).toEqual(['progress', 'end true']);
    expect(battle.winnerSide).toBe('right');
  });

  // The check after hand actions judges the coming round: from round 4 the end is recorded as
  // round 5. If nobody loses, the number is put back to 4 both on the battle and in its resource
  // state, and the two must stay equal.
  it("falls in the hand's round, and a protected fighter gives that round back", () => {
    const beaten = standing(0, 1, { round: 4 });
    expect(maybeResolveDuelBattleAfterHandActions(beaten)).toBe(true);
    expect(beaten.endingRound).toBe(5);

    const spared = standing(0, 1, { round: 4, right: survivor });
    expect(maybeResolveDuelBattleAfterHandActions(spared)).toBe(false);
    expect([spared.round, spared.resourceState.round]).toEqual([4, 4]);
  });

  // The left side owns the domain. If the owner falls, the domain closes and its profile state
  // goes; if the opponent falls, the trial ends with the battle but the domain stays open.
  it.each([
    ['p1', 'domainOwnerDefeated', false],
    ['p2', 'battleEnded', true],
  ] as const)('closes a trial when %s falls', (fallen, trialEndReason, isDomainOpen) => {
    const battle = shippedBattle(JUDGE, HUMAN);
    openDomain(battle);
    battle.resourceState[fallen].hp = 0;
    maybeResolveDuelBattle(battle);
    expect(battle.domainSubPhase).toMatchObject({ verdictResolved: true, trialEndReason });
    expect(battle.resourceState.p1.domain.active).toBe(isDomainOpen);
    // Tests for the key itself, so a state merely set to undefined would still count as present.
    expect('left' in battle.domainProfileStates).toBe(isDomainOpen);
  });

  // toBeCloseTo compares to two decimals here, so a drift under 0.005 passes. Equal HP of 9 keeps
  // the reserves from tipping the first two rates. A deficit of 50 points stops at exactly 0.03,
  // and opening a domain with a meltdown risk of 1.5 lowers the left's chance from 0.65 to 0.56.
  it('reports the chances by points, momentum and reserves', () => {
    expect(computeDuelBattleFinalRate(standing(9, 9, { leftScore: 5, momentum: 8 }))).toBeCloseTo(0.904);
    expect(computeDuelBattleFinalRate(standing(9, 9, { rightScore: 50 }))).toBe(0.03);
    const battle = standing(100, 50);
    battle.resourceState.p2.ce = 50;
    expect(computeDuelBattleFinalRate(battle)).toBeCloseTo(0.65);
    Object.assign(battle.resourceState.p1.domain, { active: true, meltdownRisk: 1.5 });
    expect(computeDuelBattleFinalRate(battle)).toBeCloseTo(0.56);
  });

  // Unlike the full verdict, this ignores a proxy: left at 0 HP loses to the right although its
  // unit still stands. An empty string means that both are up.
  it('names a winner by HP alone', () => {
    const battles = [standing(0, 0), standing(0, 1, general), standing(1, 0), standing(1, 1)];
    expect(battles.map(getDuelResourceWinner)).toEqual(['draw', 'right', 'left', '']);
  });
});

describe('VeskDuelEndCondition', () => {
  // The key is removed, not set to false. The left has 0 HP, so the battle goes on just because
  // its proxy's unit still counts as standing.
  it('counts a unit that does not say whether it is active', () => {
    const { active: _, ...unit } = newUnit('left');
    const battle = { ...standing(0, 1, general), battlefieldUnits: [unit] };
    expect(duelEndCondition.resolveDuelBattleEnd(battle as DuelBattle).ended).toBe(false);
  });

  // Caps may arrive as strings and lose their fraction, so "90.4" gives 90. What is not a number,
  // or does not come to at least one whole round, falls back to 80; that includes 0.4.
  it.each([
    ['0', 80],
    [-5, 80],
    ['abc', 80],
    [0.4, 80],
    ['90.4', 90],
  ])('reads a cap of %j as %i', (normalSafetyRoundCap, cap) => {
    expect(
      duelEndCondition.getDuelEndRules({ safety: { normalSafetyRoundCap } }).safety.normalSafetyRoundCap,
    ).toBe(cap);
  });

  it('has the shipped rules as its own, but for their notes', () => {
    // The matcher stands in for the notes, so their wording may differ, but the loaded rules must
    // have a string there.
    expect({ ...duelEndCondition.getDuelEndRules(), notes: expect.any(String) }).toEqual(state.duelEndRules);
  });

  it('sums up picks and numbers that were left half written', () => {
    const picks = { left: [{ action: { id: 'cut', label: '斩' }, ceCost: '4' }], right: null };
    // The JSON round trip returns an untyped value, which lets this incomplete battle through the
    // type check.
    const half = JSON.parse(JSON.stringify({ round: '3', actionChoices: null, selectedHandActions: picks }));
    // Numeric strings become numbers, so "3" gives round 3 and "4" gives a cost of 4. A missing
    // cost becomes 0, a null list becomes empty, and the order of picks counts from 1.
    expect(duelEndCondition.buildDuelFinalSnapshot(half)).toMatchObject({
      endingRound: 3,
      finalHandState: {
        candidateCount: 0,
        selectedHandActions: {
          left: [{ order: 1, actionId: 'cut', label: '斩', apCost: 0, ceCost: 4 }],
          right: [],
        },
      },
    });
  });

  // Absent resource rows do not count as fallen fighters, so a battle with nothing but round 80
  // ends by the cap and not by HP. A custom end reason keeps the cap's label.
  it('takes a part of a battle, or none', () => {
    const stalemate = { safety: { endReason: 'technical_stalemate' } };
    expect(duelEndCondition.resolveDuelBattleEnd({ round: 80 }, stalemate)).toMatchObject({
      endReason: 'technical_stalemate',
      endReasonLabel: '技术安全上限',
    });
    expect(duelEndCondition.resolveDuelBattleEnd()).toEqual({
      ended: false,
      endReason: 'ongoing',
      endReasonLabel: '进行中',
    });
    // The left is at 0 HP, but a floor of 2 given as a string still protects it in round 0, so
    // null comes back for no end.
    expect(duelEndCondition.checkDuelHpEndCondition(standing(0, 1), { survivalFloor: '2' })).toBeNull();
    expect(duelEndCondition.buildDuelFinalSnapshot({ resolved: true, round: 2 })).toMatchObject({
      endReason: 'special_rule',
      winner: 'none',
      endingRound: 2,
      leftHp: 0,
      finalResourceSnapshot: { left: null, right: null },
    });
    // An unknown reason is returned as its own label. "constructor" is the telling case: a plain
    // object lookup would find the inherited function instead.
    expect(['', 'constructor'].map(duelEndCondition.getDuelEndReasonLabel)).toEqual([
      '未记录',
      'constructor',
    ]);
  });
});
