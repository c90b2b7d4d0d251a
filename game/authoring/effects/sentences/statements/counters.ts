// Layers of a counter: gained, lost, spent.
import { NO_ONE, refuse } from '../limits.ts';
import { HURTS, isCounted, NUMBER, numberIn } from '../words.ts';
import { COST, type Groups, LABEL, type Row, receiverOf, row, TO_SOMEBODY } from './row.ts';
import type { Persons, Statement } from './types.ts';

const LAYERS = `(?<amount>${NUMBER})层的?`;
const STACK = '(?:叠加?|累[积计]|积[累攒]|获得|拥?有|持有)?[到至为是]?';
/**
 * The lookahead only peeks at 叠 or 累, which leaves the word itself for STACK to consume.
 */
const MOST = `(?:(?:叠加)?上限|(?:最多|至多|最高|最大)(?:只?可以?|只?能)?|(?:可以?|能)(?=叠|累))${STACK}`;
/** 使剑意的层数增加2层 speaks of 剑意, and 使徒增加1层 of 使徒. */
const HOLDER = `(?:使(?![徒魔者命役用])得?|让(?![步贤渡位])|令(?![牌咒旗箭符]))?${LABEL}的?(?:层数)?`;
const LOST = '减少|扣除|降低|减|-';

/**
 * Gains and losses end in changeOf, emptied counters in readClearing. 获得3层剑意最多5层 gives self amount
 * 3 with max 5, while layers without a counter's name are refused with an example.
 */
export const COUNTER_ROWS: readonly Row[] = [
  row(`(?:${LABEL}的?(?:层数)?)??${MOST}(?<max>${NUMBER})层?`, ({ label, max = '' }) => ({
    is: 'cap',
    max: numberIn(max),
    ...(label && { label }),
  })),
  row(
    `(?<verb>获得|得到|叠加?|增加|积累|积?攒|积蓄|附加|施加|赋予|挂上?|加)[了上]?给?${TO_SOMEBODY}${LAYERS}${LABEL}(?:${MOST}(?<max>${NUMBER})层?)?`,
    (groups, persons) => {
      // 叠加2层中毒 with nobody named would fall to the player himself in changeOf, so it is refused
      // instead. 施加 needs no such check, since receiverOf then means the opponent.
      const isCurse = /叠|附加|挂/.test(groups.verb ?? '') && HURTS.test(groups.label ?? '');
      return isCurse && !receiverOf(groups, persons) ? NO_ONE : changeOf(groups, persons);
    },
  ),
  row(`(?:获得|得到|积累|积攒|积蓄)(?<amount>${NUMBER})点的?${LABEL}`, (groups, persons) =>
    isCounted(groups.label ?? '') ? changeOf(groups, persons) : undefined,
  ),
  row(`(?:获得|增加|提[高升]|叠加?|加|\\+|减少|失去|消耗)了?(?:${NUMBER})层`, () =>
    refuse('没有写明是哪个计数', '命中后获得1层剑意。'),
  ),
  row(`${HOLDER}(?:增加|提[高升]|加|\\+|(?<lost>${LOST}))了?(?<amount>${NUMBER})层`, changeOf),
  row(`(?<lost>失去|[移清]除|${LOST})了?${TO_SOMEBODY}${LAYERS}${LABEL}`, changeOf),
  row(`需?要?${COST}${LAYERS}${LABEL}(?:才能使用)?`, ({ label = '', amount = '' }) => ({
    is: 'spend',
    label,
    amount: numberIn(amount),
  })),
  row(
    `(?:清空|(?:失去|移除|(?<price>消耗|用[掉光]))(?:自己的?)?(?:全部|所有)的?)${LABEL}(?:层数)?`,
    readClearing,
  ),
  row(`${HOLDER}(?:清零|归零)`, readClearing),
];

function readClearing({ label = '', price }: Groups): Statement | undefined {
  // These words name damage or figures, not counters, so 冷却清零 is left alone.
  if (/^(?:伤害|冷却|闪避|命中)$/.test(label)) return undefined;
  // Only 消耗 and 用掉 or 用光 fill the price group: 消耗全部剑意 is a price, 清空剑意 is not.
  return { is: 'clear', label, isPrice: price !== undefined };
}

function changeOf({ label = '', amount = '', lost, max, ...groups }: Groups, persons: Persons): Statement {
  const target = receiverOf(groups, persons) ?? 'self';
  // Subtracting from 0 keeps a loss of zero layers at 0, where a minus sign would give -0.
  const change = lost ? 0 - numberIn(amount) : numberIn(amount);
  return { is: 'counter', label, target, amount: change, ...(max && { max: numberIn(max) }) };
}
