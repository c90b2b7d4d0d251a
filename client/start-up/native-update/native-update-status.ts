// The strip at the bottom of the screen that shows how far an update of the web package is.
import type { JsonRecord } from '../../../game/base/json.ts';
import { clamp, toNumber } from '../../../game/base/numbers.ts';
import { html, show } from '../../page/markup.ts';

/** What the plugin reports: `phase`, `percent` or `progress`, `message`, `error`. */
export type UpdateStatus = JsonRecord;

interface Phase {
  /**
   * For `error` the text ends in a colon, because textFor puts the reason right after it.
   */
  text: string;
  /** Whether the progress bar shows. */
  measured?: true;
}

const phases: Readonly<Record<string, Phase>> = {
  checking: { text: '正在检查自动更新…' },
  available: { text: '检测到新版本，正在准备下载…', measured: true },
  downloading: { text: '正在下载更新', measured: true },
  verifying: { text: '正在校验更新文件…', measured: true },
  installing: { text: '下载与校验完成，正在安全安装…', measured: true },
  applying: { text: '更新完成，正在切换到新版本…', measured: true },
  ready: { text: '更新已完成，正在重新载入。' },
  current: { text: '已是最新版本。' },
  error: { text: '自动更新失败：' },
};

/**
 * The pending hide that follows `current`; showUpdateStatus clears it on its next call.
 */
let hiding: ReturnType<typeof setTimeout> | undefined;

/**
 * The strip in the page is the state: it is looked up by its class and built only when absent.
 * Only the `retry` of the call that builds it is bound; later ones are ignored, so callers must
 * pass equivalent functions.
 */
export function showUpdateStatus(status: UpdateStatus, retry: () => void): void {
  // A report that comes before the body exists is dropped, as there is nowhere to append the
  // strip.
  if (!document.body) return;
  const strip = findStrip() ?? createStrip(retry);
  const phase = String(status.phase || 'checking');
  // `progress` counts only if `percent` is null or undefined: a `percent` of 0 beside a `progress`
  // of 40 gives 0.
  const percent = clamp(toNumber(status.percent ?? status.progress), 0, 100);
  // Otherwise the hide left over from an earlier `current` could close the strip in the middle of
  // a new check.
  clearTimeout(hiding);
  strip.hidden = false;
  strip.dataset.phase = phase;
  const message = strip.querySelector('[data-native-update-message]');
  if (message) message.textContent = textFor(phase, status, percent);
  const bar = strip.querySelector('progress');
  if (bar) {
    bar.value = percent;
    bar.hidden = !phases[phase]?.measured;
  }
  const button = strip.querySelector('button');
  if (button) button.hidden = phase !== 'error';
  // Only `current` closes by itself, after 1.8 seconds; an error stays, with its button, until
  // another report or hide.
  if (phase === 'current') hiding = setTimeout(hideUpdateStatus, 1800);
}

export function hideUpdateStatus(): void {
  const strip = findStrip();
  if (strip) strip.hidden = true;
}

function textFor(phase: string, status: UpdateStatus, percent: number): string {
  const known = phases[phase];
  if (!known) return String(status.message || '正在更新…');
  // A `percent` of 41.6 reads as 42% here, while the bar keeps the fraction.
  if (phase === 'downloading') return `${known.text} ${Math.round(percent)}%`;
  return phase === 'error' ? `${known.text}${status.error || '网络不可用'}` : known.text;
}

const findStrip = (): HTMLElement | null => document.querySelector<HTMLElement>('.vesk-native-update-status');

function createStrip(retry: () => void): HTMLElement {
  const strip = document.createElement('div'); // an aside may not be a status
  strip.className = 'vesk-native-update-status enamel';
  strip.setAttribute('role', 'status');
  strip.setAttribute('aria-live', 'polite');
  show(
    strip,
    html`<span data-native-update-message>正在检查更新…</span>
      <progress data-native-update-progress max="100" value="0" hidden></progress>
      <button type="button" data-native-update-retry hidden>重试更新</button>`,
  );
  strip.querySelector('button')?.addEventListener('click', retry);
  document.body.append(strip);
  return strip;
}
