// The seance's second phase. 戈瓦什 has the grandson's body and no cursed energy; who lasts three turns has won.
import { includesAny } from '../../../base/text.ts';
import type { DuelAction, DuelResource } from '../../../duel/types.ts';
import { setSpecialBattleEnd, toPercent } from '../../battle/scene.ts';
import { entryOfTurn } from '../contract/battle.ts';
import { rewardAnswer } from '../contract/window.ts';
import { readTowerAction } from './cards.ts';
import type { HuntScene, TowerRules } from './scene.ts';

/**
 * Supplies the rules of the hunt phase: what a played card answers, how hard the next blow lands,
 * and when the player has lasted long enough. The announced intent names one counter, and
 * meetHunter checks it against the recorded responses. Counting the turn then loosens the lock if
 * it was met and adds a completed round in any case. Once enough rounds are done the battle ends
 * in the player's favour, with the lock choosing the words.
 */
export const HUNT_WINDOW = { guardId: 'towerGorvashCounterGuard', missedId: 'towerGorvashMissedIntent' };

/**
 * The rules are closures over one scene, so status, window and count read its state when they are
 * called, not when they are built.
 */
export function huntRules(scene: HuntScene): TowerRules {
  const { stage, state, turn } = scene;
  return {
    intents: () => [entryOfTurn(stage.intents, turn)],
    tactics: () => stage.tacticalCards,
    answersOf,
    window: () => meetHunter(scene),
    status: () => ({
      label: `${tellHuntLock(scene)}｜已撑过 ${state.phaseRoundsCompleted}/${stage.surviveRounds} 回合`,
      value: state.huntLock,
    }),
    count: () => count(scene),
  };
}

export function takeCursedEnergy(hunter: DuelResource): void {
  // The maximum goes to 0 as well as the amount, and the two flags have to agree with it.
  hunter.maxCe = 0;
  hunter.ce = 0;
  hunter.isZeroCe = true;
  hunter.hasCe = false;
}

function answersOf(action: DuelAction): string[] {
  const { category, text, block } = readTowerAction(action);
  // One card can give several answers: a defensive card whose text also speaks of moving both
  // braces and breaks the line.
  const braces =
    block > 0 || category.includes('defense') || includesAny(text, ['防御', '格挡', '护住', '卸力']);
  // The s flag lets the gap in the last pattern run across line breaks.
  const swerves = category.includes('control') || /移动|位移|打断追|改变.*线/s.test(text);
  const waits = category.includes('support') || includesAny(text, ['不追击', '克制', '观察', '稳住']);
  return [braces && 'brace_impact', swerves && 'break_pursuit_line', waits && 'refuse_pursuit'].filter(
    (answer) => answer !== false,
  );
}

function meetHunter({ battle, stage, state }: HuntScene) {
  const expected = state.publicIntents[0]?.counterId ?? '';
  // Without a published intent the expected id is empty; only a response stored as exactly true
  // counts as met.
  const answered = state.responses[expected] === true;
  const incomingHpScale = answered
    ? rewardAnswer(battle, stage.counterGuardIncomingScale)
    : stage.missedIntentIncomingScale;
  // The distance from 1 serves both labels: a scale of 0.75 reads as 25% less, and 1.2 as 20%
  // more.
  const percent = toPercent(Math.abs(1 - incomingHpScale));
  return {
    expected,
    answered,
    incomingHpScale,
    statusId: answered ? HUNT_WINDOW.guardId : HUNT_WINDOW.missedId,
    label: answered ? `看穿起手 · 本回合承伤-${percent}%` : `追击压迫 · 本回合承伤+${percent}%`,
  };
}

function tellHuntLock({ state: { huntLock, maxHuntLock } }: HuntScene): string {
  if (huntLock >= maxHuntLock) return '追击紧咬不放';
  return huntLock > 0 ? '追击已经松动' : '追击短暂断开';
}

function count(scene: HuntScene): string[] {
  const { stage, state } = scene;
  const { answered } = meetHunter(scene);
  // A miss leaves the lock as it is. From a lock of 3, three good answers in three turns bring it
  // to 0.
  if (answered) state.huntLock = Math.max(0, state.huntLock - 1);
  state.phaseRoundsCompleted += 1;
  // Checked after both the lock and the round are updated, so the answer of the last turn still
  // counts for the ending.
  if (state.phaseRoundsCompleted >= stage.surviveRounds) outlast(scene);
  return [
    answered
      ? `风压先一步擦过面门。你抢在“${state.publicIntents[0]?.label || '追击'}”贴身前护住要害，终于割断下一次追身`
      : '没有咒力，也没有预兆。等你看见人影时，戈瓦什已经切进防线',
  ];
}

function outlast({ battle, state }: HuntScene): void {
  const [reason, detail] =
    state.huntLock === 0
      ? [
          'velin_gorvash_body_overwrite_breaks_vessel',
          '你连续化解了三次杀招。就在下一击到来前，戈瓦什的肉体信息压过依代灵魂，转身袭向施术者。',
        ]
      : [
          'velin_survival_complete',
          '三轮攻势过去，你还站着。戈瓦什的肉体信息终于压过依代灵魂，转身袭向施术者。',
        ];
  setSpecialBattleEnd(battle, 'left', reason, detail);
}
