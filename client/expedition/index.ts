// The night joins the page: its document is fetched, its controls are bound, and waiting scores go on their way.
import { messageOf } from '../../game/base/errors.ts';
import { CONFIG_URL, readIncidentConfig } from '../../game/expedition/document/read.ts';
import { VelinIncidentModule as rules } from '../../game/expedition/index.ts';
import { night } from '../../game/expedition/night.ts';
import { peekRecord } from '../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../game/expedition/records/identity.ts';
import { flushScoreRecovery, queueStoredScoreRecovery } from '../../game/expedition/records/ranking-sync.ts';
import { nightStep, shrinkStore } from '../../game/expedition/records/store.ts';
import { shiftCurrentExpeditionRoute } from '../../game/expedition/road/shift.ts';
import { resolveNode } from '../../game/expedition/scenes/resolve-node.ts';
import { abandonCurrentRun, continueCurrentRun, startRunFlow } from '../../game/expedition/scenes/start.ts';
import { publish } from '../../game/registry/namespaces.ts';
import type { BattlePageState } from '../../game/state/duel.ts';
import { els } from '../page/elements.ts';
import { onClick } from '../page/handlers.ts';
import { listen } from '../platform/page-events.ts';
import './bosses/panels.ts';
import { bindCinematic } from './cinematic.ts';
import { refreshLeaderboards } from './leaderboards.ts';
import { connectNightPage } from './ports.ts';
import { velinRenderPerformance } from './view/commit.ts';
import { setMobilePane } from './view/frame.ts';
import { focusCurrentNode, render } from './view/render.ts';
import { showStatus } from './view/status.ts';

export const VelinIncidentModule = Object.assign(rules, { initialize });

let isInitialized = false;
let lastAutoPromptCardKey = '';

/** Once: without its document the night stays closed until the page is loaded again. */
async function initialize(): Promise<void> {
  if (isInitialized) return;
  isInitialized = true;
  connectNightPage();
  await nightStep(shrinkStore);
  try {
    night.config = readIncidentConfig(await fetchDocument());
  } catch (error) {
    return showStatus(`活动规则加载失败：${messageOf(error)}`, true);
  }
  bindControls();
  followPage();
  await nightStep(queueStoredScoreRecovery);
  sendWaitingScores();
  publish('VeskVelinRenderPerformance', velinRenderPerformance);
  render();
}

async function fetchDocument(): Promise<unknown> {
  const response = await fetch(CONFIG_URL, { cache: 'no-store' });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.json();
}

function bindControls(): void {
  onClick(els.velinEnterBtn, continueCurrentRun);
  onClick(els.velinAbandonBtn, abandonCurrentRun);
  onClick(els.velinRouteShiftBtn, shiftCurrentExpeditionRoute);
  onClick(els.velinLeaderboardRefreshBtn, () => refreshLeaderboards());
  onClick(els.velinEventTree, ({ target }) => {
    const stop = target instanceof Element ? target.closest('[data-velin-node-id]:enabled') : null;
    return stop && resolveNode(stop.getAttribute('data-velin-node-id') ?? '');
  });
  for (const tab of els.velinPaneTabs) {
    onClick(tab, () => setMobilePane(tab.dataset.velinMobilePane, { focus: true }));
    // The tab that is not shown is no stop of the Tab key.
    tab.addEventListener('keydown', ({ key }) => {
      if (key === 'ArrowLeft' || key === 'ArrowRight')
        els.velinPaneTabs.find((other) => other !== tab)?.focus();
    });
  }
  bindCinematic();
}

/** Not a battle's progress or its end: the night hears those as one of the duel's scenarios. */
function followPage(): void {
  listen('vesk-battle-page-state', onPageState);
  listen('vesk-login-card-characters-imported', render);
  listen('vesk-login-card-auth-changed', () => {
    render();
    void refreshLeaderboards();
  });
  // The server takes a card's scores only from that card.
  listen('vesk-login-card-changed', sendWaitingScores);
  window.addEventListener('online', sendWaitingScores);
}

function sendWaitingScores(): void {
  flushScoreRecovery({ force: true })
    .then(() => refreshLeaderboards())
    .catch(() => {}); // they stay in the outbox
}

/** A card that has never played is invited, once. */
function onPageState({ activePage }: BattlePageState): void {
  if (activePage !== 'velin') return;
  render();
  void refreshLeaderboards();
  const identity = getLoginIdentity();
  if (!identity) return;
  const record = peekRecord(identity);
  if (record?.activeRun) requestAnimationFrame(focusCurrentNode);
  else if (!record?.introSeen && lastAutoPromptCardKey !== identity.cardKey) {
    lastAutoPromptCardKey = identity.cardKey;
    queueMicrotask(() => void startRunFlow(true));
  }
}
