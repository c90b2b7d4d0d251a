// How large a prompt is, and whose doing that is: ours, the player's, or the situation's.
import { type JsonRecord, pickFields } from '../../base/json.ts';
import { toSafeText } from '../../base/text.ts';
import type { AiPromptBudget } from '../types.ts';
import { CONTRACT_SECTIONS } from './built-in/templates.ts';

const AI_PROMPT_PLAYER_INPUT_KEYS = [
  'description',
  'actionText',
  'playerInput',
  'inputText',
  'freeText',
  'sourceDocument',
];

const AI_PROMPT_CONTRACT_KEYS = [...CONTRACT_SECTIONS, 'dslContract'];

/** Two characters to a token, whatever the script: a yardstick that page and server share, not a model's count. */
export function estimatePromptTokenBudget(value: unknown): number {
  return Math.ceil(asSent(value).length / 2);
}

export function measureAiPromptBudget(
  systemContent: string,
  userContent: unknown,
  dynamicContext: Readonly<JsonRecord>,
): AiPromptBudget {
  const systemTokens = estimatePromptTokenBudget(systemContent);
  const messageTokens = estimatePromptTokenBudget(userContent);
  const userTokens = estimatePart(dynamicContext, AI_PROMPT_PLAYER_INPUT_KEYS);
  const contractTokens = estimatePart(dynamicContext, AI_PROMPT_CONTRACT_KEYS);
  return {
    schema: 'vesk.ai-prompt-budget.v2',
    systemTokens,
    userTokens,
    contractTokens,
    contextTokens: Math.max(0, messageTokens - userTokens - contractTokens),
    totalPromptTokens: systemTokens + messageTokens,
    bodyBytes: 0,
    trimmed: false,
    trimSteps: [],
  };
}

function estimatePart(context: Readonly<JsonRecord>, keys: readonly string[]): number {
  const part = pickFields(context, keys);
  return Object.keys(part).length > 0 ? estimatePromptTokenBudget(part) : 0;
}

function asSent(value: unknown): string {
  if (typeof value === 'string') return value;
  try {
    return JSON.stringify(value || {}) ?? '';
  } catch {
    return toSafeText(value);
  }
}
