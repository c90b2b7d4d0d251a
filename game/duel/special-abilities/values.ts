// How abilities name sides and values that are only known when they run.
import { isRecord } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { type DuelSide, otherSide } from '../types.ts';
import type { SpecialEntryContext } from './types.ts';

export function actingSide({ side, actor }: SpecialEntryContext): DuelSide {
  return side || actor?.side || 'left';
}

export function opposingSide(context: SpecialEntryContext): DuelSide {
  return context.opponent?.side || otherSide(actingSide(context));
}

/** Whom a condition or an operation means; whoever it leaves open is the acting side. */
export function sideOf(target: unknown, context: SpecialEntryContext): DuelSide {
  return target === 'opponent' ? opposingSide(context) : actingSide(context);
}

/** The current turn, the card in play, a place in the context, or the value as written. */
export function resolveRuntimeValue(reference: unknown, context: SpecialEntryContext): unknown {
  if (!isRecord(reference)) return reference;
  const { valueFrom } = reference;
  const turn = (): number => toNumber(context.turn || context.battle.round);
  if (valueFrom === 'turn') return turn();
  if (valueFrom === 'turnPlusOne') return turn() + 1;
  if (valueFrom === 'cardId') {
    const { card, action } = context;
    return toSafeText(card?.id || action?.id || action?.actionId || action?.cardId);
  }
  if (typeof valueFrom === 'string' && valueFrom.includes('.')) return readPath(context, valueFrom);
  return reference.value ?? null;
}

/** Undefined as soon as a step is missing. */
export function readPath(root: unknown, path: string): unknown {
  return stepsOf(path).reduce(
    (value: unknown, step) =>
      typeof value === 'object' && value !== null && Object.hasOwn(value, step)
        ? (value as Record<string, unknown>)[step]
        : undefined,
    root,
  );
}

export function stepsOf(path: string): string[] {
  return path.split('.').filter((step) => step !== '');
}
