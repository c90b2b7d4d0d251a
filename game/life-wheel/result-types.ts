// What a draw yields and what a life keeps of it: weighted options, results, records and their audit.
import type { GradeRange, VisibleGradeKey } from '../base/visible-grades.ts';
import type {
  AiFreeAssistTrace,
  AiFreeBridgeMark,
  AiFreeInfluence,
  AiFreeInteraction,
} from './free-action/free-action-types.ts';
import type { OptionEffectTrace } from './story/option-effect-types.ts';
import type { TaskOption, WheelOption, WheelTask } from './types.ts';

/** An option as it is drawn and shown on the wheel. */
export interface WeightedWheelOption extends WheelOption {
  /** The text to show; `rawText` is the one in the wheel data. */
  text: string;
  rawText?: string;
  /** Its place among the wheel's options. */
  index: number;
  baseWeight: number;
  /** After every adjustment; 0 is never drawn. */
  weight: number;
  adjusted?: boolean;
  adjustedReason?: string;
  selectionMode?: SelectionMode;
  aiFreeBridge?: AiFreeBridgeMark;
}

export type SelectionMode = 'random' | 'computed' | 'halfCustom' | 'aiFree';

/** The outcome of one task: pending while it is shown, then the answer under the task's node id. */
export interface WheelDrawResult {
  text: string;
  rawText?: string;
  index?: number;
  weight?: number;
  baseWeight?: number;
  adjusted?: boolean;
  adjustedReason?: string;
  selectionMode?: SelectionMode;
  /** Of a choice. */
  option?: TaskOption;
  /** Of a multiple draw, in draw order. */
  results?: readonly WeightedWheelOption[];
  count?: number;
  requestedCount?: number;
  customSelected?: boolean;
  aiFreeInteraction?: AiFreeInteraction;
  aiFreeInfluence?: AiFreeInfluence;
  aiFreeAssistTrace?: AiFreeAssistTrace;
  aiFreeBridge?: AiFreeBridgeMark;
  /** Answers that a rule rewrote afterwards say so. */
  result?: string;
  normalizedBy?: string;
  specialConstitutionAdjusted?: boolean;
  specialConstitutionReason?: string;
}

/** One line of the life: an accepted result, or a task that was passed over. */
export interface WheelRecord {
  id: number;
  nodeId?: string;
  title: string;
  stage?: string;
  result: string;
  why?: string;
  type?: WheelTask['type'];
  skipped?: true;
  zeroCeDisabled?: true;
  runType?: string;
  runLabel?: string;
  strengthDistributionMode?: string;
  strengthDistributionLabel?: string;
  aiFreeEnabled?: boolean;
  selectionMode?: SelectionMode;
  aiFreeInteraction?: AiFreeInteraction | null;
  aiFreeInfluence?: Pick<AiFreeInfluence, 'summary' | 'tags' | 'weightBias'> | null;
  aiFreeAssistTrace?: AiFreeAssistTrace | null;
  aiFreeBridge?: AiFreeBridgeMark | null;
  optionEffects?: OptionEffectTrace | null;
  optionsSnapshot?: WheelOptionsSnapshot;
  specialConstitutionAdjusted?: boolean;
  specialConstitutionReason?: string;
}

/** The audit of one draw: what could have come up, with which chance, and how the run stood before it. */
export interface WheelOptionsSnapshot {
  taskType: string;
  nodeId: string;
  title: string;
  stage: string;
  condition: string;
  why: string;
  countFrom: string;
  noRepeatScope: string;
  timelinePeriod: string;
  wheelId: number | null;
  selectedText: string;
  selectionMode: SelectionMode;
  aiFreeInteraction: AiFreeInteraction | null;
  aiFreeInfluence: Pick<AiFreeInfluence, 'summary' | 'tags'> | null;
  aiFreeAssistTrace: AiFreeAssistTrace | null;
  aiFreeBridge: AiFreeBridgeMark | null;
  selectedIndexes: readonly (number | undefined)[];
  requestedCount: number | null;
  stateBefore: { flags: Readonly<Record<string, unknown>>; strength: unknown };
  options: readonly SnapshotOption[];
  totalAdjustedWeight?: number;
  wheelTitle?: string;
}

export interface SnapshotOption {
  index: number;
  text: string;
  rawText?: string;
  next?: string;
  baseWeight: number;
  adjustedWeight: number;
  adjusted?: boolean;
  selectable: boolean;
  probability?: number;
  selected: boolean;
  resultTags: readonly string[];
  optionEffects: readonly string[];
}

/** A grade is worked out, not drawn: the range its score fell into, and the floor that may have lifted it. */
export interface DeterministicGrade {
  key: VisibleGradeKey;
  label: string;
  baseKey: VisibleGradeKey;
  baseLabel: string;
  score: number;
  range: GradeRange;
  rangeText: string;
  floorKey: VisibleGradeKey;
  floorLabel: string;
  floorApplied: boolean;
}
