// 疱疮神: a funeral in three counts. Its domain says the first, and the rules refuse all of these outside it.
import { attack, family, opponentStatus, strongerAgainst } from '../form.ts';

/**
 * Counts up to a heavy blow inside the fighter's own domain. 棺材锁定, 往下数 and 不许插队 add 1 each to the
 * countdown, and 三 spends 3. Cards that touch the count spread this constant and add their own
 * gain or cost.
 */
const COUNT = { disasterResourceKind: 'poxCountdown' } as const;
/**
 * 填土 looks for this id and multiplies its damage by 1.5, so a base of 42 becomes 63 against a
 * target in the coffin.
 */
const IN_THE_COFFIN = { id: 'smallpoxCoffin', label: '入棺', rounds: 2, outgoingScale: 0.75 };
/**
 * Spread first, so that a card's own fields win over it. It holds inDomain for the whole family:
 * removing it here would open these cards outside the domain.
 */
const FUNERAL = {
  inDomain: true,
  scaling: 'careful',
  aim: 'area',
  sureHit: true,
  damageType: 'domain',
} as const;

/**
 * 不许插队 has ignoreLimit, so it can add its count on top of a full turn of other cards, and its
 * negative domainLoad eases the domain's load.
 */
export default family('smallpox_deity_countdown', [
  attack({
    ...FUNERAL,
    id: 'smallpox_coffin_lock',
    name: '棺材锁定',
    summary:
      '没有量过，尺寸正好。躲不开，倒计时 +1，对方入棺：伤害降低 25%，到下一回合为止。只在自己的领域里可用。',
    ce: 24,
    damage: 32,
    weight: 6,
    tags: ['束缚', '封锁'],
    effects: [opponentStatus(IN_THE_COFFIN)],
    special: { ...COUNT, disasterResourceGain: 1 },
  }),
  attack({
    ...FUNERAL,
    id: 'smallpox_countdown_advance',
    name: '往下数',
    summary: '它从来不数「两个半」。躲不开，倒计时 +1。只在自己的领域里可用。',
    ce: 22,
    damage: 35,
    weight: 6,
    special: { ...COUNT, disasterResourceGain: 1 },
  }),
  attack({
    ...FUNERAL,
    id: 'smallpox_three_count_settle',
    name: '三',
    summary: '碑上的日期是今天，早就刻好了。消耗 3 层倒计时，躲不开，无视 50% 防御。只在自己的领域里可用。',
    ce: 44,
    ap: 2,
    damage: 150,
    risk: 'high',
    weight: 6,
    special: { ...COUNT, disasterResourceCost: 3, blockIgnoreRatio: 0.5 },
  }),
  attack({
    ...FUNERAL,
    id: 'smallpox_shovel',
    name: '填土',
    summary: '里面敲得越急，它拍得越平。躲不开，对入棺的人伤害提高 50%。只在自己的领域里可用。',
    ce: 26,
    damage: 42,
    weight: 4,
    atomic: [strongerAgainst(IN_THE_COFFIN.id, 1.5)],
  }),
  attack({
    ...FUNERAL,
    id: 'smallpox_wait_your_turn',
    name: '不许插队',
    summary:
      '它维持秩序，自己除外。躲不开，格挡 30，倒计时 +1，领域负荷下降；不占本回合的出牌数。只在自己的领域里可用。',
    ce: 18,
    damage: 30,
    block: 30,
    domainLoad: -8,
    weight: 4,
    ignoreLimit: true,
    tags: ['防御', '格挡'],
    special: { ...COUNT, disasterResourceGain: 1 },
  }),
]);
