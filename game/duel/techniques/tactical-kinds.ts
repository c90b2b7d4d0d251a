// The one small resource of each sorcerer who has one: what its layers do for his cards, and when to play them.
import { roundStored } from '../../base/numbers.ts';
import { scaleRuntimeActionEffectNumber as scale } from '../actions/numbers.ts';
import type { TacticalKind } from '../counters/stock-kinds.ts';
import type { Holding } from './holding.ts';
import { addHitRate, addToNumber, isNamed, type PatchedCard } from './patching.ts';
import { about, type Row, type ScoredCard, when } from './situation.ts';

type Merit = Row<ScoredCard & Holding>;

/**
 * `strengthen` works on the card's copy in place and may be left out, as with `throatStrain`,
 * whose layers only affect which cards are chosen.
 */
interface TacticalRules {
  /** What the layers do for a card. */
  strengthen?(card: PatchedCard, layers: number): void;
  /** What speaks for a card, beside what holds for those of every kind. */
  merits: readonly Merit[];
}

/**
 * This speaks only for a card that spends layers and can pay for them. A card that costs none gets
 * 0, not a penalty.
 */
const SPENT_AT_ONCE: Merit = when(({ cost, canPay }) => cost > 0 && canPay, 2.4);

/** A stock of miracles does nothing of this: it is spent on a blow that would kill. */
export const TACTICAL_RULES: Partial<Record<TacticalKind, TacticalRules>> = {
  ratioWeakpoint: {
    // At 5 layers the damage is scaled by 1.275 and 0.3 of the block is ignored. From 6 layers on
    // the ignored share stays at 0.35, while the damage keeps growing.
    strengthen(card, layers) {
      scale(card, 'damage', 1 + 0.055 * layers);
      ignoreBlock(card, Math.min(0.35, 0.06 * layers));
    },
    merits: [SPENT_AT_ONCE],
  },
  nailMarks: {
    strengthen(card, layers) {
      scale(card, 'ceDamage', 1 + 0.08 * layers);
      // The second bonus is for soul cards alone, known by their damage type or label. The other
      // cards gain only on `ceDamage`.
      if (isNamed(/soul/i, card.damageType, card.label)) scale(card, 'damage', 1 + 0.06 * layers);
    },
    merits: [SPENT_AT_ONCE],
  },
  boogieTempo: {
    strengthen(card, layers) {
      scale(card, 'block', 1 + 0.045 * layers);
      // The hit rate reaches its limit of 0.12 at 6 layers, and the block has none here.
      addHitRate(card, Math.min(0.12, 0.02 * layers));
    },
    merits: [SPENT_AT_ONCE],
  },
  bombrixCoreCharge: {
    strengthen(card, layers) {
      scale(card, 'damage', 1 + 0.04 * layers);
      scale(card, 'block', 1 + 0.04 * layers);
    },
    merits: [
      named(/防御|抗伤|姐姐/, ({ hp }) => (hp < 0.62 ? 3.8 : 0.7)),
      named(/猩猩|重击/, ({ opponentHp }) => (opponentHp > 0 && opponentHp < 0.48 ? 3.1 : 1.1)),
    ],
  },
  constructionMaterial: {
    strengthen(card, layers) {
      scale(card, 'damage', 1 + 0.06 * layers);
      scale(card, 'block', 1 + 0.035 * layers);
      // Only the sphere pierces, and it starts high: 0.25 with 1 layer, 0.53 with 5, and 0.55 from
      // 6 on.
      if (isNamed(/perfect|sphere|真球/i, card.label, card.name))
        ignoreBlock(card, Math.min(0.55, 0.18 + 0.07 * layers));
    },
    merits: [
      named(/洄璇|perfect|sphere/i, ({ canPay, opponentHp }) => (canPay && opponentHp < 0.58 ? 4.6 : -1.2)),
      named(/甲胄|armor|虫甲/, ({ hp }) => (hp < 0.64 ? 3.2 : 0.8)),
    ],
  },
  skyFold: {
    strengthen(card, layers) {
      scale(card, 'block', 1 + 0.055 * layers);
      addHitRate(card, Math.min(0.14, 0.025 * layers));
      // The layers set a floor and are not added to what the card prints. At 5 layers that floor
      // is 0.2, so a card with 0.25 keeps its own. From 6 layers on it is 0.22.
      card.effects.evasionBonus = Math.max(card.effects.evasionBonus ?? 0, Math.min(0.22, 0.04 * layers));
    },
    merits: [
      named(/折返|反射|偏转|redirect|counter/i, ({ hp }) => (hp < 0.72 ? 3.4 : 1.2)),
      named(/薄冰|thin/i, ({ canPay }) => (canPay ? 2.2 : -1)),
    ],
  },
  graniteCharge: {
    // Damage gains more from each layer than stability damage does: 4 layers give factors of 1.3
    // and 1.22.
    strengthen(card, layers) {
      scale(card, 'damage', 1 + 0.075 * layers);
      scale(card, 'stabilityDamage', 1 + 0.055 * layers);
    },
    merits: [
      named(/甜点|续压|蓄压|satisfaction|charge/i, ({ amount }) => (amount < 3 ? 3.4 : 0.4)),
      named(/爆破|炮|blast/i, ({ canPay }) => (canPay ? 3.1 : -1.5)),
    ],
  },
  iceLayers: {
    strengthen(card, layers) {
      scale(card, 'stabilityDamage', 1 + 0.065 * layers);
      scale(card, 'damage', 1 + 0.045 * layers);
      // The bonus to the hit rate stops at 0.14, which 6 layers reach, since 6 × 0.025 would be
      // 0.15.
      addHitRate(card, Math.min(0.14, 0.025 * layers));
    },
    merits: [
      named(/蓄势|绯汀|冰凝|freeze|ice/i, ({ amount }) => (amount < 3 ? 3.2 : 0.7)),
      named(/封|绝对|冰瀑|针|lock|absolute/i, ({ canPay }) => (canPay ? 3.2 : -1.4)),
    ],
  },
  ysmeerManifestSustain: {
    strengthen(card, layers) {
      scale(card, 'damage', 1 + 0.055 * layers);
      scale(card, 'block', 1 + 0.035 * layers);
    },
    merits: [
      named(/维持|拥抱|守护|sustain|guard/i, ({ hp }) => (hp < 0.74 ? 3.3 : 1.1)),
      named(/光炮|武库|撕咬|pure|cannon|arsenal/i, ({ canPay }) => (canPay ? 3.1 : -1.2)),
    ],
  },
  cursedObjectSediment: {
    strengthen(card, layers) {
      scale(card, 'damage', 1 + 0.065 * layers);
      scale(card, 'block', 1 + 0.04 * layers);
      // The damage type is tested together with the names, so a card can earn the extras below
      // without having the words in its label. One that matches both patterns gets both.
      const names = [card.damageType, card.label, card.name];
      if (isNamed(/黑闪|black[ _-]?flash/i, ...names)) addHitRate(card, Math.min(0.1, 0.02 * layers));
      // This has no limit of its own: 4 layers add 8.
      if (isNamed(/反领域|anti[ _-]?domain/i, ...names)) addToNumber(card, 'domainPressure', 2 * layers);
    },
    merits: [
      ofKind(/沉淀|sediment|resource/i, ({ amount }) => (amount < 3 ? 4.2 : 0.7)),
      ofKind(/反领域|anti[_\s-]?domain/i, ({ isThreatened, hp }) =>
        isThreatened ? 6.4 : hp < 0.55 ? 1.4 : -0.8,
      ),
      ofKind(/稳定黑闪|半人半咒|soul|black[_\s-]?flash/i, ({ canPay }) => (canPay ? 3.2 : -2.2)),
      ofKind(/异常兑现|cashout|终结/i, ({ canPay, opponentHp }) =>
        canPay && opponentHp < 0.48 ? 5.6 : -2.8,
      ),
    ],
  },
  throatStrain: {
    merits: [
      about('tarquell_throat_care', ({ amount }) => (amount >= 3 ? 4.8 : -1.8)),
      when(({ action, amount }) => action.tacticalResourceStrain && amount >= 4, -3.4),
    ],
  },
};

function ignoreBlock(card: PatchedCard, atLeast: number): void {
  // The higher value stays, so layers never weaken a card that pierces more by itself. A card that
  // prints 0.5 keeps it when the layers give 0.3.
  card.blockIgnoreRatio = Math.max(card.blockIgnoreRatio ?? 0, roundStored(atLeast, 4));
}

/** A card whose name has one of the words. It may have those of several rows. */
function named(words: RegExp, merit: Merit): Merit {
  // The merit is asked only if the words match, so its lower value falls on the named cards alone
  // and the others get 0.
  return when(({ action: { label, name } }) => isNamed(words, label, name), merit);
}

/** The same, or one that deals such damage. */
function ofKind(words: RegExp, merit: Merit): Merit {
  return when(({ action: { label, name, damageType } }) => isNamed(words, label, name, damageType), merit);
}
