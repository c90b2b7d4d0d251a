// 祖布伦 cooks with a burning sword: 火候 rises by ones and twos, and the last cut is best at exactly four.
import {
  atLeast,
  attack,
  below,
  counter,
  defense,
  empty,
  FINISHER,
  family,
  gain,
  hurtLater,
  needs,
  opponentStatus,
  tool,
} from '../form.ts';

/**
 * The maximum lies above the best value of 4, so overshooting is possible: 大火 at 3 leads to 5, and
 * 又一个鞘 brings it back to 4.
 */
const HEAT = counter('zubrenn_heat', '火候', 6);

/**
 * 起锅 pairs "at least 4" with "below 5" to single out exactly 4 among whole points: there 80
 * becomes 112, while 3, 5 and 6 leave it at 80. 又一个鞘 uses a negative gain rather than spend,
 * because spend is also a gate and would refuse the block at 0. The wound of 小火 uses its label as
 * timer id, so a second one before the first falls due restarts the wait instead of adding another
 * 8.
 */
const blade = family('zubrenn_flame_blade', [
  attack({
    id: 'zubrenn_low_flame',
    name: '小火',
    summary: '刀口只有一圈蓝边，外面看不出什么。火候 +1；命中后对方下一回合再失去 8 点体势。',
    ce: 18,
    hitModifier: 0.15,
    damage: 38,
    scaling: 'careful',
    aim: 'melee',
    risk: 'low',
    weight: 3,
    tags: ['近身'],
    atomic: [gain(HEAT, 1), hurtLater({ label: '焖透', rounds: 1, damage: 8 })],
  }),
  attack({
    id: 'zubrenn_high_flame',
    name: '大火',
    summary: '火苗蹿到二楼，二楼伸出来一串馒头。一刀扫过一大片，火候 +2。',
    ce: 32,
    damage: 40,
    scaling: 'careful',
    aim: 'area',
    weight: 4,
    atomic: [gain(HEAT, 2)],
  }),
  defense({
    id: 'zubrenn_sheathe',
    name: '又一个鞘',
    summary: '用刀鞘接下这一击，顺便压压火：本月第九个。格挡 52，火候 -1。',
    ce: 18,
    block: 52,
    tags: ['防御', '格挡'],
    atomic: [gain(HEAT, -1)],
  }),
  attack({
    id: 'zubrenn_serve',
    name: '起锅',
    summary: '早一刻不熟，晚一刻要挨家里说。火候 3 起可用，用后清零；正好是 4 时，伤害提高 40%。',
    ce: 52,
    ap: 2,
    damage: 80,
    scaling: 'careful',
    aim: 'melee',
    hitModifier: 0.1,
    risk: 'high',
    weight: 5,
    tags: ['近身'],
    atomic: [
      needs(atLeast(HEAT, 3), '火候不到', FINISHER),
      tool('modify_damage', { multiplier: 1.4 }, { when: [atLeast(HEAT, 4), below(HEAT, 5)] }),
      empty(HEAT),
    ],
  }),
]);

/**
 * The smoke neither reads nor changes HEAT, so it can be played without upsetting a count of 4.
 * Its -0.12 is a change to the hit rate, not a factor.
 */
const household = family('ostrevin_zubrenn_flame_blade', [
  attack({
    id: 'ostrevin_zubrenn_smoke',
    name: '没开油烟机',
    summary: '家里聚餐，大家都是哭着吃完的。命中本人后对方被呛到：命中降低 12%，到下一回合为止。',
    ce: 18,
    damage: 26,
    scaling: 'careful',
    aim: 'shot',
    risk: 'low',
    tags: ['牵制'],
    effects: [opponentStatus({ id: 'zubrennSmoke', label: '呛到', rounds: 2, hitRateModifier: -0.12 })],
  }),
]);

export default [...blade, ...household];
