// npm run benchmark, or only some of its sections: npm run benchmark -- lives page
// Figures to read, not to assert.
import { print } from '../harness.ts';
import { measureBossRounds } from './boss-rounds.ts';
import { measureCards } from './cards.ts';
import { measureCpu } from './cpu.ts';
import { measureDuels } from './duels.ts';
import { measureEffectTexts } from './effect-texts.ts';
import { measureGauntlets } from './gauntlets.ts';
import { measureLives } from './lives.ts';
import { measureLoginCard } from './login-card.ts';
import { measureNights } from './nights.ts';
import { measurePage } from './page.ts';
import { measurePools } from './pools.ts';
import { measurePrompts } from './prompts.ts';
import { measureRooms } from './rooms.ts';
import { measureSettlements } from './settlements.ts';

/**
 * Runs the benchmark sections named on the command line, or all of them when none is named, and
 * prints each under its heading. The table ties a section's name to its description and its
 * measuring function, which may return its lines directly or as a promise. The same names serve to
 * check the arguments and to choose what runs, so a new section needs only its import and a row
 * here.
 */
const SECTIONS: [name: string, about: string, measure: () => string[] | Promise<string[]>][] = [
  ['page', 'on a mid-range phone (processor slowed four times, 1.6 Mbit/s, 150 ms)', measurePage],
  ['lives', 'on one core', measureLives],
  ['cards', 'of the document, outside any hand, on one core', measureCards],
  ['pools', 'of the whole roster, on one core', measurePools],
  ['settlements', 'of the whole roster, on one core', measureSettlements],
  ['login-card', 'with 15 characters of 16 cards each, on one core', measureLoginCard],
  ['cpu', 'of the whole roster, on one core', measureCpu],
  ['duels', 'of any fighters and levels, on one core', measureDuels],
  ['gauntlets', 'with the hard CPU on both sides, on one core', measureGauntlets],
  ['nights', 'of a card that has settled thirty, on one core', measureNights],
  ['boss-rounds', 'from the press to the next hand, on one core', measureBossRounds],
  ['rooms', 'that the server settles, without the network, on one core', measureRooms],
  ['prompts', 'to the AI, each with its largest input', measurePrompts],
  [
    'effect-texts',
    'of 10,000 characters, from the words to the effect chain, on one core',
    measureEffectTexts,
  ],
];

/**
 * The first two entries of argv are the Node executable and the script, so the section names begin
 * at the third.
 */
const wanted = process.argv.slice(2);
/**
 * Checked before anything is measured, so that a mistyped name ends the run at once and not after
 * minutes of work.
 */
const unknown = wanted.find((name) => !SECTIONS.some(([known]) => known === name));
if (unknown)
  throw new Error(`There is no section ${unknown}, only ${SECTIONS.map(([name]) => name).join(', ')}.`);

// The table sets the order, not the arguments: asking for lives page still prints page first, and
// a name given twice runs once. Awaiting each section before the next keeps them from competing
// for the processor and distorting each other's figures.
for (const [name, about, measure] of SECTIONS)
  if (wanted.length === 0 || wanted.includes(name)) print(`# ${name}, ${about}`, ...(await measure()), '');
