// 赫米斯 and 瑟斯洛: every turn that draws blood raises the frame rate. The old man holds it at the top and stops the
// opponent's picture; the heir spends all of it on one run.
import {
  attack,
  defense,
  FINISHER,
  family,
  needsStatus,
  needsStock,
  opponentStatus,
  support,
} from '../form.ts';

/**
 * Trades in one counter, the frame rate: the guards and 帧率同步 raise it, and 破帧刹那 and 套圈 demand a
 * minimum and spend part of it. Much of this is plain data under special.projectionSorcery rather
 * than in effects. 全家福 is gated by a status instead of a count of frames, and puts this status on
 * the opponent. It and 套圈 are each limited to one fighter by their only list.
 */
const STILL = {
  id: 'projectionStill',
  label: '定格',
  rounds: 2,
  hitRateModifier: -0.15,
  incomingHpScale: 1.12,
};
/**
 * Holds what the melee cards have in common; Partial is needed because id, name and numbers come
 * from each card. With satisfies the keys are checked while 'raw' and 'melee' keep their literal
 * types. A card that set its own tags after the spread would replace this list, not extend it.
 */
const BLOW = { scaling: 'raw', aim: 'melee', mixed: true, tags: ['体术', '近身'] } satisfies Partial<
  Parameters<typeof attack>[0]
>;
/**
 * The gates read the counter through this. A spending card states its minimum twice, as
 * needsStock(FRAMES, 20) and minFrame: 20, or 24 and 24 for 套圈; change both together, or the gate
 * and the rule part ways.
 */
const FRAMES = { namespace: 'projection_sorcery', counterId: 'projectionFrame', label: '帧率' };

/**
 * 破帧刹那 at exactly 20 frames leaves 12, and 套圈 at 24 leaves 8. From 21, one 帧率同步 reaches the 24
 * that 套圈 asks for. 自缚帧 gains one frame per 10 damage up to 4, so 40 damage already fills it and
 * 60 adds nothing more. 二十四帧 has a base of 54 + 40 = 94 when played alone, while 帧内闪击 wants
 * company and has 40 + 10 = 50.
 */
export default family('projection_sorcery', [
  attack({
    id: 'projection_twenty_four',
    name: '二十四帧',
    summary: '一秒里排了二十四个动作，最后一个是整理袖口。本回合只出这一张时，基础伤害 +40。',
    ...BLOW,
    ce: 28,
    damage: 54,
    hitModifier: 0.12,
    weight: 3,
    special: { projectionSorcery: { uniqueOnlyBaseDamageBonus: 40 } },
  }),
  attack({
    id: 'projection_between_frames',
    name: '帧内闪击',
    summary: '监控里前一格没有他，后一格也没有。和别的牌一起出时，基础伤害 +10。',
    ...BLOW,
    ce: 18,
    damage: 40,
    hitModifier: 0.16,
    risk: 'low',
    weight: 3,
    special: { projectionSorcery: { nonUniqueBaseDamageBonus: 10 } },
  }),
  attack({
    id: 'projection_frame_break',
    name: '破帧刹那',
    summary: '对方的防御摆得很好，摆在上一格。需要帧率 20，消耗 8；无视 70% 防御。',
    ...BLOW,
    ce: 44,
    ap: 2,
    damage: 80,
    hitModifier: 0.14,
    risk: 'high',
    weight: 4,
    special: {
      projectionSorcery: { effect: 'frame_break', minFrame: 20, frameCost: 8, blockIgnoreRatio: 0.7 },
    },
    atomic: [needsStock(FRAMES, 20, FINISHER)],
  }),
  defense({
    id: 'projection_self_bind',
    name: '自缚帧',
    summary: '这一秒的二十四格，他画的都是站着。本回合不能攻击，格挡 60；每挨 10 点伤害帧率 +1，最多 4。',
    ce: 10,
    block: 60,
    tags: ['防御', '格挡'],
    special: {
      projectionSorcery: {
        effect: 'self_bind',
        incomingHpScale: 1,
        frameGainPerDamage: 10,
        maxFrameGainOnDamage: 4,
      },
    },
  }),
  defense({
    id: 'projection_frame_shield',
    name: '帧盾',
    summary:
      '把一格空气停在身前，边很锋利。护盾为体势上限的 6%，到下一回合为止；穿过的伤害反弹两成。帧率 +1。',
    ce: 28,
    tags: ['防御', '护盾'],
    special: {
      projectionSorcery: {
        effect: 'frame_shield',
        shieldMaxHpRatio: 0.06,
        reflectTrueDamageRatio: 0.2,
        frameGain: 1,
      },
    },
  }),
  support({
    id: 'projection_sync',
    name: '帧率同步',
    summary: '他等了世界一下。帧率 +3，本回合下一次攻击伤害提高 30%。',
    ce: 14,
    tags: ['支援', '增益'],
    special: { projectionSorcery: { effect: 'sync', frameGain: 3, damageScale: 1.3 } },
  }),
  attack({
    id: 'projection_overdrive',
    name: '过帧驱动',
    summary: '第二十五格，是从下一秒借的。要跟在别的牌后面出；本回合伤害超过 50，帧率再 +3。',
    ...BLOW,
    ce: 20,
    damage: 38,
    hitModifier: 0.08,
    special: {
      projectionSorcery: {
        effect: 'overdrive',
        requiresAnotherCard: true,
        extraFrameIfTurnDamageOver: 50,
        extraFrameGain: 3,
      },
    },
  }),
  attack({
    id: 'projection_family_portrait',
    name: '全家福',
    summary:
      '家主说别动，就没有人动。出框时刻（帧率满 24）可用，躲不开；对方命中降低 15%，受伤增加 12%，到下一回合为止。',
    ...BLOW,
    ce: 36,
    damage: 110,
    sureHit: true,
    weight: 5,
    only: ['hemmistor_ostrevin_velin_candidate'],
    effects: [opponentStatus(STILL)],
    atomic: [needsStatus('self', 'projectionOutOfFrameMoment', '还没有到出框时刻', FINISHER)],
  }),
  attack({
    id: 'projection_lapped',
    name: '套圈',
    summary: '他嫌对方转身太慢，绕城一周，从正面打。需要帧率 24，消耗 16，躲不开。',
    ...BLOW,
    ce: 60,
    ap: 2,
    damage: 150,
    sureHit: true,
    risk: 'high',
    weight: 5,
    only: ['sesslow_ostrevin_frostrend'],
    special: { projectionSorcery: { effect: 'frame_break', minFrame: 24, frameCost: 16 } },
    atomic: [needsStock(FRAMES, 24, FINISHER)],
  }),
]);
