// The Chinese words for when an effect runs, whom it addresses and what its conditions compare.
import type { AtomicTarget, AtomicTrigger } from '../../duel/atomic-effects/tools.ts';

export const TRIGGER_LABELS: Readonly<Record<AtomicTrigger, string>> = {
  availability: '可用性',
  'pre-damage': '伤害前',
  'on-hit': '命中后',
  'on-miss': '未命中时',
  'post-damage': '伤害后',
  'before-receive-damage': '承伤前',
  'after-receive-damage': '承伤后',
  'turn-start': '回合开始',
  'turn-end': '回合结束',
  'summon-defeated': '召唤物被击败时',
};

export const TARGET_LABELS: Readonly<Record<AtomicTarget, string>> = {
  self: '己方',
  opponent: '敌方',
  'all-enemies': '全体敌方',
};

export const OPERATOR_LABELS = {
  '>=': '大于等于',
  '>': '大于',
  '<=': '小于等于',
  '<': '小于',
  '==': '等于',
} as const;
export type ConditionOperator = keyof typeof OPERATOR_LABELS;

/** A condition may also read a counter, for which there is no word. */
export const CONDITION_SOURCE_LABELS = {
  round: '当前回合',
  'self.hpRatio': '己方体力比例',
  'self.ceRatio': '己方咒力比例',
  'opponent.hpRatio': '敌方体力比例',
  'opponent.ceRatio': '敌方咒力比例',
  'selection.count': '本次选牌数量',
} as const;
