// The card's two queues. A save may wait for the server's queue; a task of the server's queue never waits for a
// save, so neither can wait for itself.

/** Saves never overlap, so the file always ends with the state of the last one. */
export const inSaveQueue = createQueue();

/** Snapshots and characters reach the server in the order in which they were sent off. */
export const inServerQueue = createQueue();

/** A task starts when the one before it has settled, well or badly. */
function createQueue(): <Result>(task: () => Promise<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    last = result.catch(() => undefined);
    return result;
  };
}
