// A mind that moves from body to body prepares its next move: it notes its host, and what it would take along.
import { copyPlain, type JsonRecord } from '../../base/json.ts';
import { clamp, roundStored, toNumber } from '../../base/numbers.ts';
import { uniqueFeatureList } from '../feature-text.ts';
import { file } from '../play.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { upsertDuelStatusEffect } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { BodyHoppingState, DuelAction, DuelBattle, DuelResource } from '../types.ts';
import type { TechniqueFamily } from './family.ts';

/**
 * The status only marks the actor; the details of the transfer are kept in
 * `battle.bodyHoppingState`.
 */
const PREPARED = { id: 'bodyHoppingTransferPrepared', label: '宿体转移准备', rounds: 999, value: 1 };

export const bodyHopping = {
  act(play) {
    file(play, 'bodyHopping', activateDuelBodyHoppingState(play.action, play.actor, play.battle));
  },
} satisfies TechniqueFamily;

/**
 * Acts only on `prepare_transfer`; with any other spec it returns before it changes anything. The
 * switch cost is noted in the state and the log, but not charged here.
 */
export function activateDuelBodyHoppingState(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): BodyHoppingState | undefined {
  const spec = action.bodyHopping ?? action.effect?.special?.bodyHopping;
  if (spec?.action !== 'prepare_transfer') return undefined;
  const prepared = describeTransfer(spec, action, actor, battle);
  const { side, currentHost, preservedResource, switchCost } = prepared;
  battle.bodyHoppingState ??= {};
  // One record is kept for each side, so preparing again replaces the earlier snapshot.
  battle.bodyHoppingState[side] = prepared;
  upsertDuelStatusEffect(actor, PREPARED, battle);
  recordDuelResourceChange(battle, {
    side,
    title: '脑核转移准备',
    detail: `已记录宿体「${currentHost.name}」与术式快照，保留咒力 ${preservedResource.ce.toFixed(1)}。`,
    type: 'special',
    delta: {
      bodyHoppingTransferPrepared: true,
      currentHostId: currentHost.id,
      preservedCe: preservedResource.ce,
      switchCeCost: switchCost.ce,
    },
  });
  // The caller gets a copy, so the filed result and the state held by the battle are not the same
  // object.
  return copyPlain(prepared);
}

/**
 * Builds the snapshot without changing actor or battle. The counters are copied, so the snapshot
 * keeps their values from this moment.
 */
function describeTransfer(
  spec: JsonRecord,
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): BodyHoppingState {
  const { side, maxHp, maxCe, characterCardProfile: profile } = actor;
  const hostId = actor.profileId || profile.characterId || side;
  // The ratio limits the kept energy by the maximum, not by what is held. With a maximum of 200
  // and 0.6 the cap is 120: an actor with 150 keeps 120, and one with 80 keeps all 80.
  const ceRatio = clamp(toNumber(spec.preserveCeRatio, 0.6), 0, 1);
  // An unset `hasInnateTechnique` counts as true; only an explicit `false` denies it. Without a
  // switch price in the spec, the card's own energy cost is used, and the action point cost
  // defaults to 1. Negative prices become 0.
  return {
    schema: 'vesk.duel.body-hopping-state.v1',
    side,
    currentHost: { id: hostId, name: actor.name || hostId, maxHp, maxCe },
    transferPrepared: true,
    preparedRound: getDuelActionTurnNumber(battle),
    sourceCardId: action.cardId || action.id,
    preservedResource: {
      ce: roundStored(clamp(actor.ce, 0, maxCe * ceRatio), 3),
      ceRatioCap: roundStored(ceRatio, 4),
      stability: roundStored(clamp(actor.stability, 0, 1), 4),
      domainLoad: roundStored(actor.domain.load, 3),
      counters: copyPlain(battle.counterState?.sides[side] ?? {}),
    },
    techniqueSnapshot: {
      sourceHostId: hostId,
      techniqueTags: uniqueFeatureList([...profile.cardTags, ...profile.specialHandTags, ...profile.traits]),
      domainId: profile.domainId || profile.domainProfile,
      hasInnateTechnique: profile.hasInnateTechnique !== false,
    },
    switchCost: {
      ap: Math.max(0, toNumber(spec.switchApCost, 1)),
      ce: Math.max(0, toNumber(spec.switchCeCost, action.cost?.ce ?? action.ceCost)),
      hpRatio: clamp(toNumber(spec.switchHpRatio), 0, 1),
    },
  };
}
