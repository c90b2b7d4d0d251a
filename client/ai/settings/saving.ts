// The settings between their fields and the storage: filled, saved, cleared and reset.
import { inferProviderIdForMode, normalizeAiMode } from '../../../game/ai/prompts/providers.ts';
import { getAiProviderRules } from '../../../game/ai/prompts/registry.ts';
import { els } from '../../page/elements.ts';
import { takeBack, writeStatus } from '../../page/status-line.ts';
import { setValue } from '../../page/writes.ts';
import { persistentStore } from '../../platform/storage.ts';
import {
  AI_BASE_URL_STORAGE_KEY,
  AI_BYOK_LOCAL_KEY,
  AI_BYOK_PERSIST_LOCAL_STORAGE_KEY,
  AI_MODEL_STORAGE_KEY,
  AI_OUTPUT_TOKENS_STORAGE_KEY,
  AI_PATH_STORAGE_KEY,
  AI_PROVIDER_ID_STORAGE_KEY,
  AI_PROVIDER_MODE_STORAGE_KEY,
} from '../../platform/storage-keys.ts';
import { getAiEndpointModeHint } from '../service/failure-messages.ts';
import {
  AI_KEY_MASK,
  forgetAiByokKey,
  getCurrentAiByokKey,
  isAiByokKeyOnDevice,
  readAiByokKey,
  saveAiByokKey,
} from '../service/own-key.ts';
import {
  getAiProviderDefaultModel,
  getAiProviderMode,
  getAiProviderSettings,
  limitOutputTokens,
} from '../service/provider-settings.ts';
import {
  answerInSettings,
  takeBackUntrueAnswer,
  updateAiNarrativeStatus,
  updateAiProviderUi,
} from './panel.ts';

const SETTINGS_KEYS = [
  AI_PROVIDER_MODE_STORAGE_KEY,
  AI_PROVIDER_ID_STORAGE_KEY,
  AI_BASE_URL_STORAGE_KEY,
  AI_PATH_STORAGE_KEY,
  AI_MODEL_STORAGE_KEY,
  AI_OUTPUT_TOKENS_STORAGE_KEY,
  AI_BYOK_PERSIST_LOCAL_STORAGE_KEY,
];

export const ADDRESS_INCOMPLETE =
  'Base URL 要以 https:// 开头（本机接口可用 http://），例如 https://api.example.com/v1。';
const KEY_NOT_KEPT = '浏览器存储已满或不可用：API Key 未能保存到本机，关闭页面后需要重新填写。';

/** The key itself never enters its field. */
export function fillAiSettings(): void {
  const { aiBaseUrlInput, aiModelInput, aiOutputTokenInput, aiByokKeyInput } = els;
  // Another mode would hide what is being typed.
  if (![aiBaseUrlInput, aiModelInput, aiOutputTokenInput, aiByokKeyInput].some(isBeingTyped))
    setValue(els.aiProviderMode, normalizeAiMode(stored(AI_PROVIDER_MODE_STORAGE_KEY)));
  els.aiProviderMode?.removeAttribute('disabled');
  syncAiProviderForMode();
  fill(
    aiOutputTokenInput,
    stored(AI_OUTPUT_TOKENS_STORAGE_KEY) || String(getAiProviderRules().maxOutputTokens),
  );
  const key = readAiByokKey();
  fill(aiByokKeyInput, key && AI_KEY_MASK);
  // The next save puts the key where the box says.
  const isWished = stored(AI_BYOK_PERSIST_LOCAL_STORAGE_KEY) === 'yes';
  if (els.aiByokPersistLocal) els.aiByokPersistLocal.checked = key ? isAiByokKeyOnDevice() : isWished;
  updateAiProviderUi();
}

/** Another tab has stored settings, over which the next save would write the older ones of this tab. */
export function takeOverAiSettings({ key }: StorageEvent): void {
  if (key !== null && ![...SETTINGS_KEYS, AI_BYOK_LOCAL_KEY].includes(key)) return;
  const formerHint = getAiEndpointModeHint();
  const unfinished = isAddressIncomplete() && els.aiBaseUrlInput?.value;
  fillAiSettings();
  if (unfinished) setValue(els.aiBaseUrlInput, unfinished);
  takeBackUntrueAnswer();
  takeBack(els.aiNarrativeStatus, formerHint, () => updateAiNarrativeStatus(getAiEndpointModeHint()));
}

const isBeingTyped = (field: Element | undefined): boolean => field === document.activeElement;

function fill(field: (Element & { value: string }) | undefined, text: string): void {
  if (!isBeingTyped(field)) setValue(field, text);
}

/**
 * Address and model are the player's own in every mode. Were the default provider's put into the fields, a
 * change back to custom mode would save them, and send his key there.
 */
export function syncAiProviderForMode(): void {
  setValue(els.aiProviderIdInput, inferProviderIdForMode(getAiProviderMode()));
  fill(els.aiBaseUrlInput, stored(AI_BASE_URL_STORAGE_KEY));
  fill(els.aiModelInput, stored(AI_MODEL_STORAGE_KEY) || getAiProviderDefaultModel());
}

/** Outside custom mode the player's own endpoint stays stored as it was. */
export function saveAiProviderSettings(): void {
  // Fields that have not been filled yet hold nothing of the player's.
  if (els.aiProviderMode?.disabled) return;
  const { aiMode, providerId, baseUrl, apiKey, byokPersistLocal } = getAiProviderSettings();
  store(AI_PROVIDER_MODE_STORAGE_KEY, aiMode);
  store(AI_PROVIDER_ID_STORAGE_KEY, providerId);
  if (aiMode === 'custom') {
    store(AI_BASE_URL_STORAGE_KEY, baseUrl);
    store(AI_MODEL_STORAGE_KEY, els.aiModelInput?.value.trim() || getAiProviderDefaultModel());
    store(AI_OUTPUT_TOKENS_STORAGE_KEY, String(limitOutputTokens(els.aiOutputTokenInput?.value ?? '')));
    store(AI_BYOK_PERSIST_LOCAL_STORAGE_KEY, byokPersistLocal ? 'yes' : 'no');
    // Also a key that was saved before: it goes where the box now says.
    if (saveAiByokKey(apiKey, byokPersistLocal)) setValue(els.aiByokKeyInput, AI_KEY_MASK);
    const isUnkept = byokPersistLocal && apiKey !== '' && !isAiByokKeyOnDevice();
    tellOfTrouble((isAddressIncomplete() && ADDRESS_INCOMPLETE) || (isUnkept && KEY_NOT_KEPT) || '');
  }
  updateAiProviderUi();
}

export function clearAiByokKey(): void {
  forgetAiByokKey();
  setValue(els.aiByokKeyInput, '');
  updateAiProviderUi();
  answerInSettings('已清除本机保存的 API Key。其他 AI 设置未被删除。', false, () => !getCurrentAiByokKey());
}

export function clearAllAiProviderSettings(): void {
  forgetEverything();
  answerInSettings('已清除全部 AI Provider 设置；当前回到默认 ArkAI 路径。');
}

export function resetAiProviderSettingsToDefault(): void {
  forgetEverything();
  saveAiProviderSettings();
  answerInSettings('AI 设置已一键恢复为系统默认值；自定义地址、模型、Token 上限和本机 Key 均已重置。');
}

/** Something is written there, but nothing that can be asked. */
export const isAddressIncomplete = (): boolean =>
  getAiProviderSettings().baseUrl === '' && Boolean(els.aiBaseUrlInput?.value.trim());

function tellOfTrouble(trouble: string): void {
  const line = els.aiSettingsAnswer;
  if (trouble) writeStatus(line, trouble, true);
  else for (const former of [ADDRESS_INCOMPLETE, KEY_NOT_KEPT]) takeBack(line, former);
}

function forgetEverything(): void {
  for (const key of SETTINGS_KEYS) persistentStore.remove(key);
  forgetAiByokKey();
  fillAiSettings();
}

const stored = (key: string): string => persistentStore.read(key)?.trim() ?? '';

function store(key: string, value: string): void {
  if (value) persistentStore.write(key, value);
  else persistentStore.remove(key);
}
