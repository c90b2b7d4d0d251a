// A new battle, from two fighters to the first hand. It becomes nobody's current battle here.
import { copyJson } from '../../base/json.ts';
import { defineCardCounters } from '../atomic-runtime/card-counters.ts';
import {
  createDuelBattleId,
  createDuelBattleSeed,
  createDuelDealRng,
  createDuelSeededRng,
  updateDuelResourceReplayKey,
} from '../chance.ts';
import { initializeDuelHandState } from '../hand/state/hand.ts';
import { newHandFields } from '../hand/state/new-hands.ts';
import { initializeDuelResourceState } from '../resources/resource.ts';
import { tellScenarios } from '../scenario.ts';
import type {
  DuelActivityContext,
  DuelBattle,
  DuelCharacterProfile,
  DuelSide,
  KarveltGauntletSetup,
  OnlineFields,
} from '../types.ts';
import { updateDuelActionAvailability } from './availability.ts';
import { type CpuSettings, newRoundFields } from './round-fields.ts';

/** The same fighters, difficulty, seed and start time give the same duel under the same moves. */
export interface DuelStart extends CpuSettings {
  left: DuelCharacterProfile;
  right: DuelCharacterProfile;
  /** The battle's clock. Its first reading is the start time. */
  now: () => number;
  /** Without one, and without a room's, a fresh seed is made of the fighters, the time and the spin token. */
  seed?: string;
  spinToken?: number;
  activityContext?: DuelActivityContext | null;
  karveltGauntlet?: KarveltGauntletSetup;

  mode?: OnlineFields['mode'];
  snapshot?: { roomId?: string; battleSeed?: string };
  /** The viewer's seat in that room; the left one unless it is named. */
  playerSide?: DuelSide | 'spectator';
  spectator?: boolean;
}

export function createDuelBattle(start: DuelStart): DuelBattle {
  const battle = openDuelBattle(start);
  updateDuelActionAvailability(battle);
  return battle;
}

/** All but its first hand. */
export function openDuelBattle(start: DuelStart): DuelBattle {
  const battle = newBattle(start);
  defineCardCounters(battle);
  tellScenarios((scenario) => scenario.setUp?.(battle, start));
  initializeDuelHandState(battle);
  updateDuelResourceReplayKey(battle);
  return battle;
}

const ONLINE_CPU: CpuSettings = { cpuDifficulty: 'normal', cpuComputeMode: 'local' };

function newBattle(start: DuelStart): DuelBattle {
  // Copies, because a card may change its fighter, and the same one may stand on both sides.
  const left = { ...start.left };
  const right = { ...start.right };
  const startedAt = start.now();
  const seed =
    start.snapshot?.battleSeed ||
    start.seed ||
    createDuelBattleSeed(left, right, startedAt, start.spinToken ?? 0);
  const battleId = createDuelBattleId(left, right, seed, startedAt);
  const resourceState = initializeDuelResourceState({ left, right, battleId, seed });
  return {
    battleId,
    seed,
    replayKey: '',
    operations: ['strategy:balanced'],
    randomLog: [],
    rng: createDuelSeededRng(seed),
    dealRng: createDuelDealRng(seed),
    now: start.now,

    left,
    right,
    round: 0,
    selectedTactic: 'balanced',
    opponentTactic: 'balanced',
    ...newRoundFields(left, right, start.mode === 'online' ? ONLINE_CPU : start),
    ...newOnlineFields(start),
    activityContext: copyContext(start.activityContext),

    resourceState,
    resourceLog: resourceState.resourceLog,
    residualLog: resourceState.residualLog,
    actionContext: null,
    actionUiMessage: '',
    ...newHandFields(),

    domainProfileStates: {},
    domainProfileActivations: [],
    domainTrialContext: null,
    domainSubPhase: null,
  };
}

function newOnlineFields({
  mode = 'solo',
  snapshot,
  playerSide = 'left',
  spectator = false,
}: DuelStart): OnlineFields {
  const seat = snapshot ? playerSide : '';
  return {
    mode,
    onlineRoomId: snapshot?.roomId ?? '',
    onlineBattleSeed: snapshot?.battleSeed ?? '',
    onlinePlayerSide: spectator ? 'spectator' : seat,
    onlineSpectator: spectator,
  };
}

/** What is no plain data is left behind whole. */
function copyContext(context: DuelActivityContext | null = null): DuelActivityContext | null {
  try {
    return copyJson(context);
  } catch {
    return null;
  }
}
