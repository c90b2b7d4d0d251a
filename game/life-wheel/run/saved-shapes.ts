// What the parts of a saved life look like, field by field.
import { isRecord } from '../../base/json.ts';
import {
  anything,
  dictionary,
  type FieldShapes,
  list,
  nullable,
  number,
  oneOf,
  optional,
  record,
  type Shape,
  text,
  truth,
} from '../../base/shape.ts';
import { VISIBLE_GRADE_KEYS } from '../../base/visible-grades.ts';
import {
  AI_FREE_BIAS_KEYS,
  answerFlags,
  type ConsequenceFlags,
  FACTIONS,
  type FreeActionFlags,
  type WheelStoryFlags,
} from '../../state/story-flags.ts';
import type {
  AiFreeAssistTrace,
  AiFreeBias,
  AiFreeBridgeMark,
  AiFreeInfluence,
  AiFreeInteraction,
  AiFreeRemoteAnalysis,
  AiFreeUnderstanding,
} from '../free-action/free-action-types.ts';
import type {
  DeterministicGrade,
  SnapshotOption,
  WeightedWheelOption,
  WheelDrawResult,
  WheelOptionsSnapshot,
  WheelRecord,
} from '../result-types.ts';
import {
  OPTION_RESULT_TAGS,
  type OptionEffect,
  type OptionEffectTrace,
} from '../story/option-effect-types.ts';
import { type EndTask, PERIOD_KEYS, type TaskOption, type WheelTask } from '../types.ts';

/**
 * Shapes are built while the module loads, so each constant must stand above the ones that use it.
 * Moving trace below interaction would throw on import.
 */
const texts = list(text);
const maybeText = optional(text);
const maybeNumber = optional(number);
const maybeTruth = optional(truth);

// Free actions

const biasKey = oneOf(...AI_FREE_BIAS_KEYS);
/**
 * Bare fields rather than a finished shape, so that a list with more to say can spread them and
 * add reason or display.
 */
const tagFields = { key: biasKey, label: text, amount: number };
const tags = list(record(tagFields));
/**
 * The keys are left open here and an empty bias passes. An influence may push only a few weights.
 */
const someBias: Shape<Partial<AiFreeBias>> = dictionary(number);
/**
 * The running total in the flags must hold every key. someBias has to come first, because the in
 * operator throws on anything that is not an object.
 */
const wholeBias = (value: unknown): value is AiFreeBias =>
  someBias(value) && AI_FREE_BIAS_KEYS.every((key) => key in value);

/**
 * Every field is optional, so an empty record is sound. A field that is present but of the wrong
 * kind still fails the whole analysis.
 */
const remoteAnalysis = record<AiFreeRemoteAnalysis>({
  source: optional(oneOf('remote', 'local_fallback')),
  provider: maybeText,
  model: maybeText,
  confidence: maybeText,
  systemUnderstanding: optional(list(record<AiFreeUnderstanding>({ ...tagFields, reason: maybeText }))),
  futureInfluence: optional(texts),
  expansionHooks: optional(texts),
  riskControl: maybeText,
  boundary: maybeText,
  rawSummary: maybeText,
  failures: optional(texts),
  statuses: optional(list(number)),
});

/**
 * The influence as it stands in an answer. Records keep only its summary, tags and weightBias, and
 * audits only summary and tags, so those two check a smaller form of their own.
 */
const influence = record<AiFreeInfluence>({
  text,
  tags,
  weightBias: someBias,
  summary: text,
  remoteAnalysis: optional(remoteAnalysis),
  anchorText: text,
  taskNodeId: text,
  taskTitle: text,
});

/**
 * remoteAnalysis must be present here, if only as an empty record, while an influence may lack it.
 * Reasons are also required in this list, though the remote analysis may leave them out.
 */
const trace = record<AiFreeAssistTrace>({
  mode: oneOf('AI自由辅助'),
  legalMainResult: text,
  actionStrategy: text,
  summary: text,
  systemUnderstanding: list(record({ ...tagFields, reason: text, display: text })),
  futureInfluence: texts,
  expansionHooks: texts,
  remoteAnalysis,
  boundary: text,
  analysisText: text,
  narrativeUse: text,
});

const interaction = record<AiFreeInteraction>({
  text,
  anchorText: text,
  summary: text,
  analysis: trace,
  sourceSelectionMode: text,
});

/**
 * Options, results and records carry this mark. A task's own aiFreeBridge is something else: just
 * true, or absent.
 */
const bridgeMark = record<AiFreeBridgeMark>({ phase: oneOf('strategy', 'consequence'), tags: list(biasKey) });

// Tasks and their results

const selectionMode = oneOf('random', 'computed', 'halfCustom', 'aiFree');
/**
 * The type 'end' is missing on purpose: an ended life is matched by endTask, so an end can be the
 * current task but never wait in the queue.
 */
const taskType = oneOf('wheel', 'multiDraw', 'choice', 'computed', 'expand');
const gradeKey = oneOf(...VISIBLE_GRADE_KEYS);

/** Answers are looked up by it, and every record has a "constructor". */
const nodeId = (value: unknown): value is string => text(value) && !(value in Object.prototype);

const taskOption = record<TaskOption>({
  text,
  weight: maybeNumber,
  next: maybeText,
  aiFreeBridge: optional(bridgeMark),
});

/**
 * What a single weighted option and a whole result have in common. Both spread it, so a field
 * added here is checked in either.
 */
const drawnFields = {
  text,
  rawText: maybeText,
  adjusted: maybeTruth,
  adjustedReason: maybeText,
  selectionMode: optional(selectionMode),
  aiFreeBridge: optional(bridgeMark),
};
/**
 * Index and both weights are required here, whereas drawResult lets them be absent. A multiple
 * draw keeps a list of these under results.
 */
const weightedOption = record<WeightedWheelOption>({
  ...drawnFields,
  index: number,
  baseWeight: number,
  weight: number,
});

/**
 * Only the upper bound of the range may be null; a null min makes the grade unsound, and with it
 * the task that carries it.
 */
const grade = record<DeterministicGrade>({
  key: gradeKey,
  label: text,
  baseKey: gradeKey,
  baseLabel: text,
  score: number,
  range: record({ grade: gradeKey, min: number, max: nullable(number) }),
  rangeText: text,
  floorKey: gradeKey,
  floorLabel: text,
  floorApplied: truth,
});

/**
 * Checks form only; whether the task still has something to draw is asked afterwards in
 * readSavedRun. nodeId and countFrom use the stricter shape: a task called "constructor" is
 * refused, since that name is found on Object.prototype. One unsound task in the queue refuses the
 * whole life.
 */
export const task = record<WheelTask>({
  type: taskType,
  nodeId,
  wheelId: maybeNumber,
  options: optional(list(taskOption)),
  title: maybeText,
  stage: maybeText,
  why: maybeText,
  condition: maybeText,
  dynamicSource: maybeText,
  countFrom: optional(nodeId),
  noRepeatScope: optional(oneOf('singlePool')),
  expand: optional(oneOf('customTechnique', 'timeline')),
  timelinePeriod: optional(oneOf(...PERIOD_KEYS)),
  computedOption: optional(weightedOption),
  computedGrade: optional(grade),
  aiFreeBridge: optional(oneOf(true)),
  parentRecordId: maybeNumber,
});

/**
 * An end has no nodeId, and all three texts are required. canGoOnFrom tries this shape before
 * task.
 */
export const endTask = record<EndTask>({ type: oneOf('end'), title: text, stage: text, why: text });

/**
 * The shape of each value in the saved answers. Since answers are part of isSound, one damaged
 * answer turns the whole life away, unlike a damaged audit.
 */
export const drawResult = record<WheelDrawResult>({
  ...drawnFields,
  index: maybeNumber,
  weight: maybeNumber,
  baseWeight: maybeNumber,
  option: optional(taskOption),
  results: optional(list(weightedOption)),
  count: maybeNumber,
  requestedCount: maybeNumber,
  customSelected: maybeTruth,
  aiFreeInteraction: optional(interaction),
  aiFreeInfluence: optional(influence),
  aiFreeAssistTrace: optional(trace),
  result: maybeText,
  normalizedBy: maybeText,
  specialConstitutionAdjusted: maybeTruth,
  specialConstitutionReason: maybeText,
});

// Records

/** In a saved life an effect has done its work and is only shown. */
const appliedEffect = (value: unknown): value is OptionEffect => isRecord(value) && text(value.type);

/**
 * wheelId is a text here, but a number in tasks and audits.
 */
const effectTrace = record<OptionEffectTrace>({
  wheelId: text,
  wheelTitle: text,
  optionText: text,
  resultTags: list(oneOf(...OPTION_RESULT_TAGS)),
  effects: list(appliedEffect),
  evidenceStatus: text,
  activationStatus: text,
});

/**
 * The audit is left out so that damage to it cannot refuse the record; withoutDamagedAudit judges
 * it later. Traces may be absent, as in skipped records, or null, as createRecord writes them when
 * there are none. skipped is true or missing, so a stored false fails. id is required because
 * readSavedRun rebuilds a recordSeq of 0 from the highest id: with ids 3 and 7 the next record
 * gets 8.
 */
export const recordWithoutAudit = record<Omit<WheelRecord, 'optionsSnapshot'>>({
  id: number,
  nodeId: maybeText,
  title: text,
  stage: maybeText,
  result: text,
  why: maybeText,
  type: optional(taskType),
  skipped: optional(oneOf(true)),
  zeroCeDisabled: optional(oneOf(true)),
  runType: maybeText,
  runLabel: maybeText,
  strengthDistributionMode: maybeText,
  strengthDistributionLabel: maybeText,
  aiFreeEnabled: maybeTruth,
  selectionMode: optional(selectionMode),
  aiFreeInteraction: optional(nullable(interaction)),
  aiFreeInfluence: optional(nullable(record({ summary: text, tags, weightBias: someBias }))),
  aiFreeAssistTrace: optional(nullable(trace)),
  aiFreeBridge: optional(nullable(bridgeMark)),
  optionEffects: optional(nullable(effectTrace)),
  specialConstitutionAdjusted: maybeTruth,
  specialConstitutionReason: maybeText,
});

/**
 * texts suffices for the tags here, while effectTrace demands known ones: an audit is only looked
 * back on.
 */
const auditedOption = record<SnapshotOption>({
  index: number,
  text,
  rawText: maybeText,
  next: maybeText,
  baseWeight: number,
  adjustedWeight: number,
  adjusted: maybeTruth,
  selectable: truth,
  probability: maybeNumber,
  selected: truth,
  resultTags: texts,
  optionEffects: texts,
});

/**
 * Nearly every field must be present, with null or a text standing for nothing. This strictness is
 * cheap, because a failing audit is deleted from its record and the life still loads.
 */
export const audit = record<WheelOptionsSnapshot>({
  taskType: text,
  nodeId: text,
  title: text,
  stage: text,
  condition: text,
  why: text,
  countFrom: text,
  noRepeatScope: text,
  timelinePeriod: text,
  wheelId: nullable(number),
  selectedText: text,
  selectionMode,
  aiFreeInteraction: nullable(interaction),
  aiFreeInfluence: nullable(record({ summary: text, tags })),
  aiFreeAssistTrace: nullable(trace),
  aiFreeBridge: nullable(bridgeMark),
  selectedIndexes: list(number),
  requestedCount: nullable(number),
  stateBefore: record({ flags: dictionary(anything), strength: anything }),
  options: list(auditedOption),
  totalAdjustedWeight: maybeNumber,
  wheelTitle: maybeText,
});

// Flags

const origin = { wheelId: text, optionText: text };
/**
 * All optional, so a life in which none of this happened passes. The log keeps effects as plain
 * texts; only lastOptionEffect holds a full trace.
 */
const consequenceFlags: FieldShapes<ConsequenceFlags> = {
  optionEffectLog: optional(list(record({ ...origin, resultTags: texts, effects: texts }))),
  lastOptionEffect: optional(effectTrace),
  severeInjury: maybeTruth,
  lastSevereInjuryResult: maybeText,
  neutralRecordCount: maybeNumber,
  hiddenStrengthEligibleEvent: maybeTruth,
  hiddenStrengthEvents: optional(list(record({ ...origin, value: text }))),
  playerContributionEvents: optional(list(record({ ...origin, value: text, mode: text }))),
  factionOutcome: maybeText,
  factionOutcomePerspective: maybeText,
  deathMethod: maybeText,
};

/**
 * Ties an entry to the record it came from; the three lists below spread it.
 */
const step = { recordId: number, nodeId: text, title: text };
/**
 * The three lists and the bias must be there. restoreFlags replaces a bias that is not a record
 * with an empty one, but a record lacking a key comes through unchanged and is refused here by
 * wholeBias.
 */
const freeActionFlags: FieldShapes<FreeActionFlags> = {
  aiFreeInfluences: list(record({ ...step, anchorText: text, text, summary: text, tags, analysis: trace })),
  aiFreeAssistTimeline: list(record({ ...step, stage: text, result: text, trace })),
  aiFreeBridgeEvents: list(
    record({
      ...step,
      parentRecordId: nullable(number),
      phase: oneOf('strategy', 'consequence', ''),
      result: text,
      tags: texts,
      boundary: text,
    }),
  ),
  aiFreeWeightBias: wholeBias,
  aiFreeModeUsed: maybeTruth,
  aiFreeInteractionCount: maybeNumber,
  aiFreeLastInfluence: maybeText,
  aiFreeFactionHint: optional(oneOf(...FACTIONS)),
  aiFreeBridgeQueuedCount: maybeNumber,
  selfCombatStatusTexts: optional(texts),
};

/**
 * Both groups are spread flat because the flags lie side by side in one object.
 */
const otherFlags = record({
  dead: truth,
  zeroCursedEnergyVeskBan: truth,
  ...consequenceFlags,
  ...freeActionFlags,
});

/**
 * Expects flags that have been through restoreFlags, which fills in defaults and turns skipPeriods
 * back into a Set. The declared type proves nothing about saved data, hence the check at run time.
 */
export function areFlagsSound(flags: WheelStoryFlags): boolean {
  // Each shape knows only its own part of the flags, so both must agree.
  return answerFlags(flags) && otherFlags(flags);
}
