// A model's reading of a free action, whatever it looks like.
import { expect, it } from 'vitest';
import { normalizeRemoteAiFreeInfluence } from '../../../../game/ai/life/free-action-reply.ts';
import { buildLocalAiFreeInfluence } from '../../../../game/ai/life/local-influence.ts';
import type { WheelTask } from '../../../../game/life-wheel/types.ts';

const task: WheelTask = { type: 'wheel', nodeId: 'night', title: '夜里' };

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

const fenced = (analysis: object) => `好的。\n\`\`\`json\n${JSON.stringify({ analysis })}\n\`\`\``;
const training = (...amounts: unknown[]) => amounts.map((amount) => ({ key: 'training', amount }));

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
  const moved = Object.entries(read(fenced({ tags })).weightBias).filter(([, amount]) => amount !== 0);
  expect(Object.fromEntries(moved)).toEqual(bias);
});

it('takes the tags from the understanding when there are none, and keeps five lines', () => {
  const futureInfluence = ['一', ' ', { text: '二' }, '三', '', '四', '五', '六'];
  expect(read(fenced({ systemUnderstanding: [{ key: 'heal', amount: 4 }], futureInfluence }))).toMatchObject({
    text: '先 跑',
    tags: [{ key: 'healing', amount: 3 }],
    remoteAnalysis: { systemUnderstanding: [{ amount: 4 }], futureInfluence: ['一', '二', '三', '四', '五'] },
  });
});

it.each([
  ['is cut off', JSON.stringify({ analysis: { tags: training(3), summary: '练' } }).slice(0, -4)],
  ['only talks', '好的，我会每天加练。'],
  ['is no JSON', '{"analysis": {tags: 练}}'],
])('takes a reply that %s for none', (_, text) => {
  expect(() => read(text)).toThrow('模型没有返回行动解析。');
});

it('stores no key with a failure', () => {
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
