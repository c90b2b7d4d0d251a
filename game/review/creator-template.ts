// A sketch of a wheel game of one's own, from a handful of parameters. It is shown to authors and connected to
// nothing.
import { clamp } from '../base/numbers.ts';

export interface CreatorTemplateParams {
  templateName: string;
  /**
   * Used twice: limited to 1 to 6 as the wheel count of the profile node, and unchanged as the
   * attribute count. A value of 9 gives 6 wheels and 9 attributes.
   */
  baseAttributeCount: number;
  gradeCount: number;
  majorEventCount: number;
  /**
   * Passed on as the base rate without a range check; the multipliers stand beside it and are not
   * applied here.
   */
  deathRate: number;
  /**
   * Adds a faction node just before the grade node, making eight nodes of seven.
   */
  factionMode: boolean;
  /**
   * When on, the death multipliers are 0.35 for high strength and 1.4 for low; when off, both are
   * 1.
   */
  hiddenWeight: boolean;
  finalEvaluation: boolean;
}

/**
 * Builds plain data and changes nothing outside; the result holds the given parameters object
 * itself, not a copy.
 */
export function buildCreatorTemplatePreview(parameters: CreatorTemplateParams) {
  const { baseAttributeCount, gradeCount, majorEventCount, deathRate } = parameters;
  const { factionMode, hiddenWeight, finalEvaluation } = parameters;
  // Changes the last node's title only; that node is present either way.
  const ending = finalEvaluation ? '后续评价 + 末尾固定事件' : '末尾固定事件';
  return {
    schema: 'vesk-wheel-template-preview',
    version: 1,
    mode: 'debug-prototype',
    note: '该 JSON 只用于创作者模式原型预览，不接入当前玄契转盘正式流程。',
    templateName: parameters.templateName,
    parameters,
    generated: {
      mainFlow: [
        { id: 'identity', type: 'wheel', title: '身份/出身' },
        { id: 'profile', type: 'group', title: '人设补充', wheelCount: clamp(baseAttributeCount, 1, 6) },
        { id: 'attributes', type: 'scoreGroup', title: '基础属性', attributeCount: baseAttributeCount },
        { id: 'abilityFlavor', type: 'group', title: '能力风味', hiddenWeight },
        ...(factionMode ? [{ id: 'faction', type: 'stateWheel', title: '阵营分歧' }] : []),
        { id: 'grade', type: 'computedGrade', title: '等级区间判定', gradeCount },
        { id: 'events', type: 'timeline', title: '大事件', eventCount: majorEventCount },
        { id: 'ending', type: 'final', title: ending },
      ],
      hiddenState: ['strengthScore', 'faction', 'dead', 'skipPeriods', 'finalSequenceStarted'],
      validationRules: [
        '每个节点必须有默认出口或终止出口。',
        '死亡结果只能进入最终序列，不能继续进入普通战斗节点。',
        '阵营锁定后不能被后续普通节点反复覆盖。',
        '所有条件引用的隐藏变量必须先由前置节点写入。',
        '最终固定事件必须排在评价之后。',
      ],
      suggestedWeights: {
        baseDeathRate: deathRate,
        highStrengthDeathMultiplier: hiddenWeight ? 0.35 : 1,
        lowStrengthDeathMultiplier: hiddenWeight ? 1.4 : 1,
      },
    },
  };
}
