// A free action, read by a model.
import { buildAiFreeAnalysisPayload } from '../../../game/ai/life/free-action-context.ts';
import { normalizeRemoteAiFreeInfluence } from '../../../game/ai/life/free-action-reply.ts';
import { buildLocalAiFreeInfluence } from '../../../game/ai/life/local-influence.ts';
import { asAiProviderError, gateMessageOf } from '../../../game/ai/replies/error.ts';
import type { AiFreeInfluence } from '../../../game/life-wheel/free-action/free-action-types.ts';
import type { WheelTask } from '../../../game/life-wheel/types.ts';
import { AI_FREE_ANALYSIS_TIMEOUT_MS } from '../limits.ts';
import { formatAiProviderFailureMessage } from '../service/failure-messages.ts';
import { assertLoginCardForAi } from '../service/identity.ts';
import { requestAiGoverned } from '../service/pipeline.ts';
import { getAiProviderMode } from '../service/provider-settings.ts';
import { assertAiDailyQuotaAvailable } from '../service/quota.ts';

/** Fails when no model has read it: whether to ask again or to go on without is for the player to say. */
export async function requestAiFreeInfluenceForTask(
  task: WheelTask,
  actionText: string,
  anchorText: string,
  signal?: AbortSignal,
): Promise<AiFreeInfluence> {
  // Login and quota are checked before the mode, so they also apply to the local reading, and
  // their errors leave unwrapped because the try block starts later.
  assertLoginCardForAi();
  assertAiDailyQuotaAvailable();
  // The one case with a local result: the AI is switched off. A failed request does not lead here.
  if (getAiProviderMode() === 'off') return buildLocalAiFreeInfluence(task, actionText, anchorText);
  const context = buildAiFreeAnalysisPayload(task, actionText, anchorText);
  const options = { timeoutMs: AI_FREE_ANALYSIS_TIMEOUT_MS, throwOnRemoteFailure: true, signal };
  try {
    const reply = await requestAiGoverned('ai_assist', context, options);
    // Inside the try block, so a reply that cannot be normalized is reported like a failed
    // request.
    return normalizeRemoteAiFreeInfluence(reply, task, actionText, anchorText);
  } catch (error) {
    // An error with a gate message is passed on as it is, which keeps its type and reason code for
    // the caller. The others become a message for the player, with the original as cause.
    if (gateMessageOf(asAiProviderError(error))) throw error;
    const message = formatAiProviderFailureMessage(error, { taskLabel: 'AI自由解析' });
    throw new Error(message, { cause: error });
  }
}
