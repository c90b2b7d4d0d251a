// What a card asks of the points competition. Whatever changes a card needs its token. Changes to its name and
// characters leave the account's revision alone: the page cannot learn a revision from these answers.
import { listOf } from '../../game/base/json.ts';
import { memberOf } from '../../game/base/lists.ts';
import {
  COMPETITION_NONE_NICKNAME,
  normalizePointsCompetitionGroup,
  POINTS_COMPETITION_MAX_DRAWS,
} from '../../game/login-card/points-terms.ts';
import { requireKnownCard, tokenOf } from '../accounts/asking.ts';
import { cardBodyLimit, readCharacter, requireRoom, withCharacters } from '../accounts/roster.ts';
import { forOwner } from '../accounts/routes.ts';
import {
  CARD_SOURCES,
  findStanding,
  newStanding,
  readNickname,
  type Standing,
  saveStanding,
} from '../accounts/standings.ts';
import { type Account, saveAccount } from '../accounts/store.ts';
import { type Answer, type Body, type Call, Refusal, textOf } from '../http.ts';
import type { Routes } from '../router.ts';
import { answerWithCard } from './answer.ts';
import { issueAdminCard, issuePublicCard } from './issuing.ts';
import { submitLowScore } from './low-scores.ts';

export const competitionRoutes: Routes = {
  '/api/competition-cards/create': { POST: issuePublicCard },
  '/api/admin/competition-cards/create': { POST: issueAdminCard },
  '/api/competition-cards/register': { POST: register },
  '/api/competition-cards/:id': { GET: readCard },
  '/api/competition-cards/:id/draw': { POST: forOwner(draw) },
  '/api/competition-cards/:id/characters/upsert': { POST: forOwner(upsertCharacter) },
  '/api/competition-cards/:id/characters/delete': { POST: forOwner(deleteCharacters) },
  '/api/competition-cards/:id/login-check': {
    POST: forOwner((card) => answerWithCard(requireStanding(card))),
  },
  '/api/points-low-score': { POST: submitLowScore },
};

/** Without a token there is only the score, which online play shows beside a name. */
function readCard(call: Call): Answer {
  const { id: cardId = '' } = call.params;
  if (!tokenOf(call)) {
    // Every page with a card asks, so having no score yet is no error.
    const score = findStanding(cardId)?.score;
    return { body: { ok: true, ...(score === undefined ? { missing: true } : { card: { cardId, score } }) } };
  }
  const standing = findStanding(requireKnownCard(call, cardId).cardId);
  return standing ? answerWithCard(standing) : { body: { ok: true, missing: true, canRegister: true } };
}

/** A card that was not issued here joins the regular season, whichever season it claims. */
async function register(call: Call): Promise<Answer> {
  const body = await call.readBody(cardBodyLimit(call));
  const account = requireKnownCard(call, textOf(body, 'cardId'));
  const nickname = readNickname(body.nickname);
  if (!nickname || nickname === COMPETITION_NONE_NICKNAME)
    throw new Refusal(422, 'nickname-required', '首次登记需要选手昵称。');
  const sourceCardType = memberOf(CARD_SOURCES, body.sourceCardType) ?? 'login';
  const before = findStanding(account.cardId) ?? newStanding(account.cardId, { sourceCardType });
  const group = normalizePointsCompetitionGroup(body.group) || before.group;
  if (!group) throw new Refusal(422, 'group-required', '首次登记需要选择有效属群。');
  saveAccount(account, { nickname });
  return answerWithCard(saveStanding({ ...before, group }));
}

/** A draw that is already paid is confirmed again, also when it was the last. */
function draw(account: Account, body: Body, call: Call): Answer {
  const standing = requireStanding(account);
  const drawId = textOf(body, 'drawId');
  if (standing.drawIds.includes(drawId)) return answerWithCard(standing, { draw: { drawId } });
  if (standing.drawIds.length >= POINTS_COMPETITION_MAX_DRAWS)
    throw new Refusal(
      403,
      'draw-limit-reached',
      `这张比赛卡已经达到 ${POINTS_COMPETITION_MAX_DRAWS} 次抽取上限。`,
    );
  requireRoom(call, account);
  const debited = saveStanding({ ...standing, drawIds: [...standing.drawIds, drawId] });
  return answerWithCard(debited, { draw: { drawId } });
}

function upsertCharacter(account: Account, body: Body, call: Call): Answer {
  const standing = requireStanding(account);
  const character = readCharacter(account, body.character);
  // A character stays with the life that it came from.
  const drawId = character.drawId ?? standing.drawIds.find((paid) => paid === body.drawId);
  saveAccount(account, {
    characters: withCharacters(call, account, [{ ...character, ...(drawId && { drawId }) }]),
  });
  return answerWithCard(standing);
}

function deleteCharacters(account: Account, body: Body): Answer {
  const standing = requireStanding(account);
  const ids = listOf(body.characterIds);
  saveAccount(account, {
    characters: account.characters.filter(({ characterId }) => !ids.includes(characterId)),
  });
  return answerWithCard(standing);
}

function requireStanding({ cardId }: { cardId: string }): Standing {
  const standing = findStanding(cardId);
  if (!standing) throw new Refusal(404, 'card-not-registered', '这张登录卡尚未登记积分赛。');
  return standing;
}
