// Where each card stands in the points competition. Nothing here is taken from a request but nickname and group.
import { list, number, oneOf, record, text } from '../../game/base/shape.ts';
import { trimmedText } from '../../game/login-card/fields.ts';
import {
  CURRENT_POINTS_COMPETITION_ID,
  CURRENT_POINTS_COMPETITION_NAME,
  getInitialPointsCompetitionStage,
  POINTS_COMPETITION_GROUPS,
  type PointsCardType,
  type PointsGroup,
  type PointsStage,
  STARTING_SCORE,
} from '../../game/login-card/points-terms.ts';
import { openTable } from '../disk.ts';
import { keepListing } from '../listing.ts';

export const CARD_SOURCES = ['login', 'legacyCompetition', 'pointsCompetition'] as const;
const LONGEST_NICKNAME = 80;

export interface Standing {
  cardId: string;
  competitionId: string;
  competitionName: string;
  group: PointsGroup | '';
  sourceCardType: (typeof CARD_SOURCES)[number];
  pointsCardType: PointsCardType;
  stage: PointsStage;
  score: number;
  battleCount: number;
  winCount: number;
  lossCount: number;
  /** The lives that were paid for. Their number is the card's draw count, so none is paid twice. */
  drawIds: string[];
  /** The hash of the cookie of the installation that took the card, and its request; empty for a card that joined. */
  installation: string;
  requestId: string;
}

const standings = openTable(
  'competition-cards',
  record<Standing>({
    cardId: text,
    competitionId: text,
    competitionName: text,
    group: oneOf('', ...POINTS_COMPETITION_GROUPS),
    sourceCardType: oneOf(...CARD_SOURCES),
    pointsCardType: oneOf('normal', 'wildcard', 'admin'),
    stage: oneOf('积分赛', '晋级赛', '正式赛', '管理员'),
    score: number,
    battleCount: number,
    winCount: number,
    lossCount: number,
    drawIds: list(text),
    installation: text,
    requestId: text,
  }),
);

export const findStanding = (cardId: string): Standing | undefined => standings.get(cardId);
export const countStandings = (): number => standings.count();

/** A card that was issued and never signed takes no part yet. */
const takesPart = ({ group, battleCount }: Standing): boolean => group !== '' || battleCount > 0;
const byScore = (one: Standing, other: Standing): number =>
  other.score - one.score || other.winCount - one.winCount;

export const entrants = keepListing(standings, {
  groupOf: (standing) => (takesPart(standing) ? '' : undefined),
  compare: byScore,
});
export const entrantsByGroup = keepListing(standings, {
  groupOf: ({ group }) => group || undefined,
  compare: byScore,
});
export const entrantsByCompetition = keepListing(standings, {
  groupOf: (standing) => (takesPart(standing) ? standing.competitionId : undefined),
});
export const cardsByInstallation = keepListing(standings, {
  groupOf: ({ installation }) => installation || undefined,
});

export function saveStanding(standing: Standing): Standing {
  standings.set(standing.cardId, standing);
  return standing;
}

/** A beginner in the regular season, unless the terms say otherwise. */
export function newStanding(cardId: string, terms: Partial<Standing> = {}): Standing {
  const { pointsCardType = 'normal' } = terms;
  return {
    cardId,
    competitionId: CURRENT_POINTS_COMPETITION_ID,
    competitionName: CURRENT_POINTS_COMPETITION_NAME,
    group: '',
    sourceCardType: 'login',
    pointsCardType,
    stage: getInitialPointsCompetitionStage(pointsCardType),
    score: STARTING_SCORE,
    battleCount: 0,
    winCount: 0,
    lossCount: 0,
    drawIds: [],
    installation: '',
    requestId: '',
    ...terms,
  };
}

export const readNickname = (sent: unknown): string => trimmedText(sent).slice(0, LONGEST_NICKNAME);
