/*
 * Checks the attacker's chance of winning against a table of pairings. The estimate depends only
 * on the two fighters and the options, so no life has to be begun. Grade, combat unit and tags
 * each pull on the rate, and many rows give both sides 900 so that the grades or tags alone
 * explain the result.
 */
import { expect, test } from 'vitest';
import {
  estimateWinRateByCombatUnit,
  type Fighter,
  type WinRateOptions,
} from '../../../game/life-wheel/strength/win-rate.ts';

const fighter = (visibleGrade: string, value: number, ...tags: string[]): Fighter => ({
  visibleGrade,
  combatPowerUnit: { value },
  tags,
});

/**
 * A unit of 0 makes the fight even whatever the grades. Without grades the units share the chance:
 * 400 / (400 + 1600) = 0.2. Swapping the sides mirrors the rate, as with 0.86 and 0.14. The anchor
 * holds a unit of 9000 against 900 down to 0.36, and even a bonus of 9 stops at 0.98.
 */
const cases: [string, Fighter, Fighter, number, WinRateOptions?][] = [
  ['nobody’s unit is known', fighter('grade1', 1600), fighter('grade4', 0), 0.5],
  ['without grades the units decide', fighter('', 400), fighter('', 1600), 0.2],
  ['two grades and a better unit', fighter('grade1', 900), fighter('grade3', 400), 0.9],
  [
    'a small lead among the elite',
    fighter('specialGradeLow', 3000),
    fighter('semiSpecialGrade1', 3000),
    0.66,
  ],
  ['close elite units flatten the gap', fighter('specialGrade', 3600), fighter('grade1', 3000), 0.5224],
  ['the unit presses between equals', fighter('specialGrade', 8000), fighter('specialGrade', 1000), 0.86],
  ['and presses the other way', fighter('specialGrade', 1000), fighter('specialGrade', 8000), 0.14],
  [
    'a 咒灵’s lead counts one class less',
    fighter('specialGradeLow', 900, 'curseBody'),
    fighter('grade1', 900),
    0.5,
  ],
  [
    'a special grade exorcises',
    fighter('specialGrade', 900),
    fighter('specialGradeHigh', 900, 'curseBody'),
    0.82,
  ],
  ['and is hard to curse', fighter('specialGradeHigh', 900, 'curseBody'), fighter('specialGrade', 900), 0.18],
  [
    'positive energy burns a 咒灵',
    fighter('grade1', 900, 'positiveEnergyOutput'),
    fighter('grade1', 900, 'curseBody'),
    0.88,
  ],
  [
    'a domain finds no body without cursed energy',
    fighter('grade1', 900, 'domainSureHitInvalid'),
    fighter('grade1', 900, 'sureHit'),
    0.72,
  ],
  ['an EX anchor holds against less', fighter('specialGrade', 900, 'exAnchor'), fighter('grade1', 900), 0.9],
  ['and caps who attacks it', fighter('specialGradeHigh', 9000), fighter('grade1', 900, 'exAnchor'), 0.36],
  [
    'the ten shadows are the answer made for it',
    fighter('specialGrade', 900, 'exAnchor'),
    fighter('specialGrade', 900),
    0.72,
    { fullTenShadowsExCounter: true },
  ],
  [
    'nothing is ever certain',
    fighter('specialGrade', 900),
    fighter('grade4', 900),
    0.98,
    { attackerMatchupBonus: 9 },
  ],
];

// Rows without a fifth entry pass undefined as options; rates must agree to within 0.0005.
test.each(cases)('%s', (_name, attacker, defender, rate, options) => {
  expect(estimateWinRateByCombatUnit(attacker, defender, options)).toBeCloseTo(rate, 3);
});
