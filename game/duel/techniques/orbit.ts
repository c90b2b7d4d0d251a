// The orbit shikigami. One card calls two of them, on the ground and in the air, and lays a track for each that
// lasts a few turns; the other card turns every live track into block, and with both it hems the opponent in.

import { clamp } from '../../base/numbers.ts';
import { getRuntimeActionNumber, setRuntimeActionEffectNumber } from '../actions/numbers.ts';
import { isKelzornOrbitDomainAction, isKelzornTrackingScreenAction } from '../actions/summon-kinds.ts';
import { copyCard } from '../card-record.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  DuelStatusEffect,
  OrbitResult,
  OrbitTrack,
} from '../types.ts';
import { type Companion, callCompanion, isCompanionInPlay } from './companions.ts';
import type { TechniqueFamily } from './family.ts';
import { addOpponentStatus, copyForPatch } from './patching.ts';

/**
 * Keeps a record of tracks for each side in `battle.kelzornOrbitState`. The domain card writes it
 * after its damage, calling both shikigami and tying one track to each; the screen card reads it
 * while being prepared and turns the live tracks into block. A track needs both its time and its
 * unit, which is checked again whenever a screen is prepared. The screen's figures travel on the
 * card itself, so that `afterDamage` can report them.
 */
const SHIKIGAMI = [
  {
    key: 'kelzorn_ground_orbit_shikigami',
    name: '凯佐恩·巡地式神',
    track: { id: 'kelzorn_ground_orbit_track', label: '巡地轨迹' },
    stats: { maxHp: 96, damage: 31, block: 18, accuracyProfile: 'melee' },
  },
  {
    key: 'kelzorn_aerial_orbit_shikigami',
    name: '凯佐恩·巡空式神',
    track: { id: 'kelzorn_aerial_orbit_track', label: '巡空轨迹' },
    stats: { maxHp: 84, damage: 34, block: 14, accuracyProfile: 'technique_projectile' },
  },
] as const;
const SUMMON_TAGS = ['kelzorn_shikigami', 'shikigami', '式神', 'orbit'];

const BLOCK_PER_TRACK = 8;
/**
 * One object shared by all screens, hence read-only. It scales what the opponent deals to 0.9.
 */
const ZONE_CONTROL: Readonly<DuelStatusEffect> = {
  id: 'kelzornOrbitZoneControl',
  label: '式神轨迹封锁',
  rounds: 2,
  value: 1,
  outgoingScale: 0.9,
};

export const orbit = {
  prepare: (action, { side }, battle) =>
    isKelzornTrackingScreenAction(action)
      ? raiseScreen(action, getActiveKelzornOrbitTracks(battle, side))
      : action,

  afterDamage({ action, actor, battle }) {
    if (isKelzornOrbitDomainAction(action)) return { kelzornOrbit: layTracks(action, actor, battle) };
    // Set by `raiseScreen` during `prepare`. Cards without it yield `undefined`, so nothing is
    // reported for them.
    return action.kelzornTrackingScreenRuntime && { kelzornOrbit: action.kelzornTrackingScreenRuntime };
  },
} satisfies TechniqueFamily;

/** A track that has lapsed, or whose shikigami has fallen, is marked so and never lives again. */
function getActiveKelzornOrbitTracks(battle: DuelBattle, side: DuelSide): OrbitTrack[] {
  const tracks = battle.kelzornOrbitState?.[side]?.tracks ?? [];
  // The result is written back into the battle's record. Because `&&=` does not look again at a
  // false value, a shikigami called anew cannot revive an old track; a new one must be laid. A
  // track that expires after turn 7 still counts on turn 7 and lapses on turn 8.
  for (const track of tracks)
    track.active &&=
      track.expiresAfterRound >= getDuelActionTurnNumber(battle) && isCompanionInPlay(battle, track.unitId);
  return tracks.filter(({ active }) => active);
}

function raiseScreen(action: DuelAction, tracks: readonly OrbitTrack[]): DuelAction {
  const blockBonus = BLOCK_PER_TRACK * tracks.length;
  const screen = {
    activeTrackCount: tracks.length,
    blockBonus,
    zoneControlApplied: tracks.length === SHIKIGAMI.length,
  };
  // With no live track the block stays as it is, but the zero count is still noted for the report.
  if (tracks.length === 0) return copyCard(action, { kelzornTrackingScreenRuntime: screen });

  const card = copyForPatch(action);
  // A block of 12 with two tracks becomes 28, with one track 20. A negative base counts as 0, so
  // the bonus is given in full.
  card.effects.block = Math.max(0, getRuntimeActionNumber(action, 'block')) + blockBonus;
  setRuntimeActionEffectNumber(card, 'block', card.effects.block);
  // One track gives block only; hemming the opponent in takes both.
  if (screen.zoneControlApplied) addOpponentStatus(card, ZONE_CONTROL);
  card.kelzornTrackingScreenRuntime = { ...screen, trackIds: tracks.map(({ id }) => id) };
  return card;
}

/** Both tracks count anew from this turn on. */
function layTracks(action: DuelAction, actor: DuelResource, battle: DuelBattle): OrbitResult {
  const turn = getDuelActionTurnNumber(battle);
  // `||` lets a duration of 0 fall through to the nested field and then to 3. The result is held
  // between 1 and 4, so an authored 6 lasts 4.
  const authored =
    action.kelzornOrbit?.durationRounds || action.effect?.special?.kelzornOrbit?.durationRounds;
  const durationRounds = clamp(authored || 3, 1, 4);
  // The turn of casting counts as the first: laid on turn 5 for 3 rounds, the tracks live through
  // turns 5, 6 and 7.
  const span = { durationRounds, expiresAfterRound: turn + durationRounds - 1 };

  const createdUnitIds: string[] = [];
  const tracks = SHIKIGAMI.map((shikigami): OrbitTrack => {
    // The call tells whether the unit is new, so `createdUnitIds` lists only fresh arrivals while
    // `unitIds` also names those already there. A track starts inactive if its companion did not
    // come into play.
    const { unitId, created, active } = callCompanion(
      asCompanion(shikigami),
      SUMMON_TAGS,
      action,
      actor,
      battle,
    );
    if (created) createdUnitIds.push(unitId);
    return { ...shikigami.track, ...span, startedRound: turn, unitId, unitUniqueKey: shikigami.key, active };
  });
  const activeTrackCount = tracks.filter(({ active }) => active).length;

  battle.kelzornOrbitState ??= {};
  // The whole record is replaced, old tracks included. Its `startedRound` is read from the former
  // record before the assignment, so it keeps the turn of the side's first laying, while
  // `lastRefreshedRound` and the tracks themselves carry the present turn.
  battle.kelzornOrbitState[actor.side] = {
    ...span,
    ownerSide: actor.side,
    sourceActionId: action.id,
    startedRound: battle.kelzornOrbitState[actor.side]?.startedRound ?? turn,
    lastRefreshedRound: turn,
    tracks,
    activeTrackCount,
  };
  battle.actionUiMessage = `两类式神巡行成域；轨迹持续${durationRounds}轮。`;
  // Drops empty ids, so this list can be shorter than `trackIds`.
  const unitIds = tracks.map(({ unitId }) => unitId).filter(Boolean);
  return { ...span, createdUnitIds, unitIds, trackIds: tracks.map(({ id }) => id), activeTrackCount };
}

/**
 * The key becomes the unique summon key and is also stored on the track as `unitUniqueKey`, so the
 * two must stay the same. The accuracy profile is given twice, in the stats and in the attack
 * profile.
 */
function asCompanion({ key, name, track, stats }: (typeof SHIKIGAMI)[number]): Companion {
  const { accuracyProfile } = stats;
  return {
    unitCardId: `card_unit_${key}`,
    unitName: name,
    uniqueSummonKey: key,
    summonLane: 'orbit_control',
    zoneLabel: '式神区',
    unitStats: {
      ...stats,
      damageReductionRatio: 0.1,
      damageType: 'technique',
      attackProfile: { accuracyProfile, hitRateModifier: 0, damageScale: 1, attackType: 'technique' },
      tags: ['kelzorn_shikigami', 'shikigami', 'orbit', track.id],
    },
  };
}
