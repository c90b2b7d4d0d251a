/*
 * Puts login-card characters through an open, type and save cycle and checks what the saved card
 * holds. Characters enter as raw records or as workbench builds that are exported, and `stored`
 * turns both into entries. `openEditor` then reads texts into an edited card and hands it to
 * `reviseEntry` beside an untouched reading. Results are compared as cards, as texts in a reopened
 * editor, or through `inPool` as strength and duel turns. The sample characters are built once
 * while the module loads and are shared by the tests, so no test may change them in place.
 */
import { expect, test } from 'vitest';
import '../../../../game/authoring/index.ts';
import { normalizeDuelAiSpecialHands } from '../../../../game/ai/duel/special-hands.ts';
import { readCharacterAsFields } from '../../../../game/authoring/pool-card/editing.ts';
import { buildCustomDuelCharacterCardExport } from '../../../../game/authoring/pool-card/export.ts';
import { toCanonicalHandCard } from '../../../../game/authoring/pool-card/hand-forms.ts';
import { normalizeCustomDuelDirectHandCardShape } from '../../../../game/authoring/pool-card/hand-shape.ts';
import type { CustomDuelFields } from '../../../../game/authoring/pool-card/types.ts';
import { isRecord, isSameJson, recordsOf } from '../../../../game/base/json.ts';
import { isList } from '../../../../game/base/lists.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { normalizeLoginCardCharacterForPool } from '../../../../game/duel/fighters/pool/login-cards.ts';
import type { DuelCharacterCard } from '../../../../game/duel/types.ts';
import { getLoginCardEditableHands } from '../../../../game/login-card/canonical-hands.ts';
import { normalizeCharacterEntry } from '../../../../game/login-card/characters.ts';
import {
  type CharacterTexts,
  describeCharacter,
  describeHand,
  editCharacter,
  editHand,
  type HandTexts,
  openCharacter,
} from '../../../../game/login-card/editing.ts';
import { formatChineseOrdinal } from '../../../../game/login-card/ordinal.ts';
import { reviseEntry } from '../../../../game/login-card/revision.ts';
import type { LoginCardCharacterEntry } from '../../../../game/login-card/types.ts';
import { playDuel } from '../../../../scripts/duels/duel.ts';
import { inventCharacter } from '../../../../scripts/duels/invented.ts';
import { ANY_MATCH, prepareMatches } from '../../../../scripts/duels/match.ts';
import { build, GUARD, HERO, handCard, paste, SWEEP } from '../../authoring/pool-card/workbench.ts';
import { loadShippedDuel } from '../../duel/shipped.ts';

// Called at module level and not in a hook: `plain` and `DRAWN` are built while the module loads,
// which is before hooks run.
loadShippedDuel();

function stored(character: unknown): LoginCardCharacterEntry {
  const entry = normalizeCharacterEntry(character, 0, 0);
  // Fails at the fixture itself; otherwise a rejected character would show up later as a puzzling
  // error inside some test.
  if (!entry) throw new Error('This is no character.');
  return entry;
}

/** An open editor. Texts for a hand are typed into the row of the first. */
function openEditor({ card: opened }: LoginCardCharacterEntry) {
  const shown = openCharacter(opened);
  // With no hands `first` is undefined, and texts typed for a hand then go nowhere. Places passed
  // to `editHand` count from 1, so the others start at 2.
  const [first, ...others] = recordsOf(shown.customHandCards);
  // Typed texts are laid over the described ones, so every field is submitted, as a whole form
  // would be, and those not typed carry their present text.
  const read = (typed: Partial<CharacterTexts & HandTexts> = {}) =>
    editCharacter(shown, { ...describeCharacter(shown), ...typed }, [
      ...(first ? [editHand(first, { ...describeHand(first), ...typed }, 1)] : []),
      ...others.map((hand, place) => editHand(hand, describeHand(hand), place + 2)),
    ]);
  // Made by the same trip through the texts as the edited reading, with nothing typed. Whatever
  // that trip alone alters stands in both readings and so is no difference between them. The
  // returned function keeps this one opening, so it can save again onto an entry that it has
  // already saved.
  const untouched = read();
  return (entry: LoginCardCharacterEntry, typed: Partial<CharacterTexts & HandTexts>) =>
    reviseEntry(entry, { opened, untouched, edited: read(typed) }, 0);
}

/**
 * Opens a new editor for the entry it is given. Nested calls therefore reopen the result of the
 * first save, unlike calling one `openEditor` result twice.
 */
const save = (entry: LoginCardCharacterEntry, typed: Partial<CharacterTexts & HandTexts> = {}) =>
  openEditor(entry)(entry, typed);

/**
 * Strength and duels are measured on this form of the card, so a save is judged by what reaches
 * the pool and not just by the stored fields. The clock is fixed at 0.
 */
const inPool = ({ card }: LoginCardCharacterEntry) =>
  normalizeLoginCardCharacterForPool(card, {
    now: 0,
    shapeHandCard: normalizeCustomDuelDirectHandCardShape,
  });

/** What is on the cards beside their tags, which an editing adds to. */
const withoutTags = (value: unknown): unknown =>
  JSON.parse(JSON.stringify(value), (key, it) => (/tags$|^特殊手札$/i.test(key) ? undefined : it));

/**
 * The values are picked to be traced: the cost 10 must come back as the text '10', and the
 * fraction 0.125 must survive a trip through text fields.
 */
const hand = {
  id: 'stand',
  name: '站稳',
  cost: { ce: 10 },
  effectTools: [{ id: 'a', tool: 'adjust_resource', params: { resource: 'stability', amount: 0.125 } }],
};
/**
 * `sureHit` is there to show that renaming the domain replaces `domainName` and leaves the rest of
 * the script alone.
 */
const domainScript = { domainName: '终点站', sureHit: '末班' };
/**
 * The same hand stands in two lists, so that tests can see it merged into one, or deleted from
 * both. The trait has a comma inside its brackets, where a list must not be split.
 */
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

const storeBuilt = (fields: Partial<CustomDuelFields>) => storeCard(build(fields));
/**
 * Goes through the export, so these entries start from what the workbench writes out. The fixed
 * date keeps the export independent of the time of the run.
 */
const storeCard = (card: DuelCharacterCard) => stored(buildCustomDuelCharacterCardExport(card, new Date(0)));

/** Somebody with up to eight cards, as players have him: written, designed, and read from a file. */
function draw(seed: number): LoginCardCharacterEntry[] {
  // Seeded by text, so a failing character is the same one in the next run.
  const written = inventCharacter('drawn', seededRandom(`editing ${seed}`));
  const hands = written.customHandCards.map(toCanonicalHandCard);
  const customHandCards = normalizeDuelAiSpecialHands(hands, written.displayName);
  const file = JSON.stringify(buildCustomDuelCharacterCardExport(written, new Date(0)));
  // One invented person in three shapes: exported directly, rebuilt from his fields with hands
  // normalized for special use, and rebuilt from the pasted JSON text.
  return [
    storeCard(written),
    storeBuilt({ ...readCharacterAsFields(written), customHandCards }),
    storeBuilt(paste(file)),
  ];
}
/**
 * Five seeds with three shapes each give 15 entries, and every row of the table below runs through
 * all of them.
 */
const DRAWN = [1, 2, 3, 4, 5].flatMap(draw);

/**
 * `\w*` does not cross a dot, so tags on the card and tags on a hand need separate alternatives.
 * `String.raw` keeps the backslashes for the `RegExp` built later.
 */
const ANY_TAGS = String.raw`\w*[tT]ags|特殊手札|customHandCards\.\d+\.(?:\w*[tT]ags|特殊手札)`;
/**
 * Bound to index 0: texts are typed into the first hand, so a change at `customHandCards.1` fails
 * the test.
 */
const inFirstHand = (fields: string) => `customHandCards.0.(?:canonicalValidation|${fields})`;

// Each row pairs typed texts with the field paths that may change, written as pieces of a regular
// expression. The first row types nothing and so allows changes in the canonical record alone.
test.each<[typed: Partial<CharacterTexts & HandTexts>, follows: string]>([
  [{}, 'canonical'],
  [{ displayName: '新名' }, 'displayName|name'],
  [{ visibleGrade: 'grade1' }, 'visibleGrade|officialGrade|powerTier'],
  [{ stage: 'velin' }, 'stage'],
  [{ techniquePower: 'EX' }, 'techniquePower'],
  [{ talent: 'EX' }, 'baseStats.talent'],
  [{ techniqueText: '剪影' }, `technique|innateTraits|selectedLibrary.techniques|${ANY_TAGS}`],
  [{ domainProfile: '领域展开：雾港' }, `domain|selectedLibrary.domains|${ANY_TAGS}`],
  [{ loadout: '伞' }, `loadout|selectedToolTags|${ANY_TAGS}`],
  [{ traits: '怕水' }, `innateTraits|selectedMechanisms|selectedLibrary.advanced|${ANY_TAGS}`],
  [{ name: '新招' }, inFirstHand('name|label|canonicalCard.name')],
  [
    { type: 'domain' },
    inFirstHand('type|cardType|contexts|domain|accuracy|evasionAllowed|effects|canonicalCard.cardType'),
  ],
  [{ risk: 'low' }, inFirstHand('risk|canonicalCard.risk')],
  [{ ce: '77' }, inFirstHand('ceCost|cost|canonicalCard.cost')],
  [
    { damage: '77' },
    inFirstHand('damage|effect.damage|scaling|accuracy|evasionAllowed|effects|canonicalCard.power'),
  ],
  [{ block: '77' }, inFirstHand('block|effect.block|effects|canonicalCard.power')],
  [{ stability: '7' }, inFirstHand('effectTools|canonicalCard.effects')],
  [{ domainLoad: '77' }, inFirstHand('domainLoad|effect.domainLoad|effectTools|canonicalCard.effects')],
  [{ summary: '新话' }, inFirstHand('summary|effectSummary|description|logTemplate|canonicalCard.text')],
])('%j changes that and what follows from it, once however often it is saved', (typed, follows) => {
  // Anchored at the start but not at the end, so a piece covers every path that begins with it:
  // `domain` allows `domainProfile` and also `domainScript.domainName`. The canonical record may
  // change in every row.
  const mayChange = new RegExp(`^(?:canonical|${follows})`);
  for (const entry of DRAWN) {
    // One editor saves twice. An edit that were added on top of the card, instead of being set,
    // would differ after the second save.
    const saveAs = openEditor(entry);
    const edited = saveAs(entry, typed);
    expect(saveAs(edited, typed)).toEqual(edited);
    expect(describeAll(edited)).toMatchObject(typed);
    // Compared with the stored card and not with an untouched save, so side effects of merely
    // saving count as changes too.
    const changed = listChanges(entry.card, edited.card);
    expect(changed.filter((path) => !mayChange.test(path))).toEqual([]);
  }
});

/** What the editor shows when it is opened again. */
function describeAll({ card }: LoginCardCharacterEntry) {
  // A character without hands is described by an empty one, so the result still has the hand
  // texts.
  const shown = openCharacter(card);
  return { ...describeCharacter(shown), ...describeHand(recordsOf(shown.customHandCards)[0] ?? {}) };
}

/**
 * Lists the dotted paths at which two values part. For `loadout` going from ['a','b'] to
 * ['a','c'], both become records keyed 0 and 1, key 0 is equal and drops out, and key 1 is
 * reported as `loadout.1`.
 */
function listChanges(one: unknown, other: unknown, path: string[] = []): string[] {
  if (isSameJson(one, other)) return [];
  const [before, after] = [one, other].map((each) => (isList(each) ? { ...each } : each));
  // Where one side is a plain value or absent there is nothing to descend into, so the path itself
  // is reported: a whole list that vanished is one entry.
  if (!isRecord(before) || !isRecord(after)) return [path.join('.')];
  // Keys of both sides are joined, so fields that were added are found as well as those that were
  // removed.
  return Object.keys({ ...before, ...after }).flatMap((key) =>
    listChanges(before[key], after[key], [...path, key]),
  );
}

test.each([
  ['from the workbench', {}],
  ['with an id of an older kind', { characterId: '站务员·Ψ' }],
])('saved untouched, a character %s keeps its tags and plays the same duels', (_, written) => {
  const built = build({ ...HERO, technique: '咒言、折纸', domain: '领域展开：镜海', tools: '木刀' });
  // The id is laid over the finished build, so it reaches the export exactly as written here.
  const hero = { ...built, ...written };
  const entry = storeCard(hero);
  // Saved twice, so the second save opens a card that a save has already written.
  const [before, after] = [inPool(entry), inPool(save(save(entry)))];
  // Guards the next check, which would also pass if both sides had no tags.
  expect(before.specialHandTags?.length).toBeGreaterThan(1);
  expect(after.specialHandTags).toEqual(before.specialHandTags);
  for (const seed of [1, 2, 3]) {
    // Both cards play the same prepared match for a seed, with `own` as the one difference. Turns
    // are compared without their tags.
    const match = { ...prepareMatches(ANY_MATCH)(seed), left: hero.characterId };
    const play = (own: typeof before) => withoutTags(playDuel({ ...match, own: [own] }).turns);
    expect(play(after)).toEqual(play(before));
  }
});

/**
 * Picks stand beside typed text, as with 折纸 in the field and two techniques from the library, so
 * that a test can take off one and keep the others.
 */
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
/**
 * Tags become a set, so neither their order nor repeats matter, and a card without tags gives an
 * empty set.
 */
const strengthOf = (entry: LoginCardCharacterEntry) => {
  const card = inPool(entry);
  const { combatPowerUnit } = evaluateDuelCharacterCard(card);
  return { power: combatPowerUnit.value, tags: new Set(card.specialHandTags) };
};

// Each row types a field with one pick left out, beside the build fields of someone who never had
// it. The text 折纸、星之怒 omits `zov`, so the expected build has 星之怒 as its sole library technique.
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
      // Takes the edited card back into workbench fields and builds it anew; a pick still lying in
      // some other field would return here.
      expect(strengthOf(storeBuilt(readCharacterAsFields(inPool(edited))))).toEqual(expected);
    }
  },
);

test('a technique that is replaced counts no longer, also by its former id', () => {
  // The inner save types nothing, so the technique is replaced on a character who has been through
  // a save before.
  const edited = save(save(storeBuilt({ technique: 'duraz' })), { techniqueText: '折纸' });
  expect(strengthOf(edited)).toEqual(strengthOf(storeBuilt({ technique: '折纸' })));
});

test('a pick for which the full field had no room stays', () => {
  // Twelve distinct traits, 特质0 to 特质11, use up the field and leave the picked one out of the
  // text.
  const traits = Array.from({ length: 12 }, (_, place) => `特质${place}`).join('、');
  const entry = storeBuilt({ traits, librarySelection: { ...SHELVES, advanced: ['简易领域'] } });
  // Shows that the pick counts before the save, so that the equality below does not compare two
  // characters without it.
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
  // Starts once from the built grade and once from 待定, a text that is kept as typed, so the new
  // grade cannot depend on the one before it.
  for (const entry of [built, save(built, { visibleGrade: '待定' })])
    expect(save(entry, { visibleGrade }).card).toMatchObject(shown);
});

test('a trait that is also picked stays when the technique of its name is changed', () => {
  // One name comes from two sources. Replacing the technique must remove its own share and leave
  // the trait that the pick put there.
  const entry = storeBuilt({ technique: '反转术式', mechanismTags: ['反转术式'] });
  expect(save(entry, { techniqueText: '折纸' }).card).toMatchObject({
    innateTraits: ['折纸', '反转术式'],
    selectedMechanisms: ['反转术式'],
  });
});

test('a card that is raised from no damage can be evaded, and leans the turn to techniques', () => {
  const entry = storeBuilt({ customHandCards: [handCard(GUARD)] });
  expect(save(entry, { damage: '40' }).card.customHandCards).toMatchObject([
    { accuracy: { evasionAllowed: true }, effects: { weightDeltas: { technique: 0.25 } } },
  ]);
});

test('what has no field of its own is changed in the JSON box, also of somebody who was saved before', () => {
  const entry = save(plain);
  // This goes past the text fields: the changes are laid directly on the opened record, which also
  // serves as the untouched side.
  const untouched = openCharacter(entry.card);
  const edited = { ...untouched, notes: '末班停运', externalResource: '咒具库' };
  // The canonical record has to follow, although the earlier save had already written one: the
  // notes are copied and the resource becomes a named item in a list.
  const { card } = reviseEntry(entry, { opened: entry.card, untouched, edited }, 0);
  expect(card).toMatchObject({
    notes: '末班停运',
    externalResource: '咒具库',
    canonicalV3: { notes: '末班停运', resources: [{ name: '咒具库' }] },
  });
});

test('tags, repeats, endless names and more cards than he may have are not to be had through the JSON box', () => {
  const entry = storeBuilt({ ...HERO, technique: '折纸', tools: '欧佛林' });
  const untouched = openCharacter(entry.card);
  // A local `hand` that hides the module's own; it is the pattern for the 20 copies below.
  const [hand] = recordsOf(untouched.customHandCards);
  const written = {
    ...untouched,
    特殊手札: ['ten_shadows'],
    techniqueFamilies: ['ten_shadows'],
    loadout: ['欧佛林', '欧佛林'],
    baseStats: { ...(entry.card.baseStats as object), efficiency: 'EXXX' },
    displayName: '岚'.repeat(40_000),
    customDuel: false,
    customHandCards: Array.from({ length: 20 }, (_, place) => ({
      ...hand,
      id: `card-${place}`,
      healing: 400,
    })),
  };
  // The texts are those of the written record itself, so everything that differs comes from the
  // box and nothing from typing.
  const edited = editCharacter(written, describeCharacter(written), written.customHandCards);
  const { card } = reviseEntry(entry, { opened: entry.card, untouched, edited }, 0);
  // One comparison covers the forged tags, the doubled tool, the false rank and the surplus cards,
  // since each would have to show in power or tags to gain anything.
  expect(strengthOf({ ...entry, card })).toEqual(strengthOf(entry));
  expect(card.techniqueFamilies).toEqual(entry.card.techniqueFamilies);
  const hands = recordsOf(card.customHandCards);
  // Of 20 cards 16 are left, and the healing of 400 is gone from the first. The name is likewise
  // cut from 40,000 characters to 80.
  expect([hands.length, hands[0]?.healing]).toEqual([16, undefined]);
  expect([card.displayName.length, card.customDuel]).toEqual([80, true]);
});

test('a grade that an older page stored as it was typed is understood', () => {
  // The two grades disagree on purpose: the visible one decides, and the official one follows it
  // from 二级 to 一级.
  const raw = { visibleGrade: '一级', officialGrade: '二级', stage: '维林' };
  expect(save(stored({ ...plain.card, ...raw })).card).toMatchObject({
    visibleGrade: 'grade1',
    officialGrade: '一级',
    stage: 'velin',
  });
  // With an official grade alone, no visible grade is made up from it.
  const labelled = save(stored({ ...plain.card, officialGrade: '一级' })).card;
  expect([labelled.visibleGrade, labelled.officialGrade]).toEqual([undefined, '一级']);
});

test("a grade in somebody's own words stays", () => {
  // Neither value is a grade from the scale, so typing 一级 must leave both, whereas it replaces an
  // ordinary official grade.
  const own = { officialGrade: '特级咒灵', powerTier: 'disasterCurse' };
  expect(save(stored({ ...plain.card, ...own }), { visibleGrade: '一级' }).card).toMatchObject(own);
});

test('another technique leaves on a card none of the tags that an older workbench wrote there for the first', () => {
  // Both tags lie in one list on the card. 夜班 is the card's own, while `jackpot` belongs to the
  // technique 大中奖 and has to go with it.
  const card = handCard({ ...SWEEP, tags: ['夜班', 'jackpot'] });
  const hero = build({ ...HERO, technique: '大中奖', customHandCards: [card] });
  const entry = storeCard(hero);
  const [edited] = recordsOf(save(entry, { techniqueText: '折纸' }).card.customHandCards);
  expect(edited?.tags).toContain('夜班');
  expect(edited?.tags).not.toContain('jackpot');
});

test('saved untouched, strength, effects, lists and the domain script stay, and the hands stand in one list', () => {
  // `toMatchObject` compares the length of lists, so the hand that stood in two lists must come
  // out exactly once.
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
  const opened = plain.card;
  const untouched = openCharacter(opened);
  // The empty third argument stands for an editor with its last hand removed. Since `plain` also
  // has that hand in `specialHands`, clearing one list would not be enough.
  const edited = editCharacter(untouched, describeCharacter(untouched), []);
  const revised = reviseEntry(plain, { opened, untouched, edited }, 0);
  expect(getLoginCardEditableHands(revised.card)).toEqual([]);
});

// Bad input ends differently by field: an unknown `body` rank keeps the former A, while an unknown
// `techniquePower` becomes B, not the former S. An empty name keeps the old one. Lists split at
// commas, 、 and line breaks and drop repeats, so five pieces of `loadout` give four. A profile
// that still starts with 终点站 leaves the script as it was; 始发站 renames its domain.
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
  [{ loadout: '剪，票、 灯\n旗、票' }, { loadout: ['剪', '票', '灯', '旗'] }],
  [{ traits: '怕水、式神（甲，乙）' }, { innateTraits: ['怕水', '式神（甲，乙）'] }],
  [{ techniqueText: '换乘\n折返\n' }, { techniqueText: '换乘、折返' }],
  [{ domainProfile: '终点站\n站台' }, { domainProfile: '终点站、站台', domainScript }],
  [{ domainProfile: '始发站' }, { domainScript: { ...domainScript, domainName: '始发站' } }],
])('the character typed as %j', (typed, card) => {
  expect(save(plain, typed).card).toMatchObject(card);
});

// An emptied cost means 0, but one that is no number keeps the former 10, and a blank name keeps
// the old name. Negative damage is raised to 0, whereas a negative domain load is allowed. Types
// are understood by Chinese word, with spaces around them, or as a code with its label.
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
  // Covers the irregular spots: 10 is 十 by itself but 一十 after a hundred, and 105 needs 零 for its
  // empty tens.
  expect([1, 10, 11, 20, 98, 100, 105, 110, 128].map(formatChineseOrdinal).join(' ')).toBe(
    '一 十 十一 二十 九十八 一百 一百零五 一百一十 一百二十八',
  );
});
