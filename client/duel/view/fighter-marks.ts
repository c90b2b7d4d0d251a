// How a fighter is known at a glance, before a battle and in it: by a figure and a name.
import type { DuelCharacterProfile } from '../../../game/duel/types.ts';
import { html, type Markup } from '../../page/markup.ts';

/** The city's signs know two kinds of passenger. */
export function renderFighterFigure({ isCurse, officialGrade }: DuelCharacterProfile): Markup {
  const kind = isCurse || /咒灵|怨灵/.test(officialGrade) ? 'curse' : 'person';
  return html`<i class="figure ${kind}" aria-hidden="true"></i>`;
}

/** The bracket at the end of a name tells the period, and is set small inside an element of the class `name`. */
export function renderFighterName(name: string): Markup {
  const [, called = name, period] = /^(.+?)(（.+）)$/.exec(name) ?? [];
  return html`${called}${period && html`<small>${period}</small>`}`;
}
