// The AI's settings on a page with a card, a real game server and two scripted endpoints: the server's and the
// player's own. Only the document is make-believe; requests and streams are Node's.
import { readFileSync } from 'node:fs';
import { Window } from 'happy-dom';
import { afterEach, beforeEach, vi } from 'vitest';
import { type ScriptedEndpoint, startScriptedEndpoint } from '../../../scripted-endpoint.ts';
import { makeAccount, type TestAccount } from '../../server/accounts-fixture.ts';
import { startServer, type TestServer } from '../../server/server-fixture.ts';

export const OWN_KEY = 'key.of.the.player';

/**
 * These are reassigned before each test, and importers see the new value through the live binding.
 * Read them inside a test or a callback: while the test file is loading they are still undefined.
 */
export let ours: ScriptedEndpoint;
export let theirs: ScriptedEndpoint;
export let card: TestAccount;
export let page: Awaited<ReturnType<typeof loadModules>>;
/**
 * The stubbed login card looks at this object on every call, so a test logs out or becomes an
 * administrator by setting a field. The object is reset in place and not replaced.
 */
export const login = { hasLogin: true, isAdmin: false };

/**
 * Call it once at the top of a test file, since it registers the hooks. Each test then gets its
 * own servers, card and document.
 */
export function openAiPage(): void {
  let server: TestServer;
  beforeEach(async () => {
    // The order below is fixed by what each step needs: the server takes its environment from the
    // first endpoint, the card is made on the server, and the window takes the server's origin.
    [ours, theirs] = await Promise.all([startScriptedEndpoint(), startScriptedEndpoint()]);
    server = await startServer(ours.environment);
    card = await makeAccount(server);
    const window = new Window({ url: server.origin });
    const { document, localStorage, sessionStorage, CustomEvent, Element, HTMLElement } = window;
    const globals = { window, document, localStorage, sessionStorage, CustomEvent, Element, HTMLElement };
    // The globals and the panels are in place before the client modules are imported, so code that
    // looks at the page while loading finds it.
    for (const [name, value] of Object.entries(globals)) vi.stubGlobal(name, value);
    document.body.innerHTML = ['global-settings', 'ai-story', 'ai-diagnostics', 'support-prompt']
      .map((panel) => readFileSync(`site/panels/${panel}.html`, 'utf8'))
      .join('');
    page = await loadModules();
    Object.assign(login, { hasLogin: true, isAdmin: false });
    vi.stubGlobal('__VESK_BACKEND_BASE_PATH__', server.origin);
    // The payload claims to be an administrator while isAdmin follows `login`, so tests can tell
    // the claim from the right. The identity is built anew on each call, and a changed card.token
    // therefore takes effect at once.
    vi.stubGlobal('VeskLoginCard', {
      hasLogin: () => login.hasLogin,
      isAdmin: () => login.isAdmin,
      getPayload: () => ({ nickname: '阿霜', ownerId: 'owner', admin: true, characters: [] }),
      getServerIdentity: () => (login.hasLogin ? { cardId: card.cardId, accessToken: card.token } : null),
    });
    page.aiService.initializeAiNarrativePanel();
  });
  afterEach(async () => {
    // Real timers come back first, because a wait under fake ones would not end while the servers
    // shut down.
    vi.useRealTimers();
    await Promise.all([server.stop(), ours.stop(), theirs.stop()]);
  });
}

export const field = (id: string): HTMLInputElement => document.getElementById(id) as HTMLInputElement;

/**
 * A string goes into the value and a boolean into the checkbox. Setting a property fires no event
 * by itself, so both are sent, and they bubble for listeners placed further up.
 */
export function change(id: string, value: string | boolean): void {
  Object.assign(field(id), typeof value === 'string' ? { value } : { checked: value });
  for (const event of ['input', 'change']) field(id).dispatchEvent(new CustomEvent(event, { bubbles: true }));
}

export function useOwnEndpoint(): void {
  change('aiProviderMode', 'custom');
  // The blanks and the closing slash are deliberate: the page has to tidy the address before it
  // can reach the endpoint.
  change('aiBaseUrlInput', ` ${theirs.baseUrl}/ `);
  change('aiModelInput', 'own-model');
  change('aiByokKeyInput', OWN_KEY);
}

/**
 * Static imports would run before the globals exist. A module that is already loaded is handed
 * back as it is, so state kept inside one can outlast a test.
 */
async function loadModules() {
  await import('../../../../client/ai/index.ts');
  return {
    ...(await import('../../../../client/ai/port.ts')),
    ...(await import('../../../../client/ai/credits/account.ts')),
    ...(await import('../../../../client/ai/credits/module.ts')),
    ...(await import('../../../../client/ai/duel/effects.ts')),
    ...(await import('../../../../client/ai/service/diagnostics.ts')),
    ...(await import('../../../../client/ai/service/failure-messages.ts')),
    ...(await import('../../../../client/ai/service/pipeline.ts')),
    ...(await import('../../../../client/ai/service/provider-settings.ts')),
    ...(await import('../../../../client/ai/service/worker-client.ts')),
    ...(await import('../../../../client/ai/settings/connection-test.ts')),
  };
}
