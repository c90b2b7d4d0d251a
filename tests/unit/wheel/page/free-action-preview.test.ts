/*
 * Checks the markup that the analysis preview builds from a strategy, its analysis and the state
 * of the request. The result is plain text, so no page is needed: most expectations look at what
 * remains once the tags are gone, and the last test also looks at the raw markup.
 */
import { expect, test } from 'vitest';
import {
  type AiFreePreviewState,
  renderAiFreeAnalysisPreview,
} from '../../../../client/wheel/page/tasks/free-action-preview.ts';
import type { ParsedAiFreeInfluence } from '../../../../game/life-wheel/free-action/free-action-types.ts';

/**
 * A run of tags becomes a single bar, so expectations can show where one element ends without
 * naming it.
 */
const read = (influence: Partial<ParsedAiFreeInfluence>, meta: AiFreePreviewState = {}): string =>
  renderAiFreeAnalysisPreview(influence, meta)
    .text.replace(/<[^>]+>/g, '|')
    .replace(/\|+/g, '|');

/**
 * The label is empty, so the name the player reads has to come from the key.
 */
const survival = { key: 'survival', label: '', amount: 1 } as const;

test.each<[Partial<ParsedAiFreeInfluence>, AiFreePreviewState, string]>([
  [{ text: '  ' }, { status: 'loading' }, '填写行动策略后，系统会显示它将如何影响后续剧情。'],
  [{ text: '撤退' }, { status: 'loading' }, '正在连接远端 AI|正在把行动策略发送到远端 AI'],
  [{ text: '撤退' }, { status: 'error', message: '额度用完了。' }, '远端解析不可用|系统理解|额度用完了。'],
  [{ text: '站着' }, {}, '|后续影响|暂无明确后续权重倾向。|边界|'],
  [{ text: '撤退', tags: [survival] }, {}, '|系统理解|保命撤退 +1|后续影响|后续更容易出现撤退'],
])('of %j, %j, the player reads %s', (influence, meta, text) => {
  expect(read(influence, meta)).toContain(text);
});

test('the words of the service are shown, never run', () => {
  const influence = {
    text: '撤退',
    tags: [survival],
    remoteAnalysis: {
      provider: '某处',
      systemUnderstanding: [{ ...survival, reason: '<img src=x onerror=alert(1)>' }],
      expansionHooks: ['一', '二', '三', '四', '五'],
    },
  };
  const preview = renderAiFreeAnalysisPreview(influence, { status: 'remote' }).text;
  expect(preview).toContain('&lt;img');
  expect(preview).not.toContain('<img');
  // Of five hooks four are shown: the pattern wants the next section right after the fourth.
  expect(read(influence, { status: 'remote' })).toMatch(/远端 AI：某处.*软桥接钩子\|一\|二\|三\|四\|边界/);
});
