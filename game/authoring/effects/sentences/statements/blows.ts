// The blow of the card itself, and what each layer of a counter adds to somebody's figures.
import type { AtomicTarget } from '../../../../duel/atomic-effects/tools.ts';
import { NO_ONE } from '../limits.ts';
import { isName, NAME, NUMBER, numberIn, personOf, SHARE, shareIn, WHO } from '../words.ts';
import {
  ACTS,
  AMOUNT,
  DOWN,
  FIGURE,
  FIGURES,
  isForeign,
  LABEL,
  type Row,
  readModifier,
  row,
  strikesEnemy,
  UP,
} from './row.ts';
import type { ResourceChange } from './types.ts';

/** 每层剑意都使伤害提高10%, but 每层天使伤害提高10% speaks of 天使. */
const PER_LAYER = `(?:${LABEL}每层|每有?[一1]?层(?<other>${NAME})??)[，,]?(?:(?<!层.)(?:[都均便也就会将能可以再给令]|额外)+)?(?:(?<!层[天信大特退忍谦礼避])[使让]其?)?`;

export const BLOW_ROWS: readonly Row[] = [
  row(
    `(?:额外|附加|追加|增加|提[高升]|加|再|\\+)(?:造成|[追附增]加)?${AMOUNT}(?:额外)?伤害|造成${AMOUNT.replace('amount', 'more')}额外伤害|(?:${FIGURES.blow})(?:提[高升]|增加|加|\\+)(?<most>${NUMBER})点?`,
    ({ amount, more, most }, persons) =>
      strikesEnemy(persons) ? { is: 'blow', flat: numberIn(amount ?? more ?? most ?? '') } : undefined,
  ),
  row(
    `(?:造成|打出)(?:(?<times>双|${NUMBER})倍|(?<share>${SHARE}))的?伤害|(?:${FIGURES.blow})(?:变[为成](?:原[来本]的?)?(?<more>双|${NUMBER})倍|[x×*](?<factor>${NUMBER})倍?)`,
    ({ times, share, more, factor: written }, persons) => {
      if (!strikesEnemy(persons)) return undefined;
      const factor = times ?? more ?? written ?? '双';
      const multiplier = share ? shareIn(share) : factor === '双' ? 2 : numberIn(factor);
      return { is: 'blow', multiplier };
    },
  ),
  row(
    `(?:无视|穿透)(?:(?:${WHO})的?)?(?<share>${SHARE})的?(?:防御|格挡)|(?:穿甲|穿透)(?<part>${SHARE})`,
    ({ share, part = '' }, persons) =>
      strikesEnemy(persons) ? { is: 'blow', penetrationRatio: shareIn(share ?? part) } : undefined,
  ),
  row(
    `(?:攻击(?:${WHO}))?(?:造成|打出?)(?:(?<who>${WHO})的?)?${AMOUNT}伤害`,
    ({ who, amount = '' }, persons) => {
      if (isForeign(persons.subject)) return undefined;
      const receiver = who ? personOf(who) : persons.receiver;
      if (receiver === 'self') return loseHp('self', amount);
      return {
        is: 'printed',
        figure: 'damage',
        amount: numberIn(amount),
        isForAll: receiver === 'all-enemies',
      };
    },
  ),
  row(`(?:攻击|打)(?<who>${WHO})|(?:造成|发动)(?:伤害|攻击)`, ({ who }, { subject, receiver }) =>
    (who ? personOf(who) : receiver) === 'all-enemies' && !isForeign(subject) ? { is: 'sweep' } : undefined,
  ),
  row(`(?:攻击|打)(?<who>${WHO})`, ({ who = '' }, { subject, receiver }) =>
    personOf(who) === 'opponent' && !isForeign(subject) && !receiver ? { is: 'strike' } : undefined,
  ),
  row('(?:全体|群体|范围)攻击', (_, { subject }) => (isForeign(subject) ? undefined : { is: 'sweep' })),
  row(
    `造成(?:其|(?<who>${WHO})的?)?(?<basis>最大|当前|剩余)(?:体[力势]|生命)值?的?(?<share>${SHARE})的?伤害`,
    ({ who, basis, share = '' }, { subject, receiver }) =>
      isForeign(subject)
        ? undefined
        : {
            ...{ is: 'resource', resource: 'hp', amount: 0, ratio: 0 - shareIn(share) },
            target: who ? personOf(who) : (receiver ?? 'opponent'),
            basis: basis === '最大' ? 'max' : 'current',
          },
  ),
  row(
    `${PER_LAYER}(?<blow>${FIGURES.blow})?(?:提[高升]|[增追]加|额外造成|加|\\+)(?:(?<share>${SHARE})|${AMOUNT})的?(?<damage>伤害)?`,
    ({ label, other, share, amount, blow, damage }, persons) =>
      (blow ?? damage) && strikesEnemy(persons) && isName(other ?? '') && !ACTS.test(label ?? other ?? '')
        ? {
            is: 'perLayer',
            label: label ?? other,
            share: share ? shareIn(share) : 0,
            flat: amount ? numberIn(amount) : 0,
          }
        : undefined,
  ),
  row(
    `${PER_LAYER}(?:(?<who>${WHO})的?)?${FIGURE}(?:${UP}|${DOWN})(?<share>${SHARE})`,
    ({ label, other, ...groups }, persons) => {
      const modifier = readModifier(groups, persons);
      // 敌方每有一层印记，伤害提高5%: hardly his.
      if (modifier?.figure === 'blow' && modifier.change > 0 && isForeign(modifier.target)) return undefined;
      if (!modifier || !isName(other ?? '') || ACTS.test(label ?? other ?? '')) return undefined;
      return { ...modifier, is: 'layered', label: label ?? other };
    },
  ),
  row(`受到${AMOUNT}伤害`, ({ amount = '' }, { subject, topic }) => {
    const target = subject ?? topic;
    return target ? loseHp(target, amount) : NO_ONE;
  }),
  // 使敌方流血3回合，每回合8点伤害
  row(`${AMOUNT}伤害`, ({ amount = '' }, { topic, isEveryRound }) =>
    isEveryRound && isForeign(topic) ? loseHp('opponent', amount) : undefined,
  ),
];

const loseHp = (target: AtomicTarget, amount: string): ResourceChange => ({
  is: 'resource',
  resource: 'hp',
  target,
  amount: 0 - numberIn(amount),
});
