// A boss encounter as data alone, for whoever describes one outside the game. It ships at an address of its own.
// No boss of the night stands on it: theirs is `../contract/`. Every function answers new records.
import { normalizeBossMechanicContract, validateBossMechanicContract } from './mechanic.ts';
import { createBossInteractionState, normalizeBossInteractionState } from './state.ts';
import {
  buildBossTurnKey,
  captureBossInteractionState,
  getBossEffectivePhaseRound,
  getBossEffectiveRound,
  getBossEffectiveTurn,
  prepareBossInteractionTurn,
  restoreBossInteractionState,
  settleBossInteractionRound,
} from './turns.ts';
import {
  buildBossInteractionViewModel,
  resolveBossBattleEndDetail,
  validateBossInteractionViewModel,
} from './view.ts';

export {
  normalizeBossMechanicContract,
  VELIN_BOSS_MECHANIC_SCHEMA,
  validateBossMechanicContract,
} from './mechanic.ts';
export {
  createBossInteractionState,
  normalizeBossInteractionState,
  VELIN_BOSS_INTERACTION_STATE_SCHEMA,
} from './state.ts';
export {
  buildBossTurnKey,
  captureBossInteractionState,
  getBossEffectivePhaseRound,
  getBossEffectiveRound,
  getBossEffectiveTurn,
  prepareBossInteractionTurn,
  restoreBossInteractionState,
  settleBossInteractionRound,
  VELIN_BOSS_HANDOFF_SCHEMA,
} from './turns.ts';
export {
  buildBossInteractionViewModel,
  resolveBossBattleEndDetail,
  VELIN_BOSS_INTERACTION_VIEW_SCHEMA,
  validateBossInteractionViewModel,
} from './view.ts';

export default {
  normalizeBossMechanicContract,
  validateBossMechanicContract,
  getBossEffectiveRound,
  getBossEffectiveTurn,
  getBossEffectivePhaseRound,
  createBossInteractionState,
  normalizeBossInteractionState,
  buildBossTurnKey,
  prepareBossInteractionTurn,
  settleBossInteractionRound,
  captureBossInteractionState,
  restoreBossInteractionState,
  buildBossInteractionViewModel,
  validateBossInteractionViewModel,
  resolveBossBattleEndDetail,
};
