// The clock of a battle: `round` counts the rounds played, and the turn is the one that is being played.
import { toNumber } from '../base/numbers.ts';

export function turnOf(battle: { readonly round?: unknown } | null | undefined): number {
  return toNumber(battle?.round) + 1;
}
