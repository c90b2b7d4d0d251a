// The page hears of a battle's progress and of its end. Listeners run at once, in the middle of the end check:
// on progress they may still declare an end of their own.
import { copyPlain } from '../../../game/base/json.ts';
import type { DuelScenario } from '../../../game/duel/scenario.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { announce } from '../../platform/page-events.ts';

export const pageAudience: DuelScenario = {
  progressed(battle) {
    announce('vesk-duel-battle-progress', { battle });
  },
  ended(battle) {
    const { battleId, winnerSide, endReason } = battle;
    const activityContext = copyPlain(battle.activityContext);
    announce('vesk-duel-battle-ended', { battle, battleId, winnerSide, endReason, activityContext });
  },
};

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    /** Several times a round, and only of a battle that somebody started with a context. */
    'vesk-duel-battle-progress': { battle: DuelBattle };
    /** Once a battle. */
    'vesk-duel-battle-ended': { battle: DuelBattle } & Pick<
      DuelBattle,
      'battleId' | 'winnerSide' | 'endReason' | 'activityContext'
    >;
  }
}
