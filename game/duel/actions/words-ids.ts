// The workbench makes effects from a card's words, and with them ids that nobody typed. Such an id means something on
// its own card alone: two cards that share one would end each other's timers.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { textParam } from '../atomic-effects/parameters.ts';
import type { AtomicEffect } from '../types.ts';
import { getCustomAtomicEffects } from './atomic.ts';

/** Begins these ids. */
export const FROM_WORDS = 'source_';

export const isFromWords = ({ id }: Pick<AtomicEffect, 'id'>): boolean => id.startsWith(FROM_WORDS);

const ID_PARAMS = ['timerId', 'statusId'] as const;

/** The cards of one character as they are stored. Of two that share such an id, the first keeps it. */
export function withOwnIds(cards: readonly JsonRecord[]): JsonRecord[] {
  const taken = new Set<string>();
  return cards.map((card) => {
    const effects = getCustomAtomicEffects(card);
    const own = new Set(effects.flatMap(idsFromWords));
    const renamed = new Map<string, string>();
    for (const id of own)
      if (taken.has(id))
        renamed.set(
          id,
          findFreeId(id, (other) => taken.has(other) || own.has(other)),
        );
    for (const id of own) taken.add(renamed.get(id) ?? id);
    if (renamed.size === 0) return card;
    const effectTools = effects.map((effect) => rename(effect, renamed));
    const { canonicalCard } = card;
    return {
      ...card,
      effectTools,
      ...(isRecord(canonicalCard) && { canonicalCard: { ...canonicalCard, effects: effectTools } }),
    };
  });
}

const idsFromWords = ({ id, params }: AtomicEffect): string[] =>
  [id, ...ID_PARAMS.map((key) => textParam(params[key]))].filter((each) => each.startsWith(FROM_WORDS));

export function findFreeId(id: string, isTaken: (id: string) => boolean): string {
  let count = 2;
  while (isTaken(`${id}-${count}`)) count += 1;
  return `${id}-${count}`;
}

function rename(effect: AtomicEffect, renamed: ReadonlyMap<string, string>): AtomicEffect {
  const params = { ...effect.params };
  for (const key of ID_PARAMS) {
    const name = renamed.get(textParam(params[key]));
    if (name) params[key] = name;
  }
  return { ...effect, id: renamed.get(effect.id) ?? effect.id, params };
}
