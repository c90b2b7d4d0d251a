// What the page and the game server agree on about the AI proxy and its credits.
import { AI_CREDIT_MODELS } from './modes.ts';

export const AI_PROXY_PATH = '/api/ai-provider/chat/completions';
export const AI_CREDITS_PATH = '/api/ai-credits';

/** The two models that credits pay for, by the player's choice. */
export const CREDIT_MODELS = {
  flash: { model: AI_CREDIT_MODELS.flash, price: 1 },
  pro: { model: AI_CREDIT_MODELS.pro, price: 2 },
} as const;
export type CreditModelChoice = keyof typeof CREDIT_MODELS;
