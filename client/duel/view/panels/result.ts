// The end. Fate has spoken, so a line colour fills the sign, and whoever has lost lies down.
import { getDuelEndReasonLabel } from '../../../../game/duel/battle/end-conditions.ts';
import { getDuelResourcePair } from '../../../../game/duel/resources/resource.ts';
import { getDuelControlledSide } from '../../../../game/duel/sides.ts';
import { type DuelBattle, type DuelSide, otherSide, type SpecialEnd } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { renderFighterFigure, renderFighterName } from '../fighter-marks.ts';

/**
 * Shows how a battle ended: a coloured sign with a notice, a title, both figures and a sentence
 * that gives the reason. findWinner reduces the stored side to left, right or nothing, and the
 * sign, the title and the figures all follow from that one answer. Special ends come before an
 * ordinary victory, both in the title and in describeEnd, which works out the winner for itself so
 * that it can be called alone. The narrative block is separate and depends only on its three
 * fields.
 */
export function renderDuelBattleResult(battle: DuelBattle): Markup {
  const winner = findWinner(battle);
  const { colour, notice } = SIGNS[chooseSign(battle, winner)];
  // The winner's figure comes first; without a winner the left side does.
  const first = winner ?? 'left';
  const figures = [first, otherSide(first)].map((side) => {
    // Losing is not enough to lie down: a side beaten with HP left stays upright, and without a
    // winner both can lie.
    const isDown = getDuelResourcePair(battle, side).hp <= 0 && side !== winner;
    return html`<span class="${isDown && 'down'}">${renderFighterFigure(battle[side])}</span>`;
  });
  return html`<section class="duel-result line" style="--c: ${colour}" role="status">
    <p><span>结算结果</span> <span>${notice}</span></p>
    ${renderTitle(battle, winner)}
    <div class="duel-outcome">${figures}</div>
    <p>第 ${battle.endingRound || battle.round} 回合：${describeEnd(battle)}</p>
  </section>`;
}

/**
 * The three fields are shown independently, so an earlier text can stay on the page beside an
 * error or while a new one loads.
 */
export function renderNarrative({ aiNarrative, aiNarrativeLoading, aiNarrativeError }: DuelBattle): Markup {
  return html`<div class="duel-ai-battle">
    <button type="button" class="plate" id="duelAiBattleTextBtn" ${aiNarrativeLoading && 'disabled'}>${aiNarrativeLoading ? '生成中...' : 'AI生成对战过程'}</button>
    ${aiNarrativeError && html`<p class="error-text" role="alert">${aiNarrativeError}</p>`}
    ${aiNarrative && html`<p>${aiNarrative}</p>`}
  </div>`;
}

const SIGNS = {
  won: { colour: '#06d6a0', notice: '胜负已登记，请带好随身式神。' },
  lost: { colour: '#fb5607', notice: '胜负已登记，请勿在站台躺卧。' },
  drawn: { colour: '#00bbf9', notice: '本场胜负延误，另行通知。' },
};

type Winner = DuelSide | undefined;

function findWinner({ winnerSide }: DuelBattle): Winner {
  // Any other value, a draw included, becomes undefined, so callers need only test whether there
  // is a winner.
  return winnerSide === 'left' || winnerSide === 'right' ? winnerSide : undefined;
}

/** A spectator never loses. */
function chooseSign(battle: DuelBattle, winner: Winner): keyof typeof SIGNS {
  // This comes before the spectator test, so a spectator too sees the drawn sign when nobody has
  // won.
  if (!winner) return 'drawn';
  return battle.onlineSpectator || winner === getDuelControlledSide(battle) ? 'won' : 'lost';
}

function listSpecialEnds(battle: DuelBattle): SpecialEnd[] {
  // Missing conditions drop out in the flatMap. A single ended one lets the whole list through, so
  // describeEnd may also take its detail from one that has not ended; if none has ended, the list
  // is empty.
  const ends = [battle.specialEndCondition, battle.pendingSpecialEndCondition].flatMap((end) => end ?? []);
  return ends.some(({ ended }) => ended) ? ends : [];
}

function renderTitle(battle: DuelBattle, winner: Winner): Markup {
  if (listSpecialEnds(battle).length > 0) {
    // The goal belongs to the left side: its win reads as reached and the right side's as failed,
    // whichever side the player controls.
    const outcome = winner ? { left: '达成', right: '失败' }[winner] : '结束';
    return html`<h3>场景目标<strong>${outcome}</strong></h3>`;
  }
  if (!winner) return html`<h3>战斗<strong class="long">未自然<br>分出胜负</strong></h3>`;
  return html`<h3><span class="name">${renderFighterName(battle[winner].name)}</span> <strong>胜出</strong></h3>`;
}

/** The winner's, or whatever has cost the loser his last HP by itself. */
function findLastBlow(
  { lastRoundMemo: memo, resourceState: { p1, p2 } }: DuelBattle,
  winner: DuelSide,
): string {
  // `p1` holds the left side's resources and `p2` the right side's.
  const loser = winner === 'left' ? p2 : p1;
  if (!memo || loser.hp > 0) return '';
  // Two candidates compete: the winner's last deed that took something from the other side, and
  // the loser's own last deed that cost himself. The higher `at` wins, so a blow at 4 yields to a
  // self-inflicted loss at 6. On a tie the stable sort keeps the winner's deed, and with neither
  // the result is empty.
  const [last] = [
    memo[`${winner}Deeds`].findLast(({ lost }) => lost > 0),
    memo[`${otherSide(winner)}Deeds`].findLast(({ own }) => own < 0),
  ]
    .flatMap((deed) => deed ?? [])
    .sort((one, other) => other.at - one.at);
  return last ? `最后一击：「${last.label}」。` : '';
}

export function describeEnd(battle: DuelBattle): string {
  const winner = findWinner(battle);
  const special = listSpecialEnds(battle);
  // The battle's own detail goes before that of a condition. If no special end has any text, the
  // ordinary sentences below are used.
  const detail = special.length > 0 && (battle.endDetail || special.find((end) => end.detail)?.detail);
  if (detail) return detail;
  // Nobody has fallen: the room has ended it, as after a forfeit, and has said why.
  if (battle.mode === 'online' && !battle.endReasonLabel)
    return getDuelEndReasonLabel(battle.resolutionReason ?? '');
  // `||` also passes over empty strings: first a ready label, then the end reason, then the
  // resolution reason, and "ongoing" when all are blank.
  const reason =
    battle.endReasonLabel || getDuelEndReasonLabel(battle.endReason || battle.resolutionReason || 'ongoing');
  if (!winner) return `战斗没有被旧回合数开奖收束。结束原因：${reason}。`;
  const loser = battle[otherSide(winner)].name;
  return `${loser} 体势被压到无法继续战斗。${findLastBlow(battle, winner)}胜者：${battle[winner].name}。结束原因：${reason}。`;
}
