// What the settings panel shows for the current mode and login.
import type { AiMode } from '../../../game/ai/modes.ts';
import { AI_LOGIN_REQUIRED_MESSAGE } from '../../../game/ai/replies/error.ts';
import { els } from '../../page/elements.ts';
import { takeBack, writeStatus } from '../../page/status-line.ts';
import { getAiEndpointModeHint } from '../service/failure-messages.ts';
import { hasLoginCardForAi } from '../service/identity.ts';
import { updateAiCostEstimate } from '../service/payload.ts';
import {
  getAiProviderPath,
  getAiProviderSettings,
  getCurrentAiProvider,
} from '../service/provider-settings.ts';

/**
 * Keyed by AiMode, as are the lines below: a mode added to that type does not compile until it has
 * its text in both tables.
 */
const WARNINGS: Readonly<Record<AiMode, string>> = {
  off: 'AI 已关闭：三个 AI 入口都会使用本地 fallback，不调用远程服务。',
  default: '默认模式：使用服务器代理的 Base URL、Model 和默认 Key；自定义窗口已隐藏。',
  custom: '自定义模式：请填写 Base URL、Model 和 API Key；会直接调用你的 OpenAI-compatible Provider。',
};

/**
 * Functions, because the custom line names the provider. The other two ignore the argument.
 */
const MODE_LINES: Readonly<Record<AiMode, (provider: string) => string>> = {
  off: () => 'AI 已关闭：AI生成对战过程、角色经历、自定义角色辅助都不会调用远程服务。',
  default: () => '默认：生成模型由页面内的 Flash / Pro 选项控制，切换后用于下一次 AI 请求。',
  custom: (provider) => `自定义：三个 AI 入口统一走 ${provider}，路径固定为 /chat/completions。`,
};

/**
 * Redraws the panel from the settings and the login as they are at this moment. Saving, clearing,
 * resetting and a change of login change something first and call this afterwards; called before
 * the change, it would show the old state.
 */
export function updateAiProviderUi(): void {
  const { aiMode, providerId, model } = getAiProviderSettings();
  const hasLogin = hasLoginCardForAi();
  showBlocks(aiMode, providerId);
  alignFields(aiMode === 'custom', providerId);
  // Custom mode gets the look of an error although nothing has failed, as a caution that requests
  // go straight to the player's own provider.
  writeStatus(els.aiProviderWarning, WARNINGS[aiMode], aiMode === 'custom');
  writeStatus(
    els.aiFallbackStatus,
    MODE_LINES[aiMode](getCurrentAiProvider()?.label || providerId || '自定义 Provider'),
  );
  const current = `当前 AI：${getAiEndpointModeHint()} 模型：${model || '未设置'}`;
  writeStatus(els.globalSettingsStatus, hasLogin ? current : AI_LOGIN_REQUIRED_MESSAGE, !hasLogin);
  // The switch for free actions follows the login on the wheel page, which also locks it during a spin.
  for (const control of [els.testAiProviderBtn, els.generateAiNarrativeBtn, els.duelAiAssistToggle])
    control?.toggleAttribute('disabled', !hasLogin || control.ariaBusy === 'true');
  updateAiCostEstimate();
}

export function updateAiNarrativeStatus(text: string, isError = false): void {
  writeStatus(els.aiNarrativeStatus, text, isError);
}

/**
 * The last thing said by answerInSettings and the test of whether it is still true. The first
 * value holds for good, so there is nothing to take back before the first answer.
 */
let lastAnswer = { text: '', holds: (): boolean => true };

/**
 * The AI's status line stands on another page, so the panel repeats what its own buttons have to say. What the settings
 * have overtaken on its way is not said any more.
 */
export function answerInSettings(text: string, isError = false, holds = (): boolean => true): void {
  // Asked when the answer arrives, which may be long after its request began. An overtaken answer
  // leaves both the lines and lastAnswer as they were.
  if (!holds()) return;
  lastAnswer = { text, holds };
  updateAiNarrativeStatus(text, isError);
  writeStatus(els.aiSettingsAnswer, text, isError);
}

/**
 * Runs on every input and change in the panel. An answer given without a test of its own holds for
 * good and is not withdrawn here. The result of a connection test goes as soon as the mode,
 * provider, address, model or key reads differently. The narrative line then falls back to the
 * hint for the current mode instead of staying empty.
 */
export function takeBackUntrueAnswer(): void {
  const { text, holds } = lastAnswer;
  if (holds()) return;
  takeBack(els.aiSettingsAnswer, text);
  takeBack(els.aiNarrativeStatus, text, () => updateAiNarrativeStatus(getAiEndpointModeHint()));
}

export function toggleAiByokKeyVisibility(): void {
  const { aiByokKeyInput: field, aiByokRevealToggle: button } = els;
  // The button names what the next click does: a field of type 'password' turns to 'text' and the
  // button then offers to hide. Without the field this is false, and the button offers to show.
  const reveals = field?.getAttribute('type') === 'password';
  field?.setAttribute('type', reveals ? 'text' : 'password');
  if (button) button.textContent = reveals ? '隐藏 Key' : '显示 Key';
}

function showBlocks(mode: AiMode, providerId: string): void {
  // The marker's value is a list parted by white space: a block marked 'off custom' for the modes
  // shows in those two and hides in default mode. Each pass sets or removes 'hidden' outright, so
  // on a block with two of the markers the later pass would overrule the earlier one.
  const showWhere = (marker: string, applies: (listed: string[]) => boolean): void => {
    for (const block of els.globalSettingsPanel?.querySelectorAll(`[${marker}]`) ?? [])
      block.toggleAttribute('hidden', !applies(block.getAttribute(marker)?.split(/\s+/) ?? []));
  };
  showWhere('data-ai-mode-panel', (modes) => modes.includes(mode));
  // Here the mere presence of the marker counts, whatever its value.
  showWhere('data-ai-custom-setting', () => mode === 'custom');
  showWhere('data-ai-provider-panel', (providers) => mode === 'custom' && providers.includes(providerId));
}

function alignFields(isCustom: boolean, providerId: string): void {
  const { aiProviderIdInput, aiBaseUrlInput, aiPathInput, aiModelInput, aiOutputTokenInput } = els;
  const provider = getCurrentAiProvider();
  // Without a provider id the field keeps what it has.
  if (aiProviderIdInput && providerId) aiProviderIdInput.value = providerId;
  if (aiPathInput) aiPathInput.value = getAiProviderPath();
  // Outside custom mode the provider's address appears only as a placeholder. As a value it would
  // count as something the player had entered.
  aiBaseUrlInput?.setAttribute(
    'placeholder',
    isCustom ? 'https://api.example.com/v1' : (provider?.baseUrl ?? ''),
  );
  // Compared with false on purpose: a provider that is unknown or says nothing about it leaves the
  // field open in custom mode.
  aiBaseUrlInput?.toggleAttribute('disabled', !isCustom || provider?.allowCustomBaseUrl === false);
  aiModelInput?.toggleAttribute('disabled', !isCustom || provider?.allowCustomModel === false);
  aiOutputTokenInput?.toggleAttribute('disabled', !isCustom);
}
