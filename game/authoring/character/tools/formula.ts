// The one formula that a card may use, as the fields that fill it in. No free expression is ever evaluated:
// offset + multiplier × A^a × B^b × base^growth, held between minimum and maximum.
import { type EffectToolField, line, number, select } from './fields.ts';

const GROWING_SOURCES = {
  'self.cursedEnergyScore': '自身咒力量系数',
  'self.controlScore': '自身咒力操控系数',
  'self.controlLevel': '自身咒力操控等级',
  'self.efficiencyScore': '自身咒力效率系数',
  'self.martialScore': '自身体术系数',
  'self.counter': '自身计数器',
  'selection.count': '本次选牌数量',
  round: '当前回合',
};
const FORMULA_SOURCE_OPTIONS = { constant: '常量 1', ...GROWING_SOURCES };

export const FORMULA_FIELDS: readonly EffectToolField[] = [
  select('sourceA', '数值源 A', FORMULA_SOURCE_OPTIONS, 'constant'),
  line('sourceANamespace', 'A 计数器命名空间'),
  line('sourceACounterId', 'A 计数器 ID'),
  number('sourceAExponent', 'A 次方', 1, [-4, 4], 0.1),
  select('sourceB', '数值源 B', FORMULA_SOURCE_OPTIONS, 'constant'),
  line('sourceBNamespace', 'B 计数器命名空间'),
  line('sourceBCounterId', 'B 计数器 ID'),
  number('sourceBExponent', 'B 次方', 1, [-4, 4], 0.1),
  select('growthSource', '指数增长源', { none: '不使用', ...GROWING_SOURCES }, 'none'),
  line('growthNamespace', '增长计数器命名空间'),
  line('growthCounterId', '增长计数器 ID'),
  number('growthBase', '指数增长底数', 1, [0, 10], 0.01),
  number('multiplier', '乘数', 1, [-9999, 9999], 0.001),
  number('offset', '偏移', 0, [-9999, 9999], 0.001),
  number('minimum', '下限', 0, [-99999, 99999], 0.001),
  number('maximum', '上限', 99999, [-99999, 99999], 0.001),
];
