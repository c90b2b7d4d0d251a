// What a card is in competitions. Every question may be asked of no card, and is then answered for a guest.
import { COMPETITION_CARD_MAX_CHARACTERS } from './limits.ts';
import { COMPETITION_NONE_NICKNAME, POINTS_COMPETITION_MAX_DRAWS } from './points-terms.ts';
import type {
  CompetitionIdentity,
  CompetitionInfo,
  LoginCardPayload,
  PointsCompetitionIdentity,
  PointsCompetitionInfo,
} from './types.ts';

type Card = LoginCardPayload | null;

export const getCompetitionInfo = (card: Card): CompetitionInfo | null =>
  card?.competition ? { ...card.competition } : null;

/** A regular card with a points profile is none. */
export const isCompetitionPayload = (card: Card): boolean => card?.competition !== undefined;

export const isPointsCompetitionCard = (card: Card): boolean => ownPointsInfo(card) !== null;

/** The card's own points record, else its profile. */
export function getPointsEligibilityInfo(card: Card): PointsCompetitionInfo | null {
  const own = ownPointsInfo(card);
  if (own) return { ...own };
  if (!card?.pointsProfile) return null;
  return { ...card.pointsProfile, nickname: card.pointsProfile.nickname || card.nickname };
}

export const isPointsEligibleLoginCard = (card: Card): boolean => getPointsEligibilityInfo(card) !== null;

/** Such a card is offered a points profile when its file is read. */
export const canAdoptPointsEligibility = (card: Card): boolean => Boolean(card?.ownerId.trim());

export function getCompetitionIdentity(card: Card): CompetitionIdentity | null {
  if (!card) return null;
  const eligibility = getPointsEligibilityInfo(card);
  if (eligibility)
    return {
      ...toPointsIdentity(eligibility),
      nickname: eligibility.nickname || card.nickname,
      rosterComplete: card.characters.length >= COMPETITION_CARD_MAX_CHARACTERS,
    };
  if (card.competition?.cardType !== 'competition') return null;
  return {
    cardId: card.ownerId.trim(),
    seasonId: '',
    group: '',
    cardType: 'competition',
    stage: card.competition.status,
    score: 0,
    battleCount: 0,
    drawCount: 0,
    drawLimit: POINTS_COMPETITION_MAX_DRAWS,
    serverSyncedAt: '',
  };
}

/** The identity that a points record gives by itself, without a card around it. */
export function toPointsIdentity(info: PointsCompetitionInfo): PointsCompetitionIdentity {
  const {
    promoted,
    activeDrawId,
    characterCount,
    rosterCount,
    pointsCompetitionVersion,
    serverSyncedAt,
    ...standing
  } = info;
  return { ...standing, rosterComplete: false, serverSyncedAt };
}

/** Whether competition battles may be fought with the card's own characters only. */
export function usesLegacyCompetitionRoster(card: Card): boolean {
  return isCompetitionPayload(card) && ownPointsInfo(card)?.sourceCardType !== 'login';
}

export const getCompetitionStage = (card: Card): CompetitionIdentity['stage'] | '' =>
  getCompetitionIdentity(card)?.stage ?? '';

export const getCompetitionGroup = (card: Card): CompetitionIdentity['group'] =>
  getPointsEligibilityInfo(card)?.group ?? '';

export const getCompetitionCardType = (card: Card): CompetitionInfo['cardType'] | '' =>
  card?.competition?.cardType ?? '';

export const getPointsCompetitionDrawCount = (card: Card): number => ownPointsInfo(card)?.drawCount ?? 0;

export const getPointsCompetitionDrawLimit = (card: Card): number =>
  ownPointsInfo(card)?.drawLimit ?? POINTS_COMPETITION_MAX_DRAWS;

/** Null for every card but a points card: the others have no quota. */
export function getPointsCompetitionDrawRemaining(card: Card): number | null {
  const info = ownPointsInfo(card);
  return info && Math.max(0, info.drawLimit - info.drawCount);
}

export function canJoinPointsRoom(card: Card): boolean {
  const identity = getCompetitionIdentity(card);
  if (identity?.cardType !== 'pointsCompetition') return false;
  return (
    identity.group !== '' && identity.nickname !== COMPETITION_NONE_NICKNAME && identity.stage !== '正式赛'
  );
}

export function formatCompetitionCardLabel(info: CompetitionInfo | null, { compact = false } = {}): string {
  if (!info) return '';
  if (info.cardType === 'competition') return `${info.name} ${info.serial}号`;
  const name = info.competitionName || info.seasonId || '积分赛';
  const group = info.group || '未选属群';
  return compact ? `${name} / ${group} / ${info.stage}` : `${name}；属群：${group}；赛段：${info.stage}`;
}

function ownPointsInfo(card: Card): PointsCompetitionInfo | null {
  return card?.competition?.cardType === 'pointsCompetition' ? card.competition : null;
}
