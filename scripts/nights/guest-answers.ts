// The guests have no answers to pick, so their three ways are: all that the scene rewards, only what it needs, and
// no regard for it.
import { getActionId, getDuelActionEntry } from '../../game/duel/hand-card.ts';
import type { HandCard, SelectedHandEntry } from '../../game/duel/types.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import {
  classifyMorvaneBlimmerathPhenomenon,
  type Phenomenon,
} from '../../game/expedition/bosses/blimmerath/phenomena.ts';
import { readFire } from '../../game/expedition/bosses/burrask/cards.ts';
import type { FireUsed } from '../../game/expedition/bosses/burrask/mechanic.ts';
import type { Way } from './answers.ts';

/**
 * Turns a way of answering a scene into the ids of the cards to ask for, in order of preference.
 * Each function sorts the cards on offer by what they do to its scene, draws up the lists for all
 * three ways, and returns the one that `way` names. The planner's own choice, `planned`, counts
 * only for `none`.
 */
export function wishAsBurrask(battle: VelinBattle, way: Way, planned: SelectedHandEntry[]): string[] {
  const held = (use: keyof FireUsed) => battle.actionChoices.filter((card) => readFire([card])[use]);
  // A missing interaction counts as a meteor not yet released, so its cards lead the best list
  // until the flag is set.
  const isMeteorDue = !battle.activityContext.morvaneBurraskInteraction?.maximumMeteorReleased;
  const wishes = {
    best: [...(isMeteorDue ? held('usedMaximumMeteor') : []), ...held('usedHeatAction')],
    safe: held('usedHeatAction').slice(0, 1),
    none: planned.filter((card) => !readFire([card]).usedFlameAction),
  };
  return wishes[way].map(getActionId);
}

export function wishAsMorvane(battle: VelinBattle, way: Way, planned: SelectedHandEntry[]): string[] {
  const dealt = [...battle.domainHandCandidates, ...battle.actionChoices];
  // At most one card for each phenomenon, so once the domain stands the best way names four cards
  // at most.
  const held = (phenomenon: Phenomenon) =>
    dealt.filter((card) => classifyMorvaneBlimmerathPhenomenon(card) === phenomenon).slice(0, 1);
  const opens = (card: HandCard) => getDuelActionEntry(card).effects?.activateDomain;
  // Before the domain is deployed, each dealt card that can open one is needed; afterwards a
  // single fire card is.
  const needed = battle.activityContext.morvaneBlimmerathInteraction?.domainDeployed
    ? held('fire')
    : dealt.filter(opens);
  const wishes = {
    best: [...needed, ...held('physical'), ...held('slash'), ...held('other')],
    safe: needed,
    none: planned,
  };
  return wishes[way].map(getActionId);
}
