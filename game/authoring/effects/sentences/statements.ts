// What a clause can state. Each row answers for the whole clause: its pattern fits from end to end, or not at all.
import { isRefusal, type Refusal, refuse } from './limits.ts';
import { BLOW_ROWS } from './statements/blows.ts';
import { CARD_ROWS } from './statements/cards.ts';
import { COUNTER_ROWS } from './statements/counters.ts';
import { LASTING_ROWS } from './statements/lasting.ts';
import { RESOURCE_ROWS } from './statements/resources.ts';
import { ACTS, isForeign, LABEL, type Row, row } from './statements/row.ts';
import type { Persons, Statement } from './statements/types.ts';
import { HURTS, isCounted, isName, NUMBER, numberIn, ROUNDS } from './words.ts';

export function readStatement(words: string, persons: Persons): Statement | Refusal | undefined {
  for (const [pattern, read] of ROWS) {
    const match = pattern.exec(words);
    const { label = '' } = match?.groups ?? {};
    if (!match || !isName(label) || (/层|清|全部|所有/.test(words) && MORE_THAN_COUNTER.test(label)))
      continue;
    const statement = read({ ...match.groups }, persons);
    if (statement && (isRefusal(statement) || canBe(statement, persons))) return statement;
  }
  return undefined;
}

/** Only whoever plays the card pays for it, summons and strikes, and he does not strike himself. */
const canBe = (statement: Statement, { subject, receiver }: Persons): boolean =>
  'target' in statement ||
  !(isForeign(subject) || (receiver === 'self' && /blow|perLayer/.test(statement.is)));

/** 清空我的怒气 speaks of 怒气. 消耗3层怒气攻击 spends it, and says nothing clear of the blow. */
const MORE_THAN_COUNTER =
  /^我的|..(?:[会将就便先叠]|攻击|恢复(?:体力)?|触发|生效|引爆|爆炸|消失|吸血|眩晕|一下|[翻加]倍|减半|清零|[秒斩击]杀|打人|代价|次)$/;

/** The first that fits speaks, so the rows for any name stand last. */
const ROWS: readonly Row[] = [
  ...COUNTER_ROWS,
  ...BLOW_ROWS,
  ...RESOURCE_ROWS,
  ...LASTING_ROWS,
  ...CARD_ROWS,
  row(`${LABEL}(?:\\+|(?<!增)加)(?<amount>${NUMBER})`, ({ label = '', amount = '' }) =>
    isCounted(label) ? refuse('计数要写几层', `获得${amount}层${label}。`) : undefined,
  ),
  row(`(?<label>[\\u3400-\\u9fff]{1,4}?)了?(?<rounds>${ROUNDS})?`, ({ label = '', rounds = '' }, persons) =>
    (persons.isCaused || rounds || HURTS.test(label)) && persons.subject && !ACTS.test(label)
      ? {
          is: 'status',
          label,
          target: persons.subject,
          rounds: numberIn(rounds),
          needsFigures: true,
        }
      : undefined,
  ),
];
