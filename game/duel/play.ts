// The record that the stages of one card share, in its three sizes.
import type { DuelMechanicTemplate } from './actions/mechanics.ts';
import type { BattleCardSettlement } from './battle-cards/settlement.ts';
import type { DuelCardFinalPreview } from './cards/numbers/final-numbers.ts';
import type { AppliedMechanism } from './mechanism-scripts/apply.ts';
import type { TacticActionModifiers, TacticDefenseModifiers } from './tactics/modifiers.ts';
import type {
  AreaReason,
  AreaResult,
  AtomicTimerReport,
  CustomAtomicRuntime,
  DuelActionContext,
  DuelActionOutcome,
  DuelActionRefusal,
  DuelBattle,
  DuelEffects,
  DuelResource,
  EvasionResult,
  HeldCard,
  MechanicRecords,
  PlayedCard,
} from './types.ts';

/** A stage answers nothing, or what ends the play. */
export type Stage<Known extends Play> = (play: Known) => DuelActionOutcome | undefined;

export interface Play {
  readonly battle: DuelBattle;
  readonly actor: DuelResource;
  readonly opponent: DuelResource;
  /** With its own numbers, before the techniques bend them. */
  card: PlayedCard;
  /** As it is patched so far. Whoever changes it puts a copy here. */
  action: PlayedCard;
  /** Those of its own written mechanisms that took hold, and the timers that fired before it. */
  mechanisms: AppliedMechanism[];
  timers: AtomicTimerReport[];
  /** They become part of the result as they stand. */
  readonly records: MechanicRecords;
}

/** What the card comes to, before anything is paid. */
export interface Compiled {
  readonly tactic: TacticActionModifiers;
  readonly defence: TacticDefenseModifiers;
  readonly mechanics: readonly DuelMechanicTemplate[];
  effects: DuelEffects;
  readonly atomic: CustomAtomicRuntime;
  /** Both sides before the card's written effects, the first of what the log tells. */
  readonly before: { actor: Standing; opponent: Standing };
}

export interface CardNumbers {
  preview: DuelCardFinalPreview;
  /** Only a battle card has one, and is settled by it. The opponent's body is reckoned in. */
  packet: BattleCardSettlement | undefined;
}

export interface PaidPlay extends Play, Compiled, CardNumbers {
  readonly actorContext: DuelActionContext;
  readonly opponentContext: DuelActionContext;
  readonly costCe: number;
  readonly hpCost: number;
}

export interface Standing {
  hp: number;
  ce: number;
  stability: number;
  domainLoad: number;
  domainActive: boolean;
}

export interface Strike extends PaidPlay {
  readonly blow: Blow;
  /** Unchecked until it is rolled for. */
  evasion: EvasionResult;
  /** The HP that the actor has really got back. */
  healed: number;
}

export interface Blow {
  damage: number;
  /** The damage with which it entered the scales. */
  baseDamage: number;
  /** Stability that it takes, as a share of 1. */
  shock: number;
  ceDamage: number;
  healing: number;
  killsOutright: boolean;
  /** What the opponent's body has taken off the base damage already. */
  panelPrevented: number;
  /** A black flash window was spent on it. */
  isFlash: boolean;
  /** What the result calls a blow that hit as a black flash. */
  flashLabel?: string;
  /** A miss leaves nothing of it, not even a graze. */
  landsWhole?: true;
  /** Positive energy, which finds a target of its own. */
  isOutput: boolean;
  area?: Area;
}

export interface Area {
  kind: 'atomic' | 'range' | 'technique';
  /** How it is called, where the card itself has no name. */
  face: { id: string; name: string; reason: AreaReason };
  /** What the spreading costs the blow. */
  scale: number;
  /** Known once it is scaled: what each target meets before its own defences, and the blow before the roll. */
  perTarget?: number;
  scaledDamage?: number;
  /** What came of it. */
  result?: AreaResult;
}

/** A mechanic that had nothing to tell leaves no trace in the result. */
export function file<Name extends keyof MechanicRecords>(
  { records }: Play,
  name: Name,
  record: MechanicRecords[Name] | null,
): void {
  if (record) records[name] = record;
}

/** What the card deals by its own numbers, before anything is made of it. */
export const getShownDamage = ({ packet, preview }: CardNumbers): number =>
  packet?.damage ?? preview.finalDamage;

export function refuse(
  reason: string,
  word?: Omit<DuelActionRefusal, 'applied' | 'blocked' | 'reason' | 'costCe' | 'hpCost'>,
): DuelActionRefusal {
  return { applied: false, blocked: true, reason, costCe: 0, hpCost: 0, ...word };
}

/** The share of a target's block and body that the card passes by. */
export function getBlockIgnoreRatio({ bloodRuntime, blockIgnoreRatio = 0 }: HeldCard): number {
  return bloodRuntime?.blockIgnoreRatio || blockIgnoreRatio;
}
