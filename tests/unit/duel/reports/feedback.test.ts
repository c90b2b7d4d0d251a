// What is told of a battle: to us in the feedback package, and to the AI for its story.
import { beforeEach, expect, test } from 'vitest';
import { selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { createDuelBattle } from '../../../../game/duel/battle/start.ts';
import { duelFeedback } from '../../../../game/duel/facades/feedback.ts';
import { buildDuelBattleAssistPayload } from '../../../../game/duel/reports/battle-assist.ts';
import { sanitizePlain } from '../../../../game/duel/reports/feedback-summaries.ts';
import { recordDuelResourceChange } from '../../../../game/duel/resources/log.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import { fighter, fighterIds, loadShippedDuel } from '../shipped.ts';

const { buildDuelBetaFeedbackPackage: build, getDuelBetaFeedbackFilename } = duelFeedback;

/**
 * The first two shipped fighters meet. The fixed seed and a clock that stands at 0 give each call
 * the same input.
 */
function newDuel() {
  const [left = '', right = ''] = fighterIds();
  return createDuelBattle({ left: fighter(left), right: fighter(right), seed: '7', now: () => 0 });
}

beforeEach(loadShippedDuel);

test('of a running battle: its picks, each card once, and of the AI only the size of the prompt', () => {
  const battle = newDuel();
  const card = battle.actionChoices.find(({ available }) => available);
  selectDuelCard(battle, { actionId: card?.id ?? '' });
  // Fifteen effects go in and twelve are expected below, so the list must be cut on its way into
  // the package.
  battle.resourceState.p1.statusEffects = Array.from({ length: 15 }, (_, index) => ({ id: `s${index}` }));
  // The key is planted beside the estimate to show that the package takes over chosen members and
  // not the whole object.
  const aiPromptEstimate = { estimatedPromptTokens: 900, apiKey: 'secret' };
  const feedback = build(battle, { exportedAt: new Date(0), aiPromptEstimate });
  expect(feedback).toMatchObject({
    exportedAt: '1970-01-01T00:00:00.000Z',
    battleEnded: false,
    winner: 'none',
    endReason: 'ongoing',
    endingRound: 0,
    finalResourceSnapshot: feedback.resources,
    selectedHandActions: [{ side: 'left', order: 1, actionId: card?.id }],
    aiUsageSummary: { promptEstimate: { estimatedPromptTokens: 900 } },
    valid: true,
  });
  expect(feedback.resources.left?.statusEffects).toHaveLength(12);
  expect(feedback.cardTemplatesUsed.filter(({ actionId }) => actionId === card?.id)).toHaveLength(1);
  // The match above ignores members it does not name, so it would pass with the key still there.
  // Searching the serialized text covers the whole package at any depth.
  expect(duelFeedback.serializeDuelBetaFeedbackPackage(feedback)).not.toContain('secret');
});

test('options that hold nothing, or a side that there is not, are as good as none', () => {
  const battle = newDuel();
  expect(build(battle, { sides: null, notes: null })).toMatchObject({ notes: '', valid: true });
  // An unknown side selects nobody: the list comes out empty, and nothing throws.
  expect(build(battle, { sides: ['spectator'] }).selectedHandActions).toEqual([]);
});

test('asking for it between all rounds changes nothing, to the end', () => {
  const battle = newDuel();
  while (!battle.resolved) {
    runDuelRound(battle);
    // Taken after the round, which is meant to change the battle, and before the package is built,
    // which is not. Comparing the text catches a change in any data that JSON can hold.
    const before = JSON.stringify(battle);
    build(battle);
    expect(JSON.stringify(battle)).toBe(before);
  }
  const feedback = build(battle);
  expect(feedback).toMatchObject({
    battleEnded: true,
    winner: battle.winnerSide,
    finalHandState: battle.finalHandState,
    valid: true,
  });
  // Both logs share one limit: 12 and 10 entries would all be told, 25 and 20 would be cut to 30.
  expect(feedback.logs).toHaveLength(Math.min(30, battle.residualLog.length + battle.log.length));
});

test('without a battle it has the same members, all empty', () => {
  const feedback = build();
  // Arrays are compared in order, so the empty package must also list its members in the same
  // order as a full one.
  expect(Object.keys(feedback)).toEqual(Object.keys(build(newDuel())));
  expect(feedback).toMatchObject({ battleId: '', round: 0, logs: [], valid: true });
  const { logs: _, ...withoutLogs } = feedback;
  expect(duelFeedback.validateDuelBetaFeedbackPackage(withoutLogs)).toEqual({ ok: false, missing: ['logs'] });
  // A member that is present but of the wrong type fails as well: the end reason has to be text.
  expect(duelFeedback.validateDuelBetaFeedbackPackage({ ...feedback, endReason: 3 }).ok).toBe(false);
});

// A run of characters that do not fit a file name becomes a single dash, so "a / 版 b" gives "a-b".
// A missing round counts as 0, and a missing package gets a fixed name.
test.each([
  [{ version: 'V1.2-a_b', round: 12 }, 'vesk-battle-feedback-V1.2-a_b-r12.json'],
  [{ version: 'a / 版 b' }, 'vesk-battle-feedback-a-b-r0.json'],
  [undefined, 'vesk-battle-feedback-duel-beta-feedback-r0.json'],
])('%j is saved as %s', (feedback, name) => {
  expect(getDuelBetaFeedbackFilename(feedback)).toBe(name);
});

test("a trial's context keeps four levels and twenty entries of a list", () => {
  // Counting a as the first level, d is the fourth: it stays as an empty object and loses e, while
  // the plain value beside it is kept. The function is dropped, and 25 entries become 20.
  const context = { a: { b: { c: { d: { e: 1 }, kept: 0 } } }, list: Array(25).fill(1), call() {} };
  expect(sanitizePlain(context, 4)).toEqual({ a: { b: { c: { d: {}, kept: 0 } } }, list: Array(20).fill(1) });
});

test('the AI is told the newest twelve entries and card plays, oldest first, and a draw has no winner', () => {
  const battle = newDuel();
  // Rounds 1 to 15 are card plays and 16 to 20 are not. The newest twelve plays are therefore 4 to
  // 15, while the newest twelve entries of any kind are 9 to 20.
  for (let round = 1; round <= 20; round++)
    recordDuelResourceChange(battle, { round, title: round <= 15 ? '手法' : '回复' });
  // The battle keeps its newest entry first, so the payload has to turn the list round to tell 1
  // before 2.
  battle.log = [2, 1].map((round) => ({ round, title: '', detail: '' }));
  Object.assign(battle, { winnerSide: 'draw', leftScore: 1.23456 });
  // An empty stage is told as a custom one, and a known key by its display name.
  battle.left.stage = '';
  battle.right.stage = 'velin';
  const request = buildDuelBattleAssistPayload(battle, [{ id: '1', name: '不死', definition: '' }]);
  const rounds = (entries: { round: number }[]) => entries.map(({ round }) => round).join();
  expect(rounds(request.handActions)).toBe('4,5,6,7,8,9,10,11,12,13,14,15');
  expect(rounds(request.battle.resourceLog)).toBe('9,10,11,12,13,14,15,16,17,18,19,20');
  expect(rounds(request.roundEvents)).toBe('1,2');
  expect(request.customSpecialTerms).toMatchObject([{ rounds: null, source: 'manual' }]);
  expect(request.battleSummary).toMatchObject({
    winnerName: '平局 / 长期僵持',
    leftScore: 1.235,
    finalRate: null,
    left: { stage: '自定义' },
    right: { stage: '维林' },
  });
});
