// What the page knows as the login card. Nobody can hold a card yet, so every question about one has the
// answer of a player without a card; the gate and its guests are real.
import { publish } from '../../../game/registry/namespaces.ts';
import {
  isEntryReady,
  isRuntimeReady,
  showLoginGate,
  startLoginGate,
  syncEntryReady,
  syncRuntimeReady,
} from '../gate/gate.ts';
import { hasAuthenticatedAdminSession } from './admin-session.ts';

const LOGIN_CARD_MAX_CHARACTERS = 15;
const POINTS_COMPETITION_MAX_DRAWS = 60;

let initialized = false;

export const LoginCardModule = {
  namespace: 'VeskLoginCard',
  /** Tells the entry that the module is there. */
  version: 'V3.0',
  initialize(): void {
    if (initialized) return;
    initialized = true;
    startLoginGate();
  },
  showLoginGate,
  syncEntryReady,
  syncRuntimeReady,
  isEntryReady,
  isRuntimeReady,
  hasAuthenticatedAdminSession,

  hasLogin: () => false,
  getNickname: () => '',
  isAdmin: () => false,
  isCompetitionCard: () => false,
  isPointsCompetitionCard: () => false,
  isCompetitionRosterComplete: () => false,
  getCompetitionInfo: () => null,
  getCompetitionCharacterCount: () => 0,
  getCharacterLimit: () => LOGIN_CARD_MAX_CHARACTERS,
  getPointsCompetitionDrawLimit: () => POINTS_COMPETITION_MAX_DRAWS,
  getPointsCompetitionDrawRemaining: () => null,
  runAdminLoginCardMaintenance() {
    window.alert('请先用登录卡 PNG 登录，再维护登录卡。');
    return { ok: false, reason: 'login-required' };
  },
  constants: { LOGIN_CARD_MAX_CHARACTERS, POINTS_COMPETITION_MAX_DRAWS },
};

publish('VeskLoginCard', LoginCardModule);
