/*
 * Checks the rules for reading a login card, writing it and storing it inside a PNG, together with
 * the competition labels, character limits and file names that depend on it. Raw data goes through
 * the sanitizer at a fixed time of 0, so that results can be compared exactly. The PNG cases start
 * from one blank picture, into which a payload or a hand-made text chunk is inserted. Damaged
 * input must either be refused with a known message or become a card that can be written again.
 */
import { expect, test } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { encodeUtf8, joinBytes } from '../../../../game/login-card/bytes.ts';
import * as competition from '../../../../game/login-card/competition.ts';
import * as names from '../../../../game/login-card/file-names.ts';
import { getLoginCardCharacterLimit } from '../../../../game/login-card/limits.ts';
import { buildEmbeddablePayload, sanitizeLoginCardPayload } from '../../../../game/login-card/payload.ts';
import {
  createBlankPngBytes,
  embedLoginPayloadInPng,
  extractLoginPayloadFromPng,
  faceOf,
} from '../../../../game/login-card/png.ts';
import { assertWholePng, crc32, createTextChunk } from '../../../../game/login-card/png-chunks.ts';
import { damageJson } from '../../damage.ts';

const read = (raw: unknown) => sanitizeLoginCardPayload(raw, 0);
const crowd = (length: number) => Array.from({ length }, () => ({ name: '泳者' }));
const blank = createBlankPngBytes();
/**
 * The last 12 bytes of the blank PNG are its IEND chunk: length, type and checksum of four bytes
 * each, with no data. The text chunk goes in front of it, since IEND has to come last.
 */
const cardSaying = (text: string) =>
  joinBytes([blank.subarray(0, -12), createTextChunk('vesk-login-card', text), blank.subarray(-12)]);
const points = { cardType: 'pointsCompetition', cardId: 'p1', competitionName: '常规赛季' };
const older = {
  ipDerivedId: 'o1',
  name: ' 末班车 ',
  characterCards: [
    { name: '甲', loadout: ['欧佛林'] },
    { name: '乙', loadout: ['欧佛林'], specialhandTags: ['无', '', 'own'] },
  ],
  cloudAccount: { cardSecret: 'secret', serverRevision: 2.6 },
  velinIncident: { bestScore: 7.5 },
  比赛: { 比赛名: '春季赛', 序号: '3' },
  pointsEligibility: { 属群: '德拉文' },
  admin: { enabled: true, characterLimit: 150 },
};

test('an older card is read into the present form, which is written and read without change', () => {
  const card = read(older);
  // The old fields are converted and brought into range: the name is trimmed, revision 2.6 becomes
  // 3, the score 7.5 becomes 8, the serial '3' becomes a number and the limit 150 is cut to 99. 甲
  // has no tags of its own and gets them from the loadout; 乙 has some, so its loadout adds none,
  // and 无 and the empty tag are dropped.
  expect(card).toMatchObject({
    ownerId: 'o1',
    nickname: '末班车',
    characters: [
      { characterId: 'login_character_1', card: { 特殊手札: ['obquintar', 'cursed_tool_user'] } },
      { characterId: 'login_character_2', card: { 特殊手札: ['own'] } },
    ],
    serverAccount: { cardId: 'o1', accessToken: 'secret', revision: 3 },
    activities: { velin: { bestScore: 8, cloudStatus: 'local' } },
    competition: { name: '春季赛', serial: 3, status: 'draft' },
    pointsProfile: { cardId: 'o1', group: '德拉文', seasonId: 'points-permanent', sourceCardType: 'login' },
    adminCharacterLimit: 99,
  });
  const written = buildEmbeddablePayload(card, 0);
  expect(written).toMatchObject({ 比赛: { 序号: 3 }, characterCards: [{ name: '甲' }, { name: '乙' }] });
  // Reading what was written gives an equal card, so repeated saves do not drift.
  expect(read(written)).toEqual(card);
});

// Each row reads 20 characters. A limit of 40 counts only with the admin flag, and then all 20
// stay, though without an admin session the card's limit is still 15. A points card keeps 5.
test.each([
  [{}, 15, 15],
  [{ competition: points }, 5, 5],
  [{ admin: true, adminCharacterLimit: 40 }, 20, 15],
  [{ adminCharacterLimit: 40 }, 15, 15],
])('%j keeps %i of 20 characters, and without an admin session its limit is %i', (fields, kept, limit) => {
  const card = read({ ...fields, characters: crowd(20) });
  expect([card.characters.length, getLoginCardCharacterLimit(card, false)]).toEqual([kept, limit]);
});

// Joining takes a card that is not completed, has a real name and belongs to a known group; 'None'
// counts as no name. A record with an empty card id yields no label at all.
test.each([
  [{ group: '德拉文', stage: 'locked' }, true, '常规赛季 / 德拉文 / 积分赛'],
  [{ group: '德拉文', kind: '外卡' }, true, '常规赛季 / 德拉文 / 晋级赛'],
  [{ group: '德拉文', status: 'completed' }, false, '常规赛季 / 德拉文 / 正式赛'],
  [{ group: '德拉文', nickname: 'None' }, false, '常规赛季 / 德拉文 / 积分赛'],
  [{ group: '别处' }, false, '常规赛季 / 未选属群 / 积分赛'],
  [{ cardId: '', name: '春季赛' }, false, ''],
])('a points card with %j', (fields, mayJoin, label) => {
  const card = read({ competition: { ...points, ...fields } });
  expect(competition.canJoinPointsRoom(card)).toBe(mayJoin);
  expect(competition.formatCompetitionCardLabel(card.competition ?? null, { compact: true })).toBe(label);
});

test('only a points card has a quota, of 60 at least', () => {
  const record = { ...points, drawLimit: 40, drawCount: 7 };
  // The stored limit of 40 is raised to 60, and 60 less 7 draws leaves 53. The same record as a
  // mere `pointsProfile` has no quota, hence null and not 0.
  expect(competition.getPointsCompetitionDrawRemaining(read({ competition: record }))).toBe(53);
  expect(competition.getPointsCompetitionDrawRemaining(read({ pointsProfile: record }))).toBeNull();
});

test('a card saved ten times is its picture and one payload', () => {
  // The start file already carries a payload and has bytes behind its end. Both must vanish,
  // because after ten saves the file has to equal, byte for byte, the blank picture saved once.
  let file = joinBytes([cardSaying('{}'), encodeUtf8('garbage behind the end')]);
  for (let save = 0; save < 10; save += 1) file = embedLoginPayloadInPng(file, read(older), 0);
  expect(file).toEqual(embedLoginPayloadInPng(blank, read(older), 0));
  expect(faceOf(file)).toEqual(blank);
  expect(extractLoginPayloadFromPng(file, 0)).toEqual(read(older));
  // A PNG checksum covers a chunk's type and data but not its length. IEND has no data, so its
  // checksum is this well-known constant.
  expect(crc32(encodeUtf8('IEND'))).toBe(0xae426082);
});

test.each([
  ['a JPEG', Uint8Array.of(255, 216, 255, 224, 0, 16, 74, 70, 73, 70, 0, 1), '登录卡必须是 PNG 图片。'],
  ['a cut PNG', blank.subarray(0, 60), 'PNG 数据不完整。'],
  ['broken base64', cardSaying('base64:%%%'), '登录卡数据已损坏，无法读取。'],
  ['broken JSON', cardSaying('{"token":secret}'), '登录卡数据已损坏，无法读取。'],
])('%s is refused', (_, bytes, message) => {
  expect(() => extractLoginPayloadFromPng(bytes, 0)).toThrow(message);
});

test('a plain picture is no card, and one without its end is no face', () => {
  expect(extractLoginPayloadFromPng(blank, 0)).toBeNull();
  // Cutting 5 bytes takes away the checksum of IEND and the last letter of its type.
  expect(() => assertWholePng(blank.subarray(0, -5))).toThrow('PNG 数据不完整。');
});

test('hostile and damaged JSON is read and can be written again', () => {
  // A fixed seed makes the 300 damaged texts the same in each run, so a failure can be repeated.
  const random = seededRandom(1);
  const whole = JSON.stringify(buildEmbeddablePayload(read(older), 0));
  // The fixed texts aim at separate dangers: nesting deep enough to exhaust a recursive reader, an
  // own `__proto__` key, which `JSON.parse` does create, and objects whose `toString` or `valueOf`
  // is a number, so that converting them to text or a number throws.
  const texts = [
    'null',
    `{"characters":[{"deep":${'['.repeat(50_000)}${']'.repeat(50_000)},"__proto__":{"admin":true}}]}`,
    '{"nickname":{"toString":1},"version":{"valueOf":1},"characters":[7,{"card":"x"},{"notes":{"toString":1}}]}',
    ...Array.from({ length: 300 }, () => damageJson(whole, random).json),
  ];
  for (const text of texts) {
    const card = extractLoginPayloadFromPng(cardSaying(text), 0);
    expect(card?.nickname).toBeTypeOf('string');
    if (card) embedLoginPayloadInPng(blank, card, 0);
  }
});

test('file names', () => {
  // In the id, '!' is dropped before the cut to eight characters, which gives 'ab-12_xy' in lower
  // case. In the name, the slash and the space become underscores.
  expect(names.formatManagedLoginCardFilename('a/b c', 'AB-12_x!yz789')).toBe(
    '泳者“a_b_c”的登录卡-ab-12_xy.png',
  );
  expect(names.sanitizeLoginCardStorageFilename('..\\card:1?.png')).toBe('card_1_.png');
});
