/*
 * Checks which cards the technique families grant the boss and what those cards are worth, given
 * the round, his HP, his opponent's HP and the state in karveltGauntlet. Most cases seat him
 * through bossIn, change the table and read the list from cardsAt, which is built anew at each
 * call. The first case instead runs a real battle, with the gauntlet state put on it after the
 * start, and plays cards from the pool. The last turns to fighters who merely share a trait with
 * him.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { listCardsOnOffer } from '../../../../game/duel/battle/availability.ts';
import { setDuelUnitHp } from '../../../../game/duel/field/units.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { applyDuelSummonAction } from '../../../../game/duel/summons/summoning.ts';
import { listTechniqueCards } from '../../../../game/duel/techniques/orders.ts';
import type { KarveltGauntlet } from '../../../../game/duel/types.ts';
import { idsOf, newFighter } from '../battle.ts';
import { marksOf } from '../domains/opening.ts';
import { seat } from '../gates/seat.ts';
import { startDuel } from '../round/duel.ts';
import { HIT, play } from '../settlement/bout.ts';
import { fighter, loadShippedDuel } from '../shipped.ts';
import { sitDown } from './table.ts';

beforeEach(loadShippedDuel);

const cardsAt = ({ actor, opponent, battle }: ReturnType<typeof sitDown>) =>
  listTechniqueCards('granted', actor, opponent, battle);

function bossIn(round: number, gauntlet: Partial<KarveltGauntlet> = {}) {
  // The overrides come last, so a row that gives bossLife 2 replaces the default of 1.
  const karveltGauntlet = { bossLife: 1, pendingBoundWorldSlash: null, ...gauntlet } as KarveltGauntlet;
  const right = newFighter('right', { traits: ['已调幅布丽默拉'] });
  const table = sitDown({ round, karveltGauntlet, right }, 'right');
  table.actor.name = '摩沃恩';
  return table;
}

describe('the boss of the gauntlet', () => {
  it('is dealt his cards, calls each shikigami once, and announces the slash that follows the first', () => {
    const shrine = fighter('morvane_heian_or_corlandis');
    // The two tags are added to the shrine's own, which must stay for his shrine cards to be dealt
    // as well.
    const specialHandTags = [...shrine.specialHandTags, 'ten_shadows', 'World Slash'];
    const card = { ...shrine.characterCardProfile, specialHandTags, innateTraits: ['已调幅布丽默拉'] };
    const battle = startDuel({ right: evaluateDuelCharacterCard(card) });
    // This second table serves only as a source of gauntlet state; its battle is thrown away.
    const { karveltGauntlet } = bossIn(0, { worldSlashGranted: true }).battle;
    Object.assign(battle, { karveltGauntlet, rng: HIT });
    const { actor, opponent, offered, pool } = seat(battle, 'right');
    const summons = ['adjusted_blimmerath_card', 'karvelt_subdued_tovrask_summon'];
    expect(idsOf(listCardsOnOffer(battle, 'right'))).toEqual(
      expect.arrayContaining([...summons, 'karvelt_world_slash', 'karvelt_first_life_furnace']),
    );

    for (const id of summons) play(battle, offered(id), 'right');
    expect(idsOf(pool()).filter((id) => summons.includes(id))).toEqual([]);
    play(battle, offered('karvelt_world_slash'), 'right');
    expect(opponent.hp).toBe(0);

    // The first slash has left the opponent at 0, so HP is restored to show that the bound slash
    // takes nothing when played and leaves a mark on the caster.
    opponent.hp = opponent.maxHp;
    expect(play(battle, offered('karvelt_bound_world_slash'), 'right').delayedWorldSlash).toBe(true);
    expect(opponent.hp).toBe(opponent.maxHp);
    expect(marksOf(actor)).toContain('karveltBoundWorldSlashGesture');
  });

  it('begins with his shrine and his two shikigami, each with a family that the hand can check', () => {
    // The order matters too: the damage case below takes the first three cards as the shrine's.
    expect(cardsAt(bossIn(0)).map(({ id, sourceTechniqueFamily }) => [id, sourceTechniqueFamily])).toEqual([
      ['karvelt_first_life_dismantle', 'shrine'],
      ['karvelt_first_life_cleave', 'shrine'],
      ['karvelt_first_life_furnace', 'shrine'],
      ['adjusted_blimmerath_card', 'ten_shadows'],
      ['karvelt_subdued_tovrask_summon', 'ten_shadows'],
    ]);
  });

  // Damages stand in the order dismantle, cleave, furnace. Rows two and three differ only in the
  // challenger's HP: going from 400 to 1000 lifts dismantle from 50 to 115. A challenger at 0 HP
  // is still cut for 42, so part of the damage doesn't depend on his HP.
  it.each([
    [1, 100, 400, [26, 36, 84]],
    [9, 50, 400, [50, 66, 148]],
    [9, 50, 1000, [115, 144, 340]],
    [13, 58, 0, [42, 54, 122]],
    [13, 10, 400, [35, 46, 102]],
  ])('in round %d at %d HP cuts a challenger of %d HP for %o', (round, hp, challengerHp, damages) => {
    const table = bossIn(round);
    table.actor.hp = hp;
    // HP is written directly and may stand above the maximum of 300.
    Object.assign(table.opponent, { hp: challengerHp, maxHp: 300 });
    const slashes = cardsAt(table).slice(0, 3);
    expect(slashes.map(({ effect }) => effect?.damage)).toEqual(damages);
  });

  const pending = {
    casterSide: 'right',
    targetSide: 'left',
    triggerTurn: 7,
    hitRate: 0.7,
    resolved: false,
  } as const;
  // The last column is the slash's final tag, and undefined stands for no slash in the list. A
  // pending slash blocks a further one, and in the second life a slash last used in 6 is missing
  // in turn 7 and back in turn 8.
  it.each<[number, Partial<KarveltGauntlet>, string | undefined]>([
    [6, {}, undefined],
    [6, { worldSlashGranted: true }, '终结'],
    [6, { worldSlashGranted: true, worldSlashUsed: true }, '延迟终结'],
    [6, { worldSlashGranted: true, worldSlashUsed: true, pendingBoundWorldSlash: pending }, undefined],
    [1, { bossLife: 2 }, '即时终结'],
    [7, { bossLife: 2, boundWorldSlashLastRound: 6 }, undefined],
    [8, { bossLife: 2, boundWorldSlashLastRound: 6 }, '即时终结'],
  ])('in turn %d of %o holds the world slash %s', (turn, gauntlet, form) => {
    // Turns count from one and rounds from zero, so turn 6 is seated as round 5.
    const slash = cardsAt(bossIn(turn - 1, gauntlet)).find(({ label }) => label?.includes('世界斩'));
    expect(slash?.tags?.at(-1)).toBe(form);
    if (slash) expect(slash).toMatchObject({ damage: 1099, instantKillOnHit: form !== '延迟终结' });
  });

  it('is offered each shikigami again only after it has fallen', () => {
    const table = bossIn(0);
    const summons = () => cardsAt(table).filter(({ summonSpec }) => summonSpec);
    for (const card of summons()) applyDuelSummonAction(card, table.actor, table.battle);
    expect(summons()).toEqual([]);
    for (const unit of table.battle.battlefieldUnits ?? []) setDuelUnitHp(unit, 0);
    expect(summons()).toHaveLength(2);
  });

  it('shares only the adjusted general, with whoever has that trait', () => {
    // The trait is spelled differently from the boss's and stands among the innate ones, yet it
    // counts. Matching against an array of one also proves that no other card is granted.
    const adept = sitDown({ left: newFighter('left', { innateTraits: ['已调幅的·布丽默拉'] }) });
    expect(cardsAt(adept)).toMatchObject([{ label: '布丽默拉牌', summonSpec: { maintenanceCeCost: 22 } }]);
    expect(cardsAt(sitDown({ left: newFighter('left', { traits: ['未调幅布丽默拉'] }) }))).toEqual([]);
  });
});
