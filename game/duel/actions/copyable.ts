// The battle cards that can be copied, and the draw among them. It is a hash and no throw of the dice, so every
// peer of an online battle draws the same card without being told.

import { hashText } from '../../base/random.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { sharedBattleId } from '../chance.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { CardEffect, DuelAction, DuelBattle, DuelSide } from '../types.ts';
import { getRawDuelSpecialCards } from './battle-cards.ts';
import { speaksOfTheArsenal } from './copy-kinds.ts';
import { COMMON_OWNERSHIP_TAGS, isDirectBattleCard, isReleasedCard } from './kinds.ts';
import { getDuelActionIdentityText, wordTest } from './words.ts';

export interface CopyOptions {
  attacksOnly?: boolean;
}

export function isCopyableTechniqueCard(card: DuelAction, { attacksOnly }: CopyOptions = {}): boolean {
  return (
    isDirectBattleCard(card) &&
    isReleasedCard(card) &&
    !speaksOfCopying(card) &&
    !speaksOfTheArsenal(card) &&
    !isCommon(card) &&
    card.contexts.some((context) => context.toLowerCase() === 'normal') &&
    !isBoundToUnitOrDomain(card) &&
    !Object.values(card.requirements ?? {}).some(isDemand) &&
    doesSomething(card.effect) &&
    (!attacksOnly || (card.effect.damage ?? 0) > 0)
  );
}

/** The cards as their document has them, in its order. The list is shared. */
export function getCopyableTechniqueCardPool(options: CopyOptions = {}): readonly DuelAction[] {
  return poolFor(options).cards;
}

/** The same battle, side, token and turn draw the same card. */
export function pickCopyableTechniqueCard(
  battle: DuelBattle,
  side: DuelSide,
  token: string,
  options: CopyOptions = {},
): DuelAction | undefined {
  const { cards, identity } = poolFor(options);
  const seed = [
    battle.seed,
    battle.onlineBattleSeed,
    sharedBattleId(battle),
    side,
    token,
    getDuelActionTurnNumber(battle),
    identity,
  ];
  return cards[hashCopySelectionSeed(seed.filter(Boolean).join('|')) % cards.length];
}

function hashCopySelectionSeed(seed: string): number {
  return hashText(seed || 'copy-technique');
}

function poolFor({ attacksOnly }: CopyOptions) {
  const pools = poolsOf(getRawDuelSpecialCards());
  return attacksOnly ? pools.attacks : pools.all;
}

const poolsOf = oncePerRecord((document: readonly DuelAction[]) => {
  const gather = (options: CopyOptions) => {
    const cards = document.filter((card) => isCopyableTechniqueCard(card, options));
    return { cards, identity: cards.map(({ id }) => id).join(',') };
  };
  return { all: gather({}), attacks: gather({ attacksOnly: true }) };
});

const speaksOfCopying = wordTest(
  getDuelActionIdentityText,
  /(?:card|feature)_copy_08[56]|复制刀抽取|random_blade/i,
);

/** What everybody can do is no technique. */
function isCommon({ tags, matchTags, specialHandTags, 特殊手札 }: DuelAction): boolean {
  return [tags, matchTags, specialHandTags, 特殊手札].some((list) =>
    list?.some((tag) => COMMON_OWNERSHIP_TAGS.has(tag.toLowerCase())),
  );
}

const BOUND_TYPES = /^(?:unit|maintenance|domain|domain_maintenance|rule_trial|rule_defense|jackpot)$/i;

function isBoundToUnitOrDomain({ type, cardType, domain, summon, summonSpec }: DuelAction): boolean {
  return (
    BOUND_TYPES.test(type || cardType || '') ||
    Boolean(domain?.action || summon?.unitId || summonSpec?.unitCardId)
  );
}

function isDemand(value: unknown): boolean {
  if (typeof value === 'number') return Number.isFinite(value) && value > 0;
  if (typeof value === 'object' && value !== null) return Object.keys(value).length > 0;
  return Boolean(value);
}

const NUMBERS = [
  'damage',
  'ceDamage',
  'stabilityDamage',
  'domainLoad',
  'domainPressure',
  'healing',
  'block',
  'shield',
] as const;

/** Weights and unlocks change nothing for the one who copies. */
function doesSomething(effect: CardEffect): boolean {
  return (
    NUMBERS.some((key) => effect[key]) ||
    (effect.effects ?? []).some(({ op }) => op !== 'modifyWeight' && op !== 'unlockCard') ||
    Object.keys(effect.special ?? {}).length > 0
  );
}
