/*
 * Follows the actions a side can take between rounds: picking, undoing, discarding, choosing a
 * tactic, bidding, aiming a healing and answering the question about which curses to release. Each
 * test starts a duel, changes its hand or resources directly, and then calls the move. Moves
 * report an outcome such as done, refused, ignored or asking, while the effect is read from the
 * picks, pendingAction, actionChoices and actionUiMessage. In a solo duel those last three follow
 * the left seat, which is why several tests expect something different for each side. Running or
 * settling a round ends the turn and clears what was chosen for it.
 */
import { describe, expect, it } from 'vitest';
import { listCardsOnOffer, updateDuelActionAvailability } from '../../../../game/duel/battle/availability.ts';
import { getDuelInitiativeInvestment } from '../../../../game/duel/battle/bids.ts';
import {
  cancelMaximumPomberlySelection,
  confirmMaximumPomberlySelection,
  selectAllMaximumPomberlyUnits,
  toggleMaximumPomberlyUnitSelection,
} from '../../../../game/duel/battle/curse-release.ts';
import {
  bidForInitiative,
  chooseDuelTactic,
  clearDuelSelection,
  discardDuelCard,
  HEAL_SELF,
  selectDuelCard,
  undoDuelSelection,
} from '../../../../game/duel/battle/moves.ts';
import { lockBlimmerathHandForTurn } from '../../../../game/duel/battle/proxy-hand.ts';
import { getDuelSelectedHandActions } from '../../../../game/duel/field/hands.ts';
import { settleDuelRound } from '../../../../game/duel/round/round.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import { DUEL_SIDES, type DuelAction, type DuelBattle, type DuelSide } from '../../../../game/duel/types.ts';
import { idsOf, newProxy, newUnit } from '../battle.ts';
import { HUMAN } from '../domains/opening.ts';
import { blow, startDuel } from '../round/duel.ts';
import { fighter, loadShippedDuel } from '../shipped.ts';

loadShippedDuel();

const picksOf = (battle: DuelBattle, side: DuelSide = 'left') =>
  idsOf(getDuelSelectedHandActions(battle, side));

/**
 * The same card object goes into the left hand and into the offer without a refresh, so a change
 * made through one list is seen in the other.
 */
function giveCard(battle: DuelBattle, card: DuelAction): DuelBattle {
  battle.handState.left.cards.push(card);
  battle.actionChoices.push(card);
  return battle;
}

describe('the start', () => {
  it('deals the first hand to a battle with copies of its own', () => {
    // One fighter serves both sides on purpose: the set of three further down shows that each side
    // received its own copy and the original was kept out.
    const both = fighter(HUMAN);
    const activityContext = { type: 'oc-challenge' };
    const battle = startDuel({ left: both, right: both, activityContext, cpuDifficulty: 'hard' });
    expect(battle).toMatchObject({
      round: 0,
      actionRound: 1,
      cpuDifficultyLabel: '困难：强规划',
      activityContext,
    });
    expect(battle.actionChoices.length).toBeGreaterThanOrEqual(5);
    expect(battle.replayKey).toMatch(/:seed:.*strategy:balanced$/);
    expect(battle.resourceState.replayKey).toBe(battle.replayKey);
    // Both names must point to one array, or lines written through one would be missing from the
    // other.
    expect(battle.resourceLog).toBe(battle.resourceState.resourceLog);
    expect(new Set([both, battle.left, battle.right]).size).toBe(3);
    expect(battle.activityContext).not.toBe(activityContext);
  });

  // The shared seed gives both peers the same battle, while the clocks differ and so do the battle
  // ids. A computer difficulty of hard is turned into normal for a room. The guest sits on the
  // right, so his offer is the right hand and the left hand stays empty for him.
  it("gives a room's peers one seed, and each the hand of his own seat", () => {
    const room = {
      mode: 'online',
      snapshot: { roomId: 'r', battleSeed: 'shared' },
      cpuDifficulty: 'hard',
    } as const;
    const [host, guest] = [startDuel(room), startDuel({ ...room, playerSide: 'right', now: () => 2000 })];
    expect(guest).toMatchObject({ seed: 'shared', cpuDifficulty: 'normal', cpuComputeMode: 'local' });
    expect(guest.battleId).not.toBe(host.battleId);
    expect(guest.handState.left.cards).toEqual([]);
    expect(idsOf(guest.actionChoices)).toEqual(idsOf(guest.handState.right.cards));
    expect(startDuel({ ...room, spectator: true }).onlinePlayerSide).toBe('spectator');
  });
});

describe.each(DUEL_SIDES)('the %s side', (side) => {
  it('picks, takes back and clears', () => {
    const battle = startDuel();
    // Needs two available cards in the hand. The empty defaults satisfy the type check, and a
    // missing card would fail at the first pick.
    const [first = '', second = ''] = idsOf(listCardsOnOffer(battle, side).filter((card) => card.available));
    for (const actionId of [first, second])
      expect(selectDuelCard(battle, { actionId }, side).outcome).toBe('done');
    // pendingAction tracks the left seat's first pick and stays null for the right, which optional
    // chaining turns into undefined.
    expect(battle.pendingAction?.id).toBe(side === 'left' ? first : undefined);
    expect(selectDuelCard(battle, { actionId: first }, side)).toEqual({
      outcome: 'refused',
      message: '本回合已选择',
    });
    // The refusal is returned to either caller but shown as a message for the left alone.
    expect(battle.actionUiMessage).toBe(side === 'left' ? '本回合已选择' : '');
    // Undo drops the latest pick, so the first one remains.
    undoDuelSelection(battle, side);
    expect(picksOf(battle, side)).toEqual([first]);
    clearDuelSelection(battle, side);
    expect([picksOf(battle, side), battle.pendingAction]).toEqual([[], null]);
  });

  it('discards down to the limit before it may pick', () => {
    const battle = startDuel();
    listCardsOnOffer(battle, side);
    const hand = battle.handState[side];
    hand.cards = Array.from({ length: 10 }, (_, index) => blow(1, { id: `blow_${index}` }));
    hand.pendingDiscardCount = 2;
    // Two cards are owed. The first discard leaves one to go, the repeated id is no longer in the
    // hand and counts for nothing, and the third call settles the debt.
    const messages = ['blow_0', 'blow_0', 'blow_1'].map((id) => discardDuelCard(battle, id, side).message);
    expect(messages).toEqual(['已弃置，仍需弃牌 1 张。', '手札不在当前手牌中', '弃牌完成，可以选择手札。']);
    // The offer is filled from the left hand, so a debt paid by the right does not bring its cards
    // there.
    expect(idsOf(battle.actionChoices).includes('blow_2')).toBe(side === 'left');
  });

  it('is not dealt again what it has discarded in this turn', () => {
    const bloodUser = fighter('abrevoth_velin_frostrend');
    const battle = startDuel({ left: bloodUser, right: bloodUser });
    const offered = () => idsOf(listCardsOnOffer(battle, side));
    expect(offered()).toContain('blood_hp_to_ce');
    expect(discardDuelCard(battle, 'blood_hp_to_ce', side).outcome).toBe('done');
    expect(offered()).not.toContain('blood_hp_to_ce');
    // A round settled without any cards is enough to end the turn and lift the ban on the
    // discarded card.
    settleDuelRound(battle, { cards: { left: [], right: [] } });
    expect(offered()).toContain('blood_hp_to_ce');
  });

  // The replay key records the left's tactic alone, though either side's choice is stored in its
  // own field. Once round is 1 the choice is ignored and the old tactic stays.
  it('chooses its tactic only before the first round, and bids what it can pay', () => {
    const battle = startDuel();
    const field = side === 'left' ? 'selectedTactic' : 'opponentTactic';
    chooseDuelTactic(battle, 'delay', side);
    expect(battle.replayKey.endsWith('strategy:delay')).toBe(side === 'left');
    battle.round = 1;
    expect(chooseDuelTactic(battle, 'finish', side).outcome).toBe('ignored');
    expect(battle[field]).toBe('delay');

    // The bid is stored first and measured against HP when it is read: 15 bid with 12 HP left
    // counts as 10. The later bid of 7 counts as 0 although the HP would cover it.
    bidForInitiative(battle, 15, side);
    battle.resourceState[side === 'left' ? 'p1' : 'p2'].hp = 12;
    expect(getDuelInitiativeInvestment(battle, side)).toBe(10);
    bidForInitiative(battle, 7, side);
    expect(getDuelInitiativeInvestment(battle, side)).toBe(0);
  });
});

describe('a press on a card', () => {
  // The changes are applied after the card is in the hand, so the state of the battle or the wrong
  // copy is what stops the pick, not a missing card.
  it.each<[string, Partial<DuelBattle>, string?]>([
    ['while a round runs', { autoRunning: true }],
    ['after the end', { resolved: true }],
    ['for a copy that nobody holds', {}, 'another'],
  ])('is ignored %s', (_, changes, cardInstanceId) => {
    const battle = Object.assign(giveCard(startDuel(), blow(1)), changes);
    expect(selectDuelCard(battle, { actionId: 'blow', cardInstanceId }).outcome).toBe('ignored');
    expect(picksOf(battle)).toEqual([]);
  });

  it('outlasts a refresh, but not its turn', () => {
    const battle = startDuel();
    // If no card were available this would be an empty string, and the check after the refresh
    // would fail instead of passing unnoticed.
    const actionId = battle.actionChoices.find((card) => card.available)?.id ?? '';
    selectDuelCard(battle, { actionId });
    updateDuelActionAvailability(battle);
    expect(battle.pendingAction?.id).toBe(actionId);
    runDuelRound(battle);
    expect(battle).toMatchObject({ actionRound: 2, pendingAction: null, selectedHandActions: { left: [] } });
  });

  // Both the fighter, down by 20, and the unit, at 5 of 30 HP, have something to heal. The target
  // named in the press decides between them and is written into the card's target plan.
  it.each([
    [HEAL_SELF, { target: 'self', primaryTargetId: '', selectionMode: 'rct_output_explicit_self' }],
    ['unit', { target: 'ally', primaryTargetId: 'unit', selectionMode: 'rct_output_explicit_ally' }],
  ])('aims a healing at %s', (healTargetId, targetPlan) => {
    const battle = giveCard(startDuel(), blow(0, { rctOutput: true, effect: { healing: 10 } }));
    battle.resourceState.p1.hp -= 20;
    battle.battlefieldUnits = [newUnit('left', { hp: 5 })];
    expect(selectDuelCard(battle, { actionId: 'blow', healTargetId })).toEqual({
      outcome: 'done',
      message: '',
    });
    expect(battle.pendingAction?.targetPlan).toEqual({ ...targetPlan, targetSide: 'left' });
  });
});

describe('the release of curses', () => {
  // Four units are on the field, but two may be released. The berserk one does not obey, and the
  // one with the id "blimmerath" is left out although it is under control. Pressing the card asks
  // a question first and does not finish the pick.
  function pressRelease(): DuelBattle {
    const battle = giveCard(startDuel(), blow(1, { id: 'release', maximumPomberlySpec: {} }));
    const curse = (id: string, hp: number) => newUnit('left', { id, hp, tags: ['咒灵'], spawnedRound: 0 });
    battle.battlefieldUnits = [
      curse('weak', 10),
      curse('strong', 30),
      { ...curse('wild', 20), control: 'neutral_berserk' },
      curse('blimmerath', 20),
    ];
    expect(selectDuelCard(battle, { actionId: 'release' }).outcome).toBe('asking');
    return battle;
  }

  // Everything that obeys is chosen at the start, so a toggle takes a unit out: without "strong"
  // only "weak" is left. The strong unit comes first in the list although it was placed second.
  // Confirming writes the ids into the picked card and removes the open question.
  it('offers all that obey, and takes those that stay chosen', () => {
    const battle = pressRelease();
    expect(battle.maximumPomberlySelection?.selectedUnitIds).toEqual(['strong', 'weak']);
    expect(toggleMaximumPomberlyUnitSelection(battle, 'strong').message).toBe('已选择 1 个咒灵投入“潘柏”。');
    expect(confirmMaximumPomberlySelection(battle).message).toBe('已确认投入 1 个咒灵发动“极之番-潘柏”。');
    expect(battle.pendingAction?.maximumPomberlySpec).toEqual({ selection: 'manual', unitIds: ['weak'] });
    expect(battle.maximumPomberlySelection).toBeUndefined();
  });

  // With "strong" toggled off and "weak" fallen, nothing valid remains, so confirming is turned
  // down and the question stays open. Selecting all then finds one unit, "strong".
  it('stays open when the chosen curse has fallen', () => {
    const battle = pressRelease();
    toggleMaximumPomberlyUnitSelection(battle, 'strong');
    for (const unit of battle.battlefieldUnits ?? []) unit.active = unit.id !== 'weak';
    expect(confirmMaximumPomberlySelection(battle).message).toBe('至少选择 1 个咒灵，或点击“投入全部”。');
    expect(selectAllMaximumPomberlyUnits(battle).message).toBe('已选择全部 1 个可投入咒灵。');
  });

  // Each way out must remove the question and leave the release unpicked. In the last row the
  // offer is emptied before confirming, so the card can no longer be found.
  it.each<[string, (battle: DuelBattle) => unknown]>([
    ['when it is cancelled', cancelMaximumPomberlySelection],
    ['at another card', (battle) => selectDuelCard(giveCard(battle, blow(1)), { actionId: 'blow' })],
    [
      'when its card is gone',
      (battle) => confirmMaximumPomberlySelection(Object.assign(battle, { actionChoices: [] })),
    ],
  ])('closes %s', (_, act) => {
    const battle = pressRelease();
    act(battle);
    expect(battle.maximumPomberlySelection).toBeUndefined();
    expect(picksOf(battle)).not.toContain('release');
  });
});

describe('a proxy', () => {
  // The draw picks the attack: 0 and 0.999 test the two ends of what a random source returns, and
  // 0.34 lands on an attack between them.
  it.each([
    [0, 'blimmerath_quadrivel'],
    [0.34, 'blimmerath_adaptive_counter'],
    [0.999, 'blimmerath_guard_break_step'],
  ])('answers a draw of %d with %s', (draw, id) => {
    const battle = Object.assign(startDuel(), { rng: () => draw });
    // Without a proxy there is nothing to lock, so the same call gives undefined.
    expect(lockBlimmerathHandForTurn(battle, 'left')).toBeUndefined();
    battle.blimmerathProxy = { left: newProxy('left', 'unit') };
    expect(lockBlimmerathHandForTurn(battle, 'left')).toMatchObject({ id, damage: 200 });
    // The lock is recorded for round 1, the one about to be fought, while the battle's own round
    // is still 0.
    expect(battle.blimmerathProxy.left?.lastLockedAction).toMatchObject({ round: 1, actionId: id });
  });

  it("takes the hand away, and fights the round with an attack of the round's own draw", () => {
    const battle = startDuel();
    battle.blimmerathProxy = { left: newProxy('left', 'unit') };
    battle.battlefieldUnits = [newUnit('left', { hp: 900, maxHp: 900 })];
    // Refreshing the offer is what empties the hand, and it also tells the player that the proxy
    // is fighting.
    expect(updateDuelActionAvailability(battle)).toEqual([]);
    expect(battle).toMatchObject({ actionUiMessage: '布丽默拉代打中', handState: { left: { cards: [] } } });
    runDuelRound(battle);
    expect(battle.currentAction?.cardType).toBe('blimmerath_proxy');
    // Counts the logged draws of round 1 that belong to the proxy. Adding or dropping such a draw
    // changes the random sequence and breaks this number.
    expect(
      battle.randomLog.filter(({ round, label }) => round === 1 && label.startsWith('blimmerath')),
    ).toHaveLength(2);
  });
});
