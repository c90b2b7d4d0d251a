// The player's special terms: each acts on every fighter whose texts contain its name.
import { distinct } from '../../../base/lists.ts';
import { clamp, roundTo, sum } from '../../../base/numbers.ts';
import { toFeatureList } from '../../feature-text.ts';
import type { DuelCharacterProfile, DuelSpecialTerm, DuelSpecialTermForAi } from '../../types.ts';
import { describeCombatScore, describeDisruption } from './power.ts';

/** The unit is built anew from the score, so a matched term takes away whatever had scaled it. */
export function applyDuelSpecialTermsToProfile(
  profile: DuelCharacterProfile,
  terms: readonly DuelSpecialTerm[],
): DuelCharacterProfile {
  const text = getDuelProfileTermText(profile);
  // The empty name is shut out because every text contains it. Letter case counts. From here on
  // the terms have their defaults, so `tags` can be read without a check.
  const matched = getDuelSpecialTermsForAi(terms.filter(({ name }) => name !== '' && text.includes(name)));
  if (matched.length === 0) return profile;
  // Rounds count only for a term tagged survivalRounds, and the longest wins instead of a sum.
  // `matched` is not empty here, so Math.max has something to compare.
  const survivalRounds = Math.max(
    ...matched.map(({ tags, rounds = 0 }) => (tags.includes('survivalRounds') ? rounds : 0)),
  );
  const impact = summarizeDuelSpecialTermImpact(matched);
  // The bonuses go on top of the scores that the profile already has, so applying the same terms
  // to the result would add them again. Start from a profile without them.
  return {
    ...profile,
    flags: distinct([
      ...profile.flags,
      'debugSpecialTerm',
      ...(survivalRounds > 0 ? ['survivalRounds'] : []),
      ...matched.flatMap(({ tags }) => tags),
    ]),
    ...describeCombatScore(profile.combatScore + impact.scoreBonus),
    ...describeDisruption(profile.disruptionScore + impact.disruptionBonus),
    specialTerms: matched,
    specialTermImpact: impact,
    survivalRounds: Math.max(profile.survivalRounds ?? 0, survivalRounds),
  };
}

/**
 * Gives each term the same shape, with empty values for what was left out. `rounds` is the
 * exception: absent or 0, the key is missing altogether.
 */
export function getDuelSpecialTermsForAi(terms: readonly DuelSpecialTerm[]): DuelSpecialTermForAi[] {
  return terms.map((term) => ({
    name: term.name,
    category: term.category ?? '',
    ...(term.rounds ? { rounds: term.rounds } : {}),
    params: term.params ?? {},
    calculationTemplate: term.calculationTemplate ?? '',
    definition: term.definition,
    tags: term.tags ?? [],
    source: term.source ?? 'manual',
  }));
}

export function formatDuelSpecialTermLabel({
  name,
  rounds,
}: Pick<DuelSpecialTerm, 'name' | 'rounds'>): string {
  return rounds ? `${name}（${rounds}回合）` : name || '未命名词条';
}

export function formatDuelProfileSpecialTerms({ specialTerms = [] }: DuelCharacterProfile): string {
  return specialTerms.map(formatDuelSpecialTermLabel).join('、') || '无';
}

/**
 * A tag that is not listed still becomes a flag but moves no score. specialWeakness is the only
 * entry that takes away.
 */
const TAG_EFFECTS: ReadonlyMap<string, readonly [score: number, disruption: number]> = new Map([
  ['growthScaling', [0.2, 0]],
  ['curseAgeGrowth', [0.28, 0]],
  ['domainSpecialty', [0.14, 0.28]],
  ['techniqueDisruption', [0.16, 0.8]],
  ['bodyBoost', [0.18, 0]],
  ['resourceStock', [0.18, 0.42]],
  ['burstWindow', [0.16, 0.36]],
  ['recovery', [0.12, 0]],
  ['specialWeakness', [-0.18, -0.12]],
]);

/** A tag counts once for each term that holds it. */
function summarizeDuelSpecialTermImpact(terms: readonly DuelSpecialTermForAi[]) {
  // Tags repeated within one term collapse, while the same tag in two terms counts twice.
  const effects = terms.flatMap(({ tags }) => distinct(tags)).map((tag) => TAG_EFFECTS.get(tag) ?? [0, 0]);
  // The limits hold for the sum of all terms: four terms with techniqueDisruption reach 0.64 score
  // and 3.2 disruption, and the latter is cut to 2.4. Rounding to four places removes the dust of
  // adding decimals.
  return {
    scoreBonus: roundTo(clamp(sum(effects.map(([score]) => score)), -0.8, 1.25), 4),
    disruptionBonus: roundTo(clamp(sum(effects.map(([, disruption]) => disruption)), -0.8, 2.4), 4),
  };
}

/**
 * Flags and hand tags are not searched, so a term's name must stand in the descriptive fields or
 * lists.
 */
function getDuelProfileTermText(profile: DuelCharacterProfile): string {
  const { name, techniqueText, domainProfile, externalResource, notes } = profile;
  const lists = [...profile.innateTraits, ...profile.advancedTechniques, ...profile.loadout];
  return toFeatureList([name, techniqueText, domainProfile, externalResource, notes, ...lists]).join(' ');
}
