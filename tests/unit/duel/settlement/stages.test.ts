/*
 * Follows a played card through settlement in the order of its stages: the price and the reasons
 * for refusal, the base of the blow, the scaling by both sides, the miss, and finally the landing
 * with its log. Each test starts from a fresh bout of two fighters with 500 HP and usually changes
 * one thing, so an expected number can be worked out by hand. The plays within a test share that
 * battle: statuses, budgets and stocks left by one card are what the next one meets. Costs and HP
 * in a result are changes, and the resource log has its newest entry first.
 */
import { describe, expect, it } from 'vitest';
import { findStatus } from '../../../../game/duel/statuses.ts';
import type { DuelAction, KarveltGauntlet } from '../../../../game/duel/types.ts';
import { newFighter, newUnit } from '../battle.ts';
import { withScenario } from '../scenario.ts';
import { loadShippedDuel, shippedCard } from '../shipped.ts';
import { bout, card, MISS, play, tryCard } from './bout.ts';

loadShippedDuel();

const blow = (damage: number, changes: Partial<DuelAction> = {}) => card({ damage }, {}, changes);
const gauntlet = () => ({ karveltGauntlet: { bossLife: 1 } as KarveltGauntlet });
/**
 * Wraps one written effect that works on the player's own side. By default it runs before the
 * damage, so it can still alter or refuse the blow of the card that carries it.
 */
const written = (tool: string, params: object, trigger = 'pre-damage') => ({
  effectTools: [{ schema: 'vesk.atomic-effect.v2', id: tool, tool, trigger, target: 'self', params }],
});

describe('paying', () => {
  // The price of 25 becomes 28 through the tactic's 12%. A fighter who holds less pays what he has
  // and still plays. A pool that is not a number is counted as 100, which leaves 72, so NaN does
  // not spread into the battle.
  it.each([
    [12, 12, 0],
    [Number.NaN, 28, 72],
  ])('takes of %d CE what there is of a price of 28', (held, paid, left) => {
    const { battle, left: actor } = bout();
    actor.ce = held;
    expect(play(battle, blow(10, { cost: { ce: 25 } })).costCe).toBe(paid);
    expect(actor.ce).toBe(left);
  });

  it('counts the upkeep of units into the change of CE, also for a pass', () => {
    const { battle } = bout({
      round: 1,
      battlefieldUnits: [newUnit('left', { maintenanceCeCost: 5, damage: 10 })],
    });
    // The change of CE is the price of 28 and the upkeep of 5 together, while costCe names the
    // price alone.
    expect(play(battle, blow(10, { cost: { ce: 25 } }))).toMatchObject({ costCe: 28, actorCe: -33 });
    battle.round += 1;
    const passed = play(battle, { id: 'duel_pass_turn', label: '待机' });
    expect(passed).toMatchObject({ passTurn: true, costCe: 0, actorCe: -5, directDamage: 0 });
    expect(passed.summonAssist?.attacks).toHaveLength(1);
    expect(battle.resourceLog[0]?.detail).toBe('我方岚：我方岚 选择待机；无额外咒力消耗。');
  });

  it('lets nobody play whom a timer has felled', () => {
    const { battle, left, right } = bout();
    // The amount far exceeds the fighter's HP, which stops at 0 and does not go negative.
    const fuse = { delayRounds: 1, scheduledTool: 'adjust_resource', amount: -9999 };
    play(battle, blow(0, written('schedule_effect', fuse)));
    battle.round += 1;
    // Raising the round does not set off the timer by itself. It goes off within this attempt,
    // ahead of the check whether the fighter can act, so the blow of 50 is not dealt.
    expect(tryCard(battle, blow(50))).toMatchObject({ blocked: true, reason: '体势已归零，无法行动' });
    expect([left.hp, right.hp]).toEqual([0, 500]);
  });

  it('refuses a shikigami that was summoned before, and takes nothing for it', () => {
    const { battle, left } = bout();
    const hounds = shippedCard('card_ten_shadows_hounds');
    expect(play(battle, hounds).summon).toMatchObject({ unitName: '萨洛芬', hp: 66, damage: 16 });
    // Read after the first summoning has been paid for, so that the comparison at the end covers
    // the refused attempt alone.
    const { ce } = left;
    expect(tryCard(battle, hounds)).toEqual({
      applied: false,
      blocked: true,
      reason: '该zud式神本场已经召唤过',
      costCe: 0,
      hpCost: 0,
      duplicateSummonBlocked: true,
    });
    expect(left.ce).toBe(ce);
  });

  it('refuses a card whose tactical stock is short, unless it is a copy that does without', () => {
    const { battle } = bout();
    const special = { tacticalResourceKind: 'bombrixCoreCharge', tacticalResourceCost: 99 };
    expect(tryCard(battle, card({ damage: 10, special }))).toMatchObject({
      blocked: true,
      tacticalResourceKind: 'bombrixCoreCharge',
    });
    // The same price of 99 with the copy's flag on it: the stock is as short as before, so the
    // flag alone lets the card through.
    const copy = card({
      damage: 10,
      special: { ...special, ysmeerArsenalCopiedSpecialResourceBypass: true },
    });
    expect(tryCard(battle, copy).blocked).toBeUndefined();
  });

  it('retires expired units although the card is then refused by its own effects', () => {
    const unit = newUnit('left', { durationRounds: 1, expiresAfterRound: 1 });
    const { battle } = bout({ round: 3, battlefieldUnits: [unit] });
    // The card asks for two charges that nobody has gathered. Its refusal comes after the unit's
    // term has been checked, and does not bring the unit back.
    const greedy = blow(10, written('consume_counter', { counterId: 'charge', amount: 2 }));
    expect(tryCard(battle, greedy)).toMatchObject({ blocked: true, customAtomic: { blocked: true } });
    expect(unit.active).toBe(false);
  });

  it('widens a pool of another size only by what the granted ranks are worth', () => {
    const appeal = card({ special: { specialConstitutionEffect: 'super_vessel_morvane_appeal' } });
    const growthFrom = (maxCe: number) => {
      const { battle, left } = bout();
      Object.assign(left, { maxCe, ce: 50, specialConstitutions: ['super_incarnated_vessel'] });
      play(battle, appeal);
      expect(left.ce - 50).toBeCloseTo(left.maxCe - maxCe);
      return left.maxCe - maxCe;
    };
    // Growth has to be the same amount for a pool of 5000 as for one of 100. A share of the pool
    // would give fifty times as much. The CE in hand rises by that same amount.
    expect(growthFrom(5000)).toBeGreaterThan(0);
    expect(growthFrom(5000)).toBeCloseTo(growthFrom(100));
  });

  it('lets the boss announce his slash instead of striking', () => {
    const { battle, left } = bout({ ...gauntlet(), round: 4 });
    const slash = card({ damage: 99 }, { karveltBoundWorldSlash: true }, { cost: { ce: 25 } });
    // The price is paid at the announcement, while the printed 99 is not dealt. What remains is
    // the pending slash, announced in round 4 and due on turn 6.
    expect(play(battle, slash, 'right')).toMatchObject({ delayedWorldSlash: true, costCe: 28, actorCe: -28 });
    expect(left.hp).toBe(500);
    expect(battle.karveltGauntlet).toMatchObject({
      boundWorldSlashUsed: true,
      pendingBoundWorldSlash: { casterSide: 'right', targetSide: 'left', triggerTurn: 6, hitRate: 0.7 },
    });
    expect(battle.resourceLog.map(({ title }) => title)).toEqual(['束缚世界斩预告', '对方手法：试']);
  });
});

describe('the base of a blow', () => {
  it.each([
    ['critical', 0.58],
    ['low', 0.45],
  ] as const)('is a share of the preview for an action of %s risk that is no card', (risk, share) => {
    const { numericPreview, directDamageBeforeScale } = play(bout().battle, {
      id: 'punch',
      damage: 80,
      risk,
    });
    // Keeps the share below meaningful: with a preview of 0, both sides of the comparison would be
    // 0 whatever the risk.
    expect(numericPreview?.finalDamage).toBeGreaterThan(20);
    expect(directDamageBeforeScale).toBe(Math.round((numericPreview?.finalDamage ?? 0) * share));
  });

  // The blow of 40 gains 14, which is 35%. At that rate 10 would gain 3.5, yet it gets 8, so a
  // small blow profits more in proportion.
  it.each([
    [10, 18],
    [40, 54],
  ])('grows from %d to %d in a black flash window, which is spent', (damage, flashed) => {
    const { battle, left, right } = bout();
    left.statusEffects.push({ id: 'blackFlashWindow' });
    expect(play(battle, blow(damage, { blackFlashEligible: true }))).toMatchObject({
      directDamageBeforeScale: flashed,
      blackFlashLabel: '黑闪',
      blackFlashDamageBonus: flashed - damage,
      opponentStability: -0.085,
    });
    expect(left.statusEffects).toEqual([]);
    expect(findStatus(right, 'blackFlashShock')?.label).toBe('黑闪冲击');
  });

  it('adds up the shields of two cards, and lays a delayed status for its turn', () => {
    const { battle, left } = bout({ round: 4 });
    play(battle, card({ shield: 20 }, { delayedSelfStatuses: [{ id: 'debt', triggerDelayTurns: 2 }] }));
    play(battle, card({ shield: 15 }));
    expect(findStatus(left, 'directCardShield')?.value).toBe(35);
    // A card played in round 4 is counted as turn 5, so a delay of 2 turns leads to round 7.
    // Statuses given without a value get 1.
    expect(findStatus(left, 'debt')).toEqual({
      id: 'debt',
      triggerRound: 7,
      appliedTurn: 5,
      rounds: 3,
      value: 1,
    });
  });
});

describe('scaling', () => {
  // The blow comes from the left in all four rows, and the side names the owner of the domain. The
  // attacker's own domain strengthens it and the defender's weakens it, both more sharply in the
  // gauntlet.
  it.each([
    ['left', false, 135],
    ['left', true, 150],
    ['right', false, 75],
    ['right', true, 50],
  ] as const)(
    'by an unopposed domain of the %s side (gauntlet: %s) makes %d of 100',
    (side, isGauntlet, dealt) => {
      const fighters = bout(isGauntlet ? gauntlet() : {});
      fighters[side].domain.active = true;
      expect(play(fighters.battle, blow(100)).damageApplied).toBe(dealt);
    },
  );

  it('leaves out every factor of the attacker where only the defences are to count', () => {
    const { battle, left } = bout();
    left.domain.active = true;
    play(battle, card({}, { outgoingScale: 2 }));
    play(battle, card({}, { incomingHpScale: 0.5 }), 'right');
    // The attacker's domain and his doubling would both raise the blow. With this policy just the
    // defender's half counts, so 100 becomes 50.
    expect(play(battle, blow(100, { atomicDamagePolicy: 'target-defense-only' })).damageApplied).toBe(50);
  });

  it('prevents no more than the budget holds, and knows no limit once it is spent', () => {
    const { battle } = bout();
    play(battle, card({}, { incomingHpScale: 0.5, incomingHpReductionCap: 20 }), 'right');
    // Halving would prevent 50, but the budget allows 20, so 80 gets through and the budget falls
    // to 0.
    expect(play(battle, blow(100)).damageScale).toMatchObject({
      damageAfterDefenderScale: 80,
      uncappedIncomingHpReduction: 50,
      remainingIncomingHpReductionCap: 0,
    });
    expect(battle.resourceLog[0]?.detail).toContain('霜 体势 -80；霜防御抵消伤害 20（减伤 20）');
    // The status outlives its budget. A remaining 0 is not read as a limit, so the full half is
    // prevented.
    expect(play(battle, blow(100)).damageApplied).toBe(50);
  });

  // A buff is normally used up by the first blow that deals damage, so the second is back at 100.
  // With the flag off it stays for both.
  it.each([
    [{}, [130, 100]],
    [{ consumeOutgoingScaleOnDamage: false }, [130, 130]],
  ])('spends a buff %o on blows as %j', (lasting, dealt) => {
    const { battle } = bout();
    play(battle, card({}, { outgoingScale: 1.3, ...lasting }));
    expect([1, 2].map(() => play(battle, blow(100)).damageApplied)).toEqual(dealt);
  });

  // A boss may answer with an amount, a factor or both. What is missing is derived: 50 of 200
  // gives 0.25, and 1.35 gives 270. If both are there the amount decides, and the effective factor
  // is reckoned from it, 100 / 200 = 0.5, while the stated 0.22 is kept beside it.
  it.each([
    [{ damageAfter: 50 }, { scale: 0.25, effectiveScale: 0.25, damageAfter: 50 }],
    [{ scale: 1.35 }, { multiplier: 1.35, effectiveScale: 1.35, damageAfter: 270 }],
    [
      { damageAfter: 100, scale: 0.22 },
      { scale: 0.22, effectiveScale: 0.5, damageAfter: 100 },
    ],
  ])("takes a boss's word %o on a blow of 200", (answer, adjustment) => {
    const { battle } = bout();
    withScenario({ adjustDamage: () => ({ applied: true, ...answer }) });
    const result = play(battle, blow(200));
    expect(result.towerInverseDamageAdjustment).toMatchObject(adjustment);
    expect(result.damageApplied).toBe(adjustment.damageAfter);
    // This entry lies below the card's own, hence index 1. It prints the factor in the scale
    // field, so the third row reads ×0.22 although the damage was halved.
    expect(battle.resourceLog[1]?.detail).toBe(
      `强弱颠倒改变了本次直接伤害。 直接伤害在普通防御前 200.0→${adjustment.damageAfter}.0（×${result.towerInverseDamageAdjustment?.scale.toFixed(2)}）。`,
    );
  });

  it('goes on unchanged when the boss fails, and keeps the eight newest failures', () => {
    const { battle } = bout();
    let failures = 0;
    withScenario({
      adjustDamage() {
        throw new Error(`第${++failures}次`);
      },
    });
    // Nine cards keep the count to one digit, which the check below relies on when it takes the
    // second character of a message. The first failure is the one dropped.
    for (let cards = 0; cards < 9; cards += 1) expect(play(battle, blow(10)).damageApplied).toBe(10);
    expect(battle.towerBossMechanicErrors?.map(({ message }) => message[1]).join('')).toBe('98765432');
  });
});

describe('a miss', () => {
  it('grazes, and applies the pressure on a domain but nothing that needs contact', () => {
    const { battle, left, right } = bout({ rng: MISS });
    // With both domains open neither is unopposed, so no domain factor gets mixed into the numbers
    // below.
    right.domain.active = left.domain.active = true;
    left.statusEffects.push({ id: 'blackFlashWindow' });
    const result = play(
      battle,
      card(
        { damage: 100, domainPressure: 7, special: { blackFlashEligible: true } },
        {
          instantKillOnHit: true,
          opponentDomainLoadDelta: 20,
          opponentStatuses: [{ id: 'burning' }],
          opponentWeightDeltas: { melee: -1 },
        },
        {
          accuracy: { profile: 'melee', evasionAllowed: true, onMiss: { damageScale: 0.3, keepCard: false } },
        },
      ),
    );
    // The window has already raised 100 to 135 when the dice decide. The graze keeps 30% of that,
    // 40.5, rounded to 41. The domain load rises by the pressure of 7 and not by the further 20,
    // which belongs to a hit.
    expect(result).toMatchObject({
      directDamageBeforeScale: 135,
      damageApplied: 41,
      opponentDomainLoad: 7,
      instantKillOnHit: false,
      blackFlashTriggered: false,
      blackFlashDamageBefore: 100,
    });
    expect(right.statusEffects).toEqual([]);
    expect(battle.actionContext?.right?.weightDeltas).toEqual({});
    expect(battle.evasionLog?.[0]).toMatchObject({ round: 1, actorSide: 'left', opponentSide: 'right' });
    expect(battle.resourceLog[0]?.detail).toMatch(/未命中！霜 完成闪避（命中率 [\d.]+%，判定 99.99%）/);
  });

  it('is not rolled for by a card that harms nobody', () => {
    const { battle } = bout({ rng: MISS });
    const result = play(battle, card({}));
    for (const field of ['evasion', 'damageScale', 'damageMitigation'])
      expect(result).not.toHaveProperty(field);
    // An empty log shows that no number was drawn at all, so cards without a blow do not shift the
    // dice for those that follow.
    expect(battle.randomLog).toEqual([]);
  });
});

describe('landing', () => {
  it('sends an instant kill with all the HP of its target, of which a unit still blocks its part', () => {
    const guard = newUnit('right', { hp: 37.2, maxHp: 40, tags: ['guard'], unitStats: { block: 12 } });
    const { battle } = bout({ battlefieldUnits: [guard] });
    // The unit's 37.2 HP are rounded up to 38, so the blow could finish it. The block of 12 leaves
    // 26, and the unit survives.
    expect(play(battle, card({ damage: 1 }, { instantKillOnHit: true }))).toMatchObject({
      directDamage: 38,
      damageApplied: 26,
    });
    expect(battle.resourceLog[0]?.detail).toContain(
      '式神防御抵消伤害 12（格挡 12）；这一击本应致命，霜 没有倒下',
    );
  });

  // The adjustment lets 60% of the blow reach each target. The unit drops from 100 to 40 in both
  // rows, because evasion spares the character alone. He takes 60 less 14%, which is 51.6.
  it.each([
    // The character's body takes 14% off.
    ['hits', {}, 448.4],
    ['is evaded', { rng: MISS }, 500],
  ])('spreads the next blow after a range adjustment over the units, when it %s', (_, dice, characterHp) => {
    const unit = newUnit('right', { hp: 100, maxHp: 100, tags: ['guard'] });
    const { battle, right } = bout({ battlefieldUnits: [unit], ...dice });
    play(battle, card({}, { rangeAdjustment: true }));
    // A card without a blow in between must not use up the adjustment, which waits for the next
    // attack and is then spent, even on a miss.
    play(battle, card({ block: 10 }));
    expect(play(battle, blow(100))).toMatchObject({
      damageTarget: { type: 'aoe', id: 'range_adjustment_aoe' },
      rangeAdjustment: { damageScale: 0.6 },
    });
    expect([unit.hp, right.hp]).toEqual([40, characterHp]);
    expect(play(battle, blow(100))).not.toHaveProperty('rangeAdjustment');
  });

  it('spreads a written area attack only where there are units, if its author says so', () => {
    const sweep = blow(100, written('set_targeting', { scope: 'all-enemies-if-units', damageScale: 0.5 }));
    // With no units there is nothing to spread over, so the scale of 0.5 is left out too and the
    // character takes the full 100.
    expect(play(bout().battle, sweep)).toMatchObject({
      damageApplied: 100,
      damageTarget: { type: 'character' },
    });
    const unit = newUnit('right', { hp: 100, maxHp: 100 });
    expect(play(bout({ battlefieldUnits: [unit] }).battle, sweep).atomicAoe).toMatchObject({
      damageScale: 0.5,
      result: { targetCount: 2 },
    });
    expect(unit.hp).toBe(50);
  });

  it("turns a strong blow weak by the defender's inverse curve, and accounts for it", () => {
    const { battle } = bout();
    // The card names the status that carries the curve and lays that status on its player. The two
    // ids have to match for the curve to take hold.
    const curve = card(
      { special: { inverseDamageCurve: { statusId: 'turned' } } },
      { selfStatuses: [{ id: 'turned' }] },
    );
    expect(play(battle, curve, 'right').inverseDamageCurveActivated?.side).toBe('right');
    expect(play(battle, blow(100))).toMatchObject({
      damageApplied: 42,
      damageScale: { damageAfterDefenderScale: 100, inverseDamageCurveTier: 'high' },
      damageMitigation: { inversePrevented: 58, totalPrevented: 58, applied: 42 },
    });
  });

  it('hits for certain, and draws nothing, by the contract against an unfinished domain', () => {
    const { battle, right } = bout({ rng: MISS });
    Object.assign(right.domain, { active: true, name: '维斯特哈' });
    const unfinishedTenShadowsDomainRule = { damageMultiplier: 2, treatedAsSureHit: true };
    // The contract doubles the blow to 200, and the defender's unopposed domain takes a quarter
    // off, leaving 150. With these dice an ordinary blow would have been evaded.
    const result = play(battle, blow(100, { specialResolution: { unfinishedTenShadowsDomainRule } }));
    expect(result).toMatchObject({ directDamageBeforeScale: 200, damageApplied: 150 });
    expect(battle.randomLog).toEqual([]);
  });

  it('heals the living up to their maximum, and not the defeated', () => {
    const { battle, left } = bout();
    left.hp = 480;
    expect(play(battle, card({ healing: 50 }))).toMatchObject({ actorHealing: 20, actorHp: 20 });
    expect(battle.resourceLog[0]?.detail).toMatch(/；无额外咒力消耗；实际治疗 \+20。$/);
    // Setting the HP directly does not get the card refused, since play would throw if it were.
    // The healing itself is what gets held back.
    left.hp = 0;
    expect(play(battle, card({ healing: 50 }))).toMatchObject({
      actorHealing: 0,
      healingBlockedByDefeat: true,
    });
  });

  it('opens and releases a domain, and tells the scenarios of each card before the log', () => {
    const { battle } = bout({ left: newFighter('left', { domainProfile: '镜池' }) });
    const entriesThen: number[] = [];
    // Notes how many log entries there are at the moment a scenario is told. 0 and then 1 mean
    // that a card's own entry is not yet written at that point.
    withScenario({ recordHit: () => void entriesThen.push(battle.resourceLog.length) });
    expect(play(battle, card({}, { activateDomain: true })).domainActivated).toBe(true);
    expect(play(battle, card({}, { releaseDomain: true })).domainReleased).toBe(true);
    expect(entriesThen).toEqual([0, 1]);
    expect(battle.resourceLog[0]).toMatchObject({ type: 'domain', delta: { actionId: 'card_test' } });
  });

  // The template is written from the left player's view. When the right side plays, the address to
  // the reader is dropped and the opponent in the text becomes the reader's own side.
  it.each([
    ['left', '你把咒力打入对方的节奏', '对手体势剧烈崩坏'],
    ['right', '把咒力打入我方的节奏', '我方体势剧烈崩坏'],
  ] as const)('speaks to the reader when the %s side plays', (side, deed, flash) => {
    const { battle, left, right } = bout();
    // Both fighters get a window, so whichever side plays has a black flash to report.
    for (const fighter of [left, right]) fighter.statusEffects.push({ id: 'blackFlashWindow' });
    const template = { logTemplate: '你把咒力打入对方的节奏。' };
    play(battle, card({ damage: 40, special: { blackFlashEligible: true } }, {}, template), side);
    const { detail } = battle.resourceLog[0] ?? {};
    expect(detail).toContain(`${side === 'left' ? '我方岚' : '对方霜'}：${deed}；`);
    expect(detail).toContain(flash);
  });
});
