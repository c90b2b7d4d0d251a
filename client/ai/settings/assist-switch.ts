// The designer's switch for the AI's help, and the controls that depend on it.
import { AI_LOGIN_REQUIRED_MESSAGE } from '../../../game/ai/replies/error.ts';
import { els } from '../../page/elements.ts';
import { writeStatus } from '../../page/status-line.ts';
import { persistentStore } from '../../platform/storage.ts';
import { DUEL_AI_ASSIST_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { hasLoginCardForAi } from '../service/identity.ts';

/**
 * The box on the page counts before the stored answer, which is asked only where the page has no
 * such box. Nothing stored reads as off, as does anything but 'yes'.
 */
export const isDuelAiAssistEnabled = (): boolean =>
  els.duelAiAssistToggle?.checked ?? persistentStore.read(DUEL_AI_ASSIST_STORAGE_KEY) === 'yes';

export function chooseDuelAiAssist({ checked }: HTMLInputElement): void {
  persistentStore.write(DUEL_AI_ASSIST_STORAGE_KEY, checked ? 'yes' : 'no');
  syncDuelAiAssistPanel();
}

/** A guest's switch is off, whatever is stored. */
export function syncDuelAiAssistPanel(): void {
  const hasLogin = hasLoginCardForAi();
  // The login is asked first, so a guest's box is unticked here without touching what is stored.
  const isOn = hasLogin && isDuelAiAssistEnabled();
  if (els.duelAiAssistToggle) Object.assign(els.duelAiAssistToggle, { checked: isOn, disabled: !hasLogin });
  // A control that is busy stays locked even when the switch is on, so a sync during a running
  // request does not free it for a second one.
  for (const control of [els.duelAiDescription, els.duelAiAnalyzeBtn])
    control?.toggleAttribute('disabled', !isOn || control.ariaBusy === 'true');
  const state = isOn
    ? 'AI辅助已开启：可以只写自然语言设定，再让 AI 回填角色卡。'
    : 'AI辅助已关闭，当前使用手填角色卡。';
  writeStatus(els.duelAiStatus, hasLogin ? state : AI_LOGIN_REQUIRED_MESSAGE, !hasLogin);
}
