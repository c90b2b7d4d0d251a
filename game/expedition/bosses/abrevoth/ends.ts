// How the fight in the station ends. It cannot be won: who lasts six turns and pushes all three stages loses as the
// story says, and only a flawless fight behind an opened curtain leaves 布伦沃 standing.
import {
  getEffectiveBattleRound,
  getEncounter,
  LASTING,
  setSpecialBattleEnd,
  toPercent,
} from '../../battle/scene.ts';
import { hasHistoryMilestone } from '../../run/history.ts';
import { isOriginalForcedActorDown, upsertVelinStatus } from '../contract/battle.ts';
import { isRewriteOpen } from '../contract/outcome.ts';
import { isTurnUnderWay } from '../contract/state.ts';
import { type AbrevothScene, AWAKE, TRACKS } from './mechanic.ts';

/**
 * Decides the station battle and declares its end. Both entry points lead into judge, each with
 * its own text for a fall and its own count of turns. judge tests in a fixed order: a forced actor
 * who is down, the player's HP, the blood pressure, then the turns. Once the turns are up, a
 * shortfall loses; otherwise the rewritten ending is tried before the canon defeat. The two
 * closing helpers write the outcome into the boss state and the activity context before they
 * declare it.
 */
export function judgeStationTurn(scene: AbrevothScene): void {
  judge(scene, '阿布雷的压制击穿了最后一道防线，战场目标没有完成。', scene.turn);
}

export function checkStationEnd(scene: AbrevothScene): void {
  // A turn still under way is not counted: at an effective round of 6 with the turn open this
  // gives 5, so a goal of six turns waits until it is over.
  const turnsCounted = getEffectiveBattleRound(scene.battle) - (isTurnUnderWay(scene.state) ? 1 : 0);
  judge(scene, '阿布雷的压制先一步击穿了防线，战场目标没有完成。', turnsCounted);
}

/**
 * A call rather than a stored value, so the settings are looked up when the battle is judged, not
 * when the module loads.
 */
const station = () => getEncounter('abrevoth_station');

function judge(scene: AbrevothScene, fallDetail: string, turnsCounted: number): void {
  const { battle, state } = scene;
  const fail = (detail: string) =>
    setSpecialBattleEnd(battle, 'right', 'velin_abrevoth_objective_failed', detail);
  // Comes before the HP test, so while the original forced actor is down not even a defeat is
  // declared here.
  if (isOriginalForcedActorDown(battle)) return;
  if (battle.resourceState.p1.hp <= 0) fail(fallDetail);
  else if (state.bloodPressure >= state.maxBloodPressure)
    fail('血势压制已经合拢，阿布雷把布伦沃逼离了能够继续推进战场的位置。');
  else if (turnsCounted >= (station().surviveRounds || 6)) {
    const shortfalls = listShortfalls(scene);
    // One shortfall is enough to lose; all of them are joined into a single message.
    if (shortfalls.length > 0) fail(`战场没能推进到规定节点：${shortfalls.join('；')}`);
    else if (canRewriteAbrevothStationOutcome(scene) && isRewriteOpen(battle, AWAKE)) keepStanding(scene);
    else reachCanonDefeat(scene);
  }
}

/**
 * Keyed by the stageId of TRACKS, so a stage added there needs its text here too.
 */
const TRACK_SHORTFALLS = {
  station_corridor: '没有穿过走廊里的射击线',
  water_plan: '没有把战场推进到积水区域',
  bathroom_melee: '近身阶段没有抓住有效反击',
};

function listShortfalls({ battle, mechanic: { clear }, state }: AbrevothScene): string[] {
  const { hp, maxHp } = battle.resourceState.p1;
  // The mechanic's own minimum counts even when it is 0, whereas a 0 in the encounter falls back
  // to 0.05.
  const leastHp = clear.minimumHpRatio ?? (station().minHpRatio || 0.05);
  // Each test yields its text or false, and the filter drops the false ones. HP has to be above
  // the minimum, not at it: with 0.05, 5 of 100 falls short and 6 passes. Three responses are
  // asked for even where the settings name fewer.
  return [
    ...TRACKS.map(
      ({ stageId, value, minimum }) => state[value] < clear[minimum] && TRACK_SHORTFALLS[stageId],
    ),
    state.successfulResponses < Math.max(3, clear.minimumSuccessfulResponses) && '三段有效回应不足',
    hp / Math.max(1, maxHp) <= leastHp && `体势没有高于${toPercent(leastHp)}%`,
  ].filter((shortfall) => shortfall !== false);
}

/** Behind the opened curtain, and without help: it keeps him standing where the night holds what a change asks for. */
export function canRewriteAbrevothStationOutcome({
  battle: { activityContext: context },
  state,
}: Pick<AbrevothScene, 'battle' | 'state'>): boolean {
  // Stricter than the ordinary clear: every track at its maximum instead of its minimum, no
  // response missed and a blood pressure of at most 1. True is not yet the ending, since judge
  // asks isRewriteOpen as well.
  return (
    !context.fateHandoffUsed &&
    hasHistoryMilestone(context.historyRewrite, 'curtain_opened') &&
    TRACKS.every(({ value, maximum }) => state[value] >= state[maximum]) &&
    state.missedResponses === 0 &&
    state.bloodPressure <= 1
  );
}

function keepStanding({ battle, state }: AbrevothScene): void {
  const player = battle.resourceState.p1;
  player.hp = Math.max(1, player.hp);
  Object.assign(state, { canonSequenceReached: true, historyRewritten: true, playerIntervention: true });
  Object.assign(battle.activityContext, {
    abrevothCanonDefeat: false,
    abrevothHistoryRewrite: true,
    abrevothPlayerIntervention: true,
  });
  const detail =
    '增援的路还通着，布伦沃一次也没有看错，把三段战线全部推进到近身。最后一击之前，阿布雷的杀意动摇了；布伦沃没有失去意识，也就没有给那些手指留下机会。';
  setSpecialBattleEnd(battle, 'left', 'velin_abrevoth_history_rewritten', detail);
}

function reachCanonDefeat({ battle, state }: AbrevothScene): void {
  // Only a fighter who was there from the start drops to 1 HP and is shown unconscious. Whoever
  // took over keeps his HP and is recorded as the intervention.
  const inherited = battle.activityContext.fateHandoffUsed;
  if (!inherited) {
    const player = battle.resourceState.p1;
    // 1 and not 0, because this side is about to be declared the winner.
    player.hp = 1;
    upsertVelinStatus(player, {
      id: 'abrevothCanonUnconscious',
      label: '昏迷｜站内死斗已经结束',
      category: '剧情状态',
      rounds: LASTING,
      value: 1,
      stacks: 1,
      displayOnly: true,
      unconscious: true,
    });
  }
  Object.assign(state, { canonSequenceReached: true, playerIntervention: inherited });
  Object.assign(battle.activityContext, { abrevothCanonDefeat: true, abrevothPlayerIntervention: inherited });
  const detail = inherited
    ? '你接过战斗，挡在倒下的布伦沃身前，直到一段从未发生的记忆打断了阿布雷的处决。他没有被击败，只是困惑地离开；两人还没有认出彼此。'
    : '阿布雷终于击倒了布伦沃。他正要处决昏迷的对手，一段从未发生的记忆却截断了杀意。他困惑地离开；两人还没有认出彼此。';
  // The left side wins although the text tells of a defeat: reaching this scene is the goal of the
  // battle.
  setSpecialBattleEnd(battle, 'left', 'velin_abrevoth_canon_defeat_reached', detail);
}
