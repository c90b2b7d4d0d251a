// What the CPU knows when it plans a turn. Each card is judged once; a search asks about it a hundred times.
import { collectDuelActionSearchText, wordTest } from '../actions/words.ts';
import { isExclusiveDuelHandSelection, toSelectedHandEntry } from '../hand/play/picks.ts';
import { type CardEstimate, estimateCard } from '../hand/worth/estimate.ts';
import { hasDuelCpuDomainAccess } from '../hand/worth/expansion.ts';
import { getCpuBlockPriority, isDuelCpuAttackAction } from '../hand/worth/priorities.ts';
import {
  getCpuActionType,
  isDuelCpuDomainExpandAction,
  isDuelCpuFunctionalAction,
} from '../hand/worth/roles.ts';
import { getDuelActionEntry } from '../hand-card.ts';
import { releasesStockedCurse } from '../techniques/curse-stock.ts';
import type {
  CpuStrategy,
  DuelBattle,
  DuelResource,
  HandCard,
  HeldCard,
  SelectedHandEntry,
} from '../types.ts';
import { ceShareOf, chooseDuelCpuStrategy, hpShareOf, type Standing } from './strategy.ts';

export interface Situation {
  actor: DuelResource;
  opponent: DuelResource;
  battle: DuelBattle;
  own: Standing;
  other: Standing;
  /** The actor's, as shares of their maxima. */
  hpShare: number;
  ceShare: number;
  /** In the order in which they were offered, which decides between equals. */
  cards: readonly JudgedCard[];
  strategy: CpuStrategy;
}

export interface JudgedCard extends CardEstimate {
  card: HandCard;
  action: HeldCard;
  /** As it would stand among the picks. */
  pick: SelectedHandEntry;
  type: string;
  /** A card may both set up and attack. Both go by its printed numbers. */
  isAttack: boolean;
  isSetup: boolean;
  isFunctional: boolean;
  isExpansion: boolean;
  isExclusive: boolean;
  /** It releases a stocked curse. */
  isPlacement: boolean;
  isProjectionAttack: boolean;
  isSelfBind: boolean;
}

/** The cards that are planned before one in the same turn. */
export type Sequence = readonly JudgedCard[];

export function surveySituation(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  offered: readonly HandCard[],
): Situation {
  const own = standingOf(actor);
  const other = standingOf(opponent);
  const cards = offered.map((card) =>
    judgeCard(card, estimateCard(card, actor, opponent), toSelectedHandEntry(card, actor, battle)),
  );
  const strategy = chooseDuelCpuStrategy(own, other, cards);
  return {
    actor,
    opponent,
    battle,
    own,
    other,
    hpShare: hpShareOf(own),
    ceShare: ceShareOf(own),
    cards,
    strategy,
  };
}

/** Equals keep their order. */
export function byExpectedDamage(cards: readonly JudgedCard[]): JudgedCard[] {
  return [...cards].sort((one, other) => other.expectedDamage - one.expectedDamage);
}

function standingOf(fighter: DuelResource): Standing {
  const { hp, maxHp, ce, maxCe, domain } = fighter;
  return { hp, maxHp, ce, maxCe, domainActive: domain.active, domainAccess: hasDuelCpuDomainAccess(fighter) };
}

function judgeCard(card: HandCard, estimate: CardEstimate, pick: SelectedHandEntry): JudgedCard {
  const action = getDuelActionEntry(card);
  const isAttack = isDuelCpuAttackAction(card);
  const isExpansion = isDuelCpuDomainExpandAction(card);
  const isFunctional = isDuelCpuFunctionalAction(card);
  const bindsItself = action.projectionSorcery?.effect === 'self_bind';
  const isProjection = action.projectionRuntime || action.projectionSorcery || speaksOfProjection(action);
  return {
    card,
    action,
    pick,
    type: getCpuActionType(card),
    isAttack,
    // Whatever supports, strengthens or steadies is functional.
    isSetup: isExpansion || isFunctional || getCpuBlockPriority(card) > 0,
    isFunctional,
    isExpansion,
    isExclusive: isExclusiveDuelHandSelection(card),
    isPlacement: releasesStockedCurse(action),
    isProjectionAttack: Boolean(isProjection) && isAttack && !bindsItself,
    isSelfBind: bindsItself || speaksOfSelfBind(action),
    ...estimate,
  };
}

const speaksOfProjection = wordTest(
  collectDuelActionSearchText,
  /projection_sorcery|投射|二十四帧|帧内闪击|破帧/,
);
const speaksOfSelfBind = wordTest(collectDuelActionSearchText, /自缚帧|projectionSelfBindFrame/i);
