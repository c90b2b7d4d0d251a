// Whether a card may follow the cards that are planned before it, and what it then costs.
import type { PricedVerdict } from '../hand/cards/candidate.ts';
import { getAvailability } from '../hand/cards/offers.ts';
import { isBlackHole } from '../techniques/star-rage.ts';
import type { JudgedCard, Sequence, Situation } from './situation.ts';

/** A refusal that another card in the same turn would lift. */
const WANTS_COMPANY = /需要.*一起|another card|requires another/i;

export type Gate = (card: JudgedCard) => PricedVerdict;

export function isDuelCpuSequenceCompatible(card: JudgedCard, before: Sequence): boolean {
  if (before.length === 0) return !card.action.projectionSorcery?.requiresAnotherCard;
  if (standsAlone(card) || before.some(standsAlone)) return false;
  return !before.some(
    (earlier) =>
      (card.isSelfBind && earlier.isProjectionAttack) || (card.isProjectionAttack && earlier.isSelfBind),
  );
}

/**
 * The gate judges some cards by the side's picks. While `ask` runs, the sequence stands in for them; afterwards the
 * real ones are back, whatever happened.
 */
export function askGateBehind<Answer>(
  before: Sequence,
  { actor, opponent, battle }: Situation,
  ask: (gate: Gate) => Answer,
): Answer {
  const picks = battle.selectedHandActions[actor.side];
  battle.selectedHandActions[actor.side] = before.map(({ pick }) => pick);
  try {
    return ask(({ action }) => getAvailability(action, actor, opponent, battle));
  } finally {
    battle.selectedHandActions[actor.side] = picks;
  }
}

/** The cards that the actor can pay for and may play, if need be behind another. */
export function getDuelCpuPlayableCandidates(situation: Situation): JudgedCard[] {
  return askGateBehind([], situation, (gate) =>
    situation.cards.filter((card) => {
      const { available, reason, costCe } = gate(card);
      return (available || WANTS_COMPANY.test(reason)) && costCe <= situation.actor.ce;
    }),
  );
}

function standsAlone({ isExclusive, action }: JudgedCard): boolean {
  return isExclusive || isBlackHole(action);
}
