// Who reads the player's strategies. The AI service connects itself here; while nobody does, a strategy is kept as
// it was written and changes no odds.
import { messageOf } from '../../../../game/base/errors.ts';
import { AI_FREE_BOUNDARY_TEXT } from '../../../../game/life-wheel/constants.ts';
import { normalizeAiFreeText } from '../../../../game/life-wheel/free-action/free-action.ts';
import type { AiFreeInfluence } from '../../../../game/life-wheel/free-action/free-action-types.ts';
import type { WheelTask } from '../../../../game/life-wheel/types.ts';
import { createEmptyAiFreeBias } from '../../../../game/state/story-flags.ts';

export interface AiFreeAnalyst {
  /** Fails where the player can help it: without a login card, or when the day's requests are used up. */
  requestAiFreeInfluenceForTask(
    task: WheelTask,
    actionText: string,
    anchorText: string,
  ): Promise<AiFreeInfluence>;
  buildAiFreeAnalysisFailureMessage(error: unknown): string;
}

export const aiFreeAnalyst: AiFreeAnalyst = {
  requestAiFreeInfluenceForTask: async (...strategy) => buildLocalAiFreeInfluence(...strategy),
  buildAiFreeAnalysisFailureMessage: (error) => messageOf(error, '远端 AI 解析失败。'),
};

export function connectAiFreeAnalyst(service: Partial<AiFreeAnalyst>): void {
  Object.assign(aiFreeAnalyst, service);
}

/** What a strategy comes to when no AI has read it. `provider` is the AI mode of now. */
export function buildLocalAiFreeInfluence(
  task: WheelTask,
  actionText: string,
  anchorText: string,
  provider = 'off',
): AiFreeInfluence {
  return {
    text: normalizeAiFreeText(actionText),
    tags: [],
    weightBias: createEmptyAiFreeBias(),
    summary: 'AI 未调用：已保留玩家行动文字，正式结果仍按当前合法转盘结果结算。',
    anchorText: normalizeAiFreeText(anchorText),
    taskNodeId: task.nodeId,
    taskTitle: task.title ?? '',
    remoteAnalysis: {
      source: 'local_fallback',
      provider,
      model: 'local-rule-fallback',
      confidence: 'low',
      systemUnderstanding: [],
      futureInfluence: [],
      expansionHooks: [],
      riskControl: '本地 fallback 不会改写当前结果。',
      boundary: AI_FREE_BOUNDARY_TEXT,
      rawSummary: '',
    },
  };
}
