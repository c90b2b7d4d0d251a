// What a card's authored effects say without a battle: which they are, and where they put the card in a plan.
import { isRecord } from '../../base/json.ts';
import { numberParam, textParam } from '../atomic-effects/parameters.ts';
import { normalizeAtomicEffects } from '../atomic-effects/protocol.ts';
import type { AtomicToolId } from '../atomic-effects/tools.ts';
import type { AtomicActionFields, AtomicEffect, DuelAction } from '../types.ts';

type EffectCarrier = Pick<AtomicActionFields, 'effectTools' | 'canonicalCard'>;

const NO_EFFECTS: readonly AtomicEffect[] = Object.freeze([]);
const UNIQUE_EFFECT_LIMIT = 12;

/** Copies of a card share their list, so it is read once however often the card is copied. */
const readLists = new WeakMap<readonly unknown[], readonly AtomicEffect[]>();

/** At most 24, in canonical form. They are shared: nobody writes into them. */
export function getCustomAtomicEffects(action: EffectCarrier): readonly AtomicEffect[] {
  const written = Array.isArray(action.effectTools) ? action.effectTools : action.canonicalCard?.effects;
  if (!Array.isArray(written) || written.length === 0) return NO_EFFECTS;
  let effects = readLists.get(written);
  if (!effects) {
    effects = normalizeAtomicEffects(written.filter((entry) => isRecord(entry) && entry.tool));
    readLists.set(written, effects);
  }
  return effects;
}

export function getAtomicEffectsOf(action: EffectCarrier, tool: AtomicToolId): readonly AtomicEffect[] {
  const effects = getCustomAtomicEffects(action);
  return effects.length === 0 ? effects : effects.filter((effect) => effect.tool === tool);
}

/** The first effect of each id, and no more than twelve. */
export function uniqueAtomicEffects(effects: readonly AtomicEffect[]): AtomicEffect[] {
  return effects
    .filter((effect, place) => effects.findIndex(({ id }) => id === effect.id) === place)
    .slice(0, UNIQUE_EFFECT_LIMIT);
}

/** A card from the workbench whose effects are all that it does: no technique's stock has a say in it. */
export function isCustomCharacterAtomicAction(action: DuelAction): boolean {
  const isAuthored =
    action.source === 'custom-character-v3-projector' || action.canonicalCard?.schema === 'vesk.card.v3';
  return isAuthored && getCustomAtomicEffects(action).length > 0;
}

export function getCustomAtomicActionId({ id, actionId, cardId }: DuelAction): string {
  return id || actionId || cardId || '';
}

/** Ids and names count as tags, and case does not count. */
export function customAtomicActionHasTag(action: DuelAction, tag: string): boolean {
  const wanted = tag.trim().toLowerCase();
  const { id, actionId, cardId, label, name, tags, matchTags, specialHandTags } = action;
  return (
    wanted !== '' &&
    [id, actionId, cardId, label, name, tags, matchTags, specialHandTags]
      .flat()
      .some((word) => textParam(word).trim().toLowerCase() === wanted)
  );
}

export interface SelectionRule {
  /** "solo", "conflict-group" or "permit-conflict-group". */
  mode: string;
  groupId: string;
  reason: string;
}

export function getCustomAtomicSelectionRules(action: EffectCarrier): SelectionRule[] {
  return getAtomicEffectsOf(action, 'selection_rule').map(({ params }) => ({
    mode: textParam(params.mode, 'solo'),
    groupId: textParam(params.groupId, 'custom_conflict_group'),
    reason: textParam(params.reason, '所选手牌存在冲突'),
  }));
}

export function getCustomAtomicResolvePriority(action: DuelAction): number {
  return (
    action.atomicResolvePriority ??
    numberParam(getAtomicEffectsOf(action, 'set_action_order')[0]?.params.priority)
  );
}
