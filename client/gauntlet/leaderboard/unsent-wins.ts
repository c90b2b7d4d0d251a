// Wins that the board has not confirmed. A battle is gone with its page, so each waits here for its player's card.
import { list, number, record, type Shape, text, truth } from '../../../game/base/shape.ts';
import type {
  KarveltLeaderboardSubmission,
  KarveltSubmittedShare,
} from '../../../game/gauntlet/submission.ts';
import { persistentStore } from '../../platform/storage.ts';

/** What the page itself reads of a submission; the rest is for the server. */
export type WonRun = Pick<
  KarveltLeaderboardSubmission,
  | 'battleId'
  | 'nickname'
  | 'ownerId'
  | 'message'
  | 'totalCombatPower'
  | 'totalDamageTaken'
  | 'totalRounds'
  | 'deaths'
  | 'damageShares'
>;

const isWonRun: Shape<WonRun> = record<WonRun>({
  battleId: text,
  nickname: text,
  ownerId: text,
  message: text,
  totalCombatPower: number,
  totalDamageTaken: number,
  totalRounds: number,
  deaths: number,
  damageShares: list(
    record<KarveltSubmittedShare>({
      index: number,
      name: text,
      totalRawDamage: number,
      percent: number,
      defeated: truth,
    }),
  ),
});

const PREFIX = 'vesk-karvelt-unsent-win-v1:';
const keyOf = ({ battleId }: WonRun): string => PREFIX + battleId;

export const keepWin = (run: WonRun): boolean => persistentStore.writeJson(keyOf(run), run);
export const isKept = (run: WonRun): boolean => persistentStore.read(keyOf(run)) !== null;
export const forgetWin = (run: WonRun): void => persistentStore.remove(keyOf(run));

export function findUnsentWin(ownerId: string): WonRun | undefined {
  const kept = persistentStore.keys().filter((key) => key.startsWith(PREFIX));
  return kept
    .map(persistentStore.readJson)
    .filter(isWonRun)
    .find((run) => run.ownerId === ownerId);
}
