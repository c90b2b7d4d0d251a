// The lines in which a card explains itself, and the record from which a hand draws it.

import { beforeEach, expect, test } from 'vitest';
import {
  addPreviewLine,
  cleanPreviewLines,
  formatPlainNumber,
  formatScalePercent,
  formatSignedPercent,
} from '../../../../game/duel/cards/previews/preview-text.ts';
import { duelCardTemplate as cards } from '../../../../game/duel/facades/card-template.ts';
import { state } from '../../../../game/state/state.ts';

// One test below loads a unit into the shared state. Without this reset its document would still
// be there for the tests that follow.
beforeEach(() => {
  state.duelCardTemplateRules = null;
});

test('numbers are short, percentages signed', () => {
  // Numbers below ten keep up to two decimals, larger ones none. Halves are rounded away from zero
  // on both sides, so -12.5 is -13, which Math.round alone would not give. A tiny negative value
  // must show as '0', without a minus.
  expect([3.456, 12.5, -12.5, 9.999, -0.004, ' 7 ', undefined, '咒'].map(formatPlainNumber)).toEqual([
    '3.46',
    '13',
    '-13',
    '10',
    '0',
    '7',
    '',
    '',
  ]);
  // A real zero has no text at all, but 0.0004 is a change too small to show and appears as '0%'
  // without a sign. Callers can thus leave out the line for an empty text.
  expect([0.15, -0.2, 0.005, 0.0004, -0.004, 0, null].map(formatSignedPercent)).toEqual([
    '+15%',
    '-20%',
    '+0.5%',
    '0%',
    '-0.4%',
    '',
    '',
  ]);
  // A scale is told by its distance from 1: 1.2 is '+20%', and exactly 1 says nothing. Zero is a
  // true value and means '-100%', so it must not be treated like a missing one.
  expect([1.2, 0.9, 1, 0, undefined].map(formatScalePercent)).toEqual(['+20%', '-10%', '', '-100%', '']);
});

test('a line with a missing value is not shown, and no line twice', () => {
  const lines: string[] = [];
  // Lines are added to the given array itself. Trimming comes before the comparison, so the padded
  // second line counts as a repeat. 'Nullify' is dropped because of the word it begins with, and
  // the number 4 because it is no text.
  for (const line of ['伤害 3', ' 伤害 3 ', '伤害 NaN', 'Nullify', ' ', 4]) addPreviewLine(lines, line);
  expect(lines).toEqual(['伤害 3']);
  expect(cleanPreviewLines(['一', undefined, '一', 'todo'])).toEqual(['一']);
});

test('a card tells how its numbers came about', () => {
  const blow = { damage: 16, basePhysicalScale: 1, cost: { ce: 10 }, risk: 'medium' };
  // The body gives 16 times 1.378, rounded to 22, while the text shortens the factor to 1.38.
  // Efficiency B and a medium risk both multiply by 1, so the price stays at 10.
  expect(cards.buildDuelCardNumericPreview(blow, { physicalPower: 'S' }).lines).toEqual([
    '基础伤害：16，最终预估：22。',
    '修正倍率：角色体术×physicalPower(1.38×1)=×1.38 = 总倍率×1.38。',
    '基础咒力消耗：10，效率修正后：10。',
    '属性修正：咒力总量 B / 咒力操控 B / 体术 S。',
  ]);
});

test.each([
  ['a block', { block: 24 }, '基础防御：24，最终防御：24。'],
  ['evidence', { baseEvidencePressure: 10 }, '证据压力：10 → 14。'],
  ['a shock', { stabilityDamage: 26 }, '稳定冲击：26。'],
  ['relief for the domain', { domainLoadDelta: -5 }, '领域负荷变化：-5。'],
  ['a written price', { cost: { ce: 12 }, effect: { damage: 1 }, contexts: [] }, '咒力消耗：12。'],
  ['blood', { bloodRuntime: { previewLines: ['血 3 层'] } }, '血 3 层'],
])('the numbers tell %s', (_, card, line) => {
  // The fighter has the technique rank A, which lifts the evidence pressure from 10 to 14. The
  // other rows carry no weight on the technique, and their numbers stay as written.
  expect(cards.buildDuelCardNumericPreview(card, { techniquePower: 'A' }).lines).toContain(line);
});

/**
 * The card states no blockIgnoreRatio. Its scaling source speaks of piercing, and from this word
 * alone it gets the 25% expected below.
 */
const piercing = {
  id: 'lance',
  contexts: ['normal'],
  cost: { ap: 1, ce: 20, hp: 0 },
  effect: { damage: 30, domainLoad: 6 },
  scaling: { source: '穿透攻击', martialDamagePerRank: 0.1, domainLoadMultiplier: 1 },
  directDomainActionRuntime: { domainLoadDelta: -2 },
};

test('a battle card tells its load and its coefficients', () => {
  const { lines } = cards.buildDuelCardNumericPreview(piercing, {});
  // The lines are checked by position, so a new line placed before these breaks the test even if
  // every text is right.
  expect(lines.slice(1, 3)).toEqual([
    '领域负荷：牌面 +6，领域动作 -2，系数结算后净变化 +4。',
    '咒力消耗：16。',
  ]);
  expect(lines[3]).toContain('核心乘区 术式（咒力操控）100%；体术每级+10%，体质每级0%');
  expect(lines[5]).toContain('穿透：25%（仅保留75%防御效果）');
  expect(lines).toHaveLength(9);
  // A stated ratio replaces the one taken from the word but is capped: 0.95 is shown as 90%, so
  // some of the defence always counts.
  expect(cards.buildDuelCardNumericPreview({ ...piercing, blockIgnoreRatio: 0.95 }, {}).lines[5]).toContain(
    '穿透：90%',
  );
});

/**
 * Each argument is spread into a new object, which keeps the shared cards of this file from being
 * changed or recognised by identity between calls.
 */
const explain = (action: object, template: object = {}, view: object = {}) =>
  cards.buildDuelCardEffectPreview({ ...action }, { ...template }, {}, { ...view });

test('a card without any effect still says something in every group', () => {
  // Every group has a sentence to fall back on, so a hand can draw them without asking whether a
  // list is empty.
  expect(explain({ id: 'tea' })).toEqual({
    summary: '按当前手法规则结算。',
    resourceLines: ['消耗：咒力 0。'],
    combatLines: ['基础咒力消耗：0，效率修正后：0。', '属性修正：咒力总量 B / 咒力操控 B / 体术 B。'],
    statusLines: ['状态变化：无固定状态；按当前手札效果结算。'],
    conditionLines: ['适用：按当前手札可用性、资源和场上状态判断。'],
    riskLines: ['风险：中风险。连续使用可能增加资源、稳定度或领域负荷压力。'],
  });
});

/**
 * The debt names its strength in value and the boost in outgoingScale, and both are read as
 * scales: 0.9 is -10% and 1.35 is +35%. A delay of one turn is worded as the next turn, a longer
 * one with its number.
 */
const debt = { id: 'loaned_shot_debt', value: 0.9, triggerDelayTurns: 2 };
const boost = { id: 'loaned_next_shot_boost', outgoingScale: 1.35, triggerDelayTurns: 1 };
/**
 * This status is handed over bare, not in a list, even where the field has a plural name. Both
 * forms must be accepted.
 */
const guard = { id: 'guard', label: '破绽', rounds: 2 };
test.each([
  ['combatLines', { outgoingScale: 1.2 }, '输出倍率：+20%。'],
  ['combatLines', { outgoingScale: 0 }, '输出倍率：-100%。'],
  ['combatLines', { flatHpDamage: 7 }, '预计体势伤害：7。'],
  ['combatLines', { opponentDomainLoadDelta: 16 }, '对手领域负荷：+16。'],
  ['resourceLines', { selfHpCostRatio: 0.05 }, '体势代价：最大体势 5%。'],
  ['resourceLines', { domainLoadDelta: -8 }, '领域负荷：-8。'],
  ['statusLines', { activateDomain: true }, '状态变化：展开己方领域，并开始计算领域负荷。'],
  ['statusLines', { selfStatus: guard }, '可能获得：破绽，持续 2 回合。'],
  ['statusLines', { opponentStatuses: guard }, '可能施加给对手：破绽，持续 2 回合。'],
  ['statusLines', { rounds: 3 }, '持续：3 回合。'],
  ['statusLines', { delayedSelfStatuses: [boost] }, '延迟爆发：下一回合输出倍率 +35%。'],
  ['riskLines', { delayedSelfStatuses: [debt] }, '后续负担：2 回合后输出倍率 -10%。'],
] as const)('%s: %o', (group, effects, line) => {
  // The table is declared as const so that the group keeps its literal type and may be used as a
  // key here. The second row guards the zero: an output scale of 0 is told as -100%.
  expect(explain({ effects })[group]).toContain(line);
});

test('what changes nothing, and a status that cannot be named, has no line', () => {
  // A scale of 1 and a bonus of 0 are neutral. The id 'nullify' is the only name the status has,
  // and it falls to the same filter that drops 'Nullify' above.
  const effects = { outgoingScale: 1, evasionBonus: 0, domainLoadDelta: 0, selfStatus: { id: 'nullify' } };
  const told = explain({ effects });
  // The three lines are those that a card without effects has as well: one for the cost and two in
  // the combat group.
  expect([...told.combatLines, ...told.resourceLines]).toHaveLength(3);
  expect(told.statusLines).toEqual(['状态变化：无固定状态；按当前手札效果结算。']);
});

test('a battle card tells its domain load once', () => {
  // The load of 6 stands twice in this card, in its effect and in the added effects, so two
  // sources could each write a line.
  const { resourceLines } = explain({ ...piercing, effects: { domainLoadDelta: 6 } });
  expect(resourceLines.filter((line) => line.startsWith('领域负荷'))).toHaveLength(1);
});

test.each([
  [{ requirements: { domainActive: false } }, '条件：需要己方尚未展开领域。'],
  [{ availability: { opponentDomainActive: true } }, '条件：需要对方领域威胁存在。'],
  [{ exclusiveHandSelection: true }, '限制：本回合只能选择此手札。'],
  [{ tags: ['零咒力'] }, '条件：仅零咒力 / 天与咒缚路线适用。'],
  [{ tags: ['判决'] }, '判决准备：需审判程序推进到可申请判决的状态。'],
  [{ id: 'overreaching' }, '结算：期待度达到阈值后才可进入中奖结算。'],
  [{ id: 'impact_timing_window' }, '触发：下一次 strike / 近身打击类动作才可能吃到窗口修正。'],
])('%o has its condition', (action, line) => {
  // A requirement of false is a condition too: the domain must not be open yet. Testing only for
  // truth would lose this line. Requirements and availability are both read, and some conditions
  // hang on the id or a tag alone.
  expect(explain(action).conditionLines).toContain(line);
});

test('a technique’s stock is spent and gained by name', () => {
  const card = { tacticalResourceKind: 'nailMarks', tacticalResourceCost: 2, tacticalResourceGain: 1 };
  expect(explain({ ...card, resourceGainTiming: 'onHit' }).resourceLines).toEqual([
    '消耗：咒力 0。',
    '消耗：钉痕 2。',
    '命中后获得：钉痕 +1。',
    '钉痕上限：5。',
  ]);
  // A kind without a known name must not produce lines, and 'constructor' would find something in
  // an ordinary object. Only the line for the cost is left.
  expect(explain({ ...card, tacticalResourceKind: 'constructor' }).resourceLines).toHaveLength(1);
});

test('a summoner tells what comes, where it stands and whom it obeys', () => {
  // The unit leaves out its block and its damage reduction, and both are told as 0. The ratio of
  // 0.2 becomes 20%.
  const unit = { cardId: 'hound', name: '玉犬', unitStats: { maxHp: 80, damage: 12, blockIgnoreRatio: 0.2 } };
  // The summoning card knows its unit only by the card id, so the unit has to be in the template
  // document before the card is explained.
  state.duelCardTemplateRules = { version: 'units', cards: [unit] };
  const told = explain({
    summonSpec: { unitCardId: 'hound', control: 'neutral_berserk', maintenanceCeCost: 3, durationRounds: 2 },
  });
  expect(told.statusLines).toEqual(['召唤：玉犬，位置：未指定，控制：中立狂暴，持续 2 回合。']);
  expect(told.combatLines).toContain('召唤单位：体势 80，基础伤害 12，防御 0，减伤 0%，穿透 20%。');
  expect(told.riskLines[0]).toMatch('不会替任何一方承担攻击');
  expect(told.resourceLines).toContain('召唤维持：每回合咒力 3。');
});

test.each([
  [{ zoneLabel: '影子里', placement: 'shikigami_zone' }, '影子里'],
  [{ placement: 'shikigami_zone', unitCardId: '咒灵一号' }, '咒灵式神区'],
  [{ placement: 'battlefield', unitCardId: '咒灵一号' }, '咒灵式神区 / battlefield'],
  [{ placement: 'battlefield', unitName: '式神' }, '式神区'],
  [{ placement: 'battlefield' }, 'battlefield'],
])('%o stands in %s', (summonSpec, place) => {
  // The comma after the place is part of the check. Without it '咒灵式神区' would also match the longer
  // text that goes on with '/ battlefield'.
  expect(explain({ summonSpec }).statusLines[0]).toContain(`位置：${place}，`);
});

test('a hand draws one record: template, copy, costs, labels, lines and numbers', () => {
  const action = { id: 'strike', label: '一拳', damage: 16, description: '近身一拳。', tags: ['体术'] };
  // The view differs from the action on purpose: its costs, its risk and its tags are the ones
  // expected in the record, because they describe the card as it lies in this hand.
  const view = { apCost: 2, ceCost: 5, risk: '高风险', tags: ['手牌', '体术'], selected: true };
  const shown = cards.buildDuelCardViewModel({ actionId: 'strike', action }, view);
  expect(shown).toMatchObject({
    id: 'strike',
    displayName: '一拳',
    effectText: '近身一拳。',
    apCost: 2,
    ceCost: 5,
    risk: '高风险',
    riskLabel: '高风险',
    cardTypeLabel: '基础',
    tags: ['手牌', '体术'],
    availabilityMessage: '已选择，本回合将执行',
    debugFields: ['cardId:card_strike', 'actionId:strike'],
    scalingProfile: 'physical',
  });
  expect(shown.resourcePreview).toEqual(['消耗：咒力 5。']);
  expect(shown.conditionPreview).toEqual(['适用：normal。', '已选择，本回合将执行']);
  // The joined lines follow a fixed order: resources, status, risk, conditions. The combat lines
  // are not among them; the numbers have their own preview.
  expect(shown.effectPreview.lines).toEqual([
    ...shown.resourcePreview,
    ...shown.statusPreview,
    ...shown.riskPreview,
    ...shown.conditionPreview,
  ]);
  // Both names lead to the same object, so a change made through one is seen through the other.
  expect(shown.finalPreview).toBe(shown.numericPreview);
});

test('without a view the card cannot be played; an available card says nothing about it', () => {
  // A missing view counts as not available. An available card that is not selected adds no
  // message, which leaves only the line on its contexts.
  expect(cards.buildDuelCardViewModel({ id: 'x' }).conditionPreview.at(-1)).toBe('当前状态不可用');
  expect(cards.buildDuelCardViewModel({ id: 'x' }, { available: true }).conditionPreview).toEqual([
    '适用：normal。',
  ]);
});

/**
 * These shares are the defaults, used when the card has no ratio of its own.
 */
const price = '消耗咒力 8%、当前体势 5.5%；伤害按实际扣除数值实时结算。';
test.each([
  [{ description: '造成伤害；' }, `造成伤害。${price}`],
  [{ description: '造成伤害' }, `造成伤害。${price}`],
  [
    { description: '止血。', bloodConversion: 'ce_to_hp' },
    '止血。消耗咒力 8%，按实际消耗咒力转化体势；体势可超过上限。',
  ],
  [
    { description: '放血。', bloodConversion: 'hp_to_ce', bloodHpCostRatio: 0.0825 },
    '放血。消耗当前体势 8.3%，按实际消耗体势转化咒力；咒力可超过上限。',
  ],
  [{ description: '消耗咒力 8%，按实际消耗咒力转化体势' }, '消耗咒力 8%，按实际消耗咒力转化体势'],
  [{ description: '自己会说。', bloodResource: {} }, '自己会说。'],
])('a blood card states its price: %o', (action, text) => {
  // The row is spread last, so it could also replace the id or the tags.
  const card = { id: 'x', tags: ['blood_manipulation'], ...action };
  // The price is joined as a new sentence: a closing '；' is turned into '。', and a missing stop is
  // added. A ratio of 0.0825 is rounded to one decimal, 8.3%. A text that already states its
  // price, or a card with a bloodResource, gets nothing added.
  expect(cards.buildDuelCardViewModel(card).shortEffect).toBe(text);
});
