// The effects that authors write for their cards, and what they leave on a battle.
import type { JsonRecord } from '../../base/json.ts';
import type { AtomicTarget } from '../atomic-effects/tools.ts';

/** One effect that an author gave a card, in its canonical form; what it names may still be unknown. */
export interface AtomicEffect {
  schema: 'vesk.atomic-effect.v2';
  id: string;
  tool: string;
  trigger: string;
  target: AtomicTarget;
  /** All must hold; `AtomicCondition` records once the effect is valid. */
  when: unknown[];
  params: JsonRecord;
}

export interface AtomicCondition {
  /** What is compared: "self.ce", "opponent.hpRatio", "round", "counter" ... */
  source: string;
  /** ">=" when absent. */
  operator?: '>' | '>=' | '<' | '<=' | '==';
  threshold?: number;
  namespace?: string;
  counterId?: string;
}

export interface AtomicFields {}
