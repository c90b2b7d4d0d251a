// The two answers of a rule that may refuse what the player wrote.
import type { Outcome } from './types.ts';

export function accept<Value>(value: Value): Outcome<Value> {
  return { ok: true, value };
}

export function refuse(path: string, code: string, message: string): Outcome<never> {
  return { ok: false, issue: { path, code, message } };
}
