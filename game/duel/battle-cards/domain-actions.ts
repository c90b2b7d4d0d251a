// What a card does through a domain: the action of the domain's owner that it names, ready for the duel.

import { isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { roundTo, toNumber } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { toSafeText } from '../../base/text.ts';
import type { DuelAction, DuelStatusEffect } from '../types.ts';
import { DOMAIN_ACTION_SCOPES } from './format.ts';
import type { DomainActionScope } from './types.ts';

export interface BattleDomainActionRuntime {
  domainId: string;
  domainName: string;
  domainType: string;
  actionId: string;
  actionLabel: string;
  actionDescription: string;
  /** Whose statuses come with it. */
  scope: DomainActionScope;
  /**
   * The deltas and the two jackpot switches are taken from the action's `effects` whatever the
   * scope is; scope decides only about the two statuses and what is computed from them.
   */
  domainLoadDelta: number;
  jackpotGaugeDelta: number;
  jackpotRoundDelta: number;
  jackpotProgress: boolean;
  claimJackpot: boolean;
  selfStatus: DuelStatusEffect | null;
  opponentStatus: DuelStatusEffect | null;
  weightDeltas: Record<string, number>;
  /** Of shikigami that attack by themselves: their share of the card's domain pressure, and the damage of that. */
  automaticDamageScale: number;
  automaticDamage: number;
  /** What holding an unfinished domain costs its owner: 0 or less. */
  selfStabilityDelta: number;
}

/** `domains` is the domains document or the profiles made of it. */
export function resolveBattleCardDomainActionRuntime(
  card: DuelAction,
  domains?: unknown,
  settlement?: { readonly domainPressure: number },
): BattleDomainActionRuntime | null {
  // Null covers every way of having no action to run: the card names no domain or no action, the
  // domain is unknown, or the action does not belong to that domain.
  const { id: domainId, action: actionId } = card.domain ?? {};
  if (!domainId || !actionId) return null;
  const found = domainsIn(domains).get(domainId);
  const action = found?.actions.get(actionId);
  if (!found || !action) return null;

  const { domain } = found;
  const written = card.effect?.special?.domainActionScope;
  // A missing or unknown scope counts as 'all'. A status that the scope shuts out becomes null,
  // and its derived number falls to 0 with it: 'self' removes automatic damage, 'opponent' removes
  // the stability loss.
  const scope = memberOf(DOMAIN_ACTION_SCOPES, written) ?? 'all';
  const effects = isRecord(action.effects) ? action.effects : {};
  const selfStatus = scope === 'opponent' ? null : statusOf(effects.selfStatus);
  const opponentStatus = scope === 'self' ? null : statusOf(effects.opponentStatus);

  // The settled pressure goes before the card's written one, and `??` lets a settled 0 stand. A
  // pressure of 40 with a `shikigamiAutoAttack` value of 0.25 gives an `automaticDamage` of 10.
  const domainPressure = Math.max(0, settlement?.domainPressure ?? card.effect?.domainPressure ?? 0);
  const automaticDamageScale = strengthOf(opponentStatus, 'shikigamiAutoAttack');
  const instability = strengthOf(selfStatus, 'incompleteDomainInstability');
  // A stored domain keeps its rules under `resource`, a profile also under `resourceRules`; the
  // first that is a record is used whole, and the two are not merged.
  const rules = [domain.resource, domain.resourceRules].find(isRecord);
  // Held at 0 or above and negated later, so the delta can only take stability away: a pressure of
  // 0.2 with an instability of 0.5 gives -0.1.
  const stabilityPressure = Math.max(0, toNumber(rules?.stabilityPressure));

  return {
    domainId,
    domainName: toSafeText(domain.name) || toSafeText(domain.domainName) || domainId,
    domainType: toSafeText(domain.type) || toSafeText(domain.domainClass),
    actionId,
    actionLabel: toSafeText(action.label) || actionId,
    actionDescription: toSafeText(action.description),
    scope,
    domainLoadDelta: toNumber(effects.domainLoadDelta),
    jackpotGaugeDelta: toNumber(effects.jackpotGaugeDelta),
    jackpotRoundDelta: toNumber(effects.jackpotRoundDelta),
    jackpotProgress: Boolean(effects.jackpotProgress),
    claimJackpot: Boolean(effects.claimJackpot),
    selfStatus,
    opponentStatus,
    weightDeltas: Object.fromEntries(
      Object.entries(recordOf(effects.weightDeltas)).map(([family, delta]) => [family, toNumber(delta)]),
    ),
    automaticDamageScale: roundTo(automaticDamageScale, 4),
    automaticDamage: roundTo(domainPressure * automaticDamageScale, 3),
    selfStabilityDelta: roundTo(-stabilityPressure * instability, 4),
  };
}

/**
 * A domain record together with its own actions by id. Action ids need to be unique only within
 * one domain.
 */
interface KnownDomain {
  domain: JsonRecord;
  actions: ReadonlyMap<string, JsonRecord>;
}

const none: ReadonlyMap<string, KnownDomain> = new Map();

/** A document's domains by their ids. */
function domainsIn(document: unknown): ReadonlyMap<string, KnownDomain> {
  // `domains` is tried first, so a profiles document that still carries the stored list is read
  // from that list. With neither array the result is the shared empty map, and each lookup in it
  // fails quietly.
  const list = isRecord(document) ? [document.domains, document.profiles].find(Array.isArray) : undefined;
  return list ? indexDomains(list) : none;
}

/**
 * The index is remembered for the list it was built from. Entries added to or changed in that same
 * array later may not be seen, so pass a new array instead of editing a used one.
 */
const indexDomains = oncePerRecord((domains: readonly unknown[]) =>
  byId(domains, ['id', 'domainId'], (domain): KnownDomain => {
    // Both spellings are accepted here too: `actions` as stored, `domainActions` as in a profile.
    // If neither is an array, the domain is known but has no actions.
    const actions = [domain.actions, domain.domainActions].find(Array.isArray) ?? [];
    return { domain, actions: byId(actions, ['id'], (action) => action) };
  }),
);

/** The first entry with an id keeps it. */
function byId<Entry>(
  list: readonly unknown[],
  keys: readonly string[],
  read: (record: JsonRecord) => Entry,
): ReadonlyMap<string, Entry> {
  // Keys are tried in the order given and the first with non-empty text is the id. Entries that
  // are no records or have no id are skipped, and `read` runs only for entries that are kept.
  const entries = new Map<string, Entry>();
  for (const record of list) {
    if (!isRecord(record)) continue;
    const id = keys.map((key) => toSafeText(record[key])).find(Boolean);
    if (id && !entries.has(id)) entries.set(id, read(record));
  }
  return entries;
}

/**
 * The new object has its `id` turned into text for the comparison in `strengthOf`, while the
 * document's own record stays as it was.
 */
function statusOf(status: unknown): DuelStatusEffect | null {
  return isRecord(status) ? { ...status, id: toSafeText(status.id) } : null;
}

/**
 * A status counts only under the one id asked for; another id, no status, a missing value or a
 * negative one all give 0.
 */
function strengthOf(status: DuelStatusEffect | null, id: string): number {
  return status?.id === id ? Math.max(0, status.value ?? 0) : 0;
}
