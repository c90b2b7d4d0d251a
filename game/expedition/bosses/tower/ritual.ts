// The seance's first phase. 皮芙蕾娜 chants behind her grandson: the ritual can be delayed twice, and never stopped.
import { clamp } from '../../../base/numbers.ts';
import { includesAny } from '../../../base/text.ts';
import type { DuelAction } from '../../../duel/types.ts';
import { toPercent } from '../../battle/scene.ts';
import { entryOfTurn } from '../contract/battle.ts';
import { rewardAnswer } from '../contract/window.ts';
import { readTowerAction } from './cards.ts';
import type { RitualScene, TowerRules } from './scene.ts';

/**
 * Plays the ritual phase: it picks the intents to show, reads which answers an ordinary card
 * stands for, softens the incoming damage for the right answer, and moves the meters. The window
 * and the count both work from state.responses, so the answers must be recorded there first. When
 * progress reaches its goal, count only sets phaseTransitionReady; the change of enemy itself is
 * made in phase-switch.ts.
 */
export const GRANDSON_GUARD = 'towerGrandsonResponseGuard';

export function ritualRules(scene: RitualScene): TowerRules {
  const { stage, state, turn } = scene;
  const { pivrenna, grandson } = stage.intents;
  return {
    // The chanter's intent follows the ritual's progress and not the turn, so a delayed ritual
    // shows the same one again. Past the end of the list the last one stays.
    intents: () => [
      pivrenna[clamp(state.ritualProgress, 0, pivrenna.length - 1)],
      entryOfTurn(grandson, turn),
    ],
    tactics: () => stage.tacticalCards,
    answersOf,
    window: () => meetGrandson(scene),
    status: () => ({
      label: `降灵 ${state.ritualProgress}/${stage.ritual.maxProgress}｜咏唱被扰乱 ${state.ritualInterference}次｜护卫被逼退 ${state.vesselInstability}次`,
      value: state.ritualProgress,
    }),
    count: () => count(scene),
  };
}

/** Bringing the grandson down ends nothing: only the ritual ends this phase. */
export function holdSeanceFrontlineUntilRitualCompletes({ battle }: RitualScene): void {
  const grandson = battle.resourceState.p2;
  if (grandson.hp > 0) return;
  grandson.hp = 1;
  battle.actionUiMessage = '孙已经被逼退，但皮芙蕾娜的咏唱没有停。仪式仍在继续。';
}

/**
 * One card can stand for several answers. A control card with 束缚 in its text interrupts, and if it
 * also deals damage it suppresses the grandson too. With only 压制 it just suppresses him.
 */
function answersOf(action: DuelAction): string[] {
  const { category, text, damage, block } = readTowerAction(action);
  const controls =
    category.includes('control') || includesAny(text, ['控制', '打断', '束缚', '压制', '反制']);
  const interrupts = controls && includesAny(text, ['打断', '咏唱', '束缚', '反制']);
  const attacks = damage > 0 || includesAny(category, ['attack', '攻击', '体术', '术式']);
  const defends = block > 0 || category.includes('defense') || includesAny(text, ['防御', '格挡', '护盾']);
  const steadies = category.includes('support') && includesAny(text, ['护', '稳定', '防', '要害']);
  return [
    interrupts && 'interrupt_chant',
    (attacks || (controls && !interrupts)) && 'suppress_grandson',
    (defends || steadies) && 'guard_vitals',
  ].filter((answer) => answer !== false);
}

/** Only the grandson strikes, so only the answer to him softens anything. */
function meetGrandson({ battle, stage, state }: RitualScene) {
  const { guardVitals, suppressGrandson } = stage.responseIncomingScale;
  const answers = [
    { id: 'guard_vitals', name: '守住要害', scale: guardVitals },
    { id: 'suppress_grandson', name: '逼退护卫', scale: suppressGrandson },
  ];
  // The first shown intent that one of these two answers counters is taken; intents with another
  // counter are passed over.
  const [wanted] = state.publicIntents.flatMap(({ counterId }) =>
    answers.filter(({ id }) => id === counterId),
  );
  // The expected answer is still named when the player missed it, but the damage stays at full
  // scale.
  if (!wanted || !state.responses[wanted.id])
    return { expected: wanted?.id ?? '', answered: false, incomingHpScale: 1, statusId: '', label: '' };
  // The label uses the returned scale, not the document's, so that it tells the reduction really
  // given.
  const incomingHpScale = rewardAnswer(battle, wanted.scale);
  return {
    expected: wanted.id,
    answered: true,
    incomingHpScale,
    statusId: GRANDSON_GUARD,
    label: `${wanted.name} · 本回合承伤-${toPercent(1 - incomingHpScale)}%`,
  };
}

function count(scene: RitualScene): string[] {
  const { stage, state } = scene;
  // Kept before chant runs, because chant raises the meter. The comparison below then tells
  // whether the chanting went on this turn.
  const progress = state.ritualProgress;
  const messages = [chant(scene)];
  if (state.responses.suppress_grandson) {
    state.vesselInstability = Math.min(state.vesselInstability + 1, stage.maxGrandsonPressure);
    const chanting = state.ritualProgress > progress ? '；背后的咏唱仍未停歇' : '';
    messages.push(`孙被震退，贴身的拳锋终于松开一道缝${chanting}`);
  }
  if (state.responses.guard_vitals) messages.push('你抢在拳锋落下前护住要害，硬生生撑过这一轮夹击');
  // The step may be larger than 1 and overshoot the goal, so equality would not do.
  if (state.ritualProgress >= stage.ritual.maxProgress) state.phaseTransitionReady = true;
  return messages;
}

function chant({ stage: { ritual }, state }: RitualScene): string {
  const isDisturbed = state.responses.interrupt_chant;
  // A delay is used up only while some are left. With a limit of 2, the first two interruptions
  // hold the progress still and a third no longer does.
  if (isDisturbed && state.ritualInterference < ritual.maxDelayRounds) {
    state.ritualInterference += 1;
    return '咏唱戛然而止。皮芙蕾娜踉跄退回孙的身后，仪式的脉搏停了一拍';
  }
  state.ritualProgress += ritual.progressPerUnansweredRound;
  return isDisturbed
    ? '干扰被孙挡在身前。皮芙蕾娜的咏唱没有停下'
    : '拳锋封住去路，皮芙蕾娜的咏唱仍在背后延续';
}
