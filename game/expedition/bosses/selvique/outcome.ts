// What the two fights leave in the run: whether 芬斯卓 lives, and whether 塞维克 gets away.
import { pickFields } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import type { BattleEnd, VictoryTelling } from '../../encounter/types.ts';
import { render, tell } from '../../night.ts';
import { saveRun } from '../../records/card-record.ts';
import { chooseOpenBoons, recordWonBattle } from '../../road/boons.ts';
import { hasAnsweredFor, hasHistoryMilestone } from '../../run/history.ts';
import type { DialogText, VelinRun } from '../../types.ts';
import {
  earnMilestone,
  findReadyMember,
  labelled,
  leaveNode,
  outcomeRecord,
  scoreScene,
  tellRefusal,
} from '../contract/outcome.ts';
import { EXITS, isFinaleFlawless } from './ends.ts';
import {
  getRequiredDamageRatio,
  getSelviqueRequiredRounds,
  LAST_STAND_ID,
  type SelviqueScene,
} from './mechanic.ts';

/** In place of the ordinary victory: nobody is healed, and nothing is won. */
export async function settleLastStand(end: BattleEnd, scene: SelviqueScene): Promise<void> {
  const { identity, run, battle } = end;
  recordWonBattle(end);
  // Both the verdict and the score come from here, since the dialogs below need them and the run
  // must be complete before it is saved.
  const { isRewritten, refusal, score } = applyFenstrowSelviqueOutcomeToRun(end, scene);
  // Handed to the save ahead of the awaited boon choice and dialog, so the outcome does not wait
  // for either.
  saveRun(identity, run);
  await chooseOpenBoons(identity, run);
  if (isRewritten)
    await tell('走廊尽头，终于有人赶到', tellRescue(score), '把芬斯卓送出战线', { kind: 'story' });
  else {
    // The refusal has lines only after a flawless stand, so an ordinary one tells just the scene
    // and its result.
    const paragraphs = [...tellLastTrust(score, battle.activityContext.fateHandoffUsed), ...refusal];
    await tell('走廊尽头，脚步将至', paragraphs, '走向最后的托付', { kind: 'story' });
  }
  render();
}

/** The ordinary victory follows, and is told in these words. */
export function recordSelviqueFinaleOutcome(end: BattleEnd, scene: SelviqueScene): VictoryTelling {
  const { run, battle } = end;
  const { state } = scene;
  const playerIntervention = battle.activityContext.fateHandoffUsed;
  const isFlawless = isFinaleFlawless(scene);
  // earnMilestone runs only for a flawless finale and can still say no. History is rewritten when
  // both hold, and the retreat is told otherwise.
  const isRewritten =
    isFlawless &&
    earnMilestone(end, 'selvique_absorption_prevented', {
      ...pickFields(state, ['missedResponses', 'openingProgress', 'maxOpeningProgress']),
      tahlixRemainedConscious: true,
    });
  // Asked for after any flawless finale, but spread only into the retreat below, so a rewritten
  // ending never shows it.
  const refusal = isFlawless ? tellRefusal(run, 'selvique_absorption_prevented', UNKNOWN_END) : [];
  // He counts as defeated but not killed either way. The fields that hang on isRewritten must stay
  // opposed: he is contained, or he retreats and is absorbed afterwards.
  run.flags.selviqueFinaleOutcome = outcomeRecord('vesk.velin.selvique-finale-outcome.v1', {
    selviqueDefeated: true,
    historyRewritten: isRewritten,
    selviqueKilled: false,
    selviqueContainedBeforeAbsorption: isRewritten,
    selviqueRetreats: !isRewritten,
    openingBy: 'gwellin',
    finalHitBy: 'tahlix',
    quelthyDoubleBattlePreserved: true,
    obbrinTreatmentPreserved: true,
    absorbedAfterBattle: !isRewritten,
    playerIntervention,
    ...pickFields(state, ['totalRounds', 'openingProgress']),
  });

  if (isRewritten) retellEnding(run);
  const message = isRewritten
    ? '格维林制造空隙，布伦沃以欧兰契击倒塞维克；你截住败退路线，乌姆斯无法在此吸收塞维克。'
    : '格维林制造空隙，布伦沃以欧兰契击败塞维克；塞维克败退而非被普通体势归零祓除。';
  return {
    title: '在最后一记欧兰契之后',
    paragraphs: isRewritten
      ? tellCapture(playerIntervention)
      : [...tellRetreat(playerIntervention), ...refusal],
    // A function, because the next node is known only to the caller.
    message: (next) => `${message}下一节点：${next}。`,
  };
}

/** The last stop is not named after what no longer happens there. */
function retellEnding(run: VelinRun): void {
  // Entries of the queue need not have an action, so its presence is tested before it is compared.
  const ending = run.routeQueue.find((entry) => 'action' in entry && entry.action === 'tahlix_ending');
  // Changes the entry in place: its label and detail are replaced, while its action and its
  // position in the queue stay.
  if (ending) Object.assign(ending, WAITING);
}

const WAITING = { label: '23:36 · 未被吞下的灵魂', detail: '岗亭前只有乌姆斯一个人。他看了看表。' };

/**
 * Judges whether he lives, takes him out of the party, scores, leaves the node and then records
 * the outcome flag and the message. The verdict, refusal and score go back to settleLastStand.
 */
function applyFenstrowSelviqueOutcomeToRun(end: BattleEnd, scene: SelviqueScene) {
  const { run, battle } = end;
  const { fateHandoffUsed, actorId } = battle.activityContext;
  const { totalRounds, damageRatio, outcomeMethod } = scene.state;
  const rounds = getSelviqueRequiredRounds(scene);
  // Needs 芬斯卓 himself to the end, without a handoff, for the full number of rounds, and an answer
  // for each exit. A win by damage in round 3 of 5 ends the fight but fails here, since 3 is less
  // than 5.
  const isFlawless =
    !fateHandoffUsed &&
    actorId === 'fenstrow' &&
    totalRounds >= rounds &&
    EXITS.every((id) => hasAnsweredFor(run, id) || isChosenPassage(run, id));
  // Stricter than isFlawless about the exits: having answered for one, or having chosen the
  // passage, is not enough, and its milestone must stand in the history. A run that falls between
  // the two tests gets the refusal text.
  const isRewritten =
    isFlawless &&
    EXITS.every((id) => hasHistoryMilestone(run, id)) &&
    earnMilestone(end, 'fenstrow_survived', {
      effectiveRounds: totalRounds,
      stablePholbriExit: true,
      burraskPassageSecured: true,
      fateHandoffUsed: false,
    });
  const refusal = isFlawless ? tellRefusal(run, 'fenstrow_survived', WRONG_TURN) : [];

  takeFenstrowOut(run, isRewritten);
  // Takes the goal that came closer. With 3 of 5 rounds and a damage ratio of 0.4 against 0.5, the
  // shares are 0.6 and 0.8, so 0.8 counts. The floor of 0.01 prevents a division by zero, and the
  // clamp below stops an overshoot at 1.
  const nearerGoal = Math.max(totalRounds / rounds, damageRatio / Math.max(0.01, getRequiredDamageRatio()));
  const score = scoreScene(end, 'namedEmergency', { hpRatio: 0, efficiency: clamp(nearerGoal, 0, 1) });
  leaveNode(end);

  // historyRewritten and playerIntervention cannot both be true, because a handoff already rules
  // out a flawless stand.
  run.flags.fenstrowSelviqueOutcome = outcomeRecord('vesk.velin.fenstrow-selvique-outcome.v1', {
    outcomeMethod,
    historyRewritten: isRewritten,
    fenstrowFalls: !isRewritten,
    fenstrowSurvives: isRewritten,
    tahlixWitnesses: !isRewritten,
    entrustedTo: 'tahlix',
    selviqueDefeatedHere: false,
    playerIntervention: fateHandoffUsed,
    totalRounds,
    damageRatio,
    score,
    genericRewardSuppressed: true,
  });
  run.message = isRewritten
    ? '此前保存的撤离线终于抵达走廊。芬斯卓完成5个有效回合后被拖出塞维克的接触范围，仍带着重伤活着。'
    : '走廊另一端的脚步已经抵达。下一节点进入最后的托付；本场不进行治疗或复活。';
  return { isRewritten, refusal, score };
}

/** The fire asks for the passage only behind a stable exit. Who lacks that has sealed it all the same. */
function isChosenPassage({ flags }: VelinRun, id: string): boolean {
  // Holds for this one exit only; without a recorded flashover outcome the comparison is simply
  // false.
  return (
    id === 'burrask_passage_secured' && flags.burraskFlashoverOutcome?.reactionId === 'secure_the_passage'
  );
}

/** Alive or not, he fights no more tonight. */
function takeFenstrowOut(run: VelinRun, isAlive: boolean): void {
  // If he is not found as a ready member, his record stays untouched, though the outcome flag is
  // still written by the caller.
  const fenstrow = findReadyMember(run, 'fenstrow');
  if (!fenstrow) return;
  // A survivor keeps his HP but has at least 1, so one rescued at 0 is not left looking dead. The
  // fallen go to exactly 0.
  fenstrow.currentHp = isAlive ? Math.max(1, fenstrow.currentHp) : 0;
  // Absent in both cases; incapacitated and evacuated then tell the two apart and are always
  // opposites.
  fenstrow.present = false;
  fenstrow.incapacitated = !isAlive;
  fenstrow.evacuated = isAlive;
  fenstrow.canonicalInjury = {
    id: isAlive ? 'fenstrow_evacuated_before_soul_contact' : 'fenstrow_last_trust_fall',
    injury: isAlive ? 'severe_evacuated_alive' : 'fallen',
    sourceEncounterId: LAST_STAND_ID,
    gameplayAbstraction: isAlive,
  };
}

function tellRescue(score: number): DialogText[] {
  return [
    '五个回合，芬斯卓一步也没有让。弗尔布的海里守下的出口，大火之后封住的通道，在他身后接成了一条路。塞维克的手落下时，你已经抓住他的衣领，把他拖了出来。',
    labelled('历史改变：', '芬斯卓仍重伤并退出当前战线，但他活着；布伦沃没有在眼前目睹他的死亡。'),
    labelled('结算：', `积分 +${score}；不进行战斗治疗或发放战利品。`),
  ];
}

/**
 * Told whenever history was not rewritten. The handoff picks scene and result as a pair, so the
 * text never has him standing after the player has taken his place.
 */
function tellLastTrust(score: number, isInherited: boolean): DialogText[] {
  const [scene, result] = isInherited
    ? [
        '芬斯卓倒下后，你接过了这一段战线。塞维克被逼退到目标线，但最后的托付仍在等待布伦沃。',
        '托付仍由芬斯卓留给布伦沃；塞维克不会在此被祓除。',
      ]
    : [
        '芬斯卓仍站着。伤痕已经压弯他的身影，脚步却没有停。走廊另一端，布伦沃正在赶来。',
        '下一节点进入“最后的托付”；芬斯卓不会在此击败塞维克或获得生还分支。',
      ];
  return [
    scene,
    labelled('剧情结果：', result),
    labelled('结算：', `积分 +${score}；无通用治疗、复活或战利品。`),
  ];
}

/**
 * Given to tellRefusal for a flawless stand, to explain in the story why he was still not saved.
 */
const WRONG_TURN =
  '弗尔布的海里守下的出口，大火之后封住的通道，离这条走廊都不远。中间有一段没有人探过，你在那里拐错了弯。';

const UNKNOWN_END = '你看见他往哪边逃，却不知道那条路的尽头有谁在等。';

/** Whoever took over for him has kept the place; the blow is still his. */
function tellLastBlow(isInherited: boolean): string {
  // After a handoff 布伦沃 had fallen, so he must rise before he can strike; both endings open with
  // this line.
  const tahlix = isInherited ? '倒下的布伦沃站了起来，' : '布伦沃';
  return `掌声撕开了最后一道空隙。${tahlix}踏进去，拳头落下，黑色的火花晚了一瞬才炸开。`;
}

function tellCapture(isInherited: boolean): DialogText[] {
  return [
    `${tellLastBlow(isInherited)}塞维克拖着散了架的身体往岗亭的方向爬，抬起头，那条路上已经站着你。`,
    labelled('历史改变：', '最后一击仍由布伦沃完成；塞维克未能抵达乌姆斯面前，吸收被阻止。敦瓦蒂仍未夺回。'),
  ];
}

function tellRetreat(isInherited: boolean): DialogText[] {
  // Empty without a handoff, so it can be appended to the line unconditionally.
  const takeover = isInherited ? '你的接管守住了中途战线。' : '';
  return [
    `${tellLastBlow(isInherited)}塞维克第一次没有笑。他捧着拼不回去的身体，跌跌撞撞地逃向维林深处。`,
    labelled(
      '人物结果：',
      `空隙由格维林制造，最后一击由布伦沃完成；塞维克败退，23:36的后续仍会发生。${takeover}`,
    ),
  ];
}
