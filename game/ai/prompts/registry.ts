// The one pair of documents that every request is built from. It is replaced whole, and frozen, so that a lookup
// need not copy it.
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { copyJson, deepFreeze, ownEntry } from '../../base/json.ts';
import { defaultProviderRules } from './built-in/rules.ts';
import { BUILT_IN_TEMPLATES, defaultPromptTemplates } from './built-in/templates.ts';
import { normalizeProviderRules } from './read-rules.ts';
import { mergeCardPromptIntoPromptTemplates, normalizePromptTemplates } from './read-templates.ts';
import type { AiPromptAssets, AiPromptTemplate, AiPromptTemplateSet, AiProviderRules } from './types.ts';

let registered: AiPromptAssets = deepFreeze({
  providerRules: defaultProviderRules,
  promptTemplates: defaultPromptTemplates,
  loadedAt: '',
  buildVersion: '',
});

/** The three shipped documents as they were loaded; one that failed is an empty record. */
export function registerAiPromptAssets(
  providerRules: unknown,
  promptTemplates: unknown,
  cardPrompt: unknown,
  now?: number,
): AiPromptAssets {
  const merged = mergeCardPromptIntoPromptTemplates(promptTemplates, cardPrompt);
  return registerPromptAssets(
    { providerRules, promptTemplates: merged, buildVersion: APP_BUILD_VERSION },
    now,
  );
}

export function registerPromptAssets(
  documents: { providerRules?: unknown; promptTemplates?: unknown; buildVersion?: string } = {},
  now = Date.now(),
): AiPromptAssets {
  registered = deepFreeze({
    providerRules: copyJson(normalizeProviderRules(documents.providerRules)),
    promptTemplates: copyJson(normalizePromptTemplates(documents.promptTemplates)),
    loadedAt: new Date(now).toISOString(),
    buildVersion: documents.buildVersion ?? '',
  });
  return getPromptAssets();
}

export function getPromptAssets(): AiPromptAssets {
  return copyJson(registered);
}

export function getAiProviderRules(): Readonly<AiProviderRules> {
  return registered.providerRules;
}

export function getAiPromptTemplates(): Readonly<AiPromptTemplateSet> {
  return registered.promptTemplates;
}

export function listPromptTemplates(): (AiPromptTemplate & { id: string })[] {
  return Object.entries(getAiPromptTemplates().templates).map(([id, template]) => ({ id, ...template }));
}

/** An id that nobody registered gets the battle narration. */
export function getPromptTemplate(templateId: string): Readonly<AiPromptTemplate> {
  const { templates } = getAiPromptTemplates();
  return ownEntry(templates, templateId) ?? templates.battle_narration ?? BUILT_IN_TEMPLATES.battle_narration;
}
