// Rules of single characters that live in data: `data/battle/special-abilities.json`. An ability hooks into moments
// of the duel; where all its conditions hold, its operations run.
import type { JsonRecord } from '../../base/json.ts';
import type { CounterState, DuelAction, DuelBattle, DuelResource, DuelSide } from '../types.ts';

/** The moments that an ability may name. */
export const SPECIAL_ENTRY_POINTS = [
  // At these six the duel asks.
  'availability',
  'counter',
  'afterCardResolved',
  'damageModifier',
  'evasionModifier',
  'summonDefeated',
  // At these it never does, so what the shipped abilities say of some of them does not happen.
  'unlock',
  'specialCounter',
  'turnStart',
  'turnEnd',
  'defenseModifier',
  'handSeal',
  'frameShield',
] as const;
export type SpecialEntryPoint = (typeof SPECIAL_ENTRY_POINTS)[number];

export interface SpecialAbilitiesDocument extends JsonRecord {
  schema: 'vesk-battle-special-abilities-v1';
  version: string;
  notes?: string;
  abilities: SpecialAbility[];
}

export interface SpecialAbility {
  id: string;
  /** Read by players as the reason of a refusal that gives none itself. */
  label?: string;
  description?: string;
  /** Who has the ability: everybody when there are none. */
  ownerTags?: string[];
  /** A hint for planners; nothing reads it yet. */
  planner?: JsonRecord;
  entries: SpecialAbilityEntry[];
}

export interface SpecialAbilityEntry {
  entry: string;
  /** For the reader of the document. */
  timing?: string;
  when: SpecialCondition[];
  ops: SpecialOp[];
}

/** One test, named by its key; the tests stand in `conditions.ts`. */
export type SpecialCondition = JsonRecord;
/** One change, named by its `op`; the operations stand in `operations.ts`. */
export type SpecialOp = JsonRecord;

/** What a moment of the duel hands over. */
export interface SpecialEntryContext {
  abilities: readonly SpecialAbility[] | undefined;
  battle: DuelBattle;
  side?: DuelSide | undefined;
  actor?: DuelResource | undefined;
  opponent?: DuelResource | undefined;
  /** The action in question; callers give the same record as `card`. */
  action?: DuelAction | undefined;
  card?: DuelAction | undefined;
  opponentAction?: DuelAction | undefined;
  opponentCard?: DuelAction | undefined;
  evasion?: Partial<EvasionScales> | undefined;
  /** The accuracy profile of the attack. */
  evasionProfile?: string | undefined;
  damage?: number | undefined;
  turn?: number | undefined;
  playedCardIds?: readonly string[] | undefined;
  selectedCardIds?: readonly string[] | undefined;
}

export interface EvasionScales {
  damageScale: number;
  ceScale: number;
  stabilityScale: number;
  reasonId?: string;
}

/** What came of it; each moment reads the fields that are its own. */
export interface SpecialEntryResult {
  entry: string;
  operations: SpecialOperationRecord[];
  /** An ability stands here once for each of its entries that ran. */
  matchedAbilities: string[];
  availability?: { available: false; reason: string; reasonId: string; abilityId: string };
  damage?: ScaledDamage;
  evasion?: Partial<EvasionScales>;
  defenseModifier?: { damageScale: number; reason?: string };
  defeatedEffect?: { ownerHpZero: boolean; deactivateProxy: boolean; removeStatuses: string[] };
  handSeal?: { targetSide: DuelSide | null; sealedCards: unknown[]; rounds: number; count: number };
  frameShield?: { reflectTrueDamageRatio: number };
  counterState?: CounterState;
  counterConsumption?: {
    namespace: string;
    counterId: string;
    ok: boolean;
    before: number;
    after: number;
    consumed: number;
    requested: number;
  };
  /** Of the operation under way. */
  lastCounterChange?: (ValueChange & { namespace: string; counterId: string }) | null;
  lastStatusChange?: (ValueChange & { statusId: string }) | null;
}

export interface ValueChange {
  before: number;
  after: number;
}

export type ScaledDamage = ValueChange & { multiplier: number } & (
    | { namespace: string; counterId: string; counterValue: number; consumed: number }
    | { statusId: string; statusValue: number; consumed: boolean }
  );

export interface SpecialOperationRecord {
  abilityId: string;
  entry: string;
  op: string;
  target: unknown;
  cardId: unknown;
  namespace: unknown;
  counterId: unknown;
  setValue?: number;
  statusId: unknown;
  valueBefore?: number;
  valueAfter?: number;
  reasonId: unknown;
}
