// Why a sentence is left open, and what would work in its place: as far as possible, the player's own words.
import { isList } from '../../../base/lists.ts';
import type { Compiled } from './call.ts';
import { ENDING } from './clause.ts';
import { LIMITS, type Refusal, refuse, UNREAD } from './limits.ts';

export function explain(
  sentence: string,
  refusal: Refusal | undefined,
  read: (sentence: string) => Compiled,
): Refusal {
  const { reason, nearest = '' } = findNearest(sentence, refusal, read);
  const isMeant = FOREIGN.test(nearest) === FOREIGN.test(sentence) && gainIn(nearest) * gainIn(sentence) >= 0;
  return refuse(reason, isMeant ? nearest : undefined);
}

function findNearest(
  sentence: string,
  refusal: Refusal | undefined,
  read: (sentence: string) => Compiled,
): Refusal {
  const works = (offer: string): boolean => {
    const answer = offer === sentence ? undefined : read(offer);
    return isList(answer) && answer.length > 0;
  };
  if (refusal) {
    const { reason, nearest, lacks, cut } = refusal;
    const offers = [
      ...(cut ? [cutInTwo(sentence, cut)] : []),
      ...(lacks ? [[COMPLETED[lacks](sentence)]] : []),
    ];
    return refuse(reason, offers.find((offer) => offer.every(works))?.join('') ?? nearest);
  }
  // A whole story on one line need not be searched to its end.
  const opening = sentence.slice(0, LONGEST_OFFER);
  const [, limit = UNREAD, example] = LIMITS.find(([pattern]) => pattern.test(opening)) ?? [];
  const own = sentence.length > LONGEST_OFFER ? undefined : shortened(sentence).find(works);
  const reason = IS_CHANCE.test(sentence) ? '对战效果没有概率：写上去就每次都发生' : limit;
  return refuse(reason, own ?? example);
}

const IS_CHANCE = /概率|几率|机率|随机|硬币|可能|有机会/;
const CHANCE =
  /(?:有|以)?(?:\d+%|一半|一定|[一二两三四五六七八九]成)?的?(?:概率|几率|机率|可能|机会)(?:性|会)?/;

const COMPLETED: Readonly<Record<NonNullable<Refusal['lacks']>, (sentence: string) => string>> = {
  rounds: (sentence) => `${sentence.replace(ENDING, '')}，持续2回合。`,
  basis: (sentence) =>
    sentence.replace(
      /(\d+%|一半)的?(体力|体势|生命|咒力)|(\d+%|一半)的?血量?/,
      (_, share = '', resource = '体力', other = '') => `最大${resource}的${share || other}`,
    ),
};

const cutInTwo = (sentence: string, place: number): string[] =>
  [sentence.slice(0, place).replace(JOINT, ''), sentence.slice(place).replace(ENDING, '')].map(
    (half) => `${half}。`,
  );

const JOINT = /(?:[，,；;：:、\s①-⑨]|\d[.、]|并且?|且|同时|然后|但是?)+$/;

/** Without its chance, and without each of its clauses by turns. */
function shortened(sentence: string): string[] {
  const clauses = sentence.replace(ENDING, '').split(/[，,；;：:（(]/);
  return [
    sentence.replace(CHANCE, ''),
    sentence.replace(/^【[^】]*】/, ''),
    // Without the clause that names him, his loss would be one's own.
    ...clauses.flatMap((clause, left) =>
      FOREIGN.test(clause) ? [] : `${clauses.filter((_, place) => place !== left).join('，')}。`,
    ),
  ];
}

const FOREIGN = /敌|对[方手面]|目标/;
/** Above nothing where somebody only gains, below where he only loses. */
const gainIn = (sentence: string): number =>
  Number(/恢复|回(?!合)|加|获得/.test(sentence)) - Number(/[失扣掉损减消]|(?<!至)少/.test(sentence));
const LONGEST_OFFER = 80;
