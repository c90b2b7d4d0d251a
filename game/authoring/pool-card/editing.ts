// A character of the pool goes back into the form. Saved untouched, it is the same character.
import { copyJson } from '../../base/json.ts';
import { isVisibleGradeKey } from '../../base/visible-grades.ts';
import { splitCustomDuelList } from '../../character/custom-texts.ts';
import { normalizeDuelRankForImport } from '../../character/ranks.ts';
import {
  buildCustomDuelSpecialHandTag,
  normalizeCustomDuelSpecialHandTags,
} from '../../duel/fighters/pool/tag-lists.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import { NONE } from '../character/character.ts';
import { areStatsApplied, getValidDuelStage, readRanks } from './form.ts';
import type { CustomDuelFields } from './types.ts';
import { toFieldText } from './written.ts';

/**
 * The form merges library picks into the typed lists when it is read, so each pick has to come out
 * of the text here. Otherwise it would stand there as typed text, and unpicking it in the library
 * would no longer remove it.
 */
export function readCharacterAsFields(card: DuelCharacterCard): CustomDuelFields {
  // A record without a selectedLibrary gets empty shelves. Nothing is then taken for a pick, and
  // its stored entries come back as typed text.
  const { techniques = [], domains = [], advanced = [], resources = [] } = card.selectedLibrary ?? {};
  const { selectedMechanisms = [], selectedToolTags = [], techniqueName = '' } = card;
  // The tag made from the character's own id is hidden from the form; shapeOwnership in
  // hand-shape.ts derives it again from the owner's id.
  const ownerTag = buildCustomDuelSpecialHandTag(card.characterId);
  return {
    name: card.displayName,
    visibleGrade: isVisibleGradeKey(card.visibleGrade) ? card.visibleGrade : 'grade2',
    stage: getValidDuelStage(card.stage),
    techniquePower: normalizeDuelRankForImport(card.techniquePower),
    stats: readRanks((stat) => card.baseStats?.[stat]),
    technique: typed(splitCustomDuelList(techniqueName), techniques),
    domain: typed(splitCustomDuelList(card.domainProfile), domains),
    tools: typed(card.loadout, selectedToolTags),
    traits: typed(card.innateTraits, [techniqueName, ...selectedMechanisms, ...advanced]),
    externalResource: typed(splitCustomDuelList(card.externalResource), resources),
    notes: toFieldText(card.notes),
    manualCombatScore: String(card.debugManualCombatScore ?? ''),
    manualCombatUnit: String(card.debugManualCombatUnit ?? ''),
    librarySelection: { techniques, domains, advanced, resources },
    mechanismTags: selectedMechanisms,
    toolTags: selectedToolTags,
    customHandCards: (card.customHandCards ?? []).map((hand) => ({ ...hand })),
    specialHandTags: normalizeCustomDuelSpecialHandTags(card.specialHandTags, card.特殊手札).filter(
      (tag) => tag !== ownerTag,
    ),
    domainScript: card.domainScript ? { ...copyJson(card.domainScript) } : null,
    specialConstitutionStatsApplied: areStatsApplied(card),
  };
}

/** What was typed: the stored entries without those that the library puts back. */
function typed(stored: readonly string[] = [], picked: readonly string[]): string {
  // Order is kept: stored A, B, C with B picked gives "A、C". The default covers a record that has
  // no such list.
  return stored.filter((entry) => entry !== '' && entry !== NONE && !picked.includes(entry)).join('、');
}
