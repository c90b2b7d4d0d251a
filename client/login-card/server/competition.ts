// What the loaded card does in the points competition: it reads its standing, registers, and pays for a life.
import { type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { getPointsEligibilityInfo, isPointsCompetitionCard } from '../../../game/login-card/competition.ts';
import { firstText, isoTime, trimmedText } from '../../../game/login-card/fields.ts';
import { type Carried, mergeAuthoritativeCompetitionData } from '../../../game/login-card/merge.ts';
import { nameCard } from '../../../game/login-card/name.ts';
import {
  COMPETITION_NONE_NICKNAME,
  normalizePointsCompetitionGroup,
  SEASON_2_COMPETITION_ID,
} from '../../../game/login-card/points-terms.ts';
import type { LoginCardPayload, PointsCompetitionInfo } from '../../../game/login-card/types.ts';
import { tellOfNews } from '../session/news.ts';
import { saveQuietly } from '../session/save.ts';
import { isLoaded, loadedCard } from '../session/session.ts';
import { setGateStatus } from '../status-lines.ts';
import { type CompetitionServerResult, requestPointsCompetitionServer } from './competition-requests.ts';
import { failure } from './transport.ts';

export type DrawContext = Readonly<JsonRecord> & { readonly drawId: string };

export async function syncPointsCompetitionCardFromServer({
  status = true,
} = {}): Promise<CompetitionServerResult> {
  // Held across the wait, so that the request and the merge concern the same card.
  const payload = loadedCard();
  const result = await requestPointsCompetitionServer('sync', {}, payload);
  // After a change of card the answer is still returned, but neither merged nor saved.
  if (!payload || !isLoaded(payload)) return result;
  if (result.ok) {
    takeAnswer(payload, result.data);
    await saveQuietly();
  } else if (status && !result.skipped) setGateStatus(result.message);
  return result;
}

/** Nickname and group are written into the card first, and stay there whatever the server says. */
export async function registerPointsCompetitionProfile(
  fields: { nickname?: string; group?: string } = {},
): Promise<CompetitionServerResult> {
  const payload = loadedCard();
  const info = getPointsEligibilityInfo(payload);
  if (!payload || !info) return failure('not-points-competition', '当前登录卡尚未取得积分赛资格。');
  // The card's present nickname serves where the caller gives none.
  const nickname = trimmedText(fields.nickname, payload.nickname);
  // The placeholder name counts as no name. The check comes before the first change, so a refused
  // call leaves the card untouched.
  if (!nickname || nickname === COMPETITION_NONE_NICKNAME)
    return failure('nickname-required', '首次登记需要选手昵称。');
  // An empty group falls back to the card's own, as a missing one does.
  const group = normalizePointsCompetitionGroup(fields.group || info.group);
  nameCard(payload, nickname, 'given');
  // A points card keeps its record in `competition`. For another card it goes into
  // `pointsProfile`, with its own nickname, so that `competition` is not overwritten.
  if (isPointsCompetitionCard(payload)) payload.competition = { ...info, group };
  else payload.pointsProfile = { ...info, group, nickname, sourceCardType: 'login' };

  const { ownerId, characters } = payload;
  const body = { nickname, group, sourceCardType: info.sourceCardType, ownerId, characters };
  const result = await requestPointsCompetitionServer('registerProfile', body, payload);
  if (!isLoaded(payload)) return result;
  // What was sent goes into the merge along with the answer; the other callers of `takeAnswer`
  // have nothing to pass.
  if (result.ok) takeAnswer(payload, result.data, body);
  // Saved after a refusal too, since the nickname and group are already on the card.
  await saveQuietly();
  if (!result.ok) setGateStatus(result.message);
  return result;
}

/** The server debits an id once, however often it is sent. */
export async function requestPointsCompetitionDraw(
  context: Partial<DrawContext> = {},
): Promise<CompetitionServerResult> {
  const payload = loadedCard();
  // Either name is accepted and both are sent with one value: a context of `{ requestId: 'r7' }`
  // goes out with `drawId` and `requestId` both `r7`.
  const drawId = trimmedText(context.drawId, context.requestId);
  const result = await requestPointsCompetitionServer(
    'draw',
    { drawId, requestId: drawId, context },
    payload,
  );
  if (!payload || !isLoaded(payload)) return result;
  if (!result.ok) {
    // The draw's own message is shown first, and the quiet sync below leaves it standing. Without
    // an HTTP status that sync is not tried.
    setGateStatus(result.message || '积分赛服务器 draw 失败，继续使用本地抽取。', 'error-text');
    // Another device has used the last draw, or filled the card.
    if (result.status) await syncPointsCompetitionCardFromServer({ status: false });
    // The caller gets the failed draw, whatever the sync has brought.
    return result;
  }
  // The merge must come first, since it may change the record on which the draw id is then set.
  const record = takeAnswer(payload, result.data);
  // An answer without a draw id keeps the one that the record has.
  if (record?.competitionId === SEASON_2_COMPETITION_ID)
    record.activeDrawId = firstText(recordOf(result.data.draw).drawId, record.activeDrawId);
  // Saved only now, so that the file includes the new `activeDrawId`.
  await saveQuietly();
  return result;
}

/** Answers the card's own points record as it stands afterwards. */
function takeAnswer(
  payload: LoginCardPayload,
  data: Readonly<JsonRecord>,
  carried?: Carried,
): PointsCompetitionInfo | undefined {
  // One reading of the clock serves both the merge and the fallback sync time.
  const now = Date.now();
  // The list is copied before the merge, so that `tellOfNews` can compare the card with its
  // earlier characters.
  const before = [...payload.characters];
  mergeAuthoritativeCompetitionData(payload, data, now, carried);
  tellOfNews(payload, before);
  const { competition, pointsProfile } = payload;
  // `competition` may belong to a contest of another type; the points record is then the profile,
  // and without one nothing is stamped.
  const record = competition?.cardType === 'pointsCompetition' ? competition : pointsProfile;
  if (record) record.serverSyncedAt = firstText(data.serverSyncedAt, isoTime(now));
  return record;
}
