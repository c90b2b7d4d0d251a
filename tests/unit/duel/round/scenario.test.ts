// A toy boss with two lives, written against `DuelScenario` alone. It must name every member to compile.

import { describe, expect, it } from 'vitest';
import { updateDuelActionAvailability } from '../../../../game/duel/battle/availability.ts';
import { bidForInitiative, discardDuelCard, selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { findHandCard } from '../../../../game/duel/field/hands.ts';
import { changeCard } from '../../../../game/duel/hand-card.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import type { DuelScenario } from '../../../../game/duel/scenario.ts';
import { type DuelBattle, refused } from '../../../../game/duel/types.ts';
import { openDomain } from '../domains/opening.ts';
import { withScenario } from '../scenario.ts';
import { fighter, loadShippedDuel } from '../shipped.ts';
import { blow, plan, startDuel } from './duel.ts';

loadShippedDuel();

const STONE = blow(30, { id: 'stone', evasionAllowed: true, accuracyProfile: 'melee' });
const RIDDLE = blow(1, { id: 'riddle' });

/**
 * Builds the scenario, starts its battle and returns it with two shared objects: heard, the calls
 * in the order they came, and scene, the switches that the hooks read when they are called. A test
 * can thus change the scene in the middle of a battle.
 */
function meetScarecrow() {
  const heard: string[] = [];
  const scene = { isAsleep: false, changesNow: false, lives: 2, isMorning: false };
  // It returns undefined, so a hook that merely listens gives the round no decision to act on.
  const hear = (what: string): undefined => void heard.push(what);

  const scarecrow: Required<DuelScenario> = {
    setUp({ resourceState }) {
      Object.assign(resourceState.p2, { hp: 500, maxHp: 500 });
    },
    prepareTurn(battle) {
      hear('prepareTurn');
      // Cards that were played are dealt again, and those still held are not doubled. The hand and
      // the choices are filled separately, and ignoreHandLimit keeps these two from counting
      // towards the limit.
      for (const card of [STONE, RIDDLE].filter(({ id }) => !findHandCard(battle, 'left', id))) {
        battle.handState.left.cards.push({ ...card, ignoreHandLimit: true });
        battle.actionChoices.push(card);
      }
    },
    gateCard: (_, { id }) => (id === 'riddle' ? refused('') : undefined),
    lendsCard: () => false,
    canExpand: () => undefined,
    hidesBody: () => false,
    targets: (_, { id }) =>
      id === 'stone'
        ? [{ id: 'hat', label: '草帽', aim: (card) => changeCard(card, { targetId: 'hat' }) }]
        : undefined,

    replaceRound: () => scene.isAsleep,
    opponentCards: {
      // The three steps build on each other, and the ids show it: scripted becomes
      // scripted_aligned, and the answer to a stone becomes scripted_aligned_against_stone.
      script: (battle) => plan(battle, 'right', blow(1, { id: 'scripted' })),
      align: (battle, [card]) => plan(battle, 'right', blow(1, { id: `${card?.id}_aligned`, label: '对齐' })),
      answer: (battle, { left, right }) =>
        plan(battle, 'right', blow(1, { id: `${right[0]?.id}_against_${left[0]?.id}` })),
    },
    // The coming round is round + 1. If the initiative state does not yet belong to it, this hook
    // has been called before the initiative was settled.
    beforeHands: ({ initiativeState, round }) =>
      hear(`beforeHands, undecided: ${initiativeState?.round !== round + 1}`),
    // The hand is played inside this call, so a scenario must call play and pass its result on.
    aroundHand(_, { side }, play) {
      hear(`<${side}`);
      const result = play();
      hear(`${side}>`);
      return result;
    },
    afterHands(battle) {
      hear('afterHands');
      if (scene.changesNow) battle.actionUiMessage = '起风了。';
      return scene.changesNow;
    },
    presentEvent: () => ({ label: '乌鸦飞过' }),
    afterRound: ({ round }) => hear(`afterRound ${round}`),

    overrideEvasion: (_, __, ___, { action }) =>
      action?.id === 'stone'
        ? { checked: true, evaded: false, profile: 'straw', hitRate: 1, roll: 0 }
        : undefined,
    scaleDamage: (action) => (action?.id === 'stone' ? { scale: 2, reason: '干草' } : undefined),
    adjustDamage: ({ id }) => (id === 'stone' ? { applied: true, damageAfter: 400 } : undefined),
    // This has the last word on a stone: adjustDamage sets 400, which is above 100, so 100 is
    // dealt.
    limitDamage: (amount) =>
      amount > 100 ? { applied: true, damage: 100, preventInstantKill: true } : undefined,
    recordHit: ({ id }) => hear(`hit ${id}`),
    noteDomainHit: (_, __, damage) => hear(`domain ${damage > 0}`),

    progressed(battle) {
      hear('progressed');
      if (scene.isMorning)
        battle.specialEndCondition = { ended: true, winnerSide: 'left', detail: '天亮了。' };
    },
    holdEnd({ resourceState: { p2 } }) {
      // The first life may run out; on the last one the HP is held at 1, so that a blow cannot end
      // the duel.
      if (scene.lives === 1) p2.hp = Math.max(1, p2.hp);
    },
    takeOver(battle) {
      const { resourceState } = battle;
      if (resourceState.p2.hp > 0) return false;
      scene.lives -= 1;
      // The second life is a new object, so a reference to p2 taken earlier would still show the
      // first. The availability of cards is then worked out again for the changed state.
      resourceState.p2 = { ...resourceState.p2, name: '第二个稻草人', hp: 50 };
      updateDuelActionAvailability(battle);
      return true;
    },
    ended: ({ endReasonLabel }) => hear(`ended ${endReasonLabel}`),
  };

  withScenario(scarecrow);
  const battle = startDuel({ activityContext: { type: 'toy' } });
  bidForInitiative(battle, 0);
  // Whatever was heard during the setup is dropped, so that the tests compare just their own
  // calls.
  heard.length = 0;
  return { battle, heard, scene };
}

function throwStone(battle: DuelBattle) {
  const hand = battle.handState.left;
  for (const { id } of hand.cards)
    if (hand.pendingDiscardCount && id !== 'stone') discardDuelCard(battle, id);
  expect(selectDuelCard(battle, { actionId: 'stone', targetId: 'hat' })).toEqual({
    outcome: 'done',
    message: '',
  });
  return runDuelRound(battle);
}

describe('a scenario', () => {
  it('is asked at each place of a round, in order', () => {
    const { battle, heard } = meetScarecrow();
    expect(selectDuelCard(battle, { actionId: 'riddle' }).message).toBe('该活动战术当前不可执行');
    expect(throwStone(battle)).toBe('played');
    // With a bid of 0 the player comes second, so the right hand opens and closes before the left
    // one.
    expect(heard).toEqual([
      ...['progressed', 'progressed', 'beforeHands, undecided: true'],
      ...['<right', 'hit scripted_aligned_against_stone', 'right>', '<left', 'hit stone', 'left>'],
      ...['afterHands', 'afterRound 1', 'progressed', 'prepareTurn'],
    ]);
    expect(battle.cpuPlannerLog).toBeUndefined();
    expect(battle.currentAction?.targetPlan?.primaryTargetId).toBe('hat');
    // The label 对齐 is set by align and not by answer. The announcement therefore shows the cards
    // as they were before the scenario answered the player's hand.
    expect(battle.resourceLog.find(({ title }) => title === '对手本回合已选择手札')?.detail).toContain(
      '1. 对齐',
    );
    expect(battle.log[0]).toMatchObject({
      title: '乌鸦飞过',
      detail: expect.stringContaining('实际过程只以双方'),
    });
    expect(battle.leftScore).toBe(0.45);
  });

  it('has its say inside a card', () => {
    const { battle } = meetScarecrow();
    throwStone(battle);
    // The log entry keeps the trace of each hook: the straw profile, the scale of 2, the 400 after
    // adjustment and the 100 that was finally taken.
    expect(battle.resourceLog.find(({ delta }) => delta.actionId === 'stone')?.delta).toMatchObject({
      evasion: { profile: 'straw' },
      towerInverseDamageAdjustment: { damageAfter: 400 },
      damageScale: { activityBossMechanicScale: 2 },
      opponentHp: -100,
    });
  });

  it("hears a domain's script strike", () => {
    const { battle, heard } = meetScarecrow();
    battle.left = fighter('kelmaris');
    openDomain(battle);
    expect(heard).toContain('domain true');
  });

  it('may take the place of a round, or end one with a new scene; the turn stays', () => {
    const { battle, heard, scene } = meetScarecrow();
    scene.isAsleep = true;
    // A replaced round skips both hands and the hooks around them, but the next turn is still
    // prepared.
    expect(runDuelRound(battle)).toBe('replaced');
    expect(heard).toEqual(['progressed', 'progressed', 'prepareTurn']);
    Object.assign(scene, { isAsleep: false, changesNow: true });
    expect(throwStone(battle)).toBe('cutShort');
    // The change of scene comes before the round is counted, so round stays 0 and no event is
    // logged.
    expect(battle).toMatchObject({ round: 0, log: [], currentActions: [], actionUiMessage: '起风了。' });
    expect(heard.at(-1)).toBe('prepareTurn');
  });

  it('brings a second life, holds it, and declares the end itself', () => {
    const { battle, heard, scene } = meetScarecrow();
    // The stone deals 100, so 60 HP are not enough and the second life takes over. Unlike a change
    // of scene after the hands, this round does count, though it leaves no event in the log.
    battle.resourceState.p2.hp = 60;
    expect(throwStone(battle)).toBe('cutShort');
    expect(battle).toMatchObject({ resolved: false, round: 1, actionRound: 2, log: [] });

    expect(throwStone(battle)).toBe('played');
    // The second life had 50 HP and would be at 0 after another 100; holdEnd lifts it to 1 and the
    // round is played to its end.
    expect(battle.resourceState.p2).toMatchObject({ name: '第二个稻草人', hp: 1 });

    // Nobody has fallen this time. The end comes from progressed, which sets the special
    // condition, and ended is heard last.
    scene.isMorning = true;
    expect(runDuelRound(battle)).toBe('decided');
    expect(heard.slice(-2)).toEqual(['progressed', 'ended 场景目标达成']);
  });
});
