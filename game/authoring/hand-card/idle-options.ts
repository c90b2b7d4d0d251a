// Options that the editor offers for every tool of a kind, and that do nothing, or something else, with this one. The
// duel has its reasons; the author is told beside the option.
import { type JsonRecord, ownEntry } from '../../base/json.ts';
import { readNumber } from '../../base/numbers.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import type { EffectToolId } from '../character/tools.ts';

/**
 * Gives the words of each remark whose test holds, in table order, so several can come back at
 * once. A `modify_scale` aimed at self with `stage` 'outgoing' and `value` 0 gets two: `NO_FACTOR`
 * and the one about later attacks. A tool without an entry gets an empty list.
 */
export function listIdleOptions(effect: AtomicEffect): string[] {
  const remarks: readonly Remark[] = ownEntry(REMARKS, effect.tool) ?? [];
  return remarks.filter(([, holds]) => holds(effect.params, effect)).map(([words]) => words);
}

/**
 * The test takes the params first because many tests need nothing else; the effect follows for
 * those that look at its target.
 */
type Remark = readonly [words: string, holds: (params: JsonRecord, effect: AtomicEffect) => boolean];

/**
 * Compares without conversion, so the text '0' is not the number 0. A missing param matches only
 * where `undefined` is listed, as `selection_rule` does to count a missing `mode` as 'solo'; under
 * a negation, as with `pool`, a missing param makes the remark hold.
 */
const is = (params: JsonRecord, key: string, ...values: unknown[]): boolean => values.includes(params[key]);
/**
 * A missing factor counts as 1, so leaving the field out brings no remark. It returns a test,
 * which can stand in the table as it is or be called inside a larger condition.
 */
const isZero = (key: string) => (params: JsonRecord) => readNumber(params[key] ?? 1) === 0;
const aimsAway = (_params: JsonRecord, { target }: AtomicEffect): boolean => target !== 'self';

const NO_FACTOR = '倍率写 0 等于没写；要几乎没有伤害，请写 0.01';
/**
 * Shared by three tools. A missing `duration` counts as 0 and stays silent; 1 or more brings the
 * remark.
 */
const ONLY_NOTED: Remark = [
  '“作者持续回合记录”只是备注，效果到本回合为止',
  ({ duration }) => readNumber(duration ?? 0) > 0,
];

/**
 * For tools whose remark depends on no param and no target.
 */
const always = (): boolean => true;

/**
 * Built while the module loads, so the constants it uses must stand above it; `listIdleOptions`
 * may come earlier because it reads the table only when called. Under `modify_scale` the first two
 * tests exclude each other: 'ceRegen' is remarked on when aimed at self, every other stage when
 * aimed elsewhere.
 */
const REMARKS: Partial<Record<EffectToolId, readonly Remark[]>> = {
  pay_hp_cost: [['付出体力的总是自己，选敌方也一样', aimsAway]],
  set_counter: [
    [
      '只生效 1 回合的层数，来不及消耗就没有了；至少写 2',
      ({ durationRounds }) => readNumber(durationRounds ?? 0) === 1,
    ],
  ],
  selection_rule: [
    [
      '必须单独使用的牌，用不上“忽略选牌上限”和“不计入选牌数量”',
      (params) =>
        is(params, 'mode', 'solo', undefined) &&
        (params.ignoreSelectionLimit === true || params.doesNotCountTowardSelectionLimit === true),
    ],
  ],
  modify_damage: [
    [NO_FACTOR, isZero('multiplier')],
    [
      '改的总是自己这张牌的伤害，选敌方也一样',
      (params, effect) => aimsAway(params, effect) && !params.requiredTargetStatusId,
    ],
  ],
  modify_scale: [
    [
      '除了“咒力恢复”，只能改自己的，对敌方不起作用',
      (params, effect) => aimsAway(params, effect) && !is(params, 'stage', 'ceRegen'),
    ],
    [
      '“咒力恢复”只能压低敌方的，请把目标改成敌方',
      (params, effect) => !aimsAway(params, effect) && is(params, 'stage', 'ceRegen'),
    ],
    [NO_FACTOR, (params) => is(params, 'stage', 'outgoing', 'cardOutput') && isZero('value')(params)],
    [
      '“己方输出”管的是这张牌之后的攻击；要改这张牌，请选“卡牌输出”',
      (params) => is(params, 'stage', 'outgoing'),
    ],
    [
      '命中和闪避总是相加：0.5 就是提高 50%',
      (params) => is(params, 'stage', 'hitRate', 'evasion') && !is(params, 'stacking', 'add'),
    ],
    [
      '“启用距离调整”只在结算字段选“距离调整”时有用',
      (params) => params.rangeAdjustment === true && !is(params, 'stage', 'rangeAdjustment'),
    ],
    ONLY_NOTED,
  ],
  modify_weight: [ONLY_NOTED],
  adjust_action_resource: [
    [
      '两种减伤只能改自己的，对敌方不起作用',
      (params, effect) => aimsAway(params, effect) && authoredText(params.resource).startsWith('incomingHp'),
    ],
    [
      '只在审判或赞德洛的规则里有用',
      (params) => is(params, 'resource', 'evidencePressure', 'defensePressure', 'jackpotGauge'),
    ],
    ONLY_NOTED,
  ],
  unlock_card_pool: [
    ['只对自己起作用', aimsAway],
    ['自创手札用不上“明确卡牌列表”，请选“全角色特殊手札池”', (params) => !is(params, 'pool', 'specialHand')],
    [
      '勾选后免费的是这张牌本身，下一回合不再调取',
      (params) => is(params, 'pool', 'specialHand') && params.freeUse === true,
    ],
    [
      '总是在下一回合调取一张，只能用一回合',
      ({ delayRounds, duration }) => readNumber(delayRounds ?? 0) > 1 || readNumber(duration ?? 0) > 1,
    ],
  ],
  branch_on_value: [['只记下比较的结果，别的效果用不到；要按条件生效，请在那个效果里填“条件”', always]],
  delegate_control: [['只挂上“控制权委托”的状态，双方照旧各出各的牌', always]],
  end_delegation: [['只解除“控制权委托”的状态，双方照旧各出各的牌', always]],
  schedule_effect: [
    [
      '没有这种资源：请写体力、咒力、稳定度或领域负荷',
      (params) =>
        is(params, 'scheduledTool', 'adjust_resource') &&
        !is(params, 'resource', 'hp', 'ce', 'stability', 'domainLoad'),
    ],
  ],
};
