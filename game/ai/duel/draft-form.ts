// What the player has already written into the character form, as the designer takes it along.
import { readWrittenForm } from '../../authoring/pool-card/form.ts';
import type { CustomDuelFields } from '../../authoring/pool-card/types.ts';
import { pickFields } from '../../base/json.ts';
import { trimUtf8Bytes } from '../../base/utf8.ts';
import { nameOfDomain } from '../../character/custom-texts.ts';

export type CustomDuelDraft = ReturnType<typeof readCustomDuelDraftForm>;

const DUEL_CUSTOM_NAME_MAX_BYTES = 14;
const DUEL_CUSTOM_TECHNIQUE_MAX_BYTES = 10;
const DUEL_CUSTOM_DOMAIN_MAX_BYTES = 14;

export function readCustomDuelDraftForm(fields: CustomDuelFields) {
  const form = readWrittenForm(fields);
  return {
    ...cutNames(form),
    ...pickFields(form, [
      'visibleGrade',
      'stage',
      'techniquePower',
      'tools',
      'traits',
      'mechanismTags',
      'toolTags',
      'externalResource',
      'notes',
      'librarySelection',
      'stats',
    ]),
  };
}

/**
 * On the way to the model and on the way back: four Chinese characters, and three for a technique. 领域展开 before a
 * domain's name would leave nothing of it.
 */
export function cutNames({ name, technique, domain }: Record<'name' | 'technique' | 'domain', string>) {
  return {
    name: trimUtf8Bytes(name, DUEL_CUSTOM_NAME_MAX_BYTES),
    technique: trimUtf8Bytes(technique, DUEL_CUSTOM_TECHNIQUE_MAX_BYTES),
    domain: trimUtf8Bytes(nameOfDomain(domain), DUEL_CUSTOM_DOMAIN_MAX_BYTES),
  };
}

/** Ranks and notes alone give a model nothing to design. */
export function isBlankDraft({ name, technique, domain, tools, traits }: CustomDuelDraft): boolean {
  return [name, technique, domain, ...tools, ...traits].every((text) => text === '');
}

/** Stands in for a description that the player has not written. */
export function describeDraft({
  technique,
  domain,
  tools,
  traits,
  externalResource,
  notes,
}: CustomDuelDraft): string {
  return [technique, domain, ...tools, ...traits, externalResource, notes].filter(Boolean).join('\n');
}
