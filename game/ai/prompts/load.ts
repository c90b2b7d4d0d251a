// For a page without the game's start-up: fetches the two documents and registers them, without the card prompt.
import { registerPromptAssets } from './registry.ts';
import type { AiPromptAssets } from './types.ts';

/**
 * The caller hands in its own fetch, of which only json() is used, so a small stub will do.
 */
export interface LoadPromptOptions {
  fetchImpl?: (url: string) => Promise<{ json(): Promise<unknown> }>;
  /**
   * A slash is put between this and the file name, so it is given without one at its end.
   */
  baseUrl?: string;
  version?: string;
}

/**
 * Registration waits until both bodies are parsed. A fetch or a body that fails rejects the
 * promise and leaves the registered documents as they were.
 */
export async function loadPromptAssets(options: LoadPromptOptions = {}): Promise<AiPromptAssets> {
  const { fetchImpl, baseUrl = './data', version = '' } = options;
  if (!fetchImpl) throw new Error('VeskAiPromptBuilder: fetch is unavailable');
  const query = version ? `?v=${encodeURIComponent(version)}` : '';
  const rules = await fetchImpl(`${baseUrl}/ai-provider-rules-v0.1-candidate.json${query}`);
  const templates = await fetchImpl(`${baseUrl}/ai-prompt-templates-v0.1-candidate.json${query}`);
  return registerPromptAssets({
    providerRules: await rules.json(),
    promptTemplates: await templates.json(),
    buildVersion: version,
  });
}
