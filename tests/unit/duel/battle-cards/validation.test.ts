// Whoever writes a battle document is told which entry is wrong, and what about it.
import { describe, expect, it } from 'vitest';
import { type FetchDocument, loadBattleData } from '../../../../game/duel/battle-cards/loading.ts';
import { validateBattleData } from '../../../../game/duel/battle-cards/validation.ts';
import { aCard, aCharacter, aDomain, someDocuments } from './documents.ts';

/**
 * Every key is present and unused ones are null, because an operation with keys left out is
 * refused, as the row with the half operation shows. Tests that need a fault start from this
 * record and spoil one field.
 */
const operation = {
  cardIds: null,
  condition: null,
  consume: null,
  delta: null,
  duration: 1,
  family: null,
  freeUse: null,
  nonlethal: null,
  op: 'modifyScale',
  pool: null,
  rangeAdjustment: null,
  rangeAdjustmentDamageScale: null,
  ratio: null,
  resource: null,
  sourceField: null,
  stage: 'outgoing',
  stacking: 'multiply',
  status: null,
  statusId: null,
  target: 'self',
  timing: 'postOutput',
  unlockKey: null,
  value: 1.1,
};

it('finds nothing wrong with sound documents, and indexes them', () => {
  const documents = someDocuments();
  // These are optional extras that must pass. The timing onHit is accepted only together with a
  // positive gain, here disasterResourceGain of 1. The requirements take an additional known key,
  // whereas an unknown one in cost is refused further down.
  documents.cardsDoc.cards = [
    aCard({
      'effect.effects': [operation],
      'effect.special': { resourceGainTiming: 'onHit', disasterResourceGain: 1, domainActionScope: 'self' },
      requirements: { ...aCard().requirements, requiresLimitlessBlueRedConvergence: true },
    }),
  ];
  const indexes = validateBattleData(documents);
  expect(indexes.cardsById.get('card_test_strike')?.name).toBe('试刀');
  // No document of special abilities was given, and its index is still there, empty, so callers
  // can look things up without checking first.
  expect(indexes.specialAbilitiesById.size).toBe(0);
});

describe('a faulty card', () => {
  // A complaint is the end of the expected message. Those that start with a dot give the path of
  // the faulty field; the operation list counts from 0, so the second entry is [1]. The search for
  // old keys writes list positions with dots instead, as in unit.0.
  it.each([
    ['a missing field', { weight: undefined }, 'missing weight'],
    ['a field too many', { 'cost.flatCe': 1 }, '.cost does not match the direct-card schema'],
    ['a list for a record', { accuracy: [] }, '.accuracy must be an object'],
    [
      'a hole in a record',
      { 'accuracy.onMiss': {} },
      '.accuracy.onMiss does not match the direct-card schema',
    ],
    ['a half unit', { 'summon.unit': { hp: 1 } }, '.summon.unit does not match the direct-card schema'],
    ['no list of operations', { 'effect.effects': {} }, '.effect.effects must be an array'],
    [
      'a half operation',
      { 'effect.effects': [operation, { op: 'addStatus' }] },
      '.effect.effects[1] does not match the direct-card schema',
    ],
    [
      'a half status',
      { 'effect.effects': [{ ...operation, status: { id: 'x' } }] },
      '.effect.effects[0].status does not match the direct-card schema',
    ],
    [
      'an unknown moment',
      { 'effect.special': { resourceGainTiming: 'later' } },
      '.effect.special.resourceGainTiming must be onUse or onHit',
    ],
    [
      'a gain of nothing',
      { 'effect.special': { resourceGainTiming: 'onHit', tacticalResourceGain: 0 } },
      '.effect.special.resourceGainTiming onHit requires a positive resource gain',
    ],
    [
      'an unknown scope',
      { 'effect.special': { domainActionScope: 'both' } },
      '.effect.special.domainActionScope must be all, self or opponent',
    ],
    ['a text for tags', { tags: 'shrine' }, '.tags must be an array'],
    ['a text for a weight', { weight: '1' }, '.weight must be finite number'],
    [
      'a text for a coefficient',
      { 'scaling.accuracyMin': '0.5' },
      '.scaling.accuracyMin must be finite number',
    ],
    ['an unknown source', { 'scaling.source': '偷袭' }, '.scaling.source is invalid'],
    [
      'an old key deep inside',
      { 'effect.special': { unit: [{ baseDamage: 3 }] } },
      '.effect.special.unit.0.baseDamage contains forbidden legacy key baseDamage',
    ],
    ['a domain that is not there', { 'domain.id': 'nowhere' }, ' references missing domain nowhere'],
  ])('is named: %s', (_, changes, complaint) => {
    const documents = someDocuments();
    // The sound card stands first under its own id. The message must therefore come from looking
    // at the second card, and the differing ids keep the check for duplicates out of the way.
    documents.cardsDoc.cards = [aCard({ id: 'card_sound' }), aCard(changes)];
    // A path or a complaint with its own leading space follows the card id directly. Only a bare
    // phrase such as missing weight needs a space put in.
    const separator = /^[. ]/.test(complaint) ? '' : ' ';
    expect(() => validateBattleData(documents)).toThrow(`card card_test_strike${separator}${complaint}`);
  });
});

// The constant assertion keeps each document name as a literal, which lets the comparison with
// rulesDoc below be checked by type. The complaints are parts of the message, so the text around
// them may change.
it.each([
  ['cardsDoc', { schema: 'something-else' }, 'invalid cards schema'],
  ['rulesDoc', {}, 'invalid rules schema'],
  ['domainsDoc', { domains: {} }, 'domains.domains must be an array'],
  ['domainsDoc', { domains: [aDomain(), aDomain()] }, 'domain duplicate id test_domain'],
  ['charactersDoc', { characters: [aCharacter({ id: '' })] }, 'character item missing id'],
  [
    'charactersDoc',
    { characters: [aCharacter({ traits: null })] },
    'character test_swordsman.traits must be an array',
  ],
  [
    'charactersDoc',
    { characters: [aCharacter({ flags: undefined })] },
    'character test_swordsman missing flags',
  ],
  [
    'charactersDoc',
    { characters: [aCharacter({ domainId: 'gone' })] },
    'character test_swordsman references missing domain gone',
  ],
  ['specialAbilitiesDoc', { schema: 'x' }, 'special abilities schema mismatch'],
] as const)('names a fault of %s: %o', (name, changes, complaint) => {
  const documents: Record<string, object> = someDocuments();
  // The rules start from an empty object, because merging no changes into the sound document would
  // leave nothing to complain of. The special abilities are absent from someDocuments, and
  // spreading undefined adds nothing, so that document consists of the wrong schema alone.
  const document = name === 'rulesDoc' ? {} : documents[name];
  expect(() => validateBattleData({ ...documents, [name]: { ...document, ...changes } })).toThrow(complaint);
});

describe('the strict loader', () => {
  // The keys follow the file names with Doc added, because the fake fetch derives them from the
  // address. Hence the hyphen in special-abilitiesDoc, which differs from the specialAbilitiesDoc
  // that validation takes.
  const shelf = new Map<string, unknown>(
    Object.entries({
      ...someDocuments(),
      'special-abilitiesDoc': { schema: 'vesk-battle-special-abilities-v1', version: 'v1', abilities: [] },
    }),
  );
  const asked: string[] = [];
  // Each address is recorded before it is answered. The pattern takes the last part of the path
  // without .json, so cards.json leads to cardsDoc, and the folder in front has no influence on
  // the answer.
  const fetchImpl: FetchDocument = async (address) => {
    asked.push(address);
    const name = /([^/]+)\.json$/.exec(address)?.[1];
    return { ok: true, json: async () => shelf.get(`${name}Doc`) };
  };

  it('fetches the five documents beside the page and answers them as one', async () => {
    // The base is a full page address. Its file name, query and fragment must all go before the
    // data path is added, or the requests would miss the folder beside the page.
    const data = await loadBattleData({
      fetchImpl,
      baseUrl: 'https://game.example/play/index.html?v=1#duel',
    });
    // Sorting makes the check independent of the order of requests, and cards.json comes first by
    // alphabet. The sorted list is a copy, so the record itself keeps its order.
    expect(asked.toSorted()[0]).toBe('https://game.example/play/data/battle/cards.json');
    expect(data.cards.map(({ id }) => id)).toEqual(['card_test_strike']);
    expect(data.indexes.charactersById.has('test_swordsman')).toBe(true);
  });

  // A base without a path gains the missing slash, and a relative base stays relative instead of
  // being turned into a full address.
  it.each([
    ['https://game.example', 'https://game.example/data/battle/cards.json'],
    ['./', './data/battle/cards.json'],
  ])('finds them from %s', async (baseUrl, address) => {
    // The record is shared by the tests of this group. It is emptied in place because fetchImpl
    // writes to this very array, and addresses from an earlier load would otherwise still count.
    asked.length = 0;
    await loadBattleData({ fetchImpl, baseUrl });
    expect(asked).toContain(address);
  });

  it('says which document could not be had', async () => {
    // The request itself succeeds and only its answer is negative, so the loader has to look at ok
    // and may not wait for a rejection. No base is given, and the address in the message shows
    // that the current folder is the default.
    const gone: FetchDocument = async () => ({ ok: false, status: 404, json: async () => null });
    await expect(loadBattleData({ fetchImpl: gone })).rejects.toThrow(
      'failed to load ./data/battle/cards.json: HTTP 404',
    );
  });
});
