// A side's whole hand in the log: once when its cards are chosen, and once when they have been played.
import { formatNumber } from '../../base/format.ts';
import { sum } from '../../base/numbers.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { getDuelControlledSide, getDuelPerspectiveSideLabel, retellForViewer } from '../sides.ts';
import type { DuelBattle, DuelSide, HandBatchResult, HandCardResult, SelectedHandEntry } from '../types.ts';

/** With a result, the cards have been played. */
export function appendDuelHandBatchLog(
  battle: DuelBattle,
  side: DuelSide,
  cards: readonly SelectedHandEntry[],
  result?: HandBatchResult,
): void {
  const who = nameHolder(battle, side);
  // Reasons are reworded from the acting side to whoever is watching. A skipped hand goes another
  // way below: there only a leading “对手” is swapped for the holder's name.
  const retold = (reason: string): string => retellForViewer(reason, side, battle);
  // Summed once, for both the sentence and the delta, so that the two cannot disagree.
  const totalCe = sum(cards.map(({ ceCost }) => ceCost));
  const names = enumerate(cards.map(({ label, actionId }) => label || actionId || '未命名手札'));
  // Parts that do not apply turn out falsy, such as an empty reason or a result list of length 0,
  // and `filter(Boolean)` drops them before joining. An empty hand still gets its entry.
  const sentences = [
    cards.length > 0
      ? `${who}本回合${result ? '执行' : '选择'} ${cards.length} 张手札：${names}。 预留 CE ${formatNumber(totalCe)}。`
      : `${who}本回合未选择可执行手札。`,
    result?.reason &&
      `结果：${result.skipped ? result.reason.replace(/^对手/, who) : retold(result.reason)}。`,
    result?.results.length &&
      `执行顺序：${enumerate(result.results.map((card) => tellOutcome(card, retold(card.reason))))}。`,
  ];
  // `phase` tells the two entries of a hand apart. The totals are the costs of the cards passed
  // in, whether or not each one succeeded.
  recordDuelResourceChange(battle, {
    side,
    title: who + (result ? '执行术式手札' : '本回合已选择手札'),
    detail: sentences.filter(Boolean).join(' '),
    type: 'hand',
    delta: {
      handSelection: true,
      phase: result ? 'executed' : 'selected',
      actionIds: cards.map(({ actionId }) => actionId),
      totalAp: sum(cards.map(({ apCost }) => apCost)),
      totalCe,
      status: 'CANDIDATE',
    },
  });
}

/** Who only looks on is neither of the two. */
function nameHolder(battle: DuelBattle, side: DuelSide): string {
  // Has to come first, since the line below can only answer “you” or “the opponent”.
  if (battle.onlineSpectator) return getDuelPerspectiveSideLabel(side, battle);
  return side === getDuelControlledSide(battle) ? '你' : '对手';
}

function enumerate(items: readonly string[]): string {
  return items.map((item, place) => `${place + 1}. ${item}`).join('；');
}

/**
 * The reason arrives already reworded and is used only for a card that failed.
 */
function tellOutcome({ action, applied }: HandCardResult, reason: string): string {
  return (action.label || action.id || '未知手札') + (applied ? '成功' : `失败：${reason || '未结算'}`);
}
