// Pure text operations for markup under their published names: escaping, attributes, class lists, percentages.
import { trimFraction } from '../../../game/base/format.ts';
import { isRecord } from '../../../game/base/json.ts';
import { distinct } from '../../../game/base/lists.ts';
import { clamp as clampBetween, finiteOr } from '../../../game/base/numbers.ts';
import { escapeHtml, formatRichText, normalizeText, toSafeText } from '../../../game/base/text.ts';
import { createUiModule } from './module.ts';

/**
 * Turns arbitrary values into pieces of markup text and keeps no state. Attributes are built in
 * layers: a data name becomes a token, the attribute name is checked, and the value is escaped.
 * Percentages pass through the ratio limit, which is the general clamp with bounds 0 and 1. The
 * same functions serve other modules as direct imports and the page through the published object.
 */
const operations = {
  toSafeText,
  normalizeText,
  escapeHtml,
  formatRichText,
  escapeAttribute,
  htmlAttribute,
  dataAttribute(name: unknown, value: unknown): string {
    const token = normalizeToken(name);
    // A name with no usable characters gives an empty token, and the empty text is returned in
    // place of a broken attribute.
    return token && htmlAttribute(`data-${token}`, value);
  },
  classNames,
  normalizeToken,
  clamp,
  clampRatio,
  formatPercent,
};

/**
 * The escapeHTML spelling is added outside the operations, so it works as an alias but is not in
 * expectedExports.
 */
export const renderHelpers = {
  ...createUiModule(
    {
      namespace: 'VESKUIRenderHelpers',
      layer: 'ui-render-helpers',
      behavior: 'pure-helper',
      changesPage: false,
    },
    operations,
  ),
  escapeHTML: escapeHtml,
};

export function escapeAttribute(value: unknown): string {
  // Backticks are replaced after escapeHtml; the other way round, the ampersand of the new entity
  // would be escaped again.
  return escapeHtml(value).replaceAll('`', '&#096;');
}

/** ` name="value"`, a bare ` name` for true, nothing for false, for nothing and for a name that is none. */
export function htmlAttribute(name: unknown, value: unknown, options: { boolean?: boolean } = {}): string {
  const written = toSafeText(name);
  // A name is checked, not escaped, because escaping would not stop a space or an equals sign from
  // starting another attribute.
  if (!/^[A-Za-z_:][\w:.-]*$/.test(written)) return '';
  if (value === null || value === undefined || value === false) return '';
  // With boolean: false, true is written out as ="true", which ARIA attributes need.
  if (value === true && options.boolean !== false) return ` ${written}`;
  return ` ${written}="${escapeAttribute(value)}"`;
}

/** Class lists from texts, lists and flag maps; nothing twice. */
export function classNames(...given: readonly unknown[]): string {
  const entries = given.flatMap((argument): readonly unknown[] => {
    // Lists are opened one level only, and a flag map inside a list is not read as one.
    if (Array.isArray(argument)) return argument;
    if (isRecord(argument)) return Object.keys(argument).filter((name) => argument[name]);
    return [argument];
  });
  // Falsy entries are dropped before normalizing, so callers can pass conditions such as active &&
  // activeClass.
  const names = entries.filter(Boolean).map((entry) => normalizeText(entry));
  return distinct(names)
    .filter((name) => name !== '')
    .join(' ');
}

/**
 * Each run of other characters becomes one hyphen, and hyphens at the ends are cut: "Panel Id!"
 * becomes "panel-id".
 */
function normalizeToken(value: unknown, fallback?: unknown): string {
  return normalizeText(value, fallback)
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, '-')
    .replace(/^-+|-+$/g, '');
}

/** Bounds may come reversed or not at all. */
export function clamp(value: unknown, min: unknown, max: unknown): number {
  // A value that is not a finite number starts from the min bound, or from 0 if that is unusable
  // too.
  const number = finiteOr(Number(value), finiteOr(Number(min), 0));
  // An undefined bound is replaced by the number itself and so does not limit it: clamp(5,
  // undefined, 3) is 3. Sorting the bounds makes clamp(5, 10, 0) give 5.
  const bounds = [min, max].map((bound) => finiteOr(Number(bound), number));
  return clampBetween(number, Math.min(...bounds), Math.max(...bounds));
}

export function clampRatio(value: unknown): number {
  return clamp(value, 0, 1);
}

/** A ratio held between 0% and 100%. */
export function formatPercent(
  value: unknown,
  options: { digits?: unknown; alreadyPercent?: boolean } = {},
): string {
  // With alreadyPercent, 45 is first divided to 0.45. Input that is not a number ends up as 0.
  const ratio = clampRatio(Number(value) / (options.alreadyPercent ? 100 : 1));
  // Digits are held between 0 and 8 and cut to a whole number, so the scale below stays an exact
  // power of ten.
  const decimals = Math.trunc(clamp(finiteOr(Number(options.digits ?? 2), 2), 0, 8));
  const scale = 10 ** decimals;
  // Rounding happens on the scaled number: one third with 2 digits is 3333.33, rounded to 3333 and
  // divided by 100 to give 33.33.
  return `${trimFraction(Math.round(ratio * 100 * scale) / scale, decimals)}%`;
}
