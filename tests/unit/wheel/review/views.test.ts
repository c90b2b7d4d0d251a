// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { showWholePage } from '../../page/whole-page.ts';

/**
 * Each test gets modules of its own, so debug mode or a zoom set in one does not reach the next.
 * The small world has to be imported after the reset as well: imported at the top, it would fill
 * the state of an earlier module instance, and the views would not see its wheels. The page is put
 * up first, so that whatever the modules look for while loading is there.
 */
async function openReview() {
  vi.resetModules();
  showWholePage();
  document.querySelector('.app')?.removeAttribute('inert'); // the administrator has passed the gate
  const [{ state }, views, viewport, small] = await Promise.all([
    import('../../../../game/state/state.ts'),
    import('../../../../client/wheel/review/debug-views.ts'),
    import('../../../../client/wheel/review/flow-graph-viewport.ts'),
    import('../../life-wheel/small-world.ts'),
  ]);
  small.openWorld({
    wheels: [small.wheel(142, '评级', '特级', '不入评级'), small.wheel(9, '<b>夜宵</b>', '没有')],
    nodes: { grade: small.ask(142, '是否加入澜塾'), snack: small.ask(9, '<b>夜宵</b>') },
  });
  return { state, ...views, ...viewport };
}

const element = (selector: string): HTMLElement => {
  const found = document.querySelector<HTMLElement>(selector);
  if (!found) throw new Error(`The page shows no ${selector}.`);
  return found;
};
/**
 * Runs of white space shrink to one space, but nothing is put between neighbouring elements. That
 * is why summary entries appear below without a gap, as in “small主流程”.
 */
const textOf = (selector: string): string =>
  (element(selector).textContent ?? '').replace(/\s+/g, ' ').trim();

test('a player who never debugs never gets the views', async () => {
  const { state, renderFlowTree, renderFlowGraph } = await openReview();
  renderFlowTree();
  renderFlowGraph();
  // The views arrive by a dynamic import. Without this wait the two checks for emptiness would
  // pass even if the views were on their way.
  await vi.dynamicImportSettled();
  expect(element('#flowTree').childNodes).toHaveLength(0);
  expect(element('#flowGraph').childNodes).toHaveLength(0);

  state.debugMode = true;
  renderFlowTree();
  await vi.dynamicImportSettled();
  expect(textOf('#flowTree .flow-summary')).toBe('流程 small主流程 2 节点剧情时期 0 段接入转盘 2/4');
});

test('the tree opens where lives part, and shows texts as texts', async () => {
  const { state, renderFlowTree } = await openReview();
  state.debugMode = true;
  renderFlowTree();
  await vi.dynamicImportSettled();
  const nodes = [...document.querySelectorAll<HTMLDetailsElement>('#flowTree ol > li > .review-node')];
  // The second title was given with tags in it. Read as markup it would come back from textContent
  // as 夜宵 alone, so finding the tags proves that it was shown as text.
  expect(nodes.slice(0, 2).map((node) => [node.querySelector('summary b')?.textContent, node.open])).toEqual([
    ['是否加入澜塾', true],
    ['<b>夜宵</b>', false],
  ]);
  expect(textOf('.review-options li:nth-child(2)')).toBe(
    'W142-O2 辅助人员 权重 1 排除 跳过澜塾专属池；不能因“没加入澜塾”默认进入 W079。',
  );
  expect(textOf('#flowTree')).toContain('没有配置时间线。');
});

test('the library sorts the wheels by number and says which of them are reached', async () => {
  const { state, renderWheelLibrary } = await openReview();
  state.debugMode = true;
  renderWheelLibrary();
  await vi.dynamicImportSettled();
  expect(textOf('#librarySummary')).toBe('2/4 个原始转盘已接入流程配置；全部转盘和选项在此完整保留。');
  const cards = [...document.querySelectorAll('.library-wheel')].map((card) =>
    (card.textContent ?? '').replace(/\s+/g, ' ').trim(),
  );
  // Wheel 9 was given after 142 and still comes first, so the order is by number. A comparison of
  // the ids as strings would put 142 before 9.
  expect(cards[0]).toBe('<b>夜宵</b> 已接入 没有 权重 1');
  expect(cards[1]).toContain('待定触发');
  expect(cards[3]).toBe('评级 已接入 特级 权重 1辅助人员 权重 1');
});

/** happy-dom lays nothing out, so the viewport is told its sizes. */
function size(viewport: HTMLElement, visible: [number, number], content: [number, number]): void {
  // These properties are read-only getters in the DOM, so plain assignment would not do. They are
  // made configurable because a test calls this twice on the same viewport.
  for (const [name, value] of Object.entries({
    clientWidth: visible[0],
    clientHeight: visible[1],
    scrollWidth: content[0],
    scrollHeight: content[1],
  }))
    Object.defineProperty(viewport, name, { configurable: true, value });
}

test('zooming keeps the centre, except where the whole picture is seen', async () => {
  const { state, renderFlowGraph } = await openReview();
  state.debugMode = true;
  renderFlowGraph();
  await vi.dynamicImportSettled();
  const viewport = element('.flow-graph-viewport');
  const pressed = (): string => textOf('[data-graph-zoom][aria-pressed="true"]');
  expect(pressed()).toBe('8%');

  // Across, the view is 300 wide and starts at 350, so its centre is 350 + 150 = 500 of 1000, a
  // ratio of 0.5. Down, 400 of 402 are visible, which counts as seeing the whole picture: the
  // ratio is 0 and not the (1 + 200) / 402 that the same sum would give.
  size(viewport, [300, 400], [1000, 402]);
  viewport.scrollLeft = 350; // the centre stands at 500 of 1000
  viewport.scrollTop = 1;
  element('[data-graph-zoom="0.45"]').click();
  expect(pressed()).toBe('45%');
  expect(state.flowGraphViewportAnchor).toEqual({ centerXRatio: 0.5, centerYRatio: 0 });
  expect(viewport.scrollTop).toBeLessThanOrEqual(0);

  // The content is now four times as wide while scrollLeft is still 350, so the same centre of 500
  // becomes 500 / 4000 = 0.125.
  size(viewport, [300, 400], [4000, 1600]);
  element('[data-graph-zoom="0.72"]').click();
  expect(state.flowGraphViewportAnchor?.centerXRatio).toBeCloseTo((350 + 150) / 4000);
});

test('a step moves by most of the view, and at least as far as a thumb', async () => {
  const { state, renderFlowGraph } = await openReview();
  state.debugMode = true;
  renderFlowGraph();
  await vi.dynamicImportSettled();
  const viewport = element('.flow-graph-viewport');
  size(viewport, [300, 400], [9000, 9000]);
  element('[data-graph-move="right"]').click();
  element('[data-graph-move="down"]').click();
  // On the wide view below a step is 600 of 1000, or 60%. Here 60% of the width of 300 would be
  // 180, so the least step of 240 applies; 60% of the height of 400 is 240 anyway.
  expect([viewport.scrollLeft, viewport.scrollTop]).toEqual([240, 240]);
  // The buttons hand the focus to the viewport, so the arrow keys can carry on from there.
  expect(document.activeElement).toBe(viewport);

  size(viewport, [1000, 400], [9000, 9000]);
  viewport.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', cancelable: true }));
  // 240 from the button and 600 from the key.
  expect(viewport.scrollLeft).toBe(840);
  element('[data-graph-view="center"]').click();
  // The middle is half of what does not fit: (9000 - 1000) / 2 across and (9000 - 400) / 2 down.
  expect([viewport.scrollLeft, viewport.scrollTop]).toEqual([4000, 4300]);
});
