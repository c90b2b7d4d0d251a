// The weapon inventory is a curse that rides beside a fighter and keeps his tools. Its card calls it once, and then
// turns to the next of up to three tools, which lends one bonus to the next cursed-tool card of that side.
import { clamp, roundStored } from '../../base/numbers.ts';
import { isCursedToolDuelAction, isWeaponInventoryCurseCycleAction } from '../actions/kinds.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  AuthoredInventoryTool,
  DuelAction,
  DuelBattle,
  DuelResource,
  InventoryTool,
  SummonSpec,
  WeaponCycleResult,
} from '../types.ts';
import { callCompanion, isCompanionInPlay } from './companions.ts';
import type { TechniqueFamily } from './family.ts';
import { copyForPatch, type PatchedCard } from './patching.ts';

/**
 * Calls the inventory curse as a companion, turns its catalogue by one tool for each cycle card,
 * and lends the equipped tool's bonus to a cursed-tool card. The state sits per side in
 * `battle.weaponInventoryCurseState`: `cycle` writes it after damage, `prepare` reads it to
 * strengthen a copy, and `spend` takes the use away. `prepare` alone uses nothing up; it leaves a
 * mark on the copy, and `spend` acts only on a card bearing that mark.
 */
const CURSE = {
  unitCardId: 'card_unit_weapon_inventory_curse',
  unitName: '武器库咒灵',
  uniqueSummonKey: 'weapon_inventory_curse_unit',
  summonLane: 'inventory_support',
  zoneLabel: '咒灵式神区',
  unitStats: {
    maxHp: 80,
    damage: 0,
    block: 12,
    damageReductionRatio: 0.08,
    tags: ['weapon_inventory_curse', 'curse_spirit', 'inventory_support'],
  },
} satisfies SummonSpec;
const SUMMON_TAGS = ['weapon_inventory_curse', 'curse_spirit', '咒灵', '武器库'];

const DEFAULT_CATALOG: readonly InventoryTool[] = [
  { id: 'wendrabo', label: '文德博', bonusKind: 'damageScale', value: 1.18 },
  { id: 'ophirant', label: '奥菲兰', bonusKind: 'blockIgnoreRatio', value: 0.25 },
  { id: 'obquintar', label: '欧佛林', bonusKind: 'hitRateModifier', value: 0.18 },
];
const CATALOG_SIZE = 3;

/**
 * The table is typed over every `bonusKind`, so a new kind without an entry here fails to compile.
 */
const BONUSES: Record<InventoryTool['bonusKind'], (card: PatchedCard, value: number) => void> = {
  damageScale(card, value) {
    // Scales multiply: 1.2 on the card and 1.18 from the tool give 1.416. A tool value below 1 is
    // lifted to 1, so it cannot weaken the card.
    card.effects.damageScale = roundStored((card.effects.damageScale ?? 1) * Math.max(1, value), 4);
  },
  blockIgnoreRatio(card, value) {
    // Shares add up and stop at 0.9: 0.8 and 0.25 give 0.9, not 1.05.
    card.blockIgnoreRatio = clamp((card.blockIgnoreRatio ?? 0) + Math.max(0, value), 0, 0.9);
  },
  hitRateModifier(card, value) {
    // Capped at half either way: 0.4 and 0.18 give 0.5. A negative tool value counts as 0, but a
    // penalty already on the card is kept and offset.
    card.hitRateModifier = clamp((card.hitRateModifier ?? 0) + Math.max(0, value), -0.5, 0.5);
  },
};

export const weaponInventory = {
  prepare(action, { side }, battle) {
    const state = battle.weaponInventoryCurseState?.[side];
    // A loaded tool is lent only while its curse is still in play; once that unit is gone, the
    // pending use has no effect.
    if (!state?.equipped || state.pendingUses < 1 || !isCompanionInPlay(battle, state.unitId)) return action;
    // The cycle card is kept out even if it counts as a cursed tool, or it would take the bonus it
    // is meant to hand on.
    if (!isCursedToolDuelAction(action) || isWeaponInventoryCurseCycleAction(action)) return action;
    const { id, label, bonusKind, value } = state.equipped;
    const card = copyForPatch(action);
    BONUSES[bonusKind](card, value);
    const tool = { equippedId: id, equippedLabel: label, bonusKind, value };
    // This mark carries the side whose state must pay. Without it `spend` would return early and
    // the same use would strengthen card after card.
    card.weaponInventoryLoadoutRuntime = { stateSide: side, unitId: state.unitId, ...tool };
    return card;
  },

  spend(action, _actor, battle) {
    if (!action.weaponInventoryLoadoutRuntime) return undefined;
    const { stateSide, ...loadout } = action.weaponInventoryLoadoutRuntime;
    const state = battle.weaponInventoryCurseState?.[stateSide];
    // The use is counted again at payment, since two cards may have been prepared on the same one;
    // the second finds 0 and the count never goes negative.
    if (!state || state.pendingUses < 1) return undefined;
    state.pendingUses -= 1;
    state.lastConsumedRound = getDuelActionTurnNumber(battle);
    state.lastConsumedBy = action.id;
    return { weaponInventoryCurse: { ...loadout, pendingUses: state.pendingUses, consumed: true } };
  },

  afterDamage: ({ action, actor, battle }) =>
    isWeaponInventoryCurseCycleAction(action)
      ? { weaponInventoryCurse: cycle(action, actor, battle) }
      : undefined,
} satisfies TechniqueFamily;

/** Cycling again before a use arms no second one. */
function cycle(action: DuelAction, actor: DuelResource, battle: DuelBattle): WeaponCycleResult {
  // Read the old state before it is replaced below; the index, the cycle count and the fallback
  // unit id all come from it.
  const previous = battle.weaponInventoryCurseState?.[actor.side];
  const { unitId, created, active } = callCompanion(CURSE, SUMMON_TAGS, action, actor, battle);
  const inventory = getWeaponInventoryCurseCatalog(action);
  // Without earlier state the index starts from -1, so the first cycle takes tool 0; with three
  // tools the next ones take 1, 2 and then 0 again. The remainder also keeps the index in range if
  // this card's catalogue is shorter than the last.
  const equippedIndex = ((previous?.equippedIndex ?? -1) + 1) % inventory.length;
  const equipped = inventory[equippedIndex] ?? null;
  // The number is set, not added, so an inactive curse leaves 0 and drops a use still pending. The
  // index and the cycle count move on all the same.
  const pendingUses = active && equipped ? 1 : 0;
  const cycleCount = (previous?.cycleCount ?? 0) + 1;
  const cycled = { unitId: unitId || previous?.unitId || '', equipped, pendingUses, cycleCount, active };

  battle.weaponInventoryCurseState ??= {};
  // The whole record is replaced, so `lastConsumedRound` and `lastConsumedBy` from earlier uses do
  // not carry over.
  battle.weaponInventoryCurseState[actor.side] = {
    ...cycled,
    ownerSide: actor.side,
    uniqueSummonKey: CURSE.uniqueSummonKey,
    inventory,
    equippedIndex,
    maxPendingUses: 1,
    lastCycledRound: getDuelActionTurnNumber(battle),
  };
  battle.actionUiMessage =
    active && equipped
      ? `武器库咒灵换装：${equipped.label}；下一张咒具牌获得对应增益。`
      : '武器库咒灵已无法继续换装。';
  return { ...cycled, created, inventorySize: inventory.length };
}

function getWeaponInventoryCurseCatalog(action: DuelAction): InventoryTool[] {
  const authored =
    action.weaponInventoryCurse?.inventory ?? action.effect?.special?.weaponInventoryCurse?.inventory;
  // An empty authored list counts as none. The result therefore holds at least one tool, which the
  // remainder in `cycle` relies on.
  const tools: readonly AuthoredInventoryTool[] = authored?.length ? authored : DEFAULT_CATALOG;
  // Gaps are filled by place, counted from 0 in the id and from 1 in the label: a nameless second
  // tool becomes `inventory_tool_1` and 咒具2. An unknown kind is read as `damageScale`, and a value
  // of 0 is treated as missing.
  return tools.slice(0, CATALOG_SIZE).map(({ id, label, name, bonusKind, value }, place) => ({
    id: id || `inventory_tool_${place}`,
    label: label || name || `咒具${place + 1}`,
    bonusKind:
      bonusKind === 'blockIgnoreRatio' || bonusKind === 'hitRateModifier' ? bonusKind : 'damageScale',
    value: value || (place === 0 ? 1.18 : 0.18),
  }));
}
