// The panel's connection test: what is missing, else a ping and how it went.
import { AI_LOGIN_REQUIRED_MESSAGE } from '../../../game/ai/replies/error.ts';
import { loginCard } from '../../login-card/port.ts';
import { formatAiProviderFailureMessage } from '../service/failure-messages.ts';
import { hasLoginCardForAi } from '../service/identity.ts';
import { testAiProviderReachability } from '../service/preflight.ts';
import { getAiProviderSettings } from '../service/provider-settings.ts';
import { checkAiProviderSettings } from '../service/request.ts';
import { answerInSettings } from './panel.ts';
import { ADDRESS_INCOMPLETE, isAddressIncomplete, saveAiProviderSettings } from './saving.ts';

export async function testAiProviderConnection(): Promise<void> {
  if (!hasLoginCardForAi()) return answerInSettings(AI_LOGIN_REQUIRED_MESSAGE, true);
  saveAiProviderSettings();
  const settings = getAiProviderSettings();
  if (settings.aiMode === 'off') return answerInSettings('当前为关闭模式：不会发起远程连接测试。');
  const gap = findGap();
  if (gap) return answerInSettings(gap, true, () => findGap() === gap);

  const tested = describeConnection();
  const answer = (text: string, isError = false): void =>
    answerInSettings(text, isError, () => describeConnection() === tested);
  answer('正在发送轻量连通性测试...');
  try {
    const { providerId, model } = await testAiProviderReachability(settings);
    answer(`连接测试通过：${providerId} / ${model}。后续发送 prompt 前也会先做预检。`);
  } catch (error) {
    answer(formatAiProviderFailureMessage(error, { taskLabel: '连接测试' }), true);
  }
}

/** What is still to be filled in before anything can be sent. */
function findGap(): string {
  const settings = getAiProviderSettings();
  const { ok, message } = checkAiProviderSettings(settings);
  const isCustom = settings.aiMode === 'custom';
  if (!settings.apiKey) return '请先输入你自己的 Provider API Key。';
  if (isCustom && isAddressIncomplete()) return ADDRESS_INCOMPLETE;
  if (isCustom && !(settings.baseUrl && settings.model))
    return '请先填写自定义 Provider 的 Base URL 和 Model。';
  return ok ? '' : `连接设置不完整：${message}`;
}

/** All that the test depends on. The game's own server also looks at the card. */
function describeConnection(): string {
  const { aiMode, providerId, baseUrl, model, apiKey } = getAiProviderSettings();
  const card = aiMode === 'default' && loginCard().getPayload?.()?.ownerId;
  return JSON.stringify([aiMode, providerId, baseUrl, model, apiKey, card]);
}
