// A night that stands before a battle of the shipped document, and a player who answers its dialogs.

import { seededRandom } from '../../../../game/base/random.ts';
import type { EncounterOptions, VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { startEncounter } from '../../../../game/expedition/encounter/start.ts';
import { nightConfig } from '../../../../game/expedition/night.ts';
import { connectNight } from '../../../../game/expedition/ports.ts';
import { getActiveRun, saveRun } from '../../../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../../../game/expedition/records/identity.ts';
import { fallbackCharacterCard } from '../../../../game/expedition/run/members.ts';
import { addNode, completeCurrentNode, currentNode } from '../../../../game/expedition/run/nodes.ts';
import { ensurePartyPresent } from '../../../../game/expedition/run/party.ts';
import { createRun } from '../../../../game/expedition/run/run.ts';
import type { DialogKind, VelinDialog, VelinRun } from '../../../../game/expedition/types.ts';
import { closePage, runningBattle } from '../../../../scripts/nights/duel.ts';
import { openNight } from '../night-fixture.ts';

/**
 * Null declines a dialog, while a kind left out falls back to the dialog's first answer.
 */
type Answers = Partial<Record<DialogKind, string | null>>;

/**
 * Only null and undefined throw; 0, false and an empty string pass through as values.
 */
export function given<Value>(value: Value | null | undefined): Value {
  if (value === null || value === undefined) throw new Error('It should have been there.');
  return value;
}

/**
 * Reads the record anew on each call, so a test sees what was saved and not an object it still
 * holds.
 */
export const storedRun = (): VelinRun => given(getActiveRun(getLoginIdentity()));
export const battleNow = (): VelinBattle => given(runningBattle());

/** A dialog of a kind that `answers` does not name gets its first answer. */
export function standBefore(
  encounterId: string,
  { danger = 1, answers = {} }: { danger?: number; answers?: Answers } = {},
) {
  openNight();
  closePage();
  const asked: VelinDialog[] = [];
  const statuses: string[] = [];
  connectNight({
    random: seededRandom(encounterId),
    page: { showStatus: (message) => statuses.push(message) },
    async ask(dialog) {
      asked.push(dialog);
      const answer = answers[dialog.kind];
      // Actions come before choices: a dialog with both gets its first action's id, one with only
      // choices the first choice's, and one with neither gets null.
      return answer === undefined ? ((dialog.actions[0] ?? dialog.choices?.[0])?.id ?? null) : answer;
    },
  });
  const identity = given(getLoginIdentity());
  const run = createRun(identity, fallbackCharacterCard('阿遥', 'player'));
  ensurePartyPresent(run, ['fenstrow', 'tahlix', 'gethry', 'ysquell']);
  // The opening node has to be completed first, so that the trial node added below becomes the
  // current one.
  completeCurrentNode(run);
  // A danger that no stage has is caught by `given(stage)` below, which throws before anything is
  // saved.
  const stage = nightConfig().expeditionDesign.stages.find((each) => each.danger === danger);
  run.branchId = stage?.routeIds[0] ?? '';
  run.route = run.branchId;
  run.expedition.currentStageId = given(stage).id;
  // Only 'regular' is an ordinary battle node; any other encounter id is placed as an emergency.
  addNode(run, encounterId === 'regular' ? 'battle' : 'emergency', '试炼', 'trial', { encounterId });
  const nowhere = { encounterId: '', lane: 'main', timeLabel: '', location: '', detail: '' };
  // Gives a won battle somewhere to go: the next node is then the rest labelled 喘息.
  run.routeQueue = [{ ...nowhere, type: 'rest', label: '喘息', action: 'random_rest' }];
  // `start` works on the stored run, so the prepared one must be saved before it is called.
  saveRun(identity, run);

  const start = (options?: EncounterOptions) => {
    // Loaded on each call, so a second start sees what the first one saved.
    const stored = storedRun();
    return startEncounter(identity, stored, given(currentNode(stored)), encounterId, options);
  };
  // `splice(0)` empties the very array returned as `asked`, so read `asked` before calling
  // `titles`.
  return { identity, asked, statuses, start, titles: () => asked.splice(0).map(({ title }) => title) };
}
