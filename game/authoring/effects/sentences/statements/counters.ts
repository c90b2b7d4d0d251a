// Layers of a counter: gained, lost, spent.
import { NO_ONE, refuse } from '../limits.ts';
import { HURTS, NUMBER, numberIn } from '../words.ts';
import {
  COST,
  type Groups,
  isAddressed,
  isForeign,
  LABEL,
  type Row,
  receiverOf,
  row,
  TO_SOMEBODY,
} from './row.ts';
import type { Persons, Statement } from './types.ts';

const LAYERS = `(?<amount>${NUMBER})层的?`;
const STACK = '(?:叠加?|累[积计]|积[累攒]|获得|拥?有|持有)?[到至为是]?';
const MOST = `(?:(?:叠加)?上限|(?:最多|至多|最高|最大)(?:只?可以?|只?能)?|(?:可以?|能)(?=叠|累))${STACK}`;
/** 使剑意的层数增加2层 speaks of 剑意, and 使徒增加1层 of 使徒. */
const HOLDER = `(?:使(?![徒魔者命役用])得?|让(?![步贤渡位])|令(?![牌咒旗箭符]))?${LABEL}的?(?:层数)?`;
const LOST = '(?:减少|扣除|降低|减|-)';
/** 3点怒气 is a counter too, but 3点护盾 and 3点力量 promise more than a number. */
export const IS_COUNTED =
  /^(?!攻$|稳定.?$|.*(?:伤害|攻击|防御|护|力量|敏捷|智力|速度|幸运|经验|抗性|金币|行动力|点$))/;

export const COUNTER_ROWS: readonly Row[] = [
  row(`(?:${LABEL}的?(?:层数)?)??${MOST}(?<max>${NUMBER})层?`, ({ label, max = '' }) => ({
    is: 'cap',
    max: numberIn(max),
    ...(label && { label }),
  })),
  row(
    `(?<verb>获得|得到|叠加?|增加|积累|积?攒|积蓄|附加|施加|赋予|挂上?|加)[了上]?给?${TO_SOMEBODY}${LAYERS}${LABEL}(?:${MOST}(?<max>${NUMBER})层?)?`,
    ({ max, ...groups }, persons) => {
      const { verb = '', label = '' } = groups;
      if (/叠|附加|挂/.test(verb) && HURTS.test(label) && !isAddressed(groups, persons)) return NO_ONE;
      return { ...changeOf(groups, persons), ...(max !== undefined && { max: numberIn(max) }) };
    },
  ),
  row(`(?:获得|得到|积累|积攒|积蓄)(?<amount>${NUMBER})点的?${LABEL}`, (groups, persons) =>
    IS_COUNTED.test(groups.label ?? '') ? changeOf(groups, persons) : undefined,
  ),
  row(`(?:获得|增加|提高|提升|叠加?|加|\\+|减少|失去|消耗)了?(?:${NUMBER})层`, () =>
    refuse('没有写明是哪个计数', '命中后获得1层剑意。'),
  ),
  row(`${HOLDER}(?:增加|提[高升]|加|\\+)了?(?<amount>${NUMBER})层`, changeOf),
  row(`${HOLDER}${LOST}了?(?<amount>${NUMBER})层`, loss),
  row(`(?:失去|[移清]除|${LOST})了?${TO_SOMEBODY}${LAYERS}${LABEL}`, loss),
  row(`需?要?${COST}${LAYERS}${LABEL}(?:才能使用)?`, ({ label = '', amount = '' }, { subject }) =>
    isForeign(subject) ? undefined : { is: 'spend', label, amount: numberIn(amount) },
  ),
  row(
    `(?:清空|(?:失去|移除|(?<price>消耗|用[掉光]))(?:自己的?)?(?:全部|所有)的?)${LABEL}(?:层数)?`,
    readClearing,
  ),
  row(`${LABEL}(?:层数)?(?:清零|归零)`, readClearing),
];

function readClearing({ label = '', price }: Groups, { subject }: Persons): Statement | undefined {
  return isForeign(subject) || /^(?:伤害|冷却|闪避|命中)$/.test(label)
    ? undefined
    : { is: 'clear', label, isPrice: price !== undefined };
}

function loss(groups: Groups, persons: Persons): Statement {
  const change = changeOf(groups, persons);
  return { ...change, amount: 0 - change.amount };
}

function changeOf({ label = '', amount = '', ...groups }: Groups, persons: Persons) {
  return { is: 'counter' as const, label, target: receiverOf(groups, persons), amount: numberIn(amount) };
}
