// 韦克斯穆尔, the sword teacher: every guard settles his 架势, and the stance answers with one cut.
import { attack, changeResource, defense, family, scale, selfStatus } from '../form.ts';

/**
 * Feeds a stance with guards and spends it on one heavy cut. 第一课 gives 2, 拔刀防御 and 道场规矩 give 1
 * each, and 不外传 costs 3, so one 第一课 and one 拔刀防御 are enough for it. Two smaller families follow,
 * and the module exports the three as one list.
 */
const school = family('simple_domain_sword', [
  defense({
    id: 'wexmoor_stance_reset',
    name: '第一课',
    summary: '两脚与肩同宽：这一课他教了二十年，没有第二课。格挡 38，架势 +2。',
    ce: 16,
    block: 38,
    weight: 4,
    tags: ['防御'],
    special: { wexmoorStanceGain: 2 },
    effects: [changeResource('stability', 0.04)],
  }),
  attack({
    id: 'wexmoor_draw_defense',
    name: '拔刀防御',
    summary: '刀只出鞘一半，对方的手正好放在那一半上。攻击的同时格挡 18，架势 +1。',
    ce: 22,
    damage: 30,
    block: 18,
    scaling: 'careful',
    aim: 'melee',
    weight: 4,
    tags: ['防御', '近身'],
    special: { wexmoorStanceGain: 1 },
  }),
  attack({
    id: 'wexmoor_counter_slash',
    name: '不外传',
    summary: '看过这一刀的人都签了字，或者签不了字。消耗 3 点架势，命中提高 15%。',
    ce: 44,
    ap: 2,
    damage: 75,
    scaling: 'careful',
    aim: 'melee',
    hitModifier: 0.15,
    risk: 'high',
    weight: 6,
    tags: ['近身', '反击'],
    requirements: { domainActive: 'any' },
    special: { wexmoorStanceCost: 3 },
  }),
  defense({
    id: 'wexmoor_simple_domain_guard',
    name: '道场规矩',
    summary: '进来先脱鞋，领域也一样。格挡 48，架势 +1；对方有领域在即时格挡更高，必中伤害只剩 42%。',
    ce: 22,
    block: 48,
    tags: ['防御', '格挡'],
    special: { wexmoorStanceGain: 1 },
  }),
]);

/**
 * 站我后面 feeds the same stance through wexmoorStanceGain, so its point counts towards the cost of
 * 不外传 in the family above; 请同学配合 neither adds nor spends. The incoming scale of 0.9 is the 10% in
 * the text: 40 damage would become 36.
 */
const teacher = family('wexmoor_guard', [
  defense({
    id: 'wexmoor_ally_guard',
    name: '站我后面',
    summary: '他横出一只胳膊，带学生过马路用的也是这只。格挡 40，架势 +1；到下一回合为止受伤减少 10%。',
    ce: 24,
    block: 40,
    tags: ['防御', '掩护'],
    special: { wexmoorStanceGain: 1 },
    effects: [selfStatus({ id: 'wexmoorCovering', label: '不能退', rounds: 2, incomingHpScale: 0.9 })],
  }),
  attack({
    id: 'wexmoor_demonstration',
    name: '请同学配合',
    summary: '他说这里是常见的错误，然后砍在那里。无视 30% 防御。',
    ce: 28,
    damage: 42,
    scaling: 'careful',
    aim: 'melee',
    weight: 3,
    tags: ['近身'],
    special: { blockIgnoreRatio: 0.3 },
  }),
]);

/**
 * Although this is an attack, its effect protects the one who plays it: sure-hit damage received
 * this turn is scaled by 0.6, so 50 would become 30.
 */
const master = family('high_level_anti_domain', [
  attack({
    id: 'anti_domain_cut_the_seam',
    name: '沿虚线剪开',
    summary: '再大的结界也有收口的地方。大幅加重对方的领域负荷，本回合受到的必中伤害降低 40%。',
    ce: 26,
    damage: 28,
    scaling: 'careful',
    aim: 'shot',
    domainPressure: 20,
    tags: ['打断'],
    effects: [scale('sureHit', 0.6)],
  }),
]);

/**
 * Spreading keeps this a flat list of cards. A family that is declared above but not added here
 * never leaves the module.
 */
export default [...school, ...teacher, ...master];
