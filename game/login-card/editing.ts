// A stored character as the texts of a form, and the character that the form's texts make of it.

import { STAT_KEYS } from '../authoring/character/types.ts';
import { readHandCardType } from '../authoring/hand-card/card-types.ts';
import { isRecord, type JsonRecord, listOf, recordFor, recordOf } from '../base/json.ts';
import { distinct, memberOf } from '../base/lists.ts';
import { clamp, finiteOr, roundTo, toNumber } from '../base/numbers.ts';
import { normalizeVisibleGradeKey } from '../base/visible-grades.ts';
import { DUEL_RANKS } from '../character/ranks.ts';
import { CARD_RISKS } from '../duel/battle-cards/format.ts';
import { DUEL_GRADE_OPTIONS, DUEL_STAGE_OPTIONS } from '../duel/vocabulary.ts';
import { getLoginCardEditableHands, printHandEffects, readHandResourceChange } from './canonical-hands.ts';
import { UNNAMED_CHARACTER } from './characters.ts';
import { firstText, trimmedText, wholeNumber } from './fields.ts';

type Loose = Readonly<JsonRecord>;

/** For what is newly typed. What is longer already stays for as long as nobody touches it. */
const [NAME_LENGTH, TEXT_LENGTH, LIST_LENGTH] = [80, 160, 24];
/** The workbench lists a technique, twelve traits and eighteen picks. */
const MOST_LISTED = 31;
const SEPARATORS = /[\r\n,，、;；]+/;

export interface Edit {
  /** The character with whom the editor was opened. He stays the first also after a save that no server took. */
  opened: Loose;
  /** What the form made of him before anybody touched it. */
  untouched: Loose;
  edited: Loose;
}

export type CharacterTexts = ReturnType<typeof describeCharacter>;
export type HandTexts = ReturnType<typeof describeHand>;

export function describeCharacter(card: Loose) {
  return {
    displayName: firstText(card.displayName, card.name),
    visibleGrade: firstText(card.visibleGrade, card.officialGrade),
    stage: firstText(card.stage, 'custom'),
    techniquePower: firstText(card.techniquePower, 'B'),
    ...recordFor(STAT_KEYS, (stat) =>
      firstText(recordOf(card.baseStats)[stat], recordOf(card.raw)[`${stat}Rank`], 'B'),
    ),
    techniqueText: firstText(card.techniqueText, card.techniqueName, card.technique),
    domainProfile: firstText(card.domainProfile),
    loadout: joinList(card.loadout),
    traits: joinList(card.innateTraits ?? card.traits),
  };
}

export function describeHand(hand: Loose) {
  const { ce, damage, block, stability, domainLoad } = numbersOf(hand);
  return {
    name: firstText(hand.name, hand.label),
    type: firstText(hand.cardType, hand.type, 'technique'),
    risk: firstText(hand.risk, 'medium'),
    ce: String(ce),
    damage: String(damage),
    block: String(block),
    stability: String(Math.round(stability * 100)),
    domainLoad: String(domainLoad),
    summary: firstText(hand.effectSummary, hand.summary, hand.description),
  };
}

/** These become the character's only hands: none of the older lists may bring a deleted one back. */
export function withHands(card: Loose, hands = getLoginCardEditableHands(card)): JsonRecord {
  const { specialHandCards, specialHands, handCards, duelHandCards, ...rest } = card;
  return { ...rest, customHandCards: hands };
}

/** As his editor begins with him. */
export function openCharacter(card: Loose): JsonRecord {
  return withHands(card, getLoginCardEditableHands(card).map(printHandEffects));
}

export function editCharacter(draft: Loose, texts: CharacterTexts, hands: JsonRecord[]): JsonRecord {
  const displayName = cut(trimmedText(texts.displayName, draft.displayName)) || UNNAMED_CHARACTER;
  const stats = recordOf(draft.baseStats);
  const techniqueText = joinLines(texts.techniqueText);
  return {
    ...withHands(draft, hands),
    displayName,
    name: displayName,
    visibleGrade: readGrade(firstText(texts.visibleGrade.trim(), draft.visibleGrade, 'grade2')),
    stage: readOption(DUEL_STAGE_OPTIONS, trimmedText(texts.stage, draft.stage)) || 'custom',
    techniquePower: readRank(texts.techniquePower || draft.techniquePower) ?? 'B',
    baseStats: {
      ...stats,
      ...recordFor(STAT_KEYS, (stat) => readRank(texts[stat]) ?? readRank(stats[stat]) ?? 'B'),
    },
    techniqueText,
    techniqueName: firstText(techniqueText, draft.techniqueName, '无'),
    domainProfile: joinLines(texts.domainProfile) || '无',
    loadout: editList(draft.loadout, texts.loadout),
    innateTraits: editList(draft.innateTraits ?? draft.traits, texts.traits),
  };
}

/** `row` counts from 1, and names a hand that has no name. */
export function editHand(hand: Loose, texts: HandTexts, row: number): JsonRecord {
  const before = numbersOf(hand);
  const typed = (field: keyof typeof before): number => finiteOr(Number(texts[field]), before[field]);
  const [ceCost, damage, block] = [typed('ce'), typed('damage'), typed('block')].map((it) => wholeNumber(it));
  const domainLoad = typed('domainLoad');
  // The field shows whole percents. Untouched, it stands for the exact share.
  const isStabilityTyped = texts.stability !== describeHand(hand).stability;
  const stability = isStabilityTyped
    ? roundTo(finiteOr(Number(texts.stability) / 100, before.stability), 4)
    : before.stability;
  const [name, type, summary] = [texts.name, readHandCardType(texts.type), texts.summary].map((text) =>
    text.trim(),
  );
  return {
    ...hand,
    id: firstText(hand.id, hand.actionId, `login_card_hand_${row}`),
    name: firstText(name, hand.name, hand.label, `手札 ${row}`),
    label: firstText(name, hand.label, hand.name, `手札 ${row}`),
    cardType: firstText(type, hand.cardType, hand.type, 'technique'),
    type: firstText(type, hand.type, hand.cardType, 'technique'),
    risk: memberOf(CARD_RISKS, texts.risk) ?? firstText(hand.risk, 'medium'),
    ceCost,
    damage,
    block,
    domainLoadDelta: domainLoad,
    cost: { ...recordOf(hand.cost), ce: ceCost, flatCe: ceCost, minCe: ceCost },
    effect: { ...recordOf(hand.effect), damage, block, stability, domainLoad },
    effects: { ...recordOf(hand.effects), stabilityDelta: stability, domainLoadDelta: domainLoad },
    effectSummary: firstText(summary, hand.effectSummary, hand.summary, hand.description),
    summary: firstText(summary, hand.summary, hand.effectSummary, hand.description),
  };
}

function numbersOf(hand: Loose) {
  const cost = recordOf(hand.cost);
  const effect = recordOf(hand.effect);
  return {
    ce: toNumber((isRecord(cost.ce) ? cost.ce.value : cost.ce) ?? cost.flatCe ?? hand.ceCost),
    damage: toNumber(effect.damage ?? hand.damage),
    block: toNumber(effect.block ?? hand.block),
    stability: readHandResourceChange(hand, 'stability'),
    domainLoad: readHandResourceChange(hand, 'domainLoad'),
  };
}

/** A player writes 一级 as he reads it elsewhere. */
const readOption = (options: readonly { value: string; label: string }[], text: string): string =>
  options.find(({ label }) => label === text)?.value ?? text;

const readGrade = (text: string): string =>
  normalizeVisibleGradeKey(readOption(DUEL_GRADE_OPTIONS, text), text);

const readRank = (value: unknown) => memberOf(DUEL_RANKS, trimmedText(value).toUpperCase());

const textsOf = (list: unknown): string[] =>
  listOf(list)
    .map((item) => firstText(item))
    .filter(Boolean);

const joinList = (list: unknown): string => textsOf(list).join('、');

/** One name a line is another way to list them. */
const joinLines = (text: string): string =>
  textsOf(text.split('\n').map((line) => line.trim()))
    .join('、')
    .slice(0, TEXT_LENGTH);

const cut = (text: string): string => text.slice(0, NAME_LENGTH);

/** An item that was there already may hold a comma itself, and none of them has to give way for a new one. */
function editList(list: unknown, text: string): string[] {
  const items = textsOf(list);
  if (text === items.join('、')) return distinct(items.map(cut)).slice(0, MOST_LISTED);
  const whole = items.filter((item) => SEPARATORS.test(item)).sort((one, other) => other.length - one.length);
  const marked = whole.reduce((rest, item, place) => rest.replaceAll(item, `\0${place}\0`), text);
  const typed = marked
    .split(SEPARATORS)
    .map((part) => part.replace(/\0(\d+)\0/g, (_, place) => whole[place] ?? '').trim())
    .map((part) => (items.includes(part) ? part : cut(part)));
  return distinct(textsOf(typed)).slice(0, clamp(items.length, LIST_LENGTH, MOST_LISTED));
}
