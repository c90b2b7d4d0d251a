// The two documents behind the card faces: templates and display copy. The runtime lends their getters; until
// then the shared state is asked, and while nothing is loaded the game gets by with its own labels.
import { isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { CARD_RARITIES, CARD_TYPE_LABELS } from './vocabulary.ts';

/** What the runtime lent to this room, by name. */
export const dependencies = new Map<string, unknown>();

const builtInTemplateRules: Readonly<JsonRecord> = Object.freeze({
  version: '0.1.0',
  status: 'CANDIDATE',
  cardTypeLabels: CARD_TYPE_LABELS,
  rarityLabels: Object.freeze(Object.fromEntries(CARD_RARITIES.map((rarity) => [rarity, rarity]))),
  cards: Object.freeze([]),
});

const builtInCopyRules: Readonly<JsonRecord> = Object.freeze({
  schema: 'vesk-battle-runtime-card-copy',
  version: '0.1.0',
  status: 'CANDIDATE',
  copy: Object.freeze([]),
});

export function getDuelCardTemplateRules(): Readonly<JsonRecord> {
  return (
    askLent('getDuelCardTemplateRules', getDuelCardTemplateRules) ??
    readState('duelCardTemplateRules') ??
    builtInTemplateRules
  );
}

export function getDuelCardCopyRules(): Readonly<JsonRecord> {
  return (
    askLent('getDuelCardCopyRules', getDuelCardCopyRules) ??
    readState('duelCardCopyRules') ??
    builtInCopyRules
  );
}

/** The templates as the document holds them, in its order. */
export function getDuelCardTemplates(): readonly unknown[] {
  return listOf(getDuelCardTemplateRules().cards);
}

/** A document that failed to load is an empty record. */
export function readState(slot: string): Readonly<JsonRecord> | undefined {
  const found = recordOf(dependencies.get('state'))[slot];
  return isRecord(found) ? found : undefined;
}

/** This room's own getter may have been lent back to it; asking that one would never end. */
function askLent(name: string, own: () => unknown): Readonly<JsonRecord> | undefined {
  const getter = dependencies.get(name);
  return typeof getter === 'function' && getter !== own ? recordOf(getter()) : undefined;
}
