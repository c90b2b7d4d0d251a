// A character as a seat carries it.
import { copyJson, isRecord, recordOf } from '../../base/json.ts';
import { readDuelCharacterCard } from '../../duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../duel/fighters/evaluation/evaluate.ts';
import { deriveDuelResourcesFromProfile } from '../../duel/resources/derivation.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import { cutText } from '../fields.ts';
import { redactSecrets } from '../redaction.ts';
import type { OnlineCharacterSnapshot, SeatCharacter, SeatCharacters } from '../types.ts';

/**
 * Carries characters between cards, seats and requests. A card becomes a seat's character through
 * seatCharacterOf, which has sanitizeCharacterSnapshot evaluate it anew and strip its secrets.
 * seatCharacters lays a main character and an ally into the four fields of a seat, and allyOf
 * takes the ally out again in the shape of a main one. readSeatCharacters goes the way from sent
 * data to the same four fields, without evaluating anything. NO_CHARACTER is the empty place in
 * all of this; it is one shared object, so copy from it and do not write to it.
 */
export const NO_CHARACTER: Readonly<SeatCharacter> = { characterId: '', characterSnapshot: null };

export function sanitizeCharacterSnapshot(given: DuelCharacterCard): OnlineCharacterSnapshot {
  // Old evaluations are taken off first, so a snapshot that comes through again is evaluated from
  // its card alone. The copy keeps what follows apart from the object the caller holds.
  const card = copyJson(cardOfSnapshot(given));
  const profile = evaluateDuelCharacterCard(card);
  // Redaction comes last so that it also covers the profile and the resources, which are derived
  // from the card. The resources are worked out as for the left side and then given an empty side;
  // that side must stay after the spread, or "left" would remain in the snapshot.
  return redactSecrets({
    ...card,
    onlineSnapshotVersion: 2,
    displayName: card.displayName || card.name || card.characterId || '未命名角色',
    duelProfileSnapshot: profile,
    onlineResourceSnapshot: { ...deriveDuelResourcesFromProfile(profile, card, 'left'), side: '' },
    characterCardProfile: profile,
  });
}

/** The card alone. Each evaluation holds the card it came from, so one that is left on it would be copied on and on. */
export function cardOfSnapshot({
  duelProfileSnapshot: _profile,
  onlineResourceSnapshot: _resource,
  characterCardProfile: _cardProfile,
  ...card
}: OnlineCharacterSnapshot): DuelCharacterCard {
  return card;
}

export function seatCharacterOf(card: DuelCharacterCard | null | undefined): SeatCharacter {
  return card
    ? { characterId: card.characterId, characterSnapshot: sanitizeCharacterSnapshot(card) }
    : NO_CHARACTER;
}

/**
 * A place that is not given is emptied, not left alone: with one argument the ally's fields become
 * "" and null. mirrorSeats relies on this to remove allies outside 2v2.
 */
export function seatCharacters(main = NO_CHARACTER, ally = NO_CHARACTER): SeatCharacters {
  return {
    characterId: main.characterId,
    characterSnapshot: main.characterSnapshot,
    allyCharacterId: ally.characterId,
    allyCharacterSnapshot: ally.characterSnapshot,
  };
}

export function allyOf({ allyCharacterId, allyCharacterSnapshot }: SeatCharacters): SeatCharacter {
  return { characterId: allyCharacterId, characterSnapshot: allyCharacterSnapshot };
}

/** Of a seat, or of a request that chooses or locks characters. */
export function readSeatCharacters(value: unknown): SeatCharacters {
  const sent = recordOf(value);
  // The ally's fields are renamed to those of a main character, so one reader serves both.
  return seatCharacters(
    readSeatCharacter(sent),
    readSeatCharacter({ characterId: sent.allyCharacterId, characterSnapshot: sent.allyCharacterSnapshot }),
  );
}

/**
 * The id and the snapshot are read independently, so an id can come back with a null snapshot.
 */
export function readSeatCharacter(value: unknown): SeatCharacter {
  const { characterId, characterSnapshot: sent } = recordOf(value);
  return {
    characterId: cutText(120, characterId),
    characterSnapshot: isRecord(sent) ? readDuelCharacterCard(sent) : null,
  };
}

/**
 * The seat's own id goes first, and the snapshot's is used only when that is empty. The answer is
 * "" when neither names a character.
 */
export const getOnlinePlayerCharacterId = ({ characterId, characterSnapshot }: SeatCharacter): string =>
  (characterId || characterSnapshot?.characterId || '').trim();

/** Wider than the gauntlet's own test: a player's own version of the boss counts too. */
export function isLikelyMorvaneCard(card: DuelCharacterCard & { 术式?: unknown }): boolean {
  // One hit anywhere in the joined texts is enough, in either script and in any letter case. Of 术式
  // only a piece limited to 400 is searched.
  return /摩沃恩|morvane/i.test(
    [card.characterId, card.displayName, card.name, cutText(400, card.术式)].join(' '),
  );
}
