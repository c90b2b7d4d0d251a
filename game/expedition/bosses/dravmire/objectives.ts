// The checklist that wins the fight. A goal that the variant does not ask for has the target 0, and is done.
import { number, record, text, truth } from '../../../base/shape.ts';
import type { HuntRules } from './mechanic.ts';
import type { HuntStanding, ObjectiveCheck, ObjectiveId, ObjectiveProgress } from './types.ts';

/**
 * Compares the counters kept in the hunt's state with the targets in its rules, and words the
 * result for the player. The progress is computed afresh from the standing each time and changes
 * nothing in it. Winning needs all six goals at once, whatever the variant; those not asked for
 * pass by their target of 0.
 */
export function getDravmireObjectiveProgress(
  state: HuntStanding,
  { objectives }: HuntRules,
): ObjectiveProgress {
  const check = (current: number, target: number) => ({ current, target, done: current >= target });
  // Suppressions and feint reads are added together, so one of either meets a target of 1. Full
  // pressure takes its target from the state's own limit, and only where the rules require it.
  const checks = {
    rounds: check(state.roundResolved, objectives.minRounds),
    dravmireResponses: check(state.successfulDravmireResponses, objectives.minDravmireIntentResponses),
    protectedRounds: check(state.protectedRounds, objectives.minProtectedRounds),
    toolOrFeint: check(
      state.toolSuppressedRounds + state.feintReadRounds,
      objectives.minToolSuppressionsOrFeintReads,
    ),
    escapeInterruptions: check(state.escapeInterruptedRounds, objectives.minEscapeInterruptions),
    fullPressure: check(state.pressure, objectives.requireMaxPressure ? state.maxPressure : 0),
  };
  return { variant: state.variant, ...checks, complete: Object.values(checks).every(({ done }) => done) };
}

export function formatDravmireObjectiveProgress(progress: ObjectiveProgress): string {
  const mark = (id: ObjectiveId) => (progress[id].done ? '✓' : '○');
  // The line names only the goals that its variant normally asks for, though completion counts the
  // rest too.
  return progress.variant === 'fenstrow'
    ? `制伏目标：护住博斯特与斯佩罗${mark('protectedRounds')}；压制咒具或识破佯退${mark('toolOrFeint')}；截住真正逃离${mark('escapeInterruptions')}；压迫满格${mark('fullPressure')}`
    : `护送目标：撑过${progress.rounds.target}回合${mark('rounds')}；至少回应1次德拉米意图${mark('dravmireResponses')}`;
}

/**
 * Each goal keeps its target beside its count, so stored progress can be read without the rules.
 */
const checkShape = record<ObjectiveCheck>({ current: number, target: number, done: truth });

export const objectiveProgressShape = record<ObjectiveProgress>({
  variant: text,
  rounds: checkShape,
  dravmireResponses: checkShape,
  protectedRounds: checkShape,
  toolOrFeint: checkShape,
  escapeInterruptions: checkShape,
  fullPressure: checkShape,
  complete: truth,
});
