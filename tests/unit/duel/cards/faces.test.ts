// What a card looks like: its template, its copy, its labels, and the message on a card that cannot be played.

import { beforeEach, expect, test } from 'vitest';
import { duelCardTemplate as cards } from '../../../../game/duel/facades/card-template.ts';
import { state } from '../../../../game/state/state.ts';

/**
 * The version defaults to '1', so two documents made here with equally many cards carry the same
 * version and count. The tests on the index below depend on being able to hold both steady or to
 * change one of them.
 */
const rules = (list: object[], version = '1'): object => ({ version, cards: list });
/**
 * Both documents are set to null before the given ones are laid over them, because Object.assign
 * lets later sources win. A test that names only one document therefore runs without the other,
 * never with a leftover from the test before.
 */
const load = (documents: object): void => {
  Object.assign(state, { duelCardTemplateRules: null, duelCardCopyRules: null }, documents);
};
/**
 * This one object is shared by the whole module, so tests that need a variant spread it into a new
 * object instead of writing to it.
 */
const strike = { cardId: 'card_strike', actionId: 'strike', name: '一拳', cardType: 'basic', tags: ['体术'] };

beforeEach(() => load({}));

test('an action without a template gets a complete face of its own', () => {
  // The card id is the prefix 'card_' plus the action id, which is why a call without any action
  // ends in a bare 'card_'. Since toEqual compares the whole record, a new default field has to be
  // added here too.
  expect(cards.getDuelCardTemplateForAction()).toEqual({
    cardId: 'card_',
    actionId: '',
    name: '未命名卡牌',
    cardType: 'basic',
    apCost: 1,
    ceCostMode: 'from_action',
    tags: [],
    rarity: 'common',
    weight: 1,
    contexts: ['normal'],
    effectSummary: '沿用既有手法效果。',
    risk: 'medium',
    status: 'CANDIDATE',
  });
});

test.each([
  [{ id: 'claim_jackpot', domainSpecific: true, risk: 'high' }, 'jackpot', 'rule', ['赞德洛', 'high']],
  [{ id: 'remain_silent', domainSpecific: true }, 'rule_defense', 'rule', ['审判']],
  [{ id: 'anything', domainSpecific: true, risk: 'critical' }, 'special', 'special', ['critical']],
  [{ id: 'domain_expand' }, 'domain', 'domain', ['领域']],
  [{ id: 'domain_release' }, 'domain_maintenance', 'domain', ['领域']],
  [{ id: 'hollow_wicker_basket_guard' }, 'domain_response', 'domain', ['领域']],
  [{ id: 'technique_in_a_domain' }, 'domain_response', 'domain', ['领域']],
  [{ id: 'forced_output', risk: 'medium' }, 'technique', 'uncommon', ['术式', 'medium']],
  [{ id: 'ce_compression' }, 'resource', 'common', ['咒力']],
  [{ id: 'x', cardType: 'defense' }, 'basic', 'common', []],
  [{ id: 'x', type: 'activity_tactic', tags: ['茶', '茶', ''] }, 'activity_tactic', 'common', ['茶']],
])('%o is a card of the type %s', (action, cardType, rarity, tags) => {
  // Arrays inside toMatchObject must agree in full, so the tags are checked exactly. A risk
  // becomes a tag only when the action states one: 'claim_jackpot' gets 'high', while
  // 'remain_silent' has just its own tag. In the last row '茶', '茶' and '' shrink to a single '茶'.
  expect(cards.getDuelCardTemplateForAction(action)).toMatchObject({ cardType, rarity, tags });
});

test('a hand card finds its template by its own id, then by that of its action', () => {
  // Only one template is loaded, so each of the four cards either reaches it or has to get a face
  // built from its action. The second card shows the order: its own actionId wins although the
  // action inside it is called 'other'.
  load({ duelCardTemplateRules: rules([strike]) });
  const names = [
    { id: 'strike' },
    { actionId: 'strike', action: { id: 'other', label: '别的' } },
    { actionId: 'other', action: { id: 'strike' } },
    { actionId: 'other', action: { id: 'third', label: '第三' } },
  ].map((card) => cards.getDuelCardTemplateForAction(card));
  // The last card matches by neither id. Its face is then made from the inner action, which gives
  // '第三 third' rather than the outer 'other'.
  expect(names.map(({ name, actionId }) => `${name} ${actionId}`)).toEqual([
    '一拳 strike',
    '一拳 strike',
    '一拳 strike',
    '第三 third',
  ]);
});

test('zero action points are a gap, a weight of zero is a weight', () => {
  const face = cards.normalizeDuelCardTemplate(
    { ...strike, apCost: 0, weight: 0, contexts: [], tags: [] },
    { id: 'strike', apCost: 2, risk: 'low' },
  );
  // An apCost of 0 in the template gives way to the 2 of the action, but a weight of 0 and an
  // empty list of contexts are kept as written. The empty tags are filled from the risk of the
  // action, hence 'low'.
  expect(face).toMatchObject({ apCost: 2, weight: 0, contexts: [], tags: ['low'] });
});

test('the index knows announced cards by their own id only, and the last of equal ids wins', () => {
  const later = { ...strike, cardId: 'card_later', name: '后来的' };
  const announced = { cardId: 'card_soon', actionId: 'soon', futureTemplate: true, tags: '预告' };
  const locked = { cardId: 'card_locked', actionId: 'locked', playableInHandBeta: false };
  // The null entry must not stop the build, and it still counts: five entries give a total of 5.
  // The tags of the announced card are a plain string, which is filed as one tag.
  const index = cards.buildDuelCardTemplateIndexes([strike, null, announced, locked, later]);
  expect(index.total).toBe(5);
  expect(Object.keys(index.cardByActionId)).toEqual(['strike']);
  // This checks identity: the index holds the very objects of the document, so a change to a card
  // shows through the index as well.
  expect(index.cardByActionId.strike).toBe(later);
  expect(index.cardById.card_soon).toBe(announced);
  expect(index.cardsByTag).toEqual({ 体术: [strike, later], 预告: [announced] });
  expect(index.cardsByType).toEqual({ [strike.cardType]: [strike, later] });
  // Ids come from data, so a word such as 'constructor' must not reach a member that ordinary
  // objects inherit and pass for a card.
  expect(index.cardById.constructor).toBeUndefined();
});

test('the index follows its document; a card that is changed in place waits for the invalidation', () => {
  const changing = { ...strike };
  load({ duelCardTemplateRules: rules([changing]) });
  const first = cards.getDuelCardTemplateIndex();
  // Each reload puts a new wrapper into the state around the same card object, with the same
  // version and the same count unless the caller says otherwise.
  const reload = (list: object[], version?: string) => load({ duelCardTemplateRules: rules(list, version) });

  changing.name = '改过';
  reload([changing]);
  // A new name inside the card and a new wrapper around it leave version and count untouched, so
  // the first index is handed back. Whoever edits a card in place has to call the invalidation
  // before the index is built again.
  expect(cards.warmDuelCardTemplateCache()).toBe(first);
  // Months count from zero in Date.UTC, so (2026, 0, 2) is the second of January.
  cards.invalidateDuelCardTemplateCache(Date.UTC(2026, 0, 2));
  expect(cards.getDuelCardTemplateCacheStats()).toEqual({
    cardIndexReady: false,
    lastInvalidatedAt: '2026-01-02T00:00:00.000Z',
  });
  expect(cards.getDuelCardTemplateByActionId('strike')).toMatchObject({ name: '改过' });
  reload([strike], '2');
  // The stamp joins version and number of cards: version '2' with one card gives '2|1', which
  // differs from the stamp before and brings a new index without any invalidation.
  expect(cards.getDuelCardTemplateIndex().stamp).toBe('2|1');
});

test('copy dresses a card; where it is silent, template and action speak', () => {
  const tags = ['一', ' 二 ', '二', '', '三', '四', '五'];
  // Two entries share the action 'strike', and here the first one wins, the reverse of the
  // template index, where the last does. The third entry can be reached by its card id alone.
  const copy = [
    { actionId: 'strike', displayName: ' 一记直拳 ', shortEffect: '打中就疼。', uiTags: tags, tone: 'calm' },
    { actionId: 'strike', displayName: '没有人看见' },
    { cardId: 'card_x', displayName: '按卡号找到' },
  ];
  load({ duelCardTemplateRules: rules([strike]), duelCardCopyRules: { copy } });
  // The order matters: the copy is looked up with the template in hand, and the merge needs both.
  // Each step gets a fresh copy of the card, so nothing can depend on all three seeing the same
  // object.
  const dress = (card: object) => {
    const template = cards.getDuelCardTemplateForAction({ ...card });
    const found = cards.getDuelCardCopyForAction({ ...card }, template);
    return cards.mergeDuelCardTemplateWithCopy({ ...card }, template, found);
  };
  // The seven tags are trimmed, freed of blanks and repeats, and then cut to four, so '五' is lost.
  // The copy has no long text, and the description of the action takes its place.
  expect(dress({ id: 'strike', description: '近身一拳。' })).toMatchObject({
    name: '一拳',
    displayName: '一记直拳',
    shortEffect: '打中就疼。',
    longEffect: '近身一拳。',
    uiTags: ['一', '二', '三', '四'],
    copyTone: 'calm',
  });
  // No template exists for 'x', but the face made for it has the card id 'card_x', and by that id
  // the copy is found.
  expect(dress({ id: 'x' }).displayName).toBe('按卡号找到');
  expect(dress({ id: 'y', label: '无名' })).toMatchObject({ displayName: '无名', copyTone: 'direct' });
});

test('labels come from the document, else from the game, else they are the ids', () => {
  expect([cards.getDuelCardTypeLabel('healing'), cards.getDuelCardTypeLabel('summon')]).toEqual([
    '治疗',
    'summon',
  ]);
  load({ duelCardTemplateRules: { cardTypeLabels: { summon: '召唤' }, rarityLabels: { rare: '少见' } } });
  // The document adds to the labels of the game and does not replace them: '治疗' survives although
  // only 'summon' is listed. 'constructor' comes back as plain text, so inherited members are not
  // taken for labels.
  expect(['summon', 'healing', 'constructor', ''].map(cards.getDuelCardTypeDisplayLabel)).toEqual([
    '召唤',
    '治疗',
    'constructor',
    '未知',
  ]);
  expect(['rare', 'rule', ''].map(cards.getDuelCardRarityLabel)).toEqual(['少见', 'rule', 'common']);
  // A text that is already a label passes through unchanged, so a risk may be translated twice
  // without harm.
  expect(['normal', 'critical', '高风险', ''].map(cards.getDuelCardRiskLabel)).toEqual([
    '中风险',
    '极高风险',
    '高风险',
    '风险待判定',
  ]);
});

test.each([
  ['Not enough AP', '行动点不足'],
  ['当前咒力不够', '咒力不足'],
  ['evidence missing', '咒力不足'],
  ['不具备零咒力必中规避', '仅零咒力个体可用'],
  ['零咒力的人没有咒力', '咒力不足'],
  ['己方领域，领域负荷过高', '需要己方领域处于展开状态'],
  ['对方没有领域威胁', '需要对方领域威胁存在'],
  ['审判规则限制直接暴力', '当前审判程序不适用'],
  ['限制直接暴力', '审判规则限制直接暴力'],
  ['没收了', '术式被暂时没收'],
  ['熔断', '领域负荷过高，继续维持可能领域崩解并触发术式烧断'],
  ['已选择', '已选择'],
  ['', '当前状态不可用'],
  [7, '当前状态不可用'],
])('the reason %s tells the player %s', (reason, message) => {
  // Several reasons contain the words of more than one rule, so the order in which the rules are
  // tried decides. '己方领域，领域负荷过高' is told as a missing domain, not as an overload. Changing that
  // order changes these messages.
  expect(cards.getDuelCardAvailabilityMessage(reason, false, false)).toBe(message);
});

test('a selected card says so before it says that it is available', () => {
  expect(cards.getDuelCardAvailabilityMessage('', true, true)).toBe('已选择，本回合将执行');
  // Once a card is available the reason is ignored, so a stale reason cannot make a playable card
  // look blocked.
  expect(cards.getDuelCardAvailabilityMessage('某个理由', true, false)).toBe('可用');
});
