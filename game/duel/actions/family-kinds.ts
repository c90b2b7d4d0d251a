// Which technique family a card belongs to, as far as the card alone tells.
import type { DuelAction } from '../types.ts';
import { getRuntimeActionNumber } from './numbers.ts';
import { collectDuelActionSearchText, getDuelActionIdentityText, oncePerWording, wordTest } from './words.ts';

export const isAngelTechniqueAction = wordTest(
  getDuelActionIdentityText,
  /jacobs_ladder|tormiden_ladder|雅各布天梯|托米登天梯|术式消灭|術式消滅|净化照射|淨化照射|天使之翼|结界破坏|結界破壞/i,
);

/**
 * An id counts wherever it contains "comedian", but the tags need it as a whole word. The
 * underscore is a word character, so the id "comedian_guard" matches while a tag "comedian_guard"
 * does not.
 */
export const isComedianAction = oncePerWording(
  (action) => /comedian/i.test(keyOf(action)) || /\bcomedian\b|超人术式|笑点/i.test(tagTextOf(action)),
);

export const isWexmoorAction = oncePerWording(
  (action) => /wexmoor_/i.test(keyOf(action)) || /simple_domain_sword|wexmoor_guard/i.test(tagTextOf(action)),
);

/**
 * Every card that isSmallpoxCountdownAction accepts passes here too: either its resource kind is
 * filled, or its tag is one of DISASTER_TAGS.
 */
export function isDisasterEnvironmentAction(action: DuelAction): boolean {
  return (
    Boolean(action.disasterResourceKind || action.disasterResourceCost || action.disasterResourceGain) ||
    hasDisasterTag(action)
  );
}

export function isSmallpoxCountdownAction(action: DuelAction): boolean {
  // The kind is compared with its case, only the spaces around it are forgiven. With any other
  // kind the tags still decide.
  return action.disasterResourceKind?.trim() === 'poxCountdown' || hasCountdownTag(action);
}

export function isTacticalHumanResourceAction(action: DuelAction): boolean {
  return Boolean(action.tacticalResourceKind || action.tacticalResourceCost || action.tacticalResourceGain);
}

/** The technique, five of its moves and its two users. */
export const BLOOD_WORDS =
  /blood_manipulation|zozo|瑟珀|维鲁丝|洛弥|伊芙缇|卡伦朵|阿布雷|多纳维贾索米|多納維賈索米/i;

export const isBloodManipulationAction = oncePerWording((action) => {
  const { id, actionId, label, name, description, effectSummary, cardType, scalingProfile } = action;
  const texts = [id, actionId, label, name, description, effectSummary, cardType, scalingProfile];
  // Absent fields join as empty text, so a card with few fields needs no special case.
  return BLOOD_WORDS.test([...texts, tagTextOf(action)].join(' '));
});

export function isStarRageAction(action: DuelAction): boolean {
  return Boolean(action.starRageEffect) || speaksOfStarRage(action);
}

export function isBlackBirdManipulationAction(action: DuelAction): boolean {
  return Boolean(action.blackBirdSpec) || speaksOfBlackBirds(action);
}

export function isBlackBirdBoostAction(action: DuelAction): boolean {
  return action.blackBirdSpec?.effect === 'boost' || action.id === 'feature_black_bird_boost_one';
}

export function getBlackBirdBoostMultiplier(action: DuelAction): number {
  // An absent or zero multiplier counts as 2, and the result is never below 1: 3 stays 3, 0.5
  // becomes 1.
  return Math.max(1, action.blackBirdSpec?.effectMultiplier || 2);
}

export function isProjectionSorceryAction(action: DuelAction): boolean {
  return Boolean(action.projectionSorcery) || speaksOfProjection(action);
}

/** What a self-bound frame forbids. */
export function isProjectionAttackAction(action: DuelAction): boolean {
  // The cardType goes before the type. A card of cardType "defense" and type "attack" is an attack
  // only if it deals damage.
  const type = action.cardType || action.type || '';
  return getRuntimeActionNumber(action, 'damage') > 0 || /^(?:attack|technique|strike)$/i.test(type);
}

/** The families of the four disaster curses. */
export const DISASTER_TAGS: readonly string[] = [
  'disaster_flames',
  'disaster_plants',
  'disaster_tides',
  'smallpox_deity_countdown',
];

const hasDisasterTag = wordTest(tagTextOf, new RegExp(DISASTER_TAGS.join('|'), 'i'));
const hasCountdownTag = wordTest(tagTextOf, /smallpox_deity_countdown/i);
/**
 * These three patterns have no i flag, unlike the tag patterns above, so "Star_Rage" in the
 * collected text would not match.
 */
const speaksOfStarRage = wordTest(collectDuelActionSearchText, /star_rage|星之怒/);
const speaksOfBlackBirds = wordTest(collectDuelActionSearchText, /black_bird_manipulation|黑鸟操术|乌羽/);
const speaksOfProjection = wordTest(collectDuelActionSearchText, /projection_sorcery|投射术式|投射咒法/);

const keyOf = (action: DuelAction): string => action.actionId || action.id;

/**
 * The space between tags keeps the end of one and the start of the next from forming a word that
 * neither contains.
 */
function tagTextOf({ specialHandTags = [], 特殊手札 = [], tags = [] }: DuelAction): string {
  return [...specialHandTags, ...特殊手札, ...tags].join(' ');
}
