// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  playSpinSound,
  primeWheelAudio,
  stopSpinSound,
} from '../../../../client/wheel/page/disc/tick-sound.ts';
import { state } from '../../../../game/state/state.ts';

/** A device that notes when each click begins. */
const clicks: number[] = [];
let contexts = 0;
/**
 * Reading a property gives a fresh mock, whatever its name, so the scheduling methods can be
 * called on a parameter without being listed here. What they are called with is not kept.
 */
const parameter = () => new Proxy({}, { get: () => vi.fn() });
class FakeNode {
  gain = parameter();
  frequency = parameter();
  Q = parameter();
  context = { currentTime: 0 };
  /**
   * Returns its argument as a real node does, so that chained calls such as
   * a.connect(b).connect(c) work.
   */
  connect = (next: unknown) => next;
  disconnect = vi.fn();
  stop = vi.fn();
  start = vi.fn();
}
class FakeAudioContext {
  currentTime = 0;
  sampleRate = 1000;
  destination = {};
  constructor() {
    contexts += 1;
  }
  resume = async () => {};
  createGain = () => new FakeNode();
  createBiquadFilter = () => new FakeNode();
  createBufferSource = () => new FakeNode();
  createBuffer = () => ({ getChannelData: () => new Float32Array(18) });
  /**
   * The oscillator's own `start` replaces the one of FakeNode, so a click counts once per
   * oscillator; buffer sources and gains leave no trace in `clicks`.
   */
  createOscillator = () => Object.assign(new FakeNode(), { start: (time: number) => clicks.push(time) });
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', FakeAudioContext);
  vi.stubGlobal('GainNode', FakeNode);
  // The state outlives a test. A device left in it would be used again and `contexts` would stay
  // at 0.
  Object.assign(state, { audioContext: null, spinSoundGain: null, wheelSettings: null });
  clicks.length = 0;
  contexts = 0;
});
afterEach(() => vi.useRealTimers());

// The pace is 36 ms: 3400 / 36 gives 94 whole clicks and 300 / 36 gives 8. By the same sum 20 ms
// would give none, but three is the least.
test.each([
  [3400, 94],
  [300, 8],
  [20, 3],
])('a spin of %i ms clicks %i times, always at the same pace', async (duration, count) => {
  playSpinSound(duration, await primeWheelAudio());
  vi.advanceTimersByTime(duration);
  expect(clicks).toHaveLength(count);
  // Between the first and the last of 94 clicks lie 93 gaps, so 93 * 0.036 = 3.348 seconds.
  expect((clicks.at(-1) ?? 0) - (clicks[0] ?? 0)).toBeCloseTo((count - 1) * 0.036);
});

test('a sound that is switched off falls silent at once, and no later spin wakes the device', async () => {
  playSpinSound(3400, await primeWheelAudio());
  stopSpinSound();
  // Fires whatever is still waiting. Of the 94 clicks of a full spin, just those already handed to
  // the device may remain.
  vi.runAllTimers();
  expect(clicks.length).toBeLessThan(20);

  // Without this the device of the first half would still be at hand, and the count of 1 below
  // would prove nothing.
  state.audioContext = null;
  state.wheelSettings = { soundEnabled: false } as typeof state.wheelSettings;
  expect(await primeWheelAudio()).toBeNull();
  playSpinSound(3400);
  expect(contexts).toBe(1);
});

test('a device that does not wake up keeps no wheel waiting', async () => {
  vi.stubGlobal(
    'AudioContext',
    class extends FakeAudioContext {
      override resume = () => new Promise<void>(() => {});
    },
  );
  const primed = primeWheelAudio();
  // The fake clock has to move before `primed` is awaited, as `resume` never settles here. The
  // async form also lets promise callbacks run between timers.
  await vi.advanceTimersByTimeAsync(200);
  expect(await primed).toBeNull();
});
