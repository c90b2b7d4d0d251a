// Sentences that the page offers: a tap takes one over into the player's text.
import { splitFragments } from '../../../game/authoring/effects/normalizer.ts';
import { els } from '../../page/elements.ts';
import { readWordsAgain } from './effect-text.ts';
import { bringIntoSight, updateCustomDuelEffectNormalizeStatus as tell } from './status.ts';

export function fillCustomDuelEffectSyntaxExample(button: HTMLElement): void {
  const example = (button.dataset.customEffectSyntaxExample ?? button.textContent).trim();
  const textArea = els.duelCustomEffectNaturalText;
  if (!example || !textArea) return;
  const written = textArea.value.trim();
  // One example gives way to the next, but never a sentence of the player's own.
  textArea.value = written === '' || listExamples().includes(written) ? example : `${written}\n${example}`;
  tell('示例已填入；点“整理并识别特殊效果”看看读成了什么。');
  textArea.focus();
  bringIntoSight(textArea);
}

/** The sentence that was not understood gives way to its completed self. Where it has changed since, it is read anew. */
export function adoptRewrite({ rewrite = '', of = '' }: DOMStringMap): void {
  const textArea = els.duelCustomEffectNaturalText;
  // The same words may also begin a sentence before it.
  const written = textArea?.value ?? '';
  const place = splitFragments(written).find(({ text }) => text === of)?.range;
  if (textArea && place) textArea.value = written.slice(0, place.start) + rewrite + written.slice(place.end);
  readWordsAgain();
}

const listExamples = (): string[] => [
  ...els.customEffectSyntaxExampleButtons.map(({ dataset }) => dataset.customEffectSyntaxExample ?? ''),
  ...els.customEffectGuideSentences.map(({ textContent }) => textContent.trim()),
];
