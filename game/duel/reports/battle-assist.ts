// A finished battle as the AI is told of it, so that it can write the story: who fought, how it went round by
// round, and how it ended.
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { type JsonRecord, pickFields } from '../../base/json.ts';
import { roundStored } from '../../base/numbers.ts';
import { getDuelSafetyRoundCap } from '../battle/end-rules.ts';
import { getDuelSpecialTermsForAi } from '../fighters/evaluation/special-terms.ts';
import { getDuelDisplayGrade } from '../fighters/grades.ts';
import { getDuelRoundRuleText } from '../fighters/round-estimate.ts';
import { type DuelTacticId, getDuelTacticDefinition } from '../tactics/tactics.ts';
import type {
  DuelBattle,
  DuelCharacterProfile,
  DuelResource,
  DuelResourceLogEntry,
  DuelSpecialTerm,
} from '../types.ts';
import { DUEL_STAGE_OPTIONS } from '../vocabulary.ts';

/**
 * Derived from the builder's return value, so a member added to or dropped from the payload
 * changes this type as well, and code that names the type is checked against what is really sent.
 */
export type BattleAssistRequest = ReturnType<typeof buildDuelBattleAssistPayload>;

/**
 * The limit holds for each list that passes through tellLatest, not for the payload as a whole:
 * the moves and the full resource log may each bring twelve entries.
 */
const MOST_LOG_ENTRIES = 12;

/**
 * Outcome, resources, tactics and round events are worked out once and placed both in the summary
 * members and in the battle block, so the two cannot disagree. They share the same objects, so a
 * later change to a nested one shows in both places.
 */
export function buildDuelBattleAssistPayload(battle: DuelBattle, specialTerms: readonly DuelSpecialTerm[]) {
  const { battleId, seed, replayKey, resourceLog, domainSubPhase, domainTrialContext } = battle;
  const outcome = summarizeOutcome(battle);
  const roundRule = getDuelRoundRuleText(battle.left, battle.right, getDuelSafetyRoundCap());
  const tactics = {
    left: describeTactic(battle.selectedTactic),
    right: describeTactic(battle.opponentTactic),
  };
  const resources = summarizeDuelResourceStateForAi(battle);
  // The map makes a new array before reverse turns it round in place; reversing battle.log itself
  // would upset the battle's own order. No limit applies here, so every round is told.
  const roundEvents = battle.log.map(({ round, title, detail }) => ({ round, title, detail })).reverse();
  // Filtering comes before the cut. With 30 entries of which 15 are moves, this gives the 12
  // latest moves, even those too old for the general resource log below.
  const handActions = tellLatest(resourceLog.filter(({ title }) => title.includes('手法')));
  return {
    schema: 'vesk-battle-assist-request',
    version: 1,
    buildVersion: APP_BUILD_VERSION,
    mode: 'battleNarrative' as const,
    language: 'zh-CN',
    customSpecialTerms: getDuelSpecialTermsForAi(specialTerms).map((term) => ({
      ...term,
      rounds: term.rounds ?? null,
    })),
    battleSummary: {
      ...outcome,
      battleId,
      seed,
      replayKey,
      cpuDifficulty: battle.cpuDifficulty,
      cpuDifficultyLabel: battle.cpuDifficultyLabel,
      roundRule,
      tactics,
    },
    roundEvents,
    resources,
    domainState: {
      final: battle.finalDomainState ?? null,
      trial: domainTrialContext,
      subPhase: domainSubPhase,
      profiles: battle.domainProfileActivations,
    },
    handActions,
    trialOrJackpotState: domainSubPhase ?? domainTrialContext,
    /** With the AI switched off, the story is put together from this block alone. */
    battle: {
      ...outcome,
      legacyMaxRounds: battle.legacyMaxRounds,
      safetyRoundCap: battle.safetyRoundCap,
      battleId,
      seed,
      replayKey,
      resources,
      roundRule,
      tactics,
      log: roundEvents,
      resourceLog: tellLatest(resourceLog),
      actionLog: handActions,
    },
  };
}

/**
 * Both units go out as their labels, not their values, and the grade is the displayed one. Absent
 * special terms become an empty list and absent survival rounds 0, so both members are there for
 * either fighter.
 */
function summarizeDuelProfileForAi(profile: DuelCharacterProfile) {
  return {
    name: profile.name,
    visibleGrade: getDuelDisplayGrade(profile),
    stage: getDuelStageLabel(profile.stage),
    tier: profile.tier,
    pool: profile.pool,
    combatPowerUnit: profile.combatPowerUnit.label,
    disruptionUnit: profile.disruptionUnit.label,
    ...pickFields(profile, [
      'axes',
      'techniqueText',
      'domainProfile',
      'loadout',
      'innateTraits',
      'externalResource',
      'notes',
    ]),
    specialTerms: profile.specialTerms ?? [],
    // Only the strength of a life names these two; a fighter has none.
    winPaths: [],
    risks: [],
    flags: profile.flags,
    survivalRounds: profile.survivalRounds ?? 0,
  };
}

function summarizeDuelResourceStateForAi({ resourceState }: DuelBattle) {
  return { status: 'CANDIDATE', p1: summarizeSide(resourceState.p1), p2: summarizeSide(resourceState.p2) };
}

/**
 * A stage that is not among the options is passed on in its own words; only an empty one becomes
 * 自定义.
 */
function getDuelStageLabel(stage: string): string {
  return DUEL_STAGE_OPTIONS.find(({ value }) => value === stage)?.label ?? (stage || '自定义');
}

/**
 * Either of the two flags counts as ended. An ending round that is 0 or unset gives way to the
 * present round, and a final rate that is no number becomes null instead of being rounded.
 */
function summarizeOutcome(battle: DuelBattle) {
  return {
    left: summarizeDuelProfileForAi(battle.left),
    right: summarizeDuelProfileForAi(battle.right),
    winnerSide: battle.winnerSide,
    winnerName: nameWinner(battle),
    battleEnded: battle.resolved || battle.battleEnded,
    endReason: battle.endReason,
    endingRound: battle.endingRound || battle.round,
    finalRate: typeof battle.finalRate === 'number' ? tidy(battle.finalRate) : null,
    leftScore: tidy(battle.leftScore),
    rightScore: tidy(battle.rightScore),
  };
}

/**
 * The draw is told apart first because it is no side and names no fighter to look up. Without a
 * winner yet, the name is empty.
 */
function nameWinner(battle: DuelBattle): string {
  if (battle.winnerSide === 'draw') return '平局 / 长期僵持';
  return battle.winnerSide ? battle[battle.winnerSide].name : '';
}

function describeTactic(id: DuelTacticId) {
  return pickFields(getDuelTacticDefinition(id), ['id', 'label', 'description']);
}

/**
 * Status effects shrink to their labels, with the id in place of an empty label, so their strength
 * and duration are not told.
 */
function summarizeSide({
  name,
  hp,
  maxHp,
  ce,
  maxCe,
  ceRegen,
  stability,
  domain,
  statusEffects,
}: DuelResource) {
  return {
    name,
    hp: tidy(hp),
    maxHp: tidy(maxHp),
    ce: tidy(ce),
    maxCe: tidy(maxCe),
    ceRegen: tidy(ceRegen),
    stability: tidy(stability),
    domain: {
      active: domain.active,
      load: tidy(domain.load),
      threshold: tidy(domain.threshold),
      meltdownRisk: tidy(domain.meltdownRisk),
      turnsActive: domain.turnsActive,
    },
    statusEffects: statusEffects.map(({ id, label }) => label || id),
  };
}

/** The log is kept newest first; a story is told the other way round. */
function tellLatest(entries: readonly DuelResourceLogEntry[]) {
  // The cut must come before the reversal: from 20 entries, newest first, it keeps the 12 newest
  // and then tells them oldest first. Reversed first, the cut would keep the start of the battle
  // and lose its end.
  return entries
    .slice(0, MOST_LOG_ENTRIES)
    .map(({ round, title, detail, delta }) => ({ round, title, detail, delta: keepOutcome(delta) }))
    .reverse();
}

/** What came of a move, without the engine's workings: those of twelve moves alone are twice a prompt's budget. */
function keepOutcome(delta: JsonRecord): JsonRecord {
  // Zero, false, empty text and null go too, along with nested records and lists: { a: 12, b: 0,
  // c: true, d: {} } leaves a and c. A member missing from the prompt may therefore have been
  // zero.
  return Object.fromEntries(Object.entries(delta).filter(([, value]) => value && typeof value !== 'object'));
}

const tidy = (value: number): number => roundStored(value, 3);
