// What the tab remembers of the draw that a season card's life costs. The life ends with the page. After a reload the
// player is told that its draw is spent; one whose answer was lost, so that nothing was drawn for it, is asked for again.
import { list, record, text, truth } from '../../../game/base/shape.ts';
import { persistentStore, sessionStore } from '../../platform/storage.ts';
import { loginCard } from '../port.ts';

const isNote = record<{ drawId: string; isPaid: boolean }>({ drawId: text, isPaid: truth });

const keyOfCard = (): string => {
  const info = loginCard().getCompetitionInfo?.();
  return `vesk-season-draw-v1:${info?.cardType === 'pointsCompetition' ? info.cardId : ''}`;
};

function readNote() {
  const note = sessionStore.readJson(keyOfCard());
  return isNote(note) ? note : null;
}

export function noteDraw(drawId: string, isPaid: boolean): void {
  sessionStore.writeJson(keyOfCard(), { drawId, isPaid });
}

/** The id that was sent for a life of which nothing has been drawn. */
export function readUnansweredDraw(): string | undefined {
  const note = readNote();
  return note?.isPaid === false ? note.drawId : undefined;
}

const CLAIMED_KEY = 'vesk-season-draws-claimed-v1';
const CLAIMS_KEPT = 100;
const isClaimed = list(text);

/** False when another life has the draw: a copied tab has copied the note too. */
export function claimDraw(drawId: string): boolean {
  const stored = persistentStore.readJson(CLAIMED_KEY);
  const claimed = isClaimed(stored) ? stored : [];
  if (claimed.includes(drawId)) return false;
  persistentStore.writeJson(CLAIMED_KEY, [...claimed, drawId].slice(-CLAIMS_KEPT));
  return true;
}

/** This life does not have the draw: the server has refused it, or another life has it. */
export function forgetDraw(): void {
  sessionStore.remove(keyOfCard());
}

/** The life has ended. Whether it had been paid for. */
export function forgetPaidDraw(): boolean {
  const wasPaid = readNote()?.isPaid === true;
  if (wasPaid) forgetDraw();
  return wasPaid;
}
