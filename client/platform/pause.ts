// Waiting. What only waits for something to move uses `wait` of motion.ts instead.

export function pause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

/** Ends the browser's present task, so that a long work lets the page move and answer in between. */
export function breathe(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

/** Once the player sees what was drawn. A page that nobody looks at draws nothing, so there it is at once. */
export function onceShown(work: () => void): void {
  if (document.hidden) work();
  else requestAnimationFrame(() => setTimeout(work));
}

/** A phone may end a page that it has only put aside. */
export function beforePageGoes(work: () => void): void {
  document.addEventListener('visibilitychange', work);
  window.addEventListener('pagehide', work);
}
