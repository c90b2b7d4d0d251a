// Special mechanisms of cards: a small declaration that changes an action's numbers just before it is settled.
// Players and AI services write them, so every field passes through a sanitizer with fixed bounds.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { clamp, finiteOr, readNumber } from '../../base/numbers.ts';
import { authoredText, copyAuthored, isSafeKey } from '../authored.ts';

/**
 * What remains of a written mechanism once it is sanitized. Each field is filled even if the
 * author left it out: `{}` comes back as version 1 with the default id, which is its label too,
 * four empty lists of statuses and rules besides `resourceCaps`, and rule records that hold their
 * defaults. A reader therefore needs no check for a missing list.
 */
export interface SpecialMechanismSpec {
  version: number;
  id: string;
  label: string;
  phase: 'preResolve';
  actionPatch: ActionPatch;
  actorStatus: MechanismStatus[];
  opponentStatus: MechanismStatus[];
  /** Always empty: counters have owners and registered bounds. */
  counters: [];
  /** From here on the rules only travel with the action; no rule of the duel acts on them. */
  resourceCosts: ResourceRule[];
  resourceCaps: ResourceRule[];
  handInjections: HandInjectionRule[];
  visibilityRules: JsonRecord;
  copyRules: JsonRecord;
  avoidanceRules: JsonRecord;
  log: string;
}

/**
 * One shape for the mechanism's own two status lists and for those inside `effects`.
 * `sanitizeStatus` keeps `rounds` a whole number from 1 to 6 and `value` between -10 and 10.
 */
export interface MechanismStatus {
  id: string;
  label: string;
  rounds: number;
  value: number;
}

/** Absent numbers change nothing. */
export interface ActionPatch {
  /**
   * Additions are held between -999 and 999 and multipliers between 0 and 5.
   */
  damageAdd?: number;
  damageMultiplier?: number;
  blockAdd?: number;
  blockMultiplier?: number;
  ceCostAdd?: number;
  ceCostMultiplier?: number;
  domainLoadDeltaAdd?: number;
  /**
   * Held between 0 and 0.95, so a patch cannot name the whole block.
   */
  blockIgnoreRatio?: number;
  hitRateModifier?: number;
  /**
   * An empty record if the patch names no effects; missing altogether if the patch itself was no
   * record.
   */
  effects?: JsonRecord;
}

/**
 * The types below are derived from these three lists and `oneOf` checks against the same lists, so
 * a word added here is allowed in both places at once.
 */
const RESOURCE_SCOPES = ['battle', 'round', 'action', 'unit'] as const;
const INJECTION_TIMINGS = ['sameRound', 'nextRound', 'eachRound', 'onSummon', 'onRelease'] as const;
const INJECTION_MODES = ['fixed', 'random', 'grant', 'maintain'] as const;

export interface ResourceRule {
  id: string;
  resource: string;
  amount: number;
  ratio: number;
  min: number;
  max: number;
  required: boolean;
  scope: (typeof RESOURCE_SCOPES)[number];
}

export interface HandInjectionRule {
  cardId: string;
  timing: (typeof INJECTION_TIMINGS)[number];
  mode: (typeof INJECTION_MODES)[number];
  oncePerBattle: boolean;
  oncePerRound: boolean;
  maxCopies: number;
}

/**
 * The deepest thing read from the copy is a status in `actionPatch.effects.selfStatuses`, five
 * containers down if the spec itself is counted. Check that path before lowering `depth`.
 */
const COPY_LIMITS = { depth: 5, entries: 24, keys: 64 };
/**
 * Counted for each list by itself: the actor, the opponent and every status list among the effects
 * may have four.
 */
const STATUS_LIMIT = 4;
const RULE_LIMIT = 8;
const TAG_LIMIT = 12;
const DEFAULT_ID = 'custom_special_mechanism';

/** Throws what is wrong, in words for the card's author. */
export function sanitizeSpecialMechanismSpec(rawSpec: unknown): SpecialMechanismSpec {
  // Null, undefined and other falsy input is read as an empty object, which gives a mechanism of
  // defaults rather than an error. Everything below reads from this copy.
  const raw = copyAuthored(rawSpec || {}, COPY_LIMITS);
  if (!isRecord(raw)) throw new Error('特殊机制接口必须返回对象。');
  // The default is needed twice: once where no id was written, and again where `readId` strips the
  // written one to nothing, as it does with an id wholly in Chinese.
  const id = readId(raw.id || raw.mechanismId || DEFAULT_ID, 56) || DEFAULT_ID;
  // An absent phase passes, since it is read as `preResolve`; any other word stops the card
  // instead of being corrected silently.
  if (readText(raw.phase || 'preResolve', 32) !== 'preResolve')
    throw new Error('特殊机制 phase 目前只支持 preResolve。');
  // A list with entries is refused, so that the author hears of it. An empty list passes.
  if (Array.isArray(raw.counters) && raw.counters.length > 0)
    throw new Error('通用特殊机制禁止创建计数器；请使用已登记且有术式归属的计数器运行时。');
  // The result is built field by field, so a key that is not named here is dropped. A version of
  // 2.6 becomes 3, and 0 is raised to 1.
  return {
    version: Math.max(1, Math.round(readBounded(raw.version, 1))),
    id,
    label: readText(raw.label || raw.name || id, 48),
    phase: 'preResolve',
    actionPatch: sanitizeActionPatch(raw.actionPatch || raw.patch || {}),
    actorStatus: readList(raw.actorStatus, STATUS_LIMIT, sanitizeStatus),
    opponentStatus: readList(raw.opponentStatus, STATUS_LIMIT, sanitizeStatus),
    counters: [],
    resourceCosts: readList(raw.resourceCosts, RULE_LIMIT, sanitizeResourceRule),
    resourceCaps: readList(raw.resourceCaps, RULE_LIMIT, sanitizeResourceRule),
    handInjections: readList(raw.handInjections, RULE_LIMIT, sanitizeHandInjectionRule),
    visibilityRules: sanitizeVisibilityRules(raw.visibilityRules),
    copyRules: sanitizeCopyRules(raw.copyRules),
    avoidanceRules: sanitizeAvoidanceRules(raw.avoidanceRules),
    log: readText(raw.log, 120),
  };
}

/**
 * Null tells `readList` to leave the entry out. That happens to anything but a record and to a
 * status whose id has no usable character.
 */
function sanitizeStatus(raw: unknown): MechanismStatus | null {
  if (!isRecord(raw)) return null;
  const id = readId(raw.id, 48);
  if (id === '') return null;
  // Rounding comes before the clamp: 9.4 rounds are read as 9 and then held to 6, while 0 becomes
  // 1.
  return {
    id,
    label: readText(raw.label || id, 40),
    rounds: clamp(Math.round(readBounded(raw.rounds, 1)), 1, 6),
    value: readBounded(raw.value, 1, -10, 10),
  };
}

/** What a number is read as when it spells none, and its bounds. */
type NumberRule = readonly [fallback: number, min: number, max: number];

const amount: NumberRule = [0, -999, 999];
/**
 * The fallback is 1, so a multiplier that spells no number leaves the value as it was instead of
 * wiping it out.
 */
const multiplier: NumberRule = [1, 0, 5];
/**
 * `satisfies` refuses a name that `ActionPatch` lacks, but it does not ask for a missing one,
 * since those fields are optional. A new number of the patch is dropped until it has a row here.
 */
const PATCH_NUMBERS = {
  damageAdd: amount,
  blockAdd: amount,
  ceCostAdd: amount,
  domainLoadDeltaAdd: amount,
  damageMultiplier: multiplier,
  blockMultiplier: multiplier,
  ceCostMultiplier: multiplier,
  blockIgnoreRatio: [0, 0, 0.95],
  hitRateModifier: [0, -1, 1],
} as const satisfies { [Field in keyof ActionPatch]: NumberRule };

const scale: NumberRule = [1, 0, 3];
/** A truth value counts too: true is 1. */
const flagOrScale: NumberRule = [0, 0, 3];
/**
 * `hitRateModifier` stands in both tables with different bounds: -1 to 1 on the patch itself, -100
 * to 100 among the effects.
 */
const delta: NumberRule = [0, -100, 100];
const EFFECT_NUMBERS: Readonly<Record<string, NumberRule>> = {
  outgoingScale: scale,
  incomingHpScale: scale,
  incomingCeScale: scale,
  sureHitScale: scale,
  domainPressureScale: scale,
  manualAttackScale: scale,
  damageScale: scale,
  blockToIncomingScale: flagOrScale,
  consumeOutgoingScaleOnDamage: flagOrScale,
  stabilityDelta: delta,
  domainLoadDelta: delta,
  opponentDomainLoadDelta: delta,
  hitRateModifier: delta,
  evasionBonus: delta,
};
const EFFECT_WEIGHTS = ['weightDeltas', 'opponentWeightDeltas'] as const;
const EFFECT_STATUSES = ['selfStatuses', 'opponentStatuses', 'delayedSelfStatuses'] as const;

/**
 * `{ damageAdd: 5000 }` becomes `{ damageAdd: 999, effects: {} }`; numbers that were not written
 * stay absent.
 */
function sanitizeActionPatch(raw: unknown): ActionPatch {
  if (!isRecord(raw)) return {};
  return { ...readNumbers(raw, PATCH_NUMBERS), effects: sanitizeEffects(raw.effects || {}) };
}

function sanitizeEffects(raw: unknown): JsonRecord {
  if (!isRecord(raw)) return {};
  const effects: JsonRecord = readNumbers(raw, EFFECT_NUMBERS);
  // A weight record with no usable entry leaves no field behind.
  for (const field of EFFECT_WEIGHTS) {
    const deltas = sanitizeWeightDeltas(raw[field]);
    if (deltas) effects[field] = deltas;
  }
  // Unlike the weights, a status list that was given stays, even if every entry in it was left
  // out.
  for (const field of EFFECT_STATUSES)
    if (Array.isArray(raw[field])) effects[field] = readList(raw[field], STATUS_LIMIT, sanitizeStatus);
  return effects;
}

/** Those of the numbers that were given; null was given and reads 0. */
function readNumbers(raw: JsonRecord, rules: Readonly<Record<string, NumberRule>>): Record<string, number> {
  // The walk goes over the rules and not over what was written, so an unknown field is never
  // looked at. A given field that spells no number still counts as present and gets its rule's
  // fallback.
  const present = Object.entries(rules).filter(([field]) => raw[field] !== undefined);
  return Object.fromEntries(present.map(([field, rule]) => [field, readBounded(raw[field], ...rule)]));
}

function sanitizeWeightDeltas(raw: unknown): Record<string, number> | null {
  if (!isRecord(raw)) return null;
  // The key is checked after cleaning because that is the form in which it is stored, and cleaning
  // can change it: `a b` becomes `ab`. If two keys become equal, the later value wins. A key that
  // is refused still uses up one of the twelve places.
  const deltas = Object.entries(raw)
    .slice(0, 12)
    .map(([key, value]) => [readId(key, 32), readBounded(value, 0, -3, 3)] as const)
    .filter(([key]) => isSafeKey(key));
  return deltas.length > 0 ? Object.fromEntries(deltas) : null;
}

/**
 * The id borrows the resource's name if none was written. `{}` gives a rule with both set to
 * `custom`. A rule is dropped where the written resource has no usable character and no id helps:
 * `{ resource: '灵力' }` goes, but with `id: 'x'` it stays as `x` on `custom`.
 */
export function sanitizeResourceRule(raw: unknown): ResourceRule | null {
  if (!isRecord(raw)) return null;
  const resource = readId(raw.resource || raw.resourceId || 'custom', 40);
  const id = readId(raw.id || raw.resource || raw.resourceId, 48);
  if (id === '' && resource === '') return null;
  // `ratio` gives way to `amountRatio` when it is null or absent, so a written 0 holds. A rule is
  // required unless `required` is exactly `false`.
  return {
    id: id || resource || 'custom',
    resource: resource || 'custom',
    amount: readBounded(raw.amount, 0, -9999, 9999),
    ratio: readBounded(raw.ratio ?? raw.amountRatio, 0, -10, 10),
    min: readBounded(raw.min, 0, -9999, 9999),
    max: readBounded(raw.max, 9999, -9999, 9999),
    required: raw.required !== false,
    scope: oneOf(RESOURCE_SCOPES, raw.scope, 'action'),
  };
}

/**
 * A rule without a usable card id is dropped, since there would be nothing to inject.
 */
export function sanitizeHandInjectionRule(raw: unknown): HandInjectionRule | null {
  if (!isRecord(raw)) return null;
  const cardId = readTag(raw.cardId || raw.id || raw.actionId, 80);
  if (cardId === '') return null;
  // The two limits default in opposite ways: once per round holds unless it is exactly `false`,
  // once per battle must be asked for. `maxCopies` of 0 becomes 1 and 9 becomes 5.
  return {
    cardId,
    timing: oneOf(INJECTION_TIMINGS, raw.timing, 'sameRound'),
    mode: oneOf(INJECTION_MODES, raw.mode, 'grant'),
    oncePerBattle: Boolean(raw.oncePerBattle),
    oncePerRound: raw.oncePerRound !== false,
    maxCopies: clamp(Math.round(readBounded(raw.maxCopies, 1)), 1, 5),
  };
}

/**
 * Left out, the rules come back with all four flags false; given as something that is no record,
 * such as `true`, they come back empty. An empty tag adds no key.
 */
function sanitizeVisibilityRules(given: unknown): JsonRecord {
  const raw = given || {};
  if (!isRecord(raw)) return {};
  const mandatoryWhileAnyUnitTag = readTag(raw.mandatoryWhileAnyUnitTag, 64);
  return {
    ...readFlags(raw, ['hideAfterUse', 'hideAfterSummon', 'hideAfterRelease', 'hideWhenUnitDefeated']),
    ...(mandatoryWhileAnyUnitTag && { mandatoryWhileAnyUnitTag }),
  };
}

/**
 * Copying is allowed at full damage unless the author says otherwise. The scale may run from 0 to
 * 3.
 */
function sanitizeCopyRules(given: unknown): JsonRecord {
  const raw = given || {};
  if (!isRecord(raw)) return {};
  return {
    allowCopy: raw.allowCopy !== false,
    ...readFlags(raw, ['ignoreSpecialResourceOnCopy']),
    copiedDamageScale: readBounded(raw.copiedDamageScale, 1, 0, 3),
    excludedTags: readTags(raw.excludedTags),
  };
}

function sanitizeAvoidanceRules(given: unknown): JsonRecord {
  const raw = given || {};
  if (!isRecord(raw)) return {};
  return {
    ...readFlags(raw, ['aoeFullDodgeOnEvade', 'ignoresSureHit', 'ignoresExecution', 'ignoresWorldSlash']),
    excludedAttackTags: readTags(raw.excludedAttackTags),
  };
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for.
const CONTROL_CHARACTERS = /[\u0000-\u001f\u007f]/g;

/** One line of text. */
export function readLine(value: unknown): string {
  // Each control character becomes a space rather than nothing, so that words on two lines do not
  // run together. The script parser depends on it: the dot in its pattern for outer parentheses
  // would not cross a line break.
  return authoredText(value).replace(CONTROL_CHARACTERS, ' ').trim();
}

const readText = (value: unknown, length: number): string => readLine(value).slice(0, length);
/**
 * The cut comes before the stripping, so characters that are then removed still count towards the
 * length.
 */
const readId = (value: unknown, length: number): string =>
  readText(value, length).replace(/[^A-Za-z0-9_.-]/g, '');
/** Tags and cards may be named in Chinese. */
const readTag = (value: unknown, length: number): string =>
  readText(value, length).replace(/[^A-Za-z0-9_.\-\u4e00-\u9fa5]/g, '');

/**
 * An empty tag is turned into null, which `readList` leaves out.
 */
function readTags(raw: unknown): string[] {
  return readList(raw, TAG_LIMIT, (tag) => readTag(tag, 48) || null);
}

/**
 * The arguments stand in the order of a `NumberRule`, so that one can be spread into the call. The
 * fallback is clamped as well.
 */
function readBounded(value: unknown, fallback: number, min = -Infinity, max = Infinity): number {
  return clamp(finiteOr(readNumber(value), fallback), min, max);
}

/** The first entries only; those that come to nothing are left out and not replaced. */
function readList<Entry>(raw: unknown, limit: number, read: (entry: unknown) => Entry | null): Entry[] {
  // A single entry outside an array is not taken as a list of one.
  if (!Array.isArray(raw)) return [];
  return raw
    .slice(0, limit)
    .map(read)
    .filter((entry) => entry !== null);
}

/**
 * Every named flag is written, an absent one as false. Any truthy value counts, even the string
 * `'false'`.
 */
function readFlags(raw: JsonRecord, fields: readonly string[]): Record<string, boolean> {
  return Object.fromEntries(fields.map((field) => [field, Boolean(raw[field])]));
}

function oneOf<Word extends string>(words: readonly Word[], value: unknown, fallback: Word): Word {
  return memberOf(words, value) ?? fallback;
}
