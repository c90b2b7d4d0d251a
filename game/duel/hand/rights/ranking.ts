// The order in which a fighter's cards are dealt: his own techniques far ahead, fillers held back, and in the
// domain hand his own domain first.
import { clamp, roundTo } from '../../../base/numbers.ts';
import { includesAny } from '../../../base/text.ts';
import {
  buildDuelCharacterCardProfile,
  buildDuelEffectiveCharacterCardProfile,
} from '../../fighters/card-profile.ts';
import { readCharacterCardRules } from '../../fighters/character-rules.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelAction, DuelBattle, DuelResource, HandCard } from '../../types.ts';
import {
  isSupplementalNonTechniqueHandCandidate,
  isTechniquePriorityHandCandidate,
} from '../cards/card-types.ts';
import { currentHandRules, type HandRules } from '../state/rules.ts';
import { filterDuelHandCandidatesByCharacter } from './eligibility.ts';
import { applyDuelCharacterCardWeights, getCardWeight, type Weighted } from './weights.ts';

export interface RankingOptions {
  domainHand?: boolean;
  handRules?: HandRules;
  /** Up to this much is added to each score by the battle's dealing chance. */
  randomize?: number;
}

const UNNAMED_DOMAIN_WORDS = ['未公开', '未知', '无领域', '没有领域', '不具备领域'];
const DOMAIN_KEEPING_IDS = ['domain_compress', 'domain_force_sustain', 'domain_release', 'domain_clash'];
/** Of a named domain's bonus, what the cards get that keep or defend it. */
const DOMAIN_KEEPING_SHARE = 0.55;

/** The cards that the fighter may hold, weighted for him, best first. `preferred` is the pool's own short list. */
export function rankDuelHandCandidatesByCharacter<Card extends HandCard>(
  cards: readonly Card[],
  preferred: readonly DuelAction[],
  actor: DuelResource,
  battle: DuelBattle,
  choiceCount: number,
  { domainHand = false, handRules, randomize = 0 }: RankingOptions = {},
): Weighted<Card>[] {
  const preferredIds = preferred.map(getActionId);
  const preference = (card: HandCard) => {
    const place = preferredIds.indexOf(getActionId(card));
    return place < 0 ? 0 : Math.max(0, choiceCount + 3 - 0.25 * place);
  };
  const worth = (card: HandCard) =>
    domainHand
      ? getCardWeight(card) + getDomainHandSpecialtyBonus(card, actor, handRules)
      : applyDuelTechniqueHandWeightScale(card, getNormalHandScore(card), actor, battle);
  const luck = () => (randomize ? battle.dealRng() * randomize : 0);

  const eligible = filterDuelHandCandidatesByCharacter(cards, actor, battle);
  return applyDuelCharacterCardWeights(eligible, buildDuelEffectiveCharacterCardProfile(actor, battle))
    .map((card, place) => ({
      card,
      score: worth(card) + preference(card) + getAvailabilityBonus(card) + luck() - 0.001 * place,
    }))
    .sort((one, other) => other.score - one.score)
    .map(({ card }) => card);
}

// The normal hand

export function getNormalHandPriorityBaseScore(card: HandCard): number {
  return cappedForFillers(card, getCardWeight(card));
}

/** No injection lifts a filler above its cap. */
export function getInjectionHandPriorityScore(card: HandCard, injectionWeight: number): number {
  return cappedForFillers(card, Math.max(getCardWeight(card), injectionWeight));
}

/** For choosing among cards of which one is guaranteed. */
export function getCandidateSortScore(card: HandCard): number {
  return getNormalHandScore(card) + getAvailabilityBonus(card);
}

export function getTechniqueHandPriorityBonus(card: HandCard): number {
  return isTechniquePriorityHandCandidate(card)
    ? readCharacterCardRules().defaults.techniqueHandPriorityBonus
    : 0;
}

/** Statuses make a fighter's techniques come more or less readily. */
export function getDuelTechniqueHandWeightScale(
  { statusEffects }: Pick<DuelResource, 'statusEffects'>,
  battle: Pick<DuelBattle, 'round'>,
): number {
  let scale = 1;
  for (const { techniqueWeightScale = 0, rounds = 0, triggerRound = 0 } of statusEffects)
    if (techniqueWeightScale > 0 && rounds > 0 && triggerRound <= getDuelActionTurnNumber(battle))
      scale *= techniqueWeightScale;
  return roundTo(clamp(scale, 0.1, 2), 4);
}

export function applyDuelTechniqueHandWeightScale(
  card: HandCard,
  score: number,
  resource: Pick<DuelResource, 'statusEffects'>,
  battle: Pick<DuelBattle, 'round'>,
): number {
  if (!isTechniquePriorityHandCandidate(card)) return score;
  return roundTo(score * getDuelTechniqueHandWeightScale(resource, battle), 4);
}

// The domain hand

export function getDomainHandSpecialtyBonus(
  card: HandCard,
  actor: DuelResource,
  { domainAccessWeightBonus, specialDomainWeightBonus } = currentHandRules(),
): number {
  if (!buildDuelCharacterCardProfile(actor).hasDomainAccess) return 0;
  if (includesAny(getActorDomainText(actor), UNNAMED_DOMAIN_WORDS)) return domainAccessWeightBonus;
  const id = getActionId(card);
  const opening = id === 'domain_expand' || getDuelActionEntry(card).effects?.activateDomain ? 1 : 0;
  const keeping = includesAny(id, DOMAIN_KEEPING_IDS) ? DOMAIN_KEEPING_SHARE : 0;
  return domainAccessWeightBonus + (opening + keeping) * specialDomainWeightBonus;
}

function getActorDomainText(actor: DuelResource): string {
  return [actor.characterCardProfile, buildDuelCharacterCardProfile(actor)]
    .flatMap(({ domainProfile, domainScript }) => [domainProfile, domainScript?.domainName])
    .filter(Boolean)
    .join(' ');
}

function getNormalHandScore(card: HandCard): number {
  return getNormalHandPriorityBaseScore(card) + getTechniqueHandPriorityBonus(card);
}

function getAvailabilityBonus(card: HandCard): number {
  return card.available ? 2 : -3;
}

function cappedForFillers(card: HandCard, score: number): number {
  const cap = readCharacterCardRules().defaults.supplementalHandPriorityCap;
  return score > cap && isSupplementalNonTechniqueHandCandidate(card) ? cap : score;
}
