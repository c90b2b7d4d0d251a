// The strict check of the battle documents. It names the document, the entry and the field of the first fault;
// the game itself starts with lighter checks, so this is for those who write the documents.
import { isGiven, isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { validateSpecialAbilityData } from '../special-abilities/document.ts';
import type { SpecialAbility } from '../special-abilities/types.ts';
import {
  BATTLE_SCHEMAS,
  CARD_OPERATION_KEYS,
  CARD_SOURCES,
  CARD_STATUS_KEYS,
  DIRECT_CARD_OBJECT_SCHEMAS,
  DOMAIN_ACTION_SCOPES,
  FORBIDDEN_CARD_KEYS,
  type KeySet,
  NULLABLE_CARD_OBJECT_SCHEMAS,
  REQUIRED_CARD_KEYS,
  REQUIRED_CHARACTER_KEYS,
} from './format.ts';
import type { BattleCard, BattleCharacter, BattleDomain } from './types.ts';

/**
 * Checks the parsed battle documents and gathers their entries into maps by id. Schema names are
 * compared first, then the lists are indexed, and only then are cards and characters checked,
 * because both look up their domain in the finished domain map. The first fault throws an Error
 * and ends the run, so a caller gets either the complete set of maps or nothing. The small helpers
 * return the value they have checked under a narrower type, and the callers go on with that
 * answer.
 */
export interface BattleDocuments {
  cardsDoc?: unknown;
  charactersDoc?: unknown;
  domainsDoc?: unknown;
  rulesDoc?: unknown;
  specialAbilitiesDoc?: unknown;
}

/**
 * Keys are the ids as text, in document order. The values are the entries of the documents
 * themselves, not copies, so a change made through a map shows in the document too.
 */
export interface BattleDataIndexes {
  cardsById: Map<string, BattleCard>;
  charactersById: Map<string, BattleCharacter>;
  domainsById: Map<string, BattleDomain>;
  specialAbilitiesById: Map<string, SpecialAbility>;
}

export function validateBattleData(documents: BattleDocuments): BattleDataIndexes {
  const { cardsDoc, charactersDoc, domainsDoc, rulesDoc, specialAbilitiesDoc } = documents;
  const cardsDocument = checkSchema(cardsDoc, 'cards');
  const charactersDocument = checkSchema(charactersDoc, 'characters');
  const domainsDocument = checkSchema(domainsDoc, 'domains');
  // Of the rules only the schema name is checked, and they have no part in the answer.
  checkSchema(rulesDoc, 'rules');
  const cards = readList(cardsDocument.cards, 'cards.cards');
  const characters = readList(charactersDocument.characters, 'characters.characters');
  const domains = readList(domainsDocument.domains, 'domains.domains');

  const cardsById = indexById(cards, 'card');
  const charactersById = indexById(characters, 'character');
  const domainsById = indexById(domains, 'domain');
  let specialAbilitiesById = new Map<string, JsonRecord>();
  // The one document that may be left out, which leaves its map empty. The other four fail in
  // checkSchema when they are undefined.
  if (isGiven(specialAbilitiesDoc)) {
    validateSpecialAbilityData(specialAbilitiesDoc);
    // The type is still unknown after the call above, so it is narrowed here; anything but a
    // record gives undefined, which readList refuses.
    const abilities = isRecord(specialAbilitiesDoc) ? specialAbilitiesDoc.abilities : undefined;
    specialAbilitiesById = indexById(readList(abilities, 'special abilities'), 'special ability');
  }

  for (const card of cardsById.values()) checkCard(card, domainsById);
  for (const character of charactersById.values()) checkCharacter(character, domainsById);
  // Every entry has passed its checks.
  return { cardsById, charactersById, domainsById, specialAbilitiesById } as unknown as BattleDataIndexes;
}

type DomainIds = ReadonlyMap<unknown, unknown>;

/**
 * The required keys come first. Only their presence counts there, so a field that holds null gets
 * past that step and is judged by the ones below.
 */
function checkCard(card: JsonRecord, domainIds: DomainIds): void {
  const path = `card ${card.id}`;
  const missing = REQUIRED_CARD_KEYS.find((key) => !Object.hasOwn(card, key));
  if (missing) throw new Error(`${path} missing ${missing}`);

  for (const [field, keys] of Object.entries(DIRECT_CARD_OBJECT_SCHEMAS))
    checkKeys(fieldAt(card, field), keys, `${path}.${field}`);
  const effect = recordOf(card.effect);
  const operations = readList(effect.effects, `${path}.effect.effects`);
  // Only null excuses a field here. An absent one reads as undefined, goes on to checkKeys and
  // fails as no object.
  for (const [field, keys] of Object.entries(NULLABLE_CARD_OBJECT_SCHEMAS))
    if (fieldAt(card, field) !== null) checkKeys(fieldAt(card, field), keys, `${path}.${field}`);
  for (const [index, operation] of operations.entries()) {
    const operationPath = `${path}.effect.effects[${index}]`;
    const { status } = checkKeys(operation, CARD_OPERATION_KEYS, operationPath);
    // An operation that sets no status must write null: a missing status is undefined and fails
    // here. The index counts from 0, so a fault in the third operation is reported at
    // effects[2].status.
    if (status !== null) checkKeys(status, CARD_STATUS_KEYS, `${operationPath}.status`);
  }
  checkSpecial(recordOf(effect.special), `${path}.effect.special`);

  readList(card.tags, `${path}.tags`);
  readList(card.contexts, `${path}.contexts`);
  if (!Number.isFinite(card.weight)) throw new Error(`${path}.weight must be finite number`);
  // With source taken out, whatever else stands in scaling must be a finite number.
  // Number.isFinite converts nothing, so the text "0.5" is refused just like NaN.
  const { source, ...coefficients } = recordOf(card.scaling);
  for (const [name, value] of Object.entries(coefficients))
    if (!Number.isFinite(value)) throw new Error(`${path}.scaling.${name} must be finite number`);
  if (!isOneOf(CARD_SOURCES, source)) throw new Error(`${path}.scaling.source is invalid`);

  checkNoForbiddenKeys(card, path);
  // A card whose domain has no id refers to nothing and passes. The lookup does not convert, and
  // the map's keys are text, so a reference has to be written as text as well.
  const domainId = recordOf(card.domain).id;
  if (domainId && !domainIds.has(domainId)) throw new Error(`${path} references missing domain ${domainId}`);
}

/**
 * All these fields may be absent; a rule applies only once its field is given.
 */
function checkSpecial(special: JsonRecord, path: string): void {
  const { resourceGainTiming, domainActionScope, tacticalResourceGain, disasterResourceGain } = special;
  if (isGiven(resourceGainTiming) && !isOneOf(['onUse', 'onHit'], resourceGainTiming))
    throw new Error(`${path}.resourceGainTiming must be onUse or onHit`);
  const gains = [tacticalResourceGain, disasterResourceGain];
  // One positive gain is enough: 0 and 2 pass. If both are absent, Number gives NaN, which is not
  // above 0, and the card is refused.
  if (resourceGainTiming === 'onHit' && !gains.some((gain) => Number(gain) > 0))
    throw new Error(`${path}.resourceGainTiming onHit requires a positive resource gain`);
  if (isGiven(domainActionScope) && !isOneOf(DOMAIN_ACTION_SCOPES, domainActionScope))
    throw new Error(`${path}.domainActionScope must be all, self or opponent`);
}

/**
 * Works like checkCard, with the presence of keys ahead of their content. An empty or null
 * domainId means no domain and is not looked up.
 */
function checkCharacter(character: JsonRecord, domainIds: DomainIds): void {
  const path = `character ${character.id}`;
  const missing = REQUIRED_CHARACTER_KEYS.find((key) => !Object.hasOwn(character, key));
  if (missing) throw new Error(`${path} missing ${missing}`);
  readList(character.traits, `${path}.traits`);
  readList(character.cardTags, `${path}.cardTags`);
  if (character.domainId && !domainIds.has(character.domainId))
    throw new Error(`${path} references missing domain ${character.domainId}`);
}

/**
 * The comparison is strict, so a document with any other schema value is refused before its lists
 * are read. The same object comes back, typed as a record.
 */
function checkSchema(document: unknown, name: keyof typeof BATTLE_SCHEMAS): JsonRecord {
  if (isRecord(document) && document.schema === BATTLE_SCHEMAS[name]) return document;
  throw new Error(`invalid ${name} schema`);
}

function readList(value: unknown, label: string): unknown[] {
  if (!Array.isArray(value)) throw new Error(`${label} must be an array`);
  return value;
}

/**
 * An id that is empty, 0 or null counts as missing. Ids are compared as text, so 7 and "7" are
 * duplicates. Without that check the later entry would silently replace the earlier one in the
 * map.
 */
function indexById(list: readonly unknown[], label: string): Map<string, JsonRecord> {
  const index = new Map<string, JsonRecord>();
  for (const entry of list) {
    if (!isRecord(entry) || !entry.id) throw new Error(`${label} item missing id`);
    const id = String(entry.id);
    if (index.has(id)) throw new Error(`${label} duplicate id ${id}`);
    index.set(id, entry);
  }
  return index;
}

/**
 * The key set is closed. With a and b required and c optional, a record of a, b and c passes,
 * while a alone, or a, b and d, fails with the same message. Values are not judged: a required key
 * that holds null is present.
 */
function checkKeys(value: unknown, { required, optional = [] }: KeySet, path: string): JsonRecord {
  if (!isRecord(value)) throw new Error(`${path} must be an object`);
  const isComplete = required.every((key) => Object.hasOwn(value, key));
  const hasOthers = Object.keys(value).some((key) => !required.includes(key) && !optional.includes(key));
  if (!isComplete || hasOthers) throw new Error(`${path} does not match the direct-card schema`);
  return value;
}

/** `path` is a field of the card, or a field of one: "accuracy.onMiss". */
function fieldAt(card: JsonRecord, path: string): unknown {
  // For "accuracy.onMiss" the walk starts at the card, reads accuracy and then onMiss from that. A
  // path without a dot is a single step.
  return path.split('.').reduce<unknown>((value, key) => recordOf(value)[key], card);
}

/**
 * Goes down through objects and arrays alike, naming the key before it looks inside. Array
 * positions appear as keys, so a path reads effects.1 here and not effects[1]. It expects a tree,
 * as parsed JSON is; a reference back to a parent would keep it going until the stack runs out.
 */
function checkNoForbiddenKeys(value: unknown, path: string): void {
  if (typeof value !== 'object' || value === null) return;
  for (const [key, member] of Object.entries(value)) {
    const memberPath = `${path}.${key}`;
    if (FORBIDDEN_CARD_KEYS.has(key)) throw new Error(`${memberPath} contains forbidden legacy key ${key}`);
    checkNoForbiddenKeys(member, memberPath);
  }
}

function isOneOf(list: readonly unknown[], value: unknown): boolean {
  return list.includes(value);
}
