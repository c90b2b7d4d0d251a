// What the device keeps of the night, one record for every login card that ever entered it.
import type { VelinActivitySummary as CardSummary } from '../../login-card/types.ts';
import type { VelinRun } from './run.ts';

export type VelinCardType = 'login' | 'competition';

export interface VelinProgressStore {
  schema: string;
  cards: Record<string, VelinCardRecord>;
  updatedAt: string;
}

/** Worked out from the login card whenever it is needed, and never stored. */
export interface VelinLoginIdentity {
  cardKey: string;
  nickname: string;
  cardType: VelinCardType;
  sourceId: string;
}

export interface VelinCardRecord {
  cardKey: string;
  nickname: string;
  cardType: VelinCardType;
  introSeen: boolean;
  bestScore: number;
  cumulativeScore: number;
  completedRuns: number;
  failedRuns: number;
  /** Newest first. */
  runs: VelinSettledRun[];
  activeRun: VelinRun | null;
  cloudSyncedAt?: string;
  updatedAt: string;
}

/**
 * A run that is over: a whole `VelinRun`, or the little that the server knows of one. Only these fields are read
 * again, so that damage to the rest cannot cost a score.
 */
export interface VelinSettledRun
  extends Partial<
    Pick<
      VelinRun,
      | 'schema'
      | 'contentVersion'
      | 'cardKey'
      | 'selectedCharacterName'
      | 'startedAt'
      | 'finishedAt'
      | 'outcome'
      | 'score'
      | 'ledger'
      | 'crisis'
      | 'route'
      | 'branchId'
      | 'stageId'
      | 'endingId'
      | 'endingTitle'
      | 'rankingSync'
    >
  > {
  runId: string;
  submittedAt?: string;
}

/** The standing that the login card carries with it. */
export type VelinActivitySummary = Omit<CardSummary, 'schema'>;
