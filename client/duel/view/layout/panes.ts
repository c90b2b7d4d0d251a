// The four panes of a battle. A desktop shows them all, a phone one, and a phone held sideways two.
import { keysOf } from '../../../../game/base/json.ts';
import { memberOf } from '../../../../game/base/lists.ts';
import { toSafeText } from '../../../../game/base/text.ts';

export const paneSelectors = Object.freeze({
  hand: '.duel-action-scroll',
  status: '.duel-battle-support-grid',
  tactics: '.duel-interaction',
  report: '.duel-native-report-pane',
});
export type BattleView = keyof typeof paneSelectors;

export const DUEL_NATIVE_BATTLE_VIEWS: readonly BattleView[] = Object.freeze(keysOf(paneSelectors));

export function normalizeBattlePaneView(value?: unknown): BattleView {
  const name = toSafeText(value).trim().toLowerCase();
  return memberOf(DUEL_NATIVE_BATTLE_VIEWS, name) ?? 'hand';
}
