// The three moments at which the party splits, and the player goes with one half.
import { atLeastZero } from '../../base/numbers.ts';
import { ask, nightConfig, tell } from '../night.ts';
import { beginRouteSequence } from '../road/branches.ts';
import { branchConfig } from '../road/queue.ts';
import { addConfiguredParty, setPartyPresence } from '../run/party.ts';
import type { DialogChoice, VelinRun } from '../types.ts';
import { chooseEventGrowth } from './growth.ts';
import { completeScene, type Scene, saveAndShow } from './scene.ts';

interface Fork {
  title: string;
  introduction: string;
  /**
   * Raised once a way is chosen. A fork without one, such as `gethry_treatment`, leaves the run's
   * flags alone.
   */
  flag?: 'curtainDecision' | 'ketrowNews';
  /**
   * Runs ahead of the question, so what it changes in the run is there whichever way is taken.
   */
  before?(run: VelinRun): Promise<void>;
  /** The first is the one that the night is known to have taken. */
  ways: readonly [Way, Way];
}

interface Way {
  /**
   * Also the id of the dialog's button, by which the answer is matched to its way; the two of one
   * fork must differ.
   */
  id: string;
  button: string;
  branchId: string;
  /**
   * Members named in neither list keep the presence they had. Entering the curtain sends
   * `pimbrace` away and has an empty `stay`, so whoever else is present goes along.
   */
  leave: readonly string[];
  stay: readonly string[];
  /**
   * Told after the new route has begun. A way without it goes straight on to the growth choice.
   */
  arrival?: { title: string; text: string; button: string };
}

/** By the action of their node. */
export const FORKS: Readonly<Record<string, Scene>> = {
  curtain_order: atFork({
    title: '21:22 · 突入命令',
    introduction: '官方记录中芬斯卓班在21:22突入；留守帐外是可玩的平行救援分歧。',
    flag: 'curtainDecision',
    ways: [
      {
        id: 'enter',
        button: 'N-01 进入帐内',
        branchId: 'inside_curtain',
        leave: ['pimbrace'],
        stay: [],
        arrival: {
          title: '进入帐内',
          text: '皮姆布离开当前作战队伍。时间推进至21:22，行动进入第二阶段；危险度固定为2，直至下一次位置与阶段转移。',
          button: '进入',
        },
      },
      {
        id: 'stay',
        button: 'N-A 留守帐外',
        branchId: 'outside_guard',
        leave: ['fenstrow', 'ysquell', 'gethry'],
        stay: ['player', 'pimbrace'],
        arrival: {
          title: '帐外守备',
          text: '芬斯卓、达弗雷与格瑟里按官方动线突入；你与皮姆布留在帐外，承担辅助监督防线。',
          button: '建立防线',
        },
      },
    ],
  }),
  ketrow_sealed: atFork({
    title: '分头行动',
    introduction: '芬斯卓前往寻找皮姆布；布伦沃、达弗雷、格瑟里负责解除阻止术师进入的帐。',
    flag: 'ketrowNews',
    async before(run) {
      await tell('噩耗', ['布伦沃带来了噩耗。', [{ strong: '“柯特罗……被封印了？！”' }]], '确定', {
        kind: 'story',
      });
      // Must precede the choice, since `setPartyPresence` cannot enlist: an id in `stay` that is
      // not yet on the list would be skipped. All reinforcements are marked present here, and the
      // chosen way then sends its other half off.
      addConfiguredParty(run, nightConfig().reinforcements, { rejoin: true });
    },
    ways: [
      {
        id: 'tahlix',
        button: 'N-B 跟随布伦沃',
        branchId: 'tahlix_tower',
        leave: ['fenstrow'],
        stay: ['player', 'tahlix', 'ysquell', 'gethry'],
      },
      {
        id: 'fenstrow',
        button: 'N-C 跟随芬斯卓',
        branchId: 'fenstrow_rescue',
        leave: ['tahlix', 'ysquell', 'gethry'],
        stay: ['player', 'fenstrow'],
      },
    ],
  }),
  gethry_treatment: atFork({
    title: '22:04 · 格瑟里重伤',
    introduction:
      '剩余帐钉已被破坏，限制术师进入的帐随之解除。达弗雷负责转移格瑟里，布伦沃则在22:10进入维林站。',
    ways: [
      {
        id: 'ysquell',
        button: 'N-D 跟随达弗雷伊斯',
        branchId: 'ysquell_shadow',
        leave: ['gethry', 'tahlix'],
        stay: ['player', 'ysquell'],
      },
      {
        id: 'tahlix',
        button: 'N-E 继续跟随布伦沃',
        branchId: 'tahlix_station',
        leave: ['gethry', 'fenstrow', 'ysquell'],
        stay: ['player', 'tahlix'],
      },
    ],
  }),
};

/**
 * Turns the description of a fork into a scene. The order is shared by all three forks: ask,
 * complete the node, settle who is present, begin the road, let the player grow, save.
 */
function atFork(fork: Fork): Scene {
  return async (identity, run, node) => {
    await fork.before?.(run);
    const way = await askForWay(fork);
    // Without a matching answer the node is neither completed nor saved from here, and the party
    // stays as it was.
    if (!way) return;
    completeScene(run, node, 'event');
    if (fork.flag) run.flags[fork.flag] = true;
    // Leaving comes before staying, so an id that stood in both lists would end up present. Both
    // precede `beginRouteSequence`, which therefore meets the party already divided.
    setPartyPresence(run, way.leave, false);
    setPartyPresence(run, way.stay, true);
    await beginRouteSequence(run, way.branchId);
    if (way.arrival) await tell(way.arrival.title, [way.arrival.text], way.arrival.button, { kind: 'story' });
    // Gets the fork's own node, although the run has moved on by now: growth is recorded against
    // that node's id and allowed by its type.
    await chooseEventGrowth(run, node);
    saveAndShow(identity, run);
  };
}

async function askForWay({ title, introduction, ways }: Fork): Promise<Way | undefined> {
  // Position carries meaning: the first way becomes the primary button and is placed last.
  const [known, other] = ways;
  const answer = await ask({
    kind: 'branch',
    title,
    paragraphs: [introduction],
    choices: ways.flatMap(describeWay),
    actions: [
      { id: other.id, label: other.button },
      { id: known.id, label: known.button, primary: true },
    ],
    closable: false,
  });
  return ways.find(({ id }) => id === answer);
}

function describeWay({ id, branchId }: Way): DialogChoice[] {
  const branch = branchConfig(branchId);
  // A branch the document lacks gives no card. The buttons come from the ways themselves and do
  // not depend on it.
  if (!branch) return [];
  const { code, title, subtitle, objective, tone, ending } = branch;
  const risk = Math.max(1, branch.risk);
  // Risk 2 reads ◆◆◇◇◇. Risk 7 gives seven filled marks and no hollow ones; without `atLeastZero`,
  // `repeat` would throw on the negative count.
  const danger = `危险 ${'◆'.repeat(risk)}${'◇'.repeat(atLeastZero(5 - risk))}`;
  const facts = ending ? [danger, `终点 ${ending}`] : [danger];
  return [
    { id, label: title, tags: [code || branchId, '现场调度'], subtitle, description: objective, facts, tone },
  ];
}
