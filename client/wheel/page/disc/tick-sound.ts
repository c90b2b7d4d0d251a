// The ratchet of the turning wheel: short clicks, each a square blip with a burst of noise, synthesized and routed
// through one gain that fades in and out. The sound is optional: no failure of it ever holds up a draw.
import { state } from '../../../../game/state/state.ts';
import { isWheelSoundEnabled } from '../wheel-settings.ts';

const TICKS_AT_ONCE = 8;
/** Seconds, on the clock of the audio context */
const TICK_INTERVAL = 0.036;
const SHORTEST_SOUND = 0.12;
const SILENCE = 0.0001;
/** A device that does not let its sound wake up must not keep the wheel waiting. */
const WAKE_UP_MS = 200;

/** The context ready to sound, or null while there is nothing to hear. */
export async function primeWheelAudio(): Promise<AudioContext | null> {
  const context = isWheelSoundEnabled() ? getWheelAudioContext() : null;
  if (!context) return null;
  const wokeUp = context.resume().then(
    () => true,
    () => false,
  );
  const tooLate = new Promise<boolean>((resolve) => setTimeout(resolve, WAKE_UP_MS, false));
  return (await Promise.race([wokeUp, tooLate])) ? context : null;
}

/**
 * Making a context can take longer than a player waits for the wheel to begin, so it is made as soon as the wheel is
 * seen and the page may sound: whoever came through the gate has pressed something.
 */
export function prepareWheelAudio(): void {
  if (isWheelSoundEnabled() && navigator.userActivation?.hasBeenActive) getWheelAudioContext();
}

/** One context serves the page; where none can be made, the next spin tries again. */
function getWheelAudioContext(): AudioContext | null {
  return attempt(() => {
    if (state.audioContext instanceof AudioContext) return state.audioContext;
    const context = new AudioContext();
    state.audioContext = context;
    return context;
  });
}

/** Clicks for as long as the wheel turns. A context that slept too soundly to be prepared may still wake up. */
export function playSpinSound(durationMs: number, prepared?: unknown): void {
  if (!isWheelSoundEnabled() || durationMs <= 0) {
    stopSpinSound();
    return;
  }
  const context = getWheelAudioContext();
  if (!context) return;
  if (!prepared) context.resume().catch(() => {});
  stopSpinSound(30);
  state.spinSoundToken += 1;
  const token = state.spinSoundToken;
  attempt(() => {
    const start = context.currentTime + 0.016;
    const end = start + Math.max(SHORTEST_SOUND, durationMs / 1000);
    const master = context.createGain();
    master.gain.setValueAtTime(SILENCE, start);
    master.gain.exponentialRampToValueAtTime(0.96, start + 0.018);
    master.gain.setValueAtTime(0.96, end - 0.03);
    master.gain.exponentialRampToValueAtTime(SILENCE, end + 0.05);
    master.connect(context.destination);
    state.spinSoundGain = master;
    scheduleWheelTicks(context, master, start, end);
    setTimeout(() => {
      if (state.spinSoundToken !== token) return;
      attempt(() => master.disconnect());
      state.spinSoundGain = null;
    }, durationMs + 450);
  });
}

/** Fades out what sounds now. */
export function stopSpinSound(fadeMs = 60): void {
  state.spinSoundToken += 1;
  const gain = state.spinSoundGain;
  state.spinSoundGain = null;
  attempt(() => {
    if (!(gain instanceof GainNode)) return;
    const { currentTime } = gain.context;
    gain.gain.cancelScheduledValues(currentTime);
    gain.gain.setTargetAtTime(SILENCE, currentTime, Math.max(0.01, fadeMs / 1000));
    setTimeout(() => attempt(() => gain.disconnect()), fadeMs + 120);
  });
}

/** A few at a time: the wheel must not wait for hundreds of clicks before it begins to turn. */
function scheduleWheelTicks(context: AudioContext, destination: AudioNode, start: number, end: number): void {
  const timeOf = (tick: number): number => start + tick * TICK_INTERVAL;
  let tick = 0;
  for (; tick < TICKS_AT_ONCE && timeOf(tick) < end - 0.018; tick += 1)
    playWheelTick(context, destination, timeOf(tick));
  if (timeOf(tick) >= end - 0.018) return;
  setTimeout(() => {
    if (state.spinSoundGain === destination)
      attempt(() => scheduleWheelTicks(context, destination, timeOf(tick), end));
  });
}

function playWheelTick(context: AudioContext, destination: AudioNode, time: number): void {
  const tone = context.createOscillator();
  tone.type = 'square';
  tone.frequency.setValueAtTime(1180 + Math.random() * 28, time);
  tone.connect(createClick(context, time, 0.18, 0.024)).connect(destination);
  tone.start(time);
  tone.stop(time + 0.04);

  const noise = context.createBufferSource();
  noise.buffer = createNoiseBuffer(context, 0.018);
  const filter = context.createBiquadFilter();
  filter.type = 'bandpass';
  filter.frequency.setValueAtTime(2800, time);
  filter.Q.setValueAtTime(7.5, time);
  noise
    .connect(filter)
    .connect(createClick(context, time, 0.12, 0.02))
    .connect(destination);
  noise.start(time);
  noise.stop(time + 0.024);
}

/** Loud after two milliseconds, silent again at its end. */
function createClick(context: AudioContext, time: number, loudness: number, length: number): GainNode {
  const envelope = context.createGain();
  envelope.gain.setValueAtTime(SILENCE, time);
  envelope.gain.exponentialRampToValueAtTime(loudness, time + 0.002);
  envelope.gain.exponentialRampToValueAtTime(SILENCE, time + length);
  return envelope;
}

/** A burst that dies away. */
function createNoiseBuffer(context: AudioContext, seconds: number): AudioBuffer {
  const length = Math.max(1, Math.floor(context.sampleRate * seconds));
  const buffer = context.createBuffer(1, length, context.sampleRate);
  const samples = buffer.getChannelData(0);
  for (let place = 0; place < length; place += 1)
    samples[place] = (Math.random() * 2 - 1) * (1 - place / length) ** 2;
  return buffer;
}

/** Null when the device cannot do it. */
function attempt<Result>(work: () => Result): Result | null {
  try {
    return work();
  } catch {
    return null;
  }
}
