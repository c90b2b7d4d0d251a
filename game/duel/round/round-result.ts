// The drawn event closes a round: it is counted, the event lands, domains weigh, cursed energy flows back, and one
// line tells of it.
import { clamp, roundStored } from '../../base/numbers.ts';
import { setDuelRound } from '../battle/end-check.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { tellScenarios } from '../scenario.ts';
import { getDuelSideResources } from '../sides.ts';
import { syncDuelTrialSubPhaseLifecycle } from '../sub-phases/lifecycle.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelRoundEvent, DuelSide } from '../types.ts';
import type { RoundBlow } from './deeds.ts';
import { triggerDuelDomainMeltdown, updateDuelDomainLoad } from './domain-load.ts';
import { applyDuelEventResourceDelta } from './event-delta.ts';
import { presentRound } from './options.ts';
import { applyDuelRoundResourceRegen } from './upkeep.ts';

/** Answers what the event did, if it changed anybody's HP. */
export function applyDuelRoundResult(battle: DuelBattle, event: DuelRoundEvent): RoundBlow[] {
  // The round number moves first, because the upkeep counts on an advanced round and the log entry
  // below carries `battle.round`.
  setDuelRound(battle, getDuelActionTurnNumber(battle));
  const blows = letEventLand(battle, event);
  keepUp(battle);
  // Read after the upkeep, so that an entry the upkeep puts at the front is the one quoted in the
  // round's line.
  const residue = battle.residualLog[0]?.detail;
  award(battle, event);
  // A scene may retell the drawn event in its own words. Score and effect still come from the
  // event itself.
  const { label, detail } = presentRound(battle, event) ?? event;
  battle.log.unshift({
    round: battle.round,
    title: label,
    detail: residue ? `${detail} 残秽记录：${residue}` : detail,
  });
  // Told last, when score, momentum and the log line already stand.
  tellScenarios((scenario) => scenario.afterRound?.(battle));
  return blows;
}

/**
 * Answers at most one blow. The HP figures are signed changes: `opponentHp` of -12 and `actorHp`
 * of 3 become 12 lost and 3 gained for the actor's own side. An event that moves no HP gives an
 * empty list, even if it changed other resources.
 */
function letEventLand(battle: DuelBattle, event: DuelRoundEvent): RoundBlow[] {
  if (event.actor === 'neutral') {
    const detail = '双方压低输出交换情报，体势与咒力没有明显变化。';
    recordDuelResourceChange(battle, { side: 'neutral', title: '互相试探', detail, type: 'system' });
    return [];
  }
  const { actor, opponent } = getDuelSideResources(battle, event.actor);
  const { actorHp, opponentHp } = applyDuelEventResourceDelta(event, actor, opponent, battle);
  if (!actorHp && !opponentHp) return [];
  return [{ side: event.actor, label: `收尾·${event.label}`, lost: -opponentHp, own: actorHp }];
}

/** Both domains weigh before either melts down, so that each still feels the other. */
function keepUp(battle: DuelBattle): void {
  const { p1, p2 } = battle.resourceState;
  updateDuelDomainLoad(p1, p2, { battle });
  updateDuelDomainLoad(p2, p1, { battle });
  // A threshold of 0 or less means that there is nothing to overload, and without that test a load
  // of 0 would already count as a meltdown.
  for (const fighter of [p1, p2]) {
    const { load, threshold } = fighter.domain;
    if (threshold > 0 && load >= threshold) triggerDuelDomainMeltdown(fighter, battle);
  }
  syncDuelTrialSubPhaseLifecycle(battle);
  // Regeneration comes after the meltdowns, so a status already on the fighter by then counts in
  // this round's flow.
  for (const fighter of [p1, p2]) applyDuelRoundResourceRegen(fighter, battle);
}

/**
 * Both sides get this, so a neutral event raises both scores and leaves the momentum where it was.
 */
const POINTS_OF_A_PROBE = 0.45;

/**
 * If the left side lands an event of score 2.2, its score grows by 2.2, the right one's by 0, and
 * momentum moves 2.2 towards the left. From 7 it would stop at 8. Positive momentum favours the
 * left side, negative the right.
 */
function award(battle: DuelBattle, { actor, score }: DuelRoundEvent): void {
  const forOthers = actor === 'neutral' ? POINTS_OF_A_PROBE : 0;
  const gainOf = (side: DuelSide): number => (side === actor ? score : forOthers);
  battle.leftScore = roundStored(battle.leftScore + gainOf('left'), 3);
  battle.rightScore = roundStored(battle.rightScore + gainOf('right'), 3);
  battle.momentum = clamp(battle.momentum + (gainOf('left') - gainOf('right')), -8, 8);
}
