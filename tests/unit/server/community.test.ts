// The forum and the story plaza over HTTP.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { recordOf, recordsOf } from '../../../game/base/json.ts';
import { isForumReply, sharesOf } from '../../../game/community/forum.ts';
import { isFeedReply } from '../../../game/community/stories.ts';
import { makeAccount, type TestAccount } from './accounts-fixture.ts';
import { startServer, type TestServer } from './server-fixture.ts';

const FORUM = '/api/debate-forum';
const STORIES = '/api/life-stories';
const TOPIC = {
  title: '题'.repeat(10),
  background: '景'.repeat(20),
  proStatement: '正'.repeat(10),
  conStatement: '反'.repeat(10),
};
const POST = { tag: 'chat', title: '末班车几点', body: '问一下。' };
/**
 * The body is just long enough: 800 characters are accepted, while 799 between two blanks are
 * refused further down, so blanks at the ends do not count.
 */
const STORY = { title: '加班之后', excerpt: '', body: '夜'.repeat(800), kind: 'finalBiography' };

let server: TestServer;
let author: TestAccount;
let other: TestAccount;

beforeEach(async () => {
  server = await startServer();
  author = await makeAccount(server, { nickname: '末班车' });
  other = await makeAccount(server, { nickname: '小票夹' });
});
afterEach(() => server.stop());

/**
 * Without a card no headers are sent, which makes the request that of a guest.
 */
const send = (card: TestAccount | undefined, path: string, body: unknown = {}, method = 'POST') =>
  server.ask(path, body, { method, headers: card?.headers ?? {} });
/**
 * Answers the body without a look at the status. A write that was refused goes unnoticed here and
 * shows in what the test reads later.
 */
const write = async (card: TestAccount, path: string, body?: unknown) => (await send(card, path, body)).body;

/**
 * Passes each reply through the game's own check of its shape, so a reply that the game could not
 * read fails the test at once.
 */
async function readForum(path: string, card?: TestAccount) {
  const { body } = await server.ask(`${FORUM}/${path}`, undefined, { headers: card?.headers ?? {} });
  if (!isForumReply(body)) throw new Error(`unreadable: ${path}`);
  return body;
}

/**
 * Answers a path without `FORUM` in front, as `readForum` adds that itself. `publish` below
 * answers a whole path.
 */
const propose = async () =>
  `topics/${recordOf((await write(author, `${FORUM}/topics`, TOPIC)).topic).topicId}`;
const publish = async (title: string) =>
  `${STORIES}/${recordOf((await write(author, STORIES, { ...STORY, title })).story).storyId}`;

test('votes, comments, replies and likes outlast a restart, and never name a card', async () => {
  const topic = await propose();
  await write(author, `${FORUM}/${topic}/vote`, { side: 'pro' });
  await write(other, `${FORUM}/${topic}/vote`, { side: 'con' });
  // Six more cards against it. With the two above that makes 1 vote for and 7 against.
  for (let voter = 0; voter < 6; voter++)
    await write(await makeAccount(server), `${FORUM}/${topic}/vote`, { side: 'con' });
  const say = (card: TestAccount, body: string) => write(card, `${FORUM}/${topic}/comments`, { body });
  // The blanks are there to be trimmed: the order check joins the bodies and would find them.
  await say(author, ' 一 ');
  const comment = `comments/${(await say(other, '二')).commentId}`;
  await say(author, '三');
  await write(author, `${FORUM}/${comment}/replies`, { body: '不对' });
  // The two likes of `other` come to nothing together, so that the count below is 1, the like of
  // `author`.
  for (const card of [author, other, other]) await write(card, `${FORUM}/${comment}/like`);

  server = await server.restart();
  const [listed] = (await readForum('topics', other)).topics ?? [];
  expect(listed).toMatchObject({ proVotes: 1, conVotes: 7, commentCount: 3, viewerVote: 'con' });
  // One of eight is 12.5 per cent, shown as 13. The other side gets the remaining 87, so that both
  // make 100.
  expect(sharesOf(listed?.proVotes, listed?.participantCount)).toEqual({ pro: 13, con: 87 });
  // 二 is the hottest, having a like and a reply. The other two have neither, and there the newer
  // one, 三, goes first.
  for (const [sort, order] of Object.entries({ hot: '二三一', new: '三二一', old: '一二三' })) {
    const { comments = [] } = await readForum(`${topic}/comments?sort=${sort}`);
    expect(comments.map(({ body }) => body).join('')).toBe(order);
  }
  const { comments } = await readForum(`${topic}/comments?sort=hot`, author);
  expect(comments?.[0]).toMatchObject({
    side: 'con',
    likeCount: 1,
    replyCount: 1,
    viewerLiked: true,
    canDelete: false,
  });
  // A card id is half of what identifies a card, so it must appear nowhere in the lists, not even
  // for a viewer who has a card.
  for (const { cardId } of [author, other]) expect(JSON.stringify([listed, comments])).not.toContain(cardId);

  await send(other, `${FORUM}/${comment}`, {}, 'DELETE');
  // The replies go with their comment, and the count of the topic falls from 3 to 2.
  expect((await server.ask(`${FORUM}/${comment}/replies`)).status).toBe(404);
  expect((await readForum('topics')).topics?.[0]?.commentCount).toBe(2);
});

test('posts are filtered by tag and sorted, and a deleted one takes its replies along', async () => {
  const tags = ['chat', 'character', 'battle', 'story', 'suggestion'];
  const ids = [];
  for (const tag of tags) ids.push((await write(author, `${FORUM}/posts`, { ...POST, tag })).postId);
  // The reply goes to the second post, the one tagged `character`. That lifts it above all the
  // others by heat, and `suggestion` follows as the newest of those without a reply.
  const { replyId } = await write(other, `${FORUM}/posts/${ids[1]}/replies`, { body: '同问' });
  const tagsOf = async (query: string) => (await readForum(`posts?${query}`)).posts?.map(({ tag }) => tag);
  expect(await tagsOf('sort=new')).toEqual([...tags].reverse());
  expect(await tagsOf('sort=hot&limit=2')).toEqual(['character', 'suggestion']);
  expect(await tagsOf('sort=hot&tag=battle')).toEqual(['battle']);

  const report = { targetType: 'post_reply', targetId: replyId, reason: '长'.repeat(400) };
  expect((await send(author, `${FORUM}/reports`, report)).status).toBe(200);
  await send(author, `${FORUM}/posts/${ids[1]}`, {}, 'DELETE');
  // The reply was not deleted by itself. That it can no longer be liked shows that it went with
  // its post.
  expect((await send(other, `${FORUM}/post-replies/${replyId}/like`)).status).toBe(404);
});

test('what is sent by hand against the rules is refused', async () => {
  const topic = `${FORUM}/${await propose()}`;
  const post = `${FORUM}/posts/${(await write(author, `${FORUM}/posts`, POST)).postId}`;
  const { replyId } = await write(author, `${post}/replies`, { body: '顶' });
  const story = await publish('加班之后');
  await write(author, `${topic}/vote`, { side: 'pro' });
  // The headers of one card with the token of another: both exist, but they do not belong
  // together.
  const forged = { ...author, headers: { ...author.headers, 'X-VESK-Login-Card-Token': other.token } };
  // Each case is the status to expect and then the arguments of `send`. The cases share one state,
  // in which `author` has voted for the topic and `other` has not, so `other` may not comment and
  // `author` may not change sides. The tag `constructor` is a name that every plain object
  // inherits, which a careless lookup would take for a known tag.
  const cases: [number, ...Parameters<typeof send>][] = [
    [401, undefined, `${FORUM}/topics`, TOPIC],
    [401, undefined, `${post}/like`],
    [401, forged, STORIES, STORY],
    [403, other, post, {}, 'DELETE'],
    [403, other, `${FORUM}/post-replies/${replyId}`, {}, 'DELETE'],
    [403, other, story, STORY, 'PATCH'],
    [403, other, `${topic}/comments`, { body: '没投票' }],
    [404, author, `${FORUM}/comments/${replyId}`, {}, 'DELETE'],
    [409, author, `${topic}/vote`, { side: 'con' }],
    [422, other, `${topic}/vote`, { side: 'both' }],
    [422, author, `${topic}/comments`, { body: '长'.repeat(1001) }],
    [422, author, `${FORUM}/posts`, { ...POST, tag: 'constructor' }],
    [422, author, `${post}/replies`, { body: ['x'] }],
    [422, author, STORIES, { ...STORY, body: ` ${'夜'.repeat(799)} ` }],
    [422, author, `${story}/comments`, { body: '  ' }],
  ];
  for (const [status, ...request] of cases) expect((await send(...request)).status, request[1]).toBe(status);
});

test('forty-five stories come in three pages, none twice, while more are published', async () => {
  for (let number = 1; number <= 45; number++) await publish(`第${number}篇`);
  const pages: string[][] = [];
  let cursor = '';
  // A new story arrives after each page. If pages were counted from the top, every one of them
  // would push a story of the last page onto the next; the cursor has to hold the place instead.
  do {
    const { body } = await server.ask(`${STORIES}?limit=20&cursor=${encodeURIComponent(cursor)}`);
    if (!isFeedReply(body)) throw new Error('unreadable');
    pages.push(body.stories?.map(({ title }) => title) ?? []);
    cursor = body.nextCursor ?? '';
    await publish('插队的');
  } while (cursor);
  // 45 stories make 20, 20 and 5. Those published in between are newer than the first page and
  // turn up on none.
  expect(pages.map(({ length }) => length)).toEqual([20, 20, 5]);
  expect(pages.flat()).toEqual(Array.from({ length: 45 }, (_, place) => `第${45 - place}篇`));
});

test('an edited story keeps its comments over a restart, and the newest comment is always shown', async () => {
  const story = await publish('加班之后');
  for (const body of ['一', '二', '三']) await write(other, `${story}/comments`, { body });
  // Only the title is sent, so the rest of the story has to stay as it is.
  await send(author, story, { title: '加班之前' }, 'PATCH');
  server = await server.restart();
  expect((await server.ask(story)).body.story).toMatchObject({
    title: '加班之前',
    commentCount: 3,
    canEdit: false,
  });
  // Of three comments two are asked for. The limit cuts off the oldest, and what remains still
  // reads from old to new.
  const { comments } = (await server.ask(`${story}/comments?limit=2`)).body;
  expect(recordsOf(comments).map(({ body }) => body)).toEqual(['二', '三']);
});

test('a long thread is read by its latest page, oldest first, and is counted whole', async () => {
  const { postId } = await write(author, `${FORUM}/posts`, POST);
  for (let number = 1; number <= 203; number++)
    await write(other, `${FORUM}/posts/${postId}/replies`, { body: `第${number}楼` });
  const { replies = [], earlier } = await readForum(`posts/${postId}/replies`);
  // A page holds 200 of the 203, the latest ones, so it begins with number 4 and `earlier` tells
  // of the 3 before it.
  expect(replies.map(({ body }) => body)).toEqual(Array.from({ length: 200 }, (_, at) => `第${at + 4}楼`));
  expect((await readForum('posts')).posts?.[0]?.replyCount).toBe(203);
  // The time of the oldest reply on the page is the way to the page before. The total stays 203
  // there, as it counts the thread and not the page.
  const first = await readForum(`posts/${postId}/replies?before=${replies[0]?.createdAt}`);
  expect([earlier, first.total, first.earlier]).toEqual([3, 203, 0]);
  expect(first.replies?.map(({ body }) => body)).toEqual(['第1楼', '第2楼', '第3楼']);

  const last = replies.at(-1)?.replyId;
  await send(other, `${FORUM}/post-replies/${last}`, {}, 'DELETE');
  server = await server.restart();
  expect((await readForum('posts')).posts?.[0]?.replyCount).toBe(202);
  // Number 203 is gone and this one takes its place in the count, so the latest 200 begin with
  // number 4 again.
  await write(other, `${FORUM}/posts/${postId}/replies`, { body: '再来一楼' });
  const bodies = (await readForum(`posts/${postId}/replies`)).replies?.map(({ body }) => body) ?? [];
  expect([bodies.length, bodies[0], ...bodies.slice(-2)]).toEqual([200, '第4楼', '第202楼', '再来一楼']);

  await send(author, `${FORUM}/posts/${postId}`, {}, 'DELETE');
  // The replies are records of their own on the disk, and none may be left behind without its
  // post.
  expect(readdirSync(join(server.dataFolder, 'community-comments'))).toEqual([]);
});

test('a lost vote and a story without a time do not take their lists along', async () => {
  const topic = await propose();
  await write(author, `${FORUM}/${topic}/vote`, { side: 'pro' });
  await write(author, `${FORUM}/${topic}/comments`, { body: '该让' });
  for (const title of ['第一夜', '第二夜']) await publish(title);
  // The comment of a card whose vote is lost must still be listed, and of the two stories the
  // sound one must remain.
  damageFirstOf('forum-topics', { votes: [] });
  damageFirstOf('life-stories', { createdAt: '' });

  server = await server.restart();
  expect((await readForum(`${topic}/comments`)).comments).toMatchObject([{ body: '该让' }]);
  expect((await server.ask(STORIES)).body.stories).toHaveLength(1);
});

/**
 * Changes a record behind the back of the running server, so it takes a restart to have an effect.
 * The key is written back unchanged, since a record under a wrong key would be set aside whole.
 */
function damageFirstOf(table: string, changes: object): void {
  const folder = join(server.dataFolder, table);
  const file = join(folder, readdirSync(folder)[0] ?? '');
  const { key, row } = JSON.parse(readFileSync(file, 'utf8'));
  writeFileSync(file, JSON.stringify({ key, row: { ...row, ...changes } }));
}
