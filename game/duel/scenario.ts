// The duel knows no boss. The expedition, the gauntlet and whatever else scripts a battle join this list, and the
// rules ask its members in order at the places named below. A scenario is asked in every battle, and stays silent
// in those that are not its own.
import type {
  BossMechanicDamageScale,
  CharacterTarget,
  DamageAdjustment,
  DamageLimit,
  DuelAction,
  DuelActionResult,
  DuelBattle,
  DuelResource,
  EvasionQuestion,
  EvasionResult,
} from './types.ts';

/**
 * Every member is optional. A scenario may replace a fighter, a resource or the `activityContext` in the middle of
 * a battle, so no rule holds on to one of them across an end check.
 */
export interface DuelScenario {
  // At the start

  /** The resources stand, and no card is dealt yet. */
  setUp?(battle: DuelBattle): void;

  // While the player chooses

  // During a round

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
