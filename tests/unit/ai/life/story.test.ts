// What a model is told of a life, and what becomes of its story.
import { describe, expect, it } from 'vitest';
import { buildAiCapabilityLedger } from '../../../../game/ai/life/capability-ledger.ts';
import { buildLocalAiFreeInfluence } from '../../../../game/ai/life/local-influence.ts';
import { tellLifeLocally } from '../../../../game/ai/life/local-story.ts';
import { buildAiNarrativePayload } from '../../../../game/ai/life/story-context.ts';
import { buildLifeStoryDraft, readStoryBlocks } from '../../../../game/ai/life/story-reply.ts';
import {
  buildAiFreeAssistTrace,
  buildAiFreeInfluence,
} from '../../../../game/life-wheel/free-action/free-action.ts';
import type { WheelRecord } from '../../../../game/life-wheel/result-types.ts';
import { attributes, beginLife } from '../../life-wheel/life.ts';

/**
 * Each result is the record's own place as text, so a fact shows which record it came from.
 * `change` can overwrite any field, the result included.
 */
function factsOf(count: number, change: (place: number) => Partial<WheelRecord> = () => ({})) {
  const records = Array.from({ length: count }, (_, id) => ({
    id,
    title: '问',
    result: `${id}`,
    stage: '少年',
    ...change(id),
  }));
  beginLife({ records });
  return buildAiNarrativePayload('finalBiography').storyFacts;
}

/**
 * Turns the facts back into places. It works only while `change` leaves the results alone.
 */
const placesOf = (facts: ReturnType<typeof factsOf>) => facts.turningPoints.map(({ fact }) => Number(fact));

describe('turning points', () => {
  it('spreads them evenly over a quiet life, and keeps the latest of a restless one', () => {
    expect(placesOf(factsOf(0))).toEqual([]);
    // Twelve of twenty places, first and last included: i * 19 / 11, rounded, for i from 0 to 11.
    // For i = 4 that is 6.9, so 7.
    expect(placesOf(factsOf(20))).toEqual([0, 2, 3, 5, 7, 9, 10, 12, 14, 16, 17, 19]);
    // Here every record has a stage of its own, which makes each a turning point. The latest
    // twelve of thirty begin at 18.
    expect(factsOf(30, (place) => ({ stage: `第${place}站` })).opening?.fact).toBe('18');
  });

  it('counts what the limit leaves out, but not what was struck out', () => {
    // The last five records are skipped, which leaves 100. With 10 counted as omitted, the 90 from
    // place 10 to 99 are told.
    const facts = factsOf(105, (place) => (place >= 100 ? { skipped: true } : {}));
    expect([facts.omittedRecordCount, facts.opening?.fact, facts.ending?.fact]).toEqual([10, '10', '99']);
  });

  it('tells a free action and its price, cut to length', () => {
    const aiFreeInfluence = { summary: '跑'.repeat(250), tags: [], weightBias: {} };
    const facts = factsOf(1, () => ({ selectionMode: 'aiFree', aiFreeInfluence, result: '重伤' }));
    // 250 characters are cut to 220, and the dots come on top of that.
    expect(facts.ending?.consequence).toBe(`${'跑'.repeat(220)}...`);
    expect(facts.costsAndLosses).toEqual([{ stage: '少年', title: '问', fact: '重伤' }]);
    expect(facts.playerIntentTimeline).toMatchObject([{ boundary: expect.stringContaining('不会直接改变') }]);
  });

  it("tells a free action as a model has read it, else in the player's own words", () => {
    // One influence with a reading and one made locally. The first is told by its summary, the
    // second by the player's words.
    const read = buildAiFreeInfluence(null, '先保命', '雨');
    const unread = buildLocalAiFreeInfluence({ type: 'wheel', nodeId: 'night' }, '躲在雨里', '雨');
    const facts = factsOf(2, (place) => {
      const influence = place === 0 ? read : unread;
      const analysis = buildAiFreeAssistTrace(influence);
      // These records carry `aiFreeInteraction` and a trace, while the test above used
      // `aiFreeInfluence`. Either shape has to yield the intent.
      const aiFreeInteraction = { ...influence, analysis, sourceSelectionMode: 'random' };
      return { selectionMode: 'aiFree', aiFreeInteraction, aiFreeAssistTrace: analysis };
    });
    const intents = [read.summary, '躲在雨里'];
    expect(facts.turningPoints.map(({ playerIntent }) => playerIntent)).toEqual(intents);
    expect(facts.playerIntentTimeline.map(({ intent }) => intent)).toEqual(intents);
  });
});

describe('the ledger', () => {
  // Joined into one text, so a row can look for a phrase without knowing the whole claim around
  // it.
  const claims = () => buildAiCapabilityLedger().forbiddenClaims.join('');

  // An ability may come from the advanced techniques, from the name of the innate technique or
  // from an answer. Each row supplies just one such source.
  it.each([
    ['反转术式治疗', { flags: { advancedTechniques: ['反转术式外放'] } }],
    ['反转术式治疗', { answers: { hasTechnique: '是' }, flags: { innateTechnique: '反转术式医师' } }],
    ['其他反领域手段', { flags: { advancedTechniques: ['简易领域'] } }],
    ['新增咒具', { answers: { hasTool: '是' } }],
  ])('forbids %s only to who lacks it', (claim, life) => {
    beginLife();
    expect(claims()).toContain(claim);
    beginLife(life);
    expect(claims()).not.toContain(claim);
    // This claim stays forbidden in the second life too, which shows that one claim was lifted and
    // the list did not simply come out empty.
    expect(claims()).toContain('必中领域');
  });

  it('names every tool that the wheel has given, also those that no strength rule knows', () => {
    const tools = ['撑不开的雨伞', '敦瓦蒂（只关得住猫）'];
    // The names are made up so that no strength rule matches them. They must come through
    // unchanged and in order.
    beginLife({ flags: { tools, toolCount: 2 } });
    expect(buildAiNarrativePayload('finalBiography').storyFacts.capabilities.cursedTools).toEqual(tools);
  });

  it('has scores once the attributes are drawn', () => {
    beginLife();
    // Null, not zeros, so that a life without drawn attributes is not told as a weak one.
    expect(buildAiCapabilityLedger()).toMatchObject({ hiddenScores: null, instantCombatProfile: null });
    beginLife({ answers: attributes('A') });
    expect(buildAiCapabilityLedger().hiddenScores).toMatchObject({ body: 5, bodyScore100: 50 });
  });
});

it('reads headings and bullets, and leaves all other Markdown as it is', () => {
  // Four hashes make no heading here, and a dash without a space makes no bullet. Lines that
  // follow each other join into one paragraph with a space, and a blank line ends it.
  expect(readStoryBlocks('## 少年\r\n- 搬家\n#### 四个\n**仍是** 一段\n\n-不是')).toEqual([
    { kind: 'heading', text: '少年' },
    { kind: 'bullet', text: '搬家' },
    { kind: 'paragraph', text: '#### 四个 **仍是** 一段' },
    { kind: 'paragraph', text: '-不是' },
  ]);
});

it('offers the plaza only a whole life', () => {
  beginLife();
  const draftOf = (kind: 'finalBiography' | 'logicAudit') =>
    buildLifeStoryDraft('# 题\n\n正文 ', buildAiNarrativePayload(kind));
  // The excerpt loses the hash but keeps the space behind it, and its line breaks become one
  // space. The body keeps its Markdown and is only trimmed at the ends.
  expect(draftOf('finalBiography')).toMatchObject({
    title: '未记录的人生故事',
    excerpt: ' 题 正文',
    body: '# 题\n\n正文',
  });
  expect(draftOf('logicAudit')).toBeNull();
});

it('is told without a model in the words of its answers, and without what did not happen', () => {
  // Stage, title, result and node id. The later rows have no node id, so they have to be
  // recognised by stage and title.
  const lines = [
    ['基础生成', '穿越后的初始身份', '普通人', 'identity'],
    ['能力构建', '根源恐惧是什么（咒灵专属）', '牙疼', 'curseFear'],
    ['能力构建', '生得术式', '自定义', 'innateTechnique'],
    ['剧情：维林', '是否参加维林事变', '是'],
    ['剧情：维林', '那一晚，柯特罗在哪里', '在盒子里'],
    ['剧情：霜裂巡礼', '是否参加霜裂巡礼', '否'],
    ['彩蛋', '是否接受外挂带来的异常命运？', '接受，进入彩蛋池'],
    ['彩蛋', '精神/娱乐喜好（彩蛋专属）', '看施工'],
    ['结束/评价', '后代评价', '传说身高两米'],
  ];
  const records = lines.map(([stage = '', title = '', result = '', nodeId = ''], id) => ({
    id,
    stage,
    title,
    result,
    nodeId,
  }));
  // The first paragraph is left out of the comparison. In the rest, the declined event, the
  // unnamed custom technique and the bare acceptance leave no trace, while a question and its
  // answer merge into one sentence.
  expect(tellLifeLocally(records, '欧柏兰人').split('\n\n').slice(1)).toEqual([
    '欧柏兰人。',
    '根源恐惧：牙疼。',
    '维林那一夜：参加维林事变。柯特罗在盒子里。',
    '看施工。',
    '后来的人说：传说身高两米。',
  ]);
});
