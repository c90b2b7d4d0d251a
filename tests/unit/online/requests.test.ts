/*
 * Pins what the address and error helpers of the online client return for typed endpoints, base
 * paths, room errors and logged ids.
 */
import { expect, test, vi } from 'vitest';
import { enrichError, isRoomGoneError, maskId } from '../../../client/online/errors.ts';
import { buildBackendUrl, normalizeEndpoint } from '../../../client/online/requests.ts';

test.each([
  [' HTTP://Host/room#part ', 'http://host/room'],
  ['https://host', 'https://host/'],
  ['ftp://host/', ''],
  ['/online-room', ''],
])('the endpoint %j is %j', (typed, endpoint) => {
  expect(normalizeEndpoint(typed)).toBe(endpoint);
});

test.each([
  ['preview/', '/preview/online-room'],
  ['/', '/online-room'],
])('under the base path %j the rooms are at %j', (basePath, path) => {
  // The global is set after the imports have run, so the base path has to be read at the call, not
  // when the module loads.
  vi.stubGlobal('__VESK_BACKEND_BASE_PATH__', basePath);
  expect(buildBackendUrl('online-room')).toBe(path);
});

test('a room is gone by its status or by its words', () => {
  // A 404 counts with an empty message and also inside debugDetail; words count in either case of
  // letters and as a bare string.
  const errors = [
    enrichError('', { status: 404 }),
    new Error('Room NOT found'),
    '房间已关闭',
    enrichError('boom', { status: 500 }),
    { debugDetail: { status: 404 } },
  ];
  expect(errors.map(isRoomGoneError)).toEqual([true, true, true, false, true]);
});

test('a log shows only the ends of an id', () => {
  expect(['p_abcdefghij_xyz', 'abc', ''].map(maskId)).toEqual(['p_ab..._xyz', 'abc', '-']);
});
