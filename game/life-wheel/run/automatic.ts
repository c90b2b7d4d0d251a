// A life that moves without its player: to its end for debugging, to its grade for a competition card, and back
// to an earlier record.
import { copyPlain } from '../../base/json.ts';
import type { BacktrackSnapshot } from '../../state/life-wheel-run.ts';
import { state } from '../../state/state.ts';
import { applySpecialConstitutionWheelContract } from '../abilities/constitutions.ts';
import { lifeWheelPorts } from '../ports.ts';
import { whileRunStandsStill } from '../run-memo.ts';
import { acceptAndAdvance, getAutoResultForTask } from './acceptance.ts';
import { saveLifeWheelRunDraft } from './drafts.ts';
import { takeRecordId } from './records.ts';
import { abandonDraw, getNodeId } from './run.ts';
import { restoreFlags } from './saved-run.ts';

const RUN_ALL_LIMIT = 1000;
const RUN_TO_GRADE_LIMIT = 220;

/** Draws the current task and accepts the result at once; false when nothing can come up. */
export function liveOneStep(): boolean {
  if (!state.currentTask) return false;
  state.pendingResult = getAutoResultForTask(state.currentTask);
  if (!state.pendingResult) return false;
  acceptAndAdvance({ render: false });
  return true;
}

function liveWhile(goesOn: () => boolean, limit: number): number {
  let steps = 0;
  // Between an accepted result and the next draw nothing changes.
  whileRunStandsStill(() => {
    while (steps < limit && state.currentTask?.type !== 'end' && goesOn() && liveOneStep()) steps += 1;
  });
  return steps;
}

export function runAllDebug(): void {
  if (!state.debugMode || !state.currentTask) return;
  lifeWheelPorts.countUsage('debugRunAll');
  abandonDraw();
  if (liveWhile(() => true, RUN_ALL_LIMIT) === RUN_ALL_LIMIT)
    state.records.push({
      id: takeRecordId(),
      title: '自动跑完整流程',
      stage: '调试',
      result: '已中止',
      why: '超过 1000 步，疑似流程循环。',
      skipped: true,
    });
  saveLifeWheelRunDraft();
  lifeWheelPorts.page.renderAll();
}

export type RunToGradeAnswer =
  | { ok: true; atGrade: true; steps: number }
  | { ok: false; reason: 'draw-limit-reached' | 'no-task' }
  | { ok: false; reason: 'max-steps' | 'no-grade'; steps: number };

const isAtGrade = (): boolean => getNodeId(state.currentTask) === 'grade';

/** Lives up to the grade and leaves it pending, for the player or the competition store to confirm. */
export function runCompetitionFlowToGrade(): RunToGradeAnswer {
  const { competition, page } = lifeWheelPorts;
  if (!competition.ensureDrawQuota()) return { ok: false, reason: 'draw-limit-reached' };
  if (!competition.isDraftFresh()) competition.restartDraftForCurrentSlot({ force: true });
  if (!state.currentTask) return { ok: false, reason: 'no-task' };
  // The grade lies behind: what is left of the life is the player's to draw.
  if (state.answers.grade) return { ok: false, reason: 'no-grade', steps: 0 };
  lifeWheelPorts.countUsage('competitionRunToGrade');
  abandonDraw();
  const steps = liveWhile(() => !isAtGrade(), RUN_TO_GRADE_LIMIT);
  const atGrade = isAtGrade();
  if (atGrade) state.pendingResult = getAutoResultForTask(state.currentTask);
  saveLifeWheelRunDraft();
  page.renderAll();
  if (atGrade) return { ok: true, atGrade, steps };
  return { ok: false, reason: steps === RUN_TO_GRADE_LIMIT ? 'max-steps' : 'no-grade', steps };
}

export type GradeAcceptance = { ok: true; accepted: boolean } | { ok: false; reason: 'no-grade-result' };

export function acceptCompetitionGradeIfPending(): GradeAcceptance {
  if (!state.currentTask || !isAtGrade()) return { ok: true, accepted: false };
  state.pendingResult ??= getAutoResultForTask(state.currentTask);
  if (!state.pendingResult) return { ok: false, reason: 'no-grade-result' };
  acceptAndAdvance({ render: false });
  return { ok: true, accepted: true };
}

/** Returns to the moment before the record was written; its task is drawn again. */
export function backtrackToRecord(recordId: number): void {
  const entry = state.backtrackSnapshots.find((candidate) => candidate.recordId === recordId);
  if (!state.debugMode || !entry) return;
  abandonDraw();
  restoreBacktrackSnapshot(entry.snapshot);
  lifeWheelPorts.page.renderAll();
  saveLifeWheelRunDraft();
}

export function restoreBacktrackSnapshot(snapshot: BacktrackSnapshot): void {
  const { flags, ...run } = copyPlain(snapshot);
  Object.assign(state, run, { flags: restoreFlags(flags) });
  state.backtrackSnapshots = state.backtrackSnapshots.filter((entry) => entry.recordId <= state.recordSeq);
}

/** What the constitution of this life has changed so far. */
function getSpecialConstitutionContractState() {
  const { flags } = state;
  return copyPlain({
    baseRanks: flags.specialConstitutionBaseRanks ?? {},
    adjustments: flags.specialConstitutionStatAdjustments ?? {},
    statsApplied: flags.specialConstitutionStatsApplied === true,
    guaranteedDomain: flags.starPlasmaVesselGuaranteedDomain === true,
  });
}

/** By this the competition drives a life. */
export const VeskCompetitionFlow = {
  runToGrade: runCompetitionFlowToGrade,
  acceptGradeIfPending: acceptCompetitionGradeIfPending,
  restartDraftForCurrentSlot: (options?: { force?: boolean }) =>
    lifeWheelPorts.competition.restartDraftForCurrentSlot(options),
  validateDraftForStore: () => lifeWheelPorts.competition.validateDraftForStore(),
  applySpecialConstitutionContract: applySpecialConstitutionWheelContract,
  getSpecialConstitutionContractState,
  getCurrentTask: () => copyPlain(state.currentTask),
  hasGradePending: () => isAtGrade() && state.pendingResult !== null,
};
