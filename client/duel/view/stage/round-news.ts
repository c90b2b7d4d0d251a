// The last round in one sentence, for whoever listens: on the stage it is spread over two fighters and their gauges.
import { formatNumber } from '../../../../game/base/format.ts';
import { getDuelControlledSide, getDuelPerspectiveSideLabel } from '../../../../game/duel/sides.ts';
import { type DuelBattle, type DuelSide, otherSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';

/** There from the start, since only what changes in a known place is read aloud. */
export function renderRoundNews(battle: DuelBattle): Markup {
  const own = getDuelControlledSide(battle);
  const round = battle.lastRoundMemo?.round;
  const news = round && `第 ${round} 回合：${tellSide(battle, own)}；${tellSide(battle, otherSide(own))}。`;
  return html`<p class="unseen" id="duelRoundNews" role="status">${news}</p>`;
}

function tellSide(battle: DuelBattle, side: DuelSide): string {
  const { lastRoundMemo: memo } = battle;
  const deeds = (memo?.[`${side}Deeds`] ?? []).map(
    ({ label, outcome }) => `${label}${outcome && ` ${outcome}`}`,
  );
  const { hp = 0, ce = 0 } = memo?.[`${side}Change`] ?? {};
  const changes = [tellChange('体势', hp), tellChange('咒力', ce)].filter(Boolean);
  return [
    `${getDuelPerspectiveSideLabel(side, battle)}${deeds.join('、') || '没有出手'}`,
    changes.join('，') || '体势和咒力没有变化',
  ].join('，');
}

function tellChange(power: string, change: number): string {
  const amount = formatNumber(Math.abs(change));
  if (amount === '0') return '';
  return change < 0 ? `失去 ${amount} ${power}` : `恢复 ${amount} ${power}`;
}
