// What an option means for the road ahead, in a line or two for the people who tune the flow. These notes
// describe the rules of the life wheel; they decide nothing.

import { anyText, begins, has, is, type TextTest } from '../base/text-tests.ts';
import { findPeriodNamedIn } from '../life-wheel/answers.ts';
import { periodLabel } from '../life-wheel/constants.ts';
import { parseFaction } from '../life-wheel/story/faction.ts';
import type { FlowReviewRef, ReviewOption } from './references.ts';

/**
 * One remark for display. Only `tone` is a closed set, so code that has to branch should test it
 * and not `kind`, which is free wording such as 开放 or 分流.
 */
export interface RouteNote {
  kind: string;
  text: string;
  /** Whether the option leads on, closes a path, or neither. */
  tone: 'forward' | 'barred' | 'plain';
}

/**
 * An empty list is a valid answer and means that nothing is to be said. Describers built from
 * cases look at the text alone; `ref` is there for `describeByType`, which judges by the node
 * instead of the option.
 */
type Describe = (text: string, ref: FlowReviewRef) => RouteNote[];

/**
 * These three builders and the combinators below are constants that run while `BY_TITLE` is being
 * built, so they have to stand above that table. The notes they make there are shared by later
 * calls, so a caller must not change a note it receives.
 */
const forward = (kind: string, text: string): RouteNote => ({ kind, text, tone: 'forward' });
const barred = (kind: string, text: string): RouteNote => ({ kind, text, tone: 'barred' });
const plain = (kind: string, text: string): RouteNote => ({ kind, text, tone: 'plain' });

/**
 * The note is finished before any text is known, so a case can't quote the option. Where the
 * wording depends on the text, the table names a function such as `describeStartTime` instead.
 */
type Case = readonly [test: TextTest, note: RouteNote];

/** The note of the first case that fits. */
const firstOf =
  (...cases: Case[]): Describe =>
  (text) =>
    cases
      .filter(([test]) => test(text))
      .slice(0, 1)
      .map(([, note]) => note);

/**
 * Unlike `firstOf`, this keeps the note of each case that fits, in the order of the cases. An
 * option text that passes two of the tests gets two notes, and one that passes none gets an empty
 * list.
 */
const allOf =
  (...cases: Case[]): Describe =>
  (text) =>
    cases.filter(([test]) => test(text)).map(([, note]) => note);

/** A gate: 是 goes through, everything else passes it by. */
const gate = (yes: RouteNote, no: RouteNote): Describe => firstOf([is('是'), yes], [anyText, no]);

/**
 * For titles whose options all mean the same to the flow: the text is not told apart, and the one
 * note stands for the whole wheel.
 */
const always = (note: RouteNote): Describe => firstOf([anyText, note]);

/** The first row whose title fits describes the option, even if it finds nothing to say. */
const BY_TITLE: readonly (readonly [title: TextTest, describe: Describe])[] = [
  [
    is('穿越后的初始身份'),
    firstOf(
      [is('玄契师'), forward('分流', '人类术师线；日本现代后可判定是否加入澜塾。')],
      [is('诅咒师'), forward('分流', '诅咒师线；日本时进入 W173 组织记录，但不默认进 W079。')],
      [is('普通人'), forward('分流', '普通人线；可走普通人觉醒和日本人类事件。')],
      [
        is('玄契高层'),
        forward('分流', '原始库保留项；正式流程权重为 0，改由御三家前置和“是否进入玄契高层”决定。'),
      ],
      [is('咒灵'), forward('分流', '咒灵专属线；不进入人类澜塾/诅咒师组织池。')],
    ),
  ],
  [is('穿越后的时间点'), describeStartTime],
  [
    is('穿越后的地点'),
    firstOf(
      [has('日本'), forward('开放', '允许御三家/高层前置、W145 是否加入澜塾；诅咒师可进入 W173 组织记录。')],
      [has('欧柏兰星'), barred('覆盖', '覆盖初始身份为欧柏兰星人，进入外星人相关线。')],
      [anyText, barred('限制', '非日本地点不开放御三家/高层前置、W145/W173 这类日本组织前置。')],
    ),
  ],
  [
    is('是否为御三家'),
    gate(
      forward('开放', '进入 W167 三大家族、W168 祖传术式、W174 御三家地位，再判定是否进入玄契高层。'),
      barred('排除', '跳过御三家与玄契高层适配门，继续普通身份线。'),
    ),
  ],
  [
    is('是否进入玄契高层'),
    gate(
      forward('锁定', '自动视作 W145=是，锁定澜塾/玄契界侧，并自动参加科兰迪决战；W172 不允许学生。'),
      barred('排除', '保留御三家/祖传术式/地位记录，但不进入玄契高层路线。'),
    ),
  ],
  [
    is('是否加入澜塾'),
    gate(
      forward('开放', '进入澜塾校区/地位/主角小队等澜塾专属池；0卷参加奥斯克维后只开 W078。'),
      barred('排除', '跳过澜塾专属池；不能因“没加入澜塾”默认进入 W079。'),
    ),
  ],
  [
    is('属于组织（诅咒师）'),
    firstOf(
      [has('旧塔尔维会'), barred('锁定', '旧塔尔维会侧；与瓦诺斯伊梅方二元对立，varnothSide == false。')],
      [has('瓦诺斯'), forward('开放', '设置 varnothSide == true；0卷参加奥斯克维后只开 W079。')],
      [anyText, plain('记录', '只记录诅咒师组织，不锁定瓦诺斯伊梅方。')],
    ),
  ],
  [
    is('是否保卫埃莉奎（时间早加澜塾专属）'),
    gate(forward('开放', '进入 W076 保卫埃莉奎后。'), barred('跳过', '跳过 W076。')),
  ],
  [
    is('保卫埃莉奎后'),
    firstOf(
      [
        has('瓦诺斯伊梅一块黑化'),
        forward('转向', '设置 varnothSide == true，并在0卷奥斯克维分流中覆盖原澜塾方身份；只开 W079。'),
      ],
      [anyText, plain('维持', '不设置 varnothSide；后续仍按原阵营/澜塾状态判定。')],
    ),
  ],
  [
    is('是否参加奥斯克维'),
    gate(
      forward(
        '分流',
        'joinHighSchool == 是 且 varnothSide != true 时进入 W078；varnothSide == true 时进入 W079。',
      ),
      barred('跳过', '不进入 W078/W079。'),
    ),
  ],
  [
    is('奥斯克维结果（澜塾方）'),
    always(plain('结果池', '仅澜塾方使用；选项文本只影响结果叙事，不把角色自动改成瓦诺斯伊梅方。')),
  ],
  [
    is('奥斯克维结果（瓦诺斯伊梅方）'),
    always(plain('结果池', '仅 varnothSide == true 使用；后续是否诏安/牺牲/跑路按该结果记录。')),
  ],
  [
    is('是否拥有生得术式'),
    gate(forward('开放', '进入 W011 生得术式。'), barred('跳过', '跳过 W011；后续特定时期可走无术式觉醒。')),
  ],
  [
    is('生得术式'),
    allOf(
      [has('自定义'), forward('展开', '进入完整自定义术式子流程 W085-W090/W092。')],
      [has('进入彩蛋池'), forward('门控', '先进入彩蛋二元门；接受后进入彩蛋线。')],
      [has('duraz'), forward('开放', '开放调幅布丽默拉（十影）相关池。')],
    ),
  ],
  [
    has('决战阵营'),
    firstOf(
      [has('加入摩沃恩'), forward('阵营', '锁定摩沃恩方，进入摩沃恩方战术/结果线。')],
      [has('洗心革面', '对抗摩沃恩'), forward('阵营', '转入澜塾方摩沃恩决战流程。')],
      [has('两不相帮', '第三方'), forward('阵营', '第三方/旁观或主动介入分支。')],
      [has('澜塾'), forward('阵营', '进入澜塾方流程。')],
    ),
  ],
  [is('维林事变阵营'), describeFaction],
  [
    begins('是否'),
    gate(forward('通过', '通过该二元门，开放后续对应池。'), barred('跳过', '不进入对应后续池。')),
  ],
];

/** The notes on an option with the text that the page shows for it; never none. */
export function describeFlowReviewOptionRoute(ref: FlowReviewRef, option: ReviewOption): RouteNote[] {
  // The order of rows matters: titles such as 是否加入澜塾 also begin with 是否, so the general 是否 row has
  // to stay last or it would hide the specific gates. `describeByType` runs only when no title
  // fits, so a multiDraw node with a listed title gets no 多抽 note.
  const describe = BY_TITLE.find(([title]) => title(ref.title))?.[1] ?? describeByType;
  // The text is matched exactly as it stands in `option`; nothing here normalizes it. Each
  // describer returns a newly made array, which is why the push below can't add to the table. A
  // describer that handed out a stored array would gather 后继 notes from call to call.
  const notes = describe(option.text, ref);
  // The successor comes after the describer's own notes, and it counts as a note. An option of
  // 生得术式 that fits no case but has `next` therefore shows only 后继, not the default.
  if (option.next) notes.push(forward('后继', `next: ${option.next}`));
  // This keeps the promise of at least one note, for a describer that found nothing and an option
  // without `next`.
  return notes.length > 0 ? notes : [plain('默认', '记录该结果，继续按后续节点条件筛选。')];
}

/**
 * A function declaration, because `BY_TITLE` refers to it further up. As a `const` arrow down here
 * it would not be initialized yet, and loading the module would throw.
 */
function describeStartTime(text: string): RouteNote[] {
  const period = findPeriodNamedIn(text);
  // A text that names no known period is still described, as a start at the beginning of the
  // story, so this row never falls through to the default note.
  if (!period) return [forward('时间', '未匹配到专属时期，默认按剧情开始处理。')];
  return [forward('时间', `从 ${periodLabel(period)} 开始，并继续模拟后续时期。`)];
}

function describeFaction(text: string): RouteNote[] {
  const faction = parseFaction(text);
  // When no faction can be read from the text, the note says only that the choice is recorded. The
  // tone is forward in both cases.
  return [forward('阵营', faction ? `锁定 ${faction}。` : '记录维林阵营。')];
}

function describeByType(_text: string, ref: FlowReviewRef): RouteNote[] {
  // Other node types end with an empty list here, which the caller turns into the default note
  // unless the option has a `next`.
  if (ref.type !== 'multiDraw') return [];
  // Only the presence of a scope is tested, not its value, so a second kind of scope would also be
  // described as 同池防重 until this line tells them apart.
  const repeats = ref.noRepeatScope ? '同池防重。' : '允许按权重重复。';
  // An absent or empty `countFrom` is shown as 数量门.
  return [plain('多抽', `按 ${ref.countFrom || '数量门'} 抽取；${repeats}`)];
}
