// Units, and what a card demands.
import { numberIn } from '../words.ts';
import { AMOUNT, LABEL, type Row, row } from './row.ts';

/**
 * NAME is lazy, so a summon's label stops before a tail such as 协助战斗, and a label that still holds
 * 帮 or 攻击 is declined. A gate is open when its group took part at all: a bare 使用 matches it
 * through a lookahead as an empty string, so the test must be against undefined, not for truth.
 */
export const CARD_ROWS: readonly Row[] = [
  row(
    `(?:召唤(?!物)|[召招]来|唤出)(?:出|来)?(?:[一1]?[只个名条头匹位尊具])?${LABEL}(?:来|去)?(?:(?:协助|帮助|帮忙|参加|加入|一起|[为替帮])?(?:自己|我)?(?:战斗|作战|攻击|打架)|助战|参战)?`,
    ({ label = '' }) => (/[替为帮我挡]|攻击/.test(label) ? undefined : { is: 'summon', label }),
  ),
  row(
    `(?:拥?有|具有)?(?:(?<figure>体[力势]|生命|血量?|攻击|防御)[力值]?[为是]?${AMOUNT}|${AMOUNT.replace('amount', 'before')}(?<other>攻击|防御)力?)`,
    ({ figure, other = figure, amount, before = '' }) => ({
      is: 'summoned',
      figure: other === '攻击' ? 'attack' : other === '防御' ? 'defense' : 'maxHp',
      amount: numberIn(amount ?? before),
    }),
  ),
  row('(?:必须|只能)(?:单独|独自)(?:使用|打出)|不能[和与]其他(?:手?牌|手札)一起(?:使用|打出)', () => ({
    is: 'alone',
  })),
  row('(?:切换|变|转|进入|拉)[到为成]?(?<range>[近中远])(?:距离|程)', ({ range = '' }) => ({
    is: 'range',
    range: range === '近' ? 'close' : range === '中' ? 'medium' : 'far',
  })),
  row(
    '(?:(?<open>才?(?:能|可以?)|方可|(?=使用|打出))|不能|无法|不可以?)(?:使用|打出|发动|用)(?:(?:这张|[此本])牌)?',
    ({ open }) => ({ is: 'gate', isOpen: open !== undefined }),
  ),
];
