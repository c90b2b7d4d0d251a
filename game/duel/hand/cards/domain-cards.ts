// Which cards lie in the domain hand, and which of those a fighter may hold before and while his domain is open.

import { DOMAIN_CONTROL_ACTION_IDS } from '../../actions/kinds.ts';
import { oncePerWording } from '../../actions/words.ts';
import { describeResponses } from '../../domains/responses.ts';
import { oncePerFighter } from '../../fighter-memory.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import { DUEL_DOMAIN_RESPONSE_ACTION_IDS } from '../../resources/log.ts';
import type { DuelBattle, DuelResource, HandCard } from '../../types.ts';
import { SUB_PHASE_CARD_TYPES } from '../../vocabulary.ts';
import { isMarked, tagsAndFamiliesOf } from '../state/card-kinds.ts';
import { getCandidateCardType } from './card-types.ts';

/**
 * Compared with the whole action id, with no prefix taken off, unlike the ids in readControlWords.
 */
const PRE_DOMAIN_IDS = ['domain_expand', 'simple_domain_guard', 'hollow_wicker_basket_guard'];
const MAINTENANCE_IDS = ['domain_compress', 'domain_force_sustain', 'domain_release'];
/**
 * Bound at the start and open at the end: domain_survival_guard matches, and so does a longer id
 * that begins with domain_expand.
 */
export const DOMAIN_CONTROL_ID = /^domain_(?:expand|compress|force_sustain|release|clash|survival)/;
/**
 * Tags are trimmed and put in lower case before they are looked up, so an entry with a capital
 * letter would never be found.
 */
export const DOMAIN_CONTROL_TAGS: ReadonlySet<string> = new Set([
  'domain_access',
  'domain_activation',
  'domain_maintenance',
  'domain_response',
  'simple_domain',
  'hollow_wicker_basket',
  'falling_blossom_emotion',
  'zero_ce_domain_bypass',
  '领域操控',
  '领域展开',
  '领域对抗',
  '简易领域',
  'dudi',
  'ruro',
  'vize',
  '必中规避',
]);
/**
 * One of these contexts is enough to keep a card from counting as only for domains, even if it
 * names a domain context too.
 */
const OPEN_CONTEXTS = ['normal', 'trial_allowed'];
const OWNER_CONTEXTS = ['domain_owner', 'domain_profile', 'domain_active'];
/**
 * The bare "domain" marks a card as one for domains, but does not make it maintenance; that takes
 * one of the owner contexts.
 */
const DOMAIN_CONTEXTS = ['domain', ...OWNER_CONTEXTS];
/** The one domain in which the sea's shikigami surge. */
const SURGE = { actionId: 'shikigami_surge', domainId: 'pholbri_horizon_of_captivating_oshvelline' };

/**
 * The order matters. A card of a sub-phase or one lent free by the arsenal stays out even if it is
 * marked as specific to a domain, and that mark in turn settles the matter before any words are
 * read.
 */
export function isDomainHandCandidate(card: HandCard): boolean {
  if (SUB_PHASE_CARD_TYPES.has(getCandidateCardType(card))) return false;
  if (isMarked(card, 'ysmeerArsenalFreeUse')) return false;
  if (isMarked(card, 'domainSpecific')) return true;
  const { techniqueFeatureHand, normalHandOnly, effects } = getDuelActionEntry(card);
  // A technique card meant for the normal hand alone stays there, unless it opens a domain.
  if (techniqueFeatureHand && normalHandOnly && !effects?.activateDomain) return false;
  return isDomainControlHandCandidate(card);
}

/**
 * A known id, the mark or the contexts suffice by themselves. A tag is weaker evidence and needs
 * support from the beginning of an id or from the type.
 */
function isDomainControlHandCandidate(card: HandCard): boolean {
  const { hasControlId, beginsLikeControl, hasControlTag } = readControlWords(getDuelActionEntry(card));
  if (hasControlId || isMarked(card, 'domainHand') || isOnlyForDomains(card)) return true;
  return hasControlTag && (beginsLikeControl || getCandidateCardType(card) === 'domain_maintenance');
}

/**
 * The opponent's domain counts only while the actor's own is open: then answers to it are added to
 * the domain's moves and its maintenance. While his own is closed, the cards are chosen by the
 * fighter alone. The order of the cards is kept.
 */
export function filterDomainCandidatesByPhase<Card extends HandCard>(
  cards: readonly Card[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): Card[] {
  if (!actor.domain.active) return cards.filter((card) => isPreDomainDomainHandCandidate(card, actor));
  return cards.filter(
    (card) =>
      isActiveDomainSpecificCandidate(card, actor, battle) ||
      isDomainMaintenanceHandCandidate(card) ||
      (opponent.domain.active && isDomainResponseHandCandidate(card)),
  );
}

function isPreDomainDomainHandCandidate(card: HandCard, { characterCardProfile }: DuelResource): boolean {
  // The moves of a particular domain wait until it is open.
  if (isMarked(card, 'domainSpecific')) return false;
  const id = getActionId(card);
  return (
    PRE_DOMAIN_IDS.includes(id) || (RARE_ANSWERS.includes(id) && id === findAnswer(characterCardProfile))
  );
}

/** Hardly anybody can give these without a domain of his own, so they take no slot from all the others. */
const RARE_ANSWERS = ['domain_clash', 'falling_blossom_emotion'];

/**
 * Asked as if threatened, since the tier of the answer is wanted before any threat is there.
 * Whoever can expand a domain gets undefined, which equals no id, so the rare answers stay out of
 * his hand.
 */
const findAnswer = oncePerFighter((fighter) => {
  const { canExpandDomain, responseTier } = describeResponses(fighter, true);
  return canExpandDomain ? undefined : responseTier;
});

/**
 * A requirement of exactly true counts here; false means that the card wants the domain closed.
 */
function isDomainMaintenanceHandCandidate(card: HandCard): boolean {
  return (
    getDuelActionEntry(card).requirements?.domainActive === true ||
    (isOnlyForDomains(card) && hasContext(card, OWNER_CONTEXTS)) ||
    MAINTENANCE_IDS.includes(getActionId(card))
  );
}

function isDomainResponseHandCandidate(card: HandCard): boolean {
  return (
    DUEL_DOMAIN_RESPONSE_ACTION_IDS.has(getActionId(card)) ||
    Boolean(getDuelActionEntry(card).requirements?.opponentDomainActive)
  );
}

/** A move of the very domain that the fighter has open: it must name it by id or by name, and wrongly by neither. */
function isActiveDomainSpecificCandidate(
  card: HandCard,
  { side }: DuelResource,
  battle: DuelBattle,
): boolean {
  const open = battle.domainProfileStates[side];
  if (!open || !isMarked(card, 'domainSpecific')) return false;
  // A card that names no owner is taken to belong to the owner of the open domain.
  const { domainOwnerSide = open.ownerSide, domainProfileId, domainName } = getDuelActionEntry(card);
  if (domainOwnerSide !== side) return false;
  if (getActionId(card) === SURGE.actionId && open.domainId !== SURGE.domainId) return false;
  // A wrong id refuses at once, whatever the name says. With no name a matching id is enough, and
  // with neither the card is refused. If there is a name it must fit as well: a right id with a
  // wrong name fails.
  if (domainProfileId && domainProfileId !== open.domainId) return false;
  if (!domainName) return Boolean(domainProfileId);
  // The name may be that of the state or that of its profile; spaces around it do not matter.
  return [open.domainName, open.profile.domainName].some((name) => name.trim() === domainName.trim());
}

/**
 * The contexts alone do not decide: the card's type must be a domain type too.
 */
function isOnlyForDomains(card: HandCard): boolean {
  if (hasContext(card, OPEN_CONTEXTS) || !hasContext(card, DOMAIN_CONTEXTS)) return false;
  const type = getCandidateCardType(card);
  return type === 'domain' || type === 'domain_maintenance';
}

/**
 * A card without contexts has none of them, so it is neither open to normal play nor tied to
 * domains by this test.
 */
function hasContext(card: HandCard, contexts: readonly string[]): boolean {
  return getDuelActionEntry(card).contexts?.some((context) => contexts.includes(context)) ?? false;
}

const readControlWords = oncePerWording((action) => {
  // " Card_Domain_Expand " becomes "domain_expand", so that every spelling of an id meets the same
  // entry. The trim must come before the prefix is cut, as the pattern looks only at the very
  // start.
  const ids = [action.id, action.actionId ?? '', action.cardId ?? ''].map((id) =>
    id
      .trim()
      .toLowerCase()
      .replace(/^card_/, ''),
  );
  // The first looks for a whole id in the set, the second only for a known beginning, which is why
  // the caller trusts the first alone and wants a tag beside the second.
  return {
    hasControlId: ids.some((id) => DOMAIN_CONTROL_ACTION_IDS.has(id)),
    beginsLikeControl: ids.some((id) => DOMAIN_CONTROL_ID.test(id)),
    hasControlTag: tagsAndFamiliesOf(action).some((tag) => DOMAIN_CONTROL_TAGS.has(tag.trim().toLowerCase())),
  };
});
