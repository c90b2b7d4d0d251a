// The two dialogs after the hunt: why he stopped, and what the night makes of it.
import { tell } from '../../night.ts';
import { synchronizeRunStage } from '../../run/stage-sync.ts';
import type { DialogText, ReadyMember, VelinRun } from '../../types.ts';
import { labelled } from '../contract/outcome.ts';

/**
 * Filled in outcome.ts once the milestone has been tried, and only read here, so the dialogs can't
 * disagree with what was applied to the run.
 */
export interface PursuitAccount {
  precise: boolean;
  playerIntervention: boolean;
  historyRewritten: boolean;
  /**
   * Empty unless the hunt was flawless.
   */
  refusal: readonly DialogText[];
  /**
   * Null when no ready member was found; the story then shows 1 / 1 HP.
   */
  ysquell: ReadyMember | null;
}

export async function tellPursuit(account: PursuitAccount, run: VelinRun): Promise<void> {
  const { historyRewritten: isSaved, precise } = account;
  const stop = isSaved ? '你赶在刀光之前' : '他停下了。不是因为受伤';
  // Awaited, so the second dialog opens only after this one is done.
  await tell(stop, describeStop(account), '带着伤继续走', { kind: 'story' });

  // Serves as the title only when he was not saved; a rewrite has its own.
  const rating = precise ? '你读懂了三次追身' : '你只是勉强活了下来';
  // The danger is taken from the stage as synchronized at this moment, and turned into text for
  // the dialog.
  const danger = { strong: `${synchronizeRunStage(run).danger}` };
  const paragraphs: DialogText[] = [
    '本节点没有记为击败或击杀，也没有恢复体势与 CE。',
    ...(isSaved ? [labelled('历史偏移成立：', '达弗雷已经撤离，布丽默拉调伏节点被移出当前路线。')] : []),
    ['阶段危险度保持 ', danger, '；胜利不会继续抬高敌方数值。关键胜利的构筑收益由战后持久赐福提供。'],
  ];
  await tell(
    isSaved ? '影线已经离开原来的轨道' : rating,
    paragraphs,
    isSaved ? '确认新的时间线' : '进入23:05',
  );
}

function describeStop({
  historyRewritten,
  playerIntervention,
  refusal,
  ysquell,
}: PursuitAccount): DialogText[] {
  // The wound has already been applied, so this is the HP he goes on with, rounded for display.
  const hp = { strong: `${Math.round(ysquell?.currentHp ?? 1)} / ${Math.round(ysquell?.maxHp ?? 1)}` };
  if (historyRewritten)
    return [
      '男人问了名字，听完，就停了手。你在海里守住的那条活路，另一头正通到这条街上。达弗雷扶着墙，还想一个人往坡道走；你先一步架住了他。',
      ['达弗雷以 ', hp, ' 体势撤离。23:05的菲利安偷袭、23:07的布丽默拉调伏以及随后的区域破坏不再发生。'],
    ];
  // The refusal comes last, after the wound, and adds nothing when its list is empty.
  return [
    ...STORIES[playerIntervention ? 'shielded' : 'alone'],
    ['达弗雷只剩 ', hp, ' 体势；这份伤会直接带进 23:05 的菲利安偷袭。'],
    ...refusal,
  ];
}

/**
 * Chosen by whether the player took over; a rewrite returns earlier and uses neither.
 */
const STORIES = {
  shielded: [
    '达弗雷倒下以后，是你接着跑完了这条街。最后那一记本该致命，你把它带偏了半尺；男人连呼吸都没有乱。',
    '“你叫什么？”他问的是地上那个。达弗雷不知道是谁在问，还是答了：“达弗雷。”男人站了一会儿，把武器放下了。',
  ],
  alone: [
    '最后一次突入擦着要害过去。两个人隔着一步站住，谁也没有赢。',
    '“你叫什么？”男人问。“达弗雷。”他不知道是谁在问，也不明白对方为什么像是松了口气。追猎就这样停了。',
  ],
};
