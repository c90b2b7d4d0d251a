// Lets a test take part in a duel as a scenario does.
import { onTestFinished } from 'vitest';
import { addDuelScenario, type DuelScenario } from '../../../game/duel/scenario.ts';

/** The scenario is in force until the running test ends. */
export function withScenario(scenario: DuelScenario): void {
  onTestFinished(addDuelScenario(scenario));
}
