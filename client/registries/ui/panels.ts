// Tabs and their panels: which are active, which are hidden, and a line that tells a status.
import { toSafeText } from '../../../game/base/text.ts';
import { createUiModule } from './module.ts';
import { classNames } from './render-helpers.ts';

/**
 * Works out which tab and panel are active and writes that to the elements as classes, the hidden
 * property and ARIA attributes. A group sync reads an id from each trigger and panel, compares it
 * with the active id and passes the result to the single-element operations. Inactive elements are
 * written too, so a sync also undoes the previous selection. The elements hold the only lasting
 * state.
 */
export interface PanelInput {
  id?: string;
  active?: boolean;
  hidden?: boolean;
  activeClass?: string;
  baseClass?: string;
  className?: string;
}

export interface PanelState {
  id: string;
  active: boolean;
  hidden: boolean;
  activeClass: string;
  className: string;
}

interface TriggerInput {
  active?: boolean;
  activeClass?: string;
  controls?: string;
}

export interface PanelGroup {
  triggers?: Iterable<HTMLElement>;
  panels?: Iterable<HTMLElement>;
  activeId?: unknown;
  activeClass?: string;
  panelPrefix?: string;
  dataKey?: string;
}

export const panels = {
  ...createUiModule(
    { namespace: 'VESKUIPanels', layer: 'ui-panels', behavior: 'panel-state-helper' },
    {
      createPanelState,
      applyPanelState,
      applyTriggerState,
      getPanelIdFromTrigger,
      syncPanelGroup(group: PanelGroup = {}) {
        const { activeClass = 'active', panelPrefix = '', dataKey } = group;
        // An empty active id matches triggers without a data value and panels without an id.
        const activeId = toSafeText(group.activeId);
        // The iterables are copied into arrays because they may allow only one pass, and their
        // lengths are needed for the result.
        const triggers = [...(group.triggers ?? [])];
        const shown = [...(group.panels ?? [])];
        for (const trigger of triggers) {
          const id = getPanelIdFromTrigger(trigger, dataKey);
          // With prefix "panel-" a trigger for "map" gets aria-controls "panel-map", which has to
          // be the id of the panel element to be of use.
          applyTriggerState(trigger, { active: id === activeId, activeClass, controls: panelPrefix + id });
        }
        // A panel may carry the id with or without the prefix: for active id "map" and prefix
        // "panel-", both "map" and "panel-map" are active. The element id goes before
        // data-panel-id.
        for (const panel of shown) {
          const id = panel.id || panel.dataset.panelId || '';
          applyPanelState(panel, {
            id,
            active: [activeId, panelPrefix + activeId].includes(id),
            activeClass,
          });
        }
        return { activeId, triggerCount: triggers.length, panelCount: shown.length };
      },
      setStatusText(
        target: Element | null | undefined,
        text: unknown,
        options: { error?: boolean; errorClass?: string } = {},
      ): { text: string; error: boolean } {
        const status = { text: toSafeText(text), error: Boolean(options.error) };
        // Written as textContent, so markup in the text is shown literally and not parsed.
        if (target) target.textContent = status.text;
        // The class is also removed when there is no error, so a later normal status clears an
        // earlier error look.
        target?.classList.toggle(options.errorClass || 'error-text', status.error);
        return status;
      },
    },
  ),
  expectedDependencies: ['VESKUIRenderHelpers optional'],
};

/**
 * Hidden is the opposite of active unless given. An explicit value wins, so a panel can be active
 * and hidden at once.
 */
function createPanelState(input: PanelInput = {}): PanelState {
  const active = Boolean(input.active);
  const activeClass = input.activeClass || 'active';
  return {
    id: input.id ?? '',
    active,
    hidden: input.hidden ?? !active,
    activeClass,
    className: classNames(input.baseClass, input.className, active && activeClass),
  };
}

function applyPanelState(panel: HTMLElement | null | undefined, input?: PanelInput): PanelState {
  const state = createPanelState(input);
  if (!panel) return state;
  // Only the active class is switched; the state's className is not written, so other classes on
  // the panel stay. The class must be a single name, since classList.toggle throws on whitespace.
  panel.classList.toggle(state.activeClass, state.active);
  panel.hidden = state.hidden;
  panel.setAttribute('aria-hidden', String(state.hidden));
  return state;
}

function applyTriggerState(trigger: HTMLElement | null | undefined, input: TriggerInput = {}) {
  const state = { active: Boolean(input.active), activeClass: input.activeClass || 'active' };
  trigger?.classList.toggle(state.activeClass, state.active);
  trigger?.setAttribute('aria-selected', String(state.active));
  // Without a controls value, an aria-controls attribute already on the trigger is left alone.
  if (input.controls) trigger?.setAttribute('aria-controls', input.controls);
  return state;
}

/**
 * The key is a dataset name in camel case: "panelId" reads data-panel-id. A missing trigger or
 * attribute gives an empty id.
 */
function getPanelIdFromTrigger(trigger: HTMLElement | null | undefined, dataKey = 'tab'): string {
  return trigger?.dataset[dataKey] ?? '';
}
