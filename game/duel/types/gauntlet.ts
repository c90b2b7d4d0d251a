// The five challengers and the boss with two lives.
import type { DuelCharacterProfile, DuelResource, DuelSide } from '../types.ts';

/** One after the other, or all five at once. */
export type KarveltChallengeMode = 'wheel' | 'raid';
/** A place in the roster, which is also a seat of the online room. */
export type KarveltSlot = `karvelt${1 | 2 | 3 | 4 | 5}`;

/** What the start of a gauntlet is told. */
export type KarveltGauntletSetup = Pick<KarveltGauntlet, 'roster' | 'challengeMode'> &
  Partial<
    Pick<
      KarveltGauntlet,
      'online' | 'onlineRoomId' | 'onlineTeamName' | 'onlinePlayerSide' | 'currentIndex' | 'humanPlayerCount'
    >
  >;

/** Every round here is a turn. */
export interface KarveltGauntlet {
  roster: DuelCharacterProfile[];
  rosterNames: string[];
  rosterTotalCombatPower: number;
  challengeMode: KarveltChallengeMode;
  /** The challenger on the field. */
  currentIndex: number;
  deaths: number;

  totalDamageTaken: number;
  totalRawDamageDealt: number;
  damageBySlot: KarveltDamageShare[];
  /** Newest first, at most eight. */
  damageBroadcasts: KarveltDamageBroadcast[];
  /** Percentages of `bossTotalHpBudget`, the HP of both lives. */
  broadcastThresholds: number[];
  bossTotalHpBudget: number;
  /** The largest single hit, and who dealt it. */
  maxRawDamage: number;
  maxRawDamageAction: string;
  maxRawDamageRound: number;
  maxRawDamageOwnerName?: string;
  maxRawDamageOwnerIndex?: number;

  leaderboardSubmitted: boolean;
  leaderboardPromptOpen?: boolean;
  failureSubmitted?: boolean;

  online: boolean;
  onlineRoomId: string;
  onlineTeamName: string;
  onlinePlayerSide: KarveltSlot | 'spectator' | '';
  /** From 1 to 5; online, each further player makes the boss tougher. */
  humanPlayerCount: number;
  hpMultiplier: number;

  bossLife: 1 | 2;
  worldSlashGranted: boolean;
  worldSlashUsed: boolean;
  boundWorldSlashUsed: boolean;
  pendingBoundWorldSlash: PendingBoundWorldSlash | null;
  boundWorldSlashLastRound?: number;
  lastRaidAssistRound?: number;
  lastRaidBossPressureRound?: number;
  secondLifeIntent?: KarveltSecondLifeIntent;
  lastTelegraphNoticeRound?: number;
}

/** What one challenger has dealt, and what is left of them. */
export interface KarveltDamageShare {
  index: number;
  slot: KarveltSlot;
  name: string;
  totalRawDamage: number;
  /** Of the boss's HP budget. */
  percent?: number;
  /** Those that were announced already. */
  thresholds: number[];
  maxHp: number;
  hp: number;
  defeated: boolean;
  /** Stands for the challenger while somebody else is on the field. */
  resourceSnapshot: DuelResource & { karveltRosterSlot: KarveltSlot; karveltRosterSnapshot: true };
}

export interface KarveltDamageBroadcast {
  round: number;
  index: number;
  name: string;
  threshold: number;
  text: string;
}

/** The gesture is made; the slash falls on the next turn. */
export interface PendingBoundWorldSlash {
  casterSide: DuelSide;
  targetSide: DuelSide;
  triggerTurn: number;
  hitRate: number;
  hitRateModifier?: number;
  resolved: boolean;
}

/** The attack that the boss announces in its second life, and the card that answers it. */
export interface KarveltSecondLifeIntent {
  turn: number;
  actionId: string;
  key: string;
  label: string;
  notice: string;
  counterId: string;
  counterLabel: string;
}

/** What the announced attacks of the second life say of themselves. */
export interface GauntletActionFields {
  /** The id of the intent, and the card of the shrine that it is a form of. */
  karveltSecondLifeIntent?: string;
  shrineBaseActionId?: string;
  /** The card that answers it, for the ability that hands that card out. */
  counterId?: string;
  counterLabel?: string;
}
