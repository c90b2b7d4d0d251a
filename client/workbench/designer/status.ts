// What the designer says while it works: its status line, its log, and a bar that creeps on while the AI thinks.
import { clamp } from '../../../game/base/numbers.ts';
import { DUEL_AI_CHARACTER_TIMEOUT_MS } from '../../ai/limits.ts';
import { els } from '../../page/elements.ts';
import { writeStatus } from '../../page/status-line.ts';

export function updateDuelAiStatus(message: string, isError = false): void {
  writeStatus(els.duelAiStatus, message, isError);
}

export function renderDuelAiOutput(text: string): void {
  if (!els.duelAiOutput) return;
  els.duelAiOutput.textContent = text;
  els.duelAiOutput.hidden = text === '';
}

/** Nobody knows how far the AI is. The bar is quick at first and never arrives by itself. */
export function startDuelAiProgress(): void {
  cancelTimers();
  const startedAt = Date.now();
  els.duelAiProgress?.toggleAttribute('hidden', false);
  setDuelAiProgressValue(4);
  ticking = setInterval(() => {
    const waited = clamp((Date.now() - startedAt) / DUEL_AI_CHARACTER_TIMEOUT_MS, 0, 1);
    setDuelAiProgressValue(4 + 90 * (1 - (1 - waited) ** 2.65));
  }, 700);
}

export function stopDuelAiProgress(): void {
  cancelTimers();
  setDuelAiProgressValue(100);
  hiding = setTimeout(() => {
    els.duelAiProgress?.toggleAttribute('hidden', true);
    setDuelAiProgressValue(0);
  }, 360);
}

let ticking: ReturnType<typeof setInterval> | undefined;
let hiding: ReturnType<typeof setTimeout> | undefined;

function cancelTimers(): void {
  clearInterval(ticking);
  clearTimeout(hiding);
}

function setDuelAiProgressValue(percent: number): void {
  els.duelAiProgressBar?.style.setProperty('width', `${clamp(percent, 0, 98)}%`);
}
