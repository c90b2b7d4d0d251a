// 柯特罗: 苍 and 赫 gather what 茈 spends.
import { attack, defense, family, gain, scale, spend } from '../form.ts';

/**
 * Unlike most counters in these families, this one is given no ceiling here.
 */
const BLUE = { namespace: 'limitless', counterId: 'blue', label: '溟蓝' };
const PERMIT = { namespace: 'limitless', counterId: 'purple_ready', label: '萨尔蒙许可' };

/**
 * `spatial_hollow_purple` takes two plays of 苍 and one of 赫, in whatever order, as they fill
 * separate counters. That is 36 + 36 + 48 = 120 `ce` before its own 140. Ignoring half the defence
 * makes a block of 60 count as 30. For `spatial_inviolable` the scale is what still comes through:
 * 0.45 lets 45 of 100 pass, the 55% less of the summary.
 */
export default family('limitless', [
  attack({
    id: 'spatial_blue_resource',
    name: '苍',
    summary: '把空间捏成一个点，人会自己过去。溟蓝 +1。',
    ce: 36,
    damage: 34,
    scaling: 'raw',
    aim: 'shot',
    tags: ['吸引', '控制'],
    atomic: [gain(BLUE, 1)],
  }),
  attack({
    id: 'spatial_red_reversal',
    name: '赫',
    summary: '反过来，把人推出去，并动摇对方的咒力稳定。得到萨尔蒙许可。',
    ce: 48,
    damage: 46,
    scaling: 'raw',
    aim: 'shot',
    stabilityDamage: 8,
    tags: ['击退'],
    atomic: [gain(PERMIT, 1)],
  }),
  attack({
    id: 'spatial_hollow_purple',
    name: '茈',
    summary: '苍和赫碰在一起，路上的东西都不见了。消耗 2 层溟蓝和萨尔蒙许可，无视对方一半的防御。',
    ce: 140,
    ap: 2,
    damage: 148,
    scaling: 'raw',
    aim: 'shot',
    source: '穿透攻击',
    risk: 'critical',
    weight: 1.1,
    tags: ['远程'],
    atomic: [spend(BLUE, 2), spend(PERMIT, 1)],
    special: { blockIgnoreRatio: 0.5 },
    requirements: { blocksOnHardClosePressure: true, requiresLimitlessBlueRedConvergence: true },
  }),
  defense({
    id: 'spatial_inviolable',
    name: '不可侵',
    summary: '最后一步永远走不完。本回合受到的体势伤害降低 55%。',
    ce: 64,
    risk: 'medium',
    tags: ['防御', '减伤'],
    effects: [scale('incomingHp', 0.45)],
  }),
]);
