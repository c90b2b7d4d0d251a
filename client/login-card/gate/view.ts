// What the gate shows: the ways in or the welcome, whether one has to wait, and the marks on the page's body.
import {
  getPointsCompetitionDrawRemaining,
  isPointsCompetitionCard,
} from '../../../game/login-card/competition.ts';
import { isCompetitionRosterComplete } from '../../../game/login-card/limits.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { html, show } from '../../page/markup.ts';
import { characterLimit, hasAdminSession, hasLogin, loadedCard, session } from '../session/session.ts';
import { byId, tellAtGate } from './controls.ts';

/** What rests while the player waits. */
const ENTRY_CONTROLS = [
  'competitionCardAcquireBtn',
  'loginCardUseBtn',
  'loginCardTutorialBtn',
  'loginCardEnterBtn',
  'loginCardGuestBtn',
  'loginLiteModeLoadToggle',
  'loginWelcomeLiteModeLoadToggle',
];

/**
 * The loading class is the mark by which `clearLoginGateWaitingState` later recognises a waiting
 * message, so the two must use the same name.
 */
export function setLoginGateWaitingState(message = '正在加载网站资源，请稍等。'): void {
  setControlsDisabled(true);
  tellAtGate(message, 'login-card-status-loading');
}

export function clearLoginGateWaitingState(): void {
  setControlsDisabled(false);
  // A status without the loading class, such as an error told in the meantime, stays readable;
  // only the waiting message gives way to the invitation to choose.
  if (byId('loginCardStatus')?.classList.contains('login-card-status-loading'))
    tellAtGate('请选择登录方式。');
}

/** Only one of them, the gate or the game behind it, takes the keyboard. */
export function setGateOpen(isOpen: boolean): void {
  const gate = byId('loginCardGate');
  // `isOpen` means that the way through is open, so the gate is hidden when it is true. A call
  // that changes nothing returns here and leaves the focus where the player has it.
  if (!gate || gate.hidden === isOpen) return;
  const game = document.querySelector<HTMLElement>('.app');
  gate.hidden = isOpen;
  // Has to come before the focus call below, because an inert element cannot take the focus.
  if (game) game.inert = !isOpen;
  // The support prompt may have opened while the game was loading.
  if (!document.body.classList.contains('support-modal-open')) (isOpen ? game : gate)?.focus();
}

export function showWaysOrWelcome(): void {
  // The loaded card alone decides: without one the heading and the actions show, with one the
  // greeting and the welcome. The texts below are filled in only for a card.
  const card = loadedCard();
  for (const id of ['loginCardGateHeading', 'loginCardGateActions'])
    byId(id)?.toggleAttribute('hidden', !!card);
  for (const id of ['loginCardGreeting', 'loginCardWelcome']) byId(id)?.toggleAttribute('hidden', !card);
  if (!card) return;
  const { title, meta } = greet(card);
  show(byId('loginCardWelcomeTitle'), html`${title.map((phrase) => html`<span>${phrase}</span>`)}`);
  show(byId('loginCardWelcomeMeta'), html`${meta}`);
  // Hides the whole label, so that its text does not stay behind without the switch. The choice is
  // offered to competition cards only.
  byId('loginWelcomeLiteModeLoadToggle')?.closest('label')?.toggleAttribute('hidden', !card.competition);
}

export function tellCardIsRead({ competition }: LoginCardPayload): void {
  tellAtGate(
    competition
      ? '比赛卡读取完成。比赛模式默认使用极简模式，可在进入前取消。'
      : '登录卡读取完成。角色池会自动合并卡内角色。',
  );
}

/**
 * Works out each mark afresh from the session and the loaded card, so it can be called after any
 * change and also takes away marks that no longer hold.
 */
export function updateBodyAuthClass(): void {
  const card = loadedCard();
  const isCompetition = card?.competition !== undefined;
  const isPoints = isPointsCompetitionCard(card);
  const isComplete = isCompetitionRosterComplete(card, hasAdminSession());
  // An incomplete competition card is a draft, and with no characters a first draft too. One with
  // 0 characters gets both marks; with 1, and still incomplete, just `competition-draft`.
  const isDraft = isCompetition && !isComplete;
  const marks = {
    'login-card-authenticated': hasLogin(),
    'login-card-guest': session.mode === 'guest',
    'login-card-competition': isCompetition,
    'competition-mode': isCompetition,
    'points-competition-mode': isPoints,
    'competition-draft': isDraft,
    'competition-first-draft': isDraft && card.characters.length === 0,
    'competition-complete': isComplete,
  };
  for (const [name, isOn] of Object.entries(marks)) document.body.classList.toggle(name, isOn);

  // The battle page may not be registered yet, hence the optional call. A competition card is
  // moved off the `custom` page, to `points` or `online` by its kind; other active pages are left
  // alone.
  const battlePage = lookUp('VeskBattlePage');
  if (isCompetition && battlePage?.getBattlePageState().activePage === 'custom')
    battlePage.activateBattlePage(isPoints ? 'points' : 'online', { primeMode: 'online' });
}

/** The title comes in the phrases between which it may break. */
function greet(card: LoginCardPayload): { title: string[]; meta: string } {
  const { nickname, competition, characters } = card;
  if (!competition)
    return { title: ['欢迎你，', `泳者「${nickname}」`], meta: `卡内 ${characters.length} 个角色已导入` };
  // Counts against the limit in force at this moment: 3 characters under a limit of 8 read as 3/8.
  const roster = `比赛卡 ${characters.length}/${characterLimit()} 个角色`;
  if (competition.cardType === 'competition')
    return {
      title: [`欢迎“${competition.name}”的`, `“${competition.serial}”号选手`, `“${nickname}”`],
      meta: `${roster}；进入后将启用比赛模式。`,
    };
  // The return above has dealt with the `competition` type, so what is left has a group, a stage
  // and a draw limit. An empty group or competition name gets a general wording instead.
  const { group, competitionName, stage, drawLimit } = competition;
  const draws = `剩余抽数 ${getPointsCompetitionDrawRemaining(card)}/${drawLimit}`;
  return {
    title: [`欢迎「${nickname}」`, `为「${group || '未选属群'}」`, '而战'],
    meta: `${competitionName || '积分赛'}；赛段：${stage}；${roster}；${draws}。`,
  };
}

function setControlsDisabled(disabled: boolean): void {
  // An id that the page lacks is skipped, so the same list serves pages with fewer controls.
  for (const id of ENTRY_CONTROLS) byId(id)?.toggleAttribute('disabled', disabled);
}
