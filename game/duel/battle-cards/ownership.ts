// Which cards a character may be dealt. A card belongs to a family, named by the first of its tags that is no
// general word; a character holds the cards of the families that it declares.

import { isRecord } from '../../base/json.ts';
import { oncePerRecord } from '../../base/remember.ts';
import type { ActorFeatureSnapshot, DuelAction } from '../types.ts';
import type { BattleCharacter } from './types.ts';

/** Words that say what a card is and never whose. */
const NON_OWNERSHIP_CARD_TAGS: ReadonlySet<string> = new Set([
  'attack',
  'defense',
  'support',
  'healing',
  'summon',
  'physical',
  'melee',
  'guard',
  'technique',
  'domain',
  'barrier',
  'basic',
  'normal',
  'none',
  'common',
  'uncommon',
  'rare',
  'legendary',
  'low',
  'medium',
  'high',
  'critical',
  'trial_allowed',
  '特色手札',
  '特殊手札',
  '术式',
  '领域',
  '攻击',
  '防御',
  '支援',
  '治疗',
  '召唤',
]);

const PUBLIC_TAGS: ReadonlySet<string> = new Set(['public_baseline', 'trial_defender_common']);
const DOMAIN_OWNER_TAG = 'domain_access';
/** Shorter tags would be found by accident inside a character's texts. */
const LEAST_LENGTH_FOUND_IN_TEXT = 4;

/** The card's family, as a list of one or none. */
export function getBattleCardMatchTags(card: DuelAction): string[] {
  const declared = toTexts(card.matchTags);
  const tags = declared.length > 0 ? declared : toTexts(card.tags);
  const owner = tags.find((tag) => !NON_OWNERSHIP_CARD_TAGS.has(tag.toLowerCase()));
  return owner === undefined ? [] : [owner];
}

export interface CandidateOptions {
  context?: string;
  includeDomainContext?: boolean;
  /** What the duel knows of the fighter beside its character record. */
  actorSnapshot?: Partial<ActorFeatureSnapshot>;
}

/** A character, as its document or the duel's own profile describes it. */
export interface CardHolder {
  id: string;
  characterId?: string;
  domainId?: string;
  cardTags?: readonly string[];
  /** Only the document's record says whether it may open its domain. */
  flags?: BattleCharacter['flags'] | readonly string[];
}

/** The cards that the character may be dealt in this context, heaviest first. */
export function getBattleCardCandidates<Card extends DuelAction>(
  { cards }: { readonly cards: readonly Card[] },
  character: CardHolder,
  options: CandidateOptions = {},
): Card[] {
  const { context = 'normal', includeDomainContext = false, actorSnapshot } = options;
  const owner = describeOwner(character, actorSnapshot);
  const isOffered = ({ contexts, namesDomain }: Offer): boolean =>
    contexts.has(context) ||
    (context === 'domain' && namesDomain) ||
    (includeDomainContext && contexts.has('domain'));
  return [...familiesIn(cards)]
    .filter(([family]) => owner.owns(family))
    .flatMap(([, offers]) => offers.filter((offer) => isOffered(offer) && mayHold(owner, offer)))
    .sort((left, right) => left.place - right.place)
    .map((offer) => offer.card as Card);
}

/** What the question needs of a card, read once for each document. */
interface Offer {
  card: DuelAction;
  /** From the heaviest card to the lightest. */
  place: number;
  contexts: ReadonlySet<string>;
  exclusiveTo: readonly string[];
  namesDomain: boolean;
  /** The domain that only its owner can expand with this card. */
  expands: string;
}

type Families = ReadonlyMap<string, readonly Offer[]>;

/** A document's cards by family, in small letters. Cards that belong to nobody are left out. */
const familiesIn = oncePerRecord((cards: readonly DuelAction[]): Families => {
  const index = new Map<string, Offer[]>();
  const byWeight = [...cards].sort((left, right) => (right.weight ?? 0) - (left.weight ?? 0));
  for (const [place, card] of byWeight.entries()) {
    const family = getBattleCardMatchTags(card)[0]?.toLowerCase();
    if (!family || !card.contexts) continue;
    const offers = index.get(family) ?? [];
    offers.push(readOffer(card, place, card.contexts));
    index.set(family, offers);
  }
  return index;
});

function readOffer(card: DuelAction, place: number, contexts: readonly string[]): Offer {
  const { domain } = card;
  return {
    card,
    place,
    contexts: new Set(contexts),
    exclusiveTo: toTexts(card.exclusive?.characters),
    namesDomain: Boolean(domain?.id || domain?.action),
    expands: domain?.action === 'expand' ? (domain.id ?? '') : '',
  };
}

interface Owner {
  ids: ReadonlySet<string>;
  domainId: string;
  /** Undefined when nothing is said of it. */
  hasDomainAccess: unknown;
  owns: (family: string) => boolean;
}

function describeOwner(character: CardHolder, snapshot: CandidateOptions['actorSnapshot']): Owner {
  const { id, characterId, domainId = '' } = character;
  const hasDomainAccess = isRecord(character.flags) ? character.flags.hasDomainAccess : undefined;
  const tags = new Set(
    [character.cardTags, snapshot?.explicitSpecialHandTags, snapshot?.specialHandTags]
      .flatMap(toTexts)
      .map((tag) => tag.toLowerCase()),
  );
  const text = withoutBlanks(snapshot?.normalizedText);
  return {
    ids: new Set([snapshot?.ids, id, characterId].flatMap(toTexts)),
    domainId,
    hasDomainAccess,
    owns(family) {
      if (PUBLIC_TAGS.has(family)) return true;
      if (family === DOMAIN_OWNER_TAG) return domainId !== '' || hasDomainAccess === true;
      if (tags.has(family)) return true;
      const word = withoutBlanks(family);
      return word.length >= LEAST_LENGTH_FOUND_IN_TEXT && text.includes(word);
    },
  };
}

function mayHold(owner: Owner, { exclusiveTo, expands }: Offer): boolean {
  if (exclusiveTo.length > 0 && !exclusiveTo.some((id) => owner.ids.has(id))) return false;
  return !expands || (owner.domainId === expands && owner.hasDomainAccess !== false);
}

/** One text may name several things at once. */
function toTexts(texts: string | readonly string[] = []): string[] {
  return [texts]
    .flat()
    .flatMap((text) => text.split(/[,|/]/))
    .map((text) => text.trim())
    .filter((text) => text !== '');
}

function withoutBlanks(text = ''): string {
  return text.toLowerCase().replace(/\s+/g, '');
}
