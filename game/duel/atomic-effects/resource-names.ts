// A delayed effect takes its resource from a free text, and players write there what the page calls it.
const NAMES: ReadonlyMap<string, string> = new Map([
  ['体力', 'hp'],
  ['体势', 'hp'],
  ['咒力', 'ce'],
  ['稳定度', 'stability'],
  ['咒力稳定', 'stability'],
  ['领域负荷', 'domainLoad'],
]);

/** As the duel calls it; an unknown word stays. */
export const readResourceName = (written: string): string => NAMES.get(written.trim()) ?? written;
