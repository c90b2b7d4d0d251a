// Every action that a fighter could hold now, each with its price and the gate's verdict. Hands are dealt from it.

import { oncePerRecord } from '../../base/remember.ts';
import {
  isBlimmerathTuningRitualAction,
  isCalvenneTruePureLoveCannonAction,
} from '../actions/summon-kinds.ts';
import { getBaseActionTemplates } from '../actions/templates.ts';
import { withSameWords } from '../actions/words.ts';
import { makeCard } from '../card-record.ts';
import { getActorFeatureSnapshot, hasActorExplicitSpecialHandTag } from '../fighters/snapshot.ts';
import { getDuelActionAvailability } from '../gates/availability.ts';
import { showToHolder } from '../gates/patch-chain.ts';
import { buildDuelDomainSpecificActions } from '../sub-phases/domain-actions.ts';
import { hasAdjustedBlimmerathAccess, isKarveltMorvaneFirstLifeActor } from '../techniques/gauntlet-boss.ts';
import { isDuelActionAllowedByActorIdentity } from '../techniques/identity-filter.ts';
import { filterMismatchedCalvenneYsmeerManifestationActions } from '../techniques/manifestation-era.ts';
import { listTechniqueCards } from '../techniques/orders.ts';
import { buildReverseCursedTechniqueActions } from '../techniques/reverse-technique.ts';
import type { ActionVerdict, ActorFeatureSnapshot, DuelAction, DuelBattle, DuelResource } from '../types.ts';
import { buildCustomDuelSpecialActions } from './custom-cards.ts';
import { buildDirectBattleCardActions } from './direct-cards.ts';
import {
  getTechniqueFeatureHandSourceActionIds,
  isActionTemplateShadowedBySpecialHand,
} from './feature-cards.ts';
import { buildTechniqueFeatureHandActions } from './feature-hand.ts';
import { getDuelActionRiskLabel } from './risk-label.ts';
import { buildDuelCardTemplateHandActions } from './template-cards.ts';
import { TUNING_RITUAL, TUNING_RITUAL_IDS } from './tuning-ritual.ts';

export type PoolAction = DuelAction & Required<ActionVerdict>;

/** Refused cards are in it too. Each record is the caller's own; what lies inside one is shared. */
export function buildDuelActionPool(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PoolAction[] {
  const gathered = settleTuningRitual(
    addCommonCards(gatherOwnActions(actor, opponent, battle)),
    actor,
    battle,
  );
  const pool: PoolAction[] = [];
  // One pass, for a card's words are found fastest while it is still the last that was asked about.
  for (const action of filterMismatchedCalvenneYsmeerManifestationActions(gathered, actor, battle)) {
    // The cannon comes into the hand with the companion, and in no other way.
    if (isCalvenneTruePureLoveCannonAction(action)) continue;
    if (!isDuelActionAllowedByActorIdentity(action, actor, battle)) continue;
    pool.push(judge(showToHolder(action, actor, opponent, battle), actor, opponent, battle));
  }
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

/** Every user of the ten shadows can dare the ritual, but none who commands the general already. */
function settleTuningRitual(actions: DuelAction[], actor: DuelResource, battle: DuelBattle): DuelAction[] {
  if (isKarveltMorvaneFirstLifeActor(actor, battle) || hasAdjustedBlimmerathAccess(actor, battle))
    return actions.filter((action) => !isBlimmerathTuningRitualAction(action));
  const isMissing =
    usesTenShadows(getActorFeatureSnapshot(actor, battle)) &&
    !actions.some((action) => TUNING_RITUAL_IDS.has(action.id) || isBlimmerathTuningRitualAction(action));
  return isMissing ? [...actions, TUNING_RITUAL] : actions;
}

const usesTenShadows = oncePerRecord((snapshot: ActorFeatureSnapshot) =>
  hasActorExplicitSpecialHandTag(snapshot, 'ten_shadows'),
);

/** The label is that of the card before its verdict: the refusal has a field of its own. */
function judge(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): PoolAction {
  const { costCe, available, reason } = getDuelActionAvailability(action, actor, opponent, battle);
  const riskLabel = getDuelActionRiskLabel(action, actor, opponent);
  return withSameWords(action, { costCe, available, unavailableReason: reason, riskLabel });
}
