// A side of a 2v2 room fights as one character, made of its two.
import { isSameJson, type JsonRecord, recordsOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { findFreeId } from '../../duel/actions/words-ids.ts';
import { buildCustomDuelSpecialHandTag } from '../../duel/fighters/pool/tag-lists.ts';
import type { DuelCharacterCard, DuelSide } from '../../duel/types.ts';
import { cutText, normalizeStringArray } from '../fields.ts';
import { redactSecrets } from '../redaction.ts';
import { cardOfSnapshot, sanitizeCharacterSnapshot } from '../room/characters.ts';
import type { OnlineRoom, OnlineTeamCharacter } from '../types.ts';

/** Older characters keep their own hand cards under other names. */
type Member = DuelCharacterCard & { specialHandCards?: unknown; specialHands?: unknown };

/** Null outside 2v2, and while one of the two is unknown. `findCard` stands in for a snapshot that is missing. */
export function composeOnlineTeamCharacter(
  room: OnlineRoom,
  side: DuelSide,
  findCard: (characterId: string) => DuelCharacterCard | null | undefined = () => undefined,
): OnlineTeamCharacter | null {
  if (room.mode !== '2v2') return null;
  const seat = room.players[side];
  const primary = seat.characterSnapshot ?? findCard(seat.characterId);
  const ally = seat.allyCharacterSnapshot ?? findCard(seat.allyCharacterId);
  if (!primary || !ally) return null;
  return {
    ...sanitizeCharacterSnapshot(unite(`online_team_${room.roomId}_${side}`, primary, ally)),
    onlineTeamMode: '2v2',
    teamMembers: redactSecrets([primary, ally].map(cardOfSnapshot)),
  };
}

/** Lists and single values alike, as trimmed texts, each once. */
function uniqueOnlineList(...values: unknown[]): string[] {
  const entries = values.flat();
  return distinct(normalizeStringArray(entries, entries.length));
}

function uniqueOnlineObjects(...lists: unknown[]): JsonRecord[] {
  const entries = lists.flatMap(recordsOf);
  const names = entries.map((entry) =>
    cutText(160, entry.id, entry.actionId, entry.name, entry.label, JSON.stringify(entry)),
  );
  return entries.filter((_, index) => names.indexOf(names[index] ?? '') === index);
}

const cardsOf = (member: Member): JsonRecord[] =>
  uniqueOnlineObjects(member.customHandCards, member.specialHandCards, member.specialHands);

/** A battle knows a card by its id, and AI designs number theirs alike. Where both have one, the ally's gets another. */
function joinCards(own: readonly JsonRecord[], allys: readonly JsonRecord[]): JsonRecord[] {
  const ids = [...own, ...allys].map(({ id }) => id);
  const others = allys.filter((card) => !own.some((same) => isSameJson(same, card)));
  const joining = others.map((card) => {
    if (typeof card.id !== 'string' || !own.some(({ id }) => id === card.id)) return card;
    const id = findFreeId(card.id, (other) => ids.includes(other));
    return { sourceCardId: card.id, ...card, id, actionId: id }; // a copy of a battle card is still known as one
  });
  return [...own, ...joining];
}

function unite(id: string, primary: Member, ally: Member) {
  const ofBoth = (pick: (member: Member) => unknown[]): string[] =>
    uniqueOnlineList(...pick(primary), ...pick(ally));
  const primaryName = primary.displayName || primary.name || '主将';
  const allyName = ally.displayName || ally.name || '队友';
  const name = `${primaryName} / ${allyName}`;
  const handTags = ofBoth((member) => [member.specialHandTags, member.特殊手札]);
  const customHandCards = joinCards(cardsOf(primary), cardsOf(ally));
  return {
    ...primary,
    characterId: id,
    id,
    displayName: name,
    name,
    customDuel: true,
    source: 'online-2v2-team',
    baseStats: { ...primary.baseStats, ...ally.baseStats },
    hp: Math.max(1, primary.hp ?? 0, ally.hp ?? 0),
    mp: Math.max(1, primary.mp ?? 0, ally.mp ?? 0),
    techniqueText: ofBoth((member) => [member.techniqueText || member.techniqueName]).join(' / '),
    techniqueName: ofBoth((member) => [member.techniqueName || member.techniqueText]).join(' / '),
    domainProfile: ofBoth((member) => [member.domainProfile]).join(' / ') || '无',
    loadout: ofBoth((member) => [member.loadout]),
    innateTraits: uniqueOnlineList(
      ofBoth((member) => [member.innateTraits, member.traits]),
      '2V2队伍',
    ),
    specialHandTags: handTags,
    特殊手札: [...handTags],
    customHandCards,
    // Written cards are dealt to whoever has their holder's family, and their holder is now the team.
    ...(customHandCards.length > 0 && {
      techniqueFamilies: uniqueOnlineList(primary.techniqueFamilies, buildCustomDuelSpecialHandTag(id)),
    }),
    notes: `2V2 队伍：${primaryName} 与 ${allyName}。`,
  };
}
