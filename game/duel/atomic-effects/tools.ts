// The vocabulary of authored card effects: when an effect runs, whom it
// addresses, and the tools that it may use.
import { keysOf } from '../../base/json.ts';

/**
 * The list serves the checks at run time and the type below, so a new trigger is added here once.
 * Tools declared without their own triggers accept it at once.
 */
export const ATOMIC_TRIGGERS = Object.freeze([
  'availability',
  'pre-damage',
  'on-hit',
  'on-miss',
  'post-damage',
  'before-receive-damage',
  'after-receive-damage',
  'turn-start',
  'turn-end',
  'summon-defeated',
] as const);
export type AtomicTrigger = (typeof ATOMIC_TRIGGERS)[number];

/**
 * `normalizeAtomicEffect` replaces a target outside this list with `self`.
 */
export const ATOMIC_TARGETS = Object.freeze(['self', 'opponent', 'all-enemies'] as const);
export type AtomicTarget = (typeof ATOMIC_TARGETS)[number];

export type AtomicToolCategory =
  | 'resource'
  | 'counter'
  | 'availability'
  | 'action'
  | 'damage'
  | 'hand'
  | 'control'
  | 'timer'
  | 'status'
  | 'summon'
  | 'event';

/**
 * `defaultTrigger` should be one of `triggers`; otherwise an effect that names no trigger would be
 * given one that validation then refuses for the same tool.
 */
export interface AtomicToolDefinition {
  /** As authors read it. */
  label: string;
  /** Of an effect that names none. */
  defaultTrigger: AtomicTrigger;
  /** The triggers at which the tool may run. */
  triggers: readonly AtomicTrigger[];
  category: AtomicToolCategory;
}

/**
 * For tools that decide whether a card can be played, and so have no use for the triggers after
 * the blow.
 */
const GATE = ['availability', 'pre-damage'] as const;

/**
 * The keys are the ids that authors write. An entry with only a label and a category defaults to
 * `post-damage` and accepts all ten triggers; the others narrow this. The table is built while the
 * module loads, so `ATOMIC_TRIGGERS` and `GATE` must stand above it, while the function `tool` is
 * hoisted and may stand below.
 */
export const ATOMIC_TOOL_DEFINITIONS = Object.freeze({
  adjust_resource: tool('调整资源', 'resource'),
  pay_hp_cost: tool('支付体力代价', 'resource', 'pre-damage', ['pre-damage']),
  set_counter: tool('设定计数器', 'counter'),
  adjust_counter: tool('增减计数器', 'counter'),
  consume_counter: tool('消耗计数器', 'counter', 'post-damage', ['post-damage']),
  selection_rule: tool('选牌关系', 'availability', 'availability', GATE),
  require_status: tool('要求状态', 'availability', 'availability', GATE),
  require_summon: tool('要求召唤单位', 'availability', 'availability', GATE),
  require_value: tool('要求数值条件', 'availability', 'availability', GATE),
  compute_action_value: tool('计算动作数值', 'action', 'pre-damage', ['pre-damage']),
  set_damage_policy: tool('设置伤害结算策略', 'damage', 'pre-damage', ['pre-damage']),
  set_action_mode: tool('切换动作形态', 'action', 'pre-damage', ['pre-damage']),
  register_counter_modifier: tool('登记计数器修正', 'counter'),
  set_action_order: tool('设置结算顺序', 'action', 'pre-damage', ['pre-damage']),
  modify_damage: tool('修改本次伤害', 'damage', 'pre-damage', ['pre-damage', 'before-receive-damage']),
  modify_scale: tool('修改战斗倍率', 'action'),
  modify_weight: tool('修改行动权重', 'action'),
  adjust_action_resource: tool('调整战斗阶段资源', 'resource'),
  unlock_card_pool: tool('解锁卡牌池', 'hand'),
  grant_temporary_technique_tag: tool('临时术式标签', 'hand', 'post-damage', ['availability', 'post-damage']),
  branch_on_value: tool('数值条件分支', 'control'),
  schedule_effect: tool('预约效果', 'timer'),
  advance_timer: tool('推进计时器', 'timer'),
  cancel_timer: tool('取消计时器', 'timer'),
  add_status: tool('添加状态', 'status'),
  add_computed_status: tool('添加公式状态', 'status'),
  remove_status: tool('移除状态', 'status'),
  modify_status: tool('修改状态', 'status'),
  grant_card: tool('获得卡牌', 'hand'),
  discard_card: tool('弃置卡牌实例', 'hand'),
  remove_card: tool('移除卡牌', 'hand'),
  transform_card: tool('变换卡牌', 'hand'),
  summon_unit: tool('召唤单位', 'summon', 'post-damage', ['post-damage']),
  update_summon: tool('修改召唤物', 'summon'),
  destroy_summon: tool('消灭召唤物', 'summon'),
  recall_summon: tool('收回召唤物', 'summon'),
  delegate_control: tool('委托控制', 'control'),
  end_delegation: tool('结束委托', 'control'),
  emit_battle_event: tool('战斗事件', 'event'),
  set_targeting: tool('设置目标范围', 'action', 'pre-damage', ['pre-damage']),
  set_combat_range: tool('调整战斗距离', 'action', 'pre-damage', ['pre-damage']),
});
export type AtomicToolId = keyof typeof ATOMIC_TOOL_DEFINITIONS;

export const ATOMIC_TOOL_IDS = Object.freeze(keysOf(ATOMIC_TOOL_DEFINITIONS));

/**
 * Authored ids can be any text. Asking for own keys keeps words such as `constructor`, which every
 * plain object inherits, from passing as tools.
 */
function isAtomicTool(id: string): id is AtomicToolId {
  return Object.hasOwn(ATOMIC_TOOL_DEFINITIONS, id);
}

/**
 * The lookup for ids that may be unknown. It answers `undefined` instead of throwing, so callers
 * choose their own fallback or report the id.
 */
export function findAtomicTool(id: string): AtomicToolDefinition | undefined {
  return isAtomicTool(id) ? ATOMIC_TOOL_DEFINITIONS[id] : undefined;
}

function tool(
  label: string,
  category: AtomicToolCategory,
  defaultTrigger: AtomicTrigger = 'post-damage',
  triggers: readonly AtomicTrigger[] = ATOMIC_TRIGGERS,
): AtomicToolDefinition {
  // The triggers are copied before they are frozen, so definitions that were given the same list,
  // such as `GATE`, do not share it and the caller's array stays as it was.
  return Object.freeze({ label, defaultTrigger, triggers: Object.freeze([...triggers]), category });
}
