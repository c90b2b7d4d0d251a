// What a life remembers of its answers. A flag is absent until an answer writes it, and an absent flag reads
// as false, empty or undecided. Texts hold the answer as the player saw it unless a remark says otherwise.

import type { VisibleGradeKey } from '../character/visible-grades.ts';
import type {
  AiFreeAssistTrace,
  AiFreeBias,
  AiFreeBridgePhase,
  AiFreeInfluence,
} from '../life-wheel/free-action/free-action-types.ts';
import type { OptionEffectTrace } from '../life-wheel/story/option-effect-types.ts';
import type { PeriodKey } from '../life-wheel/types.ts';

const FACTIONS = ['澜塾方', '摩沃恩方', '乌姆斯方', '第三方', '自己一队', '瓦诺斯伊梅方'] as const;
export type Faction = (typeof FACTIONS)[number];

export const AI_FREE_BIAS_KEYS = [
  'highSchool',
  'morvane',
  'ulmstrad',
  'selfTeam',
  'training',
  'investigation',
  'survival',
  'aggression',
  'binding',
  'healing',
] as const;
export type AiFreeBiasKey = (typeof AI_FREE_BIAS_KEYS)[number];

export interface WheelStoryFlags
  extends RunFlags,
    OriginFlags,
    PersonFlags,
    TechniqueFlags,
    BuildFlags,
    CurseFlags,
    SideFlags,
    VelinFlags,
    ShowdownFlags,
    MorvaneSideFlags,
    OwnTeamFlags,
    ConsequenceFlags,
    FreeActionFlags {}

/** The flags of a life that has not begun: seven fields, everything else absent. */
export function createInitialFlowFlags(): WheelStoryFlags {
  return {
    dead: false,
    zeroCursedEnergyVeskBan: false,
    skipPeriods: new Set(),
    aiFreeInfluences: [],
    aiFreeAssistTimeline: [],
    aiFreeBridgeEvents: [],
    aiFreeWeightBias: createEmptyAiFreeBias(),
  };
}

export function createEmptyAiFreeBias(): AiFreeBias {
  return Object.fromEntries(AI_FREE_BIAS_KEYS.map((key) => [key, 0])) as AiFreeBias;
}

type YesNo = '是' | '否';

/** How the run itself stands. */
interface RunFlags {
  /** Once true, it stays true: the dead do not return within a life. */
  dead: boolean;
  /** Timeline periods that this life passes over. */
  skipPeriods: Set<PeriodKey>;
  /** The latest accepted answer, whatever its wheel. */
  lastResultText?: string;
  /** The life took the easter-egg line in place of the story. */
  enteredEasterEgg?: boolean;
  /** The closing wheels after a death were queued. */
  finalSequenceStarted?: boolean;
  /** The closing wheel after the easter-egg line was queued. */
  easterEggFinalSequenceStarted?: boolean;
  /** 后代评价 was answered. */
  hadPostEvaluation?: boolean;
  /** 观众是否会投币 was answered. */
  hadCoinFlip?: boolean;
  /** The end of this life was counted in the usage statistics. */
  usageCompletionRecorded?: boolean;

  /** A life drawn for a competition slot: its key, its slot and when it began (ISO time). */
  competitionDraftRunKey?: string;
  competitionDraftSlot?: number;
  competitionDraftStartedAt?: string;
  competitionStoredDraftRunKey?: string;
  /** The draw cycle of a points competition and whether it was paid for. */
  pointsCompetitionDrawCycleKey?: string;
  pointsCompetitionDrawCycleId?: string;
  pointsCompetitionDrawCycleDebited?: boolean;
  pointsCompetitionDrawCycleStartedAt?: string;
}

/** Who the character is by birth, and where and when the life begins. */
interface OriginFlags {
  identity?: string;
  /** Replaces `identity` in every question about it: the council, the aliens and their species. */
  identityOverride?: string;
  greatFamilyGate?: string;
  isGreatFamily?: boolean;
  greatFamily?: string;
  ketrowFamily?: boolean;
  dornavelFamily?: boolean;
  /** Of the house 奥斯崔文, or bearing one of its techniques. */
  ostrevinFamily?: boolean;
  greatFamilyStatus?: string;
  greatFamilyExiled?: boolean;
  familyTechniqueInheritance?: string;
  familyInheritedTechnique?: boolean;
  familyInnateTechnique?: string;
  veskCouncilGate?: string;
  veskCouncil?: boolean;
  /** Whether the first wheel or the council's own gate led there; empty after leaving. */
  veskCouncilSource?: string;
  formerVeskCouncil?: boolean;
  startTime?: string;
  aliveAfter68?: boolean;
  /** How somebody who began centuries ago reached the present. */
  modernArrivalResolved?: boolean;
  modernArrivalMethod?: string;
  location?: string;
  isAlien?: boolean;
  obrillanSpecies?: string;
  wuvrachHighBlood?: boolean;
  /** An alien without the high blood draws the two alien techniques three times as often. */
  obrillanTechniqueWeightBoost?: boolean;
  curseUserOrganization?: string;
  undergroundCasinoRole?: string;
  /** Of the remnant of the old cult. */
  oldSollvaneSide?: boolean;
}

interface PersonFlags {
  gender?: string;
  genderIdentity?: string;
  occupation?: string;
  culture?: string;
  hobby?: string;
  assets?: string;
  luck?: string;
  appearance?: string;
  /** The rank with which the answer begins, or empty. */
  appearanceRank?: string;
  personality?: string;
  /** What the personality does to the hidden ability, -0.42 to 0.52. */
  personalityTechniqueModifier?: number;
}

/** Technique, constitution and the nature of 咒力. */
interface TechniqueFlags {
  hasTechnique?: YesNo;
  awakenedTechnique?: boolean;
  frostrendAwakenedTechnique?: boolean;
  /** The awakening came from eating a cursed object. */
  superVessel?: boolean;
  /** The technique as players see it; 无 for those without 咒力. */
  innateTechnique?: string;
  /** The technique as its wheel writes it. */
  innateTechniqueRaw?: string;
  tenShadows?: boolean;
  /** No technique wheel may be drawn any more, and why. */
  innateTechniqueLocked?: boolean;
  innateTechniqueLockReason?: string;
  /** An older sorcerer took the body over. */
  wasIncarnated?: boolean;
  /** All special talents, joined by ；. */
  specialTalent?: string;
  /** Talents that the story gave, not the wheel. */
  grantedSpecialTalents?: string[];
  heavenlyRestrictionType?: string;
  zeroCursedEnergyHeavenlyRestriction?: boolean;
  cursedEnergyBoostHeavenlyRestriction?: boolean;
  /** Wheels of 术式 and 咒力 are struck out, and why last. */
  zeroCursedEnergyVeskBan: boolean;
  zeroCursedEnergyVeskBanReason?: string;
  /** The rank that an attribute had before its constitution first changed it. */
  specialConstitutionBaseRanks?: Record<string, string>;
  specialConstitutionStatAdjustments?: Record<string, ConstitutionAdjustment>;
  /** The attributes already carry the constitution: a duel must not add it again. */
  specialConstitutionStatsApplied?: boolean;
  starPlasmaVesselGuaranteedDomain?: boolean;
  customTechniqueTypes?: string[];
  blimmerathTune?: string;
  blimmerathTuned?: boolean;
  cursedEnergyNature?: string;
  cursedEnergyColor?: string;
}

export interface ConstitutionAdjustment {
  baseRank: string;
  rank: string;
  reason: string;
}

/** Strength, grade, domain, vows and tools. */
interface BuildFlags {
  talentRank?: string;
  /** A talent of rank A or above. */
  highTalent?: boolean;
  bindingProfileGate?: string;
  hasBindingProfile?: boolean;
  bindingCount?: number;
  bindingCountText?: string;
  /** What the character thinks of binding vows. */
  sweetPreference?: string;
  effortLevel?: string;
  effortEffects?: EffortEffects;
  effortEffectText?: string;
  /** The grade and its Chinese label. */
  sorcererGrade?: VisibleGradeKey;
  sorcererGradeLabel?: string;
  gradeEffectiveScore?: number | null;
  /** The number drawn, and the number after effort. */
  advancedTechniqueBaseCount?: number;
  advancedTechniqueCount?: number;
  advancedTechniques?: string[];
  /** What granted an advanced technique that was not drawn. */
  advancedTechniqueGrantSources?: Record<string, string>;
  talentAutoDomainExpansion?: boolean;
  talentAutoDomainExpansionReason?: string;
  domainCompletion?: string;
  domainIncomplete?: boolean;
  domainOpenDownsideRetained?: boolean;
  domainType?: string;
  domainMainEffect?: string;
  domainEffectCount?: number;
  domainEffects?: string[];
  /** The vow of a 无敌贷款王. */
  binding?: string;
  toolCountBase?: number;
  toolCount?: number;
  tools?: string[];
  /** Resources that a life does not draw but may carry. */
  externalResource?: string;
  externalResources?: string[];
  /** A grade and a tier that stored consequences may state outright. */
  officialGrade?: string;
  powerTier?: string;
}

/** What the character's effort adds, decided once when its wheel is answered. */
export interface EffortEffects {
  level: string;
  advancedTechniqueDelta: number;
  minAdvancedTechniqueCount: number;
  domainExpansionChanceBonus: number;
  forceDomainExpansion: boolean;
  toolCountDelta: number;
  buildBonus: number;
  /** Each entry raises the `count` weakest attributes by `amount`. */
  weakBoosts: { count: number; amount: number }[];
  allPanelBoost: number;
  peakBoost: number;
  labels: string[];
}

/** The life of a 咒灵. */
interface CurseFlags {
  isCurseWomb?: boolean;
  curseWombGrowthBonus?: string;
  curseWombHasDomain?: boolean;
  curseSpecialDomain?: boolean;
  curseSpecialMaximum?: boolean;
  curseDomainAmplification?: boolean;
  curseGrowthCeiling?: string;
}

/** School and faction. */
interface SideFlags {
  /** 是, 否, or which side the character left the school for. */
  joinHighSchool?: string;
  highSchoolCampus?: string;
  highSchoolStatus?: string;
  joinMainTeam?: string;
  /** The squad question that was answered. */
  joinMainTeamTitle?: string;
  formerHighSchool?: boolean;
  highSchoolDefectedToVarnoth?: boolean;
  highSchoolDefectedToMorvane?: boolean;
  /** Absent while undecided. */
  faction?: Faction;
  /** Later faction wheels no longer change the faction; only events of the story do. */
  factionLocked?: boolean;
  hostileToHighSchool?: boolean;
  varnothSide?: boolean;
  /** The answer that led to 瓦诺斯伊梅, as wheel and option. */
  varnothSideSource?: string;
  /** That side was left by an amnesty. */
  varnothSideResolved?: boolean;
  participatesOskvell?: boolean;
  oskvellVarnothResult?: string;
  participatesExchangeEvent?: boolean;
  trovickArcSide?: '未参与' | '澜塾方' | '塞维克方';
  /** Joined 摩沃恩 a thousand years ago. */
  ancientMorvaneAlly?: boolean;
}

/** The night of 维林事变 and what it leaves behind. */
interface VelinFlags {
  participatesVelin?: boolean;
  velinHighSchoolBranch?: boolean;
  velinKetrowRescueAttempt?: boolean;
  dunvaltisSecured?: boolean;
  ketrowSealFailed?: boolean;
  /** 柯特罗 escaped the sealing, was sealed in a cube that 澜塾 took, or was sealed as told. */
  ketrowVelinState?: 'unsealed' | 'dunvaltisSecured' | 'sealedCanon';
  velinMorvaneEncounter?: boolean;
  ulmstradPlanState?: 'stopped' | 'damaged' | 'fallback' | 'canon';
  ulmstradCaptured?: boolean;
  morvaneRevivalState?: 'blocked' | 'nerfed' | 'ketrowSuppressed' | 'recovered';
  velinWorldlineState?: string;
  frostrendGameWeakened?: boolean;
  corlandisVariant?: boolean;
  velinOutcome?: string;
}

/** 霜裂巡礼 and the showdown with 摩沃恩. */
interface ShowdownFlags {
  participatesFrostrendGame?: boolean;
  participatesCorlandis?: boolean;
  corlandisSpectator?: boolean;
  corlandisCombatParticipant?: boolean;
  corlandisSpectatorResult?: string;
  corlandisThirdPartyOutcome?: string;
  playerBeforeKetrowMorvane?: boolean;
  ketrowBeforeMorvane?: boolean;
  /** 柯特罗's duel comes next, after the character's own first fight. */
  ketrowAfterPlayerFirstFight?: boolean;
  soloMorvane?: boolean;
  /** How far 摩沃恩 was worn down when the character entered: 5 is untouched, below 0 is a joke. */
  morvaneEntryStage?: number;
  morvaneNerfStage?: string;
  morvaneEntryStageLabel?: string;
  morvaneNerfDetails?: readonly string[];
  morvaneBattleUnitMultiplier?: number;
  canSecondRound?: boolean;
  canThirdRound?: boolean;
  /** The fight still waits for its final result wheel. */
  needsMorvaneBattleResult?: boolean;
  /** For the character's side; absent while undecided. */
  morvaneBattleResult?: '胜' | '败';
  ketrowBattleResult?: '胜' | '败' | '摩沃恩方胜' | '摩沃恩方败';
  corlandisWarOutcome?: '澜塾胜' | '澜塾惨胜' | '澜塾败' | '摩沃恩胜';
  highSchoolDefeated?: boolean;
  /** No battle wheel follows any more. */
  battleFlowClosed?: boolean;
  corlandisImpact?: string;
}

interface MorvaneSideFlags {
  morvaneSideLocation?: string;
  morvaneSideWithMorvaneGroup?: boolean;
  morvaneSideWithUlmstrad?: boolean;
  morvaneSideStrategyResolved?: boolean;
  /** The next fight is against 柯特罗. */
  morvaneSideKetrowFight?: boolean;
  morvaneSideKetrowResolved?: boolean;
  /** The next fight comes after 摩沃恩's defeat. */
  morvaneSideAfterDefeat?: boolean;
  morvaneSideOneWin?: boolean;
  hostileContributionAgainstHighSchool?: boolean;
  morvaneSideImpact?: string;
  retreatAfterMorvaneDefeat?: boolean;
}

/** A team of one's own, a 咒灵 against everybody, and the meeting with 埃斯特. */
interface OwnTeamFlags {
  selfTeamOpponent?: string;
  selfTeamOpponentRolled?: boolean;
  /** The opponents come one after another. */
  wheelEmptyPerson?: boolean;
  estravoOpponentEncountered?: boolean;
  selfTeamBattleResolved?: boolean;
  /** Whether the face was weighed, whether it startled him, whether that was told, whether it still does. */
  appearanceEstravoEasterEggChecked?: boolean;
  appearanceEstravoEasterEggTriggered?: boolean;
  appearanceEstravoEasterEggSeen?: boolean;
  appearanceEstravoDebuff?: boolean;
  curseAllFight?: boolean;
  curseAllFightTactic?: string;
  curseVictory?: boolean;
  curseVictoryResult?: string;
  curseLineResolved?: boolean;
  curseVictoryEnding?: string;
}

/** What the stored consequences of options leave behind. */
interface ConsequenceFlags {
  /** The latest forty. */
  optionEffectLog?: { wheelId: string; optionText: string; resultTags: string[]; effects: string[] }[];
  lastOptionEffect?: OptionEffectTrace;
  severeInjury?: boolean;
  lastSevereInjuryResult?: string;
  neutralRecordCount?: number;
  /** A deed qualified the character for hidden strength. */
  hiddenStrengthEligibleEvent?: boolean;
  hiddenStrengthEvents?: { wheelId: string; optionText: string; value: string }[];
  playerContributionEvents?: { wheelId: string; optionText: string; value: string; mode: string }[];
  factionOutcome?: string;
  /** From whose side that outcome is told. */
  factionOutcomePerspective?: string;
  deathMethod?: string;
}

export interface AiFreeInfluenceEntry
  extends Pick<AiFreeInfluence, 'anchorText' | 'text' | 'summary' | 'tags'> {
  recordId: number;
  nodeId: string;
  title: string;
  analysis: AiFreeAssistTrace;
}

export interface AiFreeTimelineEntry {
  recordId: number;
  nodeId: string;
  title: string;
  stage: string;
  result: string;
  trace: AiFreeAssistTrace;
}

export interface AiFreeBridgeEvent {
  recordId: number;
  parentRecordId: number | null;
  nodeId: string;
  title: string;
  phase: AiFreeBridgePhase | '';
  result: string;
  tags: string[];
  boundary: string;
}

/** What the player's free actions left behind; lists keep their latest entries. */
interface FreeActionFlags {
  aiFreeInfluences: AiFreeInfluenceEntry[];
  aiFreeAssistTimeline: AiFreeTimelineEntry[];
  aiFreeBridgeEvents: AiFreeBridgeEvent[];
  aiFreeWeightBias: AiFreeBias;
  aiFreeModeUsed?: boolean;
  aiFreeInteractionCount?: number;
  aiFreeLastInfluence?: string;
  /** The side towards which the free actions lean, while no faction is locked. */
  aiFreeFactionHint?: Faction;
  aiFreeBridgeQueuedCount?: number;
  /** What the character currently goes into a fight with, as the bridge wheels told it. */
  selfCombatStatusTexts?: string[];
}
