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
    const { ability, entries } = hook;
    for (const { conditions, ops } of entries) {
      // Hardly ever do the conditions hold, and then alone does it matter whose the ability is.
      if (!conditions.every((holds) => holds(context)) || !isOwner(hook, context)) continue;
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
  /** Null for an ability that is everybody's. */
  namesOwner: TagTest | null;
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
    const namesOwner = owners.length > 0 ? testFor(owners) : null;
    const keepsCounter = entries.some((entry) => listOf(entry.ops).some((op) => COUNTER_OPS.has(op.op)));
    const hooks = new Map<string, Hook>();
    for (const { entry, when, ops } of entries) {
      const hook = hooks.get(entry) ?? { ability, namesOwner, keepsCounter, entries: [] };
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
function isOwner({ namesOwner, keepsCounter }: Hook, context: SpecialEntryContext): boolean {
  if (!namesOwner) return true;
  const { actor, battle, card, action } = context;
  if (carries(actor, namesOwner) || carries(battle[actingSide(context)], namesOwner)) return true;
  return !keepsCounter && (carries(card, namesOwner) || (action !== card && carries(action, namesOwner)));
}

function carries(record: unknown, namesOwner: TagTest): boolean {
  if (!isRecord(record)) return false;
  return (
    namesOwner(record.tags) ||
    namesOwner(record.matchTags) ||
    namesOwner(record.cardTags) ||
    namesOwner(record.traits) ||
    namesOwner(record.specialHandTags) ||
    namesOwner(record.id) ||
    namesOwner(record.characterId)
  );
}

/** Of one tag, or a list of them. */
type TagTest = (tags: unknown) => boolean;

/** Lists of tags are replaced and never written into, so each is searched once. */
function testFor(owners: readonly string[]): TagTest {
  const isOwnerTag = (tag: unknown): boolean => Boolean(tag) && owners.includes(inSmallLetters(String(tag)));
  const holdsOwnerTag = oncePerRecord((tags: readonly unknown[]) => tags.some(isOwnerTag));
  return (tags) => (Array.isArray(tags) ? holdsOwnerTag(tags) : isOwnerTag(tags));
}

const inSmallLetters = oncePerText((tag) => tag.toLowerCase());
