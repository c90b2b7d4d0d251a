// The records on which a duel is fought. One battle is one record, changed in place; every subject of the duel
// reads it and writes the fields that are its own. A battle's `round` counts the rounds played, so the turn
// being played is `round + 1`.
import type { JsonRecord } from '../base/json.ts';
import type { AtomicTarget } from './atomic-effects/tools.ts';

/** The player stands left, the opponent right: for the whole battle, whoever looks on. */
export const DUEL_SIDES = ['left', 'right'] as const;
export type DuelSide = (typeof DUEL_SIDES)[number];

/** What each side holds under its name; a side may hold nothing yet. */
export type PerSide<Value> = Partial<Record<DuelSide, Value>>;

/** The live battle. Fields of subjects that join the duel later stand here too, marked optional. */
export interface DuelBattle {
  battleId: string;
  /** Of all random draws. */
  seed: string;
  replayKey: string;
  randomLog: DuelRandomLogEntry[];
  left: DuelCharacterProfile;
  right: DuelCharacterProfile;
  round: number;

  /** Ids of tactics: of the left side, and of the right one. */
  selectedTactic: string;
  opponentTactic: string;
  initiativeState: InitiativeState | null;
  /** Newest first. */
  initiativeHistory: InitiativeState[];

  resourceState: DuelResourceState | null;
  /** The two lists of `resourceState` themselves, not copies. */
  resourceLog: DuelResourceLogEntry[];
  residualLog: DuelResourceLogEntry[];

  /** Joins with the first counter that is asked for. */
  counterState?: CounterState;

  actionContext: PerSide<DuelActionContext> | null;
  /** The cards that the player can see this turn, and the turn for which they were prepared. */
  actionChoices: unknown[];
  actionRound: number;
  battlefieldUnits?: BattlefieldUnit[];
  blimmerathProxy?: PerSide<BlimmerathProxyState>;

  domainProfileStates: PerSide<DomainProfileState>;
  domainSubPhase: DuelDomainSubPhase | null;
  domainTrialContext: JsonRecord | null;

  /** Once-per-battle marks of special constitutions; "unknown" is an actor without a side. */
  specialConstitutionState?: Partial<Record<DuelSide | 'unknown', SpecialConstitutionMarks>>;
  specialConstitutionRandomCounter?: number;
  /** What special abilities noted; joins when the first of them is asked. */
  special?: SpecialRuntimeRoot;
  /** Newest first, at most eight. */
  specialMechanismErrors?: { actionId: string; message: string }[];
}

export interface DuelRandomLogEntry {
  round?: number;
  label: string;
  value: number;
}

/** A character card evaluated into a fighter. What else its card says passes through. */
export interface DuelCharacterProfile extends JsonRecord {
  id?: string;
  characterId?: string;
  name?: string;
  /** Each from 0 to 12. */
  raw?: Partial<Record<RawScore, number>>;
  axes?: Partial<Record<'vesk' | 'body' | 'insight' | 'build', number>>;
  specialHandTags?: string[];
  特殊手札?: string[];
  explicitSpecialHandTags?: string[];
}

export type RawScore =
  'cursedEnergyScore' | 'controlScore' | 'efficiencyScore' | 'bodyScore' | 'martialScore' | 'talentScore';

/** What one side has left to fight with. HP is shown as 体势, CE as 咒力; both are kept to one decimal. */
export interface DuelResource {
  side: DuelSide | '';
  /** Of a fighter that was put together for one battle. */
  id?: string;
  profileId: string;
  name: string;
  characterCardProfile: DuelCharacterProfile | null;
  specialHandTags: string[];
  特殊手札: string[];
  explicitSpecialHandTags: string[];
  hp: number;
  maxHp: number;
  ce: number;
  maxCe: number;
  /** Regained each round, and the same as a share of `maxCe`. */
  ceRegen: number;
  regenRatio: number;
  isZeroCe: boolean;
  hasCe: boolean;
  /** From 0 to 1. */
  stability: number;
  domain: DuelDomainGauge;
  statusEffects: DuelStatusEffect[];
  /** By how much HP or CE stands above its maximum; absent while it does not. */
  temporaryHpOverCap?: number;
  temporaryCeOverCap?: number;
  specialConstitutions?: string[];
}

/** A fighter's domain and how close it is to collapse. */
export interface DuelDomainGauge {
  active: boolean;
  load: number;
  /** At this load the domain melts down; 0 is a fighter without a domain. */
  threshold: number;
  /** `load` over `threshold`, at most 1.5. */
  meltdownRisk: number;
  turnsActive: number;
  name?: string;
  label?: string;
}

/** A named, timed mark on one side. Most ids stand once on a resource; all windows count in turns. */
export interface DuelStatusEffect {
  id: string;
  label?: string;
  /** Strength or number of layers; absent or 0 counts as 1. */
  value?: number;
  /** Turns left; 999 and more last until something removes the status. */
  rounds?: number;
  /** The turn in which it was put on or renewed: that turn does not shorten it. */
  appliedTurn?: number;
  /** First and last turn on which it counts; 0 or absent is open. */
  triggerRound?: number;
  expiresRound?: number;
  expiresAfterRound?: number;
  category?: string;
  /** Says something to the player and changes nothing. */
  displayOnly?: boolean;

  /** Factors on what its holder deals and takes, and what it adds to its holder's rates. */
  outgoingScale?: number;
  incomingHpScale?: number;
  incomingCeScale?: number;
  domainLoadScale?: number;
  techniqueWeightScale?: number;
  evasionBonus?: number;
  hitRateModifier?: number;
  regenScaleBonus?: number;
  /** The most layers that it can have. */
  max?: number;

  /** Of damage that a domain leaves for a later round. */
  sourceDomainName?: string;
  sourceSide?: DuelSide;
  sourceActionId?: string;
  blockIgnoreRatio?: number;
}

export interface DuelResourceState {
  schema: 'vesk-battle-runtime-resource-state';
  version: string;
  status: string;
  battleId: string;
  seed: string;
  replayKey: string;
  /** A copy of the battle's `round`. */
  round: number;
  /** Of the left side, and of the right one. */
  p1: DuelResource;
  p2: DuelResource;
  /** Newest first. */
  resourceLog: DuelResourceLogEntry[];
  residualLog: DuelResourceLogEntry[];
}

export interface DuelResourceLogEntry {
  round: number;
  side: string;
  title: string;
  detail: string;
  type: string;
  category: string;
  categoryLabel: string;
  /** The numbers and flags that changed. */
  delta: JsonRecord;
  battleId: string;
  seed: string;
}

/**
 * What a side's actions leave behind for the rest of one turn. Factors multiply and start at 1, bonuses and
 * budgets add up and start at 0.
 */
export interface DuelActionContext {
  turn?: number;
  outgoingScale: number;
  incomingHpScale: number;
  incomingCeScale: number;
  sureHitScale: number;
  domainPressureScale: number;
  manualAttackScale: number;
  domainLoadScale: number;
  cardBlockIncomingHpScale?: number;
  incomingHpReductionCap?: number;
  evasionBonus?: number;
  nextAttackAoe?: boolean;
  nextAttackAoeDamageScale?: number;
  consumeOutgoingScaleOnDamage?: boolean;
  weightDeltas: Record<string, number>;
  actionLabels: string[];
}

/**
 * A card as it is played. Cards are data with an open vocabulary: the fields that many rules read are typed,
 * the others pass through and are read with care. Whoever changes an action changes a copy.
 */
export interface DuelAction extends JsonRecord {
  id?: string;
  actionId?: string;
  cardId?: string;
  label?: string;
  name?: string;
  type?: string;
  cardType?: string;
  tags?: string[];
  specialHandTags?: string[];
  effects?: JsonRecord;
  effect?: JsonRecord;
  cost?: JsonRecord;
  damage?: number;
  block?: number;
  ceCost?: number;
  domainLoadDelta?: number;
  blockIgnoreRatio?: number;
  hitRateModifier?: number;
}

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

/** Who acts first in one turn, and what it cost. */
export interface InitiativeState {
  /** The turn, not the battle's `round`. */
  round: number;
  firstSide: DuelSide;
  secondSide: DuelSide;
  /** HP paid. */
  leftInvestment: number;
  rightInvestment: number;
  leftTieScore: number;
  rightTieScore: number;
  reason: string;
  firstCeCostScale: number;
  secondIncomingDamageScale: number;
}

/** A summoned unit. */
export interface BattlefieldUnit extends JsonRecord {
  id?: string;
  active?: boolean;
  defeated?: boolean;
  hp?: number;
  currentHp?: number;
  side?: string;
  ownerSide?: string;
  controllerSide?: string;
  unitStats?: JsonRecord;
}

/** The shikigami that fights in its summoner's place. */
export interface BlimmerathProxyState extends JsonRecord {
  active?: boolean;
  unitId?: string;
}

/** The domain that a side has opened. */
export interface DomainProfileState extends JsonRecord {
  profile?: JsonRecord;
  /** An answer of the other side has taken the edge off it. */
  weakened?: boolean;
}

/** A trial or a jackpot inside a rule domain. */
export interface DuelDomainSubPhase extends JsonRecord {
  type: 'trial' | 'jackpot';
  owner: DuelSide;
  violenceRestricted?: boolean;
  verdictResolved?: boolean;
  jackpotResolved?: boolean;
  endedByMeltdown?: boolean;
  trialEndReason?: string;
  trialStatus?: string;
}

export interface SpecialConstitutionMarks {
  physicalAwakeningUsed?: boolean;
  morvaneAppealUsed?: boolean;
}

/** The notes of special abilities, by side. Whoever deals hands and weights reads them there. */
export interface SpecialRuntimeRoot {
  counters: PerSide<Record<string, { value: number }>>;
  unlockedCards: PerSide<Record<string, true>>;
  injectedCards: PerSide<{ cardId: unknown; reason: unknown; abilityId: string; entry: string }[]>;
  /** By family of actions, summed. */
  weightDeltas: PerSide<Record<string, number>>;
}
