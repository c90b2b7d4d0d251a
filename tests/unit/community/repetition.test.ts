// @vitest-environment happy-dom
// A player who presses again because no answer came, with the real server behind the page.
import { expect, test } from 'vitest';
import { ANSWER_LOST, connectPage, line, loadWithAccount } from '../login-card/server/connected-page.ts';

connectPage();

test('what is sent again after a lost answer is there once, and a like stays', async () => {
  const { post, read } = await import('../../../client/community/forum/requests.ts');
  await loadWithAccount({ ownerId: 'old-1' });
  const writing = { tag: 'chat', title: '末班车几点', body: '问一下。' };
  const readPosts = async () => (await read('posts')).posts ?? [];
  const insist = async (path: string, body: object) => {
    line.disturb(path, ANSWER_LOST);
    expect(await post(path, body)).toBeUndefined();
    expect(await post(path, body)).toBeDefined();
  };
  await insist('posts', writing);
  const [only, ...more] = await readPosts();
  expect(more).toEqual([]);
  await insist(`posts/${only?.postId}/like`, {});
  expect(await readPosts()).toMatchObject([{ viewerLiked: true }]);

  // Once answered, the same words are meant anew.
  await post('posts', writing);
  await post(`posts/${only?.postId}/like`, {});
  expect((await readPosts()).map(({ viewerLiked }) => viewerLiked)).toEqual([false, false]);

  // A like that arrived although its answer did not: the list shows it, and the next press takes it back.
  const path = `posts/${only?.postId}/like`;
  line.disturb(path, ANSWER_LOST);
  for (const seenAs of ['false', 'true', 'false', 'true']) await post(path, {}, seenAs);
  expect((await readPosts()).map(({ viewerLiked }) => viewerLiked)).toEqual([false, false]);
});
