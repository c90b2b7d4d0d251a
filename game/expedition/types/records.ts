// What the device keeps of the night, one record for every login card that ever entered it.
import type { VelinActivitySummary as CardSummary, VelinWinnings } from '../../login-card/types.ts';
import type { VelinServerRun } from '../scores/leaderboard.ts';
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
  /** What the card itself says that it has won, perhaps on another device. */
  winnings?: VelinWinnings | undefined;
}

export interface VelinCardRecord extends VelinWinnings {
  cardKey: string;
  nickname: string;
  cardType: VelinCardType;
  introSeen: boolean;
  /** Newest first. */
  runs: VelinSettledRun[];
  activeRun: VelinRun | null;
  cloudSyncedAt?: string;
  updatedAt: string;
}

/** What is kept of a run that is over, or what the server knows of one. */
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
        | 'endingResult'
        | 'rankingSync'
      >
    >,
    Partial<Pick<VelinServerRun, 'nickname' | 'cardType' | 'selectedCharacter' | 'submittedAt'>> {
  runId: string;
}

/** The standing that the login card carries with it. */
export type VelinActivitySummary = Omit<CardSummary, 'schema'>;
