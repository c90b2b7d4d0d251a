// The ways through the gate, and what each of its controls does.
import { messageOf } from '../../../game/base/errors.ts';
import { getCompetitionIdentity } from '../../../game/login-card/competition.ts';
import { SEASON_2_COMPETITION_NAME } from '../../../game/login-card/points-terms.ts';
import type { CompetitionIdentity } from '../../../game/login-card/types.ts';
import { deployment } from '../../platform/deployment.ts';
import { announce } from '../../platform/page-events.ts';
import { supportsManagedLoginCardImport } from '../files/phone-library.ts';
import type { CardStorageResult } from '../files/types.ts';
import { issueRegularCard, issueSeasonCard } from '../issuing/orders.ts';
import { dispatchAuthChanged, dispatchCharactersImported } from '../session/news.ts';
import { beginCardSession, persistSession, session } from '../session/session.ts';
import { byId, failAtGate, inputById, onPress, tellAtGate } from './controls.ts';
import { enterGuestMode, mayProceed, showAppAfterLogin, showLoginGate, startTutorial } from './gate.ts';
import { bindLibrary, closeLoginCardLibrary, openLoginCardLibrary } from './library.ts';
import { bindLiteToggles } from './lite-mode.ts';
import { promptCompetitionGroup, promptCompetitionSignature } from './profile-dialogs.ts';
import { handleLoginFile, takePickedFile } from './read-card.ts';
import { bindSupportPrompt, closeSupportPayment, isSupportPromptOnTop } from './support-prompt.ts';

/**
 * Ties the gate's buttons to their actions and carries out the ones that issue or choose a card.
 * Choosing a card and issuing one both ask `mayProceed` first, and the two issuing buttons also go
 * through `bindCounter`, which holds off a second request while one runs. The regular card is only
 * handed over as a file, with which the player then logs in; the season card becomes the session
 * at once and leads straight into the game. Bind once per page, since another call would create
 * fresh busy flags and bind the controls again.
 */
export function bindWaysIn(): void {
  onPress('loginCardUseBtn', chooseCard);
  onPress('loginCardManagedReadBtn', () => openLoginCardLibrary().catch(failAtGate('读取软件登录卡失败。')));
  onPress('loginCardGuestBtn', enterGuestMode);
  onPress('loginCardTutorialBtn', startTutorial);
  onPress('loginCardEnterBtn', showAppAfterLogin);
  onPress('loginCardSwitchBtn', switchLoginCard);
  onPress('loginCardReturnBtn', showLoginGate);
  bindCounter('competitionCardAcquireBtn', downloadCurrentPointsCompetitionCard);
  bindCounter('season2CompetitionCardBtn', () =>
    registerSeason2CompetitionCard().catch(failAtGate('第二赛季比赛卡领取失败。')),
  );
  const picker = inputById('loginCardFileInput');
  picker?.addEventListener('change', () => void handleLoginFile(takePickedFile(picker)));
  bindLiteToggles();
  bindLibrary();
  bindSupportPrompt();
  // Before the page's own step back, which would close what lies below these two.
  document.addEventListener('keydown', closeOnEscape, { capture: true });

  const download = byId('androidDownloadBtn');
  if (download && deployment.androidPackage) {
    download.setAttribute('href', deployment.androidPackage);
    download.hidden = false;
  }
}

function chooseCard(): void {
  if (!mayProceed()) return;
  // The picker has to be opened within the press itself, because browsers refuse it without a
  // recent user action; nothing may be awaited before this point.
  if (supportsManagedLoginCardImport()) openLoginCardLibrary().catch(failAtGate('打开登陆卡保存库失败。'));
  else byId('loginCardFileInput')?.click();
}

function switchLoginCard(): void {
  // Only the dismissal is taken back. The loaded card is not touched here, so cancelling the
  // picker leaves it in the session.
  session.gateDismissed = false;
  byId('loginCardFileInput')?.click();
}

/** A button that issues cards serves one request at a time, also when a redraw has enabled it again. */
function bindCounter(id: string, issue: () => Promise<void>): void {
  // Each call has its own flag, so the regular and the season button do not block each other.
  let isBusy = false;
  // The flag decides and the attribute shows it: a redraw may change the attribute without letting
  // a second request through.
  const setBusy = (busy: boolean): void => {
    isBusy = busy;
    byId(id)?.toggleAttribute('disabled', busy);
  };
  onPress(id, async () => {
    // The flag is tested and set with no `await` in between, so a second press cannot slip past
    // it. `finally` then frees the button after a failure as well.
    if (isBusy || !mayProceed()) return;
    setBusy(true);
    await issue().finally(() => setBusy(false));
  });
}

/**
 * Uses only the storage result, for the message, and begins no session. Failures end here, as a
 * status line and an alert, so `bindCounter` sees the promise fulfilled.
 */
async function downloadCurrentPointsCompetitionCard(): Promise<void> {
  tellAtGate('正在生成可参加常规赛季积分赛的普通登录卡。', 'login-card-status-loading');
  try {
    tellAtGate(describeDelivery((await issueRegularCard()).storage));
  } catch (error) {
    const message = messageOf(error, '登录卡生成失败。');
    tellAtGate(message, 'error-text');
    window.alert(message);
  }
}

/**
 * `ok` is tested before `mode`, because a cancelled save must not be described as delivered. The
 * two native modes name the path; any other mode counts as a browser download, where the player
 * has to pick the file himself.
 */
function describeDelivery({ ok, mode, relativePath }: CardStorageResult): string {
  const next = '首次登录登记昵称与属群后即可参加积分赛。';
  if (!ok) return '普通登录卡已生成，但你取消了保存；可重新点击获取。';
  if (mode === 'native-managed')
    return `普通登录卡已保存到相册目录：${relativePath}。后续修改会自动覆写原文件。${next}`;
  if (mode === 'native-internal') return `普通登录卡已保存到软件目录：${relativePath}。${next}`;
  return `普通登录卡已交给浏览器保存；${next}现在点“使用登录卡登录”，选中刚存下的那张图片。`;
}

async function registerSeason2CompetitionCard(): Promise<void> {
  // Both answers are collected before anything is ordered, so leaving either dialog creates no
  // card on the server. The errors thrown here reach the `catch` given in `bindWaysIn`.
  const nickname = await promptCompetitionSignature(SEASON_2_COMPETITION_NAME);
  if (!nickname) throw new Error('登记第二赛季比赛卡必须完成签名。');
  const group = await promptCompetitionGroup();
  if (!group) throw new Error('登记第二赛季比赛卡必须选择所属属群。');
  const { payload, pngBytes, storage } = await issueSeasonCard(nickname, group);
  // The session comes first, since saving it and the news that follow concern the loaded card.
  // `storage.ok` is not asked: the player goes in with the card even if its file was not saved.
  beginCardSession(payload, pngBytes, { fileName: storage.filename, contentUri: storage.contentUri ?? '' });
  persistSession();
  dispatchCharactersImported();
  dispatchAuthChanged();
  tellAtGate('第二赛季标准比赛卡已登记；签名和所属属群已同步。');
  announce('vesk-frostrend-season-2-card-ready', { card: getCompetitionIdentity(payload) });
  showAppAfterLogin();
}

function closeOnEscape(event: KeyboardEvent): void {
  // During text composition Escape belongs to the input method, and a key press that another
  // listener has already used is left alone.
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
  if (!isSupportPromptOnTop()) {
    // The event is not marked as used here, so later listeners still get it, whereas closing the
    // prompt below uses it up.
    closeLoginCardLibrary();
    return;
  }
  event.preventDefault();
  closeSupportPayment();
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-frostrend-season-2-card-ready': { card: CompetitionIdentity | null };
  }
}
