// Tickets are dealt, punched when they are played, and nailed down when they are locked. A render notes which
// movement is due; after the commit it is started, once for each key.
import { getDuelSelectedHandActions } from '../../../../game/duel/field/hands.ts';
import { getActionId } from '../../../../game/duel/hand-card.ts';
import { getDuelActionTurnNumber } from '../../../../game/duel/turns.ts';
import type { DuelBattle, DuelSide } from '../../../../game/duel/types.ts';
import { isDuelLiteModeActive } from '../../look/duel-settings.ts';
import { duelRenderPerformance } from '../render-counters.ts';
import type { VisibleHands } from './places.ts';
import type { Turn } from './turn.ts';

interface HandAnimation {
  key: string;
  mode: keyof typeof MOVEMENTS;
  /** Of the cards that move. */
  ids: string[];
}

declare module '../../../../game/duel/types/battle.ts' {
  interface DuelBattle {
    /** The picks that were last played or locked. */
    handActionAnimation?: HandAnimation & { side: DuelSide; round: number };
    pendingDuelHandAnimations?: HandAnimation[];
    lastDealingAnimationKey?: string;
    lastHandActionAnimationKey?: string;
    /** A discard changes the hand, but is no deal. */
    suppressNextDealAnimation?: boolean;
  }
}

export function markDuelHandActionAnimation(
  battle: DuelBattle,
  side: DuelSide = 'left',
  mode: 'play' | 'lock' = 'play',
): void {
  const ids = getDuelSelectedHandActions(battle, side).map(getActionId);
  if (ids.length === 0) return;
  const round = getDuelActionTurnNumber(battle);
  const key = [battle.battleId, side, round, mode, ids.join()].join('|');
  battle.handActionAnimation = { mode, side, round, ids, key };
}

export function queueHandAnimations(battle: DuelBattle, turn: Turn, hands: VisibleHands): void {
  const deal = findDeal(battle, turn.side, hands);
  if (battle.suppressNextDealAnimation && deal) battle.lastDealingAnimationKey = deal.key;
  battle.suppressNextDealAnimation = false;

  const mark = battle.handActionAnimation;
  const due = [
    ...(deal && !turn.isLocked ? [deal] : []),
    ...(mark?.side === turn.side && mark.round === getDuelActionTurnNumber(battle) ? [mark] : []),
  ];
  battle.pendingDuelHandAnimations = isDuelLiteModeActive() ? [] : due.filter((one) => isNew(battle, one));
}

export function applyPendingDuelHandAnimations(container: Element, battle: DuelBattle): void {
  const due = battle.pendingDuelHandAnimations ?? [];
  battle.pendingDuelHandAnimations = [];
  const hand = container.querySelector('.duel-action-panel');
  if (!hand) return;
  for (const animation of due.filter((one) => isNew(battle, one))) {
    start(hand, animation);
    battle[MOVEMENTS[animation.mode].lastKey] = animation.key;
    duelRenderPerformance.animationsApplied += 1;
  }
}

const DEALING = {
  marker: 'data-duel-deal-animation-key',
  lastKey: 'lastDealingAnimationKey',
  ms: 1100,
} as const;
const ACTING = {
  marker: 'data-duel-action-animation-key',
  lastKey: 'lastHandActionAnimationKey',
  ms: 1250,
} as const;
const MOVEMENTS = {
  deal: { ...DEALING, cardClass: 'deal-in' },
  play: { ...ACTING, cardClass: 'play-out' },
  lock: { ...ACTING, cardClass: 'lock-out' },
} as const;
const VARIANTS = [1, 2, 3, 4];

const isNew = (battle: DuelBattle, { key, mode }: HandAnimation): boolean =>
  key !== battle[MOVEMENTS[mode].lastKey];

/** The first deal brings every card; a later one those that are new, and the whole domain hand. */
function findDeal(
  battle: DuelBattle,
  side: DuelSide,
  { normal, domain }: VisibleHands,
): HandAnimation | undefined {
  const { lastDrawn, lastInjected } = battle.handState[side];
  const added = [...lastDrawn, ...lastInjected].map(({ actionId }) => actionId);
  const isFirst = battle.round === 0 && !battle.lastDealingAnimationKey;
  const listIds = (all: boolean) => [
    ...normal.map(getActionId).filter((id) => all || added.includes(id)),
    ...domain.map(getActionId),
  ];
  const ids = listIds(isFirst);
  // The key is that of a later deal even the first time, or the first tap would deal the hand again.
  const key = [battle.battleId, side, getDuelActionTurnNumber(battle), listIds(false).join()].join('|');
  return ids.length > 0 ? { key, mode: 'deal', ids } : undefined;
}

function start(hand: Element, { key, mode, ids }: HandAnimation): void {
  const { marker, cardClass, ms } = MOVEMENTS[mode];
  const listCards = () => [...hand.querySelectorAll<HTMLElement>('[data-duel-card-id]')];
  hand.setAttribute(marker, key);
  hand.classList.add(`${mode}-animation`);
  const moving = listCards().filter(({ dataset }) => ids.includes(dataset.duelCardId ?? ''));
  for (const [index, card] of moving.entries())
    card.classList.add(cardClass, `${mode}-variant-${VARIANTS[index % VARIANTS.length]}`);

  setTimeout(() => {
    if (!hand.isConnected || hand.getAttribute(marker) !== key) return;
    hand.removeAttribute(marker);
    // With those of an earlier movement whose marker this one has taken over
    for (const [name, movement] of Object.entries(MOVEMENTS)) {
      if (movement.marker !== marker) continue;
      hand.classList.remove(`${name}-animation`);
      for (const card of listCards())
        card.classList.remove(movement.cardClass, ...VARIANTS.map((shape) => `${name}-variant-${shape}`));
    }
  }, ms);
}
