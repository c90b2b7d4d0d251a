// What the runtime asks of the view above it. Until the view connects itself, a duel runs unseen.
import type { DuelBattle, DuelCharacterProfile, DuelSide } from '../../../game/duel/types.ts';

export type Fighters = Record<DuelSide, DuelCharacterProfile>;

export interface DuelView {
  /** The whole duel page, at once. */
  render(): void;
  /** Those of the two selects; none while the pool is empty. */
  getPickedFighters(): Fighters | null | undefined;
  /** A battle begins: its panes start at their top, and a phone shows the hand. */
  showBattleFromTop(): void;
  /** The battle is gone: its panes' places are forgotten, and it fills the screen no longer. */
  leaveBattle(): void;
  /** The page shall stay where it is while this round is drawn. */
  rememberScroll(battle: DuelBattle): void;
  /** The player's picks are about to be played. */
  markPlayed(battle: DuelBattle): void;
  renderOwnCharacters(): void;
}

export const view: DuelView = {
  render() {},
  getPickedFighters: () => null,
  showBattleFromTop() {},
  leaveBattle() {},
  rememberScroll() {},
  markPlayed() {},
  renderOwnCharacters() {},
};

export function connectDuelView(connected: Partial<DuelView>): void {
  Object.assign(view, connected);
}
