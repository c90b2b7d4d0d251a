// The numbers by which the page waits, asks again and forgets.
import { deepFreeze } from '../../game/base/json.ts';

export const ONLINE_RULES_PATH = './data/online-room-rules-v0.1-candidate.json';

export const REMOTE_OPERATION_TIMEOUT_MS = 35_000;
export const REMOTE_LOCK_OPERATION_TIMEOUT_MS = 60_000;
export const REMOTE_CAPABILITY_CACHE_TTL_MS = 60_000;
export const ONLINE_DEBUG_LIMIT = 60;

export const BACKEND_MODES = ['local_mock_backend', 'official_endpoint', 'custom_endpoint'] as const;
export type BackendMode = (typeof BACKEND_MODES)[number];

/** The shipped rules may name another official endpoint. These three they cannot change. */
export const DEFAULT_RULES = deepFreeze({
  backend: { defaultMode: 'official_endpoint' },
  room: { roomIdLength: 6 },
  sync: { pollIntervalMs: 1600 },
} as const);
