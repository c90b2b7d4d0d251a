// `VeskLoginCard`: all that the rest of the page knows of login cards. Its questions are asked of the loaded card.
import type { JsonRecord } from '../../game/base/json.ts';
import { getPayloadCharacterCards } from '../../game/login-card/characters.ts';
import * as competition from '../../game/login-card/competition.ts';
import {
  COMPETITION_CARD_MAX_CHARACTERS,
  isCompetitionRosterComplete,
  LOGIN_CARD_MAX_CHARACTERS,
} from '../../game/login-card/limits.ts';
import {
  buildEmbeddablePayload,
  LOGIN_CARD_SCHEMA,
  sanitizeLoginCardPayload,
} from '../../game/login-card/payload.ts';
import { POINTS_COMPETITION_MAX_DRAWS } from '../../game/login-card/points-terms.ts';
import type { LoginCardPayload } from '../../game/login-card/types.ts';
import { publish } from '../../game/registry/namespaces.ts';
import { storagePorts } from '../page/storage-notice.ts';
import { beforePageGoes } from '../platform/pause.ts';
import { runAdminLoginCardMaintenance, setAdminCharacterLimit, unlockAdminMode } from './card/admin-mode.ts';
import { hasAuthenticatedAdminSession } from './card/admin-session.ts';
import { exportCurrentLoginCard } from './card/export.ts';
import { cardManager } from './card/manager-port.ts';
import { setVelinActivitySummary } from './card/night-summary.ts';
import { addCharacterExportPayload } from './card/store-character.ts';
import {
  isEntryReady,
  isRuntimeReady,
  resumeEntry,
  showLoginGate,
  startLoginGate,
  syncEntryReady,
  syncRuntimeReady,
} from './gate/gate.ts';
import { openSupportPayment, SUPPORT_PROMPT_LOGIN_MILESTONES } from './gate/support-prompt.ts';
import { bindWaysIn } from './gate/ways.ts';
import { createLoginCard } from './issuing/orders.ts';
import { ensureRankedCharacterAssessment } from './server/assessment.ts';
import {
  registerPointsCompetitionProfile,
  requestPointsCompetitionDraw,
  syncPointsCompetitionCardFromServer,
} from './server/competition.ts';
import {
  type CompetitionAction,
  type CompetitionServerResult,
  requestPointsCompetitionServer,
} from './server/competition-requests.ts';
import {
  ensureCurrentServerIdentity,
  getCurrentServerIdentity,
  getRankedAccessToken,
} from './server/identity.ts';
import { recordCurrentLoginEntry } from './server/sync.ts';
import { dispatchAuthChanged, dispatchCharactersImported } from './session/news.ts';
import {
  characterLimit,
  getNickname,
  hasAdminSession,
  hasLogin,
  isAdmin,
  loadedCard,
  persistWhatWaits,
  restoreSession,
  session,
} from './session/session.ts';
import { findLeftCharacters } from './session/unsent.ts';
import { setGateStatus, setManagerStatus } from './status-lines.ts';

/**
 * Publishes one object through which the rest of the page questions the loaded card and starts
 * actions on it. The object exists as soon as the module is loaded, but the stored session comes
 * back and the gate is set up only in `initialize`. Questions wrapped in `ofLoadedCard` look the
 * card up at each call, so their answers follow a change of card. `initialize` restores first,
 * then binds, then sends news, and resumes the entry last.
 */
const AI_LOCK_MESSAGE = '获取登录卡后才能用哦';

/**
 * Shared by all calls of `initialize`, so that controls are bound and the login is recorded once
 * per page load.
 */
let initialized = false;

/**
 * Callers reach these members by key, and some keys differ from the function behind them, such as
 * `getServerIdentity` for `getCurrentServerIdentity`. Renaming a function inside must leave its
 * key alone.
 */
export const LoginCardModule = {
  namespace: 'VeskLoginCard',
  /** Tells the entry that the module is there. */
  version: 'V3.0',
  initialize,
  hasLogin,
  showLoginGate,
  openSupportPayment,
  requireAiLogin,
  getNickname,
  getServerIdentity: getCurrentServerIdentity,
  ensureServerIdentity: ensureCurrentServerIdentity,
  getPayload: ofLoadedCard((card) => card && buildEmbeddablePayload(card, Date.now(), hasAdminSession())),
  getCharacterCards: ofLoadedCard(getPayloadCharacterCards),
  isCompetitionCard: ofLoadedCard(competition.isCompetitionPayload),
  getCompetitionInfo: ofLoadedCard(competition.getCompetitionInfo),
  getCompetitionIdentity: ofLoadedCard(competition.getCompetitionIdentity),
  getRankedAccessToken,
  isPointsCompetitionCard: ofLoadedCard(competition.isPointsCompetitionCard),
  isPointsEligibleLoginCard: ofLoadedCard(competition.isPointsEligibleLoginCard),
  usesLegacyCompetitionRoster: ofLoadedCard(competition.usesLegacyCompetitionRoster),
  canJoinPointsRoom: ofLoadedCard(competition.canJoinPointsRoom),
  getCompetitionStage: ofLoadedCard(competition.getCompetitionStage),
  getCompetitionGroup: ofLoadedCard(competition.getCompetitionGroup),
  getCompetitionCardType: ofLoadedCard(competition.getCompetitionCardType),
  getPointsCompetitionDrawCount: ofLoadedCard(competition.getPointsCompetitionDrawCount),
  getPointsCompetitionDrawLimit: ofLoadedCard(competition.getPointsCompetitionDrawLimit),
  getPointsCompetitionDrawRemaining: ofLoadedCard(competition.getPointsCompetitionDrawRemaining),
  // Formal rooms are open whatever card is loaded, even with none. Points rooms have their own
  // question, `canJoinPointsRoom`, which does look at the card.
  canCreateFormalRoom: () => true,
  canJoinFormalRoom: () => true,
  getCompetitionCharacterCount: ofLoadedCard((card) => card?.characters.length ?? 0),
  isCompetitionRosterComplete: ofLoadedCard((card) => isCompetitionRosterComplete(card, hasAdminSession())),
  getCharacterLimit: characterLimit,
  isAdmin,
  canAdminEditCompetitionCard: ofLoadedCard((card) => isAdmin() && competition.isCompetitionPayload(card)),
  setAdminCharacterLimit,
  runAdminLoginCardMaintenance,
  syncPointsCompetitionCardFromServer,
  setVelinActivitySummary,
  registerPointsCompetitionProfile,
  requestPointsCompetitionDraw,
  requestPointsCompetitionServer: requestForAnyCard,
  ensureRankedCharacterAssessment,
  addCharacterExportPayload,
  // Looks the method up on `cardManager` at each call, so it uses what the port holds then and not
  // what it held when this object was built.
  editLoginCardCharacterPanel: (characterId: string) => cardManager.editLoginCardCharacterPanel(characterId),
  unlockAdminMode,
  hasAuthenticatedAdminSession,
  createLoginCard,
  exportCurrentLoginCard,
  syncEntryReady,
  syncRuntimeReady,
  isEntryReady,
  isRuntimeReady,
  constants: {
    LOGIN_CARD_SCHEMA,
    LOGIN_CARD_MAX_CHARACTERS,
    COMPETITION_CARD_MAX_CHARACTERS,
    POINTS_COMPETITION_MAX_DRAWS,
    SUPPORT_PROMPT_LOGIN_MILESTONES,
    AI_LOCK_MESSAGE,
  },
};

// Callers may find the object before `initialize` has run; an answer given that early does not yet
// rest on the session that `initialize` restores.
publish('VeskLoginCard', LoginCardModule);

function initialize(): void {
  // The flag is set before the work, so a call made from within one of the steps below also
  // returns here.
  if (initialized) return;
  initialized = true;
  // Has to be first: the gate, the login checks and the points check below all depend on the
  // session it brings back.
  restoreSession();
  beforePageGoes(persistWhatWaits);
  // The storage notice asks through this port and needs no import of login cards. The card is
  // looked up when the question comes, not now.
  storagePorts.findLeftCharacters = () => findLeftCharacters(loadedCard());
  startLoginGate();
  bindWaysIn();
  // Sent on each start, also without a login, so that listeners learn either state. The news of
  // characters follows only when somebody is logged in.
  dispatchAuthChanged();
  if (hasLogin()) dispatchCharactersImported();
  // A card that is loaded but still waits at the gate is not recorded here. The request is not
  // awaited, so a slow server does not hold up the start.
  if (hasLogin() && session.gateDismissed) void recordCurrentLoginEntry();
  // Another device may have drawn since the tab was left.
  if (competition.isPointsCompetitionCard(loadedCard()))
    void syncPointsCompetitionCardFromServer({ status: false });
  // Comes after the binding and the news, so the entry goes on with working controls. The server
  // requests begun above may still be under way.
  resumeEntry();
}

/** Whether the AI may be used; if not, the player is told why. */
function requireAiLogin({ alert: tells = true } = {}): boolean {
  if (hasLogin()) return true;
  // `{ alert: false }` silences only the dialog; both status lines are written either way. With
  // the dialog, they follow once the player has closed it.
  if (tells) window.alert(AI_LOCK_MESSAGE);
  setGateStatus(AI_LOCK_MESSAGE, 'error-text');
  setManagerStatus(AI_LOCK_MESSAGE, true);
  return false;
}

/** A foreign caller may ask for another card than the loaded one. */
function requestForAnyCard(
  action: CompetitionAction,
  body?: Readonly<JsonRecord>,
  { payload }: { payload?: unknown } = {},
): Promise<CompetitionServerResult> {
  // A foreign payload arrives as `unknown` and is sanitized before use. Without one, `undefined`
  // is passed on and no other card is named.
  const card = payload ? sanitizeLoginCardPayload(payload, Date.now()) : undefined;
  return requestPointsCompetitionServer(action, body, card);
}

/**
 * Turns a question about a card into a method without arguments. With no card loaded the question
 * receives null and has to cope with it, as the character count does by answering 0. Whatever a
 * caller passes in is ignored.
 */
function ofLoadedCard<Answer>(question: (card: LoginCardPayload | null) => Answer): () => Answer {
  return () => question(loadedCard());
}
