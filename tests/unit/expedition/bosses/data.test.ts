// The bosses' blocks of the shipped document, held against each other and against the cards.
import { describe, expect, test } from 'vitest';
import { getCachedDuelActionPool } from '../../../../game/duel/hand/cards/offers.ts';
import { getEncounter } from '../../../../game/expedition/battle/scene.ts';
import { getAbrevothBossMechanic } from '../../../../game/expedition/bosses/abrevoth/mechanic.ts';
import { hasCardId } from '../../../../game/expedition/bosses/contract/enemy.ts';
import type { StagedMechanic } from '../../../../game/expedition/bosses/contract/types.ts';
import { getPholbriBossMechanic } from '../../../../game/expedition/bosses/pholbri/mechanic.ts';
import { getYsquellGorvashBossMechanic } from '../../../../game/expedition/bosses/pursuit/mechanic.ts';
import { getSelviqueBossMechanic } from '../../../../game/expedition/bosses/selvique/mechanic.ts';
import { getTowerBossMechanic } from '../../../../game/expedition/bosses/tower/mechanic.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

/** Every boss whose block has stages of intents and tactic cards, by encounter. */
const STAGED: [string, (written: object | undefined) => StagedMechanic | null][] = [
  ['abrevoth_station', getAbrevothBossMechanic],
  ['pholbri_rotation', getPholbriBossMechanic],
  ['ysquell_gorvash', getYsquellGorvashBossMechanic],
  ['fenstrow_selvique_last_stand', getSelviqueBossMechanic],
  ['selvique_pursuit', getSelviqueBossMechanic],
];

describe.each(STAGED)('%s', (encounterId, read) => {
  // A function and not a constant, so that the night is opened inside the running test, before the
  // encounter is looked up. Read while the suites are being collected, the encounter would be
  // asked for too early.
  const stages = () => {
    openNight();
    return given(read(getEncounter(encounterId).bossMechanic)).stages;
  };
  // Keeps each intent beside the cards of its own stage, because an answer that exists only in
  // another stage would be no use to the player.
  const intents = () =>
    stages().flatMap((stage) => stage.intents.map((intent) => ({ intent, cards: stage.tacticalCards })));

  test('every stage has intents, and a turn in which to show each of them', () => {
    for (const stage of stages()) {
      // A stage gives its length either as a count or as a first and last round. The range
      // includes both ends, hence the + 1: rounds 2 to 4 make 3 turns. With one intent per turn,
      // the slice below leaves those that never get their turn, such as the fourth of four in a
      // stage of 3 turns.
      const turns = 'rounds' in stage ? Number(stage.rounds) : stage.roundEnd - stage.roundStart + 1;
      const neverShown = stage.intents.slice(turns).map(({ id }) => id);
      expect(stage.intents, stage.id).not.toEqual([]);
      expect(neverShown, `${stage.id} lasts ${turns} turns`).toEqual([]);
    }
  });

  test('every answer is a card of its stage, and no detail names its best one', () => {
    for (const { intent, cards } of intents()) {
      // Answers are matched with the cards' effects, not their ids. The stage may hold further
      // cards, since arrayContaining only asks that the answers be among them.
      const answers = [intent.counterId, ...intent.safeCounterIds];
      expect(
        cards.map(({ effect }) => effect),
        intent.id,
      ).toEqual(expect.arrayContaining(answers));
      expect(intent.detail).not.toBe('');
      expect(intent.detail).not.toContain(cards.find(({ effect }) => effect === intent.counterId)?.label);
    }
  });

  test('every card that an intent names is one of the boss', async () => {
    const named = intents().map(({ intent }) => intent);
    const battle = (await openBossFight(encounterId)).battle();
    // The boss's side comes first here, so the pool is drawn up from his point of view and holds
    // the cards he can play.
    const pool = getCachedDuelActionPool(battle.resourceState.p2, battle.resourceState.p1, battle);
    const names = named.flatMap(({ enemyCardNames }) => enemyCardNames);
    const ids = named.flatMap(({ enemyCardIds }) => enemyCardIds);
    // Filtering for the misses makes a failure print the very names or ids that no card in the
    // pool carries.
    expect(names.filter((name) => !pool.some(({ label }) => label === name))).toEqual([]);
    expect(ids.filter((id) => !pool.some((card) => hasCardId(card, id)))).toEqual([]);
  });
});

test('every answer of the seance is a card of its phase, and no detail names it', () => {
  openNight();
  const seance = getTowerBossMechanic(getEncounter('tail_granny_gorvash').bossMechanic);
  // Besides failing the test when nothing is read, this check narrows the type, so that both
  // phases can be taken from the block below.
  if (seance?.id !== 'tower_seance_gorvash') throw new Error('The seance has no mechanic.');
  const { phase1, phase2 } = seance;
  // The first phase keeps its intents in groups and the second in a plain list; flattening the
  // groups lets one loop check both.
  for (const { intents, tacticalCards } of [
    { ...phase1, intents: Object.values(phase1.intents).flat() },
    phase2,
  ]) {
    // Comparing sets works in both directions: an answer without a card fails, and so does a card
    // that answers no intent. The staged bosses above are held only to the first half.
    expect(new Set(intents.map(({ counterId }) => counterId))).toEqual(
      new Set(tacticalCards.map(({ effect }) => effect)),
    );
    for (const { detail } of intents)
      expect(tacticalCards.filter(({ label }) => detail.includes(label))).toEqual([]);
  }
});
