// Loads that happen once. A failed one is forgotten, so that the next call tries again.

export function once<Result>(load: () => Promise<Result>): () => Promise<Result> {
  let current: Promise<Result> | undefined;
  return () => {
    current ??= load().catch((error: unknown) => {
      current = undefined;
      throw error;
    });
    return current;
  };
}
