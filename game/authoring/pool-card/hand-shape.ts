// The one shape in which a player's own hand cards are stored and dealt. Nothing here refuses a card.
import { isGiven, isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { hashText } from '../../base/random.ts';
import { authoredNumber } from '../../duel/authored.ts';
import { uniqueFeatureList } from '../../duel/feature-text.ts';
import {
  buildCustomDuelSpecialHandTag,
  normalizeCustomDuelSpecialHandTags,
} from '../../duel/fighters/pool/tag-lists.ts';
import type { CustomHandCard, CustomHandEffect } from './types.ts';
import { cloneDuelImportValue, firstText } from './written.ts';

/** Every own card is tagged so. */
export const OWN_CARD_TAGS = ['自定义', '特殊手札'] as const;
/**
 * Added behind the contexts that an ordinary card brings along, and also given to cards made by
 * toPlayedHandCard.
 */
export const USUAL_CONTEXTS = ['normal', 'domain', 'trial_allowed'] as const;

/** Without a character id, the card stays with the owner that it names. */
export function normalizeCustomDuelDirectHandCardShape(
  written: unknown,
  fallbackTags: readonly string[] = [],
  characterId = '',
): CustomHandCard {
  // The fallback turns a missing value into a blank card, which the defaults below then fill.
  const card = cloneDuelImportValue(written) ?? {};
  const type = firstText(card.type, card.cardType, 'special');
  // Shaped before the accuracy, which needs the final damage to choose its defaults.
  const effect = shapeEffect(card);
  // One of these signs is enough. Both flags are then written as true, and the card's own contexts
  // are replaced, not extended.
  const isDomainOnly = type === 'domain' || card.domainSpecific === true || card.domainHand === true;
  // Kept without its placeholder, because the summary has a different one for a nameless card.
  const named = firstText(card.name, card.label);
  // The spread comes first: shaped fields overwrite the written ones, and fields unknown here,
  // such as canonicalCard, survive. The id is hashed from the card before shaping; once stored it
  // is found as card.id, so a second pass does not compute it anew.
  return {
    ...card,
    // Named after its content, so that cards without an id neither hide each other nor change their name.
    id: firstText(card.id, card.actionId) || `custom_hand_${hashText(JSON.stringify(card)).toString(36)}`,
    name: named || '未命名特殊手札',
    label: firstText(card.label, card.name, '未命名特殊手札'),
    type,
    cardType: firstText(card.cardType, type),
    summary: firstText(card.summary, card.description, card.effectSummary, `${named || '自定义特殊手札'}。`),
    cost: shapeCost(card),
    effect,
    accuracy: shapeAccuracy(card, effect.damage),
    scaling: recordOr(card.scaling, DEFAULT_SCALING),
    contexts: isDomainOnly
      ? ['domain', 'domain_active', 'domain_owner']
      : uniqueFeatureList([...listOf(card.contexts), ...USUAL_CONTEXTS]),
    domainSpecific: isDomainOnly,
    domainHand: isDomainOnly,
    requirements: recordOr(card.requirements, {}),
    summon: recordOr(card.summon, NO_SUMMON),
    domain: recordOr(card.domain, { id: null, action: null }),
    selection: recordOr(card.selection, USUAL_SELECTION),
    ...shapeOwnership(card, fallbackTags, characterId),
    customDuel: true,
    customCard: true,
    customBattleCard: true,
    directCardVersion: 1,
  };
}

type Written = Readonly<JsonRecord>;

function shapeCost(card: Written): CustomHandCard['cost'] {
  const cost = recordOf(card.cost);
  // The nested cost wins over the flat names even when it is 0: cost.ap 0 beside apCost 2 reads
  // the 0. Further fields of the cost are kept.
  return {
    ...cost,
    ap: authoredNumber(cost.ap ?? card.apCost),
    ce: authoredNumber(cost.ce ?? card.ceCost ?? card.costCe),
    hp: authoredNumber(cost.hp),
  };
}

/**
 * Operations beyond this number are dropped without a message.
 */
const MOST_OPERATIONS = 24;

function shapeEffect(card: Written): CustomHandEffect {
  const effect = recordOf(card.effect);
  // Unlike the cost, the effect is not spread, so a field not listed here is lost. A nested damage
  // or block of 0 stands, but a nested healing or shield of 0 gives way to the flat field:
  // effect.healing 0 beside healing 12 reads 12.
  return {
    damage: authoredNumber(effect.damage ?? card.damage),
    damageType: firstText(effect.damageType, card.damageType, 'technique'),
    ceDamage: authoredNumber(effect.ceDamage),
    stabilityDamage: authoredNumber(effect.stabilityDamage),
    domainLoad: authoredNumber(effect.domainLoad ?? card.domainLoadDelta),
    domainPressure: authoredNumber(effect.domainPressure),
    healing: authoredNumber(effect.healing || card.healing),
    block: authoredNumber(effect.block ?? card.block),
    shield: authoredNumber(effect.shield || card.shield),
    effects: listOf(effect.effects).slice(0, MOST_OPERATIONS),
    special: effect.special || card.specialMechanism || null,
  };
}

function shapeAccuracy(card: Written, damage: number): CustomHandCard['accuracy'] {
  const accuracy = recordOf(card.accuracy);
  // Without a written profile, damage 30 gives "technique_projectile" and can be evaded; damage 0
  // gives "none" and cannot.
  const profile = firstText(
    accuracy.profile,
    card.accuracyProfile,
    damage > 0 ? 'technique_projectile' : 'none',
  );
  const hitRate = accuracy.hitRate ?? card.baseHitRate;
  // A hit rate that is not given stays null, so it can be told from a written 0. A written
  // evasionAllowed of false wins over the default.
  return {
    profile,
    hitRate: isGiven(hitRate) ? authoredNumber(hitRate) : null,
    modifier: authoredNumber(accuracy.modifier ?? card.hitRateModifier),
    evasionAllowed: Boolean(
      accuracy.evasionAllowed ?? card.evasionAllowed ?? (damage > 0 && profile !== 'none'),
    ),
    onMiss: recordOr(accuracy.onMiss || card.onMiss, { damageScale: 0, keepCard: false }),
  };
}

function shapeOwnership(card: Written, fallbackTags: readonly string[], characterId: string) {
  const exclusive = recordOf(card.exclusive);
  // The id from the caller goes before the one on the card. Just one owner is kept: further
  // entries in exclusive.characters are dropped.
  const ownerId = firstText(characterId, card.customCharacterId, listOf(exclusive.characters)[0]);
  // Stays an empty string without an owner, so sourceTechniqueFamily below falls back to what the
  // card says.
  const ownerTag = ownerId && buildCustomDuelSpecialHandTag(ownerId);
  const owners = ownerId ? [ownerId] : [];
  // Order matters, since putTagsInPlace in export.ts works on it: the card's own tags, then the
  // given ones, then the owner's.
  const specialHandTags = readTags(card.specialHandTags, card.特殊手札, fallbackTags, ownerTag);
  return {
    exclusive: { ...exclusive, characters: owners },
    exclusiveToCharacters: [...owners],
    specialHandTags,
    特殊手札: [...specialHandTags],
    sourceTechniqueFamily: ownerTag || firstText(card.sourceTechniqueFamily).trim(),
    specialHandCard: specialHandTags.length > 0,
    tags: readTags(card.tags, OWN_CARD_TAGS, specialHandTags),
    customCharacterId: ownerId,
  };
}

function readTags(...sources: unknown[]): string[] {
  // flat() lets a source be a list or a single tag.
  return normalizeCustomDuelSpecialHandTags(uniqueFeatureList(sources.flat()));
}

function recordOr(written: unknown, blank: Written): JsonRecord {
  // A written record is taken whole, without filling its gaps: a scaling with one coefficient gets
  // none of the others from DEFAULT_SCALING. The blank is copied so that cards do not share a
  // constant; one level is enough because the blanks are flat.
  return isRecord(written) ? written : { ...blank };
}

/**
 * This and the constants below stand after the functions that use them, which works as long as no
 * card is shaped while the module is still loading.
 */
const NO_SUMMON = {
  unitId: null,
  name: null,
  uniqueKey: null,
  lane: null,
  unit: null,
  guard: null,
  maintenance: null,
  entryDamageDisabled: false,
};

const USUAL_SELECTION = {
  guaranteed: false,
  retention: 'none',
  ignoreLimit: false,
  doesNotCountTowardLimit: false,
  lockReason: null,
};

/** A card without coefficients of its own does not grow with its owner's ranks; only its price falls. */
const DEFAULT_SCALING = {
  source: '自定义手札',
  baseDamageMultiplier: 1,
  martialDamagePerRank: 0,
  controlAccuracyBase: 1,
  controlAccuracyPerRank: 0,
  martialEvasionPerRank: 0,
  accuracyMin: 0.1,
  accuracyMax: 1,
  talentDamagePerRank: 0,
  highCeThreshold: 0.5,
  highCeDamageMultiplier: 1.1,
  efficiencyCostPerRank: 0.08,
  efficiencyCostMin: 0.35,
  efficiencyCostMax: 1.55,
  efficiencyRecoveryPerRank: 0,
  bodyResistanceBase: 0,
  bodyResistancePerRank: 0,
  bodyResistanceMin: 0,
  bodyResistanceMax: 0.3,
  talentBlockPerRank: 0,
  talentHealingPerRank: 0,
  ceDamageMultiplier: 1,
  ceDamageControlPerRank: 0,
  stabilityDamageMultiplier: 1,
  stabilityDamageControlPerRank: 0,
  domainLoadMultiplier: 1,
  domainLoadEfficiencyPerRank: 0,
  domainPressureMultiplier: 1,
  domainPressureControlPerRank: 0,
};
