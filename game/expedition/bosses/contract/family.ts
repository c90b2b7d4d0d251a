// What makes one staged boss differ from the next. `machine.ts` plays such a table.
import type { JsonRecord } from '../../../base/json.ts';
import type { Shape } from '../../../base/shape.ts';
import type { DuelBattle, SelectedHandEntry } from '../../../duel/types.ts';
import type { VelinActivityContext } from '../../battle/types.ts';
import type { TacticDeck } from './tactics.ts';
import type { BossIntent, ResponseTier, Scene, SceneState, SelectionGrade, StagedMechanic } from './types.ts';
import type { WindowScale, WindowStatuses } from './window.ts';

export interface SceneFamily<Mechanic extends StagedMechanic, State extends SceneState> {
  /** Begins its entries in the battle's `operations`. */
  word: string;
  deck: TacticDeck;
  /** Made by `mechanicReader`. */
  getMechanic(battle: DuelBattle): Mechanic | null;

  state: {
    /** `newSceneState` with the family's meters. */
    create(mechanic: Mechanic): State;
    shape: Shape<State>;
    get(context: VelinActivityContext): State | undefined;
    set(context: VelinActivityContext, state: State): void;
  };
  historyLength: number;

  /** Where not the turn decides the stage, and the stage's id does not begin the round key. */
  stageOf?(mechanic: Mechanic, context: VelinActivityContext): Mechanic['stages'][number];
  keyOf?(scene: Scene<Mechanic, State>): string;

  /** After every step: keeps the meters in bounds and writes the scene's statuses. */
  show(scene: Scene<Mechanic, State>): void;
  /** A new turn has its intent. */
  beginTurn?(scene: Scene<Mechanic, State>): void;
  /** What the boss plays for its intent. Nothing leaves the planner's cards. */
  enemyCards?(
    scene: Scene<Mechanic, State>,
    intent: BossIntent,
    planned: SelectedHandEntry[],
  ): SelectedHandEntry[];

  window: WindowStatuses & {
    /** `percent` is by how much the damage changes, up or down. */
    label(tier: ResponseTier, intentLabel: string, percent: number): string;
    /** In place of `scaleOfTier`. */
    scale?(scene: Scene<Mechanic, State>, tier: ResponseTier): WindowScale;
  };
  /** What follows the key in the answer's operation, in place of grade and expected tactic. */
  markAnswer?(grade: SelectionGrade): string;

  /** Moves the meters. The counters of grades and rounds already hold this turn. */
  count(scene: Scene<Mechanic, State>, tier: ResponseTier): CountedTurn;
  /** The turn is counted: the place for the scene's ends, and for saving. */
  afterTurn(scene: Scene<Mechanic, State>): void;
  /**
   * At every end check. In the middle of a round the duel already counts the turn as played, while its answer is
   * not: whatever judges the whole fight waits as long as `isTurnUnderWay`.
   */
  evaluate(scene: Scene<Mechanic, State>): void;
}

export interface CountedTurn {
  messages: string[];
  /** Of the log's entry. */
  title: string;
  delta: JsonRecord;
  /** The family's fields of the history entry. */
  meters: JsonRecord;
  /** What follows the key in the turn's operation. */
  mark: string;
}
