// Nobody lives a contradiction. Each row begins a life with some answers, lets chance decide the rest, and says what
// such a life must or must never be told.
import { beforeAll, expect, test } from 'vitest';
import { getWeightedOptions } from '../../game/life-wheel/odds/draw.ts';
import { connectLifeWheel } from '../../game/life-wheel/ports.ts';
import type { WheelDrawResult } from '../../game/life-wheel/result-types.ts';
import {
  acceptAndAdvance,
  getAutoResultForTask,
  toChoiceResult,
} from '../../game/life-wheel/run/acceptance.ts';
import { restart } from '../../game/life-wheel/run/run.ts';
import type { WheelTask } from '../../game/life-wheel/types.ts';
import { getTaskWheel } from '../../game/life-wheel/wheel-data.ts';
import { state } from '../../game/state/state.ts';
import { joinLine, readableRecords } from '../../scripts/lives/census.ts';
import { openDocuments, useChanceOfStep } from '../../scripts/lives/life.ts';

beforeAll(openDocuments);

/**
 * Fixed seeds make a failing life repeatable; each row is lived twelve times.
 */
const SEEDS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];

/** 'title → answer'; a question that comes up twice takes its answers in turn. */
type Line = string;

/** The lines of the life. Every answer that was asked for must be one that can come up. */
function live(seed: number, answers: readonly Line[]): Line[] {
  const wishes = answers.map((line) => line.split(' → '));
  connectLifeWheel({ keepsAudits: false });
  // Step 0 belongs to the restart and the loop counts from 1, so each question draws from a chance
  // of its own, set by seed and step.
  useChanceOfStep(seed, 0);
  restart();
  for (let step = 1; state.currentTask && state.currentTask.type !== 'end'; step += 1) {
    useChanceOfStep(seed, step);
    const task = state.currentTask;
    // The first wish with this title is taken out of the list once used. When the same question
    // returns, the search finds the next wish for it, or none, and then chance decides.
    const place = wishes.findIndex(([title]) => title === task.title);
    const [wish] = place < 0 ? [] : wishes.splice(place, 1);
    // The result has to stand in `pendingResult` before `acceptAndAdvance` is called, which moves
    // the life on to its next task.
    state.pendingResult = wish ? answer(task, wish[1] ?? '') : getAutoResultForTask(task);
    acceptAndAdvance({ render: false });
  }
  return readableRecords({ seed, ending: '', records: state.records, flags: state.flags }).map(
    ({ title, result }) => joinLine(title, result),
  );
}

function answer(task: WheelTask, text: string): WheelDrawResult {
  const choice =
    task.type === 'choice' ? task.options?.findIndex((option) => option.text === text) : undefined;
  if (choice !== undefined) return toChoiceResult({ text, ...task.options?.[choice] }, choice);
  const option = getWeightedOptions(getTaskWheel(task), task).find(({ rawText }) => rawText === text);
  // Options of weight 0 are on the wheel but cannot be drawn. Without this error, a row that
  // forbids a line could pass merely because its life was never lived as described.
  if (!option || option.weight === 0) throw new Error(`${task.title} → ${text} cannot come up`);
  return option;
}

const JAPAN = '穿越后的地点 → 日本';
/**
 * An heir and NOBODY part at the question of the great families; after that, the technique is
 * inherited for one and drawn for the other.
 */
const HEIR = [
  JAPAN,
  '穿越后的初始身份 → 玄契师',
  '是否为御三家 → 是',
  '三大家族 → 奥斯崔文',
  '是否遗传祖传术式 → 是',
];
const NOBODY = [JAPAN, '穿越后的初始身份 → 玄契师', '是否为御三家 → 否', '是否拥有生得术式 → 是'];
const NO_SPECIAL_TALENT = '是否有特殊天赋 → 否';

// Rows of what must be told, exactly once per life. In the last row the lookahead passes over the
// line that entered the easter egg pool, so the one line counted is the technique that came after
// the refusal.
test.each<[told: string, answers: readonly Line[], line: RegExp]>([
  [
    'who inherits the ten shadows may call their general',
    [...HEIR, '祖传术式 → duraz', NO_SPECIAL_TALENT],
    /^调幅布丽默拉/,
  ],
  ['who draws them may, too', [...NOBODY, '生得术式 → duraz', NO_SPECIAL_TALENT], /^调幅布丽默拉/],
  [
    'who turns down the easter egg has another technique',
    [
      ...NOBODY,
      '生得术式 → 进入彩蛋池',
      '是否接受外挂带来的异常命运？ → 拒绝，回到普通流程',
      NO_SPECIAL_TALENT,
    ],
    /^生得术式 → (?!进入彩蛋池|自定义)/,
  ],
])('%s', (_told, answers, line) => {
  for (const seed of SEEDS) expect(live(seed, answers).filter((told) => line.test(told))).toHaveLength(1);
});

// Rows of what must never be told. The answers only bring the life to the point where the
// contradiction could arise; chance fills in the rest.
test.each<[told: string, answers: readonly Line[], line: RegExp]>([
  [
    'who inherits another technique never meets the general',
    [...HEIR, '祖传术式 → 投射咒法'],
    /^调幅布丽默拉/,
  ],
  [
    'who is of no great family has no night in its house',
    [...NOBODY, '生得术式 → duraz'],
    /^奥斯崔文老宅那一夜/,
  ],
  [
    'who falls at night does not see the morning',
    [
      ...NOBODY,
      '穿越后的时间点 → 维林事变时期',
      '是否加入澜塾 → 是',
      '是否参加维林事变 → 是',
      '维林事变后状态 → 牺牲',
    ],
    /^(第二天早上|盒子打开以后|柯特罗还在外面)/,
  ],
  [
    'who was born a thousand years ago is not measured by lifts and buses',
    [JAPAN, '穿越后的时间点 → 千年前平安时代'],
    /^(容貌|咒力.+|体.+|悟性) → .*(车|电|楼|手机|照|周[一-日]|开关|暖气|说明书)/,
  ],
  [
    'who was beaten by 摩沃恩 did not watch it from his sofa',
    [
      ...NOBODY,
      '穿越后的时间点 → 科兰迪决战时期',
      '是否加入澜塾 → 是',
      '是否参加科兰迪决战（弱者专属） → 是',
      '决战摩沃恩入场顺序 → 站在黑闪王后面',
      '参战摩沃恩后 → 重伤倒地再起不能',
    ],
    /^科兰迪决战结局（云参加） → .*(直播|屏幕|画面|你家)/,
  ],
  [
    'who lost to everybody is no bystander afterwards',
    [
      ...HEIR,
      '穿越后的时间点 → 剧情开始时',
      '是否进入玄契高层 → 是',
      '参与奎拉伦 → 和塞维克看了一场电影',
      '奎拉伦（塞维克方） → 原著结局，但你与塞维克同流合污',
      '摩沃恩方在哪里 → 刚到就走了，自己一队',
      '由谁来对付你（单独一队专属） → 埃斯特，带着绳子',
      '战斗结果 → 败，对方还在打电话',
      '战败结局 → 写检讨，第四稿还在改',
    ],
    /^科兰迪决战结果（第三方参战）/,
  ],
])('%s', (_told, answers, line) => {
  // Comparing with an empty list, and not its length with 0, makes a failure print the offending
  // lines.
  for (const seed of SEEDS) expect(live(seed, answers).filter((told) => line.test(told))).toEqual([]);
});

test('a domain never has its main effect twice', () => {
  const domains = SEEDS.map((seed) => {
    live(seed, [...NOBODY, '是否有特殊天赋 → 是', '特殊天赋是 → 星浆体（自带领域）']);
    // The flags are kept while the next life runs, so this needs `restart` to put a new object in
    // place of the old one.
    return state.flags;
  });
  const further = domains.map(({ domainEffects = [] }) => domainEffects);
  // Guards the loop below: if hardly any life had further effects, finding no repetition would
  // prove nothing.
  expect(further.flat().length).toBeGreaterThan(10);
  for (const [index, { domainMainEffect }] of domains.entries())
    expect(further[index]).not.toContain(domainMainEffect);
});
