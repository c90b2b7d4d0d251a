// Players and an AI write these effects. They come in by a character's card and go the way of every card: pool,
// gate, settlement, and whole rounds. `WRITTEN_CARDS=10000 npx vitest run random-effects` is the long run.
import { expect, it } from 'vitest';
import { deepFreeze } from '../../game/base/json.ts';
import { type Random, randomInt, randomPick, seededRandom } from '../../game/base/random.ts';
import { ATOMIC_TARGETS, ATOMIC_TOOL_IDS, ATOMIC_TRIGGERS } from '../../game/duel/atomic-effects/tools.ts';
import { pickDuelCpuHandActions } from '../../game/duel/cpu/pick.ts';
import { readDuelCharacterCard } from '../../game/duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../game/duel/fighters/evaluation/evaluate.ts';
import { runDuelRound } from '../../game/duel/round/solo-round.ts';
import { applyDuelActionEffect } from '../../game/duel/settlement/settle.ts';
import { DUEL_SIDES, type DuelBattle } from '../../game/duel/types.ts';
import { seat } from '../unit/duel/gates/seat.ts';
import { startDuel } from '../unit/duel/round/duel.ts';
import { loadShippedDuel, shippedCard } from '../unit/duel/shipped.ts';

loadShippedDuel();

const CARDS_PER_AUTHOR = 20;
/**
 * Two authors with 20 cards each make 40 cards a battle, so 400 cards give 10 battles and 10000
 * give 250.
 */
const BATTLES = Number(process.env.WRITTEN_CARDS ?? 400) / (2 * CARDS_PER_AUTHOR);

/**
 * 1e308 lies close to the largest double, so doubling it gives Infinity; 1e-320 is so small that
 * dividing 1 by it does the same; '3' is text where a number is expected.
 */
const NUMBERS = [0, 1, 2, -1, 0.5, 7, 1e308, -1e308, 1e-320, Number.NaN, Number.POSITIVE_INFINITY, '3'];
/**
 * Plain objects inherit `__proto__` and `constructor`, so a lookup by such a name can find
 * something that was not stored.
 */
const NAMES = ['a', 'b', '__proto__', 'constructor', ' ', 'limitless'];
/**
 * The last entry can be turned into neither text nor number: JavaScript throws a TypeError when it
 * tries.
 */
const RUBBISH: unknown[] = [
  ...NUMBERS,
  ...NAMES,
  null,
  true,
  false,
  [],
  [[]],
  {},
  { toString: 1, valueOf: 1 },
];
const SOURCES = [
  'round',
  'self.ce',
  'self.hpRatio',
  'counter',
  'counter:__proto__',
  'opponent',
  'selection.count',
];
const TOOLS = [...ATOMIC_TOOL_IDS, 'bind_counter_modifier', 'unheard_of', 'constructor'];

/** Which parameters, and what makes sense in them. */
const PARAMETERS: readonly (readonly [string, readonly unknown[]])[] = [
  [
    'amount value ratio rounds max multiplier offset perCounter minimum maximum flat threshold priority damage delta',
    NUMBERS,
  ],
  ['durationRounds delayRounds activationDelayRounds expiresAfterRounds sourceAExponent growthBase', NUMBERS],
  [
    'maxHp attack defense hpDelta attackDelta maintenanceCeCost outgoingScale incomingHpScale evasionBonus',
    NUMBERS,
  ],
  ['counterId namespace statusId slotId timerId summonId uniqueKey label tags clearStatusIds', NAMES],
  ['source sourceA sourceB growthSource', SOURCES],
  ['resource', ['hp', 'ce', 'stability', 'domainLoad', 'incomingHpReductionCap']],
  ['basis mode stacking', ['max', 'current', 'multiply', 'add']],
  ['field', ['damage', 'costCe', 'block', 'value', 'outgoingScale', 'incomingHpScale', 'hitRateModifier']],
  ['scheduledTool', TOOLS],
  ['stage', ['outgoing', 'cardOutput', 'incomingHp', 'evasion', 'hitRate', 'domainLoad', 'rangeAdjustment']],
  ['family scope policy', ['melee', 'all-enemies', 'target-defense-only', '__proto__']],
  ['cardId replacementCardId', ['card_transfigured_swarm', 'card_spatial_blue_resource', 'written_1']],
];

/**
 * Each member is drawn through `any`, and so is the finished effect: about 15 times in 100 a value
 * is replaced by rubbish, at whatever level. `any` picks from a list, so a single sensible value
 * is wrapped in one. The order of the draws decides what a seed writes.
 */
function writeEffect(random: Random): unknown {
  const any = (sensible: readonly unknown[]) => randomPick(random, random() < 0.85 ? sensible : RUBBISH);
  const params = () =>
    Object.fromEntries(
      PARAMETERS.flatMap(([names, values]) =>
        names
          .split(' ')
          .filter(() => random() < 0.6)
          .map((name) => [name, any(values)]),
      ),
    );
  const when = random() < 0.2 ? [any([params()])] : [];
  return any([
    {
      id: any(NAMES),
      tool: any(TOOLS),
      trigger: any(ATOMIC_TRIGGERS),
      target: any(ATOMIC_TARGETS),
      when: any([when]),
      params: any([params()]),
    },
  ]);
}

/**
 * The id follows from the place, and `playEveryCard` asks for cards by it. `written_1` also stands
 * among the card ids in PARAMETERS, so an effect can point at a card of this kind.
 */
function writeCard(effects: unknown[], place: number, random: Random): unknown {
  const { scaling, accuracy } = shippedCard('card_divergent_fist_delay');
  const card = { id: `written_${place}`, name: '试', type: 'attack', cost: { ce: 5 }, contexts: ['normal'] };
  // Only with a scaling is it a battle card, whose effects stand among its special fields.
  return random() < 0.8
    ? { ...card, scaling, accuracy, effect: { damage: 10, special: { atomicEffects: effects } } }
    : { ...card, effect: { damage: 10 }, effectTools: effects };
}

function startBetweenAuthors(seed: number, writeEffects: (random: Random) => unknown[]): DuelBattle {
  const random = seededRandom(seed);
  const author = (characterId: string) => {
    const customHandCards = Array.from({ length: CARDS_PER_AUTHOR }, (_, place) =>
      writeCard(writeEffects(random), place, random),
    );
    // Frozen in depth, so that reading or evaluating throws if it writes to the card it was given.
    const card = deepFreeze({ characterId, name: characterId, customDuel: true, customHandCards });
    return evaluateDuelCharacterCard(readDuelCharacterCard(card));
  };
  return startDuel({ left: author('one'), right: author('other'), seed: `seed ${seed}` });
}

/** These hold effects as they were written, or cards that do. */
const AS_WRITTEN = new Set(['params', 'when', 'atomicEffects', 'effectTools', 'customHandCards']);

/**
 * Walks through the value and throws with the path to the first number that is NaN or infinite.
 * `seen` is shared by the whole walk, so cycles end and an object reached twice is checked once.
 * The contents of a Map or Set are not entered, since `Object.entries` does not list them.
 */
function expectFinite(value: unknown, path: string, seen = new Set<unknown>()): void {
  if (typeof value === 'number' && !Number.isFinite(value)) throw new Error(`${path} is ${value}`);
  if (typeof value !== 'object' || value === null || seen.has(value)) return;
  seen.add(value);
  for (const [key, member] of Object.entries(value))
    if (!AS_WRITTEN.has(key)) expectFinite(member, `${path}.${key}`, seen);
}

function expectInBounds({ seed, resourceState: { p1, p2 } }: DuelBattle): void {
  for (const { hp, maxHp, ce, maxCe, stability } of [p1, p2])
    for (const share of [hp / maxHp, ce / maxCe, stability])
      if (!(share >= 0 && share <= 1)) throw new Error(`${seed}: ${hp} HP, ${ce} CE, stability ${stability}`);
}

/** Both sides play whatever the gate lets through, and are put back on their feet after each card. */
function playEveryCard(battle: DuelBattle): number {
  let played = 0;
  const seats = DUEL_SIDES.map((side) => seat(battle, side));
  const pools = seats.map(({ pool }) => pool().filter(({ customDuelCard }) => customDuelCard));
  // However absurd its effects, each written card has to reach the pool of its owner.
  expect(pools.map(({ length }) => length)).toEqual([CARDS_PER_AUTHOR, CARDS_PER_AUTHOR]);
  for (let place = 0; place < CARDS_PER_AUTHOR; place += 1) {
    // Cards 0 to 2 fall into round 0, 3 to 5 into round 1, and the last, 19, into round 6.
    // `selectedLast` below marks the third of a round.
    battle.round = Math.floor(place / 3);
    for (const { actor, opponent, offered } of seats) {
      // Comes before the card is offered, so that neither wounds nor spent CE from earlier cards
      // decide whether it is available.
      Object.assign(actor, { hp: actor.maxHp, ce: actor.maxCe });
      const card = offered(`written_${place}`);
      expectFinite(card, `${battle.seed}: ${card.id}`);
      if (!card.available) continue;
      const outcome = applyDuelActionEffect(
        { ...card, selectedLast: place % 3 === 2 },
        actor,
        opponent,
        battle,
      );
      if (!outcome.blocked) played += 1;
      expectFinite(outcome, `${battle.seed}: outcome of ${card.id}`);
      expectInBounds(battle);
    }
  }
  expectFinite(battle, battle.seed);
  return played;
}

const anyEffects = (random: Random) =>
  Array.from({ length: randomInt(random, 1, 8) }, () => writeEffect(random));

it('settles whatever is written, and keeps every number of the battle sound', () => {
  // Taken before the first battle. An effect that writes through `__proto__` could leave a new
  // name on the prototype that plain objects share.
  const prototypeKeys = Object.getOwnPropertyNames(Object.prototype);
  let played = 0;
  for (let seed = 0; seed < BATTLES; seed += 1)
    played += playEveryCard(startBetweenAuthors(seed, anyEffects));
  // With 10 battles, more than 120 of the 400 cards have to be played. Otherwise the gate could
  // refuse nearly everything and the test would still pass.
  expect(played).toBeGreaterThan(BATTLES * CARDS_PER_AUTHOR * 0.6);
  expect(Object.getOwnPropertyNames(Object.prototype)).toEqual(prototypeKeys);
});

it('deals such cards, plans with them and plays the duel to its end', () => {
  for (let seed = 0; seed < BATTLES / 2; seed += 1) {
    const battle = startBetweenAuthors(seed, anyEffects);
    // The limit of 200 rounds stops a duel that finds no end, and the check of `resolved` then
    // fails with its seed.
    for (let round = 0; round < 200 && !battle.resolved; round += 1) {
      // The pick for p1 is thrown away: the call is there to plan with such cards, and the checks
      // after it would show a spoiled battle.
      pickDuelCpuHandActions(battle.resourceState.p1, battle.resourceState.p2, battle);
      runDuelRound(battle);
      expectInBounds(battle);
    }
    expect(battle.resolved, battle.seed).toBe(true);
    expectFinite(battle, battle.seed);
  }
});

// Chance seldom writes the same absurdity twelve times on every card.
it.each([
  ['modify_scale', { stage: 'cardOutput', stacking: 'multiply' }],
  ['modify_scale', { stage: 'outgoing', stacking: 'multiply' }],
  ['modify_scale', { stage: 'incomingHp', stacking: 'multiply' }],
  ['modify_scale', { stage: 'evasion' }],
  ['modify_weight', { family: 'melee' }],
  ['adjust_action_resource', { resource: 'incomingHpReductionCap' }],
  ['add_status', { rounds: 99 }],
  ['modify_damage', {}],
])('bears %s piled up beyond all numbers: %o', (tool, params) => {
  // Two of these added already exceed the largest double and become Infinity, and twelve effects
  // stand on every card.
  const huge = { value: 1e308, delta: 1e308, amount: 1e308, multiplier: 1e308 };
  const scales = { outgoingScale: 1e308, incomingHpScale: 1e308 };
  // The row's own parameters are spread last and so win over the huge ones.
  const pile = (random: Random) =>
    Array.from({ length: 12 }, () => ({
      id: `${random()}`,
      tool,
      params: { ...huge, ...scales, ...params },
    }));
  // All 40 cards of both sides: here no refusal and no block is allowed.
  expect(playEveryCard(startBetweenAuthors(1, pile))).toBe(2 * CARDS_PER_AUTHOR);
});
