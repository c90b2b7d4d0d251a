// Lists of tags and names, as the rules compare them when they ask whose card a card is.
import { isList } from '../base/lists.ts';
import { authoredText } from './authored.ts';

/** A single value is a list of one; what is absent or empty is left out. */
export function toFeatureList<Entry>(
  value: Entry | readonly (Entry | null | undefined)[] | null | undefined,
): Entry[];
export function toFeatureList(value: unknown): unknown[] {
  return (isList(value) ? value : [value]).filter(
    (entry) => entry !== undefined && entry !== null && entry !== '',
  );
}

/** Each text once and trimmed, where it first stood. */
export function uniqueFeatureList(values: readonly unknown[]): string[] {
  const texts = new Set<string>();
  for (const value of values) texts.add(authoredText(value).trim());
  texts.delete('');
  return [...texts];
}

/** In small letters, without blanks and marks: "Ten_Shadows" and "ten shadows" become one. */
export function normalizeFeatureText(text: string): string {
  return text.toLowerCase().replace(/[\s"'`.,;:/\\|!?()[\]{}<>_\-~，。；：、／！？（）【】《》·・—]/g, '');
}

/** The whole tag, in any letter case. */
export function hasStrictFeatureSpecialHandTagMatch(tags: readonly string[], tag: string): boolean {
  const wanted = tag.trim().toLowerCase();
  return wanted !== '' && tags.some((held) => held.trim().toLowerCase() === wanted);
}
