// The hunter of miracles as the document sets him. The escort of the supervisor and 芬斯卓's fight are two variants of it.
import { type JsonRecord, listOf, recordOf, recordsOf } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import { toSafeText } from '../../../base/text.ts';
import type { MiracleHuntSettings } from '../../../duel/types.ts';
import { numbersIn, withDefaults } from '../../document/fields.ts';
import { mechanicReader, readNumbers } from '../contract/mechanic.ts';

/**
 * Turns the mechanic as written in the document into complete, bounded rules. Three readers share
 * the work: one for the numbers the duel itself uses, one for the sword, and one for the race with
 * its goals, intents, tactics and counter rules. Which variant is played is settled first, since
 * it decides many of the race's defaults. The exported types are derived from what the readers
 * return, so a change to a reader changes the types with it.
 */
export const DRAVMIRE_MECHANIC_ID = 'dravmire_miracle_hunt';
/**
 * It serves as the unit's name and also as one of its tags.
 */
export const HAND_SWORD_NAME = '手形刀柄咒具';

export const normalizeDravmireBossMechanic = mechanicReader((written) => {
  // Any other mechanic gives null, and callers take that as no hunt at all.
  if (written.id !== DRAVMIRE_MECHANIC_ID) return null;
  const settings = readSettings(written);
  const interaction = recordOf(written.interaction);
  // The variant is told by this multiplier alone: 1.5 makes it 芬斯卓's fight, while 1 or nothing
  // written makes it the escort. A written variant name changes the name but not these defaults.
  const isFenstrow = (settings.fenstrowRatioFollowupMultiplier ?? 0) > 1;
  return {
    miracleCharges: clamp(Math.round(readNumbers(written, { miracleCharges: 2 }).miracleCharges), 1, 3),
    settings,
    cursedTool: readCursedTool(written.cursedTool ?? written.handSword),
    /** Null where it is switched off: the marks and the sword stay, and the race is gone. */
    interaction: interaction.enabled === false ? null : readInteraction(interaction, isFenstrow),
  };
});

export type DravmireMechanic = NonNullable<ReturnType<typeof normalizeDravmireBossMechanic>>;
export type HuntRules = ReturnType<typeof readInteraction>;
export type IntentDefinition = ReturnType<typeof readIntents>[number];
export type CounterRule = HuntRules['counterRules'][number];

/** What the duel's own rules read. */
function readSettings(written: JsonRecord) {
  const numbers = readNumbers(written, {
    miracleShockIncomingHpScale: 1.35,
    miracleShockOutgoingScale: 0.75,
    weakTargetThreshold: 0.35,
    weakTargetDamageMultiplier: 1.3,
  });
  // The order matters: the bounded numbers come last and replace the written ones. An outgoing
  // scale of 1.4 is written over with 1. The follow-up multiplier has no default here, so its
  // absence can still be seen.
  return {
    ...withDefaults(written, { finiteMiracles: true, disableActiveMiracleCards: true }),
    ...numbersIn(written, ['fenstrowRatioFollowupMultiplier']),
    miracleShockIncomingHpScale: Math.max(1, numbers.miracleShockIncomingHpScale),
    miracleShockOutgoingScale: clamp(numbers.miracleShockOutgoingScale, 0.05, 1),
    weakTargetThreshold: clamp(numbers.weakTargetThreshold, 0, 1),
    weakTargetDamageMultiplier: Math.max(1, numbers.weakTargetDamageMultiplier),
  } satisfies MiracleHuntSettings;
}

function readCursedTool(written: unknown) {
  // The bounds keep the sword in proportion: a ratio of 0.9 becomes 0.5, which gives it 100 hit
  // points beside a boss with 200.
  const tool = readNumbers(written, { maxHpBossRatio: 0.1, damagePlayerMaxHpRatio: 0.08, guardPriority: 18 });
  return {
    ...withDefaults(written, { deterministicHit: true }),
    maxHpBossRatio: clamp(tool.maxHpBossRatio, 0.05, 0.5),
    damagePlayerMaxHpRatio: clamp(tool.damagePlayerMaxHpRatio, 0.02, 0.35),
    guardPriority: whole(1, tool.guardPriority),
  };
}

function readInteraction(written: JsonRecord, isFenstrow: boolean) {
  const pressure = recordOf(written.pressure);
  const protectee = recordOf(written.protectee ?? written.escort);
  // Several spellings are accepted for the same value, and the order in the calls below is their
  // precedence. With only maxHearts 5 written, both the maximum and the starting value become 5.
  const { maxHp, maxHearts, initialHp, initialHearts } = protectee;
  const { dravmire, cursedTool } = recordOf(written.dualIntent);
  // The starting pressure may stand in two places: the interaction's own initialPressure comes
  // first, then the initial of the pressure record, then 0.
  const { initial } = withDefaults(pressure, { initial: 0 });
  // One default serves both the protectee's hit points and the pressure limit.
  const usual = isFenstrow ? 4 : 3;
  return {
    ...withDefaults(written, { variant: isFenstrow ? 'fenstrow' : 'tutorial', miracleCreatesDistance: true }),
    protectee: {
      ...withDefaults(protectee, { label: isFenstrow ? '斯佩罗与博斯特' : '受伤的辅助监督' }),
      maxHp: whole(1, maxHp, maxHearts, initialHearts, written.protecteeHearts, usual),
      initialHp: whole(1, initialHp, initialHearts, maxHp, maxHearts, usual),
    },
    initialPressure: whole(0, withDefaults(written, { initialPressure: initial }).initialPressure),
    maxPressure: whole(2, written.maxPressure, written.pressureGoal, pressure.max, usual),
    maxEscapeProgress: whole(2, written.maxEscapeProgress, written.escapeLimit, 3),
    initialRouteState: withDefaults(written.escapeRoute, { initialState: 'open' }).initialState,
    objectives: readObjectives(written, isFenstrow),
    heavyHit: readHeavyHit(pressure.gainRules),
    intentCycle: readCycle(written.intentCycle),
    toolIntentCycle: readCycle(written.toolIntentCycle),
    intents: readIntents(dravmire),
    toolIntents: readIntents(cursedTool),
    tactics: recordsOf(recordOf(written.temporaryTacticalCards).cards).map((card) =>
      withDefaults(card, {
        id: '',
        label: '',
        idempotencyKey: '',
        category: '',
        effect: toSafeText(card.dravmireTacticId),
        summary: '',
        requiresActorId: '',
      }),
    ),
    counterRules: recordsOf(written.ordinaryCardCategoryCounters).map((rule) =>
      withDefaults(rule, {
        category: '',
        counters: NO_TEXTS,
        target: '',
        requiredTagsAny: NO_TEXTS,
        result: '',
      }),
    ),
  };
}

/**
 * Shared as the default wherever a list of texts is missing, so treat it as read-only.
 */
const NO_TEXTS: string[] = [];

/** Here a written 0 stays: it asks for nothing. */
function readObjectives({ objectives, escortRounds }: JsonRecord, isFenstrow: boolean) {
  // The escort asks for rounds survived and one response; the other variant asks for one each of
  // protection, suppression or feint read, and interruption, plus full pressure.
  const once = isFenstrow ? 1 : 0;
  // These are defaults only, and each goal can be set by the document. An escortRounds of 0 is
  // passed over and gives 3; only a 0 in the objectives' own minRounds does away with the rounds.
  const goals = withDefaults(objectives, {
    minRounds: isFenstrow ? 0 : whole(0, escortRounds, 3),
    minDravmireIntentResponses: 1 - once,
    minProtectedRounds: once,
    minToolSuppressionsOrFeintReads: once,
    minEscapeInterruptions: once,
    requireMaxPressure: isFenstrow,
  });
  // Rounded and kept from going below 0: 2.6 becomes 3.
  return { ...goals, minRounds: whole(0, goals.minRounds) };
}

/** The only one of the pressure's rules that the document decides. */
function readHeavyHit(gainRules: unknown) {
  const rule = recordsOf(gainRules).find(({ id }) => id === 'heavy_hit_received');
  // Without the rule, a heavy hit has no settings at all, which is different from a delta of 0.
  if (!rule) return null;
  // The threshold is a share of the boss's maximum, 0.2 unless written, and never below 0.01, so
  // it cannot vanish.
  const { delta, minBossMaxHpRatio } = readNumbers(rule, { delta: 0, minBossMaxHpRatio: 0.2 });
  return { delta, thresholdRatio: clamp(minBossMaxHpRatio, 0.01, 1) };
}

function readCycle(written: unknown): string[] {
  // An entry may be a bare name or a record that holds it under id or intentId.
  return listOf(written).map((entry) =>
    typeof entry === 'string' ? entry : toSafeText(recordOf(entry).id || recordOf(entry).intentId),
  );
}

function readIntents(channel: unknown) {
  // The telegraph, if there is one, takes the place of the detail that the player reads.
  return recordsOf(recordOf(channel).intents).map((intent) => ({
    ...withDefaults(intent, { id: '', label: '', ordinaryCounterCategories: NO_TEXTS }),
    detail: toSafeText(intent.telegraph || intent.detail),
  }));
}

/** The first number among them that is not 0, rounded. */
function whole(least: number, ...written: unknown[]): number {
  // Text and 0 are passed over, and the lower bound is applied only after the choice: whole(2,
  // '5', 0, 4) gives 4, but whole(2, 1, 5) gives 2 and does not go on to the 5.
  const given = written.find((value): value is number => typeof value === 'number' && value !== 0);
  return Math.max(least, Math.round(given ?? 0));
}
