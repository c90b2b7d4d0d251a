// A fighter as the hand sees him. Rights, weights, the domain hand and the CPU all read this one record, which is
// made of his profile, his own card, his entry in the character card rules and his constitution.
import { createTextMemo } from '../../base/remember.ts';
import { describeConstitutions, distinctTraits, getConstitutionIds } from '../../character/constitutions.ts';
import { declaresDomain } from '../domain-declaration.ts';
import { uniqueFeatureList } from '../feature-text.ts';
import { getActiveTemporaryTechniqueGrants } from '../field/grants.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import type {
  Capabilities,
  CharacterCardProfile,
  DuelBattle,
  DuelCharacterCard,
  DuelCharacterProfile,
  DuelResource,
} from '../types.ts';
import { settleCapabilities } from './capabilities.ts';
import {
  getCharacterRuleEntry,
  getDuelCharacterArchetypes,
  readCharacterCardRules,
} from './character-rules.ts';
import { isRctOutputTag } from './feature-evidence.ts';
import { findOwnCard } from './own-card.ts';

/**
 * The record is shared by everyone who asks about this fighter, so a caller must not change it.
 * Whoever changes the profile in place has to call forgetFighter, or the old record keeps being
 * handed out.
 */
export function buildDuelCharacterCardProfile(
  actor: Pick<DuelResource, 'characterCardProfile'>,
): CharacterCardProfile {
  return cardProfileOf(actor.characterCardProfile);
}

/** With what he has borrowed. A borrowed tag proves that its cards are his, but gives him no archetype. */
export function buildDuelEffectiveCharacterCardProfile(
  actor: DuelResource,
  battle: DuelBattle,
): CharacterCardProfile {
  const base = buildDuelCharacterCardProfile(actor);
  const grants = getActiveTemporaryTechniqueGrants(actor, battle);
  // Without grants the shared record itself is returned, not a copy.
  if (grants.length === 0) return base;
  const tags = grants.map(({ tag }) => tag);
  const withTags = (list: readonly string[]): string[] => uniqueFeatureList([...list, ...tags]);
  // The memo is keyed by the tags alone, so everything else that the builder uses must depend on
  // the fighter only. The line break keeps apart tag lists that would look alike when run
  // together, such as "a", "b" and "ab".
  return borrowersOf(actor.characterCardProfile)(tags.join('\n'), () => ({
    ...base,
    specialHandTags: withTags(base.specialHandTags),
    explicitSpecialHandTags: withTags(base.explicitSpecialHandTags),
    techniqueFamilies: withTags(base.techniqueFamilies),
    traits: withTags(base.traits),
  }));
}

/**
 * Each fighter gets a memo of his own. It is kept under the same standing as his base record, so
 * both go together when the profile is forgotten or the rules document is replaced.
 */
const borrowersOf = oncePerFighter(() => createTextMemo<CharacterCardProfile>(8));

const cardProfileOf = oncePerFighter((profile): CharacterCardProfile => {
  const own = findOwnCard(profile);
  const entry = getCharacterRuleEntry(profile);
  const archetypes = getDuelCharacterArchetypes(profile);
  // These are still unfiltered. They go into the families below in full, so a declared hand tag
  // also proves ownership of its cards.
  const declared = listOnce(declaredTags(profile), own && declaredTags(own));
  const techniqueFamilies = listOnce(
    entry?.rules.techniqueFamilies,
    profile.techniqueFamilies,
    own?.techniqueFamilies,
    declared,
  );
  const hasRctOutputAccess = techniqueFamilies.includes('reverse_output');
  // With output access the output tags leave the hand tags, but they stay in techniqueFamilies
  // and, where the profile itself names them, in traits.
  const specialHandTags = hasRctOutputAccess ? declared.filter((tag) => !isRctOutputTag(tag)) : declared;

  const rules = readCharacterCardRules();
  // The order decides, since a later patch wins. If the families suggest an innate technique, an
  // archetype patch with false takes it away and a true on the profile brings it back. The domain
  // declaration stands last and overrides what the patches before it say about domain access.
  const capabilities = settleCapabilities(
    { hasInnateTechnique: techniqueFamilies.length > 0 },
    ...archetypes.map((id) => rules.archetypes.get(id)?.profilePatch),
    entry?.rules.profilePatch,
    profile,
    { hasDomainAccess: declaresDomain(profile, own) },
  );
  const traits = listOnce(
    profile.innateTraits,
    profile.advancedTechniques,
    profile.loadout,
    profile.flags,
    profile.traits,
    profile.techniqueFamilies,
    profile.archetypes,
    profile.specialHandTags,
    profile.特殊手札,
    own?.techniqueFamilies,
    entry?.rules.forceAllowTags,
    entry?.rules.techniqueFamilies,
    archetypes,
    specialHandTags,
    CAPABILITY_WORDS.flatMap(([capability, ...words]) => (capabilities[capability] ? words : [])),
  );
  // Texts fall back with ||, so an empty one yields to the own card. Team members go through the
  // same memo, and specialConstitutions stays empty until withConstitutions fills it.
  return withConstitutions(profile, {
    characterId: profile.characterId || profile.id || (entry?.id ?? ''),
    displayName: profile.displayName || profile.name,
    domainProfile: profile.domainProfile || (own?.domainProfile ?? ''),
    domainScript: profile.domainScript ?? own?.domainScript ?? null,
    traits,
    advancedTechniques: listOnce(profile.advancedTechniques, own?.advancedTechniques),
    archetypes,
    variants: listOnce(profile.variants, entry?.rules.variants),
    specialHandTags,
    explicitSpecialHandTags: specialHandTags,
    hasRctOutputAccess,
    ...capabilities,
    techniqueFamilies,
    ruleId: entry?.id ?? '',
    specialConstitutions: [],
    teamMembers: (profile.teamMembers ?? []).map(cardProfileOf),
  });
});

/**
 * First the capability, then the words that join the traits while it holds.
 */
const CAPABILITY_WORDS: readonly (readonly [keyof Capabilities, ...words: string[]])[] = [
  ['isZeroCe', 'zero_ce', '零咒力'],
  ['isCurse', 'curse', '咒灵'],
  ['usesCursedTools', 'cursed_tool', '咒具'],
  ['hasDomainAccess', 'domain', '领域'],
];

/**
 * Runs last, because constitutions are recognised from the finished plain record. Their
 * capabilities overrule the settled ones, but bring no CAPABILITY_WORDS into the traits, which
 * were gathered before.
 */
function withConstitutions(profile: DuelCharacterProfile, plain: CharacterCardProfile): CharacterCardProfile {
  const found = getConstitutionIds(profile, plain);
  const { capabilities, traits, handTags, advancedTechniques } = describeConstitutions(found);
  const specialHandTags = distinctTraits([...plain.specialHandTags, ...handTags]);
  return {
    ...plain,
    ...capabilities,
    traits: distinctTraits([...plain.traits, ...traits]),
    advancedTechniques: listOnce(plain.advancedTechniques, advancedTechniques),
    specialHandTags,
    explicitSpecialHandTags: specialHandTags,
    // Only a family proves that a card is his, and a constitution's cards are.
    techniqueFamilies: listOnce(plain.techniqueFamilies, handTags),
    specialConstitutions: found,
  };
}

function declaredTags(source: DuelCharacterProfile | DuelCharacterCard): string[] {
  return listOnce(source.specialHandTags, source.特殊手札, source.explicitSpecialHandTags);
}

/**
 * A missing list comes through flat() as one undefined entry, so uniqueFeatureList has to accept
 * those.
 */
function listOnce(...lists: (readonly string[] | undefined)[]): string[] {
  return uniqueFeatureList(lists.flat());
}
