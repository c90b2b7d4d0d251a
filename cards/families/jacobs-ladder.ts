// 特雷米克奥尔文 and her angel: the light burns cursed energy away and gathers, until the ladder brings all of it down.
// The rules add what it does to curses, vessels and summoners.
import {
  attack,
  changeResource,
  damagePerPoint,
  defense,
  empty,
  evade,
  FINISHER,
  family,
  opponentStatus,
  spend,
  support,
} from '../form.ts';

/**
 * Written out as a plain object because the ladder must read a counter under a given namespace.
 * The light is gathered under another name, `angelPurification`; the ladder works only as long as
 * both lead to the same count.
 */
const PURIFICATION = {
  namespace: 'angel_extinguishment',
  counterId: 'purification',
  label: '净化层数',
  max: 5,
};

/**
 * Three cards gather one layer each, so the ladder is at least three plays away from an empty
 * start.
 */
const gather = (layers: number) => changeResource('angelPurification', layers);

/**
 * The order within `angel_tormiden_ladder` matters. The damage is reckoned first, while the count
 * is whole: 3 layers give 115, 5 give 135. Then `spend` demands at least 3 and takes them, and
 * `empty` clears the other 2. With the spend in front, five layers would be read as two and the
 * bonus lost. In `angel_barrier_break`, ignoring 0.4 makes a block of 50 count as 30.
 */
export default family(
  'jacobs_ladder',
  [
    attack({
      id: 'angel_purifying_ray',
      name: '净化照射',
      summary: '光扫过去，墙上三十年的油烟也没了。净化层数 +1；对咒灵、受肉体和带着召唤物的人伤害提高 16%。',
      ce: 24,
      hitModifier: 0.08,
      damage: 48,
      scaling: 'raw',
      aim: 'shot',
      weight: 4,
      effects: [gather(1)],
    }),
    attack({
      id: 'angel_technique_extinguishment',
      name: '术式剥离',
      summary:
        '从一个角揭起，慢一点就不留胶。净化层数 +1；命中后削去对方的咒力，其咒力回流中断，到下一回合为止。',
      ce: 30,
      damage: 30,
      ceDamage: 20,
      scaling: 'raw',
      aim: 'shot',
      weight: 3,
      tags: ['压制', '封锁'],
      effects: [gather(1), opponentStatus({ id: 'ceRegenBlocked', label: '咒力回流断裂', rounds: 2 })],
    }),
    attack({
      id: 'angel_barrier_break',
      name: '结界破坏',
      summary: '号角只吹了一个音，还吹错了，墙照样倒。无视 40% 防御，并大幅加重对方的领域负荷。',
      ce: 34,
      damage: 32,
      scaling: 'raw',
      aim: 'area',
      domainPressure: 22,
      tags: ['打断'],
      special: { blockIgnoreRatio: 0.4 },
    }),
    defense({
      id: 'angel_wing_retreat',
      name: '天使之翼撤离',
      summary: '翅膀是天使的，恐高是她自己的。格挡 42，本回合闪避提高 14%；被贴身压制时两样都只剩一半多。',
      ce: 22,
      block: 42,
      tags: ['防御', '移动', '闪身'],
      effects: [evade(0.14)],
    }),
    support({
      id: 'angel_grace_before_meat',
      name: '饭前祷告',
      summary: '天使念到第二句，她已经在添饭了。回复体势，净化层数 +1。',
      ce: 32,
      healing: 16,
      tags: ['治疗', '回复'],
      effects: [gather(1)],
    }),
    attack({
      id: 'angel_tormiden_ladder',
      name: '雅各布天梯',
      summary:
        '云里放下一架梯子，只下不上。净化 3 层起可用，全部用掉，每多一层基础伤害 +10；对咒灵和受肉体更重。',
      ce: 80,
      ap: 2,
      damage: 115,
      scaling: 'raw',
      aim: 'area',
      risk: 'high',
      weight: 5,
      atomic: [damagePerPoint(PURIFICATION, 10, 3), spend(PURIFICATION, 3, FINISHER), empty(PURIFICATION)],
    }),
  ],
  // The rules differ in which of the three they ask for.
  ['angel_technique', 'tormiden_ladder', 'jacobs_ladder'],
);
