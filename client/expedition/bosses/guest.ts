// What the panels of the two guest battles share. They have no answers: they tell how to play the guest's own cards.
import { ownEntry } from '../../../game/base/json.ts';
import type { GuestScene } from '../../../game/expedition/bosses/contract/guest.ts';
import { html, type Markup } from '../../page/markup.ts';
import { renderStageRoute } from './meter.ts';

/** By stage id. */
export type GuestStageTexts = Readonly<Record<string, { step: string; advice: string }>>;

export function renderGuestRoute(
  name: string,
  family: string,
  texts: GuestStageTexts,
  { mechanic: { stages }, stage }: GuestScene,
): Markup {
  const steps = stages.map(
    ({ id, displayName }, place) => ownEntry(texts, id)?.step ?? (displayName || `阶段${place + 1}`),
  );
  const marks = stages.map(
    ({ id }, place) => html` data-duel-${family}-action="${id || `stage-${place + 1}`}"`,
  );
  return renderStageRoute(name, steps, stages.indexOf(stage), marks);
}

/** A stage that has no advice of its own gets the first. */
export function renderAdvice(texts: GuestStageTexts, { stage }: GuestScene): Markup {
  const { advice } = ownEntry(texts, stage.id) ?? Object.values(texts)[0] ?? {};
  return html`<p class="guest-advice"><b>这一轮怎么打：</b>${advice}</p>`;
}
