// Who meets whom: the two selects over the pool of fighters.
import { getDuelCardOptionLabel } from '../../../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard, DuelSide } from '../../../../game/duel/types.ts';
import { els } from '../../../page/elements.ts';
import { html, type Markup, show } from '../../../page/markup.ts';
import { applyDuelSideDebugOverride } from '../../runtime/debug-overrides.ts';
import { evaluateDuelCharacterCard, getDuelCharacterCards } from '../../runtime/pool.ts';
import type { Fighters } from '../../runtime/view-port.ts';

/** The options that each select holds. Writing them again would close a list that the player has open. */
const offered = new WeakMap<HTMLSelectElement, string>();

/** Offers the pool on both sides. A choice that is still in it stays, and nobody meets himself if others are there. */
export function syncDuelSelectOptions(pool: readonly DuelCharacterCard[]): void {
  const { left, right } = findChosenCards(pool);
  const opponent = right === left ? (pool.find((card) => card !== left) ?? right) : right;
  const options = html`${pool.map(
    (card) => html`<option value="${card.characterId}">${getDuelCardOptionLabel(card)}</option>`,
  )}`;
  offer(els.duelLeftSelect, options, left);
  offer(els.duelRightSelect, options, opponent);
}

/** The two chosen cards as fighters; null while the pool is empty. */
export function getCurrentDuelProfiles(): Fighters | null {
  const { left, right } = findChosenCards(getDuelCharacterCards());
  if (!left || !right) return null;
  return {
    left: applyDuelSideDebugOverride(evaluateDuelCharacterCard(left), 'left'),
    right: applyDuelSideDebugOverride(evaluateDuelCharacterCard(right), 'right'),
  };
}

export function swapDuelCharacters(): void {
  const { duelLeftSelect: left, duelRightSelect: right } = els;
  if (left && right) [left.value, right.value] = [right.value, left.value];
}

function findChosenCards(
  pool: readonly DuelCharacterCard[],
): Record<DuelSide, DuelCharacterCard | undefined> {
  const chosenIn = (select?: HTMLSelectElement) => pool.find((card) => card.characterId === select?.value);
  return {
    left: chosenIn(els.duelLeftSelect) ?? pool[0],
    right: chosenIn(els.duelRightSelect) ?? pool[1] ?? pool[0],
  };
}

export function offer(
  select: HTMLSelectElement | undefined,
  options: Markup,
  chosen?: DuelCharacterCard,
): void {
  if (!select) return;
  if (offered.get(select) !== options.text) show(select, options);
  offered.set(select, options.text);
  select.value = chosen?.characterId ?? '';
}
