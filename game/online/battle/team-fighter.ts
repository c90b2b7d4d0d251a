// The two of a 2v2 side as one fighter. He can do what either of them can, and lacks only what both lack.
import { pickFields } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { hasDuelTrueDomainAccess } from '../../duel/domain-access.ts';
import { CAPABILITIES } from '../../duel/fighters/capabilities.ts';
import { evaluateDuelCharacterCard } from '../../duel/fighters/evaluation/evaluate.ts';
import { deriveDuelResourcesFromProfile } from '../../duel/resources/derivation.ts';
import type { DuelCharacterCard, DuelCharacterProfile } from '../../duel/types.ts';
import { cardOfSnapshot } from '../room/characters.ts';
import type { OnlineTeamCharacter } from '../types.ts';

export function evaluateTeam(character: OnlineTeamCharacter): DuelCharacterProfile {
  const team = cardOfSnapshot(character);
  const teamMembers = character.teamMembers.map((card) => evaluateDuelCharacterCard(card));
  const opener = teamMembers.find(hasDuelTrueDomainAccess);
  const casters = teamMembers.filter(hasCursedEnergy);
  const [caster] = casters.length < teamMembers.length ? casters : [];
  const fighter = evaluateDuelCharacterCard({
    ...(caster ? speakFor(caster.characterCardProfile, team) : team),
    // Without the words of a partner who says that he has none.
    ...(opener && pickFields(opener.characterCardProfile, DOMAIN)),
    advancedTechniques: distinct(teamMembers.flatMap(({ advancedTechniques }) => advancedTechniques)),
  });
  return { ...fighter, teamMembers };
}

const hasCursedEnergy = (fighter: DuelCharacterProfile): boolean =>
  deriveDuelResourcesFromProfile(fighter, null, 'left').hasCe;

const DOMAIN = ['domainProfile', 'domainId', 'domainScript'] as const;
const BODY_AND_TECHNIQUE = [
  ...['innateTraits', 'traits', 'cardTags', 'specialHandTags', '特殊手札', 'explicitSpecialHandTags'],
  ...['techniqueName', 'techniqueText', 'techniqueDescription', 'techniquePower', 'selectedMechanisms'],
  ...['flags', 'profilePatch', ...CAPABILITIES],
] as const satisfies (keyof DuelCharacterCard)[];
const CURSED_ENERGY_STATS = ['cursedEnergy', 'control', 'efficiency'] as const;

/** Any word of a body without cursed energy would take his partner's from the team. */
function speakFor(caster: DuelCharacterCard, team: DuelCharacterCard): DuelCharacterCard {
  const rest = { ...team };
  for (const field of BODY_AND_TECHNIQUE) delete rest[field];
  return {
    ...rest,
    ...pickFields(caster, BODY_AND_TECHNIQUE),
    baseStats: { ...team.baseStats, ...pickFields(caster.baseStats ?? {}, CURSED_ENERGY_STATS) },
  };
}
