/*
 * Checks the last step of damage, where an amount meets the HP of a unit or a character, together
 * with healing and instant kills. Units answer with their dodge, block and reduction; characters
 * with shields, miracles and a scenario's limit. The functions change the target in place and
 * return an account of what they did, so the tests compare both. Several tests strike the same
 * target repeatedly, because shields and miracle stocks are used up from one blow to the next.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  applyDuelHpDamageToTarget,
  applyDuelHpHealingToTarget,
  applyDuelInstantKillToTarget,
} from '../../../../game/duel/damage/hp.ts';
import { characterTarget, unitTarget } from '../../../../game/duel/damage/targets.ts';
import { setDuelMiracleStockpile } from '../../../../game/duel/stocks/miracles.ts';
import type { DamageApplication, DuelResource, UnitStats } from '../../../../game/duel/types.ts';
import { newFighter, newUnit } from '../battle.ts';
import { withScenario } from '../scenario.ts';
import { loadShippedDuel } from '../shipped.ts';
import { arena } from './arena.ts';

beforeEach(loadShippedDuel);

test.each<[UnitStats, number, number, Partial<DamageApplication>]>([
  [{ block: 30 }, 20, 0, { applied: 0, blocked: 20, overkill: 0 }],
  [{ block: 40 }, 100, 0.5, { applied: 80, blocked: 20, blockIgnored: 20, blockIgnoreRatio: 0.5 }],
  [{ block: 100 }, 50, 5, { applied: 40, blocked: 10 }],
  [{ block: 20, damageReductionRatio: 0.25 }, 100, 0, { applied: 60, reduced: 20, afterHp: 40 }],
  [{ damageReductionRatio: 0.95 }, 100, 0, { applied: 10 }],
  [{}, 130, 0, { applied: 100, overkill: 30, defeated: true }],
])('a unit with %j is hit by %d at a penetration of %d', (unitStats, damage, blockIgnoreRatio, outcome) => {
  const unit = newUnit('right', { hp: 100, unitStats });
  const application = applyDuelHpDamageToTarget(unitTarget(unit), damage, arena().battle, {
    blockIgnoreRatio,
  });
  expect(application).toMatchObject(outcome);
  // HP falls by exactly the applied amount, never below 0, and the unit leaves play only when it
  // is defeated.
  expect([unit.hp, unit.active]).toEqual([100 - application.applied, !outcome.defeated]);
});

test('a unit dodges below its rate and says so; a roll at its rate hits', () => {
  const target = unitTarget(
    newUnit('right', { name: '石犬', hp: 100, unitStats: { fixedEvasionRate: 0.5 } }),
  );
  // The roll of 0.4 is below the dodge rate of 0.5. The clock at 7000 makes the lifetime of the
  // floating text visible: it expires 1000 later.
  const { battle } = arena({ rng: () => 0.4, now: () => 7000 });
  expect(applyDuelHpDamageToTarget(target, 30, battle)).toMatchObject({
    applied: 0,
    evaded: true,
    afterHp: 100,
  });
  expect(battle.evasionLog).toMatchObject([{ defenderSide: 'right', detail: '石犬 触发固定闪避。' }]);
  expect(battle.floatingCombatText).toMatchObject({ text: '闪避', side: 'right', expiresAt: 8000 });
  // The roll is still 0.4, so only the option can explain the hit.
  expect(applyDuelHpDamageToTarget(target, 30, battle, { ignoreUnitFixedEvasion: true }).applied).toBe(30);
  battle.rng = () => 0.5;
  expect(applyDuelHpDamageToTarget(target, 30, battle).applied).toBe(30);
});

// The unit keeps 50 HP but is not active; being out of play, not lacking HP, is what makes all
// three calls do nothing.
test('a unit that has left play is neither hit, healed nor killed', () => {
  const unit = newUnit('right', { hp: 50, maxHp: 100, active: false });
  const { battle } = arena();
  applyDuelHpDamageToTarget(unitTarget(unit), 30, battle);
  applyDuelHpHealingToTarget(unitTarget(unit), 10);
  expect(applyDuelInstantKillToTarget(unitTarget(unit), battle)).toMatchObject({
    applied: 0,
    defeated: false,
  });
  expect(unit.hp).toBe(50);
});

test('shields are used up in their order', () => {
  // The first shield is known by its id and the last by its duelShield flag. The middle entry has
  // a value but neither mark, so it must stay at 99. Of the 70 damage, 30 empty the first shield
  // and the other 40 leave 10 in the last.
  const statusEffects = [
    { id: 'projectionFrameShield', value: 30 },
    { id: 'noShield', value: 99 },
    { id: 'directCardShield', duelShield: true, value: 50 },
  ];
  const { battle, defender } = arena({}, { statusEffects });
  const application = applyDuelHpDamageToTarget(characterTarget(defender), 70, battle);
  expect(application).toMatchObject({ applied: 0, shieldAbsorbed: 70 });
  expect(statusEffects.map(({ value }) => value)).toEqual([0, 99, 10]);
});

test('the slash shield takes a fifth of each blow until it is worn out', () => {
  const shield = { id: 'karveltLowHpSlashShield', rounds: 999, remainingReduction: 100 };
  const { battle, defender } = arena({}, { hp: 1000, statusEffects: [shield] });
  const taken = [1, 2, 3].map(
    () => applyDuelHpDamageToTarget(characterTarget(defender), 300, battle).applied,
  );
  // A fifth of 300 is 60, which leaves 40 of the shield's 100. The second blow can lose only those
  // 40, and the third loses nothing.
  expect(taken).toEqual([240, 260, 300]);
  expect(shield.rounds).toBe(0);
});

test('a miracle leaves 1 HP of a deadly blow and of an instant kill, while the stock lasts', () => {
  const tags = { specialHandTags: ['miracles'] };
  const { battle, defender } = arena(
    { right: newFighter('right', tags) },
    { explicitSpecialHandTags: ['miracles'] },
  );
  // Two miracles for three deadly events: the blow and the first instant kill spend one each, and
  // the second kill finds the stock empty.
  setDuelMiracleStockpile(battle, 'right', 2);
  const target = characterTarget(defender);
  const saved = { afterHp: 1, overkill: 1, defeated: false };
  expect(applyDuelHpDamageToTarget(target, 500, battle)).toMatchObject({ ...saved, applied: 99 });
  expect(applyDuelInstantKillToTarget(target, battle)).toMatchObject({ ...saved, instantKill: false });
  expect(applyDuelInstantKillToTarget(target, battle)).toMatchObject({
    defeated: true,
    instantKill: true,
    reason: 'instant_kill',
  });
});

// The stub gives the same answer for both calls and records what it was asked, which shows at what
// point the limit is consulted.
test('a scenario limits what gets through the shields, and turns an instant kill into a wound', () => {
  const asked: unknown[] = [];
  const limitDamage = (amount: number, _: DuelResource, __: unknown, packet: object) => {
    asked.push({ amount, ...packet });
    return { applied: true, damage: 18, preventInstantKill: true };
  };
  withScenario({ limitDamage });
  const { battle, defender } = arena({}, { statusEffects: [{ id: 'shield', duelShield: true, value: 10 }] });
  const target = characterTarget(defender);
  expect(applyDuelHpDamageToTarget(target, 60, battle)).toMatchObject({
    applied: 18,
    activityDamageBudget: { damage: 18 },
  });
  // The blow left 82 HP, so the kill asks for 82. The limit turns it into a wound of 18, which
  // leaves 64.
  expect(applyDuelInstantKillToTarget(target, battle, 'purge')).toMatchObject({
    afterHp: 64,
    instantKill: false,
  });
  // The first amount is 50, not 60, because the shield has already absorbed 10 before the scenario
  // is asked. A kill passes its own reason on as the source.
  expect(asked).toEqual([
    { amount: 50, targetSide: 'right', source: 'hp-damage' },
    { amount: 82, targetSide: 'right', source: 'purge' },
  ]);
});

// Healing stops at the maximum of 100, or at 120 with an allowance of 20 above it. A character who
// already has 130 gains nothing but is not cut back to the cap either.
test.each<[Partial<DuelResource>, number]>([
  [{ hp: 20 }, 70],
  [{ hp: 90 }, 100],
  [{ hp: 90, temporaryHpOverCap: 20 }, 120],
  [{ hp: 130 }, 130],
])('a character with %j is healed by 50 to %d', (before, hp) => {
  const { defender } = arena({}, before);
  expect(applyDuelHpHealingToTarget(characterTarget(defender), 50).applied).toBe(hp - (before.hp ?? 0));
  expect(defender.hp).toBe(hp);
});

test('a unit is healed to its full HP, and killed whatever its block', () => {
  const unit = newUnit('right', { hp: 80, maxHp: 100, unitStats: { block: 999, fixedEvasionRate: 0.95 } });
  expect(applyDuelHpHealingToTarget(unitTarget(unit), 50).applied).toBe(20);
  // Neither the block of 999 nor the dodge rate plays a part, and the applied amount is all the HP
  // that the unit had left.
  expect(applyDuelInstantKillToTarget(unitTarget(unit), arena().battle)).toMatchObject({
    applied: 100,
    defeated: true,
  });
  expect(unit).toMatchObject({ hp: 0, defeated: true, active: false });
});
