// The page's way to the debug views. Their code and styles are fetched when the debug mode opens; until then the
// page stands as it was shipped, with these views empty and out of sight, and whoever only plays pays nothing.
import type { CurrentTask } from '../../../game/life-wheel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { setValue } from '../../page/writes.ts';

type Views = typeof import('./views.ts');

let loading: Promise<Views> | null = null;
let loaded: Views | null = null;

export const renderFlowTree = (): void => show((views) => views.renderFlowTree());
export const renderFlowGraph = (): void => show((views) => views.renderFlowGraph());
export const renderWheelLibrary = (): void => show((views) => views.renderWheelLibrary());

/** Both tools for the current task: which option the next draw brings, and what its options are. */
export const renderDebugForceControl = (task: CurrentTask | null): void =>
  show((views) => views.renderDebugForceControl(task));

/** The option that the next draw must bring, as the text of its index; empty when the weights decide. */
export const readForcedOption = (): string => els.debugForcedOptionSelect?.value ?? '';

export function clearForcedOption(): void {
  setValue(els.debugForcedOptionSelect, '');
}

function show(render: (views: Views) => void): void {
  if (loaded) render(loaded);
  else if (state.debugMode) load().then(render, tellFailure);
}

function load(): Promise<Views> {
  loading ??= import('./views.ts').then((views) => {
    if (!loaded) views.bindDebugTools();
    loaded = views;
    return views;
  });
  return loading;
}

/** The next change of the debug mode tries again. */
function tellFailure(): void {
  loading = null;
  const message = '调试视图没有加载成功。请检查网络，然后关闭并重新启用调试模式。';
  for (const view of [els.flowTree, els.flowGraph, els.wheelLibrary]) if (view) view.textContent = message;
}
