// What online play asks of the login card. For a guest every answer is no.
import { loginCard } from '../login-card/port.ts';
import { TOKEN_HEADER } from '../login-card/server/transport.ts';

export const isCompetitionLoginCard = (): boolean => loginCard().isCompetitionCard?.() === true;

/** Whether its characters are drawn on the wheel, for so many draws. */
export const hasDraws = (): boolean => loginCard().isPointsCompetitionCard?.() === true;

export function isPointsEligibleLoginCard(): boolean {
  return (
    loginCard().isPointsEligibleLoginCard?.() === true || loginCard().isPointsCompetitionCard?.() === true
  );
}

export function getRankedLoginCardAccessToken(): string {
  return (
    loginCard().getRankedAccessToken?.() ||
    loginCard().getServerIdentity?.()?.accessToken ||
    ''
  ).trim();
}

/** Nothing for a card without an account. */
export function eventCenterRequestHeaders(): Record<string, string> | undefined {
  const { cardId, accessToken } = loginCard().getServerIdentity?.() ?? {};
  if (!cardId || !accessToken) return undefined;
  return {
    Accept: 'application/json',
    'X-VESK-Login-Card-Id': cardId,
    [TOKEN_HEADER]: accessToken,
  };
}
