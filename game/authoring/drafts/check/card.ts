// One card of a draft, as the model wrote it: what normalizing would quietly bend is an error here.
import { isRecord, recordOf } from '../../../base/json.ts';
import { memberOf } from '../../../base/lists.ts';
import { readNumber, sum } from '../../../base/numbers.ts';
import { CARD_RISKS } from '../../../duel/battle-cards/format.ts';
import {
  type Report,
  reporter,
  reportUnknownFields,
  validateRawAiEffect,
} from '../../character/effect-check.ts';
import {
  CARD_SCHEMA,
  CARD_TYPES,
  DAMAGE_SCOPES,
  DAMAGE_TYPES,
  SCALE_KEYS,
  type ValidationIssue,
} from '../../character/types.ts';
import { text } from '../../character/values.ts';
import { DRAFT_CARD_LIMITS as LIMITS } from '../limits.ts';

/**
 * Inspects a raw card field by field and adds each finding to the caller's list; nothing is
 * returned or thrown. A card that is no record ends the check at once. Otherwise the helpers take
 * cost, power, damage and coefficients in turn, each reporting through the same function. A part
 * of the wrong shape stops only its own helper, so one pass still gathers the errors of the
 * remaining fields.
 */
const REQUIRED_FIELDS = [
  'schema',
  'id',
  'name',
  'cardType',
  'cost',
  'text',
  'power',
  'damage',
  'scaleWith',
  'effects',
  'risk',
];
/**
 * The names added here may be left out without an error; a name outside this list is reported as
 * unknown.
 */
const AI_CARD_FIELDS = [...REQUIRED_FIELDS, 'family', 'locked', 'tags', 'availability', 'distribution'];

export function validateRawAiCard(card: unknown, index: number, errors: ValidationIssue[]): void {
  const path = `suggestion.cards.${index}`;
  if (!isRecord(card)) {
    errors.push({ path, code: 'type', message: 'cards 中的每一项都必须是对象' });
    return;
  }
  const report = reporter(path, errors);
  reportUnknownFields(card, AI_CARD_FIELDS, path, errors);
  // Tests presence alone, and the checks below run regardless. A card without a schema therefore
  // gets two errors, `required` and `schema`.
  for (const field of REQUIRED_FIELDS)
    if (!Object.hasOwn(card, field)) report(field, 'required', `AI 卡牌缺少字段：${field}`);
  if (card.schema !== CARD_SCHEMA) report('schema', 'schema', `AI 卡牌 schema 必须是 ${CARD_SCHEMA}`);
  if (!memberOf(CARD_TYPES, card.cardType))
    report('cardType', 'enum', `AI 卡牌类型不可用：${text(card.cardType) || '空'}`);
  checkCost(card.cost, report);
  // text() trims, so a summary of nothing but spaces counts as missing.
  if (!text(recordOf(card.text).summary)) report('text.summary', 'required', 'AI 卡牌必须提供效果说明');
  checkPower(card.power, report);
  checkDamage(card.damage, report);
  checkScaleWith(card.scaleWith, report);
  // A list that is too long gets one range error and its effects are not looked at. An empty list
  // passes.
  if (Array.isArray(card.effects) && card.effects.length <= LIMITS.effects)
    for (const [position, effect] of card.effects.entries())
      validateRawAiEffect(effect, `${path}.effects.${position}`, errors);
  else report('effects', 'range', `effects 必须是最多 ${LIMITS.effects} 项的数组`);
  if (!memberOf(CARD_RISKS, card.risk)) report('risk', 'enum', 'risk 必须是 low/medium/high/critical');
}

function checkCost(cost: unknown, report: Report): void {
  if (!isRecord(cost)) {
    report('cost', 'type', 'cost 必须是对象');
    return;
  }
  // Both tests are needed: 1.5 may lie in range but is no integer, and -1 is an integer out of
  // range.
  if (!Number.isInteger(readNumber(cost.ap)) || !isUpTo(cost.ap, LIMITS.ap))
    report('cost.ap', 'range', `AI 卡牌 AP 必须是 0 到 ${LIMITS.ap} 的整数`);
  const { mode, value } = recordOf(cost.ce);
  // The value is judged only under the flat mode, so a cost of another shape yields one error, not
  // two.
  if (mode !== 'flat') report('cost.ce', 'shape', "AI 卡牌 CE 必须是 {mode:'flat',value:number}");
  else if (!isUpTo(value, LIMITS.ce))
    report('cost.ce.value', 'range', `AI 卡牌 CE 必须在 0 到 ${LIMITS.ce} 之间`);
}

function checkPower(power: unknown, report: Report): void {
  if (!isRecord(power)) {
    report('power', 'type', 'power 必须是对象');
    return;
  }
  for (const field of ['attack', 'defense'])
    if (!isUpTo(power[field], LIMITS.power))
      report(`power.${field}`, 'range', `${field} 必须在 0 到 ${LIMITS.power} 之间`);
}

function checkDamage(damage: unknown, report: Report): void {
  const { scope, type, penetrationRatio } = recordOf(damage);
  // The ratio has a meaning only beside a known type, so it is left unread here.
  if (!memberOf(DAMAGE_SCOPES, scope) || !memberOf(DAMAGE_TYPES, type)) {
    report('damage', 'shape', 'damage 必须提供合法的 scope 与 type');
    return;
  }
  if (!isUpTo(penetrationRatio, LIMITS.penetration))
    report('damage.penetrationRatio', 'range', `穿透率必须在 0 到 ${LIMITS.penetration} 之间`);
  // Independent of the range test: a common card with a ratio of -1 gets both errors.
  if (type !== 'penetrate' && readNumber(penetrationRatio) !== 0)
    report('damage.penetrationRatio', 'damage-type', '非穿透伤害的穿透率必须为 0');
}

function checkScaleWith(scale: unknown, report: Report): void {
  if (!isRecord(scale)) {
    report('scaleWith', 'type', 'scaleWith 必须是对象');
    return;
  }
  // Only coefficients in range are added up. One that spells no number would turn the sum into
  // NaN, and the comparison below would then never report.
  const sound: number[] = [];
  for (const field of SCALE_KEYS) {
    if (isUpTo(scale[field], LIMITS.scale)) sound.push(readNumber(scale[field]));
    else report(`scaleWith.${field}`, 'range', `${field} 系数必须在 0 到 ${LIMITS.scale} 之间`);
  }
  // Leaves room for floating-point sums, as 0.1 + 0.2 gives 0.30000000000000004.
  if (sum(sound) > LIMITS.scaleTotal + 1e-9)
    report('scaleWith', 'scale-budget', `卡牌面板系数总和不得超过 ${LIMITS.scaleTotal}`);
}

/** Whether the value spells a number from 0 to the limit. */
function isUpTo(value: unknown, limit: number): boolean {
  // Both ends are included. NaN fails either comparison, so it is out of range without a test of
  // its own.
  const number = readNumber(value);
  return number >= 0 && number <= limit;
}
