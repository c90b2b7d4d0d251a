// What a fighter's flags and words allow: a domain of its own, and which defences against another's.
import { linear } from '../base/patterns.ts';
import { createTextMemo } from '../base/remember.ts';
import { declaresOwnDomain } from './domain-declaration.ts';
import type { DomainResponseProfile, DuelCharacterProfile } from './types.ts';

export type DomainFighter = Readonly<Partial<DuelCharacterProfile>>;

export interface DomainAbilities
  extends Omit<DomainResponseProfile, 'responseTier' | 'allowedDomainResponseActions'> {
  /** It can meet a domain head-on without having one. */
  hasHighInterference: boolean;
}

export function hasDuelTrueDomainAccess(fighter: DomainFighter): boolean {
  return getDomainAbilities(fighter).canExpandDomain;
}

/** Whose domain it would open: of a team's two the first who has one, else the fighter himself. */
export function findDomainOwner<Fighter extends DomainFighter>(
  fighter: Fighter,
): Fighter | DuelCharacterProfile {
  return fighter.teamMembers?.find(hasDuelTrueDomainAccess) ?? fighter;
}

export function getDomainAbilities(fighter: DomainFighter): DomainAbilities {
  const { flags = [], domainProfile = '' } = fighter;
  const says = recallWords(getDuelDomainResponseText(fighter), searchWords);
  const flagged = (...names: string[]): boolean => names.some((name) => flags.includes(name));

  const isDenied = flagged('noDomain') || says.noDomain || /无明确领域|不具备领域/.test(domainProfile);
  const claimsDomain =
    flagged(...TRUE_DOMAIN_FLAGS) || says.expansion || /领域|[Dd]omain/.test(domainProfile);
  const isOwn = declaresOwnDomain(fighter);
  const hasHollowWickerBasket = flagged('hollowWickerBasket') || says.basket;
  return {
    // A defence has 领域 in its name too, and makes no domain.
    canExpandDomain: isOwn ?? (!isDenied && (says.trueDomain || (claimsDomain && !says.defence))),
    hasHighInterference: !flagged('noDomain') && says.interference,
    // Whoever knows the basket is flagged as well, and has learned no simple domain with it.
    hasSimpleDomain:
      flagged('simpleDomain') || says.simpleDomain || (flagged('antiDomain') && !hasHollowWickerBasket),
    hasHollowWickerBasket,
    hasFallingBlossomEmotion: flagged('fallingBlossomEmotion') || says.interception,
    hasZeroCeBypass: flagged('zeroCE', 'domainSureHitInvalid') || says.zeroCe,
    hasCursedToolBreak: flagged('techniqueNullification') || says.breaking,
  };
}

export function getDuelDomainResponseText(fighter: DomainFighter): string {
  const { name, domainProfile, techniqueText, externalResource, notes, flags } = fighter;
  const { advancedTechniques, innateTraits, loadout } = fighter;
  const { specialHandTags, explicitSpecialHandTags, techniqueFamilies } = fighter;
  return [
    ...[name, domainProfile, techniqueText, externalResource, notes],
    ...[flags, advancedTechniques, innateTraits, loadout],
    ...[specialHandTags, explicitSpecialHandTags, techniqueFamilies],
  ]
    .flat()
    .filter(Boolean)
    .join(' ');
}

const TRUE_DOMAIN_FLAGS = [
  'topDomain',
  'domainCapableAssumption',
  'domainSustainEngine',
  'openDomainExecution',
  'customDomain',
];

const NAMED_DOMAINS = /瑟拉顿|凯维斯坦|赞德洛|西维琳|陶梅洛|布拉索|奥什维|柯瑞奈|佩利索|萨伦蒂/;

const ZERO_CE = linear(/[零无無]咒力|ruvo型|天与咒缚[（(]?肉体强化型|天与咒缚.*零/);

function searchWords(text: string) {
  return {
    noDomain: /无领域|没有领域|不具备领域展开|未掌握领域/.test(text),
    trueDomain: /领域展开|(?:生得|开放|顶级|顶尖|顶格|最高级)领域/.test(text) || NAMED_DOMAINS.test(text),
    expansion: /domain expansion/i.test(text),
    defence: /简易领域|萦霜匣|霁萤誓|反领域/.test(text),
    interference: /领域干涉|领域展延|结界干涉|空性结界/.test(text),
    simpleDomain: /简易领域|simple domain/i.test(text),
    basket: /dudi|萦霜匣|hollow_wicker_basket|hollow wicker basket/i.test(text),
    interception: /vize|霁萤誓/.test(text),
    zeroCe: ZERO_CE.test(text),
    breaking: /欧佛林|德里斯|破坏(?:结界|领域|术式)|术式(?:中和|无效)/.test(text),
  };
}

const recallWords = createTextMemo<ReturnType<typeof searchWords>>(500);
