// A stock of miracles keeps a fighter alive: damage that would end him costs one miracle and leaves him at 1 HP,
// shaken for two rounds.
import { formatNumber } from '../../base/format.ts';
import { clamp, roundStored } from '../../base/numbers.ts';
import { showDuelFloatingCombatText } from '../field/floating-text.ts';
import { getActorFeatureSnapshot } from '../fighters/snapshot.ts';
import { nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import {
  DUEL_SIDES,
  type DuelBattle,
  type DuelResource,
  type DuelSide,
  type DuelStatusEffect,
  type MiraclePreventionResult,
} from '../types.ts';
import { getDuelDravmireBossMechanic, isDuelDravmireBossResource, SHAKEN_STATUS_ID } from './miracle-hunt.ts';
import { getStock, setStock } from './stocks.ts';

/** The damage as its dealer tells it. */
export interface LethalDamage {
  beforeHp: number;
  damage: number;
  source?: string;
}

/**
 * Only a mark for the page: whether the next blow kills is decided by the stock, not by this
 * status.
 */
const EXHAUSTED: Readonly<DuelStatusEffect> = {
  id: 'dravmireMiraclesExhausted',
  label: '幸运耗尽（下一次致死伤害将正常生效）',
  category: '机制状态',
  rounds: 999,
  value: 1,
  stacks: 1,
};

export function getDuelMiracleStockpile(battle: DuelBattle, side: DuelSide): number {
  return getStock(battle, side, 'miracleStockpile');
}

/** Answers what is stored, from 0 to 3. */
export function setDuelMiracleStockpile(battle: DuelBattle, side: DuelSide, amount: number): number {
  return setStock(battle, side, 'miracleStockpile', amount);
}

/** Asked after the HP has fallen. Without a miracle it answers nothing, and the damage stands. */
export function applyDuelMiracleLethalPrevention(
  resource: DuelResource,
  battle: DuelBattle,
  lethal: LethalDamage,
): MiraclePreventionResult | undefined {
  // Past this line a miracle is certain to be spent, so nothing below may refuse.
  if (!canDuelResourceConsumeMiracle(resource, battle)) return undefined;
  const { side } = resource;
  const beforeStock = getDuelMiracleStockpile(battle, side);
  // Building the record already takes the miracle from the stock, and it must read `resource.hp`
  // before the HP is set to 1. With 3 miracles and HP fallen from 20 to -15, it notes stock 3→2,
  // `attemptedHp` -15 and 16 points prevented.
  const result: MiraclePreventionResult = {
    triggered: true,
    side,
    beforeStock,
    afterStock: setDuelMiracleStockpile(battle, side, beforeStock - 1),
    hpBeforeDamage: lethal.beforeHp,
    attemptedDamage: Math.max(0, lethal.damage),
    attemptedHp: resource.hp,
    hpAfter: 1,
    preventedLethalDamage: roundStored(1 - resource.hp, 1),
  };

  resource.hp = result.hpAfter;
  // Both old marks go first, so neither can stand twice, and a fighter who is still shaken starts
  // again with the full two rounds.
  resource.statusEffects = resource.statusEffects.filter(
    ({ id }) => id !== SHAKEN_STATUS_ID && id !== EXHAUSTED.id,
  );
  resource.statusEffects.push(shakenStatus(battle));
  // Pushed as a copy, so that changes to the status in battle don't reach the shared constant.
  if (result.afterStock === 0) resource.statusEffects.push({ ...EXHAUSTED });

  battle.miracleLog ??= [];
  // The newest entry stands first.
  battle.miracleLog.unshift({
    ...result,
    round: getDuelActionTurnNumber(battle),
    source: lethal.source || 'damage-packet',
  });
  tellOfMiracle(result, resource, battle);
  return result;
}

/** Before a battle may end: saves whoever reached 0 HP by another road than a blow, such as a cost or a recoil. */
export function resolveDuelMiracleLethalPreventionForBattle(battle: DuelBattle): MiraclePreventionResult[] {
  // Both sides are asked, and both may be saved in one pass; a side that needs no help or has no
  // miracle adds nothing to the list.
  return DUEL_SIDES.flatMap((side) => {
    const resource = getDuelResourcePair(battle, side);
    // The real blow is unknown here, so the damage is worked back from the HP: at -4 it is 5, and
    // `beforeHp` is 0. For a side still above 0 HP these figures mean nothing, and the gate turns
    // it away before they are used.
    const lethal = {
      beforeHp: Math.max(0, resource.hp),
      damage: 1 - resource.hp,
      source: 'battle-end-safety-net',
    };
    return applyDuelMiracleLethalPrevention(resource, battle, lethal) ?? [];
  });
}

function canDuelResourceConsumeMiracle(resource: DuelResource, battle: DuelBattle): boolean {
  // HP and ownership are tested before the stock, because the first read of a stock puts it on the
  // battle, and a fighter without miracles should not get one.
  if (resource.hp > 0) return false;
  const stocksMiracles =
    isDuelDravmireBossResource(resource, battle) ||
    getActorFeatureSnapshot(resource, battle).explicitSpecialHandTags.includes('miracles');
  return stocksMiracles && getDuelMiracleStockpile(battle, resource.side) > 0;
}

function shakenStatus(battle: DuelBattle): DuelStatusEffect {
  const mechanic = getDuelDravmireBossMechanic(battle);
  // A missing or zero setting falls back to the default, also for a fighter who has miracles by
  // tag and no boss mechanic. The bounds keep the shock a handicap: damage taken never drops below
  // 1, damage dealt never rises above it.
  const incomingHpScale = Math.max(1, mechanic?.miracleShockIncomingHpScale || 1.35);
  const outgoingScale = clamp(mechanic?.miracleShockOutgoingScale || 0.75, 0.05, 1);
  // Rounding also hides floating-point remainders: the defaults 1.35 and 0.75 read as 35% and 25%
  // in the label.
  const percent = (share: number): number => Math.round(share * 100);
  return {
    id: SHAKEN_STATUS_ID,
    label: `惊魂未定（承伤提高${percent(incomingHpScale - 1)}%、伤害降低${percent(1 - outgoingScale)}%）`,
    category: '负面状态',
    rounds: 2,
    value: 1,
    incomingHpScale,
    outgoingScale,
    stacks: 1,
    miracleFollowupWindow: true,
  };
}

function tellOfMiracle(result: MiraclePreventionResult, { name }: DuelResource, battle: DuelBattle): void {
  const { side, beforeStock, afterStock, preventedLethalDamage, hpAfter } = result;
  const survivor = nameFighter({ name: name || '目标' }, side);
  const attemptedHp = formatNumber(roundStored(result.attemptedHp, 1));
  recordDuelResourceChange(battle, {
    side,
    title: '奇迹改写致死',
    detail: `${survivor}的奇迹储备 ${beforeStock}→${afterStock}；本应降至 ${attemptedHp} 点体势的结果被改写为 1，并暴露追击破绽。`,
    type: 'special',
    delta: { miracleStockBefore: beforeStock, miracleStockAfter: afterStock, preventedLethalDamage, hpAfter },
  });
  showDuelFloatingCombatText(battle, `奇迹 ${beforeStock}→${afterStock}`, 'special', side);
}
