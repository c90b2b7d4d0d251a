// While the general 布丽默拉 fights in its summoner's place, that side holds no cards.
import { emptyHands, setHandLockMessage } from '../field/hands.ts';
import { clearDuelSelectedHandActions } from '../hand/state/selection.ts';
import { getDuelResourceSideLabel, recordDuelResourceChange } from '../resources/log.ts';
import { PROXY_NOTICE } from '../sides.ts';
import { createBlimmerathAutoAction } from '../techniques/untamed-general.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelSide, HandCard, HandExecutionResult } from '../types.ts';

/** Answers the attack, which every lock draws anew. A side without a proxy is left alone. */
export function lockBlimmerathHandForTurn(battle: DuelBattle, side: DuelSide): HandCard | undefined {
  const proxy = battle.blimmerathProxy?.[side];
  if (!proxy?.active) return undefined;
  const round = getDuelActionTurnNumber(battle);
  emptyHands(battle, side);
  clearDuelSelectedHandActions(battle, side);
  setHandLockMessage(battle, side, { round, message: PROXY_NOTICE, sourceDomainName: '布丽默拉' });
  const action = createBlimmerathAutoAction(battle, side);
  proxy.lastLockedAction = { round, actionId: action.id, label: action.label };
  return action;
}

/** The ritual takes its player's cards in the very round in which it succeeds. */
export function processBlimmerathProxyAfterHandResult(
  battle: DuelBattle,
  { side, results }: HandExecutionResult,
): void {
  for (const { result } of results) {
    const summoned = result?.blocked ? undefined : result?.blimmerathProxy;
    if (!summoned?.active || !lockBlimmerathHandForTurn(battle, side)) continue;
    battle.actionUiMessage = PROXY_NOTICE;
    recordDuelResourceChange(battle, {
      side,
      title: '调幅仪式完成',
      type: 'action',
      detail: `${getDuelResourceSideLabel(side)}角色栏切换为${summoned.name}，手牌区清空并进入布丽默拉代打中。`,
      delta: { blimmerathProxy: true, side },
    });
  }
}
