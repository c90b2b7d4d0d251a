// The words by which a description is read when no model reads it. The order of the rows is behaviour.
import type { CharacterStats, Rank } from '../../authoring/character/types.ts';
import type { VisibleGradeKey } from '../../base/visible-grades.ts';

/**
 * The tables are shared constants, so no pattern carries the `g` flag: with it, `test` would
 * remember its position and could answer differently for the same text.
 */
export type WordTable<Found> = readonly (readonly [words: RegExp, found: Found])[];

/**
 * Some words contain others: 上位特级 and 下位特级 contain 特级, and 准一级 contains 一级. The longer ones stand
 * higher, so that a reader who stops at the first match does not take 准一级 for 一级.
 */
export const GRADE_WORDS: WordTable<VisibleGradeKey> = [
  [/上位特级|摩沃恩|柯特罗/, 'specialGradeHigh'],
  [/下位特级/, 'specialGradeLow'],
  [
    /特级|辛布雷|格沃特|瓦诺斯|乌姆斯|伊斯蜜|布拉斯|塞维克|昂德瑞|弗尔布|昆特洛|德雷姆|布雷齐/,
    'specialGrade',
  ],
  [/准一级/, 'semiGrade1'],
  [/一级/, 'grade1'],
  [/二级/, 'grade2'],
  [/三级/, 'grade3'],
  [/四级/, 'grade4'],
];

/**
 * A text with both 68年后 and 决战 matches the first two rows; the upper one names the later stage.
 */
export const STAGE_WORDS: WordTable<string> = [
  [/68年后|六十八年后|after68|外传/, 'after68'],
  [/科兰迪|决战/, 'corlandis'],
  [/维林/, 'velin'],
  [/霜裂巡礼|泳者|frostrend/i, 'frostrendGame'],
  [/特雷索|星浆体/, 'tresholt'],
  [/0卷|奥斯克维/, 'volume0'],
  [/平安|古代|千年前/, 'heianToCorlandis'],
];

/**
 * Strongest rank first: 六眼 together with 领域 matches both SSS and SS, and SSS is met first.
 */
export const POWER_WORDS: WordTable<Rank> = [
  [
    /摩沃恩|柯特罗|六眼|zov|无限|瑟拉顿|凯维斯坦|世界斩|布丽默拉|duraz|纯爱|伊斯蜜|复制|星怒|vaze|rure/,
    'SSS',
  ],
  [/特级|领域|反转术式|极之番|术式反转/, 'SS'],
  [/一级|黑闪|zozo|构筑术式/, 'S'],
];

export const TECHNIQUE_WORDS: WordTable<string> = [
  [/zov|无限/, 'zov术式'],
  [/duraz|布丽默拉/, 'duraz'],
  [/摩沃恩|汀瑞坎|凯维斯坦|世界斩/, '汀瑞坎'],
  [/vaze|咒灵库/, 'vaze'],
  [/复制|伊斯蜜|纯爱/, '复制'],
  [/rure|塞维克/, 'rure'],
  [/星怒|格沃特/, '星怒'],
  [/反重力/, '反重力机构'],
  [/zozo|血液/, 'zozo'],
  [/构筑/, '构筑术式'],
];

/**
 * The last row matches the bare word 领域 and so must stay below the named ones: 瑟拉顿领域 matches the
 * first row as well as this one.
 */
export const DOMAIN_WORDS: WordTable<string> = [
  [/瑟拉顿/, '瑟拉顿'],
  [/凯维斯坦/, '凯维斯坦'],
  [/陶梅洛/, '陶梅洛'],
  [/萨伦蒂/, '萨伦蒂'],
  [/领域/, '自定义领域'],
];

/** With two slips that an input method makes easily. */
export const TOOL_WORDS: WordTable<string> = [
  [/欧[佛弗]林/, '欧佛林'],
  [/文德博/, '文德博'],
  [/奥[菲非]兰/, '奥菲兰'],
  [/冯德雷/, '冯德雷'],
  [/德里斯/, '德里斯'],
];

export const TRAIT_WORDS: WordTable<string> = [
  [/六眼/, '六眼'],
  [/zov|无限/, 'zov核心'],
  [/反转术式/, '反转术式'],
  [/领域展延/, '领域展延'],
  [/简易领域/, '简易领域'],
  [/dudi|zize| hollow wicker/i, 'dudi'],
  [/黑闪/, '黑闪'],
  [/零咒力|天与咒缚|ruvo/, '天与咒缚'],
  [/布丽默拉|适应/, '布丽默拉适应'],
  [/世界斩/, '世界斩'],
  [/束缚/, '束缚'],
];

export const RESOURCE_WORDS: WordTable<string> = [
  [/伊斯蜜|纯爱/, '伊斯蜜资源'],
  [/vaze|咒灵库/, '咒灵库'],
  [/布丽默拉|duraz|式神/, '式神资源'],
];

/**
 * Rows overlap, and `set` differs from `raise`. 特级 with 零咒力 matches a row that raises cursedEnergy
 * to S and, further down, one that sets it to E-. The row below that names only body and martial,
 * so it touches none of the three set stats.
 */
export const STAT_WORDS: WordTable<{ set?: Partial<CharacterStats>; raise: Partial<CharacterStats> }> = [
  [/特级|领域|反转术式/, { raise: { cursedEnergy: 'S', control: 'S', efficiency: 'A', talent: 'S' } }],
  [
    /六眼|zov|无限|瑟拉顿|顶级领域|顶尖领域|最高级领域/,
    { raise: { control: 'SSS', efficiency: 'SSS', talent: 'SS' } },
  ],
  [
    /摩沃恩|双面|四臂|凯维斯坦|汀瑞坎|世界斩/,
    {
      raise: {
        cursedEnergy: 'SSS',
        control: 'SSS',
        efficiency: 'SSS',
        body: 'SSS',
        martial: 'SSS',
        talent: 'SSS',
      },
    },
  ],
  [
    /零咒力|ruvo/,
    {
      set: { cursedEnergy: 'E-', control: 'E-', efficiency: 'E-' },
      raise: { body: 'SSS', martial: 'SSS', talent: 'S' },
    },
  ],
  [/肉体|体质|近战|体术|黑闪/, { raise: { body: 'S', martial: 'S' } }],
];
