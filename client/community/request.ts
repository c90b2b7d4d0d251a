// The one way in which forum, plaza and lobby ask the game server. No time limit, no cache, and no second try but the
// player's own.
import { hashText } from '../../game/base/random.ts';
import { dictionary, nullable, partial, type Shape, text } from '../../game/base/shape.ts';
import { cardHeaders, getCurrentServerIdentity, type ServerIdentity } from '../login-card/server/identity.ts';
import { resolveOfficialApiUrl } from '../platform/app-platform.ts';
import { readJsonRecord } from '../platform/http.ts';
import { sessionStore } from '../platform/storage.ts';

export interface CommunityRequest {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Without one the request is nobody's. */
  identity?: ServerIdentity | null;
  requestId?: string;
  body?: unknown;
  /** Of a switch: how it stood before the player's eyes. From another state the same request is another wish. */
  seenAs?: string | null | undefined;
}

/** The server has answered, and not with what was asked for. */
export class CommunityError extends Error {
  readonly status: number;
  readonly reply: unknown;
  constructor(message: string, status: number, reply?: unknown) {
    super(message);
    this.status = status;
    this.reply = reply;
  }
}

/** A browser's own words for this are English, and differ from one browser to the next. */
const UNREACHABLE = '无法连接服务器，请稍候重试。';
const UNREADABLE = '服务器的回复无法读取，请稍候重试。';

type Attempt = Pick<CommunityRequest, 'requestId' | 'seenAs'>;
const areAttempts = dictionary(partial({ requestId: text, seenAs: nullable(text) }));
const UNANSWERED_KEY = 'vesk-community-unanswered-v1';

/**
 * Writes whose answer never came. Sent again, each goes under its first id, by which the server knows it. The tab keeps
 * them: a phone may drop the page while it waits, and the words are still in their box afterwards.
 */
const unanswered = new Map<string, Attempt>(Object.entries(readUnanswered()));

function readUnanswered(): Record<string, Attempt> {
  const stored = sessionStore.readJson(UNANSWERED_KEY);
  return areAttempts(stored) ? stored : {};
}

const keepUnanswered = (): boolean => sessionStore.writeJson(UNANSWERED_KEY, Object.fromEntries(unanswered));

/** The three clients differ in what they call a failure for which the server gives no reason. */
export function createRequester(describeStatus: (status: number) => string) {
  return async <Reply>(
    path: string,
    isReply: Shape<Reply>,
    request: CommunityRequest = {},
  ): Promise<Reply> => {
    const writing = `${path} ${hashText(JSON.stringify(request.body ?? null))}`;
    const earlier = request.requestId ? unanswered.get(writing) : undefined;
    const { requestId, seenAs } = earlier?.seenAs === request.seenAs ? { ...request, ...earlier } : request;
    if (requestId) {
      unanswered.set(writing, { requestId, seenAs });
      keepUnanswered();
    }
    const response = await send(path, { ...request, ...(requestId && { requestId }) });
    const { status } = response;
    const reply = await readJsonRecord(response);
    if (!response.ok || reply.ok === false) {
      const reason = typeof reply.error === 'string' ? reply.error : '';
      throw new CommunityError(reason || describeStatus(status), status, reply);
    }
    if (!isReply(reply)) throw new CommunityError(UNREADABLE, status, reply);
    if (unanswered.delete(writing)) keepUnanswered();
    return reply;
  };
}

/** A card without an account counts as none. */
export const isSignedIn = (): boolean => getCurrentServerIdentity() !== null;

/** A page that is not served securely has no UUIDs, and each client has its own way to do without. */
export const uuidOr = (substitute: () => string): string => crypto.randomUUID?.() ?? substitute();

async function send(path: string, request: CommunityRequest): Promise<Response> {
  const { method = 'GET', identity = null, requestId, body } = request;
  const headers = new Headers({ Accept: 'application/json', ...cardHeaders(identity) });
  if (requestId) headers.set('X-VESK-Request-ID', requestId);
  if (body !== undefined) headers.set('Content-Type', 'application/json');
  try {
    return await fetch(resolveOfficialApiUrl(path), {
      method,
      headers,
      body: body === undefined ? null : JSON.stringify(body),
      cache: 'no-store',
      credentials: 'same-origin',
    });
  } catch (cause) {
    throw new Error(UNREACHABLE, { cause });
  }
}
