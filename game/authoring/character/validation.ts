// Whether a card or a character may be played. The checks only report; the caller decides what an error blocks.
import { recordOf } from '../../base/json.ts';
import {
  ATTACK_BASELINE,
  CARD_RISK_LIMITS,
  cardBudget,
  characterBudget,
  gradeBudgetLimit,
  MAX_SCALE_TOTAL,
  scaleTotal,
} from './budget.ts';
import { type CardOptions, normalizeCardV3 } from './card.ts';
import { type CharacterOptions, migrateLegacyCustomCharacter, readRevision } from './character.ts';
import { validateRawAiEffect } from './effect-check.ts';
import { stableHash, stableStringify } from './stable-json.ts';
import {
  AI_DRAFT_SCHEMA,
  CARD_SCHEMA,
  type CardValidationResult,
  CHARACTER_SCHEMA,
  type CharacterValidationResult,
  type CustomCharacterSnapshot,
  type CustomCharacterV3Record,
  type ValidationIssue,
  type ValidationSummary,
} from './types.ts';

/**
 * Normalizes whatever comes in and then judges the result. Both validators work out the budget
 * from the normalized record and collect issues into two lists; only the schema test looks back at
 * the raw input. The character check runs the card check on each of its cards and merges the
 * findings, so one faulty card makes the whole character fail. A snapshot starts from the
 * character check, then serializes and hashes the record that came out of it.
 */
export interface CharacterCheckOptions extends CharacterOptions {
  /** Whether a character without cards is an error. */
  requireCards?: boolean;
}

/**
 * Cards are optional here unless requireCards is exactly true, the reverse of
 * validateCustomCharacter's default. The revisions may be anything, as readRevision reads them.
 */
export interface SnapshotMetadata {
  requireCards?: boolean;
  characterRevision?: unknown;
  cardRevision?: unknown;
}

/** Coefficients that add up to the limit on paper may lie a hair above it. */
const TOLERANCE = 1e-9;

export function validateCardV3(input?: unknown, options: CardOptions = {}): CardValidationResult {
  // Everything below except the schema test reads this value, so what normalizing has already
  // brought within limits raises no error.
  const value = normalizeCardV3(input, options);
  const budget = cardBudget(value);
  // The limit follows the risk that the card itself declares, so changing the risk alone can
  // change the outcome.
  const budgetLimit = CARD_RISK_LIMITS[value.risk];
  const errors: ValidationIssue[] = [];
  const warnings: ValidationIssue[] = [];
  if (namesOtherSchema(input, [CARD_SCHEMA]))
    errors.push(issue('schema', 'schema', `卡牌 schema 必须是 ${CARD_SCHEMA}`));
  if (!value.name) errors.push(issue('name', 'required', '卡牌缺少名称'));
  if (scaleTotal(value) > MAX_SCALE_TOTAL + TOLERANCE)
    errors.push(issue('scaleWith', 'scale-budget', `卡牌面板系数总和不得超过 ${MAX_SCALE_TOTAL}`));
  // Findings land in the same list under paths such as `effects.0`, which checkCards later extends
  // to `cards.2.effects.0`.
  for (const [index, effect] of value.effects.entries())
    validateRawAiEffect(effect, `effects.${index}`, errors);
  // A budget exactly at the limit passes.
  if (budget > budgetLimit)
    errors.push(
      issue('budget', 'single-card-budget', `单牌预算 ${budget} 超过 ${value.risk} 上限 ${budgetLimit}`),
    );
  // An attack of 0 means the card does not strike by its own power and gets no remark. A low one
  // is only a warning, so the card stays playable.
  if (value.power.attack > 0 && value.power.attack < ATTACK_BASELINE)
    warnings.push(issue('power.attack', 'weak-attack', `攻击牌基础伤害低于当前 ${ATTACK_BASELINE} 点基线`));
  return { ok: errors.length === 0, value, errors, warnings, budget, budgetLimit };
}

export function validateCustomCharacter(
  input?: unknown,
  options: CharacterCheckOptions = {},
): CharacterValidationResult {
  const value = migrateLegacyCustomCharacter(input, options);
  const { grade } = value.identity;
  const budget = characterBudget(value);
  const budgetLimit = gradeBudgetLimit(grade);
  const errors: ValidationIssue[] = [];
  const warnings: ValidationIssue[] = [];
  // A draft may be checked under its own schema, without being relabelled first.
  if (namesOtherSchema(input, [CHARACTER_SCHEMA, AI_DRAFT_SCHEMA]))
    errors.push(issue('schema', 'schema', `角色 schema 必须是 ${CHARACTER_SCHEMA}`));
  if (!value.displayName) errors.push(issue('displayName', 'required', '角色缺少名称'));
  // Leaving the option out demands cards; only an explicit false lifts that.
  if (options.requireCards !== false && value.cards.length === 0)
    errors.push(issue('cards', 'required', '可游玩角色至少需要一张卡牌'));
  checkCards(value, errors, warnings);
  if (budget.total > budgetLimit)
    errors.push(
      issue('budget', 'character-budget', `角色总预算 ${budget.total} 超过 ${grade} 上限 ${budgetLimit}`),
    );
  return { ok: errors.length === 0, value, errors, warnings, budget, budgetLimit };
}

/** What is stored beside a character. */
export function summarizeValidation({
  ok,
  errors,
  warnings,
  budget,
  budgetLimit,
}: ValidationSummary): ValidationSummary {
  // Picks the fields by name because a full validation result fits the parameter type too, and its
  // value must not be stored a second time.
  return { ok, errors, warnings, budget, budgetLimit };
}

/** Also of a character that fails its validation: the snapshot says so. */
export function createCharacterSnapshot(
  input?: unknown,
  metadata: SnapshotMetadata = {},
): CustomCharacterSnapshot {
  // The comparison turns a missing option into false. Passed on as undefined, it would fall under
  // the check's own default and demand cards.
  const validation = validateCustomCharacter(input, { requireCards: metadata.requireCards === true });
  const character = validation.value;
  const canonicalJson = stableStringify(character);
  // A characterRevision of 0 in the metadata is kept, since only null and undefined fall back to
  // the editor's revision. The metadata's revisions are not part of the hashed text, so changing
  // them leaves the hash as it was.
  return {
    schema: 'vesk.custom-character.snapshot.v1',
    snapshotVersion: 1,
    characterId: character.characterId,
    characterRevision: readRevision(metadata.characterRevision ?? character.editor.revision),
    cardRevision: readRevision(metadata.cardRevision),
    snapshotHash: `veskcc3-${stableHash(canonicalJson)}`,
    canonicalJson,
    character,
    validation: summarizeValidation(validation),
  };
}

function checkCards(
  { cards, characterId }: CustomCharacterV3Record,
  errors: ValidationIssue[],
  warnings: ValidationIssue[],
): void {
  for (const [index, card] of cards.entries()) {
    const checked = validateCardV3(card, { characterId, index });
    // Copies the issue with its place in front, so `name` of the card at index 2 becomes
    // `cards.2.name`.
    const inCard = (found: ValidationIssue) => ({ ...found, path: `cards.${index}.${found.path}` });
    for (const error of checked.errors) errors.push(inCard(error));
    warnings.push(...checked.warnings.map(inCard));
    // findIndex gives the first holder of the id. With ids a, b, a the card at index 2 finds 0 and
    // is reported, while the first a is not.
    if (cards.findIndex(({ id }) => id === card.id) < index)
      errors.push(inCard(issue('id', 'duplicate-id', `重复卡牌 id：${card.id}`)));
  }
}

/**
 * A missing or empty schema counts as no claim and passes; any other value outside the known ones
 * is a mismatch.
 */
function namesOtherSchema(input: unknown, known: readonly unknown[]): boolean {
  const { schema } = recordOf(input);
  return Boolean(schema) && !known.includes(schema);
}

const issue = (path: string, code: string, message: string): ValidationIssue => ({ path, code, message });
