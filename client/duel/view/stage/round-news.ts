// The last round and the end, for whoever listens: on the stage they are spread over two fighters and their gauges.
import { formatNumber } from '../../../../game/base/format.ts';
import { JUST_ARRIVED } from '../../../../game/duel/round/memo.ts';
import { getDuelControlledSide, getDuelPerspectiveSideLabel } from '../../../../game/duel/sides.ts';
import { type DuelBattle, type DuelSide, otherSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { describeEnd } from '../panels/result.ts';

/** There from the start, since only what changes in a known place is read aloud. */
export function renderRoundNews(battle: DuelBattle): Markup {
  const own = getDuelControlledSide(battle);
  const round = battle.lastRoundMemo?.round;
  const news = round && `第 ${round} 回合：${tellSide(battle, own)}；${tellSide(battle, otherSide(own))}。`;
  return html`<p class="unseen" id="duelRoundNews" role="status">${news}${battle.resolved && describeEnd(battle)}</p>`;
}

function tellSide(battle: DuelBattle, side: DuelSide): string {
  const { lastRoundMemo: memo } = battle;
  const deeds = (memo?.[`${side}Deeds`] ?? []).map(
    ({ label, outcome }) => `${label}${outcome && ` ${outcome}`}`,
  );
  const did = `${getDuelPerspectiveSideLabel(side, battle)}${deeds.join('、') || '没有出手'}`;
  // In a gauntlet, somebody else comes for whoever has fallen.
  if (memo?.[`${side}Delta`] === JUST_ARRIVED)
    return `${did}，${battle.karveltGauntlet ? '已经倒下，' : ''}换${battle[side].name}上阵`;
  const { hp = 0, ce = 0 } = memo?.[`${side}Change`] ?? {};
  const changes = [tellChange('体势', hp), tellChange('咒力', ce)].filter(Boolean);
  return `${did}，${changes.join('，') || '体势和咒力没有变化'}`;
}

function tellChange(power: string, change: number): string {
  const amount = formatNumber(Math.abs(change));
  if (amount === '0') return '';
  return change < 0 ? `失去 ${amount} ${power}` : `恢复 ${amount} ${power}`;
}
