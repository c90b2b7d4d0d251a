// What stands between a blow and the defender's HP: the domains, the defender's scales, and the budget that limits
// them. A card's own damage and every other packet are weighed by the same rules.
import { clamp } from '../../base/numbers.ts';
import { getActiveDuelIncomingHpStatusScale } from '../field/status-scales.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { getDuelTacticDefenseModifiers } from '../tactics/modifiers.ts';
import type { DuelActionContext, DuelBattle, DuelResource } from '../types.ts';

const UNOPPOSED_DOMAIN_DAMAGE_SCALE = 1.35;

/** What a domain that nobody contests does to its owner's blows, and to those against him. */
const UNOPPOSED = { attack: UNOPPOSED_DOMAIN_DAMAGE_SCALE, defense: 0.75 };
const UNOPPOSED_IN_GAUNTLET = { attack: 1.5, defense: 0.5 };

/** At most one of the two differs from 1. */
export interface DomainScales {
  attack: number;
  defense: number;
}

export function getDomainScales(
  attacker: DuelResource,
  defender: DuelResource,
  battle: DuelBattle,
): DomainScales {
  return weighDomains(attacker, defender, battle.karveltGauntlet ? UNOPPOSED_IN_GAUNTLET : UNOPPOSED);
}

/** For a unit's attack the gauntlet changes nothing. */
export function getDuelSummonDomainDamageScale(actor: DuelResource, opponent: DuelResource): number {
  const { attack, defense } = weighDomains(actor, opponent, UNOPPOSED);
  return attack * defense;
}

/** No blow passes a defence by altogether. */
export function toPenetration(blockIgnoreRatio = 0): number {
  return clamp(blockIgnoreRatio, 0, 0.9);
}

export interface DefenderScales {
  /** Of its blocking cards, and what the blow's penetration leaves of that. */
  cardBlock: number;
  effectiveCardBlock: number;
  /** Its cards of this turn without a budget, its block, statuses and tactic, and a boss's hardness. No domains. */
  incoming: number;
}

export function getDefenderScales(
  defender: DuelResource,
  context: DuelActionContext,
  battle: DuelBattle,
  blockIgnoreRatio = 0,
): DefenderScales {
  const cardBlock = clamp(context.cardBlockIncomingHpScale, 0.15, 1);
  const effectiveCardBlock = 1 - (1 - cardBlock) * (1 - toPenetration(blockIgnoreRatio));
  const incoming =
    Math.max(0, context.incomingHpScale) *
    effectiveCardBlock *
    getActiveDuelIncomingHpStatusScale(defender, battle) *
    getDuelTacticDefenseModifiers(defender, battle).incomingDamageScale *
    getBossDefenseScale(defender);
  return { cardBlock, effectiveCardBlock, incoming };
}

export interface ScaledPacket {
  /** Not rounded. */
  damage: number;
  /** Only where the budget was drawn on: what it paid for, what the scale alone would have prevented, what is left. */
  budget?: { prevented: number; uncapped: number; remaining: number };
}

/**
 * Scales the packet, and then once more by the guards that have a budget: they prevent no more than is left of it,
 * and what they prevent is spent. A budget of 0 sets no limit, also one that has been used up.
 */
export function scaleWithinBudget(packet: number, scale: number, context: DuelActionContext): ScaledPacket {
  const { cappedIncomingHpScale: capped, incomingHpReductionCap: available } = context;
  const scaled = packet * scale;
  if (available <= 0 || capped >= 1) return { damage: scaled * capped };
  const uncapped = scaled - scaled * capped;
  const prevented = Math.min(uncapped, available);
  context.incomingHpReductionCap = available - prevented;
  return { damage: scaled - prevented, budget: { prevented, uncapped, remaining: available - prevented } };
}

function weighDomains(
  { domain: own }: DuelResource,
  { domain: other }: DuelResource,
  scales: DomainScales,
): DomainScales {
  return {
    attack: own.active && !other.active ? scales.attack : 1,
    defense: other.active && !own.active ? scales.defense : 1,
  };
}

/** The gauntlet's boss parries with his slashes, and less well while his domain takes them up. */
function getBossDefenseScale(defender: DuelResource): number {
  const hardness =
    getDuelStatusEffectValue(defender, 'karveltMorvaneDefense') * (defender.domain.active ? 0.42 : 1);
  return Math.max(0.08, 1 / (1 + hardness));
}
