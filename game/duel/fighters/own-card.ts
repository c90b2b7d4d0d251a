// The card of a player's own character says more than its profile does: its families, its picks from the library.
import type { DuelCharacterCard, DuelCharacterProfile } from '../types.ts';

/** Nothing for an official fighter. The profile carries its card, so no battle depends on anybody's pool. */
export function findOwnCard(profile: DuelCharacterProfile): DuelCharacterCard | undefined {
  const card = profile.characterCardProfile;
  return profile.customDuel || card.__loginCardCharacter ? card : undefined;
}
