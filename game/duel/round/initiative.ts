// The opening of a round: the tactic that the CPU takes, and the contest for acting first.
import { formatNumber } from '../../base/format.ts';
import { getDuelInitiativeInvestment } from '../battle/bids.ts';
import { duelRandom } from '../chance.ts';
import { hasDuelTrueDomainAccess } from '../domain-access.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { getDuelControlledSide, getDuelPerspectiveSideLabel } from '../sides.ts';
import { pickCpuInitiativeInvestment, resolveInitiativeContest } from '../tactics/initiative.ts';
import type { DuelTacticId } from '../tactics/tactics.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelSide, InitiativeState, PerSide } from '../types.ts';

export function pickDuelOpponentTactic(battle: DuelBattle): DuelTacticId {
  // Order decides when several suit, and the CPU is taken to be on the right. At round 3, 3 points
  // against 6 choose `finish`, but 4 against 6 do not. `balanced` is left for a fighter whose body
  // exceeds his vesk by no more than 0.8: with 7 against 6.5, neither of the last two suits.
  return CPU_TACTICS.find(([, suits]) => suits(battle))?.[0] ?? 'balanced';
}

/** Held once a turn: a round that is played again pays no second bid. Without bids, the viewer meets the CPU. */
export function resolveDuelInitiativeContest(battle: DuelBattle, bids?: PerSide<number>): InitiativeState {
  const turn = getDuelActionTurnNumber(battle);
  // The stored contest must bear this very turn's number; one from an earlier turn does not count.
  // On a match no roll is drawn, and neither the operations nor the log gain a second entry.
  if (battle.initiativeState?.round === turn) return battle.initiativeState;
  // Once bids are passed, a side missing from them bids 0; it does not fall back to its usual bid.
  const bidOf = (side: DuelSide): number => (bids ? (bids[side] ?? 0) : getUsualBid(battle, side));
  // Drawn before the contest is settled, whether or not the bids tie, and keyed by the turn.
  const tieRoll = duelRandom(battle, `initiativeTie:${turn}`);
  const contest = resolveInitiativeContest(battle, bidOf('left'), bidOf('right'), tieRoll);
  const { leftInvestment, rightInvestment, firstSide } = contest;
  // Records the investments that the contest returned, not the bids that went in.
  battle.operations.push(
    `initiative:${turn}:left:${leftInvestment}:right:${rightInvestment}:first:${firstSide}`,
  );
  logContest(battle, contest);
  return contest;
}

/** The first that suits. */
const CPU_TACTICS: readonly (readonly [DuelTacticId, (battle: DuelBattle) => boolean])[] = [
  ['finish', ({ round, leftScore, rightScore }) => round >= 3 && rightScore + 2 < leftScore],
  [
    'domain',
    ({ left, right }) =>
      hasDuelTrueDomainAccess(right) && right.combatPowerUnit.value >= 0.72 * left.combatPowerUnit.value,
  ],
  ['counter', ({ right }) => right.disruptionScore >= 7],
  [
    'delay',
    ({ right }) => right.flags.includes('jackpotSustain') || right.flags.includes('trueYsmeerResource'),
  ],
  ['assault', ({ right }) => right.axes.body > right.axes.vesk + 0.8],
  ['technique', ({ right }) => right.axes.vesk >= right.axes.body],
];

function getUsualBid(battle: DuelBattle, side: DuelSide): number {
  // The controlled side's bid is read from the battle; the other side's is picked for it.
  return side === getDuelControlledSide(battle)
    ? getDuelInitiativeInvestment(battle, side)
    : pickCpuInitiativeInvestment(battle, side);
}

function logContest(battle: DuelBattle, contest: InitiativeState): void {
  const { firstSide, leftInvestment, rightInvestment, firstCeCostScale, secondIncomingDamageScale } = contest;
  const name = (side: DuelSide): string => getDuelPerspectiveSideLabel(side, battle);
  const bids = `${name('left')}投入 ${formatNumber(leftInvestment)} 体势，${name('right')}投入 ${formatNumber(rightInvestment)} 体势`;
  // Filed under the side that goes first, though it tells of both. The percentages in the detail
  // are fixed words while the delta carries the contest's own scales, so a change to one calls for
  // a change to the other. `0 - x` yields a plain 0 for an empty bid, where `-x` would yield -0.
  recordDuelResourceChange(battle, {
    side: firstSide,
    title: `先手争夺：${name(firstSide)}先攻`,
    detail: `${bids}；${contest.reason}。先手本回合 CE 消耗-5%，后手本回合承伤-10%；投入体势不返还。`,
    type: 'system',
    delta: {
      initiativeFirstSide: firstSide,
      leftInvestment: 0 - leftInvestment,
      rightInvestment: 0 - rightInvestment,
      firstCeCostScale,
      secondIncomingDamageScale,
    },
  });
}
