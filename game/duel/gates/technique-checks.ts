// What techniques have against a card: a stock that is short, a summon that is spent, an ability that blocks.
import { isReverseCursedTechniqueOutputAction } from '../actions/kinds.ts';
import { hasReverseCursedTechniqueOutputTarget } from '../damage/positive-energy.ts';
import { getBattleSpecialAbilitiesForRuntime } from '../rule-documents.ts';
import { runBattleSpecialEntry } from '../special-abilities/runtime.ts';
import { askTechniqueGates } from '../techniques/orders.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import { ask, type Check, findRefusal, type Request, refuse } from './check.ts';

/** The special abilities are asked once. What they say of blood is read before the summons, the rest behind them. */
export function findTechniqueRefusal(request: Request): string | undefined {
  const early = askGates('early')(request);
  if (early !== undefined) return early;
  const block = findAbilityBlock(request);
  if (block?.includes('赤血')) return block;
  return findRefusal(FIELD_CHECKS, request) ?? block ?? askGates('late')(request);
}

const askGates = (place: Parameters<typeof askTechniqueGates>[0]): Check =>
  ask(({ action, actor, battle }) => askTechniqueGates(place, action, actor, battle));

const FIELD_CHECKS: readonly Check[] = [
  askGates('summons'),
  refuse(
    '当前没有可外放的咒灵目标或需要治疗的目标',
    ({ action, actor, opponent, battle }) =>
      isReverseCursedTechniqueOutputAction(action) &&
      !hasReverseCursedTechniqueOutputTarget(action, actor, opponent, battle),
  ),
];

function findAbilityBlock({ action, actor, opponent, battle }: Request): string | undefined {
  const { availability } = runBattleSpecialEntry('availability', {
    abilities: getBattleSpecialAbilitiesForRuntime(),
    battle,
    side: actor.side,
    actor,
    opponent,
    action,
    card: action,
    turn: getDuelActionTurnNumber(battle),
  });
  return availability && (availability.reason || availability.reasonId || 'special availability blocked');
}
