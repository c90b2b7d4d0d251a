// Gathers the files of `families/` into the text of `cards.json`.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { validateAtomicEffects } from '../game/duel/atomic-effects/protocol.ts';
import { BATTLE_SCHEMAS } from '../game/duel/battle-cards/format.ts';
import { validateBattleData } from '../game/duel/battle-cards/validation.ts';
import type { ShippedCard } from './form/family.ts';

const FAMILIES = join(import.meta.dirname, 'families');
export const BATTLE_FOLDER = join(import.meta.dirname, '../site/public/data/battle');

const HEAD = { schema: BATTLE_SCHEMAS.cards, version: 'V26.7-r78' };

/** A file that does not load, or holds an unsound card, is left out and named among the faults. */
export async function writeCardsDocument(): Promise<{ text: string; count: number; faults: string[] }> {
  // The checker is built once, ahead of the loop, so the three other documents are read from disk
  // a single time. It also stands outside the try: if one of them is absent or is not JSON, the
  // whole call rejects and no list of faults comes back.
  const check = makeCheck();
  const cards: ShippedCard[] = [];
  const faults: string[] = [];
  // Sorting makes the text independent of the order in which the folder is listed. It also settles
  // who wins when two files share an id: the earlier name keeps its cards, the later file goes to
  // the faults.
  for (const file of readdirSync(FAMILIES)
    .filter((name) => name.endsWith('.ts'))
    .sort()) {
    try {
      const loaded: { default: ShippedCard[] } = await import(/* @vite-ignore */ join(FAMILIES, file));
      // The check runs before the push, so a file goes in whole or not at all. Pushed first, its
      // cards would meet themselves in `cards` and look like duplicates.
      check(loaded.default, cards);
      cards.push(...loaded.default);
    } catch (error) {
      faults.push(`cards/families/${file}: ${error instanceof Error ? error.message : error}`);
    }
  }
  return { text: print(cards), count: cards.length, faults };
}

function makeCheck(): (cards: readonly ShippedCard[], earlier: readonly ShippedCard[]) => void {
  const read = (name: string): unknown =>
    JSON.parse(readFileSync(join(BATTLE_FOLDER, `${name}.json`), 'utf8'));
  const others = { charactersDoc: read('characters'), domainsDoc: read('domains'), rulesDoc: read('rules') };
  return (cards, earlier) => {
    // The result is dropped, so a fault found here counts only if it is thrown.
    validateBattleData({ ...others, cardsDoc: { ...HEAD, cards } });
    for (const { id, effect } of cards) {
      if (earlier.some((card) => card.id === id)) throw new Error(`${id} stands in another file too`);
      // Just the first error is taken, and the throw ends the loop, so a file names one fault a
      // run.
      const [error] = validateAtomicEffects(effect.special.atomicEffects).errors;
      if (error) throw new Error(`${id} ${error.path}: ${error.message}`);
    }
  };
}

/** One card a line, so that a change reads well. */
function print(cards: readonly ShippedCard[]): string {
  // These values go between quotes unescaped, so none may hold a quote or a backslash.
  const head = Object.entries(HEAD).map(([key, value]) => `  "${key}": "${value}",\n`);
  const lines = cards.map((card) => `    ${JSON.stringify(card)}`);
  return `{\n${head.join('')}  "cards": [\n${lines.join(',\n')}\n  ]\n}\n`;
}
