// The special hand tags that a technique of the wheel declares.
import { normalizeDuelSpecialHandTagsForImport } from '../../character/hand-tags/hand-tag-evidence.ts';
import { getTechniqueProfileByText, type TechniqueProfile } from './technique-profiles.ts';

/** A profile may spell its tags in four ways; all count. */
export function getTechniqueSpecialHandTagsFromProfile(profile: TechniqueProfile | null): string[] {
  if (!profile) return [];
  const { specialHandTags, 特殊手札, specialHandTag, specialTag } = profile;
  return normalizeDuelSpecialHandTagsForImport(specialHandTags, 特殊手札, specialHandTag, specialTag);
}

export function getTechniqueSpecialHandTagsByText(text: string): string[] {
  return getTechniqueSpecialHandTagsFromProfile(getTechniqueProfileByText(text));
}
