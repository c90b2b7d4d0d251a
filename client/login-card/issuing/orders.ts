// The cards that a player can order by himself.
import { isoTime } from '../../../game/login-card/fields.ts';
import { formatLoginCardDownloadFilename } from '../../../game/login-card/file-names.ts';
import { sanitizeLoginCardPayload, UNNAMED_OWNER } from '../../../game/login-card/payload.ts';
import { createBlankPngBytes } from '../../../game/login-card/png.ts';
import { assertWholePng } from '../../../game/login-card/png-chunks.ts';
import {
  CURRENT_POINTS_COMPETITION_ID,
  CURRENT_POINTS_COMPETITION_NAME,
  type PointsGroup,
  SEASON_2_COMPETITION_ID,
  SEASON_2_COMPETITION_NAME,
} from '../../../game/login-card/points-terms.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { detectClientIp, sha256Short } from '../card/card-origin.ts';
import { persistCurrentLoginCard } from '../card/persist.ts';
import { accountFromAnswer } from '../server/account.ts';
import { closeSeasonOrder, openSeasonOrder } from '../server/season-order.ts';
import { dispatchCharactersImported } from '../session/news.ts';
import { beginCardSession } from '../session/session.ts';
import {
  createAccount,
  createPointsCompetitionCardDownload,
  type IssuedCard,
  LOGIN_CARD_ISSUE_SOURCE_REGULAR,
} from './issue.ts';

/** Unsigned and without a group: its first reading asks for both. */
export async function issueRegularCard(): Promise<IssuedCard> {
  // Taken once, so that the id's seed, both servers and the file agree on the time and the
  // address.
  const origin = await noteOrigin();
  const name = CURRENT_POINTS_COMPETITION_NAME;
  // The random part keeps two cards apart that are ordered in the same millisecond from the same
  // address.
  const seed = await sha256Short(
    [name, 'public', origin.createdAt, origin.creationIp, Math.random()].join('|'),
  );
  return createPointsCompetitionCardDownload({
    ...origin,
    kind: 'regular',
    competitionId: CURRENT_POINTS_COMPETITION_ID,
    competitionName: name,
    pointsCardType: 'normal',
    cardId: `${seed}-normal-1`,
    requestId: makeRequestId(),
    serverBody: { publicIssue: 'regular-season' },
    filename: `${name}-积分赛登录卡.png`,
    face: await readCardFace(),
  });
}

/**
 * Unlike a regular card, this one belongs to a season order that is opened before the first
 * `await` and closed only after the file is saved. An error or a cancelled save on the way leaves
 * that order open.
 */
export async function issueSeasonCard(nickname: string, group: PointsGroup): Promise<IssuedCard> {
  // The new id is only an offer: whatever `openSeasonOrder` returns is sent to the server.
  const requestId = openSeasonOrder(makeRequestId(SEASON_2_COMPETITION_ID));
  const origin = await noteOrigin();
  // The address is left out of this seed but still travels with the order through `origin`.
  const seed = await sha256Short([SEASON_2_COMPETITION_ID, origin.createdAt, Math.random()].join('|'));
  const card = await createPointsCompetitionCardDownload({
    ...origin,
    kind: 'season',
    competitionId: SEASON_2_COMPETITION_ID,
    competitionName: SEASON_2_COMPETITION_NAME,
    pointsCardType: 'normal',
    cardId: `${seed}-normal-1`,
    requestId,
    nickname,
    group,
    serverBody: { issueChannel: 'season-public' },
    filename: `${SEASON_2_COMPETITION_NAME}比赛卡.png`,
    face: await readCardFace(),
  });
  // Saving is the condition here just as for the request key, which
  // `createPointsCompetitionCardDownload` does not drop for season cards.
  if (card.storage.ok) closeSeasonOrder(card.payload);
  return card;
}

/** It says what it is for: among a phone's photographs a black picture is soon deleted. */
async function readCardFace(): Promise<Uint8Array | undefined> {
  // A failed request rejects, but an error page arrives as an ordinary answer; the PNG check
  // catches that one. Either way the result is undefined and the card gets the blank picture.
  try {
    const answer = await fetch('./login-card.png');
    const face = new Uint8Array(await answer.arrayBuffer());
    assertWholePng(face);
    return face;
  } catch {
    return undefined; // a plain card logs in as well
  }
}

/**
 * The fields are optional because the caller may be any code on the page, yet `issueSource` is
 * needed in practice: without the regular value the order is refused before any request.
 */
interface PlainCardOrder {
  issueSource?: string;
  nickname?: string;
  imageFile?: Blob;
  initialCharacters?: readonly unknown[];
}

/** A card with an account and no place in the competition yet. It is loaded at once. */
export async function createLoginCard(order: PlainCardOrder = {}): Promise<LoginCardPayload> {
  const { issueSource, imageFile, initialCharacters: characters = [] } = order;
  if (issueSource !== LOGIN_CARD_ISSUE_SOURCE_REGULAR) throw new Error('普通登录卡只能从登录页签发。');
  // A name of nothing but spaces is trimmed to an empty one and replaced like a missing one.
  const nickname = order.nickname?.trim() || UNNAMED_OWNER;
  const face = imageFile ? new Uint8Array(await imageFile.arrayBuffer()) : createBlankPngBytes();
  // Checked before the account is requested, so a damaged picture fails without leaving an account
  // behind.
  assertWholePng(face);
  // The same values go to the server and into the payload, so the two agree on name, origin and
  // characters.
  const written = { ...(await noteOrigin()), nickname, characters };
  // No id is proposed here, unlike in `createPointsCompetitionCardDownload`; the one in the
  // server's credentials becomes the owner id.
  const serverAccount = accountFromAnswer(await createAccount({ issueSource, ...written }));
  if (!serverAccount) throw new Error('登录卡服务器没有返回完整凭据。');

  const ownerId = serverAccount.cardId;
  const payload = sanitizeLoginCardPayload({ ...written, ownerId, serverAccount }, Date.now());
  // The session gets the bare picture, with no payload embedded here. It has to begin before the
  // news and the saving, which both concern the current card.
  beginCardSession(payload, face);
  dispatchCharactersImported();
  const downloadFilename = formatLoginCardDownloadFilename(nickname);
  // Awaited, so the caller gets the payload after the saving has ended. If that fails the promise
  // rejects, although the card is already loaded.
  await persistCurrentLoginCard({ download: true, downloadFilename, message: false });
  return payload;
}

/**
 * The time is read before the address is looked up, so a slow lookup does not shift it.
 */
export const noteOrigin = async () => ({
  createdAt: isoTime(Date.now()),
  creationIp: await detectClientIp(),
});

/**
 * Joins purpose, time and chance in base 36, with `slice(2, 10)` dropping the leading "0." and
 * keeping at most eight characters. Two ids made in the same millisecond differ by the random part
 * alone.
 */
export const makeRequestId = (purpose = 'competition-card-create'): string =>
  [purpose, Date.now().toString(36), Math.random().toString(36).slice(2, 10)].join('-');
