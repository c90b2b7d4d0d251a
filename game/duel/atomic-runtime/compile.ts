// Before a card is paid for, its authored effects are sorted by their moment: some run at once, some become part
// of the card, and the rest wait for the blow or for the end of the turn.

import { pickFields } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { clamp } from '../../base/numbers.ts';
import { getCustomAtomicEffects, isCustomCharacterAtomicAction } from '../actions/atomic.ts';
import { isDirectBattleCard } from '../actions/kinds.ts';
import { mapAuthoredAtomicCompatibilityOperation } from '../actions/operations.ts';
import { aimPreparingEffect } from '../actions/preparing-tools.ts';
import {
  amountParam,
  countParam,
  numberParam,
  textParam,
  textsParam,
  withinReason,
} from '../atomic-effects/parameters.ts';
import { type AtomicToolId, findAtomicTool } from '../atomic-effects/tools.ts';
import { copyCard } from '../card-record.ts';
import { meetsConditions } from '../field/atomic-conditions.ts';
import type {
  AtomicEffect,
  AtomicTiming,
  CustomAtomicRuntime,
  DuelBattle,
  DuelEffects,
  DuelResource,
  PlayedCard,
  UnitStats,
} from '../types.ts';
import { getCustomAtomicActionAvailability } from './availability.ts';
import { runAtomicEffect } from './operations.ts';
import { type AtomicPlay, findActiveCustomAtomicStatus, getCustomAtomicTarget } from './play.ts';
import { damageOf, ensureCustomAtomicActionTransforms, writeDamage } from './transforms.ts';

/** Card and effects are copies, to be settled in place of the given ones. */
export interface CompiledAction {
  action: PlayedCard;
  effects: DuelEffects;
  runtime: CustomAtomicRuntime;
}

type Compilation = CompiledAction & AtomicPlay;

export type Compile = (
  action: PlayedCard,
  baseEffects: DuelEffects,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
) => CompiledAction;

/** A blocked card has changed nothing. */
export const prepareCustomAtomicRuntime: Compile = (action, baseEffects, actor, opponent, battle) => {
  const compiled = begin(action, baseEffects, actor, opponent, battle);
  const { runtime } = compiled;
  const verdict = getCustomAtomicActionAvailability(compiled.action, actor, opponent, battle);
  Object.assign(runtime, { blocked: !verdict.available, reason: verdict.reason });
  if (runtime.blocked) Object.assign(runtime, pickFields(verdict, ['counterId', 'required', 'current']));
  else if (runtime.effects.length > 0) {
    const compilation = { ...compiled, actor, opponent, battle };
    dropMirroredDomainLoad(compiled);
    for (const effect of runtime.effects) compileEffect(effect, compilation);
  }
  return compiled;
};

/** For a look at the blow, on a shadow of the battle. A card that is closed has numbers too. */
export const compileDamage: Compile = (action, baseEffects, actor, opponent, battle) => {
  const compiled = begin(action, baseEffects, actor, opponent, battle);
  const compilation = { ...compiled, actor, opponent, battle };
  for (const effect of getCustomAtomicEffects(compiled.action)) {
    if (findObstacle(effect, compilation)) continue;
    if (effect.tool === 'modify_damage') foldDamage(effect, compilation);
    else if (bearsOnBlow(effect)) runAtomicEffect(effect, compilation);
    foldConditional(effect, compilation);
  }
  return compiled;
};

const begin: Compile = (action, baseEffects, actor, opponent, battle) => {
  const card = copyCard(ensureCustomAtomicActionTransforms(action, actor, opponent, battle), {});
  const runtime: CustomAtomicRuntime = {
    effects: getCustomAtomicEffects(card),
    applied: [],
    skipped: [],
    pre: [],
    onHit: [],
    onMiss: [],
    post: [],
    turnEnd: [],
    blocked: false,
    reason: '',
  };
  return { action: card, effects: { ...baseEffects }, runtime };
};

/** The gate and the transforms have done their work already. */
const NOTED_TOOLS: ReadonlySet<string> = new Set<AtomicToolId>([
  'selection_rule',
  'require_value',
  'compute_action_value',
  'set_targeting',
  'set_action_mode',
  'set_action_order',
]);

/** Tools that have one moment, whichever their author names. */
const FORCED_TIMINGS: ReadonlyMap<string, AtomicTiming> = new Map<AtomicToolId, AtomicTiming>([
  ['pay_hp_cost', 'pre-damage'],
  ['modify_damage', 'pre-damage'],
  ['consume_counter', 'post-damage'],
  ['summon_unit', 'post-damage'],
]);

const QUEUES = {
  'on-hit': 'onHit',
  'on-miss': 'onMiss',
  'post-damage': 'post',
  'turn-end': 'turnEnd',
} as const;

function compileEffect(effect: AtomicEffect, compilation: Compilation): void {
  const { id, tool, target, trigger } = effect;
  const { runtime } = compilation;
  const obstacle = findObstacle(effect, compilation);
  if (obstacle) {
    runtime.skipped.push({ id, tool, ...obstacle });
    return;
  }
  // The duel has no moment of its own for the other triggers: they run after the damage.
  const requested = trigger === 'pre-damage' || trigger === 'turn-end' ? trigger : 'post-damage';
  const forced = FORCED_TIMINGS.get(tool);
  const timing = NOTED_TOOLS.has(tool)
    ? 'availability'
    : (forced ?? (trigger === 'on-hit' || trigger === 'on-miss' ? trigger : requested));
  place(effect, timing, compilation);
  runtime.applied.push({
    id,
    tool,
    target,
    timing,
    ...(forced && forced !== requested && { forcedTiming: true }),
  });
}

/** A shadow has no hands of its own, and what lies in a hand makes no blow heavier. */
const bearsOnBlow = ({ tool, trigger }: AtomicEffect): boolean =>
  trigger === 'pre-damage' && !FORCED_TIMINGS.has(tool) && findAtomicTool(tool)?.category !== 'hand';

function findObstacle(
  effect: AtomicEffect,
  play: AtomicPlay,
): Pick<CustomAtomicRuntime['skipped'][number], 'reason' | 'statusId'> | undefined {
  if (!meetsConditions(effect, play)) return { reason: 'condition-false' };
  const statusId = effect.tool === 'modify_damage' ? textParam(effect.params.requiredTargetStatusId) : '';
  if (statusId && !findActiveCustomAtomicStatus(getCustomAtomicTarget(effect, play), statusId, play.battle))
    return { reason: 'required-target-status-missing', statusId };
  return undefined;
}

function place(effect: AtomicEffect, timing: AtomicTiming, compilation: Compilation): void {
  const { action, runtime } = compilation;
  foldConditional(effect, compilation);
  if (effect.tool === 'pay_hp_cost') foldHpCost(effect, compilation);
  else if (effect.tool === 'modify_damage') foldDamage(effect, compilation);
  else if (effect.tool === 'summon_unit' && !action.summonSpec) foldSummon(effect, compilation);
  else if (timing === 'pre-damage') runtime.pre.push(runAtomicEffect(effect, compilation));
  else if (timing !== 'availability') runtime[QUEUES[timing]].push(effect);
}

function foldHpCost({ params }: AtomicEffect, { effects }: Compilation): void {
  effects.selfHpCostFlat = (effects.selfHpCostFlat ?? 0) + amountParam(params.amount);
  effects.selfHpCostRatio = (effects.selfHpCostRatio ?? 0) + amountParam(params.ratio);
  if (params.nonlethal !== false) effects.selfHpCostNonlethal = true;
}

function foldDamage({ params }: AtomicEffect, { action, effects }: Compilation): void {
  effects.damageScale = withinReason((effects.damageScale ?? 1) * amountParam(params.multiplier, 1));
  const flat = numberParam(params.flat);
  if (flat !== 0) writeDamage(action, Math.max(0, damageOf(action) + flat));
  const atLeast = amountParam(params.penetrationRatio);
  const added = amountParam(params.penetrationAdd);
  if (atLeast > 0 || added > 0)
    action.blockIgnoreRatio = clamp(Math.max(action.blockIgnoreRatio ?? 0, atLeast) + added, 0, 0.9);
}

/** What a card does while it is prepared, where its author has set a condition. Without one it has acted by now. */
function foldConditional(effect: AtomicEffect, { action, effects }: Compilation): void {
  const aimed = effect.when.length > 0 && aimPreparingEffect(effect);
  if (!aimed || !isCustomCharacterAtomicAction(action) || !isDirectBattleCard(action)) return;
  const actionPatch = { hitRateModifier: action.hitRateModifier ?? 0, blockIgnoreRatio: 0 };
  // What is lent is looked up on the card itself.
  const isLoan = effect.tool === 'unlock_card_pool';
  if (isLoan) action.effects = { ...action.effects };
  const changed = (isLoan && action.effects) || effects;
  mapAuthoredAtomicCompatibilityOperation({ card: action, effects: changed, actionPatch }, { ...aimed });
  action.hitRateModifier = actionPatch.hitRateModifier;
  action.blockIgnoreRatio = clamp(
    Math.max(action.blockIgnoreRatio ?? 0, actionPatch.blockIgnoreRatio),
    0,
    0.9,
  );
}

/** The unit itself comes with the summon step, like that of any other card. */
function foldSummon(effect: AtomicEffect, compilation: Compilation): void {
  const { params } = effect;
  const summonId = textParam(params.summonId, 'custom_summon');
  const uniqueSummonKey = textParam(params.uniqueKey) || textParam(params.uniqueSummonKey, summonId);
  const unitStats: UnitStats = {
    customAtomicSummonId: summonId,
    maxHp: countParam(params.maxHp, 100),
    damage: amountParam(params.attack),
    block: amountParam(params.defense),
    damageReductionRatio: Math.min(0.95, amountParam(params.damageReductionRatio)),
    blockIgnoreRatio: Math.min(0.9, amountParam(params.blockIgnoreRatio)),
    damageType: textParam(params.damageType, 'shikigami_melee'),
    accuracyProfile: textParam(params.accuracyProfile, 'melee'),
    uniqueSummonKey,
    tags: distinct(['custom_atomic_summon', '召唤物', ...textsParam(params.tags)]),
  };
  compilation.action.unitStats = unitStats;
  compilation.action.summonSpec = {
    unitCardId: summonId,
    unitName: textParam(params.name, '自定义召唤物'),
    ownerSide: getCustomAtomicTarget(effect, compilation).side,
    control: 'player_controlled',
    placement: textParam(params.placement, 'shikigami_zone'),
    summonLane: 'custom',
    zoneLabel: '召唤物区',
    durationRounds: amountParam(params.durationRounds),
    uniqueSummonKey,
    maintenanceCeCost: amountParam(params.maintenanceCeCost),
    unitStats,
  };
}

/** The workbench repeats a domain-load effect among the card's printed numbers. Only the effect counts. */
function dropMirroredDomainLoad({ action, runtime }: CompiledAction): void {
  if (
    !runtime.effects.some(
      ({ tool, params }) => tool === 'adjust_resource' && params.resource === 'domainLoad',
    )
  )
    return;
  action.effect = { ...action.effect, domainLoad: 0 };
  action.domainLoadDelta = 0;
}
