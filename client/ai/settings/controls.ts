// The AI's controls in the settings panel meet their handlers.
import { loginCard } from '../../login-card/port.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { writeStatus } from '../../page/status-line.ts';
import { listen } from '../../platform/page-events.ts';
import { getAiEndpointModeHint } from '../service/failure-messages.ts';
import { chooseDuelAiAssist, syncDuelAiAssistPanel } from './assist-switch.ts';
import { testAiProviderConnection } from './connection-test.ts';
import {
  takeBackUntrueAnswer,
  toggleAiByokKeyVisibility,
  updateAiNarrativeStatus,
  updateAiProviderUi,
} from './panel.ts';
import {
  clearAiByokKey,
  clearAllAiProviderSettings,
  resetAiProviderSettingsToDefault,
  saveAiProviderSettings,
  syncAiProviderForMode,
} from './saving.ts';

export function bindAiSettings(): void {
  const { aiBaseUrlInput, aiModelInput, aiOutputTokenInput, aiByokPersistLocal, aiByokKeyInput } = els;
  // The mode has a handler of its own, because the other fields must be refilled before anything
  // is saved. The fields in the list below are saved as they stand.
  onChange(els.aiProviderMode, chooseMode);
  // The list of providers shows only in custom mode, and holds only that mode's.
  for (const field of [
    els.aiProviderIdInput,
    aiBaseUrlInput,
    aiModelInput,
    aiOutputTokenInput,
    aiByokPersistLocal,
    aiByokKeyInput,
  ])
    onChange(field, saveAiProviderSettings);
  // As soon as something is typed: else the buttons below would move away from under the tap that leaves the field.
  for (const event of ['input', 'change'])
    els.globalSettingsPanel?.addEventListener(event, takeBackUntrueAnswer);
  onClick(els.aiByokRevealToggle, toggleAiByokKeyVisibility);
  onClick(els.clearAiKeyBtn, clearAiByokKey);
  onClick(els.clearAiAllSettingsBtn, clearAllAiProviderSettings);
  onClick(els.resetAiDefaultSettingsBtn, resetAiProviderSettingsToDefault);
  onClick(els.testAiProviderBtn, testAiProviderConnection);
  onClick(els.aiAdminLoginBtn, loginAiAdminMode);
  // The panel is redrawn from the current settings on this click, as they may have changed since
  // it was last drawn.
  onClick(els.globalSettingsBtn, updateAiProviderUi);
  onChange(els.duelAiAssistToggle, chooseDuelAiAssist);
  listen('vesk-login-card-changed', () => {
    // Only an error is wiped: a refusal was about the card as it was before. A line without the
    // error class, such as a successful unlock, stays.
    if (els.aiAdminStatus?.classList.contains('error-text')) writeStatus(els.aiAdminStatus);
  });
  listen('vesk-login-card-auth-changed', () => {
    // Both calls touch the designer's switch. The first only locks or unlocks it by the login, the
    // second also sets its tick and the controls that follow from it.
    updateAiProviderUi();
    syncDuelAiAssistPanel();
  });
}

/**
 * The order matters: the fields are first filled for the new mode and then saved, so the save does
 * not take up values that belong to the mode just left. The hint is read last, when the new mode
 * is in place.
 */
function chooseMode(): void {
  syncAiProviderForMode();
  saveAiProviderSettings();
  updateAiNarrativeStatus(getAiEndpointModeHint());
  writeStatus(els.aiSettingsAnswer); // it was about another mode
}

async function loginAiAdminMode(): Promise<void> {
  const withoutModule = { ok: false, message: '登录卡模块未加载，无法写入管理员模式。' };
  // Without the operation the optional call gives undefined, and the prepared refusal takes its
  // place. An operation that answers with nothing is treated the same way.
  const { ok, message } = (await loginCard().unlockAdminMode?.()) ?? withoutModule;
  writeStatus(els.aiAdminStatus, message, !ok);
  // Redrawn after a refusal too, so the panel shows the login as it now is in either case.
  updateAiProviderUi();
}
