// Both 辛布雷: other people's techniques until 伊斯蜜 comes out, and the cannon while she is there.
import {
  atLeast,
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
  onceIn,
  opponentStatus,
  summon,
  support,
  tool,
} from '../form.ts';

/**
 * The tie between the summons and the cannon: both summons carry this tag, and
 * `calvenne_true_pure_love_cannon` asks for a unit that has it. Written out by hand in three
 * places, one slip would leave the cannon without its condition met.
 */
const MANIFESTED = 'ysmeer_full_manifestation';
/**
 * Shared by both manifestations, so that they differ in their entry, their unit and how long they
 * last, but not in what they give him. A scale of 1.25 turns a hit of 40 into 50.
 */
const HER_GIFTS = {
  calvenneYsmeerDamageScale: 1.25,
  calvenneYsmeerCeRegenMultiplier: 2,
  calvenneYsmeerHpRegenMaxRatio: 0.05,
};
/**
 * Counts upward from 0 as the ring is used. The ceiling must not fall below the 3 that the knock
 * compares with, or the count would never reach the limit and the card would stay open for good.
 */
const RING_USES = counter('ysmeer_ring_uses', '戒指已用', 3);
/**
 * A hit of 50 on someone noted does 56, in this round and the next.
 */
const NOTED = { id: 'copyNoted', label: '被记下了', rounds: 2, incomingHpScale: 1.12 };

/**
 * `ce_reserve_release` adds 14 × `ceRatio` to its base: 42 in all when full, 35 when half full.
 * `reverse_output_support` asks for less than half, so exactly half is still too much. The cannon
 * has no atomic condition; its gate is the unit tag in `maintenanceSpec`.
 */
const copy = family('copy', [
  attack({
    id: 'copy_086',
    name: '复制刀',
    summary: '刀柄上写着别人的名字，拔出来才知道是谁。随机变成一张别人的攻击牌，只付这张牌的咒力。',
    ce: 30,
    // Only the CPU reads this number.
    damage: 42,
    scaling: 'raw',
    aim: 'shot',
    hitModifier: 0.08,
    weight: 5,
    special: { legacyCopyBladeDraw: true },
  }),
  attack({
    id: 'copy_085',
    name: '伊斯蜜武库',
    summary:
      '她在里面翻找，不要的先扔了出来，砸到了人。下一回合随机得到一张别人的牌，不花咒力。每两回合一次。',
    ce: 40,
    damage: 30,
    scaling: 'raw',
    aim: 'area',
    weight: 3,
    atomic: [onceIn(2, 'copy_rummaging', '她还在收拾')],
  }),
  attack({
    id: 'copy_stock_candidate',
    name: '借看一下',
    summary: '他先道歉，再出刀，顺便记下对方怎么挡。命中本人后对方受伤增加 12%，到下一回合为止。',
    ce: 22,
    hitModifier: 0.14,
    damage: 32,
    scaling: 'raw',
    aim: 'melee',
    mixed: true,
    risk: 'low',
    weight: 3,
    tags: ['近身', '刀'],
    effects: [opponentStatus(NOTED)],
  }),
  attack({
    id: 'ce_reserve_release',
    name: '没拧紧',
    summary: '他只是松了一口气，停车场的车全叫了起来。自己的咒力越满越重：基础伤害最多 +14。',
    ce: 44,
    damage: 28,
    scaling: 'raw',
    aim: 'area',
    source: '群体攻击',
    atomic: [
      tool('compute_action_value', { field: 'damage', mode: 'add', multiplier: 14, sourceA: 'self.ceRatio' }),
    ],
  }),
  defense({
    id: 'ysmeer_assist',
    name: '伊斯蜜援护',
    summary: '一只很大的手从背后伸过来，先理了理他的领子。格挡 34。',
    ce: 26,
    block: 34,
    tags: ['防御', '掩护'],
  }),
  support({
    id: 'reverse_output_support',
    name: '反转外放支援',
    summary: '他把别人都治完了，才想起自己也在流血。体势不到一半时：回复体势。',
    ce: 36,
    healing: 24,
    tags: ['支援', '治疗'],
    effects: [changeResource('stability', 0.04)],
    atomic: [needs(below('self.hpRatio', 0.5), '他觉得这不算伤', HIDDEN)],
  }),
  attack({
    id: 'calvenne_true_pure_love_cannon',
    name: '真-纯爱大炮',
    summary: '他小声说了一句话，她听见了，方圆三里也知道了。只在伊斯蜜完全显现时可用。',
    ce: 120,
    ap: 3,
    // Handed over with her, it loses its scaling: a clean hit does about what is printed.
    damage: 100,
    scaling: 'raw',
    aim: 'area',
    risk: 'high',
    weight: 6,
    requirements: { domainActive: 'any' },
    special: { maintenanceSpec: { mandatoryWhileAnyUnitTag: MANIFESTED } },
  }),
]);

/**
 * She answers a wound: exactly 70% does not call her, anything less does. The unit itself has no
 * `rounds`; her four rounds stand in `special`, so a change of duration belongs there and in the
 * summary.
 */
const early = family('calvenne_ysmeer_manifestation_volume0', [
  summon({
    id: 'calvenne_ysmeer_full_manifestation',
    name: '奎隆伊斯蜜完全显现',
    summary:
      '她问是谁弄的。体势不到七成时，每场一次：登场一击，四回合内替你挡、替你打；你的伤害提高 25%，回复加快，得到大炮。',
    ce: 60,
    damage: 40,
    scaling: 'raw',
    aim: 'area',
    ap: 3,
    unit: { id: 'calvenne_ysmeer_volume0', name: '奎隆伊斯蜜', hp: 100, damage: 22, guard: 40 },
    risk: 'high',
    weight: 6,
    tags: [MANIFESTED, '掩护'],
    special: { ...HER_GIFTS, calvenneYsmeerManifestationDurationRounds: 4 },
    atomic: [needs(below('self.hpRatio', 0.7), '她还没有看见伤口', FINISHER)],
  }),
]);

/**
 * This one goes by the clock, from round 3 on, whatever his state. The unit has `block` where the
 * other has `guard`, and the cover tag is absent, in line with a summary that promises attacks and
 * no shielding.
 */
const modern = family('calvenne_ysmeer_manifestation_modern', [
  summon({
    id: 'calvenne_ysmeer_modern_full_manifestation',
    name: '奎隆伊斯蜜完全显现',
    summary:
      '他戴上戒指，拧好了厨房定时器。第三回合起，每场一次：登场一击，三回合内她一同攻击；你的伤害提高 25%，回复加快，得到大炮。',
    ce: 60,
    damage: 34,
    scaling: 'raw',
    aim: 'area',
    ap: 3,
    unit: { id: 'calvenne_ysmeer_modern', name: '奎隆伊斯蜜', hp: 120, damage: 20, block: 10 },
    risk: 'high',
    weight: 6,
    tags: [MANIFESTED],
    special: { ...HER_GIFTS, calvenneYsmeerManifestationDurationRounds: 3 },
    atomic: [needs(atLeast('round', 3), '戒指还没有焐热', FINISHER)],
  }),
]);

/**
 * The knock costs nothing and cannot miss, so the counter is what holds it back. It passes at 0, 1
 * and 2 and is refused at 3, which makes 3 × 19 = 57 base damage in a battle.
 */
const ring = family('ysmeer_ring', [
  attack({
    id: 'ysmeer_ring_knock',
    name: '省着用',
    summary: '他对戒指说，就一下；戒指打了一下。不花咒力，躲不开，每场三次。',
    ce: 0,
    damage: 19,
    scaling: 'raw',
    aim: 'shot',
    sureHit: true,
    weight: 3,
    atomic: [needs(below(RING_USES, 3), '戒指里的用完了', HIDDEN), gain(RING_USES, 1)],
  }),
]);

/**
 * One list for four families also means one fate: an unsound card in any of them keeps all four
 * out of the document.
 */
export default [...copy, ...early, ...modern, ...ring];
