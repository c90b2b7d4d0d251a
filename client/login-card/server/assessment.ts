// Before ranked play the server judges the chosen character.
import { copyJson, isRecord, type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { findCharacterEntry, normalizeCharacterEntry } from '../../../game/login-card/characters.ts';
import { firstText, trimmedText } from '../../../game/login-card/fields.ts';
import type { LoginCardCharacterEntry } from '../../../game/login-card/types.ts';
import { saveQuietly } from '../session/save.ts';
import { isLoaded, loadedCard } from '../session/session.ts';
import { requestPointsCompetitionServer } from './competition-requests.ts';
import { enqueueLoginCardServerSync, exchange } from './sync.ts';
import { failure, type ServerFailure } from './transport.ts';

export interface Assessment {
  rankedAllowed: boolean;
  reason: string;
}

/**
 * A failure carries `assessment` once a verdict has been read, so the caller can show it; failures
 * before that point come without one.
 */
export type RankedAssessment =
  | {
      ok: true;
      assessment: Assessment;
      character: LoginCardCharacterEntry | null;
      sourceType: 'official' | 'login-card';
      /** The server's card, as it came. */
      card: Readonly<JsonRecord>;
    }
  | (ServerFailure & { assessment?: Assessment });

/**
 * The requests build on each other: the card is pushed, the character is judged at the revision
 * which that left, and one that is not official is then sent to the points competition. The first
 * failed request ends the chain.
 */
export async function ensureRankedCharacterAssessment(chosenId?: string): Promise<RankedAssessment> {
  const payload = loadedCard();
  if (!payload) return failure('login-required', '请先使用登录卡登录。');
  const characterId = trimmedText(chosenId);
  if (!characterId) return failure('character-not-selected', '请先选择参赛角色。');
  const pushed = await enqueueLoginCardServerSync(payload);
  if (!pushed.ok) return pushed;
  // Read after the push, whose merged answer may have changed the revision; a value taken earlier
  // could be out of date.
  const expectedRevision = payload.serverAccount?.revision ?? 1;
  const answer = await exchange('assess', payload, { characterId, expectedRevision });
  if (!answer.ok) return answer;
  // The save names no card, so it is made only while this one is still loaded.
  if (isLoaded(payload)) await saveQuietly();

  const { data } = answer;
  // Looked up only now, because `exchange` merges the answer and replaces the `characters` array.
  const stored = findCharacterEntry(payload, characterId);
  const assessment = readAssessment(data.assessment ?? stored?.powerAssessment);
  // A missing verdict counts as a refusal: it gets the default message, and the failure then has
  // no `assessment`.
  if (!assessment?.rankedAllowed) {
    const message = assessment?.reason || '该角色未通过战力评估。';
    return { ...failure('ranked-power-rejected', message), ...(assessment && { assessment }) };
  }
  // A character that the card does not hold is built from the answer.
  const entry = stored ?? normalizeCharacterEntry(data.character, 0, Date.now());
  const sourceType = recordOf(data.character).sourceType === 'official' ? 'official' : 'login-card';
  if (sourceType !== 'official') {
    const points = await requestPointsCompetitionServer('upsertCharacter', { entry }, payload);
    if (!points.ok) {
      const message = points.message || '战力评估已完成，但积分权威服务未能保存评估快照，请稍后重试。';
      return { ...failure('ranked-assessment-points-sync-failed', message), assessment };
    }
  }
  return { ok: true, assessment, character: copyJson(entry), sourceType, card: recordOf(data.card) };
}

/**
 * Only a literal `true` allows ranked play: a sent `1` or `"true"` becomes false, and a value that
 * is no record gives no verdict.
 */
function readAssessment(sent: unknown): Assessment | undefined {
  if (!isRecord(sent)) return undefined;
  return { rankedAllowed: sent.rankedAllowed === true, reason: firstText(sent.reason) };
}
