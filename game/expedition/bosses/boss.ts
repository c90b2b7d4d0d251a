// What a scripted boss may say about its battle. The night finds the boss by the encounter's mechanic and passes the
// duel's questions on to it, so a boss is asked in its own battles only.
//
// A boss keeps its state in a field that it declares into `VelinActivityContext`. What must outlast the battle goes
// through `carry`.
import type { Shape } from '../../base/shape.ts';
import type { DuelScenario } from '../../duel/scenario.ts';
import type {
  DuelAction,
  DuelCharacterCard,
  DuelResource,
  HandBatchResult,
  RoundCards,
  RoundResults,
  SelectedHandEntry,
} from '../../duel/types.ts';
import type { EnemyOrder } from '../battle/enemy-card.ts';
import type { CarriedBossState, PlayerCombatCarryover, VelinBattle } from '../battle/types.ts';
import type { BattleEnd, VictoryTelling } from '../encounter/types.ts';
import type { VelinLoginIdentity, VelinRun, VelinRunNode } from '../types.ts';

export interface Boss<
  Carried extends CarriedBossState = CarriedBossState,
  PlayerCarried extends PlayerCombatCarryover = PlayerCombatCarryover,
> {
  mechanicIds: readonly string[];

  // At the start

  /** In place of the card that the encounter's ranks would give. */
  enemyCard?(order: EnemyOrder): DuelCharacterCard | undefined;
  /** Both sides' resources are final, and nothing is carried over yet. */
  start?(battle: VelinBattle): void;

  // While the player chooses

  /** Several times a turn. A deal may drop tactic cards, so they are put in again each time. */
  prepareTurn?(battle: VelinBattle): void;
  gateCard?: Passed<'gateCard'>;
  lendsCard?: Passed<'lendsCard'>;
  canExpand?: Passed<'canExpand'>;
  hidesBody?: Passed<'hidesBody'>;
  targets?: Passed<'targets'>;

  // During a round

  /** What the boss plays in place of the planner's choice. An empty answer changes nothing. */
  opponentCards?(battle: VelinBattle, planned: SelectedHandEntry[]): SelectedHandEntry[] | undefined;
  beforeHands?(battle: VelinBattle, cards: RoundCards): void;
  /** Before it is asked whether that hand has ended the battle. */
  afterLeftHand?(battle: VelinBattle, cards: SelectedHandEntry[], result: HandBatchResult): void;
  /** Only when the player's hand was applied. True: the scene has changed, and the same turn gets a new hand. */
  afterHands?(battle: VelinBattle, cards: RoundCards, results: RoundResults): boolean | undefined;
  presentEvent?: Passed<'presentEvent'>;
  afterRound?(battle: VelinBattle): void;

  // Inside a card

  overrideEvasion?: Passed<'overrideEvasion'>;
  scaleDamage?(battle: VelinBattle, blow: Blow<DuelAction | undefined>): Answer<'scaleDamage'>;
  adjustDamage?(battle: VelinBattle, blow: Blow<DuelAction>, damage: number): Answer<'adjustDamage'>;
  noteDomainHit?: Passed<'noteDomainHit'>;

  // At the end check

  /**
   * In place of the encounter's `rule`, and also when the player is down. `run` is a copy of the stored one. Until
   * `setSpecialBattleEnd` is called the boss is held at 1 HP.
   */
  evaluate?(battle: VelinBattle, identity: VelinLoginIdentity, run: VelinRun): void;

  // From one battle to the next

  carry?: {
    /** What comes back from storage and does not fit is left out, and the boss begins anew. */
    shape: Shape<Carried>;
    capture(battle: VelinBattle): Carried;
    /** After `start`, and after HP, CE and damage budget are back. */
    restore(battle: VelinBattle, carried: Carried): void;
  };
  /** For a boss who saves the player's side too, in the run's `activeEncounter`. */
  playerCarry?: {
    shape: Shape<PlayerCarried>;
    restore(battle: VelinBattle, carried: PlayerCarried): void;
  };
  /** The turn under way is already counted, so whoever takes over does not play it again. */
  isTurnSettled?(battle: VelinBattle): boolean;

  // In the run

  /** The player has tapped the node of its encounter. True: the boss has taken it, and nothing else is started. */
  openNode?(identity: VelinLoginIdentity, run: VelinRun, node: VelinRunNode): Promise<boolean>;
  settle?: {
    /** After a win and before any dialog: the place for milestones. */
    record?(end: BattleEnd): void;
    /** Whoever won. A promise stands for the whole settlement, boon, saving and dialogs included. */
    instead?(end: BattleEnd): Promise<void> | undefined;
    /** In the ordinary victory, before the reward. Nothing is saved yet, so nothing is told here. */
    victory?(end: BattleEnd): VictoryTelling | undefined;
  };
}

export interface Blow<Action> {
  action: Action;
  actor: DuelResource;
  opponent: DuelResource;
}

type Question<Name extends keyof DuelScenario> = NonNullable<DuelScenario[Name]>;
type Answer<Name extends 'scaleDamage' | 'adjustDamage'> = ReturnType<Question<Name>>;
/** The duel's own question, about a battle of the night. */
type Passed<Name extends keyof DuelScenario> =
  Question<Name> extends (battle: VelinBattle, ...rest: infer Rest) => infer Result
    ? (battle: VelinBattle, ...rest: Rest) => Result
    : never;
