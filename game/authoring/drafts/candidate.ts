// What the designer proposes, while it waits for the player to choose its cards. Nothing of it is in the workbench yet.
import { copyJson, type JsonRecord } from '../../base/json.ts';
import type { DomainScript, DuelSpecialTermForAi } from '../../duel/types.ts';
import {
  AI_DRAFT_SCHEMA,
  type CharacterStats,
  type CustomCharacterV3Record,
  type ValidationSummary,
} from '../character/types.ts';
import { summarizeValidation, validateCustomCharacter } from '../character/validation.ts';
import type { OcEffectInterpretationDocument } from '../interpretation/answer.ts';
import type { OcSourceDocumentRecord } from '../interpretation/source-document.ts';
import type { OcInterpretationValidation } from '../interpretation/validation.ts';
import type { CharacterStandardizationResult } from './standardizer.ts';
import type { PreparedAiDraft } from './types.ts';

export interface DuelAiSuggestion {
  name: string;
  visibleGrade: string;
  stage: string;
  techniquePower: string;
  /** Names joined by 、. */
  technique: string;
  domain: string;
  tools: string[];
  traits: string[];
  externalResource: string;
  notes: string;
  generatedTerms: DuelSpecialTermForAi[];
  domainScript: DomainScript | null;
  /** Played cards, in the order of the draft's cards. */
  specialHands: JsonRecord[];
  stats: CharacterStats;
  canonicalV3: CustomCharacterV3Record | null;
  aiDraft: DesignedDraft | null;
}

/** These three stand on a draft that was made from a description. */
export interface DesignedDraft extends PreparedAiDraft {
  sourceDocument?: OcSourceDocumentRecord;
  sourceInterpretation?: OcEffectInterpretationDocument;
  semanticValidation?: OcInterpretationValidation;
}

export type DraftStandardization = Omit<CharacterStandardizationResult<unknown>, 'draft'>;

export interface DuelAiCandidate {
  suggestion: DuelAiSuggestion;
  standardization: DraftStandardization;
  /** Ascending. A place names the same card among the reports, the hands and the canonical cards. */
  includedCardIndexes: number[];
}

/** What the workbench keeps of an applied suggestion until the character is added. */
export type WorkbenchDraft = Pick<PreparedAiDraft, 'schema' | 'state' | 'editable' | 'character'> &
  Partial<Pick<PreparedAiDraft, 'repairReport'>> & { validation: ValidationSummary };

/** A card that is nothing but prose which nobody understood starts unticked. */
export function createDuelAiCandidate(
  suggestion: DuelAiSuggestion,
  standardization: DraftStandardization,
): DuelAiCandidate {
  const includedCardIndexes = standardization.cards.flatMap(({ unresolved, compiledEffects }, place) =>
    hasHand(suggestion, place) && (unresolved.length === 0 || compiledEffects.length > 0) ? place : [],
  );
  return { suggestion, standardization, includedCardIndexes };
}

/** A suggestion holds fewer hands than a draft may have cards; the cards beyond them cannot be taken. */
export const hasHand = ({ specialHands }: DuelAiSuggestion, place: number): boolean =>
  specialHands[place] !== undefined;

export function includeCandidateCard(candidate: DuelAiCandidate, place: number, isIncluded: boolean): void {
  const others = candidate.includedCardIndexes.filter((index) => index !== place);
  const isTaken = isIncluded && hasHand(candidate.suggestion, place);
  candidate.includedCardIndexes = (isTaken ? [...others, place] : others).sort((one, other) => one - other);
}

export function canApplyCandidate({ standardization, includedCardIndexes }: DuelAiCandidate): boolean {
  return standardization.canApply && includedCardIndexes.length > 0;
}

/** A copy with only the chosen cards. */
export function buildSelectedDuelAiSuggestion(candidate: DuelAiCandidate): DuelAiSuggestion {
  const chosen = <Card>(cards: Card[]) =>
    cards.filter((_, place) => candidate.includedCardIndexes.includes(place));
  const suggestion = copyJson(candidate.suggestion);
  const { canonicalV3, aiDraft } = suggestion;
  suggestion.specialHands = chosen(suggestion.specialHands);
  if (canonicalV3) canonicalV3.cards = chosen(canonicalV3.cards);
  if (aiDraft) {
    aiDraft.character.cards = chosen(aiDraft.character.cards);
    Object.assign(aiDraft.validation, check(aiDraft.character));
  }
  return suggestion;
}

export function toWorkbenchDraft({
  aiDraft,
  canonicalV3: character,
}: DuelAiSuggestion): WorkbenchDraft | null {
  if (aiDraft || !character) return aiDraft;
  return {
    schema: AI_DRAFT_SCHEMA,
    state: 'candidate',
    editable: true,
    character,
    validation: check(character),
  };
}

export function describeAppliedHands(count: number, draft: WorkbenchDraft | null): string {
  const opening = `AI 已生成 ${count} 张特殊手札草案`;
  if (draft?.validation.ok === false)
    return `${opening}；有 ${draft.validation.errors.length} 项需要修改后才能保存。`;
  const repairs = draft?.repairReport?.repairCount ?? 0;
  const warnings = draft?.validation.warnings.length ?? 0;
  const remarks = [
    '可继续逐张编辑',
    repairs > 0 && `已记录 ${repairs} 项格式修复`,
    warnings > 0 && `${warnings} 项本地复核提示`,
  ];
  return `${[opening, ...remarks].filter(Boolean).join('；')}。`;
}

const check = (character: CustomCharacterV3Record) => summarizeValidation(validateCustomCharacter(character));
