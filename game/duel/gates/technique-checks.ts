// What techniques have against a card: a stock that is short, a summon that is spent, an ability that blocks.
import { isYsmeerArsenalCopiedSpecialResourceAction } from '../actions/copy-kinds.ts';
import { isReverseCursedTechniqueOutputAction } from '../actions/kinds.ts';
import {
  isCalvenneTruePureLoveCannonAction,
  isCalvenneYsmeerFullManifestationAction,
  isCurseSpiritManipulationUniqueSummonAction,
  isMaximumPomberlyAction,
  isTenShadowsUniqueShikigamiAction,
} from '../actions/summon-kinds.ts';
import { hasReverseCursedTechniqueOutputTarget } from '../damage/positive-energy.ts';
import { hasActiveCalvenneYsmeerManifestation } from '../field/companion.ts';
import {
  hasCalvenneYsmeerManifestationBeenSummoned,
  hasCurseSpiritManipulationSummonBeenUsed,
  hasTenShadowsShikigamiBeenSummoned,
} from '../field/once-summons.ts';
import { getActiveCurseSpiritManipulationUnitCount } from '../field/units.ts';
import { getBattleSpecialAbilitiesForRuntime } from '../rule-documents.ts';
import { runBattleSpecialEntry } from '../special-abilities/runtime.ts';
import { getMaximumPomberlyCandidateUnits, getMaximumPomberlyCooldownState } from '../techniques/finisher.ts';
import { askTechniqueGates } from '../techniques/orders.ts';
import { turnOf } from '../turns.ts';
import { ask, type Check, findRefusal, type Request, refuse } from './check.ts';

/** The special abilities are asked once. What they say of blood is read before the summons, the rest behind them. */
export function findTechniqueRefusal(request: Request): string | undefined {
  const early = findRefusal(EARLY_CHECKS, request);
  if (early !== undefined) return early;
  const block = findAbilityBlock(request);
  if (block?.includes('赤血')) return block;
  return findRefusal(FIELD_CHECKS, request) ?? block ?? askLateGates(request);
}

const MOST_CURSES = 3;

const EARLY_CHECKS: readonly Check[] = [
  ask(({ action, actor, battle }) => askTechniqueGates('early', action, actor, battle)),
  refuse(
    '奎隆伊斯蜜尚未完全显现，无法使用真-纯爱大炮',
    ({ action, actor, battle }) =>
      isCalvenneTruePureLoveCannonAction(action) && !hasActiveCalvenneYsmeerManifestation(battle, actor.side),
  ),
];

const FIELD_CHECKS: readonly Check[] = [
  refuse(
    '该zud式神本场已经召唤过',
    ({ action, actor, battle }) =>
      isTenShadowsUniqueShikigamiAction(action) &&
      hasTenShadowsShikigamiBeenSummoned(battle, actor.side, action),
  ),
  checkManifestation,
  checkStockedCurse,
  checkPomberly,
  refuse(
    '当前没有可外放的咒灵目标或需要治疗的目标',
    ({ action, actor, opponent, battle }) =>
      isReverseCursedTechniqueOutputAction(action) &&
      !hasReverseCursedTechniqueOutputTarget(action, actor, opponent, battle),
  ),
];

const askLateGates = ask(({ action, actor, battle }) => askTechniqueGates('late', action, actor, battle));

function findAbilityBlock({ action, actor, opponent, battle }: Request): string | undefined {
  const { availability } = runBattleSpecialEntry('availability', {
    abilities: getBattleSpecialAbilitiesForRuntime(),
    battle,
    side: actor.side,
    actor,
    opponent,
    action,
    card: action,
    turn: turnOf(battle),
  });
  return availability && (availability.reason || availability.reasonId || 'special availability blocked');
}

function checkManifestation({ action, actor: { side }, battle }: Request): string | undefined {
  if (!isCalvenneYsmeerFullManifestationAction(action)) return undefined;
  if (hasActiveCalvenneYsmeerManifestation(battle, side)) return '奎隆伊斯蜜已经完全显现';
  if (hasCalvenneYsmeerManifestationBeenSummoned(battle, side, action)) return '奎隆伊斯蜜本场已经显现过';
  return undefined;
}

function checkStockedCurse({ action, actor: { side }, battle }: Request): string | undefined {
  if (!isCurseSpiritManipulationUniqueSummonAction(action)) return undefined;
  if (hasCurseSpiritManipulationSummonBeenUsed(battle, side, action)) return '该咒灵库存本场已经放出过';
  if (getActiveCurseSpiritManipulationUnitCount(battle, side) < MOST_CURSES) return undefined;
  return `咒灵式神区已满（最多同时维持${MOST_CURSES}只）；需先让咒灵退场或投入“潘柏”`;
}

/** The arsenal's copy needs no curses and knows no rest. */
function checkPomberly({ action, actor, battle }: Request): string | undefined {
  if (!isMaximumPomberlyAction(action) || isYsmeerArsenalCopiedSpecialResourceAction(action))
    return undefined;
  const spec = action.maximumPomberlySpec;
  const needed = Math.max(1, Math.round(spec?.minUnits ?? 1));
  if (getMaximumPomberlyCandidateUnits(battle, actor.side, action).length < needed)
    return spec?.requiresPriorRoundUnits
      ? `极之番-潘柏至少需要${needed}只在本回合开始前已入场的咒灵`
      : `极之番-潘柏至少需要投入${needed}只场上咒灵`;
  const { remainingRounds } = getMaximumPomberlyCooldownState(battle, actor.side, action);
  return remainingRounds > 0 ? `极之番-潘柏仍在冷却（剩余${remainingRounds}回合）` : undefined;
}
