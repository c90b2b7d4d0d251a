// The hand cards of a stored character: as its editor lists them, and as canonical cards.
import type { CardV3Record } from '../authoring/character/types.ts';
import { copyJson, isRecord, type JsonRecord, listOf, recordFor, recordOf, recordsOf } from '../base/json.ts';
import { toNumber } from '../base/numbers.ts';
import type { AuthoringRules } from './canonical.ts';
import { firstText, trimmedText, wholeNumber } from './fields.ts';

type Hand = Readonly<JsonRecord>;

const HAND_RESOURCES = ['stability', 'domainLoad'] as const;
export type HandResource = (typeof HAND_RESOURCES)[number];

/** Copies of the hands in the present list and the two older ones, each hand once. */
export function getLoginCardEditableHands(card: Readonly<JsonRecord>): JsonRecord[] {
  const listed = [card.customHandCards, card.specialHandCards, card.specialHands].flatMap((list) =>
    listOf(list),
  );
  const hands = new Map<string, JsonRecord>();
  for (const hand of recordsOf(listed.map((entry) => entry || {}))) {
    const identity = identityOf(hand);
    if (!hands.has(identity)) hands.set(identity, copyJson(hand));
  }
  return [...hands.values()];
}

export function buildLoginCardCanonicalHand(
  hand: Hand,
  index: number,
  characterId: string,
  { normalizeCardV3 }: Pick<AuthoringRules, 'normalizeCardV3'>,
): CardV3Record {
  const place = { characterId, index };
  const base = normalizeCardV3(hand.canonicalCard || { ...hand, effects: hand.effectTools }, place);
  const id = firstText(hand.id, base.id);
  const cost = recordOf(hand.cost);
  const effect = recordOf(hand.effect);
  const ce = (isRecord(cost.ce) ? cost.ce.value : cost.ce) ?? cost.flatCe ?? hand.ceCost;
  const damage = effect.damage ?? (isRecord(hand.damage) ? undefined : hand.damage);
  let effects = Array.isArray(hand.effectTools) ? recordsOf(hand.effectTools) : recordsOf(base.effects);
  for (const resource of HAND_RESOURCES) {
    const amount = readHandResourceChange(hand, resource);
    // A number that nobody changed stands for its effects as they are, however many there are.
    if (amount !== firstAdjustment(effects, resource))
      effects = syncLoginCardCanonicalResourceEffect(effects, resource, amount, id);
  }
  const given = listOf(hand.specialHandTags);
  const edited = {
    ...base,
    id,
    // An older page has added its character's. They would stay when he learns another technique.
    tags: base.tags.filter((tag) => !given.includes(tag)),
    name: firstText(hand.name, hand.label, base.name),
    cardType: firstText(hand.cardType, hand.type, base.cardType),
    risk: firstText(hand.risk, base.risk),
    cost: { ...base.cost, ce: { mode: 'flat', value: wholeNumber(ce ?? base.cost.ce.value) } },
    power: {
      attack: wholeNumber(damage ?? base.power.attack),
      defense: wholeNumber(effect.block ?? hand.block ?? base.power.defense),
    },
    text: { summary: trimmedText(hand.effectSummary, hand.summary, hand.description, base.text.summary) },
    effects,
  };
  return normalizeCardV3(edited, place);
}

/** The number that the hand prints; where it prints none, that of its effect. An editor's field is filled with it. */
export function readHandResourceChange(hand: Hand, resource: HandResource): number {
  const delta = `${resource}Delta`;
  const printed = recordOf(hand.effect)[resource] ?? recordOf(hand.effects)[delta] ?? hand[delta];
  return toNumber(printed ?? firstAdjustment(effectsOf(hand), resource));
}

/** A designed card prints 0, whatever its effects do. Here it prints what they do. */
export function printHandEffects(hand: Hand): JsonRecord {
  const effects = effectsOf(hand);
  const changed = HAND_RESOURCES.filter((resource) => effects.some((effect) => adjusts(effect, resource)));
  if (changed.length === 0) return hand;
  const printed = recordFor(changed, (resource) => firstAdjustment(effects, resource));
  return { ...hand, effect: { ...recordOf(hand.effect), ...printed } };
}

const effectsOf = ({ effectTools, canonicalCard }: Hand): readonly JsonRecord[] =>
  recordsOf(Array.isArray(effectTools) ? effectTools : recordOf(canonicalCard).effects);

/** A new list with exactly one effect that changes the resource by the amount, or none for 0. */
function syncLoginCardCanonicalResourceEffect(
  effects: readonly JsonRecord[],
  resource: HandResource,
  amount: number,
  cardId: string,
): JsonRecord[] {
  const others = effects.filter((effect) => !adjusts(effect, resource));
  if (!amount) return others;
  const place = effects.findIndex((effect) => adjusts(effect, resource));
  const first = effects[place] ?? {
    id: `${cardId || 'login-card'}-${resource}`,
    tool: 'adjust_resource',
    target: 'self',
  };
  const own = recordOf(first.params);
  const params = { ...own, resource, amount, basis: own.basis || 'flat', ratio: toNumber(own.ratio) };
  others.splice(place < 0 ? others.length : place, 0, { ...first, params });
  return others;
}

const adjusts = (effect: Hand, resource: HandResource): boolean =>
  effect.tool === 'adjust_resource' && recordOf(effect.params).resource === resource;

function firstAdjustment(effects: readonly Hand[], resource: HandResource): number {
  return toNumber(recordOf(effects.find((effect) => adjusts(effect, resource))?.params).amount);
}

function identityOf(hand: Hand): string {
  const cost = recordOf(hand.cost);
  const effect = recordOf(hand.effect);
  return [
    trimmedText(hand.id, hand.actionId),
    trimmedText(hand.name, hand.label),
    trimmedText(hand.cardType, hand.type),
    trimmedText(hand.effectSummary, hand.summary, hand.description),
    trimmedText(cost.ce ?? cost.flatCe ?? hand.ceCost),
    trimmedText(effect.damage ?? hand.damage),
    trimmedText(effect.block ?? hand.block),
  ].join('\n');
}
