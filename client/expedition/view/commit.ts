// The page is drawn whole at every change, so a list is written only when its markup is new.
import { type Markup, show } from '../../page/markup.ts';

export const velinRenderPerformance = {
  committed: 0,
  skippedIdentical: 0,
  partyCommits: 0,
  treeCommits: 0,
  rankingCommits: 0,
};

const committed = new WeakMap<Element, string>();

/** Whether it was written. */
export function commitVelinHtml(
  element: Element | undefined,
  markup: Markup,
  kind: 'party' | 'tree' | 'ranking',
): boolean {
  if (!element) return false;
  if (committed.get(element) === markup.text) {
    velinRenderPerformance.skippedIdentical += 1;
    return false;
  }
  show(element, markup);
  committed.set(element, markup.text);
  velinRenderPerformance.committed += 1;
  velinRenderPerformance[`${kind}Commits`] += 1;
  return true;
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskVelinRenderPerformance: typeof velinRenderPerformance;
  }
}
