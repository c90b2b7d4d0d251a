// The one points board that there is, and the season's figures. Both are counted from the cards' records.
import { clamp, sum } from '../../game/base/numbers.ts';
import { COMPETITION_CARD_MAX_CHARACTERS } from '../../game/login-card/limits.ts';
import {
  CURRENT_POINTS_COMPETITION_ID,
  SEASON_2_COMPETITION_ID,
} from '../../game/login-card/points-terms.ts';
import { publicIdOf } from '../../game/online/points/board.ts';
import {
  entrants,
  entrantsByCompetition,
  entrantsByGroup,
  findStanding,
  type Standing,
} from '../accounts/standings.ts';
import { findAccount } from '../accounts/store.ts';
import type { Route } from '../http.ts';
import { gainersOf, todayOf } from '../rooms/booking.ts';

const USUAL_ROWS = 30;
const MOST_ROWS = 100;

export const readPointsBoards: Route = ({ url }) => {
  // One moment for the whole answer, so that all rows speak of the same day.
  const now = Date.now();
  const group = url.searchParams.get('group');
  // Missing, unreadable or zero limits give 30; "-5" becomes 1 and "250" becomes 100.
  const limit = clamp(Math.floor(Number(url.searchParams.get('limit'))) || USUAL_ROWS, 1, MOST_ROWS);
  // Cut before the rows are built, so accounts and days are looked up only for cards that are
  // shown.
  const rowsOf = (standings: readonly Standing[]) =>
    standings.slice(0, limit).map((standing) => rowOf(standing, now));
  return {
    body: {
      ok: true,
      season: { id: CURRENT_POINTS_COMPETITION_ID, permanent: true },
      totalEntries: rowsOf(entrants()),
      groupEntries: group ? rowsOf(entrantsByGroup(group)) : [],
      dailyGainEntries: rowsOf(
        gainersOf(now)
          .slice(0, limit)
          .flatMap(({ cardId = '' }) => findStanding(cardId) ?? []),
      ),
    },
  };
};

/** Every page asks at its start, and to count a season takes a look at each of its cards. */
const STATS_LAST_MS = 5000;
/**
 * The last count and its moment, shared by all callers.
 */
let stats: { at: number; entrants: number; completedBuilds: number; completedMatches: number } | undefined;

export const readSeasonState: Route = () => {
  const now = Date.now();
  // The absolute difference also renews the count when the clock has been set back; otherwise an
  // old count could last until the clock caught up.
  if (!stats || Math.abs(now - stats.at) > STATS_LAST_MS) stats = countSeason(now);
  // The moment of counting stays out of the answer.
  const { at: _at, ...told } = stats;
  return { body: { ok: true, phase: 'registration_qualifier', stats: told } };
};

/**
 * A card without an account counts as an entrant with no characters, so not as a completed build.
 * Battle counts of 3, 2 and 2 add up to 7 and are told as 4 matches.
 */
function countSeason(at: number) {
  const cards = entrantsByCompetition(SEASON_2_COMPETITION_ID);
  const isComplete = ({ cardId }: Standing): boolean =>
    (findAccount(cardId)?.characters.length ?? 0) >= COMPETITION_CARD_MAX_CHARACTERS;
  return {
    at,
    entrants: cards.length,
    completedBuilds: cards.filter(isComplete).length,
    // A match between two of them stands on both records.
    completedMatches: Math.ceil(sum(cards.map(({ battleCount }) => battleCount)) / 2),
  };
}

/**
 * The card's id goes out only in its public form. The gain is 0 for a card that has not played
 * today, and the nickname is empty when no account is found.
 */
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
