// Topics, their votes, and the comments of those who have voted. Nobody reviews a topic here: it is open at once.

import { memberOf } from '../../../game/base/lists.ts';
import { type DebateTopic, SIDES, type Side } from '../../../game/community/forum.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import { askingCard, requireCard } from '../../accounts/asking.ts';
import type { Account } from '../../accounts/store.ts';
import { type Answer, type Call, Refusal } from '../../http.ts';
import { addComment, commentsOn } from '../comments.ts';
import { found, limitedText, limitOf, newId, nextMoment, readWriting, signatureOf } from '../writing.ts';
import { describeItem, firstInOrder, MOST_COMPARED } from './items.ts';
import { latestTopics, type Topic, targetOf, topics } from './store.ts';

/**
 * Handles debate topics from proposal to vote to comment. A topic record carries its own votes, so
 * a vote replaces the whole record through `keep`, while the comments live apart under the text
 * that `targetOf` builds. The handlers that write settle the card first, then wait for the body,
 * and look up the topic after that, so the record they work from is not one read before the wait.
 * `sideOf` is the link between the parts: it bars a second vote, opens the comments to voters and
 * labels their comments with a side.
 */
export function listTopics(call: Call): Answer {
  const viewer = askingCard(call);
  const listed = latestTopics().slice(0, limitOf(call, 50));
  return { body: { ok: true, topics: listed.map((topic) => describeTopic(topic, viewer)) } };
}

export async function proposeTopic(call: Call): Promise<Answer> {
  const card = requireCard(call);
  const body = await readWriting(call);
  const topic = {
    topicId: newId(),
    title: limitedText(body.title, LIMITS.topicTitle),
    background: limitedText(body.background, LIMITS.topicBackground),
    proStatement: limitedText(body.proStatement, LIMITS.proStatement),
    conStatement: limitedText(body.conStatement, LIMITS.conStatement),
    votes: [],
    cardId: card.cardId,
    createdAt: nextMoment(),
  };
  return keep(topic, card);
}

export async function vote(call: Call): Promise<Answer> {
  const card = requireCard(call);
  const body = await readWriting(call);
  // Read after the body has arrived. From here to `keep` nothing is awaited, so two votes sent at
  // once cannot start from the same list and lose one of them.
  const topic = requireTopic(call);
  const side = memberOf(SIDES, body.side);
  if (!side) throw new Refusal(422, 'invalid-side', '请选择正方或反方。');
  if (sideOf(topic, card.cardId)) throw new Refusal(409, 'already-voted', '你已经投过票，投票后不可修改。');
  return keep({ ...topic, votes: [...topic.votes, { cardId: card.cardId, side }] }, card);
}

export function listStanceComments(call: Call): Answer {
  const topic = requireTopic(call);
  const viewer = askingCard(call);
  const all = commentsOn(targetOf('topics', topic.topicId));
  const asked = { order: call.url.searchParams.get('sort'), count: limitOf(call, 100) };
  // Cut before ordering, to bound the work. Were the bound 3, five comments c1 to c5 would leave
  // c1 to c3 for 'old' and c3 to c5 for every other order.
  const compared = asked.order === 'old' ? all.slice(0, MOST_COMPARED) : all.slice(-MOST_COMPARED);
  const comments = firstInOrder('comments', compared, ({ commentId }) => commentId, asked).map((comment) => ({
    commentId: comment.commentId,
    side: sideOf(topic, comment.cardId),
    ...describeItem('comments', comment.commentId, comment, viewer),
  }));
  return { body: { ok: true, comments } };
}

export async function addStanceComment(call: Call): Promise<Answer> {
  const card = requireCard(call);
  const { body } = await readWriting(call);
  const topic = requireTopic(call);
  // Checked before the text is measured, so a card without a vote gets this refusal whatever it
  // wrote.
  if (!sideOf(topic, card.cardId)) throw new Refusal(403, 'vote-required', '请先投票，再发表立场评论。');
  const target = targetOf('topics', topic.topicId);
  const { commentId } = addComment(target, card, limitedText(body, LIMITS.stanceComment));
  return { body: { ok: true, commentId } };
}

function keep(topic: Topic, viewer: Account): Answer {
  topics.set(topic.topicId, topic);
  return { body: { ok: true, topic: describeTopic(topic, viewer) } };
}

const requireTopic = ({ params }: Call): Topic => found(topics.get(params.id ?? ''), '议题');

/**
 * A viewer without a card matches no vote and gets undefined. The first match is enough, because
 * `vote` refuses a card that is already in the list.
 */
const sideOf = ({ votes }: Topic, cardId: string | undefined): Side | undefined =>
  votes.find((given) => given.cardId === cardId)?.side;

function describeTopic(topic: Topic, viewer: Account | undefined): DebateTopic {
  const { topicId, title, background, proStatement, conStatement, createdAt, votes } = topic;
  // The con votes are whatever is left: 5 votes with 3 for 'pro' give 2. A third side in `SIDES`
  // would be counted as con.
  const proVotes = votes.filter(({ side }) => side === 'pro').length;
  return {
    topicId,
    status: 'active',
    title,
    background,
    proStatement,
    conStatement,
    createdAt,
    ...signatureOf(topic),
    proVotes,
    conVotes: votes.length - proVotes,
    participantCount: votes.length,
    commentCount: commentsOn(targetOf('topics', topicId)).length,
    viewerVote: sideOf(topic, viewer?.cardId),
  };
}
