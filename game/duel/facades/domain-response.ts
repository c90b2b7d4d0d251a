// The answers to a domain as the rest of the game finds them: `VeskDuelDomainResponse`. What a caller leaves out
// gives the negative answer: no access, no threat, no effect.
import { isRecord } from '../../base/json.ts';
import { clamp } from '../../base/numbers.ts';
import { state } from '../../state/state.ts';
import { type DomainFighter, getDuelDomainResponseText, hasDuelTrueDomainAccess } from '../domain-access.ts';
import type { WrittenBarrier } from '../domains/barrier.ts';
import {
  describeResponses,
  getDuelDomainProfileResponseImpact,
  hasDuelDomainCounterAccess,
  isDuelDomainActivationAction,
  isDuelOpponentDomainThreat,
} from '../domains/responses.ts';
import { DUEL_DOMAIN_RESPONSE_ACTION_IDS } from '../resources/log.ts';
import type { DuelAction, DuelBattle, DuelResource } from '../types.ts';
import { duelDomainProfile } from './domain-profile.ts';
import { readResource } from './door.ts';
import { createDuelFacade } from './maker.ts';

/** A card has its flags as a record. */
type Fighter = Omit<DomainFighter, 'flags'> & { flags?: string[] | Readonly<Record<string, unknown>> };

/**
 * The first two read the fighter before they ask, so the rules behind them see flags as a list and
 * never a missing fighter. The barrier functions and `clamp` are passed on unwrapped. The keys of
 * this record also become `helperExports` in the metadata, so a key added or renamed here changes
 * that published list too.
 */
const helpers = {
  getDuelDomainResponseText: (fighter?: Fighter | null) => getDuelDomainResponseText(readFighter(fighter)),
  hasDuelTrueDomainAccess: (fighter?: Fighter | null) => hasDuelTrueDomainAccess(readFighter(fighter)),
  normalizeDuelDomainBarrierProfile: duelDomainProfile.normalizeDuelDomainBarrierProfile,
  getDuelDomainBarrierModifiers: duelDomainProfile.getDuelDomainBarrierModifiers,
  clamp,
};

export const duelDomainResponse = createDuelFacade({
  namespace: 'VeskDuelDomainResponse',
  metadata: {
    version: '1.386F-domain-response-extraction',
    layer: 'duel-domain-response',
    behavior: 'implementation',
    ownsBehavior: true,
    implementationAvailable: true,
    dependencyContract: 'registerDependencies',
    registerBehavior: 'exports-and-dependencies',
    helperExports: Object.keys(helpers),
  },
  manner: 'lenient',
  register: 'both',
  startsBound: true,
  values: { DUEL_DOMAIN_RESPONSE_ACTION_IDS: readResponseIds },
  exports: {
    DUEL_DOMAIN_RESPONSE_ACTION_IDS,
    // The actor comes before the opponent here, while `isThreat` takes the opponent first; keep
    // the swap when touching either. A battle that is left out stays undefined on its way, which
    // lets the default of `isThreat` find the running one.
    getDuelDomainResponseProfile: (
      fighter?: Fighter | null,
      actor?: DuelResource | null,
      opponent?: Partial<DuelResource> | null,
      battle?: DuelBattle | null,
    ) => describeResponses(readFighter(fighter), isThreat(opponent, actor, battle)),
    // The barrier is normalized before the impact is worked out, so a caller may hand over a
    // domain as it was written, or none. The response goes on as it came.
    getDuelDomainProfileResponseImpact: (response?: DuelAction | null, domain?: WrittenBarrier | null) =>
      getDuelDomainProfileResponseImpact(response, helpers.normalizeDuelDomainBarrierProfile(domain)),
    isDuelOpponentDomainThreat: isThreat,
    // A missing action is answered here, because the rule itself expects one.
    isDuelDomainActivationAction: (action?: DuelAction | null) =>
      action ? isDuelDomainActivationAction(action) : false,
    hasDuelDomainCounterAccess: (fighter?: Fighter | null) =>
      hasDuelDomainCounterAccess(readFighter(fighter)),
  },
  helpers,
  dependencies: [
    'state',
    'getDuelBattle',
    'getCurrentDuelBattle',
    'getDuelDomainResponseText',
    'hasDuelTrueDomainAccess',
    'normalizeDuelDomainBarrierProfile',
    'getDuelDomainBarrierModifiers',
    'clamp',
  ],
});

/** Only a battle that is left out means the running one; null means none. */
function isThreat(
  opponent?: Partial<DuelResource> | null,
  _actor?: DuelResource | null,
  battle: DuelBattle | null = state.duelBattle,
): boolean {
  // The side must come from the opponent as he was handed in: `readResource` fills a missing side
  // with 'left', which would tie a sideless fighter to the battle. Without a side, or with null
  // for the battle, the rule gets an empty record.
  if (!opponent) return false;
  // Who stands on no side has announced nothing.
  return isDuelOpponentDomainThreat(readResource(opponent), (opponent.side && battle) || {});
}

/**
 * No fighter at all becomes one whose only field is an empty list of flags. In a record just the
 * flags that are exactly true count: { a: true, b: 1, c: false } gives ['a'].
 */
function readFighter(fighter: Fighter | null | undefined): DomainFighter {
  const flags = fighter?.flags ?? [];
  return {
    ...fighter,
    flags: Array.isArray(flags) ? flags : Object.keys(flags).filter((name) => flags[name] === true),
  };
}

/** The known ids among those of a set, a list or a record; where there are none, all. */
function readResponseIds(value: unknown): ReadonlySet<unknown> {
  const isListed = value instanceof Set || Array.isArray(value);
  // A record may name an id as a key or as a value, so both are gathered: { a: 'b' } gives ['a',
  // 'b']. A key counts whatever its value is, even false.
  const named: unknown[] = isListed ? [...value] : isRecord(value) ? Object.entries(value).flat() : [];
  // Filtering the known ids, not the named ones, drops strangers and duplicates and keeps the
  // order of the known set.
  const known = [...DUEL_DOMAIN_RESPONSE_ACTION_IDS].filter((id) => named.includes(id));
  // A new set in either case, so whoever changes the answer leaves the shared constant alone.
  return new Set(known.length > 0 ? known : DUEL_DOMAIN_RESPONSE_ACTION_IDS);
}
