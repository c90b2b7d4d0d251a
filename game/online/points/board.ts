// The points boards as a server sends them, and what they say of their season.
import { isRecord, type JsonRecord, recordOf, recordsOf } from '../../base/json.ts';
import { finiteOr, readNumber } from '../../base/numbers.ts';
import { hashText } from '../../base/random.ts';
import { firstText } from '../../login-card/fields.ts';
import { CURRENT_POINTS_COMPETITION_ID } from '../../login-card/points-terms.ts';

/**
 * Turns a server's loosely shaped answer about the points boards into one fixed reply, finds a
 * card's own row in it, and words how the season stands. Reading comes first:
 * readPointsLeaderboard passes the sent lists to readEntries, and the season to readSeason, which
 * leaves the choice of its state to stateOf. findCurrentPointsEntry and getPointsSeasonStatusText
 * then work on the finished reply, so they need not deal with lists that were not sent. Nothing is
 * kept from one call to the next.
 */
const HOUR_MS = 3_600_000;

export interface PointsLeaderboardEntry {
  /** Our server gives the card's public id. */
  cardId: string;
  nickname: string;
  group: string;
  /** Absent where the server names none. */
  score: number | undefined;
  winCount: number;
  battleCount: number;
  message: string;
  promoted: boolean;
  dailyGain: number;
  dateEast8: string;
}

export interface PointsSeason {
  label: string;
  state: 'permanent' | 'promoted' | 'closed' | 'running';
  deadline: string;
}

export interface PointsLeaderboardReply {
  message: string;
  competitionName: string;
  season: PointsSeason;
  serverNow: string;
  totalEntries: PointsLeaderboardEntry[];
  groupEntries: PointsLeaderboardEntry[];
  dailyGainEntries: PointsLeaderboardEntry[];
  currentCard: PointsLeaderboardEntry | undefined;
  archivedSeasons: { id: string; label: string }[];
}

/** How a card is known to others. Its holder can tell his own row by it; nobody can tell the card. */
export const publicIdOf = (cardId: string): string =>
  hashText(`public:${cardId}`).toString(36).toUpperCase().padStart(7, '0');

/**
 * A row may name its card by the plain id or by the public one, so both are tried. The test for an
 * empty id comes first, since a row that was sent without an id would otherwise match a caller who
 * has no card.
 */
export const isEntryOf = (entry: PointsLeaderboardEntry, cardId: string): boolean =>
  cardId !== '' && [cardId, publicIdOf(cardId)].includes(entry.cardId);

export function findCurrentPointsEntry(
  { currentCard, totalEntries, groupEntries }: PointsLeaderboardReply,
  cardId: string,
): PointsLeaderboardEntry | undefined {
  // The order decides which row wins when a card stands in several: the server's own currentCard,
  // then the total board, then the group. currentCard may be undefined, hence the check on entry,
  // and it is taken only if its id fits. The daily gains are not searched.
  return [currentCard, ...totalEntries, ...groupEntries].find((entry) => entry && isEntryOf(entry, cardId));
}

export function readPointsLeaderboard(value: unknown): PointsLeaderboardReply {
  const sent = recordOf(value);
  return {
    message: firstText(sent.message),
    competitionName: firstText(sent.competitionName),
    season: readSeason(sent),
    serverNow: firstText(sent.serverNow),
    totalEntries: readEntries(sent.totalEntries, sent.total, sent.totalLeaderboard, sent.entries),
    groupEntries: readEntries(sent.groupEntries, sent.group, sent.groupLeaderboard),
    dailyGainEntries: readEntries(sent.dailyGainEntries, sent.dailyGainLeaderboard),
    currentCard: isRecord(sent.currentCard) ? readPointsEntry(sent.currentCard) : undefined,
    archivedSeasons: recordsOf(sent.seasonOptions)
      .filter(({ archived, id }) => archived === true && id)
      .map(({ id, label, competitionName }) => ({
        id: firstText(id),
        label: firstText(label, competitionName, id),
      })),
  };
}

export function readPointsEntry(value: unknown): PointsLeaderboardEntry {
  const sent = recordOf(value);
  // A score of 0 stands; points is asked only when score is null or absent. A number that is not
  // finite becomes undefined below, so an unknown score stays apart from a real 0, while the
  // counts fall back to 0.
  const score = readNumber(sent.score ?? sent.points);
  return {
    cardId: firstText(sent.cardId, sent.id),
    nickname: firstText(sent.nickname),
    group: firstText(sent.group),
    score: Number.isFinite(score) ? score : undefined,
    winCount: readAmount(sent.winCount),
    battleCount: readAmount(sent.battleCount),
    message: firstText(sent.message),
    promoted: isPromoted(sent),
    dailyGain: readAmount(sent.dailyGain),
    dateEast8: firstText(sent.dateEast8),
  };
}

export function getPointsSeasonStatusText(
  { season, serverNow }: PointsLeaderboardReply,
  now: number,
): string {
  // Only a running season needs the deadline and the clock; the other states have fixed words.
  if (season.state !== 'running') return SEASON_STATUS[season.state];
  // The server's clock goes before the caller's, so a wrong clock on the page does not shift the
  // countdown; now is used only when serverNow cannot be parsed. A deadline already past gives 0.
  // One that cannot be parsed gives NaN, which passes through Math.floor and Math.max and is
  // caught on the next line.
  const hours = Math.max(
    0,
    Math.floor((Date.parse(season.deadline) - finiteOr(Date.parse(serverNow), now)) / HOUR_MS),
  );
  // 50 whole hours read as 2天 2小时. Less than one hour left reads as 0天 0小时, because the hours were
  // rounded down.
  const remaining = Number.isNaN(hours) ? '未设置' : `${Math.floor(hours / 24)}天 ${hours % 24}小时`;
  return `积分赛服务器已同步；距离截止：${remaining}`;
}

const SEASON_STATUS = {
  permanent:
    '常规赛季已开启：真人对局基础胜 +12、负 -6；战力碾压会显著降低胜方积分，人机对局仅按 35% 计分且连续挑战继续衰减。',
  promoted: '晋级名单已生成；积分榜已冻结。',
  closed: '积分变动已截止；积分榜已冻结。',
};

function readSeason(reply: Readonly<JsonRecord>): PointsSeason {
  const season = recordOf(reply.season ?? reply.currentSeason);
  return {
    label: firstText(season.label, season.competitionName),
    state: stateOf(season, reply),
    deadline: firstText(season.scoringDeadlineAt, season.scoreDeadlineAt, season.deadlineAt),
  };
}

/**
 * The first match wins, and the season is weighed together with the reply around it: a season
 * marked both permanent and closed is permanent, and one both promoted and closed is promoted.
 */
function stateOf(season: Readonly<JsonRecord>, reply: Readonly<JsonRecord>): PointsSeason['state'] {
  if (season.permanent || season.id === CURRENT_POINTS_COMPETITION_ID || reply.permanent) return 'permanent';
  // A promotedEntries list counts by being there, even when it is empty.
  if (isPromoted(season) || reply.promoted || Array.isArray(reply.promotedEntries)) return 'promoted';
  // Running is what remains when no mark is found, so a reply without any season is running too,
  // and its missing deadline is then shown as 未设置.
  const isClosed = season.scoringClosed || season.closed || season.status === 'closed' || reply.scoringClosed;
  return isClosed ? 'closed' : 'running';
}

const isPromoted = ({ promoted, stage }: Readonly<JsonRecord>): boolean =>
  Boolean(promoted) || stage === '正式赛';
const readAmount = (value: unknown): number => finiteOr(readNumber(value), 0);
/**
 * Takes the first argument that is an array, not the first with rows: an empty totalEntries hides
 * a filled total. The order of the arguments is thus the order of preference.
 */
const readEntries = (...lists: unknown[]): PointsLeaderboardEntry[] =>
  recordsOf(lists.find(Array.isArray)).map(readPointsEntry);
