// The vocabulary of special abilities: who has one, when it runs, what it changes, and what is refused.

import { describe, expect, it } from 'vitest';
import type { JsonRecord } from '../../../../game/base/json.ts';
import { readCounter, setCounter } from '../../../../game/duel/counters/state.ts';
import { validateSpecialAbilityData } from '../../../../game/duel/special-abilities/document.ts';
import { runBattleSpecialEntry } from '../../../../game/duel/special-abilities/runtime.ts';
import type {
  SpecialEntryContext,
  SpecialEntryResult,
} from '../../../../game/duel/special-abilities/types.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { newBattle, newFighter, newProxy, newResource, newUnit } from '../battle.ts';

/**
 * Spread into operations and conditions as the counter's address. The namespace equals the tag
 * that `stage` gives its actor, so the ability owns the counter it touches.
 */
const counter = { namespace: 'test_family', counterId: 'sparks' };

/**
 * A left-side context whose actor carries the family tag and whose opponent does not. A new battle
 * is built on every call unless `changes` brings one, so tests that need a counter or status to
 * survive several runs must keep one context and pass it on.
 */
function stage(changes: Partial<SpecialEntryContext> = {}): SpecialEntryContext {
  return {
    abilities: [],
    battle: newBattle(),
    side: 'left',
    actor: newResource('left', { specialHandTags: ['test_family'] }),
    opponent: newResource('right'),
    ...changes,
  };
}

/** Runs one ability of the test family with these operations. */
function run(ops: JsonRecord[], context = stage(), when: JsonRecord[] = []): SpecialEntryResult {
  // The ability goes straight to the runner without `validateSpecialAbilityData`, so a malformed
  // operation or condition reaches the runtime and its own errors can be tested.
  const ability = {
    id: 'test_ability',
    ownerTags: ['test_family'],
    entries: [{ entry: 'turnStart', when, ops }],
  };
  return runBattleSpecialEntry('turnStart', { ...context, abilities: [ability] });
}

describe('an ability applies', () => {
  // The owner tag is written with capitals while the actor and the card carry it in lower case, so
  // a match also shows that case does not matter.
  const ability = (ops: JsonRecord[]) => [
    { id: 'a', ownerTags: ['Test_Family'], entries: [{ entry: 'unlock', when: [], ops }] },
  ];
  const stranger = newResource('left');
  const card = { id: 'card', tags: ['test_family'] };
  const note = [{ op: 'modifyWeight', family: 'melee', delta: 1 }];
  const spark = [{ op: 'modifyCounter', ...counter, delta: 1 }];
  // A card of the family is enough to run an operation such as a weight change, but not one that
  // writes a counter: that needs a real owner, by hand tag on the resources or, as in the last
  // row, by the fighter's profile.
  it.each<[string, JsonRecord[], Partial<SpecialEntryContext>, boolean]>([
    ['to its owner', note, {}, true],
    ['to nobody else', note, { actor: stranger }, false],
    ['to whoever plays a card of the family', note, { actor: stranger, card }, true],
    ['but keeps no counter for a stranger’s card', spark, { actor: stranger, card }, false],
    [
      'and keeps one for an owner known by profile',
      spark,
      { actor: stranger, battle: newBattle({ left: newFighter('left', { id: 'test_family' }) }) },
      true,
    ],
  ])('%s', (_, ops, changes, expected) => {
    const result = runBattleSpecialEntry('unlock', { ...stage(changes), abilities: ability(ops) });
    expect(result.matchedAbilities).toEqual(expected ? ['a'] : []);
  });
});

describe('a condition', () => {
  // Asks one condition by hanging it on a harmless weight change: if the ability matched, the
  // condition held.
  const holds = (condition: JsonRecord, changes: Partial<SpecialEntryContext> = {}): boolean =>
    run([{ op: 'modifyWeight' }], stage(changes), [condition]).matchedAbilities.length > 0;
  const card: DuelAction = {
    id: 'card_1',
    tags: ['Fire'],
    matchTags: ['storm'],
    requirements: { minFrame: 3 },
    effects: { activateDomain: true },
    blackBirdSpec: { effect: 'dive' },
  };
  // The status has 0 rounds left and still counts as present, because the conditions look for its
  // id.
  const bleeding = newResource('right', { statusEffects: [{ id: 'bleeding', rounds: 0 }] });

  // Matching is looser than equality in places: `area` is found inside `technique_area`, tags
  // ignore case, and `storm` is found although it stands only in `matchTags`. A requirement given
  // as a bare string is answered with false instead of an error, and a `star_rage` tag alone is
  // enough for `hasStarRageSpec`.
  it.each<[JsonRecord, Partial<SpecialEntryContext>, boolean]>([
    [{ hasPlayedThisTurn: 'card_1' }, { selectedCardIds: ['card_1'] }, true],
    [{ opponentHasStatus: 'bleeding' }, { opponent: bleeding }, true],
    [{ opponentMissingStatus: 'bleeding' }, { opponent: bleeding }, false],
    [{ evasionProfile: 'area' }, { evasionProfile: 'technique_area' }, true],
    [{ evasionProfileNot: 'area' }, { evasionProfile: 'technique_area' }, false],
    [{ cardTag: 'FIRE' }, { card }, true],
    [{ cardTagIn: ['ice', 'storm'] }, { card }, true],
    [{ cardRequirementEquals: { key: 'minFrame', value: 3 } }, { card }, true],
    [{ cardRequirementEquals: 'minFrame' }, { card }, false],
    [{ actionEffectTruthy: { key: 'activateDomain' } }, { card }, true],
    [{ blackBirdEffect: 'dive' }, { card }, true],
    [{ blackBirdEffectNot: 'dive' }, { card }, false],
    [{ hasBlackBirdSpec: false }, { card }, false],
    [{ hasStarRageSpec: true }, { card: { id: 'card', tags: ['star_rage'] } }, true],
    [{ subPhaseNotResolved: true }, {}, true],
    // The first key in the rules' own order decides, not the first in the record.
    [{ cardId: 'card_1', actorHasStatus: 'nothing' }, { card }, false],
  ])('%j', (condition, changes, expected) => {
    expect(holds(condition, changes)).toBe(expected);
  });

  it('can look into the battle', () => {
    const battle = newBattle();
    Object.assign(battle, {
      duelSubPhase: { type: 'jackpot', jackpotReady: 1 },
      feathers: { left: { value: 4 } },
    });
    setCounter(battle, 'left', counter.namespace, counter.counterId, 2);
    // The limits are inclusive on both sides: a counter at 2 satisfies at least 2 and at most 2,
    // and 4 feathers satisfy `Ge` 4 but not `Lt` 4. A `jackpotReady` of 1 passes for true.
    const asked = [
      { subPhaseType: 'jackpot' },
      { subPhaseJackpotReady: true },
      { counterAtLeast: { ...counter, value: 2 } },
      { counterAtMost: { ...counter, value: 2 } },
      { actorResourceGe: { state: 'feathers', value: 4 } },
      { battlePathEquals: { path: 'left.name', value: '岚' } },
    ];
    // Filtering for the conditions that fail, instead of testing them one by one, makes a broken
    // run print exactly which ones did not hold.
    expect(asked.filter((condition) => !holds(condition, { battle }))).toEqual([]);
    expect(holds({ actorResourceLt: { state: 'feathers', value: 4 } }, { battle })).toBe(false);
  });

  it('can ask for the stocks of a technique', () => {
    const battle = newBattle({
      left: newFighter('left', { id: 'l', traits: ['star_rage', 'projection_sorcery', 'jackpot'] }),
    });
    // These conditions name no counter; they find it themselves, so the values have to stand under
    // these exact addresses. The jackpot gauge lives in its own namespace, not in one named after
    // the trait.
    setCounter(battle, 'left', 'star_rage', 'virtual_mass', 5);
    setCounter(battle, 'left', 'projection_sorcery', 'projectionFrameLockUntil', 4);
    setCounter(battle, 'left', 'zandrovel', 'jackpot_gauge', 100);
    // Each pair sits right on the limit: 5 is at least 5 and not below it, a lock until 4 meets 4
    // but not 5, and a gauge of 100 is not below 100.
    const asked: [JsonRecord, boolean][] = [
      [{ starRageMassGe: 5 }, true],
      [{ starRageMassLt: 5 }, false],
      [{ counterLockUntilAtLeast: { value: 4 } }, true],
      [{ counterLockUntilAtLeast: { value: 5 } }, false],
      [{ subPhaseJackpotGaugeGe: 100 }, true],
      [{ subPhaseJackpotGaugeLt: 100 }, false],
    ];
    expect(asked.map(([condition]) => holds(condition, { battle }))).toEqual(
      asked.map(([, answer]) => answer),
    );
  });

  // An unknown name throws even when its value is false, so a misspelt condition cannot quietly
  // switch an ability off. An empty record has no name to report, which is why that message ends
  // in a space.
  it.each([
    [{ always: false }, 'unknown special condition always'],
    [{ actionRequiresInnateTechnique: false }, 'unknown special condition actionRequiresInnateTechnique'],
    [{}, 'unknown special condition '],
  ])('without a question fails: %j', (condition, message) => {
    expect(() => holds(condition)).toThrow(new Error(message));
  });
});

describe('an operation', () => {
  it('keeps counters', () => {
    const context = stage({ turn: 4 });
    const read = (id = counter.counterId) => readCounter(context.battle, 'left', counter.namespace, id);
    // `turnPlusOne` on turn 4 gives a lock until 5, kept in a sibling counter whose id is the
    // counter's own plus `LockUntil`.
    run([{ op: 'addCounter', ...counter, value: 5, lockUntilFrom: 'turnPlusOne' }], context);
    expect([read(), read('sparksLockUntil')]).toEqual([5, 5]);
    // Despite its name `addCounter` replaces the value: 5 followed by 3 reads 3, not 8.
    run([{ op: 'addCounter', ...counter, value: 3 }], context);
    expect(read()).toBe(3);
    // The counter goes from 3 to 5. The first demand for 9 cannot be met and takes nothing; the
    // second allows a partial payment and takes all 5. The result reports the last consumption.
    const { operations, counterConsumption } = run(
      [
        { op: 'adjustCounter', ...counter, delta: 2 },
        { op: 'consumeCounter', ...counter, amount: 9 },
        { op: 'consumeCounter', ...counter, amount: 9, allowPartial: true },
      ],
      context,
    );
    expect(operations[0]).toMatchObject({ valueBefore: 3, valueAfter: 5 });
    expect(counterConsumption).toMatchObject({ ok: true, consumed: 5, requested: 9 });
    // A counter emptied to 0 still exists, so `opCreate` leaves it alone. Without the flag, as two
    // steps further on, the upsert adds its delta: 0 + 2 + 1 = 3.
    run([{ op: 'upsertSpecialCounter', ...counter, opCreate: true, value: 7 }], context);
    expect(read()).toBe(0);
    run([{ op: 'modifyCounter', ...counter, delta: 2 }], context);
    run([{ op: 'upsertSpecialCounter', ...counter, delta: 1 }], context);
    expect(read()).toBe(3);
    run([{ op: 'setCounter', ...counter, valueFrom: 'turn' }], context);
    expect(read()).toBe(4);
    // The reset removes the counter instead of setting it to 0, and only then does `opCreate` put
    // its starting 7 in place.
    run(
      [
        { op: 'resetCounter', ...counter },
        { op: 'upsertSpecialCounter', ...counter, opCreate: true, value: 7 },
      ],
      context,
    );
    expect(read()).toBe(7);
  });

  it('changes a status, its label and what it does', () => {
    const context = stage();
    const deepen = {
      op: 'modifyStatusValue',
      target: 'opponent',
      statusId: 'shock',
      delta: 4,
      labelTemplate: '震荡 {value}',
      incomingHpScaleFromValue: { base: 1, per: 0.05, max: 1.3 },
    };
    // A missing status starts from 0 and is created for 1 round. The scale follows from the value:
    // 1 + 4 × 0.05 = 1.2.
    expect(run([deepen], context).operations).toMatchObject([{ valueBefore: 0, valueAfter: 4 }]);
    expect(context.opponent?.statusEffects).toEqual([
      { id: 'shock', value: 4, rounds: 1, label: '震荡 4', incomingHpScale: 1.2 },
    ]);
    // With 6 more the value is 10, which would give 1.5, so the cap of 1.3 holds. The given rounds
    // replace the old ones.
    run([{ ...deepen, delta: 6, rounds: 3 }], context);
    expect(context.opponent?.statusEffects).toMatchObject([{ value: 10, rounds: 3, incomingHpScale: 1.3 }]);
  });

  it('renews a status and keeps what the new one does not say', () => {
    const context = stage();
    // Both spellings are accepted, a nested `status` object or the fields laid flat. The second
    // merges into the first: the value is replaced, the label survives, and there is still one
    // entry. With no target named, the actor receives it.
    run(
      [
        { op: 'addStatus', status: { id: 'veil', label: '帐', value: 1 } },
        { op: 'addStatus', statusId: 'veil', value: 2 },
      ],
      context,
    );
    expect(context.actor?.statusEffects).toEqual([{ id: 'veil', label: '帐', value: 2, rounds: 1 }]);
  });

  it('scales damage by what is stored up, one scaling after the other', () => {
    const statusEffects = [{ id: 'wet', value: 2 }, { id: 'other' }];
    const context = stage({ damage: 100, opponent: newResource('right', { statusEffects }) });
    const soak = { op: 'scaleDamageByStatus', statusId: 'wet', perStack: 0.25 };
    // Two stacks at 0.25 make 1.5, so 100 becomes 150. The second scaling works on that and is
    // capped at 1.1, giving 165. It can still read both stacks because only the second consumes
    // them, and the report describes the last step alone.
    expect(run([soak, { ...soak, maxMultiplier: 1.1, consumeStatus: true }], context).damage).toEqual({
      before: 150,
      after: 165,
      multiplier: 1.1,
      statusId: 'wet',
      statusValue: 2,
      consumed: true,
    });
    expect(context.opponent?.statusEffects).toEqual([{ id: 'other' }]);
  });

  it('lowers evasion and never lifts it', () => {
    // The lower scale wins: 0.8 after 0.5 changes nothing, and a `ceScale` of 1 cannot raise the 0
    // that the first operation left.
    expect(
      run([
        { op: 'scaleEvasion', damageScale: 0.5 },
        { op: 'scaleEvasion', damageScale: 0.8, ceScale: 1 },
      ]).evasion,
    ).toEqual({
      damageScale: 0.5,
      ceScale: 0,
      stabilityScale: 0,
      reasonId: 'special_evasion',
    });
  });

  it('writes where it is told in the battle', () => {
    const context = stage({ side: 'right' });
    // `{side}` becomes the acting side, here right, and missing levels are created on the way. The
    // value is stored as the whole object that was given.
    run([{ op: 'setBattlePath', path: 'shields.{side}.ratio', value: { value: 0.25 } }], context);
    expect(context.battle).toHaveProperty('shields.right.ratio', { value: 0.25 });
    // A path of dots alone has no usable segment and is told apart from a path that is absent.
    expect(() => run([{ op: 'setBattlePath', path: '...' }])).toThrow('setBattlePath path is empty');
    expect(() => run([{ op: 'setBattlePath' }])).toThrow('setBattlePath requires path');
  });

  it('reaches the units that it names, and the proxies', () => {
    // The same id stands on both sides, so the unit must be found by id and owner together: only
    // the left dog may fall. The proxy that is switched off is the one on that owner's side.
    const units = [
      newUnit('left', { id: 'dog', hp: 9 }),
      newUnit('right', { id: 'dog', hp: 9 }),
      newUnit('left', { id: 'cat', hp: 9 }),
    ];
    const battle = newBattle({
      battlefieldUnits: units,
      blimmerathProxy: { left: newProxy('left', 'dog') },
    });
    run(
      [
        {
          op: 'modifyBattleUnit',
          unitSpec: { unitId: 'dog', ownerSide: 'left' },
          setHp: 0,
          setProxyActive: false,
        },
      ],
      stage({ battle }),
    );
    expect(units.map(({ hp }) => hp)).toEqual([0, 9, 9]);
    expect(battle.blimmerathProxy?.left?.active).toBe(false);
  });

  it('changes resources, weights and hands', () => {
    const context = stage();
    run(
      [
        { op: 'modifyResource', target: 'opponent', resource: 'hp', delta: -130 },
        { op: 'modifyWeight', family: 'melee', delta: 0.5 },
        { op: 'modifyWeight', family: 'melee', delta: 0.25 },
        { op: 'unlockCard', cardId: 'card_9', target: 'opponent' },
      ],
      context,
    );
    // HP started at 100 and is not clamped here, so a loss of 130 leaves −30. The weight changes
    // add up to 0.75 under the acting side, while the unlocked card goes to the target's side.
    expect(context.opponent?.hp).toBe(-30);
    expect(context.battle.special).toMatchObject({
      weightDeltas: { left: { melee: 0.75 } },
      unlockedCards: { right: { card_9: true } },
    });
  });

  it('refuses once: the first reason stands', () => {
    // The second refusal is dropped altogether: it neither replaces the reason nor leaves a record
    // among the operations.
    const { availability, operations } = run([
      { op: 'blockAvailability', reason: '先' },
      { op: 'blockAvailability', reason: '后' },
    ]);
    expect(availability?.reason).toBe('先');
    expect(operations).toHaveLength(1);
  });

  it('reads a damage scale from the battle', () => {
    const battle = newBattle();
    Object.assign(battle, { adapted: 0.4 });
    // A number may be given as a path into the battle instead of a literal. With no reason
    // written, the ability's id serves as one.
    const op = { op: 'setDamageModifier', scale: { valueFrom: 'battle.adapted' } };
    expect(run([op], stage({ battle })).defenseModifier).toEqual({
      damageScale: 0.4,
      reason: 'test_ability',
    });
  });
});

// These moments hand back a neutral answer of their own shape, so a caller can read the field
// without asking whether an ability ran. Evasion is the exception in kind: it returns the 0.4 that
// the context brought in.
it.each([
  ['evasionModifier', { evasion: { damageScale: 0.4 } }],
  ['summonDefeated', { defeatedEffect: { ownerHpZero: false, deactivateProxy: true, removeStatuses: [] } }],
  ['defenseModifier', { defenseModifier: { damageScale: 1 } }],
  ['handSeal', { handSeal: { targetSide: null, sealedCards: [], rounds: 0, count: 1 } }],
  ['frameShield', { frameShield: { reflectTrueDamageRatio: 0 } }],
  ['specialCounter', { counterState: { version: 4, sides: {} } }],
] as const)('%s has an answer although no ability speaks', (entry, answer) => {
  const { operations, ...result } = runBattleSpecialEntry(entry, stage({ evasion: { damageScale: 0.4 } }));
  expect(result).toMatchObject({ entry, matchedAbilities: [], ...answer });
  expect(operations).toEqual([]);
});

it('nothing runs without a battle, nor for a moment that nobody waits for', () => {
  const nowhere = {} as SpecialEntryContext;
  // The battle is checked before anything else, so even a moment without abilities refuses an
  // empty context. `turnEnd` has no neutral answer of its own, and `toEqual` makes sure that no
  // extra field appears.
  expect(() => runBattleSpecialEntry('turnEnd', nowhere)).toThrow('special runtime requires battle object');
  expect(runBattleSpecialEntry('turnEnd', stage())).toEqual({
    entry: 'turnEnd',
    operations: [],
    matchedAbilities: [],
  });
});

describe('the document is refused', () => {
  // A sound entry that the rows below spoil in one place each, so that the message can be traced
  // to that place.
  const entry = { entry: 'unlock', when: [], ops: [{ op: 'modifyWeight' }] };
  const withAbilities = (...abilities: unknown[]) => ({
    schema: 'vesk-battle-special-abilities-v1',
    abilities,
  });
  const owned = { id: 'a', ownerTags: ['limitless'] };
  // Swaps in one operation and keeps the rest sound; the owner defaults to `limitless`, and a row
  // passes another ability to take the tags away.
  const touching = (op: JsonRecord, ability: JsonRecord = owned) =>
    withAbilities({ ...ability, entries: [{ ...entry, ops: [op] }] });
  // The order of the checks shows in the rows. A repeated id is reported before the missing
  // entries of the second ability, and absent owner tags before the unregistered address of the
  // counter. After that come registration, ownership and the registered maximum.
  it.each<[unknown, string]>([
    [[], 'special abilities document must be an object'],
    [{}, 'special abilities schema mismatch'],
    [{ ...withAbilities(), abilities: {} }, 'special abilities document requires abilities[]'],
    [withAbilities({}), 'special ability missing id'],
    [withAbilities({ id: 'a', entries: [entry] }, { id: 'a' }), 'duplicate special ability id a'],
    [withAbilities({ id: 'a', entries: [] }), 'a: entries[] required'],
    [withAbilities({ id: 'a', entries: [{ ...entry, entry: 'lunch' }] }), 'a: invalid entry lunch'],
    [withAbilities({ id: 'a', entries: [{ ...entry, when: null }] }), 'a: unlock requires when[]'],
    [withAbilities({ id: 'a', entries: [{ ...entry, ops: [] }] }), 'a: unlock requires ops[]'],
    [
      withAbilities({ id: 'a', entries: [{ ...entry, when: [{ mood: 1 }] }] }),
      'a: unknown special condition mood',
    ],
    [
      withAbilities({ id: 'a', entries: [{ ...entry, when: [{ counterAtLeast: counter }] }] }),
      'a: counter condition requires ownerTags',
    ],
    [touching({ op: 'sing' }), 'a: unknown special op sing'],
    [touching({ op: 'setCounter', ...counter }, { id: 'a' }), 'a: counter operation requires ownerTags'],
    [touching({ op: 'setCounter', namespace: 'x' }), 'a: unregistered counter address x:(empty)'],
    [
      touching({ op: 'setCounter', namespace: 'star_rage', counterId: 'virtual_mass' }),
      'a: ownerTags do not own counter star_rage:virtual_mass',
    ],
    [
      touching({ op: 'setCounter', namespace: 'limitless', counterId: 'blue', max: 1000 }),
      'a: counter maximum exceeds registry for limitless:blue',
    ],
  ])('%#: %s', (document, message) => {
    // An `Error` is compared by its whole message, whereas a plain string would pass on a partial
    // match.
    expect(() => validateSpecialAbilityData(document)).toThrow(new Error(message));
  });
});
