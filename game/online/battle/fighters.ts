// Who fights for a seat. A room cannot rewrite a character that this side of the wire holds itself.
import { copyJson, pickFields } from '../../base/json.ts';
import { evaluateDuelCharacterCard } from '../../duel/fighters/evaluation/evaluate.ts';
import { findDuelCharacterCard } from '../../duel/fighters/pool/pool.ts';
import type { DuelCharacterCard, DuelCharacterProfile, DuelSide } from '../../duel/types.ts';
import { allyOf, cardOfSnapshot, seatCharacterOf, seatCharacters } from '../room/characters.ts';
import { composeOnlineTeamCharacter } from '../rules/team.ts';
import type { OnlineRoom, SeatCharacter } from '../types.ts';
import { evaluateTeam } from './team-fighter.ts';

/** As somebody sees him who has no characters of his own. In a 2v2 room he is the team. */
export function fighterOfSeat(room: OnlineRoom, side: DuelSide): DuelCharacterProfile | undefined {
  const seat = room.players[side];
  const card = findSafeCard(seat);
  if (room.mode !== '2v2') return card && evaluateDuelCharacterCard(card);
  const [main, ally] = [card, findSafeCard(allyOf(seat))].map(seatCharacterOf);
  const players = { ...room.players, [side]: { ...seat, ...seatCharacters(main, ally) } };
  const team = composeOnlineTeamCharacter({ ...room, players }, side);
  return team ? evaluateTeam(team) : undefined;
}

function findSafeCard(seat: SeatCharacter): DuelCharacterCard | undefined {
  return buildOnlineSafeSnapshot(seat, []) ?? findDuelCharacterCard(seat.characterId, []);
}

/** The card of that id in the pool, completed by what was sent. Of its own fields only the gauges can be changed. */
export function buildOnlineSafeSnapshot(
  { characterId, characterSnapshot }: SeatCharacter,
  own: readonly DuelCharacterCard[],
): DuelCharacterCard | undefined {
  if (!characterSnapshot) return undefined;
  const sent: DuelCharacterCard & Gauges = cardOfSnapshot(characterSnapshot);
  const baseline = findDuelCharacterCard((sent.characterId || characterId).trim(), own);
  return copyJson({ ...sent, ...baseline, ...pickFields(sent, ONLINE_SNAPSHOT_MUTABLE_FIELDS) });
}

const ONLINE_SNAPSHOT_MUTABLE_FIELDS = ['hp', 'maxHp', 'ce', 'maxCe'] as const;
type Gauges = Partial<Record<(typeof ONLINE_SNAPSHOT_MUTABLE_FIELDS)[number], number>>;
