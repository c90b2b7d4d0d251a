// One turn at the tower, whichever scene is on: it is shown, answered before the hands, and counted after them.
// Every step may be asked twice, and then changes nothing.
import { copyJson, keysOf, pickFields } from '../../../base/json.ts';
import { appendLimited } from '../../../base/lists.ts';
import { getDuelActionEntry } from '../../../duel/hand-card.ts';
import type { SelectedHandEntry } from '../../../duel/types.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { recordSceneLog, removeVelinStatuses, showSceneStatus } from '../contract/battle.ts';
import { labelOfCard } from '../contract/grading.ts';
import { getTacticId, isTacticCard } from '../contract/tactics.ts';
import { openResponseWindow } from '../contract/window.ts';
import { injectTowerBossTacticalCards, TOWER_DECK } from './cards.ts';
import { HUNT_WINDOW, huntRules, takeCursedEnergy } from './hunt.ts';
import { puzzleRules, sampleHits } from './inverse.ts';
import { getTowerBossMechanic } from './mechanic.ts';
import { replaceTailGrannyWithGorvash } from './phase-switch.ts';
import { GRANDSON_GUARD, holdSeanceFrontlineUntilRitualCompletes, ritualRules } from './ritual.ts';
import { lookAtTower, type TowerRules, type TowerScene } from './scene.ts';
import { blankTowerTurn, METER_SHAPES, newTowerState, type TowerResponseWindow } from './state.ts';

/**
 * Carries one tower turn through three steps that share the state on the scene: preparation draws
 * up the boss's intents, resolution stores the answers found in the chosen cards, and completion
 * counts them and writes the history. Resolution prepares the turn first, and completion resolves
 * it if that has not been done. The turn numbers in roundPrepared, responseRound and roundResolved
 * tell which of this is still due. Rules that differ from scene to scene come from rulesOf, so the
 * steps themselves stay the same.
 */
type Cards = readonly SelectedHandEntry[];

const HISTORY_LENGTH = 24;

/** Makes the state where there is none, and shows it. Null in another boss's battle. */
export function openTower(battle: VelinBattle): TowerScene | null {
  const mechanic = getTowerBossMechanic(battle);
  const context = battle.activityContext;
  // A state with another id is replaced too, so the meters of one boss do not run on into the
  // next. With the same id the object is kept, which lets each step open the tower again.
  if (mechanic && context.towerInteraction?.id !== mechanic.id)
    context.towerInteraction = newTowerState(mechanic);
  const scene = lookAtTower(battle);
  if (!scene) return null;
  scene.state.phase = context.phase;
  updateTowerBossStatuses(scene);
  return scene;
}

export function prepareTowerTurn(battle: VelinBattle): TowerScene | null {
  // A resolved battle stops here, before openTower could touch its state or statuses.
  const scene = battle.resolved ? null : openTower(battle);
  if (!scene) return null;
  const { state, turn } = scene;
  const rules = rulesOf(scene);
  // On a second call in the same turn the blank below must not run again, or it would wipe answers
  // already stored. An empty list of intents counts as not prepared.
  if (state.roundPrepared !== turn || state.publicIntents.length === 0) {
    const publicIntents = copyJson(rules.intents().filter((intent) => intent !== undefined));
    // The blank comes first, so that the turn number and the intents are written over it.
    Object.assign(state, blankTowerTurn(), { roundPrepared: turn, publicIntents });
  }
  injectTowerBossTacticalCards(scene, rules.tactics());
  // openTower has shown the statuses before this turn's intents were drawn up; this second showing
  // brings in the new moves.
  updateTowerBossStatuses(scene);
  return scene;
}

/** One card may give several answers. */
export function classifyTowerSelections(scene: TowerScene, cards: Cards) {
  const { answersOf } = rulesOf(scene);
  // A tactic card answers with its own id alone; other cards are put to the scene's answersOf, and
  // give nothing where it has none. The ids become keys, so repeats fall together: a, b, a ends as
  // a and b.
  const answers = cards.flatMap((card) =>
    isTacticCard(TOWER_DECK, card)
      ? [getTacticId(TOWER_DECK, card)]
      : (answersOf?.(getDuelActionEntry(card)) ?? []),
  );
  return {
    responses: Object.fromEntries(answers.map((id) => [id, true])),
    labels: cards.map((card) => labelOfCard(card)),
    inverse: scene.kind === 'klothwin' ? sampleHits(scene.stage, cards) : null,
  };
}

/**
 * Takes the answers before the round is fought. Once they are stored under this turn,
 * completeTowerBossInteractionRound counts from the state and no longer looks at the cards handed
 * to it.
 */
export function resolveTowerBossInteractionSelections(battle: VelinBattle, cards: Cards) {
  const scene = prepareTowerTurn(battle);
  if (!scene) return null;
  const { state, turn } = scene;
  const classified = classifyTowerSelections(scene, cards);
  // The state gets the copy and the caller the first object, so a change to one does not reach the
  // other.
  const { responses, labels, inverse } = copyJson(classified);
  Object.assign(state, { responseRound: turn, responses, selectedLabels: labels, inverseSelection: inverse });
  // The window rules are given only the scene, so the answers have to be in the state by now.
  state.responseWindow = applyTowerBossResponseWindow(scene);
  battle.operations.push(`tower-response:${turn}:${keysOf(responses).join('+') || 'none'}`);
  return { turn, ...classified, responseWindow: state.responseWindow, interaction: state };
}

export function completeTowerBossInteractionRound(battle: VelinBattle, cards: Cards) {
  const scene = battle.resolved ? null : openTower(battle);
  if (!scene) return null;
  const { state: interaction, turn } = scene;
  // Asked before the turn number, because after a switch the state may be a new one whose
  // roundResolved does not know that this round was counted.
  if (battle.towerPhaseTransitionedThisRound)
    return { duplicate: true, phaseTransitioned: true, interaction };
  if (interaction.roundResolved >= turn) return { duplicate: true, turn, interaction };
  if (interaction.responseRound !== turn) resolveTowerBossInteractionSelections(battle, cards);

  const { responses } = interaction;
  // The order matters: recordTurn needs these messages and copies the meters as they stand after
  // the count, and the switch waits until the turn is recorded under its old phase.
  const messages = rulesOf(scene).count();
  recordTurn(scene, messages);
  if (scene.kind === 'pivrenna' && interaction.phaseTransitionReady) replaceTailGrannyWithGorvash(scene);
  openTower(battle);
  return { turn, interaction, responses, messages };
}

/** A fallen player is the duel's own matter. */
export function evaluateTower(battle: VelinBattle): void {
  const scene = battle.resourceState.p1.hp > 0 ? openTower(battle) : null;
  if (scene?.kind !== 'pivrenna') return;
  // Comes before the state is read, so the check below sees whatever the hold has changed.
  holdSeanceFrontlineUntilRitualCompletes(scene);
  // A turn that is being played makes the switch itself, when it is counted.
  const { phaseTransitionReady, responseRound, roundResolved } = scene.state;
  // With responseRound 5 and roundResolved 4, turn 5 is answered but not counted, and the switch
  // is left to its completion. With 5 and 5 it is made here.
  if (!phaseTransitionReady || responseRound > roundResolved) return;
  replaceTailGrannyWithGorvash(scene);
  // No round was counted with this switch. Left up, the flag would make the next completion return
  // as a duplicate.
  battle.towerPhaseTransitionedThisRound = false;
  openTower(battle);
}

function rulesOf(scene: TowerScene): TowerRules {
  if (scene.kind === 'klothwin') return puzzleRules(scene);
  return scene.kind === 'pivrenna' ? ritualRules(scene) : huntRules(scene);
}

function updateTowerBossStatuses(scene: TowerScene): void {
  const boss = scene.battle.resourceState.p2;
  const isHunting = scene.kind === 'gorvash';
  if (isHunting) takeCursedEnergy(boss);
  const { label, value } = rulesOf(scene).status();
  const moves = scene.state.publicIntents.map((intent) => intent.label).filter(Boolean);
  showSceneStatus(boss, 'towerGorvashZeroCe', '机制状态', isHunting && '咒力：无｜徒手', 0);
  showSceneStatus(boss, 'towerBossScene', '场景目标', label, value);
  showSceneStatus(
    boss,
    'towerBossIntent',
    '危险意图',
    moves.length > 0 && `本回合动向：${moves.join(' / ')}`,
  );
}

function applyTowerBossResponseWindow(scene: TowerScene): TowerResponseWindow | null {
  const { battle, state, turn } = scene;
  // The round of the switch has no upkeep, so the guard against the grandson would still be up.
  removeVelinStatuses(battle.resourceState.p1, [GRANDSON_GUARD, ...Object.values(HUNT_WINDOW)]);
  const opened = rulesOf(scene).window?.();
  if (!opened) return null;
  // The label goes only to the status; the stored window does without it.
  const { label, ...window } = opened;
  const { statusId, answered, incomingHpScale } = window;
  if (statusId) {
    // Both ids passed below are the same status, so the tier alone tells an answered move from a
    // missed one.
    const responseTier = answered ? 'best' : 'miss';
    openResponseWindow(
      battle,
      { guardId: statusId, missedId: statusId },
      { responseTier, incomingHpScale, label },
    );
  }
  return { turn, phase: state.phase, ...window };
}

function recordTurn({ battle, state, turn }: TowerScene, messages: string[]): void {
  const { phase, ritualProgress, huntLock, deductionClues, anchorOpenings } = state;
  const entry = {
    turn,
    phase,
    publicIntentIds: state.publicIntents.map(({ id }) => id),
    responses: { ...state.responses },
    ...pickFields(state, keysOf(METER_SHAPES)),
    messages,
  };
  // From here on a repeated completion of this turn is turned away.
  state.roundResolved = turn;
  state.history = appendLimited(state.history, entry, HISTORY_LENGTH);
  recordSceneLog(battle, {
    round: turn,
    title: '这一轮的战况',
    detail: messages.join('；') || '双方都在等对方先露出破绽。',
    delta: { ritualProgress, huntLock, deductionClues, anchorOpenings },
  });
  battle.operations.push(
    `tower-scene:${turn}:phase:${phase}:ritual:${ritualProgress}:hunt:${huntLock}:clues:${deductionClues}:anchor:${anchorOpenings}`,
  );
}
