// Publishing a character, finding it, telling its story and taking it back.
import { checkCardCount } from '../../../game/authoring/pool-card/build.ts';
import { recordOf, recordsOf } from '../../../game/base/json.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import { isOcRankingCategory, OC_FIGURES, OC_TARGET_TYPES } from '../../../game/community/lobby.ts';
import { trimmedText, wholeNumber } from '../../../game/login-card/fields.ts';
import { askingCard, requireCard } from '../../accounts/asking.ts';
import { type Answer, type Call, Refusal, type Route } from '../../http.ts';
import { forgetComments } from '../comments.ts';
import { forgetLikes } from '../likes.ts';
import { limitedText, limitOf, newId, nextMoment, readWriting, requireOwn } from '../writing.ts';
import {
  askedCharacter,
  assess,
  describeDetail,
  describeSummary,
  findPublishedBy,
  latestCharacters,
  metricsOf,
  published,
  readFighter,
  targetOf,
} from './store.ts';

/**
 * Takes a character from publication to deletion. `publishCharacter` passes what was sent through
 * `evaluate` and lays the result over the standing record with the same card and `characterId`, so
 * publishing again updates that entry instead of adding one. Lists and rankings share `listBy` and
 * differ in the query parameter that names the order. Likes and comments are kept elsewhere under
 * texts built from the `ocId`, so deletion has to clear them as well.
 */
const LONGEST_LIST = 100;

/** Published again, a character keeps its place, its likes, its record, and the texts that do not come along. */
export const publishCharacter: Route = async (call) => {
  const card = requireCard(call);
  const body = await readWriting(call);
  const evaluated = evaluate(body.character);
  // Looked up after the body has arrived, with no wait before the record is stored, so two
  // publications at once cannot both find nothing and make two entries.
  const standing = findPublishedBy(card, evaluated.characterId);
  const written = {
    challengeMessage: limitedText(
      body.challengeMessage ?? standing?.challengeMessage,
      LIMITS.challengeMessage,
    ),
    story: limitedText(body.story ?? standing?.story, LIMITS.characterStory),
    ...evaluated,
  };
  // These are the fields that publishing again must not reset. Revision starts at 0 because it is
  // raised below, so a first publication is stored as 1.
  const before = standing ?? {
    ocId: newId(),
    cardId: card.cardId,
    createdAt: nextMoment(),
    revision: 0,
    challenges: 0,
    defenseWins: 0,
  };
  // The order of the spreads matters: the new texts, grade and power replace the old ones, while
  // `written` has no id, time or duel record that could overwrite those in `before`.
  const oc = { ...before, ...written, revision: before.revision + 1 };
  published.set(oc.ocId, oc);
  return { body: { ok: true, item: describeDetail(oc, card) } };
};

export const listCharacters: Route = (call) => listBy(call, call.url.searchParams.get('sort'));
/**
 * The default serves a request without a category. One that names an unknown category is listed by
 * age instead.
 */
export const rankCharacters: Route = (call) => listBy(call, call.url.searchParams.get('category') ?? 'score');

export const readCharacter: Route = (call) => ({
  body: { ok: true, item: describeDetail(askedCharacter(call), askingCard(call)) },
});

/** By the id that its designer's own page knows it by. Nothing for one that is not public. */
export const readOwnCharacter: Route = (call) => {
  const card = requireCard(call);
  const oc = findPublishedBy(card, call.params.characterId ?? '');
  return { body: { ok: true, item: oc && describeDetail(oc, card) } };
};

export const saveStory: Route = async (call) => {
  const card = requireCard(call);
  const body = await readWriting(call);
  // Read after the wait, so that a publication which came in meanwhile is not overwritten with
  // older fields.
  const before = askedCharacter(call);
  requireOwn(before, card);
  const story = limitedText(body.story, LIMITS.characterStory);
  const oc = { ...before, story, revision: before.revision + 1 };
  published.set(oc.ocId, oc);
  return { body: { ok: true, item: describeDetail(oc, card) } };
};

export const deleteCharacter: Route = (call) => {
  const card = requireCard(call);
  const oc = askedCharacter(call);
  requireOwn(oc, card);
  published.delete(oc.ocId);
  // The targets are built from the record in hand, so they can still be named after it has left
  // the table.
  for (const type of OC_TARGET_TYPES) {
    forgetLikes(targetOf(oc, type));
    forgetComments(targetOf(oc, type));
  }
  return { body: { ok: true } };
};

function evaluate(sent: unknown) {
  const written = recordOf(sent);
  // The cards are counted on the raw input, before `readFighter` works through it. An empty list
  // of faults leaves `fault` undefined, and of several the first is reported.
  const [fault] = checkCardCount(recordsOf(written.customHandCards).length);
  if (fault) throw new Refusal(422, 'character-too-large', `${fault.message}。`);
  const character = readFighter(written);
  if (!character) throw new Refusal(422, 'invalid-character', '角色快照格式无效。');
  return {
    characterId: character.characterId,
    character: { ...character },
    characterName: limitedText(trimmedText(written.displayName, written.name), LIMITS.characterName),
    ...assess(character),
  };
}

/** By the named figure, then newest first; by age alone where the order names no figure. */
function listBy(call: Call, order: string | null): Answer {
  let all = latestCharacters();
  if (isOcRankingCategory(order)) {
    // Worked out once for each character rather than at every comparison, since the metrics look
    // up likes for both character and story.
    const figures = new Map(all.map((oc) => [oc, OC_FIGURES[order](metricsOf(oc))]));
    // `toSorted` leaves the shared listing as it is and is stable: a, b, c from newest to oldest
    // with figures 5, 7, 5 become b, a, c.
    all = all.toSorted((one, other) => (figures.get(other) ?? 0) - (figures.get(one) ?? 0));
  }
  const offset = wholeNumber(call.url.searchParams.get('offset'));
  const page = all.slice(offset, offset + limitOf(call, LONGEST_LIST)).map(describeSummary);
  // `total` counts the whole list and not the page, so a caller can tell whether more follows.
  return { body: { ok: true, items: page, total: all.length } };
}
