// 奎拉米: four lucky beasts, none of which comes twice before all have come. Then the day is good for anything.
import type { Counter } from '../form/atomic-tools.ts';
import {
  attack,
  below,
  changeResource,
  counter,
  defense,
  FINISHER,
  family,
  gain,
  HIDDEN,
  needs,
  opponentStatus,
  selfStatus,
  spend,
} from '../form.ts';

/**
 * The four counters are the whole memory of the round: 0 means the beast is still to come, 1 that
 * it has been. Their ids must differ, or one beast would shut out another.
 */
const MAGPIE = counter('beasts_magpie', '喜鹊来过', 1);
const LION = counter('beasts_lion', '石狮来过', 1);
const CARP = counter('beasts_carp', '锦鲤来过', 1);
const TORTOISE = counter('beasts_tortoise', '老龟来过', 1);

/**
 * The condition and the mark belong together. At 0 the card passes and sets the counter to 1; from
 * then on `below(beast, 1)` refuses it until something spends that point. Without the gain a beast
 * could come again at once.
 */
const takesItsTurn = (beast: Counter) => [needs(below(beast, 1), '这一轮它已经来过', HIDDEN), gain(beast, 1)];

/**
 * `beasts_good_day` is the one card here that opens the round again. It spends a point from each
 * of the four counters, so with three beasts at 1 and the tortoise at 0 it has to wait, and once
 * played it leaves all four at 0. `beasts_almanac` touches no counter and fills the gaps between.
 * A status with `rounds: 2` runs to the end of the next round, as its summary says, so the current
 * round counts as the first.
 */
export default family('auspicious_beasts', [
  attack({
    id: 'beasts_magpie',
    name: '宜出行·喜鹊',
    summary: '喜鹊来报喜，报在对方的眼皮上。命中本人后对方三回合内命中降低 12%。四兽到齐前不再来。',
    ce: 18,
    damage: 36,
    scaling: 'careful',
    aim: 'area',
    weight: 3,
    tags: ['牵制'],
    effects: [opponentStatus({ id: 'beastsTwitch', label: '眼皮直跳', rounds: 3, hitRateModifier: -0.12 })],
    atomic: takesItsTurn(MAGPIE),
  }),
  attack({
    id: 'beasts_lion',
    name: '宜动土·石狮',
    summary: '门口那只石狮子从没挪过窝，今天挪到对方脚上。四兽到齐前不再来。',
    ce: 30,
    damage: 56,
    stabilityDamage: 6,
    scaling: 'careful',
    aim: 'area',
    weight: 3,
    atomic: takesItsTurn(LION),
  }),
  attack({
    id: 'beasts_carp',
    name: '宜纳财·锦鲤',
    summary: '锦鲤甩了对方一尾巴，掉出来的都算她捡的。削去对方的咒力，自己回复 20 点咒力。四兽到齐前不再来。',
    ce: 16,
    damage: 36,
    ceDamage: 16,
    scaling: 'careful',
    aim: 'area',
    weight: 3,
    effects: [changeResource('ce', 20)],
    atomic: takesItsTurn(CARP),
  }),
  defense({
    id: 'beasts_tortoise',
    name: '宜安床·老龟',
    summary: '老龟是上个月叫的，正好赶上。格挡 52，三回合内受伤减少 15%。四兽到齐前不再来。',
    ce: 18,
    block: 52,
    weight: 3,
    tags: ['防御', '格挡'],
    effects: [selfStatus({ id: 'beastsShell', label: '龟壳', rounds: 3, incomingHpScale: 0.85 })],
    atomic: takesItsTurn(TORTOISE),
  }),
  attack({
    id: 'beasts_almanac',
    name: '忌还手',
    summary: '瑞兽没到的时候，她用黄历，精装的。命中本人后对方伤害降低 8%，到下一回合为止。',
    ce: 10,
    damage: 20,
    scaling: 'careful',
    aim: 'shot',
    hitModifier: 0.1,
    risk: 'low',
    tags: ['牵制'],
    effects: [opponentStatus({ id: 'beastsUnlucky', label: '今日不宜', rounds: 2, outgoingScale: 0.92 })],
  }),
  attack({
    id: 'beasts_good_day',
    name: '诸事皆宜',
    summary: '她翻了翻黄历，今天连这个也宜。四只瑞兽都来过以后一起踏过去，躲不开；随后重新轮起。',
    ce: 50,
    ap: 2,
    damage: 95,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    risk: 'high',
    weight: 5,
    atomic: [MAGPIE, LION, CARP, TORTOISE].map((beast) => spend(beast, 1, FINISHER)),
  }),
]);
