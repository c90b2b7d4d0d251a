// `VeskLoginCard`: all that the rest of the page knows of login cards. Its questions are asked of the loaded card.
import { getPayloadCharacterCards } from '../../../game/login-card/characters.ts';
import * as competition from '../../../game/login-card/competition.ts';
import {
  COMPETITION_CARD_MAX_CHARACTERS,
  isCompetitionRosterComplete,
  LOGIN_CARD_MAX_CHARACTERS,
} from '../../../game/login-card/limits.ts';
import { buildEmbeddablePayload, LOGIN_CARD_SCHEMA } from '../../../game/login-card/payload.ts';
import { POINTS_COMPETITION_MAX_DRAWS } from '../../../game/login-card/points-terms.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import {
  isEntryReady,
  isRuntimeReady,
  resumeEntry,
  showLoginGate,
  startLoginGate,
  syncEntryReady,
  syncRuntimeReady,
} from '../gate/gate.ts';
import { dispatchAuthChanged, dispatchCharactersImported } from '../session/news.ts';
import {
  characterLimit,
  getNickname,
  hasAdminSession,
  hasLogin,
  isAdmin,
  loadedCard,
  restoreSession,
} from '../session/session.ts';
import { setGateStatus, setManagerStatus } from '../status-lines.ts';
import { hasAuthenticatedAdminSession } from './admin-session.ts';

/**
 * Gathers session, gate and competition rules in one object and publishes it under
 * `VeskLoginCard`. Questions wrapped by `ofLoadedCard` read the session's card at the moment they
 * are asked, so an answer may change between two calls, and the wrapped function has to cope with
 * null. Publishing happens while the module loads; the session comes back and the gate starts only
 * when `initialize` is called.
 */
const AI_LOCK_MESSAGE = '获取登录卡后才能用哦';
const SUPPORT_PROMPT_LOGIN_MILESTONES = [10, 30, 70] as const;

let initialized = false;

export const LoginCardModule = {
  namespace: 'VeskLoginCard',
  /** Tells the entry that the module is there. */
  version: 'V3.0',
  initialize,
  hasLogin,
  showLoginGate,
  requireAiLogin,
  getNickname,
  getPayload: ofLoadedCard((card) => card && buildEmbeddablePayload(card, Date.now(), hasAdminSession())),
  getCharacterCards: ofLoadedCard(getPayloadCharacterCards),
  isCompetitionCard: ofLoadedCard(competition.isCompetitionPayload),
  getCompetitionInfo: ofLoadedCard(competition.getCompetitionInfo),
  getCompetitionIdentity: ofLoadedCard(competition.getCompetitionIdentity),
  getRankedAccessToken: ofLoadedCard((card) => card?.serverAccount?.accessToken ?? ''),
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
  // Constant answers that hold with no card loaded as well, unlike `canJoinPointsRoom`, which is
  // put to the card.
  canCreateFormalRoom: () => true,
  canJoinFormalRoom: () => true,
  getCompetitionCharacterCount: ofLoadedCard((card) => card?.characters.length ?? 0),
  isCompetitionRosterComplete: ofLoadedCard((card) => isCompetitionRosterComplete(card, hasAdminSession())),
  getCharacterLimit: characterLimit,
  isAdmin,
  canAdminEditCompetitionCard: ofLoadedCard((card) => isAdmin() && competition.isCompetitionPayload(card)),
  runAdminLoginCardMaintenance() {
    window.alert('请先用登录卡 PNG 登录，再维护登录卡。');
    return { ok: false, reason: 'login-required' };
  },
  hasAuthenticatedAdminSession,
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

publish('VeskLoginCard', LoginCardModule);

function initialize(): void {
  if (initialized) return;
  // Set before the work, so that a listener calling `initialize` again while the events below go
  // out returns at once and starts no second gate.
  initialized = true;
  // The session has to come back first: `hasLogin` below decides by it whether characters are
  // announced, and whoever hears the auth event may ask for the card.
  restoreSession();
  startLoginGate();
  dispatchAuthChanged();
  if (hasLogin()) dispatchCharactersImported();
  resumeEntry();
}

/** Whether the AI may be used; if not, the player is told why. */
function requireAiLogin({ alert: tells = true } = {}): boolean {
  if (hasLogin()) return true;
  // `alert: false` silences the dialog alone; both status lines still show the refusal.
  if (tells) window.alert(AI_LOCK_MESSAGE);
  setGateStatus(AI_LOCK_MESSAGE, 'error-text');
  setManagerStatus(AI_LOCK_MESSAGE, true);
  return false;
}

/**
 * `LoginCardModule` can call this while it is being built because function declarations are
 * hoisted. No card is read then: the returned function calls `loadedCard` each time. A card held
 * here would go on answering after the player had switched to another.
 */
function ofLoadedCard<Answer>(question: (card: LoginCardPayload | null) => Answer): () => Answer {
  return () => question(loadedCard());
}
