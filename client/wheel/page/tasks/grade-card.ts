// The one task of a life that no wheel decides: the grade, worked out from everything drawn before.

import { formatNumber } from '../../../../game/base/format.ts';
import type { GradeRange } from '../../../../game/base/visible-grades.ts';
import {
  getDeterministicGradeRanges,
  resolveDeterministicGrade,
} from '../../../../game/life-wheel/abilities/grade.ts';
import type { WheelTask } from '../../../../game/life-wheel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';

export function buildGradeCard(task: WheelTask): Markup {
  const grade = task.computedGrade ?? resolveDeterministicGrade();
  const [points, fraction] = formatNumber(grade.score).split('.');
  return html`<section class="computed-grade-card">
    <h2>等级有效分</h2>
    <output>${points}${fraction && html`<small>.${fraction}</small>`}</output>
    ${buildScale(getDeterministicGradeRanges(), grade.score, grade.range)}
    <p>区间 ${grade.rangeText}：${grade.baseLabel}</p>
    ${grade.floorApplied && html`<p>保底修正：${grade.floorLabel} -> ${grade.label}</p>`}
  </section>`;
}

/** All grades side by side, as wide as their ranges; the nail marks the score. */
function buildScale(ranges: readonly GradeRange[], score: number, own: GradeRange): Markup {
  return html`<p class="scale" aria-hidden="true" style="--at: ${score}%">${ranges.map(
    ({ min, max, grade }) =>
      html`<i class="${grade === own.grade && 'here'}" style="flex: ${(max ?? 100) - min}"></i>`,
  )}</p>`;
}
