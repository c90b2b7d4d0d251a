// Domains opened and their moves played, as a round does it, but without a pool and without paying.

import { resolveDuelDomainProfileActivations } from '../../../../game/duel/domain-opening/activation.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import {
  applyDuelDomainSpecificAction,
  buildDuelDomainSpecificActions,
} from '../../../../game/duel/sub-phases/domain-actions.ts';
import type { DuelAction, DuelBattle, DuelResource, DuelSide } from '../../../../game/duel/types.ts';
import { idsOf } from '../battle.ts';

export const JUDGE = 'bralvent_oskerrin_frostrend';
export const GAMBLER = 'dromvell_ystrane_jackpot';
export const HUMAN = 'fenstrow_caldrewe_velin';

export const PROSECUTION = [
  'present_evidence',
  'press_charge',
  'advance_trial',
  'rule_pressure',
  'request_verdict',
];
export const DEFENCE = ['defend', 'remain_silent', 'deny_charge', 'challenge_evidence', 'delay_trial'];

/**
 * Changes the battle in place and returns the one result, or undefined when this side has already
 * opened the same domain this round. The answer belongs to the opponent of `side`.
 */
export function openDomain(battle: DuelBattle, responseAction?: DuelAction, side: DuelSide = 'left') {
  const { actor, opponent } = getDuelSideResources(battle, side);
  // Set by hand, because activation expects a domain that already stands; this takes the place of
  // playing and paying for the move.
  actor.domain.active = true;
  const pair = { action: { id: 'domain_expand' }, actor, opponent, responseAction };
  return resolveDuelDomainProfileActivations(battle, [pair])[0];
}

/**
 * Built anew from the battle on each call, so a list fetched earlier does not follow later
 * changes.
 */
export function movesOf(battle: DuelBattle, side: DuelSide): DuelAction[] {
  return buildDuelDomainSpecificActions(getDuelSideResources(battle, side).actor, battle);
}

/** From the hand where it lies there, else from the moves on offer. */
export function play(battle: DuelBattle, side: DuelSide, id: string) {
  // Cards come first, so where the hand and the offer share an id, the card is played.
  const card = [...battle.handState[side].cards, ...movesOf(battle, side)].find((move) => move.id === id);
  // Throws so that a move which is not on offer cannot be mistaken for one that was played without
  // result.
  if (!card) throw new Error(`${side} is not offered ${id}`);
  return applyDuelDomainSpecificAction(card, getDuelSideResources(battle, side).actor, battle);
}

export const handOf = (battle: DuelBattle, side: DuelSide): string[] => idsOf(battle.handState[side].cards);
export const marksOf = ({ statusEffects }: DuelResource): string[] => idsOf(statusEffects);
/**
 * Newest first, as the log keeps them: index 0 is the latest entry.
 */
export const titlesOf = ({ resourceLog }: DuelBattle): string[] => resourceLog.map(({ title }) => title);
