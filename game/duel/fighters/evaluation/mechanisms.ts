// What the mechanism cards and the cursed-tool cards make of a character.

import { includesAny } from '../../../base/text.ts';
import {
  type CombatImpact,
  getMechanismsDocument,
  type MechanismCard,
  SIX_EYES,
  stepCombatRank,
} from '../../../character/mechanism-cards.ts';
import { normalizeCharacterRankForStrength } from '../../../character/ranks.ts';
import { BATTLE_PANEL_STAT_KEYS } from '../../battle-cards/ranks.ts';
import { uniqueFeatureList } from '../../feature-text.ts';
import type { BaseStat, DuelBaseStats, DuelCharacterCard, RawScore } from '../../types.ts';
import { type DuelImpact, sumDuelImpacts } from './impact.ts';

/**
 * Finds which cards of the mechanisms document apply to a character and turns them into changes of
 * rank, minimum scores and a summed impact. The list chosen here is what the later steps take:
 * rank adjustments work on the written ranks, locks on the numeric scores made from them, and the
 * summary on the impacts. Tools go a similar way, but are found through the loadout entries. Both
 * summaries share the rule that a tag held by any found card earns a fixed extra. Inputs are
 * copied, not changed.
 */
export function getDuelActiveMechanisms(card: DuelCharacterCard): MechanismCard[] {
  const traits = uniqueFeatureList(
    [card.innateTraits, card.advancedTechniques, card.selectedMechanisms, card.techniqueFamilies].flat(),
  );
  const {
    displayName,
    techniqueName,
    techniqueDescription,
    loadout,
    domainProfile,
    externalResource,
    notes,
  } = card;
  // The texts stay a list and are searched one by one, so a match word cannot be pieced together
  // from the end of one field and the start of the next.
  const texts = uniqueFeatureList(
    [
      traits,
      displayName,
      techniqueName,
      techniqueDescription,
      loadout,
      domainProfile,
      externalResource,
      notes,
    ].flat(),
  );
  return (getMechanismsDocument().mechanisms ?? []).filter(
    ({ id, match = [], exclusiveCharacterIds = [] }) => {
      // An empty or absent list leaves the card open to everybody. This test stands first so that
      // it also binds the sixEyes card, which returns on its own below.
      if (exclusiveCharacterIds.length > 0 && !exclusiveCharacterIds.includes(card.characterId)) return false;
      // Notes may well speak of somebody else's eyes.
      if (id === 'sixEyes') return traits.some((trait) => SIX_EYES.test(trait));
      // The id itself counts as a match word, so a card that lists no words can still be picked by
      // naming its id in a trait or a note.
      return texts.some((text) => text.includes(id) || includesAny(text, match));
    },
  );
}

/** A stat that the card does not have stays absent. */
export function applyDuelMechanismRankAdjustments(
  baseStats: DuelBaseStats,
  mechanisms: readonly MechanismCard[],
): DuelBaseStats {
  const stats = { ...baseStats };
  // Adjustments run in card order, and each starts from the rank that the one before it left, so
  // two cards with one step each move the stat by two.
  for (const adjustment of mechanisms.flatMap((card) => card.rankAdjustments ?? [])) {
    // A bare `stat` gets the suffix so that both ways of writing go through the same lookup. When
    // both are given, `stat` wins over `field`.
    const stat = duelScoreFieldToBaseStat(adjustment.stat ? `${adjustment.stat}Score` : adjustment.field);
    const rank = stat && stats[stat];
    // A name that is no stat is passed over. `deltaRank` is read only when `delta` is absent: a
    // `delta` of 0 holds and moves nothing.
    if (stat && rank) stats[stat] = stepDuelRank(rank, adjustment.delta ?? adjustment.deltaRank ?? 0);
  }
  return stats;
}

export function applyDuelMechanismLocks(
  raw: Record<RawScore, number>,
  mechanisms: readonly MechanismCard[],
): Record<RawScore, number> {
  const locked = { ...raw };
  // A lock is a floor and never lowers a score, so the order of locks does not matter: a score of
  // 5 under floors of 7 and 6 ends at 7, and a score of 9 stays 9.
  for (const { field, minScore } of mechanisms.flatMap((card) => card.locks ?? [])) {
    const stat = duelScoreFieldToBaseStat(field);
    if (stat) locked[`${stat}Score`] = Math.max(locked[`${stat}Score`], minScore);
  }
  return locked;
}

/**
 * Builds each known name and compares it whole, so a field with another ending or other letter
 * case gives undefined. Callers rely on that to skip what is no stat.
 */
export function duelScoreFieldToBaseStat(field: string | undefined): BaseStat | undefined {
  return BATTLE_PANEL_STAT_KEYS.find((stat) => `${stat}Score` === field);
}

export function summarizeDuelMechanisms(mechanisms: readonly MechanismCard[]): DuelImpact {
  const impacts = mechanisms.map((card) => card.instantCombatImpact ?? {});
  // Two cards that both hold efficiencyLock each bring their own impact, but the extra 0.5
  // disruption comes once.
  return sumDuelImpacts([...impacts, ...bonusesForTags(impacts, MECHANISM_TAG_BONUSES)]);
}

/** An entry counts for the first tool that it names. Many entries are worth something even when none is known. */
export function summarizeDuelLoadout(loadout: readonly string[]): DuelImpact & { matchedTools: string[] } {
  const known = getMechanismsDocument().cursedTools ?? [];
  // The order of the document decides when an entry names several tools. An entry that names none
  // drops out. Two entries for the same tool count its impact twice, though its name appears once
  // in matchedTools.
  const tools = loadout.flatMap((entry) => known.find(({ match = [] }) => includesAny(entry, match)) ?? []);
  const impacts = tools.map((tool) => tool.instantCombatImpact ?? {});
  // The steps add up: two or three entries give 0.18, four or more give 0.54. Entries are counted
  // as written, known or not.
  const arsenal = { scoreBonus: (loadout.length >= 4 ? 0.36 : 0) + (loadout.length >= 2 ? 0.18 : 0) };
  return {
    ...sumDuelImpacts([...impacts, arsenal, ...bonusesForTags(impacts, TOOL_TAG_BONUSES)]),
    matchedTools: uniqueFeatureList(tools.map((tool) => tool.displayName || tool.id)),
  };
}

/** Given once, however many cards bring one of the tags. */
type TagBonus = readonly [tags: readonly string[], bonus: CombatImpact];

const MECHANISM_TAG_BONUSES: readonly TagBonus[] = [
  [['domainSureHitInvalid'], { disruption: 1.2 }],
  [['efficiencyLock'], { disruption: 0.5 }],
];

/**
 * One tag of a row is enough, and several rows may hold. A tool with soulDamage and
 * techniqueNullification brings 0.42 build once, plus the disruption rows of 1.6 and 1.2.
 */
const TOOL_TAG_BONUSES: readonly TagBonus[] = [
  [['physicalScaling'], { axisBonus: { body: 0.22 } }],
  [['soulDamage', 'techniqueNullification'], { axisBonus: { build: 0.42 } }],
  [['techniqueNullification'], { disruption: 1.6 }],
  [['soulDamage'], { disruption: 1.2 }],
  [['techniqueDisruption'], { axisBonus: { build: 0.3 }, disruption: 1.4 }],
];

function bonusesForTags(impacts: readonly CombatImpact[], bonuses: readonly TagBonus[]): CombatImpact[] {
  // Tags are pooled from the cards alone and not from the bonuses, so one bonus cannot set off
  // another.
  const held = impacts.flatMap((impact) => impact.tags ?? []);
  return bonuses.filter(([tags]) => tags.some((tag) => held.includes(tag))).map(([, bonus]) => bonus);
}

/** What is no rank, or does not move, stays as it was written. */
function stepDuelRank(rank: string, steps: number): string {
  const known = normalizeCharacterRankForStrength(rank);
  return known && steps !== 0 ? stepCombatRank(known, steps) : rank;
}
