// What a card spends beside its price: a constitution's gift and the stocks of the techniques.
import { pickFields } from '../../base/json.ts';
import { roundStored } from '../../base/numbers.ts';
import { mergeDuelMechanicEffects } from '../actions/mechanics.ts';
import { copyCard } from '../card-record.ts';
import { invalidateDuelActionChoices } from '../choices.ts';
import { applySpecialAction } from '../constitutions/cards.ts';
import { patchForSettlement } from '../gates/patch-chain.ts';
import { file, type PaidPlay } from '../play.ts';
import { deriveDuelResourcesFromProfile } from '../resources/derivation.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { announceTechnique, settlePaymentByTechniques, spendTechniqueStocks } from '../techniques/orders.ts';
import type { ActualCosts, DuelActionResult, DuelResource } from '../types.ts';
import { appendDuelActionLog } from './action-log.ts';
import { reckonNumbers, weakenCopy } from './payment.ts';
import { listMechanics, measureChanges, NO_CHANGE } from './report.ts';

export function spend(play: PaidPlay): undefined {
  const { action, actor, battle } = play;
  const gift = applySpecialAction(action, actor, battle);
  file(play, 'specialConstitution', gift);
  if (gift?.recalculateResource) {
    widenCePool(actor, gift.cursedEnergyRankDelta ?? 0);
    invalidateDuelActionChoices(battle);
  }
  Object.assign(play.records, spendTechniqueStocks(action, actor, battle));
}

/** A card may only announce its blow, and end here. */
export function announce(play: PaidPlay): DuelActionResult | undefined {
  const announcement = announceTechnique(play);
  if (!announcement) return undefined;
  const { action, actor, opponent, battle, costCe, hpCost } = play;
  const result: DuelActionResult = {
    costCe,
    hpCost,
    ...NO_CHANGE,
    ...pickFields(measureChanges(play), ['actorCe', 'actorHp', 'actorStability', 'actorDomainLoad']),
    directDamage: 0,
    mechanicsApplied: listMechanics(play),
    ...announcement.result,
  };
  appendDuelActionLog(action, actor, opponent, result, battle);
  recordDuelResourceChange(battle, announcement.news);
  return result;
}

/** Some cards strike with what was really paid for them, or turn it into something else. */
export function settlePayment(play: PaidPlay): undefined {
  settlePaymentByTechniques(play, (paid) => refit(play, paid));
}

function refit(play: PaidPlay, paid: ActualCosts): void {
  const { action, card, actor, opponent, battle } = play;
  play.action = copyCard(
    patchForSettlement(card, actor, opponent, battle, paid),
    // A written summon was folded into the card after the first patch.
    pickFields(action, ['summonSpec', 'unitStats']),
  );
  play.effects = weakenCopy(mergeDuelMechanicEffects(play.action.effects, play.mechanics), play.action);
  Object.assign(play, reckonNumbers(play));
}

/**
 * The pool grows by what the granted ranks are worth, and is filled by as much. It is not derived anew, since a
 * battle may have given the fighter a pool of another size.
 */
function widenCePool(actor: DuelResource, grantedRanks: number): void {
  const { side, characterCardProfile: profile } = actor;
  const derived = deriveDuelResourcesFromProfile(profile, null, side);
  const cursedEnergyScore = Math.max(0, profile.raw.cursedEnergyScore - grantedRanks);
  const without =
    grantedRanks > 0
      ? deriveDuelResourcesFromProfile({ ...profile, raw: { ...profile.raw, cursedEnergyScore } }, null, side)
      : actor;
  const growth = Math.max(0, derived.maxCe - without.maxCe);
  actor.maxCe = roundStored(actor.maxCe + growth, 1);
  actor.ce = roundStored(Math.min(actor.maxCe, actor.ce + growth), 1);
  actor.ceRegen = derived.ceRegen || actor.ceRegen;
  actor.regenRatio = derived.regenRatio || actor.regenRatio;
  actor.domain.threshold = derived.domain.threshold;
}
