// What the families' patches do to their copy of a card, beside scaling its numbers.

import { roundStored } from '../../base/numbers.ts';
import {
  type EffectNumberKey,
  getRuntimeActionNumber,
  setRuntimeActionEffectNumber,
} from '../actions/numbers.ts';
import { copyCard } from '../card-record.ts';
import type { DuelEffects, DuelStatusEffect, HeldCard } from '../types.ts';

/** A copy that may be written to, its `effects` included. Ask about its words on the card that it was made from. */
export type PatchedCard = HeldCard & { effects: DuelEffects };

export function copyForPatch(action: HeldCard): PatchedCard {
  return copyCard(action, { effects: { ...action.effects } });
}

export function addToNumber(card: PatchedCard, key: EffectNumberKey, amount: number): void {
  setRuntimeActionEffectNumber(card, key, getRuntimeActionNumber(card, key) + amount);
}

export function addHitRate(card: PatchedCard, amount: number): void {
  card.hitRateModifier = roundStored((card.hitRateModifier ?? 0) + amount, 4);
}

/** It lands with the blow, so neither after a miss nor on a unit. */
export function addOpponentStatus(card: PatchedCard, status: Readonly<DuelStatusEffect>): void {
  card.effects.opponentStatuses = [...(card.effects.opponentStatuses ?? []), { ...status }];
}

/** Tells the player why the card did less than it says. */
export function addRemark(card: PatchedCard, remark: string): void {
  card.effectSummary = `${card.effectSummary || card.description || ''}${remark}`;
}

/** A test of how a card is called: of those of its texts that a rule names. */
export function isNamed(words: RegExp, ...names: (string | undefined)[]): boolean {
  return words.test(names.join(' '));
}
