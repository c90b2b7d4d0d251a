// Every rule that looks for a card finds one, and every fighter has a hand of his own. Each test lists what is amiss;
// `-t` with a family or a fighter's id asks about that one.
import { readFileSync } from 'node:fs';
import { beforeEach, expect, test } from 'vitest';
import { writeCardsDocument } from '../../../cards/document.ts';
import { recordOf } from '../../../game/base/json.ts';
import { distinct } from '../../../game/base/lists.ts';
import { SPECIAL_HAND_TAGS } from '../../../game/character/hand-tags/hand-tags.ts';
import { getBaseActionTemplates } from '../../../game/duel/actions/templates.ts';
import { normalizeAtomicEffects } from '../../../game/duel/atomic-effects/protocol.ts';
import { getBattleCardCandidates } from '../../../game/duel/battle-cards/ownership.ts';
import type { BattleCard, BattleCharacter, BattleDomain } from '../../../game/duel/battle-cards/types.ts';
import { COUNTER_DEFINITIONS } from '../../../game/duel/counters/definitions.ts';
import { buildDuelCharacterCardProfile } from '../../../game/duel/fighters/card-profile.ts';
import { getCharacterRuleAllowDeny } from '../../../game/duel/hand/rights/policy.ts';
import { normalizeTacticalHumanResourceKind } from '../../../game/duel/stocks/stocks.ts';
import { isJackpotSubPhaseCardLike, isRuleTrialCardLike } from '../../../game/duel/sub-phases/held-cards.ts';
import type { DuelAction } from '../../../game/duel/types.ts';
import { fighter, loadShippedDuel } from '../duel/shipped.ts';
import { WANTED_CARDS, type Wanted } from './wanted-cards.ts';

type Card = BattleCard & DuelAction;

/**
 * Kept apart from `read` because some tests search the raw text or compare it character by
 * character.
 */
const text = (name: string) => readFileSync(`site/public/data/${name}.json`, 'utf8');
const read = (name: string) => JSON.parse(text(name));

/**
 * Read while the module loads, not in a hook: `test.each` needs the families and the roster when
 * tests are collected, before any `beforeEach` has run.
 */
const cards: Card[] = read('battle/cards').cards;
const characters: BattleCharacter[] = read('battle/characters').characters;
const roster: string[] = read('character-cards-v0.1').cards.map(
  ({ characterId }: { characterId: string }) => characterId,
);
const faces: { actionId: string; displayName: string }[] = read('battle/runtime/card-copy').copy;

/** These tell what somebody is, or bring cards that the rules build. */
const TAGS_WITHOUT_CARDS = ['hollow_wicker_basket', 'six_eyes', 'gorvash_revenant', 'trial', 'jackpot'];
/**
 * A tag becomes a family if cards are wanted for it, if it is a special hand tag or if somebody of
 * the roster carries it. Tags borne only by fighters outside the roster do not count.
 */
const FAMILIES = distinct([
  ...Object.keys(WANTED_CARDS),
  ...SPECIAL_HAND_TAGS,
  ...characters.filter(({ id }) => roster.includes(id)).flatMap(({ cardTags }) => cardTags),
]).filter((tag) => !TAGS_WITHOUT_CARDS.includes(tag));

// Needed by whatever asks for a fighter or a built-in action, so such calls belong inside tests
// and not at module level.
beforeEach(loadShippedDuel);

test('cards.json is what the families in cards/ say', async () => {
  const written = await writeCardsDocument();
  expect(written.faults).toEqual([]);
  // Compared to a boolean first, so a mismatch prints the hint and not the difference between two
  // long documents.
  expect(written.text === text('battle/cards'), 'run `npm run cards`').toBe(true);
});

test.each(FAMILIES)('the family %s has its cards, and they are sound', (family) => {
  // A card belongs to the family of its first match tag; further tags do not make it count twice.
  const own = cards.filter(({ matchTags }) => matchTags[0] === family);
  // Each wish is looked up by itself, so one card may answer several of them.
  const missing = (WANTED_CARDS[family] ?? []).filter((wanted) => !own.some((card) => answers(card, wanted)));
  // At least one card of the family must be open to everybody. `some` is false for an empty list,
  // so a family without cards gets that fault too.
  expectNone([
    ...(own.some(({ exclusive }) => exclusive.characters.length === 0)
      ? []
      : ['write a card for all who hold the tag']),
    ...missing.map((wanted) => `write ${describeWanted(wanted)}`),
    ...own.flatMap((card) =>
      CARD_FAULTS.filter(([, has]) => has(card)).map(([fault]) => `${card.id}: ${fault}`),
    ),
  ]);
});

test.each(roster)('the fighter %s has a hand of his own', (id) => {
  const hand = handOf(id);
  // A card also counts as hurting when the unit it summons does damage, even if its own effect
  // does none.
  const hurting = hand.filter(({ effect, summon }) => effect.damage > 0 || (summon.unit?.damage ?? 0) > 0);
  // Hands made up of blood cards alone may be alike. `every` is true for an empty hand as well, so
  // that one is told off for its size and not for its twins.
  const isBlood = hand.every(({ matchTags }) => matchTags[0] === 'blood_manipulation');
  const twins = isBlood ? [] : roster.filter((other) => other !== id && idsOf(handOf(other)) === idsOf(hand));
  // A name is reported from its second place on: in [a, b, a] the last `a` has index 2 but is
  // first found at 0, which gives one fault.
  const names = hand.map(({ name }) => name);
  expectNone([
    ...(hand.length < 5 ? [`has ${hand.length} cards, needs 5`] : []),
    ...(hurting.length < 2 ? [`has ${hurting.length} cards that do damage, needs 2`] : []),
    ...twins.map((twin) => `has the same cards as ${twin}: give one of them a card with \`only\``),
    ...names
      .filter((name, place) => names.indexOf(name) < place)
      .map((name) => `holds two cards named ${name}`),
  ]);
});

test('there are cards enough, and five of blood', () => {
  // The five is exact, while the total below is only a minimum.
  expect(cards.filter(({ matchTags }) => matchTags[0] === 'blood_manipulation')).toHaveLength(5);
  expect(cards.length).toBeGreaterThanOrEqual(380);
});

// The lists come as functions, so the documents are searched when the test runs. Two of them are
// searched as raw text, which finds ids at any depth; the optional space in the first pattern
// allows for either way of writing JSON.
test.each<[string, () => string[]]>([
  [
    'injection',
    () =>
      [...text('battle/runtime/character-card-rules').matchAll(/"actionId": ?"(\w+)"/g)].map(
        ([, id = '']) => id,
      ),
  ],
  ['source action rule', () => Object.keys(read('battle/runtime/character-card-rules').sourceActionRules)],
  [
    'mechanic',
    () =>
      read('battle/runtime/mechanic-templates').mechanics.flatMap(
        ({ actionIds }: { actionIds: string[] }) => actionIds,
      ),
  ],
  [
    'special ability',
    () => [...text('battle/special-abilities').matchAll(/"(card_\w+)"/g)].map(([, id = '']) => id),
  ],
])('every %s names a card or a built-in action', (_, listNamed) => {
  // A rule may name a card by its card id or by its action id; both count as known.
  const known = [...builtInIds(), ...cards.flatMap(({ id, actionId }) => [id, actionId])];
  // A document that changed its shape would yield no names, and the check after this one would
  // then pass without testing anything.
  expect(listNamed()).not.toEqual([]);
  expectNone(
    distinct(listNamed())
      .filter((id) => !known.includes(id))
      .map((id) => `write ${id}`),
  );
});

/**
 * Here and in the list below the patterns carry no `g` flag. With it, `test` would remember its
 * last position and miss words on the next card.
 */
const THROWN = /[解捌苍赫茈]|斩击|远程|远距|投射|射出|光束|吸引|范围|必中|式神|slash|area|aoe|blue|red|beam/;

/** Words by which a rule takes a card for another family's, and refuses it or rewrites it. */
const RESERVED_WORDS: readonly [RegExp, families: RegExp][] = [
  [/星之怒|star_rage/, /^star_rage$/],
  [/黑鸟操术|乌羽/, /^black_bird_manipulation$/],
  [/投射术式|投射咒法/, /^projection_sorcery$/],
  [/真-?纯爱大炮|伊斯蜜武库|ysmeer_arsenal/, /^copy$|^calvenne_/],
  [/[苍赫茈捌]/, /limitless$|^shrine$/],
];

/**
 * Pairs of a message and a check that is true when the card is at fault. The checks use helpers
 * defined further down, which works because they first run inside a test. In the length of a name,
 * 奎隆伊斯蜜完全显现 is left out: with three more characters it counts as 3, not 12. The picture is what
 * stands before the first 。 of the summary: a digit in it is a fault, one after it is not.
 */
const CARD_FAULTS: readonly [fault: string, has: (card: Card) => boolean][] = [
  [
    'a word of the trial or the jackpot in id, name or tags keeps it from being dealt',
    (card) => isRuleTrialCardLike(card) || isJackpotSubPhaseCardLike(card),
  ],
  [
    'holds a word that is reserved for another family',
    (card) =>
      RESERVED_WORDS.some(
        ([words, families]) => words.test(wordsOf(card)) && !families.test(card.matchTags[0] ?? ''),
      ),
  ],
  ['takes the id of a built-in action', ({ actionId = '' }) => builtInIds().includes(actionId)],
  [
    'its name is not that of card-copy.json',
    ({ actionId, name }) => faces.some((face) => face.actionId === actionId && face.displayName !== name),
  ],
  [
    'its name must have 1 to 8 characters',
    ({ name }) => name.length < 1 || name.replace('奎隆伊斯蜜完全显现', '').length > 8,
  ],
  ['its summary must have 12 to 70 characters', ({ summary }) => summary.length < 12 || summary.length > 70],
  ['its picture must be one sentence without a digit', ({ summary }) => !/^[^。\d]+。(?!」)/.test(summary)],
  [
    'another card has its summary',
    (card) => cards.some((other) => other !== card && other.summary === card.summary),
  ],
  [
    'names a counter that does not exist',
    (card) => sharedCountersOf(card).some((address) => !COUNTER_DEFINITIONS[address]),
  ],
  [
    'names a tactical resource that does not exist',
    ({ effect: { special } }) =>
      special.tacticalResourceKind !== undefined &&
      !normalizeTacticalHumanResourceKind(special.tacticalResourceKind),
  ],
  [
    'is kept for a fighter who does not exist',
    ({ exclusive }) => exclusive.characters.some((id) => !characters.some((one) => one.id === id)),
  ],
  [
    "is one of 布伦沃's blows, but says a word after which no 黑闪 can come of it",
    (card) =>
      card.scaling.source === '攻击' &&
      /^tahlix_/.test(card.matchTags[0] ?? '') &&
      THROWN.test(wordsOf(card)),
  ],
  [
    'costs cursed energy that its holder does not have',
    ({ matchTags, cost }) => matchTags[0] === 'zero_ce_heavenly_restriction' && cost.ce > 0,
  ],
];

/** One fault a line, in full. */
function expectNone(faults: readonly string[]): void {
  // Fails once with the whole list, so everything amiss can be mended in one go. An empty list
  // passes.
  if (faults.length > 0) expect.fail(`\n${faults.map((fault) => `- ${fault}`).join('\n')}`);
}

/**
 * What a wish leaves out does not restrict: `type` falls back on the card's own and so equals it,
 * and missing tags or specials are empty lists.
 */
function answers(card: Card, { id, name, special = {}, tags = [], type = card.type }: Wanted): boolean {
  const holds = ([path, value]: [string, string | true]) => {
    // A dotted path is walked step by step from `effect.special`: `a.b` reads `a` and then `b`
    // inside it.
    const found = path.split('.').reduce<unknown>((inner, key) => recordOf(inner)[key], card.effect.special);
    // `true` asks for any value that is set, so 0, an empty string or nothing fails. A string must
    // be met exactly.
    return value === true ? Boolean(found) : found === value;
  };
  // A wish may give the card id or the action id. Its name may be a string, which must equal the
  // card's, or a pattern, which may match a part of it.
  return (
    (id === undefined || id === card.actionId || id === card.id) &&
    (name === undefined || (typeof name === 'string' ? name === card.name : name.test(card.name))) &&
    type === card.type &&
    tags.every((tag) => card.tags.includes(tag)) &&
    Object.entries(special).every(holds)
  );
}

function describeWanted(wanted: Wanted): string {
  // JSON would write a pattern as `{}`, so its source is put in: /斩/ becomes "with 斩".
  return JSON.stringify(wanted, (_, value) => (value instanceof RegExp ? `with ${value.source}` : value));
}

/**
 * Looking for twins asks for every other fighter's hand in each test, so a hand is worked out once
 * and kept for all of them. Callers share the array and must not change it.
 */
const hands = new Map<string, Card[]>();

/** The cards of his techniques and tools that his rules leave him; those of a constitution come on top. */
function handOf(id: string): Card[] {
  const known = hands.get(id);
  if (known) return known;
  const profile = fighter(id);
  // The battle id may differ from the roster id. If no character has it, the search goes on with
  // the roster id alone.
  const character = characters.find((one) => one.id === profile.battleCharacterId) ?? { id };
  const denied = getCharacterRuleAllowDeny(
    buildDuelCharacterCardProfile({ characterCardProfile: profile }),
  ).forceDenySourceActionIds;
  const held = getBattleCardCandidates({ cards }, character, { includeDomainContext: true }).map(
    (card) => card.id,
  );
  // Filtering `cards` puts each hand in the order of the document, whatever order the candidates
  // came in. Denials name actions, so the action id is compared, and the card id only where there
  // is none.
  const hand = cards.filter((card) => held.includes(card.id) && !denied.includes(card.actionId ?? card.id));
  hands.set(id, hand);
  return hand;
}

/**
 * Two hands are compared as strings, which works because `handOf` keeps them in one common order.
 */
const idsOf = (hand: readonly Card[]): string => hand.map(({ id }) => id).join();
/**
 * The id is among the words, so a reserved word hidden in it is found too. The spaces keep words
 * from forming across two texts.
 */
const wordsOf = ({ id, name, summary, tags }: Card): string => [id, name, summary, ...tags].join(' ');

const domains: BattleDomain[] = read('battle/domains').domains;

/**
 * Joins the base templates with what owners and opponents can do in a domain, and one id that is
 * added by hand. It is built anew at each call, so it follows what the duel has loaded.
 */
function builtInIds(): string[] {
  const domainActions = domains.flatMap(({ actions, opponentActions = [] }) => [
    ...actions,
    ...opponentActions,
  ]);
  return [...[...getBaseActionTemplates(), ...domainActions].map(({ id }) => id), 'blimmerath_tuning_ritual'];
}

/**
 * Gathers counter addresses from atomic effects and from the disaster kind; tactical kinds have a
 * check of their own. An effect with a namespace but no `counterId` yields `namespace:undefined`,
 * which is looked up like any other address.
 */
function sharedCountersOf({ effect: { special } }: Card): string[] {
  const { atomicEffects, disasterResourceKind: disaster } = special;
  return [
    ...normalizeAtomicEffects(atomicEffects).flatMap(({ params }) =>
      params.namespace ? [`${params.namespace}:${params.counterId}`] : [],
    ),
    ...(disaster ? [`disaster:${disaster}`] : []),
  ];
}
