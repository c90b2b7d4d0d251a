// What the hunt leaves in the run: a wound and no reward. Whoever held the way out of the sea, and read the pursuer
// precisely, brings 达弗雷 home before the ambush.
import { pickFields } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import type { BattleEnd } from '../../encounter/types.ts';
import { nightConfig, render } from '../../night.ts';
import { saveRun } from '../../records/card-record.ts';
import { chooseOpenBoons, recordWonBattle } from '../../road/boons.ts';
import { grantSharedDamageBoost } from '../../road/rewards.ts';
import { hasAnsweredFor, hasHistoryMilestone } from '../../run/history.ts';
import { addNode, completeCurrentNode } from '../../run/nodes.ts';
import { applyBattleCrisisGain } from '../../run/stage-sync.ts';
import type { ReadyMember, VelinRun } from '../../types.ts';
import {
  earnMilestone,
  findReadyMember,
  leaveNode,
  outcomeRecord,
  scoreScene,
  tellRefusal,
} from '../contract/outcome.ts';
import { getInjuryHp, getYsquellGorvashBossOutcome } from './ends.ts';
import {
  getPursuitLength,
  PURSUIT_ENCOUNTER_ID,
  type PursuitMechanic,
  type PursuitScene,
  TRACKS,
} from './mechanic.ts';
import { type PursuitAccount, tellPursuit } from './telling.ts';

/**
 * The wound, the score and the next node are applied and saved before the first await, so a dialog
 * left open can't lose them. The boons are chosen before the story is told, and the screen is
 * drawn last.
 */
export async function settlePursuit(end: BattleEnd, scene: PursuitScene): Promise<void> {
  const { identity, run } = end;
  recordWonBattle(end);
  const account = applyYsquellGorvashOutcomeToRun(end, scene);
  saveRun(identity, run);
  await chooseOpenBoons(identity, run);
  await tellPursuit(account, run);
  render();
}

/**
 * Runs in a fixed order: the account decides whether history changes, the wound depends on that,
 * the score reads the wounded HP, and only then does the run move on. The finished account goes to
 * the dialogs.
 */
function applyYsquellGorvashOutcomeToRun(end: BattleEnd, scene: PursuitScene): PursuitAccount {
  const { run, node, battle } = end;
  const { successfulResponses } = scene.state;
  const { precise } = getYsquellGorvashBossOutcome(scene);
  // Precision and the answer for the exit make the hunt flawless, but the rewrite also needs the
  // milestone itself in the history. Because of the && chain, earnMilestone is called only when
  // both hold, and its answer has the last word. The refusal is asked for on a flawless hunt
  // alone, so a scraped one adds no such lines.
  const isFlawless = precise && hasAnsweredFor(run, 'pholbri_exit_stable');
  const isExitHeld = hasHistoryMilestone(run, 'pholbri_exit_stable');
  const evidence = { precise, stablePholbriExit: true, successfulResponses };
  const account = {
    precise,
    playerIntervention: battle.activityContext.fateHandoffUsed,
    historyRewritten: isFlawless && isExitHeld && earnMilestone(end, 'ysquell_extracted', evidence),
    refusal: isFlawless ? tellRefusal(run, 'ysquell_extracted', UNMARKED_WAY) : [],
    ysquell: findReadyMember(run, 'ysquell'),
  };
  const { ysquell } = account;
  // With no ready member there is nobody to wound; the score then counts a full HP ratio of 1.
  if (ysquell) wound(ysquell, account, scene.mechanic);

  // A negative ratio in the configuration counts as 0, so the boost can't take damage away.
  const damageBoostGain = Math.max(0, nightConfig().rewards.emergencyBattle.damageBoostRatio);
  grantSharedDamageBoost(run, damageBoostGain);
  // Reads HP after the wound: 24 left of 200 scores a ratio of 0.12. Efficiency sets successes
  // against the length of the hunt, so 3 in 5 turns give 0.6, and more successes than turns still
  // give 1.
  scoreScene(end, 'namedEmergency', {
    hpRatio: ysquell ? ysquell.currentHp / Math.max(1, ysquell.maxHp) : 1,
    efficiency: clamp(successfulResponses / getPursuitLength(), 0, 1),
  });
  applyBattleCrisisGain(run, node);

  // Exactly one branch moves the run on: the rewrite completes the node and adds its own, the
  // other leaves the node in the usual way.
  if (account.historyRewritten) turnToExtraction(run);
  else {
    const told = account.playerIntervention
      ? '你护住倒下的达弗雷，直到对方问名并主动停手。达弗雷仍带着重伤'
      : '达弗雷没有战胜追猎者，只是活到了对方自行停手。他仍带着重伤';
    // leaveNode is called inside the message, so the step to the next node hangs on this line and
    // not only its text.
    run.message = `${told}，下一节点：${leaveNode(end)}。`;
  }
  run.flags.ysquellGorvashOutcome = describeOutcome(account, scene, damageBoostGain);
  return account;
}

/**
 * Passed to tellRefusal; what that returns is shown at the end of the first dialog.
 */
const UNMARKED_WAY =
  '海里守住的那条活路，另一头就通到这条街上。没有人记下它在哪里；等你找到街口，达弗雷已经一个人走了。';

/** The wound only ever takes HP, unless he had fallen: then it is what he wakes with. */
function wound(ysquell: ReadyMember, account: PursuitAccount, mechanic: PursuitMechanic): void {
  const { historyRewritten, playerIntervention } = account;
  const hpRatioCap = injuryRatioOf(account, mechanic);
  const most = getInjuryHp(ysquell.maxHp, hpRatioCap);
  // With a ceiling of 24, 80 HP falls to 24, 10 stays 10, and 0 becomes 24 because of the ||.
  // After a handoff the ceiling is taken as it is, whatever HP was recorded.
  ysquell.currentHp = playerIntervention ? most : clamp(ysquell.currentHp || most, 1, most);
  // Keeps the ratio beside its end, so the cap can outlast this battle: until the extraction if he
  // was brought home, otherwise until the ambush.
  ysquell.canonicalInjury = {
    id: historyRewritten ? 'ysquell_extracted_before_dravmire' : 'ysquell_gorvash_deep_wound',
    hpRatioCap,
    persistsUntil: historyRewritten ? 'medical_extraction' : 'dravmire_ambush',
    sourceEncounterId: PURSUIT_ENCOUNTER_ID,
  };
}

function injuryRatioOf(account: PursuitAccount, { clear }: PursuitMechanic): number {
  // Tested first, so a rewrite gives the mildest wound even after a handoff. It equals the upper
  // limit in getInjuryHp: 200 max HP leaves at most 50.
  if (account.historyRewritten) return 0.25;
  if (account.playerIntervention) return clear.canonicalInjuryRatioAfterIntervention;
  return account.precise ? clear.canonicalInjuryRatioPrecise : clear.canonicalInjuryRatioScrapedThrough;
}

function turnToExtraction(run: VelinRun): void {
  // The current node is closed and the old queue emptied before the extraction is added, so what
  // was queued on the former route no longer follows.
  completeCurrentNode(run);
  run.route = 'ysquell_extracted';
  run.routeQueue = [];
  // The time is 23:04, as 23 × 60 + 4 = 1384: one minute before the ambush that this node
  // replaces.
  addNode(run, 'event', '改史 · 影线归还', 'ysquell_extraction', {
    lane: 'rewrite',
    routeId: 'ysquell_shadow',
    timeMinutes: 1384,
    location: '维林街区撤离线',
    detail: '稳定的领域出口让队伍及时接回达弗雷；23:05偷袭与23:07调伏仪式不再发生。',
  });
  run.message = '你沿此前守住的领域活路接回了达弗雷。23:05的菲利安偷袭与23:07的布丽默拉调伏不再发生。';
}

function describeOutcome(account: PursuitAccount, { state }: PursuitScene, damageBoostGain: number) {
  const { historyRewritten, playerIntervention } = account;
  // Used only where history was not rewritten; a rewrite has a result of its own.
  const stop = playerIntervention
    ? 'player_intercepted_then_surname_stop'
    : 'ysquell_survived_until_surname_stop';
  // Both the value and the maximum of each track are copied from the state, so a track added to
  // TRACKS enters the record by itself. The performance was set at the stop. Defeat and kill are
  // fixed to false because he ends the hunt himself.
  return outcomeRecord('vesk.velin.ysquell-gorvash-outcome.v1', {
    result: historyRewritten ? 'ysquell_extracted_before_dravmire_ambush' : stop,
    historyRewritten,
    playerIntervention,
    ...pickFields(
      state,
      TRACKS.flatMap(({ value, maximum }) => [value, maximum]),
    ),
    ...pickFields(state, [
      'performance',
      'huntPressure',
      'maxHuntPressure',
      'successfulResponses',
      'safeResponses',
      'missedResponses',
    ]),
    gorvashDefeated: false,
    killCredited: false,
    restorativeRewardSuppressed: true,
    damageBoostGain,
  });
}
