// Blood cards are paid with cursed energy and with the player's own body. Their faces say with how much.

import type { JsonRecord } from '../../../base/json.ts';
import { readNumber, roundStored } from '../../../base/numbers.ts';
import { linear } from '../../../base/patterns.ts';
import { authoredText } from '../../authored.ts';
import type { DuelAction, HeldCard } from '../../types.ts';
import { sanitizeDisplayText } from '../copy.ts';
import { textsOf } from '../reading.ts';

type Source = Readonly<JsonRecord>;

/** The technique, five of its moves, and its two users under both of their names. */
const bloodWords = /blood_manipulation|zozo|血刃|穿血|百敛|超新星|zodi|阿布雷|Abrevoth|贾索米|Dornavel/i;

/** Texts that tell the price already. */
const toldPrice = linear(
  /消耗(?:咒力|当前体势)\s*\d+(?:\.\d+)?%.*(?:实际扣除|转化|(?:消耗)?当前体势|体势上限|咒力上限)/,
);

/**
 * Adds the price sentence to the text of a blood card and leaves other texts as they are, apart
 * from trimming. An empty text becomes the price alone.
 */
export function appendBloodManipulationCostCopy(
  text: unknown,
  action: HeldCard,
  template: Source,
  display: Source,
): string {
  const written = sanitizeDisplayText(text);
  const pricesItself = action.bloodResource || action.bloodRuntime?.resourceModelVersion === 'blood-core-v2';
  // The sentences from describePrice match toldPrice themselves, so a text that has been through
  // here once does not get its price a second time. A change to their wording has to keep that
  // match.
  if (pricesItself || toldPrice.test(written) || !isBloodManipulationCardAction(action, template, display))
    return written;
  const price = describePrice(action);
  // Closing punctuation and blanks are replaced by a single full stop, so a text ending in "。；"
  // does not run into the price with three marks. The lookbehind lets a match start only at the
  // beginning of such a run, which saves trying again from each character in it.
  return written ? `${written.replace(/(?<![。；;,\s])[。；;,\s]+$/, '')}。${price}` : price;
}

/**
 * Looks through ids, names, descriptions and tags of the action, the template and the display,
 * since any one of them may be the only place that shows the technique. The blank between the
 * joined texts keeps a word from arising across two fields.
 */
function isBloodManipulationCardAction(action: DuelAction, template: Source, display: Source): boolean {
  const texts = [
    action.id,
    action.actionId,
    action.label,
    action.name,
    action.description,
    action.effectSummary,
    template.cardId,
    template.name,
    template.effectSummary,
    display.displayName,
    display.shortEffect,
    ...[action, template].flatMap((source) => [...textsOf(source.tags), ...textsOf(source.specialHandTags)]),
  ];
  return bloodWords.test(texts.map(authoredText).join(' '));
}

/**
 * Conversion cards name only the side that they take from. Other cards name both: without ratios
 * of its own, such a card reads 8% cursed energy and 5.5% of the current body value.
 */
function describePrice(action: DuelAction): string {
  const { ce, hp } = getBloodManipulationCostRatios(action);
  if (action.bloodConversion === 'ce_to_hp')
    return `消耗咒力 ${formatBloodCostPercent(ce)}，按实际消耗咒力转化体势；体势可超过上限。`;
  if (action.bloodConversion === 'hp_to_ce')
    return `消耗当前体势 ${formatBloodCostPercent(hp)}，按实际消耗体势转化咒力；咒力可超过上限。`;
  return `消耗咒力 ${formatBloodCostPercent(ce)}、当前体势 ${formatBloodCostPercent(hp)}；伤害按实际扣除数值实时结算。`;
}

/** A card that turns one into the other takes nothing of what it gives. */
function getBloodManipulationCostRatios(action: DuelAction): { ce: number; hp: number } {
  const { bloodConversion, bloodCeCostRatio, bloodHpCostRatio } = action;
  // A ratio of 0 on the action is kept, because only null and undefined lead to the defaults. For
  // hp_to_ce without ratios this gives 0 for ce and 0.055 for hp.
  return {
    ce: bloodCeCostRatio ?? (bloodConversion === 'hp_to_ce' ? 0 : 0.08),
    hp: bloodHpCostRatio ?? (bloodConversion === 'ce_to_hp' ? 0 : 0.055),
  };
}

/** 8%, 5.5% */
function formatBloodCostPercent(ratio: unknown): string {
  const percent = readNumber(ratio || 0) * 100;
  // A ratio that is negative or reads as no finite number is shown as 0%, never as NaN on a card.
  if (!Number.isFinite(percent) || percent <= 0) return '0%';
  const whole = Math.round(percent);
  // The tolerance hides floating-point residue: 0.07 times 100 is 7.000000000000001 and is shown
  // as 7%. A true fraction such as 5.5 is too far from a whole number and keeps one decimal.
  return `${Math.abs(percent - whole) <= 0.01 ? whole : roundStored(percent, 1)}%`;
}
