// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { AI_PROVIDER_MODE_STORAGE_KEY } from '../../../../client/platform/storage-keys.ts';
import type { AiFreeInfluence } from '../../../../game/life-wheel/free-action/free-action-types.ts';
import { ask, wheel } from '../../life-wheel/small-world.ts';
import { openWheelPage, settle } from './page.ts';

const INCIDENT = '维林事变后状态';
/**
 * The tags are part of the text. Comparing textContent with this string fails if the panel lets
 * them become markup.
 */
const RESULT = '存活，<b>没人</b>发现';

const world = {
  wheels: [wheel(69, INCIDENT, RESULT), wheel(70, '然后', '回家')],
  nodes: { [INCIDENT]: ask(69, INCIDENT), 然后: ask(70, '然后') },
};

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
});

/** The first wheel is drawn, and the panel waits for a strategy. */
async function drawWithStrategy({ isAiLoaded = true } = {}) {
  const page = await openWheelPage(world);
  // The answer repeats the text it was asked about, and its 1.5 for survival is the number that
  // later shows whether it reached the odds of the life.
  const request = vi.fn(
    async (
      _task: unknown,
      text: string,
      _anchor: string,
      _signal: AbortSignal,
    ): Promise<AiFreeInfluence> => ({
      text,
      tags: [{ key: 'survival', label: '保命撤退', amount: 1.5 }],
      weightBias: { survival: 1.5 },
      summary: `读到：${text}`,
      anchorText: RESULT,
      taskNodeId: '',
      taskTitle: '',
      remoteAnalysis: { source: 'remote', provider: '某处' },
    }),
  );
  // Connected before the life begins. Tests that leave it out can connect the analyst later or do
  // without one.
  if (isAiLoaded) page.connectAiFreeAnalyst({ requestAiFreeInfluenceForTask: request });
  page.begin({ aiFreeEnabled: true });
  await page.drawCurrent();
  const strategy = page.find<HTMLTextAreaElement>('#aiFreeText');
  return {
    ...page,
    request,
    strategy,
    // Setting the value from code fires no event, so the input event that the panel listens for is
    // sent by hand.
    write(text: string) {
      strategy.value = text;
      strategy.dispatchEvent(new Event('input'));
    },
    confirm: () => page.find<HTMLElement>('#aiFreeApplyBtn').click(),
    status: () => page.find('#aiFreeStatus').textContent,
    analysis: () => page.find('#aiFreeAnalysisPanel').textContent,
  };
}

test('the life waits after a draw until a strategy is written beside its result', async () => {
  const page = await drawWithStrategy();
  expect(page.find('#drawBtn').textContent).toBe('等待策略');
  expect(page.find('#aiFreeAnchorText').textContent).toBe(RESULT);
  expect(page.analysis()).toContain('填写行动策略后');
  page.find<HTMLElement>('#aiFreePanel [data-opens-sheet]').click(); // looking something up confirms nothing
  expect(page.status()).toContain('确认后：');
  page.confirm();
  expect(page.status()).toBe('先写一段行动策略，或点击快速策略按钮。');
  // An empty strategy is stopped before the AI is asked, and the drawn result is not yet a record:
  // it becomes one only once the strategy is settled.
  expect([page.request.mock.calls.length, page.state.records.length]).toEqual([0, 0]);

  page.find<HTMLElement>('[data-ai-free-preset="survive"]').click();
  page.confirm();
  await settle();
  // The record takes the mode aiFree, and how the result itself came about is kept apart in
  // sourceSelectionMode.
  expect(page.state.records[0]).toMatchObject({
    result: RESULT,
    selectionMode: 'aiFree',
    aiFreeInteraction: {
      text: '不恋战，保留情报和体力，必要时撤退、隐藏或等待更好的机会。',
      anchorText: RESULT,
      sourceSelectionMode: 'random',
    },
  });
  expect(page.state.flags.aiFreeWeightBias.survival).toBe(1.5);
  expect(document.querySelector('#aiFreePanel')).toBeNull();
});

test('a preset fills up what is written, to the last character', async () => {
  const page = await drawWithStrategy();
  page.write('字'.repeat(275));
  page.find<HTMLElement>('[data-ai-free-preset="investigate"]').click();
  // The text may have 280 characters: 275 written, one space and the first 4 of the preset. The
  // preset is cut, not refused, and what the player wrote stays whole.
  expect(page.strategy.value).toBe(`${'字'.repeat(275)} 先收集情`);
});

test('the AI is asked once the player pauses, and not again for the same strategy', async () => {
  const page = await drawWithStrategy();
  page.write('先看');
  // The pause is 700 ms and starts again with each change. After 699 ms the text changes, another
  // 699 ms pass without a request, and the next millisecond completes the pause for the newer
  // text.
  await vi.advanceTimersByTimeAsync(699);
  page.write('先看看');
  await vi.advanceTimersByTimeAsync(699);
  expect(page.request).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(page.analysis()).toContain('保命撤退 +1.5');
  page.confirm();
  await settle();
  // Confirming uses the answer that is already there, so the count stays at one.
  expect(page.request).toHaveBeenCalledExactlyOnceWith(
    expect.anything(),
    '先看看',
    RESULT,
    expect.any(AbortSignal),
  );
  expect(page.state.records).toHaveLength(1);
});

test('an answer about an older text is not shown for the new one', async () => {
  const page = await drawWithStrategy();
  const answers: ((influence: AiFreeInfluence) => void)[] = [];
  // Keeping the resolvers lets the test decide when each answer arrives.
  page.request.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  page.write('先看');
  await vi.advanceTimersByTimeAsync(700);
  const [, , , signal] = page.request.mock.lastCall ?? [];
  page.write('先跑');
  expect(signal?.aborted).toBe(true);
  // Aborting does not keep an answer from arriving. This one comes after the text has changed, so
  // it has to be dropped and the panel goes on waiting for the new one.
  answers[0]?.({ text: '先看', tags: [], weightBias: {}, summary: '' } as unknown as AiFreeInfluence);
  await settle();
  expect(page.analysis()).toContain('正在连接远端 AI');
});

test('a failed analysis keeps the text, and may be asked again', async () => {
  const page = await drawWithStrategy();
  // Only the first request fails; the next one falls back to the normal answer.
  page.request.mockRejectedValueOnce(new Error('登陆后才能使用AI功能哦'));
  page.write('先跑');
  // Confirming does not wait for the 700 ms pause: settle moves the clock by nothing, yet the
  // request has been made and has failed.
  page.confirm();
  await settle();
  expect(page.status()).toBe('登陆后才能使用AI功能哦');
  expect(page.analysis()).toContain('远端解析不可用');
  expect([page.strategy.value, page.state.records.length]).toEqual(['先跑', 0]);
  page.confirm();
  await settle();
  expect(page.state.records).toHaveLength(1);
});

test('where no model answers the life goes on without one', async () => {
  const page = await drawWithStrategy();
  const skip = page.find<HTMLElement>('#aiFreeSkipBtn');
  page.request.mockRejectedValue(new Error('忙'));
  page.write('先跑');
  // The way round the AI appears only after an analysis has failed.
  expect(skip.hidden).toBe(true);
  await vi.advanceTimersByTimeAsync(700);
  expect(skip.hidden).toBe(false);
  skip.click();
  await settle();
  // The reason for the failure is kept in the record, next to an analysis that understood nothing.
  expect(page.state.records[0]?.aiFreeInteraction).toMatchObject({
    text: '先跑',
    analysis: { systemUnderstanding: [], remoteAnalysis: { failures: ['忙'] } },
  });
});

test('without an AI the strategy is kept, and changes no odds', async () => {
  const page = await drawWithStrategy({ isAiLoaded: false });
  page.write('先保命');
  await vi.advanceTimersByTimeAsync(700);
  expect(page.analysis()).toContain('暂无明确后续权重倾向');
  page.confirm();
  await settle();
  expect(page.state.records[0]?.aiFreeInteraction?.text).toBe('先保命');
  expect(Object.values(page.state.flags.aiFreeWeightBias).every((bias) => bias === 0)).toBe(true);
});

test('a strategy that is written before the AI has arrived waits for it', async () => {
  const page = await drawWithStrategy({ isAiLoaded: false });
  // Stands in for the start of the page that brings the AI, here after five seconds.
  vi.stubGlobal('__VESK_RUN_RUNTIME_INIT__', async () => {
    await new Promise((arrived) => setTimeout(arrived, 5000));
    page.connectAiFreeAnalyst({ requestAiFreeInfluenceForTask: page.request });
  });
  page.write('先保命');
  // Confirmed once, while the AI is still on its way. The strategy has to go through by itself
  // when the analyst is connected.
  page.confirm();
  await vi.advanceTimersByTimeAsync(5000);
  expect(page.state.flags.aiFreeWeightBias.survival).toBe(1.5);
});

test('with the AI off a strategy is kept at once, also before the AI has arrived', async () => {
  localStorage.setItem(AI_PROVIDER_MODE_STORAGE_KEY, 'off');
  // This start does not finish, so a panel that waited for it would stay stuck.
  vi.stubGlobal('__VESK_RUN_RUNTIME_INIT__', () => new Promise(() => {}));
  const page = await drawWithStrategy({ isAiLoaded: false });
  page.write('先保命');
  expect(page.analysis()).not.toContain('远端');
  // One millisecond is far below the 700 ms pause, so with the AI off nothing is delayed.
  await vi.advanceTimersByTimeAsync(1);
  expect(page.status()).toBe('AI 已关闭：行动策略只写入记录，不解析成倾向。');
  expect(page.analysis()).toContain('AI 未调用');
});

test('a restart leaves the new life untouched by the answer to the old one', async () => {
  const page = await drawWithStrategy();
  // The empty function only gives the variable a value until the request puts its resolver there.
  let answer = (_influence: AiFreeInfluence): void => {};
  page.request.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  page.write('先跑');
  page.confirm();
  page.restart();
  await settle();
  expect(page.request.mock.lastCall?.[3].aborted).toBe(true);
  answer({ text: '先跑', tags: [], weightBias: {}, summary: '' } as unknown as AiFreeInfluence);
  await settle();
  // The late answer must neither write a record into the new life nor leave it marked as spinning,
  // which would block its draws.
  expect([page.state.records.length, page.state.isSpinning]).toEqual([0, false]);
});
