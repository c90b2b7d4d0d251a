// A free action, read by a model. When none answers the life goes on all the same, and the action changes no odds.
import { buildAiFreeAnalysisPayload } from '../../../game/ai/life/free-action-context.ts';
import { normalizeRemoteAiFreeInfluence } from '../../../game/ai/life/free-action-reply.ts';
import { buildLocalAiFreeInfluence } from '../../../game/ai/life/local-influence.ts';
import { asAiProviderError } from '../../../game/ai/replies/error.ts';
import type { AiFreeInfluence } from '../../../game/life-wheel/free-action/free-action-types.ts';
import type { WheelTask } from '../../../game/life-wheel/types.ts';
import { AI_FREE_ANALYSIS_TIMEOUT_MS } from '../limits.ts';
import { formatAiProviderFailureMessage } from '../service/failure-messages.ts';
import { assertLoginCardForAi } from '../service/identity.ts';
import { requestAiGoverned } from '../service/pipeline.ts';
import { getAiProviderMode } from '../service/provider-settings.ts';
import { assertAiDailyQuotaAvailable } from '../service/quota.ts';

/** Fails only without a login card, and when the day's requests are used up. */
export async function requestAiFreeInfluenceForTask(
  task: WheelTask,
  actionText: string,
  anchorText: string,
): Promise<AiFreeInfluence> {
  assertLoginCardForAi();
  assertAiDailyQuotaAvailable();
  const mode = getAiProviderMode();
  if (mode === 'off') return buildLocalAiFreeInfluence(task, actionText, anchorText);
  const context = buildAiFreeAnalysisPayload(task, actionText, anchorText);
  try {
    const options = { timeoutMs: AI_FREE_ANALYSIS_TIMEOUT_MS, throwOnRemoteFailure: true };
    const reply = await requestAiGoverned('ai_assist', context, options);
    return normalizeRemoteAiFreeInfluence(reply, task, actionText, anchorText);
  } catch (error) {
    const { reasonCode, status } = asAiProviderError(error);
    if (reasonCode === 'daily-quota-exceeded') throw error;
    const failure = formatAiProviderFailureMessage(error, { taskLabel: 'AI自由解析' });
    return buildLocalAiFreeInfluence(task, actionText, anchorText, { mode, failure, status });
  }
}
