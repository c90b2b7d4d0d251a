// Which backend the operations talk to: what a caller says, else what the player has saved, else what the active
// room was entered with, else what suits the place from which the page came.
import { persistentStore } from '../../platform/storage.ts';
import { BACKEND_MODE_STORAGE_KEY, CUSTOM_ENDPOINT_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { DEFAULT_RULES } from '../constants.ts';
import { normalizeBackendMode, normalizeEndpoint, type OnlineBackendSettings } from '../requests.ts';
import { uiState } from '../state.ts';
import { getSameOriginOfficialEndpoint } from './endpoint.ts';

/** As a form holds them. */
export interface BackendChoice {
  backendMode?: string | undefined;
  endpoint?: string | undefined;
}

export function getBackendSettings(choice: BackendChoice = {}): OnlineBackendSettings {
  const platform = getPlatformDefaultBackendSettings();
  // Where the page's own server keeps rooms, that server is the official one.
  const isOwnServerDefault = platform.backendMode === 'custom_endpoint' && !('backendMode' in choice);
  const earlierMode = [persistentStore.read(BACKEND_MODE_STORAGE_KEY), uiState.backendMode].find(
    (mode) => mode && !(isOwnServerDefault && mode === 'official_endpoint'),
  );
  const earlierEndpoint = persistentStore.read(CUSTOM_ENDPOINT_STORAGE_KEY) || uiState.endpoint;
  return {
    backendMode: normalizeBackendMode(choice.backendMode || earlierMode || platform.backendMode),
    endpoint: normalizeEndpoint(choice.endpoint || earlierEndpoint || platform.endpoint),
  };
}

export const shouldUseRemote = (choice: BackendChoice = {}): boolean =>
  getBackendSettings(choice).backendMode !== 'local_mock_backend';

export function saveBackendSettings(choice: BackendChoice): OnlineBackendSettings {
  const settings = {
    backendMode: normalizeBackendMode(choice.backendMode),
    endpoint: normalizeEndpoint(choice.endpoint),
  };
  persistentStore.write(BACKEND_MODE_STORAGE_KEY, settings.backendMode);
  if (settings.endpoint) persistentStore.write(CUSTOM_ENDPOINT_STORAGE_KEY, settings.endpoint);
  else persistentStore.remove(CUSTOM_ENDPOINT_STORAGE_KEY);
  Object.assign(uiState, settings);
  return settings;
}

export function clearBackendSettings(): OnlineBackendSettings {
  persistentStore.remove(BACKEND_MODE_STORAGE_KEY);
  persistentStore.remove(CUSTOM_ENDPOINT_STORAGE_KEY);
  Object.assign(uiState, getPlatformDefaultBackendSettings());
  return getBackendSettings();
}

function getPlatformDefaultBackendSettings(): OnlineBackendSettings {
  const endpoint = getSameOriginOfficialEndpoint();
  return { backendMode: endpoint ? 'custom_endpoint' : DEFAULT_RULES.backend.defaultMode, endpoint };
}
