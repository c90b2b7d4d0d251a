// Which of the server's two models the player pays for.
import type { CreditModelChoice } from '../../../game/ai/credits.ts';
import { persistentStore } from '../../platform/storage.ts';
import { AI_CREDIT_MODEL_CHOICE_STORAGE_KEY } from '../../platform/storage-keys.ts';

export const getAiCreditModelChoice = (): CreditModelChoice =>
  choiceOf(persistentStore.read(AI_CREDIT_MODEL_CHOICE_STORAGE_KEY));

export function storeAiCreditModelChoice(value: string): void {
  persistentStore.write(AI_CREDIT_MODEL_CHOICE_STORAGE_KEY, choiceOf(value));
}

/**
 * Only the exact word "pro" chooses it; null or any other text becomes "flash". Reading and
 * writing both pass through here, so an unknown stored value does no harm and none is written.
 */
const choiceOf = (value: string | null): CreditModelChoice => (value === 'pro' ? 'pro' : 'flash');
