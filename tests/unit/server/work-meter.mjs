// Loaded before the built server. Asked for it, it tells how many steps the server's code has taken since it was last
// asked: every run of a function and of a branch or loop in it counts one. Seconds would depend on the machine.
import { Session } from 'node:inspector';

const session = new Session();
session.connect();
session.post('Profiler.enable');
session.post('Profiler.startPreciseCoverage', { callCount: true, detailed: true });

process.on('message', () => {
  session.post('Profiler.takePreciseCoverage', (_error, { result }) => {
    let steps = 0;
    for (const { url, functions } of result)
      if (url.startsWith('file:') && !url.endsWith('work-meter.mjs'))
        for (const { ranges } of functions) for (const { count } of ranges) steps += count;
    process.send?.(steps);
  });
});
