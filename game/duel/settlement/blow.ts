// The blow before any scale: what the card's numbers make it, and the rules that put another in its place.
import { roundStored } from '../../base/numbers.ts';
import { isReverseCursedTechniqueOutputAction } from '../actions/kinds.ts';
import { getDuelBattlefieldUnitsForSide } from '../field/units.ts';
import { isStrikeLikeAction, takeBlackFlashWindow } from '../gates/black-flash.ts';
import { type Area, type Blow, file, getShownDamage, type PaidPlay, type Strike } from '../play.ts';
import { findStatus, upsertDuelStatusEffect } from '../statuses.ts';
import { shapeBlow } from '../techniques/orders.ts';
import type { EvasionResult } from '../types.ts';

/**
 * Works out a blow from the paid card and keeps it on the play, where later steps change it in
 * place. `beginStrike` must come first: it raises the card's shield, notes its area and turns the
 * play into a strike. `addSpecialBlows` then lets techniques and the black flash reshape the blow
 * in a fixed order. `NOT_ROLLED` is one object shared by every new strike, so an evasion must be
 * replaced, never written into.
 */
const NOT_ROLLED: EvasionResult = { checked: false, evaded: false, profile: 'none', hitRate: 1, roll: 0 };

export function beginStrike(play: PaidPlay): Strike {
  const { action, effects, packet, preview, tactic } = play;
  const damage = getBaseDamage(play);
  // Does not depend on a hit: the shield goes up while the evasion is still unrolled.
  raiseShield(play);
  const area = findWrittenArea(play);
  // Negative numbers are cut to 0, so a blow cannot heal by its damage or restore stability.
  // Stability arrives in hundredths and is kept as a fraction: 12 becomes 0.12.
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
  // Extends the same object instead of copying it, so whoever holds the play sees the strike too.
  return Object.assign(play, { blow, evasion: NOT_ROLLED, healed: 0 });
}

export function addSpecialBlows(play: Strike): undefined {
  const { action, actor, blow } = play;
  shapeBlow('early', play);
  // Comes after the early shaping, which may have changed the damage. The window is asked for
  // last, so a harmless card or one that is no strike does not reach it.
  if (blow.damage > 0 && isStrikeLikeAction(action) && takeBlackFlashWindow(actor)) flash(play);
  // Positive energy does no ordinary harm.
  if (blow.isOutput) Object.assign(blow, { damage: 0, healing: 0, shock: 0, killsOutright: false });
  // Runs after the output has been cleared, so what it sets on such a blow remains.
  shapeBlow('late', play);
  // The base is taken anew, so that it includes the flash and both shapings.
  blow.baseDamage = blow.damage;
}

/** Cards deal what they show. Of the preview of any other action only a share arrives. */
function getBaseDamage(play: PaidPlay): number {
  const { type, risk } = play.action;
  const isCard = play.packet || type === 'card_template_runtime';
  // Shown damage of 40 stays 40 for a card, becomes 23 for another action of high or critical
  // risk, and 18 for the rest.
  const share = isCard ? 1 : risk === 'high' || risk === 'critical' ? 0.58 : 0.45;
  return Math.max(0, Math.round(getShownDamage(play) * share));
}

/** In hundredths. */
function getStabilityDamage({ packet, preview }: PaidPlay): number {
  // The packet has precedence. Without one, a preview that has no `stats` counts as 0.
  if (packet) return packet.stabilityDamage;
  return 'stats' in preview ? preview.base.baseStabilityDamage : 0;
}

const SHIELD = { id: 'directCardShield', label: '手牌护盾', duelShield: true };

/** The shields of several cards add up. */
function raiseShield(play: PaidPlay): void {
  const value = Math.round(play.packet?.shield ?? 0);
  if (value <= 0) return;
  // Files what this card adds, not the total that then stands.
  file(play, 'directShield', value);
  const held = findStatus(play.actor, SHIELD.id);
  // A held shield is changed in place: 12.5 with 2 rounds left plus 8 gives 20.5, still with 2
  // rounds. One with no rounds left gets 1 again.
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
  // The conditional scope spreads only if the opponent has at least one unit on the field;
  // otherwise the blow has no area.
  const spreads =
    scope === 'all-enemies' ||
    (scope === 'all-enemies-if-units' && getDuelBattlefieldUnitsForSide(battle, opponent.side).length > 0);
  if (!spreads) return undefined;
  const scale = Math.max(0, damageScale);
  // Only the record is rounded; the blow keeps the exact scale. A negative scale counts as 0.
  file(play, 'atomicAoe', { aoe: true, scope, damageScale: roundStored(scale, 4) });
  const face = { id: 'atomic_aoe', name: '范围攻击', reason: 'atomic_aoe' } as const;
  return { kind: 'atomic', face, scale };
}

function flash({ action, actor, blow, records }: Strike): void {
  const before = blow.damage;
  blow.isFlash = true;
  // Without cursed energy nothing flashes black, but the moment is the same.
  blow.flashLabel = actor.characterCardProfile.isZeroCe ? '极限打击窗口' : '黑闪';
  // The flat 8 helps weak blows, the factor strong ones: 10 becomes 18 rather than 14, and 40
  // becomes 54 rather than 48. They meet at about 23.
  blow.damage = Math.max(before + 8, Math.round(before * 1.35));
  blow.shock += 0.085;
  records.blackFlashDamageBefore = before;
  // The bonus is measured after rounding and after the larger value is chosen, so it and the
  // damage before add up to the new damage.
  records.blackFlashDamageBonus = blow.damage - before;
  records.blackFlashSourceActionId = action.id;
}
