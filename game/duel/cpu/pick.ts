// The CPU's turn at its hand: it is dealt, discards, plans and picks, by the same rules as the player.
import { distinct } from '../../base/lists.ts';
import { getSpecialEffectId } from '../constitutions/actions.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { getCachedDuelActionPool } from '../hand/cards/offers.ts';
import { pickDuelHandCandidates } from '../hand/dealing/deal.ts';
import { autoDiscardDuelHandOverflow } from '../hand/dealing/discards.ts';
import { pickDuelDomainHandCandidates } from '../hand/dealing/domain-hand.ts';
import { findAuthoritativeSelectionCandidate } from '../hand/play/holdings.ts';
import { selectDuelHandCandidate, unselectDuelHandCandidate } from '../hand/play/picking.ts';
import { MUST_DISCARD_FIRST, NOT_ENOUGH_CE } from '../hand/play/picks.ts';
import { normalizeSelectedForExecution, validateDuelSelectedForExecution } from '../hand/play/plan.ts';
import { resetDuelApForTurn } from '../hand/state/action-points.ts';
import { ignoresDuelHandSelectionLimit } from '../hand/state/selection.ts';
import { shouldDuelCpuForceDomainExpansion } from '../hand/worth/expansion.ts';
import { opensDomain } from '../hand/worth/roles.ts';
import { getActionId, getDuelActionEntry } from '../hand-card.ts';
import { getDuelCpuAction } from '../pool/choices.ts';
import { isBlimmerathProxyActive } from '../sides.ts';
import { isRipeForWorldSlash, isWorldSlash } from '../techniques/gauntlet-slashes.ts';
import { hasReverseCursedTechniqueOutputAccess } from '../techniques/reverse-technique.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  CpuPlannerLog,
  DuelAction,
  DuelBattle,
  DuelResource,
  HandCard,
  HandDiscardRecord,
  SelectedHandEntry,
  SelectionFailure,
} from '../types.ts';
import { getPlanningMaximum, type PlanOptions, planDuelCpuHandSequence } from './planner.ts';
import { prepareScore } from './score.ts';
import { getDuelCpuPlayableCandidates } from './sequence.ts';
import { byExpectedDamage, type Sequence, type Situation, surveySituation } from './situation.ts';
import { isCourtInRecess } from './sub-phase-plan.ts';

export interface CpuPickOptions extends PlanOptions {
  /** As for the player's deal. */
  count?: number | undefined;
}

export const LOGGED_FAILURES = 8;

/** For either side. Answers the side's picks; none means that it stands by. */
export function pickDuelCpuHandActions(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  options: CpuPickOptions = {},
): SelectedHandEntry[] {
  resetDuelApForTurn(battle, actor.side);
  return pickAmongDealtCards(
    dealToCpu(actor, opponent, battle, options.count),
    actor,
    opponent,
    battle,
    options,
  );
}

/** The same for a side that has been dealt this turn's hands already, and has picked nothing yet. */
export function pickAmongDealtCards(
  dealt: readonly HandCard[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  options: PlanOptions,
): SelectedHandEntry[] {
  const overflowAutoDiscarded = autoDiscardDuelCpuOverflow(actor, battle);
  const now = surveySituation(actor, opponent, battle, listCpuCandidates(dealt, actor, opponent, battle));
  battle.cpuPlannerLog = forceExpansion(now, options) ?? {
    ...pickByPlan(now, options),
    overflowAutoDiscarded,
  };
  return picksOf(now);
}

/** Both hands, the domain hand first. */
export function dealToCpu(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  count?: number,
): HandCard[] {
  const hand = pickDuelHandCandidates(actor, opponent, battle, count);
  return [...pickDuelDomainHandCandidates(actor, opponent, battle), ...hand];
}

/** The load stays where a meltdown left it, and with it the next domain would fall in the round that opens it. */
function canHoldDomain({ effects }: DuelAction, { domain }: DuelResource): boolean {
  return domain.load + (effects?.domainLoadDelta ?? 0) < domain.threshold;
}

/** A shell stops nothing but the reverse technique of somebody who can put it out, and costs a fifth of all energy. */
function isIdleShell(action: DuelAction, opponent: DuelResource, battle: DuelBattle): boolean {
  return (
    getSpecialEffectId(action) === 'curse_positive_energy_shell' &&
    !hasReverseCursedTechniqueOutputAccess(opponent, battle)
  );
}

export function autoDiscardDuelCpuOverflow(actor: DuelResource, battle: DuelBattle): HandDiscardRecord[] {
  return autoDiscardDuelHandOverflow(actor, battle, 'cpuOverflowAutoDiscard');
}

/**
 * What it still holds of them, each card once. The pool's own recommendation comes first, but only where the CPU
 * holds it: a plan that counts on any other card would fall apart when it is picked.
 */
export function listCpuCandidates(
  dealt: readonly HandCard[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): HandCard[] {
  const pool = getCachedDuelActionPool(actor, opponent, battle);
  const favourite = getDuelCpuAction(actor, opponent, battle, pool);
  // To a planner these are domain cards like any other. But only the pool knows when a meltdown is near and a release
  // is due, and a clash costs a card of every turn without taking anything from anybody's body.
  const others = dealt.map(getActionId).filter((id) => id !== 'domain_release' && id !== 'domain_compress');
  const ids = distinct([...(favourite ? [favourite.id] : []), ...others]).filter(
    (id) => id !== 'domain_clash',
  );
  return ids
    .flatMap((id) => findAuthoritativeSelectionCandidate(id, battle, actor.side) ?? [])
    .filter((card) => !isIdleShell(getDuelActionEntry(card), opponent, battle))
    .filter((card) => !isWorldSlash(getDuelActionEntry(card)) || isRipeForWorldSlash(opponent))
    .filter(
      (card) =>
        !opensDomain(getDuelActionEntry(card)) ||
        (canHoldDomain(getDuelActionEntry(card), actor) && !isCourtInRecess(actor, opponent, battle)),
    );
}

/** Against somebody who has a domain it opens its own, and does nothing else. */
function forceExpansion(now: Situation, { difficulty }: PlanOptions): CpuPlannerLog | undefined {
  const { actor, opponent, battle, cards } = now;
  const expansion = cards.find((card) => card.isExpansion);
  if (!expansion || !shouldDuelCpuForceDomainExpansion(actor, opponent, battle)) return undefined;
  selectInOrder([expansion], now);
  if (picksOf(now).length === 0) return undefined;
  return {
    difficulty: difficulty ?? battle.cpuDifficulty,
    strategy: 'DOMAIN',
    fastPath: 'forced-domain-against-domain-user',
    actionIds: [expansion.action.id],
    playableCount: cards.length,
    targetSelections: 1,
    generatedAtRound: getDuelActionTurnNumber(battle),
    finalSelectedCount: 1,
  };
}

/** The plan; then whatever else fits into the turn; and with still nothing picked, the best that can be played. */
function pickByPlan(offered: Situation, options: PlanOptions): CpuPlannerLog {
  const now = facesProxy(offered) ? { ...offered, cards: byExpectedDamage(offered.cards) } : offered;
  const { sequence, log } = planDuelCpuHandSequence(now, options);
  const failures = selectInOrder(sequence.length > 0 ? sequence : now.cards, now);
  // Behind a verdict or a claim, the other cards of the court or the machine do nothing any more.
  if (log.fastPath !== 'sub-phase-led' && picksOf(now).length < now.cards.length)
    failures.push(...selectInOrder(now.cards, now));

  const emergency = picksOf(now).length === 0 ? rankPlayableCards(now).slice(0, 3) : [];
  failures.push(...selectInOrder(emergency, now), ...dropWhatRefusesTheHand(now));
  return {
    ...log,
    ...(emergency.length > 0 && { emergencyPlayableFallback: emergency.map(({ action }) => action.id) }),
    selectionFailures: failures.slice(0, LOGGED_FAILURES),
    finalSelectedCount: picksOf(now).length,
  };
}

/** A technique's card that comes on top of the turn's picks. An expansion and everybody's guard count like any other. */
function isFreePick(card: HandCard | SelectedHandEntry): boolean {
  return ignoresDuelHandSelectionLimit(card) && Boolean(getDuelActionEntry(card).sourceTechniqueFamily);
}

/** A card that is too dear ends the walk, unless the summoned general has to be brought down. */
function selectInOrder(cards: Sequence, now: Situation): SelectionFailure[] {
  const { actor, opponent, battle } = now;
  const most = getPlanningMaximum(now.cards);
  const failures: SelectionFailure[] = [];
  const select = (card: HandCard): string => {
    const { selected, reason } = selectDuelHandCandidate(card, actor, opponent, battle);
    if (!selected) failures.push({ actionId: getActionId(card), reason });
    return reason;
  };

  for (const { card, action } of cards) {
    const picks = picksOf(now);
    const isFull = picks.filter((pick) => !isFreePick(pick)).length >= most;
    if (isFull && !isFreePick(card)) continue;
    if (picks.length > 0 && action.risk === 'critical') continue;
    let refusal = select(card);
    if (refusal === MUST_DISCARD_FIRST) {
      autoDiscardDuelCpuOverflow(actor, battle);
      refusal = select(card);
    }
    if (refusal === NOT_ENOUGH_CE && !facesProxy(now)) break;
  }
  return failures;
}

/** Each card can be paid for by itself. Where they cannot all be, the whole hand would be refused when it is played. */
function dropWhatRefusesTheHand(now: Situation): SelectionFailure[] {
  const { actor, opponent, battle } = now;
  const failures: SelectionFailure[] = [];
  for (const { actionId: last } of [...picksOf(now)].reverse()) {
    const plan = normalizeSelectedForExecution(picksOf(now), actor, battle);
    const check = validateDuelSelectedForExecution(plan, actor, opponent, battle);
    if (check.ok) break;
    const actionId = check.results[0]?.action.id ?? last;
    unselectDuelHandCandidate(actionId, actor, battle);
    failures.push({ actionId, reason: check.reason });
  }
  return failures;
}

function rankPlayableCards(now: Situation): Sequence {
  return getDuelCpuPlayableCandidates(now)
    .map((card) => ({ card, score: prepareScore(card, now)([], 0) }))
    .sort((one, other) => other.score - one.score)
    .map(({ card }) => card);
}

function facesProxy({ battle, opponent }: Situation): boolean {
  return isBlimmerathProxyActive(battle, opponent.side);
}

function picksOf({ battle, actor }: Situation): SelectedHandEntry[] {
  return getDuelSelectedHandActions(battle, actor.side);
}
