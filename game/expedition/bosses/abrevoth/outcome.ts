// What the station leaves in the run, before the ordinary victory is settled.
import { pickFields } from '../../../base/json.ts';
import type { BattleEnd, VictoryTelling } from '../../encounter/types.ts';
import { tell } from '../../night.ts';
import type { DialogText, FixedRouteEntry, VelinRun } from '../../types.ts';
import { earnMilestone, findReadyMember, labelled, outcomeRecord, tellRefusal } from '../contract/outcome.ts';
import { canRewriteAbrevothStationOutcome } from './ends.ts';
import { type AbrevothState, AWAKE, TRACKS } from './mechanic.ts';

/**
 * Turns a won station battle into lasting changes on the run and the story told about it. Two
 * flags of the scene state choose among three endings, the rewrite ahead of the intervention, and
 * that choice settles whose HP is mended, whether the route changes and which text is told. The
 * run is changed at once; the dialog waits in a closure until the caller opens it. Without a scene
 * state nothing is touched and undefined is returned.
 */
export function settleStation(end: BattleEnd): VictoryTelling | undefined {
  const { run, battle, fighter } = end;
  const state = battle.activityContext.abrevothInteraction;
  if (!state) return undefined;
  const { historyRewritten = false, playerIntervention = false } = state;
  // earnAwake runs only if the battle allows a rewrite, and the refusal is told only if the
  // milestone was then not earned. In the other cases the list is empty and adds nothing to the
  // paragraphs.
  const refusal =
    canRewriteAbrevothStationOutcome({ battle, state }) && !earnAwake(end, state)
      ? tellRefusal(run, AWAKE, LOST_HELP)
      : [];
  if (historyRewritten) keepAwake(run);
  else {
    // With an intervention the one who fell is 布伦沃, looked up in the run; without it, the fighter
    // of this battle. The lookup may find nobody, and then no HP is changed.
    const fallen = playerIntervention ? findReadyMember(run, 'tahlix') : fighter;
    // Only a floor: 0 becomes 1, while 35 stays 35. The fallen one can thus go on to the next
    // node.
    if (fallen) fallen.currentHp = Math.max(1, fallen.currentHp);
  }

  const { result, title, paragraphs, message } =
    TELLINGS[historyRewritten ? 'rewritten' : playerIntervention ? 'shielded' : 'fallen'];
  // The record is built from the state's own numbers. The flatMap yields six names, a value and a
  // maximum for each track; the track's minimum is left out because it belongs to the mechanic's
  // clear and not to the state.
  run.flags.abrevothOutcome = outcomeRecord('vesk.velin.abrevoth-outcome.v1', {
    result,
    historyRewritten,
    playerIntervention,
    ...pickFields(
      state,
      TRACKS.flatMap(({ value, maximum }) => [value, maximum]),
    ),
    ...pickFields(state, [
      'bloodPressure',
      'maxBloodPressure',
      'successfulResponses',
      'safeResponses',
      'missedResponses',
    ]),
  });
  // The text is fixed now, but the next node is known only to the caller, who passes its name to
  // `message`. Each telling's message ends in a full stop, so the sentence about the node can
  // follow it directly.
  return {
    scene: () => tell(title, [...paragraphs, ...refusal], '继续前行', { kind: 'story' }),
    message: (next) => `${message}节点已推进，下一节点：${next}。`,
  };
}

/** All that follows from the finger. */
const AVERTED_ACTIONS = ['morvane_finger_feeding', 'morvane_burrask_challenge', 'morvane_aftermath'];

const STAYING_AWAKE: FixedRouteEntry = {
  type: 'event',
  label: '改史 · 没有醒来的rezu',
  action: 'tahlix_remains_awake',
  encounterId: '',
  lane: 'rewrite',
  timeLabel: '时刻不明',
  location: '维林站构内',
  detail: '布伦沃保持清醒；手指接管与其后的摩沃恩灾害链不再发生。',
};

/**
 * Hands over the three tracks, the misses and the blood pressure as they stood at the end, as
 * evidence for the milestone. Its answer decides whether settleStation adds the refusal.
 */
function earnAwake(end: BattleEnd, state: AbrevothState): boolean {
  const evidence = pickFields(state, [
    ...TRACKS.map(({ value }) => value),
    'missedResponses',
    'bloodPressure',
  ]);
  return earnMilestone(end, AWAKE, evidence);
}

function keepAwake(run: VelinRun): void {
  const tahlix = findReadyMember(run, 'tahlix');
  // Only a member at 0 or below is brought back, and then to full HP; one with 12 of 80 keeps the
  // 12. The inner floor keeps the result at 1 or more.
  if (tahlix && tahlix.currentHp <= 0) tahlix.currentHp = Math.max(1, tahlix.maxHp);
  // Some route entries have no action, so its presence is checked before it is compared; those
  // entries stay in the queue.
  const ahead = run.routeQueue.filter(
    (entry) => !('action' in entry && AVERTED_ACTIONS.includes(entry.action)),
  );
  // The new event goes in front, to be met before the rest of the route. It is copied so that a
  // change to the queued entry does not reach the constant. No check is made for one already
  // queued, so this must run once for a run.
  run.routeQueue = [{ ...STAYING_AWAKE }, ...ahead];
}

const LOST_HELP = '在这之前，布伦沃一次也没有看错。帐外的增援已经进了站，只是没有人知道该走哪一条走廊。';

/**
 * `satisfies` checks the shape of every telling yet keeps the three keys exact, so the compiler
 * can hold the key chosen in settleStation against them.
 */
const TELLINGS = {
  rewritten: {
    result: 'tahlix_remained_conscious_before_execution',
    title: '杀意提前停住',
    paragraphs: [
      '这一次，布伦沃没有倒下。增援的路还通着，走廊、积水、近身，他一处也没有看错。阿布雷举起最后一击，手却先停了；他带着一段自己也解释不了的记忆，退进站厅的黑暗里。',
      labelled('历史改变：', '布伦沃保持清醒，手指接管与随后由摩沃恩引发的灾害链不再发生。'),
    ],
    message: '布伦沃保持清醒，手指接管与其后的灾害不再发生。',
  },
  shielded: {
    result: 'player_protected_tahlix_until_memory_interruption',
    title: '杀意断在记忆之前',
    paragraphs: [
      '你站在阿布雷和倒下的布伦沃之间。你拦不住他，只是让最后一击来得晚了一点。',
      '晚这一点就够了。一段从未发生的记忆闯进来，他抱着头退开，困惑地走了。两人仍然不认得彼此。',
      labelled('结果：', '阿布雷获胜并离场；你的介入保住了倒下的布伦沃。'),
    ],
    message: '你护住倒下的布伦沃，直到突发记忆打断阿布雷的处决；阿布雷困惑离开。',
  },
  fallen: {
    result: 'tahlix_defeated_memory_interruption',
    title: '杀意断在记忆之前',
    paragraphs: [
      '布伦沃倒进积水里，水管还在响。阿布雷走过来，要替德雷洛和奥比斯克把这件事做完。',
      '手举到一半，一段从未发生的记忆闯了进来。他站了很久，最后扶着墙，困惑地走了。',
      labelled('结果：', '阿布雷获胜并离场；布伦沃以1体势进入后续节点。'),
    ],
    message: '阿布雷击倒了布伦沃；处决前出现的突发记忆使他停手离开。',
  },
} satisfies Record<string, { result: string; title: string; paragraphs: DialogText[]; message: string }>;
