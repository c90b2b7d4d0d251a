// A player's own cards belong to his character alone, wherever that character comes from.
import { describe, expect, it } from 'vitest';
import { normalizeDuelAiSpecialHands } from '../../../../game/ai/duel/special-hands.ts';
import { normalizeCardV3 } from '../../../../game/authoring/character/card.ts';
import { toHandCardForm } from '../../../../game/authoring/hand-card/card-form.ts';
import { buildCustomDuelCharacterCardExport } from '../../../../game/authoring/pool-card/export.ts';
import { normalizeCustomDuelDirectHandCardShape } from '../../../../game/authoring/pool-card/hand-shape.ts';
import { type JsonRecord, listOf, recordsOf } from '../../../../game/base/json.ts';
import { normalizeOCCharacterForDuel } from '../../../../game/community/lobby.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { normalizeLoginCardCharacterForPool } from '../../../../game/duel/fighters/pool/login-cards.ts';
import { isStrictHandCandidateEligible } from '../../../../game/duel/hand/rights/eligibility.ts';
import { buildDuelActionPool } from '../../../../game/duel/pool/pool.ts';
import type { DuelCharacterCard } from '../../../../game/duel/types.ts';
import { normalizeCharacterEntry } from '../../../../game/login-card/characters.ts';
import type { LoginCardCharacterEntry } from '../../../../game/login-card/types.ts';
import { isSameVersion } from '../../../../game/login-card/versions.ts';
import { asAssessed } from '../../../../server/accounts/assessment.ts';
import { build, designedCard, GUARD, HERO, handCard, SWEEP } from '../../authoring/pool-card/workbench.ts';
import { HUMAN } from '../domains/opening.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';

loadShippedDuel();

/**
 * A character that cannot be normalized fails the test at once instead of passing undefined on.
 */
function entryOf(character: object): LoginCardCharacterEntry {
  return normalizeCharacterEntry(character, 0, 0) ?? expect.unreachable();
}
/**
 * Exports the character and reads the export back in, which gives the form in which it is kept.
 * The date is fixed so that two stored copies can be compared.
 */
const store = (character: DuelCharacterCard) =>
  entryOf(buildCustomDuelCharacterCardExport(character, new Date(0))).card;

const hand = { now: 0, shapeHandCard: normalizeCustomDuelDirectHandCardShape };
/**
 * Each road leads from a built character to what a duel receives. All but the first pass through
 * store, so they also show what survives there.
 */
const ROADS: [string, (character: DuelCharacterCard) => DuelCharacterCard | undefined][] = [
  ['new', (character) => character],
  ['stored', (character) => normalizeLoginCardCharacterForPool(store(character), hand)],
  ['challenged', (character) => normalizeOCCharacterForDuel(store(character))],
  ['as an older page sends it into a room', (character) => store(character)],
  ['in a ranked match', (character) => asAssessed(store(character), character.characterId, 0)],
];

/** Any body strikes by itself, whatever price the form has put there. */
const PUNCH = {
  id: 'punch',
  name: '重拳',
  cardType: 'attack',
  cost: { ap: 1, ce: 10 },
  power: { attack: 40 },
};

/** By their designer they all hit as a blow does. */
const design = (...cards: JsonRecord[]) =>
  normalizeDuelAiSpecialHands(
    cards.map((changes, place) => normalizeCardV3({ ...PUNCH, id: `designed_${place}`, ...changes })),
    '岚',
  );

/** Those that he may be dealt. */
function listOwnCards(character: DuelCharacterCard | undefined) {
  // A road that yields no character fails here.
  const battle = shippedBattle(evaluateDuelCharacterCard(character ?? expect.unreachable()), HUMAN);
  const { p1, p2 } = battle.resourceState;
  // The pool also lists cards that may not be dealt, hence the second condition. Keeping only a
  // few fields lets hands be compared across techniques and roads.
  return buildDuelActionPool(p1, p2, battle)
    .filter((card) => card.customDuelCard && isStrictHandCandidateEligible(card, p1, battle))
    .map(({ label, costCe, damage, available, tags }) => ({ label, costCe, damage, available, tags }));
}

describe.each(ROADS)('the cards that a player wrote for his character, %s', (_, travel) => {
  it.each(['大中奖', '三刻倒计时', '开庭审判', '星之怒', '折纸'])(
    'are no cards of his technique %s',
    (technique) => {
      const cards = listOwnCards(travel(build({ ...HERO, technique })));
      // The hand on the right has no changed technique and travels no road, so equality covers
      // both influences at once.
      expect(cards).toEqual(listOwnCards(build(HERO)));
      // Rules out that the two hands are equal merely because both are empty or refused.
      expect(cards.map(({ available }) => available)).toEqual([true, true]);
    },
  );

  // The rows vary the body and its tools. The sweep is dealt only in the last one, where a tool is
  // given; the other three cards need none.
  it.each([
    { traits: '零咒力天与咒缚', tools: '', playable: ['静息', '重拳', '突刺'] },
    { traits: '天与咒缚（肉体强化型）', tools: '', playable: ['静息', '重拳', '突刺'] },
    { traits: '零咒力ruvo', tools: '', playable: ['静息', '重拳', '突刺'] },
    { traits: '零咒力天与咒缚', tools: '欧佛林', playable: ['裂空横扫', '静息', '重拳', '突刺'] },
  ])('are dealt to $traits $tools if he pays nothing for them', ({ playable, ...body }) => {
    const customHandCards = [
      ...[SWEEP, GUARD, PUNCH].map(handCard),
      ...design({ name: '突刺', tags: ['术式'] }),
    ];
    const cards = listOwnCards(travel(build({ ...HERO, ...body, customHandCards })));
    // Length and order count as well, so a sweep dealt without the tool would fail the first three
    // rows. The punch is written with a cost of 10 and must still come out at 0.
    expect(cards).toMatchObject(playable.map((label) => ({ label, costCe: 0, available: true })));
  });

  it('are not dealt to a body without cursed energy where they are called techniques', () => {
    // The first two are techniques by name, and a price of 0 does not save the second. The third
    // has a harmless name but the type of a domain.
    const customHandCards = design(
      { name: '术式·炎弹' },
      { name: '生得术式：焚天', cost: { ap: 1, ce: 0 } },
      { name: '一拳', cardType: 'domain' },
    );
    expect(listOwnCards(travel(build({ traits: '零咒力天与咒缚', customHandCards })))).toEqual([]);
  });
});

/**
 * Two general tags are put in front of the given ones. The tests below expect them not to be shown
 * to the writer.
 */
const sweepWith = (tags: string[]) => handCard({ ...SWEEP, tags: ['自定义', '特殊手札', ...tags] });
const inPool = (stored: ReturnType<typeof store>) => normalizeLoginCardCharacterForPool(stored, hand);

/**
 * Looks at the first card only, so the card in question must stand first. Without any cards the
 * defaults supply an empty one.
 */
function readShownTags({ customHandCards: [shown = {}] = [] }: DuelCharacterCard): string {
  return toHandCardForm(shown).fields.tags;
}

it("shows only its writer's tags on a stored card", () => {
  const customHandCards = [sweepWith(['夜班']), handCard(GUARD)];
  const stored = store(build({ ...HERO, technique: '三刻倒计时', customHandCards }));
  expect(readShownTags(inPool(stored))).toBe('夜班');
});

/** Though his technique's tags stand among the card's own, in whatever order. */
it.each<[string, (card: JsonRecord) => JsonRecord, technique: string, own: string]>([
  ['an older page', handCard, '大中奖', 'jackpot'],
  ['its designer', designedCard, '汀瑞坎', '汀瑞坎'],
])(
  'is no new version when it is stored again, though %s wrote his tags onto the card',
  (_, write, technique, own) => {
    // The technique's tag is placed between two of the writer's, so removing it only from the
    // front or the end would not do.
    const customHandCards = [write({ ...SWEEP, tags: ['夜班', own, '烟'] })];
    const stored = store(build({ ...HERO, technique, customHandCards }));
    expect(readShownTags(inPool(stored))).toContain('夜班');
    // The right side has gone through the pool and been stored a second time. If that trip changed
    // a tag in a way that counts, the character would pass for a new version.
    expect(isSameVersion(entryOf(stored), entryOf(store(inPool(stored))))).toBe(true);
  },
);

it.each(['star_rage', 'zero_ce_heavenly_restriction'])(
  'plays the cards on which an older page left %s, which he no longer has',
  (former) => {
    const stored = store(build({ ...HERO, customHandCards: [sweepWith(['夜班']), handCard(GUARD)] }));
    // The former tag is added after storing, so that it stands in the kept record as if it had
    // been saved there earlier.
    const customHandCards = recordsOf(stored.customHandCards).map((card) => ({
      ...card,
      tags: [...listOf(card.tags), former],
    }));
    const character = inPool({ ...stored, customHandCards });
    expect(listOwnCards(character).map(({ available }) => available)).toEqual([true, true]);
    expect(readShownTags(character)).toBe('夜班');
    // The tag neither blocks the cards nor shows in the form, yet storing again must keep it: the
    // result equals the record that went in, former tag included.
    expect(store(character)).toEqual({ ...stored, customHandCards });
  },
);
