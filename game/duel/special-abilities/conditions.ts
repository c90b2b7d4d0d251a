// The tests that an ability's `when` can ask for.

import { isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { readCounter } from '../counters/state.ts';
import { DUEL_SIDES, type DuelAction, type DuelResource } from '../types.ts';
import type { SpecialEntryContext } from './types.ts';
import { actingSide, readPath, sideOf } from './values.ts';

/** `value` is what the document writes behind the condition's key. */
type Test = (value: unknown, context: SpecialEntryContext) => boolean;

/**
 * In the order in which a condition's keys are tried: the first that counts decides, and the others of the same
 * record are ignored. A key counts when its value is truthy, or, marked "present", whenever it stands there.
 */
const rules: readonly (readonly [key: string, test: Test, counts?: 'present'])[] = [
  ['always', () => true],
  ['hasPlayedThisTurn', hasPlayed],
  ['actorHasStatus', (id, { actor }) => hasStatus(actor, id)],
  ['actorMissingStatus', (id, { actor }) => !hasStatus(actor, id)],
  ['opponentHasStatus', (id, { opponent }) => hasStatus(opponent, id)],
  ['opponentMissingStatus', (id, { opponent }) => !hasStatus(opponent, id)],
  ['cardId', (id, { card, action }) => isCalled(card ?? action, id)],
  ['evasionProfile', (part, context) => evasionProfileOf(context).includes(String(part))],
  ['evasionProfileNot', (part, context) => !evasionProfileOf(context).includes(String(part))],
  ['actionDomainSpecific', whether(isDomainSpecific), 'present'],
  ['cardTag', (tag, { card, action }) => hasAnyTag(card ?? action, [tag])],
  ['cardTagIn', (tags, { card, action }) => hasAnyTag(card ?? action, listOf(tags))],
  ['opponentCardTag', (tag, context) => hasAnyTag(context.opponentCard ?? context.opponentAction, [tag])],
  ['cardRequirementEquals', meetsRequirement],
  ['actionEffectTruthy', hasEffect],
  [
    'actionRequiresInnateTechnique',
    (_, { action }) => Boolean(action?.requiresInnateTechnique || action?.techniqueFeatureHand),
  ],
  [
    'actionRequiresCursedTool',
    (_, { action, card }) => Boolean(action?.requiresCursedTool || card?.requiresCursedTool),
  ],
  ['counterAtLeast', (asked, context) => counterOf(asked, context) >= toNumber(recordOf(asked).value)],
  ['counterAtMost', (asked, context) => counterOf(asked, context) <= toNumber(recordOf(asked).value)],
  ['counterLockUntilAtLeast', isLockedUntil],
  ['battlePathEquals', isAtBattlePath],
  ['subPhaseType', (type, context) => isSameText(subPhaseOf(context).type, type)],
  ['subPhaseResolved', whether(isSubPhaseResolved), 'present'],
  ['subPhaseNotResolved', whether((context) => !isSubPhaseResolved(context)), 'present'],
  ['subPhaseJackpotReady', whether((context) => Boolean(subPhaseOf(context).jackpotReady)), 'present'],
  ['subPhaseJackpotGaugeGe', (least, context) => jackpotGauge(context) >= toNumber(least)],
  ['subPhaseJackpotGaugeLt', (limit, context) => jackpotGauge(context) < toNumber(limit)],
  ['blackBirdEffect', (effect, context) => isSameText(blackBirdEffect(context), effect)],
  ['blackBirdEffectNot', (effect, context) => !isSameText(blackBirdEffect(context), effect)],
  [
    'starRageEffect',
    (effect, { card, action }) => isSameText(card?.starRageEffect ?? action?.starRageEffect, effect),
  ],
  ['starRageMassGe', (least, context) => virtualMass(context) >= toNumber(least)],
  ['starRageMassLt', (limit, context) => virtualMass(context) < toNumber(limit)],
  ['actorResourceGe', (asked, context) => resourceOf(asked, context) >= toNumber(recordOf(asked).value)],
  ['actorResourceLt', (asked, context) => resourceOf(asked, context) < toNumber(recordOf(asked).value)],
  [
    'hasBlackBirdSpec',
    whether(({ card, action }) => Boolean(card?.blackBirdSpec || action?.blackBirdSpec)),
    'present',
  ],
  ['hasStarRageSpec', whether(hasStarRageSpec), 'present'],
];

/**
 * Derived from the rules, so a new rule's key is known here without a second list to keep up.
 */
export const SPECIAL_CONDITION_KEYS: ReadonlySet<string> = new Set(rules.map(([key]) => key));

/**
 * A condition already bound to its test and its written value, so that it can be asked again with
 * another context.
 */
export type ReadCondition = (context: SpecialEntryContext) => boolean;

/** The one test that a condition record stands for. A record without any fails when it is asked. */
export function readCondition(condition: unknown): ReadCondition {
  // A condition that is no record, such as a missing one, holds in every context.
  if (!isRecord(condition)) return () => true;
  // `{ cardTag: 'b', cardId: 'a' }` tests only the id, because the order of the rules decides and
  // not that of the record. `{ subPhaseResolved: false }` finds its rule by mere presence.
  const rule = rules.find(([key, , counts]) =>
    counts === 'present' ? Object.hasOwn(condition, key) : Boolean(condition[key]),
  );
  if (!rule)
    return () => {
      // A known key with a falsy value ends here too: `{ cardId: '' }` counts for no rule.
      throw new Error(`unknown special condition ${Object.keys(condition).join(',')}`);
    };
  const [key, test] = rule;
  // Taken once, at reading: putting another value into the record later does not change the
  // returned test.
  const value = condition[key];
  return (context) => test(value, context);
}

/** For yes-or-no questions whose answer the document writes behind the key. */
function whether(question: (context: SpecialEntryContext) => boolean): Test {
  // With false written, the test holds when the answer is no. That is why the rules built on this
  // are marked "present": by truthiness, a written false would never select them.
  return (expected, context) => question(context) === Boolean(expected);
}

/**
 * A card that is only selected counts as much as one already played, and a missing list counts as
 * empty.
 */
function hasPlayed(id: unknown, { playedCardIds, selectedCardIds }: SpecialEntryContext): boolean {
  return [playedCardIds, selectedCardIds].some((ids) => ids?.some((played) => isSameText(played, id)));
}

/** In a hand a battle card goes by its action's id, and keeps its own as `cardId`. */
function isCalled(card: DuelAction | undefined, id: unknown): boolean {
  return isSameText(card?.id, id) || isSameText(card?.cardId, id);
}

function hasStatus(fighter: DuelResource | undefined, id: unknown): boolean {
  const wanted = toSafeText(id);
  // No fighter means no status, so the two "missing" conditions hold for an absent one.
  return fighter?.statusEffects.some((status) => status.id === wanted) ?? false;
}

function evasionProfileOf(context: SpecialEntryContext): string {
  const { action, card, evasion } = context;
  // The first answer is kept on the context, even an empty one, so later conditions asked with the
  // same context see that profile whatever has changed since. An empty profile on the action gives
  // way to the card's, and that to the one of the evasion.
  context.evasionProfile ??= toSafeText(
    recordOf(action).evasionProfile || recordOf(card).evasionProfile || recordOf(evasion).profile,
  );
  return context.evasionProfile;
}

function isDomainSpecific({ action, card }: SpecialEntryContext): boolean {
  // A card that opens a domain counts even without the mark.
  return Boolean(action?.domainSpecific || card?.domainSpecific || action?.effects?.activateDomain);
}

function hasAnyTag(card: DuelAction | undefined, tags: readonly unknown[]): boolean {
  // Case is ignored on both sides, and one match in either of the card's lists is enough. An empty
  // list of wanted tags matches no card.
  const wanted = tags.map((tag) => toSafeText(tag).toLowerCase());
  return [card?.tags, card?.matchTags].some((own) => own?.some((tag) => wanted.includes(tag.toLowerCase())));
}

function meetsRequirement(asked: unknown, { card, action }: SpecialEntryContext): boolean {
  // A bare key is short for a value of true: `'x'` asks the same as `{ key: 'x', value: true }`.
  const { key, value } = isRecord(asked) ? asked : { key: asked, value: true };
  const name = toSafeText(key);
  // The action is asked only where the card has null or nothing under that name, so a false on the
  // card stands. The comparison is strict: a requirement of 1 does not meet true.
  return (recordOf(card?.requirements)[name] ?? recordOf(action?.requirements)[name]) === value;
}

function hasEffect(asked: unknown, { card, action }: SpecialEntryContext): boolean {
  const name = toSafeText(isRecord(asked) ? asked.key : asked);
  // Here the action goes before the card, and a 0 or false in its effects is not overruled by the
  // card's.
  return Boolean(recordOf(action?.effects)[name] ?? recordOf(card?.effects)[name]);
}

function counterOf(asked: unknown, context: SpecialEntryContext): number {
  const { namespace, counterId, target, initial } = recordOf(asked);
  const side = sideOf(target, context);
  const id = toSafeText(counterId);
  // `initial` matters only with a namespace. Without one, the value comes straight from the
  // battle's special counters for that side.
  if (namespace)
    return readCounter(context.battle, side, toSafeText(namespace), id, { initial: toNumber(initial) });
  return toNumber(context.battle.special?.counters[side]?.[id]?.value);
}

function isLockedUntil(asked: unknown, context: SpecialEntryContext): boolean {
  // The defaults let a document write the value alone: `{ value: 5 }` asks about the projection
  // lock, and holds at 5 or above but not at 4.
  const {
    namespace = 'projection_sorcery',
    counterId = 'projectionFrameLockUntil',
    target,
    value,
  } = recordOf(asked);
  const side = sideOf(target, context);
  return readCounter(context.battle, side, toSafeText(namespace), toSafeText(counterId)) >= toNumber(value);
}

function isAtBattlePath(asked: unknown, { battle }: SpecialEntryContext): boolean {
  const { path, value } = recordOf(asked);
  // Strict, unlike the comparisons by text: a number in the battle does not equal the same digits
  // written as a string.
  return readPath(battle, toSafeText(path)) === value;
}

/**
 * The sub-phase that is put under these rules. The trial or jackpot that a domain opens is `domainSubPhase` and not
 * meant: its owner may force a claim too early and pays for it.
 */
function subPhaseOf({ battle }: SpecialEntryContext): JsonRecord {
  return recordOf(recordOf(battle).duelSubPhase);
}

function isSubPhaseResolved(context: SpecialEntryContext): boolean {
  const { jackpotResolved, trialResolved } = subPhaseOf(context);
  // Either flag is enough, and a sub-phase with neither counts as unresolved.
  return Boolean(jackpotResolved || trialResolved);
}

function jackpotGauge(context: SpecialEntryContext): number {
  // The gauge belongs to the owner of the sub-phase, whoever is acting. The acting side stands in
  // only when the owner is not one of the two sides.
  const owner = memberOf(DUEL_SIDES, subPhaseOf(context).owner) ?? actingSide(context);
  return readCounter(context.battle, owner, 'zandrovel', 'jackpot_gauge', { initial: 0 });
}

function blackBirdEffect({ card, action }: SpecialEntryContext): unknown {
  // The spec is chosen as a whole: if the card has one without an effect, the action's is not
  // consulted.
  return (card?.blackBirdSpec ?? action?.blackBirdSpec)?.effect;
}

/** A copy does without the stock, so it always has enough. */
function virtualMass(context: SpecialEntryContext): number {
  // Infinity passes `starRageMassGe` and fails `starRageMassLt` for any finite number asked. Only
  // the mark on the action counts, not one on the card.
  if (context.action?.ysmeerArsenalCopiedSpecialResourceBypass) return Number.POSITIVE_INFINITY;
  return readCounter(context.battle, actingSide(context), 'star_rage', 'virtual_mass');
}

function hasStarRageSpec({ card, action }: SpecialEntryContext): boolean {
  // The tag must match exactly and stand in the card's `tags`. Unlike in hasAnyTag, neither case
  // nor `matchTags` is considered.
  return Boolean(card?.starRageEffect || action?.starRageEffect || card?.tags?.includes('star_rage'));
}

function resourceOf(asked: unknown, context: SpecialEntryContext): number {
  // `state` names a field of the battle that is split by side, and `key` a number within the
  // acting side's part. The condition has no target, so the opponent's part cannot be asked for.
  // With 3 stored and 3 asked, `actorResourceGe` holds and `actorResourceLt` does not.
  const { state, key = 'value' } = recordOf(asked);
  const sides = recordOf(recordOf(context.battle)[toSafeText(state)]);
  return toNumber(recordOf(sides[actingSide(context)])[toSafeText(key)]);
}

function isSameText(found: unknown, wanted: unknown): boolean {
  // Values of different types match when they read the same as text.
  return found === wanted || toSafeText(found) === toSafeText(wanted);
}
