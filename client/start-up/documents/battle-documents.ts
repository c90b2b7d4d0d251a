// The documents of direct battle, each with a light check. The cards ship compressed; their source document
// stands beside them for web views that cannot unpack it.
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import type {
  BattleCardsDocument,
  BattleCharactersDocument,
  BattleDomainsDocument,
} from '../../../game/duel/battle-data/types.ts';
import type { SpecialAbilitiesDocument } from '../../../game/duel/special-abilities/types.ts';
import { warn } from '../../platform/console.ts';
import { documentAddress, fetchRuntimeJson, type RuntimeRequest } from './load-queue.ts';

export const loadDirectBattleCharacters = (): Promise<BattleCharactersDocument> =>
  loadChecked('data/battle/characters.json', 'vesk-battle-characters-direct-v1', 'characters');

export const loadDirectBattleDomains = (): Promise<BattleDomainsDocument> =>
  loadChecked('data/battle/domains.json', 'vesk-battle-domains-direct-v1', 'domains');

export const loadDirectBattleSpecialAbilities = (): Promise<SpecialAbilitiesDocument> =>
  loadChecked('data/battle/special-abilities.json', 'vesk-battle-special-abilities-v1', 'abilities');

export const loadDirectBattleRules = (): Promise<JsonRecord> =>
  loadChecked('data/battle/rules.json', 'vesk-battle-rules-direct-v1');

async function loadChecked<Document extends JsonRecord>(
  path: string,
  schema: string,
  listName?: string,
): Promise<Document> {
  return assertDocument(await request(path), path, schema, listName);
}

const request = (path: string, options: RuntimeRequest = {}): Promise<unknown> =>
  fetchRuntimeJson(documentAddress(path), { cache: 'no-store', ...options });

/** Checks the frame alone; the entries of the shipped documents are proved by their tests. */
function assertDocument<Document extends JsonRecord>(
  document: unknown,
  path: string,
  schema: string,
  listName?: string,
): Document {
  if (isRecord(document) && document.schema === schema && (!listName || Array.isArray(document[listName])))
    return document as Document;
  throw new Error(`${path} must be ${schema}${listName ? ` with ${listName}[]` : ''}.`);
}

export async function loadDirectBattleCards(): Promise<BattleCardsDocument> {
  const document = await request('data/battle/cards.runtime.json')
    .then(decodeRuntimeGzipBase64Json)
    .catch(() => {
      warn('Compressed battle cards load failed; falling back to the source document.');
      return request('data/battle/cards.json', { retries: 0, timeoutMs: 20_000 });
    });
  return assertDirectBattleCardsDocument(document);
}

/** Reads the document out of its compressed wrapper. */
export async function decodeRuntimeGzipBase64Json(wrapper: unknown): Promise<unknown> {
  if (
    !isRecord(wrapper) ||
    wrapper.schema !== 'vesk-runtime-gzip-base64-v1' ||
    wrapper.encoding !== 'gzip-base64' ||
    !wrapper.payload
  )
    throw new Error('compressed battle card wrapper schema mismatch');
  if (typeof DecompressionStream === 'undefined')
    throw new Error('gzip decompression is unavailable in this browser');
  const bytes = Uint8Array.from(atob(String(wrapper.payload)), (character) => character.charCodeAt(0));
  const unpacked = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip'));
  return new Response(unpacked).json();
}

const CARD_KEYS = [
  'id',
  'name',
  'type',
  'summary',
  'cost',
  'effect',
  'accuracy',
  'tags',
  'contexts',
  'requirements',
  'weight',
  'risk',
] as const;

export function assertDirectBattleCardsDocument(document: unknown): BattleCardsDocument {
  const path = 'data/battle/cards.json';
  const checked = assertDocument<BattleCardsDocument>(document, path, 'vesk-battle-cards-direct-v1', 'cards');
  const ids = new Set<string>();
  for (const [index, card] of checked.cards.entries()) {
    const missing = CARD_KEYS.find((key) => !isRecord(card) || !Object.hasOwn(card, key));
    if (missing) throw new Error(`${path} cards[${index}] missing ${missing}`);
    if (ids.has(card.id)) throw new Error(`${path} duplicate card id: ${card.id}`);
    ids.add(card.id);
  }
  return checked;
}
