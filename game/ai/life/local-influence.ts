// What a free action comes to when no model has read it: it is kept as it was written, and changes no odds.
import { AI_FREE_BOUNDARY_TEXT } from '../../life-wheel/constants.ts';
import { buildAiFreeInfluence, normalizeAiFreeText } from '../../life-wheel/free-action/free-action.ts';
import type { AiFreeInfluence } from '../../life-wheel/free-action/free-action-types.ts';
import type { WheelTask } from '../../life-wheel/types.ts';
import { createEmptyAiFreeBias } from '../../state/story-flags.ts';
import type { AiMode } from '../modes.ts';
import { redactAiSecrets } from '../replies/redaction.ts';

/** Why no model has. It is stored with the life. */
export interface Unread {
  mode: AiMode;
  failure: string;
  status?: number | undefined;
}

export function buildLocalAiFreeInfluence(
  task: WheelTask,
  actionText: string,
  anchorText: string,
  { mode, failure, status }: Unread = { mode: 'off', failure: 'mode:off' },
): AiFreeInfluence {
  return buildAiFreeInfluence(task, actionText, normalizeAiFreeText(anchorText), {
    text: actionText,
    tags: [],
    weightBias: createEmptyAiFreeBias(),
    summary: 'AI 未调用：已保留玩家行动文字，正式结果仍按当前合法转盘结果结算。',
    remoteAnalysis: {
      source: 'local_fallback',
      provider: mode,
      model: 'local-rule-fallback',
      confidence: 'low',
      systemUnderstanding: [],
      futureInfluence: [],
      expansionHooks: [],
      riskControl: '本地 fallback 不会改写当前结果。',
      boundary: AI_FREE_BOUNDARY_TEXT,
      rawSummary: '',
      failures: [redactAiSecrets(failure)],
      statuses: status ? [status] : [],
    },
  });
}
