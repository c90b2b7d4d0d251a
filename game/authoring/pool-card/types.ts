// What the workbench holds of a character, from the fields of its form to the cards that the duel plays.
import type { JsonRecord } from '../../base/json.ts';
import type { CharacterBaseStats } from '../../character/profile.ts';
import type { DomainScript, DuelCharacterCard } from '../../duel/types.ts';
import type { ValidationIssue, ValidationSummary } from '../character/types.ts';

/** The `path` of a refusal names the field that the player has to mend. */
export type Outcome<Value> = { ok: true; value: Value } | { ok: false; issue: ValidationIssue };

export type LibrarySelection = Record<'techniques' | 'domains' | 'advanced' | 'resources', string[]>;

/** What a character brings along besides the fields of its form. */
export interface PendingCharacterParts {
  customHandCards: JsonRecord[];
  specialHandTags: string[];
  domainScript: JsonRecord | null;
  specialConstitutionStatsApplied: boolean;
}

/** The form as the page shows it: a text for every input, a list for every multiple selection. */
export interface CustomDuelFields extends PendingCharacterParts {
  name: string;
  visibleGrade: string;
  stage: string;
  techniquePower: string;
  stats: CharacterBaseStats;
  technique: string;
  domain: string;
  tools: string;
  traits: string;
  externalResource: string;
  notes: string;
  manualCombatScore: string;
  manualCombatUnit: string;
  librarySelection: LibrarySelection;
  mechanismTags: string[];
  toolTags: string[];
}

/** The form once it is read: what was typed and what was picked in the library stand together. */
export interface CustomDuelForm {
  name: string;
  visibleGrade: string;
  stage: string;
  techniquePower: string;
  /** Entries joined by 、, as are `domain` and `externalResource`. */
  technique: string;
  domain: string;
  tools: string[];
  traits: string[];
  mechanismTags: string[];
  toolTags: string[];
  externalResource: string;
  notes: string;
  librarySelection: LibrarySelection;
  manualCombatScore?: number;
  manualCombatUnit?: number;
  specialHandTags: string[];
  特殊手札?: string[];
  customHandCards: JsonRecord[];
  domainScript?: DomainScript;
  specialConstitutionStatsApplied: boolean;
  stats: CharacterBaseStats;
}

/** A hand card in the shape in which it is dealt. Whatever else its author wrote travels along. */
export interface CustomHandCard extends JsonRecord {
  id: string;
  name: string;
  label: string;
  type: string;
  cardType: string;
  summary: string;
  cost: JsonRecord & Record<'ap' | 'ce' | 'hp', number>;
  effect: CustomHandEffect;
  accuracy: {
    profile: string;
    hitRate: number | null;
    modifier: number;
    evasionAllowed: boolean;
    onMiss: JsonRecord;
  };
  scaling: JsonRecord;
  contexts: string[];
  domainSpecific: boolean;
  domainHand: boolean;
  requirements: JsonRecord;
  summon: JsonRecord;
  domain: JsonRecord;
  selection: JsonRecord;
  exclusive: JsonRecord & { characters: string[] };
  exclusiveToCharacters: string[];
  specialHandTags: string[];
  特殊手札: string[];
  sourceTechniqueFamily: string;
  specialHandCard: boolean;
  tags: string[];
  customCharacterId: string;
  customDuel: true;
  customCard: true;
  customBattleCard: true;
  directCardVersion: 1;
}

export interface CustomHandEffect {
  damage: number;
  damageType: string;
  ceDamage: number;
  stabilityDamage: number;
  domainLoad: number;
  domainPressure: number;
  healing: number;
  block: number;
  shield: number;
  effects: unknown[];
  special: unknown;
}

/** A card of the pool that the workbench has built. It may have failed its validation. */
export interface CustomDuelCard extends DuelCharacterCard {
  customHandCards: CustomHandCard[];
  canonicalValidation: JsonRecord & ValidationSummary;
}
