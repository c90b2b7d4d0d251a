// 埃斯特: five lengths of a rope that puts out techniques and never grows back. The less is left, the closer he stands.
import { attack, defense, evade, family, opponentStatus, scale, tool } from '../form.ts';

/**
 * These three cost no `ce`, because the rope is their price. `drisquane_skipping` names its length
 * in `drisquaneCost`; for the two attacks the 1 and the 2 appear here in the summaries alone, and
 * editing that text changes no cost. A scale of 0.55 leaves 55% of the damage, hence the 45% in
 * the text.
 */
const rope = family('drisquane', [
  attack({
    id: 'drisquane_restraint',
    name: '绕一圈',
    summary: '老家的人编了十一年，这一下用掉两年多。德里斯 -1；命中本人后对方伤害降低 20%，到下一回合为止。',
    ce: 0,
    damage: 36,
    scaling: 'fist',
    aim: 'shot',
    weight: 3,
    tags: ['咒具', '束缚'],
    effects: [opponentStatus({ id: 'drisquaneTied', label: '被绳子绕住', rounds: 2, outgoingScale: 0.8 })],
  }),
  attack({
    id: 'drisquane_technique_break',
    name: '抽灭',
    summary: '一声脆响，术式和一截绳子同时没了。德里斯 -2；命中本人后对方伤害降低 45%，到下一回合为止。',
    ce: 0,
    ap: 2,
    damage: 52,
    scaling: 'fist',
    aim: 'shot',
    risk: 'high',
    weight: 4,
    tags: ['咒具', '打断', '封锁'],
    effects: [opponentStatus({ id: 'drisquaneTorn', label: '术式中断', rounds: 2, outgoingScale: 0.55 })],
  }),
  defense({
    id: 'drisquane_skipping',
    name: '跳绳',
    summary: '绳子抡成一个球，什么都进不来，他顺便数到了一百。德里斯 -1；格挡 58，本回合受到的必中伤害减半。',
    ce: 0,
    block: 58,
    tags: ['咒具', '防御', '格挡'],
    special: { drisquaneCost: 1 },
    effects: [scale('sureHit', 0.5)],
  }),
]);

/**
 * `estravo_ever_closer` adds 25 - 5 × length: nothing with all five lengths, 15 with two left, 25
 * with none, so 28 becomes 53 at most. The offset is five lengths times 5 and has to change with
 * either. The card reads the rope but uses none of it.
 */
const footwork = family('estravo_evasion', [
  defense({
    id: 'estravo_offbeat_step',
    name: '慢半拍',
    summary: '对方算准了他的下一步，他还在倒时差。格挡 38，本回合闪避提高 18%。',
    ce: 20,
    block: 38,
    tags: ['防御', '闪身', '移动'],
    effects: [evade(0.18)],
  }),
  attack({
    id: 'estravo_ever_closer',
    name: '越站越近',
    summary: '绳子不够长的部分，用胳膊补。德里斯每少一截，基础伤害 +5。',
    ce: 30,
    damage: 28,
    scaling: 'fist',
    aim: 'melee',
    weight: 4,
    tags: ['体术', '近身'],
    atomic: [
      tool('compute_action_value', {
        field: 'damage',
        mode: 'add',
        offset: 25,
        multiplier: -5,
        sourceA: 'counter',
        sourceANamespace: 'drisquane',
        sourceACounterId: 'length',
      }),
    ],
  }),
]);

export default [...rope, ...footwork];
