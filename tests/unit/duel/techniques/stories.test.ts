// One story for each technique with a stock of its own, through the real pool, gate and settlement.
import { describe, expect, it } from 'vitest';
import { getDuelActionAvailability } from '../../../../game/duel/gates/availability.ts';
import { buildDuelActionPool } from '../../../../game/duel/pool/pool.ts';
import { applyDuelActionEffect } from '../../../../game/duel/settlement/settle.ts';
import type { DuelCharacterProfile, PlayedCard } from '../../../../game/duel/types.ts';
import { newFighter } from '../battle.ts';
import { fighterNamed, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { sitDown } from './table.ts';

loadShippedDuel();

/** Every blow lands, and nobody runs out of anything but his technique's stock. */
function duel(left: DuelCharacterProfile) {
  // The whole shipped battle goes in as the table's changes, and its rng is fixed at 0, so chance
  // cannot vary a story.
  const table = sitDown(shippedBattle(left, newFighter('right'), { rng: () => 0 }));
  const { actor, opponent, battle } = table;
  Object.assign(actor, { hp: 600, maxHp: 600, ce: 1000, maxCe: 1000, isZeroCe: false, hasCe: true });
  Object.assign(opponent, { hp: 5000, maxHp: 5000 });
  return {
    ...table,
    // This replaces the table's refusal, which asks the technique gates alone. It takes the card
    // as it is, so a story calls show first.
    refusal: (card: PlayedCard) => getDuelActionAvailability(card, actor, opponent, battle).reason,
    fromPool(name: string) {
      // The pool is built anew on each call. A card fetched earlier keeps its old verdict, so a
      // story has to fetch it again after the stock has changed.
      const card = buildDuelActionPool(actor, opponent, battle).find(
        ({ id, label }) => id === name || label === name,
      );
      if (!card) throw new Error(`${name} is not in the pool`);
      return card;
    },
    settle(card: PlayedCard) {
      const outcome = applyDuelActionEffect(card, actor, opponent, battle);
      // A blocked card stops the story here; a refusal that is expected has to be read from
      // applyDuelActionEffect directly, as the blood story does.
      if (outcome.blocked) throw new Error(outcome.reason);
      return outcome;
    },
  };
}

const ownerOf = (tag: string) => newFighter('left', { specialHandTags: [tag] });

describe('through pool, gate and settlement', () => {
  it('blood is refused, built by a conversion, and spent on a burst', () => {
    const { fromPool, settle, stock, actor, opponent, battle } = duel(fighterNamed('阿布雷'));
    const early = fromPool('伊芙缇');
    expect(early.unavailableReason).toContain('至少需要3层「血」');
    expect(applyDuelActionEffect(early, actor, opponent, battle).blocked).toBe(true);
    // A refused settlement must not have charged any cost before it noticed the shortage.
    expect(actor).toMatchObject({ hp: 600, ce: 1000 });

    settle(fromPool('血铸咒力'));
    // The conversion costs 60 HP and lifts the energy to 1039, past its maximum of 1000, with the
    // 39 on top recorded as temporary.
    expect(actor).toMatchObject({ hp: 540, ce: 1039, temporaryCeOverCap: 39 });
    expect(stock('blood')).toBe(4);

    expect(settle(fromPool('伊芙缇')).bloodManipulation).toMatchObject({
      actualHpCost: 16.2,
      originalBaseDamage: 42.4,
      damageFromBlood: 32,
    });
    expect(stock('blood')).toBe(0);
    expect(opponent.hp).toBeLessThan(5000);
  });

  it('mass is refused, gathered, and collapsed at its maker’s cost', () => {
    const { show, refusal, settle, actor } = duel(ownerOf('star_rage'));
    const hole = { id: 'hole', starRageEffect: 'black_hole', starRageConsumeAllMass: true };
    expect(refusal(show(hole))).toBe('质量不足以生成黑洞');
    // The owner's first 1, the 3 gathered and 1 more for a card played alone make 5, which is just
    // enough for the hole.
    settle(show({ id: 'star_rage_gather', starRageMassGain: 3, selectedCount: 1 }));
    expect(refusal(show(hole))).toBe('');
    expect(settle(show(hole)).starRage).toMatchObject({ blackHoleN: 5, massAfter: 0 });
    // A hole of 5 mass costs 0.6 of the maker's HP: 600 less 360 leaves 240.
    expect(actor.hp).toBe(240);
  });

  it('a boost doubles the attack that was dealt before it', () => {
    const peck = { id: 'peck', damage: 100, blackBirdSpec: { effect: 'attack', featherCost: 3 } };
    const play = (...beside: PlayedCard[]) => {
      const { show, pick, settle } = duel(ownerOf('black_bird_manipulation'));
      // The attack is shown before the boost enters the plan, so the doubling has to be found at
      // settlement. Each call of play opens a fresh duel, which keeps the two damages comparable.
      const dealt = show(peck);
      pick(...beside, dealt);
      return settle(dealt);
    };
    const boosted = play({ id: 'boost', blackBirdSpec: { effect: 'boost' } });
    // Twice the card's own cost of 3 feathers.
    expect(boosted.blackBirdManipulation?.consumed).toBe(6);
    expect(boosted.directDamage / play().directDamage).toBeCloseTo(2, 1);
  });

  it('a turn of damage raises the frame rate to what a card asks for', () => {
    const { show, refusal, settle } = duel(ownerOf('projection_sorcery'));
    const frameBreak = {
      id: 'break',
      projectionSorcery: { effect: 'frame_break', minFrame: 14, frameCost: 5 },
    };
    expect(refusal(show(frameBreak))).toContain('帧率不足');
    // The dash is settled as the last card of the turn, and the frame rate then stands at 14,
    // exactly the break's minimum; its cost of 5 leaves 9.
    settle({ ...show({ id: 'dash', damage: 40, projectionSorcery: {} }), selectedLast: true });
    expect(refusal(show(frameBreak))).toBe('');
    expect(settle(show(frameBreak)).projectionSorcery?.immediate).toMatchObject({
      frameBefore: 14,
      frameAfter: 9,
    });
  });

  it('the amber opens its finishers, which crack it', () => {
    const { battle, fromPool, settle } = duel(fighterNamed('布雷齐奥克'));
    battle.round = 1;
    expect(settle(fromPool('brezzic_mythical_beast_release')).mythicalBeastAmber?.released).toBe(true);
    expect(settle(fromPool('brezzic_electromagnetic_annihilation')).mythicalBeastAmber?.fractureAfter).toBe(
      2,
    );
  });
});
