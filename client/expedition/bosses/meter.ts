// Where a boss fight stands: its meters, and the line of its stages.
import { formatNumber } from '../../../game/base/format.ts';
import { ownEntry } from '../../../game/base/json.ts';
import { getTowerPercent } from '../../../game/expedition/boss-mechanics.ts';
import type { BossStage } from '../../../game/expedition/bosses/contract/types.ts';
import { html, type Markup } from '../../page/markup.ts';

export interface Meter {
  label: string;
  value: number;
  maximum: number;
  tone: string;
}

/** Up to this many steps can be counted at a glance; beyond it the bar is one piece. */
const MOST_CELLS = 12;

/** A value above its maximum is told as it is, on a full bar. */
export function renderMeter({ label, value, maximum, tone }: Meter): Markup {
  const current = Math.max(0, value);
  const most = Math.max(1, maximum);
  const reading = `${formatNumber(current)} / ${formatNumber(most)}`;
  const style = `--filled: ${getTowerPercent(current, most)}%; --cells: ${most <= MOST_CELLS ? most : 1}`;
  return html`<div class="boss-meter is-${tone}">
    <dt>${label}</dt>
    <dd><b>${formatNumber(current)}</b> / ${formatNumber(most)}</dd>
    <dd class="boss-gauge"><i class="boss-cells" role="img" aria-label="${label} ${reading}" style="${style}"></i></dd>
  </div>`;
}

/** In a meter's place, for what is told in words. */
export function renderTile(label: string, value: string, note: string, tone: string): Markup {
  return html`<div class="boss-meter is-${tone}"><dt>${label}</dt><dd><strong>${value}</strong></dd>${note && html`<dd class="boss-meter-note">${note}</dd>`}</div>`;
}

/** A stage that the panel does not know goes by its own name. */
export function nameSteps(
  stages: readonly BossStage[],
  known: Readonly<Record<string, { step: string }>>,
): string[] {
  return stages.map(
    ({ id, displayName }, place) => ownEntry(known, id)?.step ?? (displayName || `阶段${place + 1}`),
  );
}

/** `marks` are further attributes of the steps. */
export function renderStageRoute(
  name: string,
  labels: readonly string[],
  active: number,
  marks: readonly Markup[] = [],
): Markup {
  const steps = labels.map((label, place) =>
    place === active
      ? html`<li class="is-active" aria-current="step"${marks[place]}><span>${label}</span></li>`
      : html`<li class="${place < active ? 'is-complete' : 'is-upcoming'}"${marks[place]}><span>${label}</span></li>`,
  );
  return html`<ol class="boss-route" aria-label="${name}">${steps}</ol>`;
}
