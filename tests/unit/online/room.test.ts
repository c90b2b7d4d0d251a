/*
 * Checks the shared rules of an online room without a page: reading codes, costs and whole rooms
 * from loose data, dropping secrets, locking plans, and turning seated characters into fighters.
 * The room tests send data through JSON and normalizeRoom and compare what arrives with what was
 * sent. The team tests seat two characters with lockCharacter, build one fighter from the seat and
 * compare it, or the cards it may hold, with the two on their own. Shipped data has to be loaded
 * first, and fixed seeds and the fixed time NOW keep the runs repeatable.
 */
import { beforeAll, expect, test } from 'vitest';
import { copyJson } from '../../../game/base/json.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { hasDuelTrueDomainAccess } from '../../../game/duel/domain-access.ts';
import { getDuelDomainProfileForCharacter } from '../../../game/duel/domains/profiles.ts';
import { evaluateDuelCharacterCard } from '../../../game/duel/fighters/evaluation/evaluate.ts';
import { findDuelCharacterCard, getDuelCharacterCards } from '../../../game/duel/fighters/pool/pool.ts';
import { isStrictHandCandidateEligible } from '../../../game/duel/hand/rights/eligibility.ts';
import { buildCustomDuelSpecialActions } from '../../../game/duel/pool/custom-cards.ts';
import { buildDuelActionPool } from '../../../game/duel/pool/pool.ts';
import { deriveDuelResourcesFromProfile } from '../../../game/duel/resources/derivation.ts';
import type { DuelAction, DuelCharacterCard, DuelCharacterProfile } from '../../../game/duel/types.ts';
import { fighterOfSeat } from '../../../game/online/battle/fighters.ts';
import { normalizeFlatCeCost, normalizeRoomId } from '../../../game/online/fields.ts';
import {
  normalizeActions,
  normalizeActionsOrPass,
  validateAuthoritativeActionInstances,
} from '../../../game/online/locked-action.ts';
import { redactSecrets } from '../../../game/online/redaction.ts';
import {
  cardOfSnapshot,
  sanitizeCharacterSnapshot,
  seatCharacterOf,
} from '../../../game/online/room/characters.ts';
import { normalizeRoom } from '../../../game/online/room/read-room.ts';
import { readPrivateState } from '../../../game/online/room/read-seats.ts';
import { getSeededOwnerSide } from '../../../game/online/room/seats.ts';
import { lockCharacter } from '../../../game/online/rules/choosing.ts';
import { composeOnlineTeamCharacter } from '../../../game/online/rules/team.ts';
import { leaveTurnToPages, lockPlan } from '../../../game/online/rules/turns.ts';
import { playDuel } from '../../../scripts/duels/duel.ts';
import { inventCharacter } from '../../../scripts/duels/invented.ts';
import { ANY_MATCH, prepareMatches } from '../../../scripts/duels/match.ts';
import { damageJson } from '../damage.ts';
import { loadShippedDuel, shippedBattle } from '../duel/shipped.ts';
import { GUEST, lockedRoom, NOW, newRoom, OWNER } from './rooms.ts';

beforeAll(loadShippedDuel);

test('codes, costs and the seat of the owner', () => {
  // Spaces and dashes go, letters become capitals and the rest is cut at twelve: sixteen letters
  // end at L. A missing code becomes an empty string.
  expect([' ab-12 cd ', 'abcdefghijklmnop', undefined].map(normalizeRoomId)).toEqual([
    'AB12CD',
    'ABCDEFGHIJKL',
    '',
  ]);
  // A null value is passed over for the amount beside it, so the second cost is 2. Text that is no
  // cost takes the fallback 5, but a cost of null means 0.
  expect(
    [{ flat: 3 }, { value: null, amount: 2 }, 'x', null].map((cost) => normalizeFlatCeCost(cost, 5)),
  ).toEqual([3, 2, 5, 0]);
  // The side depends on the code and the player id together: under one code two ids land on
  // different sides, and the same pair gives the same side again.
  expect(['p_x', 'p_y'].map((id) => getSeededOwnerSide('ABC234', id))).toEqual(['left', 'right']);
});

test('the redactor drops secrets and cycles, and keeps what it meets twice', () => {
  const actions = [{ id: 'a', api_key: 1, accessToken: 1, rawAiText: 1, apiVersion: 2 }];
  // The same list hangs under two keys, which is no cycle, so both copies must survive. The report
  // inside itself is one: it vanishes as a property and also as a list item, leaving [1] and not a
  // gap.
  const report: Record<string, unknown> = { bossActions: actions, morvaneActions: actions };
  report.inner = { report, list: [report, 1] };
  const kept = [{ id: 'a', apiVersion: 2 }];
  expect(redactSecrets(report)).toEqual({ bossActions: kept, morvaneActions: kept, inner: { list: [1] } });
});

test('a counter may be called a token, and no secret passes in its shape', () => {
  // These entries are filed under their own id and carry numbers, which sets them apart from the
  // secrets below, although their names contain the word token.
  const soul = { id: 'soul_token', label: '魂', value: 2, max: 3 };
  const shield = { modifierId: 'left:token_shield', counterId: 'soul_token', offset: 1 };
  const counters = {
    custom: { soul_token: soul },
    token_family: { soul_token: soul, heat: { id: 'heat', value: 1 } },
    left: { 'left:token_shield': shield },
  };
  expect(redactSecrets(counters)).toEqual(counters);

  const account = { cardId: 'card_1', accessToken: 'a' };
  const provider = { id: 'own_provider', baseUrl: 'https://ai.example', key: 'a', maxOutputTokens: 64 };
  // Each of these comes close to a counter and must still shrink to its cardId: text where a
  // number belongs, a provider filed under its own id, an empty tokens map, a map in which one
  // entry is a secret, and a counter whose id differs from its key.
  const secrets = [
    account,
    { cardId: 'card_1', accessToken: { id: 'accessToken', value: 'a' } },
    { cardId: 'card_1', token: { id: 'token', modifierId: 'token', value: 'a', offset: 'a' } },
    { cardId: 'card_1', own_provider: provider, providers: { own_provider: provider }, tokens: {} },
    { cardId: 'card_1', tokens: { soul_token: soul, accessToken: 'a' } },
    { cardId: 'card_1', soul_token: { ...soul, id: 'another' } },
  ];
  for (const secret of secrets)
    expect(redactSecrets({ in: [secret] })).toEqual({ in: [{ cardId: 'card_1' }] });
  // Being kept as a counter does not shield what lies inside: the nested account loses its
  // accessToken and the api_key goes, while the counter's own fields stay.
  expect(redactSecrets({ soul_token: { ...soul, account, api_key: 'a' } })).toEqual({
    soul_token: { ...soul, account: { cardId: 'card_1' } },
  });
});

test('real battles and their hands pass the redactor and the door unchanged', () => {
  const matchOf = prepareMatches(ANY_MATCH);
  for (let seed = 1; seed <= 12; seed += 1) {
    const battle = copyJson(playDuel(matchOf(seed)).battle);
    // Taken off before the comparison, so the claim that a battle passes unchanged does not cover
    // this field.
    Reflect.deleteProperty(battle, 'spinToken');
    expect(redactSecrets(battle)).toEqual(battle);
    const handState = battle.handState.left;
    expect(readPrivateState({ side: 'left', revision: 1, handState })?.handState).toMatchObject(handState);
  }
}, 60_000);

test('a lock counts in either of its places, and the phase follows', () => {
  const seat = { playerId: 'a', characterId: 'c' };
  // Each lock is sent in just one place. The left side has both on its seat; the right has its
  // character in readyState and its action in turnState.locks. Together that makes four locks,
  // hence turn_resolving. The owner is found by player id, and the ally sent without a 2v2 mode
  // comes out empty.
  const sent = {
    roomCode: 'ab12',
    ownerPlayerId: 'b',
    players: {
      left: { ...seat, characterLocked: true, actionLocked: true },
      right: { ...seat, playerId: 'b', allyCharacterId: 'x' },
    },
    readyState: { rightCharacterLocked: true },
    turnState: { locks: { right: true } },
  };
  expect(normalizeRoom(sent, NOW)).toMatchObject({
    roomId: 'AB12',
    phase: 'turn_resolving',
    ownerSide: 'right',
    players: {
      left: { role: 'guest' },
      right: { role: 'owner', characterLocked: true, allyCharacterId: '' },
    },
    battleState: { battleId: `online_AB12_${NOW.toString(36)}` },
  });
  // The phase that was sent does not win over the locks: without readyState the right character is
  // unlocked, so the room falls back to preparing.
  expect(normalizeRoom({ ...sent, phase: 'turn_selecting', readyState: {} }, NOW)?.phase).toBe('preparing');
  expect(normalizeRoom([], NOW)).toBeNull();
});

test.each([{ mode: '2v2' }, { mode: 'karvelt' }, { mode: 'competition' }])(
  'a room of %j is read as it was written, and whole when it is damaged',
  (wishes) => {
    const room = lockedRoom(wishes);
    if (wishes.mode === '2v2') {
      // Locks both plans and hands the turn over, so that the 2v2 room is also read in the middle
      // of a turn, with cards in it.
      for (const caller of [OWNER, GUEST]) lockPlan(room, caller, normalizeActionsOrPass([{ id: 'a' }]), NOW);
      leaveTurnToPages(room, NOW);
    }
    const json = JSON.stringify(room);
    // Parsed twice on purpose: a reader that changed its input could not change the expected value
    // along with it.
    expect(normalizeRoom(JSON.parse(json), NOW)).toMatchObject(JSON.parse(json));
    const random = seededRandom(1);
    for (let trial = 0; trial < 300; trial += 1) {
      const damaged = damageJson(json, random);
      const read = normalizeRoom(JSON.parse(damaged.json), NOW);
      // Whatever a damaged room is read as must be stable: reading the result again has to keep
      // all of it. The message names the damage, so a failing trial can be found among the 300.
      expect(normalizeRoom(copyJson(read), NOW), damaged.how).toMatchObject(copyJson(read) ?? {});
    }
  },
);

test('a plan holds eight cards, and each must name its instance', () => {
  const card = {
    action: {
      id: 'cut',
      name: '斩',
      cost: { ce: { flat: 12 } },
      cardInstanceId: 'i1',
      initiativeInvestment: 7,
    },
  };
  // Ten entries go in and eight remain. For the first, id, name and flat cost are lifted out of
  // the nested action, while the investment of 7 given there comes out as 0.
  const plan = normalizeActions([card, { id: 'bare' }, ...Array(8).fill(card)]);
  expect(plan).toHaveLength(8);
  expect(plan[0]).toMatchObject({
    actionId: 'cut',
    displayName: '斩',
    ceCost: 12,
    initiativeInvestment: 0,
    tacticId: 'balanced',
  });
  expect(() => validateAuthoritativeActionInstances(plan)).toThrow('bare: cardInstanceId required');
  // Empties the id on the entry itself; the one on the nested action is then enough, and the same
  // array is handed back.
  const onAction = plan.slice(0, 1).map((entry) => ({ ...entry, cardInstanceId: '' }));
  expect(validateAuthoritativeActionInstances(onAction)).toBe(onAction);
  const metadata = { initiativeInvestment: 10, tacticId: 'assault' };
  // An empty plan becomes a single pass, which needs no card from the hand. Its investment and
  // tactic have to stand on the entry and on its action alike.
  expect(validateAuthoritativeActionInstances(normalizeActionsOrPass([], metadata))).toMatchObject([
    { ...metadata, action: metadata },
  ]);
});

test('every shipped character fights as himself after the journey, and his snapshot does not grow', () => {
  for (const card of getDuelCharacterCards([])) {
    const sent = sanitizeCharacterSnapshot(card);
    const arrived =
      normalizeRoom({ players: { left: { characterSnapshot: copyJson(sent) } } }, NOW)?.players.left
        .characterSnapshot ?? card;
    expect(evaluateDuelCharacterCard(cardOfSnapshot(arrived))).toMatchObject(evaluateDuelCharacterCard(card));
    // A snapshot may be sanitised many times over, so a second pass must add less than five
    // percent: 1000 characters have to stay below 1050.
    expect(JSON.stringify(sanitizeCharacterSnapshot(sent)).length).toBeLessThan(
      JSON.stringify(sent).length * 1.05,
    );
  }
});

test('two characters become one team', () => {
  const [main, ally] = getDuelCharacterCards([]);
  const room = newRoom({ mode: '2v2' });
  lockCharacter(room, OWNER, { character: seatCharacterOf(main), ally: seatCharacterOf(ally) }, NOW);
  // Just the left seat has locked its pair, so the right has no team yet. For these two characters
  // the merged base stats come out equal to the ally's, so the expectation depends on which two
  // the pool lists first.
  expect(composeOnlineTeamCharacter(room, 'right')).toBeNull();
  expect(composeOnlineTeamCharacter(room, 'left')).toMatchObject({
    characterId: 'online_team_ABC234_left',
    baseStats: ally?.baseStats,
    specialHandTags: expect.arrayContaining([
      ...(main?.specialHandTags ?? []),
      ...(ally?.specialHandTags ?? []),
    ]),
    duelProfileSnapshot: { name: `${main?.displayName} / ${ally?.displayName}` },
  });
});

/**
 * An id that is not in the roster fails the test here, instead of passing undefined on to the
 * team.
 */
const rosterCard = (id: string) => findDuelCharacterCard(id, []) ?? expect.unreachable();

function teamOf(main: DuelCharacterCard, ally: DuelCharacterCard): DuelCharacterProfile {
  const room = newRoom({ mode: '2v2' });
  lockCharacter(room, OWNER, { character: seatCharacterOf(main), ally: seatCharacterOf(ally) }, NOW);
  return fighterOfSeat(room, 'left') ?? expect.unreachable();
}

/**
 * Lists all that the fighter could be dealt, not one hand: the pool of a battle against himself,
 * filtered by eligibility for the first side. No draw is involved, so two lists can be compared as
 * sets.
 */
function listDealtCards(fighter: DuelCharacterProfile): string[] {
  const battle = shippedBattle(fighter, fighter);
  const { p1, p2 } = battle.resourceState;
  const pool = buildDuelActionPool(p1, p2, battle);
  return pool.filter((card) => isStrictHandCandidateEligible(card, p1, battle)).map(({ id }) => id);
}

const [COURT, SHADOWS, NO_DOMAIN, NO_CURSED_ENERGY] = [
  'bralvent_oskerrin_frostrend',
  'ysquell_dalvreth_velin',
  'wenlith_ostrevin_velin',
  'gorvash_dalvreth_tresholt',
];

// Where both have a domain the main character's counts: swapping COURT and SHADOWS swaps the name.
// Where one has none, the other's is used from either place.
test.each([
  { main: COURT, ally: NO_DOMAIN, domain: '佩利索' },
  { main: NO_DOMAIN, ally: COURT, domain: '佩利索' },
  { main: COURT, ally: SHADOWS, domain: '佩利索' },
  { main: SHADOWS, ally: COURT, domain: '维斯特哈' },
  { main: COURT, ally: NO_CURSED_ENERGY, domain: '佩利索' },
  { main: NO_CURSED_ENERGY, ally: SHADOWS, domain: '维斯特哈' },
])('$main and $ally fight with all that either of them has', ({ main, ally, domain }) => {
  const [first, second] = [rosterCard(main), rosterCard(ally)];
  const team = teamOf(first, second);
  expect(getDuelDomainProfileForCharacter(team)?.domainName).toBe(domain);
  expect(hasDuelTrueDomainAccess(team)).toBe(true);
  expect(deriveDuelResourcesFromProfile(team, null, 'left').maxCe).toBeGreaterThan(0);
  const dealt = listDealtCards(team);
  const alone = [first, second].flatMap((card) => listDealtCards(evaluateDuelCharacterCard(card)));
  // As sets, because a card that both characters have is listed twice in alone. Equality also
  // forbids cards that neither has by himself.
  expect(new Set(dealt)).toEqual(new Set(alone));
});

test('no player makes an official character of his team stronger than it is', () => {
  const [main, ally] = [rosterCard(NO_DOMAIN), rosterCard(COURT)];
  // Keeps the official id and raises one stat in the card that the seat sends. The team must come
  // out as with the unaltered card.
  const forged = { ...ally, baseStats: { ...ally.baseStats, body: 'EX' } };
  expect(teamOf(main, forged).rawBaseStats).toEqual(teamOf(main, ally).rawBaseStats);
});

test.each([
  ['character', 'ally'],
  ['ally', 'character'],
])('a team holds the cards that were written for its %s', (writer, other) => {
  const room = newRoom({ mode: '2v2' });
  const own = seatCharacterOf(inventCharacter('custom_duel_1', seededRandom(1)));
  // The computed keys put the invented character once in the main place and once in the ally's,
  // with the first shipped one beside him.
  lockCharacter(room, OWNER, { [writer]: own, [other]: seatCharacterOf(getDuelCharacterCards([])[0]) }, NOW);
  const team = fighterOfSeat(room, 'left') ?? expect.unreachable();
  const battle = shippedBattle(team, team);
  const actor = battle.resourceState.p1;
  const written = buildCustomDuelSpecialActions(actor);
  // Without this the next expectation would also pass for a team that had no written cards at all.
  expect(written).not.toEqual([]);
  expect(written.filter((card) => !isStrictHandCandidateEligible(card, actor, battle))).toEqual([]);
});

test('two whose cards are numbered alike both bring all of theirs into the team', () => {
  const cardsOf = (fighter: DuelCharacterProfile) =>
    buildCustomDuelSpecialActions(shippedBattle(fighter, fighter).resourceState.p1);
  const [main, ally] = [1, 2].map((seed) => inventCharacter(`custom_duel_${seed}`, seededRandom(seed)));
  if (!main || !ally) return expect.unreachable();
  const alone = [main, ally].flatMap((card) => cardsOf(evaluateDuelCharacterCard(card)));
  // Makes sure that the case is a real one: at least one id occurs twice among the cards of the
  // two.
  expect(new Set(alone.map(({ id }) => id)).size).toBeLessThan(alone.length);
  const tell = ({ label, damage, block }: DuelAction) => [label, damage, block];
  // Compared by label and numbers instead of id, since cards with the same id could not both be
  // told apart in one team. The order counts too: the main character's cards come first. The same
  // character in both places brings his cards once, not doubled.
  expect(cardsOf(teamOf(main, ally)).map(tell)).toEqual(alone.map(tell));
  expect(cardsOf(teamOf(main, main))).toHaveLength(cardsOf(evaluateDuelCharacterCard(main)).length);
});
