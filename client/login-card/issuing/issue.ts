// A new card is registered with the points competition, then given its account, then written as a file.
// A failure on the way undoes nothing.
import { type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import { sanitizeLoginCardPayload } from '../../../game/login-card/payload.ts';
import { createBlankPngBytes, embedLoginPayloadInPng } from '../../../game/login-card/png.ts';
import {
  COMPETITION_NONE_NICKNAME,
  getInitialPointsCompetitionStage,
  POINTS_COMPETITION_CARD_TYPE,
  type PointsCardType,
  type PointsGroup,
  STARTING_SCORE,
} from '../../../game/login-card/points-terms.ts';
import { describeGroup } from '../../../game/login-card/signature.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { saveLoginCardFile } from '../files/save-file.ts';
import type { CardStorageResult } from '../files/types.ts';
import { accountFromAnswer, forgetRequestKey, requestKeyOf } from '../server/account.ts';
import { requestLoginCardServer } from '../server/account-requests.ts';
import { requestPointsCompetitionServerForIdentity } from '../server/competition-requests.ts';

/**
 * Takes an order through registration, account, payload and picture to a saved file. The
 * competition's answer is turned into one record, and the steps after it take the card's id from
 * that record, not from the order. Refusals by either server become exceptions, whereas a file
 * that was not saved is reported in the result. `createAccount` also serves plain cards, which
 * skip the registration.
 */
export const LOGIN_CARD_ISSUE_SOURCE_REGULAR = 'login-gate-regular';
const LOGIN_CARD_ISSUE_SOURCE_COMPETITION = 'admin-competition';
const CLIENT_VERSION = '26.7';

/**
 * `kind` steers more than a label: it sets the issue source, the source card type and the admin
 * flag, decides under which key the record is stored, and whether the request key is forgotten
 * after saving.
 */
export interface CardOrder {
  /** A regular card only gets a points profile; the other two are competition cards. */
  kind: 'regular' | 'season' | 'admin';
  competitionId: string;
  competitionName: string;
  pointsCardType: PointsCardType;
  /** A proposal: the server may pick another id. */
  cardId: string;
  /**
   * Names this order towards the points competition. The account request has a key of its own,
   * made from the card's id.
   */
  requestId: string;
  createdAt: string;
  creationIp: string;
  nickname?: string;
  group?: PointsGroup;
  /** What else the points competition is told. */
  serverBody?: JsonRecord;
  filename: string;
  /** Its picture; black where there is none. */
  face?: Uint8Array | undefined;
}

/**
 * A result does not prove that a file exists: `storage.ok` can be false although the card is
 * registered and has its account.
 */
export interface IssuedCard {
  payload: LoginCardPayload;
  pngBytes: Uint8Array;
  storage: CardStorageResult;
}

/** Fails with a message for the player. */
export async function createPointsCompetitionCardDownload(order: CardOrder): Promise<IssuedCard> {
  const { createdAt, creationIp, nickname = COMPETITION_NONE_NICKNAME } = order;
  const registered = await registerForCompetition(order, nickname);
  const record = describePointsRecord(order, registered);
  // If the order proposes `ab-normal-1` and the server answers `x9`, then the account, the request
  // key, the file's owner and the payload all use `x9`.
  const { cardId, points } = record;
  // `ownerId` in this request prefers the owner named at registration, while the payload written
  // below names the card itself as its owner.
  const answer = await createAccount({
    issueSource: issueSourceOf(order),
    cardId,
    requestKey: requestKeyOf(cardId),
    ownerId: firstText(registered.ownerId, cardId),
    nickname,
    ...describeGroup(order.group),
    creationIp,
    createdAt,
    points,
    characters: [],
  });
  const serverAccount = accountFromAnswer(answer, cardId);
  // Stops before anything is written, since a file without credentials would be of no use for
  // logging in. The registration made above remains.
  if (!serverAccount) throw new Error('登录卡服务器没有返回登录凭据。');

  const written = { createdAt, updatedAt: createdAt, creationIp, ownerId: cardId, nickname, serverAccount };
  // This choice makes the card regular or not: the gate treats a card as a competition card when
  // it has `competition`, and a regular card keeps the same record under `pointsProfile`.
  const standing = order.kind === 'regular' ? { pointsProfile: record } : { competition: record };
  const payload = sanitizeLoginCardPayload({ ...written, ...standing }, Date.now());
  const pngBytes = embedLoginPayloadInPng(order.face ?? createBlankPngBytes(), payload, Date.now());
  const storage = await saveLoginCardFile(pngBytes, order.filename, { ownerId: cardId });
  if (order.kind !== 'season') forgetRequestKey(cardId); // a season card's order ends with its saving
  return { payload, pngBytes, storage };
}

/**
 * `clientVersion` is put after the caller's fields, so a body cannot replace it. The server's own
 * message is preferred for the error and the general one fills in when it is empty.
 */
export async function createAccount(body: JsonRecord): Promise<Readonly<JsonRecord>> {
  const result = await requestLoginCardServer('create', null, { ...body, clientVersion: CLIENT_VERSION });
  if (!result.ok) throw new Error(result.message || '登录卡服务器签发失败。');
  return result.data;
}

async function registerForCompetition(order: CardOrder, nickname: string): Promise<Readonly<JsonRecord>> {
  const { cardId, competitionId, competitionName, pointsCardType, requestId } = order;
  const stage = getInitialPointsCompetitionStage(pointsCardType);
  // One id serves as both season and competition. The stage is the starting stage for the type of
  // points card.
  const identity = { cardId, seasonId: competitionId, competitionId, competitionName, pointsCardType, stage };
  // The order of the fields matters: `serverBody` may replace those before it, but `adminRequest`
  // comes after it and so depends on `kind` alone.
  const result = await requestPointsCompetitionServerForIdentity('create', identity, {
    issueSource: issueSourceOf(order),
    requestId,
    nickname,
    ...describeGroup(order.group),
    sourceCardType: sourceCardTypeOf(order),
    ...order.serverBody,
    adminRequest: order.kind === 'admin',
  });
  if (result.ok) return recordOf(result.data.card);
  // This refusal gets its own text because the player can act on it, by restoring a card he
  // already has.
  if (result.reason === 'season-card-limit-reached')
    throw new Error('此安装已登记两张第二赛季比赛卡，请从登录卡保存库恢复已有卡后继续。');
  throw new Error(result.message || '比赛卡服务器登记失败。');
}

/** The server's word holds; what it leaves unsaid is as ordered. */
function describePointsRecord(order: CardOrder, card: Readonly<JsonRecord>) {
  // Only a missing score is replaced by the starting score; a 0 from the server is passed on as 0.
  const points = toNumber(card.points ?? STARTING_SCORE, STARTING_SCORE);
  // Season and competition id stand in for each other before the order is asked: if the server
  // names just the season `s2`, both become `s2`. The group and the card types come from the order
  // alone, and the stage and both counts from the server alone.
  return {
    cardId: firstText(card.cardId, order.cardId),
    seasonId: firstText(card.seasonId, card.competitionId, order.competitionId),
    competitionId: firstText(card.competitionId, card.seasonId, order.competitionId),
    competitionName: firstText(card.competitionName, order.competitionName),
    group: order.group,
    cardType: POINTS_COMPETITION_CARD_TYPE,
    sourceCardType: sourceCardTypeOf(order),
    pointsCardType: order.pointsCardType,
    stage: card.stage,
    points,
    drawCount: card.drawCount,
    battleCount: card.battleCount,
  };
}

/**
 * Season cards share the regular source, so this value cannot tell the two apart; `sourceCardType`
 * does.
 */
const issueSourceOf = ({ kind }: CardOrder): string =>
  kind === 'admin' ? LOGIN_CARD_ISSUE_SOURCE_COMPETITION : LOGIN_CARD_ISSUE_SOURCE_REGULAR;

/**
 * Used for the registration and for the stored record, so that both name the same type.
 */
const sourceCardTypeOf = ({ kind }: CardOrder): string =>
  kind === 'regular' ? 'login' : POINTS_COMPETITION_CARD_TYPE;
