/*
 * Checks how a character card becomes a battle profile: scores, flags, grade, unit of strength and
 * expected length of a fight. Most cases start from one average card and change a single field, so
 * a difference from 3.12 is the effect of that field. Mechanisms come from shared state, and
 * several groups replace them to keep shipped ones out of the sums. The last test runs the whole
 * roster through evaluation and into a battle.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { buildCombatPowerUnit } from '../../../../game/character/power-units.ts';
import {
  type EvaluationSettings,
  evaluateDuelCharacterCard,
} from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { summarizeDuelLoadout } from '../../../../game/duel/fighters/evaluation/mechanisms.ts';
import { formatDuelProfileSpecialTerms } from '../../../../game/duel/fighters/evaluation/special-terms.ts';
import { getDuelDisplayGrade, getDuelPowerTierLabel } from '../../../../game/duel/fighters/grades.ts';
import { getDuelMaxRounds, getDuelRoundRuleText } from '../../../../game/duel/fighters/round-estimate.ts';
import type { DuelCharacterCard, DuelSpecialTerm } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { newFighter } from '../battle.ts';
import { fighter, fighterIds, loadShippedDuel, shippedBattle } from '../shipped.ts';

/**
 * One rank for all six stats makes the axes equal, so the weights of the score can be checked by
 * hand.
 */
const statsOf = (rank: string) => ({
  cursedEnergy: rank,
  control: rank,
  efficiency: rank,
  body: rank,
  martial: rank,
  talent: rank,
});

/** All his stats are a B, so three axes stand at 4 and his score at 3.12. */
const evaluate = (changes: Partial<DuelCharacterCard>, settings?: EvaluationSettings) =>
  evaluateDuelCharacterCard(
    { characterId: 'lan', name: '岚', displayName: '岚', baseStats: statsOf('B'), ...changes },
    settings,
  );

const withMechanisms = (mechanisms: NonNullable<typeof state.mechanisms>['mechanisms'] = []) => {
  // Only the list is replaced; the other fields of the loaded mechanisms stay.
  state.mechanisms = { ...state.mechanisms, mechanisms };
};

beforeEach(loadShippedDuel);

describe('the words of a card', () => {
  // Outer hooks run first, so this empties the list after the shipped data has been loaded. In the
  // other order the load could bring the mechanisms back.
  beforeEach(() => withMechanisms());

  // A technique of B sets its flag but leaves the score, EX lifts it and E lowers it, while E- is
  // not taken as a rank at all. Words count by where and how they stand: a technique called 赫
  // makes its owner limitless, a display name that merely begins with it does not, and meeting
  // 凯维斯坦 in the notes sets no flag. Flags are compared in order.
  test.each<[Partial<DuelCharacterCard>, number, number, string[]]>([
    [{}, 3.12, 0, []],
    [{ techniquePower: 'E-' }, 3.12, 0, []],
    [{ techniquePower: 'B' }, 3.12, 0, ['techniquePower']],
    [{ techniquePower: 'EX' }, 4.4533, 1.45, ['techniquePower']],
    [{ techniquePower: 'E' }, 2.8221, 0, ['techniquePower']],
    [{ stage: 'after68' }, 3.24, 0, []],
    [{ powerTier: 'supportHax' }, 3.237, 7.3, ['supportHax']],
    [{ domainProfile: '无领域', notes: '见过凯维斯坦' }, 3.12, 0, ['noDomain']],
    [{ domainProfile: '领域展开：顶级领域' }, 3.906, 1.5, ['topDomain', 'customTopDomain']],
    [{ notes: '克拉维托库存' }, 3.29, 0.7, ['externalCurseStock']],
    [
      { characterId: 'crullin_ostlin_klavittro_candidate', notes: '大型机体，超远程傀儡操控' },
      3.907,
      1.27,
      [
        'puppetRemoteNetwork',
        'resourceStock',
        'strategicRange',
        'ultimateKlavittro',
        'burstWindow',
        'antiDomainStock',
      ],
    ],
    [{ techniqueName: '赫' }, 6.339, 1.7, ['limitlessDefense', 'customLimitless']],
    [{ displayName: '赫米斯' }, 3.12, 0, []],
  ])('%j scores %d and disrupts %d', (card, combatScore, disruptionScore, flags) => {
    const profile = evaluate(card);
    expect(profile.combatScore).toBeCloseTo(combatScore, 3);
    expect(profile.disruptionScore).toBeCloseTo(disruptionScore, 3);
    expect(profile.flags).toEqual(flags);
  });

  test('six eyes and the executioner each add to the score, and their scales of the unit compound', () => {
    const { combatScore, combatPowerUnit } = evaluate({ techniqueName: 'zov', notes: '六眼，处刑人之剑' });
    // The parts add up to 8.148: the average card, the control bonus of 0.22 times 2.4, and the
    // fixed bonuses.
    expect(combatScore).toBeCloseTo(3.12 + 0.22 * 2.4 + 2.4 + 1.35 + 0.75);
    expect(combatPowerUnit).toMatchObject({
      value: Math.round(Math.round(buildCombatPowerUnit(combatScore).value * 1.75) * 2.8),
      band: 'special',
      formula: 'round(100 * 2^(instantPowerScore / 1.55)) * 1.75 * 2.8',
      limitlessPowerScale: 1.75,
      trialExecutionPowerScale: 2.8,
    });
  });

  // The first two texts differ only in the simple domain, and adding it takes away the full domain
  // that the name alone would have given.
  test.each([
    ['凯维斯坦', ['领域展开']],
    ['凯维斯坦，简易领域', []],
    ['Hollow Wicker Basket', ['dudi', '反领域能力']],
  ])('from "%s" follow the techniques %j', (notes, derived) =>
    expect(evaluate({ notes }).advancedTechniques).toEqual(derived),
  );

  test('who is good at everything is measured by the kinder mix', () => {
    // The usual mix takes 0.78 of equal axes, as 4 gives 3.12. This one takes 0.8, so 7.4 gives
    // 5.92.
    expect(evaluate({ baseStats: statsOf('SS') }).combatScore).toBeCloseTo(7.4 * 0.8);
  });

  test('the two lists of hand tags become one', () => {
    // Entries are trimmed before they are compared, so both spellings of x are one tag; the word
    // for none and the empty string are dropped. All three fields then hold the same list.
    const profile = evaluate({ specialHandTags: [' x ', '无', ''], 特殊手札: ['x', 'y'] });
    expect([profile.specialHandTags, profile.特殊手札, profile.explicitSpecialHandTags]).toEqual(
      Array(3).fill(['x', 'y']),
    );
  });
});

describe('mechanisms and tools', () => {
  // The text of the notes matches iron and heir, but heir is reserved for another character, so
  // talent stays at 4. A step of 1.9 counts as one whole rank, from 4 to 5, and the lock lifts
  // martial to 7.
  test('a mechanism steps ranks and holds scores up, but only for those it is meant for', () => {
    withMechanisms([
      { id: 'sixEyes', rankAdjustments: [{ stat: 'control', delta: 20 }] },
      {
        id: 'iron',
        match: ['铁骨'],
        rankAdjustments: [{ field: 'bodyScore', deltaRank: 1.9 }],
        locks: [{ field: 'martialScore', minScore: 7 }],
      },
      {
        id: 'heir',
        match: ['铁骨'],
        exclusiveCharacterIds: ['other'],
        rankAdjustments: [{ stat: 'talent', delta: 1 }],
      },
    ]);
    expect(evaluate({ notes: '铁骨，羡慕六眼' }).raw).toMatchObject({
      controlScore: 4,
      bodyScore: 5,
      martialScore: 7,
      talentScore: 4,
    });
    // Only a born trait brings the six eyes; envying them in the notes left control at 4. Twenty
    // steps stop at the top rank EX, and the raw stats keep the B from before.
    expect(evaluate({ innateTraits: ['Six-Eyes'] })).toMatchObject({
      baseStats: { control: 'EX' },
      rawBaseStats: { control: 'B' },
    });
  });

  test('a body without cursed energy carries its owner, up to a ceiling', () => {
    const profile = evaluate({ baseStats: statsOf('SSS'), innateTraits: ['天与咒缚（肉体强化型）'] });
    expect(profile.baseStats).toMatchObject({ cursedEnergy: 'E', body: 'EX' });
    // An exact comparison is possible because the score is cut at the ceiling and is no longer a
    // sum of fractions.
    expect(profile.combatScore).toBe(8.15);
  });

  test('unknown weapons count by their number, and a tag gives its bonus once', () => {
    expect(summarizeDuelLoadout(['甲', '乙', '丙', '丁']).scoreBonus).toBeCloseTo(0.54);
    // A tool is recognised inside a longer name and reported under its known one. Both tools here
    // give body strength, yet 0.22 is counted once; the next pair shares its build bonus in the
    // same way.
    expect(summarizeDuelLoadout(['旧的文德博', '格兰铎'])).toMatchObject({
      axisBonus: { body: 0.22 },
      matchedTools: ['文德博', '格兰铎'],
    });
    expect(summarizeDuelLoadout(['欧佛林', '奥菲兰'])).toMatchObject({
      axisBonus: { build: 0.42 },
      disruption: 2.8,
    });
  });
});

describe('what the player sets', () => {
  const term = (name: string, tags: string[], rounds?: number): DuelSpecialTerm => ({
    id: name,
    name,
    definition: '',
    tags,
    ...(rounds && { rounds }),
  });

  test('a typed-in strength counts in debug mode only', () => {
    const card = { debugManualCombatScore: 6.2, debugManualCombatUnit: 5000 };
    // The card carries the typed-in values, but without debug mode they have no effect and the
    // usual score stands.
    expect(evaluate(card).combatScore).toBeCloseTo(3.12);
    // The score and the unit are separate entries: 5000 is taken as typed and not computed from
    // 6.2.
    expect(evaluate(card, { debugMode: true })).toMatchObject({
      combatScore: 6.2,
      combatPowerUnit: { value: 5000, band: 'strong', scoreBasis: 6.2, formula: 'debug manual combat unit' },
      pool: 'strong / 强者池',
      flags: ['debugManualPower'],
      manualCombatSource: '自定义角色直填',
    });
  });

  test('special terms act on those whose texts name them, within bounds', () => {
    // The notes name 耐活 and 搅局 but not 不死, so its 9 rounds do not count and 3 remain. The five
    // equal terms are there to push the sum against its bounds: 0.8 for the score and 2.4 for
    // disruption.
    const specialTerms = [
      term('耐活', ['survivalRounds'], 3),
      term('不死', ['survivalRounds'], 9),
      ...Array(5).fill(term('搅局', ['techniqueDisruption'])),
    ];
    const profile = evaluate({ notes: '耐活又搅局' }, { specialTerms });
    expect(profile).toMatchObject({
      survivalRounds: 3,
      specialTermImpact: { scoreBonus: 0.8, disruptionBonus: 2.4 },
      disruptionScore: 2.4,
      flags: ['debugSpecialTerm', 'survivalRounds', 'techniqueDisruption'],
    });
    // 3.12 and the bounded 0.8 make 3.92.
    expect(profile.combatScore).toBeCloseTo(3.92);
    expect(formatDuelProfileSpecialTerms(profile)).toMatch(/^耐活（3回合）、搅局、/);
    expect(formatDuelProfileSpecialTerms(evaluate({}, { specialTerms }))).toBe('无');
  });
});

// The official grade is shown in its own words even where the key is coarser, as with 准一级 under
// grade1. A disaster curse outranks the visible grade written on the card. A tier without a label
// is shown as it is, and without a tier the label falls back to the pool of the score.
test.each<[Partial<DuelCharacterCard>, string, string, string]>([
  [{ officialGrade: '准一级', powerTier: 'grade3_utility' }, 'grade1', '准一级', 'grade3_utility'],
  [{ powerTier: 'specialGrade1' }, 'semiSpecialGrade1', '超一级（特别一级行政等效）', '特别一级战力'],
  [
    { powerTier: 'disasterCurse', visibleGrade: 'grade2' },
    'specialGradeLow',
    '特级咒灵 / 人类换算：下位特级',
    '灾害咒灵',
  ],
  [{ officialGrade: '特级过咒怨灵' }, 'specialGrade', '特级过咒怨灵', '弱者池'],
])('%j is graded %s', (card, key, grade, tier) => {
  const profile = evaluate(card);
  expect([profile.visibleGrade, getDuelDisplayGrade(profile), getDuelPowerTierLabel(profile)]).toEqual([
    key,
    grade,
    tier,
  ]);
});

// The survival rounds act as a lower bound: one grade apart would mean 5, but a protection of 12
// raises it to 12. Without a known grade the estimate is 5.
test.each([
  [
    'semiSpecialGrade1',
    0,
    10,
    '旧节奏参考：同级约 10 回合；当前正常终局以体势归零 / 特殊规则为准，技术安全上限 80 回合',
  ],
  ['specialGrade', 12, 12, '旧节奏参考：相差一级约 5 回合；特殊词条保护：至少 12 回合前不收束；当前'],
  ['specialGradeLow', 0, 1, '旧节奏参考：等级差过大约 1 回合；当前'],
  ['', 0, 5, '等级未知：以体势归零或特殊规则结算；技术安全上限 80 回合'],
])(
  'a first grade against "%s", protected for %i rounds, may last %i',
  (visibleGrade, survivalRounds, rounds, text) => {
    const pair = [
      newFighter('left', { visibleGrade: 'grade1' }),
      newFighter('right', { visibleGrade, survivalRounds }),
    ] as const;
    expect(getDuelMaxRounds(...pair)).toBe(rounds);
    // The 80 is the technical limit that the caller hands in and the text repeats; the estimate
    // does not come from it.
    expect(getDuelRoundRuleText(...pair, 80)).toContain(text);
  },
);

test('every fighter of the roster enters a battle as plain data, and only one of them is limitless', () => {
  const profiles = fighterIds().map(fighter);
  expect(profiles).toHaveLength(80);
  for (const profile of profiles) {
    // A round trip through JSON would turn NaN into null and drop functions, so equality shows
    // that a profile can be stored. The id is passed as the message and names the fighter that
    // fails.
    expect(JSON.parse(JSON.stringify(profile)), profile.id).toEqual(profile);
    expect(profile.combatScore, profile.id).toBeGreaterThan(1);
    expect(shippedBattle(profile, profile.id).resourceState.p1.maxHp, profile.id).toBeGreaterThan(80);
  }
  // The words for this defence are short and also occur in other names, so the roster guards
  // against a match that is too wide.
  const limitless = profiles.filter(({ flags }) => flags.includes('limitlessDefense'));
  expect(limitless.map(({ id }) => id)).toEqual(['ketrow_ambrel_corlandis']);
});
