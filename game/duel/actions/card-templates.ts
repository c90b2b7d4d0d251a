// The common cards of `card-templates.json` as something to play: finding one, and what playing it changes.
import { isRecord } from '../../base/json.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { getDuelCardTemplateIndex } from '../cards/template-index.ts';
import type { DuelEffects, StoredCard } from '../types.ts';
import { getDuelSpecialCardByCardId } from './battle-cards.ts';
import { DEFAULT_RANGE_ADJUSTMENT_SCALE } from './scale-stages.ts';

/** In the document's order, and the same list for as long as the document stays. */
export function getStoredCardTemplates(): readonly StoredCard[] {
  return readTemplates(getDuelCardTemplateIndex());
}

/** The card that a summon, an upkeep or a gift names: a card template, else a battle card. */
export function getDuelCardTemplateByCardId(id: string): StoredCard | undefined {
  return (
    getStoredCardTemplates().find(({ cardId, actionId }) => cardId === id || actionId === id) ??
    getDuelSpecialCardByCardId(id)
  );
}

const NUMBERS_ON_THE_CARD = [
  'outgoingScale',
  'damageScale',
  'incomingHpScale',
  'incomingCeScale',
  'sureHitScale',
  'domainPressureScale',
  'manualAttackScale',
  'domainLoadScale',
  'selfHpCostRatio',
  'selfHpCostFlat',
  'evasionBonus',
] as const;
const FLAGS_ON_THE_CARD = [
  'selfHpCostNonlethal',
  'blockToIncomingScale',
  'consumeOutgoingScaleOnDamage',
] as const;

/** A template may say an effect on itself; that holds over what its `effects` say. */
export function buildCardTemplateRuntimeEffects(card: StoredCard): DuelEffects {
  const effects: DuelEffects = { ...card.effects };
  for (const key of NUMBERS_ON_THE_CARD) {
    const number = card[key];
    if (number !== undefined && Number.isFinite(number)) effects[key] = number;
  }
  for (const key of FLAGS_ON_THE_CARD) {
    const flag = card[key];
    if (flag !== undefined) effects[key] = flag;
  }
  if (card.rangeAdjustment || effects.rangeAdjustment) {
    const scale = card.rangeAdjustmentDamageScale ?? effects.rangeAdjustmentDamageScale;
    effects.rangeAdjustment = true;
    effects.rangeAdjustmentDamageScale = Math.max(0, scale ?? DEFAULT_RANGE_ADJUSTMENT_SCALE);
  }
  if (card.delayedSelfStatuses)
    effects.delayedSelfStatuses = card.delayedSelfStatuses.map((status) => ({ ...status }));
  return effects;
}

/** The document is the game's own: its records are taken at their word. */
const readTemplates = oncePerRecord(({ cards }: { cards: readonly unknown[] }) =>
  cards.filter((card): card is StoredCard => isRecord(card)),
);
