// A login card for tests of routes that need one.
import { recordOf } from '../../../game/base/json.ts';
import type { TestServer } from './server-fixture.ts';

export interface TestAccount {
  cardId: string;
  token: string;
  /** What the card's page sends with its requests. */
  headers: Record<string, string>;
}

export async function makeAccount(
  server: TestServer,
  wishes: { nickname?: string; cardId?: string; characters?: unknown[] } = {},
): Promise<TestAccount> {
  const { body } = await server.ask('/api/login-cards/create', { nickname: '试卡人', ...wishes });
  if (body.ok !== true) throw new Error(String(body.error));
  const [cardId, token] = [String(recordOf(body.card).cardId), String(body.cardSecret)];
  return { cardId, token, headers: { 'X-VESK-Login-Card-ID': cardId, 'X-VESK-Login-Card-Token': token } };
}
