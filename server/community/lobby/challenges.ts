// A challenge freezes both characters, hands them to the challenger's page, and believes the outcome that comes back.
import { copyJson, isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { oneOf, optional, record, text } from '../../../game/base/shape.ts';
import { requireCard } from '../../accounts/asking.ts';
import { findCharacter } from '../../accounts/roster.ts';
import type { Account } from '../../accounts/store.ts';
import { openTable } from '../../disk.ts';
import { type Answer, type Call, Refusal, type Route, textOf } from '../../http.ts';
import { keepListing } from '../../listing.ts';
import {
  found,
  isOwn,
  newestFirst,
  newId,
  nextMoment,
  readWriting,
  WRITTEN,
  type Written,
} from '../writing.ts';
import { findPublishedBy, published, readFighter } from './store.ts';

/** Many duels are left without an end, and each holds two whole characters. */
const CHALLENGES_KEPT_A_CARD = 10;

/**
 * Goes from 'created' through 'started' to 'settled'. The inherited `cardId` is the challenger's;
 * the defender is held by id, and may be taken back before the end.
 */
interface Challenge extends Written {
  challengeId: string;
  defenderOcId: string;
  status: 'created' | 'started' | 'settled';
  /** Until it is settled. They are copies: what they shared, they would not share after a restart. */
  attackerSnapshot?: JsonRecord;
  defenderSnapshot?: JsonRecord;
}

/**
 * The snapshots are optional because a settled challenge is stored without them.
 */
const challenges = openTable(
  'oc-challenges',
  record<Challenge>({
    challengeId: text,
    ...WRITTEN,
    defenderOcId: text,
    status: oneOf('created', 'started', 'settled'),
    attackerSnapshot: optional(isRecord),
    defenderSnapshot: optional(isRecord),
  }),
);

/**
 * `forgetOldChallenges` relies on this order: whatever lies past the first ten is the oldest.
 */
const challengesByCard = keepListing(challenges, { groupOf: ({ cardId }) => cardId, compare: newestFirst });

/**
 * Both fighters are fixed here, so later edits to either do not reach this duel. If either cannot
 * be found, the refusal comes before anything is stored.
 */
export const createChallenge: Route = async (call) => {
  const card = requireCard(call);
  const body = await readWriting(call);
  const defender = found(published.get(textOf(body, 'defenderOcId')), '该 OC ');
  const challenge: Challenge = {
    challengeId: newId(),
    cardId: card.cardId,
    createdAt: nextMoment(),
    defenderOcId: defender.ocId,
    status: 'created',
    attackerSnapshot: freezeAttacker(card, textOf(body, 'attackerCharacterId')),
    defenderSnapshot: copyJson(defender.character),
  };
  challenges.set(challenge.challengeId, challenge);
  // Runs after the new challenge is stored, so that it takes one of the ten places: with ten held
  // before, the oldest goes. The status is not looked at, so a started one can go too.
  forgetOldChallenges(card);
  return answerWith(challenge);
};

export const startChallenge: Route = (call) => {
  const challenge = askedChallenge(call, requireCard(call));
  // Starting twice is allowed and hands out the same snapshots again. A settled challenge has none
  // left to give.
  if (challenge.status === 'settled') throw new Refusal(409, 'challenge-settled', '这场挑战已经结算。');
  const started: Challenge = { ...challenge, status: 'started' };
  challenges.set(started.challengeId, started);
  const { attackerSnapshot, defenderSnapshot } = started;
  return answerWith(started, { attackerSnapshot, defenderSnapshot });
};

export const settleChallenge: Route = async (call) => {
  const card = requireCard(call);
  const { winnerSide } = await readWriting(call);
  // The snapshots are split off here so that the record written back below is without them. The
  // lookup follows the wait for the body, and nothing is awaited after it, so two settlements
  // cannot both find the status 'started'.
  const { attackerSnapshot: _left, defenderSnapshot: _right, ...challenge } = askedChallenge(call, card);
  // A settlement sent again is answered as a success but changes no figures. This stands before
  // the check of the winner, so the repeated outcome is not even looked at.
  if (challenge.status === 'settled') return answerWith(challenge, { defenseScoreAwarded: false });
  if (challenge.status === 'created') throw new Refusal(409, 'challenge-not-started', '这场挑战还没有开始。');
  if (!oneOf('left', 'right', 'draw')(winnerSide)) throw new Refusal(422, 'invalid-winner', '胜负结果无效。');
  const settled: Challenge = { ...challenge, status: 'settled' };
  challenges.set(settled.challengeId, settled);

  // Read afresh, since the character may have changed or gone since the challenge was made. If it
  // is gone, the challenge is settled all the same and no record is touched.
  const defender = published.get(settled.defenderOcId);
  const counts = defender !== undefined && !isOwn(defender, card);
  // The defender stands on the right. From 4 challenges and 2 wins, 'right' makes 5 and 3, while
  // 'left' or 'draw' makes 5 and 2. A duel against one's own character changes neither.
  const defenseScoreAwarded = counts && winnerSide === 'right';
  if (counts)
    published.set(defender.ocId, {
      ...defender,
      challenges: defender.challenges + 1,
      defenseWins: defender.defenseWins + Number(defenseScoreAwarded),
    });
  return answerWith(settled, { defenseScoreAwarded });
};

function freezeAttacker(card: Account, characterId: string): JsonRecord {
  // The character in the login card comes first, and the published one serves if the card does not
  // hold it. Both are sought by `characterId`, not by `ocId`.
  const written = findCharacter(card, characterId)?.card ?? findPublishedBy(card, characterId)?.character;
  const attacker = written && readFighter(written);
  if (!attacker) throw new Refusal(422, 'attacker-unknown', '请先把角色存入登录卡或发布它。');
  return copyJson({ ...attacker });
}

function forgetOldChallenges(card: Account): void {
  // `slice` gives a new array, so deleting from the table does not disturb the loop.
  for (const { challengeId } of challengesByCard(card.cardId).slice(CHALLENGES_KEPT_A_CARD))
    challenges.delete(challengeId);
}

function askedChallenge({ params }: Call, card: Account): Challenge {
  const challenge = found(challenges.get(params.challengeId ?? ''), '这场挑战');
  if (!isOwn(challenge, card)) throw new Refusal(403, 'not-the-challenger', '只有发起人可以进行这场挑战。');
  return challenge;
}

/** Only its creator is ever answered, so the card's id may stand here. */
const answerWith = ({ challengeId, status, cardId, defenderOcId }: Challenge, more = {}): Answer => ({
  body: { ok: true, challenge: { challengeId, status, attackerCardId: cardId, defenderOcId, ...more } },
});
