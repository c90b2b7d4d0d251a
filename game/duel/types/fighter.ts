// Who fights: a character card, the profile into which it is evaluated, and the two views of a fighter by which
// the rules decide which cards are his.

import type { JsonRecord } from '../../base/json.ts';
import type { Capabilities, ConstitutionId } from '../../character/constitutions.ts';
import type { CombatAxis } from '../../character/mechanism-cards.ts';
import type { CombatPowerUnit, DisruptionUnit } from '../../character/power-units.ts';
import type { CombatRankName } from '../cards/numbers/combat-stats.ts';
import type { DomainScript, DuelResource, TemporaryTechniqueGrant, TrialOverrides } from '../types.ts';

export type BaseStat = 'cursedEnergy' | 'control' | 'efficiency' | 'body' | 'martial' | 'talent';
/** Ranks as a card writes them, from "E-" to "EX". */
export type DuelBaseStats = Partial<Record<BaseStat, string>>;
export type RawScore = `${BaseStat}Score`;

export type { Capabilities };

/** What the author of a character picked in the definition library. */
export type LibraryPicks = Partial<
  Record<'techniques' | 'domains' | 'advanced' | 'resources' | 'tools' | 'cursedTools', string[]>
>;

/** One entry of the pool: official, made in the workbench, or handed over. The text "无" stands for an empty one. */
export interface DuelCharacterCard extends Partial<Capabilities>, TrialOverrides {
  schema?: string;
  /** Unique in the pool. */
  characterId: string;
  name: string;
  displayName: string;
  stage?: string;
  /** A grade key, its label, and the key of a power tier. */
  visibleGrade?: string;
  officialGrade?: string;
  powerTier?: string;
  baseStats?: DuelBaseStats;
  /** The ranks already hold the shifts of a special constitution. */
  specialConstitutionStatsApplied?: boolean;

  technique?: string;
  techniqueName?: string;
  techniqueText?: string;
  techniqueDescription?: string;
  /** A rank. */
  techniquePower?: string;
  /** Kind and name of the domain, in free words. */
  domainProfile?: string;
  domainId?: string;
  domainScript?: DomainScript;
  externalResource?: string;
  notes?: string;

  innateTraits?: string[];
  traits?: string[];
  advancedTechniques?: string[];
  loadout?: string[];
  selectedMechanisms?: string[];
  selectedToolTags?: string[];
  selectedLibrary?: LibraryPicks;
  techniqueFamilies?: string[];
  cardTags?: string[];
  /** Which special hand cards the character may hold. Own characters carry the list under all three names. */
  specialHandTags?: string[];
  特殊手札?: string[];
  explicitSpecialHandTags?: string[];
  /** The roster lists names; fighters that are made for one battle carry a record of battle flags. */
  flags?: string[] | Readonly<JsonRecord>;

  // Official cards only
  battleCharacterId?: string;
  battleCharacterName?: string;
  /** The pool leaves it out. */
  battleUnavailable?: boolean;
  profilePatch?: Partial<Capabilities>;
  status?: string;
  sourceLayer?: string;

  // The player's own only
  customDuel?: boolean;
  /** Rank values of body and cursed energy, and the axes, as they were when the card was built. */
  hp?: number;
  mp?: number;
  四轴?: Record<'玄契' | '肉体' | '悟性' | '构筑', number>;
  /** They count in debug mode only. */
  debugManualCombatScore?: number;
  debugManualCombatUnit?: number;
  /** As their author wrote them; whoever deals them reads them. */
  customHandCards?: JsonRecord[];
  /** The workbench's own form of the character. The duel carries it along and never reads it. */
  customSchemaVersion?: number;
  canonicalV3?: JsonRecord;
  canonicalSnapshot?: JsonRecord;
  canonicalValidation?: JsonRecord;
  source?: string;
  __loginCardCharacter?: boolean;
  /** Another player's character, which is in the pool only while that room's battle lasts. */
  __onlineTemporaryCustomDuel?: boolean;
  __onlineRoomId?: string;
  __loginCardOwnerId?: string;
}

/** A limitless user's unit and an executioner's stand above what their score gives. */
export interface DuelCombatPowerUnit extends CombatPowerUnit {
  limitlessPowerScale?: number;
  trialExecutionPowerScale?: number;
}

/**
 * A character card evaluated into a fighter. The evaluation writes none of the capabilities, and none of the
 * fields at the end: they are for whoever changes a fighter afterwards.
 */
export interface DuelCharacterProfile extends Partial<Capabilities>, TrialOverrides {
  /** Both are the card's `characterId`. */
  id: string;
  characterId: string;
  battleCharacterId: string;
  battleCharacterName: string;
  name: string;
  displayName: string;
  /** A grade key, unless the card brought a text of its own. */
  visibleGrade: string;
  /** Both are the card's `powerTier`. */
  tier: string;
  powerTier: string;
  officialGrade: string;
  stage: string;
  domainId: string;
  techniquePower: string;

  /** After mechanisms and constitution, and as the card wrote them. */
  baseStats: DuelBaseStats;
  rawBaseStats: DuelBaseStats;
  /** Scores, axes, combat score and disruption all run from 0 to 12. */
  raw: Record<RawScore, number>;
  axes: Record<CombatAxis, number>;
  combatScore: number;
  combatPowerUnit: DuelCombatPowerUnit;
  /** Such as "strong / 强者池". */
  pool: string;
  disruptionScore: number;
  disruptionUnit: DisruptionUnit;

  innateTraits: string[];
  traits: string[];
  cardTags: string[];
  advancedTechniques: string[];
  loadout: string[];
  externalResource: string;
  techniqueText: string;
  domainProfile: string;
  domainScript: DomainScript | null;
  customDuel: boolean;
  /** One list under three names. */
  specialHandTags: string[];
  特殊手札: string[];
  explicitSpecialHandTags: string[];
  /** The card itself. */
  characterCardProfile: DuelCharacterCard;
  battleFlags: JsonRecord;
  /** What the evaluation found: "zeroCE", "topDomain", "noDomain" ... */
  flags: string[];
  notes: string;

  /** Where a combat score that was typed in came from. */
  manualCombatSource?: string;
  /** The player's special terms that name this fighter, and what they gave. */
  specialTerms?: DuelSpecialTermForAi[];
  specialTermImpact?: { scoreBonus: number; disruptionBonus: number };
  survivalRounds?: number;

  techniqueFamilies?: string[];
  archetypes?: string[];
  variants?: string[];
  /** Of a team, which fights as one: what either of them is, the team is too. */
  teamMembers?: readonly DuelCharacterProfile[];
}

/** Whoever plays a card or is hit by one: a side of a battle, or just a panel, as of a unit or in a preview. */
export type DuelFighter = DuelResource | FighterPanel;

/** What the arithmetic of cards reads of a fighter. Every profile is one. */
export interface FighterPanel
  extends Partial<Omit<DuelCharacterProfile, 'raw' | 'axes' | 'characterCardProfile'>>,
    Partial<Pick<DuelResource, 'ce' | 'maxCe'>> {
  baseStats: DuelBaseStats;
  raw?: Partial<DuelCharacterProfile['raw']>;
  axes?: Partial<DuelCharacterProfile['axes']>;
  /** Ranks that are set outright; the others follow from the stats and the grade. */
  ranks?: Partial<Record<CombatRankName, string>>;
}

/** A rule of thumb that the player defines once. It acts on every fighter whose texts contain its name. */
export interface DuelSpecialTerm extends Partial<DuelSpecialTermForAi> {
  id: string;
  name: string;
  definition: string;
}

export interface DuelSpecialTermForAi {
  name: string;
  category: string;
  /** The protected rounds of a survival term. */
  rounds?: number;
  params: JsonRecord;
  calculationTemplate: string;
  definition: string;
  tags: string[];
  source: 'manual' | 'ai';
}

/** A fighter as the hand sees him: what he can do, and which techniques are his. */
export interface CharacterCardProfile extends Readonly<Capabilities> {
  readonly characterId: string;
  readonly displayName: string;
  readonly domainProfile: string;
  readonly domainScript: DomainScript | null;
  /** Every word that tells of him, with those that follow from his capabilities. */
  readonly traits: readonly string[];
  readonly advancedTechniques: readonly string[];
  readonly archetypes: readonly string[];
  readonly variants: readonly string[];
  readonly specialHandTags: readonly string[];
  readonly explicitSpecialHandTags: readonly string[];
  readonly hasRctOutputAccess: boolean;
  /** Only these prove that a technique's cards are his. */
  readonly techniqueFamilies: readonly string[];
  /** Key of his entry in the character card rules; empty without one. */
  readonly ruleId: string;
  readonly specialConstitutions: readonly ConstitutionId[];
  readonly teamMembers: readonly CharacterCardProfile[];
}

/** All that speaks for a fighter's right to special cards, gathered from every record that tells of him. */
export interface ActorFeatureSnapshot {
  /** Every id and name. */
  readonly ids: readonly string[];
  readonly specialHandTags: readonly string[];
  /** The strict list, which alone decides who owns a feature card. Both lists hold what is borrowed. */
  readonly explicitSpecialHandTags: readonly string[];
  /** The strict list as it was declared. */
  readonly baseExplicitSpecialHandTags: readonly string[];
  readonly temporaryTechniqueGrants: readonly TemporaryTechniqueGrant[];
  readonly hasRctOutputAccess: boolean;
  readonly domainText: string;
  readonly text: string;
  readonly normalizedText: string;
}
