// The controls of the character form and of the list below it meet their handlers.
import { activateBattlePage } from '../../duel/battle-page/battle-page.ts';
import { ensureLegacyDuelTabActive } from '../../duel/battle-page/duel-tab.ts';
import { openCardManager } from '../../login-card/way-to-manager.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { listen } from '../../platform/page-events.ts';
import { unfold } from '../status-line.ts';
import { renderBudget, warnOfIdleParts } from './edge.ts';
import { exportCurrentCustomDuelDraft, storeInLoginCard } from './exports.ts';
import { applyDuelLibrarySelectionToFields } from './library.ts';
import {
  addCustomDuelCharacter,
  clearCustomDuelCharacters,
  editCustomDuelCharacter,
  endEditOfFormerCard,
  findJustSaved,
  removeCustomDuelCharacter,
  retellSeat,
  useCustomDuelCharacter,
} from './own-characters.ts';
import { replaceForm } from './unsaved.ts';

/** The arena needs a moment to bring the workbench to the front. */
const ENTRY_SCROLL_DELAY_MS = 80;

export function bindCharacterForm(): void {
  onClick(els.duelApplyLibraryBtn, applyDuelLibrarySelectionToFields);
  onClick(els.duelCustomAddBtn, addCustomDuelCharacter);
  onClick(els.duelCustomExportBtn, () => exportCurrentCustomDuelDraft(findJustSaved()));
  onClick(els.duelCustomClearBtn, clearCustomDuelCharacters);
  onClick(els.duelCustomList, handleCustomDuelListClick);
  onClick(els.duelCustomFightBtn, goToSoloDuel);
  onClick(els.duelCustomCardManagerBtn, openCardManager);
  for (const button of els.duelWorkbenchScrollButtons)
    onClick(button, () => scrollTo(document.getElementById(button.dataset.duelWorkbenchScroll ?? '')));
  for (const button of els.customCharacterEntryButtons) onClick(button, goToWorkbench);
  // The duel has bound them first, so the sides have changed by now.
  for (const select of [els.duelLeftSelect, els.duelRightSelect]) onChange(select, retellSeat);
  onClick(els.duelSwapBtn, retellSeat);

  // An answer on the edge was about the form as it stood then.
  els.customCharacterInterface?.addEventListener('input', () => warnOfIdleParts());
  els.customCharacterInterface?.addEventListener('change', renderBudget);
  listen('vesk-login-card-changed', endEditOfFormerCard);
  listen('vesk-login-card-changed', () => warnOfIdleParts()); // a guest is told to get a card first
  listen('vesk-workbench-hand-changed', () => {
    warnOfIdleParts();
    renderBudget();
  });
}

function handleCustomDuelListClick({ target }: MouseEvent): void {
  const button = target instanceof Element ? target.closest('button') : null;
  const { duelCustomExport, duelCustomEdit, duelCustomDelete, duelCustomUse, duelCustomId } =
    button?.dataset ?? {};
  if (duelCustomExport) void storeInLoginCard(duelCustomExport);
  else if (duelCustomEdit) void replaceForm(() => editCustomDuelCharacter(duelCustomEdit));
  else if (duelCustomDelete) removeCustomDuelCharacter(duelCustomDelete);
  else if (duelCustomId) useCustomDuelCharacter(duelCustomId, duelCustomUse === 'right' ? 'right' : 'left');
}

/** A competition card is led to its competition instead, which is played online. */
function goToWorkbench(): void {
  activateBattlePage('custom', { primeMode: 'online' });
  setTimeout(() => scrollTo(els.customCharacterInterface), ENTRY_SCROLL_DELAY_MS);
}

function goToSoloDuel(): void {
  ensureLegacyDuelTabActive();
  activateBattlePage('solo');
}

function scrollTo(element: Element | null | undefined): void {
  unfold(element);
  element?.scrollIntoView({ behavior: 'smooth', block: 'start' });
}
