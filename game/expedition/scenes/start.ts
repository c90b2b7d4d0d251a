// Going into the night, coming back to it, and giving it up.
import { chooseMember } from '../encounter/member-choice.ts';
import { resumeActiveEncounter } from '../encounter/resume.ts';
import { ask, night, render, showStatus } from '../night.ts';
import { nightPorts } from '../ports.ts';
import { getActiveRun, getCardRecord, updateCardRecord } from '../records/card-record.ts';
import { getLoginCards, getLoginIdentity } from '../records/identity.ts';
import { nightStep } from '../records/store.ts';
import { chooseOpenBoons } from '../road/boons.ts';
import { awaitsSettlement, settleRun } from '../road/settlement.ts';
import { createPartyMember } from '../run/members.ts';
import { createRun } from '../run/run.ts';
import type { VelinLoginIdentity, VelinRun } from '../types.ts';
import { saveAndShow } from './scene.ts';

/**
 * Starts, resumes and abandons a run for the card that is logged in. startRunFlow and
 * continueCurrentRun hand over to each other, depending on whether an active run exists. A new run
 * goes through beginRun, where a member is chosen before anything is saved; an existing one goes
 * through goOn to its settlement, its battle or its current node. What changes the run happens
 * inside nightStep.
 */
export const LOGIN_NEEDED = '维林事变仅允许比赛卡或普通登录卡进入，请先读取登录卡。';

export async function startRunFlow(isFirstVisit = false): Promise<void> {
  const identity = getLoginIdentity();
  if (!night.config) return showStatus('活动规则仍在加载，请稍后重试。', true);
  if (!identity) return showStatus(LOGIN_NEEDED, true);
  if (!(await nightPorts.duel.ensureRuntime()))
    return showStatus('战斗运行时未完整加载，请检查网络后重试。', true);
  // This cannot circle back: continueCurrentRun returns to startRunFlow only without an identity
  // or a run, and a missing identity has already ended with a message above.
  if (getActiveRun(identity)) return continueCurrentRun();
  await nightStep(() => beginRun(identity, isFirstVisit));
}

/** The page's one way in. */
export async function continueCurrentRun(): Promise<void> {
  const identity = getLoginIdentity();
  const run = getActiveRun(identity);
  if (!identity || !run) await startRunFlow();
  else await nightStep(() => goOn(identity, run));
}

async function goOn(identity: VelinLoginIdentity, run: VelinRun): Promise<void> {
  await chooseOpenBoons(identity, run);
  // Settlement comes before the encounter, so a run that awaits it is closed as clear even if an
  // activeEncounter is still set.
  if (awaitsSettlement(run)) await settleRun(identity, run, 'clear');
  else if (run.activeEncounter) await resumeActiveEncounter(identity, run);
  else nightPorts.page.focusCurrentNode();
}

/** The opening has been seen, to its end or skipped; this card is not shown it again. */
export async function completeIntro(identity: VelinLoginIdentity): Promise<void> {
  await nightStep(() => {
    updateCardRecord(identity, (record) => {
      record.introSeen = true;
      // The record's flag outlives the run, and beginRun copies it into the next one. The run
      // under way needs its own flag set here too.
      if (record.activeRun) record.activeRun.flags.introCompleted = true;
    });
    render();
  });
}

export async function abandonCurrentRun(): Promise<void> {
  const identity = getLoginIdentity();
  if (!identity || !getActiveRun(identity)) return;
  const answer = await ask({
    kind: 'confirm',
    title: '结束本次行动',
    paragraphs: ['主动结束会按失败结算，但已获得积分会保留并累计。是否继续？'],
    actions: [
      { id: 'cancel', label: '返回' },
      { id: 'settle', label: '结束并结算', primary: true },
    ],
    closable: true,
  });
  // Read now: a battle may have ended, and the night with it, while the question stood.
  const run = getActiveRun(identity);
  // Closing the dialog counts as going back, because nothing but the settle action passes.
  if (answer !== 'settle' || !run) return;
  nightPorts.duel.clearBattle();
  run.activeEncounter = null;
  // Giving up a run whose route is already finished still settles it as clear; an unfinished one
  // settles as failed.
  await nightStep(() => settleRun(identity, run, awaitsSettlement(run) ? 'clear' : 'failed'));
}

async function beginRun(identity: VelinLoginIdentity, isFirstVisit: boolean): Promise<void> {
  const hasSeenIntro = getCardRecord(identity)?.introSeen === true;
  const candidates = getLoginCards().map((card, place) =>
    createPartyMember(
      `login-${place}`,
      card.displayName || card.name || `成员 ${place + 1}`,
      card,
      'candidate',
    ),
  );
  if (candidates.length === 0) return showStatus('当前登录卡内没有可用成员，无法进入维林事变。', true);
  const chosen = await chooseMember(candidates, {
    title: '选择一名卡内成员加入维林事变',
    warning: '途中输掉一场战斗，今夜就结束；已得的积分会留下。',
  });
  // Nothing is stored up to here, so backing out of the choice leaves no run behind.
  if (!chosen) return;

  const run = createRun(identity, chosen.card);
  run.flags.introCompleted = hasSeenIntro;
  // Saved before the cinematic, so a page closed during it finds the run on return. introSeen is
  // not set here but in completeIntro.
  saveAndShow(identity, run);
  if (!hasSeenIntro) await nightPorts.page.playCinematic();
  if (isFirstVisit) showStatus(`已由 ${chosen.name} 加入芬斯卓班行动。`);
}
