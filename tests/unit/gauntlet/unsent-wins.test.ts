// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { findUnsentWin, keepWin } from '../../../client/gauntlet/leaderboard/unsent-wins.ts';
import { beginCardSession, beginGuestSession } from '../../../client/login-card/session/session.ts';
import { sanitizeLoginCardPayload } from '../../../game/login-card/payload.ts';

const WIN = {
  battleId: 'b1',
  nickname: '阿霜',
  ownerId: 'own',
  message: '',
  totalCombatPower: 1,
  totalDamageTaken: 2,
  totalRounds: 3,
  deaths: 0,
  damageShares: [],
};

/**
 * The owner id is 'own' on every call, so the account passed in is the one thing that differs
 * between the sessions below.
 */
const open = (serverAccount?: object) =>
  beginCardSession(sanitizeLoginCardPayload({ ownerId: 'own', serverAccount }, 0), null);

test("a win waits for its player's card, and no file that only knows the card's id finds it", () => {
  open({ cardId: 'own', accessToken: 'secret' });
  keepWin(WIN);
  expect(findUnsentWin()).toEqual(WIN);
  // The first account names the right card with another token, the second is a different card, and
  // the third is no account at all. None may reveal the win.
  for (const forged of [
    { cardId: 'own', accessToken: 'guessed' },
    { cardId: 'stranger', accessToken: 'his own' },
    undefined,
  ]) {
    open(forged);
    expect(findUnsentWin()).toBeUndefined();
  }
  // A guest session has no card, so the win stays hidden here too.
  beginGuestSession();
  expect(findUnsentWin()).toBeUndefined();
});
