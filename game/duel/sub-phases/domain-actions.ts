// The moves that exist only inside a domain: which of them a side is offered, and where a played one goes.
import { pickFields } from '../../base/json.ts';
import { getActionLabel } from '../actions/words.ts';
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import { clampDuelResource, getDuelResourcePair } from '../resources/resource.ts';
import { retellForViewer } from '../sides.ts';
import { getRunningJackpot, getRunningTrial } from '../sub-phase.ts';
import type {
  DomainActionResult,
  DomainActionTemplate,
  DomainProfileState,
  DuelAction,
  DuelBattle,
  DuelResource,
} from '../types.ts';
import { applyDuelJackpotAction } from './jackpot.ts';
import { syncDuelTrialSubPhaseLifecycle } from './lifecycle.ts';
import { applyDuelTrialAction } from './trial.ts';
import { markAsDomainMove } from './trial-cards.ts';
import { getDuelTrialDefenderActionTemplates, getDuelTrialOwnerActionTemplates } from './trial-moves.ts';

/** Those of a running sub-phase, then those of the side's own domain. The pool prices and gates them. */
export function buildDuelDomainSpecificActions(actor: DuelResource, battle: DuelBattle): DuelAction[] {
  // This comes first because it can change the battle: a sub-phase whose domain is down is ended
  // here, and `listSubPhaseActions` must see the result. It also returns a sub-phase that is over
  // but still standing, which the test on `domainId` below relies on.
  const subPhase = syncDuelTrialSubPhaseLifecycle(battle);
  const own = battle.domainProfileStates[actor.side];
  // A domain that has held a sub-phase has nothing more to offer when that is over.
  const hasOwnMoves = own && actor.domain.active && own.domainId !== subPhase?.domainId;
  // While a jackpot runs, its owner's domain moves come from the first list. The `domainId` test
  // keeps them out of the second, or each would be offered twice.
  return [
    ...listSubPhaseActions(actor, battle),
    ...(hasOwnMoves ? offer(own, own.profile.domainActions) : []),
  ];
}

export function normalizeDuelDomainSpecificAction(
  template: DomainActionTemplate,
  { profile, ownerSide }: Pick<DomainProfileState, 'profile' | 'ownerSide'>,
): DuelAction {
  const { id, label, description, risk = 'medium', notes = '' } = template;
  // Later spreads win, so a trial field set on the template holds over the same field of the
  // profile, and `domainOwnerSide` comes last so that nothing replaces it. Without a description
  // the card shows the domain's name, while the log line uses the label.
  return {
    id,
    label,
    description: description || profile.domainName,
    risk,
    notes,
    logTemplate: `${profile.domainName}：${description || label}`,
    ...markAsDomainMove(template, profile),
    ...pickFields(profile, TRIAL_FIELDS),
    ...pickFields(template, TRIAL_FIELDS),
    domainOwnerSide: ownerSide,
  };
}

/** The domain's part of a card whose price and usual effects are settled. Any other card gives nothing. */
export function applyDuelDomainSpecificAction(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): DomainActionResult | undefined {
  if (!action.domainSpecific) return undefined;
  // The default must be a string. With no trial running `trial?.domainId` is undefined, and an
  // undefined id here would equal it and send the card to a trial that does not exist.
  const { domainProfileId = '' } = action;
  const trial = getRunningTrial(battle);
  if (trial?.domainId === domainProfileId) return applyDuelTrialAction(action, actor, trial, battle);
  const jackpot = getRunningJackpot(battle);
  if (jackpot?.domainId === domainProfileId) return applyDuelJackpotAction(action, actor, jackpot, battle);

  // Reached when the card belongs to no running sub-phase. The side written on the card names the
  // domain; the actor's own side stands in if there is none.
  const opened = battle.domainProfileStates[action.domainOwnerSide ?? actor.side];
  if (opened && action.effects?.ownerDomainLoadDelta) {
    // The load goes to the owner of the domain, who need not be the one playing the card. It is
    // clamped at once, as the addition itself knows no limit.
    const owner = getDuelResourcePair(battle, opened.ownerSide);
    owner.domain.load += action.effects.ownerDomainLoadDelta;
    clampDuelResource(owner);
  }
  // The closing 。 is cut because the log line adds its own; otherwise the sentence would end in
  // two.
  const deed = action.description?.replace(/。$/, '') || '专属领域规则继续推进';
  appendDuelDomainProfileLog(battle, {
    side: actor.side,
    title: `${action.domainName || '领域'}手法`,
    type: action.domainClass === 'rule_trial' || action.domainRole ? 'subphase' : 'domain',
    detail: `${actor.name} 选择${getActionLabel(action)}，${retellForViewer(deed, actor.side, battle)}。`,
  });
  return { domainActionId: action.id, domainProfileId };
}

/**
 * Read from the profile and from the template alike. A field missing here is not carried over by
 * either of those two picks.
 */
const TRIAL_FIELDS = [
  'trialEligibility',
  'trialSubjectType',
  'hasLegalAgency',
  'hasSelfAwareness',
  'canDefend',
  'canRemainSilent',
  'verdictVocabulary',
] as const;

function listSubPhaseActions({ side }: DuelResource, battle: DuelBattle): DuelAction[] {
  const subPhase = getRunningTrial(battle) ?? getRunningJackpot(battle);
  // Moves are built from the profile of the sub-phase's owner. If there is no sub-phase, or that
  // profile state is gone, nothing is offered.
  const opened = subPhase && battle.domainProfileStates[subPhase.owner];
  if (!opened) return [];
  const isOwner = side === subPhase.owner;
  if (subPhase.type === 'jackpot') return isOwner ? offer(opened, opened.profile.domainActions) : [];
  // Any side that is not the owner is taken for the defender.
  const listMoves = isOwner ? getDuelTrialOwnerActionTemplates : getDuelTrialDefenderActionTemplates;
  return offer(opened, listMoves(opened.profile, subPhase));
}

/**
 * `opened` is the state of the domain's owner even for a defender's cards, so `domainOwnerSide` on
 * them names the owner and a load change finds its way there.
 */
function offer(opened: DomainProfileState, templates: readonly DomainActionTemplate[]): DuelAction[] {
  return templates.map((template) => normalizeDuelDomainSpecificAction(template, opened));
}
