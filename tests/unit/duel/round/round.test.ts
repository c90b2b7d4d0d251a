/*
 * Plays rounds on real battles and reads the result from the battle itself: its HP, logs,
 * operations and above all the memo of the last round. Most solo tests fix both hands through one
 * helper, which bids, begins the round and then plays it, while others leave the right hand to the
 * CPU. Online rounds are settled in one call from cards, bids and tactics. Whole duels are then
 * fought from a seed, to show that they finish once and can be repeated. A battle carries its
 * state from one call to the next, so the order of presses within a test matters.
 */
import { describe, expect, it } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { bidForInitiative, discardDuelCard, selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { pickDuelCpuHandActions } from '../../../../game/duel/cpu/pick.ts';
import { setDuelUnitHp } from '../../../../game/duel/field/units.ts';
import { listRoundDeeds } from '../../../../game/duel/round/deeds.ts';
import {
  formatDuelMemoDelta,
  formatDuelPreventedDamageSummary,
  formatDuelStatusEffectLabel,
} from '../../../../game/duel/round/memo.ts';
import { settleDuelRound } from '../../../../game/duel/round/round.ts';
import {
  beginDuelRound,
  openDuelRound,
  playDuelRound,
  runDuelRound,
} from '../../../../game/duel/round/solo-round.ts';
import { TUNING_RITUAL } from '../../../../game/duel/techniques/untamed-general.ts';
import type { DuelAction, DuelBattle } from '../../../../game/duel/types.ts';
import { idsOf, newProxy, newUnit } from '../battle.ts';
import { GAMBLER, HUMAN, JUDGE, titlesOf } from '../domains/opening.ts';
import { withScenario } from '../scenario.ts';
import { fighter, fighterIds, loadShippedDuel } from '../shipped.ts';
import { blow, plan, startDuel } from './duel.ts';

// This has to run while the module loads: the describe block for whole duels reads the roster as
// its tests are being collected, which is before a beforeAll hook would run.
loadShippedDuel();

/** The player bids nothing, so the CPU acts first. */
function playRound(battle: DuelBattle, left: DuelAction[], right: DuelAction[]) {
  bidForInitiative(battle, 0);
  // The left plan must be in place before the round begins, since beginDuelRound takes it from the
  // battle. The right hand is handed to playDuelRound afterwards, in place of cards that the CPU
  // would pick.
  battle.selectedHandActions.left = plan(battle, 'left', ...left);
  const round = beginDuelRound(battle);
  return round.outcome === 'begun'
    ? playDuelRound(battle, round, plan(battle, 'right', ...right))
    : round.outcome;
}

const detailsOf = (battle: DuelBattle, title: string) =>
  battle.resourceLog.filter((entry) => entry.title === title).map(({ detail }) => detail);
const GUARD = { id: 'guard', label: '守', type: 'defense', ceCost: 0, effects: { incomingHpScale: 0.5 } };
/**
 * The price is written in all three forms, so that the card is too dear whichever of them is read.
 */
const UNAFFORDABLE = blow(5, { ceCost: 9999, costCe: 9999, cost: { ce: 9999 } });

describe('a round against the CPU', () => {
  it('has both sides stand by when nobody plays, and ends with an event', () => {
    const battle = startDuel();
    expect(playRound(battle, [], [])).toBe('played');
    // An empty hand is played as the stand-by card, so both ids here are duel_pass_turn rather
    // than none.
    expect(battle.operations.at(-1)).toMatch(
      /^round:1:action:duel_pass_turn:cpuAction:duel_pass_turn:opponent:\w+:event:\d+$/,
    );
    expect(battle.replayKey).toContain(battle.operations.at(-1));
    expect(battle).toMatchObject({ round: 1, actionRound: 2, currentOptions: [], log: [{ round: 1 }] });
    expect(battle.lastRoundMemo).toMatchObject({ round: 1, leftMiss: '未命中', rightMiss: '未命中' });
    expect(detailsOf(battle, '你执行术式手札')).toEqual([
      '你本回合执行 1 张手札：1. 本回合待机。 预留 CE 0。 执行顺序：1. 本回合待机成功。',
    ]);
  });

  it('raises the guard of who acts second, and notes what it held off', () => {
    const battle = startDuel();
    // The status is given for 3 rounds and the memo shows 2, because the end of the round has
    // already counted one down.
    const marked = blow(40, { effects: { opponentStatus: { id: 'burn', label: '灼伤', rounds: 3 } } });
    playRound(battle, [GUARD], [marked]);
    // The same blow without the guard gives the baseline. Some damage may be held off even then,
    // so the guard has to show as a clear difference, more than 5, and not merely as a total above
    // zero.
    const open = startDuel();
    playRound(open, [], [marked]);
    // The blow lands before the left hand is played, so the guard must already count before its
    // owner's turn.
    expect(battle.initiativeState?.firstSide).toBe('right');
    expect(battle.lastRoundMemo).toMatchObject({
      rightMiss: '命中',
      leftStatuses: ['灼伤（2回合）'],
      rightStatuses: [],
    });
    expect(battle.lastRoundMemo?.leftMitigation.total).toBeGreaterThan(
      (open.lastRoundMemo?.leftMitigation.total ?? 0) + 5,
    );
    expect(battle.lastRoundMemo?.rightMitigation.total).toBe(0);
  });

  it('tells card by card what each side did, and what it cost', () => {
    const battle = startDuel();
    playRound(battle, [blow(40, { label: '重拳' }), GUARD], [blow(5, { label: '散弹' })]);
    const { leftDeeds, rightDeeds, rightChange } = battle.lastRoundMemo ?? {};
    // Here lost is what the other side lost to the card, own is the change in the player's own HP,
    // and at is the place in the round. A guard strikes nobody, so its outcome stays empty.
    expect(leftDeeds?.slice(0, 2)).toEqual([
      { label: '重拳', outcome: expect.stringMatching(/^打掉\d+$/), lost: expect.any(Number), own: 0, at: 1 },
      { label: '守', outcome: '', lost: 0, own: 0, at: 2 },
    ]);
    expect(rightDeeds?.[0]?.label).toBe('散弹');
    expect(rightChange?.hp).toBeLessThan(-10);
  });

  it('tells what the units add to the last card apart from it', () => {
    const battle = startDuel();
    battle.battlefieldUnits = [newUnit('left', { name: '外勤傀儡', damage: 20 })];
    playRound(battle, [blow(5, { label: '重拳' })], []);
    const { leftDeeds = [], rightChange } = battle.lastRoundMemo ?? {};
    expect(leftDeeds.map(({ label }) => label).slice(0, 2)).toEqual(['重拳', '外勤傀儡']);
    // The card is worth 5 and the unit 20. A loss of 6 or more here would mean that the unit's
    // strike had been counted with the card.
    expect(leftDeeds[0]?.lost).toBeLessThan(6);
    // The initiative bid is paid in HP but is no deed, so it is taken off first. If the right side
    // fell by 30 after investing 5, the deeds would have to add up to 25. The comparison allows
    // for rounding.
    const told = leftDeeds.reduce((sum, { lost }) => sum + lost, 0);
    expect(told).toBeCloseTo(-(rightChange?.hp ?? 0) - (battle.initiativeState?.rightInvestment ?? 0), 0);
  });

  describe('tells of a blow that a unit has taken', () => {
    // A forced hit rate of 0 makes the blow miss, yet a miss still deals a fifth of its damage. A
    // blow of 40 can therefore fell a unit with 1 HP although it missed, and the memo must then
    // tell of the fall and not of the miss. The row with a blow of 0 has no damage to pass on, so
    // it stays a miss.
    const EVADED = { evasionAllowed: true, karveltForcedHitRate: 0, onMiss: { damageScale: 0.2 } };
    it.each([
      ['打中石犬', blow(40), { hp: 200 }],
      ['打倒石犬', blow(40), { hp: 5 }],
      ['打倒石犬', blow(40, EVADED), { hp: 1 }],
      ['落空', blow(0, { ...EVADED, effects: { opponentStabilityDelta: -0.1 } }), { hp: 5 }],
      ['落空', blow(40), { unitStats: { fixedEvasionRate: 0.95 } }],
      ['被石犬挡下', blow(40), { unitStats: { block: 999 } }],
      ['', GUARD, { hp: 5 }],
    ])('"%s"', (outcome, card, unit) => {
      const battle = startDuel();
      battle.battlefieldUnits = [
        newUnit('right', { name: '石犬', guardRules: { protectOwner: true }, ...unit }),
      ];
      playRound(battle, [card], []);
      expect(battle.lastRoundMemo?.leftDeeds[0]).toMatchObject({ outcome, lost: 0 });
    });
  });

  it('tells whom positive energy has healed, and what has stopped it', () => {
    const effects = { healing: 50, rctOutputExternal: true };
    const tellOutput = (battle: DuelBattle) => {
      playRound(battle, [blow(0, { tags: ['rct_output'], effects })], []);
      return battle.lastRoundMemo?.leftDeeds[0]?.outcome;
    };
    const withShikigami = startDuel();
    withShikigami.battlefieldUnits = [newUnit('left', { name: '石犬', hp: 10, maxHp: 100 })];
    // The unit lacks 90 HP, so the cap at maxHp cannot be what turns 50 into 40. The text gives
    // the healing that arrived and not the figure on the card.
    expect(tellOutput(withShikigami)).toBe('石犬恢复40');

    // No unit stands on the left here, and the opponent is a curse, so the output meets his shell
    // and the memo names that instead of an amount.
    const againstCurse = startDuel({ right: { ...fighter(HUMAN), isCurse: true } });
    againstCurse.resourceState.p2.statusEffects.push({ id: 'positive_energy_shell', value: 1, rounds: 999 });
    expect(tellOutput(againstCurse)).toBe('被正能量外壳挡下');
  });

  it('names the tool that the weapon inventory has armed, and the card that the copy blade has become', () => {
    const battle = startDuel();
    const cycle = blow(0, { id: 'card_weapon_inventory_curse_cycle' });
    const tellCycle = () => {
      playRound(battle, [cycle], []);
      return battle.lastRoundMemo?.leftDeeds[0]?.outcome;
    };
    // Each call plays another round on the same battle, so the second must move on to the next
    // tool.
    expect([tellCycle(), tellCycle()]).toEqual(['换上文德博', '换上奥菲兰']);
    // With every unit at 0 HP nothing is left to be armed, and the same card has to report that it
    // failed.
    for (const unit of battle.battlefieldUnits ?? []) setDuelUnitHp(unit, 0);
    expect(tellCycle()).toBe('无法换装');

    playRound(battle, [blow(42, { label: '复制刀', legacyCopyBladeDraw: true })], []);
    // The name of the card that was drawn follows the dot; at least one character of it must be
    // there.
    expect(battle.lastRoundMemo?.leftDeeds[0]?.label).toMatch(/^复制刀·./);
  });

  it('has nothing to tell of units that strike somebody who has fallen', () => {
    const battle = startDuel();
    battle.battlefieldUnits = [newUnit('left', { name: '外勤傀儡', damage: 20 })];
    playRound(battle, [blow(9999)], []);
    // The card has already felled the opponent. The unit's deed is still listed, but with an empty
    // outcome, since no HP was left for it to take.
    expect(battle.lastRoundMemo?.leftDeeds[1]).toMatchObject({ label: '外勤傀儡', outcome: '' });
  });

  it('names what else moved the HP, where it was felt', () => {
    const battle = startDuel();
    // With a delay of one round, the first playRound sets the effect and the second one sees it
    // run out.
    const params = { label: '引信', delayRounds: 1, scheduledTool: 'adjust_resource', amount: -30 };
    const fuse = { id: 'fuse', tool: 'schedule_effect', target: 'opponent', params };
    playRound(battle, [blow(1, { effectTools: [fuse] })], []);
    playRound(battle, [blow(1)], []);
    const { leftDeeds = [], rightDeeds = [] } = battle.lastRoundMemo ?? {};
    // The left side set the fuse, but it is looked for among the right side's deeds, because that
    // is where the HP was lost.
    const fuseBurnt = rightDeeds.find(({ label }) => label === '引信');
    expect(fuseBurnt?.outcome).toBe('-30');
    // It had run out before the card was played.
    expect(fuseBurnt?.at).toBeLessThan(leftDeeds[0]?.at ?? 0);
    // Every change of HP has to be traced to a named cause, with no remainder under the catch-all
    // label.
    expect(JSON.stringify(battle.lastRoundMemo)).not.toContain('其他效果');

    const { domain } = battle.resourceState.p2;
    // A load of 99 against a threshold of 10 overloads the domain. It costs its owner cursed
    // energy, so this deed is told in 咒力 and not in HP.
    Object.assign(domain, { active: true, threshold: 10, load: 99 });
    playRound(battle, [], []);
    expect(battle.lastRoundMemo?.rightDeeds).toContainEqual(
      expect.objectContaining({ outcome: expect.stringMatching(/^咒力-\d+$/) }),
    );

    // However little it took, it was the last.
    playRound(battle, [blow(0, { effectTools: [fuse] })], []);
    // The HP is lowered between the round that sets the fuse and the round in which it burns. Of
    // its 30 there is just 1 HP to take, so the deed reads -1.
    battle.resourceState.p2.hp = 1;
    playRound(battle, [], []);
    expect(battle.lastRoundMemo?.rightDeeds).toContainEqual(
      expect.objectContaining({ label: '引信', outcome: '-1', own: -1 }),
    );
  });

  it('tells the cursed energy that a domain took, with the side that lost it', () => {
    const idle = { applied: true, reason: '', actions: [], results: [] };
    // The list is built from a record made by hand, with no round played. One blow from the right
    // appears twice: its 30 HP as the striker's deed, its 24 cursed energy as a loss on the left.
    // The HP change equals the 30, so no further entry may turn up.
    const deeds = listRoundDeeds(startDuel(), {
      besideCards: [],
      hands: { left: { ...idle, side: 'left' }, right: { ...idle, side: 'right' } },
      blows: [{ side: 'right', label: '展室', lost: 30, drained: 24 }],
      aftermath: [],
      hpChange: { left: -30, right: 0 },
    });
    expect(deeds).toMatchObject({
      left: [{ label: '展室', outcome: '咒力-24' }],
      right: [{ label: '展室', outcome: '打掉30' }],
    });
  });

  it("ends in the hand's round when the first hand decides", () => {
    const battle = startDuel();
    // With 5 HP left the player falls to the blow of 99, and his own 999 is cancelled. The duel
    // ends in round 1, but no event closes that round, so the log stays empty.
    battle.resourceState.p1.hp = 5;
    expect(playRound(battle, [blow(999)], [blow(99)])).toBe('decided');
    expect(battle).toMatchObject({
      winnerSide: 'right',
      endingRound: 1,
      log: [],
      lastRoundMemo: { round: 1, leftDeeds: [{ label: '来不及出手' }] },
    });
    expect(detailsOf(battle, '你执行术式手札')[0]).toContain(
      '结果：你已被先手行动击败，本回合后手行动取消。',
    );
    expect(titlesOf(battle)[0]).toBe('对手执行术式手札');
    // Pressing again on a duel that is over gives the same answer and starts nothing.
    expect(runDuelRound(battle)).toBe('decided');
  });

  it('stops at a refused hand, and the next press plays only the new one', () => {
    const battle = startDuel();
    const { p1, p2 } = battle.resourceState;
    // The CPU has acted before the left hand is refused. Its damage stays, but the round is not
    // counted, so round is still 0.
    expect(playRound(battle, [UNAFFORDABLE], [blow(20)])).toBe('refused');
    expect(battle).toMatchObject({ round: 0, actionUiMessage: '咒力不足', log: [] });
    // The number is taken now, because the next press changes p1.
    const { hp } = p1;
    expect(hp).toBeLessThan(p1.maxHp);
    expect(battle.lastRoundMemo?.rightDeeds[0]?.outcome).toMatch(/^打掉\d+$/);
    // Whatever he would do now, he has had his turn.
    expect(playRound(battle, [blow(30)], [blow(9999)])).toBe('played');
    // A blow of 9999 would have felled him, so this shows that the right side does not act twice
    // in one round.
    expect(p1.hp).toBeGreaterThan(hp - 40);
    expect(p2.hp).toBeLessThan(p2.maxHp);
    // The helper bids again on the second press, yet the round's initiative stands. The single
    // deed in the memo is the blow of 20 from the first press, carried over into the finished
    // round.
    expect(battle.initiativeHistory).toHaveLength(1);
    expect(battle.lastRoundMemo?.rightDeeds).toHaveLength(1);
    // In the following round the right side has a turn again, and the same 9999 counts.
    expect(playRound(battle, [], [blow(9999)])).not.toBe('played');
  });

  it('gives a refused plan back, so that the next press cannot fail on it again', () => {
    const battle = startDuel();
    playRound(battle, [UNAFFORDABLE], []);
    // If the plan stayed selected, each further press would be refused for the same card. Once it
    // is cleared, the next press plays as a stand-by.
    expect(battle).toMatchObject({ selectedHandActions: { left: [] }, pendingAction: null });
    expect(runDuelRound(battle)).toBe('played');
  });

  it('leaves whom a proxy protects with a breath of HP, whatever felled him', () => {
    const battle = startDuel({});
    Object.assign(battle, {
      blimmerathProxy: { left: newProxy('left', 'unit') },
      battlefieldUnits: [newUnit('left', { hp: 5000, maxHp: 5000 })],
    });
    const { p1, p2 } = battle.resourceState;
    // The large HP pools keep the right side and the protecting unit standing through the round,
    // so that the proxy still holds at its end.
    Object.assign(p2, { hp: 5000, maxHp: 5000 });
    // The HP is set to 0 after the round by a hook, with no blow involved. The rescue must
    // therefore look at the HP at the end and not depend on damage being dealt.
    withScenario({ afterRound: () => void Object.assign(p1, { hp: 0 }) });
    expect(runDuelRound(battle)).toBe('played');
    expect(p1.hp).toBe(1);
  });

  it('goes on without a player who is down while a survival term holds, until it runs out', () => {
    const battle = startDuel({ left: { ...fighter(HUMAN), survivalRounds: 3 } });
    battle.resourceState.p1.hp = 5;
    // The first blow already brings him down, but the term of 3 rounds lets two rounds pass as
    // played. The duel is decided in the third, against him.
    const outcomes = [1, 2, 3].map(() => playRound(battle, [], [blow(99)]));
    expect(outcomes).toEqual(['played', 'played', 'decided']);
    expect(battle).toMatchObject({ winnerSide: 'right', endingRound: 3 });
  });

  it('throws away what a player holds too many, and his picks with it', () => {
    const battle = startDuel();
    const hand = battle.handState.left;
    hand.cards = Array.from({ length: 10 }, (_, index) => blow(1, { id: `blow_${index}` }));
    // Two of the ten cards must go, which leaves the 8 choices expected below. The picked plan is
    // dropped too, as it might name a card that has been thrown away; the round then begins with
    // the stand-by card.
    hand.pendingDiscardCount = 2;
    battle.selectedHandActions.left = plan(battle, 'left', blow(1));
    expect(openDuelRound(battle)).toBe(true);
    expect(battle.actionUiMessage).toBe('已自动弃置 2 张溢出手牌，并以待机行动继续推进。');
    expect(battle.actionChoices).toHaveLength(8);
    // The right side is still null at this stage; its cards come in when the round is played.
    expect(beginDuelRound(battle)).toMatchObject({ left: [{ id: 'duel_pass_turn' }], right: null });
  });

  it('opens a played domain after both hands', () => {
    const battle = startDuel({ left: fighter(JUDGE) });
    expect(selectDuelCard(battle, { actionId: 'domain_expand' }).outcome).toBe('done');
    runDuelRound(battle);
    // The trial is there once the press is over, and its own cards, such as present_evidence, are
    // then offered to the player.
    expect(battle.domainSubPhase).toMatchObject({ type: 'trial', owner: 'left' });
    expect(idsOf(battle.actionChoices)).toContain('present_evidence');
  });

  it("takes a summoner's cards in the round of the ritual", () => {
    const battle = startDuel({ left: fighter('ysquell_dalvreth_velin') });

    playRound(battle, [TUNING_RITUAL], []);
    expect(titlesOf(battle)).toContain('调幅仪式完成');
    // After the ritual the choices are empty in the same round, since the summoned one fights in
    // the player's place.
    expect(battle).toMatchObject({ actionChoices: [], actionUiMessage: '布丽默拉代打中' });
  });
});

describe('a round between two players', () => {
  const online = () => startDuel({ mode: 'online', snapshot: { roomId: 'room', battleSeed: 'shared' } });

  it('follows their bids and tactics, and goes on past a refused hand', () => {
    const battle = online();
    const cards = { left: plan(battle, 'left', UNAFFORDABLE), right: plan(battle, 'right', blow(10)) };
    // No CPU takes part, so all that either player decided is passed in. The left side sent no
    // bid, which counts as 0.
    const end = settleDuelRound(battle, {
      cards,
      bids: { right: 10 },
      tactics: { left: 'delay', right: 'finish' },
    });
    // Against the CPU a refused hand stops the round. Here the other player's hand must still be
    // settled, so the round is played and the refused side is recorded as none.
    expect(end).toBe('played');
    expect(battle.operations.slice(1)).toEqual([
      'initiative:1:left:0:right:10:first:right',
      expect.stringContaining('round:1:action:none:cpuAction:blow:opponent:finish'),
    ]);
    expect(battle.selectedTactic).toBe('delay');
  });
});

describe('the memo', () => {
  const before = { hp: 100, ce: 50, stability: 0.5, domainLoad: 0 };
  const nothing = { total: 0, panel: 0, scale: 0, inverse: 0, blocked: 0, reduced: 0, shield: 0 };

  // A gain of 0.02 HP is still mentioned although it rounds to 0, whereas a stability change of
  // 0.3% is too small to tell. Parts of the prevented damage that are 0 are left out. The status
  // with 999 rounds gets no count, and neither does highCeSaturation, even with 2.
  it.each([
    [formatDuelMemoDelta(before, { ...before, hp: 91.5, ce: 45 }), '体势-8.5，咒力-5'],
    [formatDuelMemoDelta(before, { ...before, hp: 100.02, stability: 0.465 }), '体势+0，稳定-3.5%'],
    [formatDuelMemoDelta(before, { ...before, stability: 0.497 }), '无明显数值变化'],
    [
      formatDuelPreventedDamageSummary({ ...nothing, total: 12.5, panel: 5, shield: 7.5 }),
      '12.5（面板抗性5、护盾7.5）',
    ],
    [formatDuelPreventedDamageSummary(nothing), '0'],
    [formatDuelStatusEffectLabel({ id: 'debt', label: '反噬', rounds: 999 }), '反噬'],
    [formatDuelStatusEffectLabel({ id: 'highCeSaturation', label: '充盈', rounds: 2 }), '充盈'],
  ])('writes %s', (text, expected) => {
    expect(text).toBe(expected);
  });
});

describe('whole duels', () => {
  /** Through the moves that a player has: he discards what he must, and presses three cards. */
  function pressAtRandom(battle: DuelBattle, random: () => number): void {
    // Each card draws its number once, before the sort. Drawing inside the comparison would give
    // inconsistent answers and make the number of draws depend on the sorting, which would spoil
    // repeatability.
    const shuffled = () =>
      [...battle.actionChoices, ...battle.domainHandCandidates]
        .map(({ id }) => ({ id, place: random() }))
        .sort((one, other) => one.place - other.place);
    // The count is read again for each card, so discarding stops as soon as enough are gone.
    for (const { id } of shuffled())
      if (battle.handState.left.pendingDiscardCount) discardDuelCard(battle, id);
    // The list is shuffled anew because the discards have changed the choices.
    for (const { id } of shuffled().slice(0, 3)) selectDuelCard(battle, { actionId: id });
  }

  function fight(left: string, right: string, seed: string, player: 'cpu' | 'random'): DuelBattle {
    const battle = startDuel({ left: fighter(left), right: fighter(right), seed });
    const random = seededRandom(seed);
    // The limit keeps a duel that does not end from hanging the run. It then comes back unresolved
    // and fails the check of its end reason.
    for (let presses = 0; !battle.resolved && presses < 200; presses += 1) {
      if (player === 'random') pressAtRandom(battle, random);
      else pickDuelCpuHandActions(battle.resourceState.p1, battle.resourceState.p2, battle);
      runDuelRound(battle);
    }
    return battle;
  }

  const roster = fighterIds();
  // The two steps walk the roster from opposite ends: 0 meets 77, 8 meets 70, and the last pair is
  // 72 and 14. No one meets himself, but the roster needs at least 78 entries, or an empty id is
  // used.
  const pairings = [
    [JUDGE, GAMBLER],
    [GAMBLER, JUDGE],
    ...Array.from({ length: 10 }, (_, index) => [roster[index * 8] ?? '', roster[77 - index * 7] ?? '']),
  ];

  it.each(pairings)('%s meets %s, and the duel ends once', (left = '', right = '') => {
    const ends: DuelBattle[] = [];
    withScenario({ ended: (battle) => ends.push(battle) });
    const battles = [fight(left, right, 'one', 'cpu'), fight(left, right, 'two', 'random')];
    // Both lists must match in length and order, so a duel that announced its end twice would fail
    // here.
    expect(ends.map(({ battleId }) => battleId)).toEqual(battles.map(({ battleId }) => battleId));
    for (const { endReason, winnerSide, resourceState, resourceLog, log } of battles) {
      expect(endReason).toMatch(/^(hp_depleted|mutual_collapse)$/);
      // Whoever is not the winner must be at exactly 0 HP, also after a mutual collapse.
      expect(resourceState[winnerSide === 'left' ? 'p2' : 'p1'].hp).toBe(0);
      expect([...resourceLog, ...log].map(({ title, detail }) => title + detail).join()).not.toMatch(
        /undefined|NaN/,
      );
    }
  });

  it('play out alike from the same start, whatever was fought in between', () => {
    // The duel with another seed runs between the two equal ones, so any state left behind in a
    // module would show up as a difference in the last.
    const [first, other, again] = ['one', 'two', 'one'].map((seed) =>
      JSON.stringify(fight(JUDGE, HUMAN, seed, 'random')),
    );
    // The strings are compared before expect sees them, so a failure prints a boolean and not two
    // whole battles.
    expect(again === first).toBe(true);
    // Without this, the test would also pass if the seed had no effect.
    expect(other === first).toBe(false);
  });
});
