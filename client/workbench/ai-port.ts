// What the workbench asks of the AI. Until the AI has connected itself, it is answered as a guest would be.
import type { ChineseEffectNormalization } from '../../game/authoring/effects/types.ts';
import type { OcSourceDocumentRecord } from '../../game/authoring/interpretation/source-document.ts';
import type { OcInterpretationValidation } from '../../game/authoring/interpretation/validation.ts';
import { messageOf } from '../../game/base/errors.ts';
import type { DuelSpecialTermForAi } from '../../game/duel/types.ts';
import { els } from '../page/elements.ts';

export interface WorkbenchAi {
  /** Why it cannot be asked: no words when the player has switched it off, and nothing when it can. */
  getObstacle(): string | undefined;
  /** Answers the record with the AI's effects in the places of the fragments that it could resolve. */
  requestCustomDuelAtomicResolution(
    normalization: ChineseEffectNormalization,
    context: { cardId: string; cardName: string; cardText: string; signal: AbortSignal },
  ): Promise<ChineseEffectNormalization>;
  /** In AI credits: nothing for a player who asks with a key of his own. */
  priceOcEffectInterpretation(sourceDocument: OcSourceDocumentRecord): number;
  /** Rejects with a `RefusedInterpretationError` when an answer came but did not pass. */
  requestCustomDuelOcEffectInterpretation(
    sourceDocument: OcSourceDocumentRecord,
    options: { onBatchStart(batch: { index: number; count: number }): void; signal: AbortSignal },
  ): Promise<OcInterpretationValidation>;
  /** Nothing when nobody is logged in. */
  refreshCredits(): Promise<{ credits: number } | null>;
  formatAiProviderFailureMessage(error: unknown, taskLabel: string): string;
  syncDuelAiAssistPanel(): void;
  addGeneratedDuelSpecialTerms(terms: readonly DuelSpecialTermForAi[]): void;
}

const LOGIN_REQUIRED = '登陆后才能使用AI功能哦';
const askToLogIn = () => Promise.reject(new Error(LOGIN_REQUIRED));

export const workbenchAi: WorkbenchAi = {
  getObstacle: () => LOGIN_REQUIRED,
  requestCustomDuelAtomicResolution: askToLogIn,
  priceOcEffectInterpretation: () => 0,
  requestCustomDuelOcEffectInterpretation: askToLogIn,
  refreshCredits: () => Promise.resolve(null),
  formatAiProviderFailureMessage: (error) => messageOf(error),
  syncDuelAiAssistPanel() {
    if (els.duelAiAssistToggle) els.duelAiAssistToggle.checked = false;
  },
  addGeneratedDuelSpecialTerms() {},
};

export function connectWorkbenchAi(parts: Partial<WorkbenchAi>): void {
  Object.assign(workbenchAi, parts);
}

export function buildDuelAiFailureMessage(error: unknown, { taskLabel = 'AI自定义角色解析' } = {}): string {
  return workbenchAi.formatAiProviderFailureMessage(error, taskLabel);
}

/** A failure that brings along the answer which did not pass, for the player to look at. */
export interface RefusedInterpretationError extends Error {
  semanticValidation?: OcInterpretationValidation;
}
