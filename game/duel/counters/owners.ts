// Whose counters they are: sides by their several names, and who may own a counter at all.
import { isRecord, ownEntry } from '../../base/json.ts';
import { authoredText } from '../authored.ts';
import type { DuelBattle, DuelSide } from '../types.ts';
import { type CounterDefinition, getCounterDefinition } from './definitions.ts';

/** The two fighters, as far as they stand. */
export type Fighters = Partial<Pick<DuelBattle, DuelSide>>;

const SIDES: Readonly<Record<string, DuelSide>> = {
  left: 'left',
  p1: 'left',
  player1: 'left',
  right: 'right',
  p2: 'right',
  player2: 'right',
};

export function normalizeSide(side?: unknown): DuelSide {
  if (side === 'left' || side === 'right') return side;
  const name = authoredText(side || 'left')
    .trim()
    .toLowerCase();
  const found = ownEntry(SIDES, name);
  if (!found) throw new Error(`invalid counter side: ${name || '(empty)'}`);
  return found;
}

const TAG_FIELDS = [
  'specialHandTags',
  '特殊手札',
  'explicitSpecialHandTags',
  'techniqueFamilies',
  'traits',
  'cardTags',
  'id',
  'characterId',
] as const;

/** Whether the fighter carries one of the counter's tags. Nobody is kept from a counter by being unknown. */
export function sideOwnsCounterDefinition(
  battle: Fighters | null | undefined,
  side: DuelSide,
  definition: CounterDefinition,
): boolean {
  const { ownerTags, allowExternalTarget } = definition;
  if (ownerTags.length === 0 || allowExternalTarget) return true;
  const fighter = battle?.[side];
  if (!isRecord(fighter)) return true;
  const wanted = ownerTags.map(comparable);
  return TAG_FIELDS.some((field) => {
    const tags: unknown = fighter[field];
    return Array.isArray(tags)
      ? tags.some((tag) => wanted.includes(comparable(tag)))
      : wanted.includes(comparable(tags));
  });
}

export function isDuelCounterAllowedForSide(
  battle: Fighters | null | undefined,
  side?: unknown,
  namespace?: unknown,
  counterId?: unknown,
): boolean {
  return sideOwnsCounterDefinition(battle, normalizeSide(side), getCounterDefinition(namespace, counterId));
}

const comparable = (tag: unknown): string => authoredText(tag).trim().toLowerCase();
