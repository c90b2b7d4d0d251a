// A battle card lists small operations; settlement reads one flat record of effects. This turns the one into the
// other. Players write such cards too, so operations are read with care, and unknown ones are passed over.

import { isRecord, type JsonRecord, listOf, recordOf, recordsOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { numberParam } from '../atomic-effects/parameters.ts';
import { authoredText, isSafeKey } from '../authored.ts';
import { BATTLE_STATUS_NUMBERS } from '../battle-cards/format.ts';
import type { BattleCardOperation } from '../battle-cards/types.ts';
import type { DirectBattleCardDefinition, DuelEffects, DuelStatusEffect } from '../types.ts';
import { applyDirectBattleEffectScale, type DirectCardActionPatch } from './scale-stages.ts';

/**
 * Settlement gets the effects, while actionPatch collects what the scale operations want changed
 * on the action itself. The operations are the card's own entries, HP prices included.
 */
export interface DirectCardEffectRuntime {
  effects: DuelEffects;
  actionPatch: DirectCardActionPatch;
  operations: BattleCardOperation[];
  /** Its prices in HP, as the atomic effects that pay them. */
  reusableAtomicEffects: JsonRecord[];
}

/** Throws for a card that purifies without being the angel's. */
export function buildDirectBattleRuntimeEffects(card: DirectBattleCardDefinition): DirectCardEffectRuntime {
  const { special } = card.effect;
  const operations = [...listOf(card.effect.effects)];
  // The card's own numbers are the starting point, and operations add to them. The copy is
  // shallow: maps and lists inside are still the card's, so the functions below replace them with
  // new ones and never push into them.
  const mapping: Mapping = { card, effects: { ...card.effect }, actionPatch: {} };
  const reusableAtomicEffects: JsonRecord[] = [];

  if (isDeclaredDefense(card)) mapping.effects.blockToIncomingScale = true;
  for (const entry of recordsOf(special?.atomicEffects))
    mapAuthoredAtomicCompatibilityOperation(mapping, entry);
  // The place is the position in the written list, counted before anything is passed over.
  for (const [place, operation] of operations.map(recordOf).entries()) {
    // An own HP price becomes an atomic effect and leaves no trace in the flat effects. One aimed
    // at the opponent goes on to the mapper, where no resource table knows it, and so does
    // nothing.
    if (isOwnHpCost(operation)) reusableAtomicEffects.push(migrateHpCost(card, operation, place));
    else mapDirectEffectOperation(mapping, operation);
  }
  // Written effects come last and replace, they do not add: if the operations bring stabilityDelta
  // to 8 and special.effects says 5, the result is 5.
  const effects = isRecord(special?.effects) ? { ...mapping.effects, ...special.effects } : mapping.effects;
  return { effects, actionPatch: mapping.actionPatch, operations, reusableAtomicEffects };
}

export interface Mapping {
  card: DirectBattleCardDefinition;
  effects: DuelEffects;
  actionPatch: DirectCardActionPatch;
}

type Operation = Readonly<JsonRecord>;

function mapDirectEffectOperation(mapping: Mapping, operation: Operation): void {
  // There is no default case, so an operation with another op changes nothing and raises no error.
  switch (operation.op) {
    case 'addStatus':
      addStatus(mapping, operation);
      break;
    case 'modifyWeight':
      modifyWeight(mapping, operation);
      break;
    case 'modifyScale':
      applyDirectBattleEffectScale(mapping.effects, mapping.actionPatch, operation);
      break;
    case 'modifyResource':
      modifyResource(mapping, operation);
      break;
    case 'unlockCard':
      raiseFlag(mapping, operation.sourceField);
      grantWithSummon(mapping, listOf(operation.cardIds));
      break;
  }
}

/** These four tools act here and nowhere else, and their triggers and conditions have no say in it. */
export function mapAuthoredAtomicCompatibilityOperation(
  mapping: Mapping,
  { tool, target, params }: Operation,
): void {
  // The entry's own target is written last and overrides one inside params, even when the entry
  // has none; the effect then falls to the player's side.
  const operation: Operation = { ...recordOf(params), target };
  switch (tool) {
    case 'modify_scale':
      applyDirectBattleEffectScale(mapping.effects, mapping.actionPatch, operation);
      break;
    case 'modify_weight':
      modifyWeight(mapping, operation);
      break;
    case 'adjust_action_resource':
      // Only the shorter table is open to this tool, so "stability" or "ce" has no effect here.
      // The number is read from amount, not from delta or value.
      addToResource(mapping, ACTION_RESOURCES, operation, numberParam(operation.amount));
      break;
    case 'unlock_card_pool':
      unlockCardPool(mapping, operation);
      break;
  }
}

function addStatus({ effects }: Mapping, operation: Operation): void {
  const written = operation.status;
  if (!isRecord(written)) return;
  const status: DuelStatusEffect = {
    id: authoredText(written.id) || authoredText(operation.statusId) || 'directCardStatus',
    rounds: Math.max(1, numberParam(written.rounds) || numberParam(operation.duration)),
  };
  if (written.label) status.label = authoredText(written.label);
  // A factor of null is none, not 0.
  for (const key of BATTLE_STATUS_NUMBERS) {
    // NaN as the fallback tells an unreadable number from a written 0, which is a real value and
    // is kept.
    const number = numberParam(written[key], Number.NaN);
    if (!Number.isNaN(number)) status[key] = number;
  }
  const list = aimsAtOpponent(operation) ? 'opponentStatuses' : 'selfStatuses';
  // Builds a new list, since the present one may still belong to the card.
  effects[list] = [...(effects[list] ?? []), status];
}

function modifyWeight({ effects }: Mapping, operation: Operation): void {
  const family = authoredText(operation.family);
  // The family becomes a property name, so a name that isSafeKey refuses drops the whole change.
  if (!isSafeKey(family)) return;
  const map = aimsAtOpponent(operation) ? 'opponentWeightDeltas' : 'weightDeltas';
  // Repeated changes to one family add up: 2 and then 3 give 5. The present value is read with
  // numberParam too, as it may come straight from the written card.
  effects[map] = {
    ...effects[map],
    [family]: numberParam(effects[map]?.[family]) + numberParam(operation.delta),
  };
}

/**
 * Keeps only the effect keys that hold numbers, optional ones included, so that a table naming a
 * flag or a list does not compile.
 */
type NumberKey = {
  [Key in keyof DuelEffects]-?: Required<DuelEffects>[Key] extends number ? Key : never;
}[keyof DuelEffects];

/** Where an amount of the resource is added: for the player, and for the opponent where it can aim there. */
type Resources = ReadonlyMap<unknown, readonly [own: NumberKey, opponent?: NumberKey]>;

/**
 * The pressures and the gauge use one field for both sides, so the target makes no difference to
 * them. The two caps have no opponent field, and aimed there they are dropped.
 */
const ACTION_RESOURCES: Resources = new Map([
  ['incomingHpReductionCap', ['incomingHpReductionCap']],
  ['incomingHpReductionCapFromBloodHpCost', ['incomingHpReductionCapFromBloodHpCostMultiplier']],
  ['evidencePressure', ['evidencePressureDelta', 'evidencePressureDelta']],
  ['defensePressure', ['defensePressureDelta', 'defensePressureDelta']],
  ['jackpotGauge', ['jackpotGaugeDelta', 'jackpotGaugeDelta']],
]);

const RESOURCES: Resources = new Map([
  ...ACTION_RESOURCES,
  ['stability', ['stabilityDelta', 'opponentStabilityDelta']],
  ['domainLoad', ['domainLoadDelta', 'opponentDomainLoadDelta']],
  ['ce', ['selfCeRestoreFlat']],
]);

function modifyResource(mapping: Mapping, operation: Operation): void {
  const amount = amountOf(operation);
  // Cursed energy is written to a restoring field, so an amount of 0 or less is left out. Other
  // resources may go down: a stability of -5 is added as it is.
  if (operation.resource === 'angelPurification') purify(mapping, operation, amount);
  else if (operation.resource !== 'ce' || amount > 0) addToResource(mapping, RESOURCES, operation, amount);
}

function addToResource(
  { effects }: Mapping,
  resources: Resources,
  operation: Operation,
  amount: number,
): void {
  // An unknown resource and a side without a field both end in undefined, and nothing is written.
  const key = resources.get(operation.resource)?.[aimsAtOpponent(operation) ? 1 : 0];
  if (key) effects[key] = (effects[key] ?? 0) + amount;
}

function purify({ card, effects }: Mapping, operation: Operation, delta: number): void {
  const tags = [...(card.tags ?? []), ...(card.matchTags ?? [])];
  // The whole tag must match, in either list and in any case. The check comes before the write and
  // ignores the amount, so even a delta of 0 throws and ends the build of the card.
  if (!tags.some((tag) => /^(?:angel_technique|tormiden_ladder)$/i.test(tag)))
    throw new Error(`非天使术式卡牌禁止写入净化层数：${card.id || 'unknown-card'}`);
  const list = aimsAtOpponent(operation) ? 'opponentCounterOperations' : 'selfCounterOperations';
  // The limits from PURIFICATION only travel along with the operation; the delta is not held to
  // them here.
  effects[list] = [...(effects[list] ?? []), { ...PURIFICATION, delta }];
}

const PURIFICATION = {
  namespace: 'angel_extinguishment',
  counterId: 'purification',
  label: '净化层数',
  min: 0,
  max: 5,
  format: 'number',
};

/** "effects.ysmeerArsenalFreeUse" sets the effect of that name. */
function raiseFlag({ effects }: Mapping, path: unknown): void {
  // Takes the last part that is not empty, so a path with a trailing dot still finds its name.
  // Without any path the flag is empty text.
  const flag = authoredText(path).split('.').findLast(Boolean) ?? '';
  if (isSafeKey(flag)) Object.assign(effects, { [flag]: true });
}

function unlockCardPool(mapping: Mapping, { cardIds, pool, freeUse }: Operation): void {
  // Accepts a list or one text with commas. In "a, b" the space is trimmed by grantWithSummon.
  grantWithSummon(mapping, Array.isArray(cardIds) ? cardIds : authoredText(cardIds).split(','));
  if (pool !== 'specialHand') return;
  mapping.effects.ysmeerArsenalNextTurnSpecialHand = true;
  // Only a literal true makes the cards free. Anything else writes false, even over a true set
  // earlier.
  mapping.effects.ysmeerArsenalFreeUse = freeUse === true;
}

function grantWithSummon({ card, effects }: Mapping, written: readonly unknown[]): void {
  const ids = written.map((id) => authoredText(id).trim()).filter(Boolean);
  // Ids on a card that summons no unit are dropped. Otherwise they join those already granted,
  // each once.
  if (card.summon?.unitId && ids.length > 0)
    effects.grantHandCardsOnSummon = distinct([...(effects.grantHandCardsOnSummon ?? []), ...ids]);
}

function isOwnHpCost(operation: Operation): boolean {
  return operation.op === 'modifyResource' && operation.resource === 'hpCost' && !aimsAtOpponent(operation);
}

/**
 * The amount and the ratio cannot fall below 0, so a negative price does not turn into healing.
 * The cost is nonlethal unless the operation says exactly false.
 */
function migrateHpCost(card: DirectBattleCardDefinition, operation: Operation, place: number): JsonRecord {
  return {
    id: `legacy-hp-cost-${card.id || card.cardId || place}`,
    tool: 'pay_hp_cost',
    timing: 'pre-damage',
    target: 'self',
    params: {
      amount: Math.max(0, amountOf(operation)),
      ratio: Math.max(0, numberParam(operation.ratio)),
      nonlethal: operation.nonlethal !== false,
    },
  };
}

/** An attack keeps its block for its own mechanics, and a summon's is its unit's. */
function isDeclaredDefense({
  type,
  cardType,
  tags = [],
  effect,
  summon,
}: DirectBattleCardDefinition): boolean {
  const isDeclared =
    (type || cardType)?.toLowerCase() === 'defense' ||
    tags.some((tag) => /^(?:defense|防御|guard)$/i.test(tag));
  // The block must be above 0, so a defense card without one does not get blockToIncomingScale
  // from here.
  return isDeclared && (effect.block ?? 0) > 0 && !summon?.unitId;
}

function amountOf({ delta, value }: Operation): number {
  // A delta wins whenever it is present, even as 0: delta 0 with value 5 reads as 0. Only a
  // missing or null delta gives way to the value.
  return numberParam(delta ?? value);
}

function aimsAtOpponent({ target }: Operation): boolean {
  // Any other target, or none, means the player's own side.
  return target === 'opponent';
}
