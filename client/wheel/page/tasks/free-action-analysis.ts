// Who reads the player's strategies. The AI service connects itself here; if it never does, a strategy is kept as it
// was written and changes no odds.
import { buildLocalAiFreeInfluence } from '../../../../game/ai/life/local-influence.ts';
import { type AiMode, readAiMode } from '../../../../game/ai/modes.ts';
import { messageOf } from '../../../../game/base/errors.ts';
import type { AiFreeInfluence } from '../../../../game/life-wheel/free-action/free-action-types.ts';
import type { WheelTask } from '../../../../game/life-wheel/types.ts';
import { lookUp } from '../../../../game/registry/namespaces.ts';
import { persistentStore } from '../../../platform/storage.ts';
import { AI_PROVIDER_MODE_STORAGE_KEY } from '../../../platform/storage-keys.ts';

export interface AiFreeAnalyst {
  /** Fails when no model has read it. The signal is aborted once the player has written something else. */
  requestAiFreeInfluenceForTask(
    task: WheelTask,
    actionText: string,
    anchorText: string,
    signal: AbortSignal,
  ): Promise<AiFreeInfluence>;
  buildAiFreeAnalysisFailureMessage(error: unknown): string;
  getAiProviderMode(): AiMode;
}

export const aiFreeAnalyst: AiFreeAnalyst = {
  requestAiFreeInfluenceForTask: askOnceLoaded,
  buildAiFreeAnalysisFailureMessage: (error) => messageOf(error, '远端 AI 解析失败。'),
  getAiProviderMode: () => readAiMode(persistentStore.read(AI_PROVIDER_MODE_STORAGE_KEY)) ?? 'default',
};

export function connectAiFreeAnalyst(service: Partial<AiFreeAnalyst>): void {
  Object.assign(aiFreeAnalyst, service);
}

/** The wheel turns before the start-up has brought the AI and its prompts. A strategy for a model waits for them. */
async function askOnceLoaded(
  task: WheelTask,
  actionText: string,
  anchorText: string,
  signal: AbortSignal,
): Promise<AiFreeInfluence> {
  if (aiFreeAnalyst.getAiProviderMode() !== 'off') await lookUp('__VESK_RUN_RUNTIME_INIT__')?.();
  const { requestAiFreeInfluenceForTask: connected } = aiFreeAnalyst;
  return connected === askOnceLoaded
    ? buildLocalAiFreeInfluence(task, actionText, anchorText)
    : connected(task, actionText, anchorText, signal);
}
