// What the steps of the atomic runtime share: whom an effect addresses, and the runtime's own log.
import type { JsonRecord } from '../../base/json.ts';
import { textParam } from '../atomic-effects/parameters.ts';
import type { AtomicView } from '../field/atomic-conditions.ts';
import { getCustomAtomicState } from '../field/atomic-state.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { isDuelStatusEffectActive } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  AtomicEffect,
  AtomicEvent,
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  DuelStatusEffect,
} from '../types.ts';

const EVENT_LIMIT = 40;

export interface AtomicPlay extends AtomicView {
  opponent: DuelResource;
  /** The card's blow was evaded. */
  missed?: boolean;
}

/** One effect as it is carried out. */
export interface ToolUse extends AtomicPlay {
  effect: AtomicEffect;
  params: JsonRecord;
  target: DuelResource;
}

export function getCustomAtomicTarget(effect: AtomicEffect, { actor, opponent }: AtomicPlay): DuelResource {
  return effect.target === 'self' ? actor : opponent;
}

/** What is aimed at the enemy goes astray with the blow, unless its author says otherwise. */
export function isLostOnMiss({ target, params }: AtomicEffect, { missed }: AtomicPlay): boolean {
  return missed === true && target !== 'self' && params.applyOnMiss !== true;
}

export function findActiveCustomAtomicStatus(
  holder: DuelResource,
  statusId: unknown,
  battle: DuelBattle,
): DuelStatusEffect | undefined {
  const id = textParam(statusId);
  return holder.statusEffects.find(
    (status) => status.id === id && (status.rounds ?? 1) > 0 && isDuelStatusEffectActive(status, battle),
  );
}

/** Players read it in the resource log. */
export function recordCustomAtomicEvent(
  battle: DuelBattle,
  side: DuelSide,
  label: string,
  delta: JsonRecord,
): AtomicEvent {
  const event = { round: getDuelActionTurnNumber(battle), side, label, delta: { ...delta } };
  const state = getCustomAtomicState(battle);
  state.events = [event, ...state.events].slice(0, EVENT_LIMIT);
  recordDuelResourceChange(battle, { side, title: '原子效果', detail: label, type: 'special', delta });
  return event;
}

export function selectedActionsOf(battle: DuelBattle, side: DuelSide): DuelAction[] {
  return battle.selectedHandActions[side].map(({ action }) => action);
}
