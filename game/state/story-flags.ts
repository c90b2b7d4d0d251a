// What a life remembers of its answers. A flag is absent until an answer writes it, and an absent flag reads
// as false, empty or undecided. Texts hold the answer as the player saw it unless a remark says otherwise.

import { recordFor } from '../base/json.ts';
import {
  dictionary,
  list,
  nullable,
  number,
  oneOf,
  partial,
  record,
  type ShapeOf,
  text,
  truth,
} from '../base/shape.ts';
import { VISIBLE_GRADE_KEYS } from '../base/visible-grades.ts';
import type {
  AiFreeAssistTrace,
  AiFreeBias,
  AiFreeBridgePhase,
  AiFreeInfluence,
} from '../life-wheel/free-action/free-action-types.ts';
import type { OptionEffectTrace } from '../life-wheel/story/option-effect-types.ts';
import type { PeriodKey } from '../life-wheel/types.ts';

export const FACTIONS = ['澜塾方', '摩沃恩方', '乌姆斯方', '第三方', '自己一队', '瓦诺斯伊梅方'] as const;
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
export const STRONGEST_BIAS = 6;

export interface WheelStoryFlags
  extends StandingFlags,
    ShapeOf<typeof answerFlags>,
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
  return recordFor(AI_FREE_BIAS_KEYS, () => 0);
}

/** How the run itself stands. */
interface StandingFlags {
  /** Once true, it stays true: the dead do not return within a life. */
  dead: boolean;
  /** Timeline periods that this life passes over. */
  skipPeriods: Set<PeriodKey>;
  /** Wheels of 术式 and 咒力 are struck out, and why last. */
  zeroCursedEnergyVeskBan: boolean;
}

const runFlags = {
  /** The latest accepted answer, whatever its wheel. */
  lastResultText: text,
  /** The life took the easter-egg line in place of the story. */
  enteredEasterEgg: truth,
  /** The closing wheels after a death were queued. */
  finalSequenceStarted: truth,
  /** The closing wheel after the easter-egg line was queued. */
  easterEggFinalSequenceStarted: truth,
  /** 后代评价 was answered. */
  hadPostEvaluation: truth,
  /** 观众是否会投币 was answered. */
  hadCoinFlip: truth,
  /** The end of this life was counted in the usage statistics. */
  usageCompletionRecorded: truth,

  /** A life drawn for a competition slot: its key, its slot and when it began (ISO time). */
  competitionDraftRunKey: text,
  competitionDraftSlot: number,
  competitionDraftStartedAt: text,
  competitionStoredDraftRunKey: text,
  /** The draw cycle of a points competition and whether it was paid for. */
  pointsCompetitionDrawCycleKey: text,
  pointsCompetitionDrawCycleId: text,
  pointsCompetitionDrawCycleDebited: truth,
  pointsCompetitionDrawCycleStartedAt: text,
};

/** Who the character is by birth, and where and when the life begins. */
const originFlags = {
  identity: text,
  /** Replaces `identity` in every question about it: the council, the aliens and their species. */
  identityOverride: text,
  greatFamilyGate: text,
  isGreatFamily: truth,
  greatFamily: text,
  ketrowFamily: truth,
  dornavelFamily: truth,
  /** Of the house 奥斯崔文, or bearing one of its techniques. */
  ostrevinFamily: truth,
  greatFamilyStatus: text,
  greatFamilyExiled: truth,
  familyTechniqueInheritance: text,
  familyInheritedTechnique: truth,
  familyInnateTechnique: text,
  veskCouncilGate: text,
  veskCouncil: truth,
  /** Whether the first wheel or the council's own gate led there; empty after leaving. */
  veskCouncilSource: text,
  formerVeskCouncil: truth,
  startTime: text,
  aliveAfter68: truth,
  /** How somebody who began centuries ago reached the present. */
  modernArrivalResolved: truth,
  modernArrivalMethod: text,
  location: text,
  isAlien: truth,
  obrillanSpecies: text,
  wuvrachHighBlood: truth,
  /** An alien without the high blood draws the two alien techniques three times as often. */
  obrillanTechniqueWeightBoost: truth,
  curseUserOrganization: text,
  undergroundCasinoRole: text,
  /** Of the remnant of the old cult. */
  oldSollvaneSide: truth,
};

const personFlags = {
  gender: text,
  genderIdentity: text,
  occupation: text,
  culture: text,
  hobby: text,
  assets: text,
  luck: text,
  appearance: text,
  /** The rank with which the answer begins, or empty. */
  appearanceRank: text,
  personality: text,
  /** What the personality does to the hidden ability, -0.42 to 0.52. */
  personalityTechniqueModifier: number,
};

export interface ConstitutionAdjustment {
  baseRank: string;
  rank: string;
  reason: string;
}

const constitutionAdjustment = record<ConstitutionAdjustment>({ baseRank: text, rank: text, reason: text });

/** Technique, constitution and the nature of 咒力. */
const techniqueFlags = {
  hasTechnique: oneOf('是', '否'),
  awakenedTechnique: truth,
  frostrendAwakenedTechnique: truth,
  /** The awakening came from eating a cursed object. */
  superVessel: truth,
  /** The technique as players see it; 无 for those without 咒力. */
  innateTechnique: text,
  /** The technique as its wheel writes it. */
  innateTechniqueRaw: text,
  tenShadows: truth,
  /** No technique wheel may be drawn any more, and why. */
  innateTechniqueLocked: truth,
  innateTechniqueLockReason: text,
  /** An older sorcerer took the body over. */
  wasIncarnated: truth,
  /** All special talents, joined by ；. */
  specialTalent: text,
  /** Talents that the story gave, not the wheel. */
  grantedSpecialTalents: list(text),
  heavenlyRestrictionType: text,
  zeroCursedEnergyHeavenlyRestriction: truth,
  cursedEnergyBoostHeavenlyRestriction: truth,
  zeroCursedEnergyVeskBanReason: text,
  /** The rank that an attribute had before its constitution first changed it. */
  specialConstitutionBaseRanks: dictionary(text),
  specialConstitutionStatAdjustments: dictionary(constitutionAdjustment),
  /** The attributes already carry the constitution: a duel must not add it again. */
  specialConstitutionStatsApplied: truth,
  starPlasmaVesselGuaranteedDomain: truth,
  customTechniqueTypes: list(text),
  blimmerathTune: text,
  blimmerathTuned: truth,
  cursedEnergyNature: text,
  cursedEnergyColor: text,
};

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

const effortEffects = record<EffortEffects>({
  level: text,
  advancedTechniqueDelta: number,
  minAdvancedTechniqueCount: number,
  domainExpansionChanceBonus: number,
  forceDomainExpansion: truth,
  toolCountDelta: number,
  buildBonus: number,
  weakBoosts: list(record({ count: number, amount: number })),
  allPanelBoost: number,
  peakBoost: number,
  labels: list(text),
});

/** Strength, grade, domain, vows and tools. */
const buildFlags = {
  talentRank: text,
  /** A talent of rank A or above. */
  highTalent: truth,
  bindingProfileGate: text,
  hasBindingProfile: truth,
  bindingCount: number,
  bindingCountText: text,
  /** What the character thinks of binding vows. */
  sweetPreference: text,
  effortLevel: text,
  effortEffects: effortEffects,
  effortEffectText: text,
  /** The grade and its Chinese label. */
  sorcererGrade: oneOf(...VISIBLE_GRADE_KEYS),
  sorcererGradeLabel: text,
  gradeEffectiveScore: nullable(number),
  /** The number drawn, and the number after effort. */
  advancedTechniqueBaseCount: number,
  advancedTechniqueCount: number,
  advancedTechniques: list(text),
  /** What granted an advanced technique that was not drawn. */
  advancedTechniqueGrantSources: dictionary(text),
  talentAutoDomainExpansion: truth,
  talentAutoDomainExpansionReason: text,
  domainCompletion: text,
  domainIncomplete: truth,
  domainOpenDownsideRetained: truth,
  domainType: text,
  domainMainEffect: text,
  domainEffectCount: number,
  domainEffects: list(text),
  /** The vow of a 无敌贷款王. */
  binding: text,
  toolCountBase: number,
  toolCount: number,
  tools: list(text),
  /** Resources that a life does not draw but may carry. */
  externalResource: text,
  externalResources: list(text),
  /** A grade and a tier that stored consequences may state outright. */
  officialGrade: text,
  powerTier: text,
};

/** What the character's effort adds, decided once when its wheel is answered. */
/** The life of a 咒灵. */
const curseFlags = {
  isCurseWomb: truth,
  curseWombGrowthBonus: text,
  curseWombHasDomain: truth,
  curseSpecialDomain: truth,
  curseSpecialMaximum: truth,
  curseDomainAmplification: truth,
  curseGrowthCeiling: text,
};

/** School and faction. */
const sideFlags = {
  /** 是, 否, or which side the character left the school for. */
  joinHighSchool: text,
  highSchoolCampus: text,
  highSchoolStatus: text,
  joinMainTeam: text,
  /** The squad question that was answered. */
  joinMainTeamTitle: text,
  formerHighSchool: truth,
  highSchoolDefectedToVarnoth: truth,
  highSchoolDefectedToMorvane: truth,
  /** Absent while undecided. */
  faction: oneOf(...FACTIONS),
  /** Later faction wheels no longer change the faction; only events of the story do. */
  factionLocked: truth,
  hostileToHighSchool: truth,
  varnothSide: truth,
  /** The answer that led to 瓦诺斯伊梅, as wheel and option. */
  varnothSideSource: text,
  /** That side was left by an amnesty. */
  varnothSideResolved: truth,
  participatesOskvell: truth,
  oskvellVarnothResult: text,
  participatesExchangeEvent: truth,
  trovickArcSide: oneOf('未参与', '澜塾方', '塞维克方'),
  /** Joined 摩沃恩 a thousand years ago. */
  ancientMorvaneAlly: truth,
};

/** The night of 维林事变 and what it leaves behind. */
const velinFlags = {
  participatesVelin: truth,
  velinHighSchoolBranch: truth,
  velinKetrowRescueAttempt: truth,
  dunvaltisSecured: truth,
  ketrowSealFailed: truth,
  /** 柯特罗 escaped the sealing, was sealed in a cube that 澜塾 took, or was sealed as told. */
  ketrowVelinState: oneOf('unsealed', 'dunvaltisSecured', 'sealedCanon'),
  velinMorvaneEncounter: truth,
  ulmstradPlanState: oneOf('stopped', 'damaged', 'fallback', 'canon'),
  ulmstradCaptured: truth,
  morvaneRevivalState: oneOf('blocked', 'nerfed', 'ketrowSuppressed', 'recovered'),
  velinWorldlineState: text,
  frostrendGameWeakened: truth,
  corlandisVariant: truth,
  velinOutcome: text,
};

/** 霜裂巡礼 and the showdown with 摩沃恩. */
const showdownFlags = {
  participatesFrostrendGame: truth,
  participatesCorlandis: truth,
  corlandisSpectator: truth,
  corlandisCombatParticipant: truth,
  corlandisSpectatorResult: text,
  corlandisThirdPartyOutcome: text,
  playerBeforeKetrowMorvane: truth,
  ketrowBeforeMorvane: truth,
  /** 柯特罗's duel comes next, after the character's own first fight. */
  ketrowAfterPlayerFirstFight: truth,
  soloMorvane: truth,
  /** How far 摩沃恩 was worn down when the character entered: 5 is untouched, below 0 is a joke. */
  morvaneEntryStage: number,
  morvaneNerfStage: text,
  morvaneEntryStageLabel: text,
  morvaneNerfDetails: list(text),
  morvaneBattleUnitMultiplier: number,
  canSecondRound: truth,
  canThirdRound: truth,
  /** The fight still waits for its final result wheel. */
  needsMorvaneBattleResult: truth,
  /** For the character's side; absent while undecided. */
  morvaneBattleResult: oneOf('胜', '败'),
  ketrowBattleResult: oneOf('胜', '败', '摩沃恩方胜', '摩沃恩方败'),
  corlandisWarOutcome: oneOf('澜塾胜', '澜塾惨胜', '澜塾败', '摩沃恩胜'),
  highSchoolDefeated: truth,
  /** No battle wheel follows any more. */
  battleFlowClosed: truth,
  corlandisImpact: text,
};

const morvaneSideFlags = {
  morvaneSideLocation: text,
  morvaneSideWithMorvaneGroup: truth,
  morvaneSideWithUlmstrad: truth,
  morvaneSideStrategyResolved: truth,
  /** The next fight is against 柯特罗. */
  morvaneSideKetrowFight: truth,
  morvaneSideKetrowResolved: truth,
  /** The next fight comes after 摩沃恩's defeat. */
  morvaneSideAfterDefeat: truth,
  morvaneSideOneWin: truth,
  hostileContributionAgainstHighSchool: truth,
  morvaneSideImpact: text,
  retreatAfterMorvaneDefeat: truth,
};

/** A team of one's own, a 咒灵 against everybody, and the meeting with 埃斯特. */
const ownTeamFlags = {
  selfTeamOpponent: text,
  selfTeamOpponentRolled: truth,
  /** The opponents come one after another. */
  wheelEmptyPerson: truth,
  estravoOpponentEncountered: truth,
  selfTeamBattleResolved: truth,
  /** Whether the face was weighed, whether it startled him, whether that was told, whether it still does. */
  appearanceEstravoEasterEggChecked: truth,
  appearanceEstravoEasterEggTriggered: truth,
  appearanceEstravoEasterEggSeen: truth,
  appearanceEstravoDebuff: truth,
  curseAllFight: truth,
  curseAllFightTactic: text,
  curseVictory: truth,
  curseVictoryResult: text,
  curseLineResolved: truth,
  curseVictoryEnding: text,
};

/** The flags that answers write are declared as shapes: their types follow, and a saved life is held against them. */
export const answerFlags = partial({
  ...runFlags,
  ...originFlags,
  ...personFlags,
  ...techniqueFlags,
  ...buildFlags,
  ...curseFlags,
  ...sideFlags,
  ...velinFlags,
  ...showdownFlags,
  ...morvaneSideFlags,
  ...ownTeamFlags,
});

/** What the stored consequences of options leave behind. */
export interface ConsequenceFlags {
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
export interface FreeActionFlags {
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
