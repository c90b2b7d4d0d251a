// Who asks the AI: only a login card may, and every request says which.
import { AI_LOGIN_REQUIRED_MESSAGE, createAiProviderError } from '../../../game/ai/replies/error.ts';
import { ownEntry } from '../../../game/base/json.ts';
import { hashText } from '../../../game/base/random.ts';
import { loginCard } from '../../login-card/port.ts';

/**
 * Several templates may share one kind, as the two duel templates under character_generation do. A
 * template without an entry is sent as "other".
 */
const USAGE_KINDS: Readonly<Record<string, string>> = {
  duel_character_assist: 'character_generation',
  duel_atomic_effect_resolution: 'character_generation',
  duel_oc_effect_interpretation: 'oc_effect_normalization',
  life_narrative: 'life_narrative',
  article_summary: 'life_narrative',
  battle_narration: 'battle_summary',
  ai_assist: 'ai_free_analysis',
  ai_free_analysis: 'ai_free_analysis',
};

/**
 * Only a plain true counts. A port without hasLogin gives undefined, and that means no card.
 */
export const hasLoginCardForAi = (): boolean => loginCard().hasLogin?.() === true;

export function assertLoginCardForAi(): void {
  if (!hasLoginCardForAi())
    throw createAiProviderError(AI_LOGIN_REQUIRED_MESSAGE, {
      reasonCode: 'login-card-required',
      stage: 'login-card',
    });
}

/** Not the card's own word for it: the server must have confirmed the session. */
export const isAdminForAi = (): boolean => loginCard().isAdmin?.() === true;

/**
 * Base 36 keeps the number short and within plain digits and letters: 1295 would become "zz".
 */
const hashAiRequestKey = (text: string): string => hashText(text).toString(36);

/** Who the player is, and what proves it, is told to our own proxy alone. */
export function buildAiGovernanceHeaders(
  { templateId, context, model }: { templateId: string; context: unknown; model: string },
  isForOurProxy: boolean,
): Record<string, string> {
  // The identity is read for every request, since it enters the request key: the key depends on
  // who asks as well as on what is asked.
  const identity = getLoginCardAiIdentity();
  const usageKind = ownEntry(USAGE_KINDS, templateId) ?? 'other';
  const headers = {
    'X-VESK-AI-Kind': usageKind,
    'X-VESK-AI-Request-Key': hashAiRequestKey(
      JSON.stringify({ templateId, usageKind, identity, context, model }),
    ),
  };
  // Any other endpoint gets the kind and the hashed key, and nothing more.
  if (!isForOurProxy) return headers;
  return {
    ...headers,
    'X-VESK-Login-Card-Nickname': encodeAiGovernanceHeaderValue(identity.nickname),
    'X-VESK-Login-Card-Owner': encodeAiGovernanceHeaderValue(identity.ownerId),
    'X-VESK-Login-Card-IP': encodeAiGovernanceHeaderValue(identity.loginCardIp),
    'X-VESK-Character-Id': encodeAiGovernanceHeaderValue(identity.characterId),
    'X-VESK-Login-Card-ID': identity.cardId,
    'X-VESK-Login-Card-Token': identity.accessToken,
  };
}

/**
 * Puts together what the card says of itself and what the server identity holds. Without a server
 * identity, card id and token are empty strings, while the nickname, owner and character still
 * have a last resort.
 */
function getLoginCardAiIdentity() {
  const card = loginCard().getPayload?.();
  const account = loginCard().getServerIdentity?.();
  // Takes the first source that is neither missing nor empty and cuts it to the given length; with
  // none left, the result is an empty string. A blank nickname therefore gives way to the
  // placeholder.
  const first = (longest: number, ...sources: (string | undefined)[]): string =>
    (sources.find(Boolean) ?? '').slice(0, longest);
  return {
    nickname: first(80, card?.nickname, '未命名登录卡'),
    ownerId: first(120, card?.ownerId, card?.creatorIp, card?.creationIp, 'anonymous'),
    loginCardIp: first(120, card?.creationIp, card?.creatorIp, card?.ipDerivedId, card?.ownerId),
    characterId: first(120, card?.characters[0]?.card.characterId, card?.ownerId, 'default-character'),
    cardId: first(140, account?.cardId),
    accessToken: first(160, account?.accessToken),
    isAdmin: isAdminForAi(),
  };
}

/**
 * A header cannot carry Chinese characters as they are, so they are percent-encoded. The limit
 * counts encoded characters: a common Chinese one takes nine, so 240 hold 26 whole ones.
 */
function encodeAiGovernanceHeaderValue(value: string): string {
  try {
    return encodeURIComponent(value.trim()).slice(0, 240);
  } catch {
    return ''; // half an emoji
  }
}
