// A life survives a reload: after every step it is written down whole, and it is taken up again only with the
// same wheels and the same flow under it.
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { isRecord, type JsonRecord, parseJson } from '../../base/json.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { toSafeText } from '../../base/text.ts';
import type { LifeWheelRunSlice } from '../../state/life-wheel-run.ts';
import { state } from '../../state/state.ts';
import { applyZeroCeHeavenlyRestrictionCleanup } from '../abilities/ability-tasks.ts';
import { LIFE_WHEEL_RUN_DRAFT_SCHEMA } from '../constants.ts';
import { type LifeProgress, lifeWheelPorts } from '../ports.ts';
import type { WheelOptionsSnapshot, WheelRecord } from '../result-types.ts';
import { serializeFlags } from '../snapshots.ts';
import { getStrengthDistributionMode } from './run-profile.ts';
import { readSavedRun } from './saved-run.ts';

const DRAFT_VERSION = 1;

/** Which wheels and which flow a life was drawn with. */
function getLifeWheelDataVersionSnapshot() {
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

let isSaveDue = false;

/** A slow phone takes as long to write a life down as to show its next question, so the question comes first. */
export function saveLifeOnceShown(): void {
  isSaveDue = true;
  lifeWheelPorts.page.onceShown(saveDueLife);
}

/** Neither the next draw nor the end of the page overtakes a save. */
export function saveDueLife(): void {
  if (isSaveDue) saveLifeWheelRunDraft();
}

/** Writes the life down. Not during a draw: the next save after it holds the result. */
export function saveLifeWheelRunDraft(): boolean {
  isSaveDue = false;
  const storage = lifeWheelPorts.draftStorage;
  if (!storage || !state.wheels || !state.flow || state.isSpinning || isForCard(state)) return false;
  const elsewhere = findLifeOfAnotherTab();
  if (elsewhere) {
    void letPlayerChoose(elsewhere);
    return false;
  }
  const draft = buildLifeWheelRunDraftPayload();
  const isKept = storage.write(writeDraft(draft)) || storage.write(JSON.stringify(withoutAudits(draft)));
  noteStoredLife();
  if (!isKept) lifeWheelPorts.tellOfDraft('life-unsaved');
  return isKept;
}

/** A competition's life ends with the page: taken up again, its draw could be played more than once. */
const isForCard = ({ flags }: Pick<LifeWheelRunSlice, 'flags'>): boolean =>
  Boolean(flags.competitionDraftRunKey);

/** How the stored text began when this page last wrote or read it: the time of its saving stands there. */
let knownBeginning = '';
const readBeginning = (): string => lifeWheelPorts.draftStorage?.read()?.slice(0, 200) ?? '';

function noteStoredLife(): void {
  knownBeginning = readBeginning();
}

/** A life that nobody could take up again, or that has no answer yet, is none. */
function findLifeOfAnotherTab(): LifeProgress | null {
  if (readBeginning() === knownBeginning) return null;
  const draft = readLifeWheelRunDraft();
  const run = isLifeWheelRunDraftCompatible(draft) ? readSavedRun(draft.run) : null;
  const progress = run && !isForCard(run) && describeProgress(run.records);
  return progress && progress.answers > 0 ? progress : null;
}

function describeProgress(records: readonly WheelRecord[]): LifeProgress {
  const answered = records.filter(({ skipped }) => !skipped);
  const last = answered.at(-1);
  return { answers: answered.length, last: last ? `${last.title}：${last.result}` : '' };
}

let isChoosing = false;

/** Until the player has chosen, neither life is written over. */
async function letPlayerChoose(there: LifeProgress): Promise<void> {
  if (isChoosing) return;
  isChoosing = true;
  const answer = await lifeWheelPorts.askWhichLifeStays(describeProgress(state.records), there);
  isChoosing = false;
  if (answer === 'here') {
    noteStoredLife();
    saveLifeWheelRunDraft();
  }
  if (answer === 'there' && restoreLifeWheelRunDraft()) lifeWheelPorts.page.renderAll();
}

type Draft = ReturnType<typeof buildLifeWheelRunDraftPayload>;

/** The audits are nine tenths of a draft and never change, so each is turned into text only once. */
function writeDraft({ run: { records, ...run }, ...draft }: Draft): string {
  const written = records.map(({ optionsSnapshot: audit, ...record }) =>
    audit ? withField(record, 'optionsSnapshot', writeAudit(audit)) : JSON.stringify(record),
  );
  return withField(draft, 'run', withField(run, 'records', `[${written.join(',')}]`));
}

const writeAudit = oncePerRecord((audit: WheelOptionsSnapshot) => JSON.stringify(audit));

/** The JSON of a record that has fields, with one more whose value is JSON already. */
function withField(fields: object, name: string, json: string): string {
  return `${JSON.stringify(fields).slice(0, -1)},"${name}":${json}}`;
}

/** Free actions stand again in the audit of every later draw: a life full of them outgrows a browser's storage. */
function withoutAudits(draft: Draft): Draft {
  const records = draft.run.records.map(({ optionsSnapshot: _audit, ...record }) => record);
  return { ...draft, run: { ...draft.run, records } };
}

function readLifeWheelRunDraft(): JsonRecord | null {
  const document = parseJson(lifeWheelPorts.draftStorage?.read());
  return isRecord(document) ? document : null;
}

/** The life of another tab stays. */
export function clearLifeWheelRunDraft(): void {
  if (findLifeOfAnotherTab()) return;
  lifeWheelPorts.draftStorage?.remove();
  noteStoredLife();
}

function isLifeWheelRunDraftCompatible(document: unknown): document is { run: JsonRecord } & JsonRecord {
  if (!isRecord(document) || !isRecord(document.run)) return false;
  if (document.schema !== LIFE_WHEEL_RUN_DRAFT_SCHEMA || document.version !== DRAFT_VERSION) return false;
  const saved = isRecord(document.dataVersion) ? document.dataVersion : {};
  return Object.entries(getLifeWheelDataVersionSnapshot()).every(
    ([field, current]) => toSafeText(saved[field]) === toSafeText(current),
  );
}

/** Takes the saved life up again, at the task that was current; false when there is none to take up. */
export function restoreLifeWheelRunDraft(): boolean {
  // A competition draws every character from the start, and the regular life waits for its card.
  if (lifeWheelPorts.competition.isRosterOpen()) return false;
  noteStoredLife();
  const draft = readLifeWheelRunDraft();
  if (!draft) {
    if (lifeWheelPorts.draftStorage?.read()) lifeWheelPorts.tellOfDraft('life-damaged');
    return false;
  }
  const run = isLifeWheelRunDraftCompatible(draft) ? readSavedRun(draft.run) : null;
  // An earlier build kept the lives of competitions here too.
  if (!run || isForCard(run)) {
    if (!run && !isOfAnotherVersion(draft)) lifeWheelPorts.tellOfDraft('life-damaged');
    clearLifeWheelRunDraft();
    return false;
  }

  const { page } = lifeWheelPorts;
  state.spinToken += 1;
  page.stopResultSpeech();
  Object.assign(state, run, {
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

/** Such a draft is whole, and gives way to a new life without a word. */
function isOfAnotherVersion(draft: JsonRecord): boolean {
  const isWhole =
    draft.schema === LIFE_WHEEL_RUN_DRAFT_SCHEMA && [draft.run, draft.dataVersion].every(isRecord);
  return isWhole && !isLifeWheelRunDraftCompatible(draft);
}
