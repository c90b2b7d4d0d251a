// The form of one hand card: its fields become a card that waits for its owner, and such a card fills them again.
import { copyJson, type JsonRecord, listOf, recordFor, recordOf } from '../../base/json.ts';
import { distinct, memberOf } from '../../base/lists.ts';
import { clamp, roundStored, toNumber } from '../../base/numbers.ts';
import { normalizeCustomDuelText, splitCustomDuelList } from '../../character/custom-texts.ts';
import { normalizeAtomicEffect } from '../../duel/atomic-effects/protocol.ts';
import { buildCustomDuelSpecialHandTag } from '../../duel/fighters/pool/tag-lists.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { MAX_CARD_EFFECTS, MAX_COEFFICIENT, MAX_PENETRATION_RATIO } from '../character/card.ts';
import {
  CARD_SCHEMA,
  type CardValidationResult,
  DAMAGE_SCOPES,
  DAMAGE_TYPES,
  SCALE_KEYS,
} from '../character/types.ts';
import { validateCardV3 } from '../character/validation.ts';
import { uniqueStrings } from '../character/values.ts';
import { followHandForm, toCanonicalHandCard, toPlayedHandCard } from '../pool-card/hand-forms.ts';
import { OWN_CARD_TAGS } from '../pool-card/hand-shape.ts';
import { accept, refuse } from '../pool-card/outcome.ts';
import type { Outcome } from '../pool-card/types.ts';
import { firstText } from '../pool-card/written.ts';

/** Type and risk are not among them: they stay as the player chose them. */
export const BLANK_HAND_CARD_FIELDS = {
  name: '',
  apCost: '1',
  ceCost: '10',
  damage: '10',
  block: '0',
  stability: '0',
  domainLoad: '0',
  summary: '',
  effectText: '',
  tags: '',
  scope: 'solo',
  damageType: 'common',
  penetration: '0',
  cePool: '0',
  ceControl: '0.5',
  physicalPower: '0',
  techniquePower: '0.5',
};

export type HandCardField = keyof typeof BLANK_HAND_CARD_FIELDS | 'type' | 'risk';
export type HandCardFields = Record<HandCardField, string>;

export interface HandCardForm {
  fields: HandCardFields;
  /** Without the two that stand for the fields `stability` and `domainLoad`. */
  effects: AtomicEffect[];
}

/** The first thing that is wrong ends the reading. `edited` is the card that filled the form, if one did. */
export function readCustomDuelHandForm(
  form: HandCardForm,
  id: string,
  edited?: JsonRecord,
): Outcome<JsonRecord> {
  if (!nameIn(form.fields)) return refuse('name', 'required', '请先填写手札名称。');
  if (!form.fields.type.trim()) return refuse('type', 'required', '请选择手札类型。');
  const checked = checkHandCardForm(form);
  if (!checked.ok) return checked;
  const count = listEffects(form).length;
  if (count > MAX_CARD_EFFECTS)
    return refuse('effects', 'limit', `一张手札最多 ${MAX_CARD_EFFECTS} 项效果，这张有 ${count} 项。`);
  const [issue] = checked.value.errors;
  if (issue) return { ok: false, issue };
  const card = makeCard(checked.value, form, id);
  return accept(edited?.source === 'ai' ? keepDesign(edited, card) : card);
}

/** An edited card keeps its id to the letter, also one that the canonical record would have tidied. */
function makeCard(checked: CardValidationResult, { fields }: HandCardForm, id: string): JsonRecord {
  const canonicalCard = { ...checked.value, id };
  return { ...toPlayedHandCard(checked, fields.effectText), id, canonicalCard };
}

/** What the designer wrote beyond the form stays while the card's type does, and so do the tags that it doesn't show. */
function keepDesign(designed: JsonRecord, card: JsonRecord): JsonRecord {
  const opened = toHandCardForm(designed);
  const checked = checkHandCardForm(opened);
  const before = checked.ok ? makeCard(checked.value, opened, firstText(designed.id)) : {};
  if (before.cardType !== card.cardType) return card;
  const [shown, tags] = [listOf(before.tags), listOf(card.tags)];
  const kept = listOf(designed.tags).filter((tag) => tags.includes(tag) || !shown.includes(tag));
  return { ...followHandForm(designed, before, card), tags: distinct([...kept, ...tags]) };
}

/** What the card would come to, budget and all, as soon as its numbers can be read. It needs no name yet. */
export function checkHandCardForm(form: HandCardForm): Outcome<CardValidationResult> {
  const { fields } = form;
  const issue = findWrongNumber(fields);
  if (issue) return issue;
  const name = nameIn(fields);
  const number = (field: HandCardField) => Number(fields[field]);
  const type = memberOf(DAMAGE_TYPES, fields.damageType) ?? 'common';
  const penetration = clamp(toNumber(fields.penetration), 0, MAX_PENETRATION_RATIO);
  return accept(
    validateCardV3({
      schema: CARD_SCHEMA,
      name,
      cardType: fields.type,
      risk: fields.risk,
      cost: { ap: number('apCost'), ce: { mode: 'flat', value: number('ceCost') } },
      tags: distinct([...OWN_CARD_TAGS, ...splitCustomDuelList(fields.tags)]),
      text: { summary: summaryOf(fields, name) },
      power: { attack: number('damage'), defense: number('block') },
      damage: {
        scope: memberOf(DAMAGE_SCOPES, fields.scope) ?? 'solo',
        type,
        penetrationRatio: type === 'penetrate' ? penetration : 0,
      },
      scaleWith: recordFor(SCALE_KEYS, number),
      effects: listEffects(form),
    }),
  );
}

/** The two fields among them. */
function listEffects({ fields, effects }: HandCardForm): AtomicEffect[] {
  return [
    ...copyJson(effects),
    ...adjustment('stability', roundStored(Number(fields.stability) / 100, 4)),
    ...adjustment('domainLoad', Number(fields.domainLoad)),
  ];
}

export function toHandCardForm(played: JsonRecord): HandCardForm {
  const card = toCanonicalHandCard(played);
  const olderEffects = recordOf(played.effects);
  const olderLoad =
    recordOf(played.effect).domainLoad ?? olderEffects.domainLoadDelta ?? played.domainLoadDelta;
  const automaticTags = [
    ...OWN_CARD_TAGS,
    buildCustomDuelSpecialHandTag(firstText(played.customCharacterId)),
  ];
  const effectText = firstText(played.effectSourceText, played.originalEffectDescription, card.text.summary);
  const isOwnSummary =
    card.text.summary !== normalizeCustomDuelText(effectText) && !isAutomatic(card.text.summary);
  return {
    fields: {
      name: card.name,
      type: card.cardType,
      risk: card.risk,
      apCost: String(card.cost.ap),
      ceCost: String(card.cost.ce.value),
      damage: String(card.power.attack),
      block: String(card.power.defense),
      stability: String(Math.round(100 * adjustedBy(card.effects, 'stability', olderEffects.stabilityDelta))),
      domainLoad: String(adjustedBy(card.effects, 'domainLoad', olderLoad)),
      summary: isOwnSummary ? card.text.summary : '',
      effectText: isAutomatic(effectText) ? '' : effectText,
      tags: uniqueStrings(played.tags ?? card.tags)
        .filter((tag) => [...card.tags, BLOCK_COUNTS].includes(tag) && !automaticTags.includes(tag))
        .join('、'),
      scope: card.damage.scope,
      damageType: card.damage.type,
      penetration: String(card.damage.penetrationRatio),
      ...recordFor(SCALE_KEYS, (key) => String(card.scaleWith[key])),
    },
    effects: card.effects.filter(({ id }) => !memberOf(Object.values(ADJUSTMENT_IDS), id)),
  };
}

/** By it an attack's block counts. The AI designer notes it beside the canonical tags. */
const BLOCK_COUNTS = '防御';

/** What its writer says of it: on the card's face, else in the text of its effects. */
function summaryOf({ summary, effectText }: HandCardFields, name: string): string {
  return normalizeCustomDuelText(summary) || normalizeCustomDuelText(effectText) || `${name}${AUTOMATIC}`;
}

const AUTOMATIC = '：自定义特殊手札。';
const isAutomatic = (summary: string): boolean => summary.endsWith(AUTOMATIC);

const NAME_LENGTH = 40;

const nameIn = ({ name }: HandCardFields): string => normalizeCustomDuelText(name).slice(0, NAME_LENGTH);

const INTEGERS: readonly (readonly [field: HandCardField, label: string, min: number, max: number])[] = [
  ['apCost', '行动点消耗', 0, 3],
  ['ceCost', '咒力消耗', 0, 999],
  ['damage', '伤害', 0, 999],
  ['block', '防御', 0, 999],
  ['stability', '稳定修正', -100, 100],
  ['domainLoad', '领域负荷', 0, 999],
];

const COEFFICIENT_LABELS = {
  cePool: '咒力总量系数',
  ceControl: '咒力操纵系数',
  physicalPower: '体术系数',
  techniquePower: '术式强度系数',
};

function findWrongNumber(fields: HandCardFields): Outcome<never> | undefined {
  for (const [field, label, min, max] of INTEGERS) {
    if (!/^-?\d+$/.test(fields[field].trim())) return refuse(field, 'integer', `${label}必须填写整数。`);
    if (!isWithin(fields[field], min, max)) return outOfRange(field, label, min, max);
  }
  const wrong = SCALE_KEYS.find((key) => !isWithin(fields[key], 0, MAX_COEFFICIENT));
  return wrong && outOfRange(wrong, COEFFICIENT_LABELS[wrong], 0, MAX_COEFFICIENT);
}

const isWithin = (text: string, min: number, max: number): boolean =>
  Number(text) >= min && Number(text) <= max;

const outOfRange = (field: HandCardField, label: string, min: number, max: number) =>
  refuse(field, 'range', `${label}必须在 ${min} 到 ${max} 之间。`);

/** The two fields are not stored: they travel as effects with these ids. */
const ADJUSTMENT_IDS = { stability: 'stability-adjustment', domainLoad: 'domain-load-adjustment' };
type Adjusted = keyof typeof ADJUSTMENT_IDS;

function adjustment(resource: Adjusted, amount: number): AtomicEffect[] {
  if (amount === 0) return [];
  const effect = { id: ADJUSTMENT_IDS[resource], tool: 'adjust_resource', trigger: 'post-damage' };
  return [normalizeAtomicEffect({ ...effect, params: { resource, amount } })];
}

/** A number on the card that only repeats one of its effects stays out of the field, or it would count twice. */
function adjustedBy(effects: readonly AtomicEffect[], resource: Adjusted, onCard: unknown): number {
  const own = effects.find(({ id }) => id === ADJUSTMENT_IDS[resource]);
  if (own) return toNumber(own.params.amount);
  const isInChain = effects.some(
    ({ tool, params }) => tool === 'adjust_resource' && params.resource === resource,
  );
  return isInChain ? 0 : toNumber(onCard);
}
