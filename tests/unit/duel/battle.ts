// A battle between two plain fighters, ready to be changed by a test.
import type { DuelBattle, DuelResource, DuelSide } from '../../../game/duel/types.ts';

export function newBattle(changes: Partial<DuelBattle> = {}): DuelBattle {
  const battle: DuelBattle = {
    battleId: 'duel_test',
    seed: 'seed',
    replayKey: '',
    randomLog: [],
    left: { id: 'left_fighter', name: '岚' },
    right: { id: 'right_fighter', name: '霜' },
    round: 0,
    selectedTactic: 'balanced',
    opponentTactic: 'balanced',
    initiativeState: null,
    initiativeHistory: [],
    resourceState: {
      schema: 'vesk-battle-runtime-resource-state',
      version: '0.1.0-candidate',
      status: 'CANDIDATE',
      battleId: 'duel_test',
      seed: 'seed',
      replayKey: '',
      round: 0,
      p1: newResource('left'),
      p2: newResource('right'),
      resourceLog: [],
      residualLog: [],
    },
    resourceLog: [],
    residualLog: [],
    actionContext: null,
    actionChoices: [],
    actionRound: 1,
    domainProfileStates: {},
    domainSubPhase: null,
    domainTrialContext: null,
    ...changes,
  };
  return battle;
}

export function newResource(side: DuelSide, changes: Partial<DuelResource> = {}): DuelResource {
  return {
    side,
    profileId: `${side}_fighter`,
    name: side === 'left' ? '岚' : '霜',
    characterCardProfile: null,
    specialHandTags: [],
    特殊手札: [],
    explicitSpecialHandTags: [],
    hp: 100,
    maxHp: 100,
    ce: 100,
    maxCe: 100,
    ceRegen: 10,
    regenRatio: 0.1,
    isZeroCe: false,
    hasCe: true,
    stability: 0.5,
    domain: { active: false, load: 0, threshold: 100, meltdownRisk: 0, turnsActive: 0 },
    statusEffects: [],
    ...changes,
  };
}
