// What goes with a request to a room: who asks and where, its id, and how long it may take.

import { memberOf } from '../../game/base/lists.ts';
import { trimmedText } from '../../game/login-card/fields.ts';
import type { RoomOperation } from '../../game/online/protocol.ts';
import type { OnlineSide } from '../../game/online/sides.ts';
import { lookUp } from '../../game/registry/namespaces.ts';
import {
  BACKEND_MODES,
  type BackendMode,
  REMOTE_LOCK_OPERATION_TIMEOUT_MS,
  REMOTE_OPERATION_TIMEOUT_MS,
} from './constants.ts';

export interface OnlineBackendSettings {
  backendMode: BackendMode;
  endpoint: string;
}

/** What every operation may be told. What is left out is taken from the page's state and its stored settings. */
export interface OperationOptions {
  backendMode?: BackendMode | '' | undefined;
  endpoint?: string | undefined;
  playerId?: string | undefined;
  side?: OnlineSide | '' | undefined;
  requestId?: string | undefined;
  timeoutMs?: number | undefined;
}

const LOCK_OPERATIONS: readonly RoomOperation[] = [
  'lockTurn',
  'lockCharacter',
  'resolveTurnIfReady',
  'startCompetitionRoom',
];

export function getRemoteOperationTimeoutMs(operation: RoomOperation): number {
  return LOCK_OPERATIONS.includes(operation) ? REMOTE_LOCK_OPERATION_TIMEOUT_MS : REMOTE_OPERATION_TIMEOUT_MS;
}

export function makeRequestId(operation: string): string {
  return [
    (operation || 'op').slice(0, 20),
    Date.now().toString(36),
    Math.random().toString(36).slice(2, 8),
  ].join('_');
}

export const normalizeBackendMode = (value: unknown): BackendMode =>
  memberOf(BACKEND_MODES, value) ?? 'local_mock_backend';

/** Empty for what is no absolute http or https address. */
export function normalizeEndpoint(value: unknown): string {
  try {
    const address = new URL(trimmedText(value));
    address.hash = '';
    return /^https?:$/.test(address.protocol) ? address.href : '';
  } catch {
    return '';
  }
}

/** Empty, or with one slash before it and none behind. */
export function getBackendBasePath(): string {
  const path = trimmedText(lookUp('__VESK_BACKEND_BASE_PATH__')).replace(/^\/+|\/+$/g, '');
  return path && `/${path}`;
}

export function buildBackendUrl(pathname = '/'): string {
  return `${getBackendBasePath()}${pathname.startsWith('/') ? '' : '/'}${pathname}`;
}
