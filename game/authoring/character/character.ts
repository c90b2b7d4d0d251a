// The workbench's flat card, an AI's draft and a record that is canonical already all become the one record that
// budget, validation and projection see. Nothing is refused here.
import { isRecord, type JsonRecord, listOf, recordFor, recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { readNumber } from '../../base/numbers.ts';
import { DUEL_RANKS } from '../../character/ranks.ts';
import { authoredText } from '../../duel/authored.ts';
import { buildCustomDuelSpecialHandTag } from '../../duel/fighters/pool/tag-lists.ts';
import { normalizeCardV3, normalizeEffects } from './card.ts';
import {
  AI_DRAFT_SCHEMA,
  type CardV3Record,
  CHARACTER_SCHEMA,
  type CharacterEditorInfo,
  type CustomCharacterV3Record,
  type CustomDomainRecord,
  type CustomResourceRecord,
  type CustomSummonRecord,
  type CustomTechniqueRecord,
  type Rank,
  STAT_KEYS,
} from './types.ts';
import { clampInteger, copyRecord, slug, text, uniqueStrings } from './values.ts';

/**
 * Cards beyond this number are cut off, not refused.
 */
export const MAX_CHARACTER_CARDS = 16;
const MAX_SUMMON_CARDS = 8;
/** How a form says that there is none. */
export const NONE = '无';

/** What stands in for a character that does not say it itself. */
export interface CharacterOptions {
  /**
   * Used when the record has no id of its own; it goes before the name.
   */
  characterId?: string;
  /** Its place, for an id of which nothing else is left. */
  index?: number;
  /**
   * Yields to `identity.source` but goes before the flat `source` field.
   */
  source?: string;
}

type Written = Readonly<JsonRecord>;

/**
 * Unwraps the input first, then reads each field from its canonical place and its older ones. The
 * id and the techniques are settled before the rest, because cards and summons build on them.
 */
export function migrateLegacyCustomCharacter(
  input?: unknown,
  options: CharacterOptions = {},
): CustomCharacterV3Record {
  const written = unwrap(recordOf(input));
  const name = written.displayName || written.name;
  // The name is the last thing an id is made from, so a character without any id gets a different
  // one when it is renamed before it is normalized.
  const characterId = slug(
    written.characterId || written.id || options.characterId || name,
    `custom-character-${options.index ?? 0}`,
  );
  const identity = recordOf(written.identity);
  const stats = recordOf(written.stats || written.baseStats);
  // Read ahead of the cards: the id of the first technique becomes the family of each card that
  // names none. Without techniques that family is `custom`.
  const techniques = readTechniques(written);
  // The first of the three that is a list wins, even an empty one. An empty `cards` therefore
  // hides whatever `customHandCards` holds.
  const cards = [written.cards, written.customHandCards, written.specialHands].find(Array.isArray);
  return {
    schema: CHARACTER_SCHEMA,
    schemaVersion: 3,
    characterId,
    displayName: text(name || '未命名角色', 80),
    identity: {
      grade: text(identity.grade || written.visibleGrade, 40) || 'grade2',
      stage: text(identity.stage || written.stage, 40) || 'custom',
      source: text(identity.source || options.source || written.source, 40) || 'manual',
    },
    stats: recordFor(STAT_KEYS, (key) => readRank(stats[key])),
    techniques,
    domain: normalizeDomain(written.domain || written.domainProfile || written.domainScript),
    cards: readCards(cards, MAX_CHARACTER_CARDS, characterId, techniques[0]?.id),
    summons: listOf(written.summons)
      .slice(0, 12)
      .map((entry, index) => normalizeSummon(entry, index, characterId)),
    traits: uniqueStrings(written.traits || written.innateTraits, 24),
    resources: readResources(written),
    loadout: uniqueStrings(written.loadout || written.tools, 16),
    notes: text(written.notes, 720),
    editor: readEditor(written),
  };
}

/** The tag that ties a character's cards to it in a duel; none without an id. */
export function buildCustomCharacterOwnerFamily(characterId: unknown): string {
  // An empty or blank id returns the empty string before a tag is built; otherwise characters
  // without an id would share one tag.
  const id = authoredText(characterId || '').trim();
  return id && buildCustomDuelSpecialHandTag(id);
}

/**
 * The upper limit is the last integer up to which a number can still be counted on by one exactly.
 */
export function readRevision(value: unknown): number {
  return clampInteger(value, 0, Number.MAX_SAFE_INTEGER);
}

/** A card that carries its canonical record is read from that, not from its flat fields. */
function unwrap(input: Written): Written {
  // A draft is opened at its `suggestion` first, and the same search then runs on that. Once an
  // inner record is found, the fields around it are not read: a `displayName` beside `canonicalV3`
  // has no effect.
  const holder = input.schema === AI_DRAFT_SCHEMA ? recordOf(input.suggestion) : input;
  return recordOf(holder.canonicalV3 || holder.characterV3 || holder.card || holder);
}

/**
 * An unknown or missing rank becomes B, for stats and for the power of techniques alike.
 */
const readRank = (value: unknown): Rank => memberOf(DUEL_RANKS, value) ?? 'B';
/**
 * Lets a bare name stand for a whole entry: `wolf` is read as `{ name: 'wolf' }`.
 */
const recordOrName = (entry: unknown): Written => (isRecord(entry) ? entry : { name: entry });
const isNamed = ({ name }: { name: string }): boolean => name !== '';

/** The entries of a list, else the names that an older card gives in one text. */
function listOrNames(list: unknown, names: unknown, max: number): readonly unknown[] {
  // A list wins even when it is empty, and it comes back uncut, so the callers limit it
  // themselves. `max` applies to the names alone, and is applied before the word for none is taken
  // out.
  if (Array.isArray(list)) return list;
  return uniqueStrings(names, max).filter((name) => name !== NONE);
}

/**
 * The cut comes before normalizing, so entries past the limit are never looked at. The default
 * family also covers an undefined one, as from a character without techniques.
 */
function readCards(entries: unknown, max: number, characterId: string, family = 'custom'): CardV3Record[] {
  return listOf(entries)
    .slice(0, max)
    .map((entry, index) => normalizeCardV3(entry, { characterId, family, index }));
}

function readTechniques({
  techniques,
  techniqueName,
  techniqueText,
  technique,
}: Written): CustomTechniqueRecord[] {
  // Names from a text are limited to 8, a list to 12. Unnamed entries are filtered out before the
  // second cut and so use up no place.
  return listOrNames(techniques, techniqueName || techniqueText || technique, 8)
    .map(normalizeTechnique)
    .filter(isNamed)
    .slice(0, 12);
}

function normalizeTechnique(entry: unknown, index: number): CustomTechniqueRecord {
  const technique = recordOf(entry);
  // A record without a name still gets a numbered one, the first being `术式1`, so isNamed can drop
  // just entries that are not records.
  const named = technique.name || technique.displayName || technique.id || `术式${index + 1}`;
  const name = text(isRecord(entry) ? named : entry, 80);
  return {
    id: slug(technique.id || name, `technique-${index + 1}`),
    name,
    description: text(technique.description || technique.summary, 360),
    power: readRank(technique.power),
    tags: uniqueStrings(technique.tags, 16),
  };
}

function normalizeDomain(entry: unknown): CustomDomainRecord | null {
  // A domain may be a bare name, as a form writes it.
  const domain = recordOrName(entry);
  const name = text(domain.name || domain.displayName || domain.id, 100);
  // Null stands for no domain. A record that has effects but no name, display name or id is also
  // dropped whole.
  if (!name || text(entry) === NONE) return null;
  return {
    id: slug(domain.id || name, 'custom-domain'),
    name,
    types: uniqueStrings(domain.types || domain.tags, 12),
    parameters: copyRecord(domain.parameters),
    effects: normalizeEffects(domain.effects),
  };
}

/**
 * A summon is never dropped for lack of a name; it is numbered by its place. Its id and the ids
 * made for its cards begin with the character's id, so equal names under two characters stay
 * apart.
 */
function normalizeSummon(entry: unknown, index: number, characterId: string): CustomSummonRecord {
  const summon = recordOrName(entry);
  const name = text(summon.name || summon.displayName || `召唤物${index + 1}`, 80);
  return {
    id: slug(summon.id || `${characterId}-${name}`, `summon-${index + 1}`),
    name,
    kind: text(summon.kind || summon.type || 'summon', 40),
    maxHp: clampInteger(summon.maxHp ?? summon.hp, 1, 99_999, 100),
    attack: clampInteger(summon.attack, 0, 999),
    defense: clampInteger(summon.defense, 0, 999),
    tags: uniqueStrings(summon.tags, 16),
    cards: readCards(summon.cards, MAX_SUMMON_CARDS, characterId, 'summon'),
    effects: normalizeEffects(summon.effects),
  };
}

function readResources({ resources, externalResource }: Written): CustomResourceRecord[] {
  // The external resource of an older card is used when `resources` is not a list; an empty list
  // already means that there are none.
  return listOrNames(resources, externalResource, 16).map(normalizeResource).filter(isNamed).slice(0, 16);
}

function normalizeResource(entry: unknown, index: number): CustomResourceRecord {
  const resource = recordOrName(entry);
  const name = text(resource.name || resource.displayName || resource.id || `资源${index + 1}`, 80);
  // A value or maximum that is not a finite number is left out of the record, so readers must
  // expect either to be absent. A 0 is finite and stays.
  const value = readNumber(resource.value);
  const max = readNumber(resource.max);
  return {
    id: slug(resource.id || name, `resource-${index + 1}`),
    name,
    kind: text(resource.kind || resource.type, 40) || 'resource',
    ...(Number.isFinite(value) && { value }),
    ...(Number.isFinite(max) && { max }),
    tags: uniqueStrings(resource.tags, 16),
  };
}

/**
 * The editor's own revision goes before the flat `characterRevision`, and a revision of 0 counts
 * as given. Both pass through readRevision, so the result stays within its range.
 */
function readEditor(written: Written): CharacterEditorInfo {
  const editor = recordOf(written.editor);
  return {
    revision: readRevision(editor.revision ?? written.characterRevision),
    updatedAt: text(editor.updatedAt || written.updatedAt, 40),
    provenance: copyRecord(editor.provenance),
    warningsAccepted: uniqueStrings(editor.warningsAccepted, 32),
  };
}
