// A running duel whose hand is drawn into the page.
import { refreshStaleHand, renderDuelActionChoices } from '../../../../../client/duel/view/hand/area.ts';
import { show } from '../../../../../client/page/markup.ts';
import type { DuelStart } from '../../../../../game/duel/battle/start.ts';
import type { DuelBattle, HandCard } from '../../../../../game/duel/types.ts';
import { duelSlice } from '../../../../../game/state/duel.ts';
import { state } from '../../../../../game/state/state.ts';
import { startDuel } from '../../../duel/round/duel.ts';
import { loadShippedDuel } from '../../../duel/shipped.ts';

/** With these cards in the left hand, or with those that are dealt. */
export function sitDown(cards?: HandCard[], start: Partial<DuelStart> = {}): DuelBattle {
  loadShippedDuel();
  // Lays a fresh duel slice over the shared state before the duel starts, so that those fields do
  // not carry over from an earlier test.
  Object.assign(state, duelSlice(), { debugMode: false, duelVisualSettings: null });
  const battle = startDuel(start);
  if (cards) {
    battle.actionChoices = [...cards];
    // Both names point to one array, so a change made in place shows in both. The hand state below
    // gets a copy.
    battle.handCandidates = battle.actionChoices;
    // Cards that ignore the limit are not counted. Ten cards of which one ignores it leave 9 - 8 =
    // 1 to discard; eight or fewer leave 0.
    const pendingDiscardCount = Math.max(0, cards.filter((card) => !card.ignoreHandLimit).length - 8);
    Object.assign(battle.handState.left, { cards: [...cards], pendingDiscardCount });
  }
  return battle;
}

/**
 * Nothing is redrawn here, so a test has to call draw afterwards.
 */
export function joinRoom(localLocked = false): void {
  Object.assign(state.duelModeState, { mode: 'online', activeRoomId: 'room', localLocked });
}

export function draw(battle: DuelBattle): void {
  refreshStaleHand(battle);
  show(document.body, renderDuelActionChoices(battle));
}

export const all = (selector: string): HTMLElement[] => [...document.querySelectorAll<HTMLElement>(selector)];
/**
 * White space is collapsed so that line breaks in the markup do not matter to a comparison.
 */
export const texts = (selector: string): string[] =>
  all(selector).map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());
export const ticket = (id: string): string => `[data-duel-card-id="${id}"]`;
