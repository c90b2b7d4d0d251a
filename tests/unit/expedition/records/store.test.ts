/*
 * Checks the saved progress of a card through its whole life: the key it is filed under, saving
 * and reading back, shrinking old records, full or damaged storage, and what the card or the
 * server adds. Most tests start from one busy night and then either write the raw text under
 * `STORAGE_KEY` or swap a single port. Ports that a later `connectNight` leaves out stay as the
 * night opened them, so the order of these calls matters.
 */
import { expect, test, vi } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { connectNight, nightPorts } from '../../../../game/expedition/ports.ts';
import {
  getActiveRun,
  getCardRecord,
  getEntryBonusRatio,
  peekRecord,
  saveRun,
  trySaveRun,
  updateCardRecord,
} from '../../../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../../../game/expedition/records/identity.ts';
import { syncServerPlayerProfile } from '../../../../game/expedition/records/profile.ts';
import { queueStoredScoreRecovery } from '../../../../game/expedition/records/ranking-sync.ts';
import { readProgressStore } from '../../../../game/expedition/records/read-store.ts';
import { fileAway } from '../../../../game/expedition/records/settled-run.ts';
import { nightStep, readStore, STORAGE_KEY, shrinkStore } from '../../../../game/expedition/records/store.ts';
import { applyBoonChoice, getBoonAggregate } from '../../../../game/expedition/run/boons.ts';
import { recordHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { generateStageRoutePlan, getLaneQueue } from '../../../../game/expedition/run/lanes.ts';
import { ensurePartyPresent } from '../../../../game/expedition/run/party.ts';
import { addScore } from '../../../../game/expedition/run/score.ts';
import { readLeaderboard } from '../../../../game/expedition/scores/leaderboard.ts';
import { damageJson } from '../../damage.ts';
import { openNight } from '../night-fixture.ts';

/** A card with one settled night and one under way. */
function openBusyNight() {
  const opened = openNight();
  const { config, identity, run } = opened;
  ensurePartyPresent(run, ['fenstrow', 'pimbrace']);
  addScore(run, 'enter', 1000);
  recordHistoryMilestone(run, 'curtain_opened');
  for (const boon of config.expeditionDesign.boonPool) applyBoonChoice(run.expedition, boon);
  const plan = generateStageRoutePlan({ runId: run.runId, stageId: 'perimeter', config });
  run.expedition.currentPlan = plan;
  // The queue mixes nodes of a generated lane with those of a fixed sequence, so that a save has
  // to carry both kinds.
  run.routeQueue = [...getLaneQueue(plan, 'relief_detour'), ...(config.routeSequences.perimeter_watch ?? [])];
  saveRun(identity, run);
  // The settled night is filed from the run itself, so it too has 1000 points, and both counters
  // are set to agree with it. Later tests rely on that figure.
  updateCardRecord(identity, (record) => {
    record.runs = [{ ...fileAway(run), runId: 'earlier', outcome: 'failed', finishedAt: '2018-10-30' }];
    record.bestScore = 1000;
    record.cumulativeScore = 1000;
  });
  return opened;
}

// Blanks inside a name become a hyphen, and a name of blanks alone falls back to a fixed one.
// `ownerId` goes before `id`, a full-width letter becomes a plain one, and the closing mark is
// dropped. A competition card has its own prefix, and 200 letters are cut to 104.
test.each([
  [{ nickname: '甲 乙' }, 'login:甲-乙'],
  [{ nickname: '  ' }, 'login:未命名登录卡'],
  [{ ownerId: 'Ａb c!', id: 'x' }, 'login:Ab-c'],
  [{ isCompetitionCard: true, competitionCardId: 'c7', cardId: 'x' }, 'competition:c7'],
  [{ cardId: 'x'.repeat(200) }, `login:${'x'.repeat(104)}`],
])('the card %o has its key', (holder, key) => {
  connectNight({ loginCard: { holder: () => ({ nickname: '', isCompetitionCard: false, ...holder }) } });
  expect(getLoginIdentity()?.cardKey).toBe(key);
});

test('a record is written only when it is asked for, and a run comes back as it was saved, in a copy', () => {
  const empty = openNight();
  // With `false` the record is looked up without being made, so the store must stay untouched. The
  // same call without it, two lines on, writes an entry.
  expect(getCardRecord(empty.identity, false)).toBeNull();
  expect(empty.store.read(STORAGE_KEY)).toBeNull();
  getCardRecord(empty.identity);
  expect(Object.keys(readStore().cards)).toEqual(['login:card-1']);

  const { identity, run } = openBusyNight();
  // Both calls spoil what they were given. If either got the held record instead of a copy, the
  // comparison below would lack a node or a member.
  getActiveRun(identity)?.nodes.pop();
  getCardRecord(identity)?.activeRun?.party.pop();
  expect(getActiveRun(identity)).toEqual(run);
});

test('a save keeps no hold on the run, reads no settled run again, and sees what another tab wrote', () => {
  const { identity, run, store } = openBusyNight();
  // The text is kept to be put back later, and the array of settled runs to be compared by
  // identity, which shows whether it was read again.
  const [text, settled] = [store.read(STORAGE_KEY) ?? '', peekRecord(identity)?.runs];
  addScore(run, 'event', 1800);
  saveRun(identity, run);
  // The run is changed after its save. Were the held store to share its nodes, it would no longer
  // equal the text in storage.
  run.nodes.pop();
  expect(peekRecord(identity)?.runs).toBe(settled);
  expect(readStore()).toEqual(readProgressStore(JSON.parse(store.read(STORAGE_KEY) ?? '')));
  // Writing past the module plays the part of another tab. The next read has to notice the changed
  // text and give 1000 points, not the 2800 saved just before.
  store.write(STORAGE_KEY, text);
  expect(getActiveRun(identity)?.score).toBe(1000);
});

test('a refused save ends the step, says so, and leaves what was saved', async () => {
  const { identity, run, store, statuses } = openBusyNight();
  // Reading still works and writing reports `false`, which is how a store refuses. The page port
  // stays connected, so the messages still arrive in `statuses`.
  connectNight({ store: { read: store.read, write: () => false } });
  const afterwards = vi.fn();
  await nightStep(() => {
    addScore(run, 'event', 1800);
    saveRun(identity, run);
    afterwards();
  });
  expect(afterwards).not.toHaveBeenCalled();
  expect(trySaveRun(identity, run)).toBe(false);
  // There were two refused attempts, one in the step and one through `trySaveRun`, and each shows
  // the same message once.
  expect(statuses).toEqual([expect.stringContaining('进度未能保存'), statuses[0]]);
  expect(getActiveRun(identity)?.score).toBe(1000);
  // A step swallows a refused save, but any other error has to pass through, or faults would
  // vanish silently.
  await expect(nightStep(() => JSON.parse('{'))).rejects.toThrow();
});

/** As earlier builds kept them: whole, the newest first, and every third one has not reached the board. */
function writeWholeRuns({ identity, run, store }: ReturnType<typeof openBusyNight>): string {
  // The text is edited directly, since saving through the module would already store the runs in
  // their small form. Night 0 is the newest, and nights 2, 5 and so on up to 29 make ten that are
  // pending.
  const written = JSON.parse(store.read(STORAGE_KEY) ?? '');
  written.cards[identity.cardKey].runs = Array.from({ length: 30 }, (_, night) => ({
    ...run,
    runId: `night-${night}`,
    outcome: 'clear',
    finishedAt: `2018-09-${30 - night}`,
    endingTitle: '闭门',
    rankingSync: { status: night % 3 === 2 ? 'pending' : 'synced' },
  }));
  const text = JSON.stringify(written);
  store.write(STORAGE_KEY, text);
  return text;
}

test('whole runs of an earlier build are made small at the start, without loss', () => {
  const opened = openBusyNight();
  const { identity, run, store } = opened;
  const whole = writeWholeRuns(opened);
  // Read while the whole runs are still stored, so the comparison after shrinking covers every
  // field that a reader gets.
  const before = getCardRecord(identity);
  shrinkStore();
  const small = store.read(STORAGE_KEY) ?? '';
  expect(small.length).toBeLessThan(whole.length / 10);
  expect(getCardRecord(identity)).toEqual(before);
  expect(before).toMatchObject({ bestScore: 1000, cumulativeScore: 1000, activeRun: run });
  for (const { score, endingTitle } of before?.runs ?? [])
    expect([score, endingTitle]).toEqual([1000, '闭门']);
  // What has not arrived can still be sent.
  expect(queueStoredScoreRecovery()).toBe(10);
  // The ledger has to come back complete from the small form, because it is part of what is sent.
  expect(nightPorts.outbox.list()[0]?.payload.ledger).toEqual(run.ledger);

  // Whatever this build cannot read is left for one that can.
  for (const foreign of [
    whole.replace('client-progress.v1', 'client-progress.v9'),
    `${whole} `.slice(0, -9),
  ]) {
    store.write(STORAGE_KEY, foreign);
    shrinkStore();
    expect(store.read(STORAGE_KEY)).toBe(foreign);
  }
});

test('where storage is full, the nights that the board has give way to the one under way', () => {
  const opened = openBusyNight();
  const { identity, run, store } = opened;
  writeWholeRuns(opened);
  shrinkStore();
  // The limit is the present length of the store, so a run that grows can be saved only if
  // something else goes.
  const room = store.read(STORAGE_KEY)?.length ?? 0;
  connectNight({
    store: { read: store.read, write: (key, text) => text.length <= room && store.write(key, text) },
  });
  addScore(run, 'event', 1800);
  saveRun(identity, run);
  expect(getActiveRun(identity)?.score).toBe(2800);
  const { runs = [], cumulativeScore } = getCardRecord(identity) ?? {};
  const waiting = Array.from({ length: 10 }, (_, third) => `night-${3 * third + 2}`);
  // Of the twenty nights that are synced only the newest stays, while all ten that wait are kept,
  // since the board does not have them yet. The sum is still 1000: it is a counter of its own and
  // does not shrink with the list.
  expect([cumulativeScore, ...runs.map(({ runId }) => runId)]).toEqual([1000, 'night-0', ...waiting]);
});

test('a card brings to a second device what it has won, and loses none of it there', () => {
  const { identity } = openBusyNight();
  const winnings = { bestScore: 60_546, cumulativeScore: 149_000, completedRuns: 9, failedRuns: 0 };
  // The first card has lower counters of its own here, and the second has no record at all. Both
  // must end with what the card brought.
  for (const here of [identity, { ...identity, cardKey: 'login:first-visit' }]) {
    const brought = { ...here, winnings };
    expect(getEntryBonusRatio(brought, null)).toBe(0.14);
    updateCardRecord(brought, (record) => {
      record.cumulativeScore += 2200;
    });
    // It is read without the winnings, so they must have been written into the record: 149,000 and
    // the added 2200 make 151,200.
    expect(getCardRecord(here)).toMatchObject({ ...winnings, cumulativeScore: 151_200 });
  }
});

test('a store that is damaged anywhere can be read and saved again, and mostly keeps its night', () => {
  const { identity, store } = openBusyNight();
  const whole = store.read(STORAGE_KEY) ?? '';
  const random = seededRandom(19);
  let kept = 0;
  for (let trial = 0; trial < 1500; trial += 1) {
    // The damage is drawn from a fixed seed, so a failing trial can be repeated, and `how` is
    // passed to the expectations to tell what was done to the text.
    const { json, how } = damageJson(
      JSON.stringify(JSON.parse(whole).cards[identity.cardKey].activeRun),
      random,
    );
    // Parsed anew for each trial, so that damage does not pile up.
    const damaged = JSON.parse(whole);
    damaged.cards[identity.cardKey].activeRun = JSON.parse(json);
    // Two trials in three hurt the run under way alone, and then the settled night must survive
    // with its 1000 points. The others hurt the text anywhere, and nothing is promised about their
    // contents.
    const isInRun = trial % 3 > 0;
    store.write(STORAGE_KEY, isInRun ? JSON.stringify(damaged) : damageJson(whole, random).json);

    const record = getCardRecord(identity);
    if (isInRun) expect(record?.runs[0]?.score, how).toBe(1000);
    const run = record?.activeRun;
    // Losing the run is allowed in a single trial. The count at the end keeps this from becoming
    // the usual outcome.
    if (!run) continue;
    kept += 1;
    ensurePartyPresent(run, ['fenstrow', 'ysquell']);
    const numbers = [getEntryBonusRatio(identity, run), getBoonAggregate(run.expedition).restRecoveryBonus];
    expect([...numbers, ...run.party.map(({ currentHp }) => currentHp)].every(Number.isFinite), how).toBe(
      true,
    );
    saveRun(identity, run);
    // What was mended on reading has to be stable: saved and read once more, the nodes are the
    // same.
    expect(getActiveRun(identity)?.nodes, how).toEqual(run.nodes);
  }
  // More than 900 of the 1500 trials must still have their run. The longer time limit is for the
  // number of trials.
  expect(kept).toBeGreaterThan(900);
}, 60_000);

test("the board raises a card's counters and confirms its runs, but only its own", () => {
  const { identity } = openBusyNight();
  const setVelinActivitySummary = vi.fn(() => true);
  connectNight({ loginCard: { setVelinActivitySummary } });
  // The reply goes through `readLeaderboard` first, so the profile receives it in the form in
  // which a real answer would arrive.
  const hear = (cardKey: string, runIds: string[]) => {
    const player = { cardKey, bestScore: 900, cumulativeScore: 149_000 };
    const recentRuns = runIds.map((runId) => ({ runId, cardKey, submittedAt: `2018-11-${runId}` }));
    const reply = readLeaderboard({ ok: true, highest: [], cumulative: [], player, recentRuns });
    return reply && syncServerPlayerProfile(identity, reply);
  };
  expect(hear('login:other', ['01'])).toBe(false);
  expect(hear(identity.cardKey, ['earlier', '01'])).toBe(true);
  // The best score stays at 1000 because the server's 900 is lower, while the sum rises to
  // 149,000. Run 01 was unknown here and is added. The known run keeps its score and becomes
  // synced.
  expect(getCardRecord(identity)).toMatchObject({
    bestScore: 1000,
    cumulativeScore: 149_000,
    runs: [{ runId: '01' }, { runId: 'earlier', score: 1000, rankingSync: { status: 'synced' } }],
  });
  // One call in all, so the reply for the other card passed nothing on.
  expect(setVelinActivitySummary.mock.calls).toMatchObject([[{ latestRunId: '01', cloudStatus: 'synced' }]]);
  // The first ratio comes from the record alone, and the second also takes in the run under way.
  expect([getEntryBonusRatio(identity, null), getEntryBonusRatio(identity, getActiveRun(identity))]).toEqual([
    0.14, 0.15,
  ]);
  // These are runs 10 to 38. With 01 and `earlier` there would be 31.
  hear(
    identity.cardKey,
    Array.from({ length: 29 }, (_, day) => `${day + 10}`),
  );
  // The newest stand first, so 38 to 11 fill the first 28 places, and 10 and 01 end the list. It
  // holds thirty, and `earlier` has dropped out.
  expect(
    getCardRecord(identity)
      ?.runs.map(({ runId }) => runId)
      .slice(28),
  ).toEqual(['10', '01']);

  // A reply that comes when another card has been read is not written into that one.
  setVelinActivitySummary.mockClear();
  // The holder changes while `identity` still names the card that asked, as when a reply is slow.
  connectNight({ loginCard: { holder: () => ({ nickname: '早班', isCompetitionCard: false }) } });
  hear(identity.cardKey, ['02']);
  expect(setVelinActivitySummary).not.toHaveBeenCalled();
});
