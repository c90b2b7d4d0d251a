// The problem report: what happened lately, how the page stands now, and which keys, never values, it stores.
import { PLATFORM_BUILD_VERSION } from '../../../game/base/build.ts';
import { lookUp, lookUpByText } from '../../../game/registry/namespaces.ts';
import type { BattlePageState } from '../../duel/battle-page/battle-page.ts';
import type { DeviceIdentitySummary } from '../device-identity.ts';
import { type EventEntry, errors, events, type RequestEntry, requests } from './buffers.ts';
import { cleanAddress, cleanText, cleanValue, isSensitiveName } from './redaction.ts';

/**
 * Takes a snapshot of the page for the problem report, in one synchronous pass. buildReport copies
 * the three recorded lists, then reads the page, the wheel and duel areas, the published modules
 * and both storages. Recorded entries were cleaned when they were recorded and go in unchanged;
 * free text read here passes through the cleaners first. A module or element that is not there
 * yields empty values, zeros or false, so a report can be made from a half-started page.
 */
export const REPORT_SCHEMA = 'vesk-diagnostic-report.v2';
export const REPORT_VERSION = '2.0.0';

export interface DiagnosticReport {
  schema: typeof REPORT_SCHEMA;
  version: typeof REPORT_VERSION;
  status: 'diagnostic';
  generatedAt: string;
  /**
   * Derived from the function, so a field added there joins the report's type by itself.
   */
  manifest: ReturnType<typeof describePage>;
  clientEvents: EventEntry[];
  requests: RequestEntry[];
  errors: EventEntry[];
  stateSummary: ReturnType<typeof summarizeState>;
  storage: { localStorage: StorageSummary; sessionStorage: StorageSummary; valuesIncluded: false };
  privacy: typeof privacy;
}

/**
 * Fixed statements that nothing here computes. Whoever adds something to the report must see that
 * they still hold.
 */
const privacy = {
  diagnosticOnly: true,
  rawInstallationIdIncluded: false,
  requestHeadersIncluded: false,
  requestBodiesIncluded: false,
  responseBodiesIncluded: false,
  storageValuesIncluded: false,
  fullStoryOrChatIncluded: false,
  sensitiveValuesRedacted: true,
} as const;

/**
 * The lists are copied, so events recorded later do not grow a finished report; the entries
 * themselves are shared. The storages are passed as functions because merely touching
 * window.localStorage can throw, and that must happen inside summarizeStorage's try.
 */
export function buildReport(): DiagnosticReport {
  return {
    schema: REPORT_SCHEMA,
    version: REPORT_VERSION,
    status: 'diagnostic',
    generatedAt: new Date().toISOString(),
    manifest: describePage(),
    clientEvents: [...events],
    requests: [...requests],
    errors: [...errors],
    stateSummary: summarizeState(),
    storage: {
      localStorage: summarizeStorage(() => window.localStorage),
      sessionStorage: summarizeStorage(() => window.sessionStorage),
      valuesIncluded: false,
    },
    privacy: { ...privacy },
  };
}

function describePage() {
  // Undefined if the identity module has not been published; the report then says null.
  const identity: DeviceIdentitySummary | undefined = lookUp('VeskDeviceIdentity')?.getSummary();
  return {
    buildVersion: PLATFORM_BUILD_VERSION,
    pagePath: cleanAddress(window.location.href),
    title: cleanText(document.title, 160),
    platform: cleanText(document.documentElement.getAttribute('data-vesk-app-runtime') || 'web', 40),
    language: cleanText(navigator.language, 40),
    timezone: cleanText(Intl.DateTimeFormat().resolvedOptions().timeZone, 80),
    online: navigator.onLine,
    viewport: {
      width: window.innerWidth,
      height: window.innerHeight,
      pixelRatio: window.devicePixelRatio,
    },
    userAgent: cleanText(navigator.userAgent, 360),
    deviceIdentity: cleanValue(identity ?? null),
  };
}

function summarizeState() {
  // Only six named fields of this state are taken over below; whatever else it holds stays out of
  // the report.
  const battle: BattlePageState | undefined = lookUp('VeskBattlePage')?.getBattlePageState();
  const wheelArea = document.getElementById('wheelArea');
  const duelCards = document.getElementById('duelCards');
  const drawButton = document.getElementById('drawBtn');
  // The two choice counts differ in kind: the visible ones leave out disabled and hidden choices,
  // the selected ones do not. With three choices, one disabled and one selected but hidden, both
  // counts are 1. The draw button is tested with `:disabled`, which also covers a button disabled
  // through its fieldset.
  return {
    activeTab: cleanText(document.querySelector('.tab.active')?.getAttribute('data-tab'), 80),
    activePanelId: cleanText(document.querySelector('.tab-panel.active')?.id, 80),
    battlePage: cleanValue({
      activePage: battle?.activePage ?? '',
      mode: battle?.mode ?? '',
      activeBattleId: battle?.activeBattleId ?? '',
      activeRoomId: battle?.activeRoomId ?? '',
      playerSide: battle?.playerSide ?? '',
      localLocked: battle?.localLocked ?? false,
    }),
    wheel: {
      visibleChoiceCount: findIn(wheelArea, '[data-choice]:not([disabled])').filter(isShown).length,
      selectedChoiceCount: findIn(wheelArea, '[data-choice].selected, [data-choice][aria-pressed="true"]')
        .length,
      resultVisible: isShown(document.getElementById('resultCard')),
      drawDisabled: drawButton?.matches(':disabled') ?? false,
    },
    battle: {
      visibleCards: findIn(duelCards, 'button, [data-card-id]').filter(isShown).length,
      selectedCards: findIn(duelCards, '.selected, [aria-pressed="true"]').length,
    },
    modules: {
      entry: isPresent('VeskEntry'),
      site: isPresent('VeskSite'),
      runtime: isPresent('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__'),
      online: isPresent('VeskOnline'),
      deviceIdentity: isPresent('VeskDeviceIdentity'),
    },
  };
}

/**
 * Tells whether something truthy stands under the name, not whether it has been initialized.
 */
const isPresent = (name: string): boolean => Boolean(lookUpByText(name));

const findIn = (area: Element | null, selector: string): Element[] =>
  area ? [...area.querySelectorAll(selector)] : [];

/** By the element's own style; whatever it stands in is not asked. */
function isShown(element: Element | null): boolean {
  if (!element || element.hasAttribute('hidden')) return false;
  // Computed visibility is inherited, so a parent's "hidden" counts here, while a parent's
  // `display: none` does not.
  const { display, visibility } = getComputedStyle(element);
  return display !== 'none' && visibility !== 'hidden';
}

interface StorageSummary {
  available: boolean;
  /**
   * Counts all named keys, though the list beside it stops at 100: with 130 keys this is 130 and
   * the list has 100.
   */
  keyCount: number;
  keys: { key: string; sensitive: boolean; valueLength: number; valueIncluded: false }[];
}

function summarizeStorage(reach: () => Storage): StorageSummary {
  try {
    const storage = reach();
    // An index without a key gives null, which becomes an empty name and is dropped.
    const names = Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? '').filter(
      Boolean,
    );
    // The name is cleaned for showing, since a key can itself contain a secret, but the value is
    // measured under the raw name, as the cleaned one might not be found.
    const keys = names.slice(0, 100).map((name) => ({
      key: cleanText(name, 120),
      sensitive: isSensitiveName(name),
      valueLength: measure(storage, name),
      valueIncluded: false as const,
    }));
    return { available: true, keyCount: names.length, keys };
  } catch {
    // Reached when the browser denies the storage; the rest of the report is still built.
    return { available: false, keyCount: 0, keys: [] };
  }
}

/**
 * Has its own try, so that one unreadable value does not cost the whole list.
 */
function measure(storage: Storage, key: string): number {
  try {
    return storage.getItem(key)?.length ?? 0;
  } catch {
    // Sets a failed read apart from 0, which stands for an empty value or a key that has gone.
    return -1;
  }
}
