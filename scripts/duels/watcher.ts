// Notes on a duel, taken by a scenario that only looks on.
import { recordFor } from '../../game/base/json.ts';
import { listHeldCards } from '../../game/duel/battle/availability.ts';
import { COUNTER_DEFINITIONS, TECHNIQUE_STARTS } from '../../game/duel/counters/definitions.ts';
import { isDomainScriptNoCardLocked } from '../../game/duel/field/hands.ts';
import { getDuelResourcePair } from '../../game/duel/resources/resource.ts';
import type { DuelScenario } from '../../game/duel/scenario.ts';
import { isBlimmerathProxyActive } from '../../game/duel/sides.ts';
import { getDuelActionTurnNumber } from '../../game/duel/turns.ts';
import {
  type CpuPlannerLog,
  DUEL_SIDES,
  type DuelBattle,
  type DuelDomainSubPhase,
  type DuelResource,
  type DuelSide,
  type HandBatchResult,
  type HandCard,
  type HandDiscardRecord,
  type PerSide,
  type RoundCards,
  type SelectedHandEntry,
} from '../../game/duel/types.ts';
import { add, type Tally } from '../tally.ts';

export interface Notes {
  /** One for each press; a refused one is followed by another of the same turn. */
  turns: Turn[];
  /** By the counter's address. */
  gained: Tally;
  spent: Tally;
  subPhases: DuelDomainSubPhase[];
  /** How often the end was announced. */
  endings: number;
}

export interface Turn {
  turn: number;
  sides: Record<DuelSide, SideTurn>;
  /** In the order of play. A side that fell first has none. */
  hands: HandBatchResult[];
  /** Why the left side's hand was refused. */
  refusal?: string;
}

/** As it stood when both sides had picked. */
export interface SideTurn extends Pick<DuelResource, 'hp' | 'ce'> {
  hasDomainOpen: boolean;
  /** By a domain, or because a proxy fights for it. */
  isLocked: boolean;
  held: HandCard[];
  discarded: HandDiscardRecord[];
  overflow: number;
  plan: CpuPlannerLog | undefined;
  picks: SelectedHandEntry[];
}

export function watchDuel() {
  const notes: Notes = { turns: [], gained: new Map(), spent: new Map(), subPhases: [], endings: 0 };
  const plans: PerSide<CpuPlannerLog | undefined> = {};
  const stocks: Tally = new Map();
  const look = (battle: DuelBattle): void => {
    noteCounters(battle, stocks, notes);
    const { domainSubPhase } = battle;
    if (domainSubPhase && !notes.subPhases.includes(domainSubPhase)) notes.subPhases.push(domainSubPhase);
  };

  const scenario: DuelScenario = {
    // Asked just before the right side plans, while the account of the left one still stands.
    replaceRound(battle) {
      plans.left = findPlan(battle, plans.right);
      return undefined;
    },
    beforeHands(battle, cards) {
      plans.right = findPlan(battle, plans.left);
      const sides = recordFor(DUEL_SIDES, (side) => noteSide(battle, side, cards, plans[side]));
      notes.turns.push({ turn: getDuelActionTurnNumber(battle), sides, hands: [] });
    },
    aroundHand(_battle, _hand, play) {
      const hand = play();
      notes.turns.at(-1)?.hands.push(hand);
      return hand;
    },
    recordHit: (_action, _actor, _opponent, _result, battle) => look(battle),
    ended() {
      notes.endings += 1;
    },
  };

  const afterPress = (battle: DuelBattle, outcome: string): void => {
    look(battle);
    const turn = notes.turns.at(-1);
    if (turn && outcome === 'refused') turn.refusal = battle.actionUiMessage;
  };
  return { notes, scenario, afterPress };
}

/** Both sides' planners write to one place. */
function findPlan(battle: DuelBattle, others: CpuPlannerLog | undefined): CpuPlannerLog | undefined {
  const log = battle.cpuPlannerLog;
  return log &&
    log.source !== 'cloud' &&
    log !== others &&
    log.generatedAtRound === getDuelActionTurnNumber(battle)
    ? log
    : undefined;
}

function noteSide(
  battle: DuelBattle,
  side: DuelSide,
  cards: RoundCards,
  plan: CpuPlannerLog | undefined,
): SideTurn {
  const { hp, ce, domain } = getDuelResourcePair(battle, side);
  const hand = battle.handState[side];
  return {
    hp,
    ce,
    hasDomainOpen: domain.active,
    isLocked: isDomainScriptNoCardLocked(battle, side) || isBlimmerathProxyActive(battle, side),
    held: listHeldCards(battle, side),
    discarded: hand.discardPile.filter(
      ({ discardedRound }) => discardedRound === getDuelActionTurnNumber(battle),
    ),
    overflow: hand.pendingDiscardCount ?? 0,
    plan,
    picks: cards[side],
  };
}

/** Reads the battle's record itself: asking the counters would create entries. */
function noteCounters({ counterState }: DuelBattle, stocks: Tally, { gained, spent }: Notes): void {
  for (const side of DUEL_SIDES)
    for (const [namespace, family] of Object.entries(counterState?.sides[side] ?? {}))
      for (const { id, value } of Object.values(family)) {
        const address = `${namespace}:${id}`;
        const start = TECHNIQUE_STARTS[address] ?? COUNTER_DEFINITIONS[address]?.initial ?? 0;
        const change = value - (stocks.get(`${side} ${address}`) ?? start);
        if (change === 0) continue;
        add(change > 0 ? gained : spent, address, Math.abs(change));
        stocks.set(`${side} ${address}`, value);
      }
}
