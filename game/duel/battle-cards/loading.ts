// Fetches the five battle documents and checks them strictly: all of them, or the first fault.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { lookUpByText } from '../../registry/namespaces.ts';
import type { SpecialAbility } from '../special-abilities/types.ts';
import type { BattleCard, BattleCharacter, BattleDomain } from './types.ts';
import { type BattleDataIndexes, validateBattleData } from './validation.ts';

/**
 * The lists hold the same objects as the maps in `indexes`, so a change to an entry shows in both,
 * but adding one to a list does not add it to its map.
 */
export interface BattleData {
  schema: 'vesk-battle-data-direct-v1';
  cards: BattleCard[];
  characters: BattleCharacter[];
  domains: BattleDomain[];
  rules: JsonRecord;
  specialAbilities: SpecialAbility[];
  indexes: BattleDataIndexes;
}

/**
 * The part of the platform's `fetch` that the loader uses. A replacement has to offer only `ok`,
 * `json()` and, for the error text, `status`.
 */
export type FetchDocument = (
  address: string,
  request: { cache: 'no-store' },
) => Promise<{ readonly ok: boolean; readonly status?: number; json(): Promise<unknown> }>;

export interface LoadOptions {
  /** Stands in for the page's own address, beside which the documents lie. */
  baseUrl?: string | undefined;
  fetchImpl?: FetchDocument | undefined;
}

export async function loadBattleData(options: LoadOptions = {}): Promise<BattleData> {
  const base = options.baseUrl ?? pageAddress() ?? './';
  // Checked before the first request, so a missing `fetch` gives one clear error; the cast inside
  // `load` relies on this check.
  const fetchDocument = options.fetchImpl ?? lookUpByText('fetch');
  if (typeof fetchDocument !== 'function') throw new Error('loadBattleData requires fetch');

  async function load(name: string): Promise<unknown> {
    const path = `data/battle/${name}.json`;
    // `no-store` bypasses the browser's HTTP cache, so a load does not mix a cached document with
    // newer ones.
    const response = await (fetchDocument as FetchDocument)(addressBeside(base, path), { cache: 'no-store' });
    if (!response?.ok) throw new Error(`failed to load ./${path}: HTTP ${response?.status ?? 'unknown'}`);
    return response.json();
  }
  // The requests run at the same time, and the first failure rejects the whole load. Results come
  // back in the order of the names, not of arrival, so the names and the variables on the left
  // must stay in the same order.
  const [cardsDoc, charactersDoc, domainsDoc, rulesDoc, specialAbilitiesDoc] = await Promise.all(
    ['cards', 'characters', 'domains', 'rules', 'special-abilities'].map(load),
  );
  // Nothing is returned before validation. The lists below are built from its indexes and not from
  // the raw documents; only the rules are taken over directly.
  const indexes = validateBattleData({ cardsDoc, charactersDoc, domainsDoc, rulesDoc, specialAbilitiesDoc });
  return {
    schema: 'vesk-battle-data-direct-v1',
    cards: [...indexes.cardsById.values()],
    characters: [...indexes.charactersById.values()],
    domains: [...indexes.domainsById.values()],
    rules: isRecord(rulesDoc) ? rulesDoc : {},
    specialAbilities: [...indexes.specialAbilitiesById.values()],
    indexes,
  };
}

/**
 * Without a `location` that has a text `href`, as outside a page, this is undefined and the loader
 * falls back to './'.
 */
function pageAddress(): string | undefined {
  const location = lookUpByText('location');
  return isRecord(location) && typeof location.href === 'string' ? location.href : undefined;
}

/** The address of a file in the folder of the given one. */
function addressBeside(base: string, path: string): string {
  // The query and fragment go first, because a slash inside them would be taken for a folder. A
  // base of 'app/index.html?x=1' and the path for cards give 'app/data/battle/cards.json'.
  const [address = ''] = base.split(/[?#]/, 1);
  // Scheme and host are set apart so that the host of an address without a path is not cut off as
  // if it were a file name.
  const origin = /^[a-z][a-z\d+.-]*:\/\/[^/]*/i.exec(address)?.[0] ?? '';
  const folder = address.slice(origin.length).replace(/[^/]*$/, '');
  // A host with no path gets the slash it lacks; a relative base with no folder gets none and so
  // stays relative.
  return `${origin}${folder || (origin && '/')}${path}`;
}
