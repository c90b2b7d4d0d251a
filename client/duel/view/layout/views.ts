// Which pane a phone shows. It all stands on the root element, where the styles read it, so a change of the view
// needs no render. Side by side, the hand is always the left pane and the view names the right one.
import { els } from '../../../page/elements.ts';
import { html, show } from '../../../page/markup.ts';
import { renderCaption } from '../caption.ts';
import { type BattleView, normalizeBattlePaneView } from './panes.ts';
import { type BattleLayout, syncMobileBattleLayout } from './screen.ts';

type PaneMode = 'single' | 'dual' | 'focused';

export function setDuelNativeBattleView(wanted: unknown, { userInitiated = false } = {}): BattleView {
  const view = normalizeBattlePaneView(wanted);
  if (view === 'hand' && userInitiated && isSideways()) setPaneMode('focused');
  showView(view);
  refreshDuelNativeBattleControls();
  return view;
}

export function getPaneMode(): PaneMode {
  if (!isSideways()) return 'single';
  return marks().veskBattlePaneMode === 'focused' ? 'focused' : 'dual';
}

export function setPaneMode(mode: PaneMode): void {
  mark('veskBattlePaneMode', mode);
}

/** Between two panes and one at full width, which is the one that stood on the right. */
export function toggleDuelBattlePaneMode(): PaneMode {
  if (!isSideways()) return 'single';
  setPaneMode(getPaneMode() === 'focused' ? 'dual' : 'focused');
  showView(getRightHandView());
  refreshDuelNativeBattleControls();
  return getPaneMode();
}

/** A battle that comes to the front, and a phone that is turned, start again from the hand. */
export function syncDuelResponsiveBattleLayout({ entering = false } = {}): BattleLayout {
  const previous = marks().veskBattleLayout;
  const layout = syncMobileBattleLayout(document.documentElement);
  const startsOver = entering || (previous !== undefined && previous !== layout);
  if (layout === 'landscape-dual') {
    setPaneMode(startsOver ? 'dual' : getPaneMode());
    showView(getPaneMode() === 'dual' ? getRightHandView() : getDuelNativeBattleView());
  } else {
    setPaneMode('single');
    showView(startsOver ? 'hand' : getDuelNativeBattleView());
  }
  refreshDuelNativeBattleControls();
  return layout;
}

/** The markup of the bar never changes; this says on it what is shown. */
export function refreshDuelNativeBattleControls(): void {
  for (const tab of findAll('[data-duel-native-view]')) {
    const isShown = tab.dataset.duelNativeView === getDuelNativeBattleView();
    tab.classList.toggle('active', isShown);
    tab.setAttribute('aria-selected', String(isShown));
  }
  const isDual = getPaneMode() !== 'focused';
  for (const toggle of findAll('[data-duel-pane-mode-toggle]')) {
    toggle.toggleAttribute('hidden', !isSideways());
    if (toggle.getAttribute('aria-pressed') === String(isDual)) continue;
    const spoken = isDual ? '放大当前右侧信息栏' : '恢复手牌与辅助信息双栏';
    show(toggle, renderCaption(html`${isDual ? '放大右栏' : '恢复双栏'}`, spoken));
    toggle.setAttribute('aria-pressed', String(isDual));
    toggle.classList.toggle('is-dual', isDual);
  }
}

const marks = (): DOMStringMap => document.documentElement.dataset;
const isSideways = (): boolean => marks().veskBattleLayout === 'landscape-dual';
const findAll = (selector: string) => els.duelBattle?.querySelectorAll<HTMLElement>(selector) ?? [];

function getDuelNativeBattleView(): BattleView {
  return normalizeBattlePaneView(marks().veskNativeBattleView);
}

/** The last view chosen that was not the hand. */
function getDuelAuxiliaryBattleView(): BattleView {
  const view = normalizeBattlePaneView(marks().veskNativeBattleAuxView);
  return view === 'hand' ? 'status' : view;
}

function getRightHandView(): BattleView {
  const view = getDuelNativeBattleView();
  return view === 'hand' ? getDuelAuxiliaryBattleView() : view;
}

function showView(view: BattleView): void {
  mark('veskNativeBattleView', view);
  if (view !== 'hand') mark('veskNativeBattleAuxView', view);
}

/** Every write on the root has the styles of the whole page looked at again. */
function mark(name: string, value: string): void {
  if (marks()[name] !== value) marks()[name] = value;
}
