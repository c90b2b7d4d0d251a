// What the tab remembers of the draw that a season card's life costs. The life ends with the page. After a reload the
// player is told that its draw is spent; one whose answer was lost, so that nothing was drawn for it, is asked for again.
import { record, text, truth } from '../../../game/base/shape.ts';
import { sessionStore } from '../../platform/storage.ts';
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

/** The server has answered that it takes no draw. */
export function forgetDraw(): void {
  sessionStore.remove(keyOfCard());
}

/** The life has ended. Whether it had been paid for. */
export function forgetPaidDraw(): boolean {
  const wasPaid = readNote()?.isPaid === true;
  if (wasPaid) forgetDraw();
  return wasPaid;
}
