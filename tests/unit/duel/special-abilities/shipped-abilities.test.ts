// What the shipped abilities do in a duel: refusals, lightning, a proxy that falls, a boss who shows his hand.
import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { readCounter, setCounter } from '../../../../game/duel/counters/state.ts';
import { validateSpecialAbilityData } from '../../../../game/duel/special-abilities/document.ts';
import { runBattleSpecialEntry } from '../../../../game/duel/special-abilities/runtime.ts';
import type { SpecialEntryContext } from '../../../../game/duel/special-abilities/types.ts';
import type { DuelAction, DuelStatusEffect } from '../../../../game/duel/types.ts';
import { newBattle, newFighter, newResource } from '../battle.ts';

/**
 * Parsed once and shared by the tests below. The numbers and messages expected here depend on the
 * shipped JSON as well as on the code, so an edit to the data alone can turn a test red. The path
 * is resolved from this module's own URL, so the working directory doesn't matter.
 */
const document = JSON.parse(
  readFileSync(
    new URL('../../../../site/public/data/battle/special-abilities.json', import.meta.url),
    'utf8',
  ),
);

/**
 * A field left out falls back to no tags, no statuses or a bare card, so a row of a table names
 * just what matters to its case.
 */
interface Scene {
  tags?: string[];
  statuses?: string[];
  action?: Partial<DuelAction>;
}

/** The left fighter with these tags and statuses is about to play the card. */
function stage({ tags = [], statuses = [], action: played }: Scene): SpecialEntryContext {
  // The default id comes before the spread, so a scene can put its own in its place, as the
  // jackpot case does with claim_jackpot.
  const action = { id: 'card', ...played };
  // The tags go both to the profile inside the battle and to the actor's resource below, so an
  // ability finds them in either place.
  const profile = newFighter('left', { specialHandTags: tags });
  const battle = newBattle({ left: profile });
  const statusEffects: DuelStatusEffect[] = statuses.map((id) => ({ id, rounds: 1, value: 1 }));
  // Action and card are one and the same object here. A test that changes the played card has to
  // replace both, as the discharge below does.
  return {
    abilities: document.abilities,
    battle,
    side: 'left',
    actor: newResource('left', { statusEffects, specialHandTags: tags }),
    opponent: newResource('right'),
    action,
    card: action,
    turn: 1,
  };
}

it('the document is sound', () => {
  expect(validateSpecialAbilityData(document)).toBe(true);
});

describe('a card is refused', () => {
  const amber = { tags: ['mythical_beast_amber'] };
  // Returns a piece of a scene to be spread beside the owner's tags. Spread alone, as in the row
  // about strangers, it asks for the beast's state from a side that lacks the tag.
  const needs = (mythicalBeastAmberState: string): { action: Partial<DuelAction> } => ({
    action: { requirements: { mythicalBeastAmberState } },
  });
  const technique = { action: { requiresInnateTechnique: true } };
  // Each row gives a title, a scene and the reason expected. An undefined reason means that the
  // card may be played. The same bound technique gives two wordings, depending on the
  // bralvent_trial_owner tag.
  it.each<[string, Scene, string | undefined]>([
    [
      'a second release',
      { ...amber, ...needs('release_available'), statuses: ['mythicalBeastAmberUsed'] },
      '幻兽琥珀已经解放过，不能再次启动',
    ],
    ['a beast’s card before the release', { ...amber, ...needs('released') }, '需要先解放幻兽琥珀'],
    [
      'an ordinary one after it',
      { ...amber, ...needs('normal'), statuses: ['mythicalBeastAmber'] },
      '幻兽琥珀解放中，常态电荷牌已切换',
    ],
    ['nothing before it', { ...amber, ...needs('normal') }, undefined],
    ['nothing to strangers', needs('released'), undefined],
    ['a confiscated technique', { ...technique, statuses: ['techniqueConfiscated'] }, '术式被没收中'],
    ['a bound technique', { ...technique, statuses: ['curseTechniqueBound'] }, '术式被封锁'],
    [
      'a bound technique, in the words of the court, to the owner of a trial',
      { ...technique, statuses: ['curseTechniqueBound'], tags: ['bralvent_trial_owner'] },
      '术式被缚中',
    ],
    [
      'a locked tool',
      { action: { requiresCursedTool: true }, statuses: ['toolFunctionLocked'] },
      '咒具功能被锁定',
    ],
    [
      'a black hole without mass',
      { tags: ['star_rage'], action: { starRageEffect: 'black_hole' } },
      '质量不足以生成黑洞',
    ],
  ])('%s', (_, scene, reason) => {
    // Without a refusal the entry leaves availability undefined, and the optional chain passes
    // that on to be compared with the table.
    expect(runBattleSpecialEntry('availability', stage(scene)).availability?.reason).toBe(reason);
  });

  it('no longer once there is mass enough', () => {
    const context = stage({ tags: ['star_rage'], action: { starRageEffect: 'black_hole' } });
    // The counter has to be written before the entry runs. The refused row above is the same scene
    // without this line, so the mass alone makes the difference; 5 is enough, but the exact
    // threshold is not pinned here.
    setCounter(context.battle, 'left', 'star_rage', 'virtual_mass', 5);
    expect(runBattleSpecialEntry('availability', context).availability).toBeUndefined();
  });

  it('but not an early claim of the jackpot: its owner may force it and pay', () => {
    const context = stage({ tags: ['jackpot'], action: { id: 'claim_jackpot' } });
    // The sub-phase belongs to the acting side and is not ready, which is the very case that must
    // still yield no refusal.
    Object.assign(context.battle, {
      domainSubPhase: { type: 'jackpot', owner: 'left', jackpotReady: false },
    });
    expect(runBattleSpecialEntry('availability', context).availability).toBeUndefined();
  });
});

describe('the amber', () => {
  const owner = { tags: ['mythical_beast_amber'] };

  it('is released once and for all', () => {
    const context = stage({
      ...owner,
      action: { requirements: { mythicalBeastAmberState: 'release_available' } },
    });
    const { operations } = runBattleSpecialEntry('afterCardResolved', context);
    expect(operations.map(({ statusId }) => statusId)).toContain('mythicalBeastAmber');
    // The same call that returns the operations has already changed the actor. The second status
    // records that the release is spent, and it is the one that makes the availability entry
    // refuse another release.
    expect(context.actor?.statusEffects?.map(({ id }) => id)).toEqual([
      'mythicalBeastAmber',
      'mythicalBeastAmberUsed',
    ]);
    expect(context.battle).toHaveProperty('actionUiMessage', expect.stringContaining('解放「幻兽琥珀」'));
  });

  it('marks the target, and discharges into the marks', () => {
    // The card has a positive charge delta, yet the counter that rises belongs to the right side:
    // charges are kept on the one who was hit, under the owner's technique family.
    const context = stage({ ...owner, action: { effects: { mythicalBeastAmberChargeDelta: 3 } } });
    runBattleSpecialEntry('afterCardResolved', context);
    expect(readCounter(context.battle, 'right', 'mythical_beast_amber', 'charge')).toBe(3);

    const discharge = { id: 'card_brezzic_electromagnetic_annihilation' };
    // The spread keeps the battle of the first call, so the strike finds the three charges. They
    // add 0.18 each: 1 + 3 × 0.18 = 1.54, which makes 154 out of 100.
    const strike = { ...context, action: discharge, card: discharge, damage: 100 };
    expect(runBattleSpecialEntry('damageModifier', strike).damage).toMatchObject({
      before: 100,
      after: 154,
      multiplier: 1.54,
      consumed: 3,
    });
    // The modifier spends what it reads. Asked again with the same context it finds no charges and
    // leaves 100 as it is, so it must run once per strike and not serve as a preview.
    expect(runBattleSpecialEntry('damageModifier', strike).damage).toMatchObject({
      after: 100,
      multiplier: 1,
      consumed: 0,
    });
    // The price of the finisher comes from a separate entry, after the damage: two points of
    // fracture on a counter that stood at 0.
    const cracked = runBattleSpecialEntry('afterCardResolved', strike).operations;
    expect(cracked).toMatchObject([{ counterId: 'fracture', valueBefore: 0, valueAfter: 2 }]);
  });

  // A damage scale of 0 means the attack does nothing. That holds for an area technique, but one
  // marked domainSpecific and a melee blow keep their full scale of 1.
  it.each([
    ['technique_area', {}, 0],
    ['technique_area', { domainSpecific: true }, 1],
    ['melee', {}, 1],
  ])('is not where an attack lands: %s %j', (evasionProfile, action, damageScale) => {
    const evasion = { damageScale: 1, ceScale: 1, stabilityScale: 1 };
    const context = { ...stage({ statuses: ['mythicalBeastAmber'], action }), evasion, evasionProfile };
    expect(runBattleSpecialEntry('evasionModifier', context).evasion).toMatchObject({ damageScale });
    // The entry must answer with a new evasion object. Writing the 0 into the one passed in would
    // change the caller's own values.
    expect(evasion.damageScale).toBe(1);
  });
});

// The scene is empty, so neither tags nor statuses are needed for this answer. The comparison is
// exact: a further key in the effect would fail the test.
it('a summoner falls with the shikigami that fights in his place', () => {
  expect(runBattleSpecialEntry('summonDefeated', stage({})).defeatedEffect).toEqual({
    ownerHpZero: true,
    deactivateProxy: true,
    removeStatuses: ['blimmerathSubstitute'],
  });
});

it('the boss hands out the answer to his move in his second life only', () => {
  // The counterId on the opponent's move names the card that is handed over, so avoid_edge comes
  // back below as the cardId of the injection.
  const context = { ...stage({}), opponentAction: { id: 'move', tags: ['Shrine'], counterId: 'avoid_edge' } };
  expect(runBattleSpecialEntry('counter', context).operations).toEqual([]);
  // The same context is used again with the boss's life added. The single injected card at the end
  // therefore also shows that the first call put nothing into the left side's list.
  Object.assign(context.battle, { karveltGauntlet: { bossLife: 2 } });
  expect(runBattleSpecialEntry('counter', context).operations).toMatchObject([
    { op: 'injectCard', cardId: 'avoid_edge' },
  ]);
  expect(context.battle.special?.injectedCards.left).toHaveLength(1);
});
