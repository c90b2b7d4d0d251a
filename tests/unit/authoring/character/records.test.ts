/*
 * Checks that loose or partial input is read into full records, and that those records turn into
 * what a duel plays. Card and character cases go through the normalizer or the migration, are
 * compared on the fields a row names, and then go through once more to show that a finished record
 * stays as it is. The projection cases start from `attack` and look at runtime fields instead.
 * Stable text, hashes and family names are pinned as exact strings. No state is shared between the
 * cases.
 */
import { describe, expect, it } from 'vitest';
import { normalizeCardV3 } from '../../../../game/authoring/character/card.ts';
import {
  buildCustomCharacterOwnerFamily,
  migrateLegacyCustomCharacter,
} from '../../../../game/authoring/character/character.ts';
import {
  projectCardToRuntime,
  projectCharacterToRuntime,
} from '../../../../game/authoring/character/projection.ts';
import { stableHash, stableStringify } from '../../../../game/authoring/character/stable-json.ts';
import { attack, effectOf } from './written.ts';

describe('a card', () => {
  it('is whole when nothing is written', () => {
    // Compared as text, not as objects, so the order of the keys is pinned along with the
    // defaults. A string in place of a card is read like an empty one, and the fallback name
    // doubles as the summary.
    expect(JSON.stringify(normalizeCardV3('no card'))).toBe(
      JSON.stringify({
        schema: 'vesk.card.v3',
        id: 'custom',
        name: '未命名手札',
        family: 'custom',
        locked: false,
        cardType: 'support',
        cost: { ap: 1, ce: { mode: 'flat', value: 0 } },
        tags: [],
        text: { summary: '未命名手札' },
        power: { attack: 0, defense: 0 },
        damage: { scope: 'solo', type: 'common', penetrationRatio: 0 },
        scaleWith: { cePool: 0, ceControl: 0, physicalPower: 0, techniquePower: 0 },
        effects: [],
        risk: 'medium',
      }),
    );
  });

  // Numbers are brought into range rather than refused: 2.5 AP becomes 3, 1200 energy becomes 999,
  // a weight of 7 becomes 1.2, and piercing of 0.95 becomes 0.8. A `cost` object wins over apCost
  // and ceCost even when it holds zeros. Unusable effects are dropped, yet the survivor keeps the
  // number of its written place, so the third entry is add_status-3. A thirteenth effect is cut
  // off.
  it.each<[written: object, read: object]>([
    [{ id: 'Fire Wave!' }, { id: 'fire-wave' }],
    [{ id: '火焰' }, { id: 'custom-card-3' }],
    [{ label: ' 火\u0000\u3000焰 ' }, { id: 'hero_1', name: '火 焰' }],
    [{ type: 'CE_burst' }, { cardType: 'attack', scaleWith: { ceControl: 0.5, techniquePower: 0.5 } }],
    [{ type: 'attack', scaling: { ceControl: 0, cePool: 7 } }, { scaleWith: { ceControl: 0, cePool: 1.2 } }],
    [{ type: 'heal' }, { cardType: 'support' }],
    [{ cost: { ap: 2.5, ce: '12' } }, { cost: { ap: 3, ce: { value: 12 } } }],
    [{ cost: { ap: 'x', ce: { value: 1200 } } }, { cost: { ap: 1, ce: { value: 999 } } }],
    [{ cost: { ap: 0, ce: 0 }, apCost: 2, ceCost: 9 }, { cost: { ap: 0, ce: { value: 0 } } }],
    [{ damage: 31, effect: { damage: 5, block: 7 } }, { power: { attack: 31, defense: 7 } }],
    [{ damage: { type: 'penetrate' } }, { damage: { penetrationRatio: 0.1 } }],
    [
      { damageType: '穿透', penetrationRatio: 0.95 },
      { damage: { type: 'penetrate', penetrationRatio: 0.8 } },
    ],
    [{ damageType: '真实伤害', penetrationRatio: 0.5 }, { damage: { type: 'real', penetrationRatio: 0 } }],
    [{ tags: '火、范围攻击；火' }, { tags: ['火', '范围攻击'], damage: { scope: 'aoe' } }],
    [{ scope: 'one', tags: ['群体'] }, { damage: { scope: 'solo' } }],
    [
      { effectTools: [[], {}, { type: 'add_status', timing: 'on-hit', durationRounds: 120 }] },
      {
        effects: [
          { id: 'add_status-3', tool: 'add_status', trigger: 'on-hit', params: { durationRounds: 99 } },
        ],
      },
    ],
    [
      { effects: Array(13).fill({ tool: 'end_delegation' }) },
      { effects: Array(12).fill({ target: 'self' }) },
    ],
  ])('reads %j', (written, read) => {
    // Both options feed the fallback id: a card without one takes hero_1, and one whose id has no
    // usable characters takes custom-card-3 from the index.
    const options = { characterId: 'hero_1', index: 3 };
    const card = normalizeCardV3(written, options);
    expect(card).toMatchObject(read);
    // Reading a finished card again must change nothing, or a card would drift each time it passed
    // through.
    expect(normalizeCardV3(card, options)).toEqual(card);
  });
});

describe('a character', () => {
  // Older flat fields are split into lists at 、, and 无 counts as having none. A present `cards`
  // wins over customHandCards even when empty, and twenty hand cards are cut to sixteen. A summon
  // with no health written gets 100, while a written 0 is raised to 1. An unknown rank such as S+
  // falls back to B. Where a canonicalV3 is carried along, its name beats the outer one.
  it.each<[written: object, read: object]>([
    [
      {},
      {
        characterId: 'custom-character-0',
        displayName: '未命名角色',
        identity: { grade: 'grade2', stage: 'custom', source: 'manual' },
      },
    ],
    [
      { id: 'Hero_01', baseStats: { body: 'S+', talent: 'SSS' } },
      { characterId: 'hero_01', stats: { body: 'B', talent: 'SSS' } },
    ],
    [
      { techniqueName: '无', domainProfile: '无', externalResource: '无' },
      { techniques: [], domain: null, resources: [] },
    ],
    [
      {
        techniqueName: '火焰、寒冰',
        domainProfile: '静海',
        externalResource: '符纸、铜铃',
        specialHands: [{}],
      },
      {
        techniques: [{ id: 'technique-1', power: 'B' }, { name: '寒冰' }],
        domain: { id: 'custom-domain', name: '静海' },
        resources: [{ id: 'resource-1' }, { name: '铜铃' }],
        cards: [{ family: 'technique-1' }],
      },
    ],
    [{ customHandCards: Array(20).fill({}) }, { cards: Array(16).fill({}) }],
    [{ cards: [], customHandCards: [{}] }, { cards: [] }],
    [
      { summons: ['狐', { hp: 0, cards: [{}] }] },
      {
        summons: [
          { name: '狐', maxHp: 100 },
          { name: '召唤物2', maxHp: 1, cards: [{ family: 'summon' }] },
        ],
      },
    ],
    [{ resources: [{ value: null, max: '3' }] }, { resources: [{ name: '资源1', value: 0, max: 3 }] }],
    [
      {
        schema: 'vesk.custom-character.ai-draft.v1',
        suggestion: { visibleGrade: 'grade1', innateTraits: ['快'] },
      },
      { identity: { grade: 'grade1' }, traits: ['快'] },
    ],
    [{ name: '平', canonicalV3: { displayName: '岚' } }, { displayName: '岚' }],
  ])('reads %j', (written, read) => {
    const character = migrateLegacyCustomCharacter(written);
    expect(character).toMatchObject(read);
    // The migration accepts its own output and leaves it unchanged, so callers need not know
    // whether a character has been migrated already.
    expect(migrateLegacyCustomCharacter(character)).toEqual(character);
  });

  it('has one text and one fingerprint in whatever order it is written', () => {
    // Keys are sorted as text, which puts "10" before "9". JavaScript itself lists whole-number
    // keys in ascending order, so plain JSON.stringify would write 9 first. The array keeps its
    // order.
    expect(stableStringify({ b: 1, a: [true, null], 10: '岚', 9: 0 })).toBe(
      '{"10":"岚","9":0,"a":[true,null],"b":1}',
    );
    // Exact values, so that a change to the hashing shows up here before it alters fingerprints
    // elsewhere.
    expect(['', 'abc'].map(stableHash)).toEqual(['811c9dc585ebca6b', '1a47e90bc5327e2f']);
  });

  it('names its family after its id', () => {
    // A run of unusable characters becomes one underscore: after trimming, the space gives one and
    // `!?` gives one more. A blank or null id yields an empty string, not the bare prefix.
    expect([' Hero 01!? ', ' ', null].map(buildCustomCharacterOwnerFamily)).toEqual([
      'custom_character_Hero_01_',
      '',
      '',
    ]);
  });
});

describe('the projection', () => {
  const stability = (amount: number) => effectOf('adjust_resource', { resource: 'stability', amount });

  // An area card that also pierces is labelled as an area attack, so scope is decided before
  // damage type. Writing only a defense replaces the whole `power` of the base attack, and the
  // card then counts as no attack. Of two stability effects, 0.1 and 0.2, the flat field shows the
  // first and not the sum of 0.3.
  it.each<[written: object, played: object]>([
    [
      {},
      {
        damageType: 'common',
        effect: { damage: 40, damageType: 'technique' },
        specialHandCard: false,
        tags: [],
      },
    ],
    [{ customCharacterId: 'a' }, { tags: ['特殊手札', 'custom_character_a'], exclusiveToCharacters: ['a'] }],
    [
      { damage: { type: 'penetrate' } },
      { damageType: 'penetrating', blockIgnoreRatio: 0.1, scaling: { source: '穿透攻击' } },
    ],
    [
      { damage: { type: 'penetrate', scope: 'aoe' } },
      { targetMode: 'all-enemies', scaling: { source: '群体攻击' } },
    ],
    [{ cardType: 'support' }, { scaling: { martialCoreWeight: 0, techniqueCoreWeight: 1 } }],
    [{ power: { defense: 30 } }, { block: 30, scaling: { source: '非攻击', techniqueCoreWeight: 0 } }],
    [
      { cardType: 'domain', scaleWith: { physicalPower: 1.2 } },
      {
        domainHand: true,
        scaling: { martialCoreWeight: 1, martialDamagePerRank: 0.132, bodyDamagePerRank: 0.036 },
      },
    ],
    [{ effects: [stability(0.1), stability(0.2)] }, { effect: { stability: 0.1, domainLoad: 0 } }],
  ])('plays %j', (written, played) => {
    expect(projectCardToRuntime(attack('a', { ...written }))).toMatchObject(played);
  });

  it('says 无 for what a character lacks, and carries a failed validation along', () => {
    // An attack of 999 breaks the budget, yet a full runtime record comes back with the error
    // inside it, so callers have to look at canonicalValidation themselves. The error list is
    // matched to its length: the lack of cards is not reported here.
    expect(projectCharacterToRuntime({ summons: [{ attack: 999 }] })).toMatchObject({
      techniqueName: '无',
      techniquePower: 'B',
      domainProfile: '无',
      domainScript: null,
      externalResource: '无',
      notes: '无',
      canonicalValidation: { ok: false, errors: [{ code: 'character-budget' }] },
    });
  });

  it('gives a character the family of its cards, however long its id', () => {
    const { techniqueFamilies, customHandCards } = projectCharacterToRuntime({
      id: 'a'.repeat(100),
      cards: [{}],
    });
    // A hundred characters is long enough to show a cut made in one place and not the other. The
    // character's family and its card's family have to stay equal for the two to belong together.
    expect(techniqueFamilies).toEqual([customHandCards[0]?.sourceTechniqueFamily]);
  });
});
