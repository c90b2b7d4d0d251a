// 彭纳霍利: her old things have a temper. It makes them hit harder and listen less, until she soothes them or lets go.
import {
  attack,
  below,
  counter,
  defense,
  eachPointGives,
  FINISHER,
  family,
  gain,
  HIDDEN,
  needs,
  selfStatus,
  spend,
  support,
} from '../form.ts';

/**
 * The maximum equals the price of 扫地出门, so that card needs a full counter and leaves it at 0. With
 * a maximum below 5 its gate could never open.
 */
const TEMPER = counter('old_things_temper', '脾气', 5);

/**
 * The points and their two modifiers travel together, so whichever card raises the temper first
 * also makes it count. Repeats do not pile up, because eachPointGives builds a fixed id from the
 * counter and the field. At 5 points the outgoing factor is 1 + 5 × 0.08 = 1.4 and the hit rate
 * drops by 0.15.
 */
const annoy = (points: number) => [
  gain(TEMPER, points),
  eachPointGives(TEMPER, 'outgoingScale', 0.08),
  eachPointGives(TEMPER, 'hitRateModifier', -0.03),
];

/**
 * 挨个上油 has two gates, HP below half and 2 points to pay, and stays hidden unless both are met.
 * Paying lowers the modifiers too: from 5 points to 3, the outgoing factor falls from 1.4 to 1.24.
 */
export default family('tool_manipulation', [
  attack({
    id: 'old_things_broom',
    name: '劳驾扫帚',
    summary: '它工龄比她还长，得用敬语。脾气 +1：每点脾气让你的伤害提高 8%，命中降低 3%。',
    ce: 16,
    damage: 24,
    scaling: 'careful',
    aim: 'area',
    risk: 'low',
    weight: 4,
    atomic: annoy(1),
  }),
  attack({
    id: 'old_things_scissors',
    name: '裁布的剪刀',
    summary: '她告诉剪刀，对方拿它剪过纸。无视 25% 防御，脾气 +2。',
    ce: 24,
    damage: 32,
    scaling: 'careful',
    aim: 'shot',
    hitModifier: 0.08,
    source: '穿透攻击',
    weight: 3,
    atomic: annoy(2),
  }),
  defense({
    id: 'old_things_lid',
    name: '又是锅盖',
    summary: '锅盖说上次也是它，说完还是挡了。格挡 48，脾气 +1。',
    ce: 14,
    block: 48,
    tags: ['防御', '格挡'],
    atomic: annoy(1),
  }),
  support({
    id: 'old_things_oil',
    name: '挨个上油',
    summary:
      '一件一件擦过去，顺序不能错。体势不到一半时，消耗 2 点脾气：回复体势，到下一回合为止闪避提高 12%。',
    ce: 14,
    healing: 20,
    tags: ['回复'],
    effects: [selfStatus({ id: 'oldThingsSoothed', label: '都顺了', rounds: 2, evasionBonus: 0.12 })],
    atomic: [needs(below('self.hpRatio', 0.5), '现在顾不上', HIDDEN), spend(TEMPER, 2, HIDDEN)],
  }),
  attack({
    id: 'old_things_throw_out',
    name: '扫地出门',
    summary: '全家的旧东西一致通过，没有问她。脾气满 5 点时全部发作，躲不开，随后脾气清零。',
    ce: 40,
    ap: 2,
    damage: 56,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    risk: 'high',
    weight: 5,
    atomic: [spend(TEMPER, 5, FINISHER)],
  }),
]);
