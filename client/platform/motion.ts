// Waiting, for a player who may have asked that nothing moves.

export const prefersReducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

export function wait(milliseconds: number): Promise<void> {
  if (prefersReducedMotion()) return Promise.resolve();
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

export const nextAnimationFrame = (): Promise<number> => new Promise(requestAnimationFrame);
