// The lives that ended with very little strength. The server cannot check them; it keeps the latest of each card.
import { list, number, record, text } from '../../game/base/shape.ts';
import { trimmedText } from '../../game/login-card/fields.ts';
import { LOW_SCORE_BELOW } from '../../game/login-card/points-terms.ts';
import { requireCard } from '../accounts/asking.ts';
import { openTable } from '../disk.ts';
import { Refusal, type Route, textOf } from '../http.ts';

/**
 * Takes one posted score through the card check, the score bound and a lookup by record id, and
 * writes to the table only when that id is new. The table holds one list for each card id, newest
 * entry last.
 */
const KEPT_A_CARD = 100;

interface LowScore {
  recordId: string;
  characterName: string;
  visibleGrade: string;
  score: number;
  combatPower: number;
  createdAt: string;
}

const lowScores = openTable(
  'low-scores',
  list(
    record<LowScore>({
      recordId: text,
      characterName: text,
      visibleGrade: text,
      score: number,
      combatPower: number,
      createdAt: text,
    }),
  ),
);

export const submitLowScore: Route = async (call) => {
  const body = await call.readBody();
  const { cardId } = requireCard(call, textOf(body, 'cardId'));
  const { score, combatPower } = body;
  // The bound itself is refused too: only a number strictly below it passes.
  if (!number(score) || score >= LOW_SCORE_BELOW)
    throw new Refusal(422, 'score-not-low', `区区榜只收录低于 ${LOW_SCORE_BELOW} 分的记录。`);
  const recordId = textOf(body, 'recordId');
  const kept = lowScores.get(cardId) ?? [];
  // A record id that is still in the list gets its stored entry back and nothing is written, so a
  // repeated request neither adds a second entry nor alters the first.
  const known = kept.find((each) => each.recordId === recordId);
  if (known) return { body: { ok: true, record: known } };
  const entry: LowScore = {
    recordId,
    characterName: trimmedText(body.characterName).slice(0, 80),
    visibleGrade: trimmedText(body.visibleGrade).slice(0, 40),
    score,
    combatPower: number(combatPower) ? combatPower : 0,
    createdAt: new Date().toISOString(),
  };
  // A new array, since table records are not changed in place. The negative slice keeps the end:
  // with 100 entries kept, the 101st pushes out the oldest.
  lowScores.set(cardId, [...kept, entry].slice(-KEPT_A_CARD));
  return { body: { ok: true, record: entry } };
};
