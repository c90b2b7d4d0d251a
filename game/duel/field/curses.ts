// Who counts as a curse, and the shikigami general whose blade destroys one outright.
import { oncePerRecord } from '../../base/remember.ts';
import { getUnitText } from '../resources/battlefield.ts';
import type { BattlefieldUnit, DuelResource } from '../types.ts';

type Being = DuelResource | BattlefieldUnit;

const CURSE_WORDS =
  /咒灵|咒靈|咒物|怨灵|怨靈|cursed?_spirit|(?:disaster|special[_ -]?grade|low[_ -]?grade)[_ -]?curse/i;

const SPIRIT_TAGS: ReadonlySet<string> = new Set([
  'cursed_spirit',
  'curse_spirit',
  'curse_spirit_general',
  'disaster_curse',
  'special_grade_curse',
  'low_grade_curse',
  '咒灵',
  '咒靈',
  '怨灵',
  '怨靈',
]);
const EMBODIED_TAGS: ReadonlySet<string> = new Set([
  'incarnated',
  'incarnated_sorcerer',
  'cursed_object',
  'curse_object',
  '受肉',
  '咒物',
]);

/** The broad test: a word in a name or a grade is enough, and cursed objects count. */
export function isDuelCurseTarget(being: Being): boolean {
  if ('unitStats' in being) return CURSE_WORDS.test([being.name, being.label, ...tagsOf(being)].join(' '));
  const { isCurse, name, displayName, pool, officialGrade, powerTier, traits, innateTraits } =
    being.characterCardProfile;
  const words = [being.name, name, displayName, pool, officialGrade, powerTier, ...traits, ...innateTraits];
  return isCurse === true || CURSE_WORDS.test(words.join(' '));
}

/** The strict test: only whole tags count, and whatever has a body is no spirit. */
export function isDuelCursedSpiritTarget(being: Being): boolean {
  const profile = 'unitStats' in being ? undefined : being.characterCardProfile;
  const tags = tagsOf(being).map((tag) => tag.trim().toLowerCase());
  if (profile?.isIncarnated || tags.some((tag) => EMBODIED_TAGS.has(tag))) return false;
  return profile?.isCurse === true || tags.some((tag) => SPIRIT_TAGS.has(tag));
}

export const isBlimmerathSummonUnit = oncePerRecord((unit: BattlefieldUnit): boolean =>
  /blimmerath|布[丽麗]默拉|夸德里[韦韋]/i.test(
    `${getUnitText(unit)} ${unit.unitStats.attackProfile?.attackType ?? ''}`,
  ),
);

function tagsOf(being: Being): string[] {
  if ('unitStats' in being) return [...being.tags, ...(being.unitStats.tags ?? [])];
  const { traits, innateTraits, archetypes = [] } = being.characterCardProfile;
  return [...traits, ...innateTraits, ...archetypes];
}
