// What a signature and a group make of a card, and how the points competition is told.
import { distinct } from '../base/lists.ts';
import { getPointsEligibilityInfo } from './competition.ts';
import { normalizePointsProfile } from './competition-info.ts';
import { nameCard } from './name.ts';
import { competitionGroupToZone, type PointsGroup } from './points-terms.ts';
import type { LoginCardPayload } from './types.ts';

/** A card issued for the competition is signed in its own record; every other gets a profile. */
export function signPointsProfile(payload: LoginCardPayload, nickname: string, group: PointsGroup): void {
  nameCard(payload, nickname, 'signed');
  const { competition, pointsProfile } = payload;
  if (competition?.cardType === 'pointsCompetition') {
    payload.competition = { ...competition, nickname, group };
    return;
  }
  const newcomer = competition ? { sourceCardType: 'legacyCompetition', stage: competition.status } : {};
  const profile = normalizePointsProfile({ ...(pointsProfile ?? newcomer), nickname, group }, payload);
  if (profile) payload.pointsProfile = profile;
}

export function describeRegistration(payload: LoginCardPayload) {
  const { nickname, ownerId, characters } = payload;
  const { group, sourceCardType, competitionId, seasonId } = getPointsEligibilityInfo(payload) ?? {};
  const legacyCompetitionIds = distinct([competitionId, seasonId].filter(Boolean));
  return { nickname, ...describeGroup(group), ownerId, sourceCardType, legacyCompetitionIds, characters };
}

/** Nothing for a card without a group. */
export function describeGroup(group: PointsGroup | '' | undefined) {
  const { id, label } = competitionGroupToZone(group);
  return label ? { group: label, zoneId: id, zoneLabel: label } : {};
}
