// Which domain a fighter has: a shipped one, or one made from its own script.
import { distinct } from '../../base/lists.ts';
import { readDomainScript } from '../battle-cards/domain-script.ts';
import { findDomainOwner } from '../domain-access.ts';
import { declaresOwnDomain, leavesDomainOut } from '../domain-declaration.ts';
import type {
  DomainBarrierModifiers,
  DomainProfile,
  DomainScript,
  DuelBattle,
  DuelCharacterCard,
  DuelCharacterProfile,
  DuelResource,
} from '../types.ts';
import { normalizeDuelDomainBarrierProfile } from './barrier.ts';
import { getDuelDomainBarrierModifiers } from './barrier-modifiers.ts';
import { getDuelDomainProfiles } from './documents.ts';

type Owner = Readonly<Partial<DuelCharacterProfile>>;
type OwnerCard = Readonly<Partial<DuelCharacterCard>>;

/** A character of the player's own never gets a shipped domain, whatever it calls its own. */
export function getDuelDomainProfileForCharacter(fighter: Owner, card: OwnerCard = {}): DomainProfile | null {
  const owner = findDomainOwner(fighter);
  const written = owner.domainScript ?? card.domainScript ?? owner.characterCardProfile?.domainScript;
  const script = readDomainScript(written ?? (owner.customDuel ? buildPlaceholderScript(owner) : null));
  const shipped = owner.customDuel ? null : findShippedDomain(owner, card);
  if (!script) return shipped;
  if (!shipped) return buildProfileFromScript(owner, card, script);
  const effectTags = distinct([...shipped.effectTags, ...(script.effectTags ?? [])]);
  return { ...shipped, domainScript: script, effectTags };
}

/** Of the domain that the side has opened, else of the one that it would open. */
export function applyDuelDomainBarrierModifiers(
  { side }: DuelResource,
  battle: DuelBattle,
): DomainBarrierModifiers {
  return (
    battle.domainProfileStates[side]?.barrierModifiers ??
    getDuelDomainBarrierModifiers(getDuelDomainProfileForCharacter(battle[side]) ?? UNKNOWN_BARRIER)
  );
}

const UNKNOWN_BARRIER = normalizeDuelDomainBarrierProfile({});

/** Whoever names a domain has it, so an earlier domain found by its name wins over a later one found by its owner. */
function findShippedDomain(owner: Owner, card: OwnerCard): DomainProfile | null {
  const ids = [owner.id, card.characterId];
  const text = [...ids, owner.name, owner.domainProfile, card.displayName, card.domainProfile].join(' ');
  const isOwn = ({ ownerId, ownerName, domainName }: DomainProfile): boolean =>
    (ownerId !== '' && ids.includes(ownerId)) || (text.includes(ownerName) && text.includes(domainName));
  return getDuelDomainProfiles().profiles.find(isOwn) ?? null;
}

/** As in the workbench. It becomes a headline, and one of thousands of brackets takes a browser minutes to set. */
const LONGEST_DOMAIN_NAME = 100;

function buildProfileFromScript(owner: Owner, card: OwnerCard, script: DomainScript): DomainProfile {
  const domainName = (script.domainName ?? inferCustomDomainName(owner)).slice(0, LONGEST_DOMAIN_NAME);
  const domainClass = inferDomainClass(script);
  return normalizeDuelDomainBarrierProfile({
    id: script.id ?? toAsciiId(owner.characterId || owner.id || domainName),
    ownerId: owner.characterId || owner.id || card.characterId || '',
    ownerName: owner.displayName || owner.name || card.displayName || '自定义角色',
    domainName,
    domainClass,
    barrierType: script.barrierType,
    domainCompletion: script.domainCompletion,
    effectTags: script.effectTags ?? [],
    resourceRules: {
      domainLoadBase: 14,
      domainLoadGrowth: 0,
      stabilityPressure: 0.04,
      ...script.resourceRules,
    },
    ...borrowMoves(domainClass),
    domainEffects: [],
    domainScript: script,
    source: script.source ?? 'character-json',
  });
}

/**
 * A script brings no moves, and a trial or a jackpot allows no other cards and ends only by its moves. So it is
 * played with those of the shipped domain of its class.
 */
function borrowMoves(domainClass: string): Pick<DomainProfile, 'domainActions' | 'opponentActions'> {
  const lender =
    domainClass === 'sure_hit'
      ? undefined
      : getDuelDomainProfiles().profiles.find((shipped) => shipped.domainClass === domainClass);
  return { domainActions: lender?.domainActions ?? [], opponentActions: lender?.opponentActions ?? [] };
}

function inferDomainClass({ scriptType, effectTags: tags = [] }: DomainScript): string {
  if (scriptType === 'rule_trial_execution' || tags.includes('rule_trial') || tags.includes('rule_based'))
    return 'rule_trial';
  return scriptType === 'jackpot_rule' || tags.includes('jackpot_rule') ? 'jackpot_rule' : 'sure_hit';
}

const NAMED_DOMAIN = /(?:领域展开|开放领域|顶级领域|未完成领域)[:：]?([^、，。；;]*)/;

/** For an author who told of a domain and wrote no script. */
function buildPlaceholderScript(owner: Owner): DomainScript | null {
  if (!declaresOwnDomain(owner)) return null;
  return {
    id: toAsciiId(owner.characterId || owner.id || 'custom-domain-placeholder'),
    language: 'json-rule-v1',
    domainName: inferCustomDomainName(owner),
    scriptType: 'placeholder_damage',
    activation: 'onDomainResolved',
    blockedBy: [
      'domain_clash',
      'simple_domain_guard',
      'hollow_wicker_basket_guard',
      'falling_blossom_emotion',
      'zero_ce_domain_bypass',
    ],
    effectTags: ['placeholder'],
    effectSummary: '自定义角色有领域描述但没有领域脚本，暂按占位符策略造成 +10 候选伤害。',
    effects: { placeholderDamage: 10 },
    fallback: {
      strategy: 'placeholder_plus_10_damage',
      damage: 10,
      reason: '缺少可执行领域脚本，使用通用占位符。',
    },
    source: 'domain-text-fallback',
  };
}

function inferCustomDomainName({ domainProfile: text = '' }: Owner): string {
  const named = NAMED_DOMAIN.exec(text)?.[1]?.trim();
  return named || (leavesDomainOut(text) ? '' : text.slice(0, 24)) || '自定义领域';
}

function toAsciiId(name: string): string {
  return name.replace(/[^A-Za-z0-9_-]+/g, '_');
}
