/*
 * Plays cards through the duel settlement and checks both the returned result and what is left in
 * the battle: guards, locked defences, the called general, techniques found by name, and the
 * `duelActions` namespace. A story starts from `bout()` or a shipped pairing, then changes that
 * live battle in place with `play`, `lock` or `tryCard`. State carries over from step to step
 * inside a test, so the order of the plays is part of what is tested, and a new turn is made by
 * raising `battle.round` by hand. The namespace tests also go through the shared
 * `state.duelBattle` and put it back to null when they are done.
 */
import { describe, expect, it } from 'vitest';
import { lockBlimmerathHandForTurn } from '../../../../game/duel/battle/proxy-hand.ts';
import { characterTarget } from '../../../../game/duel/damage/targets.ts';
import { duelActions } from '../../../../game/duel/facades/actions.ts';
import { getDuelActionEntry } from '../../../../game/duel/hand-card.ts';
import { buildDuelActionPool } from '../../../../game/duel/pool/pool.ts';
import { isDuelResourceDefeated } from '../../../../game/duel/resources/battlefield.ts';
import { getStock, setStock } from '../../../../game/duel/stocks/stocks.ts';
import { resolveBlimmerathTurnEndAttack } from '../../../../game/duel/techniques/general-strike.ts';
import { TUNING_RITUAL } from '../../../../game/duel/techniques/untamed-general.ts';
import { state } from '../../../../game/state/state.ts';
import { newFighter } from '../battle.ts';
import { fighterIds, loadShippedDuel, shippedBattle, shippedCard } from '../shipped.ts';
import { bout, card, HIT, lock, play, tryCard } from './bout.ts';

// Runs while the module loads, before any test body, because `shippedCard` and `fighterIds` read
// the documents from `state` and would find no card without them.
loadShippedDuel();

const PASS = { id: 'duel_pass_turn' };

describe('a guard', () => {
  it('takes a blow with all that it carries, and is gone once its owner cannot pay', () => {
    const { battle, right } = bout();
    const burning = card({ damage: 50, stabilityDamage: 10 }, { opponentStatuses: [{ id: 'burning' }] });
    play(battle, shippedCard('card_ten_shadows_hounds'), 'right');
    // The 50 damage splits into 42 applied and 8 blocked, all on the guard's account. `opponentHp`
    // reads as a change, so 0 means that the owner lost nothing.
    expect(play(battle, burning)).toMatchObject({
      guardIntercepted: true,
      damageApplied: 42,
      damageBlocked: 8,
      opponentHp: 0,
      opponentStability: 0,
    });
    // The status travels with the blow: a guard that intercepts the damage keeps the burning off
    // its owner too.
    expect(right.statusEffects.map(({ id }) => id)).not.toContain('burning');

    // Upkeep is settled when the owner acts in the new round, so the round moves on and the CE
    // drops to 7 before the pass. With the summon dismissed, the same card now costs the owner the
    // full 50 and leaves the burning on him.
    battle.round += 1;
    right.ce = 7;
    expect(play(battle, PASS, 'right').summonUpkeep?.dismissed).toMatchObject([{ name: '萨洛芬' }]);
    expect(play(battle, burning)).toMatchObject({ guardIntercepted: false, opponentHp: -50 });
    expect(right.statusEffects.map(({ id }) => id)).toContain('burning');
  });
});

describe('a locked defence', () => {
  const attack = card({ damage: 100 }, {}, { id: 'attack', cost: { ce: 40 } });
  const guard = card({}, { incomingHpScale: 0.6 }, { id: 'guard', type: 'defense', cost: { ce: 30 } });

  // Locking charges nothing, so CE stays at 100, yet the guard already scales the first blow to
  // 60. Playing the locked guard afterwards must not scale again. Only a second play stacks: 100 ×
  // 0.6 × 0.6 = 36.
  it('counts before the first blow, and once', () => {
    const { battle, right } = bout();
    expect(lock(battle, 'right', guard).actions).toMatchObject([{ actionId: 'guard', incomingHpScale: 0.6 }]);
    expect(right.ce).toBe(100);
    expect(play(battle, attack).damageApplied).toBe(60);
    play(battle, guard, 'right');
    expect(play(battle, attack).damageApplied).toBe(60);
    play(battle, guard, 'right');
    expect(play(battle, attack).damageApplied).toBe(36);
  });

  // The plan is paid in order. With 60 CE the attack takes 40 and leaves 20, too little for the
  // guard's 30; 80 covers both, and with the guard first 60 is enough. In the last row 35 does not
  // cover the attack, and the guard behind it still counts.
  it.each([
    [60, [attack, guard], false],
    [80, [attack, guard], true],
    [60, [guard, attack], true],
    [35, [PASS, attack, guard], true],
  ])('with %d CE counts only if it can be paid in its turn (%#)', (ce, plan, isPrimed) => {
    const { battle, left } = bout();
    left.ce = ce;
    expect(lock(battle, 'left', ...plan).applied).toBe(isPrimed);
    expect(battle.actionContext?.left?.incomingHpScale).toBe(isPrimed ? 0.6 : 1);
  });

  // Each card asks for 2 rope out of 3. The first leaves 1 on paper, so the second is dropped from
  // the primed actions, while the real stock stays at 3 because locking only reckons and does not
  // spend.
  it("cannot spend a technique's stock that an earlier card of the plan takes", () => {
    const right = newFighter('right', { specialHandTags: ['drisquane', 'cursed_tool_user'] });
    const { battle } = bout({ right });
    const roped = (id: string) => card({ special: { drisquaneCost: 2 } }, { evasionBonus: 0.1 }, { id });
    setStock(battle, 'right', 'rope', 3);
    expect(lock(battle, 'right', roped('first'), roped('second')).actions).toMatchObject([
      { actionId: 'first' },
    ]);
    expect(getStock(battle, 'right', 'rope')).toBe(3);
  });

  it('orders the plan once a turn, and forgets its markers with the turn', () => {
    const { battle } = bout();
    const primed = lock(
      battle,
      'left',
      guard,
      card({}, { rangeAdjustment: true }, { id: 'range_adjustment' }),
    );
    // The guard was handed in first but comes out last, behind the range adjustment. Index, count
    // and last marker describe the sorted plan, not the order of the arguments.
    expect(battle.selectedHandActions.left.map(({ action }) => action)).toMatchObject([
      { id: 'range_adjustment', selectedIndex: 0, selectedLast: false },
      { id: 'guard', selectedCount: 2, selectedLast: true },
    ]);
    // A second lock in the same round ignores its new plan and returns the very same object, hence
    // `toBe`.
    expect(lock(battle, 'left', attack)).toBe(primed);
    // In the new round the guard's marker is gone, so playing it counts afresh. The scale is 0.6,
    // not 0.36, so last turn's lock does not linger either.
    battle.round += 1;
    play(battle, guard);
    expect(battle.actionContext?.left?.incomingHpScale).toBe(0.6);
  });
});

describe('the general', () => {
  // Gives a fresh bout in which the right side has already played the ritual. The first
  // battlefield unit is taken as the general, and the throw makes a failed call show up here
  // instead of in a later assertion.
  function callGeneral() {
    const fighters = bout();
    const result = play(fighters.battle, TUNING_RITUAL, 'right');
    const [general] = fighters.battle.battlefieldUnits ?? [];
    if (!general) throw new Error('the ritual called nobody');
    return { ...fighters, general, result };
  }

  it('fights for its summoner, and takes him down with it', () => {
    const { battle, left, right, general, result } = callGeneral();
    expect(result.blimmerathProxy).toMatchObject({ active: true, side: 'right', unitId: general.id });
    expect([right.hp, general.hp]).toEqual([1, 500]);
    // A second call while the general stands is refused with a reason and brings no second proxy.
    expect(play(battle, TUNING_RITUAL, 'right').blimmerathProxy).toEqual({
      active: false,
      reason: '布丽默拉已经存在于战场',
    });

    // The fallback to `PASS` only satisfies a missing hand; the next assertion needs a card that
    // really hurts the left side.
    play(battle, getDuelActionEntry(lockBlimmerathHandForTurn(battle, 'right') ?? PASS), 'right');
    expect(left.hp).toBeLessThan(500);
    // The 300 goes to the general, so the summoner keeps his 1 HP. The 2000 that follows is more
    // than the general has left, and the summoner falls with it.
    expect(play(battle, card({ damage: 300 })).damageTarget?.selectionMode).toBe('blimmerath_proxy_guard');
    expect(right.hp).toBe(1);
    play(battle, card({ damage: 2000 }));
    expect(isDuelResourceDefeated(right, battle)).toBe(true);
    expect(battle.blimmerathProxy?.right?.active).toBe(false);
  });

  it('comes with sound numbers from a damaged document', () => {
    const shipped = state.duelHandInjectionsV2;
    const damaged = { maxHp: 500, damage: '?', damageReductionRatio: '?', block: {}, tags: [null] };
    state.duelHandInjectionsV2 = { runtimeUnits: { blimmerath_unattuned_unit: damaged } };
    const { battle, general } = callGeneral();
    // The shipped document returns before the blow, so the numbers tested are those the unit took
    // when it was called. The unreadable damage became 0, and the unreadable reduction takes
    // nothing off: 500 − 100 = 400.
    state.duelHandInjectionsV2 = shipped;
    play(battle, card({ damage: 100 }));
    expect(general).toMatchObject({ hp: 400, damage: 0 });
  });

  it('holds its summoner at 1 HP against a slash that passes it, and adapts to that slash', () => {
    const { battle, right } = callGeneral();
    const slash = card({ damage: 100 }, {}, { id: 'world_slash', accuracy: { profile: 'world_slash' } });
    // Three slashes of 100 against a summoner at 1 HP would kill him if the floor did not hold on
    // every hit. The adaptation count climbs by one per slash.
    const sent = [1, 2, 3].map(() => play(battle, slash).blimmerathAdaptation?.countAfter);
    expect(sent).toEqual([1, 2, 3]);
    expect(right.hp).toBe(1);
  });

  it('heals and strikes when it is asked to end a turn, and destroys a curse outright', () => {
    // Without a called general the answer is undefined; once one exists but is inactive, as at the
    // end of this test, it is an empty list.
    expect(resolveBlimmerathTurnEndAttack(bout().battle)).toBeUndefined();
    const { battle, left, general } = callGeneral();
    general.hp = 400;
    expect(resolveBlimmerathTurnEndAttack(battle)).toMatchObject([
      { side: 'right', damage: 250, unitHpAfterRegen: 500, instantKill: false },
    ]);
    // An ordinary strike of 250 would leave 70 of these 320 HP. Against a curse the reported
    // damage is the whole 320, and stability falls to 0 as well.
    Object.assign(left, {
      hp: 320,
      stability: 0.01,
      characterCardProfile: newFighter('left', { isCurse: true }),
    });
    expect(resolveBlimmerathTurnEndAttack(battle)).toMatchObject([{ damage: 320, instantKill: true }]);
    expect([left.hp, left.stability]).toEqual([0, 0]);
    general.active = false;
    expect(resolveBlimmerathTurnEndAttack(battle)).toEqual([]);
  });
});

describe('the techniques that the settlement calls by name', () => {
  // Walks the roster, pits each fighter against himself in a new battle, and returns the first who
  // is offered an available action whose id contains the text. The throw tells a missing offer
  // apart from a failed settlement.
  function findOwner(id: string) {
    for (const owner of fighterIds()) {
      const battle = shippedBattle(owner, owner, { rng: HIT });
      const { p1, p2 } = battle.resourceState;
      const action = buildDuelActionPool(p1, p2, battle).find(
        (held) => held.id.includes(id) && held.available,
      );
      if (action) return { battle, actor: p1, action };
    }
    throw new Error(`nobody is offered ${id}`);
  }

  it('lets a blood conversion stand above the maximum after the clamps', () => {
    const { battle, actor, action } = findOwner('ce_to_hp');
    const result = play(battle, action);
    // `afterHp` must equal the final HP, which shows that no later clamp cut the surplus back to
    // the maximum.
    expect(actor.hp).toBeGreaterThan(actor.maxHp);
    expect(result.bloodManipulation).toMatchObject({
      actualCeCost: result.costCe,
      conversion: { afterHp: actor.hp },
    });
  });

  it("plays the card that the copy blade draws, at the blade's price", () => {
    const { battle } = bout();
    const blade = card({ special: { legacyCopyBladeDraw: true } }, {}, { cost: { ce: 25 } });
    const outcome = tryCard(battle, blade);
    expect(outcome).toMatchObject({ costCe: 28, copyBlade: { sourceActionId: 'card_test' } });
    expect(battle.actionUiMessage).toBe(
      `复制刀抽取：${outcome.copyBlade?.copiedName} 已通过原术式结算管线发动。`,
    );
    // Although the drawn card runs inside the blade's play, just one such entry may reach the log.
    expect(battle.resourceLog.filter(({ title }) => title.includes('手法'))).toHaveLength(1);
  });
});

describe('the published namespace', () => {
  it('plays in the running battle, and answers nothing without one', () => {
    const { battle, left, right } = bout();
    const punch = card({ damage: 30 });
    // With no running battle, the effect call answers undefined, while priming answers a full
    // refusal object that callers can read without a check.
    state.duelBattle = null;
    expect(duelActions.applyDuelActionEffect(punch, left, right)).toBeUndefined();
    expect(duelActions.primeDuelLockedDefenseActions([punch], left, right)).toEqual({
      applied: false,
      reason: '战斗资源缺失',
      actions: [],
    });
    state.duelBattle = battle;
    expect(duelActions.applyDuelActionEffect(null, left, right)).toBeUndefined();
    expect(duelActions.applyDuelActionEffect(punch, left, right)).toMatchObject({ damageApplied: 30 });
    expect(duelActions.getDuelActionAvailability(punch, left, right).available).toBe(true);
    expect(duelActions.pickDuelActionChoices(left, right, null, 2)).toHaveLength(2);
    state.duelBattle = null;
  });

  it('passes over what a foreign caller hands it in place of a card or a target', () => {
    const { battle, left, right } = bout();
    const guard = card({}, { incomingHpScale: 0.5 });
    const plan = [null, 5, {}, { action: null }, { action: 5 }, guard];
    // Only the last of the six entries is a usable card; the others are skipped without a throw.
    // The battle is passed in directly, since none is running in `state` yet.
    expect(duelActions.primeDuelLockedDefenseActions(plan, right, left, battle).actions).toHaveLength(1);

    const strike = duelActions.applyDuelStandardDamageToTarget;
    expect(strike(null, 10, battle)).toEqual({ targetType: '', applied: 0, overkill: 0, defeated: false });
    state.duelBattle = battle;
    // The amount arrives as text and is read as the number 10. The null battle falls back to the
    // one in `state`, which is why it is set just before.
    expect(strike(characterTarget(left), '10', null, null)).toMatchObject({
      damageMitigation: { incomingBeforeDefense: 10 },
    });
    state.duelBattle = null;
  });

  it('binds only its expected exports, and is lent all that it names', () => {
    // The counts are pinned, so adding or dropping an export or a dependency has to be matched
    // here.
    expect([duelActions.expectedExports.length, duelActions.expectedDependencies.length]).toEqual([17, 29]);
    expect(duelActions.missingDependencies()).toEqual([]);
    expect(duelActions.getBinding('buildDuelActionPool')).toBeNull();
    expect(duelActions.get('buildDuelActionPool')).toBe(duelActions.buildDuelActionPool);
    expect(() => duelActions.get('getDuelActionHpCost')).toThrow(
      "VeskDuelActions: unexpected export 'getDuelActionHpCost'",
    );
  });
});
