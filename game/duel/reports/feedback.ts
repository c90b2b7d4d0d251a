// The record of a battle that a player saves or copies to tell us how it felt. It is sent nowhere, and of an
// exchange with the AI it holds only the size of the prompt.
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { copyPlain, type JsonRecord, recordOf, recordsOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { getDuelMechanicTemplateIndex } from '../actions/mechanics.ts';
import { getDuelActionTemplateIndex } from '../actions/templates.ts';
import { getDuelCardTemplateFallbackStats } from '../cards/audits/audits.ts';
import { getDuelCardTemplateIndex, isPlayableTemplate } from '../cards/template-index.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide } from '../types.ts';
import {
  sanitizePlain,
  summarizeDomains,
  summarizeDuelFeedbackCardTemplatesUsed,
  summarizeDuelFeedbackHandState,
  summarizeDuelFeedbackResources,
  summarizeLogs,
  summarizePicks,
} from './feedback-summaries.ts';

export interface FeedbackOptions {
  /** A text stands as it is. */
  exportedAt: Date | string;
  /**
   * Left out or empty, it gives way to the build version.
   */
  version?: string;
  /** The player's own words. */
  notes?: string;
  /**
   * Only the four members that summarizeAiUsage names are taken from it.
   */
  aiPromptEstimate?: JsonRecord | null;
  /** Whose picks are listed. */
  sides?: readonly DuelSide[];
}

/**
 * The validator compares the schema and the card expansion version below exactly, so changing
 * either makes packages saved earlier invalid.
 */
const SCHEMA = 'vesk-battle-runtime-beta-feedback';
const CARD_EXPANSION_VERSION = '1.389A';
const MOST_MECHANICS = 20;
const TRIAL_CONTEXT_DEPTH = 4;

/**
 * Presence is all that is asked of these: a member that is null still counts as there. The few
 * whose type matters are checked in the validator.
 */
const REQUIRED_MEMBERS = [
  'schema',
  'version',
  'status',
  'resources',
  'handState',
  'selectedHandActions',
  'logs',
  'battleEnded',
  'endReason',
  'finalResourceSnapshot',
  'finalHandState',
  'finalDomainState',
];

/** Feedback can also be given while no battle runs. */
export function buildDuelBetaFeedbackPackage(battle: DuelBattle | null, options: FeedbackOptions) {
  // An empty list of sides is respected and lists no picks; only an absent one means both.
  const { exportedAt, version, notes = '', aiPromptEstimate, sides = DUEL_SIDES } = options;
  // For an invalid date toJSON returns null, so the text falls back to String instead of throwing
  // as toISOString would. The battle's members come from one of two describers with the same keys,
  // so a package has the same shape with or without a battle.
  const feedback = {
    schema: SCHEMA,
    version: version || APP_BUILD_VERSION,
    status: 'CANDIDATE',
    exportedAt: (exportedAt instanceof Date && exportedAt.toJSON()) || String(exportedAt),
    ...(battle ? describeBattle(battle, sides) : describeNoBattle()),
    cardExpansionVersion: CARD_EXPANSION_VERSION,
    aiUsageSummary: summarizeAiUsage(aiPromptEstimate),
    cardTemplateStats: countCardTemplates(),
    mechanicStats: {
      total: getDuelMechanicTemplateIndex().mechanicCount,
      activeThisBattle: battle ? listAppliedMechanics(battle) : [],
    },
    performanceCacheStats: {
      cardIndexReady: Boolean(getDuelCardTemplateIndex().cardById),
      actionIndexReady: Boolean(getDuelActionTemplateIndex().actionById),
      mechanicIndexReady: Boolean(getDuelMechanicTemplateIndex().mechanicById),
      lastInvalidatedAt: '',
    },
    notes,
  };
  // The verdict is reached before the member that holds it exists, so valid is not among the
  // things checked.
  return { ...feedback, valid: validateDuelBetaFeedbackPackage(feedback).ok };
}

/**
 * Takes any value, such as a package read back from text. The result can be not ok with nothing
 * missing, when a member is there but has the wrong type or version. A package made without a
 * battle passes, since its empty values have the right types.
 */
export function validateDuelBetaFeedbackPackage(feedback?: unknown): { ok: boolean; missing: string[] } {
  const given = recordOf(feedback);
  // Only own members count, so a name inherited from a prototype does not pass for a given one.
  const missing = REQUIRED_MEMBERS.filter((member) => !Object.hasOwn(given, member));
  const ok =
    missing.length === 0 &&
    given.schema === SCHEMA &&
    given.status === 'CANDIDATE' &&
    given.cardExpansionVersion === CARD_EXPANSION_VERSION &&
    typeof given.battleEnded === 'boolean' &&
    typeof given.endReason === 'string' &&
    Array.isArray(given.selectedHandActions) &&
    Array.isArray(given.logs);
  return { ok, missing };
}

/**
 * Null and undefined become an empty record, because JSON.stringify would return undefined, not
 * text, for the latter.
 */
export function serializeDuelBetaFeedbackPackage(feedback?: unknown): string {
  return JSON.stringify(feedback ?? {}, null, 2);
}

export function getDuelBetaFeedbackFilename(feedback?: unknown): string {
  const { version, round } = recordOf(feedback);
  // Each run of characters other than ASCII letters, digits, underscore, dot and hyphen becomes a
  // single hyphen: version "1.4 beta/2" in round 7 gives vesk-battle-feedback-1.4-beta-2-r7.json.
  const safeVersion = toSafeText(version || 'duel-beta-feedback').replace(/[^\w.-]+/g, '-');
  return `vesk-battle-feedback-${safeVersion}-r${toNumber(round)}.json`;
}

/** Every member of a battle's description, each with its empty value. */
export function describeNoBattle() {
  const resources = { left: null, right: null };
  const handState = {
    actionRound: 0,
    leftAp: null,
    rightAp: null,
    candidateCount: 0,
    domainCandidateCount: 0,
    candidates: [],
  };
  const domainState = {
    subPhaseType: '',
    subPhaseOwner: '',
    subPhaseStatus: '',
    leftDomain: null,
    rightDomain: null,
  };
  // The present and the final members point to the same empty records. The satisfies clause ties
  // the keys to describeBattle, so a member added there and forgotten here does not compile.
  return {
    battleId: '',
    seed: '',
    replayKey: '',
    leftCharacter: '',
    rightCharacter: '',
    round: 0,
    battleEnded: false,
    winner: 'none',
    endReason: 'ongoing',
    endingRound: 0,
    leftHp: 0,
    rightHp: 0,
    leftCe: 0,
    rightCe: 0,
    finalResourceSnapshot: resources,
    finalHandState: handState,
    finalDomainState: domainState,
    resources,
    handState,
    selectedHandActions: [],
    domainState,
    domainTrialContext: null,
    logs: [],
    cardTemplatesUsed: [],
  } satisfies Record<keyof ReturnType<typeof describeBattle>, unknown>;
}

/** Until the battle has ended, its final state is the present one. */
function describeBattle(battle: DuelBattle, sides: readonly DuelSide[]) {
  // The replay key of the resource state goes before the battle's own, which serves only when the
  // first is empty.
  const { p1, p2, replayKey } = battle.resourceState;
  const hasEnded = battle.resolved || battle.battleEnded;
  const resources = summarizeDuelFeedbackResources(battle);
  const handState = summarizeDuelFeedbackHandState(battle);
  const domainState = summarizeDomains(battle);
  // A battle that ended in round 9 without a recorded reason or ending round is told as
  // special_rule and 9; one still running, as ongoing and 0. The stored final states are copied so
  // that the package does not share them with the battle, and the present summaries stand in where
  // there is no copy.
  return {
    battleId: battle.battleId,
    seed: battle.seed,
    replayKey: replayKey || battle.replayKey,
    leftCharacter: battle.left.name,
    rightCharacter: battle.right.name,
    round: battle.round,
    battleEnded: hasEnded,
    winner: battle.winnerSide || 'none',
    endReason: battle.endReason || (hasEnded ? 'special_rule' : 'ongoing'),
    endingRound: battle.endingRound || (hasEnded ? battle.round : 0),
    leftHp: p1.hp,
    rightHp: p2.hp,
    leftCe: p1.ce,
    rightCe: p2.ce,
    finalResourceSnapshot: copyPlain(battle.finalResourceSnapshot) ?? resources,
    finalHandState: copyPlain(battle.finalHandState) ?? handState,
    finalDomainState: copyPlain(battle.finalDomainState) ?? domainState,
    resources,
    handState,
    selectedHandActions: summarizePicks(battle, sides),
    domainState,
    domainTrialContext: sanitizePlain(battle.domainTrialContext, TRIAL_CONTEXT_DEPTH),
    logs: summarizeLogs(battle),
    cardTemplatesUsed: summarizeDuelFeedbackCardTemplatesUsed(battle),
  };
}

/**
 * The members are named one by one and turned into numbers or a boolean, so text that an estimate
 * may carry does not get into the package. Without an estimate the whole block is null, which
 * differs from an estimate of zero.
 */
function summarizeAiUsage(estimate: FeedbackOptions['aiPromptEstimate']) {
  return {
    aiGovernanceVersion: '1.389B',
    apiKeyIncluded: false,
    rawResponseIncluded: false,
    promptEstimate: estimate
      ? {
          estimatedPromptTokens: toNumber(estimate.estimatedPromptTokens),
          maxPromptTokens: toNumber(estimate.maxPromptTokens),
          maxOutputTokens: toNumber(estimate.maxOutputTokens),
          trimmed: Boolean(estimate.trimmed),
        }
      : null,
  };
}

/**
 * With 50 templates, 42 of them playable and 40 of those naming an action, actionBacked is 40 and
 * futureTemplates 8; the 2 playable ones without an action show in neither. The total is the
 * index's own figure, not a count of the list.
 */
function countCardTemplates() {
  const { total, cards } = getDuelCardTemplateIndex();
  const templates = recordsOf(cards);
  const playable = templates.filter(isPlayableTemplate);
  return {
    total,
    actionBacked: playable.filter(({ actionId }) => actionId).length,
    futureTemplates: templates.length - playable.length,
    fallbackCount: getDuelCardTemplateFallbackStats().fallbackCount,
  };
}

/**
 * Mechanics are gathered from the changes logged on the resources, so one that left no entry there
 * is not listed. Each id is kept once before the cut to twenty, and how often it applied is not
 * told.
 */
function listAppliedMechanics({ resourceState }: DuelBattle): string[] {
  const applied = resourceState.residualLog.flatMap(({ delta }) => recordsOf(delta.mechanicsApplied));
  return distinct(applied.map(({ id }) => toSafeText(id))).slice(0, MOST_MECHANICS);
}
