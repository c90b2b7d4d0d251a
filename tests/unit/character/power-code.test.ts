/*
 * Pins down how a power code is written, found in a message and refused. One sample payload is
 * encoded as the module loads, and most tests read that code or take it apart. It consists of
 * three parts joined by dots: prefix, checksum and body. The refusals swap one part at a time or
 * encode a changed payload, so that the message tells which check stopped it.
 */
import { expect, test } from 'vitest';
import {
  COMBAT_POWER_CODE_KEY,
  decodeCombatPowerEnvelope,
  encodeCombatPowerEnvelope,
  extractCombatPowerCode,
  hashCombatPowerEnvelope,
} from '../../../game/character/power-code.ts';

const payload = {
  schema: 'vesk-combat-power-code',
  version: 1,
  character: { displayName: '岚 🐦‍⬛', unit: 1600 },
};
const code = encodeCombatPowerEnvelope(payload);

test('a code brings its payload back, also out of the middle of a message', () => {
  expect(decodeCombatPowerEnvelope(code)).toEqual(payload);
  expect(decodeCombatPowerEnvelope(`给你：${code}。\n记得回信`)).toEqual(payload);
  expect(extractCombatPowerCode('没有')).toBe('');
});

test('codes of earlier days can still be read', () => {
  // Key and output are both fixed here because a change to either would make codes that players
  // have kept unreadable.
  expect(COMBAT_POWER_CODE_KEY).toMatch(/^[a-z0-9.-]{39}$/);
  expect(code).toBe(
    'VESKCP1.mdij4h.MEkfeEpH34nx6ZbFoeUJVyt8VWp1k9L6ud7f-LUdWTg3GxYg2ZS-o8mU_-sdHT9Ia2VFsaDwu9fCt6ZeVyc0WgB1doyKv4DSqKFHnO-NG8OFi1tsUiBVLUNSCiR6HGRdDP_t1sCe6Ow',
  );
});

const [prefix = '', checksum = '', body = ''] = code.split('.');
// The cut body has 41 characters, one more than ten groups of four, and no base64 text has that
// length. Its own message shows that the length is tested before the checksum. The changed schema
// and version carry a correct checksum and so reach the format check.
test.each([
  ['nothing in it', '只有文字', '没有找到 VESKCP1 战力编码。'],
  ['another checksum', `${prefix}.x${checksum}.${body}`, '战力编码校验失败，可能被截断或改写。'],
  [
    'a changed letter',
    `${prefix}.${checksum}.${body.replace(/^.{9}/, 'AAAAAAAAA')}`,
    '战力编码校验失败，可能被截断或改写。',
  ],
  ['a cut end', `${prefix}.${checksum}.${body.slice(0, 41)}`, 'base64 payload length is invalid.'],
  ['another schema', encodeCombatPowerEnvelope({ ...payload, schema: 'x' }), '战力编码格式不兼容。'],
  ['the version as text', encodeCombatPowerEnvelope({ ...payload, version: '1' }), '战力编码格式不兼容。'],
  [
    'another key',
    encodeCombatPowerEnvelope(payload, { key: 'other' }),
    '战力编码校验失败，可能被截断或改写。',
  ],
])('a code with %s is refused', (_fault, text, message) => {
  expect(() => decodeCombatPowerEnvelope(text)).toThrow(message);
});

test('whoever asks for no check gets any payload', () => {
  // This payload lacks version and character as well, so the option lifts the whole format check.
  const other = encodeCombatPowerEnvelope({ schema: 'x' });
  expect(decodeCombatPowerEnvelope(other, { validateSchema: false })).toEqual({ schema: 'x' });
});

test('the checksum is FNV-1a', () => {
  // The 32-bit hash of "abc" is 440920331, which is 7aigaz in base 36.
  expect(hashCombatPowerEnvelope('abc').toString(36)).toBe('7aigaz');
  // Empty text is hashed as if it were this fallback word.
  expect(hashCombatPowerEnvelope('')).toBe(hashCombatPowerEnvelope('duel-seed'));
});
