// 黑鸟操术 spends feathers. A boost card multiplies the attacks that are picked with it, and their price too; and
// as all cards of a turn are picked before one is paid, each has to leave enough for the others.
import { clamp, roundStored, sum } from '../../base/numbers.ts';
import { isYsmeerArsenalCopiedSpecialResourceAction } from '../actions/copy-kinds.ts';
import {
  getBlackBirdBoostMultiplier,
  isBlackBirdBoostAction,
  isBlackBirdManipulationAction,
} from '../actions/family-kinds.ts';
import { getRuntimeActionNumber, setRuntimeActionEffectNumber } from '../actions/numbers.ts';
import { getDuelSelectedHandActions, getUnsettledHandActions } from '../field/hands.ts';
import { nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { putStatus } from '../statuses.ts';
import { getBlackBirdState, updateBlackBirdCounter } from '../stocks/feathers.ts';
import { hasBlackBirdManipulationAccess } from '../stocks/owners.ts';
import {
  type BlackBirdResult,
  type BlackBirdRuntime,
  type DuelAction,
  type DuelBattle,
  type DuelSide,
  type DuelStatusEffect,
  type FeatherCosts,
  OPEN,
  refused,
  type SelectedHandEntry,
  type Verdict,
} from '../types.ts';
import type { LandedCard, TechniqueFamily } from './family.ts';
import { copyForPatch, type PatchedCard } from './patching.ts';

export const blackBird = {
  gate(action, actor, battle) {
    if (!isBlackBirdManipulationAction(action)) return OPEN;
    const isCopy = isYsmeerArsenalCopiedSpecialResourceAction(action);
    if (!isCopy && !hasBlackBirdManipulationAccess(actor, battle)) return refused('需要黑鸟操术特殊手札');
    const others = pickedBeside(action, getDuelSelectedHandActions(battle, actor.side));
    const clashes =
      (isBlackBirdBoostAction(action) && others.some(isRefill)) ||
      (isRefill(action) && others.some(isBlackBirdBoostAction));
    if (clashes) return refused('乌羽助力不能与乌羽号令、乌羽号召并用');
    return isCopy ? OPEN : gateByFeathers(action, battle, actor.side);
  },

  patch(action, actor, _opponent, battle) {
    if (action.blackBirdRuntime || !isBlackBirdManipulationAction(action)) return action;
    const isCopy = isYsmeerArsenalCopiedSpecialResourceAction(action);
    if (!isCopy && !hasBlackBirdManipulationAccess(actor, battle)) return action;
    const { feathers, maxFeathers } = getBlackBirdState(battle, actor.side);
    const effectMultiplier = multiplierOf(action, battle, actor.side);
    const card = copyForPatch(action);
    card.blackBirdRuntime = {
      active: true,
      effect: action.blackBirdSpec?.effect ?? '',
      feathersBefore: feathers,
      maxFeathersBefore: maxFeathers,
      ...costsOf(action, isCopy ? 0 : effectMultiplier),
      effectMultiplier,
      ysmeerArsenalCopiedSpecialResourceBypass: isCopy,
    };
    if (isAttack(action)) multiplyBlow(card, effectMultiplier);
    if (action.blackBirdSpec?.effect === 'defense') raiseFlock(card);
    if (isBlackBirdBoostAction(action))
      card.effects.selfStatuses = [...(card.effects.selfStatuses ?? []), boostStatus(action)];
    return card;
  },

  reserve({ blackBirdRuntime: runtime }, { side }, shadow) {
    if (!runtime || runtime.ysmeerArsenalCopiedSpecialResourceBypass) return true;
    const held = getBlackBirdState(shadow, side);
    const maxFeathers = held.maxFeathers - runtime.maxFeatherCost;
    const feathers = Math.min(held.feathers, maxFeathers) - runtime.featherCost;
    if (feathers >= 0) updateBlackBirdCounter(shadow, side, { feathers, maxFeathers });
    return feathers >= 0;
  },

  afterDamage(landed) {
    const { action, actor } = landed;
    if (!action.blackBirdRuntime) return undefined;
    const result = payFeathers(landed, action.blackBirdRuntime);
    const isBoost = isBlackBirdBoostAction(action);
    if (isBoost) putStatus(actor, { ...boostStatus(action), source: 'black_bird_manipulation' });
    if (isBoost || result.consumed || result.maxConsumed || result.gained) logFeathers(landed, result);
    return { blackBirdManipulation: result };
  },
} satisfies TechniqueFamily;

/** The command and the summons. */
function isRefill({ id, label, name, blackBirdSpec }: DuelAction): boolean {
  return (
    blackBirdSpec?.effect === 'gain' ||
    /^feature_black_bird_(?:command|summon)$/.test(id) ||
    /乌羽号[令召]/.test(label || name || '')
  );
}

function isAttack(action: DuelAction): boolean {
  return action.blackBirdSpec?.effect === 'attack' && !isBlackBirdBoostAction(action) && !isRefill(action);
}

function pickedBeside(action: DuelAction, picks: readonly SelectedHandEntry[]): DuelAction[] {
  return picks.map((pick) => pick.action).filter(({ id }) => id !== action.id);
}

/** Of several boosts the strongest counts. */
function multiplierOf(action: DuelAction, battle: DuelBattle, side: DuelSide): number {
  if (!isAttack(action)) return 1;
  const boosts = pickedBeside(action, getDuelSelectedHandActions(battle, side)).filter(
    isBlackBirdBoostAction,
  );
  return Math.max(1, ...boosts.map(getBlackBirdBoostMultiplier));
}

function costsOf({ blackBirdSpec }: DuelAction, multiplier: number): FeatherCosts {
  const times = (cost = 0) => Math.max(0, Math.ceil(cost * multiplier));
  return {
    featherCost: times(blackBirdSpec?.featherCost),
    maxFeatherCost: times(blackBirdSpec?.maxFeatherCost),
  };
}

/** Counts the picks that have yet to pay. For a boost, the attacks among them count as they will with it. */
function gateByFeathers(action: DuelAction, battle: DuelBattle, side: DuelSide): Verdict {
  const isBoost = isBlackBirdBoostAction(action);
  const costs = [action, ...pickedBeside(action, getUnsettledHandActions(battle, side))].map((card) =>
    costsOf(
      card,
      isBoost && isAttack(card) ? getBlackBirdBoostMultiplier(card) : multiplierOf(card, battle, side),
    ),
  );
  const { feathers, maxFeathers } = getBlackBirdState(battle, side);
  const limitLeft = maxFeathers - sum(costs.map((cost) => cost.maxFeatherCost));
  if (limitLeft < 0) return refused('乌羽上限不足');
  return sum(costs.map((cost) => cost.featherCost)) > Math.min(feathers, limitLeft)
    ? refused('乌羽数量不足')
    : OPEN;
}

function multiplyBlow(card: PatchedCard, multiplier: number): void {
  const damage = getRuntimeActionNumber(card, 'damage');
  if (damage <= 0) return;
  const shock = card.effect?.stabilityDamage ?? card.stabilityDamage ?? card.baseStabilityDamage ?? 0;
  const pressure = card.effect?.domainPressure ?? card.domainPressure ?? card.baseDomainPressure ?? 0;
  setRuntimeActionEffectNumber(card, 'damage', damage * multiplier);
  setRuntimeActionEffectNumber(card, 'stabilityDamage', shock * multiplier);
  setRuntimeActionEffectNumber(card, 'domainPressure', pressure * multiplier);
}

/** A better guard that the card has by itself stays. */
function raiseFlock({ effects, blackBirdSpec }: PatchedCard): void {
  const { defenseRatio = 0, reductionCap = 0 } = blackBirdSpec ?? {};
  const left = 1 - clamp(defenseRatio, 0, 1);
  effects.incomingHpScale = roundStored(Math.min(effects.incomingHpScale ?? 1, left), 4);
  effects.incomingHpReductionCap = Math.max(0, effects.incomingHpReductionCap ?? 0, reductionCap);
}

/** For the eye only: the boost works through the cards that are picked with it. */
function boostStatus(action: DuelAction): DuelStatusEffect {
  return { id: 'blackBirdBoost', label: '乌羽助力', rounds: 1, value: getBlackBirdBoostMultiplier(action) };
}

/** Pays what is there. */
function payFeathers({ action, actor, battle }: LandedCard, runtime: BlackBirdRuntime): BlackBirdResult {
  const before = getBlackBirdState(battle, actor.side);
  const consumed = Math.min(before.feathers, runtime.featherCost);
  const maxConsumed = Math.min(before.maxFeathers, runtime.maxFeatherCost);
  const maxFeathers = before.maxFeathers - maxConsumed;
  const left = Math.min(before.feathers - consumed, maxFeathers);
  const refill = runtime.effect === 'gain' ? Math.max(0, action.blackBirdSpec?.gain ?? 0) : 0;
  const after = updateBlackBirdCounter(battle, actor.side, { feathers: left + refill, maxFeathers });
  return {
    effect: runtime.effect,
    feathersBefore: before.feathers,
    feathersAfter: after.feathers,
    maxFeathersBefore: before.maxFeathers,
    maxFeathersAfter: after.maxFeathers,
    consumed,
    maxConsumed,
    gained: after.feathers - left,
    effectMultiplier: runtime.effectMultiplier,
  };
}

function logFeathers({ action, actor, battle }: LandedCard, result: BlackBirdResult): void {
  const {
    feathersBefore,
    feathersAfter,
    maxFeathersBefore,
    maxFeathersAfter,
    consumed,
    maxConsumed,
    gained,
  } = result;
  recordDuelResourceChange(battle, {
    side: actor.side,
    title: '黑鸟操术',
    detail:
      `${nameFighter(actor, actor.side)} 使用 ${action.label || action.name || '黑鸟操术'}：` +
      `乌羽 ${feathersBefore} -> ${feathersAfter}，上限 ${maxFeathersBefore} -> ${maxFeathersAfter}。`,
    type: 'resource',
    delta: {
      blackBirdFeathers: feathersAfter - feathersBefore,
      blackBirdMaxFeathers: maxFeathersAfter - maxFeathersBefore,
      consumed,
      maxConsumed,
      gained,
    },
  });
}
