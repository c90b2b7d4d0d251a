// The character on the workbench as a file, in the canonical form and with the verdict on it.
import { formatDateForFilename } from '../../base/time.ts';
import { splitCustomDuelList } from '../../character/custom-texts.ts';
import { migrateLegacyCustomCharacter, NONE } from '../character/character.ts';
import { summarizeValidation } from '../character/validation.ts';
import { validateWithAllCards } from './build.ts';
import { toCanonicalHandCard } from './hand-forms.ts';
import type { CustomDuelForm } from './types.ts';

export const WORKBENCH_EXPORT_SCHEMA = 'vesk.custom-character.workbench-export.v1';

/** Also of a character that fails its validation: the file says why. The workbench's import reads it back. */
export function buildWorkbenchExport(form: CustomDuelForm, exportedAt: Date) {
  const { techniquePower: power, domain, specialConstitutionStatsApplied } = form;
  const cards = form.customHandCards.map(toCanonicalHandCard);
  const written = {
    displayName: form.name,
    visibleGrade: form.visibleGrade,
    stage: form.stage,
    baseStats: form.stats,
    techniques: splitCustomDuelList(form.technique).map((name, place) => ({
      id: `custom-technique-${place + 1}`,
      name,
      power,
    })),
    domain: domain && domain !== NONE ? { name: domain } : null,
    loadout: form.tools,
    innateTraits: form.traits,
    externalResource: form.externalResource,
    notes: form.notes,
    cards,
  };
  const migrated = migrateLegacyCustomCharacter(written, { source: 'workbench-export' });
  const validation = validateWithAllCards(migrated, cards.length);
  return {
    schema: WORKBENCH_EXPORT_SCHEMA,
    version: 1,
    exportedAt: exportedAt.toISOString(),
    // The character's own record keeps it with a technique, and there may be none.
    techniquePower: power,
    // Nor does it know whose ranks hold a constitution's shifts already.
    specialConstitutionStatsApplied,
    character: validation.value,
    cards: validation.value.cards,
    validation: summarizeValidation(validation),
  };
}

export function nameWorkbenchExport(characterName: string, exportedAt: Date): string {
  return `${sanitizeCustomDuelFilenamePart(characterName)}-角色卡牌-${formatDateForFilename(exportedAt)}.json`;
}

/** Keeps Chinese, unlike `sanitizeFilenamePart`. */
export function sanitizeCustomDuelFilenamePart(text: string): string {
  const safe = text.replace(/[\\/:*?"<>|\s_]+/g, '_').replace(/^_|_$/g, '');
  return safe.slice(0, 80) || 'custom-character';
}
