// What a model is told when it designs a character: the player's words, the form so far, and every rule that its
// answer will be held to.
import { getNumericBudgetContract } from '../../authoring/character/budget.ts';
import { EFFECT_TOOL_DEFINITIONS } from '../../authoring/character/tools.ts';
import {
  getAiEffectCapabilityContract,
  getAiHandPipelineContract,
} from '../../authoring/drafts/contracts.ts';
import { buildAiPromptSeed } from '../../authoring/drafts/prepare.ts';
import type { OcSourceDocumentRecord } from '../../authoring/interpretation/source-document.ts';
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { getMechanismsDocument } from '../../character/mechanism-cards.ts';
import { DUEL_RANKS } from '../../character/ranks.ts';
import { getDuelSpecialTermsForAi } from '../../duel/fighters/evaluation/special-terms.ts';
import { DUEL_GRADE_OPTIONS, DUEL_STAGE_OPTIONS } from '../../duel/vocabulary.ts';
import { state } from '../../state/state.ts';
import type { CustomDuelDraft } from './draft-form.ts';
import { getDuelGeneratedTermTemplatesForAi } from './generated-terms.ts';

export type CharacterAssistRequest = ReturnType<typeof buildDuelCharacterAssistPayload>;

/** A description travels once: as the source document, when there is one. */
export function buildDuelCharacterAssistPayload(
  description: string,
  draft: CustomDuelDraft,
  sourceDocument: OcSourceDocumentRecord | null = null,
) {
  const seed = buildAiPromptSeed(draft);
  const { cursedTools = [], mechanisms = [] } = getMechanismsDocument();
  return {
    schema: 'vesk-battle-assist-request',
    version: 1,
    buildVersion: APP_BUILD_VERSION,
    mode: 'characterBuild' as const,
    language: 'zh-CN',
    description: sourceDocument ? '' : description,
    sourceDocument: sourceDocument && toPromptDocument(sourceDocument),
    draft: seed,
    allowedRanks: DUEL_RANKS,
    allowedGrades: DUEL_GRADE_OPTIONS,
    allowedStages: DUEL_STAGE_OPTIONS,
    generatedTermTemplates: getDuelGeneratedTermTemplatesForAi(),
    customSpecialTerms: getDuelSpecialTermsForAi(state.duelSpecialTerms),
    mechanismHints: {
      cursedTools: cursedTools.slice(0, 12).map(nameOf),
      mechanisms: mechanisms.slice(0, 18).map(nameOf),
    },
    allowedEffectTools: EFFECT_TOOL_DEFINITIONS.map(({ id }) => id),
    effectCapabilityContract: getAiEffectCapabilityContract(),
    handPipelineContract: getAiHandPipelineContract(),
    numericBudget: getNumericBudgetContract(seed.visibleGrade),
  };
}

/** A model cites sentences by their ids; it needs neither their ranges nor the whole text again. */
export function toPromptDocument({ schema, sourceId, sourceHash, segments }: OcSourceDocumentRecord) {
  return {
    schema,
    sourceId,
    sourceHash,
    segments: segments.map(({ id, text, hint }) => ({ id, text, hint })),
  };
}

const nameOf = ({ id, displayName }: { id: string; displayName?: string }): string => displayName || id;
