// How often one core gets something done.

/** Times a second, after a quarter of the time spent on warming up. `act` is handed a running number. */
function perSecond(act: (turn: number) => unknown, seconds = 1): number {
  let turn = 0;
  const countWithin = (milliseconds: number): number => {
    const [began, first] = [performance.now(), turn];
    for (let batch = 1; performance.now() - began < milliseconds; batch = Math.min(batch + 1, 50))
      for (let step = 0; step < batch; step += 1) act(turn++);
    return ((turn - first) / (performance.now() - began)) * 1000;
  };
  countWithin(seconds * 250);
  return countWithin(seconds * 1000);
}

export function rateLine(what: string, act: (turn: number) => unknown, seconds = 1): string {
  return `${Math.round(perSecond(act, seconds)).toLocaleString('en').padStart(9)} ${what} a second`;
}

export function timeLine(what: string, act: (turn: number) => unknown, seconds = 1): string {
  return millisecondLine(what, 1000 / perSecond(act, seconds));
}

export function millisecondLine(what: string, milliseconds: number): string {
  return `${milliseconds.toFixed(2).padStart(9)} ms ${what}`;
}

/** The entries in turn, again and again. */
export function inTurn<Entry>(list: readonly Entry[], turn: number): Entry {
  const entry = list[turn % list.length];
  if (entry === undefined) throw new Error('There is nothing to take turns with.');
  return entry;
}
