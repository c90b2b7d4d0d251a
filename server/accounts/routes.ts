// What a login card asks of its account. Every route but the first needs the card's token.
import { randomBytes } from 'node:crypto';
import { isRecord, type JsonRecord, recordOf } from '../../game/base/json.ts';
import { trimmedText } from '../../game/login-card/fields.ts';
import {
  LOGIN_CARD_SERVER_SCHEMA,
  normalizeVelinActivitySummary,
  raiseWinnings,
  UNNAMED_OWNER,
} from '../../game/login-card/payload.ts';
import { takeTurn } from '../capacity.ts';
import { type Answer, type Body, type Call, Refusal, type Route, refusalAnswer, textOf } from '../http.ts';
import type { Routes } from '../router.ts';
import { requireKnownCard } from './asking.ts';
import { assessCharacter, findOfficialName, OFFICIAL_ASSESSMENT, requireBearable } from './assessment.ts';
import {
  findCharacter,
  readCardBody,
  readCharacter,
  readFirstRoster,
  readSnapshotRoster,
  showCharacter,
  withCharacters,
} from './roster.ts';
import { findStanding, readNickname } from './standings.ts';
import {
  type Account,
  addLogin,
  countAccounts,
  countLogins,
  deletionsOf,
  digestOf,
  findAccount,
  isCardIdTaken,
  newCardId,
  saveAccount,
} from './store.ts';

/**
 * Checked only for a card that is new to the server: a repeated request of a known card is still
 * answered when the limit is reached.
 */
const MOST_ACCOUNTS = 100_000;
const LONGEST_CARD_ID = 140;
const SHORTEST_REQUEST_KEY = 22;

/**
 * The first two routes look after their own access: one has no account yet, the other has no body
 * to wait for. The rest get both from `forOwner`, so their handlers may take the account as proven
 * and current.
 */
export const accountRoutes: Routes = {
  '/api/login-cards/create': { POST: create },
  '/api/login-cards/:id': { GET: (call) => answer(requireKnownCard(call, call.params.id)) },
  '/api/login-cards/:id/sync': { POST: forOwner(takeSnapshot) },
  '/api/login-cards/:id/login': { POST: forOwner(countLogin) },
  '/api/login-cards/:id/characters/:characterId': { POST: forOwner(writeCharacter) },
  '/api/login-cards/:id/characters/:characterId/assess': { POST: forOwner(assess) },
};

/** A route for the card that the path names. */
export function forOwner(work: (account: Account, body: Body, call: Call) => Answer): Route {
  return async (call) => {
    // No large body is read for a stranger; and the account may have changed by the time it has arrived.
    const body = await readCardBody(call, requireKnownCard(call, call.params.id));
    // The wait stands before the second lookup on purpose. From that lookup on, `work` runs
    // without another await, so no other request can change the account between reading and saving
    // it; an account read before the wait could overwrite a newer one.
    await takeTurn(call.params.id);
    return work(requireKnownCard(call, call.params.id), body, call);
  };
}

/**
 * An old card, and one just issued for a competition, bring their id along. The token is told this once, and again
 * only to the page that asked for it: an answer may be lost.
 */
async function create(call: Call): Promise<Answer> {
  const body = await readCardBody(call);
  // An id of nothing but spaces counts as none and gets a new one.
  const cardId = (body.cardId ? textOf(body, 'cardId', LONGEST_CARD_ID).trim() : '') || newCardId();
  const cardSecret = makeCardSecret(cardId, trimmedText(body.requestKey));
  const known = findAccount(cardId);
  // Must come before the check for a taken id, which is also true of the card's own account. The
  // same key and id give the same secret again, so its digest matches and nothing is created
  // twice.
  if (known?.tokenHash === digestOf(cardSecret)) return answer(known, { cardSecret });
  if (isCardIdTaken(cardId))
    throw new Refusal(409, 'card-already-exists', '这张登录卡已建立服务器档案，请使用最近导出的登录卡。');
  if (countAccounts() >= MOST_ACCOUNTS) throw new Refusal(507, 'server-full', '服务器暂时无法签发新卡。');
  const createdAt = new Date().toISOString();
  // From the body's arrival to this save nothing is awaited, so two requests for one id cannot
  // both find it free. Only the digest is stored; the secret itself leaves with the answer.
  const account = saveAccount({
    cardId,
    tokenHash: digestOf(cardSecret),
    nickname: readNickname(body.nickname) || UNNAMED_OWNER,
    revision: 1,
    characters: readFirstRoster(call, cardId, body),
    deletions: { since: 1, characterIds: [] },
    activities: readActivities(body.activities),
    totalLogins: 0,
    createdAt,
    updatedAt: createdAt,
  });
  return answer(account, { cardSecret });
}

/** The key is the page's own secret, as good as a token. A short one would be no secret. */
function makeCardSecret(cardId: string, requestKey: string): string {
  // A random secret cannot be made again, so repeating such a request with the same card id ends
  // in the 409.
  if (requestKey.length < SHORTEST_REQUEST_KEY) return randomBytes(32).toString('base64url');
  // With the id mixed in, one key used for two cards gives two different secrets.
  return digestOf(`${requestKey} ${cardId}`);
}

function takeSnapshot(account: Account, body: Body, call: Call): Answer {
  const { cardId, revision } = account;
  // Pages that started from the same revision cannot overwrite each other: at revision 5 the first
  // to send 5 saves 6, and the second, still sending 5, is refused and told 6. A missing number or
  // the text "5" is refused too.
  if (body.expectedRevision !== revision)
    return conflict('revision-conflict', '登录卡已在别处更新，请重新同步。', {
      currentRevision: revision,
      card: { cardId, revision },
    });
  // An empty nickname keeps the old one. Characters absent from the new roster are noted as
  // deletions by `saveAccount`, which compares it with the roster before.
  return answer(
    saveAccount(account, {
      revision: revision + 1,
      nickname: readNickname(body.nickname) || account.nickname,
      characters: readSnapshotRoster(call, account, body),
      activities: readActivities(body.activities, account.activities),
    }),
  );
}

function countLogin(account: Account): Answer {
  // Counted before answering, so the card shows this login too. The count lives in a table of its
  // own: the account's revision stays, and a login never makes a snapshot stale.
  addLogin(account);
  return answer(account);
}

function writeCharacter(account: Account, body: Body, call: Call): Answer {
  const character = readCharacter(account, recordOf(body.entry).card);
  if (character.characterId !== call.params.characterId)
    throw new Refusal(400, 'invalid-character', '角色快照格式无效。');
  // Compared by reference below, so a repeat is recognised only if `readCharacter` hands back the
  // kept object itself. It has to be settled before the stale check, because a repeat still names
  // the revision from before its first arrival.
  const kept = findCharacter(account, character.characterId);
  // Sent again after a lost answer, the same character is no conflict.
  if (kept === character) return answer(account);
  // The revision must match; the hash is compared only when one is sent. With revision 3 kept, a
  // request naming 3 and no hash passes, one naming 2 does not. For a character not yet kept the
  // result is ignored.
  const isStale =
    body.expectedCharacterRevision !== kept?.characterRevision ||
    (Boolean(body.expectedSnapshotHash) && body.expectedSnapshotHash !== kept?.snapshotHash);
  if (kept && isStale)
    return conflict('character-revision-conflict', '这个角色已在别处修改，本地修改尚未写入服务器。', {
      currentCharacter: showCharacter(kept),
    });
  const characters = withCharacters(call, account, [character]);
  // The card's revision rises as well, so a snapshot based on the roster before this change meets
  // a conflict instead of undoing it.
  return answer(saveAccount(account, { revision: account.revision + 1, characters }));
}

function assess(account: Account, _body: Body, call: Call): Answer {
  const { characterId } = call.params;
  // Official characters need no entry in the roster; their verdict is fixed and nothing is saved.
  const displayName = findOfficialName(characterId);
  if (displayName) {
    const character = { characterId, displayName, sourceType: 'official' };
    return answer(account, { assessment: OFFICIAL_ASSESSMENT, character });
  }
  const kept = findCharacter(account, characterId);
  if (!kept) throw new Refusal(404, 'character-not-found', '登录卡里没有这个角色。');
  requireBearable(kept.card);
  const assessment = assessCharacter(kept.card);
  // A copy with the new verdict, so the kept entry is not altered in place. The revision stays,
  // since the page has changed nothing and its next snapshot should still fit.
  const characters = withCharacters(call, account, [{ ...kept, powerAssessment: assessment }]);
  return answer(saveAccount(account, { characters }), { assessment });
}

/** Another device of the same card may have won more than the one that asks. */
function readActivities(sent: unknown, known: JsonRecord = {}): JsonRecord {
  const { velin } = recordOf(sent);
  // Without a usable summary the known activities stay whole; a new card starts with none.
  if (!isRecord(velin)) return known;
  const told = normalizeVelinActivitySummary(velin);
  return { velin: raiseWinnings(told, normalizeVelinActivitySummary(known.velin)) };
}

function answer(account: Account, more: JsonRecord = {}): Answer {
  const { cardId, nickname, revision, activities, createdAt, updatedAt } = account;
  // A card outside the competition has no standing: its zone label is then empty and `ranked`
  // undefined.
  const standing = findStanding(cardId);
  const card = {
    schema: LOGIN_CARD_SERVER_SCHEMA,
    cardId,
    ownerId: cardId,
    revision,
    createdAt,
    updatedAt,
    profile: { nickname, zoneLabel: standing?.group ?? '' },
    characters: account.characters.map(showCharacter),
    deletions: deletionsOf(account),
    activities,
    access: { totalLogins: countLogins(account) },
    ranked: standing && {
      points: standing.score,
      battleCount: standing.battleCount,
      winCount: standing.winCount,
      lossCount: standing.lossCount,
    },
  };
  // Extras stand beside the card, not in it. They are spread last, so one named `ok` or `card`
  // would replace the original.
  return { turnOf: cardId, body: { ok: true, card, ...more } };
}

/**
 * Returned rather than thrown, because the page needs the current state beside the reason to
 * resolve the conflict.
 */
function conflict(reason: string, message: string, current: JsonRecord): Answer {
  const refused = refusalAnswer(new Refusal(409, reason, message));
  return { ...refused, body: { ...recordOf(refused.body), ...current } };
}
