// One card of a model's draft: old names become the present ones, numbers come within their limits, and what is
// missing gets its default.
import { isRecord, type JsonRecord, recordOf } from '../../../base/json.ts';
import { memberOf } from '../../../base/lists.ts';
import { clamp } from '../../../base/numbers.ts';
import { CARD_NAME_LENGTH } from '../../../duel/authored.ts';
import { CARD_RISKS } from '../../../duel/battle-cards/format.ts';
import { normalizeCardType, normalizeCeCost } from '../../character/card.ts';
import {
  CARD_SCHEMA,
  type CardRisk,
  type CardV3Record,
  DAMAGE_SCOPES,
  type DamageType,
  type ScaleWith,
} from '../../character/types.ts';
import { clampInteger, clampNumber, slug, text, uniqueStrings } from '../../character/values.ts';
import { copyDraftRecord } from '../copy.ts';
import { DRAFT_CARD_LIMITS as LIMITS } from '../limits.ts';
import type { AiDraftRepairEntry } from '../types.ts';
import { visibleNameOf } from '../visible-names.ts';
import { listOrSingle, repairAiEffectInvocation } from './effect.ts';
import { noteRepair } from './report.ts';
import { parseAiNumericValue, readAiText } from './values.ts';

/** They are read into the card's own fields, and then go. */
const CARD_ALIASES = [
  'label',
  'type',
  'apCost',
  'ceCost',
  'summary',
  'description',
  'attack',
  'defense',
  'block',
  'damageType',
  'targetMode',
  'penetrationRatio',
  'effect',
];

/** A wrong schema, too high a cost or sum of coefficients and foreign fields stay: they are for the check. */
export function repairAiCard(raw: unknown, index: number, repairs: AiDraftRepairEntry[]): unknown {
  // What is no record cannot be repaired and is passed on unchanged, so that the check can report
  // it.
  if (!isRecord(raw)) return raw;
  const path = `suggestion.cards.${index}`;
  // The work is done on a copy, which then stays as it is: it serves as the state before the
  // repair in the last note.
  const card = copyDraftRecord(raw);
  const name = text(card.name || card.label || `AI 手札 ${index + 1}`, CARD_NAME_LENGTH);
  const power = repairPower(card);
  // The effects are repaired before the summary is completed, because the visible names are read
  // from their repaired form. Effects beyond the limit are dropped, not reported as errors here.
  const effects = listOrSingle(card.effects, card.effect)
    .slice(0, LIMITS.effects)
    .map((effect, position) => repairAiEffectInvocation(effect, position, repairs));
  const written = readSummary(card);
  const summary = mentionVisibleNames(written, effects);
  noteRepair(repairs, `${path}.text.summary`, 'synced-visible-effect-label', written, summary);

  // The spread comes first so that fields unknown to the repair survive while the repaired ones
  // replace what was written. `locked` becomes true unless the card says exactly `false`.
  const repaired: JsonRecord = {
    ...card,
    schema: card.schema || CARD_SCHEMA,
    name,
    id: slug(card.id || name, `ai-card-${index + 1}`),
    cardType: normalizeCardType(card.cardType || card.type),
    cost: repairCost(card),
    text: { ...recordOf(card.text), summary },
    power,
    damage: repairDamage(card),
    scaleWith: repairScaleWith(recordOf(card.scaleWith)),
    effects,
    tags: uniqueStrings(card.tags, 16),
    risk: memberOf(CARD_RISKS, card.risk) ?? riskOfAttack(power.attack),
    family: text(card.family || 'custom-ai', 80),
    locked: card.locked !== false,
  };
  // The old names are removed from the result and not from `card`, which the helpers read them
  // from.
  for (const alias of CARD_ALIASES) delete repaired[alias];
  noteRepair(repairs, path, 'normalized-card-shape', card, repaired);
  return repaired;
}

/**
 * A cost that is no record is taken as `ce` with one `ap`: `cost: 20` is read as `{ ap: 1, ce: 20
 * }`. The `ap` is brought between 0 and 2.
 */
function repairCost(card: JsonRecord): CardV3Record['cost'] {
  const cost = isRecord(card.cost) ? card.cost : { ap: 1, ce: card.cost };
  return {
    ...cost,
    ap: clampInteger(cost.ap ?? card.apCost ?? 1, 0, LIMITS.ap, 1),
    ce: normalizeCeCost({ cost: { ce: cost.ce ?? card.ceCost } }),
  };
}

/**
 * A bare number in `damage` is read as the attack, but the named fields go first. With `??` a
 * written attack of 0 stands and is not replaced by an older field.
 */
function repairPower(card: JsonRecord): CardV3Record['power'] {
  const power = recordOf(card.power);
  const damage = typeof card.damage === 'number' ? card.damage : 0;
  return {
    ...power,
    attack: clampNumber(power.attack ?? card.attack ?? damage, 0, LIMITS.power),
    defense: clampNumber(power.defense ?? card.defense ?? card.block, 0, LIMITS.power),
  };
}

function repairDamage(card: JsonRecord): CardV3Record['damage'] {
  const damage = recordOf(card.damage);
  // This guess counts only if `damage.scope` is not one of the known scopes. A `targetMode` of
  // “群体” then gives `aoe`, and text without a match gives `solo`.
  const isArea = /群|aoe|all/i.test(text(damage.scope || card.targetMode));
  const type = readDamageType(damage.type || card.damageType);
  const ratio = parseAiNumericValue(damage.penetrationRatio ?? card.penetrationRatio, { max: 1 }) ?? 0;
  // The ratio has a meaning for the type `penetrate` alone, so a written 0.3 becomes 0 on a card
  // with `real` or `common` damage.
  return {
    scope: memberOf(DAMAGE_SCOPES, damage.scope) ?? (isArea ? 'aoe' : 'solo'),
    type,
    penetrationRatio: type === 'penetrate' ? clamp(ratio, 0, LIMITS.penetration) : 0,
  };
}

/**
 * The order decides for mixed wording: “真实穿透” gives `real`. Empty or unknown text gives `common`.
 */
function readDamageType(value: unknown): DamageType {
  const written = text(value, 40);
  if (/真实|real/i.test(written)) return 'real';
  return /穿透|penetrate/i.test(written) ? 'penetrate' : 'common';
}

/**
 * Each coefficient is limited by itself and an unreadable one becomes 0. Older names are used when
 * the present one is missing, and they do not reach the result because it is built from four fixed
 * keys.
 */
function repairScaleWith(scale: Readonly<JsonRecord>): ScaleWith {
  const read = (value: unknown) => clamp(parseAiNumericValue(value, { max: 2 }) ?? 0, 0, LIMITS.scale);
  return {
    cePool: read(scale.cePool ?? scale.ce),
    ceControl: read(scale.ceControl ?? scale.control),
    physicalPower: read(scale.physicalPower ?? scale.body ?? scale.martial),
    techniquePower: read(scale.techniquePower ?? scale.technique),
  };
}

/**
 * The text may be a plain string or a record with a summary. Empty strings are passed over by
 * `||`, down to a placeholder saying that the effect awaits confirmation by a person.
 */
function readSummary(card: JsonRecord): string {
  const own = typeof card.text === 'string' ? text(card.text, LIMITS.summary) : recordOf(card.text).summary;
  return readAiText(own || card.summary || card.description || '效果待人工确认', LIMITS.summary);
}

/** Where both do not fit, the prose gives way to the names. */
function mentionVisibleNames(summary: string, effects: readonly unknown[]): string {
  // Adds the names that `checkMention` would otherwise miss in the summary.
  const missing = uniqueStrings(effects.map(visibleNameOf)).filter((name) => !summary.includes(name));
  if (missing.length === 0) return summary;
  const suffix = `可执行效果：${missing.join('、')}。`;
  // The 1 is for the space between prose and suffix. For “烟尘” the suffix has 9 characters, which
  // leaves 350 for the prose, and 350 + 1 + 9 is exactly 360. If no room remains, the suffix
  // stands alone and is cut to the limit.
  const room = LIMITS.summary - 1 - suffix.length;
  return room > 0 ? `${summary.slice(0, room)} ${suffix}` : suffix.slice(0, LIMITS.summary);
}

/**
 * Used when the card names no known risk. The limits are inclusive and tested from the top down:
 * 85 is critical, 84 and 60 are high, 40 is medium and 39 is low.
 */
function riskOfAttack(attack: number): CardRisk {
  if (attack >= 85) return 'critical';
  if (attack >= 60) return 'high';
  return attack >= 40 ? 'medium' : 'low';
}
