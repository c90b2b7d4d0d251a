// Who is dealt which card, whom a card calls, and what it does to a domain.
import { describe, expect, it } from 'vitest';
import { buildBattleDomainRuntimeProfiles } from '../../../../game/duel/battle-cards/domain-profiles.ts';
import type { CandidateOptions } from '../../../../game/duel/battle-cards/ownership.ts';
import { normalizeBattlePreviewContext } from '../../../../game/duel/battle-cards/preview-context.ts';
import { battleDataDirect } from '../../../../game/duel/facades/battle-data.ts';
import { aCard, aCharacter, aDomain } from './documents.ts';

/**
 * The members are taken off the facade object as plain functions, so none of them may depend on
 * being called as a method of it.
 */
const {
  getBattleCardCandidates,
  getBattleCardMatchTags,
  resolveBattleCardEffect,
  buildBattleCardEffectDescription,
  resolveBattleCardSummonRuntime,
  resolveBattleCardDomainActionRuntime,
} = battleDataDirect;

describe('a character is dealt', () => {
  // The fixture swordsman shares the tag shrine with the fixture card and owns test_domain. The
  // stranger has no card tags, no domain and no flags, so whatever reaches the stranger must come
  // from the card's own matchTags or from the options.
  const swordsman = aCharacter();
  const stranger = aCharacter({ id: 'stranger', cardTags: [], domainId: '', flags: {} });
  // The deck holds exactly one card, so a non-empty answer means that this card was dealt. Changes
  // use the dotted paths of aCard, and an empty object leaves the tags attack and shrine in force.
  const isDealt = (changes: object, character: object, options?: CandidateOptions): boolean =>
    getBattleCardCandidates({ cards: [aCard({ ...changes })] }, character, options).length > 0;

  // Each row gives the end of the sentence, the changes to the card, the character, the expected
  // answer and, where needed, the options. Several rows come in pairs that differ in one
  // condition: the card exclusive to king is refused to the swordsman, yet dealt once the actor
  // snapshot lists king among its ids. The text rows show that spacing and case do not matter,
  // since Shr ine still finds shrine, while a tag as short as zov is not picked out of a text.
  it.each<[string, object, object, boolean, CandidateOptions?]>([
    ['the cards of the own family', {}, swordsman, true],
    ['none of a strange family', {}, stranger, false],
    ['none that belongs to nobody', { tags: ['attack', '术式', 'Rare'] }, swordsman, false],
    ['what is meant for everybody', { matchTags: ['public_baseline'] }, stranger, true],
    ['domain cards with a domain', { matchTags: ['domain_access'] }, swordsman, true],
    ['none of them without one', { matchTags: ['domain_access'] }, stranger, false],
    ['the own domain', { domain: { id: 'test_domain', action: 'expand' } }, swordsman, true],
    [
      'no foreign domain',
      { domain: { id: 'test_domain', action: 'expand' } },
      { ...swordsman, domainId: 'another' },
      false,
    ],
    [
      'no domain that is denied',
      { domain: { id: 'test_domain', action: 'expand' } },
      { ...swordsman, flags: { hasDomainAccess: false } },
      false,
    ],
    ['none that others hold alone', { 'exclusive.characters': ['king'] }, swordsman, false],
    [
      'one that a former self holds alone',
      { 'exclusive.characters': ['king'] },
      swordsman,
      true,
      { actorSnapshot: { ids: ['king'] } },
    ],
    [
      'the cards of a declared hand tag',
      {},
      stranger,
      true,
      { actorSnapshot: { specialHandTags: ['SHRINE'] } },
    ],
    [
      'a family that the texts name',
      {},
      stranger,
      true,
      { actorSnapshot: { normalizedText: 'keeper of the Shr ine' } },
    ],
    [
      'no family of three letters out of a text',
      { matchTags: ['zov'] },
      stranger,
      false,
      { actorSnapshot: { normalizedText: 'zov' } },
    ],
    ['no domain card in a plain hand', { contexts: ['domain'] }, swordsman, false],
    [
      'it when domains are asked for too',
      { contexts: ['domain'] },
      swordsman,
      true,
      { includeDomainContext: true },
    ],
    [
      'whatever names a domain inside one',
      { domain: { id: null, action: 'release' } },
      swordsman,
      true,
      { context: 'domain' },
    ],
  ])('%s', (_, changes, character, expected, options) => {
    expect(isDealt(changes, character, options)).toBe(expected);
  });

  it('the heaviest first, and equals as the document has them', () => {
    // The weights 1, 3, 2, 3 belong to card_0 to card_3. Sorting by falling weight gives card_1
    // and card_3 first, and since both weigh 3 they must keep their order in the document. An
    // unstable order would make a deal depend on the sort and not on the data.
    const cards = [1, 3, 2, 3].map((weight, index) => aCard({ id: `card_${index}`, weight }));
    const order = getBattleCardCandidates({ cards }, swordsman).map(({ id }) => id);
    expect(order).toEqual(['card_1', 'card_3', 'card_2', 'card_0']);
  });

  it('nothing while nothing is loaded', () => {
    // A missing document and a missing character both give an empty list instead of an error, so a
    // caller may ask before loading has finished.
    expect(getBattleCardCandidates(null, swordsman)).toEqual([]);
    expect(getBattleCardCandidates({ cards: [aCard()] }, null)).toEqual([]);
  });
});

it('a card names its family as its author wrote it', () => {
  // The combined tag attack/术式 yields no family at all, because neither half names one. The other
  // tag loses its outer spaces but keeps its capitals, so code that compares families has to
  // settle the case itself.
  expect(getBattleCardMatchTags(aCard({ tags: ['attack/术式', ' Star_Rage '] }))).toEqual(['Star_Rage']);
});

describe('a called unit', () => {
  // A unit that says nothing of use: zero life, damage and block, the accuracy profile none, the
  // damage type summon, and a reduction ratio of 2 that lies above the permitted range. Whatever
  // sensible value comes out was therefore filled in or limited by the resolver.
  const unit = (changes: object = {}) => ({
    hp: 0,
    damage: 0,
    block: 0,
    damageReductionRatio: 2,
    blockIgnoreRatio: 0,
    accuracyProfile: 'none',
    damageType: 'summon',
    ...changes,
  });
  // The changes are spread last, so a row that brings its own summon.unit replaces the blank one
  // whole. The unitId has to be set here, because without it the resolver answers null.
  const call = (changes: object) =>
    resolveBattleCardSummonRuntime(aCard({ 'summon.unitId': 'dog', 'summon.unit': unit(), ...changes }));

  // The sources are tried in the order of the rows: the life of the unit, then its damage and
  // block, then those of the card. Zero counts as not given. Both derived figures fit 3.5 per
  // point of damage plus 4.5 per point of block: 126 + 108 = 234 for the unit, 70 + 45 = 115 for
  // the card. With nothing to count, the life is raised to 1.
  it.each([
    ['its own', { 'summon.unit': unit({ hp: 130, damage: 36, block: 24 }) }, 130],
    ['that of its strength', { 'summon.unit': unit({ damage: 36, block: 24 }) }, 234],
    ['that of the card', { 'effect.damage': 20, 'effect.block': 10 }, 115],
    ['a single point at least', { 'effect.damage': 0 }, 1],
  ])('has a life: %s', (_, changes, maxHp) => {
    // A unit enters at full life, so both fields have to show the same figure.
    expect(call(changes)?.unit).toMatchObject({ maxHp, currentHp: maxHp });
  });

  it('takes what it leaves open from the card', () => {
    // The name is that of the card, because summon.name is null and the unit has none. The profile
    // none and the type summon give way to the card's own values, and the ratio of 2 is cut to
    // 0.9, so some damage still gets through.
    expect(call({})).toMatchObject({
      name: '试刀',
      unit: { accuracyProfile: 'technique_projectile', damageType: 'technique', damageReductionRatio: 0.9 },
    });
    expect(resolveBattleCardSummonRuntime(aCard())).toBeNull();
  });

  // The label and the placement are separate answers: the first two rows differ in their label but
  // share shikigami_zone. The tags in a row replace those of the fixture card entirely, so shrine
  // plays no part.
  it.each([
    [['十影', '式神'], '式神区', 'shikigami_zone'],
    [['curse_spirit_manipulation'], '咒灵式神区', 'shikigami_zone'],
    [['puppet'], '战场', 'battlefield'],
  ])('of %s stands in %s', (tags, zoneLabel, placement) => {
    expect(call({ tags })).toMatchObject({ zoneLabel, placement });
  });
});

describe('a domain action', () => {
  const domains = { domains: [aDomain()] };
  // Without a scope the special record stays empty, which tests the default reach. The action is
  // named by its id, expand_shadow, which must exist among the actions of the fixture domain.
  const card = (scope?: string) =>
    aCard({
      domain: { id: 'test_domain', action: 'expand_shadow' },
      'effect.special': scope ? { domainActionScope: scope } : {},
    });

  it('reaches both sides, and what it leaves out stays outside', () => {
    // The third argument carries a domain pressure of 20 that takes the place of the card's own.
    // The scale 0.65 is the value of the opponent status, so the automatic damage is 20 × 0.65 =
    // 13.
    const action = resolveBattleCardDomainActionRuntime(card(), domains, { domainPressure: 20 });
    expect(action).toMatchObject({
      domainName: '试领域',
      actionLabel: '扩张影子',
      automaticDamageScale: 0.65,
      automaticDamage: 13,
      selfStabilityDelta: -0.055,
      domainLoadDelta: 5,
      weightDeltas: { domain: 0.45 },
    });
    // The fixture action does set evidencePressureDelta to 2. A partial match overlooks additional
    // fields, so its absence needs this separate check.
    expect(action).not.toHaveProperty('evidencePressureDelta');
  });

  // A scope clears the half that belongs to the other side: self drops the opponent status and
  // with it the automatic damage, opponent drops the self status and the loss of stability. No
  // pressure is passed here, so the card's own 13.12 counts, and 13.12 × 0.65 = 8.528.
  it.each([
    ['self', { opponentStatus: null, automaticDamage: 0, selfStabilityDelta: -0.055 }],
    ['opponent', { selfStatus: null, automaticDamage: 8.528, selfStabilityDelta: 0 }],
  ])('may keep to one side: %s', (scope, expected) => {
    expect(resolveBattleCardDomainActionRuntime(card(scope), domains)).toMatchObject(expected);
  });

  it('is found in the profiles of the domains as well, and nowhere else', () => {
    const { profiles } = buildBattleDomainRuntimeProfiles(domains);
    // The profiles are cut down to the id, the actions and the resource rules. That is enough to
    // resolve an action, and with the name gone the domain is called by its id.
    const bare = profiles.map(({ domainId, domainActions, resourceRules }) => ({
      domainId,
      domainActions,
      resourceRules,
    }));
    expect(resolveBattleCardDomainActionRuntime(card(), { profiles: bare })).toMatchObject({
      domainName: 'test_domain',
      selfStabilityDelta: -0.055,
    });
    // A card without a domain action and a card whose domains are not supplied both give null, so
    // callers must check before they read the result.
    expect(resolveBattleCardDomainActionRuntime(aCard(), domains)).toBeNull();
    expect(resolveBattleCardDomainActionRuntime(card(), undefined)).toBeNull();
  });
});

describe('the profile of a domain', () => {
  it('has the names under which the duel looks, and copies behind them', () => {
    const stored = aDomain();
    const document = buildBattleDomainRuntimeProfiles({ version: 1, domains: [stored] });
    // The source list stays in the document beside the derived profiles, so readers of either
    // shape are served by one object.
    expect(document).toMatchObject({ version: 1, domains: [stored] });
    const [profile] = document.profiles;
    // The nested barrier fields are lifted to the top under other names, and type becomes
    // domainClass. Renaming a field in the stored domain means changing this mapping as well.
    expect(profile).toMatchObject({
      id: 'test_domain',
      domainId: 'test_domain',
      domainClass: 'hybrid',
      barrierType: 'incomplete_barrier',
      domainCompletion: 'incomplete',
      barrierBehavior: { domainLoadModifier: 1.28 },
      domainEffects: stored.effects,
    });
    expect(profile?.domainActions).toEqual(stored.actions);
    // Equal content but another object: a change to a stored action must not reach the profile.
    // The next check covers the freezing of the document and of the profile themselves, not of
    // what lies deeper.
    expect(profile?.domainActions[0]).not.toBe(stored.actions[0]);
    expect([document, profile].every(Object.isFrozen)).toBe(true);
  });

  it('is made of whatever a domain says, or of nothing', () => {
    expect(buildBattleDomainRuntimeProfiles().profiles).toEqual([]);
    // The complete result is compared, so a new profile field has to be added here with its empty
    // value. Texts become empty strings, lists and records become empty ones, the sure hit becomes
    // null, and the name falls back to the id.
    expect(buildBattleDomainRuntimeProfiles({ domains: [{ id: 'bare' }] }).profiles[0]).toEqual({
      id: 'bare',
      domainId: 'bare',
      domainName: 'bare',
      domainClass: '',
      barrierType: '',
      domainCompletion: '',
      domainSwitchability: '',
      barrierBehavior: {},
      sureHitProfile: null,
      effectTags: [],
      domainActions: [],
      domainEffects: [],
      resourceRules: {},
    });
  });
});

describe('a card by itself', () => {
  it('says what it does, or that it says nothing', () => {
    expect(buildBattleCardEffectDescription(aCard())).toBe('砍一下。');
    // A summary of spaces alone counts as missing and gives way to the stock sentence.
    expect(buildBattleCardEffectDescription(aCard({ summary: ' ' }))).toBe('暂无效果说明。');
  });

  it('is summed up without empty parts', () => {
    // The domain part is null because the fixture names neither a domain nor an action. A missing
    // card is an error here, unlike the lookups above that answer null.
    expect(resolveBattleCardEffect(aCard({ 'summon.unitId': 'dog' }))).toMatchObject({
      damage: 42.4,
      summon: { unitId: 'dog' },
      domain: null,
    });
    expect(() => resolveBattleCardEffect(null)).toThrow('resolveBattleCardEffect requires card');
  });
});

describe('the fighters of a preview', () => {
  it('are made of ranks and cursed energy, whatever else was sent', () => {
    // The opponent is left out on purpose, and it still has to come back complete. For the actor,
    // the rank is trimmed and put in capitals, missing ranks become S, and the maximum of cursed
    // energy defaults to 100. The unknown stat luck and the field script must vanish, which the
    // exact comparison below proves.
    const { actor, opponent } = normalizeBattlePreviewContext({
      actor: { ce: 20, baseStats: { efficiency: ' ss ', luck: 'EX' }, script: 'x' },
    });
    expect(actor).toEqual({
      characterId: 'card_editor_preview_actor',
      displayName: '编辑器攻击方',
      baseStats: { cursedEnergy: 'S', control: 'S', efficiency: 'SS', body: 'S', martial: 'S', talent: 'S' },
      ce: 20,
      maxCe: 100,
    });
    expect(opponent.baseStats.body).toBe('S');
  });

  // The energy limit is checked against the maximum in force: 101 fails because no maximum was
  // sent and 100 applies. The maximum itself fails at one above a billion. Messages name the side
  // at fault, so the same mistake reads differently for actor and opponent.
  it.each<[unknown, string]>([
    [[], '预览面板必须是对象'],
    [{ actor: 'x' }, '攻击方预览数据必须是对象'],
    [{ opponent: [] }, '防守方预览数据必须是对象'],
    [{ actor: { maxCe: 1_000_000_001 } }, '攻击方最大 CE 必须在 0～1000000000 之间'],
    [{ actor: { ce: 101 } }, '攻击方当前 CE 必须是 0 到最大 CE 之间的有限数值'],
    [{ actor: { ce: 'many' } }, '攻击方当前 CE 必须是 0 到最大 CE 之间的有限数值'],
    [{ opponent: { baseStats: 3 } }, '防守方面板必须是对象'],
    [{ actor: { baseStats: { body: 'Z' } } }, '攻击方body评级无效：Z'],
  ])('are refused: %j', (input, message) => {
    // A plain text given to toThrow would only be looked for inside the message. This matcher
    // demands the whole message and also the status 400 that marks the input as the sender's
    // mistake.
    const refusal = expect.objectContaining({ status: 400, message });
    expect(() => normalizeBattlePreviewContext(input)).toThrow(refusal);
  });
});
