// What the page asks of the login card. The card publishes itself as `VeskLoginCard` once its module has
// loaded; until then, and for a guest, every question here has the answer of "no card".
import { lookUp } from '../../../game/registry/namespaces.ts';

/** A competition card's own data: `name` and `serial` on a classic card, `cardId` and `group` on a points card. */
export interface CompetitionInfo {
  cardType?: 'competition' | 'pointsCompetition';
  cardId?: string;
  competitionId?: string;
  seasonId?: string;
  name?: string;
  group?: string;
  serial?: string;
  ownerSeed?: string;
  drawCount?: number;
  drawLimit?: number;
}

export interface AdminSessionAnswer {
  ok: boolean;
  username?: string;
  reason?: string;
  message?: string;
}

export interface LoginCard {
  /** Present once the real module has loaded. */
  version?: string;
  initialize?(): unknown;
  syncEntryReady?(): void;
  syncRuntimeReady?(): void;
  hasLogin?(): boolean;
  addCharacterExportPayload?(payload: unknown): Promise<{ ok: boolean; message?: string }>;
  isAdmin?(): boolean;
  isCompetitionCard?(): boolean;
  isPointsCompetitionCard?(): boolean;
  isCompetitionRosterComplete?(): boolean;
  getCharacterLimit?(): number;
  getCompetitionCharacterCount?(): number;
  getCompetitionInfo?(): CompetitionInfo | null | undefined;
  getPointsCompetitionDrawLimit?(): number;
  getPointsCompetitionDrawRemaining?(): number | null | undefined;
  hasAuthenticatedAdminSession?(): Promise<AdminSessionAnswer>;
  runAdminLoginCardMaintenance?(): unknown;
  constants?: { POINTS_COMPETITION_MAX_DRAWS?: number };
}

/** The login card as it stands at this moment. */
export const loginCard = (): LoginCard => lookUp('VeskLoginCard') ?? {};

/** Whether the page stands in a competition: by the card, or by the mark that an earlier one has set. */
export function isCompetitionModeActive(): boolean {
  return loginCard().isCompetitionCard?.() === true || document.body.classList.contains('competition-mode');
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskLoginCard: LoginCard;
  }
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    /** The login state, the card or its administrator mode has changed. */
    'vesk-login-card-auth-changed': {
      loggedIn?: boolean;
      mode?: string;
      nickname?: string;
      ownerId?: string;
      characterCount?: number;
      admin?: boolean;
      isAdmin?: boolean;
      competition?: boolean;
      competitionComplete?: boolean;
    };
  }
}
