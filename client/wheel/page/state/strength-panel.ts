// What a life is secretly worth, for the debug mode: the scores behind its grade, and how it stands in a fight.

import { formatNumber } from '../../../../game/base/format.ts';
import { clamp, sum } from '../../../../game/base/numbers.ts';
import {
  buildStrengthSnapshot,
  type StrengthSnapshot,
  scoreToHundred,
} from '../../../../game/life-wheel/strength/strength-snapshot.ts';
import { els } from '../../../page/elements.ts';
import { html, type Markup, show } from '../../../page/markup.ts';
import { renderInstantCombatProfile } from './instant-combat-card.ts';

/**
 * One line of the panel. Both score and note work from the snapshot they are handed, so all rows
 * of one rendering describe the same moment.
 */
interface StrengthRow {
  label: string;
  /** From 0 to 100. */
  score(snapshot: StrengthSnapshot): number;
  /**
   * A function where the sentence itself contains figures from the snapshot, otherwise fixed text.
   * renderRow tells them apart by type.
   */
  note: string | ((snapshot: StrengthSnapshot) => string);
}

/**
 * Rows appear in this order. A new one needs only an entry here, as long as its score is brought
 * to the scale of 0 to 100 that the bar expects.
 */
const ROWS: readonly StrengthRow[] = [
  {
    label: '资源',
    score: ({ resource }) => scoreToHundred(resource),
    note: '咒力总量 + 咒力效率：代表可用咒力量、续航和高消耗术式承载能力。',
  },
  {
    label: '操作',
    score: ({ control }) => scoreToHundred(control),
    note: '咒力操纵 + 咒力效率：代表反转、领域、黑闪与技巧稳定性。',
  },
  {
    label: '肉体',
    score: ({ body }) => scoreToHundred(body),
    note: '体术 + 体质：代表近战、耐久、存活和无术式情况下的下限。',
  },
  {
    label: '悟性',
    score: ({ growth }) => scoreToHundred(growth),
    note: '原天赋字段：现在解释为学习、理解、钻研和兑现复杂构筑的能力。',
  },
  {
    label: '风味',
    // Flavour corrections can be negative. Their absolute sizes are added so that opposite ones do
    // not cancel out: 3 and -3 count as 6, not 0. The row thus tells how much flavour matters, not
    // in which direction.
    score: ({ flavor }) => scoreToHundred(sum(Object.values(flavor).map(Math.abs))),
    note: '性格、咒力性质、咒力颜色和束缚倾向带来的轻量隐藏修正。努力程度会额外修正面板。',
  },
  {
    label: '术式',
    score: ({ techniqueSynergy }) => scoreToHundred(techniqueSynergy.gradeBonus),
    // Without a technique profile there is no breakdown to show, so the note says that none has
    // been drawn yet. The score above is read either way.
    note: ({ techniqueSynergy: synergy }) =>
      synergy.profile
        ? `${synergy.displayName}：基础 ${synergy.baseBonus} / 属性配合 ${synergy.attributeBonus} / 经典组合 ${synergy.classicBonus} / 领域 ${synergy.domainBonus}。${synergy.sourceNote}`
        : '未获得或尚未抽取生得术式。',
  },
  {
    label: '领域',
    score: ({ domainQuality }) => scoreToHundred(domainQuality),
    note: '领域质量参考资源、操作、悟性、肉体和术式领域适配；只在已有领域展开后影响领域效果权重。',
  },
  {
    label: '构筑',
    score: ({ abilityBuildBonus }) => scoreToHundred(abilityBuildBonus),
    note: '高级技巧、特殊天赋、领域/束缚、咒具、财富术式联动、努力程度和术式配合带来的等级修正。',
  },
  {
    label: '综合',
    // Taken as it stands, unlike the rows above, which pass through scoreToHundred. Converting
    // this one too would change the figure.
    score: ({ gradeEffectiveScore }) => gradeEffectiveScore,
    note: '等级有效分：基础属性包 + 高属性数量 + 构筑修正 + 身体系保底；用于直接区间判定等级。',
  },
];

/**
 * Takes a new snapshot at every call, so it must be called again after the life changes. The rows
 * and the combat card share that snapshot; without one, a line of help takes the place of both.
 */
export function renderStrength(): void {
  const snapshot = buildStrengthSnapshot();
  show(
    els.strengthSummary,
    snapshot
      ? html`${ROWS.map((row) => renderRow(row, snapshot))}${renderInstantCombatProfile(snapshot.instantCombatProfile)}`
      : html`<p class="help">基础能力抽完后显示。</p>`,
  );
}

/**
 * The score is worked out once and used twice: clamped for the width of the bar, unclamped for the
 * number. A score of -5 gives an empty bar, yet the number still shows the negative value.
 */
function renderRow({ label, score: scoreOf, note }: StrengthRow, snapshot: StrengthSnapshot): Markup {
  const score = scoreOf(snapshot);
  return html`<div class="score-line"><span>${label}</span>
    <div class="bar"><i style="width:${clamp(score, 0, 100)}%"></i></div><strong>${formatNumber(score)}</strong></div>
    <p class="score-note">${typeof note === 'string' ? note : note(snapshot)}</p>`;
}
