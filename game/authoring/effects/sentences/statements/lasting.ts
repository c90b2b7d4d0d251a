// What holds for some rounds.
import { isKind, numberIn, ROUNDS, SHARE } from '../words.ts';
import { CHANGED, FIGURE, LABEL, type Row, readModifier, receiverOf, row, TO_SOMEBODY } from './row.ts';

/**
 * The group names are what readModifier looks for. 减伤 fills both incoming and down, so 减伤30%
 * becomes a change of -0.3 to incoming.
 */
const WOUNDS = '(?:(?<blow>增伤)|(?<incoming>易伤|(?<down>减伤)))';

/**
 * Rows for figures only name their groups and leave sign and target to readModifier: 受到伤害减半 gives
 * incoming -0.5. A status may carry its rounds before or after its label, and rounds 0 means that
 * none were written, which compileStatus relies on. Its target may stay undefined, whereas a cure
 * falls back to self.
 */
export const LASTING_ROWS: readonly Row[] = [
  row(`(?:持续|维持|存在|连续)?(?<rounds>${ROUNDS})(?:之?内|里)?`, ({ rounds = '' }) => ({
    is: 'rounds',
    rounds: numberIn(rounds),
  })),
  row('永久|(?:持续|直)到战斗结束|(?:本场|整场)战斗[中内]?', () => ({ is: 'rounds', rounds: 99 })),
  row(`${FIGURE}${CHANGED}(?<share>${SHARE})`, readModifier),
  row(`${CHANGED}${TO_SOMEBODY}(?<share>${SHARE})的?${FIGURE}`, readModifier),
  row(`${CHANGED}${TO_SOMEBODY}${FIGURE}(?<share>${SHARE})`, readModifier),
  row(`(?:获得)?${WOUNDS}(?:提高|增加|\\+)?(?<share>${SHARE})`, readModifier),
  row(`(?:获得)?(?<share>${SHARE})的?${WOUNDS}`, readModifier),
  row(`(?<down>少受|减免|抵消)(?<share>${SHARE})的?(?:受到的)?(?<incoming>伤害)`, readModifier),
  row(`(?<incoming>伤害)(?<down>减免)(?<share>${SHARE})`, readModifier),
  row(`多(?:(?<incoming>受)|(?<blow>造成))(?<share>${SHARE})的?伤害`, readModifier),
  row(`${FIGURE}(?<share>[翻加]倍|(?<down>减半|变[成为]一半))`, readModifier),
  row(
    `(?<verb>获得|得到|施加|赋予|给予|陷入|进入|(?:附加|挂|叠加)上?)了?给?${TO_SOMEBODY}(?:(?<rounds>${ROUNDS})的?)?(?:一[个种])?${LABEL}(?:状态|效果)?(?<after>${ROUNDS})?`,
    ({ label = '', rounds, after = '', ...groups }, persons) => ({
      is: 'status',
      label,
      target: receiverOf(groups, persons),
      rounds: numberIn(rounds ?? after),
    }),
  ),
  row(`(?:[解移清]除|驱散)${TO_SOMEBODY}${LABEL}(?:状态|效果)?`, ({ label = '', ...groups }, persons) =>
    isKind(label) ? undefined : { is: 'cure', label, target: receiverOf(groups, persons) ?? 'self' },
  ),
];
