// The interpreter of special abilities: which of them apply at a moment of the duel, and what they do there. Moments
// are asked thousands of times a turn, so a list of abilities is read once and kept by the moment that asks.
import { isRecord, listOf } from '../../base/json.ts';
import { oncePerRecord, oncePerText } from '../../base/remember.ts';
import { snapshotCounterState } from '../counters/state.ts';
import { type ReadCondition, readCondition } from './conditions.ts';
import { COUNTER_OPS, ownerTagsOf } from './counter-ops.ts';
import { ensureSpecialRoot, executeOperation } from './operations.ts';
import type {
  SpecialAbility,
  SpecialEntryContext,
  SpecialEntryPoint,
  SpecialEntryResult,
  SpecialOp,
} from './types.ts';
import { actingSide } from './values.ts';

export const SPECIAL_ABILITY_RUNTIME_VERSION = 'v1';

export function runBattleSpecialEntry(
  entryName: SpecialEntryPoint,
  context: SpecialEntryContext,
): SpecialEntryResult {
  ensureSpecialRoot(context.battle);
  const result: SpecialEntryResult = {
    entry: entryName,
    operations: [],
    matchedAbilities: [],
    ...startingFields[entryName]?.(context),
  };
  for (const hook of hooksOf(context.abilities, entryName)) {
    const { ability, owners, entries } = hook;
    if (owners.length > 0 && !isOwner(hook, context)) continue;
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

function hooksOf(abilities: readonly SpecialAbility[] | undefined, entryName: string): readonly Hook[] {
  return abilities ? (readAbilities(abilities).get(entryName) ?? []) : [];
}

const readAbilities = oncePerRecord((abilities: readonly unknown[]): ReadonlyMap<string, readonly Hook[]> => {
  const index = new Map<string, Hook[]>();
  for (const ability of abilities.filter(isAbility)) {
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
});

/** Broken entries are passed over; the strict check of the document names them. */
function isAbility(entry: unknown): entry is SpecialAbility {
  return isRecord(entry);
}

/** Whether the fighter, or for most abilities the card in play, carries one of the tags. */
function isOwner({ owners, keepsCounter }: Hook, context: SpecialEntryContext): boolean {
  const { actor, battle, card, action } = context;
  if (carriesAny(actor, owners) || carriesAny(battle[actingSide(context)], owners)) return true;
  return !keepsCounter && (carriesAny(card, owners) || (action !== card && carriesAny(action, owners)));
}

function carriesAny(record: unknown, owners: readonly string[]): boolean {
  if (!isRecord(record)) return false;
  return (
    namesAny(record.tags, owners) ||
    namesAny(record.matchTags, owners) ||
    namesAny(record.cardTags, owners) ||
    namesAny(record.traits, owners) ||
    namesAny(record.specialHandTags, owners) ||
    namesAny(record.id, owners) ||
    namesAny(record.characterId, owners)
  );
}

/** One tag, or a list of them. */
function namesAny(tags: unknown, owners: readonly string[]): boolean {
  if (!tags) return false;
  if (!Array.isArray(tags)) return owners.includes(inSmallLetters(String(tags)));
  for (const tag of tags) if (tag && owners.includes(inSmallLetters(String(tag)))) return true;
  return false;
}

const inSmallLetters = oncePerText((tag) => tag.toLowerCase());
