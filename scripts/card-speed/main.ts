// node scripts/run.mjs card-speed [documents folder]
// How many cards one core previews, settles, judges and deals in a second. The CPU asks for all of it while the
// player waits.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { getBattleCardCandidates } from '../../game/duel/battle-data/ownership.ts';
import { calculateBattleCardSettlement } from '../../game/duel/battle-data/settlement.ts';
import type { BattleCharacter } from '../../game/duel/battle-data/types.ts';
import { calculateDuelCardFinalPreview } from '../../game/duel/cards/numbers/final-preview.ts';
import { runBattleSpecialEntry } from '../../game/duel/special-abilities/runtime.ts';
import type { DuelAction } from '../../game/duel/types.ts';

const SECONDS_EACH = 1;
const folder = process.argv[2] ?? 'site/public/data/battle';
const read = <List>(name: string, list: string): List[] =>
  JSON.parse(readFileSync(join(folder, `${name}.json`), 'utf8'))[list];

const cards = read<DuelAction>('cards', 'cards');
const characters = read<BattleCharacter>('characters', 'characters');
const abilities = read<unknown>('special-abilities', 'abilities');
const fighters = characters.map((character) => ({ ...character, ce: 200, maxCe: 300 }));
const [player, opponent] = fighters;
if (!cards[0] || !player) throw new Error(`${folder} holds no cards or no characters to play them`);

const battle = { left: player, round: 3 };
const measured: [what: string, act: (turn: number) => unknown][] = [
  ['cards previewed', (turn) => calculateDuelCardFinalPreview(pick(cards, turn), pick(fighters, turn))],
  [
    'cards settled',
    (turn) => calculateBattleCardSettlement(pick(cards, turn), pick(fighters, turn), opponent),
  ],
  [
    'cards judged by special abilities',
    (turn) => {
      const card = { ...pick(cards, turn) };
      return runBattleSpecialEntry('availability', { abilities, battle, side: 'left', action: card, card });
    },
  ],
  ['offers made', (turn) => getBattleCardCandidates({ cards }, pick(fighters, turn))],
];

print(`${cards.length} cards, ${characters.length} characters, one core`);
for (const [what, act] of measured) {
  countWithin(SECONDS_EACH / 4, act); // to warm up
  print(`${Math.round(countWithin(SECONDS_EACH, act) / SECONDS_EACH).toLocaleString('en')} ${what} a second`);
}

function countWithin(seconds: number, act: (turn: number) => unknown): number {
  const end = performance.now() + seconds * 1000;
  let turns = 0;
  while (performance.now() < end) for (let step = 0; step < 200; step += 1) act(turns++);
  return turns;
}

function pick<Entry>(list: readonly Entry[], turn: number): Entry {
  return list[turn % list.length] as Entry; // neither list is empty
}

function print(line: string): void {
  process.stdout.write(`${line}\n`);
}
