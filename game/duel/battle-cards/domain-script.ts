// The door for the script of a domain. Players and AIs write these: every number is held within its bounds,
// and what is of the wrong kind or unknown is left out.
import { isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { clamp, readNumber } from '../../base/numbers.ts';
import { authoredText, readFields } from '../authored.ts';
import type { DomainScript, DomainScriptEffects } from '../types.ts';

/** Reading a script again changes nothing. */
export function readDomainScript(written: unknown): DomainScript | null {
  // Only something that is no record gives null. Any record, even an empty one, gives a script
  // with `resourceRules`, `effects` and `fallback` present, so readers can go into them without a
  // check.
  if (!isRecord(written)) return null;
  const fallback = recordOf(written.fallback);
  const rules = recordOf(written.resourceRules);
  return {
    ...readFields(written, SCRIPT_TEXTS, readText),
    ...readFields(written, ['blockedBy', 'effectTags'], readTexts),
    ...readFields(written, ['intentionalNoEffect'], readSwitch),
    resourceRules: {
      ...readFields(rules, ['domainLoadBase'], readUpTo(SCRIPT_NUMBER_LIMIT)),
      ...readFields(rules, ['stabilityPressure'], readUpTo(1)),
    },
    effects: readEffects(recordOf(written.effects)),
    fallback: {
      ...readFields(fallback, ['strategy', 'reason'], readText),
      ...readFields(fallback, ['damage'], readAmount),
    },
  };
}

/**
 * The readers from here down are constants used by the functions above, so `readDomainScript` can
 * be called only after this module has finished loading.
 */
const SCRIPT_NUMBER_LIMIT = 999;

const SCRIPT_TEXTS = [
  'id',
  'language',
  'domainName',
  'scriptType',
  'activation',
  'barrierType',
  'domainCompletion',
  'effectSummary',
  'source',
] as const;

const AMOUNTS = [
  'damage',
  'nextRoundDamage',
  'opponentCeDamage',
  'placeholderDamage',
  'poxCountdownValue',
] as const;

const SWITCHES = [
  'skipOpponentNextCard',
  'grantExecutionSword',
  'forceTrialHands',
  'initializePoxCountdown',
  'poxCoffinStatus',
] as const;

function readEffects(effects: Readonly<JsonRecord>): DomainScriptEffects {
  // `defensePenetrationRatio` serves only where `blockIgnoreRatio` is null or missing. The result
  // is stored as `blockIgnoreRatio`, the name tried first, so a second reading finds it again.
  const piercing = { blockIgnoreRatio: effects.blockIgnoreRatio ?? effects.defensePenetrationRatio };
  return {
    ...readFields(effects, AMOUNTS, readAmount),
    ...readFields(effects, ['opponentStabilityDelta'], readScriptNumber),
    ...readFields(piercing, ['blockIgnoreRatio'], readUpTo(1)),
    ...readFields(effects, SWITCHES, readSwitch),
  };
}

/**
 * Empty text becomes undefined, the same answer that the other readers give for a value they
 * cannot use.
 */
const readText = (value: unknown): string | undefined => authoredText(value) || undefined;

/**
 * Entries without usable text are dropped from the list. An empty list stays a list, whereas a
 * value that is no array gives undefined.
 */
const readTexts = (value: unknown): string[] | undefined =>
  Array.isArray(value) ? value.map(authoredText).filter(Boolean) : undefined;

/**
 * Only the boolean true switches something on; 1 and the text "true" read as false.
 */
const readSwitch = (value: unknown): boolean => value === true;

/** A whole number; what spells none is 0. */
const readScriptNumber = (value: unknown): number =>
  clamp(Math.round(readNumber(value)) || 0, -SCRIPT_NUMBER_LIMIT, SCRIPT_NUMBER_LIMIT);

/**
 * An amount is a whole number from 0 to 999: 2.6 becomes 3, -5 becomes 0 and 1200 becomes 999.
 * `opponentStabilityDelta` skips this step because it may be negative.
 */
const readAmount = (value: unknown): number => Math.max(0, readScriptNumber(value));

/**
 * Makes a reader for numbers from 0 to `limit` that keeps fractions, as ratios need: with a limit
 * of 1, 0.35 stays and 1.5 becomes 1. What spells no number gives undefined, not 0, so a missing
 * ratio differs from a written 0.
 */
const readUpTo =
  (limit: number) =>
  (value: unknown): number | undefined => {
    const number = readNumber(value);
    return Number.isNaN(number) ? undefined : clamp(number, 0, limit);
  };
