// What a model answers when it is asked for a character, and what becomes of the answer.
import type { JsonRecord } from '../../base/json.ts';
import type { VisibleGradeKey } from '../../base/visible-grades.ts';
import type {
  AI_DRAFT_SCHEMA,
  CharacterStats,
  CharacterValidationResult,
  CustomCharacterV3Record,
  Rank,
  ValidationIssue,
  ValidationSummary,
} from '../character/types.ts';

/** A repaired reply, not yet checked. Fields that it should not have are still on it, for the check to name. */
export interface AiDraftEnvelope {
  schema: typeof AI_DRAFT_SCHEMA;
  suggestion: AiDraftSuggestion;
  /** The model's own, and the notice of the repair. */
  warnings: string[];
  sourceInterpretation?: unknown;
  analysis?: unknown;
  /** What the model claims about its draft. It decides nothing. */
  validation?: unknown;
}

export interface AiDraftSuggestion {
  displayName: string;
  visibleGrade: VisibleGradeKey;
  stage: string;
  techniquePower: Rank;
  baseStats: CharacterStats;
  techniques: unknown[];
  domain: unknown;
  loadout: unknown[];
  innateTraits: unknown[];
  resources: unknown[];
  cards: unknown[];
  summons: unknown[];
  notes: string;
}

export type AiDraftRepairReason =
  | 'legacy-ui-alias'
  | 'legacy-special-hands'
  | 'normalized-card-shape'
  | 'synced-visible-effect-label'
  | 'effect-tool-alias'
  | 'normalized-trigger'
  | 'normalized-target'
  | 'moved-flat-param'
  | 'coerced-param';

export interface AiDraftRepairEntry {
  /** Inside an effect it begins at `effects`, without the card. */
  path: string;
  reason: AiDraftRepairReason;
  /** Absent when there was no value. */
  before?: unknown;
  /** Absent when the field was removed. */
  after?: unknown;
}

export interface AiDraftRepairReport {
  schema: 'vesk.ai-draft-repair-report.v1';
  changed: boolean;
  /** Of all changes, also those beyond the end of the list. */
  repairCount: number;
  repairs: AiDraftRepairEntry[];
  warnings: never[];
}

export interface AiDraftValidationResult {
  ok: boolean;
  errors: ValidationIssue[];
  warnings: ValidationIssue[];
  character: CustomCharacterV3Record;
  /** Null when the reply is no record. */
  canonicalValidation: CharacterValidationResult | null;
  reportedValidation?: JsonRecord | null;
}

/** A candidate that the player may look at and edit. */
export interface PreparedAiDraft {
  schema: typeof AI_DRAFT_SCHEMA;
  state: 'candidate';
  editable: true;
  canSave: boolean;
  character: CustomCharacterV3Record;
  validation: ValidationSummary & { reportedValidation: JsonRecord | null };
  analysis: string;
  warnings: string[];
  repairReport: AiDraftRepairReport;
}
