// Whether a model's draft may become a character. Every field is held against a whitelist and its limits, and the
// budget is worked out here, whatever the model says of it.
import { isRecord, type JsonRecord, recordOf } from '../../../base/json.ts';
import { isFilledList, memberOf } from '../../../base/lists.ts';
import { DUEL_RANKS } from '../../../character/ranks.ts';
import { migrateLegacyCustomCharacter } from '../../character/character.ts';
import { reporter, reportUnknownFields } from '../../character/effect-check.ts';
import { AI_DRAFT_SCHEMA, STAT_KEYS, type ValidationIssue } from '../../character/types.ts';
import { type CharacterCheckOptions, validateCustomCharacter } from '../../character/validation.ts';
import { text } from '../../character/values.ts';
import { copyDraftRecord } from '../copy.ts';
import { MAX_DRAFT_CARDS } from '../limits.ts';
import type { AiDraftEnvelope, AiDraftSuggestion, AiDraftValidationResult } from '../types.ts';
import { validateRawAiCard } from './card.ts';
import { scanAiDraftForExecutableContent } from './forbidden.ts';
import { validateRawAiHandCoherence } from './hand.ts';
import { checkReportedBudget, checkSelfReport } from './self-report.ts';

/**
 * Checks a draft in two passes and gathers the findings in one list of errors and one of warnings,
 * so a caller can see several faults at once. The first pass looks at the reply as written: its
 * fields, its cards, its report on itself and forbidden content. The second turns the suggestion
 * into a character and holds that against the rules for custom characters. The budget from this
 * second pass is then compared with the one that the model reported. Errors alone decide `ok`;
 * warnings leave it true.
 */
const AI_DRAFT_TOP_LEVEL_FIELDS: readonly (keyof AiDraftEnvelope)[] = [
  'schema',
  'suggestion',
  'sourceInterpretation',
  'analysis',
  'warnings',
  'validation',
];

/** All of them are required. */
const AI_SUGGESTION_FIELDS: readonly (keyof AiDraftSuggestion)[] = [
  'displayName',
  'visibleGrade',
  'stage',
  'techniquePower',
  'baseStats',
  'techniques',
  'domain',
  'loadout',
  'innateTraits',
  'resources',
  'cards',
  'summons',
  'notes',
];

/**
 * These may be empty but must be arrays. `cards` is left out because its own check in
 * `checkSuggestion` also asks for at least one entry.
 */
const LIST_FIELDS = ['techniques', 'loadout', 'innateTraits', 'resources', 'summons'];

export function validateAiDraftEnvelope(
  input: unknown,
  options: CharacterCheckOptions = {},
): AiDraftValidationResult {
  // Even here a character is built, from an empty suggestion, because `prepareAiDraft` writes to
  // `character.identity` without looking at `ok` first.
  if (!isRecord(input))
    return {
      ok: false,
      errors: [{ path: '$', code: 'type', message: 'AI 返回必须是一个 JSON 对象' }],
      warnings: [],
      character: characterOf({}),
      canonicalValidation: null,
    };
  const { schema, suggestion, validation } = input;
  const errors: ValidationIssue[] = [];
  const warnings: ValidationIssue[] = [];
  reportUnknownFields(input, AI_DRAFT_TOP_LEVEL_FIELDS, '$', errors);
  if (schema !== AI_DRAFT_SCHEMA)
    errors.push({ path: 'schema', code: 'schema', message: `AI 草稿 schema 必须是 ${AI_DRAFT_SCHEMA}` });
  if (isRecord(suggestion)) checkSuggestion(suggestion, errors, warnings);
  else errors.push({ path: 'suggestion', code: 'type', message: 'AI 草稿必须包含 suggestion 对象' });
  checkSelfReport(validation, errors, warnings);
  scanAiDraftForExecutableContent(suggestion, 'suggestion', errors);

  // The options are spread last, so a caller's own `requireCards` replaces the default. This also
  // runs when the raw checks found errors, since the result must carry a character either way.
  const canonical = validateCustomCharacter(characterOf(suggestion), { requireCards: true, ...options });
  for (const issue of canonical.errors) errors.push(underSuggestion(issue));
  for (const issue of canonical.warnings) warnings.push(underSuggestion(issue));
  // This has to wait for `canonical`, which holds the budget that the reported one is measured
  // against.
  checkReportedBudget(validation, canonical, errors, warnings);
  return {
    ok: errors.length === 0,
    errors,
    warnings,
    character: canonical.value,
    canonicalValidation: canonical,
    reportedValidation: isRecord(validation) ? copyDraftRecord(validation) : null,
  };
}

function checkSuggestion(
  suggestion: JsonRecord,
  errors: ValidationIssue[],
  warnings: ValidationIssue[],
): void {
  const { displayName, techniquePower, baseStats, cards } = suggestion;
  const report = reporter('suggestion', errors);
  reportUnknownFields(suggestion, AI_SUGGESTION_FIELDS, 'suggestion', errors);
  // A list field that is missing is reported twice: here as required, and below as not being an
  // array.
  for (const field of AI_SUGGESTION_FIELDS)
    if (!Object.hasOwn(suggestion, field)) report(field, 'required', `AI suggestion 缺少字段：${field}`);
  if (!text(displayName, 80)) report('displayName', 'required', '角色名称不能为空');
  if (!memberOf(DUEL_RANKS, techniquePower)) report('techniquePower', 'rank', '术式强度等级不可用');
  if (isRecord(baseStats))
    for (const key of STAT_KEYS.filter((stat) => !memberOf(DUEL_RANKS, baseStats[stat])))
      report(`baseStats.${key}`, 'rank', `${key} 等级不可用`);
  else report('baseStats', 'type', 'baseStats 必须是对象');
  for (const field of LIST_FIELDS)
    if (!Array.isArray(suggestion[field])) report(field, 'type', `${field} 必须是数组`);
  // The list is bounded before its cards are looked at. With seven cards the draft gets this one
  // range error, and neither the single cards nor the hand are checked.
  if (!isFilledList(cards) || cards.length > MAX_DRAFT_CARDS) {
    report('cards', 'range', `AI 草稿必须包含 1 到 ${MAX_DRAFT_CARDS} 张卡牌`);
    return;
  }
  for (const [index, card] of cards.entries()) validateRawAiCard(card, index, errors);
  validateRawAiHandCoherence(cards, errors, warnings);
}

/**
 * Puts the suggestion back into an envelope with the right schema, whatever the reply had there. A
 * wrong schema has already been reported and shall not change how the suggestion is read.
 */
function characterOf(suggestion: unknown) {
  return migrateLegacyCustomCharacter(
    { schema: AI_DRAFT_SCHEMA, suggestion: recordOf(suggestion) },
    { source: 'ai' },
  );
}

/**
 * Makes a new issue instead of changing the old one, because `canonical` is returned as well and
 * keeps its own paths: `cards` there becomes `suggestion.cards` here.
 */
function underSuggestion(issue: ValidationIssue): ValidationIssue {
  return { ...issue, path: `suggestion.${issue.path}` };
}
