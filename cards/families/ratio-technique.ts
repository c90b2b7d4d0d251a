// 芬斯卓: marks weak points, and strikes where they are.
import { atLeast, attack, family, needs, scale, support } from '../form.ts';

/**
 * Gathers and spends one resource, ratioWeakpoint: 十划 adds 2 at once, 七三 adds 1 only when it hits,
 * and 拆墙 costs 2. One 十划 or two landed cuts therefore pay for one 拆墙. 加班 stays outside that loop:
 * from round 4 it scales outgoing damage by 1.45, which alone would turn a base of 60 into 87.
 */
export default family('ratio_technique', [
  support({
    id: 'ratio_measure',
    name: '十划',
    summary: '把对方从头到脚分成十份，记住第七份。塔维森弱点 +2。',
    ce: 14,
    tags: ['支援', '增益'],
    special: { tacticalResourceKind: 'ratioWeakpoint', tacticalResourceGain: 2 },
  }),
  attack({
    id: 'ratio_seven_three',
    name: '七三',
    summary: '刀落在第七份上。打中后塔维森弱点 +1；弱点越多，砍得越重，也越挡不住。',
    ce: 28,
    damage: 40,
    scaling: 'careful',
    aim: 'melee',
    mixed: true,
    tags: ['近身', '刀'],
    special: { tacticalResourceKind: 'ratioWeakpoint', tacticalResourceGain: 1, resourceGainTiming: 'onHit' },
  }),
  attack({
    id: 'ratio_collapse',
    name: '拆墙',
    summary: '墙也有第七份。消耗 2 层塔维森弱点，把墙打下来；没有砸中，碎块也会伤到人。',
    ce: 46,
    damage: 60,
    scaling: 'careful',
    aim: 'area',
    source: '群体攻击',
    mixed: true,
    tags: ['环境', '封锁'],
    special: { tacticalResourceKind: 'ratioWeakpoint', tacticalResourceCost: 2 },
  }),
  support({
    id: 'ratio_overtime',
    name: '加班',
    summary: '第四回合起可用。下班时间过了，不必再省力气：本回合的下一次攻击，伤害提高 45%。',
    ce: 22,
    risk: 'medium',
    tags: ['支援', '增益', '束缚'],
    effects: [scale('outgoing', 1.45)],
    atomic: [needs(atLeast('round', 4), '还没有到下班时间')],
  }),
]);
