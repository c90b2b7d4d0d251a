// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { fetchCode, siteFileAddress } from '../../../client/start-up/code/site-files.ts';

test('a file that was lost while it was only being prepared has a new address before anybody needs it', async () => {
  const links: HTMLLinkElement[] = [];
  // Catches the links instead of inserting them, so no download starts and the test can send a
  // link's error event itself.
  vi.spyOn(document.head, 'append').mockImplementation((link) => void links.push(link as HTMLLinkElement));
  const names = ['wheel/runtime-core', 'tool/runtime-fight'];
  const before = names.map((name) => siteFileAddress(name));
  await fetchCode('runtime', before);
  const prepared = links.filter(({ rel, href }) => rel === 'modulepreload' && href === before[1]);
  expect(prepared).toHaveLength(1);
  // The failure concerns a file that was merely preloaded. Its address gains "&again=1", so a
  // later request does not repeat the lost address; the file without an error keeps its own.
  for (const link of prepared) link.dispatchEvent(new Event('error'));
  expect(siteFileAddress('wheel/runtime-core')).toBe(before[0]);
  expect(siteFileAddress('tool/runtime-fight')).toBe(`${before[1]}&again=1`);
});
