// What a battle asks of the room that it is fought in. Online play publishes itself as `VeskOnline`; it is looked up
// at the call, since it stands above the duel and may not have loaded.
import type { DuelSide } from '../../../game/duel/types.ts';
import type { CompetitionResultPayload, OnlineRoom, TurnStateReport } from '../../../game/online/types.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import type { OperationOptions } from '../../online/requests.ts';
import type { OnlineUiState } from '../../online/state.ts';

/** What a battle says while the room does not answer. */
export const LINE_IS_DOWN = '暂时连不上联机服务器，正在重新连接。';

export interface OnlinePort {
  getUiState(): OnlineUiState;
  getRoomState(roomId: string): Promise<OnlineRoom>;
  lockSelectedTurnFromBattle(): Promise<OnlineRoom>;
  discardHandCards(
    roomId: string,
    side: DuelSide,
    cardInstanceIds: readonly string[],
    options?: OperationOptions & { currentRoom?: OnlineRoom | null },
  ): Promise<OnlineRoom>;
  reportTurnState(
    roomId: string,
    report: Partial<TurnStateReport>,
    options?: OperationOptions,
  ): Promise<OnlineRoom>;
  reportCompetitionBattleResult(
    roomId: string,
    result: Partial<CompetitionResultPayload>,
    options?: OperationOptions,
  ): Promise<OnlineRoom>;
  stopPolling(): void;
}

export const online = (): OnlinePort | undefined => lookUp('VeskOnline');

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskOnline: OnlinePort;
  }
}
