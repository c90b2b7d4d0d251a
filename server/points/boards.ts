// The one points board that there is, and the season's figures. Both are counted from the cards' records.
import { clamp, sum } from '../../game/base/numbers.ts';
import { COMPETITION_CARD_MAX_CHARACTERS } from '../../game/login-card/limits.ts';
import {
  CURRENT_POINTS_COMPETITION_ID,
  SEASON_2_COMPETITION_ID,
} from '../../game/login-card/points-terms.ts';
import { publicIdOf } from '../../game/online/points/board.ts';
import { allStandings, type Standing } from '../accounts/standings.ts';
import { findAccount } from '../accounts/store.ts';
import type { Route } from '../http.ts';
import { todayOf } from '../rooms/booking.ts';

const USUAL_ROWS = 30;
const MOST_ROWS = 100;

export const readPointsBoards: Route = ({ url }) => {
  const now = Date.now();
  const group = url.searchParams.get('group');
  const limit = clamp(Math.floor(Number(url.searchParams.get('limit'))) || USUAL_ROWS, 1, MOST_ROWS);
  const rows = entrants()
    .sort((one, other) => other.score - one.score || other.winCount - one.winCount)
    .map((standing) => rowOf(standing, now));
  const gainers = rows
    .filter(({ dailyGain }) => dailyGain > 0)
    .sort((one, other) => other.dailyGain - one.dailyGain);
  return {
    body: {
      ok: true,
      season: { id: CURRENT_POINTS_COMPETITION_ID, permanent: true },
      totalEntries: rows.slice(0, limit),
      groupEntries: rows.filter((row) => group && row.group === group).slice(0, limit),
      dailyGainEntries: gainers.slice(0, limit),
    },
  };
};

export const readSeasonState: Route = () => {
  const cards = entrants().filter(({ competitionId }) => competitionId === SEASON_2_COMPETITION_ID);
  const isComplete = ({ cardId }: Standing): boolean =>
    (findAccount(cardId)?.characters.length ?? 0) >= COMPETITION_CARD_MAX_CHARACTERS;
  const stats = {
    entrants: cards.length,
    completedBuilds: cards.filter(isComplete).length,
    // A match between two of them stands on both records.
    completedMatches: Math.ceil(sum(cards.map(({ battleCount }) => battleCount)) / 2),
  };
  return { body: { ok: true, phase: 'registration_qualifier', stats } };
};

/** A card that was issued and never signed takes no part yet. */
const entrants = (): Standing[] =>
  allStandings().filter(({ group, battleCount }) => group || battleCount > 0);

function rowOf({ cardId, group, score, winCount, battleCount }: Standing, now: number) {
  const { gain, day } = todayOf(cardId, now);
  const nickname = findAccount(cardId)?.nickname ?? '';
  return {
    cardId: publicIdOf(cardId),
    nickname,
    group,
    score,
    winCount,
    battleCount,
    dailyGain: gain,
    dateEast8: day,
  };
}
