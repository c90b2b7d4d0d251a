// The wheel as a picture: every option that can come up has a slice as wide as it is likely, with a short name on
// it. Angles are degrees, clockwise from the nail.
import { trimFraction } from '../../../../game/base/format.ts';
import { clamp, sum } from '../../../../game/base/numbers.ts';
import { getWeightedOptions } from '../../../../game/life-wheel/odds/draw.ts';
import type { DrawContext } from '../../../../game/life-wheel/ports.ts';
import type { WeightedWheelOption } from '../../../../game/life-wheel/result-types.ts';
import type { WheelDefinition, WheelTask } from '../../../../game/life-wheel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { isDuelLiteModeActive } from '../../../duel/look/duel-settings.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { colorForIndex, isDeepColor } from '../line-colors.ts';
import { buildHour, buildHub } from './station-clock.ts';

const CENTRE = 250;
const RADIUS = 250;
/** Where the hub ends and a name may begin. */
const HUB = 88;

export function buildWheelMarkup(
  wheel: WheelDefinition | null,
  task: WheelTask,
  context: DrawContext = {},
): Markup {
  const options = getWeightedOptions(wheel, task, context);
  return html`<div class="wheel-layout ${getWheelDensityClass(options.length)}">
    <div class="wheel-stage" aria-hidden="true">
      <div class="wheel-pointer"></div>
      <div class="wheel-rotor" id="wheelRotor">
        <svg class="wheel-svg" viewBox="0 0 500 500" role="img" aria-label="${wheel?.title}">
          <g class="wheel-slice-layer">${buildWheelSlices(options)}</g>
          <circle class="wheel-inner-guide" cx="${CENTRE}" cy="${CENTRE}" r="118" />
          <g class="wheel-label-layer">${buildWheelLabels(options)}</g>
        </svg>
      </div>
      ${buildHub()}${buildHour()}
    </div>
    ${buildOptionLists(options)}
  </div>`;
}

/** All options in full: for players those that can come up, in the debug mode all of them with their weights. */
function buildOptionLists(options: readonly WeightedWheelOption[]): Markup {
  const drawable = getDrawableOptions(options);
  return html`<details class="options" ${isDuelLiteModeActive() && 'open'}>
    <summary>全部选项 <b>${drawable.length}</b></summary>
    <ol class="wheel-lite-option-list night" tabindex="0">${drawable.map(
      ({ index, text }) =>
        html`<li class="wheel-lite-option" data-option-index="${index}" style="--c: ${colorForIndex(index)}">${text}</li>`,
    )}</ol>
    <ol class="wheel-debug-list night debug-only" tabindex="0">${options.map(
      (option) =>
        html`<li style="--c: ${colorForIndex(option.index)}">${option.text} <b>${formatWeightDebug(option)}</b></li>`,
    )}</ol>
  </details>`;
}

interface Slice {
  option: WeightedWheelOption;
  start: number;
  end: number;
}

/** What a draw can bring. Where nothing can come up, the whole wheel is shown. */
function getDrawableOptions(options: readonly WeightedWheelOption[]): readonly WeightedWheelOption[] {
  const drawable = options.filter(({ weight }) => weight > 0);
  return drawable.length > 0 ? drawable : options;
}

/** Slices, names and the turn to a drawn option all follow this one walk around the disc. */
export function layOutSlices(options: readonly WeightedWheelOption[]): Slice[] {
  const drawable = getDrawableOptions(options);
  // Options that all weigh nothing share the disc evenly.
  const weights = drawable.some(({ weight }) => weight > 0)
    ? drawable.map(({ weight }) => weight)
    : drawable.map(() => 1);
  const total = sum(weights);
  let passed = 0;
  return drawable.map((option, place) => {
    const start = (passed / total) * 360;
    passed += weights[place] ?? 0;
    return { option, start, end: (passed / total) * 360 };
  });
}

export function buildWheelSlices(options: readonly WeightedWheelOption[]): Markup[] {
  return layOutSlices(options).map(
    ({ option: { index }, start, end }) =>
      html`<path class="wheel-slice" data-option-index="${index}" fill="${colorForIndex(index)}" d="${sectorPath(CENTRE, CENTRE, RADIUS, start, end)}" />`,
  );
}

export function sectorPath(cx: number, cy: number, radius: number, start: number, end: number): string {
  const point = (angle: number): string => {
    const { x, y } = polarToCartesian(cx, cy, radius, angle);
    return `${x.toFixed(3)} ${y.toFixed(3)}`;
  };
  const arc = (from: number, to: number): string =>
    `A ${radius} ${radius} 0 ${to - from > 180 ? 1 : 0} 1 ${point(to)}`;
  // An arc that ends where it began would draw nothing: the full disc is made of two halves.
  if (end - start >= 360)
    return `M ${point(start)} ${arc(start, start + 180)} ${arc(start + 180, start + 360)} Z`;
  return `M ${cx} ${cy} L ${point(start)} ${arc(start, end)} Z`;
}

function polarToCartesian(cx: number, cy: number, radius: number, angle: number): { x: number; y: number } {
  const radians = ((angle - 90) * Math.PI) / 180;
  return { x: cx + radius * Math.cos(radians), y: cy + radius * Math.sin(radians) };
}

// The names on the slices

export function buildWheelLabels(options: readonly WeightedWheelOption[]): Markup[] {
  const slices = layOutSlices(options);
  const { y, radius, fontSize: baseSize } = getLabelMetrics(slices.length);
  const names = nameOptions(
    slices.map(({ option }) => option.text),
    options.length,
  );
  // One size for the whole disc looks calm; only slices too narrow for it go below.
  const longest = Math.max(...names.map((name) => name.length));
  const common = getRoomForName(360 / slices.length, radius, longest);

  return slices.map(({ option, start, end }, place) => {
    const name = names[place] ?? '';
    const angle = end - start;
    const middle = (start + end) / 2;
    const turn = getReadableLabelAngle(middle - 90) - middle;
    const size = Math.min(common, getRoomForName(angle, radius, name.length));
    return html`<text class="wheel-label ${isDeepColor(colorForIndex(option.index)) && 'deep'} ${size < SMALL_NAME && 'small'}"
      data-option-index="${option.index}" x="${CENTRE}" y="${y.toFixed(2)}"
      font-size="${getSliceFontSize(baseSize, angle, radius).toFixed(2)}" style="--room: ${size.toFixed(1)}px"
      transform="rotate(${middle.toFixed(2)} 250 250) rotate(${turn.toFixed(2)} 250 ${y})">${name}<title>${getWheelLabelTitle(option)}</title></text>`;
  });
}

/** By the number of slices: where the names stand, how far from the centre, and how large they may be. */
export function getLabelMetrics(count: number): { y: number; radius: number; fontSize: number } {
  const at = (y: number, fontSize: number) => ({ y, radius: CENTRE - y, fontSize });
  if (count > 32) return at(62, 10);
  if (count > 18) return at(66, 12);
  if (count > 10) return at(72, 16);
  if (count > 6) return at(80, 20);
  return at(90, 24);
}

export function getSliceFontSize(baseSize: number, sliceAngle: number, radius: number): number {
  const arc = (2 * Math.PI * radius * sliceAngle) / 360;
  return Math.max(7, Math.min(baseSize, arc * 0.36));
}

/** Below this a phone cannot show the name legibly. */
const SMALL_NAME = 13;
const LARGEST_NAME = 84;

/**
 * How large a name of that length can stand in its slice: it ends before the rim and the hub, and at its inner end,
 * where the slice is narrowest, it still keeps between the edges.
 */
function getRoomForName(sliceAngle: number, radius: number, length: number): number {
  const alongRadius = (2 * Math.min(radius - HUB, RADIUS - 12 - radius)) / length;
  const spread = (Math.min(sliceAngle, 70) * Math.PI) / 180;
  const acrossSlice = (0.9 * spread * radius) / (1 + (spread * length) / 2);
  return clamp(Math.min(alongRadius, acrossSlice), 5, LARGEST_NAME);
}

/** No name stands upside down. */
export function getReadableLabelAngle(visualAngle: number): number {
  const angle = ((((visualAngle + 180) % 360) + 360) % 360) - 180;
  if (angle > 90) return angle - 180;
  return angle < -90 ? angle + 180 : angle;
}

const LONGEST_NAMES: readonly [optionsAbove: number, length: number][] = [
  [32, 3],
  [18, 4],
  [10, 6],
];

const longestNameOf = (count: number): number => LONGEST_NAMES.find(([above]) => count > above)?.[1] ?? 8;

/** Two that begin alike are told apart by how they go on. */
export function nameOptions(texts: readonly string[], count: number): string[] {
  const names = texts.map((text) => formatWheelLabel(text, count));
  return names.map((name, place) => {
    const [, ...rest] = phrasesOf(texts[place] ?? '');
    const ending = rest.join('');
    const isShared = names.indexOf(name) !== names.lastIndexOf(name);
    return isShared && ending && ending.length <= longestNameOf(count) ? ending : name;
  });
}

/**
 * Without punctuation and, in longer texts, without what stands in brackets. What is too long ends after a phrase,
 * unless a single character would be left of it.
 */
export function formatWheelLabel(text: string, count: number): string {
  const plain = text.replace(/\s/g, '');
  const isLong = phrasesOf(plain).join('').length > 4;
  const phrases = phrasesOf((isLong && plain.replace(/[（(].*?[）)]/g, '')) || plain);
  const length = longestNameOf(count);
  const fitting = phrases
    .filter((_, place) => phrases.slice(0, place + 1).join('').length <= length)
    .join('');
  return fitting.length > 1 ? fitting : phrases.join('').slice(0, length);
}

const phrasesOf = (text: string): string[] => text.split(/[，。！？、]/);

export function getWheelDensityClass(count: number): string {
  if (count > 32) return 'wheel-ultra-dense';
  if (count > 18) return 'wheel-dense';
  return count > 10 ? 'wheel-medium' : 'wheel-readable';
}

// Weights, for the debug mode

function getWheelLabelTitle(option: WeightedWheelOption): string {
  return state.debugMode ? `${option.text}，${formatWeightDebug(option)}` : option.text;
}

export function formatWeightDebug({
  baseWeight,
  weight,
  adjusted,
}: Pick<WeightedWheelOption, 'baseWeight' | 'weight' | 'adjusted'>): string {
  return adjusted
    ? `基础 ${trimWeight(baseWeight)} / 调整 ${trimWeight(weight)}`
    : `权重 ${trimWeight(baseWeight)}`;
}

/** At most two decimals. */
export function trimWeight(weight: number): string {
  return trimFraction(weight, 2);
}
