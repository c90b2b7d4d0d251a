// Mechanism cards: what a fighter's traits, techniques and states mean for strength. A card acts when one of its
// keywords stands in a text that describes the character of the current life.

import { readKey } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { clamp, sum, toNumber } from '../../base/numbers.ts';
import { oncePerText } from '../../base/remember.ts';
import { includesAny } from '../../base/text.ts';
import {
  type AttributeName,
  type AxisValues,
  type CombatAxis,
  type CombatImpact,
  getMechanismsDocument,
  type MechanismCard,
  SIX_EYES,
  stepCombatRank,
} from '../../character/mechanism-cards.ts';
import { state } from '../../state/state.ts';
import { rankValue } from '../answers.ts';
import { onceWhileStill } from '../run-memo.ts';
import type { RawScores, ScoreKey } from './score-keys.ts';

/** Every text that tells what the character of this life is and can do. */
const getCurrentCombatTexts = onceWhileStill((): readonly string[] => {
  const { flags } = state;
  const texts = [
    flags.specialTalent,
    flags.heavenlyRestrictionType,
    flags.innateTechnique,
    flags.innateTechniqueRaw,
    flags.binding,
    flags.externalResource,
    flags.effortLevel,
    flags.identity,
    flags.identityOverride,
    ...(flags.advancedTechniques ?? []),
    ...(flags.domainEffects ?? []),
    ...(flags.tools ?? []),
    ...(flags.externalResources ?? []),
    ...(flags.selfCombatStatusTexts ?? []),
  ];
  for (const { text, rawText, results = [] } of Object.values(state.answers)) {
    texts.push(text);
    if (rawText !== text) texts.push(rawText);
    for (const result of results) texts.push(result.text);
  }
  return texts.filter((text): text is string => text !== undefined && text !== '');
});

/** All of them as one text: most questions only ask whether something is said anywhere. */
export const getCombatEvidence = onceWhileStill((): string => getCurrentCombatTexts().join('\n'));

export const getActiveCombatMechanisms = onceWhileStill((): readonly MechanismCard[] => {
  const named = new Set<MechanismCard>();
  for (const text of getCurrentCombatTexts()) for (const card of getCardsNamedIn(text)) named.add(card);
  return (getMechanismsDocument().mechanisms ?? []).filter((card) => {
    if (card.exclusiveCharacterIds?.length) return false;
    return card.id === 'sixEyes' ? hasSixEyes() : named.has(card);
  });
});

const getCardsNamedIn = oncePerText(
  (text) =>
    (getMechanismsDocument().mechanisms ?? []).filter(
      ({ id, match = [] }) => text.includes(id) || includesAny(text, match),
    ),
  () => state.mechanisms,
);

/** The eyes must be the character's own: an answer that only mentions them is not enough. */
function hasSixEyes(): boolean {
  const { specialTalent = '', grantedSpecialTalents = [], advancedTechniques = [] } = state.flags;
  return [specialTalent, ...grantedSpecialTalents, ...advancedTechniques].some((text) => SIX_EYES.test(text));
}

export function applyCombatMechanismRankAdjustments(
  raw: RawScores,
  rawRanks: Record<ScoreKey, string>,
  mechanisms: readonly MechanismCard[],
): void {
  for (const adjustment of mechanisms.flatMap((card) => card.rankAdjustments ?? [])) {
    const key = scoreKeyOf(adjustment, rawRanks);
    if (!key || !rawRanks[key]) continue;
    rawRanks[key] = stepCombatRank(rawRanks[key], adjustment.delta ?? adjustment.deltaRank ?? 0);
    raw[key] = Math.max(0, rankValue(rawRanks[key]));
  }
}

export function applyCombatMechanismScoreAdjustments(
  raw: RawScores,
  mechanisms: readonly MechanismCard[],
): void {
  for (const adjustment of mechanisms.flatMap((card) => card.scoreAdjustments ?? [])) {
    const key = scoreKeyOf(adjustment, raw);
    if (key) raw[key] = clamp(raw[key] + toNumber(adjustment.delta), 0, 10);
  }
}

/** A copy of the scores in which the cards' locks hold their attributes up. */
export function applyCombatMechanismLocks(raw: RawScores, mechanisms: readonly MechanismCard[]): RawScores {
  const locked = { ...raw };
  for (const { field, minScore } of mechanisms.flatMap((card) => card.locks ?? [])) {
    const key = scoreKeyOf({ field }, raw);
    if (key) locked[key] = Math.max(locked[key], toNumber(minScore));
  }
  return locked;
}

function scoreKeyOf({ field, stat }: AttributeName, scores: Readonly<Record<ScoreKey, unknown>>) {
  const name = field || (stat ? `${stat}Score` : '');
  return readKey(scores, name);
}

/** What the cards give together, within the bounds of what cards may give. */
export function summarizeCombatImpacts(cards: readonly { instantCombatImpact?: CombatImpact }[]): {
  axisBonus: AxisValues;
  scoreBonus: number;
  tags: string[];
} {
  const impacts = cards.map((card) => card.instantCombatImpact ?? {});
  const axis = (name: CombatAxis): number =>
    clamp(sum(impacts.map((impact) => toNumber(impact.axisBonus?.[name]))), -1.5, 1.8);
  return {
    axisBonus: { vesk: axis('vesk'), body: axis('body'), insight: axis('insight'), build: axis('build') },
    scoreBonus: clamp(sum(impacts.map((impact) => toNumber(impact.scoreBonus))), -0.5, 1.2),
    tags: distinct(impacts.flatMap((impact) => impact.tags ?? [])),
  };
}
