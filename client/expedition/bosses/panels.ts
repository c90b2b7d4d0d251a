// Importing this gives the bosses their place above the hand. A battle has one boss, so at most one panel answers.
import { getDuelControlledSide } from '../../../game/duel/sides.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { isVelinBattle } from '../../../game/expedition/battle/scene.ts';
import { normalizeBurraskFlashoverBossMechanic } from '../../../game/expedition/bosses/flashover/mechanic.ts';
import { describeFlashover } from '../../../game/expedition/bosses/flashover/scene.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { state } from '../../../game/state/state.ts';
import { duelRuntime } from '../../duel/runtime/namespace.ts';
import { showPaneFromTop } from '../../duel/view/layout/pane-scroll.ts';
import { addBattleGuest } from '../../duel/view/places.ts';
import type { Markup } from '../../page/markup.ts';
import { drawFlashover } from '../dialog/flashover.ts';
import { renderAbrevothBossInteractionPanel } from './abrevoth.ts';
import { renderMorvaneBlimmerathBossInteractionPanel } from './blimmerath.ts';
import { renderMorvaneBurraskBossInteractionPanel } from './burrask.ts';
import { COUNTER_CONTROL } from './counters.ts';
import { renderDravmireInteractionPanel } from './dravmire.ts';
import { renderVelinBossMissionPanel } from './mission.ts';
import { renderBossOutcome } from './outcome.ts';
import { renderPholbriBossInteractionPanel } from './pholbri.ts';
import { renderYsquellGorvashBossInteractionPanel } from './pursuit.ts';
import { renderSelviqueBossInteractionPanel } from './selvique.ts';
import { renderTowerBossInteractionPanel } from './tower.ts';

/**
 * A panel returns undefined for a battle that is not its own. Both the search in handPanels and
 * the empty text of published count on that.
 */
type Panel = (battle: DuelBattle) => Markup | undefined;

/**
 * The mission panel is not among these, because find would stop at the first answer and one of the
 * two would be lost.
 */
const PANELS: readonly Panel[] = [
  renderAbrevothBossInteractionPanel,
  renderDravmireInteractionPanel,
  renderTowerBossInteractionPanel,
  renderPholbriBossInteractionPanel,
  renderYsquellGorvashBossInteractionPanel,
  renderMorvaneBurraskBossInteractionPanel,
  renderMorvaneBlimmerathBossInteractionPanel,
  renderSelviqueBossInteractionPanel,
];

// Registration happens while the module is still loading. handPanels reaches shownTurn, which is
// declared further down with let, so it can be run only once the module has finished loading.
addBattleGuest({
  handPanels(battle) {
    if (!isVelinBattle(battle) || getDuelControlledSide(battle) !== 'left') return undefined;
    // map runs all eight renderers before find picks one, so a renderer has to bear the battles of
    // the other bosses without throwing.
    const panel = PANELS.map((render) => render(battle)).find(Boolean);
    // Scrolling hangs on there being a panel. A battle without one leaves shownTurn as it was.
    if (panel) showNewIntent(battle);
    return panel;
  },
  roundOutcome: renderBossOutcome,
  // 德拉米's panel shows his miracles as marks.
  hidesCounter: (battle, side, label) =>
    side === 'right' &&
    label === '奇迹储备' &&
    isVelinBattle(battle) &&
    !!battle.activityContext.dravmireInteraction,
  controls: [COUNTER_CONTROL],
});

/**
 * The turn last scrolled to, as battle id and round: round 2 of battle b1 gives "b1:2". It
 * outlives the single render, so a redraw in the same round can be told from a new turn.
 */
let shownTurn = '';

/** On a phone the last turn has left the pane down among the tickets, and the next intent stands at its top. */
function showNewIntent({ battleId, round }: DuelBattle): void {
  // A second render of the same round stops here, and the place the player has scrolled to since
  // is kept.
  if (shownTurn === `${battleId}:${round}`) return;
  // Noted before the pane moves, so that a redraw set off by the move would already find the turn
  // marked.
  shownTurn = `${battleId}:${round}`;
  showPaneFromTop('hand');
}

/** As text, and for the current battle unless another is named. */
const published =
  (render: Panel) =>
  (battle = state.duelBattle): string =>
    (battle && render(battle)?.text) ?? '';

/**
 * published hands on the battle alone, so the mission panel comes out here without any sceneRows.
 */
export const bossPanelRuntime = {
  renderVelinBossMissionPanel: published(renderVelinBossMissionPanel),
  renderSelviqueBossInteractionPanel: published(renderSelviqueBossInteractionPanel),
  renderMorvaneBurraskBossInteractionPanel: published(renderMorvaneBurraskBossInteractionPanel),
  renderMorvaneBlimmerathBossInteractionPanel: published(renderMorvaneBlimmerathBossInteractionPanel),
  // Unlike its neighbours it takes a written mechanic, not a battle, and does not fall back on the
  // current one. What cannot be normalized gives an empty text.
  renderBurraskFlashoverBossInteractionPanel(written: object): string {
    const mechanic = normalizeBurraskFlashoverBossMechanic(written);
    return mechanic ? drawFlashover(describeFlashover(mechanic)).text : '';
  },
};

// What the namespace already holds is spread first and so survives, unless duelRuntime or
// bossPanelRuntime has a member of the same name. The later spread wins.
publish('VeskDuelRuntime', { ...lookUp('VeskDuelRuntime'), ...duelRuntime, ...bossPanelRuntime });
