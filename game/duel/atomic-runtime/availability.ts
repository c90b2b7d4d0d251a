// Whether a card's authored effects let it be played now, and what the hand makes of the answer.
import { oncePerRecord } from '../../base/remember.ts';
import {
  getAtomicEffectsOf,
  getCustomAtomicActionId,
  getCustomAtomicEffects,
  getCustomAtomicSelectionRules,
} from '../actions/atomic.ts';
import { prepareDirectBattleCardRuntimeAction } from '../actions/preparation.ts';
import { countParam, textParam } from '../atomic-effects/parameters.ts';
import type { AtomicToolId } from '../atomic-effects/tools.ts';
import {
  meetsConditions,
  passesCustomAtomicCondition,
  readThreshold,
  TOLERANCE,
} from '../field/atomic-conditions.ts';
import { type CounterAddress, readAtomicCounterValue, readCounterAddress } from '../field/atomic-counters.ts';
import type {
  AtomicEffect,
  AtomicHandPolicy,
  CustomAtomicAvailability,
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
} from '../types.ts';
import { OPEN, refused } from '../types.ts';
import {
  type AtomicPlay,
  findActiveCustomAtomicStatus,
  getCustomAtomicTarget,
  selectedActionsOf,
} from './play.ts';
import { selectTemporaryTechniqueTag } from './tools/borrowing.ts';
import { findCustomAtomicSummon } from './tools/summons.ts';

/** The first refusal is the verdict. */
export function getCustomAtomicActionAvailability(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): Readonly<CustomAtomicAvailability> {
  const play = { actor, opponent, battle, action };
  // A plain card, too, must keep away from one that is played alone: beside it, the whole hand would be refused.
  if (getCustomAtomicEffects(action).length === 0) return checkCompany(action, play) ?? OPEN;
  // The order decides which reason the player gets: company first, then requirements, then
  // counters. `??` stops at the first refusal, so later checks do not run.
  return checkCompany(action, play) ?? checkRequirements(action, play) ?? checkStacks(action, play) ?? OPEN;
}

/** Whether the card's author has a say in how hands treat it. Hardly any has, so this is asked before his policy. */
export function hasAtomicHandPolicy(action: DuelAction): boolean {
  return saysPolicy(getCustomAtomicEffects(prepareDirectBattleCardRuntimeAction(action)));
}

/**
 * Only a literal `true` counts as a flag. The two constants are declared further down, which works
 * because the callback reads them when it is called, not while the module loads.
 */
const saysPolicy = oncePerRecord((effects: readonly AtomicEffect[]) =>
  effects.some(
    ({ tool, params }) => GATING_TOOLS.has(tool) && POLICY_FLAGS.some((flag) => params[flag] === true),
  ),
);

/**
 * Joins the verdict with the author's flags. A flag need not sit on the effect that refused: with
 * `hideWhenUnavailable` on a `require_status`, the card is also hidden when a selected solo card
 * is the cause.
 */
export function getCustomAtomicHandPolicy(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): AtomicHandPolicy {
  // Both the verdict and the flags are read from this prepared card, so they speak of the same
  // effects.
  const card = prepareDirectBattleCardRuntimeAction(action);
  const { available, reason } = getCustomAtomicActionAvailability(card, actor, opponent, battle);
  const asks = (flag: (typeof POLICY_FLAGS)[number]): boolean =>
    getCustomAtomicEffects(card).some(({ tool, params }) => GATING_TOOLS.has(tool) && params[flag] === true);
  // An available card is visible whatever its flags say, and is never removed. An unavailable one
  // is never guaranteed, and stays visible unless it asks to be hidden.
  return {
    available,
    reason,
    visible: available || !asks('hideWhenUnavailable'),
    guaranteed: available && asks('guaranteedWhenAvailable'),
    removeWhenUnavailable: !available && asks('removeWhenUnavailable'),
  };
}

const POLICY_FLAGS = ['hideWhenUnavailable', 'guaranteedWhenAvailable', 'removeWhenUnavailable'] as const;
/**
 * Policy flags on effects of other tools are not read. `consume_counter` belongs here because
 * `checkStacks` can refuse a card for it.
 */
const GATING_TOOLS: ReadonlySet<string> = new Set<AtomicToolId>([
  'require_status',
  'require_summon',
  'require_value',
  'consume_counter',
]);

/**
 * `undefined` means that a check has no objection, which lets the checks be chained with `??`.
 */
type Refusal = CustomAtomicAvailability | undefined;

/** The card against the others that its side has picked for this turn. */
function checkCompany(action: DuelAction, { actor, battle }: AtomicPlay): Refusal {
  const id = getCustomAtomicActionId(action);
  // A card that is already selected must not be weighed against itself. The comparison is by id,
  // so another card with the same id is left out too.
  const others = selectedActionsOf(battle, actor.side).filter(
    (other) => getCustomAtomicActionId(other) !== id,
  );
  if (others.length === 0) return undefined;
  const ownRules = getCustomAtomicSelectionRules(action);
  const otherRules = others.flatMap(getCustomAtomicSelectionRules);
  const allRules = [...ownRules, ...otherRules];

  // A solo rule on either side refuses the card. Its own rules stand first in the list, so its own
  // reason wins if both have one.
  const solo = allRules.find(({ mode }) => mode === 'solo');
  if (solo) return refused(solo.reason);
  // Two cards clash when both have a `conflict-group` rule for the same group. One
  // `permit-conflict-group` rule for that group, on this card or on any other selected one, lifts
  // the clash.
  const conflict = ownRules.find(
    ({ mode, groupId }) =>
      mode === 'conflict-group' &&
      otherRules.some((rule) => rule.mode === mode && rule.groupId === groupId) &&
      !allRules.some((rule) => rule.mode === 'permit-conflict-group' && rule.groupId === groupId),
  );
  return conflict && { ...refused(conflict.reason), conflictGroup: conflict.groupId };
}

/** Tool after tool. A requirement holds whatever its own conditions say. */
const REQUIREMENTS: readonly (readonly [
  AtomicToolId,
  (effect: AtomicEffect, play: AtomicPlay) => Refusal,
])[] = [
  ['require_status', checkStatus],
  ['require_summon', checkSummon],
  ['require_value', checkValue],
  ['grant_temporary_technique_tag', checkSomethingToCopy],
];

function checkRequirements(action: DuelAction, play: AtomicPlay): Refusal {
  // The order of the table comes before the order of the effects: a `require_value` written ahead
  // of a `require_status` is still checked after it.
  for (const [tool, check] of REQUIREMENTS)
    for (const effect of getAtomicEffectsOf(action, tool)) {
      const refusal = check(effect, play);
      if (refusal) return refusal;
    }
  return undefined;
}

function checkStatus(effect: AtomicEffect, play: AtomicPlay): Refusal {
  const statusId = textParam(effect.params.statusId);
  if (findActiveCustomAtomicStatus(getCustomAtomicTarget(effect, play), statusId, play.battle))
    return undefined;
  return { ...refused(textParam(effect.params.reason, '前置状态未满足')), statusId };
}

/**
 * Any `presence` but `absent` means present, and any `owner` but `opponent` means the actor.
 */
function checkSummon({ params }: AtomicEffect, { actor, opponent, battle }: AtomicPlay): Refusal {
  const summonId = textParam(params.summonId);
  const presence = params.presence === 'absent' ? 'absent' : 'present';
  const unit = findCustomAtomicSummon(battle, params.owner === 'opponent' ? opponent : actor, summonId);
  // Refuses in both directions: a unit that is there but should be absent, and one that is missing
  // but should be present. The default reason follows from which of the two it was.
  if ((unit ? 'present' : 'absent') === presence) return undefined;
  const reason = textParam(params.reason, unit ? '所需召唤单位已在场' : '所需召唤单位未在场');
  return { ...refused(reason), summonId, presence };
}

function checkValue({ params }: AtomicEffect, play: AtomicPlay): Refusal {
  const condition = readThreshold(params);
  if (passesCustomAtomicCondition(condition, play)) return undefined;
  const { source, threshold } = condition;
  return { ...refused(textParam(params.reason, '数值条件未满足')), source, requiredValue: threshold };
}

function checkSomethingToCopy(effect: AtomicEffect, play: AtomicPlay): Refusal {
  const { source, emptySourceReason } = effect.params;
  // Only copying from the opponent can fail for want of something to copy; other sources pass
  // without a search.
  if (source !== 'opponent' || selectTemporaryTechniqueTag(effect, play).tag) return undefined;
  return refused(textParam(emptySourceReason, '对手没有可复制的正式术式'));
}

interface Demand extends CounterAddress {
  side: DuelSide;
  label: string;
  required: number;
}

/** Several effects that take from one counter must be paid together. */
function checkStacks(action: DuelAction, play: AtomicPlay): Refusal {
  // Demands are summed per side, namespace and counter. Two effects that take 2 and 3 from one
  // counter need 5, so a counter at 4 refuses the card although it could pay either alone.
  const demands = new Map<string, Demand>();
  for (const effect of getAtomicEffectsOf(action, 'consume_counter')) {
    // An effect whose conditions fail takes nothing and demands nothing, unlike the requirements
    // above, which hold regardless.
    if (!meetsConditions(effect, play)) continue;
    const { side } = getCustomAtomicTarget(effect, play);
    const address = readCounterAddress(effect.params);
    const key = `${side}:${address.namespace}:${address.counterId}`;
    const label = textParam(effect.params.label, address.counterId);
    // The first effect on a counter gives the label for the whole sum.
    const demand = demands.get(key) ?? { ...address, side, label, required: 0 };
    // A missing amount or one below 1 counts as 1.
    demand.required += countParam(effect.params.amount);
    demands.set(key, demand);
  }
  // Taking out side, label and amount leaves the bare address, which serves both to read the
  // counter and to name it in the refusal. The first counter that falls short ends the search.
  for (const { side, label, required, ...address } of demands.values()) {
    const current = readAtomicCounterValue(play.battle, side, address);
    // The tolerance lets a counter pass that lies a hair below the demand, as sums of fractions
    // can.
    if (current + TOLERANCE < required)
      return {
        ...refused(`${label}不足（需要 ${required}，当前 ${current}）`),
        ...address,
        required,
        current,
      };
  }
  return undefined;
}
