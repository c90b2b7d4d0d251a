// When to build up a disaster's or a tactician's stock, and when to spend it.
import { isDisasterEnvironmentAction, isTacticalHumanResourceAction } from '../../actions/family-kinds.ts';
import {
  getStock,
  getStockMax,
  normalizeDisasterResourceKind,
  normalizeTacticalHumanResourceKind,
  type Stock,
} from '../../stocks/stocks.ts';
import { about, given, type Row, type ScoredCard, when } from './situation.ts';

/** The stock that a card names, and what the card does to it. An unknown stock is empty and holds nothing. */
interface Holding {
  kind: Stock | '';
  amount: number;
  /**
   * False at the cap, so a full stock earns nothing for a card that would add to it.
   */
  hasRoom: boolean;
  cost: number;
  gain: number;
  /**
   * A card without a cost can pay even from an unknown stock, since 0 >= 0. With a cost of 2 and
   * an unknown stock it can't.
   */
  canPay: boolean;
}

/**
 * Rows in both tables can read the fight and the stock from one record, so a condition may mix
 * `hp` with `amount`.
 */
type StockCard = ScoredCard & Holding;

/**
 * The defaults cover cards that leave out cost or gain, so the comparisons below work on numbers.
 */
function readHolding({ actor, battle }: ScoredCard, kind: Stock | '', cost = 0, gain = 0): Holding {
  const amount = kind ? getStock(battle, actor.side, kind) : 0;
  return {
    kind,
    amount,
    hasRoom: kind !== '' && amount < getStockMax(kind),
    cost,
    gain,
    canPay: amount >= cost,
  };
}

/**
 * Gives `false` for a card of another family, which has no holding to be judged by. The amount is
 * looked up on the actor's own side.
 */
function readDisaster(card: ScoredCard): Holding | false {
  const { disasterResourceKind: kind, disasterResourceCost: cost, disasterResourceGain: gain } = card.action;
  return (
    isDisasterEnvironmentAction(card.action) &&
    readHolding(card, normalizeDisasterResourceKind(kind), cost, gain)
  );
}

/**
 * The tactical twin of `readDisaster`: other fields, same result shape. Strain isn't part of that
 * shape, so rows that care about it read it from the action.
 */
function readTactical(card: ScoredCard): Holding | false {
  const { tacticalResourceKind: kind, tacticalResourceCost: cost, tacticalResourceGain: gain } = card.action;
  return (
    isTacticalHumanResourceAction(card.action) &&
    readHolding(card, normalizeTacticalHumanResourceKind(kind), cost, gain)
  );
}

/**
 * Label and name are joined without a gap, and a missing one counts as empty. Patterns tested on
 * this text should not be anchored, because the start belongs to the label and the end to the
 * name.
 */
const nameOf = ({ action: { label = '', name = '' } }: ScoredCard): string => label + name;
const nameAndTypeOf = (card: ScoredCard): string => nameOf(card) + (card.action.damageType ?? '');
/**
 * An opponent at 0 is left out, as there is nobody to finish. With a limit of 0.45, a health of
 * 0.4 counts and 0.45 doesn't.
 */
const canFinish = ({ opponentHp }: ScoredCard, below: number): boolean =>
  opponentHp > 0 && opponentHp < below;

/**
 * Several rows can apply to one card. `burrask_heat_accumulation` with a gain, free room and an
 * amount of 1 gets 2.4 + 3.8 = 6.2; at an amount of 2 it drops to 2.4 + 0.8 = 3.2.
 * `ondreth_life_drain` needs both hp below 0.7 and an amount of at least 2, or it gets -1.5.
 */
const DISASTERS = given(readDisaster, [
  when(({ canPay }) => !canPay, -7),
  when(({ gain, hasRoom }) => gain > 0 && hasRoom, 2.4),
  about(
    ['burrask_heat_accumulation', 'pholbri_sea_spread', 'smallpox_coffin_lock', 'smallpox_countdown_advance'],
    ({ amount }) => (amount < 2 ? 3.8 : 0.8),
  ),
  about('ondreth_life_drain', ({ hp, amount }) => (hp < 0.7 && amount >= 2 ? 4.2 : -1.5)),
  about(
    ['feature_disaster_flames_059', 'smallpox_three_count_settle', 'pholbri_domain_fish_surehit'],
    (card) => (canFinish(card, 0.45) ? 3.6 : 0.8),
  ),
  when((card) => card.isThreatened && /domain|领域|压制|维持/.test(nameAndTypeOf(card)), 2.1),
  when(({ actor, action }) => actor.domain.active && action.requirements?.domainActive, 4.4),
]);

/** A card of that stock whose name has one of the words. It may have those of several rows. */
function named(kind: Stock, words: RegExp, row: Row<StockCard>): Row<StockCard> {
  // Only cards of this one stock are also matched by damage type. For the others a word in the
  // damage type has no effect.
  const textOf = kind === 'cursedObjectSediment' ? nameAndTypeOf : nameOf;
  // The patterns must stay without the `g` flag. With it, `test` would remember its last position
  // and the result for one card would depend on the card before.
  return when((card) => card.kind === kind && words.test(textOf(card)), row);
}

/**
 * Typed by the holding's kind and not by `Stock`, so that `includes` also accepts the empty kind.
 */
const SPENT_AT_ONCE: readonly Holding['kind'][] = ['ratioWeakpoint', 'nailMarks', 'boogieTempo'];

/**
 * `throatStrain` runs the other way round: a high amount is bad. From 3 on `tarquell_throat_care`
 * gets 4.8, and from 4 on cards that strain further lose 3.4. Straining cards are also kept out of
 * the reward for gaining. Elsewhere a card that can't pay may be marked down twice: an
 * unaffordable card matched by the cashout words gets -7 and -2.8, together -9.8.
 */
const TACTICIANS = given(readTactical, [
  when(({ canPay }) => !canPay, -7),
  when(
    ({ gain, hasRoom, action }) => gain > 0 && hasRoom && !action.tacticalResourceStrain,
    ({ amount }) => (amount < 2 ? 3.2 : 0.9),
  ),
  when(({ kind, cost, canPay }) => SPENT_AT_ONCE.includes(kind) && cost > 0 && canPay, 2.4),
  when(
    ({ kind }) => kind === 'throatStrain',
    about('tarquell_throat_care', ({ amount }) => (amount >= 3 ? 4.8 : -1.8)),
    when(({ action, amount }) => action.tacticalResourceStrain && amount >= 4, -3.4),
  ),
  named('bombrixCoreCharge', /防御|抗伤|姐姐/, ({ hp }) => (hp < 0.62 ? 3.8 : 0.7)),
  named('bombrixCoreCharge', /猩猩|重击/, (card) => (canFinish(card, 0.48) ? 3.1 : 1.1)),
  named('constructionMaterial', /洄璇|perfect|sphere/i, ({ canPay, opponentHp }) =>
    canPay && opponentHp < 0.58 ? 4.6 : -1.2,
  ),
  named('constructionMaterial', /甲胄|armor|虫甲/, ({ hp }) => (hp < 0.64 ? 3.2 : 0.8)),
  named('skyFold', /折返|反射|偏转|redirect|counter/i, ({ hp }) => (hp < 0.72 ? 3.4 : 1.2)),
  named('skyFold', /薄冰|thin/i, ({ canPay }) => (canPay ? 2.2 : -1)),
  named('graniteCharge', /甜点|续压|蓄压|satisfaction|charge/i, ({ amount }) => (amount < 3 ? 3.4 : 0.4)),
  named('graniteCharge', /爆破|炮|blast/i, ({ canPay }) => (canPay ? 3.1 : -1.5)),
  named('iceLayers', /蓄势|绯汀|冰凝|freeze|ice/i, ({ amount }) => (amount < 3 ? 3.2 : 0.7)),
  named('iceLayers', /封|绝对|冰瀑|针|lock|absolute/i, ({ canPay }) => (canPay ? 3.2 : -1.4)),
  named('ysmeerManifestSustain', /维持|拥抱|守护|sustain|guard/i, ({ hp }) => (hp < 0.74 ? 3.3 : 1.1)),
  named('ysmeerManifestSustain', /光炮|武库|撕咬|pure|cannon|arsenal/i, ({ canPay }) =>
    canPay ? 3.1 : -1.2,
  ),
  named('cursedObjectSediment', /沉淀|sediment|resource/i, ({ amount }) => (amount < 3 ? 4.2 : 0.7)),
  named('cursedObjectSediment', /反领域|anti[_\s-]?domain/i, ({ isThreatened, hp }) =>
    isThreatened ? 6.4 : hp < 0.55 ? 1.4 : -0.8,
  ),
  named('cursedObjectSediment', /稳定黑闪|半人半咒|soul|black[_\s-]?flash/i, ({ canPay }) =>
    canPay ? 3.2 : -2.2,
  ),
  named('cursedObjectSediment', /异常兑现|cashout|终结/i, ({ canPay, opponentHp }) =>
    canPay && opponentHp < 0.48 ? 5.6 : -2.8,
  ),
]);

/**
 * Each table has its own reader, so a further family of cards would need a reader, a table and an
 * entry here.
 */
export const STOCK_ROWS: readonly Row[] = [DISASTERS, TACTICIANS];
