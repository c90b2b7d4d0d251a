// What the card comes to with its mechanics and written effects, and its price.
import { clamp, finiteOr, roundStored } from '../../base/numbers.ts';
import { getYsmeerArsenalCopyDamageScale } from '../actions/copy-kinds.ts';
import { isDirectBattleCard } from '../actions/kinds.ts';
import { collectDuelMechanicsForAction, mergeDuelMechanicEffects } from '../actions/mechanics.ts';
import { prepareCustomAtomicRuntime } from '../atomic-runtime/compile.ts';
import { showHighCeSaturationStatus } from '../field/status-scales.ts';
import { calculateDirectBattleCardSettlementWithTactics, getDuelActionCost } from '../gates/costs.ts';
import { calculateActionNumericPreview } from '../gates/holder-numbers.ts';
import { applyDuelActionHpCost } from '../gates/hp-cost.ts';
import { refitCompiled } from '../gates/patch-chain.ts';
import {
  type CardNumbers,
  type Compiled,
  file,
  type PaidPlay,
  type Play,
  refuse,
  type Standing,
} from '../play.ts';
import { ensureDuelActionContext } from '../resources/action-context.ts';
import { applyDuelSummonUpkeep } from '../summons/upkeep.ts';
import { getDuelTacticActionModifiers, getDuelTacticDefenseModifiers } from '../tactics/modifiers.ts';
import type { DuelAction, DuelActionRefusal, DuelEffects, DuelResource } from '../types.ts';

/** Written effects that come before the damage run here, so before the price. */
export function compile(play: Play, prepare = prepareCustomAtomicRuntime): Compiled | DuelActionRefusal {
  const { action, actor, opponent, battle } = play;
  const tactic = getDuelTacticActionModifiers(action, actor, opponent, battle);
  const mechanics = [
    ...collectDuelMechanicsForAction(action),
    ...play.mechanisms.map(({ id, label, log }) => ({
      id: id || 'generic_special_mechanism',
      label: label || '特殊机制',
      logTemplate: log,
    })),
  ];
  // A battle card may carry its effects in two fields; where both name the same one, `effect`
  // wins.
  const own = isDirectBattleCard(action) ? { ...action.effects, ...action.effect } : action.effects;
  const merged = mergeDuelMechanicEffects(own, mechanics);

  // CE that is not a finite number becomes the full pool, and a negative value becomes 0. This
  // precedes the snapshot, so `before` holds usable numbers, taken before any written effect has
  // changed them.
  actor.ce = Math.max(0, finiteOr(actor.ce, actor.maxCe));
  const before = { actor: standingOf(actor), opponent: standingOf(opponent) };
  // `forecastCard` hands in `compileDamage` here in place of the default.
  const { runtime, ...compiled } = prepare(action, merged, actor, opponent, battle);
  // A blocked card is refused before `pay` is reached, so its price is not taken.
  if (runtime.blocked) return refuse(runtime.reason || '原子效果前置条件未满足。', { customAtomic: runtime });
  // From here on `play.action` is the compiled card, and `pay` and `reckonNumbers` read that one.
  // The local `action` still holds the card as it came in.
  play.action = refitCompiled(compiled.action, actor);
  return {
    tactic,
    defence: getDuelTacticDefenseModifiers(opponent, battle),
    mechanics,
    effects: weakenCopy(compiled.effects, compiled.action),
    atomic: runtime,
    before,
  };
}

/** The side's units are paid for first. The card's numbers are taken while its price is still in the pool. */
export function pay(play: Play, compiled: Compiled): PaidPlay {
  const { action, actor, opponent, battle } = play;
  // Must follow `compile`, whose result is merged into the play at the end.
  const contexts = ensureDuelActionContext(battle);
  file(play, 'summonUpkeep', applyDuelSummonUpkeep(actor, battle));
  const numbers = reckonNumbers(play);
  if (numbers.packet) showHighCeSaturationStatus(actor, numbers.packet, battle);

  // A price that is not finite counts as 0, and no more is taken than the pool holds: with 20 CE
  // and a price of 25, `costCe` is 20. It is thus what was really paid, and the pool cannot fall
  // below 0.
  const costCe = clamp(finiteOr(getDuelActionCost(action, actor, battle), 0), 0, actor.ce);
  actor.ce = roundStored(actor.ce - costCe, 3);
  const hpCost = applyDuelActionHpCost(action, actor, battle);
  // The same object grows into a `PaidPlay`, so whoever already holds the play sees the new fields
  // as well.
  return Object.assign(play, compiled, numbers, {
    actorContext: contexts[actor.side],
    opponentContext: contexts[opponent.side],
    costCe,
    hpCost,
  });
}

/**
 * `packet` stays undefined for anything but a battle card, and `loadDomain` relies on that to tell
 * the two apart.
 */
export function reckonNumbers({ action, actor, opponent, battle }: Play): CardNumbers {
  return {
    preview: calculateActionNumericPreview(action, actor, battle),
    packet: isDirectBattleCard(action)
      ? calculateDirectBattleCardSettlementWithTactics(action, actor, opponent, battle)
      : undefined,
  };
}

/** A copy that does without its technique's stock hits less hard. */
export function weakenCopy(effects: DuelEffects, action: DuelAction): DuelEffects {
  // Other scales yield a new object, so the effects passed in stay unchanged: 1.5 at a scale of
  // 0.6 becomes 0.9, and a missing `damageScale` counts as 1.
  const scale = getYsmeerArsenalCopyDamageScale(action);
  return scale === 1
    ? effects
    : { ...effects, damageScale: roundStored((effects.damageScale ?? 1) * scale, 4) };
}

/**
 * Copies plain values, the domain's included, so that later changes to the fighter do not reach
 * the snapshot.
 */
function standingOf({ hp, ce, stability, domain }: DuelResource): Standing {
  return { hp, ce, stability, domainLoad: domain.load, domainActive: domain.active };
}
