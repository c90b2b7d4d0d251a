// The lobby's replies as the page uses them. A missing number counts as 0, a missing text as empty.
import { type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import type { OcMetrics, OcTargetType } from '../../../game/community/lobby.ts';
import { firstText, trimmedText } from '../../../game/login-card/fields.ts';

/**
 * Turns replies of unknown shape into records whose fields are all present, so that drawing code
 * need not test for missing ones. `readItem` serves the list, the ranking, publishing and the
 * story alike, and leaves the figures to `readMetrics`, which the reply to a like also uses by
 * itself. Flags count as set only when they are exactly `true`.
 */
export interface OcLobbyItem {
  ocId: string;
  characterName: string;
  gradeLabel: string;
  powerScore: number;
  designerNickname: string;
  challengeMessage: string;
  metrics: OcMetrics;
  /** From here on, only in the detail. */
  revision: number;
  story: string;
  canEdit: boolean;
  /**
   * `bindLike` changes this and `metrics` in place, so a view drawn later from the same object
   * starts from the current state.
   */
  liked: Record<OcTargetType, boolean>;
}

export interface OcComment {
  commentId: string;
  authorNickname: string;
  body: string;
  canDelete: boolean;
}

export interface OcChallengeRecord {
  challengeId: string;
  isSettled: boolean;
  attackerCardId: string;
  defenderOcId: string;
  attackerSnapshot: Readonly<JsonRecord>;
  defenderSnapshot: Readonly<JsonRecord>;
  /** From here on, only where the server has fought the duel itself. */
  winnerSide: string;
  attackerName: string;
  defenderName: string;
  endingRound: number;
  runnerVersion: string;
  defenseScoreAwarded: boolean;
}

/**
 * Grade, designer and challenge message get a placeholder here, which can no longer be told from a
 * sent text; `readPublicTexts` therefore reads the raw reply, or the placeholder would land in the
 * form. Name and story stay empty, and their users choose a substitute. A reply without `viewer`
 * gives no right to edit and no likes.
 */
export function readItem(sent: unknown): OcLobbyItem {
  const item = recordOf(sent);
  const viewer = recordOf(item.viewer);
  return {
    ocId: trimmedText(item.ocId),
    characterName: firstText(item.characterName),
    gradeLabel: firstText(item.gradeLabel, '未评级'),
    powerScore: toNumber(item.powerScore),
    designerNickname: firstText(item.designerNickname, '未命名设计者'),
    challengeMessage: firstText(item.challengeMessage, '未留下迎战留言。'),
    metrics: readMetrics(item.metrics),
    revision: toNumber(item.revision),
    story: firstText(item.story),
    canEdit: viewer.canEdit === true,
    liked: { character: viewer.characterLiked === true, story: viewer.storyLiked === true },
  };
}

export function readMetrics(sent: unknown): OcMetrics {
  const metrics = recordOf(sent);
  return {
    ocScore: toNumber(metrics.ocScore),
    defenseWins: toNumber(metrics.defenseWins),
    challenges: toNumber(metrics.challenges),
    characterLikes: toNumber(metrics.characterLikes),
    storyLikes: toNumber(metrics.storyLikes),
  };
}

/**
 * `commentId` goes into the row's data attribute, from which deleting takes it back.
 */
export const readComment = (comment: Readonly<JsonRecord>): OcComment => ({
  commentId: firstText(comment.commentId),
  authorNickname: firstText(comment.authorNickname, '未命名'),
  body: firstText(comment.body),
  canDelete: comment.canDelete === true,
});

/**
 * Any status but `settled` counts as open. `runnerVersion` gets its label even without a `result`,
 * so it does not show whether there is one.
 */
export function readChallenge(sent: unknown): OcChallengeRecord {
  const challenge = recordOf(sent);
  return {
    challengeId: firstText(challenge.challengeId),
    isSettled: challenge.status === 'settled',
    attackerCardId: firstText(challenge.attackerCardId),
    defenderOcId: firstText(challenge.defenderOcId),
    attackerSnapshot: recordOf(challenge.attackerSnapshot),
    defenderSnapshot: recordOf(challenge.defenderSnapshot),
    winnerSide: firstText(challenge.winnerSide),
    attackerName: firstText(challenge.attackerName),
    defenderName: firstText(challenge.defenderName),
    endingRound: toNumber(challenge.endingRound),
    runnerVersion: firstText(recordOf(challenge.result).runnerVersion, '服务器权威结算'),
    defenseScoreAwarded: challenge.defenseScoreAwarded === true,
  };
}

/**
 * One decimal is always shown: 80 becomes `80.0`, and 71.26 becomes `71.3`.
 */
export const describePower = ({ gradeLabel, powerScore }: OcLobbyItem): string =>
  `${gradeLabel} · 权威战力 ${powerScore.toFixed(1)}`;
