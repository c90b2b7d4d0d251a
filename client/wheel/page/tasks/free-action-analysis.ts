// Who reads the player's strategies. The AI service connects itself here; while nobody does, a strategy is kept as
// it was written and changes no odds.
import { buildLocalAiFreeInfluence } from '../../../../game/ai/life/local-influence.ts';
import { messageOf } from '../../../../game/base/errors.ts';
import type { AiFreeInfluence } from '../../../../game/life-wheel/free-action/free-action-types.ts';
import type { WheelTask } from '../../../../game/life-wheel/types.ts';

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
