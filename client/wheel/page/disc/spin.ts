// The turn: one movement from rest to the drawn option, which comes to stand under the nail.
import { clamp } from '../../../../game/base/numbers.ts';
import { randomInt } from '../../../../game/base/random.ts';
import { getWeightedOptions } from '../../../../game/life-wheel/odds/draw.ts';
import type { DrawContext } from '../../../../game/life-wheel/ports.ts';
import type { CurrentTask } from '../../../../game/life-wheel/types.ts';
import { getTaskWheel } from '../../../../game/life-wheel/wheel-data.ts';
import { state } from '../../../../game/state/state.ts';
import { isDuelLiteModeActive } from '../../../duel/look/duel-settings.ts';
import { els } from '../../../page/elements.ts';
import { closeResult } from '../results/result-card.ts';
import { layOutSlices } from './wheel-svg.ts';

type Slice = Record<'start' | 'end', number>;

/** Without a duration the wheel stands at its goal at once. */
export function spinWheel(selectedIndex: number, durationMs: number, context: DrawContext = {}): void {
  const rotor = document.getElementById('wheelRotor');
  if (!rotor) return;
  closeResult();
  closeOptions();
  const { start, end } = findSlice(state.currentTask, selectedIndex, context);
  // It never stops in the very middle, but always on the drawn slice, however narrow that is.
  const slack = clamp((end - start) * 0.8, 0, 8);
  const jitter = (Math.random() - 0.5) * slack;
  const target = 360 * randomInt(Math.random, 7, 9) + 360 - (start + end) / 2 + jitter;

  turn(rotor, 0, 0);
  rotor.getBoundingClientRect(); // rest is drawn before the turn begins
  const duration = Math.max(0, durationMs);
  turn(rotor, target, duration);
  const page = document.getElementById('run');
  page?.style.setProperty('--turn', `${duration}ms`);
  page?.classList.add('spinning');
}

/** Where the option's slice lies. One that cannot come up has none; then the wheel stops where it began. */
function findSlice(task: CurrentTask | null, index: number, context: DrawContext): Slice {
  const wheel = task?.type === 'end' ? null : task;
  const slices = wheel ? layOutSlices(getWeightedOptions(getTaskWheel(wheel), wheel, context)) : [];
  return slices.find(({ option }) => option.index === index) ?? { start: 0, end: 0 };
}

/** The turn is there to be watched. In lite mode the list stands beside the disc. */
function closeOptions(): void {
  const list = els.wheelArea?.querySelector('details');
  if (list) list.open = isDuelLiteModeActive();
}

/** The two variables turn the wheel in lite mode, which allows no other movement. */
function turn(rotor: HTMLElement, degrees: number, duration: number): void {
  const angle = `${degrees.toFixed(2)}deg`;
  rotor.style.setProperty('--wheel-spin-duration', `${duration}ms`);
  rotor.style.setProperty('--wheel-rotation', angle);
  rotor.style.transition = duration > 0 ? `transform ${duration}ms cubic-bezier(.12,.74,.14,1)` : 'none';
  rotor.style.transform = `rotate(${angle})`;
}
