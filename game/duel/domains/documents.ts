// The shipped domains, read once for each document.
import { isRecord, type JsonRecord, listOf, recordOf, recordsOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { state } from '../../state/state.ts';
import { authoredNumber, authoredText, readFields } from '../authored.ts';
import { CARD_RISKS } from '../battle-cards/format.ts';
import type { DomainActionTemplate, DomainProfile } from '../types.ts';
import { normalizeDuelDomainBarrierProfile } from './barrier.ts';

/**
 * The profiles are already normalized here, while the other fields of the document stay as they
 * were stored.
 */
export type DomainProfilesDocument = JsonRecord & { profiles: readonly DomainProfile[] };

/** In the order of the file, which decides whose domain a fighter gets. */
export function getDuelDomainProfiles(): Readonly<DomainProfilesDocument> {
  // The fallback is one constant rather than a fresh object, because readings are remembered by
  // record: a new literal on each call would be a new record each time. It has no profiles, so its
  // list is read from nothing.
  return readDocument(state.duelDomainProfiles ?? NO_DOMAINS);
}

/** Domains and trial rules are our own documents: a move's words and amounts are read, the rest stands as it is. */
export function readDomainActionTemplates(list: unknown): DomainActionTemplate[] {
  return recordsOf(list).flatMap((move) => {
    const id = authoredText(move.id);
    // A move without an id is dropped, since cards are found and told apart by it; flatMap lets
    // the empty list vanish from the result.
    if (!id) return [];
    const { cost, effects } = move;
    // The stored move goes first and the read fields replace their raw forms. A missing label
    // becomes the id, an unknown risk becomes 'medium', and a cost that is no record stays
    // untouched.
    return {
      ...move,
      id,
      label: authoredText(move.label) || id,
      ...readFields(move, ['role', 'description', 'logTemplate'], authoredText),
      ...readFields(move, ['risk'], (risk) => memberOf(CARD_RISKS, risk) ?? 'medium'),
      ...(isRecord(cost) && {
        cost: { ...cost, ceRatio: authoredNumber(cost.ceRatio), minCe: authoredNumber(cost.minCe) },
      }),
      effects: readAmounts(recordOf(effects)),
    };
  });
}

/**
 * Amounts are known by their key alone: whatever ends in 'Delta' is read as a number, and every
 * other effect keeps its stored value. A new numeric effect with another ending would pass through
 * unread.
 */
function readAmounts(effects: JsonRecord): JsonRecord {
  const amounts = Object.keys(effects).filter((key) => key.endsWith('Delta'));
  return { ...effects, ...readFields(effects, amounts, authoredNumber) };
}

const NO_DOMAINS = {
  schema: 'vesk-battle-domains-direct-v1',
  version: '0.1.0-candidate',
  status: 'CANDIDATE',
};

const readDocument = oncePerRecord(
  (document: Readonly<JsonRecord>): DomainProfilesDocument => ({
    ...document,
    profiles: recordsOf(document.profiles).map(readProfile),
  }),
);

/**
 * The texts and tags are cleaned before the barrier is normalized, because a missing barrier type
 * or completion is inferred from exactly these words. Domain effects keep only their three named
 * fields, whereas moves and resource rules carry their extra fields along.
 */
function readProfile(stored: JsonRecord): DomainProfile {
  const rules = recordOf(stored.resourceRules);
  return normalizeDuelDomainBarrierProfile({
    ...stored,
    id: authoredText(stored.id),
    ownerId: authoredText(stored.ownerId),
    ownerName: authoredText(stored.ownerName),
    domainName: authoredText(stored.domainName) || '领域',
    domainClass: authoredText(stored.domainClass),
    effectTags: listOf(stored.effectTags).map(authoredText),
    resourceRules: {
      ...rules,
      domainLoadBase: authoredNumber(rules.domainLoadBase),
      domainLoadGrowth: authoredNumber(rules.domainLoadGrowth),
      stabilityPressure: authoredNumber(rules.stabilityPressure),
    },
    domainActions: readDomainActionTemplates(stored.domainActions),
    opponentActions: readDomainActionTemplates(stored.opponentActions),
    domainEffects: recordsOf(stored.domainEffects).map(({ id, label, description }) => ({
      id: authoredText(id),
      label: authoredText(label),
      description: authoredText(description),
    })),
  });
}
