// Whole duels of characters that were written in the workbench. `OWN_DUELS=1000` makes it a long run.
import { expect, it } from 'vitest';
import { seededRandom } from '../../game/base/random.ts';
import { type Duel, playDuel } from '../../scripts/duels/duel.ts';
import { inventCharacter } from '../../scripts/duels/invented.ts';
import { ANY_MATCH, prepareMatches } from '../../scripts/duels/match.ts';
import { build, HERO } from '../unit/authoring/pool-card/workbench.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();
const matchOf = prepareMatches(ANY_MATCH);
const DUELS = Number(process.env.OWN_DUELS ?? 20);

it('lets a character from the form fight one of the roster with its own cards', () => {
  const hero = build(HERO);
  // `own` hands in the built character, and `left` names it by its id. The three seeds give the
  // expected card three duels in which to be played.
  const duels = [1, 2, 3].map((seed) =>
    playDuel({ ...matchOf(seed), left: hero.characterId, own: [hero], player: 'normal' }),
  );
  expect(duels.flatMap(listPlayed)).toContain('裂空横扫');
});

it(`brings ${DUELS} duels of random characters to a verdict`, () => {
  let withOwnCards = 0;
  for (let seed = 0; seed < DUELS; seed += 1) {
    // One seeded stream writes both characters, left before right, so swapping the two calls would
    // change what a seed stands for.
    const random = seededRandom(`own characters ${seed}`);
    const own = [inventCharacter('left', random), inventCharacter('right', random)];
    const duel = playDuel({ ...matchOf(seed), left: 'left', right: 'right', own });
    // Counts the duel once, however many such cards were played in it.
    if (listPlayed(duel).some((label) => label?.startsWith('自创招式'))) withOwnCards += 1;
  }
  // At the default of 20 duels at least 11 have to show such a card, or the invented cards would
  // hardly be tested.
  expect(withOwnCards).toBeGreaterThan(DUELS / 2);
});

/**
 * Flattens turns into hands and hands into results, and keeps the cards that have a result and
 * were not blocked.
 */
function listPlayed({ turns }: Duel) {
  const results = turns.flatMap(({ hands }) => hands).flatMap((hand) => hand.results);
  return results.filter(({ result }) => result && !result.blocked).map(({ action }) => action.label);
}
