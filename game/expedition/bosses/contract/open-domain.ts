// A domain that stands when a battle of the fight is left, and stands again in the next.
import { copyJson, keysOf, pickFields } from '../../../base/json.ts';
import {
  type FieldShapes,
  nullable,
  number,
  oneOf,
  optional,
  record,
  text,
  truth,
} from '../../../base/shape.ts';
import { type DomainOpeningOutcome, describeDomainForm } from '../../../duel/domain-opening/activation.ts';
import { getDuelDomainProfileForCharacter } from '../../../duel/domains/profiles.ts';
import { getDuelResourcePair } from '../../../duel/resources/resource.ts';
import type { DuelBattle, DuelDomainGauge, DuelSide } from '../../../duel/types.ts';

export interface CarriedDomain {
  domain: DuelDomainGauge;
  /** Only how it opened. What the domain is comes from the fighter again, and not from storage. */
  domainProfileState: DomainOpeningOutcome | null;
}

/**
 * The list serves twice: its keys decide what `captureDomain` picks out of the live state, and its
 * shapes describe the same fields in storage. A field missing here would not be carried at all.
 */
const OPENING: FieldShapes<DomainOpeningOutcome> = {
  weakened: truth,
  specialEffectEffective: truth,
  specialEffectBlockType: oneOf(
    '',
    'unrevealed',
    'actor_domain_inactive',
    'opponent_domain_active',
    'domain_response',
  ),
  specialEffectBlockReason: text,
  responseActionId: text,
  responseLabel: text,
  responseDetail: text,
  roundStarted: number,
};

export const CARRIED_DOMAIN_FIELDS: FieldShapes<CarriedDomain> = {
  domain: record<DuelDomainGauge>({
    active: truth,
    load: number,
    threshold: number,
    meltdownRisk: number,
    turnsActive: number,
    name: optional(text),
    label: optional(text),
  }),
  domainProfileState: nullable(record(OPENING)),
};

/**
 * Takes the side's gauge as it stands, with the outcome of its opening, or null where the battle
 * holds no profile state for that side.
 */
export function captureDomain(battle: DuelBattle, side: DuelSide): CarriedDomain {
  const opened = battle.domainProfileStates[side];
  return copyJson({
    domain: getDuelResourcePair(battle, side).domain,
    domainProfileState: opened ? pickFields(opened, keysOf(OPENING)) : null,
  });
}

/**
 * Needs the fighter already in place on that side, since the profile is looked up from
 * `battle[side]`.
 */
export function restoreDomain(battle: DuelBattle, side: DuelSide, carried: CarriedDomain): void {
  const { domain, domainProfileState: opening } = carried;
  // Written into the gauge that the battle already has, not put in its place. A carried gauge
  // without a `name` leaves the present one standing.
  Object.assign(getDuelResourcePair(battle, side).domain, domain);
  const profile = getDuelDomainProfileForCharacter(battle[side]);
  // The form is spread last, so where both have a field the fighter's own profile wins. Without an
  // opening or a profile the state stays as the battle has it, though the gauge is already
  // restored.
  if (opening && profile)
    battle.domainProfileStates[side] = { ...opening, ...describeDomainForm(profile, side) };
}
