// Results are read aloud in Mandarin, so that a life can be followed without watching. The game never waits for it.

import { memberOf } from '../../../../game/base/lists.ts';
import { state } from '../../../../game/state/state.ts';
import { isResultSpeechEnabled } from '../wheel-settings.ts';

const canSpeak = (): boolean => 'speechSynthesis' in window && 'SpeechSynthesisUtterance' in window;

/** Joins the queue: the picks of a multiple draw are read one after the other. */
export function speakResult(text: string): void {
  const spoken = normalizeSpeechText(text);
  if (!isResultSpeechEnabled() || !canSpeak() || !spoken) return;
  const utterance = new SpeechSynthesisUtterance(spoken);
  utterance.lang = 'zh-CN';
  utterance.rate = 1.02;
  utterance.pitch = 1;
  utterance.volume = 1;
  utterance.voice = getChineseSpeechVoice();
  speechSynthesis.resume();
  speechSynthesis.speak(utterance);
}

let isOpen = false;

/** An iPhone reads aloud only what was begun within a tap. One silent word there opens the way for all results. */
export function openResultSpeech(): void {
  if (isOpen || !navigator.userActivation?.isActive || !isResultSpeechEnabled() || !canSpeak()) return;
  const silence = new SpeechSynthesisUtterance('。');
  silence.volume = 0;
  silence.onstart = () => {
    isOpen = true;
  };
  speechSynthesis.speak(silence);
}

/** Silences what is being read and everything that waits behind it. */
export function stopResultSpeech(): void {
  if (canSpeak()) speechSynthesis.cancel();
}

/** In the order in which a voice is wanted. */
const isChinese: readonly ((voice: SpeechSynthesisVoice) => boolean)[] = [
  ({ lang }) => /^zh[-_]?CN/i.test(lang),
  ({ lang }) => /^zh/i.test(lang),
  ({ name }) => /chinese|mandarin|中文|普通话/i.test(name),
];

/**
 * Remembered once found, as long as the device keeps it: some tell their voices late, or all of them anew. Without one
 * the device reads as it likes.
 */
function getChineseSpeechVoice(): SpeechSynthesisVoice | null {
  const voices = speechSynthesis.getVoices();
  const remembered = memberOf(voices, state.speechVoice);
  const voice = remembered ?? isChinese.map((fits) => voices.find(fits)).find(Boolean) ?? null;
  state.speechVoice = voice;
  return voice;
}

/** Marks and brackets become the pauses that a reader makes. */
export function normalizeSpeechText(text: string): string {
  return text
    .replace(/【红字：(.*?)】/gs, '$1')
    .replace(/[；;]+/g, '，')
    .replace(/[（(]/g, '，')
    .replace(/[）)]/g, '')
    .replace(/\s+/g, ' ')
    .trim();
}
