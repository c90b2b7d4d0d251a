// Somebody who opens the page, waits in line as it does, and then reads the gate without a word to the server.
import { setTimeout as wait } from 'node:timers/promises';
import { ask } from './request.ts';

export interface Arrival {
  isIn: boolean;
  milliseconds: number;
}

/** A page gives up after this time. */
const PATIENCE_MS = 120_000;
const FIRST_FILES = ['/', '/modules/entry.js', '/styles/app.css'];

export async function arrive(origin: string, afterMs: number): Promise<Arrival> {
  await wait(afterMs);
  const began = performance.now();
  const milliseconds = () => performance.now() - began;
  const ticket = `bootstrap-visitor-${Math.round(afterMs)}-${Math.random().toString(36).slice(2)}`;
  for (const file of FIRST_FILES) await ask(origin + file, undefined, 'br');
  while (milliseconds() < PATIENCE_MS) {
    const { status, body } = await ask(`${origin}api/bootstrap-admission?ticket=${ticket}`);
    if (status === 200 && body.admitted === true) return { isIn: true, milliseconds: milliseconds() };
    await wait(Math.min(5000, Number(body.pollAfterMs) || 1000));
  }
  return { isIn: false, milliseconds: milliseconds() };
}
