// The lobby of own characters, `VeskOcPlatform`. It asks the server nothing until its view is shown.
import { LIMITS } from '../../../game/community/limits.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { listen } from '../../platform/page-events.ts';
import { limitField } from '../controls.ts';
import { keepDraftsIn } from '../draft-forms.ts';
import { settleCompletedOCChallenge } from './challenge-duel.ts';
import { showDetail } from './detail.ts';
import { forgetReactions } from './interactions.ts';
import { chooseRanking, rankingTabs, refreshLobby } from './lists.ts';
import {
  publishSelectedCharacter,
  showPublicTexts,
  syncPublishButton,
  syncPublishCharacters,
  tellBeforePublishing,
} from './publishing.ts';
import { createRefreshCoordinator } from './refresh-coordinator.ts';

/**
 * Connects the lobby's controls and the page's events to the functions of the modules beside it,
 * and publishes one object through which the lobby can be started. Publishing happens as soon as
 * the module loads; field limits and listeners come with `initialize`. From then on clicks and
 * changes lead to publishing, ranking and details, while page events bring the own characters, the
 * remembered likes and the lists up to date.
 */
let initialized = false;

/**
 * These are the same functions the controls call, so a refresh asked for through this object joins
 * one that is already running.
 */
export const OcPlatformModule = {
  namespace: 'VeskOcPlatform',
  version: 'V26.7-r176-oc-lobby-sort-ranking-navigation-20260817-r1',
  status: 'LOCAL_VERTICAL_SLICE',
  initialize,
  refreshLobby,
  syncPublishCharacters,
  createRefreshCoordinator,
};
publish('VeskOcPlatform', OcPlatformModule);

function initialize(): void {
  // The flag is set before any binding, so a second call cannot give a control two handlers.
  if (initialized) return;
  initialized = true;
  limitField(els.ocPublishMessageInput, LIMITS.challengeMessage);
  limitField(els.ocPublishStoryInput, LIMITS.characterStory);
  syncPublishCharacters();
  bindControls();
  followPage();
}

function bindControls(): void {
  onClick(els.ocLobbyRefreshBtn, refreshLobby);
  // No sort order is handed over: `loadList` reads the select itself when its run begins.
  onChange(els.ocLobbySortSelect, refreshLobby);
  onChange(els.ocPublishCharacterSelect, () => {
    syncPublishButton();
    void showPublicTexts();
  });
  keepDraftsIn(els.ocPublishTexts?.parentElement ?? undefined);
  // Whoever goes on writing, or comes next, is not told how the last publishing went.
  els.ocPublishTexts?.addEventListener('input', tellBeforePublishing);
  listen('vesk-login-card-changed', tellBeforePublishing);
  onClick(els.ocPublishBtn, publishSelectedCharacter);
  // The tabs are looked up once, so they must be in the document by now.
  for (const tab of rankingTabs()) onClick(tab, () => chooseRanking(tab));
  openDetailsFrom(els.ocCharacterList, 'data-oc-detail');
  openDetailsFrom(els.ocRankingList, 'data-oc-ranking-target');
}

/**
 * One handler sits on the list, because its rows are replaced at every refresh. `closest` also
 * finds the button when the click lands on a `<span>` inside it.
 */
function openDetailsFrom(list: HTMLElement | undefined, attribute: string): void {
  onClick(list, ({ target }) => {
    const button = target instanceof Element && target.closest<HTMLElement>(`[${attribute}]`);
    return button && showDetail(button.getAttribute(attribute) ?? '', button);
  });
}

function followPage(): void {
  listen('vesk-character-arena-state', ({ activeView }) => {
    if (activeView !== 'lobby') return;
    // A hidden publish form reads no public texts, so the sync is repeated when the lobby is
    // shown.
    syncPublishCharacters();
    void refreshLobby();
  });
  listen('vesk-login-card-auth-changed', () => {
    forgetReactions();
    syncPublishCharacters();
  });
  // A new card's characters may reach the pool after its login.
  listen('vesk-duel-character-pool-changed', syncPublishCharacters);
  listen('vesk-duel-battle-ended', ({ battle }) => void settleCompletedOCChallenge(battle));
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskOcPlatform: typeof OcPlatformModule;
  }
}
