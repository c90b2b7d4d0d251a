import { beforeAll, expect, it } from 'vitest';
import { setCounter } from '../../../../game/duel/counters/state.ts';
import { getDuelHandCardViewModel } from '../../../../game/duel/hand/cards/offers.ts';
import { getDuelCompactAttackValue } from '../../../../game/duel/hand/cards/shown-attack.ts';
import { buildDuelActionPool } from '../../../../game/duel/pool/pool.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';
import { HIT, play } from './bout.ts';

beforeAll(loadShippedDuel);

it.each<[card: string, who: string, meanwhile: (battle: DuelBattle) => unknown]>([
  ['obrastel_see_you_off', 'obrastel_tresholt', (battle) => Object.assign(battle, { round: 5 })],
  [
    'estravo_ever_closer',
    'estravo_corlandis',
    (battle) => setCounter(battle, 'left', 'drisquane', 'length', 1),
  ],
  [
    'ravokai_black_flash',
    'tahlix_brenvoch_after68',
    ({ resourceState }) => Object.assign(resourceState.p1, { hp: 300 }),
  ],
  ['ce_reinforcement', 'obrastel_tresholt', (battle) => Object.assign(battle, { selectedTactic: 'delay' })],
  ['domain_expand', 'morvane_velin', (battle) => Object.assign(battle, { selectedTactic: 'delay' })],
  [
    'basic_physical_strike',
    'obrastel_tresholt',
    ({ resourceState }) => resourceState.p1.statusEffects.push({ id: 'blackFlashWindow', rounds: 1 }),
  ],
])('%s takes what its face says, also when that has changed since it was dealt', (id, who, meanwhile) => {
  const battle = shippedBattle(who, 'burrask_velin', {
    rng: HIT,
    selectedTactic: 'technique',
    opponentTactic: 'technique',
  });
  const { p1, p2 } = battle.resourceState;
  const card = buildDuelActionPool(p1, p2, battle).find((each) => each.id === id);
  if (!card) throw new Error(`${who} has no ${id}`);
  const readFace = () => getDuelCompactAttackValue(getDuelHandCardViewModel(card, p1, p2, battle), card);
  const dealt = readFace();
  meanwhile(battle);
  const shown = readFace();
  expect(shown).not.toBe(dealt);
  expect(play(battle, card).damageApplied).toBe(shown);
});
