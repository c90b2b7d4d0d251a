// 博斯特: nails first, then whatever the nails are stuck in.
import { attack, family } from '../form.ts';

/**
 * Stacks nailMarks on the opponent and spends them: 打钉 adds 1 only when it hits, 共鸣 costs 1 and 簪爆
 * costs 2, so three landed nails pay for one of each. Besides damage, 共鸣 drains 18 ce and 簪爆 takes
 * 8 stability. The cards must name the same tacticalResourceKind to share the stack.
 */
export default family('straw_doll_technique', [
  attack({
    id: 'straw_doll_nail',
    name: '打钉',
    summary: '用锤子把钉子打过去。打中后钉痕 +1。',
    ce: 14,
    damage: 26,
    scaling: 'careful',
    aim: 'shot',
    mixed: true,
    risk: 'low',
    tags: ['投射'],
    special: { tacticalResourceKind: 'nailMarks', tacticalResourceGain: 1, resourceGainTiming: 'onHit' },
  }),
  attack({
    id: 'straw_doll_resonance',
    name: '共鸣',
    summary: '钉子落在草人身上，疼的是对方，躲不开。消耗 1 层钉痕，并打散对方的咒力。',
    ce: 32,
    damage: 36,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    ceDamage: 18,
    tags: ['牵制'],
    special: { tacticalResourceKind: 'nailMarks', tacticalResourceCost: 1 },
  }),
  attack({
    id: 'straw_doll_hairpin',
    name: '簪爆',
    summary: '留在对方身上的钉子一起炸开。消耗 2 层钉痕，并动摇对方的咒力稳定。',
    ce: 40,
    damage: 58,
    scaling: 'careful',
    aim: 'area',
    stabilityDamage: 8,
    tags: ['爆破'],
    special: { tacticalResourceKind: 'nailMarks', tacticalResourceCost: 2 },
  }),
]);
