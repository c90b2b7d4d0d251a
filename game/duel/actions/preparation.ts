// Makes a battle card into the action that prices, gates and settlement work on. Whoever may meet a raw card
// prepares it first; a prepared one is marked, and comes back as it is.

import { distinct } from '../../base/lists.ts';
import { clamp } from '../../base/numbers.ts';
import { state } from '../../state/state.ts';
import {
  type BattleDomainActionRuntime,
  resolveBattleCardDomainActionRuntime,
} from '../battle-cards/domain-actions.ts';
import type { ActionFields, AtomicEffect, DirectBattleCard, DuelAction, DuelEffects } from '../types.ts';
import { SUB_PHASE_CARD_TYPES } from '../vocabulary.ts';
import { getCustomAtomicEffects, uniqueAtomicEffects } from './atomic.ts';
import { isDirectBattleCard } from './kinds.ts';
import { addEffectMap, normalizeDuelMechanicIds } from './mechanics.ts';
import { buildDirectBattleRuntimeEffects } from './operations.ts';
import type { DirectCardActionPatch } from './scale-stages.ts';
import { buildDirectBattleSummonRuntime } from './summon-runtime.ts';

/**
 * Turns a raw battle card into a flat action with its effects, numbers, accuracy, selection rules,
 * domain data and summoned unit filled in. The effects are built first, then the card's domain
 * action is added to that same object, and only afterwards do the readers of positive energy and
 * domain data look at it, so this order matters. The readers return partial objects that are
 * spread over the card, where a later spread wins over an earlier one. Apart from the domain step,
 * which changes the effects in place, the readers here only compute values. The marks below are
 * written into the result and tested on the next call.
 */
const PREPARED = { directRuntimePreparedVersion: 'v3.6-r10', legacyAtomicMigrationVersion: 'v1' } as const;

/** What is no battle card in the strict sense comes back as it is, too. */
export function prepareDirectBattleCardRuntimeAction(card: DuelAction): DuelAction {
  // The same object comes back here, not a copy, so a caller must not take the result for a fresh
  // one that it may change.
  if (isPrepared(card) || !isDirectBattleCard(card)) return card;
  const { effects, actionPatch, operations, reusableAtomicEffects } = buildDirectBattleRuntimeEffects(card);
  // Has to run before the output and the result are worked out, because it writes into `effects`,
  // which both of them read.
  const domainAction = prepareDirectBattleDomainActionRuntime(card, effects);
  const { special = {} } = card.effect;
  // Sources that are no arrays are dropped. Duplicates are removed only when `effectTools` is
  // written below; the selection rules see the list before that.
  const atomicEffects = getCustomAtomicEffects({
    effectTools: [card.effectTools, special.atomicEffects, reusableAtomicEffects]
      .filter(Array.isArray)
      .flat(),
  });
  // Undefined for a card without such output, which makes the spreads below add nothing and turns
  // both output flags false.
  const output = readPositiveEnergyOutput(card, effects);
  const { rctOutputInstantKillCurses = true } = special;
  return {
    ...card,
    ...special,
    ...PREPARED,
    ...readIdentity(card),
    ...readSelection(card, atomicEffects),
    ...readNumbers(card, actionPatch),
    ...readAccuracy(card, actionPatch),
    ...readDomain(card, effects, domainAction),
    ...buildDirectBattleSummonRuntime(card),
    summonEntryDamageDisabled: Boolean(card.summon?.entryDamageDisabled),
    effectTools: uniqueAtomicEffects(atomicEffects),
    directEffectOperations: operations,
    ...output,
    rctOutput: output !== undefined,
    rctOutputExternal: output !== undefined,
    effects: {
      ...effects,
      ...(output && { ...output, rctOutputExternal: true, rctOutputInstantKillCurses }),
      activateDomain: card.domain?.action === 'expand' || Boolean(effects.activateDomain),
      releaseDomain: card.domain?.action === 'release' || Boolean(effects.releaseDomain),
    },
  };
}

/** The document in which a card's domain action is looked up. */
export function getDomainSource(): object | null {
  // The second document is used only when the first is null or undefined; an empty first document
  // still wins.
  return state.battleDomains ?? state.duelDomainProfiles;
}

/** The ids of its mechanics, and the first of them on its own. */
export function readMechanics(card: DuelAction): Pick<ActionFields, 'mechanicIds' | 'mechanicId'> {
  const mechanicIds = normalizeDuelMechanicIds(card);
  const [mechanicId] = mechanicIds;
  // Without a first id the key is left out altogether, so spreading this over a card does not
  // overwrite a `mechanicId` it already has with undefined.
  return mechanicId ? { mechanicIds, mechanicId } : { mechanicIds };
}

function isPrepared(card: DuelAction): boolean {
  // Both marks have to match. A card that carries just one of them, or another value, is prepared
  // again.
  return (
    card.directRuntimePreparedVersion === PREPARED.directRuntimePreparedVersion &&
    card.legacyAtomicMigrationVersion === PREPARED.legacyAtomicMigrationVersion
  );
}

/** What the domain's action does joins the card's own effects. */
function prepareDirectBattleDomainActionRuntime(
  card: DirectBattleCard,
  effects: DuelEffects,
): BattleDomainActionRuntime | null {
  // Without a runtime the effects stay untouched, and the null tells `readDomain` to leave out the
  // domain's name, class and action.
  const runtime = resolveBattleCardDomainActionRuntime(card, getDomainSource());
  if (!runtime) return null;
  // These add up, with a missing value counting as 0: a card's gauge of 2 and the domain's 3 make
  // 5.
  for (const key of ['domainLoadDelta', 'jackpotGaugeDelta', 'jackpotRoundDelta'] as const)
    effects[key] = (effects[key] ?? 0) + runtime[key];
  // The two flags are only ever switched on, so a domain action cannot take away what the card
  // itself claims.
  if (runtime.jackpotProgress) effects.jackpotProgress = true;
  if (runtime.claimJackpot) effects.claimJackpot = true;
  const { selfStatus, opponentStatus } = runtime;
  // A status without an id is ignored. The list and the status are copied, so neither the earlier
  // list nor the runtime's own status is shared with the result.
  if (selfStatus?.id) effects.selfStatuses = [...(effects.selfStatuses ?? []), { ...selfStatus }];
  if (opponentStatus?.id)
    effects.opponentStatuses = [...(effects.opponentStatuses ?? []), { ...opponentStatus }];
  // Copied first because the next line adds into the map it is given; the map that the effects
  // held before stays as it was. It also supplies an empty map where there was none.
  effects.weightDeltas = { ...effects.weightDeltas };
  addEffectMap(effects.weightDeltas, runtime.weightDeltas);
  return runtime;
}

function readIdentity(card: DirectBattleCard): ActionFields & Pick<DuelAction, 'id'> {
  const id = card.id || card.actionId || card.cardId || '';
  // A summary of nothing but spaces counts as missing and gives way to the stock sentence. The
  // flavour text still prefers the card's own `flavorSummary` to that sentence.
  const told = card.summary?.trim();
  const summary = told || '暂无效果说明。';
  // Such tags are copied among the special hand tags, whatever their case, and `distinct` keeps
  // one that stands in both lists from appearing twice.
  const constitutions = card.tags?.filter((tag) => /^special_constitution_/i.test(tag)) ?? [];
  return {
    id,
    actionId: card.actionId || id,
    cardId: card.cardId || id,
    label: card.label || card.name || id,
    name: card.name || card.label || id,
    cardType: card.cardType || card.type || 'technique',
    description: summary,
    effectSummary: summary,
    flavorSummary: told || card.flavorSummary || summary,
    specialHandTags: distinct([...(card.specialHandTags ?? []), ...constitutions]),
    ...readMechanics(card),
  };
}

function readSelection(card: DirectBattleCard, atomicEffects: readonly AtomicEffect[]): ActionFields {
  const { selection } = card;
  // The flag must be exactly true; a text such as "true" or the number 1 does not switch a rule
  // on.
  const isRuled = (flag: string): boolean =>
    atomicEffects.some(({ tool, params }) => tool === 'selection_rule' && params[flag] === true);
  // An explicit false in `retainedPermanent` overrules the selection's retention, since only null
  // or undefined falls through. For the other three a false on the card does not: any source that
  // says yes is enough.
  return {
    guaranteedPerTurn: Boolean(card.guaranteedPerTurn || selection?.guaranteed),
    retainedPermanent: card.retainedPermanent ?? selection?.retention === 'permanent',
    ignoreHandSelectionLimit:
      card.ignoreHandSelectionLimit || selection?.ignoreLimit || isRuled('ignoreSelectionLimit'),
    doesNotCountTowardSelectionLimit:
      card.doesNotCountTowardSelectionLimit ||
      selection?.doesNotCountTowardLimit ||
      isRuled('doesNotCountTowardSelectionLimit'),
  };
}

const PIERCING_SHARE = 0.25;

function readNumbers(
  { cost, effect, scaling }: DirectBattleCard,
  patch: DirectCardActionPatch,
): ActionFields {
  const piercing = scaling.source === '穿透攻击' ? PIERCING_SHARE : 0;
  // The largest share counts, not the sum: 0.1 from the card, 0.2 from its operations and 0.25 for
  // piercing give 0.25. The clamp further down caps it at 0.9, even where an operation brought
  // 0.95.
  const ignored = Math.max(effect.special?.blockIgnoreRatio ?? 0, patch.blockIgnoreRatio ?? 0, piercing);
  // A card without an AP price costs 1, one without a CE price costs 0, and negative values become
  // 0. Domain load and pressure have no such floor, so a card can lower them.
  return {
    apCost: Math.max(0, cost.ap ?? 1),
    ceCost: Math.max(0, cost.ce ?? 0),
    damage: Math.max(0, effect.damage ?? 0),
    block: Math.max(0, effect.block ?? 0),
    healing: Math.max(0, effect.healing ?? 0),
    stabilityDamage: Math.max(0, effect.stabilityDamage ?? 0),
    ceDamage: Math.max(0, effect.ceDamage ?? 0),
    domainLoadDelta: effect.domainLoad ?? 0,
    domainPressure: effect.domainPressure ?? 0,
    blockIgnoreRatio: clamp(ignored, 0, 0.9),
    damageType: effect.damageType || 'none',
  };
}

function readAccuracy({ accuracy }: DirectBattleCard, patch: DirectCardActionPatch): ActionFields {
  // A modifier from the operations replaces the card's own instead of adding to it, even when it
  // is 0. Evasion is allowed unless the card says exactly false.
  return {
    accuracyProfile: accuracy?.profile || 'none',
    ...(typeof accuracy?.hitRate === 'number' && { baseHitRate: accuracy.hitRate }),
    hitRateModifier: patch.hitRateModifier ?? accuracy?.modifier ?? 0,
    evasionAllowed: accuracy?.evasionAllowed !== false,
    ...(accuracy?.onMiss && { onMiss: { ...accuracy.onMiss } }),
  };
}

const DEFAULT_OUTPUT_HEAL_SCALE = 0.8;

/** Of a card that puts positive energy out of the body; nothing for any other. */
function readPositiveEnergyOutput(
  { effect: { special } }: DirectBattleCard,
  effects: DuelEffects,
): { rctOutputHealScale: number } | undefined {
  if (!special?.rctOutputExternal && !special?.rctOutput && !effects.rctOutputExternal) return undefined;
  // A scale of 0 is kept, as only null or undefined moves on to the next source; a negative one
  // ends as 0.
  const scale = special?.rctOutputHealScale ?? effects.rctOutputHealScale ?? DEFAULT_OUTPUT_HEAL_SCALE;
  return { rctOutputHealScale: Math.max(0, scale) };
}

function readDomain(
  card: DirectBattleCard,
  effects: DuelEffects,
  runtime: BattleDomainActionRuntime | null,
): ActionFields {
  // True when one of these deltas is not zero and no context reads "normal", ignoring case and
  // outer spaces. A card with an empty context list therefore qualifies. The gauge already
  // includes the domain action's share.
  const pressesSubPhaseOnly =
    Boolean(effects.evidencePressureDelta || effects.defensePressureDelta || effects.jackpotGaugeDelta) &&
    !card.contexts.some((context) => context.trim().toLowerCase() === 'normal');
  // The domain found by the lookup takes precedence over the id written on the card.
  const domainProfileId = runtime?.domainId || card.domain?.id;
  return {
    domainSpecific:
      SUB_PHASE_CARD_TYPES.has(card.type || card.cardType) ||
      runtime?.domainType === 'jackpot_rule' ||
      pressesSubPhaseOnly,
    ...(domainProfileId && { domainProfileId }),
    ...(runtime && {
      domainName: runtime.domainName,
      domainClass: runtime.domainType,
      domainActionId: runtime.actionId,
      directDomainActionRuntime: runtime,
    }),
  };
}
