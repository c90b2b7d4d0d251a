// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { afterEach, expect, test, vi } from 'vitest';
import { getRules } from '../../../../client/online/connection/endpoint.ts';
import {
  extractRoomIdFromInput,
  generateRoomId,
  getOrCreatePlayerId,
  getOrCreateSpectatorId,
} from '../../../../client/online/connection/identities.ts';
import { buildInviteLink, parseInviteLink } from '../../../../client/online/connection/invite-link.ts';
import {
  clearBackendSettings,
  getBackendSettings,
  saveBackendSettings,
} from '../../../../client/online/connection/settings.ts';
import { remoteOperation } from '../../../../client/online/connection/transport.ts';
import { uiState } from '../../../../client/online/state.ts';

/**
 * Tests here move the page to other addresses, which the invitation and the default backend are
 * read from. Each test ends back at this one.
 */
const HOME = window.location.href;
const open = (address: string) => {
  window.location.href = address;
};
afterEach(() => open(HOME));

test('a tab keeps its two ids apart, also after it has watched', () => {
  expect(generateRoomId()).toHaveLength(6);
  // Two thousand characters make it very unlikely that a generator using I, O, 0 or 1 would pass
  // by chance.
  expect(generateRoomId(2000)).toMatch(/^[A-HJ-NP-Z2-9]+$/);
  const playerId = getOrCreatePlayerId();
  expect(playerId).toMatch(/^p_[a-z2-9]{10}_[a-z0-9]+$/);
  // Puts the spectator's id where the player's id normally stands. The player's own id must still
  // come back unchanged afterwards.
  uiState.playerId = getOrCreateSpectatorId();
  expect(getOrCreateSpectatorId()).toBe(uiState.playerId);
  expect(getOrCreatePlayerId()).toBe(playerId);
});

// A full address gives its onlineRoom value. Any other text is reduced to letters and digits, put
// in capitals and cut at twelve, so /play?room=AB12CD becomes PLAYROOMAB12.
test.each([
  [' abc-234 ', 'ABC234'],
  ['https://example.org/play?x=1&onlineRoom=k7m2q9#top', 'K7M2Q9'],
  ['/play?room=AB12CD', 'PLAYROOMAB12'],
  ['', ''],
  [undefined, ''],
  ['#abc234', 'ABC234'],
])('"%s" in the join field means the room "%s", whatever this page was invited to', (input, roomId) => {
  // The page carries an invitation of its own, so an empty field that fell back to it would give
  // ZZZ999.
  open('http://localhost/?onlineRoom=ZZZ999');
  expect(extractRoomIdFromInput(input)).toBe(roomId);
});

// In the last row onlineRoom is present but holds no usable character. It still takes precedence,
// so the room after the hash is not used.
test.each([
  ['?room=ab12cd', 'AB12CD'],
  ['#room=ab12cd', 'AB12CD'],
  ['?onlineRoom=--#room=ab12cd', ''],
])('a page opened as %s is invited to "%s"', (rest, roomId) => {
  open(`http://localhost/${rest}`);
  expect(parseInviteLink()).toBe(roomId);
});

// The player id and the token are removed and the old room is replaced, while the language and the
// hash stay.
test('an invitation carries the room and nothing of its sender', () => {
  open('http://localhost/play?playerId=p_1&lang=zh&token=t&onlineRoom=OLD#duel');
  expect(buildInviteLink('ab12cd')).toBe('http://localhost/play?lang=zh&onlineRoom=AB12CD#duel');
});

test("the page's own server is the default, until the player saves another backend", () => {
  open('http://localhost:8080/');
  const ownServer = { backendMode: 'custom_endpoint', endpoint: 'http://localhost:8080/online-room' };
  // Saving the official mode does not count as choosing another backend, so the page's own server
  // is still the answer.
  saveBackendSettings({ backendMode: 'official_endpoint' });
  expect(getBackendSettings()).toEqual(ownServer);
  // Settings passed in are read by themselves: an empty mode there gives the official endpoint and
  // not the page's own server.
  expect(getBackendSettings({ backendMode: '' }).backendMode).toBe('official_endpoint');

  // Spaces around the address and the part after the hash are cut off before it is kept.
  saveBackendSettings({ backendMode: 'custom_endpoint', endpoint: ' https://rooms.example/a#b ' });
  expect(getBackendSettings().endpoint).toBe('https://rooms.example/a');
  // An address that is not a web address is not kept; the settings fall back to the local mock
  // with an empty endpoint.
  expect(saveBackendSettings({ backendMode: 'custom', endpoint: 'ftp://rooms.example' })).toEqual({
    backendMode: 'local_mock_backend',
    endpoint: '',
  });
  expect(clearBackendSettings()).toEqual(ownServer);
});

test('a page from elsewhere takes the official endpoint from the rules, and the shipped rules name none', async () => {
  open('http://mirror.example/');
  // Cleared after the move, so no setting saved at another address takes part.
  clearBackendSettings();
  const shipped = readFileSync('site/public/data/online-room-rules-v0.1-candidate.json', 'utf8');
  const fetched = vi.fn(async () => new Response(shipped));
  vi.stubGlobal('fetch', fetched);
  // Both calls fail before reaching any server. The single fetch is for the rules, which the
  // second call finds already loaded.
  for (const _time of [1, 2])
    await expect(remoteOperation('getRoom')).rejects.toThrow('新版联机服务器尚未配置');
  expect(fetched).toHaveBeenCalledTimes(1);

  // forceReload goes past the rules kept above. The answer is not JSON, so built-in rules apply,
  // and their official endpoint lies on the page's own origin.
  fetched.mockImplementation(async () => new Response('<html>'));
  const { backend } = await getRules({ forceReload: true });
  expect(backend.officialEndpoint.url).toBe('http://mirror.example/online-room');
});
