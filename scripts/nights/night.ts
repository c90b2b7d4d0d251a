// One night from its first tap to its settlement, with the real duel, checked after every step.
import '../../game/expedition/index.ts';
import { readFileSync } from 'node:fs';
import { seededRandom } from '../../game/base/random.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { readIncidentConfig } from '../../game/expedition/document/read.ts';
import { night } from '../../game/expedition/night.ts';
import { connectNight, createMemoryStore, type NightStore } from '../../game/expedition/ports.ts';
import { getActiveRun, getCardRecord } from '../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../game/expedition/records/identity.ts';
import { flushScoreRecovery, queueStoredScoreRecovery } from '../../game/expedition/records/ranking-sync.ts';
import { shiftCurrentExpeditionRoute, whyRouteIsFixed } from '../../game/expedition/road/shift.ts';
import { currentNode } from '../../game/expedition/run/nodes.ts';
import { resolveNode } from '../../game/expedition/scenes/resolve-node.ts';
import { startRunFlow } from '../../game/expedition/scenes/start.ts';
import { createVelinScoreOutbox } from '../../game/expedition/scores/outbox.ts';
import type { VelinScoreSubmission } from '../../game/expedition/scores/submission.ts';
import type { VelinDialog, VelinRun, VelinRunNode } from '../../game/expedition/types.ts';
import { carefulPlayerOf } from './answers.ts';
import { characterOf } from './characters.ts';
import { checkRun, checkSettlement } from './checks.ts';
import { closePage, playRound, runningBattle } from './duel.ts';
import { answerDialog, type Plan } from './plan.ts';

/**
 * Plays a planned night through the game's own flows. `sitDown` connects the night to a store, a
 * fixed clock, seeded chance and an outbox that records what is uploaded; then `playToTheEnd`
 * takes step after step until an upload is there. Each step reads the run from the store again, so
 * a closed page can be resumed like any other step. The dialogs, the reloads and the steps all
 * write to one list of moments, which becomes the story and also tells where a failure happened.
 * The config has to be loaded before a night is played.
 */
export interface PlayedNight {
  plan: Plan;
  moments: Moment[];
  /** As the board got it. */
  result: VelinScoreSubmission;
}

/**
 * A battle is kept by reference and entered once, so its moment shows whatever state that object
 * has when it is read, not the state at its start.
 */
export type Moment =
  | { kind: 'tap'; node: VelinRunNode }
  | { kind: 'dialog'; dialog: VelinDialog; answer: string | null }
  | { kind: 'battle'; battle: VelinBattle }
  | { kind: 'reload' };

export interface Circumstances {
  /** Of a card that has played before. */
  store?: NightStore;
  /** Asked at every dialog and before every round, in place of the plan's chance. */
  closesPage?(): boolean;
}

/** The duel's documents come first. */
export function loadShippedNight(): void {
  // The path is relative to the working directory, so the process has to start at the root of the
  // repository.
  night.config = readIncidentConfig(
    JSON.parse(readFileSync('site/public/data/velin-incident-v1.json', 'utf8')),
  );
}

/** Throws, naming the seed, where the night does or where a check fails. */
export async function playNight(plan: Plan, circumstances: Circumstances = {}): Promise<PlayedNight> {
  // Sitting down comes first, because the card record is read through the login and the store that
  // it connects.
  const sitting = sitDown(plan, circumstances);
  try {
    const before = cardRecord();
    await playToTheEnd(sitting);
    return { plan, moments: sitting.moments, result: checkSettlement(before, cardRecord(), sitting.uploads) };
  } catch (cause) {
    // A night that fails before its first tap has no node to name.
    const where = lastNodeOf(sitting)?.label ?? 'its start';
    throw new Error(`The night of seed ${plan.seed} (${plan.branch}, at ${where}) failed: ${cause}`, {
      cause,
    });
  }
}

export function lastNodeOf({ moments }: Pick<PlayedNight, 'moments'>): VelinRunNode | undefined {
  return moments.findLast((moment) => moment.kind === 'tap')?.node;
}

/**
 * What the loop and the connected ports share: the ports add to `moments` and `uploads` while a
 * step runs, and the loop reads them between steps.
 */
interface Sitting {
  plan: Plan;
  moments: Moment[];
  uploads: VelinScoreSubmission[];
  /** Answers whether the page was closed just now. */
  mayReload(): boolean;
}

/** Thrown through whatever waited for a dialog, so that nothing behind the dialog happens. */
class PageClosed extends Error {}

/** Taps and rounds. The longest road takes a fifth of it. */
const MOST_STEPS = 3000;
const DUSK = Date.UTC(2018, 9, 31, 11, 14);

async function playToTheEnd(sitting: Sitting): Promise<void> {
  for (let steps = 0; sitting.uploads.length === 0; steps += 1) {
    // Steps 0 to 2999 may run. The limit turns a night that goes round in circles into a failure
    // with a seed.
    if (steps === MOST_STEPS) throw new Error('It does not end.');
    const run = storedRun();
    // Without a tap, a missing run only means that the night has not begun, and `takeStep` starts
    // it. After a tap it means that the run is over although no upload has come.
    if (!run && lastNodeOf(sitting)) {
      // The page was closed over the night's account. Its next start sends the score.
      if (queueStoredScoreRecovery() === 0) throw new Error('The run is gone, and no score was sent.');
      await flushScoreRecovery({ force: true });
      continue;
    }
    // A closed page ends only this step. The next one reads the stored run, as a reopened page
    // would; other errors fail the night.
    await takeStep(sitting, run).catch((error) => {
      if (!(error instanceof PageClosed)) throw error;
    });
  }
}

/**
 * One step does the first thing that applies: start a run, play a round of the battle under way,
 * use the change of lanes, or tap the current node.
 */
async function takeStep({ plan, moments, mayReload }: Sitting, run: VelinRun | null): Promise<void> {
  const battle = runningBattle();
  const node = run && currentNode(run);
  if (!run || !node) return startRunFlow();
  if (battle) {
    // Compared by identity, so a battle of many rounds is entered once.
    if (!moments.some((moment) => moment.kind === 'battle' && moment.battle === battle))
      moments.push({ kind: 'battle', battle });
    // If the page closes here, no round is played, and the next step asks again which battle is
    // running.
    if (!mayReload()) await playRound(battle, carefulPlayerOf(plan.way));
  } else if (plan.shifts && !whyRouteIsFixed(run)) await shiftCurrentExpeditionRoute();
  else {
    // Entered before the node is resolved, so that its dialogs follow it and a failure inside it
    // names this node.
    moments.push({ kind: 'tap', node });
    await resolveNode(node.id);
  }
}

/** Connects the night to a world that follows from the seed. */
export function sitDown(plan: Plan, { store = createMemoryStore(), closesPage }: Circumstances): Sitting {
  // Reloads draw from a stream of their own, so a different reload chance does not by itself shift
  // the draws of the night's stream.
  const mishaps = seededRandom(`reloads ${plan.seed}`);
  const moments: Moment[] = [];
  const uploads: VelinScoreSubmission[] = [];
  let ids = 0;
  // The clock stands still for the whole night. Seeds differ by a second each: seed 7 stands 7000
  // ms after `DUSK`.
  const now = () => DUSK + plan.seed * 1000;
  const mayReload = (): boolean => {
    // With a chance of 0.02, a draw of 0.013 closes the page and a draw of 0.02 does not.
    // `closesPage`, where given, replaces the draw altogether.
    if (!(closesPage ? closesPage() : mishaps() < plan.reloadChance)) return false;
    moments.push({ kind: 'reload' });
    closePage();
    return true;
  };

  connectNight({
    store,
    now,
    random: seededRandom(`night ${plan.seed}`),
    // Counted rather than random, so seed 7 gets `7x0`, `7x1` and so on each time it is played.
    uniqueText: () => `${plan.seed}x${ids++}`,
    async ask(dialog) {
      const answer = answerDialog(plan, dialog, storedRun());
      // Thrown before the dialog is entered, so an interrupted dialog leaves a reload among the
      // moments but no answer.
      if (mayReload()) throw new PageClosed();
      moments.push({ kind: 'dialog', dialog, answer });
      return answer;
    },
    outbox: createVelinScoreOutbox({
      storage: store,
      now,
      async upload(submission) {
        // This entry is what ends the loop in `playToTheEnd`; the reply accepts each score at
        // once.
        uploads.push(submission);
        return { ok: true, retryable: true, conflict: false, status: 200, endpoint: '', error: '' };
      },
    }),
    loginCard: {
      holder: () => ({ nickname: '夜行者', isCompetitionCard: false }),
      characterCards: () => [characterOf(plan)],
    },
    page: {
      showStatus(message, isError) {
        // An error that the page would merely show fails the night here; other messages are
        // dropped.
        if (isError) throw new Error(message);
      },
    },
  });
  // The same closing as in mid-night, so the first step sets out as it would after a reload.
  closePage();
  return { plan, moments, uploads, mayReload };
}

/**
 * Checks the run each time it is read, which covers every step and every dialog. No run is a valid
 * answer and is passed on as null.
 */
function storedRun(): VelinRun | null {
  const run = getActiveRun(getLoginIdentity());
  if (run) checkRun(run);
  return run;
}

function cardRecord() {
  const record = getCardRecord(getLoginIdentity());
  if (!record) throw new Error('Nobody is logged in.');
  return record;
}
