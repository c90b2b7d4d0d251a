// The login gate: it stands before the game until the player has chosen a way in and the wheel can be spun.
import { describeError } from '../../../game/base/errors.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { listen } from '../../platform/page-events.ts';
import { recordCurrentLoginEntry } from '../server/sync.ts';
import { dispatchAuthChanged, dispatchCharactersImported, onSessionChange } from '../session/news.ts';
import {
  beginGuestSession,
  hasEntered,
  hasLogin,
  loadedCard,
  passGate,
  returnToGate,
  session,
} from '../session/session.ts';
import { byId, tellAtGate } from './controls.ts';
import { applyLiteModeLoadPreference } from './lite-mode.ts';
import { type EntryReason, requestRuntime } from './runtime-request.ts';
import { requestFirstCourse } from './tutorial-request.ts';
import {
  clearLoginGateWaitingState,
  setGateOpen,
  setLoginGateWaitingState,
  showWaysOrWelcome,
  tellCardIsRead,
  updateBodyAuthClass,
} from './view.ts';

const NOTICE_LOADS = '正在加载公告，请稍等。';
const DATA_LOADS = '正在加载网站数据，请稍等。';
const WAY_TO_A_CARD =
  '还没有登录卡？点“使用普通登录卡登录”领一张，存好图片后点“使用登录卡登录”选中它。进入后，你的人生和角色都还在。';

/** The wheel can be spun. */
let entryReady = false;
/** Everything has arrived. */
let runtimeReady = false;
/** A card's holder has asked to enter before the notice was ready. */
let isEntryPending = false;
let isRuntimeRequested = false;
/** Why the last request failed; empty when it did not. */
let runtimeError = '';
let hasAskedForTheRest = false;

export const isEntryReady = (): boolean => entryReady;
export const isRuntimeReady = (): boolean => runtimeReady;

export function startLoginGate(): void {
  onSessionChange(renderLoginGate);
  listen('vesk-update-notice-ready', handleEntryReadinessChanged);
  listen('vesk-runtime-entry-ready', handleEntryReadinessChanged);
  listen('vesk-runtime-ready', handleEntryReadinessChanged);
  listen('vesk-runtime-bootstrap-error', ({ error }) => failRequest(error || '未知错误'));
}

/** Who had entered before the page was reloaded is let through again. */
export function resumeEntry(): void {
  if (hasEntered() && isNoticeReady()) requestAppRuntimeBootstrap('restored-entry');
}

/** The critical data is loaded and the wheel page is drawn; the request goes on until the rest has arrived. */
export function syncEntryReady(): void {
  entryReady = true;
  runtimeError = '';
  flushPendingAppEntry('restored-entry');
  renderLoginGate();
}

/** The whole runtime is there. */
export function syncRuntimeReady(): void {
  entryReady = true;
  runtimeReady = true;
  settleRequest();
  flushPendingAppEntry('restored-entry');
  if (hasLogin()) dispatchCharactersImported();
  dispatchAuthChanged();
}

/** Brings the gate back. The game stays loaded, so the next way in is open at once. */
export function showLoginGate(): void {
  returnToGate();
  dispatchAuthChanged();
  if (!hasLogin()) tellAtGate(WAY_TO_A_CARD);
}

/** Whether the gate's controls may be used; if not, the player is asked to wait. */
export function mayProceed(waitingMessage?: string): boolean {
  const isReady = isNoticeReady();
  if (!isReady) setLoginGateWaitingState(waitingMessage);
  return isReady;
}

export function showAppAfterLogin(): void {
  isEntryPending = true;
  if (mayProceed(NOTICE_LOADS)) flushPendingAppEntry('login-card-entry');
}

export function enterGuestMode(): void {
  if (!mayProceed(NOTICE_LOADS)) return;
  beginGuestSession();
  dispatchAuthChanged();
  requestAppRuntimeBootstrap('guest-entry');
}

export function startTutorial(): void {
  if (!mayProceed()) return;
  enter('tutorial-entry');
  requestFirstCourse();
}

function flushPendingAppEntry(reason: EntryReason): void {
  if (!isEntryPending || !isNoticeReady()) return;
  isEntryPending = false;
  enter(reason);
  void recordCurrentLoginEntry();
}

function enter(reason: EntryReason): void {
  passGate();
  requestAppRuntimeBootstrap(reason);
  renderLoginGate();
}

function requestAppRuntimeBootstrap(reason: EntryReason): void {
  if (runtimeReady || isRuntimeRequested) return;
  settleRequest();
  applyLiteModeLoadPreference();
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

/** A start announces the notice on its way. Were a failed one repeated for that news, it would never end. */
function handleEntryReadinessChanged(): void {
  flushPendingAppEntry('restored-entry');
  if (hasEntered() && isNoticeReady() && !runtimeError)
    requestAppRuntimeBootstrap(session.mode === 'guest' ? 'guest-entry' : 'restored-entry');
  renderLoginGate();
}

function renderLoginGate(): void {
  updateBodyAuthClass();
  showWaysOrWelcome();
  const isOpen = hasEntered() && entryReady && isNoticeReady();
  setGateOpen(isOpen);

  const waitsFor = isOpen ? '' : findWaitingMessage();
  if (waitsFor) setLoginGateWaitingState(waitsFor);
  else clearLoginGateWaitingState();
  const hasFailed = hasEntered() && !isOpen && !waitsFor;
  byId('loginCardGateActions')?.setAttribute('data-retry', hasFailed ? session.mode : '');
  if (isOpen || waitsFor) return;

  const card = loadedCard();
  if (hasFailed)
    tellAtGate(
      `网站数据加载失败：${runtimeError.replace(/。$/, '')}。请点击“${nameOfWayTaken()}”重试。`,
      'error-text',
    );
  else if (card) tellCardIsRead(card);
}

/** Empty when it is the player's turn. */
function findWaitingMessage(): string {
  if (!hasEntered()) return isNoticeReady() ? '' : NOTICE_LOADS;
  if (runtimeError) return '';
  return isRuntimeRequested ? DATA_LOADS : '正在等待网站入口准备。';
}

function nameOfWayTaken(): string {
  return { 'login-card': '进入网站', guest: '忘了吧', login: '新手教学' }[session.mode];
}

/** Without a notice on the page the runtime's own readiness counts. */
function isNoticeReady(): boolean {
  return lookUp('VeskUpdateNotice')?.isReady() ?? entryReady;
}
