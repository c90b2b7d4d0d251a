// Ties the cards of the official roster to the characters of direct battle, whose tags and flags the duel needs.
import { isRecord, type JsonRecord, listOf, recordsOf } from '../base/json.ts';
import { distinct } from '../base/lists.ts';
import { toSafeText } from '../base/text.ts';

/** The curse king's two-era baseline card stands for the full battle record, not for the short one of its name. */
const BATTLE_CHARACTER_BRIDGE_ALIASES: Readonly<Record<string, string>> = Object.freeze({
  morvane_heian_or_corlandis: 'morvane_heian_corlandis',
});

/**
 * The flags that enrichCard lifts from the fighter's nested `flags` to the top level of the card.
 */
const BATTLE_FLAGS = [
  'hasDomainAccess',
  'hasCe',
  'ceLimited',
  'hasInnateTechnique',
  'isZeroCe',
  'isCurse',
  'usesCursedTools',
] as const;

/** Gives each card the battle tags and flags that the duel needs. */
export function enrichCharacterCardsWithBattleCharacters(
  characterCardsDocument: JsonRecord,
  battleCharactersDocument: unknown,
): JsonRecord {
  const cards = listOf(characterCardsDocument.cards);
  // Without cards or a usable roster the very same document object comes back, without
  // `battleCharacterBridge`. That key therefore shows that matching was run, even when it found
  // nobody.
  if (cards.length === 0 || !isRecord(battleCharactersDocument)) return characterCardsDocument;
  if (!Array.isArray(battleCharactersDocument.characters)) return characterCardsDocument;
  let matched = 0;
  const enriched = cards.map((card) => {
    const fighter = isRecord(card) && findBattleCharacterForCharacterCard(card, battleCharactersDocument);
    // A card without a fighter stays in its place unchanged, so order and length hold; `total`
    // counts it, `matched` does not.
    if (!fighter) return card;
    matched += 1;
    return enrichCard(card, fighter);
  });
  return {
    ...characterCardsDocument,
    battleCharacterBridge: {
      schema: 'vesk-battle-character-runtime-bridge-v1',
      source: 'data/battle/characters.json',
      matched,
      total: cards.length,
    },
    cards: enriched,
  };
}

function enrichCard(card: JsonRecord, fighter: JsonRecord): JsonRecord {
  const flags = isRecord(fighter.flags) ? fighter.flags : {};
  // The card's own entries come first, then the fighter's; repeated and empty ones are dropped.
  const joined = (key: 'cardTags' | 'traits'): string[] =>
    uniqueBattleCharacterBridgeList([...listOf(card[key]), ...listOf(fighter[key])]);
  // The spread must come first, because the keys after it replace the card's own. `domainId` uses
  // `||`, so an empty one on the card gives way to the fighter's. The flags use `??`, so a card
  // that says `hasCe: false` keeps it against a fighter's `true`.
  return {
    ...card,
    battleCharacterId: fighter.id,
    battleCharacterName: fighter.name,
    cardTags: joined('cardTags'),
    traits: joined('traits'),
    domainId: card.domainId || fighter.domainId || '',
    ...Object.fromEntries(BATTLE_FLAGS.map((flag) => [flag, card[flag] ?? flags[flag]])),
  };
}

/** The card's battle character by its id, else by its exact name, else by the best score. */
export function findBattleCharacterForCharacterCard(
  card: JsonRecord,
  battleCharactersDocument: unknown,
): JsonRecord | undefined {
  const characters = recordsOf(isRecord(battleCharactersDocument) && battleCharactersDocument.characters);
  const name = normalizeBattleCharacterBridgeText(card.name || card.displayName);
  // A name that normalizes to nothing skips the name step; otherwise it would equal the first
  // character whose name is empty too.
  return (
    findBattleCharacterByExplicitIdentity(card, characters) ??
    (name === ''
      ? undefined
      : characters.find((character) => normalizeBattleCharacterBridgeText(character.name) === name)) ??
    findBestScored(card, characters)
  );
}

function findBattleCharacterByExplicitIdentity(
  card: JsonRecord,
  characters: readonly JsonRecord[],
): JsonRecord | undefined {
  // The outer loop runs over the identities, so their order decides and not the order of the
  // roster: a hit for `card.id` beats one for `profile.id`.
  for (const identity of getBattleCharacterBridgeIdentityValues(card)) {
    // The alias replaces the identity before the search, and the comparison is exact:
    // `morvane_heian_or_corlandis` is looked up only as `morvane_heian_corlandis`.
    const id = BATTLE_CHARACTER_BRIDGE_ALIASES[identity] ?? identity;
    const found = characters.find((character) => character.id === id);
    if (found) return found;
  }
  return undefined;
}

function getBattleCharacterBridgeIdentityValues(card: JsonRecord): string[] {
  const profile = isRecord(card.profile) ? card.profile : {};
  // `battleCharacterId` is what enrichCard writes, so a card that was enriched before can be found
  // by it again.
  return uniqueBattleCharacterBridgeList([
    card.id,
    card.characterId,
    card.profileId,
    card.battleCharacterId,
    profile.id,
    profile.characterId,
  ]);
}

/** From here on a score is a match; in practice one name must contain the other. */
const MATCHING_SCORE = 500;

function findBestScored(card: JsonRecord, characters: readonly JsonRecord[]): JsonRecord | undefined {
  let best: { character: JsonRecord; score: number } | undefined;
  for (const character of characters) {
    const score = scoreBattleCharacterBridgeMatch(character, card);
    // The strict `>` keeps the earlier character when two score the same.
    if (score >= MATCHING_SCORE && score > (best?.score ?? 0)) best = { character, score };
  }
  return best?.character;
}

/**
 * Containing names give 500, and each probe found in the card's text adds its length, at most 20.
 * A six-letter name inside a longer card name thus scores 500 + 6 from the name alone. Without
 * that base it would take 25 probes of full weight to reach MATCHING_SCORE.
 */
function scoreBattleCharacterBridgeMatch(character: JsonRecord, card: JsonRecord): number {
  const cardName = normalizeBattleCharacterBridgeText(card.name || card.displayName || card.id);
  const name = normalizeBattleCharacterBridgeText(character.name || character.id);
  const areNamed = cardName !== '' && name !== '';
  if (areNamed && cardName === name) return 10_000;
  const cardText = normalizeBattleCharacterBridgeText(
    [
      card.id,
      card.characterId,
      card.profileId,
      card.name,
      card.displayName,
      card.technique,
      card.techniqueName,
      card.techniqueDescription,
      card.domainProfile,
      ...listOf(card.specialHandTags),
      ...listOf(card.特殊手札),
    ]
      .map(text)
      .join(''),
  );
  const probes = [
    character.id,
    character.name,
    character.domainId,
    ...listOf(character.traits),
    ...listOf(character.cardTags),
  ].map(normalizeBattleCharacterBridgeText);
  // The length is checked after normalizing. It keeps out short fragments and also empty probes,
  // which `includes` would find in every text.
  return probes
    .filter((probe) => probe.length >= 3 && cardText.includes(probe))
    .reduce(
      (score, probe) => score + Math.min(20, probe.length),
      areNamed && (cardName.includes(name) || name.includes(cardName)) ? MATCHING_SCORE : 0,
    );
}

/** The form in which names are compared; full-width punctuation stays. */
function normalizeBattleCharacterBridgeText(value: unknown): string {
  // `Zero CE-Body` and `zero_ce_body` both become `zerocebody`.
  return text(value)
    .toLowerCase()
    .replace(/[\s_\-()[\]/\\:,.!]/g, '');
}

function battleCharacterBridgeList(value: unknown): string[] {
  return listOf(value)
    .map(text)
    .filter((element) => element !== '');
}

function uniqueBattleCharacterBridgeList(values: unknown): string[] {
  return distinct(battleCharacterBridgeList(values));
}

/**
 * Takes one argument, so the index that `map` also passes never reaches toSafeText.
 */
const text = (value: unknown): string => toSafeText(value);
