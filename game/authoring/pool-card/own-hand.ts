// The pending hand cards become a character's own. Its domain expansion and the cards of a trial are not among
// them: the duel deals those by its own rules.
import { type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { normalizeCustomDuelText, splitCustomDuelList } from '../../character/custom-texts.ts';
import { withOwnIds } from '../../duel/actions/words-ids.ts';
import { uniqueFeatureList } from '../../duel/feature-text.ts';
import { buildCustomDuelSpecialHandTag } from '../../duel/fighters/pool/tag-lists.ts';
import type { DomainScript } from '../../duel/types.ts';
import { normalizeCustomDuelDirectHandCardShape, OWN_CARD_TAGS } from './hand-shape.ts';
import type { CustomHandCard } from './types.ts';
import { firstLine, firstText } from './written.ts';

/**
 * Makes a list of pending cards the property of one character. The cards get ids, those that open
 * a domain or belong to a trial are left out, and the rest are stamped with the owner's id and tag
 * before the shape normalizer finishes them. Which cards are left out depends on the character's
 * domain text and script, so both must be the current ones. findReasonToLeaveOut can also be asked
 * by itself and then tells which rule applied.
 */
export function normalizeCustomDuelHandCardsForCharacter(
  cards: readonly JsonRecord[],
  characterId: string,
  domain: string,
  domainScript?: DomainScript,
): CustomHandCard[] {
  // withOwnIds sees the whole list, including cards dropped afterwards, whereas the place given to
  // bindToOwner counts only the kept ones.
  return withOwnIds(cards)
    .filter((card) => !findReasonToLeaveOut(card, domain, domainScript))
    .map((card, place) => bindToOwner(card, place, characterId));
}

export function findReasonToLeaveOut(
  card: JsonRecord,
  domain: string,
  domainScript?: DomainScript,
): 'domain' | 'trial' | undefined {
  // The domain is asked first, so a card that fits both rules is reported as 'domain'.
  if (isCustomDuelDomainNameHand(card, getCustomDuelDomainHandNames(domain, domainScript))) return 'domain';
  return isCustomDuelRuleSubphaseOnlyHand(card, domainScript) ? 'trial' : undefined;
}

function bindToOwner(card: JsonRecord, place: number, characterId: string): CustomHandCard {
  const ownerTag = buildCustomDuelSpecialHandTag(characterId);
  // Only ASCII letters, digits, _ and - remain in the fallback id: '角色 7' becomes '_7'. The owner
  // tag is built from the unaltered character id.
  const ownerName = (characterId || 'custom').replace(/[^\w-]+/g, '_');
  const id = firstText(card.id, `custom_action_${ownerName}_${place + 1}`);
  // The spread comes first so that the owner's values win. Special hand tags are replaced, which
  // cuts the card loose from earlier owners, while ordinary tags are kept and extended.
  const bound = {
    ...card,
    id,
    actionId: id,
    cardId: firstText(card.cardId, `card_${id}`),
    status: 'CANDIDATE',
    customDuelCard: true,
    customCharacterId: characterId,
    specialHandTags: [ownerTag],
    特殊手札: [ownerTag],
    tags: [...listOf(card.tags), ...OWN_CARD_TAGS, ownerTag],
  };
  return normalizeCustomDuelDirectHandCardShape(bound, [ownerTag], characterId);
}

/**
 * Longer words stand before the bare 领域: '领域展开：瑟拉顿' gives '瑟拉顿', but with 领域 first '展开：瑟拉顿' would
 * be left.
 */
const DOMAIN_KIND = /^(?:领域展开|开放领域|顶级领域|未完成领域|领域)[:：]?/;
/**
 * Such entries say that there is no known domain. Kept as names, they would shut out cards that
 * happen to be called the same.
 */
const NO_DOMAIN = /无明确领域|无领域|没有领域|不具备领域|未知|未公开/;

function getCustomDuelDomainHandNames(domain: string, script?: DomainScript): Set<string> {
  const names = splitCustomDuelList(domain).map((entry) => entry.replace(DOMAIN_KIND, '').trim());
  // An entry that was nothing but a prefix is empty by now and is dropped along with the missing
  // script name.
  return new Set(
    [...names, normalizeCustomDuelText(script?.domainName)].filter((name) => name && !NO_DOMAIN.test(name)),
  );
}

/**
 * The English form must be the whole name. The Chinese forms may be followed by a separator, so
 * '领域展开·X' matches and '领域展开术' does not.
 */
const EXPANSION = /^(?:domain expansion$|(?:领域展开|展开领域)(?:$|[·:：\s-]))/i;

function isCustomDuelDomainNameHand(card: JsonRecord, domainNames: ReadonlySet<string>): boolean {
  const name = firstLine(card.name, card.label);
  if (!name) return false;
  // Both are required: a card of type domain that does not activate one may stay in the hand.
  const opensDomain =
    firstLine(card.cardType, card.type) === 'domain' && recordOf(card.effects).activateDomain;
  return EXPANSION.test(name) || domainNames.has(name) || Boolean(opensDomain);
}

const TRIAL_CARD =
  /处刑人之剑|死刑判决|请求判决|证据提出|指控推进|辩护|审判牌|trial-replacement|request_verdict|present_evidence|press_charge|advance_trial|rule_pressure|challenge_evidence|deny_charge|delay_trial/i;
/** Harmless words, unless the character's own domain is a court. */
const COURT_WORD = /审判|裁判|判决|证据|指控|没收|死刑|处刑/;

function isCustomDuelRuleSubphaseOnlyHand(card: JsonRecord, script?: DomainScript): boolean {
  const { id, actionId, description, effectSummary } = card;
  const name = firstLine(card.name, card.label);
  // Name, ids, descriptions and tags are searched as one text, so a trial word in one of them is
  // enough.
  const text = uniqueFeatureList([name, id, actionId, description, effectSummary, ...listOf(card.tags)]).join(
    ' ',
  );
  const holdsCourt =
    script?.scriptType === 'rule_trial_execution' || script?.effectTags?.includes('rule_trial');
  // A card called 证据 stays with an ordinary character but is left out when the domain holds a
  // court. 证据提出 is left out either way.
  return TRIAL_CARD.test(text) || (holdsCourt === true && COURT_WORD.test(text));
}
