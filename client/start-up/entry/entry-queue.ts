// Requests to start the runtime run one at a time, and only a few may wait.

const ENTRY_QUEUE_MAX_PENDING = 4;

export type Enqueue = <Result>(operation: () => Promise<Result>) => Promise<Result>;

export function createEntryAdmissionQueue({
  concurrency = 1,
  maxPending = ENTRY_QUEUE_MAX_PENDING,
} = {}): Enqueue {
  const waiting: (() => Promise<void>)[] = [];
  let running = 0;

  function pump(): void {
    while (running < concurrency) {
      const next = waiting.shift();
      if (!next) return;
      running += 1;
      void next().finally(() => {
        running -= 1;
        pump();
      });
    }
  }

  return (operation) => {
    if (waiting.length >= maxPending) return Promise.reject(new Error('入口加载请求过多，请稍候重试。'));
    return new Promise((resolve, reject) => {
      // The operation starts in a later turn, never inside the call that queued it.
      waiting.push(() => Promise.resolve().then(operation).then(resolve, reject));
      pump();
    });
  };
}
