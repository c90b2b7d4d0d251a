// Whatever calls itself a hand card becomes a whole record with every field within its limits. Older names of
// fields and of card types are folded in here, and nothing is refused: that is the business of the validation.
import { isGiven, isRecord, type JsonRecord, listOf, recordFor, recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { roundStored } from '../../base/numbers.ts';
import { normalizeAtomicEffect } from '../../duel/atomic-effects/protocol.ts';
import { authoredText, CARD_NAME_LENGTH } from '../../duel/authored.ts';
import { CARD_RISKS } from '../../duel/battle-cards/format.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import {
  CARD_SCHEMA,
  CARD_TYPES,
  type CardType,
  type CardV3Record,
  type CeCost,
  DAMAGE_SCOPES,
  DAMAGE_TYPES,
  type DamageScope,
  type DamageType,
  SCALE_KEYS,
  type ScaleWith,
} from './types.ts';
import { clampInteger, clampNumber, copyData, slug, text, uniqueStrings } from './values.ts';

/**
 * Effects beyond this number are dropped without an error.
 */
export const MAX_CARD_EFFECTS = 12;
export const MAX_PENETRATION_RATIO = 0.8;
const MIN_PENETRATION_RATIO = 0.1;
/**
 * The cap for each single coefficient; their sum is not limited by the normalization.
 */
export const MAX_COEFFICIENT = 1.2;

/** What stands in for a card that does not say it itself. */
export interface CardOptions {
  /** Begins the id that is made from the name. */
  characterId?: string;
  family?: string;
  /** The card's place, for an id of which nothing else is left. */
  index?: number;
  defaultName?: string;
}

type Written = Readonly<JsonRecord>;

/**
 * For each field the canonical place is read first, then the older ones, then the options or a
 * fixed default. The input is not changed, and feeding in something that is no record still gives
 * a complete card.
 */
export function normalizeCardV3(input: unknown, options: CardOptions = {}): CardV3Record {
  const card = recordOf(input);
  const name = text(card.name || card.label || options.defaultName || '未命名手札', CARD_NAME_LENGTH);
  const cardType = normalizeCardType(card.cardType || card.type);
  const summary = recordOf(card.text).summary || card.summary || card.description || card.effectSummary;
  // These two are optional: when there is nothing to copy, the key is left out of the record
  // instead of being set to undefined.
  const availability = copyData(card.availability);
  const distribution = copyData(card.distribution);
  // A card without an id gets one from its owner and its name: owner `hero` and name `strike`
  // offer `hero-strike` to the slug. Without an owner the prefix is `custom`, and the card's index
  // serves the last fallback.
  return {
    schema: CARD_SCHEMA,
    id: slug(card.id || `${options.characterId || 'custom'}-${name}`, `custom-card-${options.index ?? 0}`),
    name,
    family: text(card.family || options.family, 80) || 'custom',
    locked: card.locked === true,
    cardType,
    cost: {
      ap: clampInteger(recordOf(card.cost).ap ?? card.apCost ?? card.ap, 0, 3, 1),
      ce: normalizeCeCost(card),
    },
    tags: uniqueStrings(card.tags, 20),
    text: { summary: text(summary || name, 360) },
    power: readPower(card),
    damage: readDamage(card),
    scaleWith: readScaleWith(card, cardType),
    effects: normalizeEffects(Array.isArray(card.effects) ? card.effects : card.effectTools),
    risk: memberOf(CARD_RISKS, card.risk) ?? 'medium',
    ...(availability && { availability }),
    ...(distribution && { distribution }),
  };
}

const OLDER_ATTACK_TYPES = ['technique', 'ce_burst', 'soul_pressure'];

/**
 * Case does not matter: `Soul_Pressure` becomes an attack. A word that is neither a current nor an
 * older attack type becomes support, which also gives the card no default scaling.
 */
export function normalizeCardType(word: unknown): CardType {
  const type = text(word, 40).toLowerCase();
  return memberOf(CARD_TYPES, type) ?? (OLDER_ATTACK_TYPES.includes(type) ? 'attack' : 'support');
}

/**
 * Reads `cost.ce` as a record or a bare number, then `cost.flatCe`, then `ceCost`. A written 0
 * counts as an answer, and once `ce` is a record the older fields are not consulted.
 */
export function normalizeCeCost(input: unknown): CeCost {
  const { cost, ceCost } = recordOf(input);
  const { ce, flatCe } = recordOf(cost);
  return { mode: 'flat', value: clampInteger(isRecord(ce) ? ce.value : (ce ?? flatCe ?? ceCost), 0, 999) };
}

/** The effects of a card, a domain or a summon. */
export function normalizeEffects(entries: unknown): AtomicEffect[] {
  // Entries without a tool go before the cut, so they take up none of the twelve places. The index
  // is still that of the original list: if the second entry is dropped, the third keeps a fallback
  // id ending in 3.
  return listOf(entries)
    .flatMap((entry, index) => normalizeEffect(entry, index) ?? [])
    .slice(0, MAX_CARD_EFFECTS);
}

/** Nothing for an entry that names no tool. */
function normalizeEffect(entry: unknown, index: number): AtomicEffect | undefined {
  const written = recordOf(entry);
  const tool = text(written.tool || written.type || written.operation, 80);
  if (!tool) return undefined;
  const fallbackId = `${tool}-${index + 1}`;
  const id = slug(written.id || fallbackId, fallbackId);
  const effect = normalizeAtomicEffect({ ...written, id, tool, target: text(written.target, 40) }, { index });
  // A duration may stand beside the params instead of in them. It is moved in here, held within 0
  // to 99, unless the params already have one, which wins.
  if (isGiven(written.durationRounds) && effect.params.durationRounds === undefined)
    effect.params.durationRounds = clampInteger(written.durationRounds, 0, 99);
  return effect;
}

function readPower(card: Written): CardV3Record['power'] {
  const power = recordOf(card.power);
  const effect = recordOf(card.effect);
  // In a canonical card `damage` is the record that says what kind of damage it is.
  const damage = typeof card.damage === 'number' ? card.damage : effect.damage;
  // `{ damage: 40, block: 12 }` gives attack 40 and defense 12. A 0 in `power` is kept and does
  // not fall through to the older fields.
  return {
    attack: clampInteger(power.attack ?? damage, 0, 999),
    defense: clampInteger(power.defense ?? card.block ?? effect.block, 0, 999),
  };
}

function readDamage(card: Written): CardV3Record['damage'] {
  const damage = recordOf(card.damage);
  const type = memberOf(DAMAGE_TYPES, damage.type) ?? guessDamageType(authoredText(card.damageType));
  // A ratio of 0.05 is raised to 0.1 and one of 0.95 lowered to 0.8. The result is used for
  // penetrating damage alone; the other types store 0, whatever was written.
  const ratio = clampNumber(
    damage.penetrationRatio ?? card.penetrationRatio,
    MIN_PENETRATION_RATIO,
    MAX_PENETRATION_RATIO,
  );
  return {
    scope: memberOf(DAMAGE_SCOPES, damage.scope) ?? guessScope(card.scope || card.targetType || card.tags),
    type,
    penetrationRatio: type === 'penetrate' ? roundStored(ratio, 3) : 0,
  };
}

/**
 * Real is looked for first, so words that mention both count as real damage.
 */
function guessDamageType(words: string): DamageType {
  if (/real|真实/i.test(words)) return 'real';
  return /penetrate|穿透/i.test(words) ? 'penetrate' : 'common';
}

/**
 * Takes one word or a list such as the tags. The caller passes the first truthy field, so tags are
 * not searched once a scope or a target type is written.
 */
function guessScope(words: unknown): DamageScope {
  return [words].flat().some((word) => /aoe|群体|范围/i.test(authoredText(word))) ? 'aoe' : 'solo';
}

/**
 * The sum is 1, which adds 18 points to an attack in cardBudget.
 */
const ATTACK_SCALE: ScaleWith = { cePool: 0, ceControl: 0.5, physicalPower: 0, techniquePower: 0.5 };

/**
 * Each key falls back on its own: an attack that writes just `physicalPower` still gets 0.5 for
 * `ceControl` and `techniquePower`, unless it sets them to 0. Four coefficients at the cap make
 * 4.8, above MAX_SCALE_TOTAL, and are kept here.
 */
function readScaleWith(card: Written, cardType: CardType): ScaleWith {
  return recordFor(SCALE_KEYS, (key) => {
    const written = recordOf(card.scaleWith)[key] ?? recordOf(card.scaling)[key];
    const fallback = cardType === 'attack' ? ATTACK_SCALE[key] : 0;
    return roundStored(clampNumber(written, 0, MAX_COEFFICIENT, fallback), 3);
  });
}
