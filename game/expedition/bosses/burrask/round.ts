// One round of the challenge. Nothing hits, so what counts is that the fire never stops.
import { appendLimited } from '../../../base/lists.ts';
import { clamp } from '../../../base/numbers.ts';
import { showKeptCards } from '../../../duel/battle/availability.ts';
import { readCounter } from '../../../duel/counters/state.ts';
import { autoDiscardDuelHandOverflow } from '../../../duel/hand/dealing/discards.ts';
import type { DuelBattle, HandCard, HandCardResult, SelectedHandEntry } from '../../../duel/types.ts';
import {
  countRound,
  firstEnemyCard,
  isRoundCounted,
  nameSelection,
  noteSelection,
} from '../contract/guest.ts';
import { isExpansion, isFurnace, readFire } from './cards.ts';
import type { BurraskRound, BurraskSelection, BurraskState, FireUsed } from './mechanic.ts';
import {
  challenge,
  enforceMorvaneBurraskCanonOutcome,
  isBurntOut,
  settleMorvaneBurraskCanonicalOutcome,
} from './scene.ts';

/**
 * How many rounds the history keeps.
 */
const KEPT_ROUNDS = 10;

/**
 * The HP is put right first, then the hand. It is called at the start, on each preparation and
 * again when cards are resolved, so each step must bear repetition.
 */
export function prepareMorvaneBurraskBossInteractionTurn(battle: DuelBattle): BurraskState | null {
  const scene = challenge.prepare(battle);
  if (!scene) return null;
  enforceMorvaneBurraskCanonOutcome(battle);
  stabilizeMorvaneBurraskGuestHand(battle);
  return scene.state;
}

/** The guest's hand never waits for a discard. */
export function stabilizeMorvaneBurraskGuestHand(battle: DuelBattle) {
  const scene = challenge.look(battle);
  // With nothing waiting to be discarded the state is not touched, so lastOverflowDiscard keeps
  // telling of the last real overflow.
  if (!scene || !battle.handState.left.pendingDiscardCount)
    return { applied: false, discarded: [], pendingDiscardCount: 0 };
  const reason = 'morvaneBurraskGuestOverflowAutoPrepare';
  const discarded = autoDiscardDuelHandOverflow(battle.resourceState.p1, battle, reason);
  // Runs after the discard, so that it works on the cards that are left.
  showKeptCards(battle, 'left');
  // Read again after the discard, because the number seen at the check above is out of date by
  // now.
  const { pendingDiscardCount = 0 } = battle.handState.left;
  scene.state.lastOverflowDiscard = {
    round: scene.round,
    discarded: discarded.map(({ actionId, label }) => ({ actionId, label })),
    pendingDiscardCount,
  };
  return { applied: discarded.length > 0, discarded, pendingDiscardCount };
}

export function resolveMorvaneBurraskBossInteractionSelections(
  battle: DuelBattle,
  cards: readonly SelectedHandEntry[],
): BurraskSelection | null {
  const state = prepareMorvaneBurraskBossInteractionTurn(battle);
  // The fire flags are read from the whole selection here, before anything is played. They tell
  // what was played, which is enough in a challenge where nothing hits.
  if (state) noteSelection(state, { ...nameSelection(cards), ...readFire(cards) });
  return state?.pendingSelectionResult ?? null;
}

/** 摩沃恩 needs no domain for this, and answers the last fire with his own. */
export function alignMorvaneBurraskBossEnemySelections(
  battle: DuelBattle,
  planned: SelectedHandEntry[],
): SelectedHandEntry[] {
  const scene = challenge.look(battle);
  if (!scene) return planned;
  const isPlain = (card: HandCard | SelectedHandEntry) => !isExpansion(card);
  // In this stage a furnace card is preferred. If none is found, the choice falls through to the
  // ordinary rule below.
  if (scene.stage.id === 'final_fire') {
    const fire = firstEnemyCard(battle, planned, (card) => isPlain(card) && isFurnace(card));
    if (fire.length > 0) return fire;
  }
  // Expansions are taken out and the rest of the plan stays: an expansion with a slash becomes the
  // slash alone. A plan of expansions only is replaced by firstEnemyCard's choice of another card.
  return planned.some(isPlain) ? planned.filter(isPlain) : firstEnemyCard(battle, planned, isPlain);
}

export function completeMorvaneBurraskBossInteractionRound(
  battle: DuelBattle,
  cards: readonly SelectedHandEntry[],
  handResults: readonly HandCardResult[] = [],
) {
  const scene = challenge.openUnended(battle);
  if (!scene) return null;
  const { state, stage, round, key } = scene;
  // A repeated call must not move the meters again, since a flame card would then count twice for
  // one round.
  if (isRoundCounted(state)) return { duplicate: true, key: state.roundResolvedKey, interaction: state };
  const selection =
    state.pendingSelectionResult ?? resolveMorvaneBurraskBossInteractionSelections(battle, cards);
  if (!selection) return null;

  // Without ids and labels, what remains is the three fire flags, which go to the meters, the
  // entry and the message.
  const { ids: _ids, labels: selectedLabels, ...fire } = selection;
  // Moved before the entry is built, so the history shows the meters with this round included.
  moveMeters(state, fire, readCounter(battle, 'left', 'disaster', 'flameHeat'));
  countRound(scene);
  const { approachProgress, flameMomentum, morvaneInterest, maximumMeteorHit, actualHitCount } = state;
  const meters = { approachProgress, flameMomentum, morvaneInterest, maximumMeteorHit, actualHitCount };
  const entry: BurraskRound = { key, round, stageId: stage.id, selectedLabels, ...fire, ...meters };
  state.history = appendLimited(state.history, entry, KEPT_ROUNDS);
  battle.actionUiMessage = tellRound(fire);

  enforceMorvaneBurraskCanonOutcome(battle);
  // Asked after the meters have moved and the round is counted, so the round just played can be
  // the one that ends the challenge.
  if (isBurntOut(state)) settleMorvaneBurraskCanonicalOutcome(battle);
  return { key, stage, interaction: state, selection, handResults };
}

function moveMeters(state: BurraskState, fire: FireUsed, heat: number): void {
  const approach = state.approachProgress + (fire.usedFlameAction ? 1 : 0);
  // The momentum catches up with the heat counter but does not fall with it. From 1, a heat card
  // gives 3; with the counter at 5 it becomes 5, and if the counter later drops to 0 it stays at
  // 5.
  const momentum = Math.max(state.flameMomentum + (fire.usedHeatAction ? 2 : 0), heat);
  // A round without flame costs one point, and a meteor adds one on top. At 4, flame and meteor
  // together give 6, cut to 5; at 0, a round without either gives -1, raised to 0.
  const rating = state.morvaneInterest + (fire.usedFlameAction ? 1 : -1) + (fire.usedMaximumMeteor ? 1 : 0);
  // The approach has no loss: an idle round leaves it where it was, and it stops at its maximum.
  state.approachProgress = Math.min(approach, state.maxApproachProgress);
  state.flameMomentum = Math.min(momentum, state.maxFlameMomentum);
  state.morvaneInterest = clamp(rating, 0, state.maxMorvaneInterest);
  // Once a meteor has been played, later rounds without one do not clear this; the settlement
  // reads it for the score.
  state.maximumMeteorReleased ||= fire.usedMaximumMeteor;
}

/**
 * The meteor is asked about first, because such a card usually matches the flame pattern too and
 * would otherwise get the plainer line.
 */
function tellRound({ usedMaximumMeteor, usedFlameAction }: FireUsed): string {
  if (usedMaximumMeteor) return '极之番「陨」已经落下。摩沃恩避开了它；记录的是攻势完成度，不是一次命中。';
  if (usedFlameAction) return '火势逼近了摩沃恩，但没有转化为实际命中。';
  return '火势在这一轮断了。摩沃恩没有回头，攻势评价随之下降。';
}
