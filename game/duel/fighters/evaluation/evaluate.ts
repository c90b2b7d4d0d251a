// A character card becomes a fighter. The same card, documents and settings always give the same profile.
import { pickFields, recordOf } from '../../../base/json.ts';
import { distinct } from '../../../base/lists.ts';
import { sum } from '../../../base/numbers.ts';
import { applyStatContract, distinctTraits } from '../../../character/constitutions.ts';
import { hasPositiveDomainDeclarationText } from '../../domain-declaration.ts';
import { toFeatureList, uniqueFeatureList } from '../../feature-text.ts';
import { duelRankValue } from '../../rank-values.ts';
import type {
  DuelBaseStats,
  DuelCharacterCard,
  DuelCharacterProfile,
  DuelSpecialTerm,
  RawScore,
} from '../../types.ts';
import { readBaseStats, TRIAL_RIGHTS } from '../character-card.ts';
import { getDuelVisibleGrade } from '../grades.ts';
import { summarizeDuelDomain, summarizeDuelExternalResource, summarizeDuelTechnique } from './keywords.ts';
import {
  applyDuelMechanismLocks,
  applyDuelMechanismRankAdjustments,
  getDuelActiveMechanisms,
  summarizeDuelLoadout,
  summarizeDuelMechanisms,
} from './mechanisms.ts';
import { applyDuelManualCombatOverride, describeCombatPower, describeDisruption } from './power.ts';
import { getDuelCardMechanicText } from './renown.ts';
import { weighAxes, weighCombat } from './scores.ts';
import { applyDuelSpecialTermsToProfile } from './special-terms.ts';

/** What the player has set; a server, which has many players, sets nothing. */
export interface EvaluationSettings {
  /**
   * Applied last, on top of whatever strength the profile has by then.
   */
  specialTerms?: readonly DuelSpecialTerm[];
  /** Lets the strength count that was typed into the card. */
  debugMode?: boolean;
}

/** A new record every time. A battle may change its fighters, so each battle gets its own. */
export function evaluateDuelCharacterCard(
  card: DuelCharacterCard,
  { specialTerms = [], debugMode = false }: EvaluationSettings = {},
): DuelCharacterProfile {
  const text = getDuelCardMechanicText(card);
  // Both halves work from the same mechanic text. The measured half is spread second and would win
  // if the two ever shared a field.
  const profile = { ...copyDescription(card, text), ...measure(card, text) };
  const typedIn = {
    combatScore: card.debugManualCombatScore,
    combatUnit: card.debugManualCombatUnit,
    source: '自定义角色直填',
  };
  // A typed strength is put in before the special terms, so the terms act on it as they would on a
  // computed one.
  return applyDuelSpecialTermsToProfile(
    debugMode ? applyDuelManualCombatOverride(profile, typedIn) : profile,
    specialTerms,
  );
}

/**
 * Goes from ranks to scores to axes to combat power, and each step needs the result of the one
 * before. The card itself is not written to here.
 */
function measure(card: DuelCharacterCard, text: string) {
  const mechanisms = getDuelActiveMechanisms(card);
  const adjusted = applyDuelMechanismRankAdjustments(card.baseStats ?? {}, mechanisms);
  // The stat contract works on ranks that the mechanisms have already adjusted. Reading its result
  // once more keeps nothing but the panel's rank fields.
  const baseStats = readBaseStats(applyStatContract(adjusted, card));
  // Locks are applied to the numbers, after both changes to the ranks, so neither of those can
  // undo a lock.
  const raw = applyDuelMechanismLocks(scoreRanks(baseStats), mechanisms);
  // Five sources, each summed up by itself. Their order here is also the order in which their tags
  // enter the flags.
  const impacts = {
    technique: summarizeDuelTechnique(card, text),
    loadout: summarizeDuelLoadout(card.loadout ?? []),
    mechanisms: summarizeDuelMechanisms(mechanisms),
    resources: summarizeDuelExternalResource(card),
    domain: summarizeDuelDomain(text),
  };
  const axes = weighAxes(raw, impacts);
  const { matchedTools } = impacts.loadout;
  // Disruption is the plain sum over the sources: 2, 1, 0, 0 and 3 go in as 6. The loadout lists
  // the recognised tools, and falls back to the card's own list only if not one was recognised.
  return {
    baseStats,
    raw,
    axes,
    ...describeCombatPower(weighCombat(axes, impacts, card.stage ?? ''), card, text),
    ...describeDisruption(sum(Object.values(impacts).map((impact) => impact.disruption))),
    loadout: matchedTools.length > 0 ? matchedTools : (card.loadout ?? []),
    flags: distinct(Object.values(impacts).flatMap((impact) => impact.tags)),
  };
}

/**
 * A card may lack any of these ranks, so duelRankValue has to cope with undefined.
 */
function scoreRanks(ranks: DuelBaseStats): Record<RawScore, number> {
  return {
    cursedEnergyScore: duelRankValue(ranks.cursedEnergy),
    controlScore: duelRankValue(ranks.control),
    efficiencyScore: duelRankValue(ranks.efficiency),
    bodyScore: duelRankValue(ranks.body),
    martialScore: duelRankValue(ranks.martial),
    talentScore: duelRankValue(ranks.talent),
  };
}

/**
 * The lists traits and cardTags and the battleFlags record are copied, so a battle that changes
 * them does not reach the card. By contrast rawBaseStats, innateTraits, domainScript and
 * characterCardProfile are the card's own objects and must be left as they are.
 */
function copyDescription(card: DuelCharacterCard, text: string) {
  // One array serves under three names in the profile, so changing it in place through one name
  // changes all three.
  const tags = distinctTraits(uniqueFeatureList([card.specialHandTags, card.特殊手札].flat()));
  return {
    id: card.characterId,
    characterId: card.characterId,
    battleCharacterId: card.battleCharacterId ?? '',
    battleCharacterName: card.battleCharacterName ?? '',
    name: card.displayName,
    displayName: card.displayName || card.name || card.characterId,
    visibleGrade: getDuelVisibleGrade(card),
    tier: card.powerTier ?? '',
    powerTier: card.powerTier ?? '',
    officialGrade: card.officialGrade ?? '',
    stage: card.stage ?? '',
    domainId: card.domainId ?? '',
    ...pickFields(card, ['trialSubjectType', 'trialEligibility', 'verdictVocabulary', ...TRIAL_RIGHTS]),
    techniquePower: card.techniquePower ?? '',
    rawBaseStats: card.baseStats ?? {},
    innateTraits: card.innateTraits ?? [],
    traits: [...(card.traits ?? [])],
    cardTags: [...(card.cardTags ?? [])],
    advancedTechniques: distinct([...(card.advancedTechniques ?? []), ...deriveAdvancedTechniques(text)]),
    externalResource: card.externalResource ?? '',
    techniqueText: formatDuelTechniqueText(card),
    domainProfile: card.domainProfile ?? '',
    domainScript: card.domainScript ?? null,
    customDuel: card.customDuel === true,
    specialHandTags: tags,
    特殊手札: tags,
    explicitSpecialHandTags: tags,
    characterCardProfile: card,
    battleFlags: { ...recordOf(card.flags) },
    notes: card.notes ?? '',
  };
}

/**
 * The words of the last name may be joined by a blank, an underscore, a hyphen or nothing at all.
 */
const HOLLOW_BASKET = /布雷齐|brezzic|dudi|ruro|zize|zoze|空篮|hollow[_\s-]?wicker[_\s-]?basket/i;
/** One of these anywhere, and a domain that the card names is taken for somebody else's. */
const AGAINST_A_DOMAIN =
  /无领域|没有领域|不具备领域|无明确领域|未掌握领域|简易领域|反领域|领域对策|辅助结界|帐|轨迹型领域效果|no\s+domain/i;

/**
 * Reads the running text and not the card's fields. It can only add: a 领域展开 that the card lists
 * itself stays, even if AGAINST_A_DOMAIN matches and holds the derived one back.
 */
function deriveAdvancedTechniques(text: string): string[] {
  return [
    ...(hasPositiveDomainDeclarationText(text) && !AGAINST_A_DOMAIN.test(text) ? ['领域展开'] : []),
    ...(HOLLOW_BASKET.test(text) ? ['dudi', '反领域能力'] : []),
  ];
}

function formatDuelTechniqueText({
  techniqueName,
  techniqueDescription,
  techniquePower,
}: DuelCharacterCard): string {
  // Without a power the label is dropped too, or it would stand there alone. A technique named "A"
  // with power "B" and no description reads "A / 强度 B", and one with none of the three reads
  // "未记录".
  const power = techniquePower ? `强度 ${techniquePower}` : '';
  return toFeatureList([techniqueName, techniqueDescription, power]).join(' / ') || '未记录';
}
