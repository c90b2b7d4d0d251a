// The scenes that are only told: how the night opens, its story events, and the ambush.
import { ownEntry } from '../../base/json.ts';
import { ask, formatTime, nightConfig, tell } from '../night.ts';
import { advanceRoute } from '../road/advance.ts';
import { beginRouteSequence } from '../road/branches.ts';
import { restoreMember } from '../road/rewards.ts';
import { settleRun } from '../road/settlement.ts';
import { hasHistoryMilestone } from '../run/history.ts';
import { initializeMemberResources } from '../run/members.ts';
import { addNode, currentNode } from '../run/nodes.ts';
import { addConfiguredParty, ensurePartyPresent, presentParty, setPartyPresence } from '../run/party.ts';
import type { StoryEffects, VelinLoginIdentity, VelinRun, VelinRunNode } from '../types.ts';
import { chooseEventGrowth } from './growth.ts';
import { completeScene, type Scene, saveAndShow } from './scene.ts';

/**
 * Plays the scenes made of text and writes their results into the run. Each scene changes the run
 * it is handed and stores it near the end, through saveAndShow or, for an ending, through
 * settleRun. resolveStoryEvent looks the node's action up in the configured events, shows the
 * text, applies the effects and then either settles the night or advances the route. The opening
 * and the ambush have fixed texts and set up what follows them by themselves.
 */
const SQUAD = '芬斯卓卡德、达弗雷伊斯、格瑟里乌瓦斯与皮姆布多罗万';

export const enterScene: Scene = async (identity, run, node) => {
  addConfiguredParty(run, nightConfig().openingParty);
  completeScene(run, node, 'enter');
  const orders =
    '若无法判断路线，遵循芬斯卓的现场指令并保持队形。危险度只在进入新阶段时变化，不会因为多打了几场战斗而上涨。';
  await tell('20:14 · zove', [`${SQUAD}加入行动。`, orders], '听从现场指令', { kind: 'story' });
  // The route is laid out before the save below, so the stored run holds both the completed
  // opening and the way onward.
  await beginRouteSequence(run, 'perimeter_watch');
  run.message = `${SQUAD}已加入。先完成zove侦察，再等待21:22突入命令。`;
  saveAndShow(identity, run);
};

/** Two endings are told otherwise where the player has changed the night. */
const RETOLD: Readonly<Record<string, { milestone: string; title: string; body: string; spares: boolean }>> =
  {
    fenstrow_ending: {
      milestone: 'fenstrow_survived',
      title: '加班之后',
      body: '芬斯卓被抬上救护线的时候还有呼吸。那句托付已经说出了口，只是不再算遗言。布伦沃跟着担架跑了几步，被他摆摆手赶了回去：工作还没有做完。',
      spares: true,
    },
    tahlix_ending: {
      milestone: 'selvique_absorption_prevented',
      title: '未被吞下的灵魂',
      body: '败退的塞维克没能走完最后一段路。乌姆斯在路的尽头等了很久，该爬到他脚边的那个灵魂，始终没有来。',
      spares: false,
    },
  };

/** Answers whether the node is one. */
export async function resolveStoryEvent(
  identity: VelinLoginIdentity,
  run: VelinRun,
  node: VelinRunNode,
): Promise<boolean> {
  const event = ownEntry(nightConfig().storyEvents, node.action);
  if (!event) return false;
  const change = ownEntry(RETOLD, node.action);
  // The retelling needs its milestone in the run's history. Without it the same ending is told
  // from the configured event.
  const retold = change && hasHistoryMilestone(run, change.milestone) ? change : undefined;
  const title = retold?.title ?? (event.title || node.label);
  await ask({
    kind: 'story',
    title,
    eyebrow: `${tellHour(node)} · ${node.location || '维林'}`,
    paragraphs: [retold?.body ?? (event.body || node.detail || '事件已发生。')],
    notes: retold ? [{ label: '改史成立', text: '此前节点留下的机会已转化为新的结果。' }] : [],
    actions: [{ id: 'ok', label: event.ending ? '完成本次行动' : '继续推进', primary: true }],
    closable: false,
  });
  // Only a retold event with spares set skips its effects. tahlix_ending changes its text alone
  // and still applies them, as does any event that is not retold.
  if (!retold?.spares) applyStoryEffects(run, event.effects);
  // Asked before the node is completed and the run saved, so a page closed at this question finds
  // the event still to be played.
  await chooseEventGrowth(run, node);
  completeScene(run, node, 'event');

  if (event.ending) {
    // Saved only by its settlement: an active run without a node to play could only be given up.
    run.message = `${title}：路线完成。`;
    await settleRun(identity, run, 'clear');
  } else {
    advanceRoute(run, node);
    // Read after advanceRoute, so the label is that of the node now current and not of the one
    // just finished. Without a current node the message says that settlement is awaited.
    run.message = `${title}完成。下一节点：${currentNode(run)?.label || '等待结算'}。`;
    saveAndShow(identity, run);
  }
  return true;
}

/** As the nodes' own labels write it: 21:44. */
function tellHour({ timeLabel, timeMinutes }: VelinRunNode): string {
  // A fallback time has its full-width colon replaced, to match the labels.
  return timeLabel || formatTime(timeMinutes).replace('：', ':');
}

const AMBUSH = [
  ['刀光从背后落下', '达弗雷已经站不稳了。菲利安德拉米从背后走近，一刀刺了进去。', '继续'],
  ['以命为押', '达弗雷没有回头。他结起那个从未完成过的印，把德拉米一起拖进了调伏仪式。', '继续'],
  ['法阵转动', '布丽默拉从仪式里站了起来。达弗雷倒在它身后，仪式还没有结束。', '进入死战'],
] as const;

export const playAmbush: Scene = async (identity, run, node) => {
  for (const [title, text, button] of AMBUSH) await tell(title, [text], button, { kind: 'story' });
  // The ambush is completed before the battle node is added, so completeCurrentNode meets the
  // ambush as the current node. The new node's 1387 minutes are 23 × 60 + 7, the 23:07 in its
  // label.
  completeScene(run, node, 'event');
  addNode(run, 'deathBattle', '23:07 · 布丽默拉死战', 'morvane_death_battle', {
    encounterId: 'morvane_death_battle',
    lane: 'ysquell',
    routeId: 'ysquell_shadow',
    timeMinutes: 1387,
    location: node.location,
    detail:
      '濒死的达弗雷与菲利安德拉米仍在调伏仪式中；操作维林摩沃恩，识别布丽默拉对现象的适应并完成原著规定的收束。',
  });
  run.route = 'death_battle';
  // The growth choice comes after the node and the route are set, but all of it is stored together
  // by the save below. Closing the page here loses the whole scene, and it can be played again.
  await chooseEventGrowth(run, node);
  saveAndShow(identity, run);
};

/** What an event says of the crisis changes nothing: the danger follows the stage alone. */
function applyStoryEffects(run: VelinRun, effects: StoryEffects): void {
  // The order matters: joining comes before leaving, so a member named in both lists ends up away.
  ensurePartyPresent(run, effects.addParty);
  setPartyPresence(run, effects.leaveParty, false);
  // Ids that are not in the party are passed over. These members are marked absent before the
  // recovery below asks for the present party.
  for (const member of run.party.filter(({ id }) => effects.incapacitateParty.includes(id)))
    Object.assign(initializeMemberResources(member), { currentHp: 0, present: false, incapacitated: true });
  // A ratio of zero or less restores nobody.
  if (effects.recoverAllRatio > 0)
    for (const member of presentParty(run))
      restoreMember(initializeMemberResources(member), effects.recoverAllRatio);
}
