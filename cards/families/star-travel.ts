// 阿丝特蕾: three stars, one a turn and in any order. With a stamp from each she comes home.
import {
  attack,
  below,
  counter,
  defense,
  evade,
  FINISHER,
  family,
  gain,
  needs,
  oneOf,
  opponentStatus,
  spend,
} from '../form.ts';

/**
 * Sends her to three stars for one stamp each, then trades the set for a single large blow. The
 * three visiting cards share their gates through one helper and differ in what else they do:
 * weaken, pierce or guard. 行李先到 needs no stamp and fills the turns between.
 */
const ICE = counter('astrelle_ice_stamp', '冰星的章', 1);
const HEAVY = counter('astrelle_heavy_stamp', '重星的章', 1);
const FAR = counter('astrelle_far_stamp', '远星的章', 1);

/**
 * The gate comes before the gain: it passes at 0 stamps and fails at 1, so a star cannot be
 * visited again until its stamp is spent. The oneOf key is the same for the three stars, so a
 * visit to one closes the others for that turn, and a full set takes at least three turns.
 */
const visit = (stamp: typeof ICE) => [
  oneOf('astrelle_journey', '一回合只能去一颗星'),
  needs(below(stamp, 1), '这颗星的章已经盖过', FINISHER),
  gain(stamp, 1),
];

/**
 * 我回来了 gets one spend step per stamp, so 1, 1 and 0 is not enough. Spending the set brings the
 * counters back to 0, which opens the three stars for another journey.
 */
export default family('star_travel', [
  attack({
    id: 'astrelle_ice_star',
    name: '冰星特产',
    summary: '零下两百度，店员问要不要加热。盖一枚章；命中本人后对方伤害降低 15%，到下一回合为止。',
    ce: 20,
    damage: 38,
    scaling: 'careful',
    aim: 'area',
    hitModifier: 0.1,
    weight: 4,
    tags: ['牵制'],
    effects: [opponentStatus({ id: 'astrelleChilled', label: '冻手', rounds: 2, outgoingScale: 0.85 })],
    atomic: visit(ICE),
  }),
  attack({
    id: 'astrelle_heavy_star',
    name: '重星纪念品',
    summary: '一枚冰箱贴，后来是冰箱贴着它。盖一枚章，无视 25% 防御。',
    ce: 26,
    damage: 48,
    scaling: 'careful',
    aim: 'area',
    hitModifier: 0.1,
    source: '穿透攻击',
    weight: 4,
    atomic: visit(HEAVY),
  }),
  defense({
    id: 'astrelle_far_star',
    name: '不在服务区',
    summary: '拳头到的时候，她在四光年外排队结账。盖一枚章，格挡 64，本回合闪避提高 20%。',
    ce: 16,
    block: 64,
    weight: 4,
    tags: ['防御', '位移'],
    effects: [evade(0.2)],
    atomic: visit(FAR),
  }),
  attack({
    id: 'astrelle_luggage',
    name: '行李先到',
    summary: '人还在转机，旅行包从平流层下来了。',
    ce: 24,
    damage: 42,
    scaling: 'careful',
    aim: 'area',
    weight: 3,
  }),
  attack({
    id: 'astrelle_homecoming',
    name: '我回来了',
    summary: '返程没有减速，落点填的是对方。交出三颗星的章，躲不开。',
    ce: 56,
    ap: 2,
    damage: 125,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    risk: 'high',
    weight: 5,
    atomic: [ICE, HEAVY, FAR].map((stamp) => spend(stamp, 1, FINISHER)),
  }),
]);
