// Two devices have edited one character. Neither edit is dropped before the player has seen that there are two.
import { recordOf } from '../../../game/base/json.ts';
import {
  commitLoginCardCharacterLocally,
  normalizeCharacterEntry,
} from '../../../game/login-card/characters.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { isFromHere, noteAnswer, replaceVersion } from '../../../game/login-card/versions.ts';
import { ask } from '../../page/question.ts';
import type { ServerFailure } from '../server/transport.ts';

/**
 * "own": the entry now stands on the other version and can be sent again. "other": that version has taken its place
 * on the card. Null: both stay where they are.
 */
export async function settleConflict(
  own: LoginCardCharacterEntry,
  payload: LoginCardPayload,
  { data }: ServerFailure,
): Promise<'own' | 'other' | null> {
  const other = normalizeCharacterEntry(recordOf(data).currentCharacter, 0, Date.now());
  if (!other) return null;
  const isOwn = isFromHere(payload, other);
  const answer = isOwn ? 'own' : await askWhichStays(own, other);
  if (isOwn || answer === 'other') noteAnswer(payload, other);
  if (answer === 'own') replaceVersion(own, other);
  if (answer === 'other') commitLoginCardCharacterLocally(payload, other);
  return answer;
}

const askWhichStays = (own: LoginCardCharacterEntry, other: LoginCardCharacterEntry) =>
  ask({
    title: `「${own.displayName}」有两份`,
    text: `另一台设备${describeMoment(other.updatedAt)}也改过这个角色${
      other.displayName === own.displayName ? '' : `，现在叫「${other.displayName}」`
    }。两份只能留一份，留下的会写入登录卡和服务器。`,
    answers: { other: '改用那一份', own: '保留我刚改的' },
  });

function describeMoment(moment: string): string {
  const date = new Date(moment);
  if (Number.isNaN(date.getTime())) return '';
  return ` ${date.toLocaleString('zh-CN', { month: 'long', day: 'numeric', hour: '2-digit', minute: '2-digit' })} `;
}
