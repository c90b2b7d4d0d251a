// In a solo duel the game server may choose the CPU's cards. It gets little time, and whatever goes wrong with it,
// the CPU plans on this device and the round goes on.
import { describeError } from '../../../game/base/errors.ts';
import {
  autoDiscardDuelCpuOverflow,
  dealToCpu,
  listCpuCandidates,
  pickDuelCpuHandActions,
} from '../../../game/duel/cpu/pick.ts';
import { getDuelSelectedHandActions } from '../../../game/duel/field/hands.ts';
import {
  type CpuPlanReply,
  readCpuPlanReply,
  selectRepliedCards,
} from '../../../game/duel/reports/cpu-plan-reply.ts';
import { buildCpuPlanRequest, type CpuPlanRequest } from '../../../game/duel/reports/cpu-plan-request.ts';
import { getDuelSideResources } from '../../../game/duel/sides.ts';
import type { CpuDifficulty, DuelBattle, DuelSide, SelectedHandEntry } from '../../../game/duel/types.ts';
import { getGameServerOrigin, LOOPBACK_HOSTS } from '../../platform/game-server.ts';
import { fetchWithin, jsonPost } from '../../platform/http.ts';
import { isOnlineDuelModeActive } from '../battle-page/battle-page.ts';

export interface CloudPickOptions {
  side?: DuelSide;
  difficulty?: CpuDifficulty;
  /** Asked after the wait. On a no, the battle is left alone and nothing is answered. */
  isWanted?: () => boolean;
}

const PLAN_PATH = '/api/duel-cpu-plan';
const TIME_LIMIT_MS = 1100;
/** A page on this machine has a planner behind it only on this port. */
const PLANNER_PORT = '8787';

export async function pickDuelCpuHandActionsCloudFirst(
  battle: DuelBattle,
  { side = 'right', difficulty, isWanted = () => true }: CloudPickOptions = {},
): Promise<SelectedHandEntry[]> {
  const { actor, opponent } = getDuelSideResources(battle, side);
  const planLocally = () => pickDuelCpuHandActions(actor, opponent, battle, { difficulty });
  if (!shouldUseDuelCloudCpuPlanner(battle)) return planLocally();

  const startedAt = performance.now();
  const attempt = () => ({
    computeMode: battle.cpuComputeMode,
    latencyMs: Math.round(performance.now() - startedAt),
  });
  try {
    const dealt = dealToCpu(actor, opponent, battle);
    // Over the hand's limit no card may be picked, whatever the server answers.
    autoDiscardDuelCpuOverflow(actor, battle);
    const candidates = listCpuCandidates(dealt, actor, opponent, battle);
    if (candidates.length === 0) return planLocally();
    const apiBase = getGameServerOrigin();
    const reply = await askForPlan(
      apiBase,
      buildCpuPlanRequest(candidates, actor, opponent, battle, difficulty),
    );
    if (!isWanted()) return [];
    const selection = selectRepliedCards(reply, candidates, actor, opponent, battle);
    battle.cpuPlannerLog = { ...reply.log, source: 'cloud', apiBase, ...attempt(), ...selection };
    return getDuelSelectedHandActions(battle, side);
  } catch (error) {
    if (!isWanted()) return [];
    const picks = planLocally();
    const log = battle.cpuPlannerLog;
    if (log && log.source !== 'cloud')
      battle.cpuPlannerLog = {
        ...log,
        source: 'local-fallback',
        cloudError: describeError(error),
        ...attempt(),
      };
    return picks;
  }
}

/** "auto" and "cloud" are the same here. */
export function shouldUseDuelCloudCpuPlanner(battle: DuelBattle): boolean {
  if (battle.mode !== 'solo' || battle.cpuComputeMode === 'local' || isOnlineDuelModeActive()) return false;
  const { protocol, hostname, port } = window.location;
  const isLocalStaticHost = ['', ...LOOPBACK_HOSTS].includes(hostname) && port !== PLANNER_PORT;
  return protocol !== 'file:' && !isLocalStaticHost;
}

async function askForPlan(apiBase: string, request: CpuPlanRequest): Promise<CpuPlanReply> {
  const response = await fetchWithin(`${apiBase}${PLAN_PATH}`, {
    ...jsonPost(request),
    cache: 'no-store',
    timeoutMs: TIME_LIMIT_MS,
  });
  if (!response.ok) throw new Error(`cloud-cpu-plan-${response.status}`);
  return readCpuPlanReply(await response.json());
}
