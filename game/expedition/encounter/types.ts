// What a boss is told when its battle has ended, and what it may add to the telling of a victory.
import type { EnemyCarryover, VelinBattle } from '../battle/types.ts';
import type {
  DialogText,
  ReadyMember,
  VelinEncounter,
  VelinLoginIdentity,
  VelinRun,
  VelinRunNode,
} from '../types.ts';

/** Wounds are written back and the party has caught its breath, but nothing of it is saved yet. */
export interface BattleEnd {
  identity: VelinLoginIdentity;
  run: VelinRun;
  node: VelinRunNode;
  battle: VelinBattle;
  encounter: VelinEncounter;
  isWon: boolean;
  /** Null for a guest. */
  fighter: ReadyMember | null;
  /** The enemy as the battle left him. */
  enemyCarryover: EnemyCarryover;
}

export interface VictoryTelling {
  /** Added to the efficiency by which the battle is scored. */
  efficiencyBonus?: number;
  /** The run's message, given the label of the next node. */
  message?(nextLabel: string): string;
  /** Its own story, before the closing dialog. */
  scene?(): Promise<void>;
  /** Of the closing dialog; the paragraphs come before its own. */
  title?: string;
  paragraphs?: readonly DialogText[];
}
