// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { ask, wheel } from '../../life-wheel/small-world.ts';
import { openWheelPage, settle } from './page.ts';

/**
 * Quotation marks and tags in the options show whether the list is escaped properly.
 */
const PLACES = ['日本', '一条渔船上，"看不见岸"', '<i>沙漠</i>'];

const world = {
  wheels: [wheel(3, '穿越后的地点', ...PLACES), wheel(9, '然后', '回家')],
  nodes: { location: ask(3, '穿越后的地点'), story: ask(9, '然后') },
};

beforeEach(() => {
  vi.useFakeTimers();
});

/**
 * The given modes are spread last, so they replace the half-custom default.
 */
async function begin(modes: { playMode?: 'random' | 'semi'; aiFreeEnabled?: boolean }) {
  const page = await openWheelPage(world);
  page.begin({ playMode: 'semi', ...modes });
  return {
    ...page,
    options: () => [...document.querySelectorAll('option')].map((option) => option.textContent),
    async choose(index?: number) {
      // No change event is sent, so the value has to be read when the button is clicked.
      if (index !== undefined) page.find<HTMLSelectElement>('#halfCustomSelect').value = String(index);
      page.find<HTMLElement>('#halfCustomApplyBtn').click();
      await settle();
    },
  };
}

test('who the character is can be chosen, what happens to them cannot', async () => {
  const page = await begin({});
  expect(page.options()).toEqual(PLACES);
  expect(page.find('#halfCustomPanel').textContent).toContain(
    '会影响是否能加入澜塾，以及日本相关剧情资格。 也可以直接点击“抽取”按权重随机。',
  );
  await page.choose(2);
  expect(page.state.records[0]).toMatchObject({ result: '<i>沙漠</i>', selectionMode: 'halfCustom' });
  expect(page.state.answers.location).toMatchObject({ index: 2, customSelected: true });
  // The second wheel tells what happens, so it offers no list.
  expect(page.options()).toEqual([]);
});

test('an ordinary life only draws', async () => {
  const page = await begin({ playMode: 'random' });
  expect(page.options()).toEqual([]);
});

test('the first option is taken when the list was not touched', async () => {
  const page = await begin({});
  await page.choose();
  expect(page.state.records[0]?.result).toBe('日本');
});

test('a restart while the choice is shown takes it back', async () => {
  const page = await begin({});
  // The result now stays on show for two seconds before the life goes on. The port can be replaced
  // freely, because the next page loads its modules anew.
  page.ports.timing.wait = () => new Promise((resolve) => setTimeout(resolve, 2000));
  await page.choose(1);
  expect(page.find('#resultCard').textContent).toContain('自选结果');
  // The wait is still running here. When it ends, the choice belongs to a life that is over and
  // must not be recorded in the new one.
  page.restart();
  await vi.advanceTimersByTimeAsync(2000);
  expect(page.state.records).toEqual([]);
});

test('a choice is acted upon like a draw', async () => {
  const page = await begin({ aiFreeEnabled: true });
  await page.choose(1);
  expect(page.find('#resultCard').textContent).toContain('自选结果已固定');
  page.find<HTMLElement>('[data-ai-free-preset="train"]').click();
  page.find<HTMLElement>('#aiFreeApplyBtn').click();
  await settle();
  // The choice is recorded once, together with the strategy. The mode becomes aiFree, and that the
  // player chose the result is kept in sourceSelectionMode.
  expect(page.state.records[0]).toMatchObject({
    result: PLACES[1],
    selectionMode: 'aiFree',
    aiFreeInteraction: { sourceSelectionMode: 'halfCustom' },
  });
});

test('a competition without draws left refuses, and the wheel can still be answered', async () => {
  const page = await begin({});
  page.ports.competition.ensureDrawQuota = () => false;
  await page.choose(1);
  expect(page.state.records).toEqual([]);
  // The panel is a fieldset, so a disabled one would lock the list and the button together and
  // leave the life stuck.
  expect(page.find<HTMLFieldSetElement>('#halfCustomPanel').disabled).toBe(false);
});
