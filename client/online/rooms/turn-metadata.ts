// What a side has chosen for this turn of the running battle, besides its cards.
import { getDuelInitiativeInvestment } from '../../../game/duel/battle/bids.ts';
import { getTacticIdForSide } from '../../../game/duel/tactics/modifiers.ts';
import type { DuelSide } from '../../../game/duel/types.ts';
import type { TurnMetadata } from '../../../game/online/locked-action.ts';
import { state } from '../../../game/state/state.ts';

export function getOnlineTurnMetadata(side: DuelSide): TurnMetadata {
  const battle = state.duelBattle;
  if (!battle) return { initiativeInvestment: 0, tacticId: 'balanced' };
  return {
    initiativeInvestment: getDuelInitiativeInvestment(battle, side),
    tacticId: getTacticIdForSide(battle, side),
  };
}
