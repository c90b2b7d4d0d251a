// What kind of card it is: the questions that ask nothing but the card, and that several rooms put.

import { oncePerRecord } from '../../base/remember.ts';
import { hasBattleCardForm } from '../cards/numbers/base-effect.ts';
import { DUEL_DOMAIN_RESPONSE_ACTION_IDS } from '../resources/log.ts';
import type { DirectBattleCard, DirectBattleCardDefinition, DuelAction, HeldCard } from '../types.ts';
import {
  collectDuelActionIdentityText,
  collectDuelActionSearchText,
  getDuelActionIdentityText,
  wordTest,
} from './words.ts';

// Battle cards

/** Written in the form of a battle card. Cards made from card templates have that form too. */
export function isDirectBattleCardDefinition<Card extends DuelAction>(
  card: Card,
): card is Card & DirectBattleCardDefinition {
  return hasBattleCardForm(card);
}

/** A battle card in the strict sense: its numbers grow by its own `scaling`. Preparing it leaves it one. */
export function isDirectBattleCard<Card extends DuelAction>(card: Card): card is Card & DirectBattleCard {
  return Boolean(card.scaling) && isDirectBattleCardDefinition(card);
}

/** The families of the cards that everybody may hold. */
export const COMMON_OWNERSHIP_TAGS: ReadonlySet<string> = new Set([
  'public_baseline',
  'domain_access',
  'trial_defender_common',
]);

export function isCommonDuelBattleCardDefinition(card: DuelAction): boolean {
  return card.matchTags?.some((tag) => COMMON_OWNERSHIP_TAGS.has(plain(tag))) ?? false;
}

/** A document may also hold drafts and duplicates, which nobody is dealt and nobody can copy. */
export function isReleasedCard(card: DuelAction): boolean {
  return (
    card.playableInHandBeta !== false &&
    card.importableFromMergedPackage !== false &&
    card.reviewStatus !== 'needs_merge' &&
    card.duplicateStatus !== 'exact_duplicate'
  );
}

// Passing, widening, and domains

export const PASS_ACTION_IDS: ReadonlySet<string> = new Set(['online_pass_turn', 'duel_pass_turn']);

export function isPassAction(action: DuelAction): boolean {
  return action.type === 'pass' || action.cardType === 'pass' || PASS_ACTION_IDS.has(action.id);
}

/** As a rule the HP that a card costs leave its player one. */
export function isHpCostLethal(action: DuelAction): boolean {
  return action.selfHpCostNonlethal === false || action.effects?.selfHpCostNonlethal === false;
}

/** Drawn from the arsenal, it costs nothing. */
export function isFreeFromArsenal(action: HeldCard): boolean {
  return Boolean(action.ysmeerArsenalFreeUse || action.effects?.ysmeerArsenalFreeUse);
}

/** It turns the next attack into one on everybody. */
export function isRangeAdjustmentCard(action: DuelAction): boolean {
  return Boolean(action.rangeAdjustment || action.effects?.rangeAdjustment) || speaksOfRange(action);
}

/** Opening, holding and ending the own domain, and answering another's. */
export const DOMAIN_CONTROL_ACTION_IDS: ReadonlySet<string> = new Set([
  'domain_expand',
  'domain_compress',
  'domain_force_sustain',
  'domain_release',
  ...DUEL_DOMAIN_RESPONSE_ACTION_IDS,
]);

/** Playable only inside its holder's open domain. The bare context "domain" binds only a domain's own cards. */
export function isBoundToOwnDomain({
  contexts,
  actionId,
  cardType,
  type,
}: Pick<DuelAction, 'contexts' | 'actionId' | 'cardType' | 'type'>): boolean {
  if (!contexts || actionId === 'domain_expand') return false;
  const isOffered = (where: RegExp): boolean => contexts.some((context) => where.test(context));
  if (isOffered(OUTSIDE_A_DOMAIN)) return false;
  return (
    isOffered(IN_THE_OWN_DOMAIN) || (isOffered(IN_ANY_DOMAIN) && DOMAIN_TYPE.test(cardType || type || ''))
  );
}

const OUTSIDE_A_DOMAIN = /^\s*(?:normal|trial_allowed)\s*$/i;
const IN_THE_OWN_DOMAIN = /^\s*domain_(?:active|owner|profile)\s*$/i;
const IN_ANY_DOMAIN = /^\s*domain\s*$/i;
const DOMAIN_TYPE = /^domain(?:_maintenance)?$/i;

// Cursed tools

/** A tool needs no cursed energy. The gavel of the court looks like one and is none. */
export function isCursedToolDuelAction(action: DuelAction): boolean {
  const { tags = NO_TAGS, matchTags = NO_TAGS, cardType, damageType, effect } = action;
  const own = readToolTags(tags);
  const matching = readToolTags(matchTags);
  if (own.isOfTheCourt || matching.isOfTheCourt) return false;
  return (
    own.namesTool ||
    matching.namesTool ||
    [cardType, damageType, effect?.damageType, effect?.special?.kind].some(isToolMarker)
  );
}

export function duelActionRequiresCursedToolHolder(action: DuelAction): boolean {
  return Boolean(
    action.requiresCursedTool ||
      action.requirements?.requiresCursedTool ||
      action.effects?.requiresCursedTool ||
      action.effect?.special?.requiresCursedTool,
  );
}

/** A card that only tells of the blade, as a catalogue does, is not the blade. */
export const isOphirantDuelAction = wordTest(collectDuelActionIdentityText, /ophirant|奥菲兰/);
export const isVondrecolDuelAction = wordTest(collectDuelActionSearchText, /vondrecol|冯德雷/);
export const isWeaponInventoryCurseCycleAction = wordTest(
  collectDuelActionSearchText,
  /weapon_inventory_curse_cycle|武器库咒灵换装/,
);

// Reverse cursed technique

export function isReverseCursedTechniqueAction(action: DuelAction): boolean {
  if (action.rctHealing) return true;
  const constitution = action.specialConstitutionEffect || action.effect?.special?.specialConstitutionEffect;
  if (constitution === 'curse_positive_energy_shell') return false;
  return !isCurseRegenerationAction(action) && speaksOfReversal(action);
}

/** Positive energy put out of the body. A battle card is that only when it says so in a field. */
export function isReverseCursedTechniqueOutputAction(action: DuelAction): boolean {
  if (action.rctOutput || action.rctOutputExternal || action.effects?.rctOutputExternal) return true;
  if (action.summonSpec?.unitCardId || action.cardType === 'summon' || action.type === 'summon') return false;
  return !isDirectBattleCard(action) && speaksOfOutput(action);
}

/** How a curse heals: with cursed energy, which needs no reversal. */
export const isCurseRegenerationAction = wordTest(getDuelActionIdentityText, /curse_regen|咒灵再生/i);

const speaksOfRange = wordTest(collectDuelActionSearchText, /range_adjustment|范围调整/);
const speaksOfReversal = wordTest(
  getDuelActionIdentityText,
  /反转术式|rct|reverse_output|reverse_cursed_technique|正能量|疗伤|治疗/i,
);
const speaksOfOutput = wordTest(
  getDuelActionIdentityText,
  /reverse_output|rct_output|反转输出|反转术式外放|正能量外放|输出反转/i,
);

const NO_TAGS: readonly string[] = [];
const TOOL_MARKER = /^\s*(?:咒具|cursed?[_-]?tool)\s*$/i;

/** The copies of a card share its lists of tags. */
const readToolTags = oncePerRecord((tags: readonly string[]) => ({
  namesTool: tags.some(isToolMarker),
  isOfTheCourt: tags.some((tag) => plain(tag) === 'bralvent_trial_owner'),
}));

function isToolMarker(marker: string | undefined): boolean {
  return marker !== undefined && TOOL_MARKER.test(marker);
}

function plain(tag: string): string {
  return tag.trim().toLowerCase();
}
