// The gauntlet's record as a battle begins with it, and as it is read when a room has sent it.
import { copyJson, keysOf, pickFields } from '../base/json.ts';
import { atLeastZero, sum } from '../base/numbers.ts';
import {
  type FieldShapes,
  list,
  nullable,
  number,
  oneOf,
  optional,
  record,
  text,
  truth,
} from '../base/shape.ts';
import { deriveDuelResourcesFromProfile } from '../duel/resources/derivation.ts';
import type {
  DuelCharacterProfile,
  KarveltDamageBroadcast,
  KarveltDamageShare,
  KarveltGauntlet,
  KarveltGauntletSetup,
  KarveltSecondLifeIntent,
  KarveltSlot,
  PendingBoundWorldSlash,
} from '../duel/types.ts';
import { HP_OF_BOTH_LIVES } from './boss.ts';
import {
  clampHumanPlayerCount,
  getKarveltOnlineHpMultiplier,
  getKarveltRosterBaseHp,
  KARVELT_SLOTS,
  ROSTER_SIZE,
} from './challenge.ts';
import { nameChallenger } from './roster.ts';

/**
 * The names, combat power and damage shares are worked out here once. The fields that a new battle
 * does not set, such as `secondLifeIntent` or `maxRawDamageOwnerName`, are absent, which is why
 * SENT_FIELDS has them as optional.
 */
export function createKarveltGauntlet(setup: KarveltGauntletSetup): KarveltGauntlet {
  // The cut comes first, and names, power and shares are all built from the cut roster, so they
  // agree on who sits at which index. A profile beyond ROSTER_SIZE counts in none of them.
  const roster = copyJson(setup.roster.slice(0, ROSTER_SIZE));
  // One multiplier goes into the boss's HP budget and is also stored in the record, so the two
  // agree at the start.
  const hpMultiplier = getKarveltOnlineHpMultiplier(setup);
  // The combat power is rounded once, after the sum: two profiles of 10.4 give 21, where rounding
  // them one by one would give 20. `atLeastZero` is applied per profile, before the sum.
  return {
    roster,
    rosterNames: roster.map((profile) => nameChallenger(profile, '未命名挑战者')),
    rosterTotalCombatPower: Math.round(
      sum(roster.map(({ combatPowerUnit }) => atLeastZero(combatPowerUnit.value))),
    ),
    challengeMode: setup.challengeMode,
    currentIndex: setup.currentIndex ?? 0,
    deaths: 0,

    totalDamageTaken: 0,
    totalRawDamageDealt: 0,
    damageBySlot: createKarveltDamageShareEntries(roster),
    damageBroadcasts: [],
    broadcastThresholds: [10, 25, 50, 75],
    bossTotalHpBudget: Math.round(HP_OF_BOTH_LIVES * hpMultiplier),
    maxRawDamage: 0,
    maxRawDamageAction: '',
    maxRawDamageRound: 0,
    leaderboardSubmitted: false,

    online: setup.online ?? false,
    onlineRoomId: setup.onlineRoomId ?? '',
    onlineTeamName: setup.onlineTeamName ?? '',
    onlinePlayerSide: setup.onlinePlayerSide ?? '',
    humanPlayerCount: clampHumanPlayerCount(setup.humanPlayerCount),
    hpMultiplier,

    bossLife: 1,
    worldSlashGranted: false,
    worldSlashUsed: false,
    boundWorldSlashUsed: false,
    pendingBoundWorldSlash: null,
  };
}

/**
 * A room sends the record without its roster, which every device has. Of the stand-ins only the HP is believed:
 * they are made anew from that roster. Nothing for a record that is damaged, or of another roster's size.
 */
export function readKarveltGauntlet(
  sent: unknown,
  roster: DuelCharacterProfile[],
): KarveltGauntlet | undefined {
  // The shape is checked first, so that `currentIndex` is known to be a number when it looks into
  // the roster. An index of -1, 1.5 or past the last profile finds nobody and the record is
  // refused, as is any record when the roster is empty.
  if (!isSentGauntlet(sent) || !roster[sent.currentIndex]) return undefined;
  // This device's own roster sets how many shares there are and in what order. The sent list is
  // merely looked up against it.
  const own = createKarveltDamageShareEntries(roster);
  const damageBySlot = own.flatMap(({ index, slot, resourceSnapshot }) => {
    const share = sent.damageBySlot[index];
    // The share must stand at the place that its own `index` names, and in the same slot. A
    // missing share fails the same test, since its index reads as undefined. An empty array leaves
    // no trace in the result, which the length check below relies on.
    if (share?.index !== index || share.slot !== slot) return [];
    const { name, hp, maxHp } = share;
    // The rebuilt snapshot comes after the spread, so one that was sent along is replaced. Name
    // and HP are written into the snapshot as well, so that it agrees with its share.
    return { ...share, resourceSnapshot: { ...resourceSnapshot, name, hp, maxHp } };
  });
  if (damageBySlot.length < own.length) return undefined;
  // `damageBySlot` is among the picked keys, but there it lacks the snapshots. The rebuilt list
  // must therefore come last and overwrite it.
  return { ...pickFields(sent, keysOf(SENT_FIELDS)), roster, damageBySlot };
}

/**
 * Used both for a new record and for reading a sent one, so index and slot are assigned by the
 * same rule and can be compared. There are no more shares than slots, and a slot without a profile
 * gets none.
 */
function createKarveltDamageShareEntries(roster: readonly DuelCharacterProfile[]): KarveltDamageShare[] {
  return KARVELT_SLOTS.flatMap((slot, index) => {
    const profile = roster[index];
    if (!profile) return [];
    // The fallback counts from one: index 0 becomes 挑战者 1.
    const name = nameChallenger(profile, `挑战者 ${index + 1}`);
    const resourceSnapshot = createKarveltRosterResourceSnapshot(profile, slot, name);
    // The share starts with the HP of its snapshot, so the two cannot differ at the beginning.
    const { hp, maxHp } = resourceSnapshot;
    return {
      index,
      slot,
      name,
      totalRawDamage: 0,
      thresholds: [],
      maxHp,
      hp,
      defeated: false,
      resourceSnapshot,
    };
  });
}

/** It calls its side "left": statuses and counters know no slots. */
function createKarveltRosterResourceSnapshot(
  profile: DuelCharacterProfile,
  slot: KarveltSlot,
  name: string,
): KarveltDamageShare['resourceSnapshot'] {
  const hp = getKarveltRosterBaseHp(profile);
  const derived = deriveDuelResourcesFromProfile(copyJson(profile), null, 'left');
  return { ...derived, name, hp, maxHp: hp, karveltRosterSlot: slot, karveltRosterSnapshot: true };
}

/**
 * What these two types leave out, the snapshots and the roster, is what readKarveltGauntlet puts
 * back.
 */
type SentShare = Omit<KarveltDamageShare, 'resourceSnapshot'>;
type SentGauntlet = Omit<KarveltGauntlet, 'roster' | 'damageBySlot'> & { damageBySlot: SentShare[] };

const side = oneOf('left', 'right');

/**
 * The table has two uses: it checks a sent record, and its keys say what is taken over from it. A
 * new field of the record has to be entered here as well, or reading does not ask for it.
 * `percent` is optional because a fresh share has none, and `pendingBoundWorldSlash` may be null
 * because a new record begins so.
 */
const SENT_FIELDS: FieldShapes<SentGauntlet> = {
  rosterNames: list(text),
  rosterTotalCombatPower: number,
  challengeMode: oneOf('wheel', 'raid'),
  currentIndex: number,
  deaths: number,

  totalDamageTaken: number,
  totalRawDamageDealt: number,
  damageBySlot: list(
    record<SentShare>({
      index: number,
      slot: oneOf(...KARVELT_SLOTS),
      name: text,
      totalRawDamage: number,
      percent: optional(number),
      thresholds: list(number),
      maxHp: number,
      hp: number,
      defeated: truth,
    }),
  ),
  damageBroadcasts: list(
    record<KarveltDamageBroadcast>({ round: number, index: number, name: text, threshold: number, text }),
  ),
  broadcastThresholds: list(number),
  bossTotalHpBudget: number,
  maxRawDamage: number,
  maxRawDamageAction: text,
  maxRawDamageRound: number,
  maxRawDamageOwnerName: optional(text),
  maxRawDamageOwnerIndex: optional(number),

  leaderboardSubmitted: truth,
  leaderboardPromptOpen: optional(truth),
  failureSubmitted: optional(truth),

  online: truth,
  onlineRoomId: text,
  onlineTeamName: text,
  onlinePlayerSide: oneOf(...KARVELT_SLOTS, 'spectator', ''),
  humanPlayerCount: number,
  hpMultiplier: number,

  bossLife: oneOf(1, 2),
  worldSlashGranted: truth,
  worldSlashUsed: truth,
  boundWorldSlashUsed: truth,
  pendingBoundWorldSlash: nullable(
    record<PendingBoundWorldSlash>({
      casterSide: side,
      targetSide: side,
      triggerTurn: number,
      hitRate: number,
      hitRateModifier: optional(number),
      resolved: truth,
    }),
  ),
  boundWorldSlashLastRound: optional(number),
  lastRaidAssistRound: optional(number),
  lastRaidBossPressureRound: optional(number),
  secondLifeIntent: optional(
    record<KarveltSecondLifeIntent>({
      turn: number,
      actionId: text,
      key: text,
      label: text,
      notice: text,
      counterId: text,
      counterLabel: text,
    }),
  ),
  lastTelegraphNoticeRound: optional(number),
};

const isSentGauntlet = record<SentGauntlet>(SENT_FIELDS);
