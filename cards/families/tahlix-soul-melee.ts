// 布伦沃: fists, and cursed energy that arrives half a beat after them.
import { attack, family, scale, support } from '../form.ts';

/**
 * Of what the summaries promise, the 15% of melee_chain_pressure is an effect written here: a
 * factor of 1.15, which alone would turn a 28 into 32.2. The 35% and the floor of 8 points of
 * impact_timing_window stand here as summary text only, so rewording that sentence changes no
 * number.
 */
export default family('tahlix_soul_melee', [
  attack({
    id: 'divergent_fist_delay',
    name: '逕庭拳',
    summary: '拳头先到，咒力晚半拍再到一次，顺带动摇对方的咒力稳定。',
    ce: 16,
    damage: 28,
    scaling: 'fist',
    aim: 'melee',
    stabilityDamage: 5,
    risk: 'low',
    tags: ['体术', '近身'],
  }),
  attack({
    id: 'melee_chain_pressure',
    name: '连续打击',
    summary: '一拳接一拳，不让人喘气。本回合的下一次攻击，伤害提高 15%。',
    ce: 20,
    damage: 24,
    scaling: 'fist',
    aim: 'melee',
    risk: 'low',
    tags: ['体术', '近身', '压制'],
    effects: [scale('outgoing', 1.15)],
  }),
  attack({
    id: 'ce_burst_strike',
    name: '咒力爆发打击',
    summary: '把咒力都压进一拳，打中时一起放开。自己的领域负荷略微上升。',
    ce: 48,
    damage: 46,
    scaling: 'fist',
    aim: 'melee',
    tags: ['体术', '近身', '爆发'],
  }),
  support({
    id: 'impact_timing_window',
    name: '爆发窗口',
    summary: '拳头和咒力总会在某个瞬间碰到一起。本回合的下一次近身打击，伤害提高 35%，至少多 8 点。',
    ce: 18,
    risk: 'medium',
    tags: ['支援', '增益', '黑闪'],
  }),
]);
