// What a battle knows of its rounds before the first one is played.
import { getDuelMaxRounds } from '../fighters/round-estimate.ts';
import type { DuelCharacterProfile, RoundFields } from '../types.ts';
import { DUEL_CPU_COMPUTE_MODE_LABELS, DUEL_CPU_DIFFICULTY_LABELS } from './cpu-labels.ts';
import { getDuelSafetyRoundCap } from './end-rules.ts';

/**
 * Both settings may be left out, singly or together. A missing or undefined one takes its default
 * below, while null would pass through and find no label.
 */
export type CpuSettings = Partial<Pick<RoundFields, 'cpuDifficulty' | 'cpuComputeMode'>>;

/**
 * A whole DuelStart may be handed in, as start.ts does, because only the two CPU settings are
 * picked out of it. An online battle passes 'normal' and 'local' instead.
 */
export function newRoundFields(
  left: DuelCharacterProfile,
  right: DuelCharacterProfile,
  { cpuDifficulty = 'normal', cpuComputeMode = 'auto' }: CpuSettings = {},
): RoundFields {
  // It is asked once, so maxRounds and legacyMaxRounds start out equal.
  const maxRounds = getDuelMaxRounds(left, right);
  // Object and lists are new on each call, so no two battles write to one log.
  return {
    maxRounds,
    legacyMaxRounds: maxRounds,
    safetyRoundCap: getDuelSafetyRoundCap(),
    cpuDifficulty,
    cpuDifficultyLabel: DUEL_CPU_DIFFICULTY_LABELS[cpuDifficulty],
    cpuComputeMode,
    cpuComputeModeLabel: DUEL_CPU_COMPUTE_MODE_LABELS[cpuComputeMode],

    initiativeInvestmentSelections: { left: 5, right: 5 },
    initiativeState: null,
    initiativeHistory: [],
    autoRunning: false,
    currentActions: [],
    cpuActions: [],

    leftScore: 0,
    rightScore: 0,
    momentum: 0,
    currentOptions: [],
    log: [],

    resolved: false,
    battleEnded: false,
    winnerSide: '',
    endReason: 'ongoing',
    endingRound: 0,
    baseRate: 0.5,

    aiNarrative: '',
    aiNarrativeLoading: false,
    aiNarrativeError: '',
  };
}
