// A boss mechanic on paper: which story it rests on, what it must not change of it, and how it is presented.
import { type JsonRecord, listOf } from '../../../base/json.ts';
import { copyData, copyItems, countOf, fieldsOf, itemsOf, textOf, textsOf } from './values.ts';

/**
 * Turns a loosely written boss mechanic into one fixed shape and reports what is still missing
 * from it. Each part has a small reader that accepts older spellings and fills in defaults. The
 * validator normalizes first and checks the result, so it complains only about gaps that no
 * fallback could close. State handling uses the same normalization to obtain ids and the first
 * phase.
 */
export const VELIN_BOSS_MECHANIC_SCHEMA = 'vesk.velin.boss-mechanic.v1';

const ABSTRACTION_TYPES = ['direct_translation', 'bounded_abstraction', 'explicit_what_if'];
const SUBSTITUTION_POLICIES = ['canonical_actor', 'player_intervention', 'bounded_what_if'];

/**
 * Both types follow from what the readers return, so a field added to a reader appears here by
 * itself.
 */
type Abstraction = ReturnType<typeof readAbstraction>;
type Briefing = ReturnType<typeof readBriefing>;

/**
 * Accepts its own output again, which state creation relies on when it normalizes twice. Only
 * legacySchema does not survive that: an older schema name is noted on the first pass, but the
 * second pass sees the current schema and leaves the field empty.
 */
export function normalizeBossMechanicContract(value?: unknown) {
  const given = fieldsOf(value);
  const schema = textOf(given.schema);
  // Read ahead of the rest because the presentation borrows its eyebrow, title, intro and clear
  // text.
  const briefing = readBriefing(fieldsOf(given.briefing));
  const handoff = fieldsOf(given.handoff);
  return {
    schema: VELIN_BOSS_MECHANIC_SCHEMA,
    legacySchema: schema === VELIN_BOSS_MECHANIC_SCHEMA ? '' : schema,
    version: Math.max(1, countOf(given.version, 1)),
    id: textOf(given.id),
    handler: textOf(given.handler, given.id),
    status: textOf(given.status, 'P0 FINAL CANDIDATE'),
    canonSource: readSources(given.canonSource ?? textsOf(given.sourceIds)),
    canonBoundary: readBoundary(given),
    gameplayAbstraction: itemsOf(given.gameplayAbstraction ?? given.gameplayAbstractions).map(
      readAbstraction,
    ),
    briefing,
    presentation: readPresentation(fieldsOf(given.presentation), briefing),
    phases: copyItems(given.phases),
    handoff: {
      mode: textOf(handoff.mode, 'adapter_snapshot'),
      intentResume: textOf(handoff.intentResume, 'next_effective_turn'),
    },
    payload: copyData(given.payload) ?? {},
  };
}

/**
 * Reports problems in the result and does not throw for them. The normalized mechanic is returned
 * even when ok is false, so a caller has to look at ok before using it.
 */
export function validateBossMechanicContract(value?: unknown, options?: { sourceInventory?: unknown }) {
  const mechanic = normalizeBossMechanicContract(value);
  const { id, handler, canonSource, canonBoundary: boundary, gameplayAbstraction } = mechanic;
  const inventory = readInventory(options?.sourceInventory);
  // An empty inventory counts as none given: no source is reported as unlisted, and a warning says
  // that the check did not take place.
  const unlisted =
    inventory.length > 0 ? canonSource.filter(({ sourceId }) => !inventory.includes(sourceId)) : [];
  // A check that passes leaves false in the list, and the filter at the end removes it. A new
  // check must therefore give exactly false when it passes; an empty string or undefined would
  // stay in as an error.
  const errors = [
    !id && 'mechanic.id is required',
    !handler && 'mechanic.handler is required',
    canonSource.length === 0 && 'canonSource must contain at least one traceable source',
    ...unlisted.map(({ sourceId }) => `canonSource ${sourceId} is not present in the source inventory`),
    !boundary.premise && 'canonBoundary.premise is required',
    boundary.mustPreserve.length === 0 &&
      'canonBoundary.mustPreserve must identify the canonical facts that cannot drift',
    !boundary.outcomeCausality && 'canonBoundary.outcomeCausality is required',
    !SUBSTITUTION_POLICIES.includes(boundary.substitutionPolicy) &&
      `unsupported canonBoundary.substitutionPolicy: ${boundary.substitutionPolicy}`,
    ...gameplayAbstraction.flatMap(checkAbstraction),
  ].filter((error) => error !== false);
  const warnings =
    inventory.length > 0 ? [] : ['canonSource was normalized but not checked against a source inventory'];
  return { ok: errors.length === 0, errors, warnings, mechanic };
}

/**
 * The summary falls back to the briefing's clear text, which has a default of its own.
 */
export function readObjective(value: unknown, briefing: Briefing) {
  const { label, summary, status } = fieldsOf(value);
  return {
    label: textOf(label, '当前目标'),
    summary: textOf(summary, briefing.clear),
    status: textOf(status, 'active'),
  };
}

export function readHint(value: unknown) {
  const { label, text } = fieldsOf(value);
  return { label: textOf(label), text: textOf(text) };
}

/**
 * Called through flatMap, which supplies the place and the whole list. An entry is a duplicate
 * when its id occurs earlier: for ids a, b, a only the third is reported, since its first match is
 * at 0 and its place is 2. The last check lets an entry change the outcome only if its type is
 * explicit_what_if.
 */
function checkAbstraction(entry: Abstraction, place: number, all: Abstraction[]): (string | false)[] {
  const { id, type } = entry;
  return [
    all.findIndex((other) => other.id === id) < place && `duplicate gameplayAbstraction id: ${id}`,
    !entry.fromCanonAction && `gameplayAbstraction ${id} must identify fromCanonAction`,
    !entry.toGameplayRule && `gameplayAbstraction ${id} must identify toGameplayRule`,
    !ABSTRACTION_TYPES.includes(type) && `unsupported gameplayAbstraction type: ${type}`,
    entry.changesOutcomeCausality &&
      type !== 'explicit_what_if' &&
      `gameplayAbstraction ${id} changes outcome causality without explicit_what_if`,
  ];
}

function readInventory(value: unknown): string[] {
  // Takes a plain list or a record with a list under sources. Using the source reader means an
  // inventory may hold bare ids as well as full entries.
  return readSources(Array.isArray(value) ? value : listOf(fieldsOf(value).sources)).map(
    ({ sourceId }) => sourceId,
  );
}

function readSources(value: unknown) {
  const sources = itemsOf(value).map((item) => {
    // A bare string stands for a source with that id and no locator.
    const { sourceId, id, locator, location, supports } = fieldsOf(
      typeof item === 'string' ? { id: item } : item,
    );
    return {
      sourceId: textOf(sourceId, id),
      locator: textOf(locator, location),
      supports: textsOf(supports),
    };
  });
  // Drops entries without an id and repeats of the same id and locator. One source cited at two
  // locators stays twice; of equal entries the first is kept, and the supports of the later ones
  // are not merged into it.
  return sources.filter(
    ({ sourceId, locator }, place) =>
      sourceId &&
      sources.findIndex((other) => other.sourceId === sourceId && other.locator === locator) === place,
  );
}

function readBoundary(mechanic: Readonly<JsonRecord>) {
  // The newer name wins. A plain sentence under either name is treated as a summary.
  const written = mechanic.canonBoundary ?? mechanic.canonicalBoundary;
  const given = fieldsOf(typeof written === 'string' ? { summary: written } : written);
  const sentence = typeof mechanic.canonicalBoundary === 'string' ? mechanic.canonicalBoundary : '';
  // Summary and premise stand in for each other. Given only a premise, the summary repeats it;
  // given only a summary, the premise does. The validator therefore misses the premise only when
  // both are absent, while mustPreserve has no such substitute and has to be written.
  const summary = textOf(given.summary, given.premise, sentence);
  return {
    summary,
    premise: textOf(given.premise, summary),
    mustPreserve: textsOf(given.mustPreserve),
    mustNotInvent: textsOf(given.mustNotInvent),
    outcomeCausality: textOf(given.outcomeCausality, given.victoryCausality, mechanic.outcomeCausality),
    substitutionPolicy: textOf(given.substitutionPolicy, mechanic.substitutionPolicy, 'canonical_actor'),
  };
}

/**
 * An entry without an id is named by its place, so the second becomes abstraction_2. If another
 * entry already carries that name, the validator reports a duplicate. Only a literal true marks a
 * change of causality; 1 or the string 'true' does not.
 */
function readAbstraction(value: unknown, place: number) {
  const given = fieldsOf(value);
  return {
    id: textOf(given.id, `abstraction_${place + 1}`),
    fromCanonAction: textOf(given.fromCanonAction, given.sourceAction),
    toGameplayRule: textOf(given.toGameplayRule, given.gameplayRule, given.translation),
    type: textOf(given.type, 'bounded_abstraction'),
    changesOutcomeCausality: given.changesOutcomeCausality === true,
    canonRef: textOf(given.canonRef),
    playerDisclosure: textOf(given.playerDisclosure),
  };
}

function readBriefing({ eyebrow, title, intro, rules, clear }: Readonly<JsonRecord>) {
  return {
    eyebrow: textOf(eyebrow),
    title: textOf(title, 'Boss机制预告'),
    intro: textOf(intro),
    rules: textsOf(rules),
    clear: textOf(clear, '完成当前战斗目标。'),
  };
}

/**
 * What the presentation leaves out is taken from the briefing, the subtitle from its intro. The
 * briefing must already be normalized, or its own defaults would be lost here.
 */
function readPresentation(given: Readonly<JsonRecord>, briefing: Briefing) {
  return {
    theme: textOf(given.theme, 'velin'),
    eyebrow: textOf(given.eyebrow, briefing.eyebrow),
    title: textOf(given.title, briefing.title),
    subtitle: textOf(given.subtitle, briefing.intro),
    objective: readObjective(given.objective, briefing),
    hint: readHint(given.hint),
  };
}
