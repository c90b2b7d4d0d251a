// What the network did not bring is asked for again: after growing pauses, and at once when the network is back or
// the player taps something.

/** The network's fault: the same request may succeed a moment later. */
export class LostOnTheWay extends Error {}

export interface Insistence {
  /** Attempts in all; without it there is no end. */
  tries?: number;
  /** Called before each pause. */
  onLoss?: () => void;
}

const FIRST_PAUSE_MS = 400;
const LONGEST_PAUSE_MS = 30_000;

export async function insist<Result>(
  load: () => Promise<Result>,
  { tries = Number.POSITIVE_INFINITY, onLoss }: Insistence = {},
): Promise<Result> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await load();
    } catch (error) {
      if (!(error instanceof LostOnTheWay) || attempt >= tries) throw error;
      onLoss?.();
      await nextChance(Math.min(FIRST_PAUSE_MS * 2 ** (attempt - 1), LONGEST_PAUSE_MS));
    }
  }
}

function nextChance(milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    const go = (): void => {
      clearTimeout(timer);
      for (const event of ['online', 'click']) window.removeEventListener(event, go);
      resolve();
    };
    const timer = setTimeout(go, milliseconds);
    for (const event of ['online', 'click']) window.addEventListener(event, go);
  });
}
