/*
 * Checks the rules by which a drawn restriction, talent or constitution rewrites the rest of a
 * life. Each life is set up by beginLife, which fills the shared state and hands back its live
 * flags, so a test calls a rule and then reads the change from those flags or from state. Several
 * rules touch answers, records, flags and the task queue together, and these have to stay in step.
 * Some are applied twice on purpose, since repeating them must not add to the result.
 */
import { describe, expect, test } from 'vitest';
import {
  addAdvancedTechniqueFlag,
  applyTalentAutoDomainExpansion,
  applyZeroCeHeavenlyRestrictionCleanup,
  isZeroCeBannedVeskTask,
  mergeAdvancedTechniqueResults,
} from '../../../game/life-wheel/abilities/ability-tasks.ts';
import {
  addGrantedSpecialTalent,
  applySpecialConstitutionWheelContract,
  mergeSpecialTalentText,
  setInnateTechniqueFlags,
  setSpecialConstitutionRank,
  shiftSpecialConstitutionRank,
} from '../../../game/life-wheel/abilities/constitutions.ts';
import { state } from '../../../game/state/state.ts';
import { attributes, beginLife, wheelTask } from './life.ts';

const ZERO_CE = '天与咒缚（肉体强化型）';

// The custom task is caught although its id says nothing of techniques, while the velin story task
// passes. A missing task counts as not banned.
test.each([
  [{ nodeId: 'domainEffects', title: '附带效果' }, true],
  [{ nodeId: 'timeline-frostrendGame-54', title: '霜裂巡礼中能不能觉醒术式' }, true],
  [{ nodeId: 'custom-99', title: '（自定义）需要多少咒力' }, true],
  [{ nodeId: 'timeline-velin-69', title: '维林事变后状态' }, false],
  [null, false],
])('without 咒力, %j is struck out: %s', (task, isBanned) => {
  expect(isZeroCeBannedVeskTask(task)).toBe(isBanned);
});

describe('a life without 咒力', () => {
  test('loses its techniques, also in hindsight', () => {
    const story = wheelTask({ nodeId: 'timeline-velin-69', title: '维林事变后状态' });
    const flags = beginLife({
      flags: { heavenlyRestrictionType: ZERO_CE, advancedTechniques: ['黑闪'] },
      answers: { innateTechnique: 'zov', domainEffects: '必中', gender: '女' },
      taskQueue: [wheelTask({ nodeId: 'domainType', title: '领域形态' }), story],
      records: [
        { id: 1, nodeId: 'innateTechnique', title: '生得术式', result: 'zov', why: '抽取' },
        { id: 2, nodeId: 'gender', title: '性别', result: '女' },
      ],
    });
    // Cleaned up twice on purpose. The later reason, 'after-gender', replaces the earlier one in
    // the flags, but the note on the record's why is appended a single time.
    applyZeroCeHeavenlyRestrictionCleanup('heavenlyRestrictionType');
    applyZeroCeHeavenlyRestrictionCleanup('after-gender');

    expect(flags).toMatchObject({
      zeroCursedEnergyVeskBan: true,
      zeroCursedEnergyVeskBanReason: 'after-gender',
      innateTechnique: '无',
      advancedTechniques: [],
      domainCompletion: '无领域',
    });
    expect(state.answers.innateTechnique?.text).toBe('无');
    // The technique answer is overwritten with 无, whereas the domain answer is removed altogether.
    expect(state.answers).not.toHaveProperty('domainEffects');
    // The queued domainType task goes and the story task stays, as the same object data in the
    // same queue.
    expect(state.taskQueue).toEqual([story]);
    expect(state.records[0]).toMatchObject({
      skipped: true,
      zeroCeDisabled: true,
      why: '抽取；零咒力ruvo禁用玄契/咒力流程',
    });
    // Records that have nothing to do with techniques must not be marked as skipped.
    expect(state.records[1]).not.toHaveProperty('skipped');
  });

  test('is not made of a life that has some', () => {
    beginLife({
      flags: { heavenlyRestrictionType: 'ruvo（咒力强化型）' },
      answers: { innateTechnique: 'zov' },
    });
    // The flags are changed in place, so without a deep copy the comparison below would hold the
    // object against itself and pass whatever happened.
    const before = structuredClone(state.flags);
    applyZeroCeHeavenlyRestrictionCleanup();
    expect(state.flags).toEqual(before);
    expect(state.answers.innateTechnique?.text).toBe('zov');
  });

  test('is never given a technique', () => {
    const flags = beginLife({ flags: { heavenlyRestrictionType: ZERO_CE } });
    // The restriction wins over a technique set afterwards, so the order of the two draws does not
    // matter.
    setInnateTechniqueFlags('zov');
    expect(flags.innateTechnique).toBe('无');
  });
});

test('a talent of SS with a technique opens a domain once, and asks for its effect next', () => {
  const flags = beginLife({
    flags: { talentRank: 'SS', hasTechnique: '是' },
    taskQueue: [wheelTask({ nodeId: 'tools' })],
  });
  expect(applyTalentAutoDomainExpansion('talent-rank-ss-or-above')).toBe(true);
  // Still true on the second call, although nothing is added: the technique and its follow-up task
  // each appear once below. The result therefore does not mean that something was just granted.
  expect(applyTalentAutoDomainExpansion('talent-ss-ordinary-awakening')).toBe(true);
  expect(flags.advancedTechniques).toEqual(['领域展开']);
  // The effect question goes in front of the waiting tools task, so it is asked next.
  expect(state.taskQueue.map(({ nodeId }) => nodeId)).toEqual(['domainMainEffect', 'tools']);

  // Rank S falls short even with a technique.
  beginLife({ flags: { talentRank: 'S', hasTechnique: '是' } });
  expect(applyTalentAutoDomainExpansion()).toBe(false);
});

test('advanced techniques are listed once, with what granted them', () => {
  const flags = beginLife({ flags: { advancedTechniques: ['反转术式'] } });
  // The name is trimmed before it is compared. An entry that is already listed still yields true
  // and still has its source noted.
  expect(addAdvancedTechniqueFlag(' 反转术式 ', '星浆体')).toBe(true);
  // 无 and the empty text are dropped and the doubled 黑闪 becomes one entry. It comes without a
  // source, so the source map below holds the first technique alone.
  mergeAdvancedTechniqueResults(['无', '', '黑闪', '黑闪']);
  expect(flags.advancedTechniques).toEqual(['反转术式', '黑闪']);
  expect(flags.advancedTechniqueGrantSources).toEqual({ 反转术式: '星浆体' });
  expect(addAdvancedTechniqueFlag('无')).toBe(false);
});

describe('constitutions', () => {
  const textsOf = (...nodeIds: string[]) => nodeIds.map((nodeId) => state.answers[nodeId]?.text);

  test('shift the drawn rank in its answer and its record, and remember it', () => {
    const flags = beginLife({
      answers: attributes('B（二级）'),
      records: [{ id: 1, nodeId: 'body', title: '体质', result: 'B（二级）' }],
    });
    applySpecialConstitutionWheelContract('specialTalent', '超级受肉体');
    // The answer now reads S, but rawText keeps the drawn wording. The adjustment stores the bare
    // baseRank B next to the new rank.
    expect(state.answers.body).toMatchObject({ text: 'S', result: 'S', rawText: 'B（二级）' });
    expect(state.records[0]).toMatchObject({ result: 'S', specialConstitutionAdjusted: true });
    expect(flags.specialConstitutionStatAdjustments?.body).toMatchObject({ baseRank: 'B', rank: 'S' });
    expect(flags.specialConstitutionStatsApplied).toBe(true);
  });

  test('stop at both ends of the ladder', () => {
    beginLife({ answers: { body: 'SSS', martial: 'E-' } });
    // Three steps up from SSS end at EX and one step down from E- stays at E-, so a shift never
    // runs off the ladder.
    expect(shiftSpecialConstitutionRank('body', 3, '')).toBe('EX');
    expect(shiftSpecialConstitutionRank('martial', -1, '')).toBe('E-');
    // control has no answer in this life and the rank given is empty; the result is E.
    expect(setSpecialConstitutionRank('control', '', '')).toBe('E');
  });

  test('without 咒力 the body rises from its drawn rank, however often that is applied', () => {
    beginLife({ answers: attributes('B') });
    applySpecialConstitutionWheelContract('heavenlyRestrictionType', ZERO_CE);
    // The repeat must leave the body at S. Counting from the current answer instead of the drawn B
    // would lift it a second time.
    applySpecialConstitutionWheelContract('heavenlyRestrictionType', ZERO_CE);
    expect(textsOf('body', 'martial', 'cursedEnergy', 'control', 'efficiency', 'talent')).toEqual([
      'S',
      'S',
      'E',
      'E',
      'E',
      'B',
    ]);
    // The text names two talents at once, yet the restriction keeps the upper hand: 咒力 stays at E,
    // where 星浆体 alone would bring it to A, and no domain is guaranteed.
    applySpecialConstitutionWheelContract('specialTalent', '星浆体；超级受肉体');
    expect(textsOf('body', 'cursedEnergy')).toEqual(['S', 'E']);
    expect(state.flags.starPlasmaVesselGuaranteedDomain).toBeUndefined();
  });

  test('vast 咒力 costs the body', () => {
    const flags = beginLife({ answers: attributes('B') });
    applySpecialConstitutionWheelContract('heavenlyRestrictionType', 'ruvo（咒力强化型）');
    expect(textsOf('cursedEnergy', 'efficiency', 'body', 'martial')).toEqual(['SS', 'S', 'E', 'E']);
    // Expects an explicit false, not a flag left undefined.
    expect(flags.zeroCursedEnergyHeavenlyRestriction).toBe(false);
  });

  test('a 星浆体 has a domain', () => {
    const flags = beginLife({ answers: attributes('B') });
    applySpecialConstitutionWheelContract('specialTalent', '星浆体');
    expect(textsOf('cursedEnergy', 'efficiency')).toEqual(['A', 'A']);
    expect(flags).toMatchObject({ advancedTechniques: ['领域展开'], starPlasmaVesselGuaranteedDomain: true });
  });
});

test('talents that the story gave come first and are told once', () => {
  const flags = beginLife();
  addGrantedSpecialTalent(' 不灭兽性 ');
  expect(flags.specialTalent).toBe('不灭兽性');
  // The granted talent moves ahead of the drawn 六眼, its repetition is dropped, and the trailing
  // separator leaves no empty entry.
  expect(mergeSpecialTalentText('六眼；不灭兽性；')).toBe('不灭兽性；六眼');
});

test('the ten shadows belong to the 奥斯崔文', () => {
  const flags = beginLife();
  // The second argument is the full wording and is kept as innateTechniqueRaw, next to the two
  // flags that follow from the technique.
  setInnateTechniqueFlags('duraz', 'duraz（十影）');
  expect(flags).toMatchObject({
    innateTechniqueRaw: 'duraz（十影）',
    tenShadows: true,
    ostrevinFamily: true,
  });
});
