import { hashCodePoints } from '../../base/random.ts';

/** The same label gives the same id on every card: that is how two cards come to share a counter. */
export function stableIdentifier(prefix: string, label: string): string {
  const plain = label.normalize('NFKC').toLowerCase();
  const latin = plain
    .replace(/[^a-z\d]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 36);
  // Of 雷印2 and 火印2 only the figure is Latin.
  const isAllLatin = latin !== '' && !/\p{L}/u.test(plain.replace(/[a-z]/g, ''));
  return [prefix, latin, isAllLatin ? '' : hashCodePoints(label).toString(36)].filter(Boolean).join('_');
}
