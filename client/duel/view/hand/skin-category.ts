// Which of the six kinds a card is painted as, and whether it lies in the domain hand. Both go by what the card says.

import { memberOf } from '../../../../game/base/lists.ts';
import { DOMAIN_CONTROL_ID, DOMAIN_CONTROL_TAGS } from '../../../../game/duel/hand/cards/domain-cards.ts';
import type { HandCardView } from '../../../../game/duel/hand/cards/view-model.ts';
import { isMarked } from '../../../../game/duel/hand/state/card-kinds.ts';
import { getDuelActionEntry } from '../../../../game/duel/hand-card.ts';
import type { HandCard } from '../../../../game/duel/types.ts';
import { SUB_PHASE_CARD_TYPES } from '../../../../game/duel/vocabulary.ts';
import { DUEL_SKIN_CATEGORIES } from '../../look/card-skin.ts';

export type DuelSkinCategory = (typeof DUEL_SKIN_CATEGORIES)[number];

/** As much of a card's face as helps to tell its kind. */
export type SkinView = Partial<
  Pick<
    HandCardView,
    | 'actionId'
    | 'id'
    | 'cardId'
    | 'cardType'
    | 'displayName'
    | 'name'
    | 'subtitle'
    | 'shortEffect'
    | 'tags'
    | 'uiTags'
  >
>;

/**
 * The first test that matches decides, so their order is part of the result: a card with both
 * trial and summon words is painted as trial. A category carried by the card or its action goes
 * before all guessing.
 */
export function getDuelCardSkinCategory(view: SkinView, card: HandCard): DuelSkinCategory {
  const action = getDuelActionEntry(card);
  // An empty category on the card gives way to that of its action, which ?? would not allow. A
  // value outside the known list is dropped, and the guessing below takes over.
  const carried = normalizeDuelSkinToken(card.skinCategory || action.skinCategory);
  const known = memberOf(DUEL_SKIN_CATEGORIES, carried);
  if (known) return known;

  const words = collectDuelSkinIdentityText(view, card);
  const type = typeOf(view, card);
  if (BLIMMERATH_WORDS.test(words)) return 'blimmerath';
  if (SUB_PHASE_CARD_TYPES.has(type) || action.domainSpecific || TRIAL_WORDS.test(words)) return 'trial';
  if (isDuelDomainControlSkinChoice(view, card)) return 'domain';
  if (action.summonSpec || action.unitStats || action.blimmerathProxySpec || SUMMON_WORDS.test(words))
    return 'summon';
  if (isSpecial(action) || action.specialHandTags?.length || SPECIAL_WORDS.test(words)) return 'special';
  // What is left may still open or close a domain, or be marked for the domain hand, without a
  // known control id or tag. Everything else ends as template.
  return isDuelPureDomainChoice(card) && (isMarked(card, 'domainHand') || opensOrCloses(card))
    ? 'domain'
    : 'template';
}

/** It belongs in the domain hand, wherever it was dealt. */
export function isDuelPureDomainChoice(card: HandCard): boolean {
  // These two exclusions come first and win over all that follows: such a card stays out of the
  // domain hand even if it opens a domain or is marked for that hand. The empty view makes the
  // answer depend on the card alone.
  if (isMarked(card, 'domainSpecific') || SUB_PHASE_CARD_TYPES.has(typeOf({}, card))) return false;
  if (isDuelDomainControlSkinChoice({}, card) || opensOrCloses(card)) return true;
  // The special flags may sit on the held card or on its action, so both are asked. This only
  // outweighs the domainHand mark; control cards and those that open or close a domain have
  // already returned true.
  const staysInHand =
    (isSpecial(card) || isSpecial(getDuelActionEntry(card))) && isMarked(card, 'normalHandOnly');
  return !staysInHand && isMarked(card, 'domainHand');
}

/**
 * The action's cardType is asked before the card's own, the reverse of typeOf.
 */
export function isActivityTactic(card: HandCard): boolean {
  const { cardType, type } = getDuelActionEntry(card);
  return normalizeDuelSkinToken(cardType || card.cardType || type) === 'activity_tactic';
}

/**
 * Entries must be lower case and without the card_ prefix, because the ids are brought into that
 * form before the lookup.
 */
const DUEL_DOMAIN_CONTROL_SKIN_IDS: ReadonlySet<string> = new Set([
  'domain_expand',
  'domain_compress',
  'domain_force_sustain',
  'domain_release',
  'domain_clash',
  'simple_domain_guard',
  'hollow_wicker_basket_guard',
  'falling_blossom_emotion',
  'zero_ce_domain_bypass',
  'domain_survival_guard',
]);

// A latin word counts inside longer words too.
const BLIMMERATH_WORDS = /blimmerath|布丽默拉|夸德里韦/i;
const TRIAL_WORDS = /trial|verdict|evidence|strummond|bralvent|rule_defense|审判|判决|判決|证据|證據|布拉文/i;
const SUMMON_WORDS = /summon|shikigami|unit|式神|召唤|召喚|ten_shadows|十影|zud/i;
const SPECIAL_WORDS = /特色手札|technique_feature|feature_technique|specialhand/i;

/** A tag alone is not enough: techniques that merely touch a domain carry these tags too. */
function isDuelDomainControlSkinChoice(view: SkinView, card: HandCard): boolean {
  // One listed id settles it. Otherwise a control tag needs support from the domainHand mark, the
  // maintenance type or a matching id. The tags on the card itself are added here, since the
  // collector reads only the view and the action.
  const ids = collectDuelSkinIds(view, card);
  if (ids.some((id) => DUEL_DOMAIN_CONTROL_SKIN_IDS.has(id))) return true;
  const tags = [...collectDuelSkinTags(view, card), ...(card.tags ?? [])].map(normalizeDuelSkinToken);
  return (
    tags.some((tag) => DOMAIN_CONTROL_TAGS.has(tag)) &&
    (isMarked(card, 'domainHand') ||
      typeOf(view, card) === 'domain_maintenance' ||
      ids.some((id) => DOMAIN_CONTROL_ID.test(id)))
  );
}

/**
 * Lower case comes before the prefix is cut, so Card_Domain_Expand becomes domain_expand. An id
 * that is not there becomes an empty string, not a gap.
 */
function collectDuelSkinIds(view: SkinView, card: HandCard): string[] {
  return [card, view, getDuelActionEntry(card)]
    .flatMap(({ actionId, id, cardId }) => [actionId, id, cardId])
    .map((id) => normalizeDuelSkinToken(id).replace(/^card_/, ''));
}

function collectDuelSkinTags({ tags = [], uiTags = [] }: SkinView, card: HandCard): string[] {
  const { tags: own = [], specialHandTags = [], 特殊手札 = [] } = getDuelActionEntry(card);
  return [...tags, ...uiTags, ...own, ...specialHandTags, ...特殊手札];
}

/**
 * Free text such as the description goes in too, so a single word there can decide the kind. The
 * space between fields prevents a word from arising across two of them, and an undefined field
 * joins as nothing.
 */
function collectDuelSkinIdentityText(view: SkinView, card: HandCard): string {
  const { cardType, type, label, name, description, scalingProfile } = getDuelActionEntry(card);
  return [
    collectDuelSkinIds(view, card),
    [card.cardType, card.domainRole, card.domainClass],
    [view.cardType, view.displayName, view.name, view.subtitle, view.shortEffect],
    [cardType, type, label, name, description, scalingProfile],
    collectDuelSkinTags(view, card),
  ]
    .flat()
    .join(' ');
}

/**
 * The view has the first word, then the card, then its action. With || an empty type is skipped
 * like a missing one.
 */
function typeOf(view: SkinView, card: HandCard): string {
  const { cardType, type } = getDuelActionEntry(card);
  return normalizeDuelSkinToken(view.cardType || card.cardType || cardType || type);
}

function isSpecial({ specialHandCard, techniqueFeatureHand }: HandCard): boolean {
  return Boolean(specialHandCard || techniqueFeatureHand);
}

/**
 * The effects are read from the action entry, not from the held card.
 */
function opensOrCloses(card: HandCard): boolean {
  const { effects } = getDuelActionEntry(card);
  return Boolean(effects?.activateDomain || effects?.releaseDomain);
}

function normalizeDuelSkinToken(value = ''): string {
  return value.trim().toLowerCase();
}
