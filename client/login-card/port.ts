// What the page asks of the login card. The card publishes itself as `VeskLoginCard` once its module has
// loaded; until then, and for a guest, every question here has the answer of "no card".
import type { CompetitionInfo } from '../../game/login-card/types.ts';
import { lookUp } from '../../game/registry/namespaces.ts';
import type { LoginCardModule } from './index.ts';

export interface AdminSessionAnswer {
  ok: boolean;
  username?: string;
  reason?: string;
  message?: string;
}

/** `version` is present once the module has loaded. */
export type LoginCard = Partial<typeof LoginCardModule>;

/** The login card as it stands at this moment. */
export const loginCard = (): LoginCard => lookUp('VeskLoginCard') ?? {};

/** Whether the page stands in a competition: by the card, or by the mark that an earlier one has set. */
export function isCompetitionModeActive(): boolean {
  return loginCard().isCompetitionCard?.() === true || document.body.classList.contains('competition-mode');
}

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskLoginCard: LoginCard;
  }
}

declare module '../platform/page-events.ts' {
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
      competition?: CompetitionInfo | null;
      competitionComplete?: boolean;
    };
  }
}
