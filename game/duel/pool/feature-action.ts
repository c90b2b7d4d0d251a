// A feature card as an action: what the card leaves unsaid is concluded from its words and numbers.
import { pickFields } from '../../base/json.ts';
import { clamp, toNumber } from '../../base/numbers.ts';
import { getDuelSpecialCardByCardId } from '../actions/battle-cards.ts';
import { isBoundToOwnDomain } from '../actions/kinds.ts';
import type { CardRisk } from '../battle-cards/types.ts';
import { toFeatureList, uniqueFeatureList } from '../feature-text.ts';
import { getFeatureCardFamily, getFeatureCardSpecialHandTags } from '../fighters/feature-matching.ts';
import type {
  ActionFields,
  ActionRequirements,
  ActorFeatureSnapshot,
  DuelAction,
  FeatureCard,
} from '../types.ts';
import {
  buildFeatureCardEffects,
  type FeatureCardNumbers,
  getFeatureStats,
  readFeatureNumbers,
  toEffectNumbers,
} from './feature-numbers.ts';
import { readTechniqueFields } from './feature-stocks.ts';
import { readFreePick, readSummon } from './template-cards.ts';

/**
 * The numbers are read once and handed to each reader, so words, price and effects rest on the
 * same values. They arrive without bounds: each reader that puts one on the action holds it to its
 * own. The snapshot serves only to tell whether the card's family is on loan. `effect` and
 * `effects` are one object, so a change made through one shows in the other.
 */
export function buildTechniqueFeatureHandAction(
  card: FeatureCard,
  snapshot: ActorFeatureSnapshot,
): DuelAction {
  // Empty when the card has no id at all; the caller in the feature hand leaves such cards out
  // beforehand. A card with only the draft id `d1` becomes action `d1` with the card id `card_d1`.
  const id = getFeatureActionId(card);
  const name = getFeatureCardName(card) || '特色手札';
  const numbers = readFeatureNumbers(card);
  const effects = buildFeatureCardEffects(card, numbers);
  return {
    id,
    actionId: id,
    cardId: card.cardId || `card_${id}`,
    label: name,
    name,
    ...readWords(card, numbers),
    ...readOwnership(card),
    ...readLoan(getFeatureCardFamily(card), snapshot),
    ...readNumbers(card, numbers),
    ...readAccuracy(card, numbers),
    ...readSelection(card),
    ...readNamedSummon(card, name),
    ...readTechniqueFields(card),
    effect: effects,
    effects,
  };
}

/**
 * An empty string counts as missing and passes on to the next. The feature hand tells duplicates
 * by this same id, so a new order here also changes which cards shut each other out.
 */
export function getFeatureActionId(card: FeatureCard): string {
  return card.actionId || card.draftCardId || card.cardId || '';
}

/**
 * The draft id is not tried. A card that has nothing else comes out empty here: its action then
 * gets the stock name, and the feature hand cannot compare it by meaning.
 */
export function getFeatureCardName(card: FeatureCard): string {
  return card.name || card.cardName || card.actionId || card.cardId || '';
}

/**
 * Kept in lower case, since a card's type is lowered before it is looked up.
 */
const CARD_TYPES: ReadonlySet<string> = new Set([
  'technique',
  'defense',
  'resource',
  'support',
  'summon',
  'domain',
  'rule',
  'basic',
  'special',
  'rule_trial',
  'rule_defense',
  'domain_maintenance',
  'domain_response',
  'curse_tool',
  'jackpot',
  'healing',
]);

/**
 * The intent speaks only when there is no type. A type outside the list does not fall back to it:
 * type `attack` with intent `defense` gives `technique`.
 */
export function mapFeatureCardType(card: FeatureCard): string {
  const type = (card.cardType || card.cardIntent || '').toLowerCase();
  return CARD_TYPES.has(type) ? type : 'technique';
}

/** The first row whose words stand on the card. */
const SCALING_PROFILES: readonly { profile: string; words: RegExp; onlyHarmless?: true }[] = [
  { profile: 'cursed_tool', words: /咒具|tool/ },
  { profile: 'physical', words: /体术|physical|melee|strike/ },
  { profile: 'defense', words: /防御|defense|guard|block/ },
  { profile: 'jackpot_rule', words: /jackpot|赌|概率|中奖|赞德/ },
  { profile: 'trial_rule', words: /审判|trial|verdict|evidence/ },
  { profile: 'domain', words: /领域|domain|barrier/, onlyHarmless: true },
  { profile: 'ce_burst', words: /burst|最大输出|炮|blast/ },
];
/**
 * These hit with the body, so a card that gives no physical scale gets 1 instead of 0. `zero_ce`
 * comes only from a card's own `scalingProfile`, as no row of words yields it.
 */
const BODILY_PROFILES: ReadonlySet<string> = new Set(['physical', 'zero_ce', 'cursed_tool']);

function mapFeatureScalingProfile(card: FeatureCard): string {
  const { cardIntent, cardType, mechanicSubtype, futureCardType, techniqueId, techniqueName, mechanicTags } =
    card;
  // Fields left unsaid join as nothing, and a list of tags is laid out flat among the rest. The
  // words are sought anywhere in the text, even inside an id, and are in lower case as the text
  // is.
  const text = [
    cardIntent,
    cardType,
    mechanicSubtype,
    futureCardType,
    techniqueId,
    techniqueName,
    mechanicTags,
  ]
    .flat()
    .join(' ')
    .toLowerCase();
  const stats = getFeatureStats(card);
  const isHarmless = toNumber(stats.damage ?? stats.effect?.damage) <= 0;
  // Order decides: a card with both `tool` and `strike` is a `cursed_tool`. A domain card that
  // does damage skips the domain row, and becomes `ce_burst` if it has such words, or else
  // `technique`.
  const found = SCALING_PROFILES.find(
    ({ words, onlyHarmless }) => words.test(text) && (isHarmless || !onlyHarmless),
  );
  return found?.profile ?? 'technique';
}

function readWords(card: FeatureCard, numbers: FeatureCardNumbers): ActionFields {
  const { effectSummary, summary, shortEffect, effectDraft, longEffect } = card;
  const { draftCardId = '', techniqueName = '', ownerOrRepresentative = '', handSource = '' } = card;
  const { costType = '', ceCostMode = '', mechanicId = '' } = card;
  // The description ends in a stock sentence so that it is never empty, while `effectSummary` may
  // stay empty. The contexts are copied, so that the action does not hold the card's own list.
  return {
    description:
      effectSummary || summary || shortEffect || effectDraft || longEffect || '按特色术式手札规则结算。',
    effectSummary: effectSummary || shortEffect || effectDraft || '',
    cardType: mapFeatureCardType(card),
    type: 'feature_technique',
    status: card.status || 'CANDIDATE_RUNTIME_IMPORT',
    draftCardId,
    techniqueName,
    ownerOrRepresentative,
    handSource,
    costType,
    ceCostMode,
    mechanicId,
    tags: uniqueFeatureList([
      ...['特色手札', '术式', 'technique_feature', getFeatureCardFamily(card)],
      ...[card.techniqueId, techniqueName, card.cardIntent, card.cardType, card.mechanicSubtype],
      ...toFeatureList(card.tags),
      ...toFeatureList(card.mechanicTags),
      card.soulRelated || numbers.soulDamage > 0 ? '灵魂' : '',
      card.summonRelated ? '式神' : '',
      card.antiDomainRelated ? '领域应对' : '',
    ]),
    contexts: [...(card.contexts ?? ['normal'])],
    risk: readRisk(card),
    rarity: card.rarity || card.suggestedRarity || 'uncommon',
  };
}

/**
 * The card's own risk goes before the one concluded from tags, power and rarity. A finisher is
 * then raised: a `rare` one without other signs goes from `medium` to `high`, and one that is
 * already `high` becomes `critical`.
 */
function readRisk({ risk, riskTags, powerHint, suggestedRarity, cardIntent }: FeatureCard): CardRisk {
  const isRisky = riskTags?.includes('high') || powerHint === 'extreme';
  const own = risk || (isRisky ? 'high' : suggestedRarity === 'rare' ? 'medium' : 'low');
  if (cardIntent !== 'finisher') return own;
  return own === 'high' ? 'critical' : 'high';
}

/** Putting out positive energy is no innate technique, and goes on while that is burnt out. */
function readOwnership(card: FeatureCard): ActionFields {
  const isOutput = Boolean(card.rctOutput || card.effects?.rctOutputExternal);
  const isLocked = isBoundToOwnDomain(card);
  const requiresCursedTool = Boolean(card.requiresCursedTool || card.requirements?.requiresCursedTool);
  const requiresZeroCe = Boolean(card.requiresZeroCe || card.requirements?.requiresZeroCe);
  const specialHandTags = getFeatureCardSpecialHandTags(card);
  // Later entries win. The card's own requirements may replace the flags and stocks above them,
  // but not the last two: a card bound to its own domain needs that domain active whatever it
  // says, and whether burnout blocks it depends on the output flag alone. Stocks of 0 are left out
  // and require nothing.
  const requirements: ActionRequirements = {
    domainActive: 'any',
    ...(requiresCursedTool && { requiresCursedTool }),
    ...(requiresZeroCe && { requiresZeroCe }),
    ...pickFields(
      card,
      STOCK_REQUIREMENTS.filter((field) => card[field]),
    ),
    ...card.requirements,
    ...(isLocked && { domainActive: true }),
    blocksOnTechniqueImbalance: !isOutput,
  };
  // Energy and an innate technique are needed unless the card says `false` outright; silence
  // counts as yes. Both tag fields hold the same list.
  return {
    techniqueFeatureHand: !isOutput,
    specialHandCard: true,
    normalHandOnly: !isLocked,
    rctOutput: isOutput,
    sourceTechniqueFamily: getFeatureCardFamily(card),
    specialHandTags,
    特殊手札: specialHandTags,
    exclusiveToArchetypes: [],
    exclusiveToCharacters: uniqueFeatureList(toFeatureList(card.exclusiveToCharacters)),
    exclusiveToVariants: uniqueFeatureList(toFeatureList(card.exclusiveToVariants)),
    characterHints: [],
    requiresCe: card.requiresCe !== false,
    requiresInnateTechnique: !isOutput && card.requiresInnateTechnique !== false,
    requiresDomainAccess: Boolean(card.requiresDomainAccess),
    requiresCursedTool,
    requiresZeroCe,
    requirements,
  };
}

/**
 * The action has these twice: here as requirements, when they are not 0, and on itself through
 * `readTechniqueFields`.
 */
const STOCK_REQUIREMENTS = ['drisquaneCost', 'contractTicketCost', 'contractTicketGain'] as const;

/** A card of a family that is only borrowed leaves the hand when the loan ends. */
function readLoan(family: string, snapshot: ActorFeatureSnapshot): ActionFields {
  // A fighter whose base tags already include the family owns it, so even with a grant for it the
  // card is not marked and does not go with the loan.
  const grant = snapshot.temporaryTechniqueGrants.find(({ tag }) => tag === family);
  if (!grant || snapshot.baseExplicitSpecialHandTags.includes(family)) return {};
  return { temporaryTechniqueSlot: grant.slotId, temporaryTechniqueTag: family };
}

const PREVIEW_NUMBERS = [
  'baseCePoolScale',
  'baseCeControlScale',
  'baseShield',
  'baseDefensePressure',
  'baseEvidencePressure',
  'baseStabilityRestore',
  'baseCeRestore',
  'baseHpRestore',
] as const;

/**
 * This is where the bounds are set. A card that asks 0 action points costs 1, and a
 * `blockIgnoreRatio` of 1.2 becomes 0.9. The load on a domain keeps its sign, since a card may
 * also lower it.
 */
function readNumbers(card: FeatureCard, numbers: FeatureCardNumbers): ActionFields {
  // Used for both `ceCost` and `cost.ce`, so that the two agree; other entries of the card's cost
  // stay as they are.
  const ceCost = Math.max(0, numbers.ceCost);
  const scalingProfile = card.scalingProfile || mapFeatureScalingProfile(card);
  const fields: ActionFields = {
    ...toEffectNumbers(numbers),
    apCost: Math.max(1, numbers.apCost),
    ceCost,
    cost: { ...card.cost, ce: ceCost },
    durationRounds: Math.max(0, numbers.duration),
    damageType: card.damageType || 'none',
    scalingProfile,
    basePhysicalScale: Math.max(
      0,
      toNumber(card.basePhysicalScale, BODILY_PROFILES.has(scalingProfile) ? 1 : 0),
    ),
    baseHealing: Math.max(0, toNumber(getFeatureStats(card).baseHealing ?? card.baseHealing)),
    blockIgnoreRatio: clamp(toNumber(card.blockIgnoreRatio), 0, 0.9),
    disableCeControlDamageCorrection: Boolean(card.disableCeControlDamageCorrection),
  };
  // Set even where the card is silent, so a reader finds 0 rather than nothing.
  for (const field of PREVIEW_NUMBERS) fields[field] = Math.max(0, toNumber(card[field]));
  return fields;
}

/**
 * Damage settles what the card leaves open: with 0 damage the profile is `none` and there is
 * nothing to evade. The card's own `evasionAllowed` goes before both its stats and its damage,
 * even when it is `false`.
 */
function readAccuracy(card: FeatureCard, { damage }: FeatureCardNumbers): ActionFields {
  const stats = getFeatureStats(card);
  return {
    accuracyProfile:
      stats.accuracyProfile || card.accuracyProfile || (damage > 0 ? 'technique_projectile' : 'none'),
    evasionAllowed: card.evasionAllowed ?? (stats.evasionAllowed !== false && damage > 0),
    hitRateModifier: toNumber(stats.hitRateModifier ?? card.hitRateModifier),
  };
}

function readSelection(card: FeatureCard): ActionFields {
  // A weight of 0 counts as unsaid and gives 5.25, or 4.5 for a finisher. A card is retained
  // unless it says `false`.
  return {
    weight: toNumber(card.weight) || (card.cardIntent === 'finisher' ? 4.5 : 5.25),
    guaranteedPerTurn: Boolean(card.guaranteedPerTurn),
    retainedPermanent: card.retainedPermanent !== false,
    ...readFreePick(card),
  };
}

function readNamedSummon({ summon, unitName }: FeatureCard, cardName: string): ActionFields {
  const spec = readSummon(summon);
  if (!spec) return {};
  // The unit's own name goes first, then that of the battle card it refers to, then the feature
  // card's `unitName`. The card's name comes last and is never empty here, as the builder has
  // already put in the stock name.
  const name = spec.unitName || getDuelSpecialCardByCardId(spec.unitCardId)?.name || unitName || cardName;
  return { summonSpec: { ...spec, unitName: name } };
}
