// What the page is to the night: its storage, its dialogs, the login card and the duel.
import { updateDuelActionAvailability } from '../../game/duel/battle/availability.ts';
import { readDuelCharacterCard } from '../../game/duel/fighters/character-card.ts';
import { isVelinBattle } from '../../game/expedition/battle/scene.ts';
import { connectNight, type NightPorts } from '../../game/expedition/ports.ts';
import { getPayloadCharacterCards } from '../../game/login-card/characters.ts';
import { getCompetitionIdentity, isCompetitionPayload } from '../../game/login-card/competition.ts';
import { lookUp } from '../../game/registry/namespaces.ts';
import { state } from '../../game/state/state.ts';
import { activateBattlePage } from '../duel/battle-page/battle-page.ts';
import { evaluateDuelCharacterCard, getDuelCharacterCards } from '../duel/runtime/pool.ts';
import { clearCurrentDuelBattle, startDuelBattle } from '../duel/runtime/start.ts';
import { syncDuelBattleFocusMode } from '../duel/view/layout/focus.ts';
import { addBattleGuest, type BattleExit } from '../duel/view/places.ts';
import { renderDuelMode } from '../duel/view/schedule.ts';
import { setVelinActivitySummary } from '../login-card/card/night-summary.ts';
import { loginCard } from '../login-card/port.ts';
import { hasLogin, loadedCard } from '../login-card/session/session.ts';
import { els } from '../page/elements.ts';
import { tellOfStorage } from '../page/storage-notice.ts';
import { playCinematic } from './cinematic.ts';
import { askPlayer } from './dialog/ask.ts';
import { refreshLeaderboards } from './leaderboards.ts';
import { getDefaultVelinScoreOutbox } from './score-sync.ts';
import { setMobilePane } from './view/frame.ts';
import { focusCurrentNode, render } from './view/render.ts';
import { showStatus, watchedStore } from './view/status.ts';

/**
 * Connects the game side of the night to the page by handing it storage, dialogs, page actions,
 * the login card and the duel, then registers the way out of the night's battles. Game code calls
 * these ports, which read the current card and battle at each call. LOGIN_CARD, DUEL and
 * TO_THE_LINE are constants declared further down, so this may run only after the module has been
 * evaluated; initialize calls it ahead of its other steps.
 */
export function connectNightPage(): void {
  connectNight({
    store: watchedStore,
    // Two random 32-bit numbers in base 36, joined without padding: 35 and 36 give 'z10', and the
    // longest result has 14 characters. Array.from does the mapping because a typed array's own
    // map would turn the strings back into numbers.
    uniqueText: () => Array.from(crypto.getRandomValues(new Uint32Array(2)), (n) => n.toString(36)).join(''),
    // What a sheet tells of has already happened on the page behind it.
    ask(dialog) {
      render();
      return askPlayer(dialog);
    },
    outbox: getDefaultVelinScoreOutbox(),
    page: {
      showStatus,
      tellOfLostProgress: () => tellOfStorage('night-damaged'),
      render,
      refreshLeaderboards,
      playCinematic,
      focusCurrentNode() {
        // The pane comes first, since an element that is not displayed cannot take focus.
        setMobilePane('map');
        focusCurrentNode();
      },
    },
    loginCard: LOGIN_CARD,
    duel: DUEL,
  });
  // Other battles get undefined, so this guest offers an exit for the night's own.
  addBattleGuest({ exit: (battle) => (isVelinBattle(battle) ? TO_THE_LINE : undefined) });
}

/**
 * Both TO_THE_LINE and the duel port's leaveBattle use this, so the two ways back take the same
 * steps.
 */
function returnToNight(): void {
  syncDuelBattleFocusMode(null);
  activateBattlePage('velin', { primeMode: false });
}

/** A battle of the night can be left for a while, but not thrown away. */
const TO_THE_LINE: BattleExit = {
  label: '返回事件树',
  shortLabel: '事件树',
  allowsReset: false,
  page: 'velin',
  arrive: returnToNight,
};

const LOGIN_CARD: NightPorts['loginCard'] = {
  // Null unless a card is loaded and there is a login. The fields are gathered anew at each call,
  // so a change of card shows at the next one.
  holder() {
    const card = loadedCard();
    if (!card || !hasLogin()) return null;
    return {
      nickname: card.nickname,
      isCompetitionCard: isCompetitionPayload(card),
      competitionCardId: getCompetitionIdentity(card)?.cardId ?? '',
      ownerId: card.ownerId,
      ipDerivedId: card.ipDerivedId,
      winnings: card.activities?.velin,
    };
  },
  characterCards: () =>
    getPayloadCharacterCards(loadedCard()).map((card) => readDuelCharacterCard({ ...card })),
  // The port passes on just whether it worked.
  setVelinActivitySummary: (summary) => setVelinActivitySummary(summary).ok,
};

const DUEL: NightPorts['duel'] = {
  /** The roster must have arrived too: a run keeps the cards with which its squad set out. */
  async ensureRuntime() {
    // allSettled keeps a failed bootstrap, or a missing VeskSite, from rejecting here. The outcome
    // is not read; the check below decides.
    await Promise.allSettled([lookUp('VeskSite')?.requestRuntimeBootstrap({ reason: 'velin-incident' })]);
    // Compared with true because the optional call gives undefined when there is no
    // isRuntimeReady, and that counts as not ready.
    return loginCard().isRuntimeReady?.() === true;
  },
  characterCards: getDuelCharacterCards,
  evaluate: evaluateDuelCharacterCard,
  // `mode` stands before the spread, so a mode inside `start` would take precedence.
  startBattle: (start) => startDuelBattle({ mode: 'solo', ...start }),
  currentBattle: () => state.duelBattle,
  refreshBattle(battle) {
    // Availability is updated before the drawing that follows it.
    updateDuelActionAvailability(battle);
    renderDuelMode();
  },
  showBattle() {
    activateBattlePage('solo', { primeMode: 'solo' });
    renderDuelMode();
    // Scrolling waits until the code now running has finished.
    queueMicrotask(() => els.duelBattle?.scrollIntoView({ block: 'start', behavior: 'instant' }));
  },
  leaveBattle: returnToNight,
  clearBattle: () => void clearCurrentDuelBattle({ activityType: 'velin', render: false }),
};
