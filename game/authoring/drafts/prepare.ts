// The two ends of a request for a character: the player's form on its way to the model, and the model's reply on
// its way to the player.
import { AI_DRAFT_SCHEMA } from '../character/types.ts';
import { validateCustomCharacter } from '../character/validation.ts';
import { text } from '../character/values.ts';
import { validateAiDraftEnvelope } from './check/envelope.ts';
import { type RepairOptions, repairAiDraftEnvelope } from './repair/envelope.ts';
import type { AiDraftSuggestion, PreparedAiDraft } from './types.ts';

export interface DraftMetadata extends RepairOptions {
  /** The model that answered; "manual" for a reply that the player pasted. */
  model?: string;
  /** An ISO time; now when there is none. */
  generatedAt?: string;
}

/** What the player has written so far, in the shape in which the model shall answer. */
export function buildAiPromptSeed(input: unknown, options?: RepairOptions): AiDraftSuggestion {
  return repairAiDraftEnvelope({ schema: AI_DRAFT_SCHEMA, suggestion: input }, options).envelope.suggestion;
}

/** Any reply becomes a candidate; one that fails a check cannot be saved. */
export function prepareAiDraft(input: unknown, metadata?: DraftMetadata): PreparedAiDraft {
  const { envelope, report } = repairAiDraftEnvelope(input, metadata);
  const { ok, errors, warnings, character, reportedValidation = null } = validateAiDraftEnvelope(envelope);
  character.identity.source = 'ai';
  character.editor.provenance = {
    ...character.editor.provenance,
    aiModel: text(metadata?.model, 80),
    generatedAt: text(metadata?.generatedAt || new Date().toISOString(), 40),
  };
  const {
    value,
    budget,
    budgetLimit,
    ok: isSound,
  } = validateCustomCharacter(character, { requireCards: true });
  const canSave = ok && isSound;
  const { analysis } = envelope;
  return {
    schema: AI_DRAFT_SCHEMA,
    state: 'candidate',
    editable: true,
    canSave,
    character: value,
    validation: { ok: canSave, errors, warnings, budget, budgetLimit, reportedValidation },
    analysis: text(typeof analysis === 'string' ? analysis : JSON.stringify(analysis ?? {}), 1200),
    warnings: envelope.warnings,
    repairReport: report,
  };
}
