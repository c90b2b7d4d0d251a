// May this card be played now, and if not, why not? The page, the CPU and the tests all ask here. The order of
// the checks matters: of several refusals the player reads the first.
import { isCustomCharacterAtomicAction } from '../actions/atomic.ts';
import { prepareDirectBattleCardRuntimeAction } from '../actions/preparation.ts';
import { getCustomAtomicActionAvailability } from '../atomic-runtime/availability.ts';
import { getActionAvailability } from '../constitutions/hooks.ts';
import { isDuelResourceDefeated } from '../resources/battlefield.ts';
import type { CustomAtomicAvailability, DuelAction, DuelBattle, DuelResource, Verdict } from '../types.ts';
import { ask, type Check, findRefusal, type Request, refuse } from './check.ts';
import { getDuelActionCost } from './costs.ts';
import { getDuelActionHpCost } from './hp-cost.ts';
import { getDuelOwnershipAndRangeAvailability } from './ownership.ts';
import { fitToHolder } from './patch-chain.ts';
import { REQUIREMENT_CHECKS } from './requirements.ts';
import { findTechniqueRefusal } from './technique-checks.ts';
import { TRIAL_CHECKS } from './trial-checks.ts';

export interface DuelActionAvailability extends Verdict {
  /** Also of a card that is refused. */
  costCe: number;
  /** What was missing, where the card's authored effects refused it. */
  customAtomic?: CustomAtomicAvailability;
}

export function getDuelActionAvailability(
  card: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): DuelActionAvailability {
  const action = fitToHolder(prepareDirectBattleCardRuntimeAction(card), actor, opponent, battle);
  const costCe = getDuelActionCost(action, actor, battle);
  const request = { action, actor, opponent, battle, costCe };

  const unable = findRefusal(HOLDER_CHECKS, request);
  if (unable !== undefined) return { available: false, reason: unable, costCe };

  const customAtomic = getCustomAtomicActionAvailability(action, actor, opponent, battle);
  if (!customAtomic.available) return { available: false, reason: customAtomic.reason, costCe, customAtomic };

  // A card from the workbench answers to its own effects in place of the techniques' rules.
  const reason =
    (isCustomCharacterAtomicAction(action) ? undefined : findTechniqueRefusal(request)) ??
    findRefusal(REQUIREMENT_CHECKS, request) ??
    findRefusal(TRIAL_CHECKS, request);
  return { available: reason === undefined, reason: reason ?? '', costCe };
}

const HOLDER_CHECKS: readonly Check<Request & { costCe: number }>[] = [
  ask(({ action, actor, battle }) => getActionAvailability(action, actor, battle)),
  refuse('体势已归零，无法行动', ({ actor, battle }) => isDuelResourceDefeated(actor, battle)),
  refuse('咒力不足', ({ actor, costCe }) => actor.ce < costCe),
  refuse(
    '体势不足以支付代价',
    ({ action, actor, battle }) => actor.hp <= 1 && getDuelActionHpCost(action, actor, battle) > 0,
  ),
  ask(({ action, actor, battle }) => getDuelOwnershipAndRangeAvailability(action, actor, battle)),
];
