// 体力, 咒力 and 稳定: given, taken, paid.
import { NO_ONE, type Refusal, refuse } from '../limits.ts';
import { numberIn, personOf, RESOURCE, RESOURCE_NAMES, resourceOf, SHARE, shareIn, WHO } from '../words.ts';
import {
  AMOUNT,
  CHANGED,
  COST,
  GAIN,
  type Groups,
  isForeign,
  LOSS,
  personIn,
  type Row,
  row,
  TO_SOMEBODY,
} from './row.ts';
import type { Persons, ResourceChange } from './types.ts';

const CHANGE = `(?<verb>${GAIN}|${LOSS})了?`;
const PAID = '(?:为代价)?';
const HP_MAX = '最大(?:体[力势]|生命)值?';

/**
 * What is paid becomes hpCost or a printed ce figure, and what is given or taken mostly goes
 * through readResource. Costs keep flat and relative parts apart: 牺牲10点体力 has amount 10 and ratio
 * 0, 牺牲最大体力的20% has amount 0 and ratio 0.2.
 */
export const RESOURCE_ROWS: readonly Row[] = [
  row(`${COST}${AMOUNT}(?<resource>${RESOURCE})${PAID}`, ({ amount = '', resource = '' }) =>
    resourceOf(resource) === 'hp'
      ? { is: 'hpCost', amount: numberIn(amount), ratio: 0 }
      : { is: 'printed', figure: 'ce', amount: numberIn(amount) },
  ),
  row(
    `${COST}(?:${HP_MAX}的?(?<share>${SHARE})|(?<part>${SHARE})的?${HP_MAX})${PAID}`,
    ({ share, part = '' }) => ({ is: 'hpCost', amount: 0, ratio: shareIn(share ?? part) }),
  ),
  row(`${COST}(?<share>${SHARE})的?(?:体[力势]|生命|血量?)${PAID}`, () =>
    refuse('没有写明按最大值还是当前值', '牺牲最大体力的50%。', 'basis'),
  ),
  row(
    `(?:吸[取收]?|夺取|偷取?|抽取|抢[走夺]?)了?(?:(?<who>${WHO})的?)?(?:${AMOUNT}(?<resource>${RESOURCE})|血${AMOUNT.replace('amount', 'blood')})`,
    ({ who, amount, blood = '', resource = '血' }, { receiver = 'opponent' }) =>
      isForeign(who ? personOf(who) : receiver)
        ? { is: 'drain', resource: resourceOf(resource), amount: numberIn(amount ?? blood) }
        : undefined,
  ),
  // His own is paid with the card.
  row(`消耗(?<who>${WHO})的?${AMOUNT}(?<resource>${RESOURCE})`, (groups, persons) =>
    isForeign(personOf(groups.who ?? '')) ? readResource({ ...groups, verb: '失去' }, persons) : undefined,
  ),
  row(`${CHANGE}${TO_SOMEBODY}${AMOUNT}(?<resource>${RESOURCE})`, readResource),
  row(`(?<resource>${RESOURCE})${CHANGE}(?:${AMOUNT}|(?<share>${SHARE}))`, readResource),
  row(`${CHANGE}${TO_SOMEBODY}(?<resource>${RESOURCE})${AMOUNT}`, readResource),
  row(
    `${CHANGE}${TO_SOMEBODY}(?<basis>最大|当前|剩余)?的?(?<resource>${RESOURCE})(?:上限)?的?(?<share>${SHARE})`,
    readResource,
  ),
  row(
    `(?:咒力|蓝[量条]?)(?:清零|归零|清空)|(?:清空|(?<own>耗尽)|失去)${TO_SOMEBODY}(?:全部|所有)?的?(?:咒力|蓝[量条]?)`,
    ({ own, ...groups }, persons) => {
      // Emptying the pool is written as losing 100% of its maximum, so ratio comes out as -1. 耗尽
      // takes the verb of a deed done to oneself, which lets it fall to self when nobody is named.
      const whole = { verb: own ? OWN_DEED : '失去', resource: '咒力', basis: '最大', share: '100%' };
      return readResource({ ...groups, ...whole }, persons);
    },
  ),
  row(
    `${CHANGE}${TO_SOMEBODY}(?<share>${SHARE})的?(?<basis>最大|当前|剩余)?的?(?<resource>${RESOURCE})(?:上限)?`,
    readResource,
  ),
  row(
    `(?:[恢回]复|补充|回|补|加)了?${TO_SOMEBODY}(?:满|全部的?|所有的?)(?<resource>${RESOURCE})|(?<other>${RESOURCE})(?:[恢回]复|[回补加])到?满值?`,
    ({ resource, other, ...groups }, persons) =>
      readResource({ ...groups, verb: '恢复', resource: resource ?? other, share: '100%' }, persons),
  ),
  row(`(?<verb>治疗|治愈|自愈)了?${TO_SOMEBODY}${AMOUNT}`, (groups, persons) =>
    readResource({ ...groups, resource: '体力' }, persons),
  ),
  row(`稳定[度性]?(?:恢复|${CHANGED})(?<share>${SHARE})`, readStability),
  row(`(?:恢复|${CHANGED})${TO_SOMEBODY}(?<share>${SHARE})的?稳定[度性]?`, readStability),

  row(
    `(?:拥?有|具有)?${AMOUNT}(?<resource>${RESOURCE})|(?<other>${RESOURCE})${AMOUNT.replace('amount', 'behind')}`,
    ({ amount, behind = '', resource, other = '' }) => ({
      is: 'also',
      resource: resourceOf(resource ?? other),
      amount: numberIn(amount ?? behind),
    }),
  ),
];

/** A loss that nobody else can suffer. */
const OWN_DEED = '自损';
/**
 * The group makes both anchors hold for every alternative, not just for the first and the last.
 */
const IS_LOSS = new RegExp(`^(?:${LOSS})$`);

/**
 * The target is settled first, then a flat amount wins over a share. A share of a loss needs a
 * stated basis, while a gain without one counts from the maximum: 恢复20%体力 gives basis 'max' and
 * ratio 0.2.
 */
export function readResource(
  { verb = '', resource: word = '', amount, share, basis, ...groups }: Groups,
  persons: Persons,
): ResourceChange | Refusal {
  const isLoss = IS_LOSS.test(verb);
  // A loss that names nobody goes on with the one spoken of before, and without such a topic it is
  // refused. A gain, or 自损, falls to self.
  const target = personIn(groups, persons) ?? (isLoss && verb !== OWN_DEED ? persons.topic : 'self');
  if (!target) return NO_ONE;
  const resource = resourceOf(word);
  const sign = isLoss ? -1 : 1;
  if (amount !== undefined) return { is: 'resource', resource, target, amount: sign * numberIn(amount) };
  if (isLoss && !basis) {
    const loser = isForeign(target) ? '敌方' : '自己';
    // The suggestion keeps the writer's own share and person: 敌方失去20%体力 is answered with
    // 敌方失去最大体力的20%。
    const nearest = `${loser}失去最大${RESOURCE_NAMES[resource]}的${share}。`;
    return refuse('没有写明按最大值还是当前值', nearest, 'basis');
  }
  // Here amount stays 0 and the signed ratio carries the change: 失去当前体力的20% gives -0.2 with basis
  // 'current'.
  const ratio = sign * shareIn(share ?? '');
  const isCurrent = basis === '当前' || basis === '剩余';
  return { is: 'resource', resource, target, amount: 0, basis: isCurrent ? 'current' : 'max', ratio };
}

/**
 * Stability takes its share directly as the amount, with no basis or ratio, so a drop of 20% is
 * -0.2. Unlike readResource it ignores the topic: a loss that names nobody is refused, and a gain
 * goes to self.
 */
function readStability({ down, share = '', ...groups }: Groups, persons: Persons): ResourceChange | Refusal {
  const target = personIn(groups, persons) ?? (down ? undefined : 'self');
  const amount = shareIn(share) * (down ? -1 : 1);
  return target ? { is: 'resource', resource: 'stability', target, amount } : NO_ONE;
}
