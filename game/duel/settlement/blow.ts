// The blow before any scale: what the card's numbers make it, and the rules that put another in its place.

import { clamp, roundStored } from '../../base/numbers.ts';
import { isReverseCursedTechniqueOutputAction } from '../actions/kinds.ts';
import { isMaximumPomberlyAction } from '../actions/summon-kinds.ts';
import { copyCard } from '../card-record.ts';
import { previewRavokaiBlackFlash } from '../damage/black-flash.ts';
import {
  applyMaximumPomberlyConsumption,
  applyMaximumPomberlyYsmeerArsenalBypass,
} from '../damage/finisher.ts';
import { getDuelStandardPanelMitigation } from '../damage/standard-packet.ts';
import { applyRecontractUnfinishedTenShadowsResolution } from '../damage/ten-shadows.ts';
import { getDuelBattlefieldUnitsForSide } from '../field/units.ts';
import { isStrikeLikeAction, takeBlackFlashWindow } from '../gates/black-flash.ts';
import { findStatus, upsertDuelStatusEffect } from '../statuses.ts';
import { applyMythicalBeastAmberChargeDamage } from '../techniques/amber.ts';
import { applyProjectionImmediateEffects } from '../techniques/projection-frames.ts';
import type { EvasionResult } from '../types.ts';
import {
  type Area,
  type Blow,
  file,
  fileProjection,
  getBlockIgnoreRatio,
  type PaidPlay,
  type Strike,
} from './play.ts';

const NOT_ROLLED: EvasionResult = { checked: false, evaded: false, profile: 'none', hitRate: 1, roll: 0 };

export function beginStrike(play: PaidPlay): Strike {
  const { action, actor, battle, effects, packet, preview, tactic } = play;
  const damage = addAmberCharge(play, getBaseDamage(play));
  raiseShield(play);
  const area = findWrittenArea(play);
  fileProjection(
    play,
    'immediate',
    applyProjectionImmediateEffects(action, actor, battle, play.actorContext),
  );
  const blow: Blow = {
    damage,
    baseDamage: damage,
    shock: Math.max(0, getStabilityDamage(play) / 100),
    ceDamage: Math.max(0, packet?.ceDamage ?? 0),
    healing: Math.max(0, Math.round(preview.finalHealing * tactic.healingScale)),
    killsOutright: Boolean(action.instantKillOnHit || effects.instantKillOnHit),
    panelPrevented: packet?.mitigation.panelPrevented ?? 0,
    isFlash: false,
    isOutput: isReverseCursedTechniqueOutputAction(action),
    ...(area && { area }),
  };
  return Object.assign(play, { blow, evasion: NOT_ROLLED, healed: 0 });
}

export function addSpecialBlows(play: Strike): undefined {
  const { action, actor, opponent, battle, blow } = play;
  if (play.effects.ravokaiBlackFlash) strikeFromOwnHp(play);
  else if (blow.damage > 0 && isStrikeLikeAction(action) && takeBlackFlashWindow(actor)) flash(play);
  if (isMaximumPomberlyAction(action)) fuseCurses(play);
  if (blow.isOutput) turnIntoOutput(play);

  const contract = applyRecontractUnfinishedTenShadowsResolution(
    action,
    actor,
    opponent,
    battle,
    blow.damage,
  );
  file(play, 'specialResolution', contract);
  if (contract) blow.damage = contract.damageAfter;
  blow.baseDamage = blow.damage;
}

/** Cards deal what they show. Of the preview of any other action only a share arrives. */
function getBaseDamage({ action, packet, preview }: PaidPlay): number {
  const shown = packet?.damage ?? preview.finalDamage;
  const { type, projectionRuntime, risk } = action;
  let share = risk === 'high' || risk === 'critical' ? 0.58 : 0.45;
  if (packet || type === 'card_template_runtime') share = 1;
  else if (projectionRuntime) share = action.projectionDamageSettlementRatio || 0.72;
  return Math.max(0, Math.round(shown * share));
}

/** In hundredths. */
function getStabilityDamage({ packet, preview }: PaidPlay): number {
  if (packet) return packet.stabilityDamage;
  return 'stats' in preview ? preview.base.baseStabilityDamage : 0;
}

function addAmberCharge({ action, actor, opponent, battle, records }: PaidPlay, damage: number): number {
  const chargeDamage = applyMythicalBeastAmberChargeDamage(action, opponent, damage, actor, battle);
  if (!chargeDamage) return damage;
  records.mythicalBeastAmber = { ...records.mythicalBeastAmber, chargeDamage };
  return chargeDamage.after;
}

const SHIELD = { id: 'directCardShield', label: '手牌护盾', duelShield: true };

/** The shields of several cards add up. */
function raiseShield(play: PaidPlay): void {
  const value = Math.round(play.packet?.shield ?? 0);
  if (value <= 0) return;
  file(play, 'directShield', value);
  const held = findStatus(play.actor, SHIELD.id);
  if (held)
    Object.assign(held, SHIELD, {
      value: roundStored((held.value ?? 0) + value, 1),
      rounds: Math.max(1, held.rounds ?? 0),
    });
  else upsertDuelStatusEffect(play.actor, { ...SHIELD, rounds: 1, value }, play.battle);
}

function findWrittenArea(play: PaidPlay): Area | undefined {
  const { action, opponent, battle } = play;
  if (!action.atomicTargeting) return undefined;
  const { scope, damageScale } = action.atomicTargeting;
  const spreads =
    scope === 'all-enemies' ||
    (scope === 'all-enemies-if-units' && getDuelBattlefieldUnitsForSide(battle, opponent.side).length > 0);
  if (!spreads) return undefined;
  const scale = Math.max(0, damageScale);
  file(play, 'atomicAoe', { aoe: true, scope, damageScale: roundStored(scale, 4) });
  return { kind: 'atomic', scale };
}

/** The old fighter's black flash. It meets the opponent's body here, before the scales, as a battle card does. */
function strikeFromOwnHp(play: Strike): void {
  const { action, actor, opponent, battle, effects, blow } = play;
  const figures = previewRavokaiBlackFlash(effects, actor, opponent, battle);
  file(play, 'ravokaiBlackFlash', figures);
  const body = getDuelStandardPanelMitigation(figures.directDamage, opponent, getBlockIgnoreRatio(action));
  blow.damage = Math.max(0, body.damage);
  blow.panelPrevented ||= body.mitigation.panelPrevented;
}

function flash({ action, blow, records }: Strike): void {
  const before = blow.damage;
  blow.isFlash = true;
  blow.damage = Math.max(before + 8, Math.round(before * 1.35));
  blow.shock += 0.085;
  records.blackFlashDamageBefore = before;
  records.blackFlashDamageBonus = blow.damage - before;
  records.blackFlashSourceActionId = action.id;
}

/** With nothing to fuse, the finisher deals nothing. */
function fuseCurses(play: Strike): void {
  const { action, actor, opponent, battle, blow } = play;
  const fused =
    applyMaximumPomberlyConsumption(action, actor, opponent, battle) ??
    applyMaximumPomberlyYsmeerArsenalBypass(action);
  file(play, 'maximumPomberly', fused);
  blow.damage = fused?.damageFromHp ?? 0;
  if (!fused || blow.damage === 0) return;
  fused.aoe = true;
  blow.area = { kind: 'finisher', scale: blow.area?.scale ?? 1 };
  blow.shock += clamp(blow.damage / 900, 0.06, 0.28);
}

/** Positive energy does no ordinary harm, and the gauntlet's boss keeps his for himself. */
function turnIntoOutput(play: Strike): void {
  const { action, actor, battle } = play;
  Object.assign(play.blow, { damage: 0, healing: 0, shock: 0, killsOutright: false });
  if (!battle.karveltGauntlet || actor.side !== 'right') return;
  const selectionMode = 'karvelt_morvane_self_rct_only';
  play.action = copyCard(action, {
    targetPlan: { ...action.targetPlan, target: 'self', targetSide: actor.side, selectionMode },
  });
}
