// Why a sentence is left open, and what would work: the player's own words, where they only lack something, or else
// an example.
import { isList } from '../../../base/lists.ts';
import type { UnresolvedFragment } from '../types.ts';
import type { Compiled } from './call.ts';
import { ENDING } from './clause.ts';
import { LIMITS, type Refusal, refuse, UNREAD } from './limits.ts';

export function explain(
  sentence: string,
  refusal: Refusal | undefined,
  read: (sentence: string) => Compiled,
): Pick<UnresolvedFragment, 'reason' | 'rewrite' | 'nearest'> {
  const { reason, nearest = '', lacks, cut } = refusal ?? findLimit(sentence);
  const works = (offer: string): boolean => {
    const answer = read(offer);
    return isList(answer) && answer.length > 0;
  };
  // Whether the first half governs the second is for the player to say, so this is no rewrite.
  const halves = cut ? cutInTwo(sentence, cut) : undefined;
  if (halves?.every(works)) return refuse(reason, halves.join(''));
  const rewrite = lacks && COMPLETED[lacks](sentence);
  if (rewrite && works(rewrite)) return { reason, rewrite };
  const isMeant = FOREIGN.test(nearest) === FOREIGN.test(sentence) && gainIn(nearest) * gainIn(sentence) >= 0;
  return refuse(reason, isMeant ? nearest : undefined);
}

function findLimit(sentence: string): Refusal {
  // A whole story on one line need not be searched to its end.
  const opening = sentence.slice(0, LONGEST_OPENING);
  const [, reason = UNREAD, nearest] = LIMITS.find(([pattern]) => pattern.test(opening)) ?? [];
  return refuse(reason, nearest);
}

const LONGEST_OPENING = 80;

/** All that the player wrote, and what it lacks. */
const COMPLETED: Readonly<Record<NonNullable<Refusal['lacks']>, (sentence: string) => string>> = {
  rounds: (sentence) => `${sentence.replace(ENDING, '')}，持续2回合。`,
  basis: (sentence) =>
    sentence.replace(
      /(\d+%|一半)的?(?:(体[力势]|生命|咒力)|血量?)/,
      (_, share = '', resource = '体力') => `最大${resource}的${share}`,
    ),
};

const cutInTwo = (sentence: string, place: number): string[] =>
  [sentence.slice(0, place).replace(JOINT, ''), sentence.slice(place).replace(ENDING, '')].map(
    (half) => `${half}。`,
  );

const JOINT = /(?:[，,；;：:、\s①-⑨并且]|\d[.、]|同时|然后|但是?)+$/;

const FOREIGN = /敌|对[方手面]|目标/;
/** Above nothing where somebody only gains, below where he only loses. */
const gainIn = (sentence: string): number =>
  Number(/恢复|回(?!合)|加|获得/.test(sentence)) - Number(/[失扣掉损减消]|(?<!至)少/.test(sentence));
