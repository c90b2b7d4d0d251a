// The settings between their fields and the storage: filled, saved, cleared and reset.
import { inferProviderIdForMode, normalizeAiMode } from '../../../game/ai/prompts/providers.ts';
import { getAiProviderRules } from '../../../game/ai/prompts/registry.ts';
import { els } from '../../page/elements.ts';
import { takeBack, writeStatus } from '../../page/status-line.ts';
import { setValue } from '../../page/writes.ts';
import { persistentStore } from '../../platform/storage.ts';
import {
  AI_BASE_URL_STORAGE_KEY,
  AI_BYOK_PERSIST_LOCAL_STORAGE_KEY,
  AI_MODEL_STORAGE_KEY,
  AI_OUTPUT_TOKENS_STORAGE_KEY,
  AI_PATH_STORAGE_KEY,
  AI_PROVIDER_ID_STORAGE_KEY,
  AI_PROVIDER_MODE_STORAGE_KEY,
} from '../../platform/storage-keys.ts';
import {
  AI_KEY_MASK,
  forgetAiByokKey,
  getCurrentAiByokKey,
  isAiByokKeyOnDevice,
  isDeviceKeyAnothers,
  keepAiBaseUrlInSession,
  readAiBaseUrl,
  readAiByokKey,
  saveAiByokKey,
} from '../service/own-key.ts';
import {
  getAiProviderDefaultModel,
  getAiProviderMode,
  getAiProviderSettings,
  limitOutputTokens,
} from '../service/provider-settings.ts';
import { answerInSettings, updateAiProviderUi } from './panel.ts';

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

/** What the fields said when they were last filled or stored. Only what differs is stored: the rest may be another tab's. */
let shown: Record<string, string> = {};

export function fillAiSettings(): void {
  setValue(els.aiProviderMode, normalizeAiMode(stored(AI_PROVIDER_MODE_STORAGE_KEY)));
  els.aiProviderMode?.removeAttribute('disabled');
  setValue(els.aiByokKeyInput, '');
  syncAiProviderForMode();
  shown = readFields();
  updateAiProviderUi();
}

/**
 * The player's own endpoint is the same in every mode. Were the default provider's put into the fields, a change back to
 * custom mode would save it, and send his key there. The key itself never enters its field.
 */
export function syncAiProviderForMode(): void {
  setValue(els.aiProviderIdInput, inferProviderIdForMode(getAiProviderMode()));
  setValue(els.aiBaseUrlInput, readAiBaseUrl());
  setValue(els.aiModelInput, stored(AI_MODEL_STORAGE_KEY) || getAiProviderDefaultModel());
  setValue(
    els.aiOutputTokenInput,
    stored(AI_OUTPUT_TOKENS_STORAGE_KEY) || String(getAiProviderRules().maxOutputTokens),
  );
  if (readAiByokKey()) setValue(els.aiByokKeyInput, AI_KEY_MASK);
  // The next save puts the key where the box says. Beside a key of this session, the stored wish may be another tab's.
  const isWished = stored(AI_BYOK_PERSIST_LOCAL_STORAGE_KEY) === 'yes';
  if (els.aiByokPersistLocal)
    els.aiByokPersistLocal.checked = readAiByokKey() ? isAiByokKeyOnDevice() : isWished;
}

/** Outside custom mode the player's own endpoint stays stored as it was. */
export function saveAiProviderSettings(): void {
  // Fields that have not been filled yet hold nothing of the player's.
  if (els.aiProviderMode?.disabled) return;
  const { aiMode, apiKey, baseUrl, byokPersistLocal } = getAiProviderSettings();
  const wasKept = shown[AI_BYOK_PERSIST_LOCAL_STORAGE_KEY] === 'yes';
  const isTyped = aiMode === 'custom' && apiKey !== readAiByokKey();
  // A key takes its address to where it is put. The address beside another tab's key stays.
  const isPut = apiKey !== '' && (isTyped || (byokPersistLocal && !isAiByokKeyOnDevice()));
  if (isPut) delete shown[AI_BASE_URL_STORAGE_KEY];
  for (const [key, value] of Object.entries(readFields())) {
    const isAnothers = key === AI_BASE_URL_STORAGE_KEY && !isPut && isDeviceKeyAnothers();
    if (value !== shown[key] && (isAnothers || store(key, value))) shown[key] = value;
  }
  if (aiMode === 'custom') {
    // Also a key that was saved before goes where the box now says. A box that was empty before takes none off the device:
    // another tab may have put it there since.
    if (byokPersistLocal || wasKept || isTyped) saveAiByokKey(apiKey, byokPersistLocal);
    keepAiBaseUrlInSession(baseUrl);
    if (readAiByokKey()) setValue(els.aiByokKeyInput, AI_KEY_MASK);
    const isUnkept = byokPersistLocal && apiKey !== '' && !isAiByokKeyOnDevice();
    tellOfTrouble((isAddressIncomplete() && ADDRESS_INCOMPLETE) || (isUnkept && KEY_NOT_KEPT) || '');
  }
  updateAiProviderUi();
}

export function clearAiByokKey(): void {
  const baseUrl = readAiBaseUrl();
  forgetAiByokKey();
  store(AI_BASE_URL_STORAGE_KEY, baseUrl);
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
  shown = {};
}

/** As they are stored. */
function readFields(): Record<string, string> {
  const { aiMode, providerId, baseUrl, byokPersistLocal } = getAiProviderSettings();
  return {
    [AI_PROVIDER_MODE_STORAGE_KEY]: aiMode,
    [AI_PROVIDER_ID_STORAGE_KEY]: providerId,
    ...(aiMode === 'custom' && {
      [AI_BASE_URL_STORAGE_KEY]: baseUrl,
      [AI_MODEL_STORAGE_KEY]: els.aiModelInput?.value.trim() || getAiProviderDefaultModel(),
      [AI_OUTPUT_TOKENS_STORAGE_KEY]: String(limitOutputTokens(els.aiOutputTokenInput?.value ?? '')),
      [AI_BYOK_PERSIST_LOCAL_STORAGE_KEY]: byokPersistLocal ? 'yes' : 'no',
    }),
  };
}

const stored = (key: string): string => persistentStore.read(key)?.trim() ?? '';

/** Storage may be full. */
function store(key: string, value: string): boolean {
  if (value) return persistentStore.write(key, value);
  persistentStore.remove(key);
  return true;
}
