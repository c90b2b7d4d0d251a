// The requests to the points competition. All but `create` carry the token of the card that they are about.
import { messageOf } from '../../../game/base/errors.ts';
import { isRecord, type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { getCompetitionIdentity, isPointsEligibleLoginCard } from '../../../game/login-card/competition.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import type { PointsCardType } from '../../../game/login-card/points-terms.ts';
import { reportsNativePlatform } from '../../platform/native-bridges.ts';
import { loadedCard } from '../session/session.ts';
import { pathSegment } from './account-requests.ts';
import {
  askServer,
  type FailureTexts,
  failure,
  type ServerFailure,
  type ServerRequest,
  type ServerSuccess,
  skipped,
} from './transport.ts';

export type CompetitionAction =
  'create' | 'sync' | 'registerProfile' | 'draw' | 'upsertCharacter' | 'deleteCharacters' | 'loginCheck';

/**
 * `missing` and `canRegister` are added by `ask`, and for `sync` alone.
 */
export type CompetitionServerResult =
  | ServerSuccess
  | (ServerFailure & { /** The server does not hold the card. */ missing?: true; canRegister?: boolean });

/** Whatever else an identity holds is sent along. */
type Named = { readonly cardId: string; readonly pointsCardType?: PointsCardType };
type Fields = Readonly<JsonRecord>;

const CARDS = '/api/competition-cards';

export async function requestPointsCompetitionServer(
  action: CompetitionAction,
  body: Fields = {},
  payload = loadedCard(),
): Promise<CompetitionServerResult> {
  // A card without eligibility or identity gets a skipped result and no request is sent, so
  // callers need not test the card first.
  const identity = isPointsEligibleLoginCard(payload) && getCompetitionIdentity(payload);
  if (!payload || !identity) return skipped('not-points-competition');
  // `body` is spread last, so a caller's field wins over one of the same name here. The builder
  // still decides what leaves: `sync` sends none of this, and `deleteCharacters` only the card id
  // and the character ids.
  const request = buildPointsCompetitionRequest(action, identity, {
    action,
    identity,
    nickname: payload.nickname,
    ...body,
  });
  // Token and identity come from the same payload, even when another card has been loaded since
  // the caller took it.
  const token = payload.serverAccount?.accessToken;
  return ask(action, { ...request, token }, () => '积分赛服务器暂时不可用；登录卡已读取，继续使用卡内数据。');
}

/** For a card that is being read or issued; the token is that card's own. */
export function requestPointsCompetitionServerForIdentity<Identity extends Named>(
  action: CompetitionAction,
  identity: Identity,
  body: Fields = {},
  token = '',
): Promise<CompetitionServerResult> {
  // The body goes to the builder as given; no nickname or action is added, unlike in the request
  // for a loaded card.
  const request = buildPointsCompetitionRequest(action, identity, body);
  // The server knows an installation by its cookie, also from another origin.
  return ask(action, { ...request, token, credentials: 'include' }, (error) =>
    describeCompetitionNetworkFailure(error, action),
  );
}

/**
 * The first matching test wins, so their order matters: "SSL handshake timed out" is reported as a
 * timeout and not as a certificate failure.
 */
function describeCompetitionNetworkFailure(error: unknown, action: CompetitionAction): string {
  const message = messageOf(error);
  // Whoever asks for a new card has none that could have been read.
  const whatHolds = action === 'create' ? '，' : '；登录卡已读取，';
  // The name is tested besides the text, because the wording of an abort differs between browsers.
  if (recordOf(error).name === 'AbortError' || /timeout|timed out|aborted/i.test(message))
    return `积分赛服务器请求超时（15 秒）${whatHolds}请检查网络后重试。`;
  if (/certificate|tls|ssl|secure channel/i.test(message))
    return '积分赛服务器 HTTPS 证书校验失败；请更新应用或联系管理员。';
  if (/cors|origin|access-control/i.test(message)) return '积分赛服务器跨域校验失败；请刷新页面后重试。';
  return `积分赛服务器暂时不可用${whatHolds}请稍后重试。`;
}

/**
 * Apart from `create`, each body that is sent has its `cardId` written last or alone, so a
 * differing id in the caller's body cannot contradict the card in the path.
 */
function buildPointsCompetitionRequest(
  action: CompetitionAction,
  identity: Named,
  body: Fields,
): ServerRequest {
  const { cardId } = identity;
  const card = `${CARDS}/${pathSegment(cardId)}`;
  switch (action) {
    case 'create': {
      // Only a literal `true` selects the administrator's route, and the same flag is handed on to
      // `askServer`.
      const isAdminRequest = body.adminRequest === true;
      // The body's `pointsCardType` goes before the identity's, and both before the body's
      // `cardType`; with none of them the card is `normal`.
      const cardType = firstText(body.pointsCardType, identity.pointsCardType, body.cardType, 'normal');
      // `cardType` stands after both spreads, so the type chosen above replaces one that the body
      // brought.
      return {
        path: isAdminRequest ? '/api/admin/competition-cards/create' : `${CARDS}/create`,
        body: { ...identity, ...body, cardId: firstText(cardId, body.cardId), cardType },
        isAdminRequest,
      };
    }
    case 'sync':
      return { path: card };
    case 'draw':
      return { path: `${card}/draw`, body: { ...body, cardId } };
    case 'upsertCharacter':
      return { path: `${card}/characters/upsert`, body: { ...body, cardId, character: characterOf(body) } };
    case 'deleteCharacters':
      return { path: `${card}/characters/delete`, body: { cardId, characterIds: idsOf(body) } };
    case 'loginCheck':
      return { path: `${card}/login-check`, body: { ...body, cardId } };
    // `registerProfile`, and whatever else a foreign caller may ask.
    default:
      return { path: `${CARDS}/register`, body: { ...identity, ...body, cardId } };
  }
}

/**
 * The character may lie under `card` or `character`, or be the entry itself; the first record in
 * that order is taken. A verdict on the entry goes before the character's own, so `{ card: {
 * power: 5 }, powerAssessment: P }` gives `{ power: 5, powerAssessment: P }`.
 */
function characterOf(body: Fields): JsonRecord {
  const entry = recordOf(body.entry);
  const card = [entry.card, entry.character].find(isRecord) ?? entry;
  return { ...card, powerAssessment: entry.powerAssessment ?? card.powerAssessment };
}

/**
 * A list is passed on as it is, even an empty one. Otherwise a single id becomes a list of one,
 * and no id an empty list.
 */
function idsOf({ characterIds, characterId, id }: Fields): readonly unknown[] {
  return Array.isArray(characterIds) ? characterIds : [characterId || id].filter(Boolean);
}

async function ask(
  action: CompetitionAction,
  request: ServerRequest,
  unavailable: FailureTexts['unavailable'],
): Promise<CompetitionServerResult> {
  const headers = { 'X-VESK-Client-Platform': reportsNativePlatform() ? 'android' : 'web' };
  const refused = (status: number): string =>
    action === 'create'
      ? `比赛卡服务器拒绝登记（HTTP ${status}）。`
      : `比赛卡服务器拒绝请求（HTTP ${status}）。`;
  const result = await askServer({ ...request, headers }, { refused, unavailable });
  // A failure may come without data; the empty object keeps the reading below from throwing.
  const { missing, found, canRegister } = result.data ?? {};
  // The two flags count in a successful answer too, so a `sync` answered with `found: false` ends
  // as a failure.
  const isMissing = missing === true || found === false || (!result.ok && result.status === 404);
  // Only `sync` leads on to registration; a 404 to a `draw`, for example, is returned unchanged.
  if (action !== 'sync' || !isMissing) return result;
  // Registration stays open unless the server says a literal `false`; a missing `canRegister`
  // allows it.
  return {
    ...failure('card-not-registered', '这张登录卡尚未登记到常规赛季，正在进入首次登记。'),
    missing: true,
    canRegister: canRegister !== false,
  };
}
