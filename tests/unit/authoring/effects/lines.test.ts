/*
 * Checks the line notation of atomic effects in both directions. Effects pass through a graph to
 * the writer and come out as text; text passes through the parser, and its graph is compiled back
 * into effects. First each tool definition makes the whole round trip, then fixed examples pin the
 * exact wording, the spellings the reader accepts and the errors it reports. Results are compared
 * without schema and id, so what counts is what a line states.
 */
import { describe, expect, it } from 'vitest';
import {
  defaultEffectParams,
  EFFECT_TOOL_DEFINITIONS,
  type EffectToolField,
} from '../../../../game/authoring/character/tools.ts';
import {
  compileAtomicEffectGraph,
  createAtomicEffectGraph,
} from '../../../../game/authoring/effects/graph.ts';
import { parseAtomicEffectDsl } from '../../../../game/authoring/effects/line-reader.ts';
import { serializeAtomicEffectDsl } from '../../../../game/authoring/effects/line-writer.ts';
import { ATOMIC_TOOL_DEFINITIONS } from '../../../../game/duel/atomic-effects/tools.ts';

const write = (...effects: object[]) => serializeAtomicEffectDsl(createAtomicEffectGraph(effects));

/**
 * Demands a parse without errors before compiling, so lines that should be refused go to the
 * parser directly.
 */
function read(text: string) {
  const { graph, errors } = parseAtomicEffectDsl(text);
  expect(errors).toEqual([]);
  return compileAtomicEffectGraph(graph).map(({ schema: _schema, id: _id, ...call }) => call);
}

/**
 * Picks a value that differs from the default: with min equal to the default it takes max,
 * otherwise min. Text gets a bar, an equals sign and brackets, which are signs of the notation
 * itself, so the round trip breaks if the writer lets them through unprotected.
 */
function otherThanDefault(field: EffectToolField) {
  if (field.type === 'number') return field.min === field.default ? field.max : field.min;
  if (field.type === 'checkbox') return !field.default;
  return field.type === 'select' ? field.options.at(-1)?.[0] : `${field.key}=（甲｜乙〕`;
}

describe.each(EFFECT_TOOL_DEFINITIONS)('$id', (tool) => {
  it('survives effect → line → effect, with its defaults and with every field changed', () => {
    const { defaultTrigger, triggers } = ATOMIC_TOOL_DEFINITIONS[tool.id];
    const plain = {
      tool: tool.id,
      trigger: defaultTrigger,
      target: 'self',
      when: [],
      params: defaultEffectParams(tool),
    };
    // One call for each trigger the runtime allows this tool, since the parser refuses the others.
    // They are written together with the plain call, so their order is checked as well.
    const changed = triggers.map((trigger) => ({
      tool: tool.id,
      trigger,
      target: 'all-enemies',
      when: [
        { source: 'round', operator: '<=', threshold: 3 },
        { source: 'opponent.hpRatio', operator: '>', threshold: 0.25 },
      ],
      params: Object.fromEntries(tool.fields.map((field) => [field.key, otherThanDefault(field)])),
    }));
    expect(read(write(plain, ...changed))).toEqual([plain, ...changed]);
  });
});

describe('writing', () => {
  it('says it in Chinese', () => {
    const when = [{ source: 'round', threshold: 3 }];
    // What the calls leave out is filled in: a missing operator reads 大于等于, a missing target 己方. A
    // negative amount turns the name into 减少计数 but keeps its sign. A tool without Chinese words
    // keeps its raw name and keys, with lists joined by commas and null left empty.
    expect(
      write(
        { tool: 'adjust_counter', trigger: 'turn-end', when, params: { counterId: 'charge', amount: -1 } },
        { tool: 'end_delegation', target: 'opponent' },
        { tool: 'require_summon', params: { summonId: 'dog', tags: ['a', 2], note: null } },
      ).split('\n'),
    ).toEqual([
      '当当前回合大于等于3时｜回合结束｜己方｜减少计数〔计数器 ID=charge；变化量=-1；legacyCustomCounter=是〕',
      '伤害后｜敌方｜结束委托',
      '可用性｜己方｜require_summon〔summonId=dog；tags=a,2；note=〕',
    ]);
  });
});

describe('reading', () => {
  it('takes conditions in words, signs and percent', () => {
    // The indent, the line end and the mix of Chinese and English names must not matter; 50%
    // becomes 0.5.
    expect(
      read('　当己方体力比例小于50%且selection.count >= 2时｜伤害前｜self｜修改本次伤害\r\n')[0]?.when,
    ).toEqual([
      { source: 'self.hpRatio', operator: '<', threshold: 0.5 },
      { source: 'selection.count', operator: '>=', threshold: 2 },
    ]);
  });

  // An ASCII percent is converted, so 120% gives 1.2, while 50％ and 0x1 stay text and an empty
  // number becomes 0. 减少计数 turns 2 into -2 but invents no amount where none is written. An unknown
  // key such as 颜色 is kept, whereas __proto__ is dropped.
  it.each([
    [
      '添加状态〔状态=burn;名称=灼烧；持续=1；ROUNDS=2；未命中仍施加=开启〕',
      { statusId: 'burn', label: '灼烧', rounds: 2, applyOnMiss: true },
    ],
    [
      '添加状态〔承伤倍率=120%；伤害倍率=50％；闪避加成=0x1；命中修正=；持续＝3〕',
      { incomingHpScale: 1.2, outgoingScale: '50％', evasionBonus: '0x1', hitRateModifier: 0 },
    ],
    ['减少计数〔命名空间=n；计数器ID=c；变化量=2〕', { namespace: 'n', counterId: 'c', amount: -2 }],
    [
      '调整资源〔资源=稳定度；固定变化量=20；比例基准=最大值〕',
      { resource: 'stability', amount: 20, basis: 'max' },
    ],
    ['减少计数〔命名空间=n；计数器ID=c〕', { namespace: 'n', counterId: 'c' }],
    [
      '召唤单位〔名称=犬；持续回合(0=永久)=2；__proto__=x；颜色=黑〕',
      { name: '犬', durationRounds: 2, 颜色: '黑' },
    ],
  ])('takes %s', (call, params) => {
    expect(read(`伤害后｜己方｜${call}`)[0]?.params).toEqual(params);
  });

  // Each bad line yields exactly one issue. In 当前回合大于3时 the first 当 is taken as the prefix, which
  // leaves 前回合 as an unknown source; the writer therefore puts 当 twice.
  it.each([
    ['命中后|敌方|添加状态', 'lines.1 dsl-syntax 无法识别效果语句：命中后|敌方|添加状态'],
    ['命中后｜敌方｜添加状态〔〕。', 'lines.1 dsl-syntax 无法识别效果语句：命中后｜敌方｜添加状态〔〕。'],
    ['当甲时 ｜命中后｜敌方｜添加状态', 'lines.1.tool dsl-tool 未知中文工具：敌方｜添加状态'],
    ['可用性｜己方｜require_summon', 'lines.1.tool dsl-tool 未知中文工具：require_summon'],
    ['命中后｜constructor｜添加状态', 'lines.1.target dsl-target 无法识别目标：constructor'],
    ['当 时｜命中后｜敌方｜添加状态', 'lines.1.when dsl-condition 条件前缀不能为空'],
    ['当且下雨时｜命中后｜敌方｜添加状态', 'lines.1.when[0] dsl-condition 无法识别条件运算符：下雨'],
    ['当前回合大于3时｜命中后｜敌方｜添加状态', 'lines.1.when[0] dsl-condition 无法识别条件读取值：前回合'],
    [
      '当round>1且round<三时｜命中后｜敌方｜添加状态',
      'lines.1.when[1] dsl-condition 条件阈值不是有效数字：三',
    ],
    [
      '命中后｜己方｜消耗计数〔计数器=c〕',
      'nodes.consume_counter-2.trigger unsupported-tool-trigger consume_counter 不允许在 on-hit 触发',
    ],
  ])('refuses %s', (line, issue) => {
    // The good line and the blank one fix the numbering: paths count from 0 and skip blank lines,
    // so the bad line is lines.1, while node ids count from 1, as in consume_counter-2.
    const { errors } = parseAtomicEffectDsl(`伤害后｜己方｜结束委托\n\n${line}`);
    expect(errors.map(({ path, code, message }) => `${path} ${code} ${message}`)).toEqual([issue]);
  });
});
