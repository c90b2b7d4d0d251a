// The duel knows no boss. The expedition, the gauntlet and whatever else scripts a battle join this list, and the
// rules ask its members in order at the places named below. A scenario is asked in every battle, and stays silent
// in those that are not its own.
import type { DuelStart } from './battle/start.ts';
import type {
  BossMechanicDamageScale,
  CharacterTarget,
  DamageAdjustment,
  DamageLimit,
  DuelAction,
  DuelActionResult,
  DuelBattle,
  DuelResource,
  DuelRoundEvent,
  DuelSide,
  EvasionQuestion,
  EvasionResult,
  HandBatchResult,
  HandCard,
  RoundCards,
  RoundResults,
  SelectedHandEntry,
  Verdict,
} from './types.ts';

/**
 * Every member is optional. A scenario may replace a fighter, a resource or the `activityContext` in the middle of
 * a battle, so no rule holds on to one of them across an end check.
 */
export interface DuelScenario {
  // At the start

  /** The resources stand, and no card is dealt yet. */
  setUp?(battle: DuelBattle, start: DuelStart): void;

  // While the player chooses

  /** The left side's hands are laid out, and cards may join them. This happens several times a turn. */
  prepareTurn?(battle: DuelBattle): void;
  /** May refuse a card before the hand is asked. */
  gateCard?(battle: DuelBattle, card: HandCard): Verdict | undefined;
  /** Whether the scene has lent the player this card: then no fighter's rules say that it is not his. */
  lendsCard?(battle: DuelBattle, card: HandCard): boolean | undefined;
  /** Whether that fighter can still open his domain, where it is the scene that says so. */
  canExpand?(battle: DuelBattle, fighter: DuelResource): boolean | undefined;
  /** What this opponent's body bears is a riddle: cards show what they do to an ordinary one. */
  hidesBody?(battle: DuelBattle, opponent: DuelResource): boolean | undefined;
  /** What the player may aim this card at. */
  targets?(battle: DuelBattle, card: HandCard): readonly ScenarioTarget[] | undefined;

  // During a round

  /** Answers true when it has settled something in the round's place. The same turn is then still to be played. */
  replaceRound?(battle: DuelBattle): boolean | undefined;
  /** Three chances to decide what the right side plays. An empty answer changes nothing. */
  opponentCards?: {
    /** In place of the proxy and the planner, who are then not asked. */
    script?(battle: DuelBattle): SelectedHandEntry[] | undefined;
    /** Before the cards are logged. */
    align?(battle: DuelBattle, cards: SelectedHandEntry[]): SelectedHandEntry[] | undefined;
    /** After they are logged, and knowing the left side's cards. */
    answer?(battle: DuelBattle, cards: RoundCards): SelectedHandEntry[] | undefined;
  };
  /** Both sides' guards are up, and it is not yet known who acts first. */
  beforeHands?(battle: DuelBattle, cards: RoundCards): void;
  /** Must call `play` once and answer its result. Only then is it asked whether the hand ended the duel. */
  aroundHand?(
    battle: DuelBattle,
    hand: { side: DuelSide; cards: SelectedHandEntry[] },
    play: () => HandBatchResult,
  ): HandBatchResult;
  /**
   * Both hands are over; not asked where the round stops at the player's own. Answers true when the scene has
   * changed: the round then ends without an event, and the same turn gets a new hand.
   */
  afterHands?(battle: DuelBattle, cards: RoundCards, results: RoundResults): boolean | undefined;
  /**
   * Asked before the draw with a neutral event, which an answer makes the only one; and again for the log, when the
   * round is counted.
   */
  presentEvent?(
    battle: DuelBattle,
    event: Pick<DuelRoundEvent, 'actor' | 'kind'>,
  ): Partial<Pick<DuelRoundEvent, 'label' | 'detail'>> | undefined;
  /** The event and the upkeep are over, and the end check is still to come. */
  afterRound?(battle: DuelBattle): void;

  // Inside a card

  /** Decides in the roll's place whether an attack hits. */
  overrideEvasion?(
    battle: DuelBattle,
    attacker: DuelResource,
    defender: DuelResource,
    attack: EvasionQuestion,
  ): EvasionResult | undefined;
  /** Asked before a character loses HP, behind its shields. An instant kill asks for all its HP. */
  limitDamage?(
    amount: number,
    resource: DuelResource,
    battle: DuelBattle,
    packet: { targetSide: CharacterTarget['side']; source: string },
  ): DamageLimit | undefined;

  /** A factor on a blow, such as what a boss has adapted to. The blow of a summoned unit has no card. */
  scaleDamage?(
    action: DuelAction | undefined,
    actor: DuelResource,
    opponent: DuelResource,
    battle: DuelBattle,
  ): BossMechanicDamageScale | undefined;
  /** Has the last word on a card's blow before the defender's scales. If it throws, the blow goes on as it was. */
  adjustDamage?(
    action: DuelAction,
    actor: DuelResource,
    opponent: DuelResource,
    battle: DuelBattle,
    damage: number,
  ): DamageAdjustment | undefined;
  /** A card has been played to its end, hit or miss, and is not in the log yet. */
  recordHit?(
    action: DuelAction,
    actor: DuelResource,
    opponent: DuelResource,
    result: DuelActionResult,
    battle: DuelBattle,
  ): void;
  /** The script of a domain has taken that much HP. */
  noteDomainHit?(battle: DuelBattle, action: DuelAction, damage: number): void;

  // At the end

  /** At every end check of a battle that has an `activityContext`. An end that is declared here counts at once. */
  progressed?(battle: DuelBattle): void;
  /** The last moment to keep a fighter standing, before the domains of the fallen close. */
  holdEnd?(battle: DuelBattle): void;
  /** Answers true when somebody else has taken the field. No verdict is taken, and the round stops. */
  takeOver?(battle: DuelBattle): boolean | undefined;
  /** Once, when the verdict stands. */
  ended?(battle: DuelBattle): void;
}

export interface ScenarioTarget {
  id: string;
  label: string;
  /** A copy of the card that is meant for this target. */
  aim(card: HandCard): HandCard;
}

const scenarios: DuelScenario[] = [];

/** Answers the step that takes the scenario off the list again. */
export function addDuelScenario(scenario: DuelScenario): () => void {
  scenarios.push(scenario);
  return () => {
    const place = scenarios.indexOf(scenario);
    if (place >= 0) scenarios.splice(place, 1);
  };
}

export function tellScenarios(tell: (scenario: DuelScenario) => void): void {
  for (const scenario of scenarios) tell(scenario);
}

/** The first answer that is given; those behind it are not asked. */
export function askScenarios<Answer>(
  ask: (scenario: DuelScenario) => Answer | null | undefined,
): Answer | undefined {
  for (const scenario of scenarios) {
    const answer = ask(scenario);
    if (answer !== undefined && answer !== null) return answer;
  }
  return undefined;
}

/** Each scenario gets what the one before it answered; without an answer the value passes on as it is. */
export function passThroughScenarios<Value>(
  value: Value,
  change: (scenario: DuelScenario, value: Value) => Value | null | undefined,
): Value {
  return scenarios.reduce((passed, scenario) => change(scenario, passed) ?? passed, value);
}
