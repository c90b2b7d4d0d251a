// Picking cards and playing them, through the real gate and settlement.

import { beforeEach, describe, expect, test } from 'vitest';
import { isPassAction } from '../../../../game/duel/actions/kinds.ts';
import { createDuelBattle } from '../../../../game/duel/battle/start.ts';
import { pickDuelCpuHandActions } from '../../../../game/duel/cpu/pick.ts';
import { mergeSafeSelectionOverrides } from '../../../../game/duel/hand/play/aim.ts';
import {
  applyDuelHandSelection,
  applyDuelSelectedHandActions,
  consumeDuelResolvedHandActions,
} from '../../../../game/duel/hand/play/execution.ts';
import { unselectDuelHandCandidate } from '../../../../game/duel/hand/play/picking.ts';
import type { PlannedCard } from '../../../../game/duel/hand/play/picks.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import { getFrameCounter } from '../../../../game/duel/stocks/frames.ts';
import type { DuelBattle, HandCard } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { idsOf, newProxy, newUnit } from '../battle.ts';
import { HUMAN, JUDGE } from '../domains/opening.ts';
import { withScenario } from '../scenario.ts';
import { fighter, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { blow, seatAt } from './seats.ts';

beforeEach(loadShippedDuel);

/** Every roll hits. */
function seat(changes: Partial<DuelBattle> = {}) {
  // The fixed roll stands before the spread, so a test can still pass its own rng.
  const own = seatAt(shippedBattle(HUMAN, JUDGE, { rng: () => 0, ...changes }));
  // The options type is read from the function's fourth parameter, so the helper follows its
  // signature.
  const play = (options?: Parameters<typeof applyDuelSelectedHandActions>[3]) =>
    applyDuelSelectedHandActions(own.actor, own.opponent, own.battle, options);
  return { ...own, play };
}

describe('a forged pick', () => {
  test("plays the hand's own card at its own price", () => {
    // Each call sets up its own battle, so the honest and the forged pick start from the same
    // position and their outcomes can be compared whole.
    const outcomeOf = (wish: HandCard | string) => {
      const own = seat();
      own.look();
      expect(own.pick(wish)).toBe('');
      // The HP must be read before the play, which changes the opponent in place.
      const { hp } = own.opponent;
      own.play();
      return { dealt: hp - own.opponent.hp, ce: own.actor.ce };
    };
    const honest = outcomeOf('ratio_seven_three');
    // It has the id of the held card but other damage, price and kill marks. If one of them got
    // through, the damage dealt or the CE left would differ from the honest play.
    const forged = blow('ratio_seven_three', {
      damage: 9999,
      effect: { damage: 9999 },
      costCe: 0,
      ysmeerArsenalFreeUse: true,
      instantKillOnHit: true,
    });
    // Without this line two plays that both dealt nothing would also count as equal.
    expect(honest.dealt).toBeGreaterThan(0);
    expect(outcomeOf(forged)).toEqual(honest);
  });

  test('may aim, and may name only living units of its own side', () => {
    // One unit for each case: living and his own, his own but dead, on his side but controlled by
    // the other, and the enemy's. Only the first may be named as a chosen unit.
    const { battle, hold, pick } = seat({
      battlefieldUnits: [
        newUnit('left', { id: 'own' }),
        newUnit('left', { id: 'dead', hp: 0 }),
        newUnit('left', { id: 'taken', controllerSide: 'right' }),
        newUnit('right', { id: 'foe' }),
      ],
    });
    hold(blow('a'), blow('b'));
    // The target may be an enemy, but the unit list is sifted: ' own ' is trimmed and kept, 'foe'
    // and 'dead' fall out. The spec is ignored as a whole, since the held card 'a' has none.
    pick({
      id: 'a',
      targetId: 'foe',
      selectedUnitIds: ['foe', ' own ', 'dead'],
      maximumPomberlySpec: { unitIds: ['own', 'taken'], hpMultiplier: 99 },
    });
    // Here the sifting leaves no unit, and the expected plan then has no unit list at all, just
    // the target.
    pick({ id: 'b', targetPlan: { primaryTargetId: 'foe', selectedUnitIds: ['foe'] } });
    // The units that 'a' named at the top level are also written into its targetPlan, though the
    // pick brought no plan.
    expect(battle.selectedHandActions.left.map(({ action }) => action)).toEqual([
      blow('a', {
        targetId: 'foe',
        selectedUnitIds: ['own'],
        targetPlan: { selectedUnitIds: ['own'] },
      }),
      blow('b', { targetPlan: { primaryTargetId: 'foe' } }),
    ]);
  });

  test('may name a unit alone or by a number, and what is no id is dropped', () => {
    const { battle } = seat({ battlefieldUnits: [newUnit('left', { id: '7' })] });
    // JSON.parse yields an untyped value, so this malformed wish gets past the type checker. The
    // list holds no usable id, and the bare number 7 is read as the id '7'.
    const wished = JSON.parse('{"id":"a","selectedUnitIds":[null,{}],"targetPlan":{"selectedUnitIds":7}}');
    expect(mergeSafeSelectionOverrides(blow('a'), wished, battle, 'left').selectedUnitIds).toEqual(['7']);
  });

  test('may choose the curses that the finisher fuses, but not its strength', () => {
    const { battle } = seat({ battlefieldUnits: [newUnit('left', { id: 'own' })] });
    const held = blow('finisher', { maximumPomberlySpec: { hpMultiplier: 2 } });
    // The wish brings units and a multiplier. The units are taken and marked as a manual
    // selection, but the multiplier stays at the held card's 2 instead of 99.
    const wished = { id: 'finisher', maximumPomberlySpec: { unitIds: ['own'], hpMultiplier: 99 } };
    expect(mergeSafeSelectionOverrides(held, wished, battle, 'left').maximumPomberlySpec).toEqual({
      hpMultiplier: 2,
      selection: 'manual',
      unitIds: ['own'],
    });
  });
});

describe('a refused pick gets its sentence and changes nothing', () => {
  // Either of the two cards at 200 can be paid for alone, but not both together. 'free' may be
  // added beyond the limit, and 'alone' brings its own sentence for refusals.
  const HAND = [
    ...['a', 'b', 'c', 'd'].map((id) => blow(id)),
    blow('dear', { ceCost: 200 }),
    blow('as_dear', { ceCost: 200 }),
    blow('alone', { exclusiveHandSelection: true, selectionLockReason: '须凝神' }),
    blow('free', { ignoreSelectionLimit: true }),
    blow('foreign', { specialHandTags: ['shrine'], sourceTechniqueFamily: 'shrine' }),
  ];

  // Three ordinary picks fill the turn; 'free' still fits after them, 'd' does not. An unknown
  // card gets one sentence as an object and another as a bare id. The exclusive card shuts out
  // others whether it comes second or first, each time with its own sentence, though 'free' may
  // join it.
  test.each<[string[], HandCard | string, string]>([
    [['a', 'b', 'c', 'free'], 'd', '本回合手札选择数已达上限'],
    [['a'], 'a', '本回合已选择'],
    [[], blow('not_held'), '该手札不在当前可选列表'],
    [[], 'nowhere', '手札不存在'],
    [['dear'], 'as_dear', '咒力不足'],
    [['a'], 'alone', '须凝神'],
    [['alone', 'free'], 'a', '须凝神'],
    [[], 'foreign', 'sourceTechniqueFamily 未精确命中角色 techniqueFamilies'],
  ])('after %o, %o', (picks, wish, reason) => {
    const { battle, hold, pick } = seat();
    hold(...HAND);
    // The earlier picks must succeed, or the last one could be refused for a different reason than
    // the row means.
    for (const id of picks) expect(pick(id)).toBe('');
    // The text freezes picks, hands and resources by value, so a change made in place would show
    // in the second reading.
    const before = JSON.stringify([battle.selectedHandActions, battle.handState, battle.resourceState]);
    expect(pick(wish)).toBe(reason);
    expect(JSON.stringify([battle.selectedHandActions, battle.handState, battle.resourceState])).toBe(before);
  });

  test('a fallen fighter picks only while the general stands for him', () => {
    const general = newUnit('left', { id: 'general' });
    // The proxy names the unit by its id, so the unit's HP decides whether the side can still act.
    const own = seat({ battlefieldUnits: [general], blimmerathProxy: { left: newProxy('left', 'general') } });
    own.hold(blow('a'), blow('b'));
    own.actor.hp = 0;
    expect(own.pick('a')).toBe('');
    // The second try uses 'b', since 'a' is already picked and would be refused for that reason
    // first.
    general.hp = 0;
    expect(own.pick('b')).toBe('体势已归零，无法选择手札');
  });
});

test("each side picks from its own two hands, and not from the other's", () => {
  const player = seat();
  // The second seat shares the battle of the first, so both sides' hands lie in the same state and
  // could be mixed up.
  const cpu = seatAt(player.battle, 'right');
  player.look();
  player.battle.actionChoices = player.battle.handCandidates;
  cpu.look();
  expect(player.pick('domain_expand')).toBe('该手札不在当前可选列表');
  expect(cpu.pick('ratio_measure')).toBe('该手札不在当前可选列表');
  expect(cpu.pick('domain_expand')).toBe('');
  // Playing the pick shows that the domain card was really usable by its holder, not just accepted
  // on selection.
  applyDuelSelectedHandActions(cpu.actor, cpu.opponent, cpu.battle);
  expect(cpu.actor.domain.active).toBe(true);
});

test('a pick carries the identity of its card, can be put back, and holds for one turn', () => {
  const { battle, actor, hold, pick, picked } = seat();
  hold(blow('a', { cardInstanceId: 'card-7' }), blow('b'));
  // The pick finds the card by its id, but the instance id that it brings is ignored: the entry
  // keeps the held card's 'card-7'.
  pick({ id: 'a', cardInstanceId: 'forged' });
  pick('b');
  expect(unselectDuelHandCandidate('a', actor, battle)).toMatchObject({
    entry: { cardInstanceId: 'card-7', action: { cardInstanceId: 'card-7' } },
  });
  expect(picked()).toEqual(['b']);
  // Nothing clears the pick here; the new round number is enough to make it lapse, and putting it
  // back answers as if it had never been picked.
  battle.round += 1;
  expect(unselectDuelHandCandidate('b', actor, battle)).toEqual({
    unselected: false,
    reason: '未选择该手札',
  });
});

test('a card that nobody could own is his while the scene lends it to him', () => {
  const player = seat();
  const cpu = seatAt(player.battle, 'right');
  // Both sides hold the same tagged card, so that the hook alone can make a difference between
  // them.
  for (const { hold } of [player, cpu]) hold(blow('lent', { tags: ['特殊手札'] }));
  expect(player.pick('lent')).toContain('特殊手札');
  // The hook answers by id and does not ask about the side. The other side is still refused below,
  // so the loan reaches the player alone.
  withScenario({ lendsCard: (_battle, { id }) => id === 'lent' });
  expect(player.pick('lent')).toBe('');
  expect(cpu.pick('lent')).toContain('特殊手札');
});

describe('playing a plan', () => {
  test('a range adjustment goes first; the rules see the whole plan and what is left of it', () => {
    const { battle, hand, hold, pick, play } = seat();
    // They are picked as a, lasting, wide and played as wide, a, lasting: the range card moves to
    // the front and the others keep their order.
    hold(
      blow('a'),
      blow('lasting', { noRefresh: true }),
      blow('wide', { rangeAdjustment: true }),
      blow('spare'),
    );
    for (const id of ['a', 'lasting', 'wide']) pick(id);
    // A set folds repeated calls for one card into a single entry, so the test does not depend on
    // how often the rule is asked.
    const seen = new Set<string>();
    withScenario({
      limitDamage: () => {
        seen.add(
          `${idsOf(battle.selectedHandActions.left)} / ${idsOf(battle.pendingHandActions.left ?? [])}`,
        );
        return undefined;
      },
    });
    const { actions } = play();
    // On the left the plan stays whole until the end. On the right it shrinks with each card, and
    // the card being settled still counts as pending.
    expect([...seen]).toEqual([
      'wide,a,lasting / wide,a,lasting',
      'wide,a,lasting / a,lasting',
      'wide,a,lasting / lasting',
    ]);
    // The mark follows the order of play, not of picking: 'wide' was picked last but is played
    // first.
    expect(actions.map(({ selectedLast }) => selectedLast)).toEqual([false, false, true]);
    // 'lasting' was played but stays because of noRefresh, while 'spare' was never picked.
    expect(idsOf(hand.cards)).toEqual(['lasting', 'spare']);
    expect(battle.resolvedHandActionIds.left).toEqual(['wide', 'a', 'lasting']);
    expect([battle.selectedHandActions.left, battle.pendingHandActions]).toEqual([[], {}]);
  });

  test('prices that just add up are not taken where the rounding of CE would refuse the plan', () => {
    const { actor, hold, pick, play } = seat();
    hold(blow('a', { ceCost: 10 }), blow('b', { ceCost: 28 }), blow('c', { ceCost: 8 }));
    actor.ce = 39.9; // they cost him 8.55, 24.7 and 6.65
    // 8.55 + 24.7 + 6.65 is exactly the 39.9 that he has, yet 'c' is refused: rounding CE between
    // payments can leave him short of the last price. The selection must foresee this, or it would
    // accept a plan that fails in play.
    expect(['a', 'b', 'c'].map((id) => pick(id))).toEqual(['', '', '咒力不足']);
    expect(play().applied).toBe(true);
  });

  test('a card that the one before it has closed is passed over, and stays in the hand', () => {
    const { actor, hand, hold, pick, play } = seat();
    hold(blow('a'), blow('dear', { ceCost: 50 }), blow('c'));
    for (const id of idsOf(hand.cards)) pick(id);
    // The hook runs while the first card is settled and takes his CE away, after the whole plan
    // was accepted. The void makes it return undefined, so it sets no limit of its own.
    withScenario({ limitDamage: () => void Object.assign(actor, { ce: 0 }) });
    // A refusal in the middle does not end the plan: 'c' is still played with CE at 0.
    expect(play().results.map(({ reason }) => reason)).toEqual(['', '咒力不足', '']);
    expect(idsOf(hand.cards)).toEqual(['dear']);
  });

  test('a fighter who falls plays no more, and one who has fallen nothing', () => {
    const { actor, play } = seat();
    withScenario({ limitDamage: () => void Object.assign(actor, { hp: 0 }) });
    // The plan is handed over directly here, without picks. The second card gets no result at all,
    // unlike a card that is passed over, which leaves a result with its reason.
    expect(play({ actions: [blow('a'), blow('b')] }).results).toHaveLength(1);
    expect(play({ actions: [blow('b')] }).reason).toBe('体势已归零，无法继续行动');
  });

  test('an error passes on, and leaves nothing pending', () => {
    const { battle, play } = seat();
    withScenario({
      limitDamage: () => {
        throw new Error('broken');
      },
    });
    // The error strikes with 'b' still waiting. The pending list has to be emptied on this path
    // too, or later readers would find cards of a plan that has ended.
    expect(() => play({ actions: [blow('a'), blow('b')] })).toThrow('broken');
    expect(battle.pendingHandActions).toEqual({});
  });

  // In most rows the first card would be playable alone and the trouble comes with a later one: a
  // repeated id, an outdated round, an empty id, a price too many.
  test.each<[PlannedCard[], string]>([
    [[], '尚未选择手札'],
    [[blow('a'), blow('a')], '本回合已选择'],
    [[blow('a'), { ...blow('b'), selectedRound: 7 }], '手札回合已过期'],
    [[blow('a'), blow('')], '手札不存在'],
    [['a', 'b', 'c', 'd'].map((id) => blow(id)), '本回合手札选择数已达上限'],
    [[blow('a'), blow('b', { exclusiveHandSelection: true })], '该手札必须单独使用'],
    [[blow('a', { ceCost: 200 }), blow('b', { ceCost: 200 })], '咒力不足'],
  ])('a plan is refused whole: %#', (actions, reason) => {
    const { opponent, play } = seat();
    expect(play({ actions })).toMatchObject({ applied: false, reason, side: 'left' });
    // Full HP shows that the plan is checked before its first card is settled, so no part of it
    // takes effect.
    expect(opponent.hp).toBe(opponent.maxHp);
  });

  test('an aimed card meets the unit that it names', () => {
    const hound = newUnit('right', { id: 'hound', hp: 500, maxHp: 500 });
    const { opponent, hold, pick, play } = seat({ battlefieldUnits: [hound] });
    hold(blow('a'));
    pick({ id: 'a', targetId: 'hound' });
    play();
    // The blow is turned aside to the unit, not dealt twice: the opponent keeps full HP.
    expect([hound.hp < 500, opponent.hp]).toEqual([true, opponent.maxHp]);
  });

  test('when the last card is refused in play, the units follow the one before it, and no frame is won', () => {
    const hound = newUnit('left', { damage: 20 });
    const { actor, battle, play } = seat({ battlefieldUnits: [hound] });
    battle.left.explicitSpecialHandTags = ['projection_sorcery'];
    actor.domain.active = true;
    // The first card ends the domain that the second requires. The plan is valid when checked, and
    // 'b' is refused only when its turn comes.
    const closing = blow('a', { effects: { releaseDomain: true } });
    const { results } = play({ actions: [closing, blow('b', { requirements: { domainActive: true } })] });
    expect(results.map(({ applied }) => applied)).toEqual([true, false]);
    // The attack of the units hangs on the result of 'a', the last card that took effect, though
    // 'b' was the last in the plan.
    expect(results[0]?.result).toMatchObject({ summonAssist: { attacks: [{}] } });
    expect(getFrameCounter(battle, 'left', 'frame')).toBe(10);
  });

  test('unconsumed, cards and picks stay until the caller consumes them; a pass is no card', () => {
    const { battle, hand, hold, pick, picked, play } = seat();
    hold(blow('a'));
    pick('a');
    const { actions } = play({ clearAfter: false });
    expect([idsOf(hand.cards), picked()]).toEqual([['a'], ['a']]);
    // The pass is put in by hand; it is left out of the ids and of the count, so one card is
    // reported.
    const consumed = consumeDuelResolvedHandActions(battle, 'left', [...actions, { id: 'duel_pass_turn' }]);
    expect(consumed).toMatchObject({ actionIds: ['a'], removedCount: 1 });
    expect([hand.cards, picked()]).toEqual([[], []]);
  });
});

test('a single card is played at once as its own last card, and stays in the hand', () => {
  const { actor, opponent, battle, look, card } = seat();
  look();
  // No pick is needed. As a plan of one, the card also carries the mark of the last card.
  const played = applyDuelHandSelection('ratio_measure', actor, opponent, battle);
  expect(played).toMatchObject({ applied: true, action: { selectedLast: true }, ceCost: 17.1 });
  expect([actor.maxCe - actor.ce > 0, card('ratio_measure')?.id]).toEqual([true, 'ratio_measure']);
  // With no CE the same path refuses, so the direct play goes through the gate as well.
  actor.ce = 0;
  expect(applyDuelHandSelection('ratio_collapse', actor, opponent, battle)).toMatchObject({ applied: false });
});

test.each(['techniqueHandRules', 'duelCharacterCardRules'] as const)(
  'without %s a duel is still fought out with cards',
  (document) => {
    // The battle must be created after this, so that its opening hands are already dealt without
    // the document.
    state[document] = null;
    const battle = createDuelBattle({
      left: fighter(HUMAN),
      right: fighter(JUDGE),
      // The fixed clock and seed make the duel run the same way each time.
      now: () => 0,
      seed: 'bare',
    });
    const played = { left: 0, right: 0 };
    // The bound turns a duel that never ends into a failed expectation below instead of an endless
    // loop.
    while (!battle.resolved && battle.round < 100) {
      const { actor, opponent } = seatAt(battle);
      // The picking of the computer player also serves the left side here, as nobody is there to
      // choose.
      pickDuelCpuHandActions(actor, opponent, battle);
      expect(runDuelRound(battle)).not.toBe('refused');
      if (battle.currentActions?.some((action) => !isPassAction(action))) played.left += 1;
      if (battle.cpuActions?.some((action) => !isPassAction(action))) played.right += 1;
    }
    expect(battle.resolved).toBe(true);
    // Both sides must have used a real card in at least two rounds; a duel decided by passing
    // would not show that hands still work.
    expect(Math.min(played.left, played.right)).toBeGreaterThan(1);
  },
);
