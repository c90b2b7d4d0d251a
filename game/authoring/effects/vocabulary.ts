// The words by which a sentence names its moment and its target, and the guide that teaches them.
import { copyJson } from '../../base/json.ts';
import type { AtomicTarget, AtomicTrigger } from '../../duel/atomic-effects/tools.ts';

/**
 * Ties several written words to one value; the type parameter lets the compiler reject a row whose
 * value is no known trigger or target.
 */
export interface AliasGroup<Value extends string> {
  value: Value;
  aliases: readonly string[];
}

/** In both tables the earlier row wins, wherever in the sentence its word stands. */
export const TRIGGER_SYNTAX: readonly AliasGroup<AtomicTrigger>[] = [
  { value: 'on-hit', aliases: ['命中后', '命中时', '击中后'] },
  { value: 'on-miss', aliases: ['未命中时', '落空时'] },
  { value: 'pre-damage', aliases: ['伤害前', '攻击前', '出手前'] },
  { value: 'post-damage', aliases: ['伤害后', '攻击后', '结算后'] },
  { value: 'turn-start', aliases: ['回合开始', '回合初'] },
  { value: 'turn-end', aliases: ['回合结束', '回合末'] },
];

/**
 * 所有敌方 and 敌方全体 both contain 敌方, so the row for all enemies has to stay above the one for a single
 * opponent; swapped, either phrase would also fit 'opponent' first.
 */
export const TARGET_SYNTAX: readonly AliasGroup<AtomicTarget>[] = [
  { value: 'all-enemies', aliases: ['所有敌方', '全体敌方', '敌方全体'] },
  { value: 'opponent', aliases: ['敌方', '对方', '敌人', '目标'] },
  { value: 'self', aliases: ['自身', '自己', '己方'] },
];

/**
 * Each text opens with an alias from the trigger table, such as 命中后 or 回合结束, so a renamed alias
 * must be changed here too. The two counter sentences name no target.
 */
const SYNTAX_EXAMPLES = [
  {
    id: 'status-opponent',
    label: '敌方状态与承伤',
    text: '命中后，使敌方获得灼烧，持续2回合，受到伤害提高20%。',
  },
  {
    id: 'status-self',
    label: '自身状态与增伤',
    text: '伤害前，自己获得专注，持续2回合，造成伤害提高30%。',
  },
  { id: 'counter-gain', label: '增加计数', text: '伤害后获得1层瑟珀球，上限3层。' },
  { id: 'counter-lose', label: '减少计数', text: '回合结束失去1层瑟珀球。' },
] as const;

/**
 * The alias rows come straight from the tables, so a new word shows up by itself; the actions and
 * guidance are prose to be kept in step by hand.
 */
const SYNTAX_GUIDE = {
  schema: 'vesk.custom-effect-syntax-guide.v1',
  formula: '触发时机 + 目标 + 效果动作 + 数值或持续时间',
  triggers: TRIGGER_SYNTAX,
  targets: TARGET_SYNTAX,
  deterministicActions: [
    '状态及持续回合',
    '承受伤害提高',
    '造成伤害提高',
    '命中率提高',
    '闪避提高',
    '增加或减少层数计数',
  ],
  examples: SYNTAX_EXAMPLES,
  guidance: [
    '一条主要效果写一句；多个效果用句号或换行拆开。',
    '明确写出触发时机、目标、数字、持续回合或层数上限。',
    '未直接匹配的片段只会进入受限 AI 补全，不会被当作已执行。',
  ],
};

export type ChineseEffectSyntaxGuide = typeof SYNTAX_GUIDE;

export function getChineseEffectSyntaxGuide(): ChineseEffectSyntaxGuide {
  // The constant holds the very tables, so returning it directly would let a caller's edit reach
  // them.
  return copyJson(SYNTAX_GUIDE);
}
