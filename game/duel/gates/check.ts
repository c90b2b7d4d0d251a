// The form of the gate's tables.
import type { DuelBattle, DuelResource, HeldCard, Verdict } from '../types.ts';

/** One card, fitted to its holder, at one moment. */
export interface Request {
  action: HeldCard;
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
}

/** Answers the sentence that refuses the card, or nothing. */
export type Check<Asked = Request> = (request: Asked) => string | undefined;

export function refuse<Asked = Request>(reason: string, when: (request: Asked) => unknown): Check<Asked> {
  return (request) => (when(request) ? reason : undefined);
}

/** Passes on what another gate says. */
export function ask(gate: (request: Request) => Verdict): Check {
  return (request) => {
    const { available, reason } = gate(request);
    return available ? undefined : reason;
  };
}

export function findRefusal<Asked>(checks: readonly Check<Asked>[], request: Asked): string | undefined {
  for (const check of checks) {
    const reason = check(request);
    if (reason !== undefined) return reason;
  }
  return undefined;
}
