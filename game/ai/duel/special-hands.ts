// The checked cards of a designed character, in the form in which the workbench holds them.
import { projectCardToRuntime } from '../../authoring/character/projection.ts';
import type { CardType, CardV3Record } from '../../authoring/character/types.ts';
import {
  buildCustomHandWeightDeltas,
  inferCustomHandDamageType,
  inferCustomHandScalingProfile,
} from '../../authoring/pool-card/hand-forms.ts';
import { OWN_CARD_TAGS } from '../../authoring/pool-card/hand-shape.ts';
import { collectCustomDuelTexts, normalizeCustomDuelText } from '../../character/custom-texts.ts';

/**
 * Cards beyond the sixth are left out; the earlier ones keep their order.
 */
const MOST_HANDS = 6;

/** A hand keeps the place of its card: by it the player picks both. */
export function normalizeDuelAiSpecialHands(cards: readonly CardV3Record[], characterName: string) {
  // The cut is made from the front, before the map, so index equals the card's position in the
  // full list. Filtering cards out at this point would shift the positions that the projection
  // receives.
  return cards.slice(0, MOST_HANDS).map((card, index) => toSpecialHand(card, index, characterName));
}

/**
 * Projects the card and then lays the workbench's fields over the result. The one summary serves
 * as description, effect text and log template alike.
 */
function toSpecialHand(card: CardV3Record, index: number, characterName: string) {
  const projected = projectCardToRuntime(card, { index });
  const { cardType, apCost: ap, ceCost: ce, damage, block } = projected;
  const name = normalizeCustomDuelText(card.name).slice(0, 40);
  const summary = normalizeCustomDuelText(card.text.summary);
  // The profile also decides evasion: a hand can be evaded only if it is melee and deals damage.
  // An attack with damage 12 can be evaded, an attack with damage 0 cannot, and neither can a
  // domain card with damage 30.
  const accuracyProfile = ACCURACY_PROFILES[cardType];
  // The projection is spread first so that the fields after it win; moved to the end, it would
  // bring back its own values for any field of the same name. Flat and minimum energy cost both
  // equal ce, so the three cost figures agree.
  return {
    ...projected,
    label: name,
    name,
    description: summary,
    cost: { ap, ce, flatCe: ce, minCe: ce },
    // Stability and domain load come from the card's effects alone.
    effect: { ...projected.effect, stability: 0, domainLoad: 0 },
    stabilityRestore: 0,
    domainLoadDelta: 0,
    durationRounds: 1,
    damageType: inferCustomHandDamageType(cardType),
    scalingProfile: inferCustomHandScalingProfile(cardType),
    accuracyProfile,
    evasionAllowed: damage > 0 && accuracyProfile === 'melee',
    hitRateModifier: 0,
    onMiss: { damageScale: 0, ceDamageScale: 0, stabilityScale: 0, keepCard: false },
    rarity: 'special',
    weight: 1,
    effects: {
      stabilityDelta: 0,
      domainLoadDelta: 0,
      weightDeltas: buildCustomHandWeightDeltas(cardType, damage, block),
    },
    effectSummary: summary,
    effectSourceText: summary,
    originalEffectDescription: summary,
    logTemplate: summary,
    tags: listTags(characterName, `${cardType} ${name} ${summary}`, card.tags),
    source: 'ai',
  };
}

/**
 * Keyed by CardType, so a new card type fails the type check until it is given a profile here.
 */
const ACCURACY_PROFILES: Readonly<Record<CardType, string>> = {
  attack: 'melee',
  defense: 'none',
  support: 'none',
  resource: 'none',
  domain: 'unavoidable',
};

/**
 * The text tested starts with the card type, so each type matches a row by its English word even
 * if the summary is silent. Several rows can match: an attack whose summary mentions 护盾 gets both
 * 防御 and 攻击, in the order of this table.
 */
const MECHANISM_TAGS = [
  ['领域', /domain|领域/],
  ['反击', /counter|反击|应对/],
  ['防御', /defense|防御|护盾|格挡/],
  ['资源', /resource|资源|库存|召唤|式神|咒灵/],
  ['攻击', /attack|damage|斩|打击|攻击|伤害/],
  ['支援', /support|辅助|恢复|增益/],
] as const;

/**
 * Bare risk levels, dropped from the tags. The comparison is with the whole tag in lower case:
 * High goes, a longer tag that contains it stays.
 */
const RISK_TAG_VALUES = ['low', 'medium', 'high', 'critical', 'extreme'];

/**
 * The order of the arguments is a priority: owner, fixed tags and mechanisms come before the
 * card's own tags, so the final cut at 14 takes from the end. Written tags are cut to 12 before
 * the risk levels are removed, so 12 of them with 2 risk levels leave at most 10.
 */
function listTags(characterName: string, text: string, written: readonly string[]): string[] {
  const owner = characterName && `角色:${normalizeCustomDuelText(characterName).slice(0, 20)}`;
  const mechanisms = MECHANISM_TAGS.filter(([, words]) => words.test(text)).map(([tag]) => tag);
  return collectCustomDuelTexts(owner, OWN_CARD_TAGS, 'AI生成', mechanisms, written.slice(0, 12))
    .filter((tag) => !RISK_TAG_VALUES.includes(tag.toLowerCase()))
    .slice(0, 14);
}
