// The hand's operations as a foreign caller may call them: without a battle, a fighter or a side, and with anything
// in a card's place. The `rules` that it may hand in are not read: the documents that are loaded hold.
import { listOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { normalizeDuelCpuDifficulty } from '../../state/settings.ts';
import { state } from '../../state/state.ts';
import { resolveDuelHandTurn } from '../cpu/hand-turn.ts';
import { pickDuelCpuHandActions } from '../cpu/pick.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { getDuelHandCardViewModel } from '../hand/cards/offers.ts';
import { buildDuelHandCandidates, pickDuelHandCandidates } from '../hand/dealing/deal.ts';
import { autoDiscardDuelHandOverflow, discardDuelHandCandidate } from '../hand/dealing/discards.ts';
import { pickDuelDomainHandCandidates } from '../hand/dealing/domain-hand.ts';
import { canSelectDuelHandCandidate } from '../hand/play/check.ts';
import {
  applyDuelHandSelection,
  applyDuelSelectedHandActions,
  consumeDuelResolvedHandActions,
} from '../hand/play/execution.ts';
import { selectDuelHandCandidate, unselectDuelHandCandidate } from '../hand/play/picking.ts';
import {
  getDuelApState,
  newActionPoints,
  resetDuelApForTurn,
  spendDuelAp,
} from '../hand/state/action-points.ts';
import { initializeDuelHandState } from '../hand/state/hand.ts';
import { currentHandRules } from '../hand/state/rules.ts';
import { clearDuelSelectedHandActions } from '../hand/state/selection.ts';
import { getDuelSideResources } from '../sides.ts';
import type { DuelBattle, DuelResource, DuelSide, HandCard } from '../types.ts';
import { type Absent, readCard } from './door.ts';

/**
 * What a caller may add to an operation. Each operation picks out the few fields it needs, except
 * that the CPU's two operations get the whole record with the difficulty normalized.
 */
interface CallOptions {
  /** Who acts, whichever fighter is handed in. */
  side?: DuelSide;
  count?: number;
  reason?: string;
  /**
   * Normalized when it is given; an empty one is handed on as undefined.
   */
  difficulty?: unknown;
  beamWidth?: number;
  /**
   * Counts only as a list, whose entries are then read as cards.
   */
  actions?: unknown;
  /**
   * Only an explicit false keeps the selection; left out, it means true.
   */
  clearAfter?: boolean;
  autoPickCpu?: boolean;
  preserveResolved?: boolean;
}

type Fighter = DuelResource | Absent;
type Battle = DuelBattle | Absent;
type Seat = [actor: DuelResource, opponent: DuelResource, battle: DuelBattle];

/**
 * Also the reason when a fighter is missing, since `seated` gives undefined in both cases and the
 * caller of it cannot tell them apart.
 */
export const NO_BATTLE = '战斗资源缺失';

/**
 * Each operation runs its rule through `inBattle` or `seated`, which give undefined when the rule
 * cannot run. The `??` after it then supplies an empty answer of the same kind: null, an empty
 * list or a refusal. A rule that itself answers null or undefined ends up with that same fallback.
 */
export const handOperations = {
  initializeDuelHandState: (given?: Battle) =>
    inBattle(given, (battle) => initializeDuelHandState(battle)) ?? null,

  buildDuelHandCandidates: (actor: Fighter, opponent: Fighter, battle?: Battle, options?: CallOptions) =>
    seated(actor, opponent, battle, options, buildDuelHandCandidates) ?? [],
  // The fourth argument is a plain count and not a record of options, so the side cannot be
  // overridden here; the fighters play as handed in.
  pickDuelHandCandidates: (actor: Fighter, opponent: Fighter, battle?: Battle, count?: number) =>
    seated(actor, opponent, battle, {}, (...seat) => pickDuelHandCandidates(...seat, count)) ?? [],
  pickDuelDomainHandCandidates: (actor: Fighter, opponent: Fighter, battle?: Battle, count?: number) =>
    seated(actor, opponent, battle, {}, (...seat) => pickDuelDomainHandCandidates(...seat, count)) ?? [],
  getDuelHandCardViewModel: (card: unknown, actor: Fighter, opponent: Fighter, battle?: Battle) =>
    seated(actor, opponent, battle, {}, (...seat) => getDuelHandCardViewModel(readCard(card), ...seat)) ??
    null,

  canSelectDuelHandCandidate: onCard(canSelectDuelHandCandidate, { ok: false }),
  selectDuelHandCandidate: onCard(selectDuelHandCandidate, { ok: false, selected: false }),
  unselectDuelHandCandidate: onCard(
    (card, actor, _opponent, battle) => unselectDuelHandCandidate(card, actor, battle),
    { unselected: false },
  ),
  getDuelSelectedHandActions: (given?: Battle, side?: unknown) =>
    inBattle(given, (battle) => getDuelSelectedHandActions(battle, readSide(side))) ?? [],
  // A missing side stays undefined here and is not read as 'left', unlike in the operation above.
  // Clearing without a side is thus a different request from clearing the left one.
  clearDuelSelectedHandActions: (given?: Battle, side?: unknown, options?: CallOptions) =>
    inBattle(given, (battle) =>
      clearDuelSelectedHandActions(battle, side ? readSide(side) : undefined, options),
    ) ?? refusal({ cleared: false }),

  // A discard concerns one fighter, but `seated` insists on two, so the actor fills both seats.
  // The card may be given as its id.
  discardDuelHandCandidate: (card: unknown, actor: Fighter, given?: Battle, options?: CallOptions) =>
    seated(actor, actor, given, options, (holder, _opponent, battle) =>
      discardDuelHandCandidate(readCardOrId(card), holder, battle),
    ) ?? refusal({ discarded: false }),
  // The opponent is taken only to keep the places of the arguments; he is never looked at.
  autoDiscardDuelHandOverflow: (actor: Fighter, _opponent?: Fighter, given?: Battle, options?: CallOptions) =>
    seated(actor, actor, given, options, (holder, _other, battle) =>
      autoDiscardDuelHandOverflow(holder, battle, options?.reason || 'manualOverflowAutoDiscard'),
    ) ?? [],

  applyDuelHandSelection: onCard(applyDuelHandSelection, { applied: false }),
  applyDuelSelectedHandActions(
    actor: Fighter,
    opponent: Fighter,
    battle?: Battle,
    options: CallOptions = {},
  ) {
    const { actions, clearAfter } = options;
    // Without a list the key `actions` is absent from the plan, not present as undefined.
    const plan = {
      ...(Array.isArray(actions) && { actions: actions.map(readCard) }),
      clearAfter: clearAfter !== false,
    };
    return (
      seated(actor, opponent, battle, options, (...seat) => applyDuelSelectedHandActions(...seat, plan)) ??
      refusal({ applied: false, actions: [], results: [] })
    );
  },
  // What was played is read card by card, and a missing list counts as an empty one.
  consumeDuelResolvedHandActions: (given: Battle, side: unknown, played?: unknown) =>
    inBattle(given, (battle) =>
      consumeDuelResolvedHandActions(battle, readSide(side), listOf(played).map(readCard)),
    ) ?? refusal({ consumed: false, removed: [] }),
  resolveDuelHandTurn: (given?: Battle, options: CallOptions = {}) =>
    inBattle(given, (battle) => resolveDuelHandTurn(battle, withDifficulty(options))) ??
    refusal({ ok: false }),
  pickDuelCpuHandActions: (actor: Fighter, opponent: Fighter, battle?: Battle, options: CallOptions = {}) =>
    seated(actor, opponent, battle, options, (...seat) =>
      pickDuelCpuHandActions(...seat, withDifficulty(options)),
    ) ?? [],

  // Without a battle the answer is a fresh stock of points under the current rules, so a caller
  // can show numbers before a duel begins.
  getDuelApState: (given?: Battle, side?: unknown) =>
    inBattle(given, (battle) => getDuelApState(battle, readSide(side))) ?? {
      ...newActionPoints(currentHandRules()),
      carryOver: false,
    },
  // The amount may be a text. The refusal has its own reason about action points and zeros for the
  // numbers, so it does not go through `refusal`.
  spendDuelAp: (given?: Battle, side?: unknown, amount?: unknown) =>
    inBattle(given, (battle) => spendDuelAp(battle, readSide(side), toNumber(amount))) ?? {
      ok: false,
      reason: '行动点状态缺失',
      current: 0,
      max: 0,
      spent: 0,
    },
  resetDuelApForTurn: (given?: Battle, side?: unknown) =>
    inBattle(given, (battle) => resetDuelApForTurn(battle, readSide(side))) ?? null,
};

/** Without a battle the running one is meant; while none is, there is no answer. */
export function inBattle<Result>(given: Battle, rule: (battle: DuelBattle) => Result): Result | undefined {
  // Only null or undefined calls up the running battle. A battle that was handed in but has no
  // `resourceState` gives no answer; the running one does not take its place.
  const battle = given ?? state.duelBattle;
  return battle?.resourceState ? rule(battle) : undefined;
}

/**
 * A text passes as an id, untouched; anything else is read as a card.
 */
export function readCardOrId(value: unknown): HandCard | string {
  return typeof value === 'string' ? value : readCard(value);
}

/**
 * Seats the two fighters for a rule. Unless the side asked for differs from the actor's, the rule
 * gets the very objects that the caller handed in, so what it changes on them shows on the
 * caller's fighters.
 */
function seated<Result>(
  actor: Fighter,
  opponent: Fighter,
  given: Battle,
  { side }: CallOptions = {},
  rule: (...seat: Seat) => Result,
): Result | undefined {
  // Both must be given even if `side` is going to replace them.
  if (!actor || !opponent) return undefined;
  return inBattle(given, (battle) => {
    // With an actor on the left and `side` 'right', both fighters are taken afresh from the battle
    // as the right side sees them, so actor and opponent change together.
    const pair = side && side !== actor.side ? getDuelSideResources(battle, side) : { actor, opponent };
    return rule(pair.actor, pair.opponent, battle);
  });
}

/**
 * Makes an operation out of a rule about a card, which may come as an id. `marks` are the fields
 * that say it did not happen; the const type parameter keeps their literal types, so `ok: false`
 * stays false and is not widened to boolean.
 */
function onCard<Result, const Marks extends object>(
  rule: (card: HandCard | string, ...seat: Seat) => Result,
  marks: Marks,
) {
  return (card: unknown, actor: Fighter, opponent: Fighter, battle?: Battle, options?: CallOptions) =>
    seated(actor, opponent, battle, options, (...seat) => rule(readCardOrId(card), ...seat)) ??
    refusal(marks);
}

/**
 * Makes a new object at each call, so callers do not share one.
 */
function refusal<const Marks extends object>(marks: Marks): Marks & { reason: string } {
  return { ...marks, reason: NO_BATTLE };
}

/**
 * Anything but exactly 'right' is the left side, a missing side included.
 */
function readSide(side: unknown): DuelSide {
  return side === 'right' ? 'right' : 'left';
}

/**
 * Works on a copy, so the caller's options keep the difficulty as he wrote it.
 */
function withDifficulty(options: CallOptions) {
  return {
    ...options,
    difficulty: options.difficulty ? normalizeDuelCpuDifficulty(options.difficulty) : undefined,
  };
}
