// Cards played to their end, and guards raised early and late in a duel.
import type { Seat } from '../../game/duel/hand/dealing/filters.ts';
import { toSelectedHandEntry } from '../../game/duel/hand/play/picks.ts';
import { buildDuelActionPool } from '../../game/duel/pool/pool.ts';
import { runDuelRound } from '../../game/duel/round/solo-round.ts';
import { primeDuelLockedDefenseActions } from '../../game/duel/settlement/priming.ts';
import { applyDuelActionEffect } from '../../game/duel/settlement/settle.ts';
import type { DuelAction, DuelBattle } from '../../game/duel/types.ts';
import { inTurn, rateLine, timeLine } from './measure.ts';
import { seatRoster } from './seats.ts';

const LATE_ROUND = 30;
/** So many battles are brought to that round. */
const PRIMED_SEATS = 6;
/**
 * The first playable cards of each seat form the plan that is primed.
 */
const PRIMED_CARDS = 3;

export function measureSettlements(): string[] {
  // The playable cards are chosen once, in the fresh battles. Cards of one seat share its battle,
  // so what one play changes is still there for the next.
  const plays = seatRoster('left').flatMap((seat) => listPlayable(seat).map((card) => ({ ...seat, card })));
  const settling = rateLine(
    'cards settled',
    (turn) => {
      const { card, actor, opponent, battle } = inTurn(plays, turn);
      // Life and energy are filled up before each card, or the plays before it would wear the
      // fighters down. The emptied logs do not grow from turn to turn. This tidying is part of the
      // measured time.
      refill(battle);
      battle.actionContext = null;
      battle.resourceLog.length = 0;
      battle.residualLog.length = 0;
      applyDuelActionEffect(card, actor, opponent, battle);
    },
    3,
  );
  return [settling, measurePriming(1), measurePriming(LATE_ROUND)];
}

function measurePriming(round: number): string {
  const seats = seatRoster('left')
    .slice(0, PRIMED_SEATS)
    .map((seat) => {
      const { actor, battle } = seat;
      // The cards are picked before any round is played, so the early and the late measurement
      // start from the same choice.
      const cards = listPlayable(seat).slice(0, PRIMED_CARDS);
      // The loop stops just before the wished round. For round 1 a battle at 0 plays nothing,
      // since 0 + 1 is not below 1. For round 30 it stops at 29.
      while (battle.round + 1 < round && !battle.resolved) {
        runDuelRound(battle);
        // Without the refill after each round, few duels might last until the late one.
        refill(battle);
      }
      return { ...seat, plan: cards.map((card) => toSelectedHandEntry(card, actor, battle)) };
    });
  // A duel can be decided in spite of the refills, and such a battle is left out.
  const running = seats.filter(({ battle }) => !battle.resolved);
  return timeLine(
    `to prime ${PRIMED_CARDS} cards in round ${round}`,
    (turn) => {
      const { plan, actor, opponent, battle } = inTurn(running, turn);
      // Each turn has to prime from the start, so the state that the last one left is removed
      // first.
      delete battle.defensePrimeState;
      battle.actionContext = null;
      primeDuelLockedDefenseActions(plan, actor, opponent, battle);
    },
    2,
  );
}

function listPlayable({ actor, opponent, battle }: Seat): DuelAction[] {
  // Availability is judged at the time of the call and is not updated for a list that is kept.
  return buildDuelActionPool(actor, opponent, battle).filter(({ available }) => available);
}

/**
 * Both sides are filled, whichever of them acts.
 */
function refill({ resourceState: { p1, p2 } }: DuelBattle): void {
  for (const fighter of [p1, p2]) {
    fighter.hp = fighter.maxHp;
    fighter.ce = fighter.maxCe;
  }
}
