// The choice of lite mode at the gate. It is written into the duel's look before the runtime reads it.
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { persistentStore, sessionStore } from '../../platform/storage.ts';
import { DUEL_VISUAL_SETTINGS_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { hasEntered } from '../session/session.ts';
import { inputById } from './controls.ts';

const COMPETITION_LITE_DEFAULT_APPLIED_KEY = 'vesk-competition-lite-default-applied-v1';
/** One among the ways in, one in the welcome; they always say the same. */
const TOGGLES = ['loginLiteModeLoadToggle', 'loginWelcomeLiteModeLoadToggle'];

const liteLook = {
  theme: 'original',
  cardSkin: 'classic',
  compactCards: true,
  liteMode: true,
  customSkin: null,
} as const;

const liteClasses = ['duel-lite-mode', 'duel-lite-performance'];
const lookClasses = [
  'duel-theme-dark',
  'duel-card-skin-v224',
  'duel-card-skin-custom',
  'duel-card-skin-champion-brezzic',
  'duel-card-skin-ondessa-memorial-1',
  'duel-card-skin-ondessa-memorial-2',
];

let hasPlayerChosen = false;

export function bindLiteToggles(): void {
  // Who is let through again has no choice to make here: the earlier one stays.
  const isKept = hasEntered() ? Boolean(readStoredLook()?.liteMode) : findToggles().some(isTicked);
  tickToggles(isKept);
  for (const toggle of findToggles())
    toggle.addEventListener('change', () => {
      hasPlayerChosen = true;
      tickToggles(toggle.checked);
    });
}

/** A competition card is offered lite mode once in a browser session. */
export function markCompetitionLiteDefaultIfNeeded({ competition, nickname }: LoginCardPayload): void {
  if (!competition || hasPlayerChosen) return;
  const { name = '', serial = '' } = competition.cardType === 'competition' ? competition : {};
  const key = [COMPETITION_LITE_DEFAULT_APPLIED_KEY, name, serial, '', nickname].join('|');
  if (sessionStore.read(key) === 'yes') return;
  tickToggles(true);
  sessionStore.write(key, 'yes');
}

export function applyLiteModeLoadPreference(): void {
  const stored = readStoredLook();
  const { classList } = document.body;
  if (findToggles().some(isTicked)) {
    persistentStore.writeJson(DUEL_VISUAL_SETTINGS_STORAGE_KEY, { ...stored, ...liteLook });
    classList.remove(...lookClasses);
    classList.add(...liteClasses, 'duel-compact-cards', 'duel-card-skin-classic');
    return;
  }
  if (stored?.liteMode)
    persistentStore.writeJson(DUEL_VISUAL_SETTINGS_STORAGE_KEY, {
      ...stored,
      liteMode: false,
      compactCards: false,
    });
  classList.remove(...liteClasses);
}

const findToggles = (): HTMLInputElement[] => TOGGLES.flatMap((id) => inputById(id) ?? []);
const isTicked = (toggle: HTMLInputElement): boolean => toggle.checked;

function tickToggles(isChosen: boolean): void {
  for (const toggle of findToggles()) toggle.checked = isChosen;
}

function readStoredLook(): JsonRecord | undefined {
  const stored = persistentStore.readJson(DUEL_VISUAL_SETTINGS_STORAGE_KEY);
  return isRecord(stored) ? stored : undefined;
}
