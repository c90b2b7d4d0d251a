/*
 * Checks how a drawn life turns into fighting strength: attribute scores, combat profile, pools,
 * loadout and the rendered card. Most tests hand answers, flags and mechanism cards to beginLife
 * and then call functions such as computeScores or buildStrengthSnapshot, which take no arguments
 * and read that life from shared state. So beginLife has to run first, and a direct change to
 * state has to come after it. Summing card impacts and building the disruption unit work on their
 * arguments alone and are tested without a life.
 */
import { describe, expect, test } from 'vitest';
import { renderInstantCombatProfile } from '../../../client/wheel/page/state/instant-combat-card.ts';
import { classifyInstantCombatPool, type MechanismCard } from '../../../game/character/mechanism-cards.ts';
import {
  buildDisruptionUnit,
  estimateInstantCombatConfidence,
} from '../../../game/life-wheel/strength/combat-profile.ts';
import { buildCurrentLoadoutProfile } from '../../../game/life-wheel/strength/loadout.ts';
import { summarizeCombatImpacts } from '../../../game/life-wheel/strength/mechanisms.ts';
import { computeScores } from '../../../game/life-wheel/strength/scores.ts';
import { buildStrengthSnapshot } from '../../../game/life-wheel/strength/strength-snapshot.ts';
import { state } from '../../../game/state/state.ts';
import type { WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { attributes, beginLife } from './life.ts';

/**
 * The two adjustments name their target differently: stat 'control' changes controlScore, while
 * field names efficiencyScore directly. From a B, which scores 4, efficiency becomes 4 + 3 = 7.
 */
const sixEyes: MechanismCard = {
  id: 'sixEyes',
  match: ['六眼'],
  scoreAdjustments: [
    { stat: 'control', delta: 4 },
    { field: 'efficiencyScore', delta: 3 },
  ],
};

// Five answers out of six must give null rather than a snapshot with a zero in it, so callers have
// to handle null.
test('no strength is known before all six attributes are drawn', () => {
  const { talent: _talent, ...five } = attributes('B');
  beginLife({ answers: five });
  expect(buildStrengthSnapshot()).toBeNull();
});

// B scores 4, and six of them make 40 out of 100. The axis weights used further down would give
// 0.8 × 4 + 0.2 × 0.16 = 3.232, so the expected 3.1552 also pins a reduction on top of the
// weighted mean.
test('an ordinary life stands in an ordinary fight', () => {
  beginLife({ answers: attributes('B'), flags: { startTime: '剧情开始时' } });
  expect(buildStrengthSnapshot()).toMatchObject({
    resource: 4,
    basePowerScore100: 40,
    rankCounts: { ssPlus: 0 },
    instantCombatProfile: {
      instantPowerScore: 3.1552,
      axisScores: { vesk: 4, body: 4, insight: 4, build: 0.16 },
      combatPowerUnit: { value: 410, band: 'weak' },
      disruptionUnit: { value: 100 },
      pool: { key: 'weak' },
      visibleGrade: 'grade2',
      winPaths: [],
      risks: ['进入强因果战斗时高危', '领域战缺少硬防线'],
      confidence: { value: 0.86, label: 'high' },
    },
  });
});

test('an answer is worth what its option says, whatever blanks stand in it', () => {
  const options = {
    1: { label: 'SS（顶尖特级）', rank: 'SS', score: 7 },
    2: { label: 'A（高手）', rank: 'A', score: 5 },
  };
  // The control answer differs from its label only by a blank and still earns the option's 7. The
  // martial answer matches no label, so its leading rank A decides and gives 5. Attributes left
  // blank score 0.
  const strength = { baseAttributeWheels: { controlScore: { options }, martialScore: { options } } };
  beginLife({ strength, answers: attributes('', { control: 'SS（顶尖 特级）', martial: 'A（别的）' }) });
  expect(computeScores()?.raw).toMatchObject({ controlScore: 7, martialScore: 5, bodyScore: 0 });
});

test('an attribute that a constitution changed counts as changed', () => {
  beginLife({ answers: attributes('B') });
  // The changed text wins over rawText: S gives 6, where the B that was first drawn would give 4.
  state.answers.body = { text: 'S', rawText: 'B（一年感冒一次）', specialConstitutionAdjusted: true };
  expect(computeScores()).toMatchObject({ raw: { bodyScore: 6 }, rawRanks: { bodyScore: 'S' } });
});

describe('what changes the attributes', () => {
  // Each row holds the flags, the answers that differ from B, and the raw scores expected. In the
  // body row martial goes from 5 to 6 while SSS stays at 8; in the energy row cursed energy goes
  // from 4 to 8. The hobby row concerns the six eyes only, since a hobby does set off the 晨跑 card
  // in the next test.
  const cases: [string, Partial<WheelStoryFlags>, Record<string, string>, Record<string, number>][] = [
    [
      'six eyes lift control and efficiency, never past 10',
      { specialTalent: '六眼' },
      { control: 'EX' },
      { controlScore: 10, efficiencyScore: 7 },
    ],
    ['an answer that only mentions them does nothing', {}, { hobby: '六眼' }, { controlScore: 4 }],
    [
      'no cursed energy, but a body',
      { heavenlyRestrictionType: '天与咒缚（肉体强化型）' },
      { martial: 'A', body: 'SSS' },
      { cursedEnergyScore: 0, controlScore: 0, efficiencyScore: 0, martialScore: 6, bodyScore: 8 },
    ],
    [
      'vast energy, but no body',
      { heavenlyRestrictionType: 'ruvo（咒力强化型）' },
      {},
      { cursedEnergyScore: 8, bodyScore: 0 },
    ],
  ];
  test.each(cases)('%s', (_name, flags, others, raw) => {
    beginLife({ answers: attributes('B', others), flags, mechanisms: { mechanisms: [sixEyes] } });
    expect(computeScores()?.raw).toMatchObject(raw);
  });
});

test('a card’s rank adjustments step the rank, its locks hold the score up for the fight alone', () => {
  const card: MechanismCard = {
    id: 'x',
    match: ['晨跑'],
    rankAdjustments: [{ stat: 'body', delta: 9 }],
    locks: [{ field: 'martialScore', minScore: 9 }],
  };
  beginLife({ answers: attributes('B', { hobby: '晨跑' }), mechanisms: { mechanisms: [card] } });
  const strength = buildStrengthSnapshot();
  expect(strength).toMatchObject({ rawRanks: { bodyScore: 'EX' }, raw: { bodyScore: 12, martialScore: 4 } });
  expect(strength?.instantCombatProfile.axisScores.body).toBeCloseTo(0.54 * 12 + 0.46 * 9);
});

// The special talent flag sets off the card that carries zeroCE. The comparison is exact because
// 7.6 is a ceiling, not a computed mean.
test('a body without cursed energy carries a fighter far, and then no further', () => {
  const mechanisms = {
    mechanisms: [{ id: 'z', match: ['零咒力'], instantCombatImpact: { tags: ['zeroCE'] } }],
  };
  const answers = attributes('B', { body: 'EX', martial: 'EX', talent: 'EX' });
  beginLife({ answers, mechanisms, flags: { specialTalent: '零咒力' } });
  expect(buildStrengthSnapshot()?.instantCombatProfile.instantPowerScore).toBe(7.6);
});

test('somebody good at everything is worth more than the weighted mean, and is told seven ways to win', () => {
  const traits = ['随意黑闪', '领域展开', '简易领域', '破术', '灵魂'];
  // Only the first three cards get a tag of their own; the fourth and fifth fall back to 'x'.
  const mechanisms = traits.map((trait, index) => ({
    id: trait,
    instantCombatImpact: {
      tags: [['soulDamage', 'techniqueNullification', 'ruleConfiscation'][index] ?? 'x'],
    },
  }));
  beginLife({
    answers: attributes('SSS'),
    mechanisms: { mechanisms },
    flags: { advancedTechniques: traits, startTime: '剧情开始时' },
  });
  const profile = buildStrengthSnapshot()?.instantCombatProfile;
  // The zero defaults make a missing profile fail in the next assertion instead of throwing here.
  const { vesk = 0, body = 0, insight = 0, build = 0 } = profile?.axisScores ?? {};
  expect([vesk, body, insight]).toEqual([8, 8, 8]);
  expect(build).toBeLessThan(6.6);
  expect(profile?.instantPowerScore).toBeCloseTo(0.28 * body + 0.34 * vesk + 0.18 * insight + 0.2 * build, 3);
  // The list is compared in order, so reordering the win paths breaks this test as surely as
  // dropping one.
  expect(profile?.winPaths).toEqual([
    '咒力/术式正面压制',
    '肉体与近战压制',
    '战斗理解和快速学习',
    '领域展开压制',
    '反领域拖延',
    '接触破术',
    '灵魂伤害',
  ]);
});

// The sums are held within limits after adding: build 1.2 + 1.2 = 2.4 is cut to 1.8, and the
// penalty of -0.9 stops at -0.5. A tag that both cards carry is listed once.
test('together, cards give and take only so much', () => {
  const card = (build: number, scoreBonus: number) => ({
    instantCombatImpact: { axisBonus: { build }, scoreBonus, tags: ['x'] },
  });
  expect(summarizeCombatImpacts([card(1.2, -0.4), card(1.2, -0.5)])).toEqual({
    axisBonus: { vesk: 0, body: 0, insight: 0, build: 1.8 },
    scoreBonus: -0.5,
    tags: ['x'],
  });
});

test('the pools begin where the document says', () => {
  const poolThresholds = {
    weak: { instantScoreMax: 1 },
    normal: { instantScoreMax: 2 },
    strong: { instantScoreMax: 3 },
  };
  const pools = () => [0.9, 1, 2.9, 3, 7.8].map((score) => classifyInstantCombatPool(score).key);
  beginLife({ mechanisms: { poolThresholds } });
  expect(pools()).toEqual(['weak', 'normal', 'strong', 'special', 'special']);
  beginLife({ mechanisms: null });
  expect(pools()).toEqual(['weak', 'weak', 'weak', 'weak', 'special']);
});

test.each([
  [['unknown', 'unresolved'], 'mainStart', 0.74, 'medium'],
  [['highDisruption', 'realityWarp', 'unknown'], 'after68', 0.62, 'low'],
] as const)('with %o at %s the profile is trusted to %s', (tags, period, value, label) => {
  beginLife();
  const confidence = estimateInstantCombatConfidence(
    { tags, stage: { period } },
    { techniqueSynergy: { profile: null } },
  );
  expect(confidence).toEqual({ value, label });
});

describe('a loadout', () => {
  // The match list holds just one word, so a tool counts as found when its name contains that
  // word.
  const tool = (id: string, match: string, loadoutTier: string, scoreBonus: number, ...tags: string[]) => ({
    id,
    match: [match],
    loadoutTier,
    instantCombatImpact: { scoreBonus, tags },
  });
  const cursedTools = [
    tool('spear', '矛', 'signatureTool', 0.42, 'techniqueNullification'),
    tool('rope', '绳', 'consumableKit', 0.34, 'techniqueDisruption'),
    tool('blade', '刃', 'signatureTool', 0.38, 'soulDamage'),
    tool('staff', '棍', 'signatureTool', 0.24, 'physicalScaling'),
  ];
  // Unnamed tools still count, as three of them make a basic kit worth 0.12. A name that fits two
  // cards yields only the first in card order, hence the spear alone for 矛和刃. The four named tools
  // add up to 0.42 + 0.34 + 0.38 + 0.24 = 1.38, yet the bonus stops at 1.1.
  test.each([
    [
      3,
      [],
      { tier: 'basicWeapon', label: '普通咒具 3 件', scoreBonus: 0.12, axisBonus: { body: 0, build: 0.09 } },
    ],
    [0, [], { tier: 'bodyOnly', scoreBonus: 0 }],
    [1, ['矛和刃'], { tier: 'signatureTool', matchedTools: ['spear'] }],
    [
      5,
      ['矛', '刃', '伞', '锅', '梯子'],
      { tier: 'partialKit', scoreBonus: 1, axisBonus: { body: 0, build: 1.03 } },
    ],
    [
      4,
      ['矛', '绳', '刃', '棍'],
      { tier: 'consumableKit', scoreBonus: 1.1, axisBonus: { body: 0.22, build: 1.1 } },
    ],
  ])('of %i tools, among them %o', (toolCount, tools, loadout) => {
    beginLife({ flags: { toolCount, tools }, mechanisms: { cursedTools } });
    expect(buildCurrentLoadoutProfile()).toMatchObject(loadout);
  });
});

// Both tags belong to one kind, so the second must not add to the score again.
test('two tags of one kind upset a fight once', () => {
  expect(buildDisruptionUnit(['highDisruption', 'realityWarp'], { build: 8 }).score).toBe(3.56);
});

// The tool's name, the card's id and its tag all carry markup, and the tag has to come out as
// text. A null profile renders as an empty string, so a life without a snapshot needs no check by
// the caller.
test('the combat card shows what players read, and escapes what they wrote', () => {
  beginLife({
    answers: attributes('B'),
    flags: { identity: '咒灵', sorcererGrade: 'specialGradeLow', tools: ['<b>'], toolCount: 1 },
    mechanisms: { cursedTools: [{ id: '<i>', match: ['<b>'], instantCombatImpact: { tags: ['<u>'] } }] },
  });
  const markup = renderInstantCombatProfile(buildStrengthSnapshot()?.instantCombatProfile).text;
  expect(markup).toContain('特级咒灵 / 人类换算：下位特级');
  expect(markup).toContain('普通咒具 1 件');
  expect(markup).toContain('&lt;u&gt;');
  expect(renderInstantCombatProfile(null).text).toBe('');
});
