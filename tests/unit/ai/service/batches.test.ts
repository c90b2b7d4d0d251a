/*
 * Reads a long text in batches, lets the second batch fail and follows requests and credits
 * through a second attempt. The scripted endpoint builds each answer from the request it receives,
 * so it fits whichever batch is asked. Requests and credits add up over a test, which is why the
 * later figures include the earlier ones.
 */
import { expect, test } from 'vitest';
import { buildOcSourceDocument } from '../../../../game/authoring/interpretation/source-document.ts';
import { interpret } from '../../../scripted-answers.ts';
import { type ReceivedRequest, refuses, says } from '../../../scripted-endpoint.ts';
import { openAiPage, ours, page, useOwnEndpoint } from './ai-page.ts';

openAiPage();

/**
 * The number makes each sentence different, and a count of 0 gives a text without any sentence.
 */
const nights = (count: number) =>
  buildOcSourceDocument(
    Array.from({ length: count }, (_, night) => `第${night + 1}夜他在站台等车。`).join(''),
  );

const readNights = (count: number) =>
  page.requestCustomDuelOcEffectInterpretation(nights(count), { onBatchStart() {} });

/**
 * The batch is read back from the last message of the request. `changes` is laid over the answer,
 * so a single wrong field can spoil an otherwise good one.
 */
function describeBatch({ body }: ReceivedRequest, changes = {}) {
  const { sourceDocument } = JSON.parse(body.messages.at(-1)?.content ?? '').dynamicContext;
  const answer = interpret(sourceDocument, () => ({ disposition: 'descriptive' }));
  return says(JSON.stringify({ ...answer, ...changes }));
}

test.each([
  ['is refused', () => refuses(500), { reasonCode: 'provider-server' }],
  [
    'speaks of another text',
    (request: ReceivedRequest) => describeBatch(request, { sourceHash: 'other' }),
    { stage: 'semantic-validation', semanticValidation: { ok: false } },
  ],
])(
  'when the second of three batches %s, only the rest is asked again and paid',
  async (_what, second, failure) => {
    // A request is already listed when its answer is chosen, so a length of 2 means the second
    // one. The third and fourth, sent by the second attempt, are answered well.
    ours.always((request) => (ours.received.length === 2 ? second(request) : describeBatch(request)));
    await expect(readNights(100)).rejects.toMatchObject(failure);
    // Two requests were sent but one credit of ten is gone: the batch that failed is not charged,
    // even if the model did answer. The first batch is kept, so the price of going on is 2 and not
    // 3.
    expect([ours.received.length, await page.refreshAiCredits()]).toEqual([2, { credits: 9 }]);
    expect(page.priceOcEffectInterpretation(nights(100))).toBe(2);
    expect(await readNights(100)).toMatchObject({ ok: true, batchCount: 3 });
    // Two more requests and two more credits finish the text. After that the kept batches are gone
    // and the full price of 3 holds again.
    expect([ours.received.length, await page.refreshAiCredits()]).toEqual([4, { credits: 7 }]);
    expect(page.priceOcEffectInterpretation(nights(100))).toBe(3);
    useOwnEndpoint();
    expect(page.priceOcEffectInterpretation(nights(100))).toBe(0);
  },
);

test('a text without a sentence sends nothing, and fails as a merge', async () => {
  await expect(readNights(0)).rejects.toMatchObject({
    reasonCode: 'invalid-merged-oc-effect-interpretation',
    semanticValidation: { ok: false },
  });
  expect(ours.received).toEqual([]);
});
