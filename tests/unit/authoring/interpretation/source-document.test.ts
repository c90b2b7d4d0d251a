/*
 * Pins how raw text becomes a source document: its hash, its division into numbered sentences with
 * ranges, and the hint given to each kind of sentence.
 */
import { describe, expect, it } from 'vitest';
import {
  buildOcSourceDocument,
  classifyOcSourceSegment,
} from '../../../../game/authoring/interpretation/source-document.ts';

describe('a source document', () => {
  it.each([
    [undefined, '811c9dc5'],
    ['abc', '1a47e90b'],
    ['术式', '68b7f283'],
    ['𠮷', 'b526d576'],
  ])('hashes %s by its code points', (text, hash) => {
    expect(buildOcSourceDocument(text).sourceHash).toBe(hash);
  });

  it('numbers its sentences and knows where each stands', () => {
    // Ranges count UTF-16 units in the untouched text and exclude the end. The line breaks and
    // blanks take up 8 to 13, and 𠮷 counts as two, hence 14 to 21.
    expect(
      buildOcSourceDocument('第一句。第二句！\r\n  \n\u3000𠮷田，还没完 ', { sourceId: '阿澄' }),
    ).toMatchObject({
      sourceId: '阿澄',
      segments: [
        { id: 's001', text: '第一句。', range: { start: 0, end: 4 } },
        { id: 's002', text: '第二句！', range: { start: 4, end: 8 } },
        { id: 's003', text: '𠮷田，还没完', range: { start: 14, end: 21 } },
      ],
    });
    expect(buildOcSourceDocument('好。'.repeat(1000)).segments.at(-1)?.id).toBe('s1000');
  });

  // A mark with no sentence before it is dropped, but after a space it stands alone.
  it.each([
    ['', []],
    ['？你好。！\n!', ['你好。']],
    ['你好。 ！', ['你好。', '！']],
    ['甲；乙：丙……丁?戊', ['甲；乙：丙……丁?', '戊']],
  ])('divides %j', (text, sentences) => {
    expect(buildOcSourceDocument(text).segments.map((segment) => segment.text)).toEqual(sentences);
  });

  // Order matters: 命中 outranks the flavor word 喜欢, and a heading may have 36 characters, not 37.
  it.each([
    ['2018年入学', 'timeline'],
    ['9:30 发动术式', 'timeline'],
    ['31日：封站', 'timeline'],
    ['【术式】', 'timeline'],
    ['【】', 'unknown'],
    [' 身高：180', 'profile'],
    ['身高 180', 'unknown'],
    ['术式'.padEnd(36, '啊'), 'heading'],
    ['术式'.padEnd(37, '啊'), 'rule-candidate'],
    ['喜欢研究咒力', 'flavor'],
    ['喜欢命中的感觉', 'rule-candidate'],
    ['', 'unknown'],
  ])('takes %j for %s', (text, hint) => {
    expect(classifyOcSourceSegment(text)).toBe(hint);
  });
});
