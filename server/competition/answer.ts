// A card's standing as its own page is told it.
import type { JsonRecord } from '../../game/base/json.ts';
import {
  POINTS_COMPETITION_CARD_TYPE,
  POINTS_COMPETITION_MAX_DRAWS,
} from '../../game/login-card/points-terms.ts';
import { publicIdOf } from '../../game/online/points/board.ts';
import { showCharacter } from '../accounts/roster.ts';
import type { Standing } from '../accounts/standings.ts';
import { deletionsOf, findAccount } from '../accounts/store.ts';
import type { Answer } from '../http.ts';

/** Name and characters are the account's. A card that is just being issued has none yet. */
export function answerWithCard(standing: Standing, more: JsonRecord = {}): Answer {
  const { drawIds, installation: _installation, requestId: _requestId, ...shown } = standing;
  const account = findAccount(standing.cardId);
  const characters = account?.characters.map(showCharacter) ?? [];
  const serverSyncedAt = new Date().toISOString();
  const card = {
    ...shown,
    // With any other word here the page would read a legacy card.
    cardType: POINTS_COMPETITION_CARD_TYPE,
    publicId: publicIdOf(standing.cardId),
    ownerId: standing.cardId,
    seasonId: standing.competitionId,
    nickname: account?.nickname ?? '',
    points: standing.score,
    drawCount: drawIds.length,
    drawLimit: POINTS_COMPETITION_MAX_DRAWS,
    activeDrawId: drawIds.at(-1) ?? '',
    characters,
    characterCount: characters.length,
    rosterCount: characters.length,
    deletions: account && deletionsOf(account),
    serverSyncedAt,
  };
  return { turnOf: standing.cardId, body: { ok: true, card, serverSyncedAt, ...more } };
}
