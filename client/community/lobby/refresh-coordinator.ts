// Refreshes come in bursts. One runs at a time, and all that are asked for meanwhile become one more.

export function createRefreshCoordinator(run: () => Promise<unknown>): { request(): Promise<void> } {
  let loop: Promise<void> | undefined;
  let isPending = false;

  async function runWhilePending(): Promise<void> {
    try {
      while (isPending) {
        isPending = false;
        await start();
      }
    } finally {
      loop = undefined;
    }
  }

  // Even a run that throws at once must fail only after `loop` has been set.
  const start = async (): Promise<unknown> => run();

  return {
    request() {
      isPending = true;
      loop ??= runWhilePending();
      return loop;
    },
  };
}
