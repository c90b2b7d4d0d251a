import { expect, test } from 'vitest';
import { buildOcSourceDocument } from '../../../../game/authoring/interpretation/source-document.ts';
import { interpret } from '../../../scripted-answers.ts';
import { type ReceivedRequest, refuses, says } from '../../../scripted-endpoint.ts';
import { openAiPage, ours, page } from './ai-page.ts';

openAiPage();

function readNights(count: number) {
  const text = Array.from({ length: count }, (_, night) => `第${night + 1}夜他在站台等车。`).join('');
  return page.requestCustomDuelOcEffectInterpretation(buildOcSourceDocument(text), { onBatchStart() {} });
}

function describeBatch({ body }: ReceivedRequest, changes = {}) {
  const { sourceDocument } = JSON.parse(body.messages.at(-1)?.content ?? '').dynamicContext;
  const answer = interpret(sourceDocument, () => ({ disposition: 'descriptive' }));
  return says(JSON.stringify({ ...answer, ...changes }));
}

test.each([
  ['is refused', () => refuses(500), { reasonCode: 'provider-server' }, 9],
  [
    'speaks of another text',
    (request: ReceivedRequest) => describeBatch(request, { sourceHash: 'other' }),
    { stage: 'semantic-validation', semanticValidation: { ok: false } },
    8,
  ],
])('when the second of three batches %s, the third is not sent', async (_what, second, failure, credits) => {
  ours.always((request) => (ours.received.length === 2 ? second(request) : describeBatch(request)));
  await expect(readNights(100)).rejects.toMatchObject(failure);
  expect([ours.received.length, await page.refreshAiCredits()]).toEqual([2, { credits }]);
});

test('a text without a sentence sends nothing, and fails as a merge', async () => {
  await expect(readNights(0)).rejects.toMatchObject({
    reasonCode: 'invalid-merged-oc-effect-interpretation',
    semanticValidation: { ok: false },
  });
  expect(ours.received).toEqual([]);
});
