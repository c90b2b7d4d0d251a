// The CPU and its own domain, over whole rounds: when it opens one, and how it ends what the domain began.
import { beforeEach, expect, it } from 'vitest';
import { setDuelRound } from '../../../../game/duel/battle/end-check.ts';
import { selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { dealToCpu, listCpuCandidates, pickDuelCpuHandActions } from '../../../../game/duel/cpu/pick.ts';
import { validateDuelSelectedForExecution } from '../../../../game/duel/hand/play/plan.ts';
import { getActionId } from '../../../../game/duel/hand-card.ts';
import { applyDuelRoundResult } from '../../../../game/duel/round/round-result.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import { changeStock } from '../../../../game/duel/stocks/stocks.ts';
import { getRunningTrial } from '../../../../game/duel/sub-phase.ts';
import type { DuelBattle, DuelDomainSubPhase } from '../../../../game/duel/types.ts';
import { idsOf } from '../battle.ts';
import { startDuel } from '../round/duel.ts';
import { fighterNamed, loadShippedDuel } from '../shipped.ts';

beforeEach(loadShippedDuel);

/**
 * The CPU plays the right side, so the second name is the fighter whose picks are under test.
 */
function against(left: string, right: string): DuelBattle {
  return startDuel({ left: fighterNamed(left), right: fighterNamed(right) });
}

/** Nobody falls. Answers the first sub-phase of the right side's domain, and what the CPU played in its turns. */
function playThroughSubPhase(battle: DuelBattle, answers: readonly string[] = []) {
  for (const side of [battle.resourceState.p1, battle.resourceState.p2])
    Object.assign(side, { hp: 9000, maxHp: 9000 });
  // Holds on to the first sub-phase object, so its outcome can still be read after the battle has
  // moved on to another or to none.
  let subPhase: DuelDomainSubPhase | null = null;
  const turns: string[][] = [];
  // The limit keeps a domain that fails to open from looping forever; the result is then null and
  // the caller's expectation fails.
  for (let turn = 0; turn < 8; turn += 1) {
    for (const actionId of answers) selectDuelCard(battle, { actionId });
    runDuelRound(battle);
    // Stands before the assignment below, so the round that opens the domain is not counted.
    // Opened in one round and resolved two rounds later, it gives two entries.
    if (subPhase) turns.push(idsOf(battle.cpuActions));
    subPhase ??= battle.domainSubPhase;
    // A trial ends with its verdict, any other sub-phase with its jackpot. While there is no
    // sub-phase yet, both read as undefined and the loop goes on.
    if (subPhase?.type === 'trial' ? subPhase.verdictResolved : subPhase?.jackpotResolved) break;
  }
  return { subPhase, turns };
}

// The defence is selected anew before each round, so the limit of four turns must hold against an
// accused who answers every time as well as against a silent one.
it.each([
  ['says nothing', '格雷宾', []],
  ['defends himself', '格雷宾', ['defend', 'challenge_evidence', 'deny_charge']],
  ['is a talking spirit', '塞维克', ['curse_argument', 'distort_residue']],
])('judges within four turns an accused who %s', (_, accused, defence) => {
  const { subPhase, turns } = playThroughSubPhase(against(accused, '布拉文'), defence);
  expect(subPhase).toMatchObject({ type: 'trial', trialEndReason: 'verdictResolved' });
  // A trial could also end for want of evidence, which would satisfy the check above without the
  // CPU having made its case.
  expect(subPhase).not.toMatchObject({ verdictKey: 'insufficient' });
  expect(turns.length).toBeLessThanOrEqual(4);
});

it('sentences to death whoever says nothing, and strikes with the sword at once', () => {
  const battle = against('格雷宾', '布拉文');
  const { subPhase } = playThroughSubPhase(battle);
  expect(subPhase).toMatchObject({ verdictKey: 'execution' });
  // Picked after the trial is over, on the same battle. The sword has to come first; the other two
  // cards may be anything but a new domain.
  const picks = idsOf(pickDuelCpuHandActions(battle.resourceState.p2, battle.resourceState.p1, battle));
  expect(picks).toEqual(['execution_sword', expect.any(String), expect.any(String)]);
  expect(picks).not.toContain('domain_expand');
});

it('calls nobody before its court again until he has played two turns of his own', () => {
  const battle = against('格雷宾', '布拉文');
  playThroughSubPhase(battle, ['defend', 'challenge_evidence', 'deny_charge']);
  const { p1, p2 } = battle.resourceState;
  const judged = battle.domainTrialContext?.roundJudged ?? Number.NaN;
  // Counts the round of the judgement as turn 1, hence the - 1. Turns 1 to 3 are the rounds judged
  // to judged + 2, and only turn 4, round judged + 3, may open the domain again.
  const opensAfter = (turns: number): boolean => {
    setDuelRound(battle, judged + turns - 1);
    return idsOf(pickDuelCpuHandActions(p2, p1, battle)).includes('domain_expand');
  };
  expect([1, 2, 3, 4].map(opensAfter)).toEqual([false, false, false, true]);

  // Uses the same count for a domain opened by a round's event, which waits less: refused in round
  // judged - 1, granted in round judged. It has to come after the picks above and ask the refused
  // case first, because the domain it opens stays active on the shared fighter.
  const isOpenedByEventAfter = (turns: number): boolean => {
    setDuelRound(battle, judged + turns - 1);
    const event = {
      actor: 'right',
      kind: 'domain',
      label: '领域拉扯',
      detail: '',
      weight: 1,
      score: 0,
    } as const;
    applyDuelRoundResult(battle, event);
    return p2.domain.active;
  };
  expect([0, 1].map(isOpenedByEventAfter)).toEqual([false, true]);
});

// The sides are swapped here: the left fighter opens the court and the CPU is the accused.
it('answers in court with the cards that leave the lightest case', () => {
  const battle = against('布拉文', '格雷宾');
  const { p1, p2 } = battle.resourceState;
  selectDuelCard(battle, { actionId: 'domain_expand' });
  runDuelRound(battle);
  // Sorted, since only the choice of cards matters. It picks again from the current battle at each
  // call, so the change to the sub-phase below shows in the second answer.
  const answer = () => idsOf(pickDuelCpuHandActions(p2, p1, battle)).sort();
  expect(answer()).toEqual(['challenge_evidence', 'defend', 'deny_charge']);
  // Behind the verdict nobody listens, so all must be said before the evidence comes.
  Object.assign(battle.domainSubPhase ?? {}, { verdictReady: true });
  expect(answer()).toEqual(['defend', 'deny_charge', 'remain_silent']);
});

it('charges nobody for a defence that comes behind the verdict', () => {
  const battle = against('格雷宾', '布拉文');
  // Plays up to three rounds until the court sits. If it does not, the line below writes to a
  // throwaway object and the expectations at the end fail.
  for (let turn = 0; turn < 3 && !getRunningTrial(battle); turn += 1) runDuelRound(battle);
  // Puts the verdict within reach, so that it can fall in the next round before the accused has
  // his turn.
  Object.assign(getRunningTrial(battle) ?? {}, { evidencePressure: 9, verdictReady: true });
  // Nobody acts before him.
  battle.initiativeInvestmentSelections = { left: 0, right: 40 };
  for (const actionId of ['defend', 'deny_charge']) selectDuelCard(battle, { actionId });
  // New entries go to the front of the log. The growth in length therefore tells how many entries
  // at the start belong to the round played next.
  const { length } = battle.resourceLog;
  runDuelRound(battle);
  const told = battle.resourceLog.slice(0, battle.resourceLog.length - length).map(({ title }) => title);
  expect(told).toContain('判决先行宣布');
  expect(battle.lastRoundMemo?.leftDeeds[0]).toMatchObject({ label: '没来得及开口' });
  // No entry may speak of a defence: the two selected cards came too late, so they must neither
  // work nor be charged.
  expect(told.filter((title) => title.includes('辩护'))).toEqual([]);
});

it('claims a jackpot once it is ready, and adds nothing to the claim', () => {
  const { subPhase, turns } = playThroughSubPhase(against('格雷宾', '德罗维伊斯'));
  expect(subPhase).toMatchObject({ type: 'jackpot', jackpotResolved: true });
  // Two turns within the sub-phase: the first must not contain the claim, the second must consist
  // of the claim alone.
  expect(turns).toEqual([expect.not.arrayContaining(['claim_jackpot']), ['claim_jackpot']]);
});

it('opens no domain while the load of the last one would crush it', () => {
  const battle = against('塞维克', '摩沃恩');
  const { p1, p2 } = battle.resourceState;
  const opensAt = (load: number): boolean => {
    p2.domain.load = load;
    return idsOf(pickDuelCpuHandActions(p2, p1, battle)).includes('domain_expand');
  };
  // Same fighter and same hand state, only the load differs: 40 below the threshold the domain is
  // opened, at the threshold it is not.
  expect([opensAt(p2.domain.threshold - 40), opensAt(p2.domain.threshold)]).toEqual([true, false]);
});

it('spends no card on steering its domain before a meltdown is near', () => {
  const battle = against('塞维克', '摩沃恩');
  const { p1, p2 } = battle.resourceState;
  // Both domains are set active directly, without playing the rounds that would open them.
  for (const fighter of [p1, p2]) fighter.domain.active = true;
  const steersAt = (load: number): string[] => {
    p2.domain.load = load;
    // Looks at the candidates, not the final picks, so a steering card is shown to be ruled out
    // before the planner weighs it. At 0.9 of the threshold only the release comes through.
    const candidates = listCpuCandidates(dealToCpu(p2, p1, battle), p2, p1, battle).map(getActionId);
    return candidates.filter((id) => ['domain_clash', 'domain_compress', 'domain_release'].includes(id));
  };
  expect([steersAt(0), steersAt(p2.domain.threshold * 0.9)]).toEqual([[], ['domain_release']]);
});

it('plays no more cards than its body can pay for', () => {
  const battle = against('格雷宾', '多纳维');
  const { p1, p2 } = battle.resourceState;
  changeStock(battle, 'right', 'blood', 8);
  changeStock(battle, 'right', 'pierce', 3);
  // Only the round number moves; no round is played. Health and energy are put back each time, so
  // every pick faces the same narrow budget of 2 health.
  for (; battle.round < 6; battle.round += 1) {
    Object.assign(p2, { hp: 2, ce: p2.maxCe / 2 });
    const picks = pickDuelCpuHandActions(p2, p1, battle);
    expect(validateDuelSelectedForExecution(picks, p2, p1, battle)).toMatchObject({ ok: true });
    // An empty pick would cost nothing and prove nothing about what the body can pay.
    expect(picks).not.toEqual([]);
  }
});
