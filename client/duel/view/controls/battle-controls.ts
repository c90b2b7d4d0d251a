// Everything that can be pressed in a battle, and whom it tells. No control decides anything.
import { toNumber } from '../../../../game/base/numbers.ts';
import {
  cancelMaximumPomberlySelection,
  confirmMaximumPomberlySelection,
  selectAllMaximumPomberlyUnits,
  toggleMaximumPomberlyUnitSelection,
} from '../../../../game/duel/battle/curse-release.ts';
import { type DuelMoveResult, IGNORED } from '../../../../game/duel/battle/move-result.ts';
import {
  bidForInitiative,
  type CardChoice,
  chooseDuelTactic,
  clearDuelSelection,
  discardDuelCard,
  selectDuelCard,
  undoDuelSelection,
} from '../../../../game/duel/battle/moves.ts';
import { readTacticId } from '../../../../game/duel/tactics/tactics.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { isTurnLockedOnline } from '../../runtime/mode.ts';
import { generateDuelBattleNarrative } from '../../runtime/narrative.ts';
import { runDuelAutoBattle } from '../../runtime/press.ts';
import { clearCurrentDuelBattle } from '../../runtime/start.ts';
import { bindDuelControlOnce } from '../commit.ts';
import { readCardChoice } from '../hand/card-choice.ts';
import { getDuelTurnExecuteControlState } from '../hand/execute.ts';
import { readTurn } from '../hand/turn.ts';
import { leaveFocusMode } from '../layout/focus.ts';
import { showPaneFromTop } from '../layout/pane-scroll.ts';
import {
  refreshDuelNativeBattleControls,
  setDuelNativeBattleView,
  toggleDuelBattlePaneMode,
} from '../layout/views.ts';
import { exportDuelBetaFeedbackPackage } from '../panels/feedback.ts';
import { listGuestControls } from '../places.ts';
import { type BattleControl, move } from './control.ts';
import { discardOnServer, lockTurnOnline } from './online.ts';

/** After every commit that changed something. A control that was kept has its listener already. */
export function bindDuelBattleControls(container: HTMLElement): void {
  refreshDuelNativeBattleControls();
  // The selector doubles as the key of the binding. A kept button is therefore skipped on later
  // calls, while an element that matches two rows gets a listener for each.
  for (const { selector, press, dropsFocus } of [...CONTROLS, ...listGuestControls()])
    for (const control of container.querySelectorAll<HTMLElement>(selector))
      bindDuelControlOnce(control, 'click', selector, () => {
        // Focus goes before the press, because the press itself may switch the pane or ask for a
        // render.
        if (dropsFocus) control.blur();
        // The battle is looked up at the click, not at the binding: a button patched from one
        // battle into the next acts on the current one, and does nothing once there is none.
        if (state.duelBattle) press(state.duelBattle, control);
      });
}

/** Also for a guest's buttons that stand for a card. */
export function selectDuelAction(battle: DuelBattle, choice: CardChoice): DuelMoveResult {
  // A locked turn does not reach the rules, so the picks already sent to the room stay as they
  // were.
  if (!isTurnLockedOnline(battle)) return selectDuelCard(battle, choice);
  battle.actionUiMessage = '联机行动已锁定；如尚未结算，请先取消锁定。';
  // `refused` rather than `ignored`, since `move` asks for a render on anything but `ignored`, and
  // the message set above would otherwise wait for some later render.
  return { outcome: 'refused', message: battle.actionUiMessage };
}

/**
 * Rows built with `move` ask for a render by themselves. In a plain row the result of `press` is
 * dropped, so whatever it calls must see to the display. The table may stand below
 * `bindDuelBattleControls` because that function reads it only when called.
 */
const CONTROLS: readonly BattleControl[] = [
  // What is shown
  {
    selector: '[data-duel-native-view]',
    dropsFocus: true,
    // Only a pressed tab counts as the user's own choice; `openTactics` and `showBattleFromTop`
    // change the view without that flag.
    press: (_, tab) => setDuelNativeBattleView(tab.dataset.duelNativeView, { userInitiated: true }),
  },
  { selector: '[data-duel-open-tactics]', press: openTactics },
  { selector: '[data-duel-pane-mode-toggle]', dropsFocus: true, press: toggleDuelBattlePaneMode },

  // The ways out
  { selector: '#duelExitFocusBtn, [data-duel-compact-exit]', press: leaveFocusMode },
  { selector: '[data-online-spectator-exit]', press: () => pressById('onlineExitSpectatorBtn') },
  { selector: '#duelResetBtn', press: () => clearCurrentDuelBattle() },

  // The round
  { selector: '#duelAutoRunBtn', dropsFocus: true, press: runDuelAutoBattle },
  { selector: '#duelOnlineLockFromHandBtn', dropsFocus: true, press: lockTurnOnline },
  {
    selector: '[data-duel-compact-execute]',
    // The id is asked for at the press, since the button that ends the turn can differ with the
    // battle's state. Clicking that button runs its own listener, so the compact one needs no
    // second copy of the rules for executing or locking.
    press: (battle) => pressById(getDuelTurnExecuteControlState(battle).id),
  },

  // The choices before it
  move('[data-duel-action]', (battle, card) => selectDuelAction(battle, readCardChoice(card))),
  move('[data-duel-hand-undo]', (battle) => undoDuelSelection(battle)),
  move('[data-duel-hand-clear]', (battle) => clearDuelSelection(battle)),
  move('[data-duel-discard]', discard),
  move('[data-duel-pomberly-unit]', (battle, { dataset }) =>
    toggleMaximumPomberlyUnitSelection(battle, dataset.duelPomberlyUnit ?? ''),
  ),
  move('[data-duel-pomberly-all]', selectAllMaximumPomberlyUnits),
  move('[data-duel-pomberly-cancel]', cancelMaximumPomberlySelection),
  move('[data-duel-pomberly-confirm]', confirmMaximumPomberlySelection),
  move(
    '[data-duel-tactic]',
    (battle, { dataset }) => chooseDuelTactic(battle, readTacticId(dataset.duelTactic)),
    '.duel-tactic-panel',
  ),
  move('[data-duel-initiative-investment]', bid, '.duel-initiative-control'),

  // What can be taken away
  { selector: '#duelAiBattleTextBtn', press: generateDuelBattleNarrative },
  { selector: '[data-duel-feedback-export]', press: () => exportDuelBetaFeedbackPackage() },
  { selector: '[data-duel-feedback-copy]', press: () => exportDuelBetaFeedbackPackage({ copy: true }) },
];

/** A disabled button takes no click from a script either. */
function pressById(id: string): void {
  document.getElementById(id)?.click();
}

/**
 * The order matters: an element that is hidden, or lies inside a closed `details`, cannot take the
 * focus. So the view is switched first, then the panel opened, and only then is the active tactic
 * focused. Without a panel, just the view changes.
 */
function openTactics(): void {
  setDuelNativeBattleView('tactics');
  const panel = document.querySelector<HTMLDetailsElement>('.duel-tactic-panel');
  if (!panel) return;
  panel.open = true;
  panel.querySelector<HTMLElement>('.active')?.focus();
}

/**
 * Throws a card away through the room's server or on the page, whichever holds the hand. Suppose
 * two cards are surplus: after the first local discard `toDiscard` is 1 and the pane stays where
 * it is; after the second it is 0 and the hand is shown from its top.
 */
function discard(battle: DuelBattle, ticket: HTMLElement): DuelMoveResult {
  const { duelDiscard: instanceId = '', duelDiscardAction: actionId } = ticket.dataset;
  // The request is under way and `discardOnServer` has already asked for a render with its
  // message. `IGNORED` keeps `move` from asking again, and the local hand stays untouched until
  // the answer arrives.
  if (discardOnServer(battle, instanceId)) return IGNORED;
  // The action id goes first; `||` lets an empty attribute fall back to the instance id as a
  // missing one does.
  const result = discardDuelCard(battle, actionId || instanceId);
  if (result.outcome !== 'done') return result;
  // Set only after a discard that counted, and before `move` asks for the render that would deal
  // the remaining cards anew.
  battle.suppressNextDealAnimation = true;
  // The tickets close up now, and choosing begins with the first of them.
  if (readTurn(battle).toDiscard === 0) showPaneFromTop('hand');
  return result;
}

/**
 * On a locked turn a bid is dropped silently, with neither message nor render, unlike a card
 * pressed in `selectDuelAction`.
 */
function bid(battle: DuelBattle, { dataset }: HTMLElement): DuelMoveResult {
  if (isTurnLockedOnline(battle)) return IGNORED;
  return bidForInitiative(battle, toNumber(dataset.duelInitiativeInvestment));
}
