// Taking the page to where a step plays. It presses what the player would press, and nothing that commits him.
import type { TutorialRoute } from '../../game/tutorial/course.ts';
import { activateBattlePage } from '../duel/battle-page/battle-page.ts';
import { els } from '../page/elements.ts';

export function activateRoute({ mainTab, battlePage }: TutorialRoute): void {
  if (battlePage) {
    activateMainTab('duel');
    const isOnline = battlePage === 'online' || battlePage === 'points';
    activateBattlePage(battlePage, isOnline ? { primeMode: 'online' } : {});
  } else if (mainTab) activateMainTab(mainTab);
  else if (els.globalSettingsPanel?.hidden) els.globalSettingsBtn?.click();
}

/** A real click, so that the tab's own handlers switch the panels and close what lies over them. */
function activateMainTab(id: string): void {
  els.tabs.find((tab) => tab.dataset.tab === id)?.click();
}
