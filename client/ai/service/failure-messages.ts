// The messages about failures, told with the settings as they stand on this page.
import * as messages from '../../../game/ai/replies/failure-message.ts';
import { state } from '../../../game/state/state.ts';
import { readAiByokKey } from './own-key.ts';
import { getAiProviderMode, getAiProviderSettings } from './provider-settings.ts';

/**
 * The settings are spread last, so no option of the caller can replace them, and they are read
 * when the message is made, not when the request was sent.
 */
export const formatAiProviderFailureMessage = (
  error: unknown,
  options: { taskLabel?: string } = {},
): string =>
  messages.formatAiProviderFailureMessage(error, { ...options, settings: getAiProviderSettings() });

/**
 * hasStoredKey asks the stores alone: a key that is only typed into its field does not count.
 */
export const buildAiFailureMessage = (error: unknown): string =>
  messages.buildAiFailureMessage(error, {
    settings: getAiProviderSettings(),
    hasStoredKey: readAiByokKey() !== '',
    debugMode: state.debugMode,
  });

export const getAiEndpointModeHint = (): string => messages.getAiEndpointModeHint(getAiProviderMode());
