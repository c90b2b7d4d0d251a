// Who is with the party. People join, leave and come back; nobody is struck off the list.
import { nightConfig } from '../night.ts';
import type { PartyCatalogEntry, VelinPartyMember, VelinRun } from '../types.ts';
import { createPartyMember, findOfficialCard } from './members.ts';
import { syncMemberSharedBattleRewards } from './shared-rewards.ts';

/**
 * The lookup ignores `present`, so someone who has left is still found. Null means the id was
 * never enlisted in this run.
 */
export function partyMemberById(run: VelinRun, id: string): VelinPartyMember | null {
  return run.party.find((member) => member.id === id) ?? null;
}

export function presentParty(run: VelinRun): VelinPartyMember[] {
  return run.party.filter(({ present }) => present);
}

/** Those who have left come back only with `rejoin`. All of them catch up on the party's rewards. */
export function addConfiguredParty(
  run: VelinRun,
  entries: readonly PartyCatalogEntry[],
  { rejoin = false } = {},
): void {
  for (const entry of entries) {
    // An id already on the list is reused, so naming an entry twice neither doubles the member nor
    // resets what they have gained.
    const member = partyMemberById(run, entry.id) ?? enlist(run, entry);
    if (rejoin) member.present = true;
    // Reached for absent members too. Calling it again costs nothing, because it hands out just
    // the rewards beyond the member's own count.
    syncMemberSharedBattleRewards(run, member);
  }
}

export function ensurePartyPresent(run: VelinRun, ids: readonly string[]): void {
  // An id without a catalogue entry becomes an empty list and drops out here, without an error.
  const entries = ids.flatMap((id) => partyCatalogEntry(id) ?? []);
  addConfiguredParty(run, entries, { rejoin: true });
}

export function setPartyPresence(run: VelinRun, ids: readonly string[], present: boolean): void {
  // This enlists nobody: an id not yet on the list is passed over, so newcomers have to go through
  // `addConfiguredParty` first.
  for (const member of run.party) if (ids.includes(member.id)) member.present = present;
}

export function leaveParty(run: VelinRun, id: string): void {
  setPartyPresence(run, [id], false);
}

export function partyCatalogEntry(id: string): PartyCatalogEntry | null {
  const { openingParty, reinforcements, additionalParty } = nightConfig();
  return [...openingParty, ...reinforcements, ...additionalParty].find((entry) => entry.id === id) ?? null;
}

function enlist(run: VelinRun, entry: PartyCatalogEntry): VelinPartyMember {
  const { id, name, aliases, excludeAliases, characterId } = entry;
  // Without aliases the name itself becomes the one search term.
  const card = findOfficialCard(aliases.length > 0 ? aliases : [name], excludeAliases, characterId);
  const member = createPartyMember(id, name, card);
  run.party.push(member);
  return member;
}
