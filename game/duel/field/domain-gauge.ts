// A side's domain gauge, made ready for a card that opens the domain.
import type { DuelAction, DuelDomainGauge, DuelResource } from '../types.ts';

/** For a fighter who has no domain of his own, and opens one by a card. */
const USUAL_THRESHOLD = 100;

/** A domain keeps the name under which it was first opened. */
export function ensureDuelDomainStateForActivation(actor: DuelResource, action: DuelAction): DuelDomainGauge {
  const { domain, characterCardProfile: profile } = actor;
  const names = [
    action.domainName,
    profile.domainScript?.domainName,
    profile.domainProfile,
    domain.name,
    domain.label,
  ];
  const name = names.find(Boolean) ?? '领域展开';
  domain.name ||= name;
  domain.label ||= name;
  domain.threshold = Math.max(1, domain.threshold || USUAL_THRESHOLD);
  domain.load = Math.max(0, domain.load);
  return domain;
}
