// 欧柏兰长老: makes a mess, in which everybody gets hurt more, and tidies it up into healing or one blow. He charges
// the same for both.
import {
  atLeast,
  attack,
  counter,
  damagePerPoint,
  defense,
  eachPointGives,
  empty,
  FINISHER,
  family,
  gain,
  needs,
  opponentStatus,
  spend,
  support,
  tool,
} from '../form.ts';

/**
 * All six cards take their `ce` from here, so a new fee shifts the whole family. The big blow
 * differs from the rest in `ap`, not in this price.
 */
const FEE = 30;
/**
 * Six layers are the ceiling, which also bounds what is built on them: the block of
 * `harmony_put_back` ends at 36 + 6 × 3 = 54, the base damage of `harmony_stocktaking` at 40 + 6 ×
 * 6 = 76.
 */
const MESS = counter('obrillan_mess', '凌乱', 6);

/**
 * The gain travels with the two effects that give a layer its meaning, so a card that makes a mess
 * also brings its price. For a layer, the damage dealt rises by twice as many points as the damage
 * suffered.
 */
const makesMess = (amount: number) => [
  gain(MESS, amount),
  eachPointGives(MESS, 'outgoingScale', 0.06),
  eachPointGives(MESS, 'incomingHpScale', 0.03),
];

/**
 * `harmony_even_out` adds 30 - 30 × `hpRatio`: nothing at full, 12 at 0.6, and never more than 30.
 * `harmony_put_back` reads the mess without using it up, while `harmony_mend` takes 2 layers. In
 * `harmony_stocktaking` the damage is reckoned before `empty`, since a cleared counter would add
 * nothing; the least it can do is 40 + 4 × 6 = 64.
 */
export default family('chaos_and_harmony', [
  attack({
    id: 'chaos_shift',
    name: '混沌偏移',
    summary: '所有东西往左挪了三厘米，包括对方的胃。凌乱 +1；命中后，对方到下一回合为止命中降低 10%。',
    ce: FEE,
    damage: 28,
    scaling: 'raw',
    aim: 'shot',
    weight: 4,
    tags: ['混沌', '牵制'],
    effects: [opponentStatus({ id: 'chaosShifted', label: '偏了三厘米', rounds: 2, hitRateModifier: -0.1 })],
    atomic: [makesMess(1)],
  }),
  attack({
    id: 'chaos_upside_down',
    name: '此面向上',
    summary: '他看不懂箱子上的字，把整条街翻了过来。凌乱 +2；每层让自己多打 6%，也多挨 3%。',
    ce: FEE,
    damage: 28,
    scaling: 'raw',
    aim: 'area',
    weight: 4,
    tags: ['混沌'],
    atomic: [makesMess(2)],
  }),
  support({
    id: 'harmony_mend',
    name: '调和修复',
    summary: '肋骨按长短重新摆好，还多出一根。消耗 2 层凌乱，回复 24 点体势。',
    ce: FEE,
    healing: 24,
    weight: 3,
    tags: ['调和', '回复'],
    atomic: [spend(MESS, 2)],
  }),
  defense({
    id: 'harmony_put_back',
    name: '放回原处',
    summary: '飞来的拳头，他替人放回了口袋。格挡 36；凌乱每层再加 3 点格挡。',
    ce: FEE,
    block: 36,
    tags: ['防御', '调和'],
    atomic: [
      tool('compute_action_value', {
        field: 'block',
        mode: 'add',
        multiplier: 3,
        sourceA: 'counter',
        sourceACounterId: MESS.counterId,
      }),
    ],
  }),
  attack({
    id: 'harmony_even_out',
    name: '两边一样高',
    summary: '他见不得一边多一边少。自己每少一成体势，基础伤害 +3。',
    ce: FEE,
    damage: 28,
    scaling: 'raw',
    aim: 'shot',
    weight: 3,
    hitModifier: 0.1,
    tags: ['调和'],
    atomic: [
      tool('compute_action_value', {
        field: 'damage',
        mode: 'add',
        offset: 30,
        multiplier: -30,
        sourceA: 'self.hpRatio',
      }),
    ],
  }),
  attack({
    id: 'harmony_stocktaking',
    name: '星律对冲',
    summary: '一切归位，只多出一个人。凌乱至少 4 层才能用；全部清空，每层让基础伤害 +6。',
    ce: FEE,
    ap: 2,
    damage: 40,
    scaling: 'raw',
    aim: 'area',
    risk: 'high',
    weight: 5,
    tags: ['调和'],
    atomic: [needs(atLeast(MESS, 4), '还不够乱', FINISHER), damagePerPoint(MESS, 6), empty(MESS)],
  }),
]);
