// The whole page, from the store. It keeps nothing of a run itself.
import { night } from '../../../game/expedition/night.ts';
import { getActiveRun, getCardRecord, peekRecord } from '../../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../../game/expedition/records/identity.ts';
import { awaitsSettlement } from '../../../game/expedition/road/settlement.ts';
import { currentNode } from '../../../game/expedition/run/nodes.ts';
import { migrateRunToV2 } from '../../../game/expedition/run/run.ts';
import { LOGIN_NEEDED } from '../../../game/expedition/scenes/start.ts';
import type { VelinLoginIdentity, VelinRun } from '../../../game/expedition/types.ts';
import { els } from '../../page/elements.ts';
import { prefersReducedMotion } from '../../platform/motion.ts';
import { isCinematicShown } from '../cinematic.ts';
import { isModalOpen } from '../dialog/modal.ts';
import { renderBranchOverview } from './branches.ts';
import { showFace } from './frame.ts';
import { renderHud, renderRouteHud } from './hud.ts';
import { renderParty } from './party.ts';
import { showRestingStatus, showStatus } from './status.ts';
import { renderTree } from './tree.ts';

/**
 * Redraws the page from the store, and does nothing until the night's config is there. Face, entry
 * button and status line are drawn with or without a run; the run's own parts need both an
 * identity and a run, which goes through `migrateRunToV2` first. After them, a waiting
 * `pendingFocusNodeId` that names the current node brings the page to that stop in the next frame.
 * That step draws the page again, so the waiting id has to be cleared before it.
 */
export function render(): void {
  if (!night.config) return;
  const identity = getLoginIdentity();
  const run = getActiveRun(identity);
  showFace(run !== null);
  labelWayIn(run);
  if (!identity) showStatus(LOGIN_NEEDED, true);
  else showRestingStatus(tellHolder(identity));
  if (identity && run) renderRun(identity, migrateRunToV2(run));
}

/** Centres the current stop. The keyboard goes there too, unless something covers the page. */
export function focusCurrentNode(): void {
  // Drawn first, so that the button found below belongs to the present state of the run. The tree
  // disables every stop but the current one, which is why `:enabled` finds it.
  render();
  const viewport = els.velinEventTreeViewport;
  const stop = viewport?.querySelector<HTMLElement>('[data-velin-node-id]:enabled');
  if (!viewport || !stop) return;
  const { top, height } = stop.getBoundingClientRect();
  // In a viewport 600 high, a stop of 80 gets a margin of 260; if its top lies 400 below the
  // viewport's, the list scrolls by 140. A stop taller than the viewport gets no margin and is
  // aligned by its top.
  const margin = Math.max(0, (viewport.clientHeight - height) / 2);
  viewport.scrollBy({
    top: top - viewport.getBoundingClientRect().top - margin,
    behavior: prefersReducedMotion() ? 'instant' : 'smooth',
  });
  // The microtask runs after the code now running has finished, so a dialog opened by that code is
  // noticed. `preventScroll` keeps the focus from making a jump of its own during the scroll.
  queueMicrotask(() => isCovered() || stop.focus({ preventScroll: true }));
}

const isCovered = (): boolean => isModalOpen() || isCinematicShown();

function renderRun(identity: VelinLoginIdentity, run: VelinRun): void {
  renderHud(identity, run);
  els.velinRunSurface?.classList.toggle('has-active-encounter', run.activeEncounter !== null);
  renderParty(run);
  renderRouteHud(run);
  renderBranchOverview(run);
  renderTree(run);
  // While something covers the page the id stays as it is, and a later drawing can still honour
  // it.
  if (night.pendingFocusNodeId !== currentNode(run)?.id || isCovered()) return;
  requestAnimationFrame(() => {
    // A dialog may have opened since; then the stop waits for the next drawing.
    if (isCovered()) return;
    // Cleared before the call: `focusCurrentNode` renders, and with the id still set each drawing
    // would ask for another in the next frame.
    night.pendingFocusNodeId = '';
    focusCurrentNode();
  });
}

function labelWayIn(run: VelinRun | null): void {
  const duringRun = run?.activeEncounter ? '返回进行中的战斗' : '定位当前节点';
  // Settlement comes before a battle in the choice of words, and without a run the button offers
  // the way in.
  const label = run ? (awaitsSettlement(run) ? '进入结算' : duringRun) : '进入维林事变';
  els.velinEnterBtn?.replaceChildren(label);
  els.velinEnterBtn?.setAttribute('aria-label', label);
}

/** A card that is seen for the first time gets its record here. */
function tellHolder(identity: VelinLoginIdentity): string {
  const record = peekRecord(identity) ?? getCardRecord(identity);
  const card = identity.cardType === 'competition' ? '比赛卡' : '登录卡';
  return `${identity.nickname} · ${card}；首次演出${record?.introSeen ? '已完成' : '尚未播放'}。`;
}
