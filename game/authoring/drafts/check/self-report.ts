// What a model says of its own draft. It is never believed: at most it earns a warning, or an error for its form.
import { isGiven, isRecord, recordOf } from '../../../base/json.ts';
import { isFilledList } from '../../../base/lists.ts';
import { readNumber } from '../../../base/numbers.ts';
import { reporter } from '../../character/effect-check.ts';
import type { ValidationIssue, ValidationSummary } from '../../character/types.ts';

/**
 * Judges the model's report on its own draft in two steps, both of which append to the caller's
 * lists. `checkSelfReport` needs nothing but the report and looks at its form and at the failures
 * it admits. `checkReportedBudget` runs after the local validation, because it compares the
 * reported numbers with that result. Errors are kept for values of the wrong type; gaps, admitted
 * failures and differing sums are warnings.
 */
const AI_VALIDATION_FIELDS = [
  'schemaValid',
  'singleCardBudgetValid',
  'totalBudget',
  'totalBudgetLimit',
  'budgetValid',
  'rejectedFields',
];

/**
 * Each key is also one of the fields above. Only a literal `false` counts as an admission, so a
 * missing field is not reported a second time here.
 */
const ADMITTED_FAILURES = {
  schemaValid: 'AI 自报 schema 未通过；以本地校验为准',
  singleCardBudgetValid: 'AI 自报单牌预算未通过；以本地校验为准',
  budgetValid: 'AI 自报角色总预算未通过；以本地校验为准',
};

/**
 * A gap of exactly 0.5 still passes: against a local total of 120, a reported 120.5 is accepted
 * and 120.6 earns the warning.
 */
const BUDGET_TOLERANCE = 0.5;
const path = 'validation';

export function checkSelfReport(
  reported: unknown,
  errors: ValidationIssue[],
  warnings: ValidationIssue[],
): void {
  if (!isRecord(reported)) {
    if (isGiven(reported)) errors.push({ path, code: 'type', message: 'validation 存在时必须是对象' });
    else
      warnings.push({
        path,
        code: 'reported-validation-absent',
        message: '模型未提供自报校验；已完全使用本地权威校验',
      });
    return;
  }
  const warn = reporter(path, warnings);
  for (const field of AI_VALIDATION_FIELDS)
    if (!Object.hasOwn(reported, field))
      warn(field, 'reported-validation-missing', `AI 自报 validation 缺少字段：${field}；本地仍会权威重算`);
  for (const [field, message] of Object.entries(ADMITTED_FAILURES))
    if (reported[field] === false) warn(field, 'reported-invalid', message);
  const { rejectedFields } = reported;
  if (isFilledList(rejectedFields))
    warn('rejectedFields', 'ai-rejected-fields', `AI 已拒绝 ${rejectedFields.length} 个字段，请人工复核`);
  else if (isGiven(rejectedFields) && !Array.isArray(rejectedFields))
    errors.push({ path: `${path}.rejectedFields`, code: 'type', message: 'rejectedFields 必须是数组' });
}

export function checkReportedBudget(
  reported: unknown,
  own: ValidationSummary,
  errors: ValidationIssue[],
  warnings: ValidationIssue[],
): void {
  const { totalBudget, totalBudgetLimit } = recordOf(reported);
  // Both numbers are needed for a comparison. A field that is absent from the report has already
  // been warned about in `checkSelfReport`.
  if (!isGiven(totalBudget) || !isGiven(totalBudgetLimit)) return;
  // A value that is not a number makes its gap NaN, so one test for finite gaps covers both
  // reported fields.
  const gaps = [readNumber(totalBudget) - own.budget.total, readNumber(totalBudgetLimit) - own.budgetLimit];
  if (!gaps.every(Number.isFinite))
    errors.push({ path: `${path}.totalBudget`, code: 'number', message: 'AI 必须报告数值化的总预算与上限' });
  else if (gaps.some((gap) => Math.abs(gap) > BUDGET_TOLERANCE))
    warnings.push({
      path,
      code: 'budget-recomputed',
      message: 'AI 报告预算与本地权威预算不同，已采用本地重算值',
    });
}
