// A domain whose hit robs its target of a turn leaves a status on it. The deal finds that status when it is due.
import { isDomainScriptNoCardLocked, isViewerSide, markHandLocked } from '../../field/hands.ts';
import { recordDuelResourceChange } from '../../resources/log.ts';
import { getDuelPerspectiveSideLabel } from '../../sides.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelBattle, DuelResource, DuelStatusEffect } from '../../types.ts';
import { clearDuelSelectedHandActions } from './selection.ts';

/** Whether the fighter gets no cards this turn. The first to ask in a turn turns a due status into the lock. */
export function consumeDomainScriptNoCard(
  actor: DuelResource,
  battle: DuelBattle,
  side = actor.side,
): boolean {
  const turn = getDuelActionTurnNumber(battle);
  if (isDomainScriptNoCardLocked(battle, side)) {
    const lock = battle.handLockMessages?.[side];
    if (lock?.round === turn && isViewerSide(battle, side)) battle.actionUiMessage = lock.message;
    return true;
  }

  const isDue = ({ id, triggerRound = 0 }: DuelStatusEffect) =>
    id === 'domainScriptNoCard' && triggerRound <= turn;
  const due = actor.statusEffects.filter(isDue);
  if (due.length === 0) return false;
  actor.statusEffects = actor.statusEffects.filter((status) => !isDue(status));

  const sourceDomainName = due.findLast((status) => status.sourceDomainName)?.sourceDomainName ?? '';
  const domain = sourceDomainName || '领域';
  const message = `由于本回合被${domain}效果命中，无法行动，请直接点击锁定。`;
  markHandLocked(battle, side, { round: turn, message, sourceDomainName });
  clearDuelSelectedHandActions(battle, side);
  recordDuelResourceChange(battle, {
    side,
    title: '领域封锁手札',
    detail: `${getDuelPerspectiveSideLabel(side, battle)}${actor.name} 被${domain}效果封锁，本轮不能抽取或使用手札。`,
    type: 'domain',
    delta: { domainScriptNoCardConsumed: true },
  });
  return true;
}
