// The word that rises over a side for a second. Its style fades it out; the next render after that takes it away.
import type { DuelBattle, DuelSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { isDuelLiteModeActive } from '../../look/duel-settings.ts';

export function dropExpiredFloatingText(battle: DuelBattle): void {
  const expiresAt = battle.floatingCombatText?.expiresAt;
  if (expiresAt && expiresAt < battle.now() && !isDuelLiteModeActive()) battle.floatingCombatText = null;
}

/** A word for nobody in particular rises over the right side. Its id makes each word a new element, which moves anew. */
export function renderDuelFloatingCombatText(battle: DuelBattle, over: DuelSide): Markup | null {
  const word = battle.floatingCombatText;
  if (!word?.text || isDuelLiteModeActive() || over !== (word.side === 'left' ? 'left' : 'right'))
    return null;
  return html`<p class="duel-floating-combat-text ${word.type} ${word.side}" id="duelWord-${word.createdAt}" role="status" aria-live="polite">${word.text}</p>`;
}
