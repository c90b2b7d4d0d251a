// The team characters of a 2v2 room go into the duel's pool. Every import draws the pool anew, so the same two go
// in only once.
import type { DuelCharacterCard } from '../../../game/duel/types.ts';
import { normalizeRoomId } from '../../../game/online/fields.ts';
import type { OnlineTeamCharacter } from '../../../game/online/types.ts';
import { importLoginCardCharacters } from '../../duel/runtime/pool.ts';

type ImportedCard = DuelCharacterCard & Partial<OnlineTeamCharacter>;

interface ImportOptions {
  source?: string;
  roomId?: string;
  ownerId?: string;
}

/** By source and room. */
const onlineCharacterImportSignatures = new Map<string, string>();

export function importOnlineCharactersOnce(
  given: readonly (ImportedCard | null | undefined)[],
  { source = 'online', roomId = '', ownerId = `room_${roomId}` }: ImportOptions = {},
): { imported: number; skipped?: boolean } {
  const cards = given.flatMap((card) => card ?? []);
  const key = `${source}:${normalizeRoomId(roomId) || 'global'}`;
  const signature = getOnlineCharacterImportSignature(cards);
  if (!signature || onlineCharacterImportSignatures.get(key) === signature)
    return { imported: 0, skipped: true };
  // Before the import: it announces itself, and a listener may come back here.
  onlineCharacterImportSignatures.set(key, signature);
  return importLoginCardCharacters(cards, { ownerId });
}

/** Without an id, those of every room. */
export function clearOnlineCharacterImportCache(roomId = ''): void {
  for (const key of onlineCharacterImportSignatures.keys())
    if (key.includes(`:${normalizeRoomId(roomId)}`)) onlineCharacterImportSignatures.delete(key);
}

function getOnlineCharacterImportSignature(cards: readonly ImportedCard[]): string {
  const signatureOf = (card: ImportedCard): string =>
    [
      card.characterId,
      card.displayName,
      card.onlineTeamMode,
      card.teamMembers?.map((member) => member.characterId || member.displayName).join('+'),
      card.specialHandTags?.join('+'),
      card.特殊手札?.join('+'),
    ].join(':');
  return cards.map(signatureOf).join('|');
}
