// Draws whatever the night asks or tells.
import type { DialogChoice, DialogNote, VelinDialog } from '../../../game/expedition/types.ts';
import { html, type Markup } from '../../page/markup.ts';
import { drawEnding } from './ending.ts';
import { drawFlashover } from './flashover.ts';
import { showModal } from './modal.ts';
import { drawTerms, drawText } from './text.ts';

/**
 * Turns a dialog of the night into a sheet and passes on the answer that showModal promises. The
 * kind picks the drawing: an ending brings its own title, body and look, a reaction gets the
 * flashover panel, and the others share a body whose optional parts drop out when absent. The
 * buttons come from `actions`, and choices explain them; when there are no actions, the choices
 * become the buttons.
 */
const LONG_TITLE = 6;

export function askPlayer(dialog: VelinDialog): Promise<string | null> {
  const { kind, actions, closable } = dialog;
  if (kind === 'ending') return showModal({ ...drawEnding(dialog), actions, closable });
  return showModal({
    look: `is-${kind}`,
    title: drawTitle(dialog),
    body: kind === 'reaction' ? drawFlashover(dialog) : drawBody(dialog),
    actions,
    closable,
  });
}

/** What stands before its last dot is the occasion, and small. */
function drawTitle({ title }: VelinDialog): Markup {
  // The first group is greedy, so 'A · B · C' splits into 'A · B' and 'C'. A title without the
  // separator matches nothing and leaves both names undefined.
  const [, occasion, question] = /^(.+) · (.+)$/.exec(title) ?? [];
  // The hidden separator keeps the heading's textContent equal to the whole title.
  if (occasion) return html`<small>${occasion}<span hidden> · </span></small>${question}`;
  return title.length >= LONG_TITLE ? html`<span class="long">${title}</span>` : html`${title}`;
}

function drawBody(dialog: VelinDialog): Markup {
  const { kind, eyebrow, paragraphs, notes, choices, hint } = dialog;
  // The aim is the last note of a briefing. It is compared by reference below, so a note with
  // equal words is not marked as well.
  const aim = kind === 'briefing' ? notes?.at(-1) : undefined;
  return html`${eyebrow && (kind === 'lane' ? drawStage(eyebrow) : html`<p class="eyebrow">${eyebrow}</p>`)}
    ${paragraphs.map((paragraph) => html`<p>${drawText(paragraph)}</p>`)}
    ${notes && html`<dl class="ruled">${notes.map((note) => drawNote(note, note === aim))}</dl>`}
    ${choices && drawChoices(choices, dialog)}
    ${hint && html`<p class="help">${hint}</p>`}`;
}

/** The title already names the stage; its number and its danger stand in the corner. */
function drawStage(eyebrow: string): Markup {
  // Of 'a · b · c' the corner gets a and c.
  const parts = eyebrow.split(' · ');
  return html`<p class="where"><b>${parts[0]}</b><b>${parts.at(-1)}</b></p>`;
}

function drawNote({ label, text }: DialogNote, isAim: boolean): Markup {
  const lines = typeof text === 'string' ? [text] : text;
  return html`<div${isAim && html` class="aim night"`}><dt>${label}</dt>${lines.map((line) => html`<dd>${line}</dd>`)}</div>`;
}

/** Offers stand in the order of their buttons. Without buttons they are pressed themselves. */
function drawChoices(choices: readonly DialogChoice[], { actions }: VelinDialog): Markup {
  if (actions.length === 0) return html`<ol class="candidates">${choices.map(drawCandidate)}</ol>`;
  const placeOf = (choice: DialogChoice): number => actions.findIndex(({ id }) => id === choice.id);
  // Sorting works on a copy, as the dialog's list is read-only. With buttons b, a and choices a, b
  // the places are 1 and 0, so b is drawn first.
  const offers = [...choices].sort((one, other) => placeOf(one) - placeOf(other));
  return html`<ol class="offers">${offers.map(drawOffer)}</ol>`;
}

function drawCandidate({ id, label, subtitle, description }: DialogChoice): Markup {
  // `data-velin-answer` is what the sheet's click handler looks for; its value becomes the answer.
  return html`<li><button type="button" class="velin-member-choice" data-velin-member="${id}" data-velin-answer="${id}">
    <i aria-hidden="true">${[...label][0]}</i><b>${label}</b><small>${subtitle}${description && html`<br />${description}`}</small><span>选择</span>
  </button></li>`;
}

function drawOffer(choice: DialogChoice): Markup {
  const { label, subtitle, description = '', stops, recommended, tone } = choice;
  const [tag, ...terms] = choice.tags ?? [];
  // Copied because the shift below takes an element out, which must not happen to the dialog's own
  // list.
  const facts = [...(choice.facts ?? [])];
  // For an offer with stops the first fact is its length and leaves the row of gains; without
  // stops every fact stays there.
  const length = stops && facts.shift();
  return html`<li${recommended && html` class="ordered"`}${tone && html` data-tone="${tone}"`}>
    <h3>${label}</h3>
    ${stops && html`<span class="lane-line" aria-hidden="true">${stops.map((stop) => html`<i class="mark ${stop === 'clue' ? 'risky' : 'chosen'}"></i>`)}</span>`}
    ${tag && html`<p class="terms"><span>${tag}</span>${terms.map((term) => html`<b>${term}</b>`)}${length && html`<small>${length}</small>`}</p>`}
    ${subtitle && html`<p class="motto">${subtitle}</p>`}
    <p class="help${!subtitle && ' lead'}">${drawTerms(description)}</p>
    ${facts.length > 0 && html`<p class="gains">${facts.map((fact) => html`<b>${fact}</b>`)}</p>`}
  </li>`;
}
