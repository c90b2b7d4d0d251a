// The cards that scenes look for, by their words.

import { collectDuelActionIdentityText, collectDuelActionSearchText, wordTest } from '../../actions/words.ts';
import type { CardTest } from '../../field/hands.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, HandCard } from '../../types.ts';
import { inferFallbackCardType } from '../cards/card-types.ts';
import { getCandidateCardRuleSnapshot } from '../rights/snapshot.ts';

/**
 * Compared with the inferred fallback type, not with whatever type the card itself states.
 */
const BASIC_TYPES = ['basic', 'defense', 'resource', 'support'];
/**
 * Tags are trimmed and lowercased before the comparison, so an entry added here must be lowercase.
 */
const TOOL_TAGS = ['咒具', 'cursed_tool', 'cursed_tool_user'];

/** By ids, names and tags. A card that only tells of the thing in its description is not meant. */
export function named(words: RegExp): CardTest {
  return ofCard(wordTest(collectDuelActionIdentityText, words));
}

/**
 * A basic type alone is not enough: a defense card whose words mention 反转术式 or domain is refused,
 * and so is one whose effects open a domain.
 */
export function isVelinBasicHandCandidate(card: HandCard): boolean {
  const action = getDuelActionEntry(card);
  return (
    !speaksOfSorcery(card) &&
    !action.effects?.activateDomain &&
    BASIC_TYPES.includes(inferFallbackCardType(action))
  );
}

export function isTowerGorvashCursedToolCandidate(card: HandCard): boolean {
  const action = getDuelActionEntry(card);
  // The snapshot unites the action's needs and tags with those of its character rule, so a card
  // counts as a tool even when only the rule says so.
  const { requiresCursedTool, tags } = getCandidateCardRuleSnapshot(card);
  // The two spellings are not merged: once `effect.special` is there, `effects.special` is not
  // read.
  const special = action.effect?.special ?? action.effects?.special;
  return Boolean(
    requiresCursedTool ||
      action.requirements?.requiresCursedTool ||
      special?.requiresCursedTool ||
      special?.kind?.toLowerCase() === 'cursedtool' ||
      tags.some((tag) => TOOL_TAGS.includes(tag.trim().toLowerCase())) ||
      namesTool(action),
  );
}

export const isGenericBlimmerathTuningCandidate = toldOf(/blimmerath_tuning_ritual|调幅仪式/);
/** The gauntlet's boss has tamed the general, and calls it without a ritual. */
export const isDuelCpuKarveltBlimmerathSummon = toldOf(
  /karvelt_subdued_blimmerath|已调伏布丽默拉|协同召唤|協同召唤/,
);

const speaksOfSorcery = toldOf(/reverse|反转术式|正能量|术式反转|领域|domain|technique/);
const namesTool = wordTest(
  ({ id, actionId, cardId, name, label }) => [id, actionId, cardId, name, label].join(' '),
  /咒具|文德博|欧佛林|冯德雷|奥菲兰|wendrabo|obquintar|ophirant/i,
);

/**
 * This must stay a hoisted function declaration, because constants above it call it while the
 * module loads.
 */
function toldOf(words: RegExp): CardTest {
  return ofCard(wordTest(collectDuelActionSearchText, words));
}

function ofCard(test: (action: DuelAction) => boolean): CardTest {
  return (card) => test(getDuelActionEntry(card));
}
