// The five routes of the night, and what this run has done to it so far.
import { ownEntry } from '../../../game/base/json.ts';
import { nightConfig } from '../../../game/expedition/night.ts';
import { branchConfig } from '../../../game/expedition/road/queue.ts';
import { getCausalKeySummary } from '../../../game/expedition/run/expedition.ts';
import type { VelinRun } from '../../../game/expedition/types.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup } from '../../page/markup.ts';
import { commitVelinHtml } from './commit.ts';

/**
 * Draws the routes and, below them, the aftermath of the run: its milestones, causal clues and
 * boons. Both parts are built as one piece of markup and go to `commitVelinHtml`, which leaves the
 * page alone when the text equals what it last wrote there. Words and tones of a route come from
 * the branch config, while its state comes from the run. The order of the ids here is the order on
 * the page.
 */
const ROUTES = ['outside_guard', 'tahlix_tower', 'fenstrow_rescue', 'ysquell_shadow', 'tahlix_station'];
/**
 * An extra class for the route's code, by state. An available route gets none.
 */
const CODE_LOOKS = { active: 'here', visited: 'ridden', available: '' };

export function renderBranchOverview(run: VelinRun): void {
  const routes = html`<ol class="rows branches">${ROUTES.map((id) => drawBranch(run, id))}</ol>`;
  commitVelinHtml(els.velinBranchOverview, html`${routes}${drawAftermath(run)}`, 'tree');
}

/**
 * Answers undefined for an id that has no branch config, so the texts below can count on a branch.
 */
function drawBranch(run: VelinRun, id: string): Markup | undefined {
  const branch = branchConfig(id);
  if (!branch) return undefined;
  const { code, title, ending, subtitle, objective, tone } = branch;
  const past = run.routeHistory.includes(id) ? 'visited' : 'available';
  // The current route wins over the history: an id that is in `routeHistory` and is ridden now
  // counts as active, not visited. An empty `branchId` falls back to `route`.
  const state = (run.branchId || run.route) === id ? 'active' : past;
  return html`<li class="is-${state} tone-${tone || 'gold'}" title="${objective}" aria-current="${String(state === 'active')}">
    <b class="code ${CODE_LOOKS[state]}">${code}</b><span>${title}</span><small>${ending || subtitle || '分流节点'}</small>
  </li>`;
}

function drawAftermath({ historyRewrite, expedition }: VelinRun): Markup {
  const milestones = Object.keys(historyRewrite.milestones);
  const boons = Object.values(expedition.boons);
  // Boons of 2 and 3 stacks give 5. The starting 0 lets a run without boons show 0 as well.
  const stacks = boons.reduce((sum, boon) => sum + boon.stacks, 0);
  return html`<section class="aftermath" aria-label="行动余波记录">
    <h2>行动余波</h2>
    <p>${Object.keys(historyRewrite.rewrites).length > 0 ? '既定时序已经出现偏移' : '既定时序仍然稳定'}</p>
    <p class="tags">${milestones.length > 0 ? milestones.map(drawMilestone) : html`<span class="none">尚无可确认的因果变化</span>`}</p>
    <p class="help">已带出因果线索 ${getCausalKeySummary(expedition).total} 条 · 持久赐福 ${stacks} 层</p>
    ${boons.length > 0 && html`<p class="tags">${boons.map((boon) => html`<span><b>${Math.max(1, boon.stacks)}</b> ${boon.label || boon.id}</span>`)}</p>`}
  </section>`;
}

function drawMilestone(id: string): Markup {
  // A milestone that the config does not list still appears, with its id as the label.
  const milestone = ownEntry(nightConfig().historyRewrite.milestones, id);
  return html`<span class="done" title="${milestone?.effect}">${milestone?.label || id}</span>`;
}
