// npm run play-card -- --left 柯特罗 --right 摩沃恩 --card 苍,苍,茈 --seed 7
// The left fighter's pool with prices and refusals; then the named cards, one after the other, stage by stage.
import { parseArgs } from 'node:util';
import { getActionLabel } from '../../game/duel/actions/words.ts';
import { explainDuelCardIneligibility } from '../../game/duel/hand/rights/eligibility.ts';
import { buildDuelActionPool } from '../../game/duel/pool/pool.ts';
import { findFighters } from '../duels/fighters.ts';
import { startBattle } from '../duels/replay.ts';
import { print } from '../harness.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { tellStages } from './stages.ts';

/**
 * Sets up one battle between two named fighters, lists what the left one could play, and then
 * plays the cards asked for. They all act on the same battle, so each card meets the costs and
 * effects that the earlier ones left behind. The seed goes into the battle and its start time is
 * fixed.
 */
const { values } = parseArgs({
  options: {
    left: { type: 'string', default: 'ketrow_ambrel_corlandis' },
    right: { type: 'string', default: 'morvane_velin' },
    card: { type: 'string', default: '' },
    seed: { type: 'string', default: '1' },
  },
});

// Has to run before the fighters are looked up and the battle is built from the duel's documents.
loadShippedDuel();
const [left = '', right = ''] = [values.left, values.right].map((name) => findFighters(name)[0]?.id);
const battle = startBattle({ left, right, difficulty: 'normal', seed: values.seed, startedAt: 0 });
const { p1: actor, p2: opponent } = battle.resourceState;
/**
 * Built anew for each use, since prices and refusals may change with every card played.
 */
const buildPool = () => buildDuelActionPool(actor, opponent, battle);

print([actor, opponent].map(({ name, hp, ce }) => `${name} (${hp} HP, ${ce} CE)`).join(' against '));
for (const card of buildPool()) {
  const denial = explainDuelCardIneligibility(card, actor, battle);
  // A card that is never dealt shows that reason alone, even if it is also unavailable at the
  // moment.
  const refusal = denial ? `never dealt: ${denial}` : card.unavailableReason;
  print(
    `${card.costCe.toFixed(1).padStart(8)} CE  ${getActionLabel(card)} (${card.id})  ${refusal}`.trimEnd(),
  );
}

// `苍,苍,茈` plays the first card twice and then the other; empty names between commas are skipped.
for (const name of values.card.split(',').filter(Boolean)) {
  const card = buildPool().find((each) => each.id === name || getActionLabel(each) === name);
  if (!card) throw new Error(`${actor.name} has no card ${name}.`);
  print(`\n${getActionLabel(card)}`);
  // A refused card is reported and the next one still gets its turn, whereas an unknown name stops
  // the program.
  if (card.available) print(...tellStages(card, { actor, opponent, battle }));
  else print(`  refused: ${card.unavailableReason}`);
}
