// `VeskCustomCharacterV3`: the rules of players' own characters, for whoever may not import them.
import { DUEL_RANKS } from '../../character/ranks.ts';
import { getNumericBudgetContract } from '../character/budget.ts';
import { normalizeCardV3 } from '../character/card.ts';
import { buildCustomCharacterOwnerFamily, migrateLegacyCustomCharacter } from '../character/character.ts';
import { projectCardToRuntime, projectCharacterToRuntime } from '../character/projection.ts';
import { stableStringify } from '../character/stable-json.ts';
import { getEffectToolDefinitions, listEffectTools } from '../character/tools.ts';
import { AI_DRAFT_SCHEMA, CARD_SCHEMA, CARD_TYPES, CHARACTER_SCHEMA, STAT_KEYS } from '../character/types.ts';
import { createCharacterSnapshot, validateCardV3, validateCustomCharacter } from '../character/validation.ts';
import { validateAiDraftEnvelope } from './check/envelope.ts';
import { getAiEffectCapabilityContract, getAiHandPipelineContract } from './contracts.ts';
import { buildAiPromptSeed, prepareAiDraft } from './prepare.ts';
import { repairAiDraftEnvelope } from './repair/envelope.ts';

/**
 * Gathers the constants and functions for custom characters and AI drafts in one object, without
 * wrapping them, so callers get the same behaviour as code that imports them. `Object.freeze`
 * works on one level, which is why the nested objects and lists are frozen separately. The lists
 * are copied first, since freezing the imported arrays themselves would affect their other users.
 */
export const customCharacterV3 = Object.freeze({
  version: '0.3.1-owner-family',
  schemas: Object.freeze({
    character: CHARACTER_SCHEMA,
    aiDraft: AI_DRAFT_SCHEMA,
    snapshot: 'vesk.custom-character.snapshot.v1',
    card: CARD_SCHEMA,
  }),
  ranks: Object.freeze([...DUEL_RANKS]),
  statKeys: Object.freeze([...STAT_KEYS]),
  cardTypes: Object.freeze([...CARD_TYPES]),
  normalizeCardV3,
  buildCustomCharacterOwnerFamily,
  migrateLegacyCustomCharacter,
  validateAiDraftEnvelope,
  repairAiDraftEnvelope,
  buildAiPromptSeed,
  validateCardV3,
  validateCustomCharacter,
  projectCardToRuntime,
  projectCharacterToRuntime,
  createCharacterSnapshot,
  prepareAiDraft,
  listEffectTools,
  getEffectToolDefinitions,
  getAiEffectCapabilityContract,
  getAiHandPipelineContract,
  getNumericBudgetContract,
  stableStringify,
});

/**
 * This merges the name into the registry's interface for the type checker and has no effect at run
 * time. Through `typeof`, the type follows the object above when members are added or removed.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskCustomCharacterV3: typeof customCharacterV3;
  }
}
