// The documents on which the duel stands: where each lies, and the light check that it passes on its way in. Only
// the frame is checked; the entries of the shipped documents are proved by their tests.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import type {
  BattleCardsDocument,
  BattleCharactersDocument,
  BattleDomainsDocument,
} from '../battle-cards/types.ts';
import type { SpecialAbilitiesDocument } from '../special-abilities/types.ts';

export interface DocumentKind<Document> {
  /** From the root of the site. */
  path: string;
  /** Only the documents of direct battle must name one. */
  schema?: string;
  /** Fails with what is wrong. */
  check(value: unknown): Document;
  /** Stands in for a document that could not be loaded. */
  empty(): Document;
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

const cards = battleDocument<BattleCardsDocument>('cards', 'vesk-battle-cards-direct-v1', 'cards');

export const DUEL_DOCUMENTS = {
  duelResourceRules: ruleDocument('resource-rules'),
  duelActionRules: ruleDocument('action-templates'),
  handRulesCandidate: ruleDocument('hand-rules'),
  duelHandInjectionsV2: ruleDocument('hand-injections'),
  duelSpecialCards: { ...cards, check: assertDirectBattleCardsDocument },
  duelCharacterCardRules: ruleDocument('character-card-rules'),
  duelCharacterV2: battleDocument<BattleCharactersDocument>(
    'characters',
    'vesk-battle-characters-direct-v1',
    'characters',
  ),
  duelCardTemplateRules: ruleDocument('card-templates'),
  duelCardCopyRules: ruleDocument('card-copy'),
  duelMechanicRules: ruleDocument('mechanic-templates'),
  duelEndRules: ruleDocument('end-rules'),
  duelBetaCopy: ruleDocument('beta-copy'),
  duelDomainProfiles: battleDocument<BattleDomainsDocument>(
    'domains',
    'vesk-battle-domains-direct-v1',
    'domains',
  ),
  battleRules: battleDocument<JsonRecord>('rules', 'vesk-battle-rules-direct-v1'),
  battleSpecialAbilities: battleDocument<SpecialAbilitiesDocument>(
    'special-abilities',
    'vesk-battle-special-abilities-v1',
    'abilities',
  ),
  duelTrialTargetRules: ruleDocument('trial-target-rules'),
};

export type DuelDocuments = {
  [Key in keyof typeof DUEL_DOCUMENTS]: ReturnType<(typeof DUEL_DOCUMENTS)[Key]['check']>;
};

function assertDirectBattleCardsDocument(value: unknown): BattleCardsDocument {
  const document = cards.check(value);
  const ids = new Set<string>();
  for (const [index, card] of document.cards.entries()) {
    const missing = CARD_KEYS.find((key) => !isRecord(card) || !Object.hasOwn(card, key));
    if (missing) throw new Error(`${cards.path} cards[${index}] missing ${missing}`);
    if (ids.has(card.id)) throw new Error(`${cards.path} duplicate card id: ${card.id}`);
    ids.add(card.id);
  }
  return document;
}

/** Any record will do: whoever reads it knows what to do without a field. */
export function plainDocument(path: string): DocumentKind<JsonRecord> {
  return {
    path,
    check(value) {
      if (isRecord(value)) return value;
      throw new Error(`${path} must be a JSON record.`);
    },
    empty: () => ({}),
  };
}

function ruleDocument(name: string): DocumentKind<JsonRecord> {
  return plainDocument(`data/battle/runtime/${name}.json`);
}

function battleDocument<Document>(name: string, schema: string, list?: string): DocumentKind<Document> {
  const path = `data/battle/${name}.json`;
  const check = (value: unknown): Document => {
    if (isRecord(value) && value.schema === schema && (!list || Array.isArray(value[list])))
      return value as Document;
    throw new Error(`${path} must be ${schema}${list ? ` with ${list}[]` : ''}.`);
  };
  return { path, schema, check, empty: () => check({ schema, ...(list && { [list]: [] }) }) };
}
