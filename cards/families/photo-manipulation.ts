// 福特里克: a picture takes a turn to develop, and then serves once: as a pose, or torn across.
import {
  attack,
  defense,
  evade,
  FINISHER,
  family,
  oneOf,
  opponentStatus,
  statusLater,
  tool,
} from '../form.ts';

/**
 * Runs on a single print: 看镜头 schedules a status for the next round, and two stronger attacks
 * demand that status and consume it. Both draw on the same status, so a print pays for the pose or
 * the tear, not both. The flash and the blurred guard stand outside this loop.
 */
const PRINT = { statusId: 'phottrickPrint', label: '照片' };

/**
 * The same key sits on the photo card and on both cards that use a print, so a player holding one
 * must choose between taking a new picture and spending the old.
 */
const ONE_THING = oneOf('phottrick_film', '拍照和用照片，一回合只能做一样');
/**
 * Both users share this very array, so a change here alters the two cards together. Without
 * consumeAfterUse a print would stay good for its whole second round.
 */
const USES_THE_PRINT = [
  tool('require_status', {
    statusId: PRINT.statusId,
    reason: '照片还没洗出来',
    consumeAfterUse: true,
    ...FINISHER,
  }),
  ONE_THING,
];

/**
 * With from 1 and until 2, a picture taken in round 3 serves in rounds 4 and 5.
 */
export default family('photo_manipulation', [
  attack({
    id: 'phottrick_say_cheese',
    name: '看镜头',
    summary: '三、二，他按了。躲不开；下一回合洗出一张照片，两回合内可用。',
    ce: 14,
    damage: 28,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    weight: 5,
    atomic: [ONE_THING, statusLater(PRINT, { from: 1, until: 2 })],
  }),
  attack({
    id: 'phottrick_flash',
    name: '忘关闪光灯',
    summary: '对方接下来看什么，中间都有一块绿的。命中本人后对方命中降低 12%，到下一回合为止。',
    ce: 14,
    damage: 24,
    scaling: 'careful',
    aim: 'area',
    hitModifier: 0.1,
    risk: 'low',
    weight: 3,
    tags: ['牵制'],
    effects: [opponentStatus({ id: 'phottrickDazzled', label: '眼花', rounds: 2, hitRateModifier: -0.12 })],
  }),
  defense({
    id: 'phottrick_out_of_focus',
    name: '拍虚了',
    summary: '他给自己拍了一张，手抖了，本人也跟着有点糊。格挡 40，本回合闪避提高 10%。',
    ce: 14,
    block: 40,
    tags: ['防御', '闪身'],
    effects: [evade(0.1)],
  }),
  attack({
    id: 'phottrick_hold_the_pose',
    name: '保持别动',
    summary: '照片里的人比着剪刀手，本人只好照做。用掉照片，躲不开；对方伤害降低 40%，到下一回合为止。',
    ce: 14,
    damage: 44,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    weight: 4,
    tags: ['控制'],
    effects: [opponentStatus({ id: 'phottrickPosing', label: '剪刀手', rounds: 2, outgoingScale: 0.6 })],
    atomic: USES_THE_PRINT,
  }),
  attack({
    id: 'phottrick_tear_it_up',
    name: '废片',
    summary: '他看了看，沿着腰撕开。用掉照片，躲不开。',
    ce: 36,
    ap: 2,
    damage: 70,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    risk: 'high',
    weight: 5,
    atomic: USES_THE_PRINT,
  }),
]);
