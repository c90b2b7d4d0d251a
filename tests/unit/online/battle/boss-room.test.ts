/*
 * Plays boss battles of an online room inside one process and checks that other pages end up where
 * the owner's page is. The owner's battle picks cards, runs a round and writes its report into the
 * room; another page then gets a copy of the room made for its seat and follows it. A page can
 * thus learn of a turn only after the owner has reported it, so playing comes before showing. Some
 * tests set hp, boss life or round by hand to reach an ending quickly.
 */
import '../../../../game/gauntlet/index.ts';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { maybeResolveDuelBattle, setDuelRound } from '../../../../game/duel/battle/end-check.ts';
import { createDuelBattle } from '../../../../game/duel/battle/start.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import { addDuelScenario } from '../../../../game/duel/scenario.ts';
import type { DuelBattle, KarveltChallengeMode, KarveltSlot } from '../../../../game/duel/types.ts';
import { buildKarveltMorvaneProfile } from '../../../../game/gauntlet/boss.ts';
import { findSeatIndex } from '../../../../game/gauntlet/challenge.ts';
import { followRoom } from '../../../../game/online/battle/follow.ts';
import { showSpectatorActions } from '../../../../game/online/battle/spectator.ts';
import { settleRoom } from '../../../../game/online/room/phases.ts';
import { seatOf } from '../../../../game/online/room/seats.ts';
import { fighter, fighterIds, loadShippedDuel } from '../../duel/shipped.ts';
import { lockedRoom, NOW } from '../rooms.ts';
import { choosePlan, copyFor, publicFacts, sendReport } from './table.ts';

type Seat = KarveltSlot | 'spectator';

beforeAll(loadShippedDuel);

/**
 * Owner and pages share one room and one seeded random source, so picking cards for a member also
 * shifts what the owner picks afterwards.
 */
function openBossRoom(challengeMode: KarveltChallengeMode) {
  const room = lockedRoom({ mode: 'karvelt' });
  const roster = fighterIds().slice(0, 5).map(fighter);
  const random = seededRandom(3);
  function start(seat: Seat): DuelBattle {
    // In a raid a seat fights with its own roster entry, and a seat without an index falls back to
    // entry 0. In a wheel they start at entry 0 together.
    const currentIndex = challengeMode === 'raid' ? (findSeatIndex(seat) ?? 0) : 0;
    return createDuelBattle({
      left: roster[currentIndex] ?? fighter(''),
      right: buildKarveltMorvaneProfile(1),
      mode: 'online',
      now: () => NOW,
      snapshot: { roomId: room.roomId, battleSeed: 'seed' },
      spectator: seat === 'spectator',
      karveltGauntlet: {
        roster,
        challengeMode,
        currentIndex,
        online: true,
        onlinePlayerSide: seat,
        humanPlayerCount: 2,
      },
    });
  }
  const owner = start('karvelt1');
  function playTurn(): void {
    choosePlan(owner, random);
    runDuelRound(owner);
    sendReport(owner, room);
  }
  const show = (page: DuelBattle, seat: Seat) => followRoom(page, copyFor(room, seat), seat);
  return { room, owner, start, playTurn, show, random };
}

function gauntletFacts(battle: DuelBattle) {
  // Without a gauntlet these fields are undefined rather than an error.
  const { currentIndex, bossLife, deaths, totalRawDamageDealt } = battle.karveltGauntlet ?? {};
  // The left fighter is held twice, in the battle and in its resource state, and a page must
  // change both.
  const who = [battle.left.id, battle.right.id, battle.resourceState.p1.characterCardProfile.id];
  return { ...publicFacts(battle), currentIndex, bossLife, deaths, totalRawDamageDealt, who };
}

test.each(['wheel', 'raid'] as const)(
  'in a %s the other pages follow the owner through both lives to the end',

  (mode) => {
    const { room, owner, start, playTurn, show } = openBossRoom(mode);
    const others = (['karvelt3', 'spectator'] as const).map((seat) => ({ seat, page: start(seat) }));
    while (!owner.resolved) {
      // Emptying the boss's hp as round 2 ends his first life early, so that the loop also plays
      // through the second.
      if (owner.round === 2) owner.resourceState.p2.hp = 0;
      playTurn();
      for (const { seat, page } of others) {
        show(page, seat);
        expect(gauntletFacts(page), `turn ${owner.round} ${seat}`).toEqual(gauntletFacts(owner));
        // Following takes over the owner's state but must leave the page its own seat.
        expect(page.karveltGauntlet?.onlinePlayerSide).toBe(seat);
      }
    }
    expect(owner.karveltGauntlet?.bossLife).toBe(2);
    expect(room.phase).toBe('reviewing');
  },
);

/** How often a battle's end has been told to those who book it. */
function countEnds(page: DuelBattle) {
  const ended = vi.fn();
  // Owner and member run in the same process, so the scenario counts only the end of the given
  // page.
  onTestFinished(addDuelScenario({ ended: (battle) => battle === page && ended() }));
  return ended;
}

/**
 * Leaves the battle open: the end is found by the next round or end check. Life 2 matters, because
 * on life 1 empty hp leads to the next life and not to a win.
 */
function fellLastLife({ karveltGauntlet, resourceState }: DuelBattle): void {
  if (karveltGauntlet) karveltGauntlet.bossLife = 2;
  resourceState.p2.hp = 0;
}

test('a member who plays ahead wins nothing, comes back beside the owner, and wins with him', () => {
  const { owner, start, playTurn, show, random } = openBossRoom('raid');
  const member = start('karvelt3');
  const ended = countEnds(member);
  show(member, 'karvelt3');
  // These turns are not reported, so the room knows nothing of them.
  for (let turn = 1; turn <= 3; turn++) {
    choosePlan(member, random);
    runDuelRound(member);
  }
  fellLastLife(member);
  runDuelRound(member);
  // Three rounds lead to round 3; the fourth call, against a boss without hp, neither advances nor
  // decides.
  expect(member).toMatchObject({ round: 3, resolved: false });

  // The first pass takes the member back from round 3 to the owner's round 1.
  for (let turn = 1; turn <= 2; turn++) {
    playTurn();
    show(member, 'karvelt3');
    expect(gauntletFacts(member)).toEqual(gauntletFacts(owner));
    expect(member).toMatchObject({ round: turn, resolved: false });
  }
  expect(ended).not.toHaveBeenCalled();
  fellLastLife(owner);
  playTurn();
  show(member, 'karvelt3');
  expect([member.winnerSide, ended.mock.calls.length]).toEqual(['left', 1]);
});

test('a member sees when the owner has gone, though nothing else has changed, and when he is back', () => {
  const { room, start, playTurn, show } = openBossRoom('raid');
  playTurn();
  const member = start('karvelt3');
  show(member, 'karvelt3');
  // A repeat with nothing new gives false, which proves that the later true comes from the
  // connection alone.
  expect(show(member, 'karvelt3')).toBe(false);
  for (const connected of [false, true]) {
    seatOf(room, 'karvelt1').connected = connected;
    settleRoom(room, NOW);
    expect(show(member, 'karvelt3')).toBe(true);
    expect(member).toMatchObject({ onlineOwnerIsAway: !connected, onlineAbsentSides: [] });
  }
});

test('when boss and challenger fall together, no page is decided before the owner has pressed again', () => {
  const { room, owner, start, playTurn, show } = openBossRoom('wheel');
  playTurn();
  fellLastLife(owner);
  owner.resourceState.p1.hp = 0;
  maybeResolveDuelBattle(owner);
  // Moves the round from 1 to 2 by hand, so this state is reported as a further turn with no cards
  // played.
  setDuelRound(owner, 2);
  sendReport(owner, room);
  const pages = (['karvelt1', 'karvelt3', 'spectator'] as const).map((seat) => ({ seat, page: start(seat) }));
  for (const { seat, page } of pages) {
    show(page, seat);
    expect([page.resourceState.p2.hp, page.resolved], seat).toEqual([0, false]);
  }
  playTurn();
  // The first page sits in the owner's own seat and is left out, since the owner's battle did the
  // pressing.
  for (const { seat, page } of pages.slice(1)) {
    show(page, seat);
    expect(page.winnerSide, seat).toBe('left');
  }
});

test('the owner’s own report undoes nothing, but after a reload it brings all back', () => {
  const { room, owner, start, playTurn, show, random } = openBossRoom('wheel');
  playTurn();
  // Holds the room after turn 1, and is delivered below when the owner has finished turn 2.
  const late = copyFor(room, 'karvelt1');
  playTurn();
  const reloaded = start('karvelt1');
  show(reloaded, 'karvelt1');
  const hand = ({ actionChoices }: DuelBattle) => actionChoices.map(({ id }) => id);
  expect(gauntletFacts(reloaded)).toEqual(gauntletFacts(owner));
  expect(hand(reloaded)).toEqual(hand(owner));
  expect(reloaded.actionUiMessage).toBe('服务器已恢复第 3 回合的卡维特权威战局。');

  choosePlan(owner, random);
  // The picks are copied, because a list changed in place would otherwise equal itself.
  const [facts, picks] = [gauntletFacts(owner), [...owner.selectedHandActions.left]];
  followRoom(owner, late, 'karvelt1');
  show(owner, 'karvelt1');
  expect([gauntletFacts(owner), owner.selectedHandActions.left]).toEqual([facts, picks]);

  const shown = showSpectatorActions(start('spectator'), copyFor(room, 'spectator'));
  expect(shown.right?.map(({ action }) => action.id)).toEqual(owner.cpuActions.map(({ id }) => id));
});
