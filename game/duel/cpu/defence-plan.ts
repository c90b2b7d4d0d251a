// How the CPU answers in somebody else's court: by the cards that leave the lightest case against it.
import { sum } from '../../base/numbers.ts';
import { getCeCost } from '../hand/cards/offers.ts';
import { currentHandRules } from '../hand/state/rules.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { moveCase } from '../sub-phases/trial.ts';
import { getDuelTrialOwnerActionTemplates } from '../sub-phases/trial-moves.ts';
import { getVerdictPressure } from '../sub-phases/verdict.ts';
import type { DomainActionTemplate, TrialSubPhase } from '../types.ts';
import type { Sequence, Situation } from './situation.ts';

/** What brings nothing more is saved: of equal answers the shorter one holds. */
export function planDefence(trial: TrialSubPhase, now: Situation, playable: Sequence): Sequence {
  const { actor, battle } = now;
  const costs = new Map(playable.map((card) => [card, getCeCost(card.action, actor, battle)]));
  const canPay = (answer: Sequence) => sum(answer.map((card) => costs.get(card) ?? 0)) <= actor.ce;
  const charges = foreseeCharges(trial, now);
  let best = { answer: [] as Sequence, weight: weighAnswer([], charges, trial, now) };
  let answers: Sequence[] = [[]];
  for (let length = 1; length <= currentHandRules().maxSelections; length += 1) {
    answers = answers
      .flatMap((answer) => playable.map((card) => (answer.includes(card) ? [] : [...answer, card])))
      .filter((answer) => answer.length > 0 && canPay(answer));
    for (const answer of answers) {
      const weight = weighAnswer(answer, charges, trial, now);
      if (weight < best.weight) best = { answer, weight };
    }
  }
  return best.answer;
}

/** The heaviest that the judge can say in a turn. Once he may ask for it, his last word is the verdict. */
function foreseeCharges(trial: TrialSubPhase, { battle }: Situation): DomainActionTemplate[] {
  const court = battle.domainProfileStates[trial.owner]?.profile;
  const evidenceOf = ({ effects }: DomainActionTemplate) => effects?.evidencePressureDelta ?? 0;
  const words = currentHandRules().maxSelections - (trial.verdictReady ? 1 : 0);
  return [...(court ? getDuelTrialOwnerActionTemplates(court, trial) : [])]
    .sort((one, other) => evidenceOf(other) - evidenceOf(one))
    .slice(0, words);
}

/**
 * The case as the turn would leave it. Who speaks first is not known yet, so both orders count; but behind a verdict no
 * answer is heard, and where one may fall, only the answer that comes first is worth anything.
 */
function weighAnswer(
  answer: Sequence,
  charges: readonly DomainActionTemplate[],
  trial: TrialSubPhase,
  { actor, battle }: Situation,
): number {
  const judge = getDuelResourcePair(battle, trial.owner);
  const hear = (...turn: ('answer' | 'charges')[]): number => {
    const heard = { ...trial };
    for (const part of turn)
      if (part === 'answer') for (const { action } of answer) moveCase(heard, action, actor);
      else for (const charge of charges) moveCase(heard, charge, judge);
    return getVerdictPressure(heard);
  };
  const spokenFirst = hear('answer', 'charges');
  return trial.verdictReady ? spokenFirst : spokenFirst + hear('charges', 'answer');
}
