// The way of all damage that is not a card's own: summons, domains, round events and area attacks. It passes the
// attacker's scales, the domains, the defender's body, scales and inverse curve, and is accounted for in the log.
import { roundStored } from '../../base/numbers.ts';
import { type BattleTargetMitigation, calculateBattleTargetMitigation } from '../battle-cards/mitigation.ts';
import { getActiveDuelOutgoingStatusScale } from '../field/status-scales.ts';
import {
  createEmptyDuelActionContext,
  normalizeDuelActionContextForTurn,
} from '../resources/action-context.ts';
import { getDuelTacticActionModifiers } from '../tactics/modifiers.ts';
import type {
  DamageApplication,
  DamageTarget,
  DuelAction,
  DuelActionContext,
  DuelBattle,
  DuelResource,
  StandardPacketFactors,
} from '../types.ts';
import { accountForDamage, recordDuelStandardDamageMitigation } from './account.ts';
import { getDefenderScales, getDomainScales, scaleWithinBudget, toPenetration } from './defence.ts';
import { applyDuelHpDamageToTarget, canBeReached, type HpDamageOptions, noDamage } from './hp.ts';
import { resolveDuelInverseDamageCurve } from './inverse-curve.ts';

/** Every step applies unless its switch is false. */
export interface StandardDamageOptions extends HpDamageOptions {
  /** Without an attacker, neither his scales nor the domains count. */
  actor?: DuelResource | undefined;
  /** The defending character. A unit is covered by his scales. */
  opponent?: DuelResource | undefined;
  /**
   * Without one, a nameless action is made up from the source kind, so the tactics, the curve and
   * the log still have something to refer to.
   */
  action?: DuelAction;
  /** "summon", "aoe", "event" ...; against "domain" the defender's sure-hit scale counts. */
  sourceKind?: string;
  /** The source's name in the log. */
  sourceLabel?: string;
  /** The next three at once. */
  applyAttackerScales?: boolean;
  applyActorContextScale?: boolean;
  applyActiveStatusOutgoingScale?: boolean;
  applyTacticOffense?: boolean;
  /**
   * Not covered by applyAttackerScales: switching the attacker's scales off leaves the domains in
   * force.
   */
  applyDomainStateScale?: boolean;
  /**
   * Matters for a character only. A unit's damage skips this step whatever the switch says.
   */
  applyPanelDefense?: boolean;
  /**
   * Also turns off additionalDefenderScale, and puts an empty turn context in place of the
   * defender's own.
   */
  applyDefenderScales?: boolean;
  applySureHitScale?: boolean;
  /**
   * One more factor on the defender's side. Missing means 1, and a negative one counts as 0.
   */
  additionalDefenderScale?: number;
}

/**
 * The order matters: attacker and domains, then the body, then the defender's scales within their
 * budget, then the curve, then HP. Each step works on what the last one left, and the account at
 * the end needs the amounts in between.
 */
export function applyDuelStandardDamageToTarget(
  target: DamageTarget,
  amount: number,
  battle: DuelBattle,
  options: StandardDamageOptions = {},
): DamageApplication {
  // Leaves before any scale is asked for, so a blow that cannot land writes no log and touches no
  // turn context.
  if (!canBeReached(target, amount)) return noDamage(target);
  const { sourceKind = 'standard', source = `${sourceKind}-damage` } = options;
  const character = target.type === 'character' ? target.resource : undefined;
  // The options are spread first so that the filled-in fields after them win. For a character the
  // target's own resource is the defender, even if the caller passed another opponent.
  const packet: Packet = {
    ...options,
    sourceKind,
    action: options.action ?? namelessAction(sourceKind, options.sourceLabel),
    defender: character ?? options.opponent,
    penetration: toPenetration(options.blockIgnoreRatio),
  };

  const offence = weighOffence(packet, battle);
  const { pendingOutgoingScale, activeStatusOutgoingScale, tacticDamageScale, domainStateScale } = offence;
  // For example, 100 with a pending scale of 1.2, a domain scale of 0.9 and the other two at 1
  // comes in as 108.
  const incoming =
    amount * pendingOutgoingScale * activeStatusOutgoingScale * tacticDamageScale * domainStateScale;

  const panel =
    character && packet.applyPanelDefense !== false
      ? getDuelStandardPanelMitigation(incoming, character, packet.penetration)
      : undefined;
  const afterPanel = panel?.damage ?? incoming;

  const context = getDefenderContext(target, packet, battle);
  const defence = weighDefence(packet, context, battle);
  // The same context gives the scales and the budget that limits how much they may take off.
  const { damage, budget } = scaleWithinBudget(afterPanel, defence.defenderIncomingScale, context);
  // Rounded before the curve sees it, so the tier is judged by the rounded amount: 35.04 counts as
  // 35 and is still low under the default bounds.
  const afterScale = roundStored(damage, 1);

  // Comes last so that its tiers judge what would really land. It writes its own log entry at this
  // point, before HP changes.
  const curve = character && resolveDuelInverseDamageCurve(afterScale, character, battle, packet);
  const committed = curve?.damageAfter ?? afterScale;
  // Passes on the caller's options, not the packet, so the HP step does not see the made-up
  // action.
  const application = applyDuelHpDamageToTarget(target, committed, battle, { ...options, source });
  if (curve) application.inverseDamageCurve = curve;

  const panelPrevented = panel?.mitigation.panelPrevented ?? 0;
  // Measured before the curve, whose effect is reported on its own. Scales that enlarge the blow
  // count as 0 prevented, not as a negative amount.
  const scalePrevented = Math.max(0, afterPanel - afterScale);
  const mitigation = {
    ...accountForDamage(target, application, { incoming, afterScale, panelPrevented, scalePrevented }),
    afterPanelDefense: roundStored(afterPanel, 1),
    afterInverseDamageCurve: committed,
    bodyResistanceRatio: panel?.mitigation.bodyResistanceRatio ?? 0,
    ...roundScales({ ...offence, ...defence, defensePenetrationRatio: packet.penetration }),
    ...(budget && { cappedIncomingHpReduction: roundStored(budget.prevented, 1) }),
  };
  application.damageMitigation = mitigation;
  recordDuelStandardDamageMitigation(battle, mitigation, application.applied, packet);
  return application;
}

/** What a character's body takes off a blow. */
export function getDuelStandardPanelMitigation(
  amount: number,
  resource: DuelResource,
  blockIgnoreRatio = 0,
): BattleTargetMitigation {
  return calculateBattleTargetMitigation(amount, resource, { defensePenetrationRatio: blockIgnoreRatio });
}

interface Packet extends StandardDamageOptions {
  action: DuelAction;
  sourceKind: string;
  defender: DuelResource | undefined;
  penetration: number;
}

function namelessAction(sourceKind: string, label = '独立伤害'): DuelAction {
  return { id: `${sourceKind}_damage`, label, cardType: sourceKind === 'domain' ? 'domain' : 'special' };
}

function weighOffence(packet: Packet, battle: DuelBattle) {
  const { actor, defender, action } = packet;
  const scales = {
    pendingOutgoingScale: 1,
    activeStatusOutgoingScale: 1,
    tacticDamageScale: 1,
    domainStateScale: 1,
  };
  // Without an attacker every factor stays 1, which leaves the amount as it was given.
  if (!actor) return scales;
  if (defender && packet.applyDomainStateScale !== false) {
    const { attack, defense } = getDomainScales(actor, defender, battle);
    // The attacker's attack side and the defender's defence side are multiplied into one factor:
    // 1.2 and 0.75 give 0.9.
    scales.domainStateScale = attack * defense;
  }
  if (packet.applyAttackerScales === false) return scales;
  if (packet.applyActorContextScale !== false)
    scales.pendingOutgoingScale = Math.max(
      0,
      normalizeDuelActionContextForTurn(battle, actor.side).outgoingScale || 1,
    );
  if (packet.applyActiveStatusOutgoingScale !== false)
    scales.activeStatusOutgoingScale = getActiveDuelOutgoingStatusScale(actor, battle);
  if (packet.applyTacticOffense !== false)
    scales.tacticDamageScale = getDuelTacticActionModifiers(action, actor, defender, battle).damageScale || 1;
  return scales;
}

/** A challenger of the gauntlet who is not on the field has played no cards, and nothing of the turn covers him. */
function getDefenderContext(target: DamageTarget, packet: Packet, battle: DuelBattle): DuelActionContext {
  // A unit has no turn context of its own and borrows that of the character who covers it.
  const side = target.type === 'character' ? target.side : packet.defender?.side;
  return (side === 'left' || side === 'right') && packet.applyDefenderScales !== false
    ? normalizeDuelActionContextForTurn(battle, side)
    : createEmptyDuelActionContext();
}

function weighDefence(packet: Packet, context: DuelActionContext, battle: DuelBattle) {
  const { defender, sourceKind, penetration } = packet;
  const applies = packet.applyDefenderScales !== false;
  const scales = applies && defender ? getDefenderScales(defender, context, battle, penetration) : undefined;
  // Any source other than a domain gets 1 here, so a sure-hit defence does not weaken a summon or
  // an event.
  const sureHit =
    sourceKind === 'domain' && packet.applySureHitScale !== false ? Math.max(0, context.sureHitScale) : 1;
  const additional = applies ? Math.max(0, packet.additionalDefenderScale ?? 1) : 1;
  // Only defenderIncomingScale is multiplied into the damage; the other fields go to the account.
  // An incoming scale of 0.8, a sure-hit scale of 0.5 and an additional 0.9 make 0.36.
  return {
    defenderCardBlockScale: scales?.cardBlock ?? 1,
    effectiveDefenderCardBlockScale: scales?.effectiveCardBlock ?? 1,
    sureHitDefenseScale: sureHit,
    additionalDefenderScale: additional,
    defenderIncomingScale: (scales?.incoming ?? 1) * sureHit * additional,
  };
}

/**
 * Rounds for the report alone. The damage has already been worked out with the unrounded scales.
 */
function roundScales(scales: Record<string, number>): Partial<StandardPacketFactors> {
  return Object.fromEntries(Object.entries(scales).map(([name, scale]) => [name, roundStored(scale, 4)]));
}
