// Borrowing a technique for a few turns: the opponent's, or any that somebody in the roster has.

import { type JsonRecord, listOf, recordOf, recordsOf } from '../../../base/json.ts';
import { distinct } from '../../../base/lists.ts';
import { hashText } from '../../../base/random.ts';
import { oncePerRecord } from '../../../base/remember.ts';
import { state } from '../../../state/state.ts';
import { getRawDuelSpecialCards } from '../../actions/battle-cards.ts';
import { duelActionRequiresCursedToolHolder, isDirectBattleCard } from '../../actions/kinds.ts';
import { getActionLabel } from '../../actions/words.ts';
import { countParam, keyParam, textParam } from '../../atomic-effects/parameters.ts';
import { sharedBattleId } from '../../chance.ts';
import { getCustomAtomicState } from '../../field/atomic-state.ts';
import {
  getTemporaryTechniqueSlot,
  grantStatusId,
  invalidateTemporaryTechniqueDerivedState,
  removeTemporaryTechniqueSlot,
} from '../../field/grants.ts';
import { getActorFeatureSnapshot } from '../../fighters/snapshot.ts';
import { actorHasCursedToolHolderQualification, canBorrowTechnique } from '../../stocks/owners.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { AtomicEffect, AtomicOutcome, DuelAction, DuelBattle, DuelResource } from '../../types.ts';
import { type AtomicPlay, recordCustomAtomicEvent, type ToolUse } from '../play.ts';
import { showValue } from './statuses.ts';

/**
 * Picks a tag, writes it into a slot on the target's side, shows it as a status, and then drops
 * what was derived from the former tags. The pick must come before the old slot is removed,
 * because it looks at the tag held there to avoid repeating it.
 */
export function grantTechnique(use: ToolUse): AtomicOutcome {
  const { effect, params, opponent, target, battle } = use;
  const { tag, pool } = selectTemporaryTechniqueTag(effect, use);
  // Leaves before the old slot is touched, so a copy that finds nothing does not cost the
  // technique already held.
  if (!tag) return { granted: false, reason: textParam(params.emptySourceReason, '没有可复制的正式术式') };

  const slotId = keyParam(params.slotId, 'copy_technique');
  if (params.replaceExisting !== false) removeTemporaryTechniqueSlot(battle, target, slotId);
  const grantedRound = getDuelActionTurnNumber(battle);
  const activationRound = params.durationStartsNextRound === true ? grantedRound + 1 : grantedRound;
  // The first round counts as one of the duration, hence the minus one. Granted in round 4 for 2
  // rounds, it runs from 4 to 5, or from 5 to 6 if it starts next round.
  const expiresRound = activationRound + countParam(params.durationRounds) - 1;
  getCustomAtomicState(battle).temporaryTechniqueTags[target.side][slotId] = {
    tag,
    source: textParam(params.source, 'formal-random'),
    sourceSide: opponent.side,
    grantedRound,
    activationRound,
    expiresRound,
    slotId,
    effectId: effect.id,
  };
  const name = nameTechnique(tag);
  const shown = { id: grantStatusId(slotId), label: `复制术式：${name}`, value: 1, category: '术式状态' };
  // The status carries the same two rounds as the slot, so what is shown and what is lent begin
  // and end together.
  showValue(target, { ...shown, triggerRound: activationRound, expiresRound }, battle);
  // Has to follow the write to the slot, or state rebuilt in between would lack the new tag.
  invalidateTemporaryTechniqueDerivedState(battle, target.side);
  recordCustomAtomicEvent(battle, target.side, `获得临时术式标签：${name}`, { tag, expiresRound });
  return { granted: true, tag, activationRound, expiresRound, poolSize: pool.length };
}

/** The pick is a hash and no draw: the gate may ask for it beforehand, and online peers agree on it. */
export function selectTemporaryTechniqueTag(
  { id, params }: AtomicEffect,
  { actor, opponent, battle }: AtomicPlay,
): { tag: string; pool: readonly string[] } {
  // Only the exact word opponent reads the other fighter. Any other source, or none, draws on the
  // roster's pool.
  const offered =
    params.source === 'opponent' ? tagsToCopyFrom(opponent, battle) : getFormalCopyTechniqueTagPool();
  let pool = offered.filter((tag) => opensACard(tag, actor, battle));
  // The current tag is left out only if something else remains. With a and b on offer and a held,
  // only b is left; with a alone, a may be picked again.
  if (pool.length > 1 && params.excludeCurrentWhenPossible !== false) {
    const current = getTemporaryTechniqueSlot(battle, actor.side, keyParam(params.slotId));
    pool = pool.filter((tag) => tag !== current?.tag);
  }
  // The same effect asked again in the same turn over the same pool gives the same tag. The turn
  // number and the pool are part of the text, so either may shift the pick. Seeds that are missing
  // are dropped before joining.
  const { seed, onlineBattleSeed } = battle;
  const words = [
    seed,
    onlineBattleSeed,
    sharedBattleId(battle),
    actor.side,
    id,
    getDuelActionTurnNumber(battle),
    pool.join(','),
  ];
  // A hash of 17 over 5 tags picks index 17 % 5 = 2. An empty pool makes the index NaN, which
  // finds nothing and yields the empty tag that grantTechnique takes as failure.
  return { tag: pool[hashText(words.filter(Boolean).join('|')) % pool.length] ?? '', pool };
}

const tagsToCopyFrom = (opponent: DuelResource, battle: DuelBattle): readonly string[] =>
  formalTagsOf(getActorFeatureSnapshot(opponent, battle).baseExplicitSpecialHandTags);

/** Otherwise the tag would lend nothing but its name. */
function opensACard(tag: string, borrower: DuelResource, battle: DuelBattle): boolean {
  // A tag whose playable cards all require a cursed tool holder is open only to a borrower with
  // that qualification. One playable card without that demand is enough to open it to others.
  const cards = getRawDuelSpecialCards();
  const open = actorHasCursedToolHolderQualification(borrower, battle)
    ? playableTagsOf(cards)
    : tagsWithoutToolsOf(cards);
  return open.includes(tag) && canBorrowTechnique(tag, borrower, battle);
}

/** The techniques that own a playable card and that some character of the roster declares. */
export function getFormalCopyTechniqueTagPool(): readonly string[] {
  // Declared tags are stored in lower case, so the comparison lowers the card's tag too. The tag
  // returned keeps the card's spelling, which nameTechnique needs for its exact match.
  const declared = declaredTagsOf(recordOf(state.duelCharacterV2));
  return playableTagsOf(getRawDuelSpecialCards()).filter((tag) => declared.has(tag.toLowerCase()));
}

/** A technique, as against a constitution, a tool, a companion or a kind of card. */
export function isFormalCopyTechniqueTag(tag: string): boolean {
  // Case and outer spaces do not matter here, and a blank tag is refused.
  const word = tag.trim().toLowerCase();
  return (
    word !== '' && !INFORMAL_TAGS.has(word) && !INFORMAL_PREFIXES.some((prefix) => word.startsWith(prefix))
  );
}

/**
 * These match the whole word only: domain is refused here and domain_x by the prefixes below,
 * while summoner would pass both. Entries must be in lower case, as the word is lowered before the
 * lookup.
 */
const INFORMAL_TAGS: ReadonlySet<string> = new Set([
  'copy',
  'copy_candidate',
  'ysmeer',
  'heavenly_restriction',
  'physical',
  'domain',
  'summon',
  'resource',
  'common',
  'none',
]);

/**
 * The last entry has no closing underscore, so it also refuses the bare word and anything that
 * continues it.
 */
const INFORMAL_PREFIXES = [
  'card_',
  'feature_',
  'calvenne_',
  'ysmeer_',
  'thimbrel_',
  'tessavine_',
  'ranked_',
  'public_',
  'domain_',
  'trial_',
  'reverse_',
  'zero_',
  'cursed_tool',
];

/** A tag means nothing to a player, so the technique goes by the first of its cards. */
function nameTechnique(tag: string): string {
  // Searches all special cards, not just the playable ones, and falls back to the tag itself if
  // none carries it.
  const card = getRawDuelSpecialCards().find(({ matchTags = [] }) => matchTags.includes(tag));
  return card ? `「${getActionLabel(card)}」一系` : tag;
}

/**
 * Trimming comes before distinct, so spellings that differ only in outer spaces count once, while
 * those that differ in case stay apart. The sort makes the order independent of that of the cards,
 * on which the hashed pick by index relies.
 */
function formalTagsOf(tags: readonly string[]): string[] {
  return distinct(tags.filter(isFormalCopyTechniqueTag).map((tag) => tag.trim())).sort();
}

/**
 * A card is left out by playableInHandBeta only if it is explicitly false; a missing value passes.
 * One of its contexts must be normal, in any case.
 */
const isPlayable = (card: DuelAction): boolean =>
  isDirectBattleCard(card) &&
  card.playableInHandBeta !== false &&
  card.contexts.some((context) => context.toLowerCase() === 'normal');

const playableTagsOf = oncePerRecord((cards: readonly DuelAction[]) =>
  formalTagsOf(cards.filter(isPlayable).flatMap(({ matchTags = [] }) => matchTags)),
);

/**
 * Cards are filtered before their tags are gathered, so a tag shared by a tool card and a plain
 * one stays.
 */
const tagsWithoutToolsOf = oncePerRecord((cards: readonly DuelAction[]) =>
  playableTagsOf(cards.filter((card) => !duelActionRequiresCursedToolHolder(card))),
);

/**
 * A tag in any one of the four lists is enough, and it makes no difference which character
 * declares it.
 */
const declaredTagsOf = oncePerRecord((roster: Readonly<JsonRecord>): ReadonlySet<string> => {
  const tags = recordsOf(roster.characters).flatMap((character) =>
    ['cardTags', 'specialHandTags', 'explicitSpecialHandTags', 'techniqueFamilies'].flatMap((list) =>
      listOf(character[list]),
    ),
  );
  return new Set(tags.map((tag) => textParam(tag).toLowerCase()));
});
