// The door for the night's document. Only a foreign schema is refused; whatever else it leaves out has a default.
import { deepFreeze, isRecord, type JsonRecord, recordFor, recordOf, recordsOf } from '../../base/json.ts';
import { atLeastZero } from '../../base/numbers.ts';
import { number } from '../../base/shape.ts';
import { SCORE_TYPES } from '../types/config.ts';
import { GROWTH_IDS, NODE_TYPES } from '../types/run.ts';
import type { BattleRewardRule, BossPreparationBuff, VelinIncidentConfig } from '../types.ts';
import { readExpeditionRules } from './design.ts';
import { readEncounter } from './encounters.ts';
import { keepFitting, readEach, withDefaults } from './fields.ts';
import { readBranch, readCatalog, readHistoryRules, readRouteSequences, readStoryEvent } from './story.ts';

/**
 * Checks the schema of the document and then builds the night's config from it, one section at a
 * time. Each reader takes a raw block and returns a complete one; those for the expedition rules,
 * the encounters and the story are imported, while scaling, score, rewards, growth and boss buffs
 * are read below. The readers do not depend on one another's results, and the finished whole is
 * frozen at the end.
 */
export const CONFIG_URL = './data/velin-incident-v1.json';

/** Frozen: whoever wants to change a part of it takes a copy. */
export function readIncidentConfig(value: unknown): VelinIncidentConfig {
  // A value that is no record has no schema to show, so it ends in the same error as a foreign
  // document.
  const written = recordOf(value);
  if (written.schema !== 'vesk.velin.incident.v1') throw new Error('活动规则 schema 不匹配');
  // Read ahead of the rest because a regular encounter must exist: where the document has none,
  // one is made from an empty record.
  const encounters = readEach(written.encounters, readEncounter);
  // Where expeditionDesign is no record, its fields are looked for at the top level of the
  // document. Boss buffs whose id is empty after trimming are dropped.
  return deepFreeze({
    ...withDefaults(written, {
      version: '',
      startTimeMinutes: 1214,
      curtainDecisionTimeMinutes: 1282,
      initialCrisis: 1,
      eventGrowthEnabled: true,
    }),
    expeditionDesign: readExpeditionRules(
      isRecord(written.expeditionDesign) ? written.expeditionDesign : written,
    ),
    crisisScaling: readCrisisScaling(written.crisisScaling),
    nodeDurationMinutes: withDefaults(
      written.nodeDurationMinutes,
      recordFor(NODE_TYPES, () => 0),
    ),
    randomNode: withDefaults(written.randomNode, {
      battleWeight: 0,
      restWeight: 0,
      emergencyUpgradeChance: 0.1,
      regularTechniqueChance: 0,
      techniqueChancePerCrisis: 0,
      regularTechniqueChanceMax: 1,
    }),
    routeRandomCounts: keepFitting(written.routeRandomCounts, number),
    rewards: readRewards(recordOf(written.rewards)),
    eventGrowth: readGrowth(recordOf(written.eventGrowth)),
    bossPreparationBuffs: recordsOf(written.bossPreparationBuffs)
      .map(normalizeBossPreparationBuff)
      .filter(({ id }) => id),
    score: readScoreRules(written.score),
    openingParty: readCatalog(written.openingParty),
    reinforcements: readCatalog(written.reinforcements),
    additionalParty: readCatalog(written.additionalParty),
    branches: readEach(written.branches, readBranch),
    routeSequences: readRouteSequences(written.routeSequences),
    storyEvents: readEach(written.storyEvents, readStoryEvent),
    encounters: { ...encounters, regular: encounters.regular ?? readEncounter({}) },
    historyRewrite: readHistoryRules(recordOf(written.historyRewrite)),
  });
}

function readCrisisScaling(written: unknown): VelinIncidentConfig['crisisScaling'] {
  const scaling = withDefaults(written, { namedRankStepInterval: 1, accidentSwingPerLevel: 0.4 });
  // An interval of 0 or less becomes 1.
  return { ...scaling, namedRankStepInterval: Math.max(1, scaling.namedRankStepInterval) };
}

function readScoreRules(written: unknown): VelinIncidentConfig['score'] {
  const rules = withDefaults(written, {
    ...recordFor(SCORE_TYPES, () => 0),
    crisisMultiplierPerLevel: 0,
    remainingHpBonusMax: 0,
    efficiencyBonusMax: 0,
    battleEntryBonusPerPoints: 0,
    battleEntryMaxResourceRatioPerStep: 0.01,
  });
  // The 0 in the table only marks a missing value, so a written 0 also ends as 10,000 points per
  // step.
  return { ...rules, battleEntryBonusPerPoints: rules.battleEntryBonusPerPoints || 10_000 };
}

/**
 * Battle rewards that are not written give nothing, whereas recovery has real defaults: 6% and 10%
 * after a battle, 80% at a rest.
 */
function readRewards(written: Readonly<JsonRecord>): VelinIncidentConfig['rewards'] {
  return {
    postBattle: withDefaults(written.postBattle, { recoverHpRatio: 0.06, recoverCeRatio: 0.1 }),
    regularBattle: withDefaults(written.regularBattle, NO_REWARD),
    emergencyBattle: withDefaults(written.emergencyBattle, NO_REWARD),
    rest: withDefaults(written.rest, { recoverRatio: 0.8 }),
  };
}

const NO_GAIN = { maxHpRatio: 0, maxCeRatio: 0, recoverHpRatio: 0, recoverCeRatio: 0, damageBoostRatio: 0 };
/**
 * withDefaults copies its defaults into a new object, so freezing the config does not freeze this
 * shared one.
 */
const NO_REWARD: BattleRewardRule = {
  maxHpFlat: 0,
  maxCeFlat: 0,
  recoverHpFlat: 0,
  recoverCeFlat: 0,
  ...NO_GAIN,
};

/**
 * A growth id without a record is left out instead of being filled with zeros, so a reader of the
 * result must expect gaps. Ids outside GROWTH_IDS are passed over.
 */
function readGrowth(written: Readonly<JsonRecord>): VelinIncidentConfig['eventGrowth'] {
  return recordFor(
    GROWTH_IDS.filter((id) => isRecord(written[id])),
    (id) =>
      withDefaults(written[id], {
        label: String(id),
        description: '',
        ...NO_GAIN,
        techniqueWeightScalePerStack: 0,
      }),
  );
}

function normalizeBossPreparationBuff(written: JsonRecord): BossPreparationBuff {
  // Trimmed before use, so that ' a ' and 'a' are one id. The trimmed form is also the default
  // label.
  const id = withDefaults(written, { id: '' }).id.trim();
  // A negative ratio becomes 0, as does anything that is no number; a buff cannot weaken through
  // these fields.
  const ratio = (name: string) => (number(written[name]) ? atLeastZero(written[name]) : 0);
  // Ranks move in whole steps, cut towards zero: 1.9 gives 1 and -1.5 gives -1. A delta of 0.7
  // comes to 0 and is filtered out below.
  const steps = Object.entries(keepFitting(written.rankDeltas, number)).map(
    ([stat, delta]) => [stat, Math.trunc(delta)] as const,
  );
  return {
    id,
    ...withDefaults(written, { label: id, description: '仅本场Boss战生效。', requiresCe: false }),
    rankDeltas: Object.fromEntries(steps.filter(([, delta]) => delta !== 0)),
    outgoingDamageRatio: ratio('outgoingDamageRatio'),
    maxHpRatio: ratio('maxHpRatio'),
    maxCeRatio: ratio('maxCeRatio'),
    ceRegenRatio: ratio('ceRegenRatio'),
  };
}
