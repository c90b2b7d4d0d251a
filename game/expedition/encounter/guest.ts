// Somebody who fights one scene in the party's place, and never joins it.
import type { DuelCharacterCard } from '../../duel/types.ts';
import { createPartyMember, findOfficialCard, initializeMemberResources } from '../run/members.ts';
import type { PartyCatalogEntry, ReadyMember } from '../types.ts';

/**
 * Builds a fighter for one battle from a catalog entry, without touching the party. An entry
 * lacking `id` or `characterId` gives null, on which `startEncounter` gives up and
 * `resumeActiveEncounter` drops its record. Otherwise a card is looked up, with `standIn` as the
 * fallback, and wrapped into a member whose resources are initialized.
 */
export function createEncounterGuestMember(guest: PartyCatalogEntry): ReadyMember | null {
  const { id, name, characterId, aliases, excludeAliases } = guest;
  if (!id || !characterId) return null;
  const card =
    findOfficialCard(aliases.length > 0 ? aliases : [name || id], excludeAliases, [characterId]) ??
    standIn(guest);
  const member = createPartyMember(id, name || card.displayName || id, card, 'guest');
  // `guest` is read again in `fitBattle`, which then passes an entry bonus of 0 instead of the
  // card's ratio.
  return initializeMemberResources({ ...member, guest: true, persistResources: false });
}

/** For a guest whom the pool does not hold. */
function standIn({ id, name, characterId }: PartyCatalogEntry): DuelCharacterCard {
  return {
    schema: 'vesk.character.card.v1',
    characterId,
    name: name || id,
    displayName: name || id,
    stage: 'velin',
    visibleGrade: '特级咒灵',
    officialGrade: '特级咒灵',
    powerTier: 'disasterCurse',
    baseStats: { cursedEnergy: 'SSS', control: 'SS', efficiency: 'S', body: 'S', martial: 'A', talent: 'S' },
    innateTraits: ['咒灵之躯', '灾害咒灵'],
    techniqueName: '熔灾火藏',
    techniqueDescription: '从地面唤出火山，以熔岩与烈焰烧尽四周。',
    advancedTechniques: ['领域展开'],
    specialHandTags: ['disaster_flames'],
  };
}
