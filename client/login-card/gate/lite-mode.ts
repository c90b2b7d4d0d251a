// The choice of lite mode at the gate. It is written into the duel's look before the runtime reads it.
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { persistentStore } from '../../platform/storage.ts';
import { DUEL_VISUAL_SETTINGS_STORAGE_KEY } from '../../platform/storage-keys.ts';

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

export function applyLiteMode(isChosen: boolean): void {
  const stored = readStoredLook();
  const { classList } = document.body;
  if (isChosen) {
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

export const isLiteModeStored = (): boolean => Boolean(readStoredLook()?.liteMode);

function readStoredLook(): JsonRecord | undefined {
  const stored = persistentStore.readJson(DUEL_VISUAL_SETTINGS_STORAGE_KEY);
  return isRecord(stored) ? stored : undefined;
}
