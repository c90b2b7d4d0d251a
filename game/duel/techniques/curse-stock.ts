// The curse user releases each curse of his stock once a battle, and keeps up three at a time.
import { isCurseSpiritManipulationUniqueSummonAction, summonsUnit } from '../actions/summon-kinds.ts';
import { collectDuelActionSearchText, wordTest } from '../actions/words.ts';
import { hasCurseSpiritManipulationSummonBeenUsed } from '../field/once-summons.ts';
import { getActiveCurseSpiritManipulationUnitCount } from '../field/units.ts';
import { type DuelAction, OPEN, refused } from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { isPressed, pointsIf, says } from './planning.ts';

/**
 * Counts curses that stand on the field at the same moment. How often a single curse may come is a
 * separate rule, asked through hasCurseSpiritManipulationSummonBeenUsed.
 */
const MOST_CURSES = 3;
/** Whoever does nothing else in a turn may release this many. */
export const MAX_CURSE_SPIRIT_PLACEMENTS = 5;

export const curseStock = {
  gate(action, { side }, battle) {
    if (!isCurseSpiritManipulationUniqueSummonAction(action)) return OPEN;
    // Asked before the count, so a spent curse is refused as spent even when the field is full as
    // well.
    if (hasCurseSpiritManipulationSummonBeenUsed(battle, side, action))
      return refused('该咒灵库存本场已经放出过');
    // The comparison is strict: with two active curses a third may still come, with three the gate
    // closes until one leaves.
    return getActiveCurseSpiritManipulationUnitCount(battle, side) < MOST_CURSES
      ? OPEN
      : refused(`咒灵式神区已满（最多同时维持${MOST_CURSES}只）；需先让咒灵退场或投入“潘柏”`);
  },

  discards: (action, { side }, battle) =>
    summonsUnit(action) &&
    isOfStock(action) &&
    hasCurseSpiritManipulationSummonBeenUsed(battle, side, action),

  synergy: {
    has: (card) => card.isPlacement,
    points(card, now) {
      const { guardRules, unitStats } = card.action;
      // A priority of 0 in guardRules still counts and hides the one in unitStats, because ??
      // skips only null and undefined.
      const guard = guardRules?.priority ?? unitStats?.guardPriority ?? 0;
      // The third entry is capped: block 20 with guard 10 gives 18 + 14 = 32, while block 40 with
      // guard 20 would give 64 and stops at 50.
      return [
        58,
        pointsIf(saysWall(card), isPressed(now, 0.68) ? 96 : 46),
        Math.min(50, card.block * 0.9 + guard * 1.4),
        pointsIf(isPressed(now, 0.5), 44),
      ];
    },
    // every() is true for an empty list, so a placement that opens the plan gets the 28 as well.
    // One earlier card of another kind takes it away.
    behind: (before) => (before.every((earlier) => earlier.isPlacement) ? 28 : 0),
  },
} satisfies TechniqueFamily;

export function releasesStockedCurse(action: DuelAction): boolean {
  const { placement } = action.summonSpec ?? {};
  // A summon that names no placement is taken as one for the shikigami zone. Any other placement
  // rules the card out, whatever its text says.
  return summonsUnit(action) && (!placement || placement === 'shikigami_zone') && speaksOfStock(action);
}

const speaksOfStock = wordTest(
  collectDuelActionSearchText,
  /curse_spirit_manipulation|vaze|咒灵库存|低级咒灵|varnoth|奥洛佩|希瑟莉|化身卢内瓦/,
);

const saysWall = says(/护主|护身|防御|guard|intercept|盾|壁|墙|壳|屏障/);

/** The hand knows the curses by one word more than the gate. */
const isOfStock = wordTest(
  collectDuelActionSearchText,
  /curse_spirit_manipulation|vaze|低级咒灵|奥洛佩|希瑟莉|化身卢内瓦/,
);
