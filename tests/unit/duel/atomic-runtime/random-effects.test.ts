// Players and an AI write these effects. `WRITTEN_CARDS=10000 npx vitest run random-effects` is the long run.
import { expect, it } from 'vitest';
import { deepFreeze } from '../../../../game/base/json.ts';
import { type Random, randomInt, randomPick, seededRandom } from '../../../../game/base/random.ts';
import {
  ATOMIC_TARGETS,
  ATOMIC_TOOL_IDS,
  ATOMIC_TRIGGERS,
} from '../../../../game/duel/atomic-effects/tools.ts';
import { defineCardCounters } from '../../../../game/duel/atomic-runtime/card-counters.ts';
import {
  getActiveDuelEvasionStatusBonus,
  getActiveDuelHitRateStatusModifier,
  getActiveDuelIncomingHpStatusScale,
  getActiveDuelOutgoingStatusScale,
} from '../../../../game/duel/field/status-scales.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import { applyDuelSummonAssist } from '../../../../game/duel/summons/assist.ts';
import {
  applyDuelSummonUpkeep,
  cleanupExpiredDuelBattlefieldUnits,
} from '../../../../game/duel/summons/upkeep.ts';
import { newBattle, newFighter } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';
import { cardWith, play } from './play.ts';

loadShippedDuel();

/**
 * The default of 1500 cards makes 30 battles, and 10000 makes 200. A number that 50 does not
 * divide is rounded up to a whole battle by the loop: 120 gives 2.4, hence 3 battles.
 */
const CARDS_PER_BATTLE = 50;
const BATTLES = Number(process.env.WRITTEN_CARDS ?? 1500) / CARDS_PER_BATTLE;

/**
 * Besides plain values these hold what breaks arithmetic: numbers that overflow when doubled, one
 * too small for full precision, NaN, infinity and a number written as text.
 */
const NUMBERS = [0, 1, 2, -1, 0.5, 7, 1e308, -1e308, 1e-320, Number.NaN, Number.POSITIVE_INFINITY, '3'];
/**
 * Two of these names already exist on every plain object, so a careless lookup finds something
 * that nobody stored.
 */
const NAMES = ['a', 'b', '__proto__', 'constructor', ' ', 'limitless'];
/**
 * The last object throws a TypeError when it is turned into a string or a number, since neither of
 * its conversion members can be called.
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
    'amount value ratio rounds max multiplier offset perCounter minimum maximum flat threshold priority damage',
    NUMBERS,
  ],
  ['durationRounds delayRounds activationDelayRounds expiresAfterRounds sourceAExponent growthBase', NUMBERS],
  [
    'maxHp attack defense hpDelta attackDelta maintenanceCeCost outgoingScale incomingHpScale evasionBonus',
    NUMBERS,
  ],
  ['counterId namespace statusId slotId timerId summonId cardId uniqueKey label tags clearStatusIds', NAMES],
  ['source sourceA sourceB growthSource', SOURCES],
  ['resource', ['hp', 'ce', 'stability', 'domainLoad']],
  ['basis mode stacking', ['max', 'current', 'multiply', 'add']],
  ['field', ['damage', 'costCe', 'block', 'value', 'outgoingScale', 'incomingHpScale', 'hitRateModifier']],
  ['scheduledTool', TOOLS],
];

/**
 * Builds one effect from the seeded generator alone, so a failing seed can be replayed. Rubbish
 * may replace a value, a whole parameter set or the effect itself, so the runtime can receive null
 * where it expects an object.
 */
function writeEffect(random: Random): unknown {
  // A sensible value is drawn in 85% of cases. Otherwise the draw is from RUBBISH, which contains
  // sensible values too.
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
 * Uses the JSON replacer as a walker over every nested member. The check has to happen there,
 * because JSON would silently write NaN and infinity as null. Returning undefined keeps the walk
 * out of the members that hold effects as written.
 */
function expectFinite(value: unknown, where: string): void {
  JSON.stringify(value, (key, member) => {
    if (typeof member === 'number' && !Number.isFinite(member))
      throw new Error(`${key} is ${member} in ${where}`);
    // What waits for the end of the turn is kept as it was written.
    return ['turnEndEffects', 'effectTools', 'customHandCards'].includes(key) ? undefined : member;
  });
}

it('survives whatever is written, and keeps every number of the battle sound', { timeout: 120_000 }, () => {
  // Compared again at the end, so an effect that writes through a name such as `__proto__` onto
  // the shared prototype is noticed.
  const prototypeKeys = Object.getOwnPropertyNames(Object.prototype);
  let played = 0;
  for (let seed = 0; seed < BATTLES; seed += 1) {
    const random = seededRandom(seed);
    // The cards are frozen in depth, so a runtime that writes to a card throws instead of quietly
    // changing the author's data.
    const cards = Array.from({ length: CARDS_PER_BATTLE }, () =>
      deepFreeze(
        cardWith(
          Array.from({ length: randomInt(random, 1, 8) }, () => writeEffect(random)),
          { damage: 10 },
        ),
      ),
    );
    const left = newFighter('left', { specialHandTags: ['limitless'] });
    // The profile gets shallow copies: their top level can be written, while the effects inside
    // stay frozen.
    left.characterCardProfile.customHandCards = cards.map((card) => ({ ...card }));
    const battle = newBattle({ left });
    defineCardCounters(battle);

    for (const [place, card] of cards.entries()) {
      // Four cards share a round and the sides alternate, so each side acts twice in a round.
      // Places 0 to 3 are round 0, and place 49 falls in round 12.
      battle.round = Math.floor(place / 4);
      const { actor, opponent } = getDuelSideResources(battle, place % 2 ? 'right' : 'left');
      // Expired units leave before upkeep, so none of them is charged or maintained for this card.
      cleanupExpiredDuelBattlefieldUnits(battle);
      applyDuelSummonUpkeep(actor, battle);
      const { action, effects, runtime } = play(battle, card, { side: actor.side, missed: random() < 0.3 });
      applyDuelSummonAssist(actor, opponent, battle);
      if (!runtime.blocked) played += 1;

      // These are computed on reading and not stored in the battle, so they have to be gathered
      // for the check.
      const modifiers = [
        getActiveDuelOutgoingStatusScale,
        getActiveDuelIncomingHpStatusScale,
        getActiveDuelEvasionStatusBonus,
        getActiveDuelHitRateStatusModifier,
      ].map((read) => read(actor, battle));
      expectFinite({ battle, action, effects, modifiers }, `card ${place} of seed ${seed}`);
      // Stability runs from 0 to 1, so it is multiplied by 100 to share the range of HP and CE.
      // NaN fails both comparisons.
      for (const { hp, ce, stability } of [actor, opponent])
        expect(
          [hp, ce, stability * 100].every((value) => value >= 0 && value <= 100),
          `seed ${seed}`,
        ).toBe(true);
    }
  }
  // Without this the test could pass while nearly every card was blocked. At the default size more
  // than 750 of the 1500 must run.
  expect(played).toBeGreaterThan((BATTLES * CARDS_PER_BATTLE) / 2);
  expect(Object.getOwnPropertyNames(Object.prototype)).toEqual(prototypeKeys);
});
