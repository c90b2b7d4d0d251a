/*
 * Puts hand-written model answers through validateOcEffectInterpretation and checks what becomes
 * playable, what is downgraded with a warning, and what is refused with an error. An answer is
 * tied to its source document by hash, and each clause to the sentences it cites, since numbers in
 * its lines need a basis there. Whatever the answer leaves out is preserved as needing
 * confirmation. The last group feeds the contract's own labels back through the validator, so the
 * two cannot drift apart.
 */
import { describe, expect, it } from 'vitest';
import { buildOcEffectDslContract } from '../../../../game/authoring/interpretation/contract.ts';
import { buildOcSourceDocument } from '../../../../game/authoring/interpretation/source-document.ts';
import { validateOcEffectInterpretation } from '../../../../game/authoring/interpretation/validation.ts';
import { deepFreeze } from '../../../../game/base/json.ts';
import { validateAtomicEffects } from '../../../../game/duel/atomic-effects/protocol.ts';
import { answerTo, BURN, clause, group } from './answers.ts';

const ONE_RULE = '命中后灼烧2回合。';

/**
 * Freezes the answer, so a validator that tidied it in place would throw. The options are spread
 * last, which lets a case replace the source document, even with null.
 */
function review(text: string, groups: unknown[], fields: object = {}, options: object = {}) {
  const sourceDocument = buildOcSourceDocument(text);
  const answer = deepFreeze(answerTo(sourceDocument, groups, fields));
  return validateOcEffectInterpretation(answer, { sourceDocument, ...options });
}

const codesOf = (issues: { code: string }[]) => issues.map((issue) => issue.code);

describe('what may be played', () => {
  it('is the direct clauses; a composite one is only shown', () => {
    const result = review(ONE_RULE, [group([clause({ disposition: 'composite' }), clause()])], {
      coverage: { ruleSegmentRefs: ['s001'] },
    });
    expect(result).toMatchObject({ ok: true, warnings: [] });
    expect(result.compiledEffects).toMatchObject([
      { tool: 'add_status', trigger: 'on-hit', params: { rounds: 2 } },
    ]);
    // The composite clause is compiled as well, but its effect appears in its report alone and not
    // among the playable ones.
    expect(result.clauseReports.map((report) => report.compiledEffects.length)).toEqual([1, 1]);
  });

  it('keeps both effects when two clauses use the same tool', () => {
    const { compiledEffects } = review(ONE_RULE, [group([clause(), clause({ id: 'd' })])]);
    // The second effect gets a further suffix because two effects with one id could not be told
    // apart later.
    expect(compiledEffects.map((effect) => effect.id)).toEqual(['add_status-1', 'add_status-1-2']);
    expect(validateAtomicEffects(compiledEffects).errors).toEqual([]);
  });

  // A percentage may appear as a signed fraction or as a factor: a loss of 20% supports -0.2, and
  // a rise of 20% supports 1.2. Twenty points do not support 0.2. Chinese numerals are read too,
  // digit by digit in 二五 for 25, and 一千二 strictly as 1002. The 一 in 一直 is part of a word and
  // supports no number.
  it.each([
    ['失去20%体力', -0.2, true],
    ['提高20 %', 1.2, true],
    ['降低20%', 0.8, true],
    ['失去20点', 0.2, false],
    ['变化-7.5', 7.5, true],
    ['一直如此', 1, false],
    ['没有数字', 0, false],
    ['一次', 1, true],
    ['第十', 10, true],
    ['两回合', 2, true],
    ['二五层', 25, true],
    ['二十五米', 25, true],
    ['三百零五个', 305, true],
    ['术式一千二', 1002, true],
    ['第一形态二', 2, true],
  ])('%s gives the number %d: %s', (text, number, isFounded) => {
    // Tries each number both as a parameter and inside a condition, since an unfounded figure must
    // not slip through in either place.
    for (const line of [
      `伤害后｜己方｜调整资源〔资源=hp；固定变化量=${number}〕`,
      `当本次选牌数量大于${number}时｜伤害后｜己方｜结束委托`,
    ])
      expect(review(text, [group([clause({ dsl: [line] })])]).compiledEffects).toHaveLength(
        isFounded ? 1 : 0,
      );
  });

  // The 3 does occur in the text, but in the sentence about cats, which the clause does not cite.
  // Hexadecimal 0x10 is first read as 16 and then fails for the same lack of a basis.
  it.each([
    [BURN.replace('=2', '=3'), 'DSL 数值 3 在引用原文中没有依据'],
    [BURN.replace('=2', '=0x10'), 'DSL 数值 16 在引用原文中没有依据'],
    ['伤害前｜己方｜要求召唤单位', '未知中文工具：要求召唤单位'],
  ])('loses all lines of a clause with %s, and asks the player', (line, reason) => {
    // The sound burn line comes first and must go as well, since half a clause could play
    // differently from what was written. The answer as a whole stays ok.
    const result = review(`${ONE_RULE}他有3只猫。`, [group([clause({ dsl: [BURN, line] })])], {
      coverage: { ruleSegmentRefs: ['s001'], ignoredSegmentRefs: ['s002'] },
    });
    const downgraded = { disposition: 'needs-confirmation', dsl: [] };
    expect(result).toMatchObject({
      ok: true,
      compiledEffects: [],
      clauseReports: [{ ...downgraded, compiledEffects: [] }],
      warnings: [
        {
          path: 'groups[0].clauses[0].dsl',
          code: 'unsafe-direct-downgraded',
          message: `direct 中不安全或无原文依据的 DSL 已移除并降为待确认：${reason}`,
        },
      ],
      value: {
        groups: [{ clauses: [downgraded] }],
        coverage: { ruleSegmentRefs: [], ignoredSegmentRefs: ['s002'], needsConfirmationRefs: ['s001'] },
      },
    });
  });

  it('leaves a composite clause composite when its lines go', () => {
    // The sentence names no duration, so the 2 in the line has no basis. The clause loses the line
    // but keeps its disposition, and its sentence stays in the rule list.
    const result = review('灼烧。', [group([clause({ disposition: 'composite' })])]);
    expect(result.clauseReports).toMatchObject([{ disposition: 'composite', dsl: [], compiledEffects: [] }]);
    expect(result.warnings.at(-1)?.code).toBe('unsafe-composite-dsl-removed');
    expect(result.value.coverage.ruleSegmentRefs).toEqual(['s001']);
  });

  it('may rest on the cards of a draft, where the caller allows it', () => {
    const groups = [group([clause({ dsl: [], cardRefs: ['fire'] })])];
    // Both options are needed: one permits a direct clause without lines, the other names the
    // cards that exist. Without them the same clause yields two errors.
    expect(review(ONE_RULE, groups, {}, { allowCardRefsForDirect: true, allowedCardIds: ['fire'] }).ok).toBe(
      true,
    );
    expect(codesOf(review(ONE_RULE, groups).errors)).toEqual(['direct-dsl-required', 'unknown-card-ref']);
  });
});

describe('a careless answer', () => {
  it('loses no sentence, even when it is empty', () => {
    const result = review('甲。乙。', []);
    expect(result.ok).toBe(true);
    expect(result.clauseReports).toMatchObject([
      { id: 'uncovered_001', groupId: 'uncovered_source_fallback', meaning: '甲。' },
      { id: 'uncovered_002', disposition: 'needs-confirmation', sourceRefs: ['s002'] },
    ]);
    expect(codesOf(result.warnings)).toEqual(['uncovered-source-preserved', 'coverage-overlap-normalized']);
  });

  // Confirmation outranks ignored, and ignored outranks rule. The sentence s003 is claimed as rule
  // and as ignored and ends up ignored; s004 is in all three lists and goes to confirmation. The
  // clause on s002 has just blank lines, so it is downgraded and takes its sentence along. Only
  // the group cites s005, which makes it a rule.
  it('has every sentence sorted into the most cautious list that claims it', () => {
    const result = review(
      '甲。乙。丙。丁。戊。',
      [
        group([clause({ disposition: 'ignored', dsl: [] })], { kind: 'non-rule' }),
        group([clause({ id: '', sourceRefs: ['s002'], dsl: ['', ' '] })], { sourceRefs: ['s002', 's005'] }),
      ],
      {
        coverage: {
          ruleSegmentRefs: ['s001', 's002', 's003', 's004'],
          ignoredSegmentRefs: ['s003', 's004', 's003'],
          needsConfirmationRefs: ['s004'],
        },
      },
    );
    expect(result.ok).toBe(true);
    expect(result.value.coverage).toEqual({
      ruleSegmentRefs: ['s005'],
      ignoredSegmentRefs: ['s003', 's001'],
      needsConfirmationRefs: ['s004', 's002'],
    });
    expect(result.warnings.map(({ path, code }) => `${path} ${code}`)).toEqual([
      'groups.g.clauses.c.disposition ignored-disposition-normalized',
      'groups.g.clauses.unknown.disposition empty-direct-downgraded',
      'coverage coverage-derived-from-source-refs',
      'coverage coverage-overlap-normalized',
    ]);
  });
});

describe('a broken answer', () => {
  // Faults are collected, not stopped at the first, and their paths follow the structure of the
  // answer from schema to coverage. One error is enough to leave nothing playable, while the
  // report still keeps the valid reference s001 and drops s009.
  it('hears of every fault, in order', () => {
    const clauses = [
      clause({ sourceRefs: ['s001', 's009'], disposition: 'maybe' }),
      clause({ disposition: 'descriptive', cardRefs: ['fire'] }),
    ];
    const result = review(ONE_RULE, [group(clauses, { kind: null, sourceRefs: 's001' })], {
      schema: 'other',
      sourceHash: '0',
      coverage: { ignoredSegmentRefs: [''] },
    });
    expect(result).toMatchObject({ ok: false, compiledEffects: [] });
    expect(result.clauseReports[0]?.sourceRefs).toEqual(['s001']);
    expect(result.errors.map(({ path, message }) => `${path} ${message}`)).toEqual([
      'schema 语义解释 schema 必须是 vesk.oc-effect-interpretation.v1',
      'sourceHash 语义解释不属于当前原文',
      'groups[0].sourceRefs 语义条目必须引用至少一个原文片段',
      'groups[0].kind 未知能力组类型：(empty)',
      'groups[0].clauses[0].sourceRefs[1] 原文片段不存在：s009',
      'groups[0].clauses[0].disposition 未知处理状态：maybe',
      'groups[0].clauses[1].cardRefs[0] 语义子句引用了不存在的候选卡：fire',
      'groups[0].clauses[1].dsl descriptive 子句不得携带可执行 DSL',
      'groups[0].clauses[1].cardRefs descriptive 子句不得引用可执行候选卡',
      'coverage.ignoredSegmentRefs[0] 覆盖片段不存在：(empty)',
    ]);
  });

  it('is refused when it is no record, or has no source document', () => {
    const sourceDocument = buildOcSourceDocument(ONE_RULE);
    expect(codesOf(validateOcEffectInterpretation('好的', { sourceDocument }).errors)).toEqual([
      'interpretation-schema',
      'source-hash-mismatch',
      'groups-required',
      'uncovered-source-segment',
    ]);
    // Without a source document there is nothing to check against, so this error stands alone
    // instead of heading a list.
    expect(codesOf(review(ONE_RULE, [], {}, { sourceDocument: null }).errors)).toEqual([
      'source-document-schema',
    ]);
  });

  it('never throws, whatever stands in whichever field', () => {
    // Twenty thousand nested arrays would exhaust the stack of a naive recursive walk. The
    // toString of 1 among the junk values makes an ordinary conversion to string throw.
    const abyss = JSON.parse(`${'['.repeat(20_000)}${']'.repeat(20_000)}`);
    const sourceDocument = buildOcSourceDocument(ONE_RULE);
    for (const junk of [null, 7, '__proto__', [null, {}], { toString: 1 }, [{ toString: 1 }], abyss])
      for (const key of [...Object.keys({ ...clause(), ...group([]) }), 'cardRefs', 'groups', 'coverage']) {
        // The same junk goes into the answer itself each time, and into either the clause or the
        // group, so one key is tried at all three levels.
        const fields = { [key]: junk };
        for (const groups of [[group([clause(fields)])], [group([clause()], fields)]]) {
          const result = validateOcEffectInterpretation(answerTo(sourceDocument, groups, fields), {
            sourceDocument,
          });
          // Even then the one sentence must land in exactly one coverage list, neither lost nor
          // counted twice.
          expect(Object.values(result.value.coverage).flat()).toEqual(['s001']);
        }
      }
  });
});

describe('the contract', () => {
  const contract = buildOcEffectDslContract();

  it('describes fields without their defaults', () => {
    // The comparison is exact, so a field that still carried a default value would fail here.
    expect(
      contract.allowedTools.find((tool) => tool.id === 'adjust_resource')?.toolFields.slice(0, 2),
    ).toEqual([
      { key: 'resource', label: '资源', type: 'select', options: expect.arrayContaining([['hp', '体力']]) },
      { key: 'amount', label: '固定变化量', type: 'number', min: -9999, max: 9999 },
    ]);
  });

  it('names only labels that are read back, but for the three tools without a form', () => {
    // A tool counts as refused as soon as one of its triggers does not give three effects, one for
    // each target. An unreadable line takes the whole clause with it, so a single bad label is
    // enough.
    const refused = contract.allowedTools.filter((tool) =>
      tool.triggers.some((trigger) => {
        // The counter id is added for every tool, and no line holds a number, so a refusal cannot
        // stem from a figure missing in the source.
        const dsl = tool.targets.map((target) => `${trigger}｜${target}｜${tool.label}〔计数器ID=heat〕`);
        return review(ONE_RULE, [group([clause({ dsl })])]).compiledEffects.length !== 3;
      }),
    );
    // Fixes the number of tools, so adding one means changing this count and, if it cannot be read
    // back, the list below.
    expect(contract.allowedTools).toHaveLength(41);
    expect(refused.map((tool) => tool.id).sort()).toEqual([
      'grant_temporary_technique_tag',
      'require_summon',
      'set_damage_policy',
    ]);
  });
});
