// Saves a card's file wherever the platform allows.
import { sanitizeLoginCardStorageFilename } from '../../../game/login-card/file-names.ts';
import { reportsNativePlatform } from '../../platform/native-bridges.ts';
import { detectMobileBrowser, triggerBrowserSave } from './browser-save.ts';
import { saveOnPhone } from './phone-library.ts';
import { promptForMobileSave } from './save-prompt.ts';
import type { CardFile, CardStorageResult } from './types.ts';

export interface SaveFileOptions {
  ownerId?: string;
  contentUri?: string;
  /** False when the call comes straight from a tap, so that a phone's browser needs no other. */
  requireMobileConfirmation?: boolean;
}

export function saveLoginCardFile(
  bytes: Uint8Array,
  name: string,
  { ownerId = '', contentUri = '', requireMobileConfirmation = true }: SaveFileOptions = {},
): Promise<CardStorageResult> {
  const filename = sanitizeLoginCardStorageFilename(name);
  const file: CardFile = { bytes, filename, type: 'image/png', ownerId, contentUri };
  if (reportsNativePlatform()) return saveOnPhone(file);
  return requireMobileConfirmation && detectMobileBrowser()
    ? promptForMobileSave(file)
    : triggerBrowserSave(file);
}
