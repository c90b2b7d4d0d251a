// The AI's service and settings join the page.
import { registerAiPromptAssets } from '../../game/ai/prompts/registry.ts';
import { connectAiSecrets } from '../../game/ai/replies/redaction.ts';
import { loginCard } from '../login-card/port.ts';
import { connectAiService } from './port.ts';
import { bindAiDiagnostics } from './service/diagnostics.ts';
import { getAiEndpointModeHint } from './service/failure-messages.ts';
import './service/namespaces.ts';
import { getCurrentAiByokKey } from './service/own-key.ts';
import { bindAiSettings } from './settings/controls.ts';
import { updateAiNarrativeStatus } from './settings/panel.ts';
import { fillAiSettings } from './settings/saving.ts';

// Connects the AI modules to the page when it is loaded: redaction learns where to find the
// current secrets, and the port receives its working functions. The secrets are passed as a
// function, so a key or token that changes later can still be looked up.
connectAiSecrets(() => [getCurrentAiByokKey(), loginCard().getServerIdentity?.()?.accessToken ?? '']);
connectAiService({
  registerAiPromptAssets: (...documents) => ({ ...registerAiPromptAssets(...documents, Date.now()) }),
  initializeAiNarrativePanel,
});

let isBound = false;

/** Needs the provider rules. Until then the settings take nothing. */
function initializeAiNarrativePanel(): void {
  // Handlers are bound on the first call alone, since a repeat would bind them again; the fields
  // and the status below are refreshed on each call.
  if (!isBound) for (const bind of [bindAiSettings, bindAiDiagnostics]) bind();
  isBound = true;
  fillAiSettings();
  updateAiNarrativeStatus(getAiEndpointModeHint());
}
