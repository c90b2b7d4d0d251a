// What players write, and what the workbench then shows them. A sentence is read whole or not at all.
import { expect, it } from 'vitest';
import {
  compileUnderstoodEffects,
  normalizeChineseEffectText,
} from '../../../../game/authoring/effects/normalizer.ts';
import { LIMITS } from '../../../../game/authoring/effects/sentences/limits.ts';
import { outlineEffect } from '../../../../game/authoring/hand-card/effect-words.ts';

/**
 * The printed values matter to the reading: a sentence that repeats 30 damage or 10 ce needs no
 * effect, while one that says 50 damage contradicts the card and stays open.
 */
const read = (text: string) => normalizeChineseEffectText(text, { printed: { damage: 30, ce: 10 } });

/**
 * Turns each effect into one line of the words the workbench shows. A sentence that was not
 * understood gives an empty list.
 */
function shown(text: string): string[] {
  const effects = compileUnderstoodEffects(read(text));
  return effects.map((effect) => {
    const { tool, occasion, name, facts, remarks } = outlineEffect(effect, effects);
    const values = facts.map(([label, value]) => `${label}${value}`);
    // Of the remarks, just the conditions, which begin with 当, are kept, so other notes can change
    // without touching the expectations.
    const conditions = remarks.filter((remark) => remark.startsWith('当'));
    return [tool, occasion, name, ...values, ...conditions].filter(Boolean).join(' ');
  });
}

// Plain strings fix the whole line, values the player never wrote included: a duration of 2 for
// 狂暴, or attack 30 and defence 10 for the summoned 白狼. Patterns fix just the part that matters. A
// decrease of 30% is the factor 0.7, and 回满血 is a change of 0 plus 1 times the maximum.
it.each([
  ['恢复20点体力。', '调整资源 伤害后 · 己方 资源体力 固定变化量+20'],
  ['命中后，自己获得50点咒力！', '调整资源 命中后 · 己方 资源咒力 固定变化量+50'],
  ['敌方咒力减少20点', '调整资源 伤害后 · 敌方 资源咒力 固定变化量-20'],
  ['对方攻击前，自己获得闪避，持续1回合，闪避提高50%', '添加状态 伤害前 · 己方 闪避 持续回合1 闪避加成0.5'],
  ['自己受到的伤害降低30%，持续两回合', '添加状态 伤害前 · 己方 受到伤害降低 持续回合2 承伤倍率0.7'],
  ['赋予敌方「诅咒」，持续3回合，命中率降低20%', '添加状态 伤害后 · 敌方 诅咒 持续回合3 命中修正-0.2'],
  ['每次攻击后获得1层剑意', '增减计数器 伤害后 · 己方 剑意 变化量+1'],
  [
    '当自己体力低于50%时，获得狂暴，造成伤害提高30%',
    '添加状态 伤害后 · 己方 狂暴 持续回合2 伤害倍率1.3 当己方体力比例小于0.5时',
  ],
  ['体力高于一半时才能使用', '要求数值条件 可用性 · 己方 读取值自身体力比例 比较大于 阈值0.5'],
  ['2回合后恢复30点体力', /^预约效果 伤害后 · 己方 体力\+30 延迟回合2 .*数值\+30$/],
  ['附加10点伤害', /^修改本次伤害 伤害前 · 己方 .*固定追加10/],
  ['消耗20点体力', '支付体力代价 伤害前 · 己方 固定体力20'],
  ['恢復６０點體力', '调整资源 伤害后 · 己方 资源体力 固定变化量+60'],
  ['回满血', '调整资源 伤害后 · 己方 资源体力 固定变化量0 比例基准最大值 按基准比例变化1'],
  ['敌方体力-20', '调整资源 伤害后 · 敌方 资源体力 固定变化量-20'],
  ['让敌人少20点咒力', '调整资源 伤害后 · 敌方 资源咒力 固定变化量-20'],
  ['敌方稳定度降低20%', '调整资源 伤害后 · 敌方 资源稳定度（百分比） 固定变化量-20%'],
  [
    '造成敌方最大体力10%的伤害',
    '调整资源 伤害后 · 敌方 资源体力 固定变化量0 比例基准最大值 按基准比例变化-0.1',
  ],
  ['增加20点伤害', '修改本次伤害 伤害前 · 己方 伤害倍率1 固定追加20'],
  ['攻击提高百分之三十', '修改本次伤害 伤害前 · 己方 伤害倍率1.3'],
  ['对体力高于50%的敌人，伤害提高一倍', '修改本次伤害 伤害前 · 己方 伤害倍率2 当敌方体力比例大于0.5时'],
  ['少受20%伤害', '计算动作数值 伤害前 · 己方 写入字段本次承伤倍率 写入方式乘算 乘数0.8'],
  ['敌方多受20%伤害，持续2回合', '添加状态 伤害后 · 敌方 受到伤害提高 持续回合2 承伤倍率1.2'],
  ['减伤30%', '计算动作数值 伤害前 · 己方 写入字段本次承伤倍率 写入方式乘算 乘数0.7'],
  ['自己下回合伤害提高50%', '添加状态 伤害前 · 己方 造成伤害提高 持续回合1 伤害倍率1.5 延迟生效回合1'],
  ['接下来两回合伤害提高40%', '添加状态 伤害前 · 己方 造成伤害提高 持续回合2 伤害倍率1.4 延迟生效回合1'],
  ['每次使用获得2层怒气 最多6层', '增减计数器 伤害后 · 己方 怒气 变化量+2 上限6'],
  ['攻击所有敌人', '设置目标范围 伤害前 · 己方 目标范围全体敌方'],
  ['必须单独使用', '选牌关系 可用性 · 己方 规则必须单独使用'],
  ['每层护体使受到伤害降低5%', /^登记计数器修正 伤害后 · 己方 护体 写入字段承伤倍率 每层变化-0.05/],
  ['打完以后攒一层剑意', '增减计数器 伤害后 · 己方 剑意 变化量+1'],
  ['打出后获得3点怒气', '增减计数器 伤害后 · 己方 怒气 变化量+3'],
  ['第一回合使用时伤害提高50%', '修改本次伤害 伤害前 · 己方 伤害倍率1.5 当当前回合等于1时'],
  ['清除自己身上的灼烧', /^移除状态 伤害后 · 己方 状态 IDstatus_1d115qs/],
  ['召唤一只白狼为我战斗，80点体力，存在3回合', '召唤单位 伤害后 · 己方 白狼 体力80 攻击30 防御10 持续回合3'],
])('is understood: %s', (text, effect) => {
  // The list has one entry, so a sentence that yields a second, unwanted effect fails.
  expect(shown(text)).toEqual([effect instanceof RegExp ? expect.stringMatching(effect) : effect]);
  expect(read(text).unresolved).toEqual([]);
});

it('says several things in one sentence, and knows whom each of them meets', () => {
  // 命中后 is said once and holds for all parts, while 使敌方 switches the target from there on. Two
  // rounds of bleeding become 5 points at once and 5 more, scheduled one round later.
  expect(shown('命中后，自己获得1层剑意，上限5层，使敌方流血，每回合失去5点体力，持续2回合。')).toEqual([
    '增减计数器 命中后 · 己方 剑意 变化量+1 上限5',
    '添加状态 命中后 · 敌方 流血 持续回合2',
    '调整资源 命中后 · 敌方 资源体力 固定变化量-5',
    expect.stringMatching(/^预约效果 命中后 · 敌方 流血 延迟回合1 .*数值-5$/),
  ]);
});

// Each pair sets a player's wording beside a plain one, and both must give the same lines. 造成30点伤害
// repeats the printed damage, so of that sentence just the extra 20 remain.
it.each([
  ['如果我有3层剑意，回复50点体力', '拥有3层剑意时，恢复50点体力。'],
  ['每有一层剑意，伤害提高5点', '每层剑意使伤害提高5点。'],
  ['如果对方有灼烧，伤害+20', '敌方有灼烧时，伤害提高20点。'],
  ['对灼烧中的敌人伤害提高50%', '敌方有灼烧时，伤害提高50%。'],
  ['让敌人每回合掉15点血，持续3回合', '每回合使敌方失去15点体力，持续3回合。'],
  ['敌方中毒，每回合扣20血，两回合', '使敌方中毒，每回合失去20点体力，持续2回合。'],
  ['敌方攻击-20%，自己攻击+20%，持续2回合', '敌方攻击力降低20%，持续2回合，自己攻击力提高20%，持续2回合。'],
  ['回20血再回20蓝', '恢复20点体力，恢复20点咒力。'],
  ['恢复30点体力获得1层剑意', '恢复30点体力，获得1层剑意。'],
  ['敌方获得3层破甲，每层受到伤害提高5%', '敌方获得3层破甲，敌方每层破甲使受到伤害提高5%。'],
  ['召唤白蛇，每回合攻击敌方造成15点伤害', '召唤白蛇，攻击15。'],
  ['造成30点伤害，如果敌方有灼烧，再造成20点伤害', '敌方有灼烧时，伤害提高20点。'],
  ['在接下来的三个回合里每回合恢复10点体力', '下回合开始，每回合恢复10点体力，持续3回合。'],
  ['对敌方施加中毒，持续3回合，每回合损失15点体力', '使敌方获得中毒，持续3回合，每回合失去15点体力。'],
  ['2回合后爆炸，造成80点伤害', '2回合后敌方失去80点体力。'],
])('means the same in other words: %s', (text, plain) => {
  expect(shown(text)).toEqual(shown(plain));
  // Two unread sentences would both show nothing and count as equal, hence the demand for at least
  // one effect and no open fragment.
  expect([shown(text).length > 0, read(text).unresolved]).toEqual([true, []]);
});

it('offers the player his own words where they only lack something', () => {
  // An offer drops what cannot be played, such as the chance or 奶一口, or adds what is missing, such
  // as a duration. The player's numbers stay as long as the rest of his sentence still means the
  // same.
  const offers = [
    ['50%概率回复30点体力', '回复30点体力'],
    ['奶一口，回40点体力。', '回40点体力。'],
    ['敌人受到伤害提高15%。', '敌人受到伤害提高15%，持续2回合。'],
    ['牺牲一半体力，回满咒力', '牺牲最大体力的一半，回满咒力'],
    // Without its first clause it would be the player who loses.
    ['给对面上个毒，扣12血', '敌方失去20点体力。'],
  ];
  for (const [text, nearest] of offers) expect(read(text ?? '').unresolved).toMatchObject([{ nearest }]);
});

// Many of these contain a part that would be understood alone, such as 恢复20点体力 before a limit on
// uses. Playing that part would give a card other than the one described, so one unread clause
// holds back the whole sentence.
it.each([
  ['有50%概率获得狂暴，持续2回合，造成伤害提高20%。', '没有概率'],
  ['自己不会获得灼烧。', '否定'],
  ['满月之夜，恢复20点体力。', '没有读懂'],
  ['获得50点护盾。', '没有护盾'],
  ['命中后获得一张手牌。', '手牌'],
  ['命中后，使敌方眩晕1回合。', '只说“眩晕”不会改变对战'],
  ['命中后未命中时获得20点咒力。', '没有读懂'],
  ['获得狂暴，持续2回合，持续3回合，造成伤害提高20%。', '两个持续时间'],
  ['使敌方获得灼烧，持续2回合，获得10点咒力。', '没有写明是谁的'],
  ['造成50点伤害。', '请把“伤害”填成 50'],
  ['每回合恢复5点体力。', '持续几回合'],
  ['恢复0点体力。', '数值是 0'],
  ['使敌方获得2层印记，每层增加5点伤害。', '没有写明是哪个计数'],
  ['敌方每有一层印记，伤害提高5%。', '只能数自己的层数'],
  ['每层剑意恢复5点体力。', '每层只能改变'],
  ['获得3点力量。', '没有读懂'],
  ['附加灼烧，持续2回合，受到伤害提高20%。', '没有写明是谁的'],
  ['对敌方施加灼烧，持续2回合，失去10点体力。', '没有写明是谁的'],
  ['叠一层毒。', '没有写明是谁的'],
  ['对不中毒的敌人伤害提高50%。', '否定'],
  ['造成伤害。', '没有读懂'],
  ['伤害提高0%。', '数值是 0'],
  ['体力高于100%时，伤害提高50%。', '条件'],
  ['闪避翻倍，持续2回合。', '没有读懂'],
  ['召唤纸人替我挡伤害。', '写明名字'],
  ['恢复20点体力，每场限一次。', '次数限制'],
  ['满血时伤害提高20%。', '先花体力'],
])('is left open with a reason, and nothing of it is played: %s', (text, reason) => {
  const { unresolved, aiRequired } = read(text);
  expect([shown(text), aiRequired]).toEqual([[], true]);
  // The fragment carries the complete text, not just the clause that failed, and the reason is
  // matched by its telling words.
  expect(unresolved).toMatchObject([{ text, reason: expect.stringContaining(reason) }]);
});

it('needs no effect for what the card prints', () => {
  // Both numbers equal the printed ones, so the sentence counts as read although it leaves no
  // node.
  expect(read('对敌方造成30点伤害。消耗10点咒力。')).toMatchObject({
    graph: { roots: [] },
    aiRequired: false,
  });
});

it('offers only sentences that are understood', () => {
  const refused = [
    '使敌方眩晕。',
    '失去一半体力。',
    '敌方受到伤害提高10%。',
    '下回合获得1层剑意。',
    '获得减伤，持续2回合。',
  ];
  // Collects offers from both sources: the fixed ones in LIMITS, where an entry may have none, and
  // those built for the refused sentences.
  const offered = [
    ...LIMITS.flatMap(([, , nearest]) => nearest ?? []),
    ...refused.flatMap((text) => read(text).unresolved.map(({ nearest }) => nearest)),
  ];
  // Keeps the loop below from passing on an empty or thin list: more than 15 offers are needed,
  // and the five refused sentences do not reach that by themselves.
  expect(offered.length).toBeGreaterThan(refused.length + 10);
  // The sentence is part of the compared pair, so a failure names the offer that was not
  // understood.
  for (const sentence of offered)
    expect([sentence, read(sentence ?? '?').unresolved]).toEqual([sentence, []]);
  // Where nothing close exists, the key is absent altogether.
  expect(read('变得更强。').unresolved[0]).not.toHaveProperty('nearest');
});
