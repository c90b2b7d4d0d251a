// New cards for the competition. The server picks their ids: an id that nobody else knows is what lets the page
// open the card's account next.
import { randomBytes } from 'node:crypto';
import { trimmedText } from '../../game/login-card/fields.ts';
import {
  normalizePointsCompetitionCardType,
  normalizePointsCompetitionGroup,
  SEASON_2_COMPETITION_ID,
  SEASON_2_COMPETITION_NAME,
} from '../../game/login-card/points-terms.ts';
import {
  cardsByInstallation,
  countStandings,
  newStanding,
  readNickname,
  type Standing,
  saveStanding,
} from '../accounts/standings.ts';
import { digestOf, findAccount, newCardId, saveAccount } from '../accounts/store.ts';
import { requireAdminSession } from '../admin-session.ts';
import { type Answer, cookieOf, Refusal, type Route, textOf } from '../http.ts';
import { answerWithCard } from './answer.ts';

const INSTALLATION_COOKIE = 'vesk_installation';
/** The longest that browsers keep a cookie. */
const COOKIE_LASTS_S = 400 * 24 * 60 * 60;
const SEASON_CARDS_AN_INSTALLATION = 2;
const MOST_STANDINGS = 100_000;

const SEASON_TERMS: Partial<Standing> = {
  competitionId: SEASON_2_COMPETITION_ID,
  competitionName: SEASON_2_COMPETITION_NAME,
  sourceCardType: 'pointsCompetition',
};

/** At the gate there are two cards to be had: the season's, and the regular one. */
export const issuePublicCard: Route = async (call) => {
  const body = await call.readBody();
  const cookie = cookieOf(call, INSTALLATION_COOKIE) || randomBytes(24).toString('base64url');
  const installation = digestOf(cookie);
  const requestId = trimmedText(body.requestId).slice(0, 180);
  const taken = cardsByInstallation(installation);
  const repeated = requestId && taken.find((standing) => standing.requestId === requestId);
  const group = normalizePointsCompetitionGroup(body.group);
  if (repeated) return answerWithCard(signAnew(repeated, readNickname(body.nickname), group));

  const isSeasonCard = body.competitionId === SEASON_2_COMPETITION_ID;
  // Until it has its account, a card is with nobody: the page failed on its way to it.
  const seasonCards = taken.filter(
    ({ competitionId, cardId }) => competitionId === SEASON_2_COMPETITION_ID && findAccount(cardId),
  );
  if (isSeasonCard && seasonCards.length >= SEASON_CARDS_AN_INSTALLATION)
    throw new Refusal(403, 'season-card-limit-reached', '此安装已登记两张第二赛季比赛卡。');
  return {
    ...issue({ ...(isSeasonCard && SEASON_TERMS), group, installation, requestId }),
    headers: {
      'Set-Cookie': `${INSTALLATION_COOKIE}=${cookie}; Path=/; Max-Age=${COOKIE_LASTS_S}; HttpOnly; SameSite=Lax`,
    },
  };
};

/** Whoever orders again, since the first answer was lost, may sign otherwise this time. */
function signAnew(standing: Standing, nickname: string, group: Standing['group']): Standing {
  const account = findAccount(standing.cardId);
  if (account && nickname) saveAccount(account, { nickname });
  return group ? saveStanding({ ...standing, group }) : standing;
}

export const issueAdminCard: Route = async (call) => {
  requireAdminSession(call);
  const body = await call.readBody();
  return issue({
    competitionId: textOf(body, 'competitionId', 140),
    competitionName: textOf(body, 'competitionName'),
    sourceCardType: 'pointsCompetition',
    pointsCardType: normalizePointsCompetitionCardType(body.pointsCardType),
    group: normalizePointsCompetitionGroup(body.group),
  });
};

function issue(terms: Partial<Standing>): Answer {
  if (countStandings() >= MOST_STANDINGS) throw new Refusal(507, 'server-full', '服务器暂时无法签发新卡。');
  return answerWithCard(saveStanding(newStanding(newCardId(), terms)));
}
