// Thousands of short fights in which anything may be written anywhere. No number may leave its bounds, and a
// fight taken up from a snapshot goes on as if nothing had happened.
import { beforeEach, expect, test } from 'vitest';
import { copyJson } from '../../game/base/json.ts';
import { type Random, randomInt, randomPick, seededRandom } from '../../game/base/random.ts';
import { registerCustomCounter } from '../../game/duel/counters/definitions.ts';
import {
  adjustCounter,
  consumeCounter,
  listCounters,
  readCounter,
  restoreCounterState,
  setCounter,
  snapshotCounterState,
} from '../../game/duel/counters/state.ts';
import { duelResource } from '../../game/duel/facades/resource.ts';
import { applyActionPatch } from '../../game/duel/mechanism-scripts/apply.ts';
import { clampDuelResource, initializeDuelResourceState } from '../../game/duel/resources/resource.ts';
import { triggerDuelDomainMeltdown, updateDuelDomainLoad } from '../../game/duel/round/domain-load.ts';
import { applyDuelRoundResourceRegen } from '../../game/duel/round/upkeep.ts';
import { resolveInitiativeContest } from '../../game/duel/tactics/initiative.ts';
import { DUEL_SIDES, type DuelBattle, type DuelResource } from '../../game/duel/types.ts';
import { newBattle, newFighter } from '../unit/duel/battle.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

/**
 * Each fight is played once in one go and once with a break, so this makes 280,000 steps.
 */
const FIGHTS = 10_000;
const STEPS = 14;

beforeEach(() => {
  loadShippedDuel();
  // Every fighter is allowed a domain, so the domain steps are not turned away for lack of access.
  duelResource.registerDependencies({
    hasDuelDomainAccess: () => true,
    applyDuelDomainProfileOnActivation: () => null,
  });
  // Its bounds are the wrong way round and its start is infinite. No value lies between 7 and -3,
  // so findFault would report this counter unless registration or storage puts the bounds in
  // order.
  registerCustomCounter('custom', 'backwards', { min: 7, max: -3, initial: Number.POSITIVE_INFINITY });
});

/** Few, so that they meet again. */
const addresses = [
  ['blood_manipulation', 'blood'],
  ['star_rage', 'virtual_mass'],
  ['custom', 'backwards'],
  ['__proto__', 'toString'],
  ['constructor', '__proto__'],
] as const;
const wild: readonly unknown[] = [
  1,
  3,
  -2,
  0.5,
  1e308,
  -1e308,
  Number.NaN,
  1 / 0,
  '7',
  'many',
  null,
  {},
  'all',
];
const bodies = ['星浆体', '天与咒缚（肉体强化型）', '咒灵之躯', 'star_rage', 'mythical_beast_amber'];

/**
 * All chance comes from the generator handed in, so two calls with fresh generators of one seed
 * give equal battles. The comparison in the test rests on that.
 */
function startFight(random: Random): DuelBattle {
  const fighter = () =>
    newFighter('left', {
      name: '岚',
      raw: {
        ...newFighter('left').raw,
        cursedEnergyScore: randomInt(random, 0, 12),
        bodyScore: randomInt(random, 0, 12),
      },
      traits: [randomPick(random, bodies) ?? ''],
    });
  const battle = newBattle({ left: fighter(), right: fighter() });
  battle.resourceState = initializeDuelResourceState(battle);
  return battle;
}

type Step = (battle: DuelBattle, actor: DuelResource, opponent: DuelResource, random: Random) => unknown;

const pickWild = (random: Random): unknown => randomPick(random, wild);
/**
 * `Number` turns '7' into 7 and null into 0, while 'many', 'all' and {} become NaN. The type is
 * satisfied, but the value may still be anything but usable.
 */
const pickNumber = (random: Random): number => Number(pickWild(random));

const changeCounter: Step = (battle, { side }, _opponent, random) => {
  const [namespace, counterId] = randomPick(random, addresses) ?? addresses[0];
  const change = randomPick(random, [setCounter, adjustCounter, consumeCounter]);
  const options = {
    allowPartial: random() < 0.5,
    roundScoped: random() < 0.2,
    ...(random() < 0.4 && { activationDelayRounds: pickNumber(random), durationRounds: pickNumber(random) }),
  };
  // The reading is returned because the answers of both runs are compared, not only their final
  // states.
  change?.(battle, side, namespace, counterId, pickNumber(random), options);
  return readCounter(battle, side, namespace, counterId);
};

/** Whatever a rule may do to the two sides, with numbers that no rule should hand it. */
const steps: readonly Step[] = [
  changeCounter,
  changeCounter,
  changeCounter,
  (battle, actor, opponent, random) => {
    // STATUS_IDS is declared further down; that works because this body runs only after the module
    // has been evaluated.
    const status = { id: randomPick(random, STATUS_IDS), rounds: pickWild(random), value: pickWild(random) };
    const actionPatch = { damageAdd: pickWild(random), damageMultiplier: pickWild(random) };
    const specialMechanism = { actorStatus: [status], opponentStatus: [status], actionPatch };
    return applyActionPatch(
      { id: 'card', damage: pickNumber(random), specialMechanism },
      actor,
      opponent,
      battle,
    ).action.damage;
  },
  (_battle, actor, _opponent, random) => {
    // These writes go past every rule and can leave NaN or infinity in the resource. The clamp at
    // the end of the step has to bring it back within bounds.
    actor.hp += pickNumber(random);
    actor.ce -= pickNumber(random);
    if (random() < 0.3) actor.temporaryHpOverCap = randomInt(random, 0, 40);
    clampDuelResource(actor);
  },
  (battle, actor, opponent, random) =>
    updateDuelDomainLoad(actor, opponent, { battle, domainEvent: random() < 0.7 }),
  (battle, actor) => triggerDuelDomainMeltdown(actor, battle),
  (battle, _actor, _opponent, random) =>
    resolveInitiativeContest(battle, pickNumber(random), pickNumber(random), random()),
  (battle, actor, opponent) => {
    // The round moves on before the upkeep, so both sides regenerate in the new round.
    battle.round += 1;
    return [actor, opponent].map((side) => applyDuelRoundResourceRegen(side, battle));
  },
];
const STATUS_IDS = [
  'ceRegenBoost',
  'ceRegenInterference',
  'jackpotStateCandidate',
  'mythicalBeastAmber',
  'domainScriptPendingDamage',
];

/** What each of the steps answered. */
function fight(battle: DuelBattle, seed: string, from: number, to: number): unknown[] {
  const answers: unknown[] = [];
  for (let step = from; step < to; step += 1) {
    // Each step has its own generator, made from the seed and its number. Step 9 thus draws the
    // same whether the fight ran through or was taken up at step 6, and no generator state has to
    // be saved.
    const random = seededRandom(`${seed}:${step}`);
    const state = battle.resourceState;
    const [actor, opponent] = random() < 0.5 ? [state.p1, state.p2] : [state.p2, state.p1];
    answers.push(randomPick(random, steps)?.(battle, actor, opponent, random));
  }
  return answers;
}

/** Where a value stands that it should not have; nothing when all is well. */
function findFault(battle: DuelBattle): string | undefined {
  for (const side of DUEL_SIDES) {
    const resource = side === 'left' ? battle.resourceState.p1 : battle.resourceState.p2;
    const { hp, maxHp, ce, maxCe, ceRegen, stability, domain, temporaryHpOverCap = 0 } = resource;
    // The conditions are written as the negation of what is right because every comparison with
    // NaN is false: `!(hp >= 0)` catches NaN, where `hp < 0` would let it through.
    if (!(hp >= 0 && hp <= maxHp + temporaryHpOverCap && Number.isFinite(maxHp))) return `${side} hp ${hp}`;
    // One sum checks both numbers, since it is finite only if neither is NaN or infinite.
    if (!(ce >= 0 && ce <= maxCe && Number.isFinite(maxCe + ceRegen))) return `${side} ce ${ce}`;
    if (!(stability >= 0 && stability <= 1)) return `${side} stability ${stability}`;
    if (!(domain.load >= 0 && domain.load < 1e6 && domain.meltdownRisk <= 1.5)) return `${side} domain`;
    // A status without a value or rounds counts as 1 for each, so a missing field is no fault.
    for (const { id, value = 1, rounds = 1 } of resource.statusEffects)
      if (!Number.isFinite(value) || !(rounds > 0)) return `${side} status ${id} ${value} ${rounds}`;
    for (const family of Object.values(battle.counterState?.sides[side] ?? {}))
      for (const { id, value, min, max, expiresRound } of Object.values(family))
        if (!(value >= min && value <= max && expiresRound <= 10_000))
          return `${side} counter ${id} ${value}`;
  }
  return undefined;
}

/** Counters aside, the whole battle; of the counters what the side can read. */
function tell(answers: readonly unknown[], battle: DuelBattle): string {
  // The stored form of the counters may differ after a restore without any difference in play, so
  // it is left out and the listed counters stand in for it.
  const { counterState: _stored, ...rest } = battle;
  // JSON writes NaN and infinity as null, so this text could hide them; findFault is what looks
  // for them.
  return JSON.stringify([answers, DUEL_SIDES.map((side) => listCounters(battle, side)), rest]);
}

test(`in ${FIGHTS} fights every number stays within its bounds, and any of them can be taken up again`, () => {
  const faults: string[] = [];
  // Five faults end the search, which keeps the failure message short.
  for (let number = 0; number < FIGHTS && faults.length < 5; number += 1) {
    const seed = `fight ${number}`;
    // Drawn from the seed as well, so a reported fight breaks at the same step when it is run
    // again.
    const pause = randomInt(seededRandom(seed), 0, STEPS);
    const battle = startFight(seededRandom(seed));
    const answers = fight(battle, seed, 0, STEPS);

    const paused = startFight(seededRandom(seed));
    const before = fight(paused, seed, 0, pause);
    const counters = copyJson(snapshotCounterState(paused));
    // The copied battle loses its counters before they are restored, so whatever it knows of them
    // afterwards comes from the snapshot alone.
    const restored = copyJson(paused);
    delete restored.counterState;
    restoreCounterState(restored, counters);
    const after = fight(restored, seed, pause, STEPS);

    const fault = findFault(battle);
    if (fault) faults.push(`${seed}: ${fault}`);
    else if (tell([...before, ...after], restored) !== tell(answers, battle))
      faults.push(`${seed}: goes on differently after step ${pause}`);
  }
  expect(faults).toEqual([]);
  // Some counter addresses are names such as `__proto__` and `constructor`. A careless write
  // through them would leave an enumerable key on the prototype that all plain objects share, and
  // it would show here.
  expect(Object.keys(Object.prototype)).toEqual([]);
});
