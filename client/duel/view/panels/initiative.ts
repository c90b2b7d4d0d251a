// How much HP the player offers for acting first: the buttons for the tray, and what there is to know about them.
import { formatNumber } from '../../../../game/base/format.ts';
import { getDuelInitiativeInvestment } from '../../../../game/duel/battle/bids.ts';
import { formatSignedDuelDelta } from '../../../../game/duel/resources/log.ts';
import { getDuelPerspectiveSideLabel, getDuelSideResources } from '../../../../game/duel/sides.ts';
import {
  INITIATIVE_INVESTMENTS,
  normalizeInitiativeInvestment,
} from '../../../../game/duel/tactics/initiative.ts';
import { getDuelActionTurnNumber } from '../../../../game/duel/turns.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { isTurnLockedOnline } from '../../runtime/mode.ts';
import { getTacticOf } from './tactics.ts';

export function renderDuelInitiativeControl(battle: DuelBattle): Markup {
  const { hp } = getDuelSideResources(battle).actor;
  const selected = getDuelInitiativeInvestment(battle);
  // Closes every option while the battle runs by itself, for a spectator, and once the turn is
  // locked online. The selected amount keeps its mark, so the player still sees what was bid.
  const isClosed = battle.autoRunning || isBidLocked(battle);
  const buttons = INITIATIVE_INVESTMENTS.map((amount) => {
    const isSelected = amount === selected;
    // An amount is affordable if the normalizer returns it unchanged for this HP. The limit itself
    // stays in the tactics module, so the buttons cannot drift away from the rule that is applied
    // to the bid.
    const isAffordable = normalizeInitiativeInvestment(amount, hp) === amount;
    return html`<button type="button" class="plate duel-initiative-option ${isSelected && 'active'}"
      data-duel-initiative-investment="${amount}" aria-pressed="${String(isSelected)}"
      aria-label="投入 ${amount} 体势${isSelected && '，当前选择'}" ${(isClosed || !isAffordable) && 'disabled'}><b>${amount}</b> 体势</button>`;
  });
  return html`<section class="duel-initiative-control" aria-label="第${getDuelActionTurnNumber(battle)}回合先手争夺">
    <h3>先手争夺 · R${getDuelActionTurnNumber(battle)}<small> · 押多者先动</small></h3>
    <div class="duel-initiative-options">${buttons}</div>
  </section>`;
}

/**
 * The explanations that go with the buttons: the rule, the present choice with what it would
 * leave, and the last contest.
 */
export function renderInitiativeHelp(battle: DuelBattle): Markup {
  const { actor, actorSide } = getDuelSideResources(battle);
  const selected = getDuelInitiativeInvestment(battle);
  const { label, initiative } = getTacticOf(battle, actorSide);
  // Looks at the bid lock alone, not at autoRunning. During an automatic run the buttons are
  // therefore disabled while this line still names the selected amount.
  const choice = isBidLocked(battle) ? '本回合先手投入已锁定' : `已选择投入 ${selected} 体势`;
  // A forecast only, nothing is deducted here. The floor of 0 keeps the display from going
  // negative: 100 HP with a bid of 30 reads 70, 20 HP with the same bid reads 0.
  const rest = formatNumber(Math.max(0, actor.hp - selected));
  return html`<p class="help">投入体势不会返还；投入较高者先攻。先手 CE 消耗-5%，后手承伤-10%。同档比较洞察与倾向先手值，仍相同则由战局种子判定。</p>
    <p class="help duel-initiative-selection" role="status"><b>${choice}</b> 锁牌后预计剩余 ${rest} 体势 · 战斗倾向「${label}」先手修正 ${formatSignedDuelDelta(initiative)}</p>
    <p class="help">${describeLastContest(battle)}</p>`;
}

/**
 * Shared by the buttons and the help, so both call the bid locked under the same conditions.
 */
function isBidLocked(battle: DuelBattle): boolean {
  return battle.onlinePlayerSide === 'spectator' || isTurnLockedOnline(battle);
}

function describeLastContest(battle: DuelBattle): string {
  // Takes the entry at the front as the latest contest, so this sentence relies on new results
  // being put at the start of the history.
  const [last] = battle.initiativeHistory;
  if (!last) return '尚未结算先手。';
  const first = getDuelPerspectiveSideLabel(last.firstSide, battle);
  // The two amounts belong to the fixed left and right sides. Only the name of the side that went
  // first is worded from the viewer's perspective.
  return `上一轮：左方 ${last.leftInvestment} / 右方 ${last.rightInvestment}，${first}先攻。`;
}
