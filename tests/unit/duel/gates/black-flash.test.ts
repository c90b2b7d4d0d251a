/*
 * Checks which cards count as a strike, and that a strike uses up one waiting window on the actor.
 */
import { expect, it } from 'vitest';
import { isStrikeLikeAction, takeBlackFlashWindow } from '../../../../game/duel/gates/black-flash.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { newResource } from '../battle.ts';

const punch = { damage: 10, damageType: 'melee' };

// Starting from a plain punch, single changes take the strike away: an area in the description, a
// support type, no evasion, zero damage. An attack without a damage type needs a telling name, and
// the eligible flag holds even against the profile `none`.
it.each<[string, Partial<DuelAction>, boolean]>([
  ['a punch', punch, true],
  [
    'one that opens the window',
    { ...punch, effects: { selfStatus: { id: 'burstTimingWindowCandidate' } } },
    false,
  ],
  ['one that speaks of an area', { ...punch, description: '范围' }, false],
  ['one that is a support', { ...punch, cardType: 'support' }, false],
  ['one that cannot be evaded', { ...punch, evasionAllowed: false }, false],
  ['one with an alias for a profile', { ...punch, accuracyProfile: 'close_quarters' }, false],
  ['an attack that says nothing', { damage: 10, cardType: 'attack' }, false],
  ['an attack named after a fist', { damage: 10, cardType: 'attack', name: '直拳' }, true],
  ['an eligible card', { damage: 5, blackFlashEligible: true, accuracyProfile: 'none' }, true],
  ['a harmless punch', { ...punch, damage: 0 }, false],
  ['a killing sword', { instantKillOnHit: true, name: '剑' }, true],
])('is %s a strike?', (_what, card, isStrike) => {
  expect(isStrikeLikeAction({ id: 'card', ...card })).toBe(isStrike);
});

// Both later statuses are windows; only the first in the list is removed from the actor, although
// its trigger round is 9, and the rest keep their order.
it('a strike takes only the first of two windows', () => {
  const statusEffects = [
    { id: 'other' },
    { id: 'blackFlashWindow', triggerRound: 9 },
    { id: 'impactWindowCandidate' },
  ];
  const actor = newResource('left', { statusEffects });
  expect(takeBlackFlashWindow(actor)?.id).toBe('blackFlashWindow');
  expect(actor.statusEffects.map(({ id }) => id)).toEqual(['other', 'impactWindowCandidate']);
});
