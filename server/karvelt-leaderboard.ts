// The gauntlet's leaderboard. Only the runs are kept; every board is drawn up from them, one row an owner.
import { existsSync, readFileSync } from 'node:fs';
import { isSameJson, listOf, parseJson, recordOf, recordsOf } from '../game/base/json.ts';
import { oneOf, record, type Shape, text } from '../game/base/shape.ts';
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
import { askingCard } from './accounts/asking.ts';
import { openTable } from './disk.ts';
import { type Body, type Route, textOf } from './http.ts';

const MOST_RUNS = 100_000;
const BOARD_LENGTH = 30;
const seasonId = KARVELT_LEADERBOARD_CURRENT_SEASON_ID;

interface Run {
  /** A card's id, which never leaves the server; empty for all who came without one. */
  owner: string;
  category: Exclude<KarveltLeaderboardCategory, 'damage'>;
  entry: KarveltBoardEntry;
}

const isEntry: Shape<KarveltBoardEntry> = (value): value is KarveltBoardEntry =>
  isSameJson(value, readKarveltBoardEntry(recordOf(value)));
const runs = openTable(
  'karvelt-runs',
  record<Run>({
    owner: text,
    category: oneOf('score_preset', 'score_custom', 'online', 'failures'),
    entry: isEntry,
  }),
);

export const readKarveltLeaderboard: Route = ({ url: { searchParams } }) => {
  const category = normalizeKarveltLeaderboardCategory(searchParams.get('category'));
  const season = normalizeKarveltLeaderboardSeasonId(searchParams.get('season'));
  const limit = Math.min(BOARD_LENGTH, Math.max(0, Number(searchParams.get('limit'))) || BOARD_LENGTH);
  return {
    body: {
      ok: true,
      category,
      entries: season === seasonId ? entriesOf(drawUpBoard(category), limit) : [],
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
  const key = JSON.stringify([owner, textOf(body, 'battleId', 1000)]);
  let run = runs.get(key);
  if (!run) {
    runs.makeRoom(MOST_RUNS, ({ entry }) => entry.score);
    run = { owner, ...readRun(body, nickname) };
    runs.set(key, run);
  }
  const { category, entry } = run;
  const board = drawUpBoard(category);
  const rank = board.findIndex((row) => row.owner === owner) + 1;
  return { body: { ok: true, entry, rank, category, entries: entriesOf(board), seasonId } };
};

function readRun(body: Body, nickname: string): Omit<Run, 'owner'> {
  const roster = readOfficialRoster();
  const official = listOf(body.rosterIds)
    .slice(0, ROSTER_SIZE)
    .flatMap((id) => roster.get(normalizeKarveltRosterKey(id)) ?? []);
  const isFailure = body.result === 'failure';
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
  if (isFailure) return { category: 'failures', entry };
  const score = scoreKarveltWin(entry, official.filter(({ isOverpowered }) => isOverpowered).length);
  const solo = official.length === ROSTER_SIZE ? 'score_preset' : 'score_custom';
  return { category: entry.mode === 'online' ? 'online' : solo, entry: { ...entry, score } };
}

/** Of two who are level, the earlier stands first. */
function drawUpBoard(category: KarveltLeaderboardCategory): Run[] {
  const measure = category === 'damage' ? 'maxRawDamage' : category === 'failures' ? 'failures' : 'score';
  const counted = runs
    .all()
    .filter((run) => (category === 'damage' ? run.entry.maxRawDamage > 0 : run.category === category))
    .sort(({ entry: one }, { entry: other }) =>
      one.updatedAt < other.updatedAt ? -1 : Number(one.updatedAt > other.updatedAt),
    );
  const rows = new Map<string, Run>();
  for (const run of counted) {
    const known = rows.get(run.owner)?.entry;
    if (known && category === 'failures')
      rows.set(run.owner, { ...run, entry: addFailure(known, run.entry) });
    else if (!known || run.entry[measure] > known[measure]) rows.set(run.owner, run);
  }
  return [...rows.values()].sort(
    ({ entry: one }, { entry: other }) =>
      other[measure] - one[measure] || one.updatedAt.localeCompare(other.updatedAt),
  );
}

/** The last roster, and the attempt that came furthest. */
function addFailure(known: KarveltBoardEntry, latest: KarveltBoardEntry): KarveltBoardEntry {
  const lead = latest.bestBossLife - known.bestBossLife || known.bestBossHpLeft - latest.bestBossHpLeft;
  const { bestBossLife, bestBossHpLeft } = lead > 0 ? latest : known;
  const bestRawDamage = Math.max(known.bestRawDamage, latest.bestRawDamage);
  return { ...latest, failures: known.failures + 1, bestBossLife, bestBossHpLeft, bestRawDamage };
}

const entriesOf = (board: readonly Run[], limit = BOARD_LENGTH) =>
  board.slice(0, limit).map(({ entry }) => entry);

let officialRoster: Map<string, { isOverpowered: boolean }> | undefined;

/** From beside the built server, or else from the sources. */
function readOfficialRoster() {
  if (officialRoster) return officialRoster;
  const site = existsSync(new URL('../site/public', import.meta.url)) ? '../site/public' : '../site';
  const file = new URL([site, 'data/character-cards-v0.1.json'].join('/'), import.meta.url);
  const { cards } = recordOf(parseJson(readFileSync(file, 'utf8')));
  officialRoster = new Map(
    recordsOf(cards).map(({ characterId, techniqueName, domainProfile }) => [
      normalizeKarveltRosterKey(characterId),
      { isOverpowered: /\bzov\b|佩利索/.test(`${techniqueName} ${domainProfile}`) },
    ]),
  );
  return officialRoster;
}
