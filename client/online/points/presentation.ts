// From the match into the battle: the two names across the screen, then the banner over a points room.
import type { RankedMatch } from '../../../game/online/points/match.ts';
import { isPointsCompetitionRoom } from '../../../game/online/room/kinds.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { els } from '../../page/elements.ts';
import { writeStatus } from '../../page/status-line.ts';
import { wait } from '../../platform/motion.ts';
import { phaseLabel } from '../room-view/labels.ts';
import { getRankedMatchOpponent, markSteps, nameOf, renderRankedMatchmakingState } from './flow-view.ts';
import {
  changeRankedState,
  NO_TICKET,
  persistRankedMatchmakingState,
  rankedMatchmakingState as state,
} from './state.ts';

const VERSUS_MS = 1100;
const [BATTLE_STEP, RECAP_STEP] = [2, 3];

export async function playRankedVersusTransition(match: RankedMatch): Promise<void> {
  changeRankedState({ status: 'versus', match });
  renderRankedMatchmakingState();
  const self = Object.values(match.participants).find(({ playerId }) => playerId === state.playerId);
  writeStatus(els.pointsVersusSelfName, nameOf(self) || '参赛者');
  writeStatus(els.pointsVersusOpponentName, nameOf(getRankedMatchOpponent(match)) || '对手');
  els.pointsRankedVersusOverlay?.removeAttribute('hidden');
  await wait(VERSUS_MS);
  els.pointsRankedVersusOverlay?.setAttribute('hidden', '');
}

/** Told of every room that is drawn. Whoever has left his points room may queue again. */
export function setRankedBattlePresentation(room: OnlineRoom | null): void {
  const isRanked = room !== null && isPointsCompetitionRoom(room);
  document.body.classList.toggle('ranked-battle-mode', isRanked);
  els.rankedBattleStageBanner?.toggleAttribute('hidden', !isRanked);
  if (isRanked) {
    const isRecap = room.phase === 'reviewing' || room.phase === 'ended';
    writeBanner(room, isRecap);
    changeRankedState({ status: isRecap ? 'recap' : 'battling' });
  } else if (state.status === 'battling' || state.status === 'recap') {
    changeRankedState({ status: 'idle', ...NO_TICKET });
  } else return;
  // Who enters a points room by its code while he queues must not find himself queued again after a reload.
  persistRankedMatchmakingState();
  renderRankedMatchmakingState();
}

function writeBanner(room: OnlineRoom, isRecap: boolean): void {
  const kind = room.rankedOpponentType === 'cpu' ? '战术人机' : '真人对战';
  writeStatus(
    els.rankedBattleStageTitle,
    isRecap ? '本场比赛已结算' : `第 ${room.round} 回合 · ${phaseLabel(room.phase)}`,
  );
  writeStatus(
    els.rankedBattleStageMeta,
    `${kind} · 房间 ${room.roomId} · ${room.rankedMatchId || '服务器比赛'}`,
  );
  markSteps(els.rankedBattleSteps, isRecap ? RECAP_STEP : BATTLE_STEP);
  if (isRecap) els.rankedBattleSteps[RECAP_STEP]?.classList.add('done');
}
