// Which tools might say what the local rules did not understand. The AI may choose among these only.
import { distinct } from '../../base/lists.ts';
import type { AtomicToolId } from '../../duel/atomic-effects/tools.ts';

export function candidateToolsFor(text: string): AtomicToolId[] {
  const tools = AMBIGUOUS_CANDIDATES.filter(([keywords]) => keywords.test(text)).flatMap(
    ([, named]) => named,
  );
  return tools.length > 0 ? distinct(tools) : ['emit_battle_event'];
}

const AMBIGUOUS_CANDIDATES: readonly (readonly [keywords: RegExp, tools: readonly AtomicToolId[]])[] = [
  [/复制|替换|改写|变换/, ['transform_card', 'emit_battle_event']],
  [/召唤|式神|单位|咒灵/, ['summon_unit', 'update_summon', 'destroy_summon', 'recall_summon']],
  [
    /状态|效果|强化|弱化|增益|减益|标记/,
    ['add_status', 'add_computed_status', 'modify_status', 'remove_status'],
  ],
  [/卡牌|手牌|弃置/, ['grant_card', 'discard_card', 'remove_card', 'transform_card']],
  [/体势|体力|生命|血量|失血|自损|牺牲|hp/i, ['pay_hp_cost', 'adjust_resource']],
  [/咒力|蓝耗|(?<![a-z\d])ce(?![a-z\d])|资源|回复|恢复/i, ['adjust_resource']],
  [
    // Each 消耗 looks for a quote only as far as the next, so that no stretch is searched twice.
    /层|计数|积蓄|蓄积|热量|印记|充能|消耗(?:(?!消耗).)*?[「『]/s,
    ['set_counter', 'adjust_counter', 'consume_counter', 'register_counter_modifier'],
  ],
  [
    /伤害|增伤|减伤|穿透|倍率|格挡|防御|攻击力/,
    ['modify_damage', 'compute_action_value', 'add_status', 'add_computed_status'],
  ],
  [
    /需要|不足|至少|至多|不能使用|不可使用|可用|门槛|要求/,
    ['require_value', 'require_status', 'selection_rule'],
  ],
  [/选择|选牌|单独打出|共同打出|同时打出|行动顺序|出手顺序/, ['selection_rule', 'set_action_order']],
  [/延迟|下回合|预约|计时|轮后|回合后/, ['schedule_effect', 'advance_timer', 'cancel_timer']],
  [/形态|模式|范围|单体|群体|距离|近战|远程/, ['set_action_mode', 'set_targeting', 'set_combat_range']],
  [/接管|代打|委托控制|控制权/, ['delegate_control', 'end_delegation']],
  [/事件|触发|记录/, ['emit_battle_event']],
];
