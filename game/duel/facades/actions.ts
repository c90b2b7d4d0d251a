// Cards, their prices, gates and settlement as the rest of the game finds them: `VeskDuelActions`. A battle that a
// caller leaves out is the running one.

import { isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import { prepareDirectBattleCardHandAction } from '../actions/battle-cards.ts';
import { isCopiedTechniqueSpecialResourceCard } from '../actions/copy-kinds.ts';
import {
  type CopyOptions,
  getCopyableTechniqueCardPool,
  isCopyableTechniqueCard,
  pickCopyableTechniqueCard,
} from '../actions/copyable.ts';
import { isCommonDuelBattleCardDefinition } from '../actions/kinds.ts';
import {
  buildDuelMechanicTemplateIndexes,
  collectDuelMechanicsForAction,
  getDuelMechanicTemplateById,
  mechanicTemplateIndex,
  normalizeDuelMechanicIds,
} from '../actions/mechanics.ts';
import { orderCustomAtomicActionEntries } from '../actions/plan-order.ts';
import { prepareDirectBattleCardRuntimeAction } from '../actions/preparation.ts';
import { getBattleRuntimeActionCostCe } from '../actions/price.ts';
import {
  actionTemplateIndex,
  buildDuelActionTemplateIndexes,
  getDuelActionTemplates,
} from '../actions/templates.ts';
import { settleCustomAtomicTurnEndEffects } from '../atomic-runtime/aftermath.ts';
import { getCustomAtomicHandPolicy } from '../atomic-runtime/availability.ts';
import { getCustomAtomicControllerSide } from '../atomic-runtime/tools/delegations.ts';
import { invalidateDuelActionChoices } from '../choices.ts';
import { applyDuelStandardDamageToTarget, type StandardDamageOptions } from '../damage/standard-packet.ts';
import { getActiveTemporaryTechniqueGrants } from '../field/grants.ts';
import { type DuelActionAvailability, getDuelActionAvailability } from '../gates/availability.ts';
import { getDuelActionCost } from '../gates/costs.ts';
import { getDuelActionHpCost } from '../gates/hp-cost.ts';
import { toSelectedHandEntry } from '../hand/play/picks.ts';
import { getDuelActionEntry } from '../hand-card.ts';
import { getDuelCpuAction, pickDuelActionChoices } from '../pool/choices.ts';
import { buildDuelActionPool, buildJudgedDomainActions } from '../pool/pool.ts';
import { createEmptyDuelActionContext, getDuelActionContext } from '../resources/action-context.ts';
import { DUEL_DOMAIN_RESPONSE_ACTION_IDS } from '../resources/log.ts';
import { primeDuelLockedDefenseActions } from '../settlement/priming.ts';
import { applyDuelActionEffect } from '../settlement/settle.ts';
import { getDuelSideResources } from '../sides.ts';
import {
  applyDuelMiracleLethalPrevention,
  getDuelMiracleStockpile,
  resolveDuelMiracleLethalPreventionForBattle,
  setDuelMiracleStockpile,
} from '../stocks/miracles.ts';
import { applyDuelSummonAction } from '../summons/summoning.ts';
import { resolveBlimmerathTurnEndAttack } from '../techniques/general-strike.ts';
import type { DamageTarget, DuelAction, DuelBattle, DuelResource, DuelSide, HandCard } from '../types.ts';
import { type Absent, ofCard, readCard } from './door.ts';
import { NO_BATTLE } from './hand-operations.ts';
import { createDuelFacade, inCurrentBattle } from './maker.ts';

/**
 * Spread into the rest parameters below, so that both fighters stay required while the battle and
 * what follows it may be left out.
 */
type Fighters = [actor: DuelResource, opponent: DuelResource];

export const duelActions = createDuelFacade({
  namespace: 'VeskDuelActions',
  metadata: {
    version: '1.412-mechanic-id-normalization',
    layer: 'duel-actions',
    moduleFormat: 'classic-script-iife',
    behavior: 'implementation',
    ownsBehavior: true,
  },
  manner: 'lenient',
  boundOnly: ['getBinding'],
  values: { DUEL_DOMAIN_RESPONSE_ACTION_IDS: normalizeActionIdSet },
  exports: {
    getDuelActionTemplates,
    buildDuelActionPool: inCurrentBattle(buildDuelActionPool, []),
    // The count comes after the battle, so a caller may pass null for the battle and still give a
    // count. Without any battle the answer is an empty list, which callers can loop over as usual.
    pickDuelActionChoices: (
      ...[actor, opponent, battle, count]: [...Fighters, (DuelBattle | Absent)?, number?]
    ) => within(battle, (running) => pickDuelActionChoices(actor, opponent, running, count)) ?? [],
    getDuelActionCost: ofCard(inCurrentBattle(getDuelActionCost, 0)),
    getDuelActionAvailability: ofCard(askGate),
    getCustomAtomicHandPolicy: inCurrentBattle(getCustomAtomicHandPolicy, undefined),
    // All three of card, actor and opponent must be there before the card is read or a battle is
    // looked for; otherwise nothing is settled and the answer is undefined. The same undefined
    // comes back when no battle is running.
    applyDuelActionEffect: (
      action?: DuelAction | Absent,
      actor?: DuelResource | Absent,
      opponent?: DuelResource | Absent,
      battle?: DuelBattle | Absent,
    ) =>
      action && actor && opponent
        ? within(battle, (running) => applyDuelActionEffect(readCard(action), actor, opponent, running))
        : undefined,
    applyDuelStandardDamageToTarget: dealDamage,
    primeDuelLockedDefenseActions: prime,
    // The battle comes first here and does not fall back to the running one: null gives 0 even
    // while a battle is being fought. The setter below keeps to the same rule.
    getDuelMiracleStockpile: (battle: DuelBattle | Absent, side: DuelSide) =>
      battle ? getDuelMiracleStockpile(battle, side) : 0,
    // The amount may come as anything a caller has at hand, so it is turned into a number before
    // it reaches the stock.
    setDuelMiracleStockpile: (battle: DuelBattle | Absent, side: DuelSide, amount?: unknown) =>
      battle ? setDuelMiracleStockpile(battle, side, toNumber(amount)) : 0,
    applyDuelMiracleLethalPrevention: preventDeath,
    resolveDuelMiracleLethalPreventionForBattle: inCurrentBattle(
      resolveDuelMiracleLethalPreventionForBattle,
      [],
    ),
    // No empty answer is put in place here, so a caller must expect undefined when there is no
    // battle, just as when the rule itself finds nothing.
    getDuelCpuAction: (...[actor, opponent, battle]: [...Fighters, (DuelBattle | Absent)?]) =>
      within(battle, (running) => getDuelCpuAction(actor, opponent, running)),
    buildDuelDomainSpecificActions: (
      actor?: DuelResource | Absent,
      opponent?: DuelResource | Absent,
      battle?: DuelBattle | Absent,
    ) => {
      // The resource state is asked for even when the caller hands over a battle of its own,
      // because a battle without it has no resources to judge the domain cards by. An empty list
      // means that nothing can be offered.
      const running = battle ?? state.duelBattle;
      if (!actor || !opponent || !running?.resourceState) return [];
      return buildJudgedDomainActions(actor, opponent, running);
    },
    getActiveTemporaryTechniqueGrants: inCurrentBattle(getActiveTemporaryTechniqueGrants, []),
    invalidateDuelActionChoices: inCurrentBattle(invalidateDuelActionChoices, undefined),
  },
  helpers: {
    getDuelActionHpCost: ofCard(inCurrentBattle(getDuelActionHpCost, 0)),
    // Without a battle the caller gets an empty context and not undefined, so it can read the
    // fields without a check of its own.
    getDuelActionContext: (battle: DuelBattle | Absent, side: DuelSide) =>
      within(battle, (running) => getDuelActionContext(running, side)) ?? createEmptyDuelActionContext(),
    buildDuelActionTemplateIndexes: ofDocument(buildDuelActionTemplateIndexes),
    getDuelActionTemplateIndex: actionTemplateIndex.get,
    warmDuelActionTemplateCache: actionTemplateIndex.get,
    // Wrapped so that whatever a caller passes is ignored and the time of the call, in
    // milliseconds, is used as the stamp.
    invalidateDuelActionTemplateCache: () => actionTemplateIndex.invalidate(Date.now()),
    buildDuelMechanicTemplateIndexes: ofDocument(buildDuelMechanicTemplateIndexes),
    getDuelMechanicTemplateIndex: mechanicTemplateIndex.get,
    warmDuelMechanicTemplateCache: mechanicTemplateIndex.get,
    // Touches the mechanic index alone. When both kinds of template change, the action index has
    // to be invalidated by its own call.
    invalidateDuelMechanicTemplateCache: () => mechanicTemplateIndex.invalidate(Date.now()),
    getDuelMechanicTemplateById,
    normalizeDuelMechanicIds: ofCard(normalizeDuelMechanicIds),
    collectDuelMechanicsForAction: ofCard(collectDuelMechanicsForAction),
    isCopyableTechniqueCard: ofCard(isCopyableTechniqueCard),
    // Spreading the options turns null into an empty record. Spreading the pool gives the caller a
    // list of its own, which it can sort or shorten without disturbing the one that the rule
    // returned.
    getCopyableTechniqueCardPool: (options?: CopyOptions | Absent) => [
      ...getCopyableTechniqueCardPool({ ...options }),
    ],
    pickCopyableTechniqueCard,
    isCopiedTechniqueSpecialResourceCard: ofCard(isCopiedTechniqueSpecialResourceCard),
    prepareDirectBattleCardRuntimeAction: prepareBy(prepareDirectBattleCardRuntimeAction),
    prepareDirectBattleCardHandAction: prepareBy(prepareDirectBattleCardHandAction),
    isCommonDuelBattleCardDefinition: ofCard(isCommonDuelBattleCardDefinition),
    applyDuelSummonAction: inCurrentBattle(applyDuelSummonAction, null),
    resolveBlimmerathTurnEndAttack: inCurrentBattle(resolveBlimmerathTurnEndAttack, undefined),
    // The entries may have any shape, so the order is worked out through readPlannedCard, which
    // finds the card inside each of them. A missing list is treated as an empty one.
    orderCustomAtomicActionEntries: <Entry>(entries?: readonly Entry[] | Absent) =>
      orderCustomAtomicActionEntries(listOf(entries), readPlannedCard),
    getCustomAtomicControllerSide,
    settleCustomAtomicTurnEndEffects: inCurrentBattle(settleCustomAtomicTurnEndEffects, []),
    // Asks the two indexes for their flags and stamps without calling get on either, so that
    // looking at the state is not itself a request for an index.
    getDuelActionCacheStats: () => ({
      actionIndexReady: actionTemplateIndex.isReady(),
      mechanicIndexReady: mechanicTemplateIndex.isReady(),
      actionLastInvalidatedAt: actionTemplateIndex.lastInvalidatedAt(),
      mechanicLastInvalidatedAt: mechanicTemplateIndex.lastInvalidatedAt(),
    }),
  },
  dependencies: [
    'state',
    'getDuelActionRules',
    'getDuelMechanicTemplateRules',
    'getDuelCardTemplateIndex',
    'getDuelBattle',
    'getDuelActionCost',
    'getDuelProfileForSide',
    'getDuelDomainResponseProfile',
    'isDuelOpponentDomainThreat',
    'hasDuelDomainCounterAccess',
    'getDuelStatusEffectValue',
    'hashDuelSeed',
    'clamp',
    'syncDuelTrialSubPhaseLifecycle',
    'updateDuelDomainTrialContext',
    'normalizeDuelDomainSpecificAction',
    'applyDuelDomainSpecificAction',
    'applyDuelTrialAction',
    'applyDuelJackpotAction',
    'getDuelTrialOwnerActionTemplates',
    'getDuelTrialDefenderActionTemplates',
    'getDuelResourcePair',
    'clampDuelResource',
    'appendDuelActionLog',
    'recordKarveltActionDamage',
    'recordDuelResourceChange',
    'getDuelResourceSideLabel',
    'formatSignedDuelDelta',
    'DUEL_DOMAIN_RESPONSE_ACTION_IDS',
  ],
});

/**
 * Both null and undefined stand for the running battle. The answer undefined has two meanings,
 * that there was no battle or that the rule returned it; callers that need a usable empty value
 * add their own after ??.
 */
function within<Answer>(
  battle: DuelBattle | Absent,
  rule: (battle: DuelBattle) => Answer,
): Answer | undefined {
  const meant = battle ?? state.duelBattle;
  return meant ? rule(meant) : undefined;
}

/**
 * Always answers with a damage result, so callers can read applied or defeated without a check.
 * With no target or no battle nothing is dealt: applied and overkill are 0, and the target's type
 * is still told if there is one.
 */
function dealDamage(
  target: DamageTarget | Absent,
  amount: unknown,
  battle?: DuelBattle | Absent,
  options?: StandardDamageOptions | Absent,
) {
  const running = battle ?? state.duelBattle;
  return target && running
    ? applyDuelStandardDamageToTarget(target, toNumber(amount), running, options ?? {})
    : { targetType: target?.type ?? '', applied: 0, overkill: 0, defeated: false };
}

/**
 * A planned entry can carry its card in several places, and the first that is neither null nor
 * undefined wins: action, then the candidate's action, then card, and last the entry itself as a
 * bare card. An entry with both an action and a card is thus ordered by its action.
 */
function readPlannedCard(entry: unknown): HandCard {
  const { action, candidate, card } = recordOf(entry);
  return readCard(action ?? recordOf(candidate).action ?? card ?? entry);
}

/** What is no battle card, or was prepared before, comes back as the caller's own record. */
function prepareBy(prepare: (card: DuelAction) => DuelAction) {
  // Whether there was anything to prepare is told by identity: a prepare that returns the very
  // object it was given has done nothing, and the caller's own card is returned instead of the
  // reading of it. A prepare that copied its input regardless would break this. Only a card with a
  // list of contexts is handed to it at all.
  return <Card>(card?: Card): Card | DuelAction | undefined => {
    const read = readCard(card);
    const prepared = Array.isArray(recordOf(card).contexts) ? prepare(read) : read;
    return prepared === read ? card : prepared;
  };
}

/** What is no document means the one that is loaded. */
function ofDocument<Index>(build: (rules?: JsonRecord) => Index) {
  // Passing undefined lets the builder's optional parameter take effect; null or a string handed
  // straight on would not.
  return (rules?: unknown): Index => build(isRecord(rules) ? rules : undefined);
}

/** The price is told even when there is nobody to ask the gate about: then as the card prints it. */
function askGate(
  action: DuelAction,
  actor?: DuelResource | Absent,
  opponent?: DuelResource | Absent,
  battle?: DuelBattle | Absent,
): DuelActionAvailability {
  const running = battle ?? state.duelBattle;
  if (actor && opponent && running) return getDuelActionAvailability(action, actor, opponent, running);
  return {
    available: false,
    reason: actor && opponent ? NO_BATTLE : '资源状态缺失',
    costCe: getBattleRuntimeActionCostCe(action, actor ?? { maxCe: 0 }),
  };
}

/** A plan may hold bare cards, and may be locked for another side than the actor's. */
function prime(
  cards: unknown,
  actor?: DuelResource | Absent,
  _opponent?: DuelResource | Absent,
  battle?: DuelBattle | Absent,
  options?: { side?: DuelSide } | Absent,
) {
  // The actor passed in only supplies the side, and options.side overrides even that. Both
  // fighters are then taken from the battle itself, so for an actor on the left with options.side
  // 'right' the right side locks its cards and the left is its opponent. The opponent argument is
  // accepted to keep the order of parameters.
  const running = battle ?? state.duelBattle;
  if (!running || !actor) return { applied: false, reason: NO_BATTLE, actions: [] };
  const fighters = getDuelSideResources(running, options?.side ?? actor.side);
  // Cards are read before they are filtered, since the id is looked up on the card as read; those
  // without one are left out. The entries are made for the side that was settled above, which may
  // not be the side of the actor passed in.
  const entries = listOf(cards)
    .map(readCard)
    .filter((card) => getDuelActionEntry(card).id)
    .map((card) => toSelectedHandEntry(card, fighters.actor, running));
  return primeDuelLockedDefenseActions(entries, fighters.actor, fighters.opponent, running);
}

/** A caller may tell nothing of the damage. */
function preventDeath(resource?: DuelResource | Absent, battle?: DuelBattle | Absent, told?: unknown) {
  // Checked before anything else, because without a resource there is nobody to save. The details
  // of the blow are read leniently into two numbers and a text, so the rule receives all three
  // fields even if the caller told nothing.
  if (!resource) return undefined;
  const { beforeHp, damage, source } = recordOf(told);
  const lethal = { beforeHp: toNumber(beforeHp), damage: toNumber(damage), source: toSafeText(source) };
  return within(battle, (running) => applyDuelMiracleLethalPrevention(resource, running, lethal));
}

/** Whatever can be asked for its members stays as it is. */
function normalizeActionIdSet(value: unknown): unknown {
  // A list becomes a new set, which drops duplicates and no longer follows later changes to the
  // list. A set, or a record with its own has function, is handed on as the same object. Anything
  // else, null included, gives the standard ids.
  if (Array.isArray(value)) return new Set(value);
  const canBeAsked = value instanceof Set || (isRecord(value) && typeof value.has === 'function');
  return canBeAsked ? value : DUEL_DOMAIN_RESPONSE_ACTION_IDS;
}
