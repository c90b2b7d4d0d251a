// What a press of 整理并识别特殊效果 costs before any AI is asked. Up to 50 ms nobody notices it.
import {
  compileUnderstoodEffects,
  normalizeChineseEffectText,
} from '../../game/authoring/effects/normalizer.ts';
import { getChineseEffectSyntaxGuide } from '../../game/authoring/effects/vocabulary.ts';
import { buildOcSourceDocument } from '../../game/authoring/interpretation/source-document.ts';
import { timeLine } from './measure.ts';

const FULL_LENGTH = 10_000;

/** Each is repeated until the text area is full. */
const PATTERNS = {
  'the examples of the guide': getChineseEffectSyntaxGuide()
    .examples.map(({ text }) => text)
    .join(''),
  'a story without rules': '她在雨夜的站台上等一班不会来的车，手里攥着过期的小票。',
  '获得, without end': '获得',
  '获得1层, without end': '获得1层',
  'digits and blanks': `获得${'1'.repeat(2500)}${' '.repeat(2500)}`,
  'quotation marks that never close': '获得力量，「',
  '5,000 sentences': '啊。',
  '1,666 effects': '获得1层火。',
};

export function measureEffectTexts(): string[] {
  return Object.entries(PATTERNS).map(([what, pattern]) => {
    const text = ''.padEnd(FULL_LENGTH, pattern);
    const read = () => [
      buildOcSourceDocument(text),
      compileUnderstoodEffects(normalizeChineseEffectText(text)),
    ];
    return timeLine(what, read, 0.5);
  });
}
