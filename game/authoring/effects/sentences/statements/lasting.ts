// What holds for some rounds.
import { isKind, numberIn, ROUNDS, SHARE } from '../words.ts';
import {
  DOWN,
  FIGURE,
  isAddressed,
  LABEL,
  type Row,
  readModifier,
  receiverOf,
  row,
  TO_SOMEBODY,
  UP,
} from './row.ts';

export const LASTING_ROWS: readonly Row[] = [
  row(`(?:持续|维持|存在|连续)?(?<rounds>${ROUNDS})(?:之?内|里)?`, ({ rounds = '' }) => ({
    is: 'rounds',
    rounds: numberIn(rounds),
  })),
  row('永久|(?:持续|直)到战斗结束|(?:本场|整场)战斗[中内]?', () => ({ is: 'rounds', rounds: 99 })),
  row(`${FIGURE}(?:${UP}|${DOWN})(?<share>${SHARE})`, readModifier),
  row(`(?:${UP}|${DOWN})${TO_SOMEBODY}(?<share>${SHARE})的?${FIGURE}`, readModifier),
  row(`(?:${UP}|${DOWN})${TO_SOMEBODY}${FIGURE}(?<share>${SHARE})`, readModifier),
  row(
    `(?:获得)?(?:(?<word>[增减易]伤)(?:提高|增加|\\+)?(?<share>${SHARE})|(?<part>${SHARE})的?(?<other>[增减易]伤))`,
    ({ word, other, share, part }, persons) => {
      const change = word ?? other;
      const figure = change === '增伤' ? { blow: change } : { incoming: change };
      return readModifier(
        { ...figure, share: share ?? part, ...(change === '减伤' && { down: change }) },
        persons,
      );
    },
  ),
  row(
    `(?:少受|减免|抵消)(?<share>${SHARE})的?(?:受到的)?伤害|伤害减免(?<part>${SHARE})`,
    ({ share, part }, persons) =>
      readModifier({ incoming: '伤害', down: '减', share: share ?? part }, persons),
  ),
  row(`多(?:(?<incoming>受)|(?<blow>造成))(?<share>${SHARE})的?伤害`, readModifier),
  row(`${FIGURE}(?:(?<up>[翻加]倍)|(?<down>减半|变[成为]一半))`, (groups, persons) =>
    readModifier({ ...groups, share: groups.up ? '一倍' : '一半' }, persons),
  ),
  row(
    `(?<verb>获得|得到|施加|赋予|给予|陷入|进入|(?:附加|挂|叠加)上?)了?给?${TO_SOMEBODY}(?:(?<rounds>${ROUNDS})的?)?(?:一[个种])?${LABEL}(?:状态|效果)?(?<after>${ROUNDS})?`,
    ({ label = '', rounds, after = '', ...groups }, persons) => ({
      is: 'status',
      label,
      target: receiverOf(groups, persons),
      isAddressed: isAddressed(groups, persons),
      rounds: numberIn(rounds ?? after),
    }),
  ),
  row(`(?:[解移清]除|驱散)${TO_SOMEBODY}${LABEL}(?:状态)?`, ({ label = '', ...groups }, persons) =>
    isKind(label) ? undefined : { is: 'cure', label, target: receiverOf(groups, persons) },
  ),
];
