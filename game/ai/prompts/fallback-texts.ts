// What stands in for a model's reply when none was asked or none answered, and the feature has no text of its own.
import type { AiTemplateId } from '../types.ts';
import { buildLocalBattleNarrationFallback, buildLocalLifeNarrativeFallback } from './local-texts.ts';

const ACTION_IS_KEPT = 'AI 未调用。本地 fallback 仅保留玩家行动文字，不改变当前合法结果。';
const FRAGMENTS_ARE_KEPT = 'AI 未调用。本地规则会保留未解决的原子效果片段。';

const TEXTS: Readonly<Record<AiTemplateId, string | ((context: object) => string)>> = {
  life_narrative: buildLocalLifeNarrativeFallback,
  article_summary: buildLocalLifeNarrativeFallback,
  battle_narration: buildLocalBattleNarrationFallback,
  combat_explanation: 'AI 未调用。本地解释：当前结果只来自战斗规则、资源变化、领域状态和已选择手札。',
  beta_feedback_summary: 'AI 未调用。本地 feedback 摘要只保留测试备注、导出摘要和最近日志，不包含 API Key。',
  ai_free_analysis: ACTION_IS_KEPT,
  ai_assist: ACTION_IS_KEPT,
  duel_analysis: FRAGMENTS_ARE_KEPT,
  duel_character_assist: FRAGMENTS_ARE_KEPT,
  duel_atomic_effect_resolution: FRAGMENTS_ARE_KEPT,
  duel_oc_effect_interpretation: FRAGMENTS_ARE_KEPT,
};

export function buildLocalAiFallbackText(templateId: AiTemplateId, context: object): string {
  const text = TEXTS[templateId];
  return typeof text === 'string' ? text : text(context);
}
