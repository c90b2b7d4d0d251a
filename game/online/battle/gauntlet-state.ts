// What the record of a boss room holds besides the battle: the gauntlet's own record for everybody, and for the owner
// what he needs to play on after a reload.
import { copyJson, isRecord, recordFor } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { text } from '../../base/shape.ts';
import { defineCardCounters } from '../../duel/atomic-runtime/card-counters.ts';
import { deriveDuelResourcesFromProfile } from '../../duel/resources/derivation.ts';
import { normalizeOnlineResolvedActions } from '../../duel/round/online-plan.ts';
import { readTacticId } from '../../duel/tactics/tactics.ts';
import { getDuelActionTurnNumber } from '../../duel/turns.ts';
import { DUEL_SIDES, type DuelBattle, type HandState, type KarveltGauntlet } from '../../duel/types.ts';
import { buildKarveltMorvaneProfile, patchKarveltMorvaneResourceForLife } from '../../gauntlet/boss.ts';
import { readKarveltGauntlet } from '../../gauntlet/record.ts';
import { wholeNumber } from '../../login-card/fields.ts';
import { normalizeActions } from '../locked-action.ts';
import { readHandCards } from '../room/read-seats.ts';
import { readHands } from './hands.ts';
import {
  cappedList,
  entries,
  field,
  first,
  last,
  type Member,
  takeBackMembers,
  whole,
  writeMembers,
} from './members.ts';
import { numbers, perSide } from './shapes/common.ts';
import { actionPoints } from './shapes/effects.ts';

/** Without it the other pages would repeat the allies' attack, and meet a third life of the boss. */
export const GAUNTLET_RECORD: Member = {
  // Undefined outside an online gauntlet. The roster stays out of what is shared, and the names in
  // OF_THIS_PAGE are set to undefined after the spread, so that one page's side or submission
  // marks do not reach another page through it.
  write({ karveltGauntlet }) {
    if (!karveltGauntlet?.online) return undefined;
    const { roster: _roster, ...shared } = karveltGauntlet;
    return { ...shared, ...recordFor(OF_THIS_PAGE, () => undefined) };
  },
  takeBack: (battle, sent) => mergeGauntlet(battle, sent),
};

export const KARVELT_PRIVATE_STATE: Member = {
  write: (battle) => (battle.karveltGauntlet?.online ? writeMembers(PRIVATE_MEMBERS, battle) : null),
  takeBack(battle, sent) {
    if (battle.karveltGauntlet?.online && isRecord(sent)) takeBackMembers(PRIVATE_MEMBERS, battle, sent);
  },
};

/**
 * What belongs to one page rather than to the room. mergeGauntlet treats the same four apart on
 * the way in, so a field added here needs its counterpart there.
 */
const OF_THIS_PAGE = [
  'onlinePlayerSide',
  'leaderboardSubmitted',
  'leaderboardPromptOpen',
  'failureSubmitted',
] as const;

const PRIVATE_MEMBERS = {
  handState: {
    ...field('handState', readHands),
    write: ({ handState }) => recordFor(DUEL_SIDES, (side) => capHand(handState[side])),
  },
  actionChoices: cappedList('actionChoices', first(30), readHandCards),
  handCandidates: cappedList('handCandidates', first(30), readHandCards),
  actionRound: {
    write: (battle) => battle.actionRound || getDuelActionTurnNumber(battle),
    takeBack(battle, sent) {
      battle.actionRound = wholeNumber(sent);
    },
  },
  actionPoints: field('actionPoints', whole(perSide(actionPoints))),
  selectedHandActions: {
    write: ({ selectedHandActions }) => selectedHandActions,
    takeBack(battle, sent) {
      if (!isRecord(sent)) return;
      battle.selectedHandActions = recordFor(DUEL_SIDES, (side) =>
        normalizeOnlineResolvedActions(normalizeActions(sent[side]), side, battle),
      );
    },
  },
  onlineRandomCounters: {
    ...field('onlineRandomCounters', whole(numbers)),
    // The last 400 in the order of the object's keys: of 405 counters the first five are dropped.
    write: ({ onlineRandomCounters = {} }) =>
      Object.fromEntries(Object.entries(onlineRandomCounters).slice(-400)),
  },
  karveltGauntlet: {
    // Unlike the shared record this one keeps the page's own marks; mergeGauntlet still takes only
    // the side from among them.
    write: ({ karveltGauntlet }) => ({ ...karveltGauntlet, roster: undefined }),
    takeBack: (battle, sent) => mergeGauntlet(battle, sent),
  },
  operations: cappedList('operations', last(160), entries(text)),
  leftScore: field('leftScore', (sent) => toNumber(sent)),
  rightScore: field('rightScore', (sent) => toNumber(sent)),
  momentum: field('momentum', (sent) => toNumber(sent)),
  selectedTactic: field('selectedTactic', (sent) => (sent ? readTacticId(sent) : undefined)),
  opponentTactic: field('opponentTactic', (sent) => (sent ? readTacticId(sent) : undefined)),
} satisfies Record<string, Member>;

/**
 * The discard pile keeps its last 80 cards, so a pile of 95 loses the first 15; the other lists
 * keep their first 30. Each slice is a new array, and the live hand stays whole.
 */
function capHand(hand: HandState): HandState {
  return {
    ...hand,
    cards: hand.cards.slice(0, 30),
    discardPile: hand.discardPile.slice(-80),
    lastDrawn: hand.lastDrawn.slice(0, 30),
    lastInjected: hand.lastInjected.slice(0, 30),
    lastDiscarded: hand.lastDiscarded.slice(0, 30),
  };
}

/** The record stays the same object: a dialog or a submission may be holding it. */
function mergeGauntlet(battle: DuelBattle, sent: unknown): void {
  const own = battle.karveltGauntlet;
  if (!own?.online || !isRecord(sent)) return;
  // Read before Object.assign overwrites them, or the comparisons below would find no change and
  // the fighters would not be recast.
  const { onlinePlayerSide, leaderboardSubmitted, currentIndex, bossLife } = own;
  // The order decides who wins: the page's own side gives way to a sent one, while its own
  // leaderboardSubmitted overrules whatever was sent. The roster comes from here, as neither
  // record carries it.
  const told = readKarveltGauntlet({ onlinePlayerSide, ...sent, leaderboardSubmitted }, own.roster);
  if (!told) return;
  const { leaderboardPromptOpen: _open, failureSubmitted: _submitted, ...shared } = told;
  Object.assign(own, shared);
  // Only a changed index or life recasts: with life 1 here and 2 in the record the boss is built
  // anew, with 2 and 2 the present fighter object stays.
  if (own.currentIndex !== currentIndex) recastChallenger(battle, own);
  if (own.bossLife !== bossLife) recastBoss(battle, own);
}

/**
 * An index outside the roster recasts the present fighter. The copy keeps changes made in battle
 * out of the roster, and p1's profile is the same object as battle.left.
 */
function recastChallenger(battle: DuelBattle, { roster, currentIndex }: KarveltGauntlet): void {
  battle.left = copyJson(roster[currentIndex] ?? battle.left);
  battle.resourceState.p1.characterCardProfile = battle.left;
  defineCardCounters(battle);
}

function recastBoss(battle: DuelBattle, gauntlet: KarveltGauntlet): void {
  battle.right = buildKarveltMorvaneProfile(gauntlet.bossLife);
  // A whole set of resources is derived and patched for this life, but only its profile moves into
  // p2; the other values of p2 are not touched here.
  const boss = deriveDuelResourcesFromProfile(battle.right, null, 'right');
  patchKarveltMorvaneResourceForLife(boss, gauntlet.bossLife, gauntlet);
  battle.resourceState.p2.characterCardProfile = boss.characterCardProfile;
  defineCardCounters(battle);
}
