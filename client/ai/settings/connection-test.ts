// The panel's connection test: what is missing, else a ping and how it went.
import { AI_LOGIN_REQUIRED_MESSAGE } from '../../../game/ai/replies/error.ts';
import { formatAiProviderFailureMessage } from '../service/failure-messages.ts';
import { hasLoginCardForAi } from '../service/identity.ts';
import { testAiProviderReachability } from '../service/preflight.ts';
import { getAiProviderSettings } from '../service/provider-settings.ts';
import { checkAiProviderSettings } from '../service/request.ts';
import { answerInSettings } from './panel.ts';
import { ADDRESS_INCOMPLETE, isAddressIncomplete, saveAiProviderSettings } from './saving.ts';

export async function testAiProviderConnection(): Promise<void> {
  if (!hasLoginCardForAi()) return answerInSettings(AI_LOGIN_REQUIRED_MESSAGE, true);
  // Saving comes before the checks because it may write its own trouble to the panel's answer
  // line. The answers below then replace it with what matters to the test.
  saveAiProviderSettings();
  const settings = getAiProviderSettings();
  // Worked out early but reported last: the checks in between name the missing thing more exactly
  // than this general one.
  const check = checkAiProviderSettings(settings);
  if (settings.aiMode === 'off') return answerInSettings('当前为关闭模式：不会发起远程连接测试。');
  if (!settings.apiKey) return answerInSettings('请先输入你自己的 Provider API Key。', true);
  // Asked before the next check, which would also stop here, since an unusable address reads as an
  // empty baseUrl. The player would then be told to fill in a field that already has text.
  if (settings.aiMode === 'custom' && isAddressIncomplete())
    return answerInSettings(ADDRESS_INCOMPLETE, true);
  if (settings.aiMode === 'custom' && !(settings.baseUrl && settings.model))
    return answerInSettings('请先填写自定义 Provider 的 Base URL 和 Model。', true);
  if (!check.ok) return answerInSettings(`连接设置不完整：${check.message}`, true);

  // The connection as it is before the ping. If the model is changed while the ping is under way,
  // the two strings differ and the success of the former model is not shown.
  const tested = describeConnection();
  const answer = (text: string): void => answerInSettings(text, false, () => describeConnection() === tested);
  answer('正在发送轻量连通性测试...');
  try {
    const { providerId, model } = await testAiProviderReachability(settings);
    answer(`连接测试通过：${providerId} / ${model}。后续发送 prompt 前也会先做预检。`);
  } catch (error) {
    answerInSettings(formatAiProviderFailureMessage(error, { taskLabel: '连接测试' }), true);
  }
}

/** All that the test depends on. */
function describeConnection(): string {
  // As a JSON list the values stay apart: 'ab' and 'c' do not equal 'a' and 'bc'. The string holds
  // the API key, so it serves for comparing and not for showing. The limit on output tokens is
  // left out, so changing it leaves an answer standing.
  const { aiMode, providerId, baseUrl, model, apiKey } = getAiProviderSettings();
  return JSON.stringify([aiMode, providerId, baseUrl, model, apiKey]);
}
