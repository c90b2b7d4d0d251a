// The places that the battle keeps free for its guests: a gauntlet, an expedition, a scripted boss. The view knows
// none of them by name.
import type { DuelBattle, DuelCharacterCard, DuelSide } from '../../../game/duel/types.ts';
import type { BattlePage } from '../../../game/state/duel.ts';
import { html, type Markup } from '../../page/markup.ts';
import type { BattleControl } from './controls/control.ts';

/** A member that answers nothing leaves its place as it is in a plain duel. */
export interface BattleGuest {
  /** Above the head of the stage. */
  stageNotice?(battle: DuelBattle): Markup | undefined;
  /** Below the two sides. */
  statusChips?(battle: DuelBattle): Markup | undefined;
  /** Above the cards. */
  handPanels?(battle: DuelBattle): Markup | undefined;
  /** Below the memo of the last round. */
  roundOutcome?(battle: DuelBattle): Markup | undefined;
  prompt?(): BattlePrompt | undefined;
  /** What the start button does in place of a solo duel. */
  start?(): (() => void) | undefined;
  /** A page of its own, whenever the duel's is drawn. */
  drawPage?(pool: readonly DuelCharacterCard[]): void;
  exit?(battle: DuelBattle): BattleExit | undefined;
  /** A stock that the player must not see. */
  hidesCounter?(battle: DuelBattle, side: DuelSide, label: string): boolean;
  /** For what it has put into its places. */
  controls?: readonly BattleControl[];
}

/** What stands in the battle's place before there is one. */
export interface BattlePrompt {
  heading: string;
  note: string;
  start?: { label: string; run(): void };
}

/** The way out of a battle that fills the screen. */
export interface BattleExit {
  label: string;
  /** For the phone's bar. */
  shortLabel: string;
  /** The player may also throw the battle away. */
  allowsReset: boolean;
  /** Where the battle belongs once it is left, if not on the page on which it is fought. */
  page?: BattlePage;
  /** Brings forward what the player returns to. */
  arrive(): void;
}

const guests: BattleGuest[] = [];

export function addBattleGuest(guest: BattleGuest): void {
  guests.push(guest);
}

/** All guests, in the order of their coming. */
export function fillPlace(
  place: 'stageNotice' | 'statusChips' | 'handPanels' | 'roundOutcome',
  battle: DuelBattle,
): Markup {
  return html`${guests.map((guest) => guest[place]?.(battle))}`;
}

export function drawGuestPages(pool: readonly DuelCharacterCard[]): void {
  for (const guest of guests) guest.drawPage?.(pool);
}

/** The first answer of any guest. */
export function askGuests<Answer>(ask: (guest: BattleGuest) => Answer | undefined): Answer | undefined {
  return guests.map(ask).find(Boolean);
}

export const listGuestControls = (): BattleControl[] => guests.flatMap(({ controls = [] }) => controls);
