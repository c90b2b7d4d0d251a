// Questions to the registered provider rules: who serves a mode, at which address, and how a template is routed.
import { ownEntry } from '../../base/json.ts';
import { AI_MODES, type AiMode, readAiMode } from '../modes.ts';
import { chooseProviderId } from './read-rules.ts';
import { getAiProviderRules } from './registry.ts';
import type { AiModeRule, AiProviderConfig, AiTaskRoute } from './types.ts';

/**
 * `provider` is null when no listed provider has the id. `providerId` still holds the id that was
 * looked for, and `endpointType` is then empty unless the settings state one.
 */
export interface ActiveAiProvider {
  mode: AiMode;
  providerId: string;
  provider: AiProviderConfig | null;
  endpointType: string;
}

/**
 * A mode that cannot be read becomes the rules' default mode, so callers can index `modes` with
 * the answer. The default argument is evaluated at each call and therefore follows a new
 * registration.
 */
export function normalizeAiMode(mode: unknown, rules = getAiProviderRules()): AiMode {
  return readAiMode(mode) ?? rules.defaultMode;
}

export function inferProviderIdForMode(mode: unknown, rules = getAiProviderRules()): string {
  return chooseProviderId(normalizeAiMode(mode, rules), rules);
}

export function listProviderRules(): (AiModeRule & { id: AiMode })[] {
  return AI_MODES.map((id) => ({ id, ...getProviderRule(id) }));
}

export function getProviderRule(mode: unknown): Readonly<AiModeRule> {
  return getAiProviderRules().modes[normalizeAiMode(mode)];
}

export function listAiProviders(): readonly AiProviderConfig[] {
  return getAiProviderRules().providers;
}

/** A name of neither a provider nor a mode means the default mode's provider; "off" has none. */
export function getAiProviderConfig(providerIdOrMode: string): AiProviderConfig | null {
  // Provider ids are tried before modes, so an id that is spelled like a mode means the provider.
  // The second search can also end in null, since the usual provider of a mode need not be in the
  // list.
  const name = providerIdOrMode.trim();
  return findProvider(name) ?? findProvider(inferProviderIdForMode(name));
}

/**
 * A provider named in the settings goes before the one of the mode, and its own list of modes is
 * not consulted. Blank ids count as not named.
 */
export function getActiveAiProvider(
  settings: { aiMode?: string; providerId?: string; endpointType?: string },
  rules = getAiProviderRules(),
): ActiveAiProvider {
  const mode = normalizeAiMode(settings.aiMode, rules);
  const providerId = settings.providerId?.trim() || rules.modes[mode].providerId;
  const provider = findProvider(providerId, rules);
  return { mode, providerId, provider, endpointType: settings.endpointType || provider?.endpointType || '' };
}

export function getProviderEndpoint(
  settings: { baseUrl?: string; path?: string },
  provider: AiProviderConfig | null,
): string {
  // Slashes at the end are cut here and one is added below where the path lacks it, so "host/v1/"
  // gives "host/v1/chat" with either "chat" or "/chat".
  const base = (settings.baseUrl || provider?.baseUrl || '').trim().replace(/\/+$/, '');
  const path = (settings.path || provider?.defaultPath || '').trim();
  // Without a base the answer is empty, even if a path is known; without a path it is the base
  // alone.
  if (!base || !path) return base;
  return path.startsWith('/') ? base + path : `${base}/${path}`;
}

/** Empty for a template without a route. */
export function getAiTaskRoute(templateId: string): Readonly<AiTaskRoute> {
  return ownEntry(getAiProviderRules().taskRoutes, templateId) ?? {};
}

function findProvider(id: string, rules = getAiProviderRules()): AiProviderConfig | null {
  return rules.providers.find(({ providerId }) => providerId === id) ?? null;
}
