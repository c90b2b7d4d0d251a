/*
 * Covers three kinds of blow that do not follow the printed damage: a finisher paid for with the
 * HP of curses, a black flash that grows with a counter, and positive energy that either heals or
 * destroys. Most cases build a battle with bout, play a card through the whole settlement, and
 * then compare the result with the state of fighters, units and logs. Fields such as actorHp and
 * opponentHp in a result are changes, not totals. The battle is mutated by each play, so the order
 * of plays within a test matters.
 */
import { describe, expect, it } from 'vitest';
import { markAsCopy } from '../../../../game/duel/actions/copy-kinds.ts';
import { readCounter, setCounter } from '../../../../game/duel/counters/state.ts';
import { hasReverseCursedTechniqueOutputTarget } from '../../../../game/duel/damage/positive-energy.ts';
import { previewRavokaiBlackFlash } from '../../../../game/duel/techniques/aged-flash.ts';
import {
  applyMaximumPomberlyYsmeerArsenalBypass,
  getMaximumPomberlyCooldownState,
} from '../../../../game/duel/techniques/finisher.ts';
import type { MaximumPomberlySpec, PlayedCard } from '../../../../game/duel/types.ts';
import { newFighter, newUnit } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';
import { bout, card, MISS, play } from './bout.ts';

// Runs at the top level and not in a hook, because the flash card below is built from a shipped
// card while the describe bodies are still being collected, before hooks run.
loadShippedDuel();

describe('the finisher', () => {
  const finisher = (maximumPomberlySpec: MaximumPomberlySpec = {}) => card({}, {}, { maximumPomberlySpec });

  function withCurses() {
    const curses = [120, 80, 200].map((hp) =>
      newUnit('left', { id: `c${hp}`, hp, maxHp: hp, tags: ['cursed_spirit'] }),
    );
    const fighters = bout({ battlefieldUnits: curses, round: 4 });
    fighters.battle.left.raw.cursedEnergyScore = 4;
    Object.assign(fighters.right, { hp: 600, maxHp: 600 });
    return { ...fighters, curses };
  }

  // The curses hold 400 HP, fused strongest first, and 1.8 damage per HP makes 720. The cap of 450
  // is three quarters of the target's 600 maximum HP, and a ratio of 0 lifts it. In the last row
  // the minimum bonus of 1.3 applies although the pool bonus is off: 80 HP make 156, or 1.95 per
  // HP, instead of 144.
  it.each([
    [{}, [200, 120, 80], 720, 450],
    [{ maxUnits: 2 }, [200, 120], 576, 450],
    [{ unitIds: ['c80'] }, [80], 144, 144],
    [{ characterMaxHpDamageRatio: 0 }, [200, 120, 80], 720, 720],
    [{ unitIds: ['c80'], cePoolBonus: false, cePoolBonusMin: 1.3 }, [80], 156, 156],
  ])('with %o fuses %j', (spec, fused, uncapped, damage) => {
    const { battle, curses } = withCurses();
    const result = play(battle, finisher(spec));
    expect(result.maximumPomberly).toMatchObject({
      consumed: fused.map((hp) => ({ hp })),
      uncappedDamageFromHp: uncapped,
      damageFromHp: damage,
      aoe: true,
    });
    expect(result.directDamageBeforeScale).toBe(damage);
    expect(curses.filter(({ active }) => active)).toHaveLength(3 - fused.length);
  });

  it('meets every unit and the character with the whole blow, each behind its own defence', () => {
    const { battle } = withCurses();
    const sturdy = newUnit('right', { id: 'sturdy', hp: 300, maxHp: 300, unitStats: { block: 20 } });
    battle.battlefieldUnits?.push(sturdy, newUnit('right', { id: 'frail', tags: ['guard'] }));
    const { maximumPomberly, damageApplication } = play(battle, finisher({ unitIds: ['c80'] }));
    expect(maximumPomberly?.aoeResult).toMatchObject({ damagePerTarget: 144, targetCount: 3 });
    // The blow of 144 is not divided among the three targets: the block of 20 leaves 124, and 300
    // - 124 is 176.
    expect(sturdy.hp).toBe(176);
    expect(damageApplication?.defeatedUnits).toMatchObject([{ id: 'frail' }]);
    expect(damageApplication?.characterApplied).toBeGreaterThan(100);
    expect(battle.summonLog?.map(({ reason }) => reason)).toEqual([
      'maximum-pomberly-aoe',
      'maximum-pomberly-consume',
    ]);
  });

  it('deals nothing without a curse in play, and cools down after a release', () => {
    const { battle, curses } = withCurses();
    const cooling = finisher({ cooldownRounds: 2, maxUnits: 1 });
    play(battle, cooling);
    // The rounds are read from copies of the battle, so the battle itself stays in round 4 and the
    // play below still falls within the cooldown. Released in round 4 with a cooldown of 2, the
    // finisher is free again in round 7.
    const left = [4, 5, 6, 7].map(
      (round) => getMaximumPomberlyCooldownState({ ...battle, round }, 'left', cooling).remainingRounds,
    );
    expect(left).toEqual([3, 2, 1, 0]);
    expect(play(battle, cooling).directDamage).toBe(0);

    battle.round = 9;
    // With the curses out of play there is nothing to fuse, and the printed damage of 50 does not
    // step in for them.
    for (const curse of curses) curse.active = false;
    expect(play(battle, card({ damage: 50 }, {}, { maximumPomberlySpec: {} })).directDamage).toBe(0);
  });

  it('strikes with a set amount as a copy from the arsenal', () => {
    const own = { id: 'maximum_pomberly', name: '极之番-潘柏', tags: ['咒灵操术'], maximumPomberlySpec: {} };
    expect(applyMaximumPomberlyYsmeerArsenalBypass(own)).toBeUndefined();
    // The free-use flag is set together with the copy mark. The card without them gets no set
    // amount and has to go by the curses in play.
    const lent = markAsCopy({ ...own, ysmeerArsenalFreeUse: true });
    expect(applyMaximumPomberlyYsmeerArsenalBypass(lent)?.damageFromHp).toBe(120);
  });
});

describe("the old fighter's black flash", () => {
  const OWNER = { specialHandTags: ['tahlix_after68_black_flash'] };
  const flash = card({}, { ravokaiBlackFlash: true });

  // Twenty stacks give no more than ten, so growth has a ceiling. HP counts as well: at ten
  // stacks, 3000 more HP add 25 damage.
  it.each([
    [1000, 0, 75],
    [1000, 10, 200],
    [1000, 20, 200],
    [4000, 10, 225],
  ])('makes of %d HP and %d stacks a blow of %d', (hp, stacks, damage) => {
    const { battle, left, right } = bout({ left: newFighter('left', OWNER) });
    left.hp = hp;
    setCounter(battle, 'left', 'tahlix_after68_black_flash', 'black_flash_growth', stacks);
    expect(previewRavokaiBlackFlash({}, left, right, battle).directDamage).toBe(damage);
  });

  it('heals and grows when it hits, and does nothing when it misses', () => {
    const { battle, left, right } = bout({ left: newFighter('left', OWNER) });
    Object.assign(left, { hp: 1000, maxHp: 2000, ce: 200, maxCe: 300 });
    const hit = play(battle, flash);
    expect(hit).toMatchObject({ actorHp: 80, actorCe: 8, actorStability: 0.01, blackFlashLabel: '黑闪！' });
    // The blow is worked out from the stacks held before it, none here, which gives the 75 of the
    // first row above. The stack it earns counts for later blows.
    expect(hit.ravokaiBlackFlash).toMatchObject({
      directDamageBeforeDefense: 75,
      directDamage: hit.damageApplied,
    });
    expect(hit.damageApplied).toBeLessThan(75);
    expect(right.statusEffects).toMatchObject([{ id: 'ravokaiBlackFlashShock' }]);

    battle.rng = MISS;
    expect(play(battle, flash)).toMatchObject({
      actorHp: 0,
      opponentHp: 0,
      ravokaiBlackFlash: { evaded: true },
    });
    // Two flashes were played and one stack is there, so the miss added none.
    expect(readCounter(battle, 'left', 'tahlix_after68_black_flash', 'black_flash_growth')).toBe(1);
  });
});

describe('positive energy', () => {
  const output = (changes: Partial<PlayedCard> = {}): PlayedCard =>
    card(
      { healing: 50, special: { rctOutput: true, rctOutputExternal: true } },
      { rctOutputExternal: true },
      changes,
    );
  const spirit = (id: string, side: 'left' | 'right', hp = 100) =>
    newUnit(side, { id, hp, maxHp: 100, tags: ['cursed_spirit'] });

  it('wears down the shell of a cursed spirit and then destroys him, not his units', () => {
    const unit = spirit('minion', 'right');
    const { battle, right } = bout({
      right: newFighter('right', { isCurse: true }),
      battlefieldUnits: [unit],
    });
    right.statusEffects.push({ id: 'positive_energy_shell', value: 2, rounds: 999 });
    // The shell of 2 absorbs two uses, one point each, and the third takes the full 500 HP. The
    // log below has the newest entry first, hence 0, 0, 1.
    const uses = [1, 2, 3].map(() => play(battle, output()));
    expect(uses.map(({ directDamage }) => directDamage)).toEqual([0, 0, 500]);
    expect(battle.rctOutputLog?.map((entry) => entry.positiveEnergyShellRemaining)).toEqual([0, 0, 1]);
    expect([right.hp, unit.hp]).toEqual([0, 100]);
  });

  it("destroys an enemy's curse before it heals, unless it is aimed at friends", () => {
    const [own, enemy] = [spirit('own', 'left', 10), spirit('enemy', 'right')];
    const { battle, left } = bout({ battlefieldUnits: [own, enemy] });
    left.hp = 150;
    // Aimed at friends, the card heals the wounded unit from 10 to 50 and passes over both its own
    // player and the enemy's curse. The printed 50 is worth 40 here.
    expect(play(battle, output({ targetPlan: { target: 'ally' } })).actorHealing).toBe(0);
    expect([own.hp, left.hp, enemy.hp]).toEqual([50, 150, 100]);
    play(battle, output());
    expect(enemy.hp).toBe(0);
    // The enemy's curse is gone by now, so the same card without a plan falls back to healing its
    // player.
    expect(play(battle, output())).toMatchObject({
      actorHealing: 40,
      damageTarget: { selectionMode: 'rct_output_self_recovery_fallback' },
    });
  });

  it('has no target while nobody is hurt or cursed, whichever enemy the plan names', () => {
    const { battle, left, right } = bout({ battlefieldUnits: [newUnit('right')] });
    const aimed = output({ targetPlan: { primaryTargetId: 'unit' } });
    // Everyone is at full HP and the named unit is no curse, so naming it does not make it a
    // target. Once a curse joins that side there is a target, although the plan still names the
    // other unit.
    expect(hasReverseCursedTechniqueOutputTarget(aimed, left, right, battle)).toBe(false);
    battle.battlefieldUnits?.push(spirit('enemy', 'right'));
    expect(hasReverseCursedTechniqueOutputTarget(aimed, left, right, battle)).toBe(true);
    const atFriends = output({ targetPlan: { targetSide: 'left' } });
    expect(hasReverseCursedTechniqueOutputTarget(atFriends, left, right, battle)).toBe(false);
  });
});
