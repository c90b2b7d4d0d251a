// The CPU's plan for one turn: a sure kill where it sees one, else the best that its search finds.
import { clamp, roundTo } from '../../base/numbers.ts';
import { getAvailability } from '../hand/cards/offers.ts';
import { currentHandRules } from '../hand/state/rules.ts';
import { getCpuBlockPriority } from '../hand/worth/priorities.ts';
import { MAX_CURSE_SPIRIT_PLACEMENTS } from '../techniques/curse-stock.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { CpuDifficulty, CpuPlannerLog } from '../types.ts';
import { searchBeams } from './beam-search.ts';
import { getDuelCpuDifficultyConfig } from './difficulty.ts';
import { getDuelCpuPlayableCandidates } from './sequence.ts';
import { byExpectedDamage, type JudgedCard, type Sequence, type Situation } from './situation.ts';
import { getDuelCpuTargetSelectionCount } from './strategy.ts';
import { planSubPhase } from './sub-phase-plan.ts';

export interface PlanOptions {
  /** In place of the battle's level, and of the level's width. */
  difficulty?: CpuDifficulty | undefined;
  /**
   * A width of 0 counts as not given, so the level's own width is used; other values are held
   * between 1 and `WIDEST_SEARCH`.
   */
  beamWidth?: number | undefined;
}

export interface CpuPlan {
  sequence: Sequence;
  log: CpuPlannerLog;
}

const WIDEST_SEARCH = 5;

/** Changes nothing on the battle; only a level that errs draws from its chance. */
export function planDuelCpuHandSequence(now: Situation, options: PlanOptions = {}): CpuPlan {
  const level = getDuelCpuDifficultyConfig(options.difficulty ?? now.battle.cpuDifficulty);
  // The fraction is dropped after the clamp, so the search gets a whole number from 1 to 5: 2.7
  // becomes 2, and 8 becomes 5.
  const width = Math.floor(clamp(options.beamWidth || level.beamWidth, 1, WIDEST_SEARCH));
  const playable = getDuelCpuPlayableCandidates(now);
  // `account` is spread last, so each way out can replace the defaults. The shortcuts keep
  // `targetSelections` as the number of cards planned, while the search overwrites it with the
  // number it aimed for.
  const plan = (sequence: Sequence, account: Partial<CpuPlannerLog>): CpuPlan => ({
    sequence,
    log: {
      difficulty: level.id,
      difficultyLabel: level.label,
      strategy: now.strategy,
      beamWidth: width,
      actionIds: sequence.map(({ action }) => action.id),
      playableCount: playable.length,
      targetSelections: sequence.length,
      generatedAtRound: getDuelActionTurnNumber(now.battle),
      ...account,
    },
  });

  const { scoreNoise } = level;
  if (playable.length === 0) return plan([], { scoreNoise, score: 0, reason: 'no-playable-hand-actions' });
  // The strategy KILL only says that the whole hand's expected damage would do, counting cards
  // that cannot be played. Here it is tested against availability, cost and the limit of picks;
  // without a kill the turn goes on to the steps below.
  const kill = now.strategy === 'KILL' ? buildDuelCpuKillSequence(now) : undefined;
  if (kill) return plan(kill.sequence, { fastPath: 'lethal-confirmed', score: kill.damage });

  // Both undefined and an empty plan fall through to the search, so a sub-phase that finds nothing
  // to play does not cost the CPU its turn.
  const led = planSubPhase(now, playable);
  if (led?.length) return plan(led, { fastPath: 'sub-phase-led' });

  const most = getPlanningMaximum(now.cards);
  const target = getTarget(now, playable, most, level.id);
  // `most` may have been raised for placements, so the ordinary limit of the rules travels beside
  // it as `mostMixed`.
  const limits = { level, width, target, most, mostMixed: currentHandRules().maxSelections };
  const { sequence, ...found } = searchBeams(
    withExpansionFirst(now, playable),
    limits,
    playable.slice(0, target),
  );
  return plan(sequence, { ...found, scoreNoise, targetSelections: target, selectedCount: sequence.length });
}

/** The CPU never takes the extra pick that a constitution would allow it. */
export function getPlanningMaximum(cards: readonly JudgedCard[]): number {
  const { maxSelections } = currentHandRules();
  // One placement among the cards switches the limit for the whole hand, even if that card cannot
  // be played now.
  return cards.some((card) => card.isPlacement) ? MAX_CURSE_SPIRIT_PLACEMENTS : maxSelections;
}

/** The hardest blows that it can pay for, and no more of them than it takes. */
function buildDuelCpuKillSequence({ actor, opponent, battle, cards }: Situation) {
  const sequence: JudgedCard[] = [];
  let usedCe = 0;
  let damage = 0;
  for (const card of byExpectedDamage(cards.filter(({ isAttack }) => isAttack))) {
    if (sequence.length >= currentHandRules().maxSelections) break;
    const { available, costCe } = getAvailability(card.action, actor, opponent, battle);
    // A blow that is too dear is skipped and the loop goes on, since a weaker one may still fit.
    // With 50 energy and costs of 40, 30 and 10, the first is taken, the second would need 70, and
    // the third brings the total to exactly 50.
    if (!available || actor.ce < usedCe + costCe) continue;
    sequence.push(card);
    usedCe += costCe;
    damage = roundTo(damage + card.expectedDamage, 4);
    if (damage >= opponent.hp) return { sequence, damage };
  }
  // Cards or picks ran out before the damage reached the opponent's hp. The partial sequence is
  // dropped, not handed on.
  return undefined;
}

function getTarget(now: Situation, playable: Sequence, most: number, difficulty: CpuDifficulty): number {
  const count = Math.min(most, playable.length);
  const canBlock = playable.some(({ card }) => getCpuBlockPriority(card) > 0);
  const placements = playable.filter((card) => card.isPlacement).length;
  // Among the strategies' wishes this changes only DEFENSE without a block, from 2 to 3. KILL,
  // DOMAIN and TEMPO want 3 anyway, and so does BALANCE from a share of 0.16 upward.
  const playsFullTurn =
    difficulty === 'hard' && now.strategy !== 'VALUE' && count >= 3 && now.ceShare >= 0.18;
  // The largest wish wins. Placements count only when they exceed the ordinary limit: if that is 3
  // and `most` is 5, four placements raise the target to 4, but three leave it to the strategy.
  return Math.max(
    getDuelCpuTargetSelectionCount(now.strategy, now.own, count, canBlock),
    placements > currentHandRules().maxSelections ? Math.min(most, placements) : 0,
    playsFullTurn ? 3 : 0,
  );
}

function withExpansionFirst(now: Situation, playable: Sequence): Situation {
  const expansion = now.strategy === 'DOMAIN' && playable.find((card) => card.isExpansion);
  // Order decides between equals, so the expansion is moved to the front. This works on a copy,
  // and the filter compares by identity, which holds because `playable` contains the same objects
  // as `now.cards`.
  return expansion ? { ...now, cards: [expansion, ...now.cards.filter((card) => card !== expansion)] } : now;
}
