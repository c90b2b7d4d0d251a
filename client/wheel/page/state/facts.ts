// Facts as the page lists them: a term and what is known of it.
import { html, type Markup } from '../../../page/markup.ts';

export type Fact = readonly [label: string, value: string];

export function renderFacts(facts: readonly Fact[]): Markup {
  return html`${facts.map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`)}`;
}
