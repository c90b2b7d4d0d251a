// Writes short cards out in full, as the document holds them: there nothing is left out, and what does not apply is
// null, false or empty.
import type { BattleCard, BattleCardSummon, CardSource } from '../../game/duel/battle-cards/types.ts';
import { SCALINGS } from './scalings.ts';
import { AIMS, type ShortCard } from './short-card.ts';

/**
 * An extending interface may only narrow a property it inherits, so `requirements` is first taken
 * out and then declared anew with the wider `domainActive`.
 */
export interface ShippedCard extends Omit<BattleCard, 'requirements'> {
  /** Absent on a card that carries a domain's action: the open domain offers that action under its id already. */
  actionId?: string;
  requirements: Omit<BattleCard['requirements'], 'domainActive'> & { domainActive: boolean | 'any' | null };
}

/** `sharedTags` close the tags of every card. They are the family's name, unless that would mislead a rule. */
export function family(name: string, cards: readonly ShortCard[], sharedTags = [name]): ShippedCard[] {
  return cards.map((card) => writeOut(card, name, sharedTags));
}

/**
 * `familyName` goes into `matchTags` whatever `sharedTags` holds, so a family that passes other
 * shared tags is still matched by its name. Defaults are filled in with `??`, which lets an
 * explicit 0 stand: a `weight` of 0 stays 0.
 */
function writeOut(card: ShortCard, familyName: string, sharedTags: readonly string[]): ShippedCard {
  // Either field ties the card to an open domain. The result sets both `contexts` and
  // `domainActive`, which must agree.
  const needsDomain = Boolean(card.inDomain || card.domain);
  // `card.requirements` is spread after the derived values and overrides them, so a card's own
  // "any" replaces the null or true worked out here. At the end, spreading `false` adds no key, so
  // a card with a `domain` has no `actionId` at all. Another card with id `x` gets the id `card_x`
  // and the action `x`.
  return {
    id: card.cardId ?? `card_${card.id}`,
    name: card.name,
    type: card.type,
    summary: card.summary,
    cost: { ap: card.ap ?? 1, ce: card.ce, hp: 0 },
    effect: effectOf(card),
    accuracy: accuracyOf(card),
    tags: [card.type, ...(card.tags ?? []), ...sharedTags],
    matchTags: [familyName],
    contexts: needsDomain ? ['domain'] : ['normal', 'domain', 'trial_allowed'],
    requirements: {
      blocksOnHardClosePressure: null,
      domainActive: needsDomain || (isLockedToOthers(card) ? 'any' : null),
      minFrame: null,
      minVirtualMass: null,
      mythicalBeastAmberState: null,
      requiresOwnCurseSpiritUnit: null,
      ...card.requirements,
    },
    weight: card.weight ?? 1,
    risk: card.risk ?? (card.type === 'attack' || card.unit ? 'medium' : 'low'),
    summon: summonOf(card),
    domain: card.domain ?? { id: null, action: null },
    exclusive: { characters: card.only ?? [], archetypes: [], variants: [] },
    selection: {
      guaranteed: card.guaranteed ?? false,
      retention: 'none',
      ignoreLimit: card.ignoreLimit ?? false,
      doesNotCountTowardLimit: false,
      lockReason: null,
    },
    scaling: scalingOf(card),
    ...(!card.domain && { actionId: card.id }),
  };
}

/**
 * The first half matches a prefix, the second a whole name: every tool that begins with `require_`
 * counts, but of the consuming ones just `consume_counter` itself.
 */
const GATES = /^require_|^consume_counter$/;
/**
 * Only prices match. A card that merely builds a stock, with `tacticalResourceGain` for instance,
 * is not locked by this.
 */
const STOCK_PRICES = /^(?:tacticalResource|disasterResource|contractTicket|comedianHumor|wexmoorStance)Cost$/;

/** Whoever copied it would lack its stock or its tool, and be refused. Any requirement keeps it from being copied. */
function isLockedToOthers({ atomic = [], special = {}, tags = [] }: ShortCard): boolean {
  // `atomic` may hold groups, hence `flat`. For prices the presence of the key decides, so even a
  // cost of 0 locks the card. `tags` are the card's own: a tag that comes in through the family's
  // `sharedTags` is not seen here.
  return (
    atomic.flat().some(({ tool }) => GATES.test(tool)) ||
    Object.keys(special).some((field) => STOCK_PRICES.test(field)) ||
    Boolean(special.requiresCursedTool) ||
    tags.includes('咒具')
  );
}

function effectOf(card: ShortCard): BattleCard['effect'] {
  // Places are counted after flattening: for card `x`, `[a, [b, c]]` gives `x_1`, `x_2`, `x_3`.
  // Putting an effect in the middle therefore renumbers those behind it. An `id` in the effect
  // itself would win, since the effect is spread last.
  const atomicEffects = (card.atomic ?? [])
    .flat()
    .map((effect, place) => ({ id: `${card.id}_${place + 1}`, ...effect }));
  // A `damage` of 0 counts as none for `damageType`, as does a fist. In `special`, the unit's
  // `rounds` replace a `durationRounds` given by the card, and `atomicEffects` is set only when
  // there are some.
  return {
    damage: card.damage ?? 0,
    damageType: card.damageType ?? (card.damage && card.scaling !== 'fist' ? 'technique' : 'none'),
    ceDamage: card.ceDamage ?? 0,
    stabilityDamage: card.stabilityDamage ?? 0,
    domainLoad: card.domainLoad ?? 0,
    domainPressure: card.domainPressure ?? 0,
    healing: card.healing ?? 0,
    block: card.block ?? 0,
    shield: card.shield ?? 0,
    effects: card.effects ?? [],
    special: {
      ...card.special,
      ...(card.unit?.rounds !== undefined && { durationRounds: card.unit.rounds }),
      ...(atomicEffects.length > 0 && { atomicEffects }),
    },
  };
}

/**
 * Without an `aim` the profile is "none" and nothing can be evaded. The card's own `onMiss` goes
 * before its aim's, even at 0: a shot does 0.18 of its damage on a miss, but nothing with `onMiss:
 * 0`.
 */
function accuracyOf({ aim, hitModifier = 0, sureHit, onMiss }: ShortCard): BattleCard['accuracy'] {
  const usual = aim && AIMS[aim];
  return {
    profile: usual?.profile ?? 'none',
    hitRate: null,
    modifier: hitModifier,
    evasionAllowed: usual !== undefined && !sureHit,
    onMiss: { damageScale: onMiss ?? usual?.onMiss ?? null, keepCard: false },
  };
}

/**
 * The two core weights add up to 1: `mixed` gives 0.5 and 0.5 whatever the scaling, a fist 1 and
 * 0, the others 0 and 1. `source` asks whether `damage` is undefined, so a card with 0 still
 * counts as an attack here, and a `source` without damage is ignored.
 */
function scalingOf({ scaling = 'raw', source, mixed, damage }: ShortCard): BattleCard['scaling'] {
  const isFist = scaling === 'fist';
  const usualSource: CardSource = isFist ? '攻击' : '术式';
  const martialCoreWeight = mixed ? 0.5 : Number(isFist);
  return {
    source: damage === undefined ? '非攻击' : (source ?? usualSource),
    martialCoreWeight,
    techniqueCoreWeight: 1 - martialCoreWeight,
    ...SCALINGS[scaling],
  };
}

/**
 * One object shared by all cards without a unit. Changing it through one card would change it in
 * the others.
 */
const NO_SUMMON: BattleCardSummon = {
  unitId: null,
  name: null,
  uniqueKey: null,
  lane: null,
  entryDamageDisabled: false,
  unit: null,
  guard: null,
  maintenance: null,
};

function summonOf({ unit, name, damage }: ShortCard): BattleCardSummon {
  if (!unit) return NO_SUMMON;
  // The card's own `damage` decides whether the entry strikes; `unit.damage` is separate. `guard`
  // is compared with undefined because 0 is a valid priority: such a unit still protects its
  // owner.
  return {
    unitId: unit.id,
    name: unit.name ?? name,
    uniqueKey: unit.uniqueKey ?? null,
    lane: unit.lane ?? 'front',
    entryDamageDisabled: !damage,
    unit: {
      hp: unit.hp,
      damage: unit.damage,
      block: unit.block ?? 0,
      damageReductionRatio: unit.damageReductionRatio ?? 0,
      blockIgnoreRatio: unit.blockIgnoreRatio ?? 0,
      accuracyProfile: AIMS[unit.aim ?? 'melee'].profile,
      damageType: unit.damageType ?? 'summon',
    },
    guard:
      unit.guard === undefined
        ? null
        : { protectOwner: true, interceptsOpponentAttacks: true, priority: unit.guard },
    maintenance: { ceCost: unit.upkeep ?? 0, mandatoryWhileAnyUnitTag: null },
  };
}
