// The three ways in which the AI can be had: not at all, through the game server, or at the player's own endpoint.
import { ownEntry } from '../base/json.ts';
import { memberOf } from '../base/lists.ts';
import { toSafeText } from '../base/text.ts';

export const AI_MODES = ['off', 'default', 'custom'] as const;
export type AiMode = (typeof AI_MODES)[number];

export const AI_CREDIT_MODELS = { flash: 'deepseek-v4-flash', pro: 'deepseek-v4-pro' } as const;

/** Names that older builds have left in players' storage. */
const legacyModeMap: Readonly<Record<string, AiMode>> = {
  local_fallback: 'off',
  openai_byok_direct: 'custom',
  deepseek_byok_direct: 'custom',
  openai_compatible_byok_direct: 'custom',
  user_proxy_endpoint: 'custom',
};

/** The mode that a stored or written name means; nothing when it means none. */
export function readAiMode(value: unknown): AiMode | undefined {
  const name = toSafeText(value).trim();
  return ownEntry(legacyModeMap, name) ?? memberOf(AI_MODES, name);
}
