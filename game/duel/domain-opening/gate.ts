// Whether the special effects of an opening domain land: it must stand firm, meet no other domain, and meet no answer.
import type {
  DomainProfile,
  DomainProfileState,
  DomainResponseImpact,
  DuelBattle,
  DuelResource,
} from '../types.ts';

export interface DomainSpecialEffectGate {
  effective: boolean;
  reason: string;
  blockType: Exclude<DomainProfileState['specialEffectBlockType'], 'unrevealed'>;
}

/** One domain as it opens. */
export interface Opening {
  domain: DomainProfile;
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
  impact: DomainResponseImpact;
  gate: DomainSpecialEffectGate;
}

export function getDuelDomainSpecialEffectGate(
  { domainName }: DomainProfile,
  actor: DuelResource,
  opponent: DuelResource,
  impact: DomainResponseImpact,
): DomainSpecialEffectGate {
  if (!isDuelDomainCurrentlyEffective(actor))
    return blocked('actor_domain_inactive', `${actor.name} 的领域未处于稳定展开状态，特殊领域效果不生效。`);
  if (isDuelDomainCurrentlyEffective(opponent))
    return blocked(
      'opponent_domain_active',
      `${opponent.name} 已展开领域形成领域对抗，${domainName}的对敌特殊效果不命中。`,
    );
  if (impact.effective)
    return blocked(
      'domain_response',
      `${opponent.name} 的${impact.label}阻止了${domainName}的完整特殊效果；${impact.detail}`,
    );
  return {
    effective: true,
    reason: '对方没有展开领域，也没有有效反领域手段，特殊领域效果命中。',
    blockType: '',
  };
}

/** A domain whose load has reached its threshold is only waiting for its meltdown. */
function isDuelDomainCurrentlyEffective({ domain }: DuelResource): boolean {
  return domain.active && (domain.threshold <= 0 || domain.load < domain.threshold);
}

function blocked(blockType: DomainSpecialEffectGate['blockType'], reason: string): DomainSpecialEffectGate {
  return { effective: false, reason, blockType };
}
