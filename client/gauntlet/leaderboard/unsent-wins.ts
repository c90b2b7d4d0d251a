// Wins that the board has not confirmed. A battle is gone with its page, so each waits here for its player's card.
import { list, number, record, type Shape, text, truth } from '../../../game/base/shape.ts';
import type {
  KarveltLeaderboardSubmission,
  KarveltSubmittedShare,
} from '../../../game/gauntlet/submission.ts';
import { placeOfCard } from '../../login-card/session/card-place.ts';
import { loadedCard } from '../../login-card/session/session.ts';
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

/** `card` is the place of one with a token. */
interface KeptWin {
  run: WonRun;
  card: string;
}

const isKeptWin: Shape<KeptWin> = record<KeptWin>({ run: isWonRun, card: text });

const PREFIX = 'vesk-karvelt-unsent-win-v1:';
const keyOf = ({ battleId }: WonRun): string => PREFIX + battleId;

export function keepWin(run: WonRun): boolean {
  const card = loadedCard();
  const kept = card?.serverAccount ? ({ run, card: placeOfCard(card) } satisfies KeptWin) : run;
  return persistentStore.writeJson(keyOf(run), kept);
}

export const isKept = (run: WonRun): boolean => persistentStore.read(keyOf(run)) !== null;
export const forgetWin = (run: WonRun): void => persistentStore.remove(keyOf(run));

/** Of a guest, of a card that had no token yet, and in earlier builds of all, the owner's id alone is known. */
export function findUnsentWin(): WonRun | undefined {
  const card = loadedCard();
  const place = card && placeOfCard(card);
  const ownerId = card?.serverAccount?.cardId ?? card?.ownerId ?? '';
  for (const key of persistentStore.keys().filter((name) => name.startsWith(PREFIX))) {
    const kept = persistentStore.readJson(key);
    if (isKeptWin(kept) && kept.card === place) return kept.run;
    if (isWonRun(kept) && kept.ownerId === ownerId) return kept;
  }
  return undefined;
}

/** Settles once the card of this id is the loaded one. What a guest has won goes on with the card that he reads. */
export async function waitForCard(ownerId: string | undefined): Promise<void> {
  while (ownerId !== undefined && loadedCard()?.ownerId !== ownerId)
    await new Promise((resolve) =>
      document.addEventListener('vesk-login-card-changed', resolve, { once: true }),
    );
}
