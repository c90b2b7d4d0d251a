/*
 * Drives the projection cards and the frame counter at a bare table, without running whole rounds.
 * A runner wraps one table: use plays a card and applies its immediate effects, while endTurn
 * records the turn's damage and turns it into frames. The counter lives on the battle and starts
 * at 10, so steps within a case build on one another and a new case takes a new runner.
 */
import { describe, expect, it } from 'vitest';
import { findStatus } from '../../../../game/duel/statuses.ts';
import { getFrameCounter, setFrameCounter } from '../../../../game/duel/stocks/frames.ts';
import {
  applyProjectionDamageTakenFrameGain,
  applyProjectionFrameShieldReflect,
  applyProjectionImmediateEffects,
  recordProjectionTurnDamage,
  settleProjectionTurnFrameGain,
} from '../../../../game/duel/techniques/projection-frames.ts';
import type { DuelAction, ProjectionSpec } from '../../../../game/duel/types.ts';
import { sitDown, sitDownAsOwner } from './table.ts';

const card = (id: string, projectionSorcery: ProjectionSpec): DuelAction => ({ id, projectionSorcery });
const dash = { ...card('dash', { uniqueOnlyBaseDamageBonus: 6 }), damage: 20 };
const bind = { ...card('bind', { effect: 'self_bind' }), cardType: 'technique' };
const overdrive = card('overdrive', { effect: 'overdrive', requiresAnotherCard: true });

/**
 * The default is built at each call, so runners don't share a table. Passing sitDown() seats
 * somebody who doesn't own the technique.
 */
function runner(table = sitDownAsOwner('projection_sorcery')) {
  const { actor, battle } = table;
  return {
    ...table,
    frame: () => getFrameCounter(battle, 'left', 'frame'),
    use(played: DuelAction) {
      const { action, actorContext } = table.play(played);
      return {
        actorContext,
        immediate: applyProjectionImmediateEffects(action, actor, battle, actorContext),
      };
    },
    endTurn(damage: number) {
      // The damage must be on record before the turn is settled, because the frames are worked out
      // from the recorded sum.
      recordProjectionTurnDamage(battle, 'left', damage);
      return settleProjectionTurnFrameGain(actor, battle);
    },
  };
}

describe('projection cards', () => {
  // Columns are the cards already picked, the card asked about and the refusal. The counter stands
  // at 10, so a minimum of 10 is met and 11 is not. A bind shuts out attacks in both orders but
  // not a second bind.
  it.each([
    [[dash], bind, '自缚帧本回合不能与攻击牌并用'],
    [[bind], dash, '自缚帧已限制本回合攻击牌'],
    [[bind], bind, ''],
    [[], card('break', { minFrame: 11 }), '帧率不足'],
    [[], card('break', { minFrame: 10 }), ''],
    [[], overdrive, '过帧驱动需要本回合一起打出另一张牌'],
    [[dash], overdrive, ''],
  ])('judges a card by the frame rate and the picks (%#)', (picked, asked, reason) => {
    const { pick, refusal } = runner();
    pick(...picked);
    expect(refusal(asked)).toBe(reason);
  });

  it('gives the bonus for standing alone by the plan, not by what the hand showed', () => {
    const { show, play, pick } = runner();
    const dealt = show(dash);
    // The dealt card already carries 20 + 6 = 26. Playing it must not add the 6 again, and must
    // take it back once another card is in the plan.
    expect([dealt.damage, play(dealt).action.damage]).toEqual([26, 26]);
    pick(dealt, overdrive);
    expect(play(dealt).action.damage).toBe(20);
  });

  it('lets a stranger play a copy, which moves no frames', () => {
    const { refusal, use } = runner(sitDown());
    const own = card('sync', { effect: 'sync', minFrame: 20, frameGain: 2 });
    // The copy is let through although it asks for 20 frames and the counter holds 10.
    const copy = { ...own, ysmeerArsenalFreeUse: true };
    expect([own, copy].map(refusal)).toEqual(['需要投射术式特殊手札', '']);
    expect(use(copy).immediate).toEqual({ specialRuntime: true, transient: true });
  });
});

describe('the frame rate', () => {
  // From a start of 10, a turn without damage loses 1 frame; the bands above gain 4, 6, 9 and 12,
  // with their upper edges at 100, 300 and 600. A second settlement in the same turn answers
  // undefined and moves nothing.
  it.each([
    [0, 9],
    [100, 14],
    [101, 16],
    [300, 16],
    [301, 19],
    [600, 19],
    [601, 22],
  ])('after %d damage stands at %d, once a turn', (damage, expected) => {
    const { endTurn, frame } = runner();
    endTurn(damage);
    expect([endTurn(damage), frame()]).toEqual([undefined, expected]);
  });

  // Overdrive makes damage count for more: 250 reaches the band that otherwise starts at 301,
  // while 200 stays in its own.
  it.each([
    [200, 6],
    [250, 9],
  ])('in overdrive makes %d damage worth %d', (damage, delta) => {
    const { use, endTurn } = runner();
    use(overdrive);
    expect(endTurn(damage)?.delta).toBe(delta);
  });

  it('marks the top, which a lock keeps out of reach', () => {
    const { endTurn, battle, actor } = runner();
    // Until round 2 the counter stops at 23: 10 + 12 = 22, then 23 instead of 34. From round 2 it
    // reaches 24 and the mark appears, once, even when the top is held for another turn.
    setFrameCounter(battle, 'left', 'lockoutUntilRound', 2);
    const turns = [0, 1, 2, 3].map((round) => {
      battle.round = round;
      return [endTurn(700)?.frameAfter, actor.statusEffects.length];
    });
    expect(turns).toEqual([
      [22, 0],
      [23, 0],
      [24, 1],
      [24, 1],
    ]);
  });

  it('moves at once by sync and frame break', () => {
    const { use, frame } = runner();
    expect(
      use(card('sync', { effect: 'sync', frameGain: 2, damageScale: 1.2 })).actorContext.outgoingScale,
    ).toBe(1.2);
    // The sync has raised 10 to 12. A cost of 15 is more than that, and the counter stops at 0
    // instead of going below.
    expect(use(card('break', { effect: 'frame_break', frameCost: 15 })).immediate).toMatchObject({
      frameBefore: 12,
    });
    expect(frame()).toBe(0);
  });

  it('gains three frames at most from the blows taken under a bind', () => {
    const { use, actor, battle } = runner();
    expect(use(bind).actorContext.incomingHpScale).toBe(0.65);
    // With a cap on the reduction, the 0.65 moves to a scale of its own and the ordinary one stays
    // at 1.
    expect(
      use(card('bind', { effect: 'self_bind', incomingHpReductionCap: 100 })).actorContext,
    ).toMatchObject({ incomingHpScale: 1, cappedIncomingHpScale: 0.65 });
    const frames = [90, 90, 90].map(
      (damage) => applyProjectionDamageTakenFrameGain(actor, battle, damage)?.frame,
    );
    // The first blow gives 2 frames, the second the 1 that is left of the three, and the third
    // nothing.
    expect(frames).toEqual([12, 13, undefined]);
  });

  it('counts what a frame shield reflects as damage dealt', () => {
    const { use, actor, opponent, battle, endTurn } = runner();
    use(card('shield', { effect: 'frame_shield', shieldMaxHpRatio: 0.2, reflectTrueDamageRatio: 0.25 }));
    expect(findStatus(actor, 'projectionFrameShield')).toMatchObject({ value: 20, rounds: 2 });
    // A quarter of 41 is 10.25 and of 42 is 10.5, which round to 10 and 11. Together they take 21
    // from the opponent and count as the turn's damage, though endTurn itself adds 0.
    const reflected = [0, 41, 42].map(
      (damage) => applyProjectionFrameShieldReflect(actor, opponent, battle, damage)?.reflected,
    );
    expect([reflected, opponent.hp, endTurn(0)?.damage]).toEqual([[undefined, 10, 11], 79, 21]);
  });
});
