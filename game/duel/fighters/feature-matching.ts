// Whose feature card it is. Only the tags that a fighter declares grant one, never its texts; and a card for
// the inside of a domain goes only to the holder of that domain, not to everybody of the family.
import { isBoundToOwnDomain } from '../actions/kinds.ts';
import {
  hasStrictFeatureSpecialHandTagMatch,
  normalizeFeatureText,
  toFeatureList,
  uniqueFeatureList,
} from '../feature-text.ts';
import type { ActorFeatureSnapshot, FeatureCard } from '../types.ts';

export function doesFeatureCardMatchActor(card: FeatureCard, snapshot: ActorFeatureSnapshot): boolean {
  return (
    getFeatureCardSpecialHandTags(card).some((tag) =>
      hasStrictFeatureSpecialHandTagMatch(snapshot.explicitSpecialHandTags, tag),
    ) && doesDomainLockedFeatureCardMatchActorDomain(card, snapshot)
  );
}

export function getFeatureCardSpecialHandTags(card: FeatureCard): string[] {
  return uniqueFeatureList([...toFeatureList(card.specialHandTags), ...toFeatureList(card.特殊手札)]);
}

export function getFeatureCardFamily(card: FeatureCard): string {
  const [tag] = getFeatureCardSpecialHandTags(card);
  return tag || card.sourceTechniqueFamily || card.techniqueFamily || card.techniqueId || '';
}

const NO_DOMAIN = /无领域|没有领域|不具备领域|无明确领域|未公开|未知|no\s*domain/i;

/** The words that name a domain on either side, and those that name it on a card alone. The first row holds. */
const NAMED_DOMAINS: readonly { words: RegExp; onCards?: RegExp }[] = [
  { words: /维斯特哈|wisterhal|zud|十影|达弗雷伊斯|ysquell/i, onCards: /ten[_\s-]?shadows/i },
  { words: /凯维斯坦|kelvistane|开放领域|汀瑞坎|shrine/i, onCards: /open[_\s-]?domain/i },
  { words: /瑟拉顿|serathune|柯特罗/i, onCards: /limitless/i },
  { words: /陶梅洛|idletransfiguration|塞维克|selvique/i },
  { words: /佩利索|pellisord|布拉文|bralvent/i },
  { words: /赞德洛|zandrovel|jackpot|德罗维/i },
  { words: /西维琳|sivelline|辛布雷|thimbrel/i },
  { words: /奥什维|horizon|captivating|oshvelline|弗尔布|pholbri/i },
];

function doesDomainLockedFeatureCardMatchActorDomain(
  card: FeatureCard,
  { domainText }: ActorFeatureSnapshot,
): boolean {
  if (!isBoundToOwnDomain(card)) return true;
  const declared = normalizeFeatureText(domainText);
  if (!declared || NO_DOMAIN.test(domainText)) return false;
  const text = getFeatureCardSearchText(card);
  const named = NAMED_DOMAINS.find(({ words, onCards }) => words.test(text) || onCards?.test(text));
  if (named) return named.words.test(domainText);
  return [...toFeatureList(card.domainName), text]
    .map(normalizeFeatureText)
    .some((name) => name !== '' && declared.includes(name));
}

function getFeatureCardSearchText(card: FeatureCard): string {
  const { cardId, actionId, id, name, cardName, cardType, techniqueId, techniqueName, domainName } = card;
  const { effectSummary, mechanicId, tags, specialHandTags, 特殊手札, contexts } = card;
  const names = [cardId, actionId, id, name, cardName, cardType, techniqueId, techniqueName, domainName];
  return [...names, effectSummary, mechanicId, tags, specialHandTags, 特殊手札, contexts]
    .flat()
    .filter(Boolean)
    .join(' ');
}
