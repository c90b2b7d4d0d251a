// The canonical records of what players write: a hand card, a character, and what a check says of them.
import type { JsonRecord } from '../../base/json.ts';
import type { DUEL_RANKS } from '../../character/ranks.ts';
import type { CARD_RISKS } from '../../duel/battle-cards/format.ts';
import type { AtomicEffect } from '../../duel/types.ts';

/**
 * Fixes the shapes that the authoring code passes around. The constant lists serve twice: checks
 * test membership in them at run time, and the union types below are derived from them, so a new
 * entry widens both at once. A character owns its cards, and a summon carries cards of the same
 * record. Checks hand back the normalized record together with issues and budget. A snapshot keeps
 * only the summary of those, because the record already stands beside it.
 */
export const CARD_SCHEMA = 'vesk.card.v3';
export const CHARACTER_SCHEMA = 'vesk.custom-character.v3';
/**
 * The character check accepts this next to CHARACTER_SCHEMA, and a workbench draft carries it.
 */
export const AI_DRAFT_SCHEMA = 'vesk.custom-character.ai-draft.v1';

export const CARD_TYPES = ['attack', 'support', 'defense', 'domain', 'resource'] as const;
export const DAMAGE_SCOPES = ['solo', 'aoe'] as const;
export const DAMAGE_TYPES = ['common', 'penetrate', 'real'] as const;
/**
 * checkScaleWith walks these keys, so a key added here becomes one more coefficient that is ranged
 * and counted toward the total.
 */
export const SCALE_KEYS = ['cePool', 'ceControl', 'physicalPower', 'techniquePower'] as const;
export const STAT_KEYS = ['cursedEnergy', 'control', 'efficiency', 'body', 'martial', 'talent'] as const;

export type CardType = (typeof CARD_TYPES)[number];
export type DamageScope = (typeof DAMAGE_SCOPES)[number];
export type DamageType = (typeof DAMAGE_TYPES)[number];
export type CardRisk = (typeof CARD_RISKS)[number];
export type Rank = (typeof DUEL_RANKS)[number];
export type ScaleWith = Record<(typeof SCALE_KEYS)[number], number>;
export type CharacterStats = Record<(typeof STAT_KEYS)[number], Rank>;

/**
 * The path is relative to whatever was checked. validateCardV3 reports `name`, and checkCards
 * turns that into `cards.2.name` for the third card.
 */
export interface ValidationIssue {
  /** Such as `cards.2.effects.0.params.amount`. */
  path: string;
  /**
   * Not unique by itself: `required` is used for a missing name and for missing cards alike, so
   * tell issues apart by path and code together.
   */
  code: string;
  message: string;
}

export interface CardV3Record {
  schema: typeof CARD_SCHEMA;
  id: string;
  name: string;
  family: string;
  locked: boolean;
  cardType: CardType;
  cost: { ap: number; ce: CeCost };
  tags: string[];
  text: { summary: string };
  power: { attack: number; defense: number };
  /** Only a penetrating card has a ratio above 0. */
  damage: { scope: DamageScope; type: DamageType; penetrationRatio: number };
  scaleWith: ScaleWith;
  effects: AtomicEffect[];
  risk: CardRisk;
  /** These two are kept for their author; no rule reads them. */
  availability?: JsonRecord | unknown[];
  distribution?: JsonRecord | unknown[];
}

export interface CeCost {
  mode: 'flat';
  value: number;
}

export interface CustomCharacterV3Record {
  schema: typeof CHARACTER_SCHEMA;
  schemaVersion: 3;
  characterId: string;
  displayName: string;
  /** The grade may be any text; one that is no grade key is budgeted as 二级. */
  identity: { grade: string; stage: string; source: string };
  stats: CharacterStats;
  techniques: CustomTechniqueRecord[];
  domain: CustomDomainRecord | null;
  cards: CardV3Record[];
  summons: CustomSummonRecord[];
  traits: string[];
  resources: CustomResourceRecord[];
  loadout: string[];
  notes: string;
  editor: CharacterEditorInfo;
}

export interface CharacterEditorInfo {
  /**
   * Goes into a snapshot when its metadata brings no character revision.
   */
  revision: number;
  updatedAt: string;
  provenance: JsonRecord;
  warningsAccepted: string[];
}

export interface CustomTechniqueRecord {
  id: string;
  name: string;
  description: string;
  power: Rank;
  tags: string[];
}

export interface CustomDomainRecord {
  id: string;
  name: string;
  types: string[];
  parameters: JsonRecord;
  effects: AtomicEffect[];
}

export interface CustomSummonRecord {
  id: string;
  name: string;
  kind: string;
  maxHp: number;
  attack: number;
  defense: number;
  tags: string[];
  cards: CardV3Record[];
  effects: AtomicEffect[];
}

export interface CustomResourceRecord {
  id: string;
  name: string;
  kind: string;
  value?: number;
  max?: number;
  tags: string[];
}

/**
 * Only the total is held against the grade's limit; the other numbers show where it was spent.
 */
export interface CharacterBudgetBreakdown {
  stats: number;
  cards: number;
  summons: number;
  resources: number;
  total: number;
}

/** What a check found, without the record that it checked. */
export interface ValidationSummary<Budget = CharacterBudgetBreakdown> {
  /**
   * True exactly when errors is empty; warnings do not touch it.
   */
  ok: boolean;
  errors: ValidationIssue[];
  warnings: ValidationIssue[];
  budget: Budget;
  budgetLimit: number;
}

export interface CardValidationResult extends ValidationSummary<number> {
  /**
   * The normalized card, not the input, and the one that budget and issues speak of.
   */
  value: CardV3Record;
}

export interface CharacterValidationResult extends ValidationSummary {
  value: CustomCharacterV3Record;
}

export interface CustomCharacterSnapshot {
  schema: 'vesk.custom-character.snapshot.v1';
  snapshotVersion: 1;
  characterId: string;
  characterRevision: number;
  cardRevision: number;
  /** Tells that the record has changed. It proves nothing about who wrote it. */
  snapshotHash: string;
  /**
   * The very text that snapshotHash is computed from, so the two must be replaced together.
   */
  canonicalJson: string;
  character: CustomCharacterV3Record;
  validation: ValidationSummary;
}
