/*
 * Follows summoned units from the card that calls them, through upkeep and expiry, to the attacks
 * they make for their owner. Summoning puts a live unit into the battle, and upkeep, cleanup and
 * assist later find it there, so a test may change the returned unit and see the effect. Upkeep
 * and assist act once per round, which is why the tests advance battle.round between calls. Rounds
 * count from 0, while the turns written into ids and records count from 1.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { prepareDirectBattleCardHandAction } from '../../../../game/duel/actions/battle-cards.ts';
import { isDuelCursedSpiritTarget, isDuelCurseTarget } from '../../../../game/duel/field/curses.ts';
import { hasTenShadowsShikigamiBeenSummoned } from '../../../../game/duel/field/once-summons.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import { getVirtualMass } from '../../../../game/duel/stocks/virtual-mass.ts';
import { applyDuelSummonAssist } from '../../../../game/duel/summons/assist.ts';
import { applyDuelSummonAction } from '../../../../game/duel/summons/summoning.ts';
import {
  applyDuelSummonUpkeep,
  cleanupExpiredDuelBattlefieldUnits,
} from '../../../../game/duel/summons/upkeep.ts';
import type { DuelAction, DuelBattle, DuelSide, SummonSpec, UnitStats } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { newBattle, newFighter, newResource } from '../battle.ts';
import { loadShippedDuel, shippedCard } from '../shipped.ts';

// One test below replaces the card list in the shared state, so the shipped data is loaded again
// before each test.
beforeEach(loadShippedDuel);

/**
 * Throws when the action summons nothing, so the callers can use the unit without checking for
 * null.
 */
function summonBy(battle: DuelBattle, action: DuelAction, side: DuelSide = 'left') {
  const result = applyDuelSummonAction(action, getDuelSideResources(battle, side).actor, battle);
  if (!result) throw new Error('nothing was summoned');
  return result;
}

/**
 * Builds a plain unit of 50 HP and 10 damage. Stats override these numbers one by one, while the
 * spec is spread last and could replace the card id or the whole set of stats.
 */
function summon(battle: DuelBattle, stats: UnitStats = {}, spec: Partial<SummonSpec> = {}) {
  const unitStats = { maxHp: 50, damage: 10, ...stats };
  return summonBy(battle, { id: 'call', summonSpec: { unitCardId: 'crow', unitStats, ...spec } }).unit;
}

/**
 * This and the helper below act for the left side; a unit given to the right side can be a target
 * here but does not attack.
 */
const upkeep = (battle: DuelBattle) => applyDuelSummonUpkeep(battle.resourceState.p1, battle);
const assist = (battle: DuelBattle) =>
  applyDuelSummonAssist(battle.resourceState.p1, battle.resourceState.p2, battle);

describe('summoning', () => {
  it('calls the shipped hounds, once a battle', () => {
    const battle = newBattle();
    const hounds = prepareDirectBattleCardHandAction(shippedCard('card_ten_shadows_hounds'));
    const { unit } = summonBy(battle, hounds);
    // The id is made of the card, the side, the turn and a running number: round 0 is turn 1, and
    // this is the first unit.
    expect(unit).toMatchObject({
      id: `${hounds.summonSpec?.unitCardId}_left_1_1`,
      zoneLabel: '式神区',
      hp: hounds.unitStats?.maxHp,
    });
    expect(battle.summonLog).toMatchObject([{ unitId: unit.id, uniqueTenShadowsSummon: true }]);
    // The limit is tested through the battle's record of past summons, asked with the same card,
    // and not by a second attempt.
    expect(hasTenShadowsShikigamiBeenSummoned(battle, 'left', hounds)).toBe(true);
    expect(assist(battle)?.attacks).toMatchObject([{ unitId: unit.id }]);
  });

  // Without a placement the tags decide it, and an explicit placement needs no tag. The zone label
  // is a separate matter: the frog stands on the battlefield and still bears the label of the
  // shikigami zone.
  it.each([
    [{ tags: ['式神'] }, 'shikigami_zone', '式神区'],
    [{ tags: ['咒灵'] }, 'shikigami_zone', '咒灵式神区'],
    [{ tags: ['shadow_frog'] }, 'battlefield', '式神区'],
    [{ placement: 'shikigami_zone' }, 'shikigami_zone', '式神区'],
    [{}, 'battlefield', ''],
  ])('places %j', (stats, placement, zoneLabel) => {
    expect(summon(newBattle(), stats)).toMatchObject({ placement, zoneLabel });
  });

  it('gives a guard its priority and a price, but lets a berserk unit serve nobody', () => {
    const battle = newBattle();
    const stats = { maxHp: 300, damage: 100, guardRules: { protectOwner: true } };
    // The same guard rules yield a priority of 10 for an owned unit but none for this one, which
    // has no controller to protect.
    const wild = summon(battle, stats, { control: 'neutral_berserk' });
    // In its first turn a unit owes no upkeep anyway. Moving on a round makes sure the null comes
    // from the unit being berserk.
    battle.round = 1;
    expect([
      wild.side,
      wild.controllerSide,
      wild.guardRules.priority,
      upkeep(battle),
      assist(battle),
    ]).toEqual(['neutral', '', undefined, null, null]);
    // No price was given, so 43 is worked out from the strong stats. The id ends in 2_2: round 1
    // is turn 2, and this is the second unit of the battle.
    expect(summon(battle, stats)).toMatchObject({
      id: 'crow_left_2_2',
      maintenanceCeCost: 43,
      guardRules: { priority: 10 },
    });
  });

  it("hands the companion's finisher to its owner once, as a card of his family", () => {
    // Borrows damage and cost from a shipped strike under the finisher's id, so the expectations
    // below can refer to the card itself instead of fixed numbers.
    const cannon = {
      ...shippedCard('card_ce_burst_strike'),
      id: 'card_calvenne_true_pure_love_cannon',
      name: '真-纯爱大炮',
      matchTags: ['calvenne_copy'],
    };
    // The filter drops a card with the same id before adding this one, so a lookup by id finds the
    // altered card. The condition also satisfies the type, which allows for no cards.
    if (state.battleCards)
      state.battleCards = {
        ...state.battleCards,
        cards: [...state.battleCards.cards.filter(({ id }) => id !== cannon.id), cannon],
      };
    const battle = newBattle();
    const manifestation = {
      id: 'calvenne_ysmeer_full_manifestation',
      summonSpec: { unitCardId: 'ysmeer', requiresMaintenanceCardId: 'card_melee_chain_pressure' },
      effects: { grantHandCardsOnSummon: ['card_divergent_fist_delay', 'nothing'] },
    };
    summonBy(battle, manifestation);
    // The manifestation is called twice on purpose. The second call still reports two granted
    // cards, but the hand below holds exactly three in all: one finisher, one fist and one
    // maintenance card. The unknown id 'nothing' adds no card.
    expect(summonBy(battle, manifestation).grantedHandCards).toHaveLength(2);
    expect(battle.handState.left.cards).toMatchObject([
      {
        label: '真-纯爱大炮',
        handSource: 'ysmeer-manifestation-granted',
        sourceTechniqueFamily: 'calvenne_copy',
        damage: cannon.effect.damage,
        ceCost: cannon.cost.ce,
      },
      {
        handSource: 'summon-granted',
        retainedPermanent: true,
        generatedBy: manifestation.id,
        generatedRound: 1,
      },
      { handSource: 'generated-maintenance' },
    ]);
  });
});

describe('from turn to turn', () => {
  it('lets a unit of two turns go at the start of its third', () => {
    const battle = newBattle({ round: 2 });
    const unit = summon(battle, {}, { durationRounds: 2 });
    // The copies differ in their round but share the units, so the expiry in round 4 lasts and
    // round 5 finds nothing more to remove. Summoned in round 2, the unit has rounds 2 and 3.
    expect([3, 4, 5].map((round) => cleanupExpiredDuelBattlefieldUnits({ ...battle, round }).length)).toEqual(
      [0, 1, 0],
    );
    // Expiry is not defeat: the HP stay at 50. The recorded round is the turn number, so round 4
    // is written as 5.
    expect(unit).toMatchObject({ active: false, expiredRound: 5, hp: 50 });
  });

  it('pays in the order of coming, once a turn and not in the first', () => {
    const battle = newBattle();
    battle.resourceState.p1.ce = 40;
    // From 40 CE the first unit takes 30, and the remaining 10 do not cover the 20 of the second.
    // Another order would dismiss another unit. The third costs nothing and appears neither as
    // paid nor as dismissed.
    const units = [30, 20, 0].map((maintenanceCeCost) => summon(battle, {}, { maintenanceCeCost }));
    expect(upkeep(battle)).toBeNull();
    battle.round = 1;
    expect(upkeep(battle)).toMatchObject({
      paid: [{ costCe: 30 }],
      dismissed: [{ requiredCe: 20, availableCe: 10 }],
    });
    // A second upkeep in the same round returns null and charges nothing, so the 10 CE are still
    // there.
    expect([upkeep(battle), battle.resourceState.p1.ce, ...units.map(({ active }) => active)]).toEqual([
      null,
      10,
      true,
      false,
      true,
    ]);
  });

  it('feeds the bird on mass alone', () => {
    const battle = newBattle({ left: newFighter('left', { specialHandTags: ['star_rage'] }) });
    // The flag is set on the live unit after the summoning, and upkeep then asks for virtual mass
    // instead of CE.
    const bird = Object.assign(summon(battle), { starRagePelldryx: true });
    battle.round = 1;
    expect(upkeep(battle)?.paid).toMatchObject([{ costVirtualMass: 1 }]);
    expect(getVirtualMass(battle, 'left')).toBe(0);
    battle.round = 2;
    upkeep(battle);
    // The full 100 CE do not help: a shortage of mass dismisses the bird, and CE is not taken in
    // its place.
    expect([bird.dismissedReason, battle.resourceState.p1.ce]).toEqual([
      'maintenance-virtual-mass-shortage',
      100,
    ]);
  });
});

describe('the assist', () => {
  const sure = { deterministicHit: true };

  // The number of attacks is whole and lies between 1 and 3: 5 is cut to 3, 0 still gives one
  // attack, and 2.4 gives 2.
  it.each([
    [5, 3],
    [0, 1],
    [2.4, 2],
  ])('makes of %d actions %d attacks, once a turn', (actionsPerRound, attacks) => {
    const battle = newBattle();
    summon(battle, { actionsPerRound });
    expect([assist(battle)?.attacks.length, assist(battle)]).toEqual([attacks, null]);
  });

  it('sends only the two most dangerous curses', () => {
    const battle = newBattle();
    // Of the curses with 3, 5 and 4 damage the weakest stays behind. The unit of 1 damage has no
    // curse tag, so it does not count towards the two and attacks as well.
    for (const damage of [3, 5, 4]) summon(battle, { damage, tags: ['咒灵'] });
    summon(battle, { damage: 1 });
    expect(assist(battle)?.units.map(({ damage }) => damage)).toEqual([5, 4, 1]);
  });

  it('hurts and shakes the fighter, until a unit of his stands there', () => {
    const battle = newBattle();
    const foe = battle.resourceState.p2;
    summon(battle, { damage: 26, ...sure });
    const first = assist(battle);
    // The shock is taken from the fighter's stability, which goes from 0.5 to 0.46.
    expect([first?.stabilityShock, foe.stability, foe.hp < 100]).toEqual([0.04, 0.46, true]);
    expect(first?.damage).toBeCloseTo(100 - foe.hp);
    // With a unit on the other side the blow goes to it and no longer shakes the fighter. The dog
    // has the default 50 HP and loses about 23.2.
    const dog = summon(battle, {}, { ownerSide: 'right' });
    battle.round = 1;
    expect(assist(battle)?.attacks).toMatchObject([
      { stabilityShock: 0, target: { id: dog.id, selectionMode: 'summon_unit_duel' } },
    ]);
    // 26, of which the two balanced tactics leave 0.97 × 0.92.
    expect(dog.hp).toBe(26.8);
  });

  // The roll is fixed at 0.6, and a blow misses when its hit rate lies below that: 0.56 is evaded,
  // 0.77 is not. The last row lands at a rate of 0.05, because a deterministic hit ignores the
  // roll.
  it.each([
    [{ raw: { martialScore: 4 } }, 0, 0.77, false],
    [{ raw: { martialScore: 16 }, attackProfile: { hitRateModifier: 8 } }, 0, 0.94, false],
    [{}, 0.1, 0.56, true],
    [{ ...sure }, 0.9, 0.05, false],
  ])('aims with %j against an evasion of %d', (stats, evasionBonus, hitRate, evaded) => {
    const battle = newBattle({ rng: () => 0.6 });
    battle.resourceState.p2.statusEffects.push({ id: 'nimble', evasionBonus });
    summon(battle, stats);
    expect(assist(battle)?.attacks).toMatchObject([{ hitRate, evaded }]);
    // An evaded blow must leave the HP untouched, and one that lands must cost some.
    expect(battle.resourceState.p2.hp === 100).toBe(evaded);
  });

  it('weighs a blow by domain, companion and borrowed strength', () => {
    const battle = newBattle({ left: newFighter('left', { baseStats: { cursedEnergy: 'S' } }) });
    summon(battle, {}, { unitCardId: 'ysmeer_full_manifestation' });
    summon(battle, { cePoolDamageScale: 1, cePoolMaxMultiplier: 2 }).starRagePelldryx = true;
    // The companion's bonus goes by the unit's card id; the second unit combines the bird's flag
    // with a share of its owner's cursed energy.
    expect(assist(battle)?.attacks).toMatchObject([{ damageScale: 1.25 }, { damageScale: 1.85 }]);
    battle.round = 1;
    battle.resourceState.p2.domain.active = true;
    // An active domain on the opponent's side weakens the blow: 10 × 1.25 × 0.75 = 9.375, reported
    // as 9.
    expect(assist(battle)?.attacks[0]).toMatchObject({ domainDamageScale: 0.75, damage: 9 });
  });

  it('has the general heal once and destroy a curse, and a suppressed tool do nothing', () => {
    const battle = newBattle({ right: newFighter('right', { traits: ['curse_spirit'] }) });
    // The HP are lowered to 10 after the summoning to leave room for healing. Two attacks with a
    // regeneration of 7 end at 17, not 24, so it is applied once.
    summon(
      battle,
      { ...sure, blimmerathTurnEndHpRegen: 7, actionsPerRound: 2 },
      { unitName: '布丽默拉' },
    ).hp = 10;
    // The suppressed round is compared as a turn number, so 1 covers round 0. The unit still
    // appears among the attacks, with 0 damage.
    summon(battle, { dravmireHandSword: true }).dravmireSuppressedRound = 1;
    expect(assist(battle)?.attacks).toMatchObject([
      { instantKill: true, damageApplied: 100 },
      { unitHpAfterRegen: 17 },
      { suppressed: true, damage: 0 },
    ]);
  });
});

// The two answers differ on purpose: a cursed object or a grade naming a curse counts as a curse
// without being a spirit. Space and capitals around a trait are ignored, and cursed_tool shows
// that a similar word is not enough.
it.each([
  [{ traits: ['咒物'], isCurse: true }, true, false],
  [{ traits: [' Disaster_Curse'] }, true, true],
  [{ officialGrade: '特级咒灵' }, true, false],
  [{ traits: ['cursed_tool'] }, false, false],
])('tells curses from cursed spirits: %j', (profile, isCurse, isSpirit) => {
  const fighter = newResource('left', { characterCardProfile: newFighter('left', profile) });
  expect([isDuelCurseTarget(fighter), isDuelCursedSpiritTarget(fighter)]).toEqual([isCurse, isSpirit]);
});
