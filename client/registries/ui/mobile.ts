// The top bar on phones: when it makes room while the player scrolls, and the classes that say so.
import { createUiModule } from './module.ts';

/**
 * Decides from two scroll offsets whether the top bar should be hidden, and switches a class to
 * match. Applying the class builds a class state, which in turn asks the hiding rule. Nothing is
 * remembered here and no listener is installed: the caller keeps the returned lastY and hidden and
 * passes them back as lastY and previousHidden next time.
 */
const constants = Object.freeze({
  defaultQuery: '(max-width: 640px)',
  defaultScrollDelta: 8,
  defaultMinHideAfter: 72,
  defaultBodyClass: 'mobile-topbar-hidden',
});

export interface TopbarInput {
  isMobile?: boolean;
  currentY?: number;
  lastY?: number;
  hideAfter?: number;
  scrollDelta?: number;
  previousHidden?: boolean;
  className?: string;
}

export interface TopbarClassState {
  hidden: boolean;
  className: string;
  lastY: number;
}

type Viewport = Pick<Window, 'scrollY' | 'matchMedia'>;

export const mobile = {
  ...createUiModule(
    {
      namespace: 'VESKUIMobile',
      layer: 'ui-mobile',
      behavior: 'mobile-class-helper',
      installsListeners: false,
    },
    {
      readScrollY: (viewport: Partial<Viewport> = window): number => offset(viewport.scrollY),
      matchesViewport,
      getTopbarHideAfter(
        topbar?: Element | null,
        options: { minHideAfter?: number; offset?: number } = {},
      ): number {
        const height = topbar?.getBoundingClientRect().height ?? 0;
        const least = options.minHideAfter ?? constants.defaultMinHideAfter;
        // The bar may hide once most of its height has scrolled by, but never before the minimum.
        // A height of 120 gives 120 - 32 = 88; a height of 56 gives 24, so the default minimum of
        // 72 applies. A missing bar counts as height 0.
        return Math.round(Math.max(least, height - (options.offset ?? 32)));
      },
      shouldHideTopbar,
      createTopbarClassState,
      applyTopbarClass(target: Element | null | undefined, input?: TopbarInput): TopbarClassState {
        const state = createTopbarClassState(input);
        target?.classList.toggle(state.className, state.hidden);
        return state;
      },
      createResponsiveClassMap(
        input: {
          mobile?: boolean;
          query?: string;
          viewport?: Partial<Viewport>;
          topbarHidden?: boolean;
        } = {},
      ): Record<'is-mobile' | 'is-desktop' | 'mobile-topbar-hidden', boolean> {
        // An explicit mobile flag wins, and the media query is asked only when there is none.
        const isMobile = input.mobile ?? matchesViewport(input.query, input.viewport);
        return {
          'is-mobile': isMobile,
          'is-desktop': !isMobile,
          'mobile-topbar-hidden': Boolean(input.topbarHidden),
        };
      },
    },
  ),
  constants,
};

function matchesViewport(
  query: string = constants.defaultQuery,
  viewport: Partial<Viewport> = window,
): boolean {
  // A viewport without matchMedia counts as not matching, which makes it a desktop.
  return viewport.matchMedia?.(query).matches ?? false;
}

function shouldHideTopbar(input: TopbarInput = {}): boolean {
  const currentY = offset(input.currentY);
  const lastY = offset(input.lastY);
  // At or above the threshold position the bar shows whatever the direction, so it cannot stay
  // hidden at the start of the page.
  if (!input.isMobile || currentY <= (input.hideAfter ?? constants.defaultMinHideAfter)) return false;
  // Small movements keep the previous state, so the bar does not flicker. With lastY 200 and the
  // default delta of 8, 205 changes nothing, 210 hides the bar and 190 shows it.
  if (Math.abs(currentY - lastY) < (input.scrollDelta ?? constants.defaultScrollDelta))
    return Boolean(input.previousHidden);
  return currentY > lastY;
}

function createTopbarClassState(input: TopbarInput = {}): TopbarClassState {
  return {
    hidden: shouldHideTopbar(input),
    className: input.className || constants.defaultBodyClass,
    lastY: offset(input.currentY),
  };
}

/** Pages that bounce at their upper end report offsets below 0. */
function offset(value: number | undefined): number {
  // Undefined and NaN become 0 as well, so the comparisons above always work with numbers.
  return Math.max(0, Number(value) || 0);
}
