// Badges, progress bars and buttons: their models, and the markup made from them.
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { memberOf } from '../../../game/base/lists.ts';
import { finiteOr } from '../../../game/base/numbers.ts';
import { escapeHtml, toSafeText } from '../../../game/base/text.ts';
import { createUiModule } from './module.ts';
import {
  clamp,
  clampRatio,
  classNames,
  escapeAttribute,
  formatPercent,
  htmlAttribute,
} from './render-helpers.ts';

/**
 * Turns loose input into complete models for badges, progress bars and buttons, then writes those
 * models as HTML text or applies a button state to an element. Each render or apply operation
 * builds its model first, so defaults and limits are settled in the create functions. Caller text
 * is escaped only when markup is written; the models themselves hold it unescaped.
 */
const BADGE_TONES = [
  'neutral',
  'info',
  'success',
  'warning',
  'danger',
  'beta',
  'candidate',
  'muted',
] as const;

export interface BadgeModel {
  label: string;
  tone: (typeof BADGE_TONES)[number];
  title: string;
  hidden: boolean;
  className: string;
}

export interface ProgressModel {
  min: number;
  max: number;
  value: number;
  ratio: number;
  percentText: string;
  label: string;
  className: string;
}

export interface ButtonState {
  disabled: boolean;
  busy: boolean;
  selected: boolean;
  pressed: boolean;
  label: string;
  title: string;
  className: string;
  ariaDisabled: 'true' | 'false';
}

/** A record with any of the model's fields, or the one value that matters. */
type Input = unknown;
type Options = Readonly<JsonRecord>;

export const components = {
  ...createUiModule(
    { namespace: 'VESKUIComponents', layer: 'ui-components', behavior: 'low-risk-component-helper' },
    {
      createBadgeModel,
      renderBadge(input: Input, options?: Options): string {
        const badge = createBadgeModel(input, options);
        // A badge with an empty label counts as hidden too, so it leaves no empty span behind.
        if (badge.hidden) return '';
        const attributes = htmlAttribute('class', badge.className) + htmlAttribute('title', badge.title);
        return `<span${attributes}>${escapeHtml(badge.label)}</span>`;
      },
      createProgressModel,
      renderProgress(input: Input, options?: Options): string {
        const progress = createProgressModel(input, options);
        const attributes = [
          htmlAttribute('class', progress.className),
          htmlAttribute('role', 'progressbar'),
          htmlAttribute('aria-valuemin', progress.min),
          htmlAttribute('aria-valuemax', progress.max),
          htmlAttribute('aria-valuenow', progress.value),
          htmlAttribute('aria-label', progress.label),
        ].join('');
        // The width comes from the ratio, not from the raw value: value 3 between 0 and 4 gives
        // ratio 0.75 and fills three quarters.
        const width = `width: ${escapeAttribute(progress.percentText)};`;
        return `<div${attributes}><span class="ui-progress-fill" style="${width}"></span></div>`;
      },
      createButtonState,
      applyButtonState(button: HTMLButtonElement | null | undefined, input?: Options): ButtonState {
        const state = createButtonState(input);
        // Without a button the state is still computed and returned, so callers can use it before
        // the element exists.
        if (!button) return state;
        button.disabled = state.disabled;
        button.setAttribute('aria-disabled', state.ariaDisabled);
        button.setAttribute('aria-pressed', String(state.pressed));
        // Only these two classes are switched, so the element's other classes survive. The model's
        // className, including "active", is used by renderButtonAttributes and not here.
        button.classList.toggle('is-busy', state.busy);
        button.classList.toggle('selected', state.selected);
        // An empty title or label leaves the present one in place. Setting textContent removes
        // child elements of the button, such as an icon.
        if (state.title) button.title = state.title;
        if (state.label) button.textContent = state.label;
        return state;
      },
      // Disabled is passed as a boolean, giving a bare attribute or none. Pressed is passed as
      // text, because htmlAttribute would drop a false and the "false" state would never be
      // written.
      renderButtonAttributes(input?: Options): string {
        const state = createButtonState(input);
        return [
          htmlAttribute('type', 'button'),
          htmlAttribute('class', state.className),
          htmlAttribute('title', state.title),
          htmlAttribute('disabled', state.disabled),
          htmlAttribute('aria-disabled', state.ariaDisabled),
          htmlAttribute('aria-pressed', String(state.pressed)),
        ].join('');
      },
    },
  ),
  expectedDependencies: ['VESKUIRenderHelpers optional'],
};

function createBadgeModel(input: Input, options: Options = {}): BadgeModel {
  const source = isRecord(input) ? input : { label: input };
  const label = toSafeText(source.label);
  const asked = source.tone || options.tone;
  // options.tone is asked only when the input has no tone of its own. An input tone outside the
  // list becomes neutral without trying options.tone.
  const tone = memberOf(BADGE_TONES, asked) ?? 'neutral';
  // Here options win over the input, the reverse of tone and title. With "ui-badge" and tone
  // "info" the classes are "ui-badge ui-badge--info".
  const baseClass = toSafeText(options.baseClass || source.baseClass || 'ui-badge');
  return {
    label,
    tone,
    title: toSafeText(source.title || options.title),
    hidden: Boolean(source.hidden || options.hidden || label === ''),
    className: classNames(baseClass, `${baseClass}--${tone}`, source.className, options.className),
  };
}

function createProgressModel(input: Input, options: Options = {}): ProgressModel {
  const source = isRecord(input) ? input : { value: input };
  // An undefined bound falls through to the options, but null counts as 0 because Number(null) is
  // 0. An options.max of 0 is falsy and becomes 1.
  const min = finiteOr(Number(source.min), Number(options.min || 0));
  const max = finiteOr(Number(source.max), Number(options.max || 1));
  const value = finiteOr(Number(source.value), min);
  // An empty or reversed range gives 0 and avoids dividing by zero. With min 10, max 20 and value
  // 15 the ratio is 5 / 10 = 0.5.
  const ratio = max > min ? clampRatio((value - min) / (max - min)) : 0;
  return {
    min,
    max,
    value: clamp(value, min, max),
    ratio,
    percentText: formatPercent(ratio, { digits: options.digits }),
    label: toSafeText(source.label || options.label),
    className: classNames(
      options.baseClass || source.baseClass || 'ui-progress',
      source.className,
      options.className,
    ),
  };
}

function createButtonState(input: Options = {}): ButtonState {
  const busy = Boolean(input.busy);
  // A busy button is disabled as well, even if the input says disabled: false.
  const disabled = Boolean(input.disabled) || busy;
  const selected = Boolean(input.selected);
  // Pressed follows selected unless the input has a pressed key. The key alone decides, so {
  // selected: true, pressed: undefined } gives pressed false.
  return {
    disabled,
    busy,
    selected,
    pressed: 'pressed' in input ? Boolean(input.pressed) : selected,
    label: toSafeText(input.label),
    title: toSafeText(input.title || ''),
    className: classNames(input.className, { 'is-busy': busy, selected, active: input.active }),
    ariaDisabled: disabled ? 'true' : 'false',
  };
}
