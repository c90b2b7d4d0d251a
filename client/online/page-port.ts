// What the connection and the operations ask of the room's page, which stands above them.
import type { OnlineSide, SeatSide } from '../../game/online/sides.ts';
import type { OnlineRoom } from '../../game/online/types.ts';

export interface OnlinePage {
  /** A room has arrived; null when the page is in none. */
  render(room: OnlineRoom | null): void;
  /** A poll has brought it; it may be the one that is drawn already. */
  renderPolledRoom(room: OnlineRoom, side: OnlineSide | ''): void;
  /** The next polled room is drawn, whatever it holds. */
  forgetRenderKey(): void;
  showStatus(text: string): void;
  showError(error: unknown): void;
  /** Shows the fields that the chosen kind of room needs, and hides the others. */
  syncModeControls(): void;
  cancelBattleViewRetry(): void;
  /** The owner's start button: disabled and reading "加载对战中" while the start is on its way, "开赛" after a failure. */
  showCompetitionStarting(isStarting: boolean): void;
  enterBattleView(room: OnlineRoom, side: OnlineSide): void;
  /** The value of the select from which this seat takes its character; empty when there is none. */
  chosenCharacterId(side: SeatSide, kind: 'main' | 'ally'): string;
}

let page: OnlinePage = {
  render() {},
  renderPolledRoom() {},
  forgetRenderKey() {},
  showStatus() {},
  showError() {},
  syncModeControls() {},
  cancelBattleViewRetry() {},
  showCompetitionStarting() {},
  enterBattleView() {},
  chosenCharacterId: () => '',
};

export function connectOnlinePage(connected: OnlinePage): void {
  page = connected;
}

export const onlinePage = (): OnlinePage => page;
