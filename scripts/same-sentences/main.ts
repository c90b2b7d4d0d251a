// npm run same-sentences: names the card sentences that are read otherwise than when that was last kept.
// With --keep it keeps what they are read as now.
import { parseArgs } from 'node:util';
import { print } from '../harness.ts';
import { KEPT, keepReadings, listChangedReadings } from './readings.ts';

const { values } = parseArgs({ options: { keep: { type: 'boolean', default: false } } });

if (values.keep) {
  keepReadings();
  print(`Kept in ${KEPT}.`);
} else {
  const changed = listChangedReadings();
  for (const { sentence, was, now } of changed)
    print(sentence, ...was.map((line) => `  was ${line}`), ...now.map((line) => `  now ${line}`));
  print(changed.length > 0 ? `${changed.length} are read otherwise.` : 'All are read as before.');
  if (changed.length > 0) process.exitCode = 1;
}
