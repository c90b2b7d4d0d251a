// The gauntlet's leaderboard. Only the runs are kept; every board stands on them, with one row an owner.
import { isSameJson, keysOf, listOf, recordFor, recordOf } from '../game/base/json.ts';
import { oneOf, optional, record, type Shape, text, truth } from '../game/base/shape.ts';
import {
  KARVELT_FORMULA_VERSION,
  type KarveltBoardEntry,
  NAMELESS_CARD,
  readKarveltBoardEntry,
  scoreKarveltWin,
} from '../game/gauntlet/board-entry.ts';
import {
  KARVELT_LEADERBOARD_CURRENT_SEASON_ID,
  KARVELT_LEADERBOARD_SEASONS,
  type KarveltLeaderboardCategory,
  normalizeKarveltLeaderboardCategory,
  normalizeKarveltLeaderboardSeasonId,
} from '../game/gauntlet/boards.ts';
import { ROSTER_SIZE } from '../game/gauntlet/challenge.ts';
import { normalizeKarveltRosterKey } from '../game/gauntlet/roster.ts';
import roster from '../site/public/data/character-cards-v0.1.json' with { type: 'json' };
import { askingCard } from './accounts/asking.ts';
import { beforehand, openTable } from './disk.ts';
import { type Body, Refusal, type Route, textOf } from './http.ts';
import { placeIn } from './listing.ts';
import { settings } from './settings.ts';

/**
 * Both the default and the ceiling for a page of entries.
 */
const BOARD_LENGTH = 30;
const seasonId = KARVELT_LEADERBOARD_CURRENT_SEASON_ID;

interface Run {
  /** A card's id, which never leaves the server; empty for all who came without one. */
  owner: string;
  category: Exclude<KarveltLeaderboardCategory, 'damage'>;
  entry: KarveltBoardEntry;
  /** A failure that tells of all before it too. Those that earlier builds have written count one each. */
  isSum?: boolean;
}

/**
 * An entry passes only when reading it afresh gives the same JSON, so a stored row with missing or
 * odd fields is not taken for one.
 */
const isEntry: Shape<KarveltBoardEntry> = (value): value is KarveltBoardEntry =>
  isSameJson(value, readKarveltBoardEntry(recordOf(value)));
const runs = openTable(
  'karvelt-runs',
  record<Run>({
    owner: text,
    category: oneOf('score_preset', 'score_custom', 'online', 'failures'),
    entry: isEntry,
    isSum: optional(truth),
  }),
);

/**
 * Only the current season has entries; another one gets an empty list.
 */
export const readKarveltLeaderboard: Route = ({ url: { searchParams } }) => {
  const category = normalizeKarveltLeaderboardCategory(searchParams.get('category'));
  const season = normalizeKarveltLeaderboardSeasonId(searchParams.get('season'));
  // Missing, zero, negative or unreadable limits all end as 0 or NaN and fall back to 30: "5"
  // gives 5, "-3" gives 30, "500" gives 30.
  const limit = Math.min(BOARD_LENGTH, Math.max(0, Number(searchParams.get('limit'))) || BOARD_LENGTH);
  return {
    body: {
      ok: true,
      category,
      entries: season === seasonId ? entriesOf(boards()[category], limit) : [],
      seasonId: season,
      seasons: KARVELT_LEADERBOARD_SEASONS,
      formulaVersion: KARVELT_FORMULA_VERSION,
      updatedAt: new Date().toISOString(),
    },
  };
};

/** Anybody can write a nickname into a body or a header, so the name is the account's. */
export const submitKarveltRun: Route = async (call) => {
  const body = await call.readBody();
  const { cardId: owner = '', nickname = NAMELESS_CARD } = askingCard(call) ?? {};
  // The pair is written as JSON so that no owner and battle id can run together into another
  // pair's key. A battle sent again finds its run here and is not counted twice.
  const key = JSON.stringify([owner, textOf(body, 'battleId', 1000)]);
  const run = runs.get(key) ?? countRun(key, { owner, ...readRun(body, nickname) });
  const { category, entry } = run;
  const board = boards()[category];
  const row = board.rows.get(owner);
  // The rank belongs to the owner's row, not to this run: a weaker run reports the place of the
  // better one. It may lie beyond the entries sent along.
  const rank = row ? board.order.indexOf(row) + 1 : 0;
  return { body: { ok: true, entry, rank, category, entries: entriesOf(board), seasonId } };
};

function countRun(key: string, run: Run): Run {
  const row = boards()[run.category].rows.get(run.owner);
  // Without room, only an owner who has no row in this category yet is turned away.
  if (!runs.makeRoom(settings.mostRuns, isNeeded) && !row)
    throw new Refusal(507, 'server-full', '排行榜已满，暂时无法收录新的成绩。');
  // A failure is stored as the new total: a row with 4 failures and this one make a run of 5,
  // marked as a sum, so the runs before it are no longer needed for the count.
  const counted = run.category === 'failures' ? { ...addFailure(row, run), isSum: true } : run;
  runs.set(key, counted);
  seatRun(boards(), counted);
  return counted;
}

function readRun(body: Body, nickname: string): Omit<Run, 'owner'> {
  // Ids that are not in the roster drop out here, and every place not filled by an official card
  // counts as custom below.
  const official = listOf(body.rosterIds)
    .slice(0, ROSTER_SIZE)
    .flatMap((id) => officials.get(normalizeKarveltRosterKey(id)) ?? []);
  const isFailure = body.result === 'failure';
  // The body is spread first, so that nickname, score, roster count, failures and time are set by
  // the server whatever the body says.
  const entry = readKarveltBoardEntry({
    ...body,
    nickname,
    score: 0,
    customRosterCount: ROSTER_SIZE - official.length,
    failures: isFailure ? 1 : 0,
    bestBossLife: body.bossLife,
    bestBossHpLeft: body.bossHpLeft,
    bestRawDamage: body.maxRawDamage,
    updatedAt: new Date().toISOString(),
  });
  // A failure leaves before any scoring and goes to the failures board, also when it was fought
  // online.
  if (isFailure) return { category: 'failures', entry };
  const score = scoreKarveltWin(entry, official.filter(({ isOverpowered }) => isOverpowered).length);
  const solo = official.length === ROSTER_SIZE ? 'score_preset' : 'score_custom';
  return { category: entry.mode === 'online' ? 'online' : solo, entry: { ...entry, score } };
}

/**
 * Both members must hold the very same objects, since places are looked up by identity.
 */
interface Board {
  rows: Map<string, Run>;
  /** The same rows as they are shown. */
  order: Run[];
}
type Boards = Readonly<Record<KarveltLeaderboardCategory, Board>>;

/**
 * The field by which each board is ordered, highest first. Its keys are also the list of boards to
 * draw up.
 */
const MEASURES = {
  score_preset: 'score',
  score_custom: 'score',
  online: 'score',
  damage: 'maxRawDamage',
  failures: 'failures',
} as const satisfies Record<KarveltLeaderboardCategory, keyof KarveltBoardEntry>;

/**
 * Kept for the life of the process once drawn up; afterwards new runs are seated one at a time.
 */
let drawnUp: Boards | undefined;

function boards(): Boards {
  if (drawnUp) return drawnUp;
  drawnUp = recordFor(keysOf(MEASURES), () => ({ rows: new Map(), order: [] }));
  // Time order matters for failures: two single ones followed by a sum of 3 give 3, but with the
  // sum read first they would be added again and give 5.
  for (const run of runs.all().sort(byTime)) seatRun(drawnUp, run);
  return drawnUp;
}
beforehand(boards);

/**
 * One run can stand on two boards. A failure's total keeps the latest attempt's own damage, so it
 * can be seated by damage too.
 */
function seatRun(known: Boards, run: Run): void {
  seatOn(known, run.category, run);
  if (run.entry.maxRawDamage > 0) seatOn(known, 'damage', run);
}

/** Of two who are level, the earlier stands first. */
function seatOn(known: Boards, category: KarveltLeaderboardCategory, run: Run): void {
  const { rows, order } = known[category];
  const measure = MEASURES[category];
  const before = rows.get(run.owner);
  const isFailure = category === 'failures';
  // A level result does not replace the earlier one. Failures always pass, because each of them
  // changes the count.
  if (!isFailure && before && before.entry[measure] >= run.entry[measure]) return;
  // A single failure is added to the row, while a sum already contains it and takes its place.
  const row = isFailure && !run.isSum ? addFailure(before, run) : run;
  // The old row goes before the new place is sought, or the owner would stand on the board twice.
  if (before) order.splice(order.indexOf(before), 1);
  rows.set(run.owner, row);
  // Positive when the other stands behind: 50 against 40 gives 10, and of two level ones the later
  // is behind. The search in placeIn relies on the order being sorted this way.
  const isBehind = (other: Run) => row.entry[measure] - other.entry[measure] || byTime(other, row);
  order.splice(
    placeIn(order, (other) => isBehind(other) > 0),
    0,
    row,
  );
}

/**
 * ISO times of one form sort as text just as they do in time.
 */
const byTime = ({ entry: one }: Run, { entry: other }: Run): number =>
  one.updatedAt < other.updatedAt ? -1 : Number(one.updatedAt > other.updatedAt);

/** No board shows what its owner has surpassed. */
function isNeeded(run: Run): boolean {
  // Rows are compared as objects, not by content. A run beaten on score may still hold its owner's
  // damage row.
  const row = boards()[run.category].rows.get(run.owner);
  // Until the row is a sum, its count can only be rebuilt from the single failures, so all of them
  // stay.
  const isCounted = run.category === 'failures' && !row?.isSum;
  return isCounted || run === row || run === boards().damage.rows.get(run.owner);
}

/** The last roster, and the attempt that came furthest. */
function addFailure(before: Run | undefined, run: Run): Run {
  if (!before) return run;
  const [known, latest] = [before.entry, run.entry];
  // Above 0 when the latest came further: a higher boss life, or on the same life less HP left.
  // With 500 left before and 300 now, the lead is 200.
  const lead = latest.bestBossLife - known.bestBossLife || known.bestBossHpLeft - latest.bestBossHpLeft;
  const { bestBossLife, bestBossHpLeft } = lead > 0 ? latest : known;
  const bestRawDamage = Math.max(known.bestRawDamage, latest.bestRawDamage);
  // Adds exactly one, whatever the run itself says, so a sum must not be passed as the second
  // argument.
  const failures = known.failures + 1;
  return { ...run, entry: { ...latest, failures, bestBossLife, bestBossHpLeft, bestRawDamage } };
}

/**
 * Hands out entries only, which keeps the owner's card id on the server.
 */
const entriesOf = ({ order }: Board, limit = BOARD_LENGTH) => order.slice(0, limit).map(({ entry }) => entry);

/** By the key under which a run names them. */
const officials = new Map(
  roster.cards.map(({ characterId, techniqueName, domainProfile }) => [
    normalizeKarveltRosterKey(characterId),
    { isOverpowered: /\bzov\b|佩利索/.test(`${techniqueName} ${domainProfile}`) },
  ]),
);
