// The domains as the duel reads them: each stored domain with the names under which the domain rules look.
import { copyJson, isRecord, type JsonRecord, listOf, recordOf } from '../../base/json.ts';

/**
 * The stored domain's other keys remain beside these names. Much is `unknown` because values are
 * passed on without a check of their kind, so readers must check for themselves.
 */
export interface BattleDomainRuntimeProfile extends JsonRecord {
  domainId: unknown;
  domainName: unknown;
  domainClass: unknown;
  barrierType: unknown;
  domainCompletion: unknown;
  domainSwitchability: unknown;
  barrierBehavior: JsonRecord;
  sureHitProfile: JsonRecord | null;
  effectTags: unknown[];
  domainActions: unknown[];
  domainEffects: unknown[];
  resourceRules: JsonRecord;
}

export interface BattleDomainProfiles extends JsonRecord {
  profiles: readonly Readonly<BattleDomainRuntimeProfile>[];
}

export function buildBattleDomainRuntimeProfiles(
  document?: JsonRecord | null,
): Readonly<BattleDomainProfiles> {
  // `profiles` comes after the spread and so replaces a key of that name in the document. The
  // freeze covers this outer object, not the array inside it.
  return Object.freeze({ ...document, profiles: listOf(document?.domains).map(buildProfile) });
}

function buildProfile(stored: unknown): Readonly<BattleDomainRuntimeProfile> {
  const domain = recordOf(stored);
  const barrier = recordOf(domain.barrier);
  // The duel's names follow the spread and win over stored keys of the same name. Freezing is
  // shallow: the profile's fields are fixed, but nested records can still be changed, and those
  // under their stored names are shared with the document.
  return Object.freeze({
    ...domain,
    domainId: domain.id || '',
    domainName: domain.name || domain.id || '',
    domainClass: domain.type || '',
    barrierType: barrier.type || '',
    domainCompletion: barrier.completion || '',
    domainSwitchability: barrier.switchability || '',
    barrierBehavior: copyRecord(barrier.behavior) ?? {},
    sureHitProfile: copyRecord(domain.sureHit),
    effectTags: copyList(domain.tags),
    domainActions: copyList(domain.actions),
    domainEffects: copyList(domain.effects),
    resourceRules: copyRecord(domain.resource) ?? {},
  });
}

/**
 * Null marks a value that is no record. `sureHitProfile` keeps that null, while the behavior and
 * the resource rules turn it into an empty record.
 */
function copyRecord(value: unknown): JsonRecord | null {
  return isRecord(value) ? copyJson(value) : null;
}

function copyList(value: unknown): unknown[] {
  return Array.isArray(value) ? copyJson(value) : [];
}
