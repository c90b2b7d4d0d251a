// How the frame rate moves: at once by a card, by blows taken under a self-bound frame, and at the end of each turn
// by the damage that was dealt in it.
import { roundStored } from '../../base/numbers.ts';
import { addGuard } from '../resources/action-context.ts';
import { findStatus, removeStatus } from '../statuses.ts';
import { getFrameCounter, holdsFrames, setFrameCounter } from '../stocks/frames.ts';
import { hasProjectionSorceryAccess } from '../stocks/owners.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DuelActionContext,
  DuelBattle,
  DuelResource,
  DuelSide,
  DuelStatusEffect,
  FrameChange,
  HeldCard,
  ProjectionEffectValues,
  ProjectionImmediate,
  ProjectionReflect,
  ProjectionSettlement,
  ProjectionSpec,
} from '../types.ts';

export const TOP_FRAME = 24;
const SELF_BIND_ID = 'projectionSelfBindFrame';
const FRAME_SHIELD_ID = 'projectionFrameShield';

/** What a turn's damage is worth, up to and including each bound. */
const FRAMES_FOR_DAMAGE = [
  { upTo: 0, frames: -1 },
  { upTo: 100, frames: 4 },
  { upTo: 300, frames: 6 },
  { upTo: 600, frames: 9 },
] as const;
/**
 * Holds for damage above the last bound, so from just over 600 upwards.
 */
const FRAMES_FOR_MORE = 12;

/** Comes before the card's damage is scaled, so a sync counts for its own blow. */
export function applyProjectionImmediateEffects(
  action: HeldCard,
  actor: DuelResource,
  battle: DuelBattle,
  actorContext: DuelActionContext,
): ProjectionImmediate | undefined {
  // A card without projection data gets no record at all. One whose side holds no frames gets a
  // record marked `transient`, and its effect does not run.
  if (!action.projectionRuntime) return undefined;
  if (!holdsFrames(battle, actor.side)) return { specialRuntime: true, transient: true };
  const { effect } = action.projectionRuntime;
  const frameBefore = getFrameCounter(battle, actor.side, 'frame');
  // The effect writes counters, statuses and the context itself, and returns only what is to be
  // reported. That is why the frame is read once before this call and again after it. An effect
  // name that the map lacks changes nothing, and both readings are then equal.
  const values = EFFECTS.get(effect)?.(action.projectionSorcery ?? {}, actor, battle, actorContext);
  return {
    specialRuntime: true,
    effect,
    frameBefore,
    frameAfter: getFrameCounter(battle, actor.side, 'frame'),
    ...values,
  };
}

/**
 * Adds to the side's sum for the turn and stamps it with that turn. The sum is not emptied here
 * when a new turn begins: the settlement sets it back to 0.
 */
export function recordProjectionTurnDamage(battle: DuelBattle, side: DuelSide, amount: number): void {
  if (amount <= 0) return;
  setFrameCounter(battle, side, 'turnDamageRound', getDuelActionTurnNumber(battle));
  setFrameCounter(
    battle,
    side,
    'turnDamage',
    roundStored(getFrameCounter(battle, side, 'turnDamage') + amount, 1),
  );
}

/** With a side's last card or its pass, once a turn. */
export function settleProjectionTurnFrameGain(
  actor: DuelResource,
  battle: DuelBattle,
): ProjectionSettlement | undefined {
  if (!hasProjectionSorceryAccess(actor, battle)) return undefined;
  const { side } = actor;
  const turn = getDuelActionTurnNumber(battle);
  const read = getFrameCounter.bind(null, battle, side);
  // A second call in the same turn stops here, so the turn's damage is paid out once.
  if (read('settledRound') === turn) return undefined;

  const frameBefore = read('frame');
  // Damage stamped with another turn counts as 0, which costs a frame.
  const damage = read('turnDamageRound') === turn ? read('turnDamage') : 0;
  // The first bound that fits wins, so the table must stay in ascending order. Damage of 100 earns
  // 4 frames, 101 earns 6.
  const earned = FRAMES_FOR_DAMAGE.find(({ upTo }) => damage <= upTo)?.frames ?? FRAMES_FOR_MORE;
  // The damage must exceed the threshold, not just reach it. With a threshold of 200 and a gain of
  // 3, damage of 250 earns 6 + 3 = 9 frames, while exactly 200 earns 6.
  const isOverdriven = read('overdriveRound') === turn && damage > read('overdriveDamageThreshold');
  const { frame, ...change } = addFrames(
    battle,
    side,
    earned + (isOverdriven ? read('overdriveFrameGain') : 0),
  );
  // Cannot happen under a lock, since `addFrames` then stops at 23.
  if (frame >= TOP_FRAME) place(actor, OUT_OF_FRAME);

  // Comes last because `read` looks the counters up anew each time. The overdrive's threshold and
  // gain may stay, as they count only while `overdriveRound` names the current turn.
  setFrameCounter(battle, side, 'settledRound', turn);
  for (const note of ['turnDamage', 'turnDamageRound', 'overdriveRound'] as const)
    setFrameCounter(battle, side, note, 0);
  return { frameBefore, frameAfter: frame, damage, ...change };
}

/** `damage` is what passed the defender's shields. */
export function applyProjectionDamageTakenFrameGain(
  defender: DuelResource,
  battle: DuelBattle,
  damage: number,
): FrameChange | undefined {
  // Each blow is converted by itself, and its remainder is lost. At 40 damage a frame and at most
  // 3 frames, a blow of 100 gives 2, a second gives the 1 that is left, and a third gives none.
  const bind = findStatus(defender, SELF_BIND_ID);
  if (!bind) return undefined;
  const { maxFrameGain = 3, frameGainPerDamage = 100, gainedFrame = 0 } = bind;
  const gain = Math.min(maxFrameGain - gainedFrame, Math.floor(damage / Math.max(1, frameGainPerDamage)));
  if (gain <= 0) return undefined;
  // The tally is kept on the status itself, so the maximum holds for all blows under one bind, and
  // a newly placed bind starts again from 0.
  bind.gainedFrame = gainedFrame + gain;
  return addFrames(battle, defender.side, gain);
}

/** A spent shield still reflects. Nothing lessens what comes back, and it may leave the attacker below 0. */
export function applyProjectionFrameShieldReflect(
  defender: DuelResource,
  attacker: DuelResource,
  battle: DuelBattle,
  damage: number,
): ProjectionReflect | undefined {
  // Without the status the ratio is 0 and nothing comes back. Otherwise the result is a whole
  // number: 80 damage at a ratio of 0.25 reflects 20, and a share below 0.5 rounds to nothing.
  const ratio = findStatus(defender, FRAME_SHIELD_ID)?.reflectTrueDamageRatio ?? 0;
  const reflected = Math.round(Math.max(0, damage) * ratio);
  if (reflected <= 0) return undefined;
  const beforeHp = attacker.hp;
  attacker.hp = roundStored(beforeHp - reflected, 1);
  // What is reflected counts as damage the defender dealt this turn, so it can earn him frames at
  // his settlement.
  recordProjectionTurnDamage(battle, defender.side, reflected);
  return { reflected, beforeHp, afterHp: attacker.hp, source: 'projection_frame_shield' };
}

type Effect = (
  spec: ProjectionSpec,
  actor: DuelResource,
  battle: DuelBattle,
  context: DuelActionContext,
) => ProjectionEffectValues;

const EFFECTS: ReadonlyMap<string, Effect> = new Map(
  Object.entries<Effect>({
    // The cost is reported as the card states it, even if the counter moved by a different amount.
    frame_break({ frameCost = 0 }, { side }, battle) {
      addFrames(battle, side, -frameCost);
      return { frameCost };
    },

    self_bind(spec, actor, _battle, context) {
      const { incomingHpScale = 0.65, incomingHpReductionCap = 0 } = spec;
      addGuard(context, incomingHpScale, incomingHpReductionCap);
      // Settings of 0 fall back like missing ones, to 40 damage a frame and 3 frames. The blows
      // that follow read these numbers from the status, not from the card.
      place(actor, {
        id: SELF_BIND_ID,
        label: '自缚帧',
        rounds: 1,
        value: 1,
        frameGainPerDamage: Math.max(1, spec.frameGainPerDamage || 40),
        maxFrameGain: spec.maxFrameGainOnDamage || 3,
        gainedFrame: 0,
      });
      return { incomingHpScale, incomingHpReductionCap };
    },

    frame_shield(
      { shieldMaxHpRatio = 0, shieldRounds, reflectTrueDamageRatio = 0, frameGain = 0 },
      actor,
      battle,
    ) {
      // The shield is a share of the maximum HP, not of what is left: 1000 at a ratio of 0.2 gives
      // 200, however hurt the actor is.
      const shield = roundStored(actor.maxHp * shieldMaxHpRatio, 1);
      const rounds = Math.max(1, shieldRounds || 2);
      place(actor, { id: FRAME_SHIELD_ID, label: '帧盾', rounds, value: shield, reflectTrueDamageRatio });
      addFrames(battle, actor.side, frameGain);
      return { shield };
    },

    sync(spec, { side }, battle, context) {
      const damageScale = spec.damageScale || 1;
      addFrames(battle, side, spec.frameGain ?? 0);
      // Multiplies what the context already holds: 1.2 with a sync of 1.5 becomes 1.8.
      context.outgoingScale *= damageScale;
      return { damageScale };
    },

    // Moves no frame now. It notes turn, threshold and gain for the settlement, which judges the
    // whole turn's damage, including what was dealt before this card. A second overdrive in the
    // turn overwrites the first.
    overdrive({ extraFrameIfTurnDamageOver, extraFrameGain }, { side }, battle) {
      setFrameCounter(battle, side, 'overdriveRound', getDuelActionTurnNumber(battle));
      return {
        overdriveDamageThreshold: setFrameCounter(
          battle,
          side,
          'overdriveDamageThreshold',
          extraFrameIfTurnDamageOver || 200,
        ),
        overdriveFrameGain: setFrameCounter(battle, side, 'overdriveFrameGain', extraFrameGain || 3),
      };
    },
  }),
);

/** A mark for the eye: no rule reads its value. */
const OUT_OF_FRAME: DuelStatusEffect = {
  id: 'projectionOutOfFrameMoment',
  label: '出框时刻',
  category: '异常状态',
  statusType: 'abnormal',
  rounds: 2,
  value: 1.5,
};

/** Under a lock the rate stays one short of the top. */
function addFrames(battle: DuelBattle, side: DuelSide, delta: number): FrameChange {
  // The round named is itself still locked. From 22 frames, a gain of 4 ends at 23 under a lock
  // and at 24 without one. `delta` reports the 4 that was asked for, not the frames that were
  // really added.
  const lockoutUntilRound = getFrameCounter(battle, side, 'lockoutUntilRound');
  const limit = lockoutUntilRound >= getDuelActionTurnNumber(battle) ? TOP_FRAME - 1 : TOP_FRAME;
  const wanted = roundStored(getFrameCounter(battle, side, 'frame') + delta, 3);
  return { frame: setFrameCounter(battle, side, 'frame', Math.min(wanted, limit)), delta, lockoutUntilRound };
}

/** Nothing of an earlier status of that id stays. */
function place(actor: DuelResource, status: DuelStatusEffect): void {
  removeStatus(actor, status.id);
  // Pushes a copy, so later changes to the status never reach the shared `OUT_OF_FRAME`.
  actor.statusEffects.push({ ...status, source: 'projection_sorcery' });
}
