// A run is begun, and is brought up to date whenever it is saved.
import type { DuelCharacterCard } from '../../duel/types.ts';
import { nightConfig, nowIso, randomId } from '../night.ts';
import type { VelinLoginIdentity, VelinRun } from '../types.ts';
import { refreshEndingState } from './causality.ts';
import { createExpeditionState, ensureExpeditionState } from './expedition.ts';
import { refreshHistoryEndingCandidates } from './history.ts';
import { createPartyMember } from './members.ts';
import { createNode } from './nodes.ts';
import { synchronizeRunStage } from './stage-sync.ts';

/**
 * Stamped on new runs and again by `migrateRunToV2`, so both ways a run can arrive end with the
 * same schema.
 */
const RUN_SCHEMA = 'vesk.velin.run.v2';
const FIRST_BRANCH = 'perimeter_watch';

export function createRun(identity: VelinLoginIdentity, card: DuelCharacterCard): VelinRun {
  const config = nightConfig();
  const runId = randomId('velin-run');
  // `||` also skips empty strings, so a card with a blank display name still gets a usable name.
  // The same name stands in below when the card has no character id.
  const name = card.displayName || card.name || card.characterId || '登录卡角色';
  // Worked out from an empty rewrite state before the run exists, so that `historyRewrite` and
  // `endingId` start from one result and agree.
  const history = refreshEndingState(config, {}).state;
  // The entry node repeats the run's own starting branch and clock. Change one and the other must
  // follow, or the first node would disagree with the run that holds it.
  const entry = createNode('enter', '20:14 · zove待机', 'enter_scene', {
    routeId: FIRST_BRANCH,
    timeMinutes: config.startTimeMinutes,
    location: '维林站 zove 出口',
    detail: '芬斯卓班与皮姆布在帐外完成最后整备。',
  });
  return {
    schema: RUN_SCHEMA,
    contentVersion: config.version,
    runId,
    cardKey: identity.cardKey,
    selectedCharacterId: card.characterId || name,
    selectedCharacterName: name,
    startedAt: nowIso(),
    timeMinutes: config.startTimeMinutes,
    crisis: config.initialCrisis,
    score: 0,
    ledger: [],
    outcome: 'active',
    route: 'opening',
    branchId: FIRST_BRANCH,
    routeHistory: [FIRST_BRANCH],
    routeQueue: [],
    randomRemaining: 0,
    party: [createPartyMember('player', name, card, 'player')],
    sharedBattleRewards: [],
    sharedDamageBoost: { ratio: 0, stacks: 0 },
    eventGrowthHistory: [],
    historyRewrite: history,
    nodes: [entry],
    flags: { curtainDecision: false, ketrowNews: false, introCompleted: false },
    activeEncounter: null,
    message: '点击金色的“进入现场”节点，芬斯卓班将正式开始行动。',
    expedition: createExpeditionState(runId),
    endingId: history.endingId,
  };
}

/** The same run, under today's document. What an older one lacks, the store's reader has already filled in. */
export function migrateRunToV2(run: VelinRun): VelinRun {
  run.schema = RUN_SCHEMA;
  // A document without a version leaves the run's earlier one standing.
  run.contentVersion = nightConfig().version || run.contentVersion;
  // Comes before the stage sync, which reads `run.expedition` and writes to it.
  ensureExpeditionState(run);
  // More than a refresh: if the current node belongs to another stage than the one recorded, this
  // finishes the old stage, drops its plan and may leave a rest pending.
  synchronizeRunStage(run);
  refreshHistoryEndingCandidates(run);
  return run;
}
