// The login gate: it stands before the game until the player has chosen a way in and the wheel can be spun.
import { describeError } from '../../../game/base/errors.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { deployment } from '../../platform/deployment.ts';
import { listen } from '../../platform/page-events.ts';
import { dispatchAuthChanged, dispatchCharactersImported, onSessionChange } from '../session/news.ts';
import { beginGuestSession, hasEntered, hasLogin, returnToGate, session } from '../session/session.ts';
import { type GateStatusStyle, setGateStatus } from '../status-lines.ts';
import { followLibraryAvailability } from './library-availability.ts';
import { applyLiteMode, isLiteModeStored } from './lite-mode.ts';
import { type EntryReason, requestRuntime } from './runtime-request.ts';

const CHOOSE = '请选择登录方式。';
const NOTICE_LOADS = '正在加载公告，请稍等。';
const DATA_LOADS = '正在加载网站数据，请稍等。';
const NOT_OPEN_YET = '本窗口尚未启用，请走“忘了吧”通道。';

/** What rests while the player waits. */
const entryControls = [
  'competitionCardAcquireBtn',
  'loginCardUseBtn',
  'loginCardTutorialBtn',
  'loginCardGuestBtn',
  'loginLiteModeLoadToggle',
];
const waysNotOpenYet = [
  'loginCardUseBtn',
  'loginCardTutorialBtn',
  'competitionCardAcquireBtn',
  'season2CompetitionCardBtn',
];

/** The wheel can be spun. */
let entryReady = false;
/** Everything has arrived. */
let runtimeReady = false;
let isRuntimeRequested = false;
/** Why the last request failed; empty when it did not. */
let runtimeError = '';
let hasAskedForTheRest = false;

export const isEntryReady = (): boolean => entryReady;
export const isRuntimeReady = (): boolean => runtimeReady;

export function startLoginGate(): void {
  followLibraryAvailability();
  onSessionChange(renderLoginGate);
  bindEvents();
  // Who is let through again has no choice to make here: the earlier one stays.
  const liteToggle = findLiteToggle();
  if (hasEntered() && liteToggle) liteToggle.checked = isLiteModeStored();
}

/** Who had entered before the page was reloaded is let through again. */
export function resumeEntry(): void {
  if (hasEntered() && isNoticeReady()) requestAppRuntimeBootstrap('restored-entry');
}

/** The critical data is loaded and the wheel page is drawn; the request goes on until the rest has arrived. */
export function syncEntryReady(): void {
  entryReady = true;
  runtimeError = '';
  renderLoginGate();
}

/** The whole runtime is there. */
export function syncRuntimeReady(): void {
  entryReady = true;
  runtimeReady = true;
  settleRequest();
  if (hasLogin()) dispatchCharactersImported();
  dispatchAuthChanged();
}

/** Brings the gate back. The game stays loaded, so the next way in is open at once. */
export function showLoginGate(): void {
  returnToGate();
  dispatchAuthChanged();
}

function enterGuestMode(): void {
  if (!isNoticeReady()) {
    setLoginGateWaitingState(NOTICE_LOADS);
    return;
  }
  beginGuestSession();
  dispatchAuthChanged();
  requestAppRuntimeBootstrap('guest-entry');
}

function requestAppRuntimeBootstrap(reason: EntryReason): void {
  if (runtimeReady || isRuntimeRequested) return;
  settleRequest();
  applyLiteMode(findLiteToggle()?.checked ?? false);
  const request = requestRuntime(reason);
  isRuntimeRequested = request !== undefined;
  if (!request) runtimeError = '网站数据加载入口暂不可用';
  renderLoginGate();
  request?.catch((error: unknown) => {
    failRequest(describeError(error, '未知错误'));
    askForTheRest(reason);
  });
}

/** Who is in already sees no gate that could offer a retry: what is missing is asked for once more by itself. */
function askForTheRest(reason: EntryReason): void {
  if (!entryReady || hasAskedForTheRest) return;
  hasAskedForTheRest = true;
  requestAppRuntimeBootstrap(reason);
}

function settleRequest(error = ''): void {
  isRuntimeRequested = false;
  runtimeError = error;
}

function failRequest(error: string): void {
  if (runtimeReady) return;
  settleRequest(error);
  renderLoginGate();
}

function renderLoginGate(): void {
  updateBodyAuthClass();
  const gate = byId('loginCardGate');
  if (!gate) return;
  const isOpen = hasEntered() && (entryReady || runtimeReady) && isNoticeReady();
  setGateOpen(gate, isOpen);

  const waitsFor = isOpen ? '' : findWaitingMessage();
  if (waitsFor) setLoginGateWaitingState(waitsFor);
  else clearLoginGateWaitingState();
  if (!isOpen && hasEntered() && runtimeError)
    setStatus(`网站数据加载失败：${runtimeError.replace(/。$/, '')}。请点击“忘了吧”重试。`, 'error-text');
}

/** Only one of them, the gate or the game behind it, takes the keyboard. */
function setGateOpen(gate: HTMLElement, isOpen: boolean): void {
  if (gate.hidden === isOpen) return;
  const game = document.querySelector<HTMLElement>('.app');
  gate.hidden = isOpen;
  if (game) game.inert = !isOpen;
  (isOpen ? game : gate)?.focus();
}

/** Empty when it is the player's turn. */
function findWaitingMessage(): string {
  if (!hasEntered()) return isNoticeReady() ? '' : NOTICE_LOADS;
  if (runtimeError) return '';
  return isRuntimeRequested ? DATA_LOADS : '正在等待网站入口准备。';
}

function setLoginGateWaitingState(message: string): void {
  setControlsDisabled(true);
  setStatus(message, 'login-card-status-loading');
}

function clearLoginGateWaitingState(): void {
  setControlsDisabled(false);
  if (byId('loginCardStatus')?.classList.contains('login-card-status-loading')) setStatus(CHOOSE);
}

function setControlsDisabled(disabled: boolean): void {
  for (const id of entryControls) byId(id)?.toggleAttribute('disabled', disabled);
}

function setStatus(message: string, style?: GateStatusStyle): void {
  // On a short screen the line may lie above the way that was tapped.
  setGateStatus(message, style)?.scrollIntoView?.({ block: 'nearest' });
}

/** Without a notice on the page the runtime's own readiness counts. */
function isNoticeReady(): boolean {
  return lookUp('VeskUpdateNotice')?.isReady() ?? (entryReady || runtimeReady);
}

function updateBodyAuthClass(): void {
  document.body.classList.toggle('login-card-guest', session.mode === 'guest');
}

function bindEvents(): void {
  byId('loginCardGuestBtn')?.addEventListener('click', enterGuestMode);
  byId('loginCardReturnBtn')?.addEventListener('click', showLoginGate);
  for (const id of waysNotOpenYet) byId(id)?.addEventListener('click', () => setStatus(NOT_OPEN_YET));
  byId('loginCardFileInput')?.addEventListener('change', () => setStatus(NOT_OPEN_YET));

  const download = byId('androidDownloadBtn');
  if (download && deployment.androidPackage) {
    download.setAttribute('href', deployment.androidPackage);
    download.hidden = false;
  }

  listen('vesk-update-notice-ready', handleEntryReadinessChanged);
  listen('vesk-runtime-entry-ready', handleEntryReadinessChanged);
  listen('vesk-runtime-ready', handleEntryReadinessChanged);
  listen('vesk-runtime-bootstrap-error', ({ error }) => failRequest(error || '未知错误'));
}

/** A start announces the notice on its way. Were a failed one repeated for that news, it would never end. */
function handleEntryReadinessChanged(): void {
  if (hasEntered() && isNoticeReady() && !runtimeError) requestAppRuntimeBootstrap('guest-entry');
  renderLoginGate();
}

const byId = (id: string): HTMLElement | null => document.getElementById(id);

function findLiteToggle(): HTMLInputElement | null {
  return document.querySelector<HTMLInputElement>('input#loginLiteModeLoadToggle');
}
