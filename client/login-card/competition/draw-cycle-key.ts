// A points competition charges its draws by the cycle: one for each card and slot. The short form of the cycle's
// key goes into the id of every draw.
import { hashText } from '../../../game/base/random.ts';
import { toSafeText } from '../../../game/base/text.ts';

export function hashCompetitionDrawCycleKey(key: unknown): string {
  return hashText(toSafeText(key)).toString(36);
}
