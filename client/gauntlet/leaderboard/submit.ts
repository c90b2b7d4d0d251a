// A finished gauntlet goes to the leaderboard: a win with the player's message, anything else in silence.
import { describeError } from '../../../game/base/errors.ts';
import { formatNumber } from '../../../game/base/format.ts';
import { recordOf } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import { NAMELESS_CARD } from '../../../game/gauntlet/board-entry.ts';
import { getKarveltLeaderboardSeasonLabel } from '../../../game/gauntlet/boards.ts';
import type { GauntletBattle } from '../../../game/gauntlet/challenge.ts';
import { LONGEST_NAME } from '../../../game/gauntlet/roster.ts';
import {
  buildKarveltLeaderboardPayload,
  type KarveltLeaderboardSubmission,
} from '../../../game/gauntlet/submission.ts';
import { loginCard } from '../../login-card/port.ts';
import {
  cardHeaders,
  ensureCurrentServerIdentity,
  ServerIdentityError,
} from '../../login-card/server/identity.ts';
import { hasLogin } from '../../login-card/session/session.ts';
import { jsonPost } from '../../platform/http.ts';
import { readReply, showBoard, showBoardStatus } from './board.ts';
import { getKarveltLeaderboardMessageValue, getKarveltLeaderboardUrl } from './panel.ts';
import { forgetWin, type WonRun } from './unsent-wins.ts';

export function buildSubmission(battle: GauntletBattle): KarveltLeaderboardSubmission {
  return buildKarveltLeaderboardPayload(battle, {
    ...getKarveltLoginIdentity(),
    message: getKarveltLeaderboardMessageValue(),
  });
}

/** What the battle remembers of its way to the board. */
export type BoardMarks = Pick<
  GauntletBattle['karveltGauntlet'],
  'leaderboardSubmitted' | 'leaderboardPromptOpen'
>;

/** Answers why the board has not taken it, and nothing when it has. */
export async function submitKarveltLeaderboardResult(run: WonRun, gauntlet: BoardMarks): Promise<string> {
  if (gauntlet.leaderboardSubmitted) return '';
  gauntlet.leaderboardSubmitted = true;
  showBoardStatus('卡维特通关成绩提交中。');
  try {
    const reply = await readReply(await send(run));
    forgetWin(run);
    showBoard(reply);
    showBoardStatus(
      `成绩已提交：${getKarveltLeaderboardSeasonLabel(reply.seasonId)}，结算分 ${formatNumber(recordOf(reply.entry).score)}，当前排名 #${toSafeText(reply.rank) || '-'}。`,
    );
    return '';
  } catch (error) {
    gauntlet.leaderboardSubmitted = false;
    showBoardStatus(`成绩提交失败：${describeError(error)}`);
    return error instanceof ServerIdentityError ? error.message : '排行榜暂时连不上。';
  }
}

/** Whatever the server answers, it has been told. */
export async function submitKarveltFailureResult(battle: GauntletBattle): Promise<void> {
  const gauntlet = battle.karveltGauntlet;
  if (gauntlet.failureSubmitted) return;
  gauntlet.failureSubmitted = true;
  try {
    await send(buildSubmission(battle));
  } catch {
    gauntlet.failureSubmitted = false;
  }
}

function getKarveltLoginIdentity() {
  const card = recordOf(loginCard().getPayload?.());
  const firstOf = (...fields: string[]): string =>
    toSafeText(fields.map((field) => card[field]).find(Boolean))
      .trim()
      .slice(0, LONGEST_NAME);
  return {
    nickname: firstOf('nickname', 'ownerNickname', 'displayName') || NAMELESS_CARD,
    ownerId: firstOf('ownerId', 'cardId', 'id', 'nickname', 'ownerNickname'),
  };
}

/**
 * The two names are only a claim; the card's id and token prove who sends. Without them the board enters him among the
 * guests, so a card that has no account yet gets one first.
 */
async function send(submission: WonRun): Promise<Response> {
  const { nickname, ownerId } = submission;
  const identity = hasLogin() ? await ensureCurrentServerIdentity() : null;
  return fetch(
    getKarveltLeaderboardUrl(),
    jsonPost(submission, {
      'X-VESK-Login-Card-Nickname': encodeURIComponent(nickname),
      'X-VESK-Login-Card-Owner': encodeURIComponent(ownerId || nickname),
      ...cardHeaders(identity),
    }),
  );
}
