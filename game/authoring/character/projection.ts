// The duel plays no canonical record. Here a card becomes a hand card and a character a card of the pool; each
// carries its source along, so that an edit starts from that and not from what was made of it.
import { copyJson, recordOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { toNumber } from '../../base/numbers.ts';
import { authoredText } from '../../duel/authored.ts';
import { type CardOptions, normalizeCardV3 } from './card.ts';
import { buildCustomCharacterOwnerFamily, NONE } from './character.ts';
import { buildCustomCardRuntimeScaling } from './scaling.ts';
import type { CardV3Record } from './types.ts';
import { type CharacterCheckOptions, summarizeValidation, validateCustomCharacter } from './validation.ts';
import { uniqueStrings } from './values.ts';

/**
 * Turns authored cards and characters into the flat records that the duel reads. A character is
 * validated first, and its cards are then projected one by one with the character's id, while a
 * single card is only normalized. The owner family built from that id joins the two sides: it
 * stands among the character's technique families and in each card's ownership fields, so both
 * must derive it from the same id by the same function. The runtime types are inferred from what
 * the projectors return, so a field added or dropped there changes them at once.
 */
export type RuntimeCustomHandCard = ReturnType<typeof projectCardToRuntime>;
export type RuntimeCustomCharacterCard = ReturnType<typeof projectCharacterToRuntime>;

/** The card is normalized, not validated. */
export function projectCardToRuntime(input: unknown, options: CardOptions = {}) {
  // Everything below except the owner is read from the normalized card, so the raw input's other
  // fields reach the result only through normalization.
  const card = normalizeCardV3(input, options);
  const { name, cardType, cost, power, damage } = card;
  // The caller's character id wins over the one written on the input. With neither, the id is
  // empty and projectOwnership restricts the card to no character.
  const ownerId = authoredText(options.characterId || recordOf(input).customCharacterId || '').trim();
  const ce = cost.ce.value;
  const isDomainCard = cardType === 'domain';
  // Several values are repeated under different names and must stay in step: the CE cost stands in
  // `ceCost`, `cost.ce`, `cost.flatCe` and `cost.minCe`, and the penetration ratio also serves as
  // `blockIgnoreRatio`. A domain card is given the domain contexts and lacks `normal`, which other
  // cards have. `canonicalCard` is the normalized card itself, while `effectTools` is a copy of
  // its effects.
  return {
    id: card.id,
    label: name,
    name,
    description: card.text.summary,
    effectSummary: card.text.summary,
    type: cardType,
    cardType,
    apCost: cost.ap,
    ceCost: ce,
    costType: 'flat' as const,
    cost: { ap: cost.ap, ce, flatCe: ce, minCe: ce, hp: 0 },
    damage: power.attack,
    block: power.defense,
    effect: projectEffect(card),
    damageType: PLAYED_DAMAGE_TYPES[damage.type].onCard,
    targetMode: damage.scope === 'aoe' ? ('all-enemies' as const) : ('single-enemy' as const),
    penetrationRatio: damage.penetrationRatio,
    blockIgnoreRatio: damage.penetrationRatio,
    scaling: buildCustomCardRuntimeScaling(card),
    panelScaling: { ...card.scaleWith },
    contexts: isDomainCard
      ? ['domain', 'domain_active', 'domain_owner']
      : ['normal', 'domain', 'trial_allowed'],
    domainSpecific: isDomainCard,
    domainHand: isDomainCard,
    ...projectOwnership(card, ownerId),
    risk: card.risk,
    source: 'custom-character-v3-projector',
    canonicalCard: card,
    effectTools: copyJson(card.effects),
  };
}

/** Also a character that fails its validation: the errors travel in `canonicalValidation`. */
export function projectCharacterToRuntime(input: unknown, options: CharacterCheckOptions = {}) {
  // The explicit setting comes after the spread so that it decides: unless the caller passes
  // exactly true, the validator receives false and not an absent option.
  const validation = validateCustomCharacter(input, {
    ...options,
    requireCards: options.requireCards === true,
  });
  // The value is used whatever the validation found, which is how a character with errors still
  // gets a runtime record.
  const character = validation.value;
  const { characterId, displayName, techniques, domain } = character;
  // projectOwnership calls the same function for each card. Changing how the family is built on
  // one side alone would break the match between a character and its cards.
  const owner = buildCustomCharacterOwnerFamily(characterId);
  const techniqueName = joinNames(techniques);
  // The owner is repeated in four special-hand fields, and id and name each appear twice, so a
  // change to one must reach its twins. A character without techniques gets the power `B`, and one
  // without a domain gets NONE as its profile and no script. Stats, traits and loadout are copied,
  // but `canonicalV3` is the validated character itself, so changing it changes the source that
  // later edits start from.
  return {
    characterId,
    id: characterId,
    displayName,
    name: displayName,
    customDuel: true,
    stage: character.identity.stage,
    visibleGrade: character.identity.grade,
    baseStats: { ...character.stats },
    techniqueName,
    techniqueText: techniqueName,
    techniquePower: techniques[0]?.power ?? 'B',
    // The owner stays uncut however long it is: a card is dealt only when its family stands here to the letter.
    techniqueFamilies: distinct([...uniqueStrings(techniques.map(({ id }) => id)), owner]),
    specialHandTags: [owner],
    specialhandTags: [owner],
    特殊手札: [owner],
    explicitSpecialHandTags: [owner],
    domainProfile: domain?.name ?? NONE,
    domainScript: domain && { ...copyJson(domain), domainName: domain.name },
    innateTraits: [...character.traits],
    loadout: [...character.loadout],
    externalResource: joinNames(character.resources),
    customHandCards: character.cards.map((card, index) => projectCardToRuntime(card, { characterId, index })),
    summons: copyJson(character.summons),
    notes: character.notes || NONE,
    canonicalV3: character,
    canonicalValidation: summarizeValidation(validation),
  };
}

/**
 * A damage type goes by one name on the card and by another in its effect: `common` becomes
 * `technique` in the effect, while `penetrate` and `real` read the same in both places. Both
 * projections look a type up here, so a new damage type needs an entry with both names.
 */
const PLAYED_DAMAGE_TYPES = {
  common: { onCard: 'common', inEffect: 'technique' },
  penetrate: { onCard: 'penetrating', inEffect: 'penetrating' },
  real: { onCard: 'real', inEffect: 'real' },
} as const;

/**
 * Damage and block repeat the card's own power figures, and stability and domain load are taken
 * from its authored effects. The remaining amounts are fixed at zero, whatever the effects
 * contain.
 */
function projectEffect(card: CardV3Record) {
  return {
    damage: card.power.attack,
    block: card.power.defense,
    shield: 0,
    healing: 0,
    ceDamage: 0,
    stabilityDamage: 0,
    stability: firstAdjustment(card, 'stability'),
    domainLoad: firstAdjustment(card, 'domainLoad'),
    domainPressure: 0,
    damageType: PLAYED_DAMAGE_TYPES[card.damage.type].inEffect,
  };
}

/** Printed on the card to be shown. In the duel only the effect itself counts. */
function firstAdjustment({ effects }: CardV3Record, resource: string): number {
  // The first match counts and nothing is added up: adjustments of 10 and then 5 to stability show
  // 10. Target, trigger and conditions play no part in the choice.
  const effect = effects.find(
    ({ tool, params }) => tool === 'adjust_resource' && params.resource === resource,
  );
  return toNumber(effect?.params.amount);
}

/**
 * With an owner, the card is tagged as a special hand card and with the family, and distinct keeps
 * a tag that was already there from appearing twice. Without one, the tags are merely copied and
 * `specialHandCard` is false. The character list depends on the id itself, not on the family. The
 * two owner lists are separate arrays, so changing one leaves the other alone.
 */
function projectOwnership({ tags }: CardV3Record, ownerId: string) {
  const owner = buildCustomCharacterOwnerFamily(ownerId);
  const owners = owner ? [owner] : [];
  return {
    tags: owner ? distinct([...tags, '特殊手札', owner]) : [...tags],
    sourceTechniqueFamily: owner,
    specialHandTags: owners,
    特殊手札: [...owners],
    specialHandCard: owner !== '',
    customCharacterId: ownerId,
    exclusiveToCharacters: ownerId ? [ownerId] : [],
  };
}

/**
 * Two names `A` and `B` give `A、B`. An empty list joins to an empty text, which becomes NONE.
 */
function joinNames(entries: readonly { name: string }[]): string {
  return entries.map(({ name }) => name).join('、') || NONE;
}
