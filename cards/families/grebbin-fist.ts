// 格雷宾 grows fists like vegetables: one is planted, earthed up while it ripens, and comes up as nine.
import {
  atLeast,
  attack,
  below,
  counter,
  damagePerPoint,
  defense,
  empty,
  FINISHER,
  family,
  gain,
  HIDDEN,
  needs,
  opponentStatus,
  tool,
} from '../form.ts';

/**
 * Depth is also the sign that something is planted: 0 is a bare field, 1 a fresh fist. At the
 * ceiling of 5 the harvest reaches 96 + 4 × 9 = 132.
 */
const DEPTH = counter('grebbin_depth', '埋深', 5);
/**
 * Planting sets this status and the harvest asks for it, so both must use the same id.
 */
const RIPE = 'grebbinRipe';

/**
 * The condition keeps hoeing from planting. Without it a bare field would go to depth 1 with no
 * ripening status: planting would then be refused as already done, and the harvest would have
 * nothing ripe to take.
 */
const earthUp = gain(DEPTH, 1, { when: [atLeast(DEPTH, 1)] });

/**
 * `grebbin_harvest` uses up the status and clears the depth together, which leaves the field as it
 * was before planting. The first layer is already in the printed damage, so depth 3 gives 96 + 2 ×
 * 9 = 114; `empty` stands last because the damage still needs the count.
 */
const field = family('grebbin_fist', [
  attack({
    id: 'grebbin_plant',
    name: '下种',
    summary: '一拳打进地里，拔出来的时候少了点什么。埋深 1，两回合后成熟；地里一次只种一拳。',
    ce: 18,
    damage: 34,
    scaling: 'careful',
    aim: 'area',
    weight: 6,
    atomic: [
      needs(below(DEPTH, 1), '地里已经种着了', HIDDEN),
      gain(DEPTH, 1),
      // It keeps for good, and so many rounds are not counted down before the player.
      tool('add_status', { statusId: RIPE, label: '地里的拳头', rounds: 999, activationDelayRounds: 2 }),
    ],
  }),
  attack({
    id: 'grebbin_hoe',
    name: '松土',
    summary: '他翻的是地，对方只是站在上面。已经下种的话，埋深 +1。',
    ce: 26,
    damage: 40,
    scaling: 'careful',
    aim: 'shot',
    weight: 3,
    atomic: [earthUp],
  }),
  defense({
    id: 'grebbin_ridge',
    name: '起垄',
    summary: '两只石手捧起一道土墙，还拍了拍。格挡 52；已经下种的话，埋深 +1。',
    ce: 18,
    block: 52,
    tags: ['防御', '格挡'],
    atomic: [earthUp],
  }),
  attack({
    id: 'grebbin_harvest',
    name: '种一收九',
    summary: '九只拳头同时出土，都带着泥，很新鲜。成熟后才能收；埋深每多一层，基础伤害 +9，收完清零。',
    ce: 48,
    ap: 2,
    damage: 96,
    scaling: 'careful',
    aim: 'area',
    risk: 'high',
    weight: 5,
    atomic: [
      tool('require_status', { statusId: RIPE, consumeAfterUse: true, reason: '还没有熟', ...FINISHER }),
      damagePerPoint(DEPTH, 9, 1),
      empty(DEPTH),
    ],
  }),
]);

/**
 * A card apart from the field: it neither asks for a depth nor changes one.
 */
const household = family('ostrevin_grebbin', [
  attack({
    id: 'ostrevin_grebbin_radish',
    name: '栽萝卜',
    summary: '照头顶一拳，入土到膝盖，株距合适。命中本人后对方受伤增加 12%，到下一回合为止。',
    ce: 20,
    damage: 40,
    scaling: 'fist',
    aim: 'melee',
    weight: 3,
    tags: ['体术', '近身', '束缚'],
    effects: [opponentStatus({ id: 'grebbinPlanted', label: '栽在地里', rounds: 2, incomingHpScale: 1.12 })],
  }),
]);

export default [...field, ...household];
