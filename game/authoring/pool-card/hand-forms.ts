// A hand card has two forms: the canonical one, which is edited and budgeted, and the played one, which is stored
// and dealt. This is the only way from either to the other.
import { followChanges, isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { normalizeCardV3 } from '../character/card.ts';
import { projectCardToRuntime } from '../character/projection.ts';
import type { CardV3Record, CardValidationResult } from '../character/types.ts';
import { USUAL_CONTEXTS } from './hand-shape.ts';
import { firstText } from './written.ts';

/** A validated card as it waits for its owner, with the words from which its effects were made. */
export function toPlayedHandCard(validation: CardValidationResult, effectText = ''): JsonRecord {
  const { value: card, ok, budget, budgetLimit, warnings } = validation;
  const { summary } = card.text;
  const source = effectText.trim() || summary;
  return {
    ...projectCardToRuntime(card),
    effects: {
      weightDeltas: buildCustomHandWeightDeltas(card.cardType, card.power.attack, card.power.defense),
    },
    logTemplate: summary,
    effectSourceText: source,
    originalEffectDescription: source,
    rarity: 'special',
    weight: 1,
    contexts: [...USUAL_CONTEXTS],
    canonicalValidation: { ok, budget, budgetLimit, warnings },
  };
}

/**
 * Area, penetration and coefficients cannot be read back from the played form, so they come from the canonical card
 * that it carries. For the rest the played form wins: a file may have been changed, and pays for what it plays.
 */
export function toCanonicalHandCard(written: unknown): CardV3Record {
  const played = recordOf(written);
  const base = normalizeCardV3(isRecord(played.canonicalCard) ? played.canonicalCard : played);
  const cost = recordOf(played.cost);
  const effect = recordOf(played.effect);
  return normalizeCardV3({
    ...base,
    id: firstText(played.id, base.id),
    name: firstText(played.name, played.label, base.name),
    cardType: firstText(played.cardType, played.type, base.cardType),
    risk: firstText(played.risk, base.risk),
    cost: {
      ap: cost.ap ?? played.apCost ?? base.cost.ap,
      ce: cost.ce ?? cost.flatCe ?? played.ceCost ?? base.cost.ce,
    },
    power: {
      attack: effect.damage ?? (isRecord(played.damage) ? undefined : played.damage) ?? base.power.attack,
      defense: effect.block ?? played.block ?? base.power.defense,
    },
    text: { summary: firstText(played.effectSummary, played.summary, played.description, base.text.summary) },
    effects: Array.isArray(played.effectTools) ? played.effectTools : base.effects,
  });
}

/**
 * The card after an edit: it follows what differs between its form as it was opened and as it is saved. What the form
 * doesn't ask stays, and so does how the card hits, for as long as it is the same kind of blow.
 */
export function followHandForm(card: JsonRecord, opened: JsonRecord, saved: JsonRecord): JsonRecord {
  const followed = followChanges(card, asStored(opened), asStored(saved));
  const isSameType = opened.cardType === saved.cardType;
  if (isSameType && isBlow(opened) === isBlow(saved)) return followed;
  const { accuracy: _accuracy, accuracyProfile: _profile, evasionAllowed: _evasion, ...others } = followed;
  const profile = readAccuracyProfile(followed);
  if (!isSameType || profile === 'none') return others;
  return { ...others, accuracyProfile: profile, ...(profile === 'unavoidable' && { evasionAllowed: false }) };
}

/** How the card hits. */
export const readAccuracyProfile = ({ accuracy, accuracyProfile }: JsonRecord): string =>
  firstText(recordOf(accuracy).profile, accuracyProfile);

/** Only a blow can be evaded. */
const isBlow = ({ damage }: JsonRecord): boolean => damage !== 0;

/** A stored card says its words under a further name. */
const asStored = (card: JsonRecord): JsonRecord => ({ ...card, summary: card.effectSummary });

/** How playing the card leans its owner's turn towards the families of actions. */
export function buildCustomHandWeightDeltas(
  cardType: string,
  damage: number,
  block: number,
): Record<string, number> {
  const isTechnique = cardType === 'technique' || cardType === 'special';
  return {
    ...(damage > 0 && { technique: isTechnique ? 0.8 : 0.25, finisher: Math.min(1.2, damage / 40) }),
    ...((block > 0 || cardType === 'defense') && { sustain: 0.65, counter: 0.25 }),
    ...(cardType === 'domain' && { domain: 1.1 }),
    ...(cardType === 'resource' && { resource: 0.9 }),
    ...(cardType === 'curse_tool' && { melee: 0.7 }),
  };
}

export function inferCustomHandDamageType(cardType: string): string {
  return DAMAGE_TYPES.get(cardType) ?? 'technique';
}

export function inferCustomHandScalingProfile(cardType: string): string {
  return SCALING_PROFILES.get(cardType) ?? 'balanced';
}

const DAMAGE_TYPES: ReadonlyMap<string, string> = new Map([
  ['curse_tool', 'cursed_tool'],
  ['basic', 'melee'],
  ['defense', 'none'],
  ['support', 'none'],
  ['resource', 'none'],
]);

const SCALING_PROFILES: ReadonlyMap<string, string> = new Map([
  ['defense', 'defense'],
  ['domain', 'domain'],
  ['curse_tool', 'physical'],
  ['basic', 'physical'],
]);
