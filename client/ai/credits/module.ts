// `VeskAiCredits`: the page's side of a card's AI credits, and the news that moves them.
import { publish } from '../../../game/registry/namespaces.ts';
import { listen } from '../../platform/page-events.ts';
import { getAiCreditModelChoice } from '../service/model-choice.ts';
import {
  getAiCreditsStatus,
  noteCredits,
  onCreditsChange,
  refreshAiCredits,
  refreshQuietly,
  reportVictory,
} from './account.ts';
import { followSupportPayment, showDonationDialog } from './donation.ts';
import { showEarnMethods } from './earn-methods.ts';
import { watchAiButtons } from './guest-labels.ts';
import { showCreditStore } from './store.ts';
import { renderAiCredits } from './widgets.ts';

/**
 * A second call would add every listener again, and one victory would then be reported twice.
 */
let initialized = false;

export const AiCreditsModule = {
  initialize: initializeAiCredits,
  refresh: refreshAiCredits,
  showDonationDialog,
  showCreditStore,
  showEarnMethods,
  getModelChoice: getAiCreditModelChoice,
  getStatus: getAiCreditsStatus,
};

// Published as soon as the module loads, before `initialize` has run. The function can be named
// above its declaration because function declarations are hoisted.
publish('VeskAiCredits', AiCreditsModule);

function initializeAiCredits(): void {
  if (initialized) return;
  initialized = true;
  // Set before the refresh at the end, which redraws at once and again when the balance arrives.
  onCreditsChange(renderAiCredits);
  followSupportPayment();
  // The refresh redraws before it asks, so the former card's balance gives way to `--` without
  // waiting for the server.
  listen('vesk-login-card-auth-changed', () => void refreshQuietly());
  listen('vesk-ai-credits-insufficient', (detail) => {
    // What is read while it is written is answered beside it. A dialog would take the next words.
    if (!document.activeElement?.hasAttribute('data-read-while-written')) showCreditStore(detail);
  });
  // A charge that names the remaining balance saves a request. 0 is a balance too, hence the
  // comparison with undefined.
  listen('vesk-ai-credits-charged', ({ remaining }) => {
    if (remaining === undefined) void refreshQuietly();
    else noteCredits(remaining);
  });
  listen('vesk-duel-battle-ended', ({ battle }) => void reportVictory(battle));
  watchAiButtons();
  void refreshQuietly();
}

/**
 * Merged into the registry's own interface, so the published name takes its type from the object
 * above.
 */
declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskAiCredits: typeof AiCreditsModule;
  }
}
