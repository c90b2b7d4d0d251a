// Whether a character may play ranked: an official one always, a player's own when it keeps within its budget.
import { normalizeCardV3 } from '../../game/authoring/character/card.ts';
import { migrateLegacyCustomCharacter } from '../../game/authoring/character/character.ts';
import type { CardV3Record } from '../../game/authoring/character/types.ts';
import { validateCardV3, validateCustomCharacter } from '../../game/authoring/character/validation.ts';
import { DRAFT_CARD_LIMITS } from '../../game/authoring/drafts/limits.ts';
import { checkCardCount } from '../../game/authoring/pool-card/build.ts';
import {
  readAccuracyProfile,
  toCanonicalHandCard,
  toPlayedHandCard,
} from '../../game/authoring/pool-card/hand-forms.ts';
import { normalizeCustomDuelDirectHandCardShape } from '../../game/authoring/pool-card/hand-shape.ts';
import { normalizeCustomDuelHandCardsForCharacter } from '../../game/authoring/pool-card/own-hand.ts';
import { type JsonRecord, pickFields, recordsOf } from '../../game/base/json.ts';
import { oncePerRecord } from '../../game/base/remember.ts';
import { has } from '../../game/character/constitutions.ts';
import { getAtomicEffectsOf } from '../../game/duel/actions/atomic.ts';
import { aimPreparingEffect } from '../../game/duel/actions/preparing-tools.ts';
import { getBattleRuntimeActionCostCe } from '../../game/duel/actions/price.ts';
import { amountParam } from '../../game/duel/atomic-effects/parameters.ts';
import { readDomainScript } from '../../game/duel/battle-cards/domain-script.ts';
import { isCursedTechniqueAction } from '../../game/duel/constitutions/actions.ts';
import { getScriptDamage } from '../../game/duel/domain-opening/script.ts';
import { readDuelCharacterCard } from '../../game/duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../game/duel/fighters/evaluation/evaluate.ts';
import { normalizeLoginCardCharacterForPool } from '../../game/duel/fighters/pool/login-cards.ts';
import { buildCustomDuelSpecialActions } from '../../game/duel/pool/custom-cards.ts';
import { deriveDuelResourcesFromProfile } from '../../game/duel/resources/derivation.ts';
import type { DuelAction, DuelCharacterCard } from '../../game/duel/types.ts';
import { firstText } from '../../game/login-card/fields.ts';
import roster from '../../site/public/data/character-cards-v0.1.json' with { type: 'json' };
import { ensureDuelDocuments } from '../duel-documents.ts';
import { Refusal } from '../http.ts';
import { type Author, asPrinted } from './printed-worth.ts';
import type { PowerAssessment } from './store.ts';

const PLAYED_FIELDS = [
  'characterId',
  'displayName',
  'visibleGrade',
  'baseStats',
  'techniqueName',
  'techniqueText',
  'techniquePower',
  'domainProfile',
  'domainScript',
  'innateTraits',
  'loadout',
  'summons',
];

export const OFFICIAL_ASSESSMENT: PowerAssessment = { rankedAllowed: true, reason: '官方角色可直接参赛。' };

export const findOfficialName = (id: string | undefined): string | undefined =>
  roster.cards.find(({ characterId }) => characterId === id)?.name;

/** In characters of JSON: the fullest hand card that the workbench can make, and all that a character has besides. */
const LARGEST_HAND_CARD = 25_000;
const LARGEST_PERSON = 40_000;

/** Before a character is read: else one request of a stranger could hold up everybody's battle. */
export function requireBearable(card: Readonly<JsonRecord>): void {
  if (isTooLarge(card)) throw new Refusal(422, 'CHARACTER_TOO_LARGE', '这个角色的数据过大，无法出战。');
}

const isTooLarge = oncePerRecord((card: Readonly<JsonRecord>): boolean => {
  // The workbench's own records tell it all twice more, and no duel reads them.
  const {
    canonicalV3: _record,
    canonicalSnapshot: _sealed,
    canonicalValidation: _verdict,
    customHandCards,
    ...person
  } = card;
  const weigh = (part: object): number => JSON.stringify(part).length;
  return (
    weigh(person) > LARGEST_PERSON ||
    recordsOf(customHandCards).some((each) => weigh(each) > LARGEST_HAND_CARD)
  );
});

/** Judges what a duel would play. The card's canonical record and its own verdict could say anything. */
export function assessCharacter(card: Readonly<JsonRecord>): PowerAssessment {
  const tooMany = checkCardCount(recordsOf(card.customHandCards).length);
  // Of hundreds of thousands none is read.
  const [fault] = tooMany.length > 0 ? tooMany : findFaults(card);
  if (fault) return { rankedAllowed: false, reason: `该角色未通过战力评估：${fault.message}。` };
  return { rankedAllowed: true, reason: '已通过战力评估。' };
}

function findFaults(card: Readonly<JsonRecord>): { message: string }[] {
  ensureDuelDocuments();
  const cards = creditPrices(card);
  const played = migrateLegacyCustomCharacter({ ...pickFields(card, PLAYED_FIELDS), cards });
  const author = authorOf(card, played.cards);
  const priced = { ...played, cards: asPrinted(played.cards, author) };
  const [opening] = asPrinted([openingOf(card)], author);
  return [
    ...[played, priced].flatMap((each) => validateCustomCharacter(each, { requireCards: false }).errors),
    ...validateCardV3(opening).errors.map(({ message }) => ({ message: `领域展开的${message}` })),
  ];
}

/** As it fights, with its ranks and hand cards as they were judged. What else was written there was not paid for. */
export function asAssessed(card: Readonly<JsonRecord>, characterId: string, now: number): DuelCharacterCard {
  // A designed blow is known by how it hits alone, and a body without cursed energy has no other cards.
  const keepsBlows = has(card, 'physical_heavenly_restriction');
  const played = recordsOf(card.customHandCards).map((written) => ({
    ...toPlayedHandCard(validateCardV3(toCanonicalHandCard(written))),
    ...(keepsBlows && readAccuracyProfile(written) === 'melee' && { accuracyProfile: 'melee' }),
  }));
  const judged = {
    ...card,
    baseStats: migrateLegacyCustomCharacter({ baseStats: card.baseStats }).stats,
    customHandCards: normalizeCustomDuelHandCardsForCharacter(played, characterId, ''),
  };
  const shapeHandCard = normalizeCustomDuelDirectHandCardShape;
  return normalizeLoginCardCharacterForPool(judged, { ownerId: '', now, shapeHandCard });
}

/** A price gives budget back because it is paid. Where nobody pays it, it counts as far as the designer prints any. */
function creditPrices(character: Readonly<JsonRecord>): CardV3Record[] {
  const cards = handCardsOf(character);
  const { ce: most } = DRAFT_CARD_LIMITS;
  if (cards.every(({ cost }) => cost.ce.value <= most)) return cards;
  const free = listFreeCards(character);
  return cards.map((card) => {
    const { ap, ce } = card.cost;
    const value = free.includes(card.id) ? Math.min(ce.value, most) : ce.value;
    return { ...card, cost: { ap, ce: { ...ce, value } } };
  });
}

/**
 * Nobody pays for a tool, or for a card whose own effect waives its price. A body without cursed energy is dealt only
 * what costs it nothing.
 */
function listFreeCards(character: Readonly<JsonRecord>): string[] {
  const fighter = evaluateDuelCharacterCard(asAssessed(character, firstText(character.characterId), 0));
  const actor = deriveDuelResourcesFromProfile(fighter, null, 'left');
  const isFree = actor.specialConstitutions?.includes('physical_heavenly_restriction')
    ? (card: DuelAction) => !isCursedTechniqueAction(card)
    : (card: DuelAction) => getBattleRuntimeActionCostCe(card, actor) === 0 || waivesItsPrice(card);
  return buildCustomDuelSpecialActions(actor)
    .filter(isFree)
    .map(({ id }) => id);
}

/** Also on a condition, since its author waits for that. */
const waivesItsPrice = (card: DuelAction): boolean =>
  getAtomicEffectsOf(card, 'unlock_card_pool').some((effect) => {
    const { pool, freeUse } = aimPreparingEffect(effect)?.params ?? {};
    return pool === 'specialHand' && freeUse === true;
  });

/** What a written domain does when it opens, as a card: it may do as much as the riskiest. */
function openingOf({ domainScript }: Readonly<JsonRecord>): CardV3Record {
  const script = readDomainScript(domainScript);
  const { nextRoundDamage = 0, opponentCeDamage = 0 } = script?.effects ?? {};
  const losses = { hp: script ? getScriptDamage(script) + nextRoundDamage : 0, ce: opponentCeDamage };
  const effects = Object.entries(losses).map(([resource, amount]) => ({
    tool: 'adjust_resource',
    target: 'opponent',
    params: { resource, amount: -amount },
  }));
  return normalizeCardV3({ name: '领域展开', risk: 'critical', cost: { ap: 0 }, effects });
}

function authorOf(card: Readonly<JsonRecord>, cards: readonly CardV3Record[]): Author {
  const { raw } = evaluateDuelCharacterCard(readDuelCharacterCard(card));
  const counts = cards.flatMap(({ effects }) =>
    effects.flatMap(({ params }) => [params.value, params.amount].map((count) => amountParam(count))),
  );
  const scores: Readonly<JsonRecord> = { ...raw, controlLevel: raw.controlScore };
  return {
    scoreOf(source) {
      const score = scores[source.replace(/^self\./, '')];
      return typeof score === 'number' ? score : undefined;
    },
    strongestAttack: Math.max(0, ...cards.map(({ power }) => power.attack)),
    highestCount: Math.max(10, ...counts),
  };
}

const handCardsOf = (card: Readonly<JsonRecord>) => recordsOf(card.customHandCards).map(toCanonicalHandCard);
