// What the player is told before a boss, and once in a run how a boss is answered. Neither gives an answer away.
import { getEncounter } from '../battle/scene.ts';
import { ask } from '../night.ts';
import { saveRun } from '../records/card-record.ts';
import { getCausalKeySummary } from '../run/expedition.ts';
import { getBossHistoryMission } from '../run/history.ts';
import type { BossMission, DialogNote, VelinLoginIdentity, VelinRun } from '../types.ts';

/** With so many causal keys the player is told that the night can be changed. */
const TELLING_KEYS = 2;

/**
 * The same for each boss, and placed between the stakes and the goal of the fight.
 */
const GUIDE: DialogNote = {
  label: '交战要点',
  text: [
    '互动区只给你看征兆，不标答案。',
    '答得对不对，看状态栏里的上一回合纪要：压力有没有变，都写在那里。',
  ],
};

/**
 * An encounter without a briefing returns before the tutorial, so the one showing in a run is not
 * spent on it.
 */
export async function showBossMechanicBriefing(
  identity: VelinLoginIdentity,
  run: VelinRun,
  encounterId: string,
): Promise<void> {
  const briefing = getEncounter(encounterId).bossMechanic?.briefing;
  if (!briefing) return;
  // Skipping the tutorial also skips this fight's briefing. The flag is set by then, so the next
  // boss goes straight to its briefing.
  if (!run.flags.bossInteractionTutorialSeen && (await showTutorial(identity, run)) === 'skipped') return;

  const { eyebrow, title, intro, aim } = briefing;
  // Without a mission the stakes are left out, and the notes are only the guide and the goal.
  const mission = getBossHistoryMission(encounterId);
  await ask({
    kind: 'briefing',
    title: title || 'Boss机制预告',
    ...(eyebrow && { eyebrow }),
    paragraphs: intro ? [intro] : [],
    notes: [
      ...(mission ? tellStakes(mission, run) : []),
      GUIDE,
      { label: '本场目标', text: aim || '先看清对手要做什么，站稳，再等能收场的那一刻。' },
    ],
    actions: [{ id: 'understood', label: '进入战斗', primary: true }],
    closable: false,
  });
}

/**
 * The flags are saved after the answer, so a page closed while the question is open shows the
 * tutorial again.
 */
async function showTutorial(identity: VelinLoginIdentity, run: VelinRun): Promise<'viewed' | 'skipped'> {
  const answer = await ask({
    kind: 'tutorial',
    title: '首次Boss战 · 互动区',
    paragraphs: [
      'Boss的动向和你能做的临场回应不在手牌里，而在单独的互动区。先看清目标与场面的变化，再选择一项互动行动，或者用普通手牌试着应对。一项互动行动占用一个出牌位。',
    ],
    actions: [
      { id: 'learn', label: '查看本战态势', primary: true },
      { id: 'skip', label: '跳过教程' },
    ],
    closable: false,
  });
  // Anything but 'skip' counts as viewed.
  const choice = answer === 'skip' ? 'skipped' : 'viewed';
  run.flags.bossInteractionTutorialSeen = true;
  run.flags.bossInteractionTutorialChoice = choice;
  saveRun(identity, run);
  return choice;
}

function tellStakes({ originalOutcome }: BossMission, run: VelinRun): DialogNote[] {
  // With 2 keys the last note says that the window is near; with 1 it says that wearing the boss
  // down will not change the outcome.
  const isNear = getCausalKeySummary(run.expedition).total >= TELLING_KEYS;
  return [
    { label: '既定情势', text: originalOutcome || '本节点沿既定时序发生。' },
    { label: '危险征兆', text: '指标快满了，该护的人倒下了，或者对手蓄完了力：出现一样，局势就会急转直下。' },
    {
      label: '前序余波',
      text: isNear
        ? '前序行动留下的线索正在接近可用窗口；先完成本场公开目标。'
        : '当前没有足以撬动因果的完整线索。单纯削减体势不会改变既定结果。',
    },
  ];
}
