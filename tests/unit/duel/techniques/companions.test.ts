/*
 * Follows summoned helpers from their arrival to their fall: a curse that lends its tools to later
 * cards, and shikigami whose tracks strengthen a screen. Each play changes state kept on the
 * battle, and the next play reads it, so the sequence of plays is the real subject of each test.
 * `fell` strikes a unit down between plays. Effects are expected to end with the unit or with the
 * round.
 */
import { describe, expect, it } from 'vitest';
import { setDuelUnitHp } from '../../../../game/duel/field/units.ts';
import type { DuelAction, DuelBattle } from '../../../../game/duel/types.ts';
import { sitDown } from './table.ts';

/**
 * Drops the unit to 0 HP but leaves it in the list, so later plays must tell a fallen unit from
 * one that was never summoned. A name that matches nothing does nothing.
 */
function fell(battle: DuelBattle, name: string): void {
  for (const unit of battle.battlefieldUnits ?? []) if (unit.name === name) setDuelUnitHp(unit, 0);
}

describe('the weapon inventory', () => {
  const cycle: DuelAction = { id: 'card_weapon_inventory_curse_cycle', tags: ['咒具'] };
  const blade: DuelAction = {
    id: 'blade',
    tags: ['咒具'],
    blockIgnoreRatio: 0.8,
    effects: { damageScale: 2 },
  };

  it('comes once, and lends each tool in turn to one cursed-tool card', () => {
    const { play, battle } = sitDown();
    // Before the curse is summoned the card must come back as the same object.
    expect(play(blade).action).toBe(blade);
    expect(play(cycle).weaponInventoryCurse).toMatchObject({
      created: true,
      inventorySize: 3,
      pendingUses: 1,
    });
    expect(battle.actionUiMessage).toBe('武器库咒灵换装：文德博；下一张咒具牌获得对应增益。');
    // A card without the cursed-tool tag must not use up the pending loan, which the blade takes
    // next: 2 × 1.18 = 2.36.
    expect(play({ id: 'punch' }).weaponInventoryCurse).toBeUndefined();
    expect(play(blade)).toMatchObject({
      action: { effects: { damageScale: 2.36 } },
      weaponInventoryCurse: { equippedId: 'wendrabo', pendingUses: 0, consumed: true },
    });

    play(cycle);
    expect(play(blade).action.blockIgnoreRatio).toBe(0.9);
    play(cycle);
    expect(play(blade).action.hitRateModifier).toBe(0.18);
    // The fourth turn wraps round to the first of the three tools, and the curse already standing
    // is not created again.
    expect(play(cycle).weaponInventoryCurse).toMatchObject({ created: false, equipped: { label: '文德博' } });
    expect(battle.battlefieldUnits).toMatchObject([
      {
        name: '武器库咒灵',
        hp: 80,
        maintenanceCeCost: 0,
        expiresAfterRound: 0,
        guardRules: { neverCountsAsGuard: true },
      },
    ]);
  });

  it('arms one use however often it turns, and none for its own card', () => {
    const { play } = sitDown();
    play(cycle);
    // The cycle card carries the cursed-tool tag too, so it could take the loan itself. It must
    // pass unchanged and only move on to the second tool, still with a single use pending.
    expect(play(cycle).action).toBe(cycle);
    expect(play(blade).weaponInventoryCurse).toMatchObject({ equippedId: 'ophirant' });
    expect(play(blade).action).toBe(blade);
  });

  it('keeps the first three of an authored catalogue, and fills in what they leave out', () => {
    const { play, battle } = sitDown();
    // The unknown `luck` falls back to `damageScale` at 1.18, a known kind without a value gets
    // its own default, and a missing id or label is made from the position. Ids count from 0,
    // labels from 1. The fourth entry is dropped.
    const inventory = [
      { bonusKind: 'luck' },
      { name: '钩', bonusKind: 'hitRateModifier' },
      { id: 'c', value: 2 },
      {},
    ];
    play({ ...cycle, effect: { special: { weaponInventoryCurse: { inventory } } } });
    expect(battle.weaponInventoryCurseState?.left?.inventory).toEqual([
      { id: 'inventory_tool_0', label: '咒具1', bonusKind: 'damageScale', value: 1.18 },
      { id: 'inventory_tool_1', label: '钩', bonusKind: 'hitRateModifier', value: 0.18 },
      { id: 'c', label: '咒具3', bonusKind: 'damageScale', value: 2 },
    ]);
  });

  it('lends nothing once it has fallen, and is not replaced', () => {
    const { play, battle } = sitDown();
    play(cycle);
    fell(battle, '武器库咒灵');
    expect(play(blade).action).toBe(blade);
    expect(play(cycle).weaponInventoryCurse).toMatchObject({ created: false, active: false, pendingUses: 0 });
    expect(battle.actionUiMessage).toBe('武器库咒灵已无法继续换装。');
  });
});

describe('the orbit shikigami', () => {
  const orbit: DuelAction = { id: 'shikigami_orbit_domain' };
  const screen: DuelAction = { id: 'shikigami_tracking_screen', effect: { block: 20 } };

  it('lay two tracks that turn into block for three turns', () => {
    const { play, battle } = sitDown({ round: 2 });
    expect(play(orbit).kelzornOrbit).toMatchObject({
      activeTrackCount: 2,
      durationRounds: 3,
      expiresAfterRound: 5,
    });
    expect(battle.battlefieldUnits).toMatchObject([
      { name: '凯佐恩·巡地式神', hp: 96, damage: 31, maintenanceCeCost: 0 },
      { name: '凯佐恩·巡空式神', hp: 84, damage: 34, maintenanceCeCost: 0 },
    ]);
    // `battle.round` counts from 0, but the recorded rounds count from 1. Laid at 2, the tracks
    // serve the third to the fifth round, so 4 is their last. The bonus is 8 for each of two
    // tracks, which lifts the block from 20 to 36.
    battle.round = 4;
    expect(play(screen)).toMatchObject({
      action: {
        block: 36,
        effects: { opponentStatuses: [{ id: 'kelzornOrbitZoneControl', outgoingScale: 0.9 }] },
      },
      kelzornOrbit: { blockBonus: 16, zoneControlApplied: true },
    });
    battle.round = 5;
    const lapsed = play(screen);
    expect(lapsed.action.effect).toEqual({ block: 20 });
    expect(lapsed.kelzornOrbit).toEqual({ activeTrackCount: 0, blockBonus: 0, zoneControlApplied: false });
  });

  it('lay one track only after one of them has fallen', () => {
    const { play, battle } = sitDown();
    play(orbit);
    fell(battle, '凯佐恩·巡空式神');
    expect(play(screen).action).toMatchObject({ block: 28 });
    battle.round = 6;
    // The old tracks have lapsed by now, yet the surviving unit is used again and no new one is
    // created. The requested 6 rounds are held to 4, and the first start is kept beside the new
    // refresh.
    const again = play({ ...orbit, kelzornOrbit: { durationRounds: 6 } });
    expect(again.kelzornOrbit).toMatchObject({ createdUnitIds: [], activeTrackCount: 1, durationRounds: 4 });
    expect(battle.kelzornOrbitState?.left).toMatchObject({ startedRound: 1, lastRefreshedRound: 7 });
    // The exact comparison also shows that a single track gives block but no zone control.
    expect(play(screen).action.effects).toEqual({ block: 28 });
  });
});
