// The interpreter of special abilities: which of them apply at a moment of the duel, and what they do there. Moments
// are asked thousands of times a turn, so a list of abilities is read once and kept by the moment that asks.
import { isRecord } from '../base/json.ts';
import { snapshotCounterState } from '../duel/counters/state.ts';
import { type ReadCondition, readCondition } from './conditions.ts';
import { COUNTER_OPS, ownerTagsOf } from './counter-ops.ts';
import { ensureSpecialRoot, executeOperation } from './operations.ts';
import type { SpecialAbility, SpecialEntryContext, SpecialEntryResult, SpecialOp } from './types.ts';
import { actingSide } from './values.ts';

export const SPECIAL_ABILITY_RUNTIME_VERSION = 'v1';

export function runBattleSpecialEntry(entryName: string, context: SpecialEntryContext): SpecialEntryResult {
  ensureSpecialRoot(context?.battle);
  const result: SpecialEntryResult = {
    entry: entryName,
    operations: [],
    matchedAbilities: [],
    ...startingFields[entryName]?.(context),
  };
  const hasOwner = ownerTest(context);
  for (const { ability, owners, keepsCounter, entries } of hooksOf(context.abilities, entryName)) {
    if (owners.length > 0 && !hasOwner(owners, keepsCounter)) continue;
    for (const { conditions, ops } of entries) {
      if (!conditions.every((holds) => holds(context))) continue;
      result.matchedAbilities.push(ability.id);
      for (const op of ops) executeOperation(op, context, ability, result);
    }
  }
  return result;
}

/** What the asking moment finds in the result when no ability says anything. */
const startingFields: Readonly<
  Record<string, (context: SpecialEntryContext) => Partial<SpecialEntryResult>>
> = {
  evasionModifier: ({ evasion }) => (evasion ? { evasion: { ...evasion } } : {}),
  specialCounter: ({ battle }) => ({ counterState: snapshotCounterState(battle) }),
  summonDefeated: () => ({
    defeatedEffect: { ownerHpZero: false, deactivateProxy: true, removeStatuses: [] },
  }),
  defenseModifier: () => ({ defenseModifier: { damageScale: 1 } }),
  handSeal: () => ({ handSeal: { targetSide: null, sealedCards: [], rounds: 0, count: 1 } }),
  frameShield: () => ({ frameShield: { reflectTrueDamageRatio: 0 } }),
};

/** An ability as far as one moment needs it. */
interface Hook {
  ability: SpecialAbility;
  owners: readonly string[];
  /** Counters belong to characters: for such an ability the card in play does not speak. */
  keepsCounter: boolean;
  entries: { conditions: readonly ReadCondition[]; ops: readonly SpecialOp[] }[];
}

const indexes = new WeakMap<readonly unknown[], ReadonlyMap<string, readonly Hook[]>>();

function hooksOf(abilities: unknown, entryName: string): readonly Hook[] {
  if (!Array.isArray(abilities)) return [];
  let index = indexes.get(abilities);
  if (!index) {
    index = readAbilities(abilities);
    indexes.set(abilities, index);
  }
  return index.get(entryName) ?? [];
}

function readAbilities(abilities: readonly SpecialAbility[]): ReadonlyMap<string, readonly Hook[]> {
  const index = new Map<string, Hook[]>();
  for (const ability of abilities.filter(isRecord) as unknown as SpecialAbility[]) {
    const entries = listOf(ability.entries);
    const owners = ownerTagsOf(ability);
    const keepsCounter = entries.some((entry) => listOf(entry.ops).some((op) => COUNTER_OPS.has(op.op)));
    const hooks = new Map<string, Hook>();
    for (const { entry, when, ops } of entries) {
      const hook = hooks.get(entry) ?? { ability, owners, keepsCounter, entries: [] };
      hook.entries.push({ conditions: listOf(when).map(readCondition), ops: listOf(ops) });
      hooks.set(entry, hook);
    }
    for (const [entry, hook] of hooks) index.set(entry, [...(index.get(entry) ?? []), hook]);
  }
  return index;
}

/** Asks at most once what tags the fighter has, and those of the card. */
function ownerTest(
  context: SpecialEntryContext,
): (owners: readonly string[], keepsCounter: boolean) => boolean {
  let ofFighter: ReadonlySet<string> | undefined;
  let ofCard: ReadonlySet<string> | undefined;
  return (owners, keepsCounter) => {
    ofFighter ??= scopeTags(context.actor, context.battle[actingSide(context)]);
    if (owners.some((owner) => ofFighter?.has(owner))) return true;
    if (keepsCounter) return false;
    ofCard ??= scopeTags(context.card, context.action);
    return owners.some((owner) => ofCard?.has(owner));
  };
}

const TAG_FIELDS = ['tags', 'matchTags', 'cardTags', 'traits', 'specialHandTags', 'id', 'characterId'];

/** In small letters. */
function scopeTags(...records: unknown[]): ReadonlySet<string> {
  const tags = new Set<string>();
  for (const record of new Set(records)) {
    if (!isRecord(record)) continue;
    for (const field of TAG_FIELDS)
      for (const tag of [record[field]].flat()) if (tag) tags.add(String(tag).toLowerCase());
  }
  return tags;
}

function listOf<Entry>(value: readonly Entry[] | undefined): readonly Entry[] {
  return Array.isArray(value) ? value : [];
}
