// How the hunt ends. The pursuer is never beaten: he stops by himself, and how well he was read decides only how
// deep the wound is.
import { clamp } from '../../../base/numbers.ts';
import { LASTING, setSpecialBattleEnd } from '../../battle/scene.ts';
import { isOriginalForcedActorDown, upsertVelinStatus } from '../contract/battle.ts';
import { getPursuitLength, type PursuitScene, TRACKS } from './mechanic.ts';

/** Only counted turns bring the stop nearer, so the duel may ask between two hands too. */
export function judgePursuit(scene: PursuitScene): void {
  const { battle, state } = scene;
  // While this check holds, neither end below is reached, so even a lost player or a full turn
  // count leaves the battle undecided.
  if (isOriginalForcedActorDown(battle)) return;
  // The fall is tested before the length: a player at 0 HP on the turn that completes the count
  // loses instead of reaching the stop.
  if (battle.resourceState.p1.hp <= 0) {
    const detail = '接过追猎的人也倒下了，已经没有人能把达弗雷带回原本的命运线。';
    setSpecialBattleEnd(battle, 'right', 'velin_gorvash_pursuit_failed', detail);
  } else if (state.totalRounds >= getPursuitLength()) stopAtSurname(scene);
}

export function getYsquellGorvashBossOutcome({ mechanic: { clear }, state }: PursuitScene) {
  // Each test yields either a reason or false, and the filter keeps the reasons in the order of
  // TRACKS, with the count of successful responses last. With minimums of 1, 1, 1 and 3, tracks at
  // 1, 0, 1 and two successes give two reasons, so the result is not precise. The document can
  // raise the bar of three successes but not lower it.
  const shortfalls = [
    ...TRACKS.map(
      ({ stageId, value, minimum }) => state[value] < clear[minimum] && TRACK_SHORTFALLS[stageId],
    ),
    state.successfulResponses < Math.max(3, clear.minimumSuccessfulResponses) && '有效判断不足三次',
  ].filter((shortfall) => shortfall !== false);
  return { precise: shortfalls.length === 0, reason: shortfalls.join('；') };
}

/** The most HP that a wound of this depth leaves. */
export function getInjuryHp(maxHp: number, ratio: number): number {
  // Ratios above 0.25 count as a quarter, and the result is at least 1 HP: 0.12 of 150 leaves 18,
  // while 0.06 of 3 rounds to 0 and is raised to 1.
  return Math.max(1, Math.round(maxHp * clamp(ratio, 0.01, 0.25)));
}

/**
 * Keyed by the stageId of TRACKS; a stage added there needs its reason here.
 */
const TRACK_SHORTFALLS = {
  blind_pursuit: '没有稳定切出最初的追击线',
  break_the_lock: '连续追身中没有成功断线',
  read_the_landing: '最后一次落点判断没有完成',
};

const STOPS = {
  inherited:
    '你替达弗雷接下最后一次突入，却没能让那个男人倒下。短暂醒来的达弗雷听见他问起名字，报出了姓氏。男人停了手；达弗雷带着重伤，朝街区的坡道走去。',
  precise:
    '达弗雷读准最后的落点，让开了致命的那条线，身上却已没有一处完好。男人问他叫什么；听见姓氏，他自己结束了追猎。达弗雷没有认出他，也没有赢下这一战。',
  scraped:
    '达弗雷满身是伤，撑到了最后。男人问他叫什么；听见姓氏，他自己结束了追猎。达弗雷没有认出他，也没有赢下这一战。',
};

function stopAtSurname(scene: PursuitScene): void {
  const { battle, state } = scene;
  const { precise } = getYsquellGorvashBossOutcome(scene);
  const inherited = battle.activityContext.fateHandoffUsed;
  // After a handoff the fighter in p1 is not cut down here, and canonicalInjuryRatio stays unset;
  // the run's wound in outcome.ts then takes its own ratio.
  if (!inherited) injure(scene, precise);
  state.canonSequenceReached = true;
  state.playerIntervention = inherited;
  state.performance = precise ? 'precise_survival' : 'scraped_through';
  battle.activityContext.ysquellGorvashCanonStop = true;
  battle.activityContext.ysquellGorvashPlayerIntervention = inherited;
  // A handoff outranks precision, so a precise hunt that was taken over still tells the inherited
  // ending.
  const detail = STOPS[inherited ? 'inherited' : precise ? 'precise' : 'scraped'];
  setSpecialBattleEnd(battle, 'left', 'velin_ysquell_gorvash_surname_stop', detail);
}

function injure({ battle, mechanic: { clear }, state }: PursuitScene, precise: boolean): void {
  const player = battle.resourceState.p1;
  state.canonicalInjuryRatio = precise
    ? clear.canonicalInjuryRatioPrecise
    : clear.canonicalInjuryRatioScrapedThrough;
  // The wound is a ceiling and never heals: with 100 max HP and a ratio of 0.12, 40 HP falls to 12
  // but 5 HP stays 5. The status below shows the HP after this cut, so it has to come later.
  player.hp = clamp(player.hp, 1, getInjuryHp(player.maxHp, state.canonicalInjuryRatio));
  upsertVelinStatus(player, {
    id: 'gorvashCanonicalInjury',
    label: precise ? '深受重伤｜仍保持清醒' : '满身创痍｜勉强保持清醒',
    category: '剧情状态',
    rounds: LASTING,
    value: player.hp,
    stacks: 1,
    displayOnly: true,
  });
}
