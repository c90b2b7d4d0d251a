// A model's reading of a free action, whatever it looks like.
import { expect, it } from 'vitest';
import { buildAiFreeAnalysisPayload } from '../../../../game/ai/life/free-action-context.ts';
import { normalizeRemoteAiFreeInfluence } from '../../../../game/ai/life/free-action-reply.ts';
import { buildLocalAiFreeInfluence } from '../../../../game/ai/life/local-influence.ts';
import { trimAiContextToBudget } from '../../../../game/ai/prompts/trimming.ts';
import { applyAiFreeInfluence } from '../../../../game/life-wheel/free-action/free-action.ts';
import type { WheelTask } from '../../../../game/life-wheel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { beginLife } from '../../life-wheel/life.ts';

const task: WheelTask = { type: 'wheel', nodeId: 'night', title: '夜里' };

/**
 * Wraps the text as a remote reply and reads it for the same task and strategy each time. The
 * spaces around the strategy are there to be trimmed.
 */
function read(text: string) {
  const reply = {
    provider: 'p',
    model: 'm',
    text,
    markdown: text,
    localFallback: false,
    promptMetadata: null,
  };
  return normalizeRemoteAiFreeInfluence(reply, task, ' 先 跑 ', '被追');
}

/**
 * Puts the JSON in a code fence after a word of chat, so the reader has to find it inside the
 * text.
 */
const fenced = (analysis: object) => `好的。\n\`\`\`json\n${JSON.stringify({ analysis })}\n\`\`\``;
const training = (...amounts: unknown[]) => amounts.map((amount) => ({ key: 'training', amount }));

// A tag counts for at most 3 and a key for at most 6 in sum: 5 becomes 3, and three vows of 3 make
// 6, not 9. A key without an amount counts as 1, but only once whatever its case, while unknown
// keys and plain strings give nothing.
it.each([
  ['adds up', training(2, 3), { training: 5 }],
  [
    'caps a tag and their sum',
    [...training(5), ...Array(3).fill({ key: 'vow', amount: 3 })],
    { training: 3, binding: 6 },
  ],
  ['drops what is no gain', training(0, -1, '很多', {}), {}],
  [
    'counts a bare key once',
    [{ key: 'retreat' }, { key: 'Retreat' }, { key: 'constructor' }, 'heal'],
    { survival: 1 },
  ],
])('%s', (_, tags, bias) => {
  // Keys with a bias of 0 are left out, so a row names only what moved.
  const moved = Object.entries(read(fenced({ tags })).weightBias).filter(([, amount]) => amount !== 0);
  expect(Object.fromEntries(moved)).toEqual(bias);
});

it('takes the tags from the understanding when there are none, and keeps five lines', () => {
  const futureInfluence = ['一', ' ', { text: '二' }, '三', '', '四', '五', '六'];
  // The amount is cut to 3 in the tags but stays 4 in the stored analysis. Of eight lines two are
  // blank, and the sixth of the rest is dropped.
  expect(read(fenced({ systemUnderstanding: [{ key: 'heal', amount: 4 }], futureInfluence }))).toMatchObject({
    text: '先 跑',
    tags: [{ key: 'healing', amount: 3 }],
    remoteAnalysis: { systemUnderstanding: [{ amount: 4 }], futureInfluence: ['一', '二', '三', '四', '五'] },
  });
});

// The first reply loses its last four characters, so it ends inside the summary. Its tags are
// complete by then, yet they are not used.
it.each([
  ['is cut off', JSON.stringify({ analysis: { tags: training(3), summary: '练' } }).slice(0, -4)],
  ['only talks', '好的，我会每天加练。'],
  ['is no JSON', '{"analysis": {tags: 练}}'],
])('takes a reply that %s for none', (_, text) => {
  expect(() => read(text)).toThrow('模型没有返回行动解析。');
});

it('stores no key with a failure', () => {
  // The failure text goes into the stored analysis, so the key in it has to be replaced first. The
  // status is kept beside it.
  const { remoteAnalysis } = buildLocalAiFreeInfluence(task, '跑', '被追', {
    mode: 'custom',
    failure: 'bad sk-abc123',
    status: 401,
  });
  expect(remoteAnalysis).toMatchObject({
    source: 'local_fallback',
    failures: ['bad [redacted-key]'],
    statuses: [401],
  });
});

it('tells a model of the latest earlier actions, as many as there is room for', () => {
  const long = (letter: string) => letter.repeat(280);
  const lines = Array(5).fill(long('后'));
  beginLife({ records: [] });
  // Each analysis offers eleven texts of 280 characters, far more in thirty actions than the
  // budget below has room for.
  for (let id = 1; id <= 30; id++) {
    const analysis = {
      tags: training(3),
      summary: long('要'),
      futureInfluence: lines,
      expansionHooks: lines,
    };
    // The number stands at the front, so it survives cutting the text to 280 and can be searched
    // for later.
    const aiFreeInfluence = { ...read(fenced(analysis)), text: `第${id}次${long('跑')}`.slice(0, 280) };
    const result = { text: `答${id}。`, weight: 1, aiFreeInfluence };
    // The answer is stored and the influence applied, as both are looked for in what is sent.
    state.answers[`night-${id}`] = result;
    applyAiFreeInfluence(task, result, id);
  }
  const { context, metadata } = trimAiContextToBudget(buildAiFreeAnalysisPayload(task, long('新'), '活'), {
    maxPromptTokens: 5000,
  });
  const sent = JSON.stringify(context);
  expect(metadata.estimatedPromptTokens).toBeLessThanOrEqual(5000);
  // The new action is there in full, and so is the short answer of even the first step. Of the
  // earlier actions the 26th is told and the 19th is not, so the cut falls somewhere between them.
  expect([long('新'), '答1。', '第26次', '第19次'].map((told) => sent.includes(told))).toEqual([
    true,
    true,
    true,
    false,
  ]);
  // Two pieces mean that the latest action is told exactly once.
  expect(sent.split('第30次')).toHaveLength(2);
});
