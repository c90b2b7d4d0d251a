// Waiting, for a player who may have asked that nothing moves.
import { pause } from './pause.ts';

export const prefersReducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

export function wait(milliseconds: number): Promise<void> {
  return prefersReducedMotion() ? Promise.resolve() : pause(milliseconds);
}

export const nextAnimationFrame = (): Promise<number> => new Promise(requestAnimationFrame);
