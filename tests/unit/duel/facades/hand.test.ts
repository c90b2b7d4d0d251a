/*
 * Uses the hand facade, and two facades beside it, as a loosely typed caller would: with no
 * battle, with malformed cards or with fields of his own on a card. Calls that are handed no
 * battle turn to state.duelBattle, which is set to null before each test and filled by the last
 * one. While it is null they answer with a reason or a default instead of throwing. Sifting gives
 * back the caller's own card objects, whereas changing a card yields a copy.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { specialConstitution } from '../../../../game/duel/facades/constitution.ts';
import { duelHand } from '../../../../game/duel/facades/hand.ts';
import { specialMechanism } from '../../../../game/duel/facades/special-mechanism.ts';
import { state } from '../../../../game/state/state.ts';
import { newResource } from '../battle.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';

beforeEach(() => {
  loadShippedDuel();
  state.duelBattle = null;
});

it('is lent everything that it names, and lets only its listed operations be overridden', () => {
  expect(duelHand.missingDependencies()).toEqual([]);
  expect(duelHand.expectedExports).toHaveLength(35);
  expect(duelHand.get('spendDuelAp')).toBe(duelHand.spendDuelAp);
  // Asking get for a name off the list throws, so a misspelt name is noticed at once and does not
  // come back as undefined.
  expect(() => duelHand.get('getDuelHandCandidateById')).toThrow(
    'VeskDuelHand cannot bind unexpected export: getDuelHandCandidateById',
  );
});

it('gives a changed copy of a card with all that its caller wrote on it, known to the game or not', () => {
  // houseRule stands for a field the game does not know. Each copy is matched against the whole
  // original, so losing that field on the way fails the test.
  const [mine, fighter] = [{ id: 'fist', label: '拳', houseRule: { of: 'mine' } }, newResource('left')];
  const spelled = { ...mine, specialMechanism: { actionPatch: { damageAdd: 5 } } };
  for (const copy of [
    duelHand.applyDuelCharacterCardWeights([mine], fighter)[0],
    specialConstitution.applyActionPatch(mine, fighter),
    specialMechanism.applyActionPatch(spelled, fighter, newResource('right')).action,
  ]) {
    expect(copy).not.toBe(mine);
    expect(copy).toMatchObject(mine);
  }
});

describe('without a battle', () => {
  const [actor, opponent] = [newResource('left'), newResource('right')];
  const reason = '战斗资源缺失';

  // The calls are wrapped in functions, so they run inside the test, after state.duelBattle was
  // reset, and not while the table is built.
  it.each<[() => unknown, unknown]>([
    [() => duelHand.selectDuelHandCandidate('card', actor, opponent), { ok: false, selected: false, reason }],
    [() => duelHand.discardDuelHandCandidate('card', actor), { discarded: false, reason }],
    [
      () => duelHand.applyDuelSelectedHandActions(actor, opponent),
      { applied: false, actions: [], results: [], reason },
    ],
    [() => duelHand.resolveDuelHandTurn(), { ok: false, reason }],
    [() => duelHand.pickDuelCpuHandActions(opponent, actor), []],
    [() => duelHand.getDuelApState(), { current: 2, max: 3, base: 2, spent: 0, round: 0, carryOver: false }],
    [() => duelHand.spendDuelAp().reason, '行动点状态缺失'],
  ])('%s', (call, answer) => {
    expect(call()).toEqual(answer);
  });

  it('still knows whose card is whose', () => {
    const { p1: shadowUser } = shippedBattle('ysquell_dalvreth_velin', 'morvane_velin').resourceState;
    const cards = [{ id: 'ten_shadows_round_deer' }, { id: 'fist' }];
    expect(duelHand.filterVelinYsquellTimelineCandidates(cards, shadowUser)).toEqual([{ id: 'fist' }]);
    const foreign = { id: 'blue', specialHandTags: ['limitless'], sourceTechniqueFamily: 'limitless' };
    expect(duelHand.isDuelCardEligibleForCharacter(foreign, shadowUser)).toBe(false);
  });
});

it("sifts whatever stands in a card's place, and gives the caller's own cards back", () => {
  const activityContext = { type: 'velin', encounterId: 'morvane_burrask_challenge' };
  const battle = shippedBattle('burrask_velin', 'morvane_velin', { activityContext });
  const { p1: guest, p2 } = battle.resourceState;
  // JSON.parse yields any, which lets entries through that the types would refuse: tags as a
  // string, an empty object and null.
  const cards = JSON.parse(
    '[{"id":"fist"}, {"actionId":"domain_expand"}, {"id":"x","tags":"limitless"}, {}, null]',
  );
  const staged = duelHand.filterMorvaneBurraskTimelineCandidates(cards, guest, battle);
  // One of the five entries drops out, and the first of those kept is still the caller's object.
  // For the other fighter nothing is sifted, and the very same array comes back.
  expect(staged).toHaveLength(4);
  expect(staged[0]).toBe(cards[0]);
  expect(duelHand.filterMorvaneBurraskTimelineCandidates(cards, p2, battle)).toBe(cards);
  expect(duelHand.filterDuelHandCandidatesByCharacter(cards, guest, { battle })).not.toContain(cards[2]);
  expect(duelHand.applyDuelCharacterCardWeights(cards, guest)).toHaveLength(5);
});

it('plays the running battle, for the side that the options name', () => {
  const battle = shippedBattle('fenstrow_caldrewe_velin', 'fenstrow_caldrewe_velin');
  state.duelBattle = battle;
  const { p1, p2 } = battle.resourceState;
  // The side in the options decides, not the order of the fighters: p1 comes first, yet the picks
  // are for the right. With null in the battle's place the running one is used, and the difficulty
  // is trimmed and put in lower case.
  const picks = duelHand.pickDuelCpuHandActions(p1, p2, null, { side: 'right', difficulty: ' HARD ' });
  expect(picks.map(({ side }) => side)).toEqual(['right', 'right', 'right']);
  expect(battle.cpuPlannerLog?.difficulty).toBe('hard');

  const card = duelHand.pickDuelHandCandidates(p1, p2).find(({ id }) => id === 'basic_physical_strike');
  // The damage of 9999 is written on the caller's copy only. The last check, that p2 keeps more
  // than half of his hp, shows that these numbers were not the ones played.
  const forged = { ...card, action: { ...card?.action, damage: '9999', effect: { damage: 9999 } } };
  expect(duelHand.selectDuelHandCandidate(forged, p1, p2).selected).toBe(true);
  expect(duelHand.resolveDuelHandTurn()).toMatchObject({ ok: true, left: { applied: true } });
  expect(p2.hp).toBeGreaterThan(p2.maxHp / 2);
});
