// 体力, 咒力 and 稳定: given, taken, paid.
import { type Refusal, refuse } from '../limits.ts';
import { numberIn, personOf, RESOURCE, RESOURCE_NAMES, resourceOf, SHARE, shareIn, WHO } from '../words.ts';
import {
  AMOUNT,
  COST,
  DOWN,
  GAIN,
  type Groups,
  isForeign,
  LOSS,
  objectOf,
  type Row,
  row,
  TO_SOMEBODY,
  UP,
} from './row.ts';
import type { Persons, ResourceChange } from './types.ts';

const PAID = '(?:为代价)?';
const HP_MAX = '最大(?:体力|体势|生命)值?';

export const RESOURCE_ROWS: readonly Row[] = [
  row(`${COST}${AMOUNT}(?<resource>${RESOURCE})${PAID}`, ({ amount = '', resource = '' }, { subject }) => {
    if (isForeign(subject)) return undefined;
    return resourceOf(resource) === 'hp'
      ? { is: 'hpCost', amount: numberIn(amount), ratio: 0 }
      : { is: 'printed', figure: 'ce', amount: numberIn(amount) };
  }),
  row(
    `${COST}(?:${HP_MAX}的?(?<share>${SHARE})|(?<part>${SHARE})的?${HP_MAX})${PAID}`,
    ({ share, part = '' }, { subject }) =>
      isForeign(subject) ? undefined : { is: 'hpCost', amount: 0, ratio: shareIn(share ?? part) },
  ),
  row(`${COST}(?<share>${SHARE})的?(?:体力|体势|生命|血量?)${PAID}`, () =>
    refuse('没有写明按最大值还是当前值', '牺牲最大体力的50%。', 'basis'),
  ),
  row(
    `(?:吸[取收]?|夺取|偷取?|抽取|抢[走夺]?)了?(?:(?<who>${WHO})的?)?(?:${AMOUNT}(?<resource>${RESOURCE})|血${AMOUNT.replace('amount', 'blood')})`,
    ({ who, amount, blood = '', resource = '血' }, { subject, receiver = 'opponent' }) => {
      const victim = who ? personOf(who) : receiver;
      if (!isForeign(victim) || isForeign(subject)) return undefined;
      return { is: 'drain', resource: resourceOf(resource), amount: numberIn(amount ?? blood) };
    },
  ),
  row(`(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}${AMOUNT}(?<resource>${RESOURCE})`, readResource),
  row(`(?<resource>${RESOURCE})(?<verb>${GAIN}|${LOSS})了?${AMOUNT}`, readResource),
  row(`(?<verb>${GAIN}|${LOSS})${TO_SOMEBODY}(?<resource>${RESOURCE})${AMOUNT}`, readResource),
  row(
    `(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}(?<basis>最大|当前|剩余)?的?(?<resource>${RESOURCE})(?:上限)?的?(?<share>${SHARE})`,
    readResource,
  ),
  row(`(?<resource>${RESOURCE})(?<verb>${GAIN}|${LOSS})了?(?<share>${SHARE})`, readResource),
  row(
    `(?:咒力|蓝[量条]?)(?:清零|归零|清空)|(?:清空|耗尽|失去)${TO_SOMEBODY}(?:全部|所有)?的?(?:咒力|蓝[量条]?)`,
    (groups, persons) =>
      readResource({ ...groups, verb: '失去', resource: '咒力', basis: '最大', share: '100%' }, persons),
  ),
  row(
    `(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}(?<share>${SHARE})的?(?<basis>最大|当前|剩余)?的?(?<resource>${RESOURCE})(?:上限)?`,
    readResource,
  ),
  row(
    `(?<verb>恢复|回复|补充|回|补|加)了?${TO_SOMEBODY}(?:满|全部的?|所有的?)(?<resource>${RESOURCE})|(?<other>${RESOURCE})(?:回|补|回复|恢复|加)到?满值?`,
    ({ resource, other, ...groups }, persons) =>
      readResource({ ...groups, verb: '恢复', resource: resource ?? other, share: '100%' }, persons),
  ),
  row(`(?<verb>治疗|治愈|自愈)了?${TO_SOMEBODY}${AMOUNT}`, (groups, persons) =>
    readResource({ ...groups, resource: '体力' }, persons),
  ),
  row(`稳定[度性]?(?:恢复|${UP}|${DOWN})(?<share>${SHARE})`, readStability),
  row(`(?:恢复|${UP}|${DOWN})${TO_SOMEBODY}(?<share>${SHARE})的?稳定[度性]?`, readStability),

  row(
    `(?:拥?有|具有)?${AMOUNT}(?<resource>${RESOURCE})|(?<other>${RESOURCE})${AMOUNT.replace('amount', 'behind')}`,
    ({ amount, behind = '', resource, other = '' }) => ({
      is: 'also',
      resource: resourceOf(resource ?? other),
      amount: numberIn(amount ?? behind),
    }),
  ),
];

const IS_LOSS = new RegExp(`^(?:${LOSS})$`);

function readResource(
  { verb = '', resource: word = '', amount, share, basis, ...groups }: Groups,
  persons: Persons,
): ResourceChange | Refusal {
  const { subject, receiver, topic } = persons;
  const isLoss = IS_LOSS.test(verb);
  const named = objectOf(groups, persons) ?? receiver ?? subject;
  if (!named && !topic && /扣|减|降低|-/.test(verb))
    return refuse('没有写明是谁的', `敌方失去${amount ?? 10}点${RESOURCE_NAMES[resourceOf(word)]}。`);
  const target = named ?? (isLoss ? topic : undefined) ?? 'self';
  const resource = resourceOf(word);
  const sign = isLoss ? -1 : 1;
  if (amount !== undefined) return { is: 'resource', resource, target, amount: sign * numberIn(amount) };
  if (isLoss && !basis) {
    const loser = isForeign(target) ? '敌方' : '自己';
    const nearest = `${loser}失去最大${RESOURCE_NAMES[resource]}的${share}。`;
    return refuse('没有写明按最大值还是当前值', nearest, 'basis');
  }
  return {
    is: 'resource',
    resource,
    target,
    amount: 0,
    basis: basis === '当前' || basis === '剩余' ? 'current' : 'max',
    ratio: sign * shareIn(share ?? ''),
  };
}

function readStability({ down, share = '', ...groups }: Groups, persons: Persons): ResourceChange {
  const target = objectOf(groups, persons) ?? persons.receiver ?? persons.subject ?? 'self';
  return { is: 'resource', resource: 'stability', target, amount: shareIn(share) * (down ? -1 : 1) };
}
