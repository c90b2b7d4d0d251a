// The special hand tags that a technique of the wheel declares.
import type { TechniqueProfile } from '../../life-wheel/abilities/technique-profiles.ts';
import { state } from '../../state/state.ts';
import { normalizeDuelSpecialHandTagsForImport } from './hand-tag-evidence.ts';

/** By the option's text, else by the name that players see. */
export function getTechniqueProfileByText(text: string): TechniqueProfile | null {
  if (!text) return null;
  const profiles = state.strength?.techniqueProfiles ?? {};
  if (Object.hasOwn(profiles, text)) return profiles[text] ?? null;
  return Object.values(profiles).find(({ displayName }) => displayName === text) ?? null;
}

/** A profile may spell its tags in four ways; all count. */
export function getTechniqueSpecialHandTagsFromProfile(profile: TechniqueProfile | null): string[] {
  if (!profile) return [];
  const { specialHandTags, 特殊手札, specialHandTag, specialTag } = profile;
  return normalizeDuelSpecialHandTagsForImport(specialHandTags, 特殊手札, specialHandTag, specialTag);
}

export function getTechniqueSpecialHandTagsByText(text: string): string[] {
  return getTechniqueSpecialHandTagsFromProfile(getTechniqueProfileByText(text));
}
