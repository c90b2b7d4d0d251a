import { expect, test } from 'vitest';
import '../../../../game/authoring/index.ts';
import { readCharacterAsFields } from '../../../../game/authoring/pool-card/editing.ts';
import { buildCustomDuelCharacterCardExport } from '../../../../game/authoring/pool-card/export.ts';
import { normalizeCustomDuelDirectHandCardShape } from '../../../../game/authoring/pool-card/hand-shape.ts';
import type { CustomDuelFields } from '../../../../game/authoring/pool-card/types.ts';
import { recordsOf } from '../../../../game/base/json.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { normalizeLoginCardCharacterForPool } from '../../../../game/duel/fighters/pool/login-cards.ts';
import { getLoginCardEditableHands } from '../../../../game/login-card/canonical-hands.ts';
import { normalizeCharacterEntry } from '../../../../game/login-card/characters.ts';
import {
  type CharacterTexts,
  describeCharacter,
  describeHand,
  editCharacter,
  editHand,
  type HandTexts,
} from '../../../../game/login-card/editing.ts';
import { formatChineseOrdinal } from '../../../../game/login-card/ordinal.ts';
import { reviseEntry } from '../../../../game/login-card/revision.ts';
import type { LoginCardCharacterEntry } from '../../../../game/login-card/types.ts';
import { playDuel } from '../../../../scripts/duels/duel.ts';
import { ANY_MATCH, prepareMatches } from '../../../../scripts/duels/match.ts';
import { build, HERO, handCard, SWEEP } from '../../authoring/pool-card/workbench.ts';
import { loadShippedDuel } from '../../duel/shipped.ts';

loadShippedDuel();

function stored(character: unknown): LoginCardCharacterEntry {
  const entry = normalizeCharacterEntry(character, 0, 0);
  if (!entry) throw new Error('This is no character.');
  return entry;
}

/** Opens the editor, types these texts, and saves. */
function save(entry: LoginCardCharacterEntry, typed: Partial<CharacterTexts & HandTexts> = {}) {
  const hands = getLoginCardEditableHands(entry.card).map((hand, at) =>
    editHand(hand, { ...describeHand(hand), ...typed }, at + 1),
  );
  return reviseEntry(
    entry,
    editCharacter(entry.card, { ...describeCharacter(entry.card), ...typed }, hands),
    0,
  );
}

const inPool = ({ card }: LoginCardCharacterEntry) =>
  normalizeLoginCardCharacterForPool(card, {
    now: 0,
    shapeHandCard: normalizeCustomDuelDirectHandCardShape,
  });

/** What is on the cards beside their tags, which an editing adds to. */
const withoutTags = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value), (key, it) => (/tags$|^特殊手札$/i.test(key) ? undefined : it));

const hand = {
  id: 'stand',
  name: '站稳',
  cost: { ce: 10 },
  effectTools: [{ id: 'a', tool: 'adjust_resource', params: { resource: 'stability', amount: 0.125 } }],
};
const domainScript = { domainName: '终点站', sureHit: '末班' };
const plain = stored({
  characterId: 'c1',
  name: '站务员',
  baseStats: { body: 'A' },
  techniquePower: 'S',
  innateTraits: ['式神（甲，乙）'],
  domainProfile: '终点站',
  domainScript,
  customHandCards: [hand],
  specialHands: [hand],
});

test.each([
  ['from the workbench', {}],
  ['with an id of an older kind', { characterId: '站务员·Ψ' }],
])('saved untouched, a character %s keeps its tags and plays the same duels', (_, written) => {
  const built = build({ ...HERO, technique: '咒言、折纸', domain: '领域展开：镜海', tools: '木刀' });
  const hero = { ...built, ...written };
  const entry = stored(buildCustomDuelCharacterCardExport(hero, new Date(0)));
  const [before, after] = [inPool(entry), inPool(save(save(entry)))];
  expect(before.specialHandTags?.length).toBeGreaterThan(1);
  expect(after.specialHandTags).toEqual(before.specialHandTags);
  for (const seed of [1, 2, 3]) {
    const match = { ...prepareMatches(ANY_MATCH)(seed), left: hero.characterId };
    const play = (own: typeof before) => withoutTags(playDuel({ ...match, own: [own] }).turns);
    expect(play(after)).toEqual(play(before));
  }
});

const PICKS = {
  technique: '折纸',
  tools: '木刀',
  librarySelection: {
    techniques: ['zov', '星之怒'],
    domains: ['领域展开：奥什维'],
    advanced: ['反转术式'],
    resources: [],
  },
  mechanismTags: ['世界斩'],
  toolTags: ['德里斯'],
};
const { librarySelection: SHELVES } = PICKS;
const storeBuilt = (fields: Partial<CustomDuelFields>) =>
  stored(buildCustomDuelCharacterCardExport(build(fields), new Date(0)));
const strengthOf = (entry: LoginCardCharacterEntry) => {
  const card = inPool(entry);
  const { combatPowerUnit } = evaluateDuelCharacterCard(card);
  return { power: combatPowerUnit.value, tags: new Set(card.specialHandTags) };
};

test.each<[typed: Partial<CharacterTexts>, left: Partial<CustomDuelFields>]>([
  [{ loadout: '木刀' }, { toolTags: [] }],
  [{ traits: '反转术式' }, { mechanismTags: [] }],
  [{ traits: '世界斩' }, { librarySelection: { ...SHELVES, advanced: [] } }],
  [{ domainProfile: '' }, { librarySelection: { ...SHELVES, domains: [] } }],
  [{ techniqueText: '折纸、星之怒' }, { librarySelection: { ...SHELVES, techniques: ['星之怒'] } }],
])(
  'with %j, a pick from the library that is taken off counts no longer, and stays off at the workbench',
  (typed, left) => {
    const entry = storeBuilt(PICKS);
    const expected = strengthOf(storeBuilt({ ...PICKS, ...left }));
    // The second time, the character has a canonical record with all that he had.
    for (const edited of [save(entry, typed), save(save(entry), typed)]) {
      expect(strengthOf(edited)).toEqual(expected);
      expect(strengthOf(storeBuilt(readCharacterAsFields(inPool(edited))))).toEqual(expected);
    }
  },
);

test('a technique that is replaced counts no longer, also by its former id', () => {
  const edited = save(save(storeBuilt({ technique: 'duraz' })), { techniqueText: '折纸' });
  expect(strengthOf(edited)).toEqual(strengthOf(storeBuilt({ technique: '折纸' })));
});

test('a pick for which the full field had no room stays', () => {
  const traits = Array.from({ length: 12 }, (_, place) => `特质${place}`).join('、');
  const entry = storeBuilt({ traits, librarySelection: { ...SHELVES, advanced: ['简易领域'] } });
  expect(strengthOf(entry).tags).toContain('simple_domain_sword');
  expect(strengthOf(save(entry))).toEqual(strengthOf(entry));
  expect(readCharacterAsFields(inPool(save(entry))).librarySelection.advanced).toEqual(['简易领域']);
});

test.each([
  [{ visibleGrade: 'grade2' }, '一级', { officialGrade: '一级', powerTier: 'custom' }],
  [{ visibleGrade: 'specialGradeHigh' }, '一级', { officialGrade: '一级', powerTier: 'custom' }],
  [{ visibleGrade: 'grade2' }, '下位特级', { officialGrade: '下位特级', powerTier: 'specialGradeLow' }],
])('a character of %j who gets the grade %s is shown with it', (fields, visibleGrade, shown) => {
  const built = storeBuilt(fields);
  for (const entry of [built, save(built, { visibleGrade: '待定' })])
    expect(save(entry, { visibleGrade }).card).toMatchObject(shown);
});

test("a grade in somebody's own words stays", () => {
  const own = { officialGrade: '特级咒灵', powerTier: 'disasterCurse' };
  expect(save(stored({ ...plain.card, ...own }), { visibleGrade: '一级' }).card).toMatchObject(own);
});

test('another technique leaves on a card none of the tags that an older workbench wrote there for the first', () => {
  const card = handCard({ ...SWEEP, tags: ['夜班', 'jackpot'] });
  const hero = build({ ...HERO, technique: '大中奖', customHandCards: [card] });
  const entry = stored(buildCustomDuelCharacterCardExport(hero, new Date(0)));
  const [edited] = recordsOf(save(entry, { techniqueText: '折纸' }).card.customHandCards);
  expect(edited?.tags).toContain('夜班');
  expect(edited?.tags).not.toContain('jackpot');
});

test('saved untouched, strength, effects, lists and the domain script stay, and the hands stand in one list', () => {
  const { card } = save(plain);
  expect(card).toMatchObject({
    domainScript,
    innateTraits: ['式神（甲，乙）'],
    techniquePower: 'S',
    customHandCards: [{ effectTools: [{ id: 'a', params: { amount: 0.125 } }] }],
  });
  expect(card).not.toHaveProperty('specialHands');
});

test('a hand that is deleted does not come back from an older list', () => {
  const edited = editCharacter(plain.card, describeCharacter(plain.card), []);
  expect(getLoginCardEditableHands(reviseEntry(plain, edited, 0).card)).toEqual([]);
});

test.each([
  [{ talent: ' s ', body: 'Z' }, { baseStats: { talent: 'S', body: 'A' } }],
  [{ techniquePower: 'Z' }, { techniquePower: 'B' }],
  [{ techniqueText: '无' }, { techniquePower: 'S', techniqueName: '无' }],
  [
    { visibleGrade: '一级', stage: '维林' },
    { visibleGrade: 'grade1', stage: 'velin' },
  ],
  [{ visibleGrade: '高位特级' }, { visibleGrade: 'specialGradeHigh' }],
  [{ visibleGrade: '待定' }, { visibleGrade: '待定' }],
  [{ displayName: '' }, { displayName: '站务员' }],
  [{ loadout: '剪，票、 灯\n旗' }, { loadout: ['剪', '票', '灯', '旗'] }],
])('the character typed as %j', (typed, card) => {
  expect(save(plain, typed).card).toMatchObject(card);
});

test.each([
  [
    { ce: '20', stability: '15' },
    { ce: '20', stability: '15' },
  ],
  [
    { ce: '', damage: '-5', domainLoad: '-2' },
    { ce: '0', damage: '0', domainLoad: '-2' },
  ],
  [{ type: '攻击' }, { type: 'attack' }],
  [{ type: ' 防御牌' }, { type: 'defense' }],
  [{ type: 'defense（防御）' }, { type: 'defense' }],
  [
    { ce: '多', name: ' ' },
    { ce: '10', name: '站稳' },
  ],
])('a hand typed as %j opens again as %j', (typed, shown) => {
  expect(recordsOf(save(plain, typed).card.customHandCards).map(describeHand)).toMatchObject([shown]);
});

test('the cards of a batch are numbered in Chinese', () => {
  expect([1, 10, 11, 20, 98, 100, 105, 110, 128].map(formatChineseOrdinal).join(' ')).toBe(
    '一 十 十一 二十 九十八 一百 一百零五 一百一十 一百二十八',
  );
});
