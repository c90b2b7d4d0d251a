// A battle as a room carries it from whoever settled a turn to everybody else. One table writes the record and takes
// it back.
import { messageOf } from '../../base/errors.ts';
import {
  copyJson,
  isRecord,
  isSameJson,
  type JsonRecord,
  keysOf,
  pickFields,
  recordOf,
} from '../../base/json.ts';
import { list, nullable, number, record, text } from '../../base/shape.ts';
import { restoreCounterState, snapshotCounterState } from '../../duel/counters/state.ts';
import { dropHandCaches } from '../../duel/field/hand-caches.ts';
import { forgetFighter } from '../../duel/fighter-memory.ts';
import {
  DUEL_SIDES,
  type DuelBattle,
  type DuelCharacterProfile,
  type DuelResourceLogEntry,
} from '../../duel/types.ts';
import { wholeNumber } from '../../login-card/fields.ts';
import { readHandCards } from '../room/read-seats.ts';
import { GAUNTLET_RECORD, KARVELT_PRIVATE_STATE } from './gauntlet-state.ts';
import { readDomainHands, readHands } from './hands.ts';
import {
  cappedList,
  entries,
  field,
  first,
  last,
  type Member,
  type Reader,
  takeBackMembers,
  whole,
  writeMembers,
} from './members.ts';
import { perSide, texts } from './shapes/common.ts';
import { openDomain, subPhase, trialContext } from './shapes/domains.ts';
import {
  abilityState,
  arsenalDraw,
  atomicState,
  calledOnce,
  constitutionMarks,
  distance,
  handLock,
  inverseCurve,
  lastUse,
  orbit,
  weaponInventory,
} from './shapes/effects.ts';
import {
  draw,
  initiative,
  memo,
  PROFILE_CHANGES,
  proxy,
  resource,
  resourceLogEntry,
  roundLogEntry,
  summonLogEntry,
  unit,
} from './shapes/field.ts';

/**
 * Walks one table, MEMBERS, in both directions: each entry knows how to write its part of a battle
 * into a JSON record, and most know how to take it back. The full record uses every entry, while
 * the one for the seats drops the hands and blanks parts of the logs. Taking back checks both
 * fighters first, then applies the entries, then drops the hand caches. The small builders below
 * the table handle parts that must keep their identity, may be absent, or are held in two places
 * at once.
 */
export type OnlineResourceStateSnapshot = Record<keyof typeof MEMBERS, unknown>;

/**
 * Unlike the record for the seats, this one keeps the hands, the random draws and the seeds in the
 * logs, so it must not go to someone who may not know them.
 */
export function snapshotOnlineResourceStateForReport(battle: DuelBattle): OnlineResourceStateSnapshot {
  return writeMembers(MEMBERS, battle);
}

/**
 * What a server may show both seats and whoever watches. It holds no hand, and nothing from which the seed could be
 * worked out: every log entry names it, and a draw is a hash of it that can be run backwards.
 */
export function snapshotForSeats(battle: DuelBattle): JsonRecord {
  // The hands are taken out by name and all the rest goes out, so a new member of the table that
  // holds a hand has to be named here too.
  const {
    serverSpectatorHandState: _hands,
    domainHandState: _domainHands,
    domainHandCandidates: _shown,
    ...open
  } = MEMBERS;
  // Each entry is spread into a new object before its two fields are blanked, so the battle's own
  // log keeps them. The keys stay, holding empty strings. Of 75 entries the first 60 go out, the
  // same cut as in the table.
  const unsigned = (log: DuelResourceLogEntry[]) =>
    copyJson(log.slice(0, LOG_LIMIT).map((entry) => ({ ...entry, battleId: '', seed: '' })));
  // The three logs must stand after the spread: they replace what the table wrote under the same
  // names. Put before it, they would be overwritten by the full logs.
  return {
    ...writeMembers(open, battle),
    resourceLog: unsigned(battle.resourceLog),
    residualLog: unsigned(battle.residualLog),
    randomLog: [],
  };
}

/** False, and nothing is changed, unless both fighters can be read. */
export function takeBackResourceState(battle: DuelBattle, sent: Readonly<JsonRecord>): boolean {
  // Tested before the first write, because the members are applied one after another and a refusal
  // halfway would leave a battle made of two states.
  if (!resource(sent.p1) || !resource(sent.p2)) return false;
  // The log may come under either name, and the first that is an array wins, even an empty one.
  // With duelLog null and battleLog a list, the list is used; with neither an array, duelLog is
  // undefined.
  const duelLog = [sent.duelLog, sent.battleLog].find(Array.isArray);
  takeBackMembers(MEMBERS, battle, copyJson({ ...sent, duelLog }));
  // Comes after the members, so that nothing worked out from the former hands is used with the
  // state just taken back.
  for (const side of DUEL_SIDES) dropHandCaches(battle, side);
  return true;
}

/**
 * Has to stand above MEMBERS, which reads it while the module loads. The builders called there may
 * stand below, since function declarations are hoisted.
 */
const LOG_LIMIT = 60;
const STATUS_LIMIT = 40;

/**
 * The key is the name in the travelling record, while the name given to a builder is the battle's
 * own; they can differ, as duelLog and log do. An entry with no takeBack, such as round, is
 * written but never applied. Because of satisfies the exact keys survive, and the snapshot type is
 * made from them.
 */
const MEMBERS = {
  // First, because it says who the two fighters are.
  karveltGauntlet: GAUNTLET_RECORD,
  p1: fighter('p1'),
  p2: fighter('p2'),
  round: { write: ({ round }) => round },
  distanceState: {
    // Null instead of undefined, since JSON text drops a key that holds undefined.
    write: ({ distanceState }) => distanceState ?? null,
    // Sets three fields from one value so that they cannot disagree. A null distance is valid and
    // empties both ranges; an unreadable one leaves all three as they were.
    takeBack(battle, sent) {
      if (!nullable(distance)(sent)) return;
      battle.distanceState = sent;
      battle.engagementRange = sent?.range ?? '';
      battle.combatRange = battle.engagementRange;
    },
  },
  resourceLog: sharedLog('resourceLog'),
  residualLog: sharedLog('residualLog'),
  battlefieldUnits: cappedList('battlefieldUnits', last(60), entries(unit)),
  summonLog: cappedList('summonLog', first(LOG_LIMIT), entries(summonLogEntry)),
  serverSpectatorHandState: field('handState', (sent) => {
    // A pair of hands counts only if at least one side holds a card. Left with none and right with
    // three is taken; two empty hands are treated like hands that could not be read.
    const hands = readHands(sent);
    return DUEL_SIDES.some((side) => hands?.[side].cards.length) ? hands : undefined;
  }),

  special: begunLater('special', whole(abilityState)),
  customAtomicState: begunLater('customAtomicState', whole(atomicState)),
  blimmerathProxy: field('blimmerathProxy', whole(perSide(proxy))),
  specialConstitutionState: field('specialConstitutionState', whole(perSide(constitutionMarks))),
  specialConstitutionRandomCounter: field('specialConstitutionRandomCounter', wholeNumber, 0),
  resolvedHandActionIds: field('resolvedHandActionIds', whole(record({ left: texts, right: texts }))),

  domainHandState: field('domainHandState', readDomainHands),
  domainHandCandidates: cappedList('domainHandCandidates', first(20), readHandCards),
  domainProfileStates: field('domainProfileStates', whole(perSide(openDomain))),
  domainProfileActivations: cappedList('domainProfileActivations', last(20), entries(text)),
  domainTrialContext: field('domainTrialContext', whole(nullable(trialContext)), null),
  domainSubPhase: field('domainSubPhase', whole(nullable(subPhase)), null),
  domainScriptNoCardLocks: field('domainScriptNoCardLocks', whole(perSide(number))),
  handLockMessages: field('handLockMessages', whole(perSide(handLock))),
  ysmeerArsenalPending: field('ysmeerArsenalPending', whole(perSide(list(arsenalDraw)))),
  counterState: { write: snapshotCounterState, takeBack: takeBackCounters },
  tenShadowsSummonState: field('tenShadowsSummonState', whole(perSide(calledOnce))),
  ysmeerManifestationSummonState: field('ysmeerManifestationSummonState', whole(perSide(calledOnce))),
  curseSpiritSummonState: field('curseSpiritSummonState', whole(perSide(calledOnce))),
  maximumPomberlyState: field('maximumPomberlyState', whole(perSide(lastUse))),
  kelzornOrbitState: field('kelzornOrbitState', whole(perSide(orbit))),
  weaponInventoryCurseState: field('weaponInventoryCurseState', whole(perSide(weaponInventory))),
  inverseDamageCurve: field('inverseDamageCurve', whole(perSide(inverseCurve))),
  // It names the next bird, and on the name hangs how it strikes.
  starRagePelldryxSeq: field('starRagePelldryxSeq', whole(number), 0),

  // A round's event weighs them.
  leftScore: field('leftScore', whole(number), 0),
  rightScore: field('rightScore', whole(number), 0),
  momentum: field('momentum', whole(number), 0),

  initiativeState: field('initiativeState', whole(initiative), null),
  initiativeHistory: cappedList('initiativeHistory', first(30), entries(initiative)),
  randomLog: cappedList('randomLog', last(120), entries(draw)),
  authoritativeTurnSeed: field('onlineAuthoritativeTurnSeed', (sent) => (text(sent) ? sent : ''), ''),
  duelLog: cappedList('log', first(LOG_LIMIT), entries(roundLogEntry)),
  lastRoundMemo: field('lastRoundMemo', whole(memo), null),
  actionContext: { write: ({ actionContext }) => actionContext },
  karveltPrivateRuntimeState: KARVELT_PRIVATE_STATE,
} satisfies Record<string, Member>;

function fighter(place: 'p1' | 'p2'): Member {
  return {
    // A copy is written, so trimming does not touch the fighter himself. The last entries are
    // kept: of 45 status effects the first five stay behind.
    write: ({ resourceState: { [place]: standing } }) => ({
      ...standing,
      statusEffects: standing.statusEffects.slice(-STATUS_LIMIT),
    }),
    takeBack({ resourceState }, sent) {
      // Side and profile are picked up before the standing is replaced and laid over what was
      // sent, so a record can change a fighter's condition but not who he is. The profile stays
      // the same object; its permitted changes are applied separately on the last line.
      const { side, characterCardProfile } = resourceState[place];
      if (resource(sent)) resourceState[place] = { ...sent, side, characterCardProfile };
      takeBackProfileChanges(characterCardProfile, recordOf(recordOf(sent).characterCardProfile));
    },
  };
}

/** An unchanged profile stays the same record, with all that was worked out about it. */
function takeBackProfileChanges(profile: DuelCharacterProfile, sent: Readonly<JsonRecord>): void {
  // A profile with another id is ignored whole, so one character's changes never land on another.
  if (sent.id !== profile.id) return;
  // A field is taken only if it is listed in PROFILE_CHANGES, passes its own check there and
  // differs from the present value.
  const changed = keysOf(PROFILE_CHANGES).filter(
    (name) => PROFILE_CHANGES[name](sent[name]) && !isSameJson(sent[name], profile[name]),
  );
  if (changed.length === 0) return;
  // Written into the existing object, so whoever holds the profile sees the change. As its
  // identity stays the same, what is remembered about it has to be dropped explicitly afterwards.
  Object.assign(profile, pickFields(sent, changed));
  forgetFighter(profile);
}

/** A record that is not begun yet travels as an empty one. */
function begunLater<Name extends 'special' | 'customAtomicState'>(
  name: Name,
  read: Reader<DuelBattle[Name]>,
): Member {
  const { write, takeBack } = field(name, read);
  return {
    write,
    // Exactly {} removes the property, so a state begun here but not at the sender goes away
    // again. Anything else goes through the ordinary reader.
    takeBack(battle, sent) {
      if (isSameJson(sent, {})) delete battle[name];
      else takeBack?.(battle, sent);
    },
  };
}

/** The battle and its resource state hold the very same list. */
function sharedLog(name: 'resourceLog' | 'residualLog'): Member {
  const { write, takeBack } = cappedList(name, first(LOG_LIMIT), entries(resourceLogEntry));
  return {
    write,
    // Taking back may put a new list on the battle, so the resource state is pointed at it again.
    // Without this an entry added to one list would be missing from the other.
    takeBack(battle, sent) {
      takeBack?.(battle, sent);
      battle.resourceState[name] = battle[name];
    },
  };
}

function takeBackCounters(battle: DuelBattle, sent: unknown): void {
  if (!isRecord(sent)) return;
  // An error is noted on the battle instead of thrown, so the members that follow the counters in
  // the table are still taken back. The fixed text serves when the error has no message.
  try {
    restoreCounterState(battle, sent);
  } catch (error) {
    battle.onlineCounterStateError = messageOf(error) || '联机计数器快照无效';
  }
}
