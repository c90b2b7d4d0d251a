// Five tools rewrite the card that carries them. They read the live battle, so they run anew at every look at the
// card, and always from what the card said at first: no formula ever feeds on its own result.
import { type JsonRecord, pickFields } from '../../base/json.ts';
import { getCustomAtomicEffects } from '../actions/atomic.ts';
import { amountParam, numberParam, textParam, withinReason } from '../atomic-effects/parameters.ts';
import type { AtomicToolId } from '../atomic-effects/tools.ts';
import { copyCard, restoreFields } from '../card-record.ts';
import { type AtomicView, evaluateCustomAtomicFormula, meetsConditions } from '../field/atomic-conditions.ts';
import type {
  AtomicEffect,
  DuelAction,
  DuelBattle,
  DuelResource,
  HeldCard,
  TransformedField,
} from '../types.ts';

/** A copy with the transforms that hold now; a card that carries none comes back as it is. */
export function ensureCustomAtomicActionTransforms(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource | null,
  battle: DuelBattle,
): HeldCard {
  const effects = getCustomAtomicEffects(action);
  // Here the caller gets the very object it passed in, not a copy, so writing into the result
  // would write into the held card.
  if (!effects.some(({ tool }) => TRANSFORMS.has(tool))) return action;
  const card = untransformedCopy(action);
  // The view holds the copy, not the card passed in, so each condition and formula sees what the
  // effects before it have written.
  const view = { actor, opponent, battle, action: card };
  // Begins empty at every look, or the ids of effects that no longer hold would stay on the card.
  card.customAtomicTransformsApplied = [];
  // The order of the effects matters. From a damage of 10, adding 5 and then multiplying by 2
  // gives 30; the other way round it gives 25.
  for (const effect of effects) {
    const transform = TRANSFORMS.get(effect.tool);
    if (!transform || !meetsConditions(effect, view)) continue;
    transform(card, effect, view);
    card.customAtomicTransformsApplied.push(effect.id);
  }
  return card;
}

/**
 * A written 0 counts as damage and does not fall through to the next place; only a missing value
 * does.
 */
export const damageOf = (card: DuelAction): number => card.effect?.damage ?? card.damage ?? 0;

/** Into a copy of a card: its inner records are replaced, never written into. */
export function writeDamage(card: DuelAction, damage: number): void {
  // Both places get the same number, so a reader of either one agrees with damageOf.
  card.damage = damage;
  card.effect = { ...card.effect, damage };
}

/**
 * Each card field that a transform writes has to stand here. One left out would not be restored,
 * and its changed value would be the starting point of the next look.
 */
const TRANSFORMED_FIELDS: readonly TransformedField[] = [
  'cost',
  'effect',
  'effects',
  'scaling',
  'costCe',
  'ceCost',
  'apCost',
  'damage',
  'block',
  'hitRateModifier',
  'atomicTargeting',
  'type',
  'cardType',
  'accuracy',
  'accuracyProfile',
  'evasionAllowed',
  'atomicResolvePriority',
  'atomicDamagePolicy',
  // Their discount goes with the price, so their mark has to go too.
  'sixEyesRuntime',
];

function untransformedCopy(action: HeldCard): HeldCard {
  // The first look stores the fields as they were, and later looks restore from that store. A card
  // of damage 10 that is doubled shows 20 at the first look and 20 again at the second, not 40.
  const base = action.customAtomicTransformBase;
  return base
    ? restoreFields(action, TRANSFORMED_FIELDS, base)
    : copyCard(action, { customAtomicTransformBase: pickFields(action, TRANSFORMED_FIELDS) });
}

type Transform = (card: HeldCard, effect: AtomicEffect, view: AtomicView) => void;

/**
 * A tool is a transform exactly when it has an entry here; ensureCustomAtomicActionTransforms
 * passes over all others. Each entry writes into the copy it is given and returns nothing.
 */
const TRANSFORMS: ReadonlyMap<string, Transform> = new Map<AtomicToolId, Transform>([
  ['compute_action_value', computeValue],
  ['set_action_mode', setMode],
  [
    'set_targeting',
    (card, { id, params }) => {
      // Replaces the whole record, so of several targeting effects that hold, the last one decides
      // both scope and scale.
      card.atomicTargeting = {
        scope: textParam(params.scope, 'single'),
        damageScale: amountParam(params.damageScale, 1),
        sourceEffectId: id,
      };
    },
  ],
  [
    'set_action_order',
    (card, { params }) => {
      card.atomicResolvePriority = numberParam(params.priority);
    },
  ],
  [
    'set_damage_policy',
    (card, { params }) => {
      card.atomicDamagePolicy = textParam(params.policy);
    },
  ],
]);

function setMode(card: HeldCard, { params }: AtomicEffect): void {
  const type = textParam(params.cardType, 'support');
  // Only an attack gets a hit profile by default; any other type falls back to "none" unless the
  // author names one.
  const profile = textParam(params.accuracyProfile, type === 'attack' ? 'technique_projectile' : 'none');
  const evasionAllowed = params.evasionAllowed === true;
  card.type = type;
  card.cardType = type;
  card.accuracy = { ...card.accuracy, profile, evasionAllowed };
  card.accuracyProfile = profile;
  card.evasionAllowed = evasionAllowed;
  // The damage comes from the parameters alone, so what the card had before is lost even if the
  // mode names none. A formula meant to build on the mode's damage has to stand after it in the
  // list.
  writeDamage(card, amountParam(params.damage));
}

function computeValue(card: HeldCard, { params }: AtomicEffect, view: AtomicView): void {
  const name = textParam(params.field);
  const field = COMPUTED_FIELDS.get(name);
  // A field name without an entry leaves the card as it is.
  if (!field) return;
  const computed = evaluateCustomAtomicFormula(params, view);
  // The formula gives only one operand; the other is the field's present value on the copy, with
  // the changes of earlier effects in it.
  field.write(card, combineWithComputed(params.mode, field.read(card), computed), params);
  // Damage and block share one scaling record, so a final formula for either one neutralises the
  // coefficients of both. A card without scaling gets none.
  if (params.finalFormula === true && (name === 'damage' || name === 'block') && card.scaling)
    card.scaling = { ...card.scaling, ...NEUTRAL_PANEL_SCALING };
}

/** Any other mode sets the value. */
export function combineWithComputed(mode: unknown, current: number, computed: number): number {
  // With "max", a current 8 and a computed 5 give 8; with an unknown mode they give 5. The limit
  // is applied last, whichever mode was taken.
  return withinReason(COMBINATIONS.get(mode)?.(current, computed) ?? computed);
}

const COMBINATIONS = new Map<unknown, (current: number, computed: number) => number>([
  ['multiply', (current, computed) => current * computed],
  ['add', (current, computed) => current + computed],
  ['min', Math.min],
  ['max', Math.max],
]);

/** With these coefficients the fighter's ranks leave the written number as it is. */
const NEUTRAL_PANEL_SCALING = {
  baseDamageMultiplier: 1,
  martialDamagePerRank: 0,
  bodyDamagePerRank: 0,
  techniqueDamagePerRank: 0,
  cursedEnergyDamagePerRank: 0,
  sourceDamageMin: 1,
  sourceDamageMax: 1,
  talentDamagePerRank: 0,
  highCeDamageMultiplier: 1,
  talentBlockPerRank: 0,
};

/**
 * Hides where a card keeps a value. `read` must give a neutral number when the card has none,
 * since the modes calculate with it.
 */
interface ComputedField {
  read(card: HeldCard): number;
  write(card: HeldCard, value: number, params: JsonRecord): void;
}

/**
 * The name comes from the author's parameters. A Map knows only its own entries, while a plain
 * object would also answer to names such as "toString".
 */
const COMPUTED_FIELDS: ReadonlyMap<string, ComputedField> = new Map(
  Object.entries<ComputedField>({
    costCe: {
      // The price can stand in three places, and the first one given is used. `write` fills all
      // three, so that no older price is left behind.
      read: (card) => card.cost?.ce ?? card.ceCost ?? card.costCe ?? 0,
      write(card, ce, params) {
        card.costCe = ce;
        card.ceCost = ce;
        // The two switches have opposite defaults: efficiency touches a computed price only on an
        // explicit true, global modifiers do so unless there is an explicit false.
        card.cost = {
          ...card.cost,
          ce,
          flatCe: ce,
          affectedByEfficiency: params.affectedByEfficiency === true,
          affectedByGlobalModifiers: params.applyGlobalCostModifiers !== false,
        };
      },
    },
    apCost: {
      // Unlike the other price, the card's own field goes before the one in its cost record.
      read: (card) => card.apCost ?? card.cost?.ap ?? 0,
      write(card, ap) {
        card.apCost = ap;
        card.cost = { ...card.cost, ap };
      },
    },
    damage: { read: damageOf, write: writeDamage },
    block: {
      read: (card) => card.effect?.block ?? card.block ?? 0,
      write(card, block) {
        card.block = block;
        card.effect = { ...card.effect, block };
      },
    },
    evasionBonus: {
      // Lies in `effects`, a different record from the `effect` that holds damage and block. A
      // missing bonus is 0, so multiplying leaves it at 0 and only the other modes can raise it.
      read: (card) => card.effects?.evasionBonus ?? 0,
      write(card, evasionBonus) {
        card.effects = { ...card.effects, evasionBonus };
      },
    },
    hitRateModifier: {
      read: (card) => card.hitRateModifier ?? 0,
      write(card, modifier) {
        card.hitRateModifier = modifier;
      },
    },
    incomingHpScale: {
      // A missing scale reads as 1, so multiplying by 0.5 gives 0.5; from 0 the product would stay
      // 0.
      read: (card) => card.effects?.incomingHpScale ?? 1,
      write(card, incomingHpScale) {
        card.effects = { ...card.effects, incomingHpScale };
      },
    },
  }),
);
