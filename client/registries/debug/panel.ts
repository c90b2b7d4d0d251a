// The debug panel as data: its state and its sections. Nothing here draws it.
import { recordOf } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import { createSubmodule } from '../../../game/registry/buckets.ts';

/**
 * Limit per section; the first rows are kept and later ones dropped.
 */
const MAX_ROWS = 100;

export interface PanelSection {
  id: string;
  title: string;
  status: string;
  rows: unknown[];
}

export interface PanelState {
  enabled: boolean;
  mounted: boolean;
  targetId: string;
  sections: PanelSection[];
  updatedAt: string;
}

type PanelOptions = { readonly [Field in keyof PanelState]?: unknown };

/**
 * After this first value only `hold` assigns the state, so every new state passes through
 * `createPanelState`.
 */
let panel = createPanelState();

export const debugPanel = createSubmodule(
  'VeskDebugPanel',
  { layer: 'debug-panel', behavior: 'descriptor-only', defaultEnabled: false },
  {
    initialize: (options?: PanelOptions): PanelState => hold(options),
    createPanelState,
    // Rebuilding the state serves as the copy: the caller gets new section objects and row lists,
    // though the row values themselves are shared.
    getPanelState: (): PanelState => createPanelState(panel),
    setPanelEnabled: (value: unknown, options: PanelOptions = {}): PanelState =>
      change({ ...options, enabled: value === true }),
    // Replaces the whole list; sections are not merged by id.
    setSections: (sections: unknown): PanelState => change({ sections }),
    // Works from its arguments alone and neither reads nor changes the held state. Sections are
    // included even when `enabled` is false.
    buildPanelDescriptor(
      sections: unknown,
      options: { enabled?: unknown; title?: unknown; createdAt?: string } = {},
    ) {
      return {
        schema: 'vesk-debug-panel-descriptor',
        version: 1,
        enabled: options.enabled === true,
        title: String(options.title || 'Debug'),
        sections: copySections(sections),
        createdAt: options.createdAt || new Date().toISOString(),
        domBehavior: 'none',
      };
    },
    // Counts as mounted unless `mounted` is exactly false. While the panel is disabled the call
    // leaves no trace but the new time, because `createPanelState` drops both mount fields.
    markPanelMounted: (targetId: unknown, options: { mounted?: unknown } = {}): PanelState =>
      change({ mounted: options.mounted !== false, targetId }),
    resetPanel: (): PanelState => hold(),
  },
);

/**
 * A disabled panel is never mounted and has no target, but it keeps its sections. Disabling and
 * enabling again thus brings back the sections, not the mount, which must be marked anew.
 */
function createPanelState(options: PanelOptions = {}): PanelState {
  const enabled = options.enabled === true;
  return {
    enabled,
    mounted: enabled && options.mounted === true,
    targetId: enabled ? toSafeText(options.targetId) : '',
    sections: copySections(options.sections),
    updatedAt: toSafeText(options.updatedAt),
  };
}

function change(changes: PanelOptions): PanelState {
  // The time comes last, so a change cannot bring its own `updatedAt`.
  return hold({ ...panel, ...changes, updatedAt: new Date().toISOString() });
}

/**
 * Builds the state twice, once to keep and once to hand out, so that the caller's edits to
 * sections do not reach the held ones. Without options it returns to the disabled state with no
 * sections.
 */
function hold(options?: PanelOptions): PanelState {
  panel = createPanelState(options);
  return createPanelState(panel);
}

function copySections(sections: unknown): PanelSection[] {
  // Anything but an array replaces the sections with none instead of throwing.
  if (!Array.isArray(sections)) return [];
  return sections.map((given) => {
    const section = recordOf(given);
    return {
      id: toSafeText(section.id),
      title: toSafeText(section.title),
      status: toSafeText(section.status),
      rows: Array.isArray(section.rows) ? section.rows.slice(0, MAX_ROWS) : [],
    };
  });
}
