// What a login card holds. Everything here has passed the normalizers beside this file.
import type { JsonRecord } from '../base/json.ts';
import type { PointsCardType, PointsGroup, PointsStage } from './points-terms.ts';

/**
 * The account record. A loaded card is changed in place, so the record itself tells one reading of a card from
 * another. What a file says twice is said once here; `EmbeddablePayload` is the written form.
 */
export interface LoginCardPayload {
  schema: 'vesk-login-card';
  version: number;
  createdAt: string;
  updatedAt: string;
  creationIp: string;
  creatorIp: string;
  ipDerivedId: string;
  /** Empty only when `ipDerivedId` is. */
  ownerId: string;
  /** Always the same as `nickname`, and never empty: see `writeName`. */
  ownerNickname: string;
  nickname: string;
  /** While the account has yet to hear of the name. Only the tab keeps it: a file may be read years later. */
  nameNews?: NameNews | undefined;
  characters: LoginCardCharacterEntry[];
  serverAccount?: LoginCardServerAccount;
  activities?: { velin: VelinActivitySummary };
  competition?: CompetitionInfo;
  /** Makes a regular or a legacy card eligible for the points competition. */
  pointsProfile?: PointsCompetitionInfo;
  powerAssessment?: JsonRecord;
  rankedEligibility?: JsonRecord;
  /** Only a claim: it counts once the server has confirmed an administrator's session. */
  admin?: true;
  adminAt?: string;
  adminCharacterLimit?: number;
}

/** A payload as it is written into a card, with the mirrors that older readers look for. */
export interface EmbeddablePayload extends Omit<LoginCardPayload, 'competition'> {
  competition?: LegacyCompetitionInfo | PointsCompetitionIdentity;
  比赛?: { 比赛名: string; 序号: number };
  adminLimits?: { characterLimit: number };
  characterCardTable: LoginCardCharacterEntry[];
  characterCards: LoginCardCharacterCard[];
}

/**
 * The player has given his card another name, which goes before the one that the account has; or he has signed a card that
 * showed none, and a name that the account has had all along goes before his.
 */
export type NameNews = 'given' | 'signed';

export interface LoginCardServerAccount {
  schema: 'vesk.login-card.client.v2';
  cardId: string;
  /** The card's secret: it belongs in the card, the tab's session and the token header, nowhere else. */
  accessToken: string;
  revision: number;
  lastSyncedAt: string;
  serverSchema: string;
}

/** All nights of one card, added up. */
export interface VelinWinnings {
  bestScore: number;
  cumulativeScore: number;
  completedRuns: number;
  failedRuns: number;
}

export interface VelinActivitySummary extends VelinWinnings {
  schema: 'vesk.login-card.activity.velin.v1';
  cardKey: string;
  latestRunId: string;
  latestEndingId: string;
  latestEndingTitle: string;
  /** "synced", "pending" or "local". */
  cloudStatus: string;
  syncedAt: string;
}

export interface LoginCardCharacterEntry {
  characterId: string;
  displayName: string;
  updatedAt: string;
  card: LoginCardCharacterCard;
  snapshotHash?: string;
  characterRevision?: number;
  drawId?: string;
  runtimeVersion?: string;
  /** "pending" until the server has it, "conflict" when it refused a stale revision, else the server's word. */
  syncStatus?: string;
  powerAssessment?: JsonRecord;
}

/** A card keeps every field of a character as it came; the duel and the workbench read the rest at their own doors. */
export type LoginCardCharacterCard = JsonRecord & {
  characterId: string;
  displayName: string;
  name: string;
  specialHandTags: string[];
  specialhandTags: string[];
  特殊手札: string[];
  explicitSpecialHandTags: string[];
  customDuel: boolean;
  source: string;
};

/** A stored character as the duel's pool recognises it. */
export type PoolCharacterCard = LoginCardCharacterCard & {
  __loginCardCharacter: true;
  __loginCardOwnerId: string;
};

export type CompetitionInfo = LegacyCompetitionInfo | PointsCompetitionInfo;

/** A named competition with numbered players. */
export interface LegacyCompetitionInfo {
  name: string;
  serial: number;
  index: number;
  number: number;
  maxCharacters: number;
  status: 'draft' | 'completed';
  cardType: 'competition';
}

/** What the server keeps of a player in one points season. */
interface PointsStanding {
  cardId: string;
  seasonId: string;
  competitionId: string;
  competitionName: string;
  nickname: string;
  group: PointsGroup | '';
  cardType: 'pointsCompetition';
  /** "login" or "legacyCompetition" for a card that joined later, "pointsCompetition" for one issued for it. */
  sourceCardType: string;
  pointsCardType: PointsCardType;
  stage: PointsStage;
  score: number;
  points: number;
  battleCount: number;
  /** Lives drawn on the wheel, not drawn battles. */
  drawCount: number;
  winCount: number;
  lossCount: number;
  drawLimit: number;
  message: string;
  serverSyncedAt: string;
}

export interface PointsCompetitionInfo extends PointsStanding {
  promoted: boolean;
  activeDrawId: string;
  characterCount: number;
  rosterCount: number;
  pointsCompetitionVersion: number;
}

/** Who a card is to the game server and to online rooms. */
export type CompetitionIdentity = PointsCompetitionIdentity | LegacyCompetitionIdentity;

export interface PointsCompetitionIdentity extends PointsStanding {
  rosterComplete: boolean;
}

export interface LegacyCompetitionIdentity {
  cardId: string;
  seasonId: '';
  group: '';
  cardType: 'competition';
  stage: LegacyCompetitionInfo['status'];
  score: number;
  battleCount: number;
  drawCount: number;
  drawLimit: number;
  serverSyncedAt: '';
}
