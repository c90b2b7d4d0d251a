// Both 伊斯蜜 on their own: she stays in the world by holding on to something, and spends that on teeth and light.
import { attack, defense, family, onceIn, opponentStatus, strongerAgainst, support, tool } from '../form.ts';

/**
 * 拥抱 puts this on the opponent and 撕咬 checks for the same id, where its factor of 1.25 turns 80
 * into 100. With 2 rounds, an embrace in turn 1 still helps a bite in turn 2.
 */
const HELD = { id: 'ysmeerHeld', label: '被抱住', rounds: 2, outgoingScale: 0.9 };

/** The skin is named because the family's name would have the cards painted as summons. */
const SUSTAIN = { tacticalResourceKind: 'ysmeerManifestSustain', skinCategory: 'special' } as const;

/**
 * Gains of 1 or 2 feed the costs of 撕咬 (1) and 咒力光炮 (3); one 拥抱 and one 维持原样 pay for the beam. The
 * last two cards leave that stock alone, so they set skinCategory themselves instead of spreading
 * SUSTAIN. 裙子脏了 adds 46 - 46 × hpRatio: nothing at full HP, 23 at half, for 57. 倒空武库 adds 50 - 10
 * × round: 40 in round 1, for 80, and 0 in round 5. Later the formula would turn negative, but its
 * default minimum of 0 holds the damage at the printed 40.
 */
export default family('ysmeer_independent_unit', [
  attack({
    id: 'ysmeer_embrace',
    name: '拥抱',
    summary: '她只会这一种力度。完全显现维持 +1；命中后抱住对方：伤害降低 10%，到下一回合为止。',
    ce: 22,
    damage: 50,
    scaling: 'fist',
    aim: 'melee',
    hitModifier: 0.1,
    weight: 4,
    tags: ['近身', '束缚'],
    effects: [opponentStatus(HELD)],
    special: { ...SUSTAIN, tacticalResourceGain: 1 },
  }),
  defense({
    id: 'ysmeer_shelter',
    name: '守护的姿势',
    summary: '她弯下腰护住怀里，怀里今天没有人。格挡 40，完全显现维持 +1。',
    ce: 24,
    block: 40,
    tags: ['防御', '格挡'],
    special: { ...SUSTAIN, tacticalResourceGain: 1 },
  }),
  support({
    id: 'ysmeer_keep_shape',
    name: '维持原样',
    summary: '她照着旧照片把自己捏回去，照片是十一岁的。回复体势，完全显现维持 +2。',
    ce: 34,
    healing: 18,
    tags: ['回复'],
    special: { ...SUSTAIN, tacticalResourceGain: 2 },
  }),
  attack({
    id: 'ysmeer_bite',
    name: '撕咬',
    summary:
      '他说过不可以乱吃东西，所以她没有咽。消耗 1 层完全显现维持，对被抱住的人伤害提高 25%。每两回合一次。',
    ce: 34,
    damage: 80,
    scaling: 'fist',
    aim: 'melee',
    hitModifier: 0.1,
    weight: 3,
    tags: ['近身'],
    special: { ...SUSTAIN, tacticalResourceCost: 1 },
    atomic: [strongerAgainst(HELD.id, 1.25), onceIn(2, 'ysmeer_chewing', '嘴里还有')],
  }),
  attack({
    id: 'ysmeer_beam',
    name: '咒力光炮',
    summary: '她张开嘴想叫一个名字，先出来的是光。消耗 3 层完全显现维持。',
    ce: 80,
    damageType: 'technique',
    ap: 3,
    damage: 160,
    scaling: 'fist',
    aim: 'area',
    risk: 'high',
    weight: 5,
    special: { ...SUSTAIN, tacticalResourceCost: 3 },
  }),
  attack({
    id: 'ysmeer_grudge',
    name: '裙子脏了',
    summary: '这条裙子他夸过。自己的体势越低越重：基础伤害最多 +46。',
    ce: 34,
    damage: 34,
    scaling: 'fist',
    aim: 'area',
    weight: 4,
    special: { skinCategory: 'special' },
    atomic: [
      tool('compute_action_value', {
        field: 'damage',
        mode: 'add',
        offset: 46,
        multiplier: -46,
        sourceA: 'self.hpRatio',
      }),
    ],
    only: ['ysmeer_quellard_volume0_full'],
  }),
  attack({
    id: 'ysmeer_unpack',
    name: '倒空武库',
    summary: '替他收着的刀一次全倒出来，她赶时间。第一回合基础伤害 80，此后每回合少 10，最低 40。',
    ce: 40,
    damage: 40,
    scaling: 'fist',
    aim: 'area',
    weight: 4,
    special: { skinCategory: 'special' },
    atomic: [
      tool('compute_action_value', {
        field: 'damage',
        mode: 'add',
        offset: 50,
        multiplier: -10,
        sourceA: 'round',
      }),
    ],
    only: ['ysmeer_quellard_modern_full'],
  }),
]);
