// A challenge is fought as a solo duel, and its outcome is reported once. A fighter carries his own card into the
// battle, so the snapshots never enter the pool: there they would displace the player's own, or pass for his.

import { atLeastZero } from '../../../game/base/numbers.ts';
import { normalizeOCCharacterForDuel } from '../../../game/community/lobby.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { activateBattlePage, clearBattleMode } from '../../duel/battle-page/battle-page.ts';
import { ensureLegacyDuelTabActive } from '../../duel/battle-page/duel-tab.ts';
import { online } from '../../duel/runtime/online-port.ts';
import { evaluateDuelCharacterCard } from '../../duel/runtime/pool.ts';
import { startDuelBattle } from '../../duel/runtime/start.ts';
import { clearOnlineDuelBattle } from '../../online/battle/index.ts';
import { isSignedIn } from '../request.ts';
import { refreshLobby } from './lists.ts';
import type { OcChallengeRecord } from './records.ts';
import { path, write } from './requests.ts';

const ACTIVITY = 'oc-challenge';

/** Those whose settlement is under way or has succeeded. */
const settlingChallengeIds = new Set<string>();

/** Snapshots that cannot fight fail before anything is given up for them. */
export function startOCDuelBattle(challenge: OcChallengeRecord): void {
  const { challengeId, attackerCardId, defenderOcId } = challenge;
  const attacker = normalizeOCCharacterForDuel(challenge.attackerSnapshot);
  const defender = normalizeOCCharacterForDuel(challenge.defenderSnapshot);
  if (!attacker || !defender) throw new Error('完整玄契对战引擎或 OC 冻结快照未就绪。');
  prepareOCDuelBattleTransition();
  startDuelBattle({
    mode: 'solo',
    allowOnline: true,
    left: evaluateDuelCharacterCard(attacker),
    right: evaluateDuelCharacterCard(defender),
    cpuDifficulty: 'hard',
    activityContext: { type: ACTIVITY, challengeId, attackerCardId, defenderOcId },
  });
}

/** The player is not troubled with a report that fails. */
export async function settleCompletedOCChallenge(battle: DuelBattle): Promise<void> {
  const { activityContext, winnerSide, resourceState } = battle;
  const challengeId = activityContext?.type === ACTIVITY ? activityContext.challengeId : undefined;
  if (!challengeId || settlingChallengeIds.has(challengeId) || !winnerSide || !isSignedIn()) return;
  settlingChallengeIds.add(challengeId);
  try {
    await write('POST', path`/api/oc-challenges/${challengeId}/settle`, {
      winnerSide,
      endingRound: Math.max(1, battle.endingRound || battle.round),
      endReason: battle.endReason || 'standard_duel_completed',
      leftHp: atLeastZero(resourceState.p1.hp),
      rightHp: atLeastZero(resourceState.p2.hp),
    });
    void refreshLobby();
  } catch {
    settlingChallengeIds.delete(challengeId);
  }
}

function prepareOCDuelBattleTransition(): void {
  const { duelBattle: battle, duelModeState } = state;
  if (duelModeState.mode === 'online' || battle?.mode === 'online') {
    clearOnlineDuelBattle(duelModeState.activeRoomId || battle?.onlineRoomId || '');
    online()?.stopPolling(); // last: the clearing passes by the room's page, which takes the polls up again
  }
  clearBattleMode('none');
  ensureLegacyDuelTabActive();
  activateBattlePage('solo', { primeMode: 'solo' });
}
