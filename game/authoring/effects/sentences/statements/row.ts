// A row answers for a whole clause. Here are the words that the rows share, and who is meant by them.
import { keysOf } from '../../../../base/json.ts';
import type { AtomicTarget } from '../../../../duel/atomic-effects/tools.ts';
import type { Refusal } from '../limits.ts';
import { NAME, NUMBER, personOf, shareIn, WHO } from '../words.ts';
import type { ModifiedFigure, Persons, Statement } from './types.ts';

export type Groups = Readonly<Record<string, string | undefined>>;
export type Row = readonly [RegExp, (groups: Groups, persons: Persons) => Statement | Refusal | undefined];

export const row = (pattern: string, read: Row[1]): Row => [new RegExp(`^(?:${pattern})$`, 'i'), read];

/** What is done to somebody can name him behind the verb. 获得敌方的咒力 would take it from him. */
const GIVE = String.raw`[恢回][复覆]|增加|补充|治疗|治愈|回|加|\+`;
export const GAIN = `${GIVE}|获得|得到|返还|换[取来]?`;
const TAKE = '扣除|扣掉|扣|打掉|掉|减少|削减|降低|-';
export const LOSS = `${TAKE}|失去|损失|流失|自损|少`;
export const TO_SOMEBODY = `(?:(?<=(?:${GIVE}|${TAKE}|提[高升]|[清移解]除|驱散|[施附]加|赋予|给予?)了?)(?<who>${WHO})(?:身上)?的?)?`;
export const COST = '(?:消耗|花费|[花用]掉|付出|支付|牺牲|献祭|以)(?:自己|自身)?的?';
export const CHANGED = String.raw`(?:提[高升]|增[加强]|上升|加|\+|(?<down>降低|下降|减[少弱]?|-))了?`;
export const AMOUNT = `(?<amount>${NUMBER})[点滴]?的?`;
export const LABEL = `(?<label>${NAME})`;

export const FIGURES: Readonly<Record<ModifiedFigure, string>> = {
  incoming: '(?:受到|[承所]受)的?(?:全部|所有)?伤害|受伤',
  outgoing: '(?:造成|输出)的?(?:全部|所有)?伤害',
  blow: '(?:[本这此]次|所有|全部|这一击|这张(?:牌|手札)|[此本该]牌)?的?(?:攻击|技能)?的?伤害|攻击力?|攻|威力',
  hit: '命中率?',
  evasion: '闪避率?|回避率?',
};
export const FIGURE = `(?:${keysOf(FIGURES)
  .map((figure) => `(?<${figure}>${FIGURES[figure]})`)
  .join('|')})`;

/** Deeds name nothing. */
export const ACTS =
  /[不无没能]|会$|体[力势]|生命|咒力|[恢回]复|获得|失去|减少|增加|提高|降低|造成|受到|攻击|行动|停止|跳过|变[成为]|领域/;

export const isForeign = (person: AtomicTarget | undefined): boolean =>
  person !== undefined && person !== 'self';

/** 敌方恢复自己 means the enemy. */
function objectOf({ who }: Groups, { subject }: Persons): AtomicTarget | undefined {
  const person = who && personOf(who);
  return person === 'self' ? (subject ?? 'self') : person || undefined;
}

/** Whom the clause itself names. */
export const personIn = (groups: Groups, persons: Persons): AtomicTarget | undefined =>
  objectOf(groups, persons) ?? persons.receiver ?? persons.subject;

/** Who stands directly before the verb, or in his place behind it. Nobody gives a curse to himself unasked. */
export const receiverOf = (groups: Groups, persons: Persons): AtomicTarget | undefined =>
  personIn(groups, persons) ?? (/施加|[赋给]予/.test(groups.verb ?? '') ? 'opponent' : undefined);

const OWN_BLOW = /^[本这此该]/;

export function readModifier(
  { down, share = '', ...groups }: Groups,
  persons: Persons,
): Extract<Statement, { is: 'modifier' }> | undefined {
  const { subject, receiver } = persons;
  const figure = keysOf(FIGURES).find((key) => groups[key]);
  // Rates are added to, so they cannot be halved or doubled.
  if (!figure || (/hit|evasion/.test(figure) && /[倍半]/.test(share))) return undefined;
  // 这张牌的伤害 is one's own, and so is 对敌方造成的伤害, and whatever does good: 对敌方命中率提高.
  const isOfCard = OWN_BLOW.test(groups[figure] ?? '');
  const owner = isOfCard ? 'self' : undefined;
  const isGood = (down !== undefined) === (figure === 'incoming');
  const target =
    objectOf(groups, persons) ?? subject ?? owner ?? (isGood || figure === 'outgoing' ? undefined : receiver);
  return { is: 'modifier', figure, change: shareIn(share) * (down ? -1 : 1), target, isOfCard };
}
