// A life survives a reload: after every step it is written down whole, and it is taken up again only with the
// same wheels and the same flow under it.
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { copyPlain, isRecord, type JsonRecord, parseJson } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { type LifeWheelRunSlice, PLAY_MODES } from '../../state/life-wheel-run.ts';
import { state } from '../../state/state.ts';
import {
  createEmptyAiFreeBias,
  createInitialFlowFlags,
  type WheelStoryFlags,
} from '../../state/story-flags.ts';
import { applyZeroCeHeavenlyRestrictionCleanup } from '../abilities/ability-tasks.ts';
import { LIFE_WHEEL_RUN_DRAFT_SCHEMA } from '../constants.ts';
import { lifeWheelPorts } from '../ports.ts';
import type { WheelDrawResult, WheelRecord } from '../result-types.ts';
import { serializeFlags } from '../snapshots.ts';
import { type CurrentTask, PERIOD_KEYS, type WheelTask } from '../types.ts';
import { getStrengthDistributionMode, toStrengthDistributionMode } from './run-profile.ts';

const DRAFT_VERSION = 1;

/** Which wheels and which flow a life was drawn with. */
export function getLifeWheelDataVersionSnapshot() {
  return {
    wheelsVersion: state.wheels?.version ?? '',
    wheelsExportTime: state.wheels?.exportTime ?? '',
    flowVersion: state.flow?.version ?? '',
  };
}

export function buildLifeWheelRunDraftPayload() {
  return {
    schema: LIFE_WHEEL_RUN_DRAFT_SCHEMA,
    version: DRAFT_VERSION,
    buildVersion: APP_BUILD_VERSION,
    savedAt: new Date(lifeWheelPorts.now()).toISOString(),
    dataVersion: getLifeWheelDataVersionSnapshot(),
    run: {
      mainIndex: state.mainIndex,
      taskQueue: state.taskQueue,
      currentTask: state.currentTask,
      records: state.records,
      recordSeq: state.recordSeq,
      // Each entry holds all earlier records; saved, they would grow with the square of the life.
      backtrackSnapshots: [],
      answers: state.answers,
      flags: serializeFlags(state.flags),
      playMode: state.playMode,
      strengthDistributionMode: getStrengthDistributionMode(),
      aiFreeEnabled: state.aiFreeEnabled,
    },
  };
}

/** Writes the life down. Not during a draw: the next save after it holds the result. */
export function saveLifeWheelRunDraft(): boolean {
  const storage = lifeWheelPorts.draftStorage;
  if (!storage || !state.wheels || !state.flow || state.isSpinning) return false;
  const draft = buildLifeWheelRunDraftPayload();
  return storage.write(JSON.stringify(draft)) || storage.write(JSON.stringify(withoutAudits(draft)));
}

type Draft = ReturnType<typeof buildLifeWheelRunDraftPayload>;

/** Free actions stand again in the audit of every later draw: a life full of them outgrows a browser's storage. */
function withoutAudits(draft: Draft): Draft {
  const records = draft.run.records.map(({ optionsSnapshot: _audit, ...record }) => record);
  return { ...draft, run: { ...draft.run, records } };
}

export function readLifeWheelRunDraft(): JsonRecord | null {
  const document = parseJson(lifeWheelPorts.draftStorage?.read());
  return isRecord(document) ? document : null;
}

export function clearLifeWheelRunDraft(): void {
  lifeWheelPorts.draftStorage?.remove();
}

export function isLifeWheelRunDraftCompatible(
  document: unknown,
): document is { run: JsonRecord } & JsonRecord {
  if (!isRecord(document) || !isRecord(document.run)) return false;
  if (document.schema !== LIFE_WHEEL_RUN_DRAFT_SCHEMA || document.version !== DRAFT_VERSION) return false;
  const saved = isRecord(document.dataVersion) ? document.dataVersion : {};
  return Object.entries(getLifeWheelDataVersionSnapshot()).every(
    ([field, current]) => toSafeText(saved[field]) === toSafeText(current),
  );
}

/** Takes the saved life up again, at the task that was current; false when there is none to take up. */
export function restoreLifeWheelRunDraft(): boolean {
  // A competition draws every character from the start.
  if (lifeWheelPorts.competition.isRosterOpen()) {
    clearLifeWheelRunDraft();
    return false;
  }
  const draft = readLifeWheelRunDraft();
  if (!draft) return false;
  if (!isLifeWheelRunDraftCompatible(draft)) {
    clearLifeWheelRunDraft();
    return false;
  }

  const { page } = lifeWheelPorts;
  state.spinToken += 1;
  page.stopResultSpeech();
  Object.assign(state, readSavedRun(draft.run), {
    pendingResult: null,
    isSpinning: false,
    backtrackSnapshots: [],
  });
  page.clearSpinModeSnapshot();
  applyZeroCeHeavenlyRestrictionCleanup('restore-draft');

  state.restoredLifeWheelDraft = {
    savedAt: toSafeText(draft.savedAt),
    buildVersion: toSafeText(draft.buildVersion),
    recordCount: state.records.length,
  };
  page.hideExportBox();
  page.syncPlayMode();
  page.syncStrengthDistributionMode();
  return true;
}

type SavedRun = Omit<
  LifeWheelRunSlice,
  'pendingResult' | 'isSpinning' | 'spinToken' | 'backtrackSnapshots' | 'restoredLifeWheelDraft'
>;

/** What is missing or damaged gets its default; the rest of the life is kept. */
function readSavedRun(run: JsonRecord): SavedRun {
  const records = readList<WheelRecord>(run.records, isRecord);
  const highestId = Math.max(0, ...records.map((record) => toNumber(record.id)));
  return {
    mainIndex: Math.max(0, Math.trunc(toNumber(run.mainIndex))),
    taskQueue: readList<WheelTask>(run.taskQueue, (task) => isTask(task) && task.type !== 'end'),
    currentTask: isTask(run.currentTask) ? run.currentTask : null,
    records,
    recordSeq: toNumber(run.recordSeq) || highestId,
    answers: readAnswers(run.answers),
    flags: restoreFlags(run.flags),
    playMode: PLAY_MODES.find((mode) => mode === run.playMode) ?? 'random',
    strengthDistributionMode: toStrengthDistributionMode(
      run.strengthDistributionMode ?? state.strengthDistributionMode,
    ),
    aiFreeEnabled: Boolean(run.aiFreeEnabled),
  };
}

function readList<Entry>(value: unknown, isEntry: (entry: unknown) => boolean): Entry[] {
  return Array.isArray(value) ? value.filter(isEntry) : [];
}

const TASK_TYPES: readonly unknown[] = ['wheel', 'multiDraw', 'choice', 'computed', 'expand', 'end'];

function isTask(value: unknown): value is CurrentTask {
  return isRecord(value) && TASK_TYPES.includes(value.type);
}

function readAnswers(value: unknown): Record<string, WheelDrawResult> {
  const isAnswer = (entry: [string, unknown]): entry is [string, WheelDrawResult & JsonRecord] =>
    isRecord(entry[1]) && typeof entry[1].text === 'string';
  return isRecord(value) ? Object.fromEntries(Object.entries(value).filter(isAnswer)) : {};
}

/** Living flags from their saved form. Flags that a later build begins with get their defaults. */
export function restoreFlags(serialized: unknown): WheelStoryFlags {
  const saved = isRecord(serialized) ? copyPlain(serialized) : {};
  const skipped: readonly unknown[] = Array.isArray(saved.skipPeriods) ? saved.skipPeriods : [];
  return {
    ...createInitialFlowFlags(),
    ...saved,
    ...(isRecord(saved.aiFreeWeightBias) ? {} : { aiFreeWeightBias: createEmptyAiFreeBias() }),
    skipPeriods: new Set(PERIOD_KEYS.filter((period) => skipped.includes(period))),
  };
}
