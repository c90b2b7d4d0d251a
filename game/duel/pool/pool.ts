// Every action that a fighter could hold now, each with its price and the gate's verdict. Hands are dealt from it.

import { getBaseActionTemplates } from '../actions/templates.ts';
import { withSameWords } from '../actions/words.ts';
import { makeCard } from '../card-record.ts';
import { getDuelActionAvailability } from '../gates/availability.ts';
import { showToHolder } from '../gates/patch-chain.ts';
import { buildDuelDomainSpecificActions } from '../sub-phases/domain-actions.ts';
import { isDuelActionAllowedByActorIdentity } from '../techniques/identity-filter.ts';
import { completePool, listTechniqueCards } from '../techniques/orders.ts';
import { buildReverseCursedTechniqueActions } from '../techniques/reverse-technique.ts';
import type { ActionVerdict, DuelAction, DuelBattle, DuelResource, HeldCard } from '../types.ts';
import { buildCustomDuelSpecialActions } from './custom-cards.ts';
import { buildDirectBattleCardActions } from './direct-cards.ts';
import {
  getTechniqueFeatureHandSourceActionIds,
  isActionTemplateShadowedBySpecialHand,
} from './feature-cards.ts';
import { buildTechniqueFeatureHandActions } from './feature-hand.ts';
import { getDuelActionRiskLabel } from './risk-label.ts';
import { buildDuelCardTemplateHandActions } from './template-cards.ts';

export type PoolAction = HeldCard & Required<ActionVerdict>;

/** Refused cards are in it too. Each record is the caller's own; what lies inside one is shared. */
export function buildDuelActionPool(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PoolAction[] {
  const gathered = addCommonCards(gatherOwnActions(actor, opponent, battle));
  const pool: PoolAction[] = [];
  // One pass, for a card's words are found fastest while it is still the last that was asked about.
  for (const action of completePool(gathered, actor, battle))
    if (isDuelActionAllowedByActorIdentity(action, actor, battle))
      pool.push(judge(showToHolder(action, actor, opponent, battle), actor, opponent, battle));
  return pool;
}

/** Only the moves that exist inside a domain, judged as they are in the pool. */
export function buildJudgedDomainActions(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PoolAction[] {
  return buildDuelDomainSpecificActions(actor, battle).map((move) => judge(move, actor, opponent, battle));
}

/** Two of these sources may bring the same id; both cards stay. */
function gatherOwnActions(actor: DuelResource, opponent: DuelResource, battle: DuelBattle): DuelAction[] {
  const specialIds = getTechniqueFeatureHandSourceActionIds();
  return [
    ...getBaseActionTemplates().filter(
      (template) => !isActionTemplateShadowedBySpecialHand(template, specialIds),
    ),
    ...buildCustomDuelSpecialActions(actor),
    ...buildDirectBattleCardActions(actor, battle),
    ...listTechniqueCards('core', actor, opponent, battle),
    ...buildReverseCursedTechniqueActions(actor, battle),
    ...buildTechniqueFeatureHandActions(actor, battle),
    ...listTechniqueCards('granted', actor, opponent, battle),
    ...buildDuelDomainSpecificActions(actor, battle),
  ].map(makeCard);
}

/** A card template only fills a gap. */
function addCommonCards(own: DuelAction[]): DuelAction[] {
  const ids = new Set(own.map(({ id }) => id));
  return [
    ...own,
    ...buildDuelCardTemplateHandActions()
      .filter(({ id }) => !ids.has(id))
      .map(makeCard),
  ];
}

/** The label is that of the card before its verdict: the refusal has a field of its own. */
function judge(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PoolAction {
  const { costCe, available, reason } = getDuelActionAvailability(action, actor, opponent, battle);
  const riskLabel = getDuelActionRiskLabel(action, actor, opponent);
  return withSameWords(action, { costCe, available, unavailableReason: reason, riskLabel });
}
