// What a request answers when no model was asked and the feature brought no text of its own.
import { readKey } from '../../base/json.ts';
import type { AiTemplateId } from '../types.ts';
import { buildLocalBattleNarrationFallback, buildLocalLifeNarrativeFallback } from './local-texts.ts';

const ACTION_KEPT = 'AI 未调用。本地 fallback 仅保留玩家行动文字，不改变当前合法结果。';
const FRAGMENTS_KEPT = 'AI 未调用。本地规则会保留未解决的原子效果片段。';

const FALLBACK_TEXTS: Readonly<Record<AiTemplateId, string | ((context: unknown) => string)>> = {
  life_narrative: buildLocalLifeNarrativeFallback,
  article_summary: buildLocalLifeNarrativeFallback,
  battle_narration: buildLocalBattleNarrationFallback,
  combat_explanation: 'AI 未调用。本地解释：当前结果只来自战斗规则、资源变化、领域状态和已选择手札。',
  beta_feedback_summary: 'AI 未调用。本地 feedback 摘要只保留测试备注、导出摘要和最近日志，不包含 API Key。',
  ai_free_analysis: ACTION_KEPT,
  ai_assist: ACTION_KEPT,
  duel_analysis: FRAGMENTS_KEPT,
  duel_character_assist: FRAGMENTS_KEPT,
  duel_atomic_effect_resolution: FRAGMENTS_KEPT,
  duel_oc_effect_interpretation: FRAGMENTS_KEPT,
};

export function buildLocalAiFallbackText(templateId: string, context: unknown): string {
  const known = readKey(FALLBACK_TEXTS, templateId);
  const text = known ? FALLBACK_TEXTS[known] : 'AI 未调用，已使用本地规则 fallback。';
  return typeof text === 'string' ? text : text(context);
}
