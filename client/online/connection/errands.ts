// The two things that the page does for its room without being asked: it polls, and after a reload it reconnects.
// Either may find the room gone and must then stop both, so they are stopped from here.
import { onlinePage } from '../page-port.ts';

/** Something that is done again and again. One of each kind runs at a time. */
class Errand {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private run = 0;
  isStopped = true;

  /** Ends what ran before. The answer says whether this run is still wanted. */
  begin(): () => boolean {
    this.stop();
    this.isStopped = false;
    const { run } = this;
    return () => run === this.run;
  }

  later(delayMs: number, step: () => Promise<void>): void {
    this.timer = setTimeout(step, delayMs);
  }

  stop(): void {
    clearTimeout(this.timer);
    this.run += 1;
    this.isStopped = true;
  }
}

export const polling = new Errand();
export const reconnecting = new Errand();

export function stopPolling(): void {
  polling.stop();
  onlinePage().forgetRenderKey();
}
