/*
 * Follows a written battle card through preparation into the flat action that a duel runs. Small
 * builders write single operations, played() prepares a card made of them, and the tables compare
 * the resulting effects, defaults and special fields. Later groups take the same route for
 * summoned units, and then use prepareDirectBattleCardHandAction to turn cards into hand cards.
 * The shipped duel data is loaded before each test, and the last test walks through its whole list
 * of special cards.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import {
  getDuelSpecialCardByCardId,
  getRawDuelSpecialCards,
  prepareDirectBattleCardHandAction,
} from '../../../../game/duel/actions/battle-cards.ts';
import { applyDirectBattleCounterOperations } from '../../../../game/duel/actions/counter-operations.ts';
import { prepareDirectBattleCardRuntimeAction as prepare } from '../../../../game/duel/actions/preparation.ts';
import type {
  BattleCard,
  BattleCardOperation,
  BattleCardStatus,
} from '../../../../game/duel/battle-cards/types.ts';
import { readCounter } from '../../../../game/duel/counters/state.ts';
import type { CardEffect, DuelAction, DuelEffects } from '../../../../game/duel/types.ts';
import { newBattle } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';
import { battleCard, operations, summoning } from './cards.ts';

beforeEach(loadShippedDuel);

type Operation = Partial<BattleCardOperation>;
/**
 * The extra fields are spread last, so a case can add a target or a stacking rule or override what
 * the builder wrote.
 */
const scale = (stage: string, value: number, more: Operation = {}) => ({
  op: 'modifyScale',
  stage,
  value,
  ...more,
});
const resource = (name: string, delta: number, target = 'self') => ({
  op: 'modifyResource',
  resource: name,
  delta,
  target,
});
/**
 * Answers the whole prepared action, so a case can look at its effects, its effectTools or a
 * top-level field such as blockIgnoreRatio.
 */
const played = (...written: Operation[]) => prepare(battleCard(operations(...written)));
const accuracy: BattleCard['accuracy'] = {
  profile: 'technique_area',
  hitRate: null,
  modifier: 0.1,
  evasionAllowed: true,
  onMiss: { damageScale: null, keepCard: false },
};

describe('operations', () => {
  // Both operations hit the same stage, so the second meets the result of the first: 1.2 × 1.5 =
  // 1.8 and 1.2 + 1.5 = 2.7, while max and replace end at 1.5.
  it.each([
    ['multiply', 1.8],
    ['add', 2.7],
    ['max', 1.5],
    ['replace', 1.5],
  ])('stack 1.2 and 1.5 by %s to %d', (stacking, result) => {
    const { effects } = played(scale('outgoing', 1.2, { stacking }), scale('outgoing', 1.5, { stacking }));
    // Compared with a tolerance, since products such as 1.2 × 1.5 are not exact in binary floating
    // point.
    expect(effects?.outgoingScale).toBeCloseTo(result);
  });

  // Ignored defence has rules of its own: adding gives 1.1 but stops at 0.9, and multiply ends at
  // the later value, 0.5, not at the product 0.3.
  it.each([
    ['add', 0.9],
    ['max', 0.6],
    ['multiply', 0.5],
  ])('ignore 0.6 and 0.5 of the defence by %s as %d', (stacking, result) => {
    expect(
      played(scale('blockIgnore', 0.6, { stacking }), scale('blockIgnore', 0.5, { stacking }))
        .blockIgnoreRatio,
    ).toBe(result);
  });

  // A regeneration scale on the opponent turns into its shortfall from 1: 0.75 gives 0.25, and 1.4
  // gives 0 instead of a negative number. Unknown stages and operations, and an addStatus without
  // a status, leave no trace. Of the three ce changes only the gain of 8 for the card's own side
  // is kept. Weights of one family add up, 1 + 2 = 3, and the family __proto__ is dropped.
  it.each<[Operation[], DuelEffects]>([
    [[scale('ceRegen', 0.75, { target: 'opponent' })], { opponentRegenInterference: 0.25 }],
    [[scale('ceRegen', 1.4, { target: 'opponent' })], { opponentRegenInterference: 0 }],
    [[scale('ceRegen', 0.7), scale('unknown', 2), { op: 'unknown' }, { op: 'addStatus' }], {}],
    [
      [scale('cardOutput', 2, { target: 'opponent' }), scale('evasion', 0.2)],
      { damageScale: 2, evasionBonus: 0.2 },
    ],
    [[scale('rangeAdjustment', 1)], { rangeAdjustment: true, rangeAdjustmentDamageScale: 0.6 }],
    [
      [resource('stability', -0.03, 'opponent'), resource('domainLoad', 4)],
      { opponentStabilityDelta: -0.03, domainLoadDelta: 4 },
    ],
    [[resource('ce', 8), resource('ce', -5), resource('ce', 3, 'opponent')], { selfCeRestoreFlat: 8 }],
    [[resource('incomingHpReductionCap', 9, 'opponent'), resource('hpCost', 9, 'opponent')], {}],
    [
      [{ op: 'modifyResource', resource: 'jackpotGauge', value: 12, target: 'opponent' }],
      { jackpotGaugeDelta: 12 },
    ],
    [
      [
        { op: 'modifyWeight', family: 'melee', delta: 1 },
        { op: 'modifyWeight', family: 'melee', delta: 2 },
        { op: 'modifyWeight', family: '__proto__', delta: 2 },
      ],
      { weightDeltas: { melee: 3 } },
    ],
    [
      [{ op: 'unlockCard', sourceField: 'effects.ysmeerArsenalFreeUse.', cardIds: ['gift'] }],
      { ysmeerArsenalFreeUse: true },
    ],
  ])('%j come to %j', (written, expected) => {
    // Takes out the nested effects record, so that the rows compare only the flat fields.
    const { effects: _written, ...effects } = played(...written).effects ?? {};
    // Both domain flags are written as false even when no operation mentions a domain, so they are
    // added here once and not in each row.
    expect(effects).toEqual({ ...expected, activateDomain: false, releaseDomain: false });
  });

  // A null factor must be absent from the result, not copied as null. The operation also supplies
  // the identity and the length: statusId becomes id, and duration becomes rounds.
  it('put on a status without the factors that it leaves null', () => {
    const status = {
      label: '迟',
      value: null,
      outgoingScale: 0.8,
      incomingHpScale: null,
    } as BattleCardStatus;
    const { effects } = played({
      op: 'addStatus',
      target: 'opponent',
      status,
      statusId: 'slow',
      duration: 2,
    });
    expect(effects?.opponentStatuses).toEqual([{ id: 'slow', label: '迟', rounds: 2, outgoingScale: 0.8 }]);
  });

  it('turn a price in HP into the atomic effect that pays it', () => {
    // The id is built from the card's id, which keeps it the same from one preparation to the
    // next. The payment runs before the damage and is marked nonlethal.
    expect(played(resource('hpCost', 12)).effectTools).toMatchObject([
      {
        id: 'legacy-hp-cost-card_test',
        tool: 'pay_hp_cost',
        trigger: 'pre-damage',
        params: { amount: 12, ratio: 0, nonlethal: true },
      },
    ]);
  });

  it('come after the four atomic tools that act like them, and before the special effects', () => {
    // The tools differ in how far they are folded in: evidencePressure becomes a field of the
    // effects, while stability through the same tool does not. The id list "a, b,,a" is split,
    // trimmed and freed of blanks and duplicates, which leaves a and b.
    const atomicEffects = [
      { tool: 'modify_scale', params: { stage: 'outgoing', value: 2 } },
      { tool: 'modify_scale', params: { stage: 'sureHit', value: 0.5 } },
      { tool: 'modify_weight', target: 'opponent', params: { family: 'domain', delta: -1 } },
      { tool: 'adjust_action_resource', params: { resource: 'evidencePressure', amount: 2 } },
      { tool: 'adjust_action_resource', params: { resource: 'stability', amount: 2 } },
      { tool: 'unlock_card_pool', params: { cardIds: 'a, b,,a', pool: 'specialHand' } },
    ];
    // Sets the same field as the sureHit tool above, so the result tells which of the two is
    // applied last.
    const special = { atomicEffects, effects: { sureHitScale: 0.1 } };
    const { effects } = prepare(
      battleCard({ ...operations(scale('outgoing', 1.5, { stacking: 'multiply' })), special }, summoning()),
    );
    // The atomic 2 is already in place when the operation multiplies by 1.5, hence 3. The special
    // effect comes last and replaces the atomic 0.5 with 0.1.
    expect(effects).toMatchObject({
      outgoingScale: 3,
      sureHitScale: 0.1,
      opponentWeightDeltas: { domain: -1 },
      evidencePressureDelta: 2,
      grantHandCardsOnSummon: ['a', 'b'],
      ysmeerArsenalNextTurnSpecialHand: true,
      ysmeerArsenalFreeUse: false,
    });
    expect(effects?.stabilityDelta).toBeUndefined();
  });

  it('purify only on a card of the angel, and write no counter without an address', () => {
    const effect = operations(resource('angelPurification', 7, 'opponent'));
    // Without the angel's tag the card is refused with an error that names it; the operation is
    // not silently dropped.
    expect(() => prepare(battleCard(effect))).toThrow('非天使术式卡牌禁止写入净化层数：card_test');
    // The tag is recognised whatever its letter case. The operations are only collected here;
    // nothing reaches a battle until they are applied below.
    const written =
      prepare(battleCard(effect, { matchTags: ['Angel_Technique'] })).effects?.opponentCounterOperations ??
      [];
    const battle = newBattle();
    const target = battle.resourceState.p2;
    // The card asks for 7 but the counter stops at 5, so the applied change can be smaller than
    // the written one.
    expect(applyDirectBattleCounterOperations(written, battle, target)).toMatchObject([
      { counterId: 'purification', before: 0, after: 5 },
    ]);
    // Reads the stored counter back by side, namespace and id; the fighter p2 is the side called
    // right.
    expect(readCounter(battle, 'right', 'angel_extinguishment', 'purification')).toBe(5);
    // A blank namespace raises an error instead of creating a counter, and the missing counter id
    // appears in the message as value.
    expect(() => applyDirectBattleCounterOperations([{ namespace: ' ', delta: 1 }], battle, target)).toThrow(
      '直接卡牌尝试写入未登记计数器： :value',
    );
  });
});

describe('preparing a battle card', () => {
  // Identity is checked, not equality: callers may prepare a card repeatedly without getting a new
  // record, and a record without scaling passes through untouched.
  it('answers a prepared card, and a card without scaling, with the same record', () => {
    const prepared = prepare(battleCard());
    const loose = { id: 'x', effect: {}, cost: {}, contexts: [] };
    expect(prepare(prepared)).toBe(prepared);
    expect(prepare(loose)).toBe(loose);
  });

  it('does not double the atomic effects of a card that is prepared again', () => {
    const special = { atomicEffects: [{ id: 'own', tool: 'adjust_resource' }] };
    // Removing the version mark sends the card through preparation again while its effectTools
    // already hold the converted price. Only the matching ids can then prevent a second HP
    // payment.
    const { legacyAtomicMigrationVersion: _, ...halfMarked } = prepare(
      battleCard({ ...operations(resource('hpCost', 3)), special }),
    );
    expect(prepare(halfMarked).effectTools).toMatchObject([
      { id: 'own' },
      { id: 'legacy-hp-cost-card_test' },
    ]);
  });

  // Each row gives the effect, the changes to the card and the fields expected. A price of 0 AP is
  // kept and not replaced by the default 1. A hitRate operation of 0.05 takes the place of the
  // accuracy's 0.1 and is not added to it. From the special record tacticalResourceGain is lifted
  // to the action, but damage 99 is not, so damage stays 0. Evidence makes a card domain specific
  // only when its contexts name the trial.
  it.each<[string, CardEffect, Partial<DuelAction>, Partial<DuelAction>]>([
    [
      'a bare card',
      {},
      { summary: ' ' },
      {
        actionId: 'card_test',
        label: '试',
        cardType: 'attack',
        description: '暂无效果说明。',
        apCost: 1,
        ceCost: 10,
        damageType: 'none',
        evasionAllowed: true,
        rctOutput: false,
      },
    ],
    [
      'a piercing attack',
      {},
      { scaling: { ...battleCard().scaling, source: '穿透攻击' }, cost: { ap: 0 } },
      { blockIgnoreRatio: 0.25, apCost: 0 },
    ],
    ['a hit rate stage', operations(scale('hitRate', 0.05)), { accuracy }, { hitRateModifier: 0.05 }],
    ['its accuracy', {}, { accuracy }, { hitRateModifier: 0.1, accuracyProfile: 'technique_area' }],
    ['a guard', { block: 30 }, { tags: ['Guard'] }, { effects: { blockToIncomingScale: true } }],
    [
      'special fields',
      { special: { tacticalResourceGain: 2, damage: 99 } },
      {},
      { tacticalResourceGain: 2, damage: 0 },
    ],
    [
      'a constitution',
      {},
      { tags: ['special_constitution_curse_body'] },
      { specialHandTags: ['special_constitution_curse_body'] },
    ],
    [
      'positive energy',
      { special: { rctOutput: true } },
      {},
      {
        rctOutputExternal: true,
        rctOutputHealScale: 0.8,
        effects: { rctOutputExternal: true, rctOutputInstantKillCurses: true },
      },
    ],
    [
      'a selection rule',
      { special: { atomicEffects: [{ tool: 'selection_rule', params: { ignoreSelectionLimit: true } }] } },
      {},
      { ignoreHandSelectionLimit: true, doesNotCountTowardSelectionLimit: false },
    ],
    [
      'evidence for the trial alone',
      operations(resource('evidencePressure', 1)),
      { contexts: ['trial_allowed'] },
      { domainSpecific: true },
    ],
    ['evidence anywhere', operations(resource('evidencePressure', 1)), {}, { domainSpecific: false }],
    [
      'an opening',
      {},
      { domain: { id: 'unknown', action: 'expand' } },
      { domainProfileId: 'unknown', effects: { activateDomain: true, releaseDomain: false } },
    ],
  ])('reads %s', (_, effect, changes, expected) => {
    // The match is partial, so a row lists just the fields it is about.
    expect(prepare(battleCard(effect, changes))).toMatchObject(expected);
  });

  it('gives no shield to an attack or a summon with a block', () => {
    // The first card is an attack by default; the second is a defence by type but summons a unit,
    // and that outweighs the type.
    for (const changes of [{}, { type: 'defense', ...summoning() }])
      expect(prepare(battleCard({ block: 30 }, changes)).effects?.blockToIncomingScale).toBeUndefined();
  });

  it('adds what its domain action does', () => {
    const domain = { id: 'ysquell_wisterhal', action: 'expand_wisterhal' };
    const action = prepare(battleCard(operations(resource('domainLoad', 100)), { domain }));
    expect(action).toMatchObject({ domainName: '维斯特哈', domainActionId: domain.action });
    // The card's own 100 and the 5 of the domain action add up; neither replaces the other.
    expect(action.effects?.domainLoadDelta).toBe(105);
    expect(action.effects?.opponentStatuses).toMatchObject([{ id: 'shikigamiAutoAttack' }]);
    expect(action.effects?.weightDeltas).toEqual({ domain: 0.45, resource: 0.45 });
  });
});

describe('a summoned unit', () => {
  // The reduction ratio of 2 is out of range, so the first row can show that stored values are
  // limited too: it comes out as 0.9.
  const stored = {
    damage: 36,
    block: 24,
    damageReductionRatio: 2,
    blockIgnoreRatio: 0,
    accuracyProfile: 'none',
    damageType: 'summon',
  } as const;

  // Stored hit points are used only when there are some: 130 stays, while 0 makes the unit fall
  // back on a derived 234. With no stored unit at all, the damage is the card's own 23.76.
  it.each([
    [
      { ...stored, hp: 130 },
      { maxHp: 130, damage: 36, damageReductionRatio: 0.9 },
    ],
    [
      { ...stored, hp: 0 },
      { maxHp: 234, block: 24 },
    ],
    [null, { maxHp: 83, damage: 23.76 }],
  ])('stored as %j has %j', (unit, stats) => {
    expect(prepare(battleCard({ damage: 23.76 }, summoning({ unit }))).unitStats).toMatchObject(stats);
  });

  it('stands in the zone that its words name, and attacks in melee unless it says otherwise itself', () => {
    const summon = summoning({
      uniqueKey: 'once',
      maintenance: { ceCost: 6, mandatoryWhileAnyUnitTag: null },
    });
    const { summonSpec } = prepare(
      battleCard({ special: { durationRounds: 3 } }, { ...summon, tags: ['咒灵'], accuracy }),
    );
    // The tag 咒灵 picks the zone label and joins the unit's tags. The card's technique_area stays
    // on the unit itself, while its attack profile falls back to melee and still takes over the
    // modifier 0.1.
    expect(summonSpec).toMatchObject({
      unitName: '试',
      placement: 'shikigami_zone',
      zoneLabel: '咒灵式神区',
      uniqueSummonKey: 'once',
      durationRounds: 3,
      maintenanceCeCost: 6,
      unitStats: {
        tags: ['summoned_unit', '召唤单位', '咒灵', 'shikigami', '式神'],
        accuracyProfile: 'technique_area',
        attackProfile: { accuracyProfile: 'melee', hitRateModifier: 0.1 },
      },
    });
  });
});

describe('a card for a hand', () => {
  // The general tag attack is passed over and shrine becomes both hand tag and family. A common
  // card loses the card_ prefix in its id but keeps it in cardId. An actionId of the card's own
  // wins over both forms, and sourceCardId then keeps the link to the card.
  it.each<[Partial<DuelAction>, Partial<DuelAction>]>([
    [
      { matchTags: ['attack', 'shrine'] },
      {
        id: 'card_test',
        specialHandCard: true,
        特殊手札: ['shrine'],
        sourceTechniqueFamily: 'shrine',
        handSource: 'battle-direct-card',
      },
    ],
    [
      { matchTags: ['public_baseline'] },
      {
        id: 'test',
        cardId: 'card_test',
        specialHandCard: false,
        specialHandTags: [],
        handSource: 'battle-direct-common-card',
      },
    ],
    [
      { actionId: 'own', effect: { special: { summary: '另', mechanicId: 'm' } } },
      { id: 'own', sourceCardId: 'card_test', description: '另', mechanicIds: ['m'] },
    ],
  ])('with %j has %j', (changes, expected) => {
    expect(prepareDirectBattleCardHandAction(battleCard({}, changes))).toMatchObject(expected);
  });

  it('can be made of every shipped card, which is found again by the id of its action', () => {
    // Guards the loop below, which would pass without checking anything if the list were empty.
    expect(getRawDuelSpecialCards().length).toBeGreaterThan(50);
    for (const card of getRawDuelSpecialCards()) {
      const action = prepareDirectBattleCardHandAction(card);
      // The spaces around the id must not matter, and the answer is the very record from the raw
      // list, not a copy.
      expect(getDuelSpecialCardByCardId(` ${action.id} `)).toBe(card);
      // A strict comparison after a round trip through JSON also catches keys that hold undefined,
      // so an action can be saved and loaded without changing shape.
      expect(JSON.parse(JSON.stringify(action))).toStrictEqual(action);
    }
  });
});
