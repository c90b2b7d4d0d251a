// A battle between two plain fighters, ready to be changed by a test.

import { seededRandom } from '../../../game/base/random.ts';
import { newRoundFields } from '../../../game/duel/battle/round-fields.ts';
import { createBlankProfile } from '../../../game/duel/facades/door.ts';
import { newHandFields } from '../../../game/duel/hand/state/new-hands.ts';
import type {
  BattlefieldUnit,
  BlimmerathProxyState,
  DuelBattle,
  DuelCharacterProfile,
  DuelResource,
  DuelSide,
} from '../../../game/duel/types.ts';

/**
 * The two fighters are taken out of the changes first, because the round fields and both resource
 * rows are built from them and have to hold the same objects. The changes are spread last and
 * replace whole fields without merging: a resourceState passed in must be complete, and is no
 * longer tied to the fighters made here.
 */
export function newBattle(changes: Partial<DuelBattle> = {}): DuelBattle {
  const { left = newFighter('left'), right = newFighter('right') } = changes;
  const battle: DuelBattle = {
    battleId: 'duel_test',
    seed: 'seed',
    rng: seededRandom('seed'),
    dealRng: seededRandom('deal'),
    // The clock stands still, so whatever is derived from the time comes out the same in each run.
    now: () => 0,
    replayKey: '',
    randomLog: [],
    operations: [],
    mode: 'solo',
    onlineRoomId: '',
    onlineBattleSeed: '',
    onlinePlayerSide: '',
    onlineSpectator: false,
    actionUiMessage: '',
    activityContext: null,
    left,
    right,
    round: 0,
    selectedTactic: 'balanced',
    opponentTactic: 'balanced',
    ...newRoundFields(left, right),
    resourceState: {
      schema: 'vesk-battle-runtime-resource-state',
      version: '0.1.0-candidate',
      status: 'CANDIDATE',
      battleId: 'duel_test',
      seed: 'seed',
      replayKey: '',
      round: 0,
      p1: newResource('left', { characterCardProfile: left }),
      p2: newResource('right', { characterCardProfile: right }),
      resourceLog: [],
      residualLog: [],
    },
    resourceLog: [],
    residualLog: [],
    actionContext: null,
    ...newHandFields(),
    domainProfileStates: {},
    domainProfileActivations: [],
    domainSubPhase: null,
    domainTrialContext: null,
    ...changes,
  };
  return battle;
}

/**
 * By default the row gets a fighter of its own. newBattle passes its fighter instead, so that
 * battle.left and p1.characterCardProfile are one object.
 */
export function newResource(side: DuelSide, changes: Partial<DuelResource> = {}): DuelResource {
  return {
    side,
    profileId: `${side}_fighter`,
    name: side === 'left' ? '岚' : '霜',
    characterCardProfile: newFighter(side),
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

/**
 * One tag list is stored under three keys, so changing it in place through one key shows under the
 * others. Passing specialHandTags sets all three, while passing another of the keys alone replaces
 * just that one.
 */
export function newFighter(
  side: DuelSide,
  changes: Partial<DuelCharacterProfile> = {},
): DuelCharacterProfile {
  const { id = `${side}_fighter`, name = side === 'left' ? '岚' : '霜', specialHandTags = [] } = changes;
  return {
    ...createBlankProfile(id, name),
    specialHandTags,
    特殊手札: specialHandTags,
    explicitSpecialHandTags: specialHandTags,
    ...changes,
  };
}

/**
 * Units get the id "unit" on either side, so a test with several of them must name them itself.
 * Passing hp alone leaves maxHp at 30: hp 5 gives a wounded unit, 5 of 30.
 */
export function newUnit(side: DuelSide, changes: Partial<BattlefieldUnit> = {}): BattlefieldUnit {
  return {
    id: 'unit',
    cardId: 'unit_card',
    actionId: 'summon',
    name: '式神',
    label: '式神',
    side,
    ownerSide: side,
    controllerSide: side,
    control: 'player_controlled',
    placement: 'battlefield',
    tags: [],
    unitStats: {},
    hp: 30,
    maxHp: 30,
    damage: 0,
    damageType: 'summon',
    targetingRules: {},
    guardRules: {},
    maintenanceCeCost: 0,
    active: true,
    spawnedBy: 'summon',
    spawnedRound: 1,
    durationRounds: 0,
    expiresAfterRound: 0,
    ...changes,
  };
}

/** That unit fights in the side's place. */
export function newProxy(side: DuelSide, unitId: string): BlimmerathProxyState {
  // The unitId has to match a unit on the battlefield for the proxy to count; newUnit's default id
  // is "unit".
  return { active: true, side, unitId, startedRound: 1, ritualActionId: 'ritual', attackMemory: {} };
}

/**
 * A list left undefined gives an empty result, but null would throw, since a default parameter
 * covers undefined alone.
 */
export const idsOf = (records: readonly { id: string }[] = []): string[] => records.map(({ id }) => id);
