// The events with which a round may end, and the draw among them.
import { recordFor } from '../../base/json.ts';
import { sum } from '../../base/numbers.ts';
import type { Random } from '../../base/random.ts';
import { askScenarios } from '../scenario.ts';
import { getTacticOfSide } from '../tactics/modifiers.ts';
import {
  DUEL_SIDES,
  type DuelBattle,
  type DuelEventKind,
  type DuelRoundEvent,
  type DuelRoundOption,
  type DuelSide,
  otherSide,
} from '../types.ts';
import { type DuelRoundFactors, getDuelRoundFactors } from './factors.ts';
import { buildDuelRoundDetail, buildDuelTacticBackfireDetail } from './narration.ts';

/** However unlikely a side has made an event, it stays in the draw. */
export function buildDuelRoundOptions(battle: DuelBattle): DuelRoundOption[] {
  // The scenarios are asked first, with the neutral event, because no event has been drawn yet.
  const scene = presentRound(battle, NEUTRAL);
  // A scripted scene replaces the whole list: the draw then holds one neutral option, so no side
  // can be the actor and the random number cannot change the outcome.
  const events = scene ? [{ ...NEUTRAL, ...scene, weight: 1 }] : listEvents(battle);
  // A weight of NaN becomes 0 here, and whatever lies below 0.05 is raised to it, so the draw's
  // total stays positive. The index is the place in this list; `finishRound` writes it into the
  // battle's operations, so reordering the events changes what a recorded index refers to.
  return events.map((event, index) => ({ ...event, index, weight: Math.max(0.05, event.weight || 0) }));
}

/** A cursor that lands on a boundary takes the earlier option. */
export function drawWeightedDuelOption<Option extends { weight: number }>(
  options: readonly Option[],
  random: Random,
): Option | undefined {
  // With weights 9, 7 and 4 the total is 20. A random number of 0.8 puts the cursor at 16; the
  // first option leaves 7, the second leaves 0, and the second is drawn.
  const total = sum(options.map(({ weight }) => weight));
  // This returns before `random` is called, so a draw without weight uses up no random number.
  // `finishRound` turns the undefined into "noEvent".
  if (total <= 0) return undefined;
  let cursor = random() * total;
  for (const option of options) {
    cursor -= option.weight;
    if (cursor <= 0) return option;
  }
  // Rounding in the subtractions can leave the cursor a hair above zero after the last option,
  // which then counts as drawn.
  return options.at(-1);
}

/** How a scripted scene tells this round, if one does. */
export function presentRound(
  battle: DuelBattle,
  event: Pick<DuelRoundEvent, 'actor' | 'kind'>,
): Pick<DuelRoundEvent, 'label' | 'detail'> | undefined {
  // Asked twice in a round: before the draw with the neutral event, and again from
  // `applyDuelRoundResult` with the event that was drawn. A scenario must be able to answer both.
  const scene = askScenarios((scenario) => scenario.presentEvent?.(battle, event));
  // A scene with an empty label or detail gets stock text. Without a scene the answer is
  // undefined, and the caller keeps its own wording.
  return (
    scene && {
      label: scene.label || '交锋仍在继续',
      detail: scene.detail || '实际过程只以双方本回合使用的真实手牌为准。',
    }
  );
}

/**
 * The score of 0 does not mean that nobody gains: `award` goes by the neutral actor and gives both
 * sides a small fixed amount.
 */
const NEUTRAL = { actor: 'neutral', kind: 'neutral', score: 0 } as const;

interface EventRow extends Pick<DuelRoundEvent, 'label' | 'score'> {
  /**
   * These two kinds have no row, since `listEvents` adds them by rules of their own.
   */
  kind: Exclude<DuelEventKind, 'backfire' | 'neutral'>;
  weigh(factors: DuelRoundFactors): number;
}

/** Each stands in the draw for the left side and then for the right one. */
const EVENTS: readonly EventRow[] = [
  { kind: 'initiative', label: '先手压制', score: 1.6, weigh: (own) => 9 + own.power + own.initiative },
  { kind: 'technique', label: '术式命中', score: 2.2, weigh: (own) => 7 + own.vesk + own.technique },
  { kind: 'melee', label: '近身交换', score: 1.8, weigh: (own) => 7 + own.body + own.melee },
  { kind: 'resource', label: '资源介入', score: 2, weigh: (own) => 4 + own.resource + own.sustain },
  { kind: 'domain', label: '领域拉扯', score: 2.8, weigh: (own) => 2 + own.domain },
  { kind: 'counter', label: '相性异变', score: 2.4, weigh: (own) => 3 + own.disruption + own.counter },
  { kind: 'finisher', label: '临场爆发', score: 3, weigh: (own) => 2 + own.finisher },
];

/**
 * Seven rows for two sides and one probe make 15 events, and each side with a risky tactic adds
 * one, up to 17.
 */
function listEvents(battle: DuelBattle): DuelRoundEvent[] {
  const factors = recordFor(DUEL_SIDES, (side) => getDuelRoundFactors(battle, side));
  const advances = EVENTS.flatMap(({ kind, label, score, weigh }) =>
    DUEL_SIDES.map((actor) => {
      const detail = buildDuelRoundDetail(battle[actor], battle[otherSide(actor)], kind);
      // The weight comes from the actor's own factors: power 3 and initiative 2 give "initiative"
      // 9 + 3 + 2 = 14, twice the probe's 7.
      return { actor, label, detail, weight: weigh(factors[actor]), score, kind };
    }),
  );
  const probe = buildDuelRoundDetail(battle.left, battle.right, 'neutral');
  return [
    ...advances,
    { ...NEUTRAL, label: '互相试探', detail: probe, weight: 7 },
    ...DUEL_SIDES.flatMap((owner) => listBackfire(battle, owner, factors[otherSide(owner)])),
  ];
}

/** A risky tactic gives the other side one more event. */
function listBackfire(battle: DuelBattle, owner: DuelSide, { counter }: DuelRoundFactors): DuelRoundEvent[] {
  // The risk belongs to the owner, but the event belongs to his opponent, who gets its score. Risk
  // 3 against an opponent's counter of 1 weighs 2 + 3 + 1 = 6.
  const tactic = getTacticOfSide(battle, owner);
  if (tactic.risk <= 0) return [];
  const actor = otherSide(owner);
  const detail = buildDuelTacticBackfireDetail(battle[owner], battle[actor], tactic);
  return [
    { actor, label: '战术反噬', detail, weight: 2 + tactic.risk + counter, score: 1.9, kind: 'backfire' },
  ];
}
