// A hand over its limit must shrink before anything is picked from it: card by card at the player's wish, or at once
// by what is least worth keeping.
import { roundTo, sum } from '../../../base/numbers.ts';
import { collectDuelActionSearchText, wordTest } from '../../actions/words.ts';
import { discardHandCards, findHandCard } from '../../field/hands.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import { getDuelControlledSide } from '../../sides.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type {
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  HandCard,
  HandDiscardRecord,
} from '../../types.ts';
import { getNormalHandPriorityBaseScore, getTechniqueHandPriorityBonus } from '../rights/ranking.ts';
import { isPermanentHandCard } from '../state/card-kinds.ts';
import { getPersistentHandState, updatePersistentHandOverflow } from '../state/hand.ts';
import { getCpuBlockPriority, getCpuDamagePriority } from '../worth/priorities.ts';
import { getCpuActionType } from '../worth/roles.ts';

export type DiscardResult =
  | { discarded: false; reason: string }
  | { discarded: true; reason: ''; card: HandCard; side: DuelSide; pendingDiscardCount: number };

/** Allowed at any time, also when the hand is not too full. */
export function discardDuelHandCandidate(
  cardOrId: HandCard | string,
  { side }: DuelResource,
  battle: DuelBattle,
): DiscardResult {
  const actionId = typeof cardOrId === 'string' ? cardOrId : getActionId(cardOrId);
  if (!actionId) return { discarded: false, reason: '手札不存在' };
  const card = findHandCard(battle, side, actionId);
  if (!card) return { discarded: false, reason: '手札不在当前手牌中' };
  if (isPermanentHandCard(card)) return { discarded: false, reason: '该手札为锁定常驻手札，不能弃置' };
  const { pendingDiscardCount } = discard([card], battle, side, 'manualOverflowDiscard');
  return { discarded: true, reason: '', card, side, pendingDiscardCount };
}

/** Of two cards that are worth the same, the one nearer the front goes. Permanent cards stay, whatever is left over. */
export function autoDiscardDuelHandOverflow(
  { side }: DuelResource,
  battle: DuelBattle,
  reason: string,
): HandDiscardRecord[] {
  const hand = getPersistentHandState(battle, side);
  const overflow = updatePersistentHandOverflow(hand);
  if (overflow === 0) return [];
  const weakest = hand.cards
    // A boss's tactic card takes no room, so throwing it away would make none.
    .filter((card) => !isPermanentHandCard(card) && card.cardType !== 'activity_tactic')
    .map((card) => ({ card, score: getDuelCpuDiscardKeepScore(card) }))
    .sort((one, other) => one.score - other.score)
    .slice(0, overflow)
    .map(({ card }) => card);
  if (weakest.length === 0) return [];
  const outcome = discard(weakest, battle, side, reason);
  battle.cpuOverflowDiscardLog = {
    ...battle.cpuOverflowDiscardLog,
    [side]: { round: getDuelActionTurnNumber(battle), ...outcome },
  };
  return outcome.discarded;
}

/** Of a card that may be discarded: the higher, the rather it is kept. */
export function getDuelCpuDiscardKeepScore(card: HandCard): number {
  const action = getDuelActionEntry(card);
  const damage = getCpuDamagePriority(card);
  const block = getCpuBlockPriority(card);
  const isIdle = damage === 0 && block === 0 && !/support|resource/.test(getCpuActionType(card));
  const score = sum([
    getNormalHandPriorityBaseScore(card),
    getTechniqueHandPriorityBonus(card),
    0.9 * damage + 0.55 * block,
    ...REASONS_TO_KEEP.map(([points, holds]) => (holds(action) ? points : 0)),
    isIdle ? -10 : 0,
  ]);
  return roundTo(score, 4);
}

const REASONS_TO_KEEP: readonly (readonly [points: number, holds: (action: DuelAction) => unknown])[] = [
  [34, (action) => getCpuActionType(action).includes('domain') || action.effects?.activateDomain],
  [26, (action) => action.summonSpec || action.mechanismSpec || action.resourceSpec],
  [24, (action) => action.starRageEffect || action.projectionSorcery || action.bloodConversion],
  [
    18,
    wordTest(
      collectDuelActionSearchText,
      /star_rage|projection_sorcery|blood_manipulation|星之怒|投射|赤血|虚拟质量|帧率/,
    ),
  ],
  [8, (action) => action.risk === 'critical'],
  [4, (action) => action.risk === 'high'],
];

function discard(cards: readonly HandCard[], battle: DuelBattle, side: DuelSide, reason: string) {
  const note = { discardedRound: getDuelActionTurnNumber(battle), reason };
  const discarded = discardHandCards(battle, side, (card) => cards.includes(card), note);
  if (side === getDuelControlledSide(battle)) {
    // What the page lists can be picked, and would be until the next refresh.
    const stays = (card: HandCard) => !discarded.some(({ actionId }) => actionId === getActionId(card));
    battle.actionChoices = battle.actionChoices.filter(stays);
    battle.handCandidates = battle.handCandidates.filter(stays);
  }
  return {
    discarded,
    pendingDiscardCount: updatePersistentHandOverflow(getPersistentHandState(battle, side)),
  };
}
