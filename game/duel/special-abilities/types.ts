// Rules of single characters that live in data: `data/battle/special-abilities.json`. An ability hooks into moments
// of the duel; where all its conditions hold, its operations run.
import type { JsonRecord } from '../../base/json.ts';
import type { CounterBattle } from '../counters/state.ts';
import type {
  BattlefieldUnit,
  BlimmerathProxyState,
  CounterState,
  DuelAction,
  DuelResource,
  DuelSide,
  PerSide,
  SpecialRuntimeRoot,
} from '../types.ts';

/** The moments at which the duel asks. */
export const SPECIAL_ENTRY_POINTS = [
  'availability',
  'counter',
  'unlock',
  'afterCardResolved',
  'damageModifier',
  'evasionModifier',
  'specialCounter',
  'turnStart',
  'turnEnd',
  'summonDefeated',
  'defenseModifier',
  'handSeal',
  'frameShield',
] as const;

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

/** What the rules need of a battle. */
export type SpecialBattle = CounterBattle & {
  special?: SpecialRuntimeRoot;
  battlefieldUnits?: BattlefieldUnit[];
  blimmerathProxy?: PerSide<BlimmerathProxyState>;
};

export type SpecialFighter = Partial<DuelResource>;

/** What a moment of the duel hands over. */
export interface SpecialEntryContext {
  abilities?: unknown;
  battle: SpecialBattle;
  side?: DuelSide | undefined;
  actor?: SpecialFighter | null | undefined;
  opponent?: SpecialFighter | null | undefined;
  /** The action in question; callers give the same record as `card`. */
  action?: DuelAction | null | undefined;
  card?: DuelAction | null | undefined;
  opponentAction?: DuelAction | null | undefined;
  opponentCard?: DuelAction | null | undefined;
  evasion?: Partial<EvasionScales> | null | undefined;
  /** Filled in from the action when absent. */
  evasionProfile?: string | undefined;
  damage?: number | undefined;
  turn?: number | undefined;
  playedCardIds?: readonly unknown[] | undefined;
  selectedCardIds?: readonly unknown[] | undefined;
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
  defeatedEffect?: { ownerHpZero: boolean; deactivateProxy: boolean; removeStatuses: unknown[] };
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
