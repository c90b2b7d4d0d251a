// The opening, which each card is shown once. Its stages are classes; the styles say what each of them shows.
import { nightPorts } from '../../game/expedition/ports.ts';
import { getActiveRun } from '../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../game/expedition/records/identity.ts';
import { completeIntro } from '../../game/expedition/scenes/start.ts';
import type { VelinLoginIdentity } from '../../game/expedition/types.ts';
import { els } from '../page/elements.ts';
import { keepKeyboardIn } from '../page/focus-trap.ts';
import { onClick } from '../page/handlers.ts';
import { html, type Markup, show } from '../page/markup.ts';
import { nextAnimationFrame, prefersReducedMotion, wait } from '../platform/motion.ts';
import { setShown } from './dialog/modal.ts';

/**
 * Plays the opening's stages over the page and completes the intro once the player leaves it.
 * playCinematic walks the stage table, setting a caption and a class for each entry, and comes to
 * rest on the map; finishCinematic does the closing. The two can overlap in time and meet in
 * `showing`, whose isFinishing flag stops the stage loop at its next check.
 */
const DATE = '2018年，10月31日，夜。\n布拉摩，维林，百货公司。';
const WHITE_MS = 2400;

/**
 * `ms` is how long the loop waits once a stage is set; together they take 11.75 s. A stage without
 * a caption clears the text.
 */
const STAGES: readonly { name: string; ms: number; caption?: string; isAsh?: true }[] = [
  { name: 'curtain', ms: 820 },
  { name: 'text', ms: 2100, caption: DATE },
  { name: 'ash', ms: 1250, caption: DATE, isAsh: true },
  { name: 'veil', ms: 1750, caption: '‘帐’已落下。' },
  { name: 'command', ms: 2050, caption: '玄契澜塾，立即出动。' },
  { name: 'red', ms: 430 },
  { name: 'collapse', ms: 2150 },
  { name: 'fall', ms: 1200 },
];

let showing: { identity: VelinLoginIdentity; isFinishing: boolean } | undefined;

export const isCinematicShown = (): boolean => showing !== undefined;

export function bindCinematic(): void {
  keepKeyboardIn(els.velinCinematic);
  onClick(els.velinCinematicSkip, finishCinematic);
  // Without an active run for the card, these two clicks do nothing, whereas the skip button
  // closes regardless.
  for (const wayIn of [els.velinFirstStarNode, els.velinCinematicContinue])
    onClick(wayIn, () => getActiveRun(getLoginIdentity()) && finishCinematic());
}

/** Until the map waits for its tap, or the rest was skipped. */
export async function playCinematic(): Promise<void> {
  const identity = getLoginIdentity();
  if (!identity || !els.velinCinematic) return;
  // The loop keeps its own reference, because finishCinematic empties `showing` while a stage may
  // still be waiting.
  const own = { identity, isFinishing: false };
  showing = own;
  setCinematicStage('ready');
  setCinematicText('');
  cover(true);
  els.velinCinematic.focus();

  if (!prefersReducedMotion()) {
    // Two frames let the ready state be painted before the first stage changes it.
    await nextAnimationFrame();
    await nextAnimationFrame();
    for (const { name, ms, caption = '', isAsh } of STAGES) {
      if (own.isFinishing) return;
      setCinematicText(caption, isAsh);
      setCinematicStage(name);
      await wait(ms);
    }
  }
  // A skip during the last stage's wait would otherwise have its white replaced by the map.
  if (own.isFinishing) return;
  setCinematicStage('map');
  els.velinCinematicContinue?.focus();
}

async function finishCinematic(): Promise<void> {
  // Further clicks during the closing wait end here, so one showing completes the intro once.
  if (!showing || showing.isFinishing) return;
  const { identity } = showing;
  showing.isFinishing = true;
  setCinematicStage(prefersReducedMotion() ? 'map' : 'white');
  await wait(WHITE_MS);
  showing = undefined;
  cover(false);
  await completeIntro(identity);
  nightPorts.page.focusCurrentNode();
}

function cover(isCovered: boolean): void {
  if (els.velinCinematic) setShown(els.velinCinematic, isCovered);
  document.body.classList.toggle('velin-cinematic-active', isCovered);
}

function setCinematicStage(name: string): void {
  els.velinCinematic?.setAttribute('class', `velin-cinematic stage-${name}`);
}

function setCinematicText(text: string, isAsh = false): void {
  show(els.velinCinematicText, html`${isAsh ? [...text].map(drawAsh) : text}`);
}

/** Every character has a wind of its own. */
function drawAsh(character: string, at: number): Markup {
  if (character === '\n') return html`<br>`;
  // The place in the text fixes the wind, so a redraw repeats it: the character at 3 gets x = 21 -
  // 45 = -24, y = -35 - 87 = -122 and turn = 51 - 35 = 16.
  const [x, y, turn] = [((at * 37) % 90) - 45, -35 - ((at * 29) % 100), ((at * 17) % 70) - 35];
  const wind = `--ash-index: ${at}; --ash-x: ${x}px; --ash-y: ${y}px; --ash-r: ${turn}deg`;
  return html`<span class="ash-char" style="${wind}">${character}</span>`;
}
