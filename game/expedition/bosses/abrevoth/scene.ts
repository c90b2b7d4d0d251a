// Six turns against blood: a good answer pushes the stage's track and eases the pressure, and a miss feeds it.
import { pickFields } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import { putCardInFront } from '../../../duel/field/hands.ts';
import { buildDuelHandCandidates } from '../../../duel/hand/dealing/deal.ts';
import { getDuelActionEntry } from '../../../duel/hand-card.ts';
import { setStock } from '../../../duel/stocks/stocks.ts';
import { getBloodLayers, getBloodManipulationResourceSpec } from '../../../duel/techniques/blood-layers.ts';
import type { DuelBattle, HandCard } from '../../../duel/types.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { showSceneStatus } from '../contract/battle.ts';
import { takeEnemyCards } from '../contract/enemy.ts';
import type { CountedTurn } from '../contract/family.ts';
import { createSceneMachine } from '../contract/machine.ts';
import { boundMeter, newSceneState } from '../contract/state.ts';
import type { ResponseTier } from '../contract/types.ts';
import { checkStationEnd, judgeStationTurn } from './ends.ts';
import {
  type AbrevothMechanic,
  type AbrevothScene,
  type AbrevothState,
  abrevothStateShape,
  getAbrevothBossMechanic,
  TRACKS,
} from './mechanic.ts';

/**
 * Sets up the scene machine for this fight and supplies what is peculiar to it. Before he acts,
 * his announced cards are brought to hand and the blood for the first is topped up. The tier of
 * the player's answer then moves the pressure and the current stage's track, and the meters are
 * shown as statuses on p2. All of this works on one AbrevothState, kept on the battle's activity
 * context and changed in place. The judging of turns and of the end is left to ends.ts.
 */
export const abrevothScene = createSceneMachine<AbrevothMechanic, AbrevothState>({
  word: 'abrevoth',
  deck: {
    family: 'abrevoth',
    idPrefix: 'card_abrevoth_tactic_',
    handSource: 'abrevoth-boss-tactic',
    marks: ['abrevothTacticId', 'abrevothResponseId'],
    tags: ['阿布雷Boss互动'],
    keyWord: 'abrevoth',
    category: 'support',
    summary: '回应阿布雷本回合公开的动向。占用1个出牌位，不计入手牌上限。',
  },
  getMechanic: getAbrevothBossMechanic,
  state: {
    // The mechanic's numbers come after the common fields and win over any of the same name.
    // Spreading them gives each battle its own meters, so the mechanic's initial state is not used
    // up by play.
    create: ({ id, initialState }) => ({
      ...newSceneState('vesk.velin.abrevoth-boss.interaction.state.v1', id),
      ...initialState,
    }),
    shape: abrevothStateShape,
    get: (context) => context.abrevothInteraction,
    set(context, state) {
      context.abrevothInteraction = state;
    },
  },
  historyLength: 18,
  show,
  enemyCards({ battle }, { enemyCardNames }, planned) {
    // This has to come before gatherBlood, which looks for the card in his hand and gives up if it
    // is not there.
    if (battle.activityContext.fateHandoffUsed) drawAnnounced(battle, enemyCardNames);
    // Only the first announced card is provided for; any later one must do with the layers he has.
    gatherBlood(battle, enemyCardNames[0]);
    // Plays no more cards than were planned, but leaves room for one even when the plan is empty:
    // a plan of 0 allows 1, a plan of 2 allows 2.
    return takeEnemyCards(battle, enemyCardNames, bearsName).slice(0, Math.max(1, planned.length));
  },
  window: {
    guardId: 'abrevothReadGuard',
    missedId: 'abrevothMissedRead',
    // All three texts are built and the tier picks one. An intent without a label, or with an
    // empty one, is called by a general word, so the quotation marks are not left empty.
    label(tier, intentLabel, percent) {
      const attack = intentLabel || '这次攻势';
      return {
        best: `看清“${attack}”｜本回合承伤降低${percent}%`,
        safe: `稳住“${attack}”｜本回合承伤降低${percent}%，但没有抢到推进机会`,
        miss: `误读“${attack}”｜本回合承伤提高${percent}%`,
      }[tier];
    },
  },
  count,
  afterTurn: judgeStationTurn,
  evaluate: checkStationEnd,
});

function show({ battle, mechanic: { initialState }, state, stage }: AbrevothScene): void {
  // The meters are bounded before any of them is read, so the status below shows the corrected
  // pressure and not a stray one.
  boundMeter(state, initialState, 'bloodPressure', 'maxBloodPressure');
  for (const { value, maximum } of TRACKS) boundMeter(state, initialState, value, maximum);

  const boss = battle.resourceState.p2;
  const { bloodPressure, maxBloodPressure } = state;
  const place = stage.sceneLabel || stage.displayName || '维林站内';
  const intent = state.publicIntents[0]?.label;
  showSceneStatus(
    boss,
    'abrevothStationScene',
    '场景目标',
    `${place}｜血势 ${bloodPressure}/${maxBloodPressure}`,
    bloodPressure,
  );
  // With no public intent the text argument is falsy and not a sentence about nothing. The next
  // status works the same way: it has text only while his HP is 1 or less.
  showSceneStatus(boss, 'abrevothPublicIntent', '危险意图', intent && `阿布雷的动向：${intent}`);
  showSceneStatus(boss, 'abrevothHeldAtOne', '机制状态', boss.hp <= 1 && '阿布雷仍在战斗｜必须推进场景目标');
}

/**
 * Applies one answer to the state and describes what it did. The state is changed first, and the
 * meters, delta and mark are read from it afterwards, so they report the result after clamping.
 */
function count({ state, stage }: AbrevothScene, tier: ResponseTier): CountedTurn {
  const before = state.bloodPressure;
  // A best answer takes one away and a miss adds one, held between 0 and the maximum. At 5 of 5 a
  // miss leaves 5, and the reported change is then 0, since it is measured from `before`.
  state.bloodPressure = clamp(before + { best: -1, safe: 0, miss: 1 }[tier], 0, state.maxBloodPressure);
  const track = TRACKS.find(({ stageId }) => stageId === stage.id);
  // Only a best answer moves the track, and only the one belonging to this stage: 1 of 2 becomes
  // 2, and 2 stays 2. A stage without an entry in TRACKS changes the pressure alone.
  if (track && tier === 'best') state[track.value] = Math.min(state[track.value] + 1, state[track.maximum]);

  const attack = state.publicIntents[0]?.label || '阿布雷的动向';
  const message = {
    best: `你从“${attack}”的起势里抓住空当，血势从身侧掠过；战线向阿布雷逼近一步`,
    safe: `你挡住了“${attack}”，没有让伤势扩大；可血势未散，距离也没有缩短`,
    miss: `你判断迟了一瞬。“${attack}”已经封住去路，阿布雷的下一击紧跟而至`,
  }[tier];
  const { bloodPressure, approachProgress, waterPlanProgress, counterattackProgress } = state;
  const tracks = pickFields(
    state,
    TRACKS.map(({ value }) => value),
  );
  return {
    messages: [message],
    title: stage.sceneLabel || '维林站内',
    delta: { bloodPressure: bloodPressure - before, ...tracks },
    meters: { bloodPressure, ...tracks },
    mark: `tier:${tier}:pressure:${bloodPressure}:approach:${approachProgress}:water:${waterPlanProgress}:counter:${counterattackProgress}`,
  };
}

/** Whoever takes over meets him with a new hand, which may lack what he has announced. */
function drawAnnounced(battle: VelinBattle, cardNames: readonly string[]): void {
  // p2 is the boss and the right hand is his, so the candidates are built with him as the one who
  // holds them and the player as the opponent.
  const { p1: player, p2: boss } = battle.resourceState;
  const isHeld = (name: string) => battle.handState.right.cards.some((card) => bearsName(card, name));
  // The missing names are settled before the first card goes in, so a name listed twice and not
  // held is dealt for twice.
  for (const name of cardNames.filter((each) => !isHeld(each))) {
    // Candidates are built afresh for each name, after the earlier card has been put in his hand.
    // If none bears the name, that name is passed over and the loop goes on.
    const card = buildDuelHandCandidates(boss, player, battle).find((offer) => bearsName(offer, name));
    if (card) putCardInFront(battle, 'right', card, { reason: 'abrevoth-announced' });
  }
}

/**
 * An intent shows him gathering the blood for his card, and leaves him no turn to build it with other cards: he has
 * the fewest layers with which it can be played.
 */
function gatherBlood(battle: DuelBattle, cardName: string | undefined): void {
  // With no announced name, or no such card in his hand, the stocks are left as they are.
  const card = cardName && battle.handState.right.cards.find((held) => bearsName(held, cardName));
  if (!card) return;
  // A card that states no need gets 0 for both, and then neither test below can raise anything
  // above what he holds.
  const { minBlood = 0, minPierce = 0 } = getBloodManipulationResourceSpec(getDuelActionEntry(card));
  const { blood, pierce } = getBloodLayers(battle, 'right');
  // Raises, but does not lower: with 1 layer and a need of 3 he is set to 3, with 4 he keeps the
  // 4. Pierce is treated in the same way on its own.
  if (blood < minBlood) setStock(battle, 'right', 'blood', minBlood);
  if (pierce < minPierce) setStock(battle, 'right', 'pierce', minPierce);
}

/**
 * Looks both ways. A card named 穿血 with the id x gives the text "穿血 x", which contains the wanted
 * 穿血; the second test accepts a short text that lies wholly within a longer wanted name. It is a
 * test of substrings, so a name that is part of another one matches both.
 */
function bearsName(card: HandCard, wanted: string): boolean {
  const { name, label, displayName, id, actionId, cardId } = getDuelActionEntry(card);
  const text = [name, label, displayName, id, actionId, cardId].filter(Boolean).join(' ');
  return text.includes(wanted) || wanted.includes(text);
}
