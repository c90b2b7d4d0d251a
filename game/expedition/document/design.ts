// The document's stages, lanes and boons.
import { type JsonRecord, listOf, recordFor, recordOf, recordsOf } from '../../base/json.ts';
import { clamp } from '../../base/numbers.ts';
import { list, number, text } from '../../base/shape.ts';
import { DANGER_FIELDS, TRADEOFF_SCALES } from '../types/config.ts';
import type { Boon, BossDamageBudgetRules, ExpeditionRules, RouteArchetype, Stage } from '../types.ts';
import { keepFitting, numbersIn, withDefaults } from './fields.ts';
import { nodeTypeShape } from './shapes.ts';

/**
 * Turns the raw design block into complete rules, where a missing or wrongly typed value has been
 * replaced by a default. Stages, route archetypes and boons go through readWithIds, which drops
 * entries without an id and hands the id to the reader, where it also serves in the defaults.
 * Numbers that have a lower limit, such as a stage's order or a boon's stacks, are raised to it
 * instead of being refused.
 */
export function readExpeditionRules(written: Readonly<JsonRecord>): ExpeditionRules {
  const dangerLists = keepFitting(written.stageDangerDefaults, list(number));
  return {
    stageDangerDefaults: recordFor(DANGER_FIELDS, (field) => dangerLists[field] ?? []),
    enemyArchetypeMultipliers: recordFor(['regular', 'elite', 'boss'], (archetype) =>
      withDefaults(recordOf(written.enemyArchetypeMultipliers)[archetype], { hp: 1, ce: 1, outgoing: 1 }),
    ),
    bossDamageBudget: readDamageBudget(written.bossDamageBudget),
    stages: readWithIds(written.stages, readStage),
    actionStageMap: keepFitting(written.actionStageMap, text),
    routeArchetypes: readWithIds(written.routeArchetypes, readArchetype),
    boonPool: readWithIds(written.boonPool, readBoon),
  };
}

/** A 0 counts as not written. */
function readDamageBudget(written: unknown): BossDamageBudgetRules {
  // The arguments are the usual value and the two ends of the range. For singleHitRatio a missing
  // value gives 0.18, 0.9 comes down to 0.5 and 0.01 goes up to 0.05.
  const read = (name: keyof BossDamageBudgetRules, usual: number, least: number, most: number) =>
    clamp(numbersIn(written, [name])[name] || usual, least, most);
  return {
    singleHitRatio: read('singleHitRatio', 0.18, 0.05, 0.5),
    perRoundRatio: read('perRoundRatio', 0.28, 0.08, 0.75),
    overflowOpeningRatio: read('overflowOpeningRatio', 0.25, 0.08, 1),
    openingBonusRatio: read('openingBonusRatio', 0.08, 0, 0.25),
    maxStoredOpenings: Math.round(read('maxStoredOpenings', 2, 1, Number.POSITIVE_INFINITY)),
  };
}

/**
 * Keeps the order of the document, and also keeps two entries that share an id.
 */
function readWithIds<Entry>(written: unknown, read: (entry: JsonRecord, id: string) => Entry): Entry[] {
  return recordsOf(written).flatMap((entry) => (text(entry.id) && entry.id ? [read(entry, entry.id)] : []));
}

function readStage(written: JsonRecord, id: string): Stage {
  const stage = withDefaults(written, { id, danger: 1, order: 0, label: '', location: '', routeIds: [id] });
  // Without an order the danger stands in: danger 3 gives order 3, and danger 0 gives 1. The
  // danger fields are added only where they are written, so a missing one can be told from a 0.
  return { ...stage, order: Math.max(1, stage.order || stage.danger), ...numbersIn(written, DANGER_FIELDS) };
}

function readArchetype(written: JsonRecord, id: string): RouteArchetype {
  // A list [4] means exactly 4 nodes and an empty list exactly 2; anything but a list of numbers
  // means 2 to 3.
  const [least = 2, most = least] = list(number)(written.nodeCount) ? written.nodeCount : [2, 3];
  // The upper end is later raised to this one, so [5, 3] becomes [5, 5] and the range never runs
  // backwards.
  const fewest = Math.max(1, Math.round(least));
  // Only a pool that is not written at all becomes plain battles. A written one may end up empty,
  // since unknown types and weights of 0 or less are dropped.
  const pool = written.nodePool === undefined ? [{ id: 'battle', weight: 1 }] : listOf(written.nodePool);
  return {
    ...withDefaults(written, {
      id,
      label: id,
      subtitle: '',
      description: '',
      riskText: '风险未标记',
      rewardText: '收益稳定',
      canonGuidance: false,
      nodeDescription: '该节点由本阶段路线生成；危险度只取决于所在阶段。',
      causalKeyKind: '',
      causalKeyLabel: '因果线索',
      causalTestDescription: '只有完成这场高危行动，偏离原有因果的线索才会留下。',
    }),
    nodeCount: [fewest, Math.max(fewest, Math.round(most))],
    nodePool: recordsOf(pool).flatMap(({ id: type, weight }) =>
      nodeTypeShape(type) && number(weight) && weight > 0 ? [{ id: type, weight }] : [],
    ),
    nodeLabels: keepFitting(written.nodeLabels, list(text)),
    battleModifier: numbersIn(written.battleModifier, ['incomingHpScale', 'outgoingScale']),
    causalNodeType: nodeTypeShape(written.causalNodeType) ? written.causalNodeType : 'emergency',
  };
}

function readBoon(written: JsonRecord, id: string): Boon {
  const boon = withDefaults(written, { id, label: id, description: '', maxStacks: 1 });
  // The stacks are at least 1, even when 0 is written. An effect may hold the tradeoff scales and
  // three more numbers, a tradeoff the scales alone.
  return {
    ...boon,
    maxStacks: Math.max(1, boon.maxStacks),
    effect: numbersIn(written.effect, [
      ...TRADEOFF_SCALES,
      'techniqueWeightScale',
      'mechanicResponseScale',
      'restRecoveryBonus',
    ]),
    tradeoff: numbersIn(written.tradeoff, TRADEOFF_SCALES),
  };
}
