// Mechanics: small named patches that join the effects of the cards that name them, or that they name.
import { emptyRecord, isRecord, type JsonRecord, listOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { roundStored } from '../../base/numbers.ts';
import { authoredText } from '../authored.ts';
import { getDuelMechanicTemplateRules } from '../rule-documents.ts';
import type { DuelAction, DuelEffects, DuelStatusEffect, MergedEffects, StoredCard } from '../types.ts';
import { addIndexedItem, createStampedIndex } from './stamped-index.ts';

export interface DuelMechanicTemplate {
  id: string;
  label?: string;
  trigger?: string;
  effectPatch?: DuelEffects;
  effectSummary?: string;
  /** A sentence for the battle log. */
  logTemplate?: string;
  /** The actions that have it without naming it. */
  actionIds?: string[];
}

/**
 * One mechanic may stand on several shelves, and a shelf may hold several mechanics.
 */
type Shelves = Readonly<Record<string, readonly DuelMechanicTemplate[]>>;

export interface DuelMechanicTemplateIndex {
  schema: 'vesk-battle-runtime-mechanic-template-index';
  version: string;
  /**
   * Counts the whole list of the document, so it can exceed the number of entries in mechanicById.
   */
  mechanicCount: number;
  /** The document's own list, with its entries that have no id. */
  mechanics: readonly unknown[];
  mechanicById: Readonly<Record<string, DuelMechanicTemplate>>;
  mechanicsByTrigger: Shelves;
  mechanicsByActionId: Shelves;
  mechanicsByStatusEffect: Shelves;
}

export const mechanicTemplateIndex = createStampedIndex(
  getDuelMechanicTemplateRules,
  'mechanics',
  buildDuelMechanicTemplateIndexes,
);
export const getDuelMechanicTemplateIndex = mechanicTemplateIndex.get;

export function getDuelMechanicTemplateById(id: string): DuelMechanicTemplate | null {
  return getDuelMechanicTemplateIndex().mechanicById[id] ?? null;
}

/** The mechanics that a card names itself. */
export function normalizeDuelMechanicIds({ mechanicIds, mechanicId, effect }: StoredCard): string[] {
  // The four places may each hold one id or a list; wrapping and flattening treats both alike.
  // Order is kept, the card's own fields before those of its effect. Blank ids drop out only after
  // trimming, so " " names nothing.
  const ids: string[] = [];
  for (const named of [mechanicIds, mechanicId, effect?.special?.mechanicIds, effect?.special?.mechanicId])
    if (named?.length) ids.push(...[named].flat().map((id) => id.trim()));
  return ids.length === 0 ? ids : distinct(ids).filter(Boolean);
}

/** Those that the card names, then those that name the card; each once. */
export function collectDuelMechanicsForAction(action: DuelAction): DuelMechanicTemplate[] {
  const { mechanicById, mechanicsByActionId } = getDuelMechanicTemplateIndex();
  const mechanics: DuelMechanicTemplate[] = [];
  const take = (mechanic: DuelMechanicTemplate | undefined): void => {
    // Compared by id and not by object, so a mechanic that the card names and that also lists the
    // card's action has its patch merged once. The first one taken keeps its place.
    if (mechanic && !mechanics.some(({ id }) => id === mechanic.id)) mechanics.push(mechanic);
  };
  // An id that the index does not know yields undefined, which take passes over.
  for (const id of normalizeDuelMechanicIds(action)) take(mechanicById[id]);
  for (const alias of getDuelMechanicActionAliases(action)) mechanicsByActionId[alias]?.forEach(take);
  return mechanics;
}

/** A record of the caller's own, and so are its two maps and its two lists. */
export function mergeDuelMechanicEffects(
  base: DuelEffects | undefined,
  mechanics: readonly DuelMechanicTemplate[],
): MergedEffects {
  // The spread must come first: the copied maps and the new lists then replace those of the base,
  // which the patches would otherwise change. The lists are new, but the base's status records in
  // them are still shared.
  const merged: MergedEffects = {
    ...base,
    weightDeltas: { ...base?.weightDeltas },
    opponentWeightDeltas: { ...base?.opponentWeightDeltas },
    selfStatuses: listStatuses(base?.selfStatus, base?.selfStatuses),
    opponentStatuses: listStatuses(base?.opponentStatus, base?.opponentStatuses),
  };
  // Patches are applied in the order given. Factors multiply and deltas add, each rounded after
  // every step.
  for (const { effectPatch } of mechanics) if (effectPatch) mergePatch(merged, effectPatch);
  return merged;
}

export function buildDuelMechanicTemplateIndexes(
  rules: JsonRecord = getDuelMechanicTemplateRules(),
): DuelMechanicTemplateIndex {
  const mechanics = listOf(rules.mechanics);
  const mechanicById = emptyRecord<DuelMechanicTemplate>();
  const mechanicsByTrigger = emptyRecord<DuelMechanicTemplate[]>();
  const mechanicsByActionId = emptyRecord<DuelMechanicTemplate[]>();
  const mechanicsByStatusEffect = emptyRecord<DuelMechanicTemplate[]>();
  // Entries without a usable id stay in the list and its count but reach no index. When two
  // entries share an id, mechanicById keeps the later one.
  for (const mechanic of mechanics.filter(isMechanic)) {
    mechanicById[mechanic.id] = mechanic;
    addIndexedItem(mechanicsByTrigger, mechanic.trigger, mechanic);
    for (const id of mechanic.actionIds ?? []) addIndexedItem(mechanicsByActionId, id, mechanic);
    // Statuses of both sides go on the same shelves, so a lookup by status does not tell whom the
    // mechanic puts it on.
    for (const id of collectStatusEffectIds(mechanic.effectPatch))
      addIndexedItem(mechanicsByStatusEffect, id, mechanic);
  }
  return {
    schema: 'vesk-battle-runtime-mechanic-template-index',
    version: authoredText(rules.version),
    mechanicCount: mechanics.length,
    mechanics,
    mechanicById,
    mechanicsByTrigger,
    mechanicsByActionId,
    mechanicsByStatusEffect,
  };
}

const CARD_PREFIX = 'card_';

/** Every id of the card, each also without the prefix that makes a card's id of an action's. */
function getDuelMechanicActionAliases({ id, actionId, cardId, sourceCardId }: DuelAction): string[] {
  const aliases: string[] = [];
  for (const written of [id, actionId, cardId, sourceCardId]) {
    let alias = written?.trim();
    while (alias && !aliases.includes(alias)) {
      // Each round strips one prefix, so "card_card_x" gives itself, "card_x" and "x". An alias
      // without the prefix stays the same, is found in the list on the next check, and so ends the
      // loop.
      aliases.push(alias);
      if (alias.startsWith(CARD_PREFIX)) alias = alias.slice(CARD_PREFIX.length);
    }
  }
  return aliases;
}

const MULTIPLIED_KEYS = [
  'outgoingScale',
  'incomingHpScale',
  'incomingCeScale',
  'sureHitScale',
  'domainPressureScale',
  'manualAttackScale',
  'domainLoadScale',
  'damageScale',
] as const;

const ADDED_KEYS = [
  'stabilityDelta',
  'domainLoadDelta',
  'opponentDomainLoadDelta',
  'opponentStabilityDelta',
  'opponentRegenInterference',
  'lowStabilityHpRecoil',
  'selfHpCostFlat',
  'selfHpCostRatio',
  'evasionBonus',
] as const;

function mergePatch(merged: MergedEffects, patch: DuelEffects): void {
  for (const key of MULTIPLIED_KEYS) {
    const factor = patch[key];
    // Zero counts as no factor on either side, so a patch cannot bring a scale down to 0 by
    // multiplying. A base of 0.5 and a patch of 1.5 give 0.75; a base without the key takes 1.5.
    if (factor !== undefined) merged[key] = roundStored((merged[key] || 1) * (factor || 1), 4);
  }
  for (const key of ADDED_KEYS) {
    const delta = patch[key];
    // A missing base counts as 0. Unlike the factors, a delta of 0 has its plain meaning: it
    // leaves the sum alone, though it does write the key. A base of -10 and a delta of 4 give -6.
    if (delta !== undefined) merged[key] = roundStored((merged[key] ?? 0) + delta, 4);
  }
  // Patches can only switch these two on. A patch that says false leaves what the base or an
  // earlier patch has set.
  if (patch.activateDomain) merged.activateDomain = true;
  if (patch.releaseDomain) merged.releaseDomain = true;
  addEffectMap(merged.weightDeltas, patch.weightDeltas);
  addEffectMap(merged.opponentWeightDeltas, patch.opponentWeightDeltas);
  pushStatusEffects(merged.selfStatuses, listStatuses(patch.selfStatus, patch.selfStatuses));
  pushStatusEffects(merged.opponentStatuses, listStatuses(patch.opponentStatus, patch.opponentStatuses));
}

/** Adds weights key by key, into the caller's own map. */
export function addEffectMap(
  target: Record<string, number>,
  deltas: Readonly<Record<string, number>> = {},
): void {
  // Families that the target lacks start from 0, and those that the deltas do not mention keep
  // their weight.
  for (const [family, delta] of Object.entries(deltas))
    target[family] = roundStored((target[family] ?? 0) + delta, 3);
}

function pushStatusEffects(target: DuelStatusEffect[], statuses: readonly DuelStatusEffect[]): void {
  // Each status is copied, because the patch belongs to the shared template and a change to the
  // merged effects would otherwise reach every later card. Statuses without an id are dropped
  // here; those of the base are not checked.
  for (const status of statuses) if (status.id) target.push({ ...status });
}

/**
 * Puts the single status before the list and returns a new array in either case, so callers may
 * push to it.
 */
function listStatuses(single?: DuelStatusEffect, list: readonly DuelStatusEffect[] = []): DuelStatusEffect[] {
  return single ? [single, ...list] : [...list];
}

function collectStatusEffectIds(patch: DuelEffects = {}): (string | undefined)[] {
  const { selfStatus, opponentStatus, selfStatuses = [], opponentStatuses = [] } = patch;
  return [selfStatus, opponentStatus, ...selfStatuses, ...opponentStatuses].map((status) => status?.id);
}

/** The document is the game's own: what has an id there is taken at its word. */
function isMechanic(entry: unknown): entry is DuelMechanicTemplate {
  return isRecord(entry) && typeof entry.id === 'string' && entry.id !== '';
}
