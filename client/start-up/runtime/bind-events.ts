// Every control of the page meets its handler here, subject by subject. The order counts where two subjects
// listen to the same event; a new subject takes its place in the list.
import { els } from '../../page/elements.ts';
import { bindLayers } from '../../page/layers.ts';
import { bindTabs } from '../../page/tabs.ts';
import { listen } from '../../platform/page-events.ts';
import { bindDraws, bindExports, bindLog, bindRunModes } from '../../wheel/controls.ts';
import { initializeMobileTopbarBehavior } from '../../wheel/page/render.ts';
import { syncPlayMode } from '../../wheel/page/settings/modes.ts';
import { bindTaskView } from '../../wheel/page/tasks/task-view.ts';
import { bindUpdateNoticeEvents } from '../update-notice/runtime-half.ts';

const subjects: readonly (() => void)[] = [
  initializeMobileTopbarBehavior,
  bindTaskView,
  bindTabs,
  bindRunModes,
  bindDraws,
  bindExports,
  bindLayers,
  bindUpdateNoticeEvents,
  bindPageNews,
  bindLog,
];

/** Without these the game cannot be played, so the start-up fails and says which one is missing. */
const required = [
  'restartBtn',
  'drawBtn',
  'runAllBtn',
  'nextBtn',
  'downloadMdBtn',
  'exportBtn',
  'resultLog',
] as const;

/** Binds all or nothing: a start-up that is repeated after a missing element binds no control twice. */
export function bindEvents(): void {
  for (const name of required) if (!els[name]) throw new Error(`The page lacks the element ${name}.`);
  for (const bind of subjects) bind();
}

function bindPageNews(): void {
  listen('vesk-login-card-auth-changed', syncPlayMode);
}
