/*
 * Checks the library that boss mechanics share, from the written contract through prepared and
 * settled turns to the view and the closing sentence. The state is handed on by value: `fresh`
 * creates it, `prepared` opens a turn on it, and `settle` closes that turn and returns the next
 * state. The inputs are deeply frozen, so an operation that wrote into them would throw. The last
 * test feeds damaged records to the whole library at once.
 */
import { describe, expect, test } from 'vitest';
import { deepFreeze } from '../../../../game/base/json.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import library from '../../../../game/expedition/bosses/interaction/index.ts';
import { damageJson } from '../../damage.ts';

/**
 * The names differ on purpose from those in the error messages: `sourceIds` is read as
 * canonSource, `victoryCausality` as outcomeCausality, and `translation` as toGameplayRule. With
 * no handler given, the id takes its place. The source is named twice, yet its absence is reported
 * once.
 */
const TIDE = deepFreeze({
  id: 'tide',
  sourceIds: ['world', 'world'],
  canonBoundary: { premise: '站台涨潮', mustPreserve: '潮水会退', victoryCausality: '撑到退潮' },
  gameplayAbstraction: { sourceAction: '涨潮', translation: '每回合水位 +1' },
  briefing: { clear: '撑过三回合。' },
  presentation: { objective: { label: '等退潮', summary: '别下水' } },
  phases: [{ id: 'flood' }],
});
/**
 * One metric is a number written as text with a maximum, one has a blank maximum and so no upper
 * limit, and one is a text that no delta can move.
 */
const METRICS = [
  { id: 'water', value: '2', max: 5 },
  { id: 'score', value: 1, max: ' ' },
  { id: 'mood', value: '平静' },
];
/**
 * The fractional round still gives a whole turn: together with the offset of 3 it counts as turn
 * 6, hence the key `flood:6` below.
 */
const BATTLE = deepFreeze({ round: 2.9, activityContext: { roundOffset: 3 } });

const fresh = () => library.createBossInteractionState(TIDE, { metrics: METRICS });
const prepared = () =>
  deepFreeze(
    library.prepareBossInteractionTurn(fresh(), BATTLE, { publicIntents: [{ counterId: 'climb' }] }).state,
  );
/**
 * A case can override `committed`, since its settlement is spread last.
 */
const settle = (state: unknown, settlement = {}) =>
  library.settleBossInteractionRound(state, BATTLE, { committed: true, ...settlement });

describe('a mechanic', () => {
  test('is held against the sources that exist', () => {
    // The inventory may be an object with `sources` or a plain list of ids. Without one, the
    // sources cannot be checked, which is a warning and no error.
    const check = (sourceInventory?: unknown) =>
      library.validateBossMechanicContract(TIDE, { sourceInventory });
    expect(check({ sources: [{ id: 'world' }] })).toMatchObject({
      ok: true,
      warnings: [],
      mechanic: { handler: 'tide' },
    });
    expect(check(['other']).errors).toEqual(['canonSource world is not present in the source inventory']);
    expect(check()).toMatchObject({ ok: true, warnings: [expect.stringContaining('not checked')] });
  });

  test('is told all its faults, in order', () => {
    // The 7 is no object, but it still takes a place in the list and gets the generated id
    // abstraction_1. The second entry bears that id itself, which makes it the duplicate.
    const gameplayAbstractions = [
      7,
      {
        id: 'abstraction_1',
        sourceAction: 'a',
        gameplayRule: 'b',
        type: 'wish',
        changesOutcomeCausality: true,
      },
    ];
    const { errors } = library.validateBossMechanicContract({
      canonicalBoundary: '一句话',
      substitutionPolicy: 'any',
      gameplayAbstractions,
    });
    expect(errors).toEqual([
      'mechanic.id is required',
      'mechanic.handler is required',
      'canonSource must contain at least one traceable source',
      'canonBoundary.mustPreserve must identify the canonical facts that cannot drift',
      'canonBoundary.outcomeCausality is required',
      'unsupported canonBoundary.substitutionPolicy: any',
      'gameplayAbstraction abstraction_1 must identify fromCanonAction',
      'gameplayAbstraction abstraction_1 must identify toGameplayRule',
      'duplicate gameplayAbstraction id: abstraction_1',
      'unsupported gameplayAbstraction type: wish',
      'gameplayAbstraction abstraction_1 changes outcome causality without explicit_what_if',
    ]);
  });

  test('keeps only plain data of its payload', () => {
    const twice = { far: Infinity };
    // `JSON.parse` makes `__proto__` an own key, where an object literal would set the prototype
    // instead. That key, the function and the reference to itself are dropped. `twice` is kept in
    // both places, because repeating an object is not a cycle. Infinity becomes 0, and the bigint
    // becomes a number.
    const payload = Object.assign(JSON.parse('{"__proto__":{"evil":1}}'), {
      list: [twice, () => 1, twice, 2n],
    });
    payload.self = payload;
    expect(library.normalizeBossMechanicContract({ payload }).payload).toStrictEqual({
      list: [{ far: 0 }, { far: 0 }, 2],
    });
  });
});

describe('a turn', () => {
  test('is prepared once and settled once', () => {
    expect(settle(fresh()).reason).toBe('turn_not_prepared');
    // The intents are given as a function that fails when called, so this also proves that a turn
    // already prepared does not work them out again.
    expect(library.prepareBossInteractionTurn(prepared(), BATTLE, () => expect.unreachable())).toEqual({
      state: prepared(),
      prepared: false,
      idempotent: true,
      alreadyResolved: false,
      effectiveTurn: 6,
      turnKey: 'flood:6',
    });
    const { state } = settle(prepared());
    expect(settle(state)).toMatchObject({
      state,
      applied: false,
      duplicate: true,
      reason: 'round_already_resolved',
    });
    // Only `true` commits a round, and this is tested before the duplicate: the same settled state
    // gives another reason here.
    expect(settle(state, { committed: 1 })).toMatchObject({
      duplicate: false,
      reason: 'round_not_committed',
    });
    expect(library.prepareBossInteractionTurn(state, BATTLE).alreadyResolved).toBe(true);
  });

  // Water starts at 2 and is held between 0 and 5, so +9 ends at 5. In the list the limit applies
  // after each step: 2 less 9 stops at 0, and 1 more makes 1. Unknown ids are passed over.
  test.each([
    [{ water: 9, score: 900, mood: 1, nothing: 1 }, [5, 901, '平静']],
    [
      [
        { id: 'water', delta: -9 },
        { id: 'water', delta: '1' },
      ],
      [1, 1, '平静'],
    ],
  ])('moves the metrics by %j', (metricDeltas, values) => {
    expect(settle(prepared(), { metricDeltas }).state.metrics.map(({ value }) => value)).toEqual(values);
  });

  test('that changes the phase is told under the old one, and can be played again under the new', () => {
    // The history is full at 64 entries, so the new one pushes out the oldest. The key of a turn
    // contains its phase, which is why the same round can be prepared again as `ebb:6`.
    const { state, turnKey } = settle({ ...prepared(), history: Array(64).fill('old') }, { phase: 'ebb' });
    expect([turnKey, state.history.length]).toEqual(['flood:6', 64]);
    expect(state.history.at(-1)).toMatchObject({ phaseId: 'flood', publicIntentIds: ['intent_1'] });
    expect(library.prepareBossInteractionTurn(state, BATTLE)).toMatchObject({
      prepared: true,
      turnKey: 'ebb:6',
    });
  });

  test.each([[' '], [[]], [3]])('stays in its phase when told to go to %j', (phase) => {
    const state = { ...prepared(), phase: { id: 'flood', index: 2, label: '涨潮' } };
    expect(settle(state, { phase }).state.phase).toMatchObject(state.phase);
  });

  test('that was settled stays so in the next battle', () => {
    // Turn 6 is settled. After an offset of 5 the next battle would open with that turn again,
    // after 6 with a new one.
    const snapshot = library.captureBossInteractionState(settle(prepared()).state);
    const isOpen = (roundOffset: number) =>
      library.restoreBossInteractionState(snapshot, { activityContext: { roundOffset } }).readyForNextTurn;
    expect([isOpen(5), isOpen(6)]).toEqual([false, true]);
  });
});

test('a view is data, and an objective that is handed in replaces the whole written one', () => {
  // The written label and summary are not mixed in. The label falls back to a default, and the
  // summary to the briefing's `clear`.
  const view = library.buildBossInteractionViewModel(TIDE, prepared(), { objective: { status: 'done' } });
  expect(view.objective).toEqual({ label: '当前目标', summary: '撑过三回合。', status: 'done' });
  expect(library.validateBossInteractionViewModel(view).ok).toBe(true);

  const drawn: Record<string, unknown> = { rows: [{ html: () => '' }], at: new Date(0) };
  drawn.again = drawn;
  // One function under `html` is reported twice, for its key and for its value. The walk goes on
  // past each fault, and the schema comes last.
  expect(library.validateBossInteractionViewModel(drawn).errors).toEqual([
    'view.rows[0].html is a rendering concern, not ViewModel data',
    'view.rows[0].html contains non-data value function',
    'view.at is not a plain data object',
    'view.again contains a circular reference',
    'view schema mismatch',
  ]);
});

test.each([
  [{ endReason: 'hp_depleted' }, '第 4 回合：败者体势归零，无法继续战斗。胜者：胜者。'],
  [{}, '第 4 回合：特殊战斗目标已经结算。胜者：胜者。结束原因：special_rule。'],
  [{ endReason: 'hp_depleted', endDetail: ' 潮退了。 ' }, '潮退了。'],
])('the end %j is told', (result, told) => {
  expect(library.resolveBossBattleEndDetail(result, { round: 4 })).toBe(told);
});

test('no operation throws on damaged records', () => {
  // The fixed seed makes each run damage the records in the same way, so a failure can be
  // repeated.
  const random = seededRandom(1);
  const records = [TIDE, BATTLE, settle(prepared(), { outcomes: [{ delta: 1 }] }).state].map((record) =>
    JSON.stringify(record),
  );
  const operations: ((...values: never[]) => unknown)[] = Object.values(library);
  for (let trial = 0; trial < 200; trial++) {
    const [mechanic, battle, state] = records.map((json) => JSON.parse(damageJson(json, random).json));
    for (const operate of operations)
      for (const values of [
        [state, battle, mechanic],
        [mechanic, state, battle],
      ])
        expect(() => Reflect.apply(operate, undefined, values)).not.toThrow();
  }
});
