// The forum's requests. A card without an account counts as signed out here: the forum never makes one.
import { messageOf } from '../../../game/base/errors.ts';
import type { ShapeOf } from '../../../game/base/shape.ts';
import { isForumReply } from '../../../game/community/forum.ts';
import { getCurrentServerIdentity } from '../../login-card/server/identity.ts';
import { els } from '../../page/elements.ts';
import { writeStatus } from '../../page/status-line.ts';
import { deliver, type Texts } from '../drafts.ts';
import { type CommunityRequest, createRequester, isSignedIn, uuidOr } from '../request.ts';

export type ForumReply = ShapeOf<typeof isForumReply>;

/** Also the place of what is typed and not sent yet. */
export const FORUM_PATH = '/api/debate-forum/';

const request = createRequester((status) => `请求失败（${status}）`);

export const read = (path: string): Promise<ForumReply> =>
  request(FORUM_PATH + path, isForumReply, { identity: getCurrentServerIdentity() });

/** Undefined when it has failed; the status line then says why. */
export function post(path: string, body: unknown, seenAs?: string | null): Promise<ForumReply | undefined> {
  return write(path, { method: 'POST', body, seenAs, requestId: uuidOr(() => String(Date.now())) });
}

/** These words are kept at their address until they have arrived there. */
export const postWords = (path: string, words: Texts): Promise<ForumReply | undefined> =>
  deliver(FORUM_PATH + path, words, () => post(path, words));

export const erase = (path: string): Promise<ForumReply | undefined> => write(path, { method: 'DELETE' });

/** Tells a guest why he cannot write. */
export function mayWrite(): boolean {
  if (!isSignedIn()) tell('请先使用服务器登录卡登录后再进行这项操作。', true);
  return isSignedIn();
}

export function tell(message: string, isError = false): void {
  writeStatus(els.debateForumStatus, message, isError);
  els.debateForumStatus?.classList.toggle('error', isError);
}

async function write(path: string, writing: CommunityRequest): Promise<ForumReply | undefined> {
  if (!mayWrite()) return undefined;
  try {
    const identity = getCurrentServerIdentity();
    const reply = await request(FORUM_PATH + path, isForumReply, { ...writing, identity });
    // Or whoever tries again and succeeds would still read that he has failed.
    if (els.debateForumStatus?.classList.contains('error')) tell('');
    return reply;
  } catch (error) {
    tell(messageOf(error), true);
    return undefined;
  }
}
