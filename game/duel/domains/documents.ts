// The shipped domains, read once for each document.
import { type JsonRecord, listOf, recordOf, recordsOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { state } from '../../state/state.ts';
import { authoredText } from '../authored.ts';
import type { DomainActionTemplate, DomainProfile } from '../types.ts';
import { normalizeDuelDomainBarrierProfile } from './barrier.ts';

export type DomainProfilesDocument = JsonRecord & { profiles: readonly DomainProfile[] };

/** In the order of the file, which decides whose domain a fighter gets. */
export function getDuelDomainProfiles(): Readonly<DomainProfilesDocument> {
  return readDocument(state.duelDomainProfiles ?? NO_DOMAINS);
}

/** Domains and trial rules are our own documents: a move that has its two names is taken as it stands. */
export function readDomainActionTemplates(list: unknown): DomainActionTemplate[] {
  return recordsOf(list).flatMap((move) => {
    const id = authoredText(move.id);
    return id ? [{ ...move, id, label: authoredText(move.label) || id }] : [];
  });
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
      domainLoadBase: toNumber(rules.domainLoadBase),
      domainLoadGrowth: toNumber(rules.domainLoadGrowth),
      stabilityPressure: toNumber(rules.stabilityPressure),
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
