// The door for competition records, from a card or from the server.
import { isRecord, type JsonRecord } from '../base/json.ts';
import { finiteOr, readNumber } from '../base/numbers.ts';
import { firstText, trimmedText } from './fields.ts';
import { COMPETITION_CARD_MAX_CHARACTERS } from './limits.ts';
import {
  CURRENT_POINTS_COMPETITION_ID,
  CURRENT_POINTS_COMPETITION_NAME,
  normalizePointsCompetitionCardType,
  normalizePointsCompetitionGroup,
  normalizePointsCompetitionStage,
  POINTS_COMPETITION_CARD_TYPE,
  POINTS_COMPETITION_MAX_DRAWS,
  POINTS_COMPETITION_SCHEMA_VERSION,
  STARTING_SCORE,
} from './points-terms.ts';
import type { CompetitionInfo, LegacyCompetitionInfo, PointsCompetitionInfo } from './types.ts';

/**
 * The last resort for both ids in readPointsInfo. normalizePointsProfile puts the current season
 * in beforehand, so this is for records that name no season at all.
 */
const UNNAMED_SEASON = 'points-v1';

/** Null for a points record without a card id, and for any other without a name. */
export function normalizeCompetitionInfo(raw: unknown): CompetitionInfo | null {
  if (!isRecord(raw)) return null;
  // One of the three marks is enough. In the first, `type` counts only when `cardType` holds no
  // text, since trimmedText stops at the first value that says something.
  const isPoints =
    trimmedText(raw.cardType, raw.type) === POINTS_COMPETITION_CARD_TYPE ||
    raw.pointsCompetition === true ||
    raw.schema === 'vesk-points-competition-card';
  return isPoints ? readPointsInfo(raw) : readLegacyInfo(raw);
}

/** What a profile leaves unsaid is its card's, or the current season's. */
export function normalizePointsProfile(
  raw: unknown,
  owner: { ownerId: string; nickname: string },
): PointsCompetitionInfo | null {
  if (!isRecord(raw)) return null;
  // The spread has to come first, so that the filled-in fields replace the raw ones. Season and
  // competition id stand in for each other before the current season does: a profile with only a
  // `seasonId` gets that same value as its `competitionId`.
  return readPointsInfo({
    ...raw,
    cardId: firstText(raw.cardId, owner.ownerId),
    nickname: firstText(raw.nickname, owner.nickname),
    competitionId: firstText(raw.competitionId, raw.seasonId, CURRENT_POINTS_COMPETITION_ID),
    seasonId: firstText(raw.seasonId, raw.competitionId, CURRENT_POINTS_COMPETITION_ID),
    competitionName: firstText(raw.competitionName, CURRENT_POINTS_COMPETITION_NAME),
    sourceCardType: firstText(raw.sourceCardType, 'login'),
  });
}

function readPointsInfo(raw: Readonly<JsonRecord>): PointsCompetitionInfo | null {
  // The first text is chosen before it is trimmed, so a `cardId` of mere spaces ends as no id,
  // even if `id` is filled.
  const cardId = trimmedText(raw.cardId, raw.id);
  if (!cardId) return null;
  // Read ahead of the record because the stage is normalized in the light of it.
  const pointsCardType = normalizePointsCompetitionCardType(
    firstText(raw.pointsCardType, raw.cardKind, raw.kind, raw.pointsType, raw.type),
  );
  // `score` and `points` stand in for each other only when one is null or missing: a record with
  // just `points: 120` gets 120 for both, while a score of 0 stays 0. A record can raise the draw
  // limit above the standard one but not lower it.
  return {
    cardId,
    seasonId: trimmedText(raw.seasonId, raw.competitionId, raw.season, UNNAMED_SEASON),
    competitionId: trimmedText(raw.competitionId, raw.seasonId, raw.season, UNNAMED_SEASON),
    competitionName: trimmedText(raw.competitionName, raw.competition, raw.name, '积分赛 v1'),
    nickname: trimmedText(raw.nickname, raw.ownerNickname),
    group: normalizePointsCompetitionGroup(firstText(raw.group, raw.groupId, raw.属群)),
    cardType: POINTS_COMPETITION_CARD_TYPE,
    sourceCardType: trimmedText(raw.sourceCardType) || POINTS_COMPETITION_CARD_TYPE,
    pointsCardType,
    stage: normalizePointsCompetitionStage(firstText(raw.stage, raw.status), pointsCardType),
    score: numberOr(raw.score ?? raw.points, STARTING_SCORE),
    points: numberOr(raw.points ?? raw.score, STARTING_SCORE),
    battleCount: count(raw.battleCount),
    drawCount: count(raw.drawCount),
    winCount: count(raw.winCount),
    lossCount: count(raw.lossCount),
    drawLimit: Math.max(POINTS_COMPETITION_MAX_DRAWS, count(raw.drawLimit)),
    message: trimmedText(raw.message),
    promoted: Boolean(raw.promoted) || raw.stage === '正式赛',
    serverSyncedAt: trimmedText(raw.serverSyncedAt),
    activeDrawId: trimmedText(raw.activeDrawId, raw.drawId),
    characterCount: count(raw.characterCount),
    rosterCount: count(raw.rosterCount),
    pointsCompetitionVersion: numberOr(raw.pointsCompetitionVersion, 0) || POINTS_COMPETITION_SCHEMA_VERSION,
  };
}

function readLegacyInfo(raw: Readonly<JsonRecord>): LegacyCompetitionInfo | null {
  const name = trimmedText(raw.name, raw.competitionName, raw.比赛名);
  if (!name) return null;
  // `??` passes over null and missing values only. A `serial` of 0 therefore hides an `index` of
  // 4, reads as empty text and ends as 1.
  const written = firstText(raw.serial ?? raw.index ?? raw.number ?? raw.序号);
  // parseInt takes the leading digits, so '12号' gives 12; text without any, zero and negative
  // numbers give 1.
  const serial = Math.max(1, finiteOr(Number.parseInt(written, 10), 1));
  return {
    name,
    serial,
    index: serial,
    number: serial,
    maxCharacters: COMPETITION_CARD_MAX_CHARACTERS,
    status: raw.status === 'completed' ? 'completed' : 'draft',
    cardType: 'competition',
  };
}

const numberOr = (value: unknown, fallback: number): number =>
  finiteOr(readNumber(value ?? fallback), fallback);

/**
 * Cuts towards zero before the floor is applied: 3.9 becomes 3, and -2 becomes 0.
 */
const count = (value: unknown): number => Math.max(0, Math.trunc(numberOr(value, 0)));
