/*
 * Plays the shipped amber cards straight through the technique's own functions, without the
 * data-driven ability runner. One function applies what a played card does to its owner, the other
 * turns the opponent's charges into damage. Both keep their counters in the battle, so the plays
 * within a test add up.
 */
import { describe, expect, it } from 'vitest';
import {
  getDuelSpecialCardByCardId,
  prepareDirectBattleCardHandAction,
} from '../../../../game/duel/actions/battle-cards.ts';
import { readCounter, setCounter } from '../../../../game/duel/counters/state.ts';
import {
  applyMythicalBeastAmberChargeDamage,
  applyMythicalBeastAmberRuntimeEffects,
} from '../../../../game/duel/techniques/amber.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { loadShippedDuel } from '../shipped.ts';
import { sitDownAsOwner } from './table.ts';

loadShippedDuel();

/** As a hand holds it: under its action's id. */
function held(name: string): DuelAction {
  const card = getDuelSpecialCardByCardId(`card_brezzic_${name}`);
  // Fails by name here, before a missing card could show up as a puzzling result further down.
  if (!card) throw new Error(`no amber card ${name}`);
  return prepareDirectBattleCardHandAction(card);
}

describe('the mythical beast amber', () => {
  it('is released, and cracks by one and two under its finishers, up to nine', () => {
    const { actor, opponent, battle } = sitDownAsOwner('mythical_beast_amber');
    const play = (card: DuelAction) => applyMythicalBeastAmberRuntimeEffects(card, actor, opponent, battle);
    expect(play(held('mythical_beast_release'))).toEqual({ released: true });
    // The counters carry over from play to play: 0 + 1 = 1, then 1 + 2 = 3.
    expect(play(held('lightning_body_overload'))).toEqual({ fractureBefore: 0, fractureAfter: 1 });
    expect(play(held('electromagnetic_annihilation'))).toEqual({ fractureBefore: 1, fractureAfter: 3 });
    // The effect alone does nothing; the card must also bear the family's tag. With it, 3 + 8 = 11
    // is held to the limit of 9.
    const cracking = { id: 'step', effects: { mythicalBeastAmberFractureDelta: 8 } };
    expect(play(cracking)).toBeUndefined();
    expect(play({ ...cracking, tags: ['mythical_beast_amber'] })).toEqual({
      fractureBefore: 3,
      fractureAfter: 9,
    });
  });

  it('spends the opponent’s charges on the annihilation', () => {
    const { actor, opponent, battle } = sitDownAsOwner('mythical_beast_amber');
    setCounter(battle, 'right', 'mythical_beast_amber', 'charge', 4);
    const strike = (damage: number) =>
      applyMythicalBeastAmberChargeDamage(
        held('electromagnetic_annihilation'),
        opponent,
        damage,
        actor,
        battle,
      );
    // A blow without damage must return before it touches the charges; the next strike still finds
    // all four.
    expect(strike(0)).toBeUndefined();
    // Four charges at 0.18 each give 50 × 1.72 = 86.
    expect(strike(50)).toMatchObject({ after: 86, consumed: 4 });
    expect(readCounter(battle, 'right', 'mythical_beast_amber', 'charge')).toBe(0);
  });
});
