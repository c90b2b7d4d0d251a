import { hashCodePoints } from '../../base/random.ts';

/** The same label gives the same id on every card: that is how two cards come to share a counter. */
export function stableIdentifier(prefix: string, label: string): string {
  const plain = label
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '_')
    .replace(/^_|_$/g, '');
  return `${prefix}_${plain.slice(0, 36) || hashCodePoints(label).toString(36)}`;
}
