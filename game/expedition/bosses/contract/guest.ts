// The battles in which the player is lent a guest, and the story has fixed the result. They announce no intent and
// lend no cards, and they count their own rounds, which a closed page forgets.
import { type JsonRecord, recordsOf } from '../../../base/json.ts';
import { getActionId } from '../../../duel/hand-card.ts';
import type { DuelBattle, HandCard, SelectedHandEntry } from '../../../duel/types.ts';
import { isVelinBattle } from '../../battle/scene.ts';
import type { VelinActivityContext, VelinBattle } from '../../battle/types.ts';
import { withDefaults } from '../../document/fields.ts';
import { isSceneOver } from './battle.ts';
import { takeEnemyCards } from './enemy.ts';
import { labelOfCard } from './grading.ts';
import { readNumbers } from './mechanic.ts';
import type { BossStage } from './types.ts';

export type GuestStage = Pick<
  BossStage,
  'id' | 'roundStart' | 'roundEnd' | 'sceneLabel' | 'displayName' | 'publicRule'
>;

export interface GuestMechanic {
  id: string;
  stages: readonly [GuestStage, ...GuestStage[]];
}

export interface GuestSelection {
  ids: string[];
  labels: string[];
}

export interface GuestState<Selection extends GuestSelection = GuestSelection> {
  schema: string;
  id: string;
  stageId: string;
  stageLabel: string;
  /** Completed ones. */
  totalRounds: number;
  roundPreparedKey: string;
  roundResolvedKey: string;
  selectedIds: string[];
  selectedLabels: string[];
  /** Between the laying open of the cards and the counting of their round. */
  pendingSelectionResult: Selection | null;
}

/** The fight as it stands in the round under way. */
export interface GuestScene<Mechanic = GuestMechanic, State = GuestState> {
  battle: VelinBattle;
  mechanic: Mechanic;
  state: State;
  round: number;
  stage: GuestStage;
  key: string;
}

export interface GuestFamily<Mechanic, State> {
  getMechanic(battle: DuelBattle): Mechanic | null;
  findState(context: VelinActivityContext): State | undefined;
  /** Puts a fresh state into the context. */
  begin(context: VelinActivityContext, mechanic: Mechanic): void;
  showStatuses(scene: GuestScene<Mechanic, State>): void;
  /** Once a round, when it is first prepared. */
  beginRound(scene: GuestScene<Mechanic, State>): void;
}

/** Each step answers null in another boss's battle. */
export function createGuestRounds<Mechanic extends GuestMechanic, State extends GuestState>(
  family: GuestFamily<Mechanic, State>,
) {
  type Scene = GuestScene<Mechanic, State>;

  /** Changes nothing, and makes no state. */
  function look(battle: DuelBattle): Scene | null {
    const mechanic = family.getMechanic(battle);
    if (!mechanic || !isVelinBattle(battle)) return null;
    const state = family.findState(battle.activityContext);
    if (state?.id !== mechanic.id) return null;
    const round = state.totalRounds + 1;
    const stage = stageOfRound(mechanic, round);
    return { battle, mechanic, state, round, stage, key: `${stage.id || 'unknown'}:${round}` };
  }

  /** With a state, and with stage and statuses up to date. */
  function open(battle: DuelBattle): Scene | null {
    const mechanic = family.getMechanic(battle);
    if (!mechanic || !isVelinBattle(battle)) return null;
    const context = battle.activityContext;
    if (family.findState(context)?.id !== mechanic.id) family.begin(context, mechanic);
    context.disableFateHandoff = true;
    battle.preferSpecialEndCondition = true;
    const scene = look(battle);
    if (!scene) return null;
    scene.state.stageId = scene.stage.id;
    scene.state.stageLabel = scene.stage.displayName;
    family.showStatuses(scene);
    return scene;
  }

  /** Null too once the end is declared. */
  function openUnended(battle: DuelBattle): Scene | null {
    const scene = open(battle);
    return scene && !isSceneOver(scene.battle) ? scene : null;
  }

  function prepare(battle: DuelBattle): Scene | null {
    const scene = openUnended(battle);
    if (scene && scene.state.roundPreparedKey !== scene.key) {
      scene.state.roundPreparedKey = scene.key;
      noteSelection(scene.state, null);
      family.beginRound(scene);
    }
    return scene;
  }

  return { look, open, openUnended, prepare };
}

export function readGuestStages(written: JsonRecord): GuestStage[] {
  return recordsOf(written.stages).map((stage) => {
    const { roundStart } = readNumbers(stage, { roundStart: 1 });
    return {
      ...withDefaults(stage, { id: '', sceneLabel: '', displayName: '', publicRule: '' }),
      ...readNumbers(stage, { roundStart, roundEnd: roundStart }),
    };
  });
}

export function newGuestState(schema: string, id: string): GuestState<never> {
  return {
    schema,
    id,
    stageId: '',
    stageLabel: '',
    totalRounds: 0,
    roundPreparedKey: '',
    roundResolvedKey: '',
    selectedIds: [],
    selectedLabels: [],
    pendingSelectionResult: null,
  };
}

export function nameSelection(cards: readonly SelectedHandEntry[]): GuestSelection {
  return { ids: cards.map(getActionId).filter(Boolean), labels: cards.map(labelOfCard) };
}

export function noteSelection<Selection extends GuestSelection>(
  state: GuestState<Selection>,
  selection: Selection | null,
): void {
  state.selectedIds = [...(selection?.ids ?? [])];
  state.selectedLabels = [...(selection?.labels ?? [])];
  state.pendingSelectionResult = selection;
}

/** The last round is counted, and the next has not been prepared. */
export function isRoundCounted({ roundResolvedKey, roundPreparedKey }: GuestState): boolean {
  return roundResolvedKey !== '' && roundResolvedKey === roundPreparedKey;
}

export function countRound({ state, key }: GuestScene): void {
  state.totalRounds += 1;
  state.roundResolvedKey = key;
  state.pendingSelectionResult = null;
}

/** One card or none: the first that fits among those the enemy has planned, else among those he could play. */
export function firstEnemyCard(
  battle: DuelBattle,
  planned: readonly SelectedHandEntry[],
  fits: (card: HandCard | SelectedHandEntry) => boolean,
): SelectedHandEntry[] {
  const found = planned.find(fits);
  return found ? [found] : takeEnemyCards(battle, ['any'], fits);
}

function stageOfRound({ stages }: GuestMechanic, round: number): GuestStage {
  const found = stages.find(({ roundStart, roundEnd }) => roundStart <= round && round <= roundEnd);
  return found ?? stages.at(-1) ?? stages[0];
}
