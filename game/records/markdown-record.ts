// A life as a Markdown file. Players get what was drawn; the debug mode adds the hidden strength, the nodes that
// were passed over and the whole pool of every draw. The files leave the game, so their lines keep their form.
import { formatNumber, formatPercent, markdownInline, markdownTableCell } from '../base/format.ts';
import { formatDateForFilename, formatDateTime } from '../base/time.ts';
import { gradeLabel } from '../base/visible-grades.ts';
import { getAiFreeInfluenceDisplayName } from '../life-wheel/free-action/free-action.ts';
import { countSelectableOptions } from '../life-wheel/result-snapshots.ts';
import type { SnapshotOption, WheelRecord } from '../life-wheel/result-types.ts';
import { getRunProfile, getStrengthDistributionModeLabel } from '../life-wheel/run/run-profile.ts';
import { formatInstantVisibleGradeLabel, score12ToHundred } from '../life-wheel/strength/combat-profile.ts';
import { buildStrengthSnapshot } from '../life-wheel/strength/strength-snapshot.ts';
import { state } from '../state/state.ts';
import { getStateSummaryRows } from './state-summary.ts';

/**
 * Writes the current life as Markdown, with `state.debugMode` choosing between a short record and
 * a full one. Both builders collect arrays of lines from small helpers, where an empty array means
 * that nothing is printed, and `joinLines` turns them into the file. Heading and summary are
 * shared. The short record numbers the draws that took place, while the full one gives each record
 * a block of its own, skipped nodes included.
 */
export function buildMarkdownExport(exportedAt: Date): string {
  return state.debugMode ? buildFullMarkdownExport(exportedAt) : buildPublicMarkdownExport(exportedAt);
}

export function getMarkdownFileName(exportedAt: Date): string {
  return `${getRunProfile().filenamePrefix}-${formatDateForFilename(exportedAt)}.md`;
}

/**
 * The draws are filtered before they are described, so their numbers run on without gaps. If
 * records 1 and 3 were drawn and 2 was skipped, the list shows 1 and 2, while the full record
 * keeps the ids 1, 2 and 3 in its headings.
 */
export function buildPublicMarkdownExport(exportedAt: Date): string {
  const records = drawnRecords();
  return joinLines([
    ...head(exportedAt),
    '## 当前摘要',
    '',
    ...summary(),
    '',
    '## 抽取结果',
    '',
    ...(records.length > 0 ? records.flatMap(describeDraw) : ['尚无抽取记录。']),
  ]);
}

export function buildFullMarkdownExport(exportedAt: Date): string {
  return joinLines([
    ...head(exportedAt, { isFull: true }),
    '## 当前状态',
    '',
    ...summary(),
    '',
    ...hiddenStrength(),
    '## 流程结果',
    '',
    ...(state.records.length > 0 ? state.records.flatMap(describeNode) : ['尚无抽取记录。']),
  ]);
}

/**
 * Sections end with an empty line to part them from the next one. The trim removes what the last
 * section leaves over, and exactly one newline closes the file.
 */
function joinLines(lines: readonly string[]): string {
  return `${lines.join('\n').trim()}\n`;
}

/**
 * Shared by the player's list and the count in the heading, so the two agree.
 */
const drawnRecords = (): WheelRecord[] => state.records.filter((record) => !record.skipped);

// What both records begin with

function head(exportedAt: Date, { isFull = false } = {}): string[] {
  const profile = getRunProfile();
  const drawn = drawnRecords().length;
  // The skipped count is the remainder: ten records with seven drawn give three. Only the full
  // record prints it.
  return [
    `# ${profile.exportTitle}`,
    '',
    `- 导出时间：${formatDateTime(exportedAt)}`,
    `- 流程版本：${inline(state.flow?.version || 'unknown')}`,
    ...(isFull ? ['- 导出模式：调试模式（含跳过节点与候选池摘要）'] : []),
    `- 游玩模式：${inline(profile.publicLabel)}`,
    `- 转盘版本：${inline(getStrengthDistributionModeLabel())}`,
    `- 有效结果数：${drawn}`,
    ...(isFull ? [`- 跳过节点数：${state.records.length - drawn}`] : []),
    '',
  ];
}

function summary(): string[] {
  return [
    ...getStateSummaryRows().map(([label, value]) => `- ${label}：${inline(value) || '未定'}`),
    ...item('主角小队说明', state.flags.joinMainTeamTitle),
  ];
}

// One line a draw, for players

const MODE_MARKS: Readonly<Partial<Record<string, string>>> = {
  aiFree: '（行动策略）',
  halfCustom: '（自选）',
};

function describeDraw(record: WheelRecord, index: number): string[] {
  // A draw with no selection mode, or with one not listed above, gets no mark.
  const mark = MODE_MARKS[record.selectionMode ?? ''] ?? '';
  return [
    `${index + 1}. **${inline(record.title)}**${mark}：${inline(record.result)}`,
    ...[
      ...(record.aiFreeInteraction?.text ? describeFreeAction(record) : []),
      ...item('AI桥接', bridgeNames(record)),
    ].map((line) => `   ${line}`),
  ];
}

function describeFreeAction(record: WheelRecord): string[] {
  // The anchor text is the legal result that the action was tied to; without one the draw's own
  // result stands in.
  return [
    ...item('合法主线结果', record.aiFreeInteraction?.anchorText || record.result),
    ...item('行动策略', record.aiFreeInteraction?.text),
    ...item('后续倾向', record.aiFreeInteraction?.summary),
    ...item('AI解析输出', analysisOf(record)),
  ];
}

/**
 * Line breaks become `；` here, before `inline` could turn them into spaces, so the parts of the
 * analysis stay apart. Without a trace the whole chain yields `undefined` and `item` prints
 * nothing.
 */
const analysisOf = (record: WheelRecord): string | undefined =>
  record.aiFreeAssistTrace?.analysisText.replace(/\r?\n/g, '；');

function bridgeNames({ aiFreeBridge }: WheelRecord): string {
  // An empty string means no bridge and drops the line. A bridge without tags is still shown, as
  // `收束`.
  return aiFreeBridge ? aiFreeBridge.tags.map(getAiFreeInfluenceDisplayName).join('、') || '收束' : '';
}

// One block a node, for the debug mode

function describeNode(record: WheelRecord): string[] {
  const { aiFreeInteraction: action, optionsSnapshot: snapshot } = record;
  // A missing bridge passes through `&&` unchanged, so `item` leaves the line out and does not
  // print a phase with nothing behind it.
  const bridge = record.aiFreeBridge && `${record.aiFreeBridge.phase || 'bridge'}；${bridgeNames(record)}`;
  return [
    `### ${record.id}. ${inline(record.title)}`,
    '',
    `- 阶段：${inline(record.stage || '流程')}`,
    `- 结果：${record.skipped ? '**跳过**' : inline(record.result)}`,
    ...(record.selectionMode === 'aiFree'
      ? ['- 来源：AI自由辅助锚定合法主线', ...item('合法主线结果', action?.anchorText || record.result)]
      : []),
    ...item('行动策略', action?.text),
    ...item('后续倾向', action?.summary),
    ...item('AI解析输出', analysisOf(record)),
    ...item('AI桥接', bridge),
    ...(record.selectionMode === 'halfCustom' ? ['- 来源：半自定义自选'] : []),
    ...item('说明', record.why),
    ...(snapshot?.condition ? [`- 条件：\`${snapshot.condition}\``] : []),
    ...item('结果标签', record.optionEffects?.resultTags.join('、')),
    ...(snapshot?.options.length ? describePool(snapshot.options) : []),
    '',
  ];
}

function describePool(options: readonly SnapshotOption[]): string[] {
  // The first number counts all options in the pool, the second those that could be drawn. The
  // empty line after it is needed: without it the table's header would run on into the list item.
  return [
    `- 候选池：${options.length} 个选项，可抽 ${countSelectableOptions({ options })} 个。`,
    '',
    '| 选中 | 选项 | 标签 | 基础权重 | 实际权重 | 概率 |',
    '| --- | --- | --- | ---: | ---: | ---: |',
    ...options.map((option) => {
      // The order must match the six columns of the header. Option text and tags are free text and
      // go through `markdownTableCell`, since a bare pipe in them would start a new column.
      const cells = [
        option.selected ? '是' : '',
        markdownTableCell(option.text),
        markdownTableCell(option.resultTags.join('、')),
        formatNumber(option.baseWeight),
        formatNumber(option.adjustedWeight),
        formatPercent(option.probability),
      ];
      return `| ${cells.join(' | ')} |`;
    }),
  ];
}

function hiddenStrength(): string[] {
  const strength = buildStrengthSnapshot();
  // Until the six attributes are drawn there is no snapshot, and the section disappears together
  // with its heading.
  if (!strength) return [];
  const { instantCombatProfile: profile } = strength;
  const { combatPowerUnit: unit, disruptionUnit: disruption } = profile;
  // The instant power is converted by `score12ToHundred` before printing, so it is not the raw
  // `instantPowerScore` that the combat-power payload carries.
  return [
    '## 隐藏强度',
    '',
    `- 资源：${formatNumber(strength.resource)}`,
    `- 操作：${formatNumber(strength.control)}`,
    `- 肉体：${formatNumber(strength.body)}`,
    `- 悟性：${formatNumber(strength.growth)}`,
    `- 构筑修正：${formatNumber(strength.abilityBuildBonus)}`,
    `- 等级有效分：${formatNumber(strength.gradeEffectiveScore)}`,
    `- 等级保底：${gradeLabel(strength.gradeFloor)}`,
    `- 显性战力：${inline(formatInstantVisibleGradeLabel(profile))}`,
    `- 即时战力：${formatNumber(score12ToHundred(profile.instantPowerScore))}（${inline(profile.pool.label)}）`,
    `- 战力单位：${unit.label}（${unit.band}）`,
    `- 扰动单位：${disruption.label}（${disruption.band}）`,
    `- 即时战力置信度：${profile.confidence.label}`,
    `- 即时胜路：${inline(profile.winPaths.join('；') || '暂无明显胜路')}`,
    `- 即时风险：${inline(profile.risks.join('；') || '暂无主要风险')}`,
    '',
  ];
}

/** One point of a list; none for what is not there. */
function item(label: string, text: string | null | undefined): string[] {
  // An empty string counts as absent, which lets callers pass optional fields without a check of
  // their own.
  return text ? [`- ${label}：${inline(text)}`] : [];
}

/** A line break inside a text would end its line of the record. */
function inline(text: string): string {
  // A whole run of breaks and the blanks around it shrink to one space, so two paragraphs with an
  // empty line between them end up on one line.
  return markdownInline(text.replace(/\s*[\r\n]+\s*/g, ' '));
}
