// The blow of the card itself, and what each layer of a counter adds to somebody's figures.
import type { Refusal } from '../limits.ts';
import { NUMBER, numberIn, personOf, SHARE, shareIn, WHO } from '../words.ts';
import { readResource } from './resources.ts';
import {
  ACTS,
  AMOUNT,
  CHANGED,
  FIGURE,
  FIGURES,
  type Groups,
  isForeign,
  LABEL,
  type Row,
  readModifier,
  row,
} from './row.ts';
import type { Persons, Statement } from './types.ts';

/** 每层剑意都使伤害提高10%, but 每层天使伤害提高10% speaks of 天使. */
const PER_LAYER = `(?:每有?[一1]?层|(?=.+每层))${LABEL}??(?:每层)?[，,]?(?:(?<!层.)(?:[都均便也就会将能可以再给令]|额外)+)?(?:(?:(?<!层[天信大特退忍谦礼避])(?:使得?|让)|导致)其?)?`;

/**
 * Each row pairs a pattern that must fit the whole clause with a reader that builds a statement,
 * or returns undefined to decline what the pattern alone let through. Alternatives within one
 * pattern put their numbers in differently named groups, hence AMOUNT.replace and the ?? chains:
 * 额外造成5点伤害 fills amount and gives flat 5, 造成双倍伤害 fills times and gives multiplier 2. Damage that
 * is not the card's own blow goes through hurt and becomes a loss of 体力.
 */
export const BLOW_ROWS: readonly Row[] = [
  row(
    `(?:额外|附加|追加|增加|提[高升]|加|再|\\+)(?:造成|[追附增]加)?${AMOUNT}(?:额外)?伤害|造成${AMOUNT.replace('amount', 'more')}额外伤害|(?:${FIGURES.blow})(?:提[高升]|增加|加|\\+)(?<most>${NUMBER})点?`,
    ({ amount, more, most }) => ({ is: 'blow', flat: numberIn(amount ?? more ?? most ?? '') }),
  ),
  row(
    `(?:造成|打出)(?:(?<times>双|${NUMBER})倍|(?<share>${SHARE}))的?伤害|(?:${FIGURES.blow})(?:变[为成](?:原[来本]的?)?(?<more>双|${NUMBER})倍|[x×*](?<factor>${NUMBER})倍?)`,
    ({ times, share, more, factor = '' }) => ({
      is: 'blow',
      multiplier: share ? shareIn(share) : numberIn(times ?? more ?? factor),
    }),
  ),
  row(
    `(?:无视|穿透)(?:(?:${WHO})的?)?(?<share>${SHARE})的?(?:防御|格挡)|(?:穿甲|穿透)(?<part>${SHARE})`,
    ({ share, part = '' }) => ({ is: 'blow', penetrationRatio: shareIn(share ?? part) }),
  ),
  row(
    `(?:攻击(?:${WHO}))?(?:造成|打出?)(?:(?<who>${WHO})的?)?${AMOUNT}伤害`,
    ({ who, amount = '' }, persons) => {
      // With the enemy as subject the clause tells of his blow, which must not be taken for the
      // damage printed on this card.
      if (isForeign(persons.subject)) return undefined;
      const receiver = who ? personOf(who) : persons.receiver;
      // 对自己造成5点伤害 is no blow: it becomes a resource statement for self with amount -5.
      if (receiver === 'self') return hurt({ amount }, { receiver });
      const isForAll = receiver === 'all-enemies';
      return { is: 'printed', figure: 'damage', amount: numberIn(amount), isForAll };
    },
  ),
  row(`(?:攻击|打)(?<who>${WHO})|(?:造成|发动)(?:伤害|攻击)`, ({ who }, { receiver }) => {
    const met = who ? personOf(who) : receiver;
    if (met === 'all-enemies') return { is: 'sweep' };
    // Only a foe named behind the verb makes a strike. 对敌方造成伤害 has him as receiver and gives no
    // amount, so it is declined.
    return met === 'opponent' && !receiver ? { is: 'strike' } : undefined;
  }),
  row('(?:全体|群体|范围)攻击', () => ({ is: 'sweep' })),
  row(
    `造成(?:其|(?<who>${WHO})的?)?(?<basis>最大|当前|剩余)(?:体[力势]|生命)值?的?(?<share>${SHARE})的?伤害`,
    (groups, { subject, receiver = 'opponent' }) =>
      isForeign(subject) ? undefined : hurt(groups, { receiver }),
  ),
  // 每层刀意我的伤害提高3% speaks of 刀意, but 天地唯我 is a name.
  row(
    `${PER_LAYER}(?<![^层][^忘无自]我的?)(?<blow>${FIGURES.blow})?(?:提[高升]|[增追]加|额外造成|加|\\+)(?:(?<share>${SHARE})|${AMOUNT})的?(?<damage>伤害)?`,
    ({ label, share = '', amount = '', blow, damage }) =>
      (blow ?? damage) && !ACTS.test(label ?? '')
        ? { is: 'perLayer', label, share: shareIn(share), flat: numberIn(amount) }
        : undefined,
  ),
  // 每层怒气对敌人造成的伤害提高5% says whom it hits, not whose layers they are.
  row(
    `(?!.+[对向](?:${WHO}))${PER_LAYER}(?:(?<who>${WHO})的?)?${FIGURE}${CHANGED}(?<share>${SHARE})`,
    ({ label, ...groups }, persons) => {
      // 对手每有1层霜，自己造成的伤害提高50% names two.
      const modifier = readModifier(groups, groups.who ? {} : persons);
      // 敌方每有一层印记，伤害提高5%: hardly his.
      if (modifier?.figure === 'blow' && modifier.change > 0 && isForeign(modifier.target)) return undefined;
      // The label pattern takes nearly any run of characters, so a label that holds a deed such as
      // 失去 is turned down here.
      if (!modifier || ACTS.test(label ?? '')) return undefined;
      // The spread has to come first, or the modifier's own kind would overwrite 'layered'. When
      // the clause names whose figure changes, the layers belong to the subject, who may be
      // somebody else or nobody known.
      return { ...modifier, is: 'layered', label, holder: groups.who ? persons.subject : modifier.target };
    },
  ),
  row(`受到${AMOUNT}伤害`, (groups, persons) => (persons.receiver ? undefined : hurt(groups, persons))),
  // 使敌方流血3回合，每回合8点伤害
  row(`${AMOUNT}伤害`, (groups, persons) =>
    persons.isEveryRound && persons.topic === 'opponent' ? hurt(groups, persons) : undefined,
  ),
];

/**
 * Verb and resource are set after the spread, so they win over whatever the clause captured. Sign,
 * target and basis then follow the rules of readResource: 受到8点伤害 said of the enemy gives him
 * amount -8.
 */
function hurt(groups: Groups, persons: Persons): Statement | Refusal {
  return readResource({ ...groups, verb: '失去', resource: '体力' }, persons);
}
