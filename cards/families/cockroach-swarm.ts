// 克罗萨布: one is called and a houseful comes. The swarm is seeded, doubled, and let loose in the dark.
import {
  atLeast,
  attack,
  below,
  counter,
  damagePerPoint,
  defense,
  empty,
  evade,
  FINISHER,
  family,
  gain,
  hurtLater,
  needs,
  summon,
} from '../form.ts';

/**
 * The ceiling and the doubling steps below depend on each other. The step for 6 has no upper
 * bound, so a swarm of 9 also gains 6 and is cut from 15 to 12. With a ceiling of 16, a swarm of 7
 * would stop at 13 instead of 14, so more steps would be needed.
 */
const SWARM = counter('cockroach_count', '虫口', 12);

/** From the top down, so that no step meets a number that an earlier one has doubled. */
const DOUBLING = [6, 5, 4, 3, 2, 1].map((count) =>
  gain(SWARM, count, { when: [atLeast(SWARM, count), ...(count < 6 ? [below(SWARM, count + 1)] : [])] }),
);

/**
 * Two cards seed the swarm by 1 each; doubling alone cannot start it, as none of its steps matches
 * 0. For `cockroach_lights_out` the third argument of `damagePerPoint` is the number that adds
 * nothing: 6 gives 180, 9 gives 210, 12 gives 240. It must stay equal to the 6 in `needs`, and
 * `empty` comes after the damage has read the count.
 */
export default family('cockroach_swarm', [
  summon({
    id: 'cockroach_first',
    name: '只有一只',
    summary:
      '看见一只的时候，大家都这么说。放出一窝，四回合内每回合咬人，无视 50% 防御，可以越放越多。虫口 +1。',
    ce: 22,
    hitModifier: 0.15,
    unit: { id: 'cockroach_nest', name: '一窝蟑螂', hp: 20, damage: 28, blockIgnoreRatio: 0.5, rounds: 4 },
    weight: 4,
    atomic: [gain(SWARM, 1)],
  }),
  attack({
    id: 'cockroach_egg_case',
    name: '一粒红豆',
    summary: '落进领口的那一粒，不是红豆。虫口 +1；命中后对方下一回合再失去 28 点体势。',
    ce: 20,
    damage: 56,
    scaling: 'raw',
    aim: 'shot',
    hitModifier: 0.1,
    risk: 'low',
    weight: 3,
    atomic: [gain(SWARM, 1), hurtLater({ label: '孵出来了', rounds: 1, damage: 28 })],
  }),
  attack({
    id: 'cockroach_houseful',
    name: '挪开冰箱',
    summary: '有些东西不挪开，日子本来还能过。虫口翻倍，最多 12。',
    ce: 34,
    damage: 70,
    scaling: 'raw',
    aim: 'area',
    source: '群体攻击',
    weight: 4,
    atomic: DOUBLING,
  }),
  defense({
    id: 'cockroach_slipper',
    name: '拖鞋底下',
    summary: '拍得很准，抬起来什么也没有。格挡 52，本回合闪避提高 20%。',
    ce: 22,
    block: 52,
    tags: ['防御', '闪身'],
    effects: [evade(0.2)],
  }),
  attack({
    id: 'cockroach_lights_out',
    name: '关灯',
    summary: '墙的颜色动了起来。虫口达到 6 时全部放出，躲不开；每多一点虫口，基础伤害再 +10。',
    ce: 70,
    ap: 3,
    damage: 180,
    scaling: 'raw',
    aim: 'area',
    sureHit: true,
    risk: 'high',
    weight: 5,
    atomic: [needs(atLeast(SWARM, 6), '虫口还不到 6', FINISHER), damagePerPoint(SWARM, 10, 6), empty(SWARM)],
  }),
]);
