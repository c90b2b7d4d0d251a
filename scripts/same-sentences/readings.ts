// `sentences.txt` holds sentences as players write them, and beneath each what it was read as when that was last kept.
// A line with # says what the sentences behind it have in common.
import { readFileSync, writeFileSync } from 'node:fs';
import {
  compileUnderstoodEffects,
  normalizeChineseEffectText,
} from '../../game/authoring/effects/normalizer.ts';
import { recordOf } from '../../game/base/json.ts';
import { isSameList } from '../../game/base/lists.ts';
import type { AtomicEffect } from '../../game/duel/types.ts';

export const KEPT = 'scripts/same-sentences/sentences.txt';

const ENTRY = /^([^#\s].*)\n?((?: .*\n?)*)/gm;

export function listChangedReadings() {
  return Array.from(readFileSync(KEPT, 'utf8').matchAll(ENTRY), ([, sentence = '', reading = '']) => ({
    sentence,
    was: reading.match(/\S.*/g) ?? [],
    now: tellReading(sentence),
  })).filter(({ was, now }) => !isSameList(was, now));
}

export function keepReadings(): void {
  const kept = readFileSync(KEPT, 'utf8');
  const readAnew = (_: string, sentence: string) => `${[sentence, ...tellReading(sentence)].join('\n  ')}\n`;
  writeFileSync(KEPT, kept.replace(ENTRY, readAnew));
}

/** A line for each effect, and for each part that is left open. */
function tellReading(sentence: string): string[] {
  const understood = normalizeChineseEffectText(sentence, { printed: { damage: 10, ce: 10 } });
  const lines = [
    ...compileUnderstoodEffects(understood).map(tellEffect),
    ...understood.unresolved.map(({ reason, rewrite, nearest }) =>
      ['asks back', ...tellFields({ reason, rewrite, nearest })].join(' '),
    ),
  ];
  return lines.length > 0 ? lines : ['only what the card prints'];
}

function tellEffect({ tool, trigger, target, when, params }: AtomicEffect): string {
  const conditions = when.map((condition) => `when ${Object.values(recordOf(condition)).join(' ')}`);
  return [tool, trigger, target, ...tellFields(params).sort(), ...conditions].join(' ');
}

const tellFields = (record: object): string[] =>
  Object.entries(record).flatMap(([field, value]) => (value === undefined ? [] : `${field}=${value}`));
