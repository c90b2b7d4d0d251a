// What a seat says of its player's login card.
import { recordOf } from '../../../game/base/json.ts';
import { firstText, wholeNumber } from '../../../game/login-card/fields.ts';
import type { OnlineCompetitionIdentity } from '../../../game/online/types.ts';
import { loginCard } from '../../login-card/port.ts';

const NAMELESS = '比赛选手';

/** Old competition cards and points cards keep these in different records; the first that says something holds. */
export function getCompetitionIdentity(): OnlineCompetitionIdentity {
  const card = loginCard();
  const identity = recordOf(card.getCompetitionIdentity?.());
  const info = recordOf(card.getCompetitionInfo?.());
  const said = (field: string): string => firstText(identity[field], info[field]).trim();
  /** The payload is a copy of the whole card, so it is asked for only where the short records are silent. */
  const stored = (field: string): string => {
    const { competition, pointsProfile } = card.getPayload?.() ?? {};
    return firstText(recordOf(competition)[field], recordOf(pointsProfile)[field]).trim();
  };
  return {
    cardId: said('cardId') || stored('cardId') || (card.getPayload?.()?.ownerId.trim() ?? ''),
    competitionId: said('competitionId') || stored('competitionId'),
    seasonId: said('seasonId') || stored('seasonId'),
    competitionName: firstText(identity.competitionName).trim() || said('name'),
    serial: wholeNumber(identity.serial || info.serial),
    nickname: firstText(card.getNickname?.(), identity.nickname, NAMELESS),
    group: said('group'),
    stage: said('stage'),
    cardType: said('cardType'),
    credential: said('credential'),
    pointsCardType: said('pointsCardType'),
    rosterComplete: card.isCompetitionRosterComplete?.() === true,
    admin: card.isAdmin?.() === true,
  };
}

export const canJoinPointsCompetition = (): boolean => loginCard().canJoinPointsRoom?.() === true;

/** An old competition card is called up by its competition and its number. */
export function getCompetitionPlayerName(): string {
  const info = loginCard().getCompetitionInfo?.();
  const nickname = loginCard().getNickname?.() || NAMELESS;
  const isNumbered = info?.cardType === 'competition' && info.name.trim() && info.serial;
  return isNumbered ? `${info.name.trim()} ${info.serial}号 ${nickname}` : nickname;
}
