/*
 * Checks how the text of a drawn option is matched to a record of consequences and how those
 * change the life. The document is first turned into an index stored in the state; a trace is then
 * looked up by wheel, title or text, and applying it writes to the flags. Since the lookup reads
 * the index from the state, beginning a life without passing the index on leaves no effects to
 * find.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { applyOptionEffects } from '../../../game/life-wheel/story/apply-option-effects.ts';
import type { OptionEffectsDocument } from '../../../game/life-wheel/story/option-effect-types.ts';
import {
  buildOptionEffectIndex,
  getOptionEffectTrace,
  normalizeOptionEffectWheelId,
} from '../../../game/life-wheel/story/option-effects.ts';
import { state } from '../../../game/state/state.ts';
import { beginLife, wheelTask } from './life.ts';

/**
 * Small but deliberately uneven: one wheel id lacks its W and zeros, one option text has stray
 * spaces, 存活 belongs to two wheels, and storyRisk is used without being in the allowed list. The
 * tests below rely on these differences.
 */
const document = {
  allowedEffectTypes: [
    'battleResult',
    'setFlag',
    'factionOutcome',
    'deathOutcome',
    'hiddenStrengthEligibility',
  ],
  records: [
    { wheelId: '69', wheelTitle: '维林事变后状态', optionText: '  存活 ', resultTags: ['positive'] },
    { wheelId: 'W072', wheelTitle: '霜裂巡礼结果', optionText: '存活', resultTags: ['neutralRecord'] },
    {
      wheelId: 'W072',
      wheelTitle: '霜裂巡礼结果',
      optionText: '死亡',
      resultTags: ['death'],
      effects: [{ type: 'deathOutcome', method: '死亡' }],
    },
    {
      wheelId: 'W062',
      optionText: '重伤和澜塾众人再战',
      resultTags: ['severeInjury', 'hiddenStrengthEligible'],
      effects: [
        { type: 'battleResult', target: 'morvaneBattleResult', value: '未定' },
        { type: 'setFlag', flag: 'canSecondRound', value: true },
        { type: 'hiddenStrengthEligibility' },
        { type: 'storyRisk', value: 2 },
      ],
    },
    {
      wheelId: 'W097',
      optionText: '原著结局，但你与塞维克同流合污',
      effects: [{ type: 'factionOutcome', value: 'joinsSelvique', perspective: 'selviqueSide' }],
    },
    {
      wheelId: 'W141',
      optionText: '跑路了（没打过跑了）',
      effects: [{ type: 'factionOutcome', value: 'highSchoolWinPlayerRetreat', perspective: 'morvaneSide' }],
    },
    { wheelId: 'none', optionText: '没有转盘' },
  ],
} satisfies OptionEffectsDocument;

// Begins a new life with a newly built index before each test, so flags, counters and logs from
// one test do not reach the next.
beforeEach(() => {
  beginLife({ optionEffectIndex: buildOptionEffectIndex(document) });
});

// The number is padded to three digits behind a W, so 62, 'W62' and '062' meet in W062, while 1234
// is longer and stays whole. A value without a number gives an empty code.
test.each([
  [62, 'W062'],
  ['W62', 'W062'],
  ['062', 'W062'],
  [1234, 'W1234'],
  ['virtual', ''],
  [undefined, ''],
])('the wheel %j has the code %j', (value, code) => {
  expect(normalizeOptionEffectWheelId(value)).toBe(code);
});

describe('an option finds its consequences', () => {
  // The wheel is the strongest clue, then its title, then the text alone. The last works for 死亡,
  // which one wheel has, but not for 存活, which both W069 and W072 have; no record is better than
  // the wrong one. A known wheel with an unknown text finds nothing either.
  test.each([
    ['by its wheel', { wheelId: 69 }, '存活', 'W069'],
    [
      'by the title of its wheel, where several wheels share the text',
      { title: '霜裂巡礼结果' },
      '存活',
      'W072',
    ],
    ['by its text alone, where no other wheel has it', { wheelId: 5, title: '别处' }, '死亡', 'W072'],
    ['not by a text that several wheels share', { wheelId: 5, title: '别处' }, '存活', undefined],
    ['not without a record', { wheelId: 69 }, '轻伤', undefined],
  ])('%s', (_how, task, text, wheelId) => {
    expect(getOptionEffectTrace(task, text)?.wheelId).toBe(wheelId);
  });

  test('without effects of a kind that the document does not know', () => {
    const trace = getOptionEffectTrace({ wheelId: 62 }, '重伤和澜塾众人再战');
    // The storyRisk effect is dropped, and the others keep the order of the document.
    expect(trace?.effects.map(({ type }) => type)).toEqual([
      'battleResult',
      'setFlag',
      'hiddenStrengthEligibility',
    ]);
  });
});

describe('an accepted option', () => {
  test('opens a battle again and remembers the wound and the deed', () => {
    // Beginning another life would reset the index to an empty map, so the current one is passed
    // along; it is read before the reset happens.
    const flags = beginLife({
      optionEffectIndex: state.optionEffectIndex,
      flags: { morvaneBattleResult: '败' },
    });
    applyOptionEffects(wheelTask({ wheelId: 62 }), '重伤和澜塾众人再战');
    // The value 未定 removes the earlier 败 and is not stored itself, so the battle counts as not yet
    // fought.
    expect(flags).not.toHaveProperty('morvaneBattleResult');
    // The record earns hidden strength twice, by its tag and by an effect, yet exactly one event
    // is logged, because the matched array must have the same length.
    expect(flags).toMatchObject({
      canSecondRound: true,
      severeInjury: true,
      lastSevereInjuryResult: '重伤和澜塾众人再战',
      hiddenStrengthEligibleEvent: true,
      hiddenStrengthEvents: [{ wheelId: 'W062', optionText: '重伤和澜塾众人再战', value: 'eligible' }],
    });
  });

  test('may change sides, and a retreat still counts as a victory of the school', () => {
    applyOptionEffects(wheelTask({ wheelId: 97 }), '原著结局，但你与塞维克同流合污');
    expect(state.flags).toMatchObject({
      faction: '乌姆斯方',
      factionLocked: true,
      hostileToHighSchool: true,
    });
    // Applied to the same life as the change of sides above; the player's own flight leaves
    // highSchoolDefeated at false.
    applyOptionEffects(wheelTask({ wheelId: 141 }), '跑路了（没打过跑了）');
    expect(state.flags.highSchoolDefeated).toBe(false);
  });

  // The manner of death is noted in both stages, but dead becomes true just in the story stage, so
  // the same option drawn while abilities are being built does not end the life.
  test.each([
    ['剧情：霜裂巡礼', true],
    ['能力构建', false],
  ])('that kills does so in the stage %s: %s', (stage, dies) => {
    applyOptionEffects(wheelTask({ wheelId: 72, stage }), '死亡');
    expect(state.flags).toMatchObject({ dead: dies, deathMethod: '死亡' });
  });

  // One death and forty survivals make 41 entries, and the log drops the oldest, which is the
  // death. The neutral count comes from the neutralRecord tag of 存活 alone and so reaches 40.
  test('leaves the log after forty others', () => {
    applyOptionEffects(wheelTask({ wheelId: 72 }), '死亡');
    for (let time = 0; time < 40; time += 1) applyOptionEffects(wheelTask({ wheelId: 72 }), '存活');
    expect(state.flags.optionEffectLog).toHaveLength(40);
    expect(state.flags.optionEffectLog?.some(({ optionText }) => optionText === '死亡')).toBe(false);
    expect(state.flags.neutralRecordCount).toBe(40);
  });
});
