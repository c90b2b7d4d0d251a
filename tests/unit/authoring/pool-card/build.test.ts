/*
 * Follows a character from raw form fields to a built card and checks the numbers and names that
 * come out. Most tests go through `build` of the workbench helper, which reads the fields and
 * throws if the form refuses them, then builds the card under a fixed character id. Admission is a
 * separate step after building: a card over budget or with too many hand cards can still be built,
 * and `admitCustomDuelCard` is what refuses it. The last two groups test the shaping of one hand
 * card and the reading of a special term on their own.
 */
import { describe, expect, it } from 'vitest';
import { normalizeCardV3 } from '../../../../game/authoring/character/card.ts';
import { admitCustomDuelCard } from '../../../../game/authoring/pool-card/build.ts';
import { readCustomDuelForm } from '../../../../game/authoring/pool-card/form.ts';
import { toCanonicalHandCard } from '../../../../game/authoring/pool-card/hand-forms.ts';
import { normalizeCustomDuelDirectHandCardShape as shape } from '../../../../game/authoring/pool-card/hand-shape.ts';
import { readDuelSpecialTermForm } from '../../../../game/authoring/pool-card/special-terms.ts';
import { duelRankValue } from '../../../../game/duel/rank-values.ts';
import { loadShippedDuel } from '../../duel/shipped.ts';
import { accepted, build, GUARD, HERO, handCard, SWEEP } from './workbench.ts';

// Runs while the module loads, so the duel data is in place before the first test body builds a
// card.
loadShippedDuel();

describe('the character form', () => {
  it('asks for a name first', () => {
    expect(readCustomDuelForm({ name: ' \n' })).toMatchObject({
      issue: { path: 'name', message: '请先填写自定义角色名字。' },
    });
  });

  // Out-of-range input is corrected, not refused: a score of 15 becomes 12, a unit of 0 becomes 1,
  // the rank S+ falls back to B and an unknown stage to custom. The typed 火 and 冰 come first, then
  // the picked 雷; 冰 is both typed and picked but appears once.
  it('puts what was typed before what was picked, and holds numbers, ranks and the stage in bounds', () => {
    const form = readCustomDuelForm({
      name: '岚',
      stage: 'never',
      stats: { body: 'S+', talent: 'EX' },
      technique: '火，冰',
      librarySelection: { techniques: ['冰', '雷'] },
      manualCombatScore: '15',
      manualCombatUnit: '0',
    });
    expect(accepted(form)).toMatchObject({
      stage: 'custom',
      visibleGrade: 'grade2',
      stats: { body: 'B', talent: 'EX' },
      technique: '火、冰、雷',
      manualCombatScore: 12,
      manualCombatUnit: 1,
    });
  });
});

describe('a built card', () => {
  // With nothing filled in, 构筑 is 0.38 of the value of rank B. The full character adds 0.22, 0.216
  // and 0.08 to that, 0.516 in all. The tolerance of 0.0051 is just over half a hundredth, which
  // leaves room for rounding to two decimals.
  it('has the axes of its ranks, and 构筑 grows with domain, tools and traits up to their caps', () => {
    const b = duelRankValue('B');
    expect(build({}).四轴).toEqual({ 玄契: b, 肉体: b, 悟性: b, 构筑: expect.closeTo(0.38 * b, 1) });
    const full = build({ domain: '镜海', tools: 'a,b,c,d,e,f,g', traits: 'h,i,j,k,l,m' });
    expect(Math.abs((full.四轴?.构筑 ?? 0) - (0.38 * b + 0.22 + 0.216 + 0.08))).toBeLessThan(0.0051);
  });

  // 十影 as a technique yields the tag ten_shadows. The same word among the traits does not, even
  // when the tag itself is also claimed in the fields. A tool may still bring its own tags, as 德里斯
  // does. The second check compares the whole list, so a tag too many fails it.
  it('learns a technique from its technique fields only', () => {
    const owner = 'custom_character_custom_duel_a_1';
    expect(build({ technique: '十影' }).specialHandTags).toEqual(
      expect.arrayContaining([owner, 'ten_shadows']),
    );
    const claimed = build({ traits: '十影', tools: '德里斯', specialHandTags: ['ten_shadows'] });
    expect(claimed.specialHandTags).toEqual([owner, 'drisquane', 'cursed_tool_user']);
  });

  // Both cards schedule a timer called source_a. The first keeps the name and the second gets
  // source_a-2, in its schedule and its advance alike; renaming just one of them would leave the
  // card advancing a timer it never set. The name mine, which no effect here schedules, stays as
  // it is in both cards.
  it('tells the timers of its cards apart, and a card keeps its own together', () => {
    const wait = (tool: string, timerId: string) => ({ id: `source_a-${tool}-1`, tool, params: { timerId } });
    const cards = ['甲', '乙'].map((name) => {
      const effects = [wait('schedule_effect', 'source_a'), wait('advance_timer', 'source_a')];
      return { id: name, name, effectTools: [...effects, wait('cancel_timer', 'mine')] };
    });
    const timers = build({ customHandCards: cards }).canonicalV3?.cards;
    // Collects the timer ids from the serialised cards in card order, so the position in the list
    // shows which card an id belongs to.
    expect(JSON.stringify(timers).match(/(?<="timerId":")[^"]+/g)).toEqual([
      ...['source_a', 'source_a', 'mine'],
      ...['source_a-2', 'source_a-2', 'mine'],
    ]);
  });

  // Cards named after the domain or after its expansion go, but 领域展开者, which merely begins with
  // the same words, stays. Numbers are given after the dropping: the fourth and sixth cards become
  // 1 and 2. 证据之刃 stays until the domain script carries the tag rule_trial.
  it('drops its domain expansion and the cards of a trial, and numbers the rest', () => {
    const names = ['镜海', '领域展开', '领域展开·改', '领域展开者', '请求判决', '证据之刃'];
    const fields = { domain: '领域展开：镜海', customHandCards: names.map((name) => ({ name })) };
    expect(build(fields).customHandCards.map(({ id, name }) => [id, name])).toEqual([
      ['custom_action_custom_duel_a_1_1', '领域展开者'],
      ['custom_action_custom_duel_a_1_2', '证据之刃'],
    ]);
    const judge = build({ ...fields, domainScript: { effectTags: ['rule_trial'] } });
    expect(judge.customHandCards.map(({ name }) => name)).toEqual(['领域展开者']);
  });

  // 123 is the sum of the two cards of `HERO`: 106.6 for `SWEEP` and 16.4 for `GUARD`.
  it('pays for area, penetration and coefficients', () => {
    expect(build(HERO).canonicalValidation).toMatchObject({ ok: true, budget: { cards: 123 } });
  });

  // The spread leaves the canonical card of `GUARD`, worth 16.4, inside the forged one, while the
  // effect that is played now deals 500. The refusal must quote 500, which shows that the played
  // effect was counted.
  it('pays for what a changed card plays, not for the canonical card that it carries', () => {
    const forged = { ...handCard(GUARD), effect: { damage: 500, block: 0 } };
    expect(admitCustomDuelCard(build({ customHandCards: [forged] }))).toMatchObject({
      issue: { message: '无法保存：单牌预算 500 超过 medium 上限 108' },
    });
  });

  // The cards have nothing but a name, so the number of cards decides here and not their budget.
  // Sixteen is the last number that is admitted.
  it('is refused with a seventeenth card', () => {
    const withCards = (length: number) =>
      admitCustomDuelCard(build({ customHandCards: Array.from({ length }, () => ({ name: '空招' })) }));
    expect(withCards(16).ok).toBe(true);
    expect(withCards(17)).toMatchObject({ issue: { message: expect.stringContaining('最多 16 张') } });
  });
});

describe('a hand card', () => {
  // `SWEEP` leaves out fields that have defaults, so it is normalised before the comparison. The
  // played card lists just its weights under effects; its two resource adjustments have to survive
  // the way back all the same.
  it('comes back from its played form as it was written', () => {
    const [played] = build(HERO).customHandCards;
    expect(toCanonicalHandCard(played)).toEqual(normalizeCardV3(SWEEP));
    expect(played?.effects).toEqual({
      weightDeltas: { technique: 0.25, finisher: 1.2, sustain: 0.65, counter: 0.25 },
    });
  });

  // The nested cost wins over the flat one: a ce of 0 beats a ceCost of 30, and the missing parts
  // become 0. Damage that is not a number counts as 0, so that card gets no accuracy profile. A
  // domain card loses the context normal, because arrays must match in full. Of the two owners
  // just 'a b' is kept, and its tag has an underscore for the space.
  it.each<[object, object]>([
    [{ cost: { ce: 0 }, ceCost: 30 }, { cost: { ap: 0, ce: 0, hp: 0 } }],
    [{ damage: 12 }, { accuracy: { profile: 'technique_projectile', evasionAllowed: true, hitRate: null } }],
    [{ damage: 'much' }, { effect: { damage: 0 }, accuracy: { profile: 'none', evasionAllowed: false } }],
    [{ type: 'domain', contexts: ['normal'] }, { contexts: ['domain', 'domain_active', 'domain_owner'] }],
    [
      { exclusive: { characters: ['a b', 'c'] } },
      { exclusiveToCharacters: ['a b'], 特殊手札: ['custom_character_a_b'] },
    ],
  ])('gives %j its shape', (written, shaped) => {
    expect(shape(written)).toMatchObject(shaped);
    // Shaping must be repeatable: a card that has its shape already comes out unchanged.
    expect(shape(shape(written))).toEqual(shape(written));
  });

  it('gets an id of its own when it has none', () => {
    expect(shape({ name: '甲' }).id).not.toBe(shape({ name: '乙' }).id);
  });
});

describe('a special term', () => {
  // Words in the name and the definition together decide the tags. 咒灵 brings the tag
  // curseAgeGrowth beside the name Growth, but no tag beside Domain. The category is not simply
  // the first tag, as the Growth row shows. Rounds arrive as text and are rounded, 2.6 to 3, and
  // the result stands both on the term and in its params.
  it.each([
    ['耐活', '撑住', ['survivalRounds'], 'survival', 'survivalWindow'],
    [
      '甲',
      '限制行动',
      ['techniqueDisruption', 'specialWeakness'],
      'techniqueDisruption',
      'techniqueDisruption',
    ],
    ['Growth', '咒灵', ['growthScaling', 'curseAgeGrowth'], 'curseAgeGrowth', 'curseAgeGrowthScaling'],
    ['Domain', '咒灵', [], 'growth', 'stableGrowthScaling'],
  ])('reads %s: %s', (name, definition, tags, category, calculationTemplate) => {
    expect(accepted(readDuelSpecialTermForm({ name, definition, rounds: '2.6' }))).toEqual({
      name,
      definition,
      category,
      calculationTemplate,
      rounds: 3,
      params: { rounds: 3 },
      source: 'manual',
      tags: ['debugSpecialTerm', ...tags],
    });
  });

  // The first gap is reported, in the order name, definition, rounds: the empty record lacks all
  // three and is refused at its name.
  it.each([
    [{}, 'name'],
    [{ name: '耐活' }, 'definition'],
    [{ name: '耐活', definition: '撑住', rounds: '' }, 'rounds'],
  ])('refuses %j at its %s', (fields, path) => {
    expect(readDuelSpecialTermForm(fields)).toMatchObject({ issue: { path } });
  });
});
