/*
 * Tests what leaves the workbench as a file and what may come in as pasted text. Import has two
 * steps: `parseWheelExportForCustomDuel` recognises the text or refuses it with a code, and
 * `readImportAsFields` turns what it found into form fields. `paste` runs both and throws at the
 * first refusal, so tests of a refusal call the steps themselves. The sample hero and his two
 * files are made once while the module loads, after the duel data, and are shared by the tests.
 */
import { describe, expect, it } from 'vitest';
import { buildWorkbenchExport } from '../../../../game/authoring/pool-card/draft-file.ts';
import {
  buildCustomDuelCharacterCardExport,
  type CharacterStore,
  exportCustomDuelCharacterCard,
} from '../../../../game/authoring/pool-card/export.ts';
import { readCustomDuelForm } from '../../../../game/authoring/pool-card/form.ts';
import { toCanonicalHandCard } from '../../../../game/authoring/pool-card/hand-forms.ts';
import { parseWheelExportForCustomDuel } from '../../../../game/authoring/pool-card/imports/detect.ts';
import { readImportAsFields } from '../../../../game/authoring/pool-card/imports/fields.ts';
import { seededRandom } from '../../../../game/base/random.ts';
import { encodeCombatPowerEnvelope } from '../../../../game/character/power-code.ts';
import { damageJson } from '../../damage.ts';
import { loadShippedDuel } from '../../duel/shipped.ts';
import { accepted, build, HERO, paste } from './workbench.ts';

loadShippedDuel();
const NOW = new Date(0);
const HERO_WITH_TECHNIQUE = { ...HERO, technique: '折纸' };
const hero = build(HERO_WITH_TECHNIQUE);
const file = JSON.stringify(buildCustomDuelCharacterCardExport(hero, NOW));
/**
 * The mark `customDuel` lets a scrap with one or two fields be recognised as a character, so a
 * test can write just the part it is about.
 */
const pasteCard = (card: object) => paste(JSON.stringify({ customDuel: true, ...card }));

/**
 * Body is the one rank given, so the others show the defaults. The table under
 * `encodedCombatProfile` is what an import from a code requires.
 */
const LIFE = {
  displayName: '旅人',
  baseStats: { body: 'S' },
  encodedCombatProfile: { combatPowerUnit: { value: 9 } },
};
const code = encodeCombatPowerEnvelope({ schema: 'vesk-combat-power-code', version: 1, character: LIFE });

const workbenchFile = JSON.stringify(
  buildWorkbenchExport(accepted(readCustomDuelForm({ name: '岚', ...HERO_WITH_TECHNIQUE })), NOW),
);

describe('an exported character', () => {
  it.each([
    ['the login card', file],
    ['the workbench', workbenchFile],
  ])('comes back from %s with a new id and the same ranks, cards and budget', (_, exported) => {
    const twin = build(paste(exported), 'custom_duel_b_2');
    // The whole list is compared: the tag of the new id must be there and that of the old one must
    // be gone. Otherwise the twin would still pass for the owner of the first hero's cards.
    expect(twin.specialHandTags).toEqual(['custom_character_custom_duel_b_2']);
    expect(twin.customHandCards.map((card) => card.exclusiveToCharacters)).toEqual([
      ['custom_duel_b_2'],
      ['custom_duel_b_2'],
    ]);
    // Picks what may not change when the id does. Hand cards are compared in canonical form, and
    // beside it by the costs and scaling that are played, since those are fields of their own on
    // the played card.
    const essence = ({
      baseStats,
      四轴,
      innateTraits,
      customHandCards,
      canonicalValidation,
    }: typeof hero) => ({
      baseStats,
      四轴,
      innateTraits,
      canonicalValidation,
      cards: customHandCards.map((card) => [toCanonicalHandCard(card), card.cost, card.apCost, card.scaling]),
    });
    expect(essence(twin)).toEqual(essence(hero));
  });

  // The form has a power but no technique, so there is no named technique for the power to belong
  // to. The file has to carry it even so.
  it('keeps the strength of a technique that it has not yet named', () => {
    const form = accepted(readCustomDuelForm({ name: '岚', techniquePower: 'S' }));
    expect(paste(JSON.stringify(buildWorkbenchExport(form, NOW)))).toMatchObject({ techniquePower: 'S' });
  });

  // This hero has neither technique nor domain, so building fills in placeholders. The import must
  // give empty fields again and not the placeholder words.
  it('leaves its canonical record behind, and its empty fields come back empty', () => {
    expect(file).not.toContain('canonicalV3');
    const plain = JSON.stringify(buildCustomDuelCharacterCardExport(build(HERO), NOW));
    expect(paste(plain)).toMatchObject({ technique: '', domain: '', externalResource: '', notes: '' });
  });

  const answering = (answer: CharacterStore['addCharacterExportPayload']): CharacterStore => ({
    hasLogin: () => true,
    addCharacterExportPayload: answer,
  });
  // Without a store the player is asked to log in. A rejected write does not escape as an
  // exception: its message becomes the text of the report. The reminder is there just when the
  // write succeeded.
  it.each([
    [undefined, false, '请先用登录卡 PNG 登录'],
    [answering(async () => ({ ok: true })), true, '已存入登录卡：岚。'],
    [answering(async () => ({ ok: false })), false, '写入登录卡失败。'],
    [answering(() => Promise.reject(new Error('卡已满'))), false, '卡已满'],
  ])('tells what the login card made of it (%#)', async (store, ok, words) => {
    const report = await exportCustomDuelCharacterCard(hero.characterId, [hero], NOW, store);
    expect(report).toMatchObject({ ok, message: expect.stringContaining(words) });
    expect('reminder' in report).toBe(ok);
  });
});

describe('an import', () => {
  // Four forms of input lead to the same fields. The code is found in the middle of a chat
  // message, and a record of strength, which has no name, gets a default one. Talent is missing
  // from all four and becomes B.
  it.each([
    ['a code in a message', `来打一场 ${code} ！`, '旅人'],
    ['the character of a life', JSON.stringify({ character: LIFE }), '旅人'],
    [
      'the strength of a life',
      JSON.stringify({ strength: { rawRanks: { bodyScore: 'S' } } }),
      '转盘导入角色',
    ],
    ['a bare card', JSON.stringify({ name: '甲', specialHands: [], body: 'S' }), '甲'],
  ])('reads %s', (_what, text, name) => {
    expect(paste(text)).toMatchObject({ name, stats: { body: 'S', talent: 'B' }, visibleGrade: 'support' });
  });

  // The codes tell three cases apart: blank text, text that cannot be decoded or parsed, and sound
  // JSON that is not a character. A list is refused even if its one element is a good file.
  it.each([
    ['nothing', ' ', 'required'],
    ['a cut code', code.slice(0, -4), 'unreadable'],
    ['a cut file', file.slice(0, -9), 'unreadable'],
    ['Markdown', '# 我的一生', 'unreadable'],
    ['a list', `[${file}]`, 'unknown-format'],
    ['null', 'null', 'unknown-format'],
    ['some other record', '{"name":"甲","character":{"name":"乙"}}', 'unknown-format'],
    ['an export without its character', '{"schema":"vesk-battle-character-card-export"}', 'unknown-format'],
  ])('refuses %s', (_what, text, reason) => {
    expect(parseWheelExportForCustomDuel(text)).toMatchObject({ ok: false, issue: { code: reason } });
  });

  // By default the table is required. `paste` switches this off, which is why the refusal is
  // tested on the reader directly.
  it('wants a combat-power table from a code', () => {
    expect(readImportAsFields({ character: LIFE }).ok).toBe(true);
    expect(readImportAsFields({ character: { displayName: '旅人' } })).toMatchObject({
      issue: { message: '战力编码缺少角色战力表。' },
    });
  });

  // Of 20 entries two go: the nameless one, and 乙, whose id is the same as the cleaned 'A!' of 甲.
  // The remaining 18 are cut to 16. 丙 is second in the result but is numbered 4, after its place
  // in the pasted list, and gets the default costs 1 and 10. A ce of -5 is raised to 0, and a cost
  // of 0 is kept and not taken for a missing one.
  it('keeps sixteen named cards, each id once, and a cost of zero', () => {
    const more = Array.from({ length: 16 }, () => ({ name: '丁', cost: { ce: -5 } }));
    const first = [
      { id: 'A!', name: '甲', ceCost: 0, apCost: 0 },
      { id: 'a', name: '乙' },
      {},
      { name: '丙' },
    ];
    const cards = pasteCard({ customHandCards: [...first, ...more] }).customHandCards;
    expect(cards).toHaveLength(16);
    expect(cards.slice(0, 3)).toMatchObject([
      { id: 'a', apCost: 0, cost: { ce: 0 } },
      { id: 'imported_special_hand_4', apCost: 1, cost: { ce: 10 } },
      { ceCost: 0, cost: { ce: 0 } },
    ]);
  });

  // The script is dropped as a whole if its text looks like code, in capitals or not. The word
  // evaluation begins like a call of eval but has no bracket after it, so it passes.
  it.each([
    ['evaluation', true],
    ['EVAL(x)', false],
    ['a => b', false],
    ['<Script>', false],
  ])('a domain script that says %s is kept: %s', (effectSummary, isKept) => {
    expect(pasteCard({ domainScript: { effectSummary } }).domainScript !== null).toBe(isKept);
  });

  it('believes no tag without evidence, and lets no key near a prototype', () => {
    expect(pasteCard({ specialHandTags: ['shrine', 'CUSTOM_CHARACTER_x', 'own'] }).specialHandTags).toEqual([
      'own',
    ]);
    // Written as JSON text on purpose: in an object literal `__proto__` would set the prototype,
    // while `JSON.parse` makes it an ordinary key, which is what a pasted file can contain.
    const fields = paste(
      '{"customHandCards":[{"name":"甲","__proto__":{"a":1},"cost":{"constructor":{"a":1}}}]}',
    );
    expect(JSON.stringify(build(fields))).not.toMatch(/__proto__|constructor/);
  });

  it('survives a file that is damaged anywhere', () => {
    // The seed makes the 500 damaged files the same in each run, so a failure can be repeated;
    // `how` says what was done to the file.
    const random = seededRandom('damaged files');
    for (let round = 0; round < 500; round += 1) {
      const { json, how } = damageJson(file, random);
      const parsed = parseWheelExportForCustomDuel(json);
      // Refusing a damaged file is a good outcome. One that is recognised must also be readable
      // and build to a card with a budget above zero, and an exception at any step fails the test.
      if (!parsed.ok) continue;
      const fields = accepted(readImportAsFields(parsed.value, { requireCombatProfile: false }));
      expect(build(fields).canonicalValidation.budget.total, how).toBeGreaterThan(0);
    }
  });
});
