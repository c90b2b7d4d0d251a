// The card of an enemy. A boss may bring its own; every other is made from the encounter and the stage's danger,
// with all six stats at one rank.
import { clamp } from '../../base/numbers.ts';
import { randomInt, randomPick } from '../../base/random.ts';
import { DUEL_RANKS, type DuelRank } from '../../character/ranks.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import { nightConfig } from '../night.ts';
import { nightPorts } from '../ports.ts';
import { getVisibleGradeForRank } from '../run/strength.ts';
import type { VelinEncounter, VelinRun } from '../types.ts';
import { findBoss } from './find-boss.ts';
import { getEncounter } from './scene.ts';

/**
 * `danger` drives rank and technique chance; `phase` chooses between the encounter's first and
 * second name and rank.
 */
export interface EnemyOrder {
  encounterId: string;
  encounter: VelinEncounter;
  danger: number;
  phase: number;
}

/** No enemy is as weak as E-. */
const ENEMY_RANKS = DUEL_RANKS.slice(1);

export function createEnemyCard(
  encounterId: string,
  run: Pick<VelinRun, 'crisis'>,
  phase = 1,
): DuelCharacterCard {
  const encounter = getEncounter(encounterId);
  // A danger of at least 1 keeps the `danger - 1` steps below from turning negative, and the
  // lookup by crisis from starting before its first entry.
  const order = { encounterId, encounter, danger: Math.max(1, run.crisis), phase };
  // A boss without a card maker, or one whose maker answers nothing, falls through to the
  // generated card.
  return findBoss(encounter)?.enemyCard?.(order) ?? generateEnemyCard(order);
}

/** A boss that only wants another technique or other hand tags orders this with its `encounter` changed. */
export function generateEnemyCard(order: EnemyOrder): DuelCharacterCard {
  const { encounterId, danger, phase } = order;
  // Only the id "regular" may roll for a technique and vary in rank. Every other encounter, named
  // or not, takes the strengthened path.
  const enemy = encounterId === 'regular' ? makeRegular(order) : makeStrengthened(order);
  // The rank is taken out because it fills the six stats. The rest is spread onto the card as it
  // is.
  const { name, rank, ...technique } = enemy;
  const grade = getVisibleGradeForRank(rank);
  return {
    schema: 'vesk.character.card.v1',
    characterId: `velin-enemy-${encounterId}-c${danger}-p${phase}`,
    name,
    displayName: name,
    visibleGrade: grade,
    officialGrade: grade,
    powerTier: POWER_TIERS[rank] ?? '一级以上',
    baseStats: {
      cursedEnergy: rank,
      control: rank,
      efficiency: rank,
      body: rank,
      martial: rank,
      talent: rank,
    },
    advancedTechniques: [],
    ...technique,
  };
}

function rollRegularTechnique(
  danger: number,
  { randomTechniques }: VelinEncounter,
): VelinEncounter['randomTechniques'][number] | undefined {
  const { regularTechniqueChance, techniqueChancePerCrisis, regularTechniqueChanceMax } =
    nightConfig().randomNode;
  // With a base of 0.2, 0.1 for each crisis and a maximum of 0.5, danger 3 gives 0.4, while danger
  // 6 would give 0.7 and is held at 0.5.
  const chance = clamp(
    regularTechniqueChance + (danger - 1) * techniqueChancePerCrisis,
    0,
    regularTechniqueChanceMax,
  );
  return nightPorts.random() < chance ? randomPick(nightPorts.random, randomTechniques) : undefined;
}

const POWER_TIERS: Partial<Record<DuelRank, string>> = {
  E: '民间/辅助',
  D: '民间/辅助',
  C: '术师级',
  B: '术师级',
  A: '术师级',
};

/**
 * All fields but `rank` and `name` go straight onto the card, so they must keep the card's own
 * field names.
 */
interface Enemy
  extends Required<
    Pick<
      DuelCharacterCard,
      'name' | 'techniqueName' | 'techniqueDescription' | 'specialHandTags' | 'cardTags'
    >
  > {
  rank: DuelRank;
}

function makeRegular({ encounter, danger }: EnemyOrder): Enemy {
  // The technique is rolled before the rank. Both draw from the same random source, so swapping
  // them would change the enemies that a given sequence yields.
  const rolled = rollRegularTechnique(danger, encounter);
  const variance = randomInt(nightPorts.random, -encounter.rankVariance, encounter.rankVariance);
  const rank = stepEnemyRank(baseRank(encounter, danger), variance);
  // Without a technique the enemy keeps the encounter's own hand tags, copied so that the card
  // does not share the configured list.
  if (!rolled)
    return {
      name: encounter.label,
      rank,
      techniqueName: encounter.technique || '无',
      techniqueDescription: '本次普通敌人没有术式与反转术式，只能抽取并使用基础牌。',
      specialHandTags: [...encounter.specialHandTags],
      cardTags: ['velin_basic_only'],
    };
  return {
    name: `术式咒灵 · ${rolled.name}`,
    rank,
    techniqueName: rolled.name,
    techniqueDescription: `阶段危险 ${danger} 的普通敌人掌握${rolled.name}，会抽取对应术式牌。`,
    specialHandTags: [rolled.tag],
    cardTags: ['velin_technique_enemy', rolled.tag],
  };
}

function makeStrengthened({ encounterId, encounter, danger, phase }: EnemyOrder): Enemy {
  const { named, fixedRank, specialHandTags } = encounter;
  // Any phase other than 1 reads the second name and rank. Where these are empty, the label and
  // the base rank step in.
  const [phaseName, phaseRank] =
    phase === 1 ? [encounter.firstName, encounter.firstRank] : [encounter.secondName, encounter.secondRank];
  // Only an emergency draws a technique; other encounters use no random number here.
  const drawn =
    encounterId === 'emergency' ? randomPick(nightPorts.random, encounter.randomTechniques) : undefined;
  const technique = drawn?.name ?? (encounter.technique || '无');
  // At least 1, so the division below cannot be by zero. With an interval of 2, dangers 1 and 2
  // add no step, 3 and 4 add one, and 5 adds two; a fixed rank gets none.
  const interval = Math.max(1, Math.round(nightConfig().crisisScaling.namedRankStepInterval));
  return {
    name: phaseName || encounter.label,
    rank: stepEnemyRank(
      phaseRank || baseRank(encounter, danger),
      fixedRank ? 0 : Math.floor((danger - 1) / interval),
    ),
    techniqueName: technique,
    techniqueDescription: `阶段危险 ${danger} 的${named ? '命名强敌' : '强化敌人'}；术式为${technique}。`,
    specialHandTags: [...specialHandTags],
    cardTags: ['velin_emergency_enemy', ...(named ? ['velin_named_enemy'] : []), ...specialHandTags],
  };
}

function baseRank({ rank, rankByCrisis }: VelinEncounter, danger: number): string {
  // A set rank wins over danger. Otherwise the list's last entry serves all higher dangers: with
  // three entries, danger 5 reads the third. An empty list gives E.
  return rank || (rankByCrisis[Math.min(rankByCrisis.length, danger) - 1] ?? 'E');
}

function stepEnemyRank(rank: string, steps: number): DuelRank {
  // A rank that is not in the list counts as the lowest enemy rank. Steps past either end stop
  // there.
  const place = Math.max(0, ENEMY_RANKS.map(String).indexOf(rank));
  return ENEMY_RANKS[clamp(place + steps, 0, ENEMY_RANKS.length - 1)] ?? 'E';
}
