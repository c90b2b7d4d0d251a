// The run records its battle, but the duel lives only as long as the page. Whoever comes back finds it still running,
// or may start it again from the record.
import { findEncounter, isVelinBattle } from '../battle/scene.ts';
import type { VelinActiveEncounter, VelinBattle } from '../battle/types.ts';
import { ask, render } from '../night.ts';
import { nightPorts } from '../ports.ts';
import { saveRun } from '../records/card-record.ts';
import type { VelinLoginIdentity, VelinPartyMember, VelinRun } from '../types.ts';
import { createEncounterGuestMember } from './guest.ts';
import { startEncounter } from './start.ts';

/** Answers whether a battle is on the screen now. */
export async function resumeActiveEncounter(identity: VelinLoginIdentity, run: VelinRun): Promise<boolean> {
  const record = run.activeEncounter;
  if (!record) return false;
  const running = getMatchingActivityBattle(run);
  if (running) {
    focusActivityBattle(running);
    return true;
  }

  const node = run.nodes.find(({ id, status }) => id === record.nodeId && status === 'current');
  const member = findRecordedFighter(run, record);
  if (!node || !member) {
    run.activeEncounter = null;
    run.message = '上次战斗记录无法恢复，请从当前事件节点重新选择行动成员。';
    saveRun(identity, run);
    render();
    return false;
  }
  if (!(await wantsRestart(member.name, node.label))) return false;

  // The record stays until the next one takes its place: a start that fails must not cost the fight.
  const title = `恢复「${node.label}」：${member.name}`;
  return startEncounter(identity, run, node, record.encounterId, {
    ...record,
    forcedActor: record.actorId,
    title,
  });
}

function getMatchingActivityBattle({ runId, activeEncounter }: VelinRun): VelinBattle | null {
  const battle = nightPorts.duel.currentBattle();
  if (!isVelinBattle(battle) || battle.resolved) return null;
  const context = battle.activityContext;
  return context.runId === runId && context.nodeId === activeEncounter?.nodeId ? battle : null;
}

function focusActivityBattle(battle: VelinBattle): void {
  battle.focusModeDismissed = false;
  nightPorts.duel.showBattle(battle);
}

function findRecordedFighter({ party }: VelinRun, record: VelinActiveEncounter): VelinPartyMember | null {
  const guest = record.guestActor ?? findEncounter(record.encounterId)?.guestActor;
  if (guest) return createEncounterGuestMember(guest);
  return party.find(({ id, present }) => present && id === record.actorId) ?? null;
}

async function wantsRestart(memberName: string, nodeLabel: string): Promise<boolean> {
  const answer = await ask({
    kind: 'confirm',
    title: '恢复中断的战斗',
    paragraphs: [
      `检测到 ${memberName} 的「${nodeLabel}」战斗在页面关闭后中断。`,
      '重新进入会从该战斗阶段开头恢复；活动中已保存的体势、CE 与路线积分不会丢失。',
    ],
    actions: [
      { id: 'cancel', label: '留在事件树' },
      { id: 'restart', label: '重新进入战斗', primary: true },
    ],
    closable: true,
  });
  return answer === 'restart';
}
