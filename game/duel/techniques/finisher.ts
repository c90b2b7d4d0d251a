// The curse user's finisher: he fuses the curses that he has on the field, and their HP becomes one blow.
import { clamp, finiteOr, roundStored, sum } from '../../base/numbers.ts';
import { isYsmeerArsenalCopiedSpecialResourceAction } from '../actions/copy-kinds.ts';
import { getBattleRuntimeActionDamage } from '../actions/numbers.ts';
import { isMaximumPomberlyAction } from '../actions/summon-kinds.ts';
import { getDuelGuardPriority } from '../damage/guards.ts';
import {
  isMaximumPomberlyConsumableUnit,
  logSummon,
  markMaximumPomberlyUsed,
  setDuelUnitHp,
} from '../field/units.ts';
import { file } from '../play.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import {
  type BattlefieldUnit,
  type CopiedFinisher,
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  type DuelSide,
  type FinisherConsumption,
  type FinisherMultiplier,
  type FusedCurse,
  type HeldCard,
  OPEN,
  refused,
} from '../types.ts';
import type { TechniqueFamily } from './family.ts';

/**
 * The last resort for a copied finisher, when the damage found for it is 0 or not a number.
 */
const USUAL_COPY_DAMAGE = 120;

const AREA = {
  id: 'maximum_pomberly_aoe',
  name: '极之番-潘柏',
  reason: 'maximum-pomberly-aoe',
} as const;

/**
 * The gate only asks; the curses are fused when shapeBlow runs. That step files its figures under
 * maximumPomberly, puts the damage into the blow and makes it an area blow. Once the blow has
 * landed or missed, weighBlow adds the area's result to the same record, so it depends on
 * shapeBlow having filed it.
 */
export const finisher = {
  /** The arsenal's copy needs no curses and knows no rest. */
  gate(action, { side }, battle) {
    if (!isMaximumPomberlyAction(action) || isYsmeerArsenalCopiedSpecialResourceAction(action)) return OPEN;
    const { minUnits = 1, requiresPriorRoundUnits } = action.maximumPomberlySpec ?? {};
    // At least one curse is needed, even if the card says 0.
    const needed = Math.max(1, Math.round(minUnits));
    // The curses are counted before the rest is looked at, so a player who lacks both is told
    // about the curses.
    if (getMaximumPomberlyCandidateUnits(battle, side, action).length < needed)
      return refused(
        requiresPriorRoundUnits
          ? `极之番-潘柏至少需要${needed}只在本回合开始前已入场的咒灵`
          : `极之番-潘柏至少需要投入${needed}只场上咒灵`,
      );
    const { remainingRounds } = getMaximumPomberlyCooldownState(battle, side, action);
    return remainingRounds > 0 ? refused(`极之番-潘柏仍在冷却（剩余${remainingRounds}回合）`) : OPEN;
  },

  /** With nothing to fuse, it deals nothing. */
  shapeBlow(play) {
    const { action, actor, opponent, battle, blow } = play;
    if (!isMaximumPomberlyAction(action)) return;
    // The second call is reached only when the first fused nothing, and it answers only for the
    // arsenal's copy. For an ordinary finisher that fused nothing both are undefined, and the
    // damage becomes 0.
    const fused =
      applyMaximumPomberlyConsumption(action, actor, opponent, battle) ??
      applyMaximumPomberlyYsmeerArsenalBypass(action);
    file(play, 'maximumPomberly', fused);
    blow.damage = fused?.damageFromHp ?? 0;
    if (!fused || blow.damage === 0) return;
    fused.aoe = true;
    // Takes over the scale of an area that the blow already had; without one the scale is 1.
    blow.area = { kind: 'technique', face: AREA, scale: blow.area?.scale ?? 1 };
    // The shock grows with the damage between two limits: 90 damage adds 0.1, 30 would give 0.033
    // and is lifted to 0.06, and from 252 on it stays at 0.28.
    blow.shock += clamp(blow.damage / 900, 0.06, 0.28);
  },

  weighBlow({ blow, records }) {
    if (records.maximumPomberly && blow.area?.result) records.maximumPomberly.aoeResult = blow.area.result;
  },
} satisfies TechniqueFamily;

/** Nothing happens with too few curses, or while the finisher is cooling down. */
export function applyMaximumPomberlyConsumption(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): FinisherConsumption | undefined {
  const { side } = actor;
  const { minUnits = 1, characterMaxHpDamageRatio = 0.75 } = action.maximumPomberlySpec ?? {};
  const curses = getMaximumPomberlyCandidateUnits(battle, side, action);
  // Both conditions are checked before any curse is touched. Past them the curses lose their HP,
  // so a later way out would cost the player his units for nothing.
  if (curses.length < Math.max(1, Math.round(minUnits))) return undefined;
  if (getMaximumPomberlyCooldownState(battle, side, action).remainingRounds > 0) return undefined;

  const turn = getDuelActionTurnNumber(battle);
  // fuse sets each curse to 0 HP and hands back what it had before. The total must therefore be
  // taken from these records, not from the units.
  const consumed = curses.map((curse) => fuse(curse, action, turn));
  // Stands behind the cooldown check, since the mark made here would otherwise put this very use
  // on cooldown.
  markMaximumPomberlyUsed(battle, side, turn);

  const totalHp = roundStored(sum(consumed.map(({ hp }) => hp)), 1);
  const { totalMultiplier, ...factors } = getMaximumPomberlyDamageMultiplier(action, actor, battle);
  // With 200 HP, the default multiplier of 1.5 and an energy score of 4, the factor is 1.5 × 1.2 =
  // 1.8 and the damage 360. An opponent with 400 maximum HP at the default share of 0.75 sets a
  // cap of 300, so damageFromHp is 300.
  const uncappedDamageFromHp = estimateMaximumPomberlyDamage(action, actor, battle, totalHp);
  // A negative share becomes 0, which means no cap, and damageCap is then left out of the figures.
  const ratio = Math.max(0, characterMaxHpDamageRatio);
  const damageCap = getDamageCap(opponent, ratio);
  const figures = {
    consumed,
    totalHp,
    ...factors,
    uncappedDamageFromHp,
    characterMaxHpDamageRatio: ratio,
    ...(damageCap !== undefined && { damageCap }),
    damageFromHp: Math.min(uncappedDamageFromHp, damageCap ?? uncappedDamageFromHp),
  };
  const source = { round: turn, actorSide: side, actionId: action.id, cardId: action.cardId ?? '' };
  logSummon(battle, { ...source, reason: 'maximum-pomberly-consume', ...figures });
  return { ...figures, consumedCount: consumed.length, damageMultiplier: totalMultiplier };
}

/** The finisher as the companion's arsenal lends it: its player has no curses, and strikes with a set amount. */
export function applyMaximumPomberlyYsmeerArsenalBypass(action: DuelAction): CopiedFinisher | undefined {
  if (!isYsmeerArsenalCopiedSpecialResourceAction(action)) return undefined;
  const { copiedFallbackDamage, fallbackDamage } = action.maximumPomberlySpec ?? {};
  // The first figure that is set wins, even when it is 0. The || further down then turns that 0
  // into the usual amount, and the result is never below 1.
  const damage = copiedFallbackDamage ?? fallbackDamage ?? getBattleRuntimeActionDamage(action);
  return {
    consumed: [],
    consumedCount: 0,
    totalHp: 0,
    damageFromHp: Math.max(1, Math.round(damage || USUAL_COPY_DAMAGE)),
    bypassedSpecialResource: true,
    multiplier: { totalMultiplier: 1, copiedFallback: true },
    reason: 'ysmeer-arsenal-copy-special-resource-bypass',
  };
}

/** Those that the player picked, or all; the strongest first. */
export function getMaximumPomberlyCandidateUnits(
  battle: DuelBattle,
  side: DuelSide,
  { maximumPomberlySpec = {}, selectedUnitIds = [], targetPlan }: HeldCard,
): BattlefieldUnit[] {
  const { unitIds = [], requiresPriorRoundUnits, maxUnits = 0 } = maximumPomberlySpec;
  // Three places may name picked units, and they are joined. Blank ids must go, because a list
  // holding only blanks would count as a pick that matches nothing, while an empty list means all.
  const picked = [...unitIds, ...selectedUnitIds, ...(targetPlan?.selectedUnitIds ?? [])]
    .map((id) => id.trim())
    .filter(Boolean);
  // A pick may be a unit's own id, its cardId or its actionId. Naming a card therefore picks every
  // unit that bears it.
  const isPicked = ({ id, cardId, actionId }: BattlefieldUnit) =>
    picked.length === 0 || [id, cardId, actionId].some((name) => picked.includes(name));
  // filter makes a new array, so the sort does not reorder the units in the battle. More HP comes
  // first, and at equal HP the higher guard priority.
  const curses = (battle.battlefieldUnits ?? [])
    .filter((unit) => isMaximumPomberlyConsumableUnit(unit, side) && isPicked(unit))
    .filter(({ spawnedRound }) => !requiresPriorRoundUnits || spawnedRound < getDuelActionTurnNumber(battle))
    .sort((one, other) => other.hp - one.hp || getDuelGuardPriority(other) - getDuelGuardPriority(one));
  // Cut after the sort, so a limit keeps the curses with the most HP. A limit of 0 or less means
  // none.
  return maxUnits > 0 ? curses.slice(0, maxUnits) : curses;
}

/** The turn of a release counts too, so there is at most one a turn. */
export function getMaximumPomberlyCooldownState(
  battle: DuelBattle,
  side: DuelSide,
  { maximumPomberlySpec }: DuelAction,
): { configuredRounds: number; lastUsedRound: number; remainingRounds: number } {
  const configuredRounds = Math.max(0, Math.round(maximumPomberlySpec?.cooldownRounds ?? 0));
  // 0 stands for never used, which is why the remaining rounds are counted only for a value above
  // 0.
  const lastUsedRound = battle.maximumPomberlyState?.[side]?.lastUsedRound ?? 0;
  const elapsed = Math.max(0, getDuelActionTurnNumber(battle) - lastUsedRound);
  // With a cooldown of 2 and a use in turn 5, the remainder is 3 in turn 5, 2 in turn 6, 1 in turn
  // 7 and 0 in turn 8. With a cooldown of 0 it is still 1 in the turn of use, which bars a second
  // one.
  const remainingRounds = lastUsedRound > 0 ? Math.max(0, configuredRounds - elapsed + 1) : 0;
  return { configuredRounds, lastUsedRound, remainingRounds };
}

/** What curses of so much HP strike with, before the limit that its target sets. */
export function estimateMaximumPomberlyDamage(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
  totalHp: number,
): number {
  const { totalMultiplier } = getMaximumPomberlyDamageMultiplier(action, actor, battle);
  // Works on a total that is handed in and changes nothing, so it can be asked before any curse is
  // fused.
  return Math.max(0, Math.round(totalHp * totalMultiplier));
}

function getMaximumPomberlyDamageMultiplier(
  { maximumPomberlySpec: spec = {} }: DuelAction,
  { side }: DuelResource,
  battle: DuelBattle,
): FinisherMultiplier {
  const { cePoolBonus = true, cePoolBonusDivisor = 20, cePoolBonusMin = 1, cePoolBonusMax = 1.75 } = spec;
  const hpMultiplier = Math.max(0, spec.hpMultiplier ?? 1.5);
  // A score that is not a finite number counts as 4, a negative one as 0.
  const cePoolScore = Math.max(0, finiteOr(battle[side].raw.cursedEnergyScore, 4));
  // By default a score of 10 gives 1 + 10 / 20 = 1.5. The divisor is held at 1 or more, so a 0 on
  // the card cannot divide.
  const bonus = cePoolBonus ? 1 + cePoolScore / Math.max(1, cePoolBonusDivisor) : 1;
  // By default the factor stops at 1.75, which a score of 15 reaches. The limits hold without the
  // bonus too, so a minimum above 1 lifts the plain factor of 1.
  const ceMultiplier = clamp(bonus, cePoolBonusMin, cePoolBonusMax);
  return {
    hpMultiplier: roundStored(hpMultiplier, 4),
    cePoolScore: roundStored(cePoolScore, 4),
    ceMultiplier: roundStored(ceMultiplier, 4),
    totalMultiplier: roundStored(hpMultiplier * ceMultiplier, 4),
  };
}

/** The most that a blow may be which takes at most that share of its target. A share of 0 sets no limit. */
export function getDamageCap({ maxHp, hp }: DuelResource, share: number): number | undefined {
  // Current HP stands in when the maximum is 0. If both are 0 there is no limit.
  const whole = maxHp || hp;
  return share > 0 && whole > 0 ? Math.max(1, Math.round(whole * share)) : undefined;
}

/**
 * Changes the unit itself. Its HP is read before it is set to 0, so the record keeps what the
 * curse brought into the blow.
 */
function fuse(curse: BattlefieldUnit, action: DuelAction, turn: number): FusedCurse {
  const { id: unitId, cardId, actionId, name, label, hp } = curse;
  curse.maximumPomberlyConsumed = true;
  curse.consumedByActionId = action.id;
  curse.consumedRound = turn;
  setDuelUnitHp(curse, 0);
  return { unitId, cardId, actionId, name: name || label || cardId || '咒灵', hp };
}
