// The tools that a player's card may use, in the order in which the editor offers them. The form, the check, the
// one-line syntax, the repair and what the AI is told all follow this table.
import type { AtomicToolId } from '../../../duel/atomic-effects/tools.ts';
import { USUAL_COUNTER_CAP } from '../../../duel/counters/definitions.ts';
import { OPERATOR_LABELS } from '../labels.ts';
import { checkbox, line, number, select, type ToolRow } from './fields.ts';
import { FORMULA_FIELDS } from './formula.ts';

/**
 * Describes each tool as data: a help text, sometimes a fixed timing, and the fields that its
 * parameters must fit. The catalogue in tools.ts walks the rows in their written order, adds the
 * duel's label and freezes the result, and the effect check reads its fields from there. A key,
 * range or option written here is therefore both a form control and a rule for authored effects.
 * Field lists that several tools share, such as this counter address, are spread into their rows,
 * so one edit reaches all of them.
 */
const COUNTER_ADDRESS = [
  line('namespace', '计数器命名空间', 'custom'),
  line('counterId', '计数器 ID', 'custom_counter'),
];
/**
 * Shared by `consume_counter`, `require_status` and `require_value`, the tools that can make a
 * card unavailable and also offer `hideWhenUnavailable`. Both switches start out off, and an
 * effect may omit them.
 */
const HAND_POLICY = [
  checkbox('guaranteedWhenAvailable', '满足时本轮保底加入手牌'),
  checkbox('removeWhenUnavailable', '失效后清理保留牌'),
];

/** The duel knows three more, which only its own cards use. */
export type EffectToolId = Exclude<
  AtomicToolId,
  'require_summon' | 'set_damage_policy' | 'grant_temporary_technique_tag'
>;

/**
 * The Record type demands a row for every EffectToolId, so a tool new to the duel must be given a
 * row or excluded above. A select without a preset must be named by the effect: `resource` in
 * `adjust_resource` has none, whereas `basis` falls back to `flat`. Narrowing a range or removing
 * an option or field makes effects that still use it fail the check. A row with no fields, such as
 * `end_delegation`, accepts no parameters. `timing` guides the editor; the check takes valid
 * triggers from the duel.
 */
export const TOOL_ROWS: Readonly<Record<EffectToolId, ToolRow>> = {
  adjust_resource: {
    help: '增减体力、咒力、稳定度或领域负荷。',
    fields: [
      select('resource', '资源', {
        hp: '体力',
        ce: '咒力',
        stability: '稳定度（百分比）',
        domainLoad: '领域负荷',
      }),
      number('amount', '固定变化量', 10, [-9999, 9999]),
      select('basis', '比例基准', { flat: '仅固定值', max: '最大值', current: '当前值' }, 'flat'),
      number('ratio', '按基准比例变化', 0, [-1, 1], 0.01),
    ],
  },
  pay_hp_cost: {
    help: '发动时扣除固定或比例体力。该工具固定在伤害前结算。',
    timing: 'pre-damage',
    fields: [
      number('amount', '固定体力', 0, [0, 9999]),
      number('ratio', '最大体力比例', 0, [0, 0.95], 0.01),
      checkbox('nonlethal', '至少保留 1 体力', true),
    ],
  },
  set_counter: {
    help: '创建或覆盖一个会在状态栏显示的中文计数器。',
    fields: [
      ...COUNTER_ADDRESS,
      line('label', '中文名称', '自定义层数'),
      number('value', '设为', 1, [0, 999]),
      number('max', '上限', USUAL_COUNTER_CAP, [1, 999]),
      number('activationDelayRounds', '延迟生效回合', 0, [0, 20]),
      number('durationRounds', '生效持续回合（0=不限）', 0, [0, 99]),
    ],
  },
  adjust_counter: {
    help: '给指定计数器增减层数。',
    fields: [
      ...COUNTER_ADDRESS,
      line('label', '中文名称', '自定义层数'),
      number('amount', '变化量', 1, [-999, 999]),
      number('max', '上限', USUAL_COUNTER_CAP, [1, 999]),
    ],
  },
  consume_counter: {
    help: '消耗指定层数；不足时整张牌不会执行。该工具在命中结算后扣除。',
    timing: 'post-damage',
    fields: [
      ...COUNTER_ADDRESS,
      line('label', '中文名称', '自定义层数'),
      number('amount', '消耗层数', 1, [1, 999]),
      checkbox('hideWhenUnavailable', '不足时从手牌池隐藏'),
      ...HAND_POLICY,
    ],
  },
  selection_rule: {
    help: '声明单独使用、冲突组或允许指定冲突组共同选择；客户端与联机权威端共用。',
    timing: 'pre-damage',
    fields: [
      select(
        'mode',
        '规则',
        { solo: '必须单独使用', 'conflict-group': '同组互斥', 'permit-conflict-group': '允许同组并用' },
        'solo',
      ),
      line('groupId', '冲突组 ID', 'custom_conflict_group'),
      line('reason', '不可用提示', '所选手牌存在冲突'),
      checkbox('ignoreSelectionLimit', '忽略选牌上限'),
      checkbox('doesNotCountTowardSelectionLimit', '不计入选牌数量'),
    ],
  },
  require_status: {
    help: '发动前要求指定目标存在状态；可在行动结算后消费该状态。',
    timing: 'pre-damage',
    fields: [
      line('statusId', '状态 ID', 'custom_ready'),
      checkbox('consumeAfterUse', '使用后消费'),
      line('reason', '缺少状态提示', '前置状态未满足'),
      checkbox('hideWhenUnavailable', '缺少时从手牌池隐藏'),
      ...HAND_POLICY,
    ],
  },
  require_value: {
    help: '把回合、选牌数量或受控资源比较作为整张牌的发动门槛。',
    timing: 'pre-damage',
    fields: [
      select(
        'source',
        '读取值',
        {
          round: '当前回合',
          'selection.count': '本次选牌数量',
          'self.hpRatio': '自身体力比例',
          'self.ceRatio': '自身咒力比例',
          'opponent.hpRatio': '敌方体力比例',
          'opponent.ceRatio': '敌方咒力比例',
        },
        'round',
      ),
      select('operator', '比较', OPERATOR_LABELS, '>='),
      number('threshold', '阈值', 1, [-99999, 99999], 0.01),
      line('reason', '不可用提示', '数值条件未满足'),
      checkbox('hideWhenUnavailable', '不满足时从手牌池隐藏'),
      ...HAND_POLICY,
    ],
  },
  compute_action_value: {
    help: '用受限面板公式写入费用、伤害、防御或本次攻防修正；不执行任意表达式。',
    timing: 'pre-damage',
    fields: [
      select(
        'field',
        '写入字段',
        {
          costCe: 'CE 费用',
          apCost: 'AP 费用',
          damage: '伤害',
          block: '防御',
          evasionBonus: '闪避加成',
          hitRateModifier: '命中修正',
          incomingHpScale: '本次承伤倍率',
        },
        'damage',
      ),
      select(
        'mode',
        '写入方式',
        { set: '覆盖', multiply: '乘算', add: '相加', min: '取较小', max: '取较大' },
        'set',
      ),
      ...FORMULA_FIELDS,
      checkbox('finalFormula', '替换普通面板缩放'),
      checkbox('affectedByEfficiency', '费用仍受效率调整'),
      checkbox('applyGlobalCostModifiers', '费用仍受六眼等全局修正', true),
    ],
  },
  set_action_mode: {
    help: '在受控条件满足时把同一张牌切换为攻击、支援、防御或资源形态，并同步伤害与命中配置。',
    timing: 'pre-damage',
    fields: [
      select(
        'cardType',
        '动作类型',
        { attack: '攻击', support: '支援', defense: '防御', resource: '资源' },
        'support',
      ),
      number('damage', '基础伤害', 0, [0, 99999]),
      select(
        'accuracyProfile',
        '命中配置',
        { none: '无需命中', technique_projectile: '术式投射', technique_area: '术式范围', melee: '近战' },
        'none',
      ),
      checkbox('evasionAllowed', '允许闪避'),
    ],
  },
  register_counter_modifier: {
    help: '把正式计数器直接映射为结算钩子修正，不创建战斗 Buff 镜像。',
    fields: [
      ...COUNTER_ADDRESS,
      select(
        'hook',
        '结算钩子',
        {
          persistent: '持续读取',
          'incoming-damage': '承伤计算',
          'outgoing-damage': '伤害计算',
          'hit-rate': '命中计算',
          evasion: '闪避计算',
        },
        'persistent',
      ),
      line('label', '中文名称', '计数器修正'),
      select(
        'field',
        '写入字段',
        {
          outgoingScale: '伤害倍率',
          incomingHpScale: '承伤倍率',
          hitRateModifier: '命中修正',
          evasionBonus: '闪避加成',
        },
        'incomingHpScale',
      ),
      number('offset', '基础偏移', 1, [-10, 10], 0.01),
      number('perCounter', '每层变化', 0, [-10, 10], 0.01),
      number('minimum', '下限', 0, [-10, 10], 0.01),
      number('maximum', '上限', 5, [-10, 10], 0.01),
      checkbox('inactiveWhenZero', '零层时移除', true),
    ],
  },
  set_action_order: {
    help: '声明同一批己方锁定手牌内的通用结算优先级；数值越小越先执行。',
    timing: 'pre-damage',
    fields: [number('priority', '优先级', 0, [-1000, 1000])],
  },
  modify_damage: {
    help: '乘算、加算或赋予穿透。该工具固定在伤害前结算。',
    timing: 'pre-damage',
    fields: [
      number('multiplier', '伤害倍率', 1.2, [0, 5], 0.05),
      number('flat', '固定追加', 0, [-999, 999]),
      number('penetrationRatio', '最低穿透率', 0, [0, 0.9], 0.05),
      number('penetrationAdd', '追加穿透率', 0, [0, 0.9], 0.05),
      line('requiredTargetStatusId', '要求目标状态 ID（空=不限）'),
    ],
  },
  modify_scale: {
    help: '修改输出、承伤、命中、闪避、领域或距离等受控结算倍率。',
    fields: [
      select('stage', '结算字段', {
        outgoing: '己方输出',
        incomingHp: '承受体力伤害',
        incomingCe: '承受咒力伤害',
        sureHit: '必中倍率',
        domainPressure: '领域压力',
        domainLoad: '领域负荷',
        cardOutput: '卡牌输出',
        blockIgnore: '格挡穿透',
        evasion: '闪避',
        hitRate: '命中',
        ceRegen: '咒力恢复',
        rangeAdjustment: '距离调整',
      }),
      number('value', '数值', 1, [-10, 10], 0.01),
      select(
        'stacking',
        '叠加方式',
        { multiply: '乘算', add: '相加', max: '取较大', replace: '覆盖' },
        'multiply',
      ),
      checkbox('rangeAdjustment', '启用距离调整'),
      number('rangeAdjustmentDamageScale', '多目标伤害倍率', 0.6, [0, 3], 0.05),
      number('duration', '作者持续回合记录', 0, [0, 99]),
    ],
  },
  modify_weight: {
    help: '调整己方或敌方指定行动族的本轮选择权重。',
    fields: [
      select('family', '行动族', {
        initiative: '先手',
        melee: '近战',
        technique: '术式',
        summon: '召唤',
        support: '支援',
        resource: '资源',
        defense: '防御',
        domain: '领域',
        finisher: '终结',
      }),
      number('delta', '权重变化', 0, [-20, 20], 0.05),
      number('duration', '作者持续回合记录', 0, [0, 99]),
    ],
  },
  adjust_action_resource: {
    help: '调整审判压力、赞德洛概率、减伤上限等行动阶段资源。',
    fields: [
      select('resource', '阶段资源', {
        incomingHpReductionCap: '本轮减伤上限',
        incomingHpReductionCapFromBloodHpCost: '赤血体力代价减伤系数',
        evidencePressure: '证据压力',
        defensePressure: '辩护压力',
        jackpotGauge: '赞德洛概率',
      }),
      number('amount', '变化量', 0, [-9999, 9999], 0.01),
      number('duration', '作者持续回合记录', 0, [0, 99]),
    ],
  },
  unlock_card_pool: {
    help: '解锁明确卡牌，或预约下一回合从特殊手札池调取卡牌。',
    fields: [
      select('pool', '卡池', { explicit: '明确卡牌列表', specialHand: '全角色特殊手札池' }, 'explicit'),
      line('cardIds', '卡牌 ID（逗号分隔）'),
      checkbox('freeUse', '本次免费打出'),
      number('delayRounds', '延迟回合', 0, [0, 20]),
      number('duration', '有效回合', 0, [0, 99]),
    ],
  },
  branch_on_value: {
    help: '记录条件分支结果，可供后续效果与日志判断。',
    fields: [
      select('source', '读取值', {
        'self.hpRatio': '己方体力比例',
        'self.ceRatio': '己方咒力比例',
        'opponent.hpRatio': '敌方体力比例',
        round: '当前回合',
      }),
      select('operator', '比较', OPERATOR_LABELS),
      number('threshold', '阈值', 0.5, [0, 9999], 0.01),
    ],
  },
  schedule_effect: {
    help: '在若干回合后执行一个资源或状态效果。',
    fields: [
      line('timerId', '计时器 ID', 'custom_timer'),
      number('delayRounds', '延迟回合', 1, [1, 20]),
      select('scheduledTool', '到期效果', {
        adjust_resource: '调整资源',
        add_status: '添加状态',
        emit_battle_event: '战斗事件',
      }),
      line('resource', '资源/状态 ID', 'hp'),
      number('amount', '数值', 10, [-9999, 9999]),
      line('label', '显示文字', '预约效果'),
    ],
  },
  advance_timer: {
    help: '让指定计时器更快到期。',
    fields: [line('timerId', '计时器 ID', 'custom_timer'), number('amount', '推进回合', 1, [1, 20])],
  },
  cancel_timer: {
    help: '取消尚未触发的预约。',
    fields: [line('timerId', '计时器 ID', 'custom_timer')],
  },
  add_status: {
    help: '添加带层数、持续时间和攻防倍率的状态。',
    fields: [
      line('statusId', '状态 ID', 'custom_status'),
      line('label', '中文名称', '自定义状态'),
      number('value', '层数/数值', 1, [0, 999]),
      number('rounds', '持续回合', 2, [1, 99]),
      number('outgoingScale', '伤害倍率', 1, [0, 5], 0.05),
      number('incomingHpScale', '承伤倍率', 1, [0, 3], 0.05),
      number('incomingCeScale', '承受咒力伤害倍率', 1, [0, 3], 0.05),
      number('techniqueWeightScale', '术式手牌权重倍率', 1, [0.1, 2], 0.01),
      number('domainLoadScale', '领域负荷倍率', 1, [0, 3], 0.01),
      number('hitRateModifier', '命中修正', 0, [-1, 1], 0.01),
      number('evasionBonus', '闪避加成', 0, [-1, 1], 0.01),
      number('expiresAfterRounds', '明确到期轮数（0=按持续回合）', 0, [0, 99]),
      checkbox('applyOnMiss', '未命中仍施加'),
      number('roundsOnMiss', '未命中持续回合', 1, [1, 99]),
      line('opponentSelectedTag', '对方选牌标签（空=不限）'),
      number('roundsOnOpponentSelected', '命中选牌标签时持续回合', 1, [1, 99]),
      number('activationDelayRounds', '延迟生效回合', 0, [0, 20]),
      checkbox('durationStartsNextRound', '完整持续后续回合'),
      select(
        'stacking',
        '重复状态规则',
        { refresh: '刷新为本次持续时间', max: '保留较长持续时间', add: '叠加数值并刷新' },
        'refresh',
      ),
    ],
  },
  add_computed_status: {
    help: '使用受限面板公式计算一个状态字段，适合随角色能力变化的攻防状态。',
    fields: [
      line('statusId', '状态 ID', 'custom_computed_status'),
      line('label', '中文名称', '公式状态'),
      number('rounds', '持续回合', 1, [1, 99]),
      select(
        'field',
        '公式写入字段',
        {
          value: '数值',
          outgoingScale: '伤害倍率',
          incomingHpScale: '承伤倍率',
          hitRateModifier: '命中修正',
          evasionBonus: '闪避加成',
        },
        'value',
      ),
      ...FORMULA_FIELDS,
      number('activationDelayRounds', '延迟生效回合', 0, [0, 20]),
      number('expiresAfterRounds', '明确到期轮数（0=按持续回合）', 0, [0, 99]),
      select('stacking', '重复状态规则', { refresh: '刷新', add: '叠加' }, 'refresh'),
    ],
  },
  remove_status: {
    help: '移除指定状态；可声明未命中也执行。',
    fields: [line('statusId', '状态 ID', 'custom_status'), checkbox('applyOnMiss', '未命中仍移除')],
  },
  modify_status: {
    help: '修改指定状态的层数或持续回合。',
    fields: [
      line('statusId', '状态 ID', 'custom_status'),
      number('amount', '层数变化', 1, [-999, 999]),
      number('rounds', '至少持续', 2, [1, 99]),
    ],
  },
  grant_card: {
    help: '把既有卡牌模板加入目标手牌。',
    fields: [line('cardId', '卡牌 ID')],
  },
  discard_card: {
    help: '按 cardInstanceId 弃置当前手牌中的确切实例，联机时保持权威身份。',
    fields: [line('cardInstanceId', '卡牌实例 ID')],
  },
  remove_card: {
    help: '从目标手牌移除指定卡牌。',
    fields: [line('cardId', '卡牌 ID')],
  },
  transform_card: {
    help: '把一张手牌替换为另一模板。',
    fields: [line('cardId', '原卡牌 ID'), line('replacementCardId', '新卡牌 ID')],
  },
  summon_unit: {
    help: '创建可加入召唤物池的战场单位。该工具在本次行动结算后创建单位。',
    timing: 'post-damage',
    fields: [
      line('summonId', '召唤物 ID', 'custom_summon'),
      line('name', '名称', '自定义召唤物'),
      number('maxHp', '体力', 120, [1, 99999]),
      number('attack', '攻击', 30, [0, 999]),
      number('defense', '防御', 10, [0, 999]),
      number('durationRounds', '持续回合（0=永久）', 0, [0, 99]),
    ],
  },
  update_summon: {
    help: '回复或修改指定召唤物的攻防。',
    fields: [
      line('summonId', '召唤物 ID', 'custom_summon'),
      number('hpDelta', '体力变化', 0, [-9999, 9999]),
      number('attackDelta', '攻击变化', 0, [-999, 999]),
      number('defenseDelta', '防御变化', 0, [-999, 999]),
    ],
  },
  destroy_summon: {
    help: '令指定召唤物退场。',
    fields: [line('summonId', '召唤物 ID', 'custom_summon')],
  },
  recall_summon: {
    help: '收回己方召唤物并记录回收。',
    fields: [line('summonId', '召唤物 ID', 'custom_summon')],
  },
  delegate_control: {
    help: '把目标的临时控制权交给指定阵营。',
    fields: [
      select('controllerSide', '控制方', { self: '己方', opponent: '敌方', neutral: '中立' }),
      number('rounds', '持续回合', 1, [1, 20]),
    ],
  },
  end_delegation: {
    help: '立即结束临时控制。',
    fields: [],
  },
  emit_battle_event: {
    help: '向状态栏与回合纪要发出一条结构化事件。',
    fields: [line('eventId', '事件 ID', 'custom_event'), line('label', '显示文字', '特殊效果发动')],
  },
  set_targeting: {
    help: '把本次动作设为单体、全体敌方或存在敌方战场单位时的全体攻击。',
    timing: 'pre-damage',
    fields: [
      select(
        'scope',
        '目标范围',
        { single: '单体', 'all-enemies': '全体敌方', 'all-enemies-if-units': '存在敌方战场单位时全体' },
        'single',
      ),
      number('damageScale', '逐目标伤害倍率', 1, [0, 5], 0.05),
    ],
  },
  set_combat_range: {
    help: '在伤害前切换到指定距离，并清除声明的压制状态 ID。',
    timing: 'pre-damage',
    fields: [
      select('range', '目标距离', { close: '近距离', medium: '中距离', far: '远距离' }, 'medium'),
      line('clearStatusIds', '清除状态 ID（逗号分隔）'),
      line('label', '日志名称', '距离调整'),
    ],
  },
};
