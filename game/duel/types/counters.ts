// The stocks that techniques build and spend.
import type { PerSide } from '../types.ts';

/** All counters of a battle: by side, namespace and counter id. */
export interface CounterState {
  schema: 'vesk-duel-counter-state-v1';
  version: 4;
  sides: PerSide<Record<string, Record<string, CounterEntry>>>;
}

export interface CounterEntry {
  id: string;
  /** Label, bounds, format and visibility are those of the counter's definition. */
  label: string;
  value: number;
  min: number;
  max: number;
  format: string;
  visible: boolean;
  roundScoped: boolean;
  /** Rounds as the battle counts them: of its last restart and of its last change. */
  round: number;
  updatedRound: number;
  /** First and last round in which the value counts; 0 is open. */
  activationRound: number;
  expiresRound: number;
  /** Who wrote it last. */
  source: string;
}
