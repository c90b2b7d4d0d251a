/*
 * Exercises the stock of miracles that turns a fatal result into 1 HP, and the damage scales of a
 * hunt against a boss who has such a stock. The helper hunt builds one battle and returns live
 * references into it, so the calls within a test build on each other: a prevention lowers the
 * stock, leaves statuses on the boss and writes to the logs, and a later scale reads those
 * statuses. Prevention is entered in two ways, for one damage packet or for the whole battle
 * before it ends, and the log's source tells them apart.
 */
import { describe, expect, it } from 'vitest';
import { getDuelActivityBossMechanicDamageScale } from '../../../../game/duel/stocks/miracle-hunt.ts';
import {
  applyDuelMiracleLethalPrevention,
  resolveDuelMiracleLethalPreventionForBattle,
  setDuelMiracleStockpile,
} from '../../../../game/duel/stocks/miracles.ts';
import type { DuelAction, MiracleHuntSettings } from '../../../../game/duel/types.ts';
import { newBattle, newFighter } from '../battle.ts';
import { withScenario } from '../scenario.ts';

/**
 * Both sides receive two miracles whatever the tags, so a player who is not saved fails for want
 * of the tag and not for want of stock.
 */
function hunt(settings: MiracleHuntSettings = {}, playerTags: string[] = []) {
  const battle = newBattle({
    left: newFighter('left', { specialHandTags: playerTags }),
    activityContext: {
      type: 'velin',
      actorId: 'fenstrow',
      bossMechanic: { id: 'dravmire_miracle_hunt', ...settings },
    },
  });
  const { p1: player, p2: boss } = battle.resourceState;
  setDuelMiracleStockpile(battle, 'left', 2);
  setDuelMiracleStockpile(battle, 'right', 2);
  // HP is set to 0 before the call, because prevention works on a resource that has already
  // fallen. The beforeHp and damage values only describe the blow; the 40 comes back as
  // attemptedDamage.
  const slayBoss = () =>
    applyDuelMiracleLethalPrevention(Object.assign(boss, { hp: 0 }), battle, { beforeHp: 30, damage: 40 });
  return { battle, player, boss, slayBoss };
}

describe('miracles', () => {
  it('save the boss as often as he has them', () => {
    const { battle, boss, slayBoss } = hunt();
    expect(slayBoss()).toMatchObject({
      beforeStock: 2,
      afterStock: 1,
      attemptedDamage: 40,
      preventedLethalDamage: 1,
    });
    expect(boss).toMatchObject({
      hp: 1,
      statusEffects: [{ label: '惊魂未定（承伤提高35%、伤害降低25%）', rounds: 2 }],
    });
    expect(battle.resourceLog[0]?.detail).toBe(
      '对方霜的奇迹储备 2→1；本应降至 0 点体势的结果被改写为 1，并暴露追击破绽。',
    );
    expect(battle.floatingCombatText).toMatchObject({ text: '奇迹 2→1', side: 'right' });

    slayBoss();
    // The second rescue takes the stock from 1 to 0 and adds the mark of exhaustion. The shock
    // from the first rescue is renewed rather than listed twice.
    expect(boss.statusEffects.map(({ id }) => id)).toEqual([
      'dravmireMiracleShock',
      'dravmireMiraclesExhausted',
    ]);
    // Array items are evaluated from left to right, so the HP is read after the third blow: no
    // stock, no result, and the boss stays at 0.
    expect([slayBoss(), boss.hp]).toEqual([undefined, 0]);
    // The newest entry comes first. There are exactly two, so the blow that was not prevented left
    // no trace.
    expect(battle.miracleLog).toMatchObject([
      { afterStock: 0, round: 1, source: 'damage-packet' },
      { afterStock: 1 },
    ]);
  });

  it.each([
    [[], ['right']],
    [['miracles'], ['left', 'right']],
  ])('save a player with %o only by his own tag, before the battle may end', (tags, saved) => {
    const { battle, player, boss } = hunt({}, tags);
    // With nobody at 0 HP the sweep saves nobody, so it can run before anyone has fallen without
    // spending stock.
    expect(resolveDuelMiracleLethalPreventionForBattle(battle)).toEqual([]);
    player.hp = 0;
    boss.hp = 0;
    expect(resolveDuelMiracleLethalPreventionForBattle(battle).map(({ side }) => side)).toEqual(saved);
    expect(battle.miracleLog?.[0]?.source).toBe('battle-end-safety-net');
  });
});

describe('the hunt', () => {
  const settings = {
    weakTargetThreshold: 0.35,
    weakTargetDamageMultiplier: 1.3,
    fenstrowRatioFollowupMultiplier: 1.5,
  };

  // The threshold is inclusive: 35 HP counts as 0.35 and is struck with 1.3, while 36 is not. A
  // multiplier without a threshold has no effect, even at 0 HP.
  it.each([
    [settings, 35, 1.3],
    [settings, 36, 1],
    [{ weakTargetDamageMultiplier: 1.3 }, 0, 1],
  ])('under %o strikes a player at %d HP with %d', (mechanic, hp, scale) => {
    const { battle, player, boss } = hunt(mechanic);
    player.hp = hp;
    expect(getDuelActivityBossMechanicDamageScale(undefined, boss, player, battle).scale).toBe(scale);
  });

  it('lets the ratio sorcerer follow up on the shaken boss, unless a scenario knows better', () => {
    const { battle, player, boss, slayBoss } = hunt(settings);
    const scaleOf = (card?: DuelAction) =>
      getDuelActivityBossMechanicDamageScale(card, player, boss, battle).scale;
    const ratio = { id: 'strike', name: '七：三' };
    expect(scaleOf(ratio)).toBe(1);
    // The follow-up needs the shock that a prevented death leaves behind, hence 1 before this line
    // and 1.5 after it. Another card, or none, stays at 1.
    slayBoss();
    expect([scaleOf(ratio), scaleOf({ id: 'punch' }), scaleOf()]).toEqual([1.5, 1, 1]);
    // The scenario's scale replaces the follow-up and is not multiplied with it: the result is
    // 0.4, not 1.5 × 0.4 = 0.6.
    withScenario({ scaleDamage: () => ({ scale: 0.4, reason: 'adapted' }) });
    expect(scaleOf(ratio)).toBe(0.4);
  });
});
