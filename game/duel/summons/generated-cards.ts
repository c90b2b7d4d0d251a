// Cards that a summon or an authored effect puts straight into a hand. They are not drawn, and they stay.
import { copyJson } from '../../base/json.ts';
import { buildCardTemplateRuntimeEffects } from '../actions/card-templates.ts';
import { findHandCard, putCardInFront } from '../field/hands.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelAction, DuelBattle, DuelSide, HandCard, HeldCard, StoredCard } from '../types.ts';

/** Answers the card that the hand now holds: one that was there already is not doubled. */
export function injectDuelGeneratedHandCard(
  battle: DuelBattle,
  side: DuelSide,
  card: StoredCard,
  source?: DuelAction,
): HandCard | null {
  // Built even when the hand may already hold the card, because the id to look for is only settled
  // while building.
  const generated = buildDuelGeneratedHandAction(card, source, getDuelActionTurnNumber(battle));
  if (!generated) return null;
  // A held card is answered as it is, and the freshly built one is dropped. A second summon that
  // brings the same id therefore leaves the first card with its old generatedRound and source.
  const held = findHandCard(battle, side, generated.id);
  if (!held) putCardInFront(battle, side, generated, { reason: 'summon-maintenance' });
  return held ?? generated;
}

/** Nothing for a card without any id. */
function buildDuelGeneratedHandAction(
  card: StoredCard,
  source: DuelAction | undefined,
  turn: number,
): HeldCard | null {
  // `||` passes over empty strings as well as missing ids. A card that has only the actionId
  // 'guard' gets 'guard' as its id and 'card_guard' as its cardId.
  const id = card.actionId || card.id || card.cardId;
  if (!id) return null;
  const name = card.name || id;
  const summary = card.effectSummary || card.summary || '';
  const type = card.cardType || card.type || 'maintenance';
  // Only the first special tag names the family. Without one the field is left out altogether.
  const family = card.specialHandTags?.[0];
  // The first of the three places that has a spec wins whole; they are not merged.
  const maintenanceSpec =
    card.maintenanceSpec ?? card.summon?.maintenance ?? card.effect?.special?.maintenanceSpec;
  return {
    id,
    actionId: id,
    cardId: card.cardId || card.id || `card_${id}`,
    label: name,
    name,
    description: summary,
    effectSummary: summary,
    type,
    cardType: type,
    tags: [...(card.tags ?? [])],
    specialHandTags: [...(card.specialHandTags ?? [])],
    // A hand refuses a special card that names no family, even to its owner.
    ...(family && { sourceTechniqueFamily: family }),
    contexts: [...(card.contexts ?? ['normal'])],
    requirements: copyJson(card.requirements ?? {}),
    ...numbersOf(card),
    risk: card.risk || source?.risk || 'medium',
    rarity: card.rarity || 'common',
    ...(maintenanceSpec && { maintenanceSpec: copyJson(maintenanceSpec) }),
    generatedBy: card.generatedBy || source?.id || '',
    generatedRound: turn,
    handSource: card.handSource || 'generated-maintenance',
    retainedPermanent: true,
    noRefresh: true,
    playableGeneratedCard: true,
    weight: 999,
  };
}

/**
 * Brings numbers that may stand on the card, in its cost or in its printed effect into one shape.
 * `??` is used for them so that a printed 0 stands and does not fall through to the next source.
 */
function numbersOf(card: StoredCard): Partial<DuelAction> {
  const printed = card.effect ?? {};
  // A cost of { ce: 0 } beside a ceCost of 12 gives 0. The result is written to both ceCost and
  // cost.ce, so the two agree.
  const ceCost = card.cost?.ce ?? card.ceCost ?? 0;
  // Later entries win: template effects, then the printed effect, then the six numbers listed
  // last. Those six replace whatever the template effects gave for them, with 0 if neither the
  // printed effect nor the card has a value.
  const effect = {
    ...buildCardTemplateRuntimeEffects(card),
    ...printed,
    damage: printed.damage ?? card.damage ?? 0,
    block: printed.block ?? card.block ?? 0,
    stabilityDamage: printed.stabilityDamage ?? card.stabilityDamage ?? card.baseStabilityDamage ?? 0,
    ceDamage: printed.ceDamage ?? card.ceDamage ?? card.baseCeDamage ?? 0,
    domainLoadDelta: printed.domainLoadDelta ?? card.domainLoadDelta ?? card.baseDomainLoadDelta ?? 0,
    domainPressure: printed.domainPressure ?? card.domainPressure ?? card.baseDomainPressure ?? 0,
  };
  // `effect` and `effects` are one and the same object, so a change made through either name shows
  // in both.
  return {
    apCost: card.apCost ?? 0,
    ceCost,
    cost: { ...card.cost, ce: ceCost },
    damage: effect.damage,
    block: effect.block,
    durationRounds: card.durationRounds ?? 0,
    damageType: card.damageType || 'none',
    scalingProfile: card.scalingProfile || 'card_template_runtime',
    accuracyProfile: card.accuracyProfile || 'none',
    ...(card.evasionAllowed !== undefined && { evasionAllowed: card.evasionAllowed }),
    hitRateModifier: card.hitRateModifier ?? 0,
    effect,
    effects: effect,
  };
}
