/*
 * Checks blows whose effect depends on who is hit, what was dealt or where the fight takes place:
 * the angel's cards, life drain, moves inside a domain, and the filter on manifestation cards.
 * Some go through `play` on a seated table, while life drain and the filter are called directly
 * with the table's fighters and battle. HP, statuses and the log are then read from those same
 * live objects. A second play in a test therefore starts from what the first one left.
 */
import { describe, expect, it } from 'vitest';
import type { BattleDomainActionRuntime } from '../../../../game/duel/battle-cards/domain-actions.ts';
import { applyDuelLifeDrainAfterDamage } from '../../../../game/duel/techniques/life-drain.ts';
import { filterMismatchedCalvenneYsmeerManifestationActions } from '../../../../game/duel/techniques/manifestation-era.ts';
import type { DuelAction, DuelCharacterProfile } from '../../../../game/duel/types.ts';
import { newFighter } from '../battle.ts';
import { sitDown } from './table.ts';

describe('the angel', () => {
  const ladder: DuelAction = { id: 'angel_jacobs_ladder', damage: 50 };
  const wings: DuelAction = { id: 'wings', label: '天使之翼撤离', block: 40, effects: { evasionBonus: 0.2 } };

  // Enhancement and suppression are judged apart. A curse or a vessel raises the damage from 50 to
  // 58, a technique or a domain earns the suppression, and the last row has both.
  it.each<[string, Partial<DuelCharacterProfile>, number, boolean]>([
    ['a plain fighter', { techniqueText: '无', domainProfile: '无明确领域' }, 50, false],
    ['a curse', { isCurse: true }, 58, false],
    ['a vessel', { traits: ['受肉体'] }, 58, false],
    ['a sorcerer', { techniqueText: '十划咒法' }, 50, true],
    ['a cursed object with a domain', { notes: 'Cursed-Object', domainProfile: '萨伦蒂' }, 58, true],
  ])('meets %s', (_who, changes, damage, isSuppressed) => {
    const { show, play } = sitDown({ right: newFighter('right', changes) });
    // Showing must hand back the same object: the bonus against the target is applied at play, not
    // in the hand.
    expect(show(ladder)).toBe(ladder);
    const { action } = play(ladder);
    // Derived from the expected damage column, so a new row needs no extra flag; 58 means
    // enhanced, 50 means not.
    const isEnhanced = damage > 50;
    expect(action).toMatchObject({
      damage,
      angelRuntime: { enhanced: isEnhanced, techniqueTarget: isSuppressed },
    });
    expect([action.hitRateModifier, action.domainPressure]).toEqual(
      isEnhanced ? [0.08, 12] : [undefined, undefined],
    );
    expect(action.effects?.opponentStatuses?.[0]?.id).toBe(
      isSuppressed ? 'angelTargetSuppressed' : undefined,
    );
  });

  it('knows the ladder by both its names, and a summoner by his units', () => {
    // The summoner sits on the right, where the angel's opponent will be. His units are then
    // carried to a new table whose right-hand fighter has no special profile, so only the units
    // can earn the 58.
    const summoner = sitDown({}, 'right');
    summoner.play({ id: 'shikigami_orbit_domain' });
    const { play } = sitDown({ battlefieldUnits: summoner.battle.battlefieldUnits ?? [] });
    expect(play({ id: 'beam', label: '托米登天梯', damage: 50 }).action.damage).toBe(58);
  });

  it('retreats badly from close quarters, and extinguishes nothing with her wings', () => {
    const { play, actor } = sitDown({ right: newFighter('right', { isCurse: true, techniqueText: '术' }) });
    // The opponent would enhance the ladder, yet the wings must stay unenhanced. This play has to
    // come first, because the status pushed next remains on the actor.
    expect(play(wings).action).toMatchObject({
      block: 40,
      angelRuntime: { vulnerable: true, enhanced: false },
    });
    actor.statusEffects.push({ id: 'chainBound' });
    // Being bound cuts the block from 40 to 23 and the evasion bonus from 0.2 to 0.11. `wings`
    // itself must stay unchanged, since both plays use the same object.
    const { block, effects, effectSummary } = play(wings).action;
    expect([block, effects, effectSummary]).toEqual([
      23,
      { evasionBonus: 0.11 },
      '（被强近身压制时撤离收益下降。）',
    ]);
  });
});

describe('life drain', () => {
  const leech: DuelAction = {
    id: 'leech',
    lifeDrainHpRatio: 0.5,
    effects: { lifeDrainHpCap: 10, lifeDrainCeRestore: 5 },
  };

  // Half of 30 is 15, held to the cap of 10, so 50 becomes 60. Half of 4 is 2, but 99 can rise
  // only to 100. A blow that did no damage or struck a unit restores nothing, and a user at 0 HP
  // is not brought back.
  it.each([
    ['character', 30, 50, 'damage_drain', 60, 55],
    ['character', 4, 99, 'damage_drain', 100, 55],
    ['character', 0, 50, 'no_applied_damage', 50, 50],
    ['unit', 30, 50, 'non_character_target', 50, 50],
    ['character', 30, 0, 'actor_defeated', 0, 50],
  ] as const)('from a %s that took %d, at %d HP: %s', (type, applied, hp, reason, hpAfter, ceAfter) => {
    const { actor, opponent, battle } = sitDown();
    Object.assign(actor, { hp, ce: 50 });
    const result = applyDuelLifeDrainAfterDamage(leech, actor, opponent, { type }, { applied }, battle);
    const triggered = reason === 'damage_drain';
    // `hpRestored` is the change in HP after both caps: the row at 99 HP reports 1, not 2.
    expect(result).toMatchObject({ reason, triggered, hpRestored: hpAfter - hp });
    expect([actor.hp, actor.ce]).toEqual([hpAfter, ceAfter]);
    expect(opponent.statusEffects.map(({ id }) => id)).toEqual(triggered ? ['lifeDrained'] : []);
    expect(battle.resourceLog[0]?.detail).toBe(
      triggered ? `我方岚从 ${applied} 点实际伤害中恢复体势 ${hpAfter - hp}、咒力 5。` : undefined,
    );
  });
});

describe('a move inside a domain', () => {
  // Everything that could hurt or shake is zero by default, so each test shows the effect of just
  // the numbers it passes.
  const move = (numbers: Partial<BattleDomainActionRuntime>): DuelAction => ({
    id: 'move',
    directDomainActionRuntime: {
      domainId: 'garden',
      domainName: '影庭',
      actionId: 'surge',
      actionLabel: '',
      automaticDamageScale: 0,
      automaticDamage: 0,
      selfStabilityDelta: 0,
      ...numbers,
    } as BattleDomainActionRuntime,
  });

  it('sends its shikigami with a share of the pressure, also after a miss', () => {
    const { play, opponent } = sitDown();
    // With a pressure of 30 the share is 30 × 0.5 = 15, which takes the place of the flat 8 and is
    // not added to it. Without pressure, the last play falls back to 8.
    const surge = move({ automaticDamageScale: 0.5, automaticDamage: 8 });
    const result = play(surge, { evaded: true, domainPressure: 30 }).directDomainAction;
    expect(result?.automaticDamage).toBe(15);
    expect(opponent.hp).toBeLessThan(100);
    // What reaches the opponent may be less than 15, so the HP loss is compared with the reported
    // applied amount. It must be read before the second play, which can strike again.
    expect(opponent.hp).toBeCloseTo(100 - (result?.automaticDamageApplied ?? 0));
    expect(play(surge).directDomainAction?.automaticDamage).toBe(8);
  });

  it('shakes its user no further than he can fall', () => {
    const { play, actor, battle } = sitDown();
    // A shift of -0.2 from 0.1 would pass zero, so it is clipped to -0.1, and the log reports the
    // clipped figure.
    actor.stability = 0.1;
    expect(play(move({ selfStabilityDelta: -0.2 })).directDomainAction?.selfStabilityDelta).toBe(-0.1);
    expect(battle.resourceLog).toMatchObject([{ title: '影庭', detail: '未完成领域使自身稳定 -0.1000。' }]);
  });
});

describe('the era of a manifestation', () => {
  const summonSpec = { unitCardId: 'unit' };
  // The last card shares the name but has no `summonSpec`, and no row expects it to be dropped.
  // The second mentions both eras in its description, the third names none.
  const cards: DuelAction[] = [
    { id: 'calvenne_ysmeer_full_manifestation', summonSpec },
    { id: 'both', name: '奎隆伊斯蜜完全显现', description: '0卷与正传', summonSpec },
    { id: 'timeless', name: '奎隆伊斯蜜完全显现', summonSpec },
    { id: 'memory', name: '奎隆伊斯蜜完全显现·0卷' },
  ];

  it.each([
    [[], []],
    [['ysmeer_ring'], ['calvenne_ysmeer_full_manifestation']],
    [['calvenne_ysmeer_manifestation_modern', 'calvenne_ysmeer_manifestation_volume0'], ['both']],
  ])('a fighter with %o loses %o', (specialHandTags, lost) => {
    const { actor, battle } = sitDown({ left: newFighter('left', { specialHandTags }) });
    const kept = filterMismatchedCalvenneYsmeerManifestationActions(cards, actor, battle);
    // Compares by object identity, so the filter has to return the original cards; copies would
    // all count as lost.
    expect(cards.filter((card) => !kept.includes(card)).map(({ id }) => id)).toEqual(lost);
  });
});
