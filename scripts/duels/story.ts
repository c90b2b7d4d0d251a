// A duel told turn by turn.
import { formatNumber } from '../../game/base/format.ts';
import { gradeLabel } from '../../game/base/visible-grades.ts';
import { getActionLabel } from '../../game/duel/actions/words.ts';
import { getDuelActionEntry } from '../../game/duel/hand-card.ts';
import { formatSignedDuelDelta } from '../../game/duel/resources/log.ts';
import {
  DUEL_SIDES,
  type DuelActionResult,
  type DuelBattle,
  type DuelSide,
  type HandBatchResult,
  type HandCard,
  type HandCardResult,
} from '../../game/duel/types.ts';
import type { Duel } from './duel.ts';
import type { SideTurn, Turn } from './watcher.ts';

/** `withLog` adds the log that the player reads. */
export function tellDuel({ match, battle, turns }: Duel, withLog = false): string {
  // The match names one player and one CPU difficulty; whichever side is the player's seat gets
  // the former, the other side the latter.
  const introduce = (side: DuelSide) => {
    const player = side === match.seat ? match.player : match.difficulty;
    return `${battle[side].displayName} (${gradeLabel(battle[side].visibleGrade)}, ${player})`;
  };
  const { p1, p2 } = battle.resourceState;
  const verdict =
    battle.winnerSide === 'left' || battle.winnerSide === 'right'
      ? `${battle[battle.winnerSide].displayName} wins`
      : 'A draw';
  // The resource log has its newest entry first, so it is reversed to be read in the order of
  // events. The copy leaves the battle's own log as it was.
  return [
    `\nDuel ${match.number}: ${introduce('left')}, ${match.tactic}, against ${introduce('right')}`,
    ...turns.flatMap((turn) => tellTurn(turn, battle)),
    `  ${verdict} after ${battle.endingRound} rounds, ${p1.hp} : ${p2.hp} HP (${battle.endReasonLabel})`,
    ...(withLog
      ? battle.resourceLog
          .toReversed()
          .map(({ round, title, detail }) => `    R${round} 【${title}】${detail}`)
      : []),
  ].join('\n');
}

/** What a settled card did, in a few words. */
export function tellResult(result: DuelActionResult): string {
  const { costCe, hpCost, damageApplied, actorHealing, evasion, damageTarget, summon, summonAssist } = result;
  // Each entry is either a phrase or a falsy value such as false, 0 or undefined, which the filter
  // below removes. An evaded blow that still dealt damage grazes, one that dealt none misses. A
  // card that costs 20 CE and deals 150 may read "pays 20 CE, 150 damage".
  const words = [
    costCe > 0 && `pays ${formatNumber(costCe)} CE`,
    hpCost && `pays ${formatNumber(hpCost)} HP`,
    evasion?.evaded && (damageApplied ? 'grazes' : 'misses'),
    damageApplied &&
      `${formatNumber(damageApplied)} damage${damageTarget?.type === 'unit' ? ` to ${damageTarget.name}` : ''}`,
    result.blackFlashTriggered && result.blackFlashLabel,
    actorHealing && `heals ${formatNumber(actorHealing)}`,
    result.domainActivated && 'opens the domain',
    result.domainReleased && 'closes the domain',
    summon && `summons ${summon.unitName}`,
    summonAssist?.damage && `units deal ${formatNumber(summonAssist.damage)}`,
    ...result.mechanicsApplied.map(({ label }) => label),
  ];
  // Empty if nothing of note happened; `tellCard` allows for that.
  return words.filter(Boolean).join(', ');
}

function tellTurn({ turn, sides, hands, refusal }: Turn, battle: DuelBattle): string[] {
  // A refused press is followed by another of the same turn number. The event is left to that
  // later one, or it would be told twice.
  const event = refusal ? undefined : battle.log.find(({ round }) => round === turn);
  return [
    `  Turn ${turn}`,
    ...DUEL_SIDES.flatMap((side) => tellSide(battle[side].displayName, sides[side])),
    ...hands.flatMap((hand) => tellHand(battle[hand.side].displayName, hand)),
    ...(refusal ? [`    The press is refused: ${refusal}`] : []),
    ...(event ? [`    Event: ${event.title}`] : []),
  ];
}

function tellSide(
  name: string,
  { hp, ce, hasDomainOpen, isLocked, held, discarded, plan, picks }: SideTurn,
): string[] {
  const marks = [hasDomainOpen && 'domain open', isLocked && 'locked'].filter(Boolean);
  // The parts of a plan may each be absent, and the filter keeps them from leaving stray commas.
  const strategy = [plan?.strategy, plan?.fastPath, plan?.reason, plan?.mistakeApplied && 'errs'].filter(
    Boolean,
  );
  // The line of discards appears only if there were some. Brackets after the picks show that a
  // plan was found for this side, and stay empty if it gave no details.
  return [
    `    ${[`${name}: ${hp} HP`, `${ce} CE`, ...marks].join(', ')}`,
    `      holds    ${held.map(nameHeldCard).join(' ')}`,
    ...(discarded.length > 0 ? [`      discards ${discarded.map(({ label }) => label).join(' ')}`] : []),
    `      picks    ${picks.map(({ label }) => label).join(' + ')}${plan ? `  (${strategy.join(', ')})` : ''}`,
  ];
}

/** One that cannot be played stands in brackets. */
function nameHeldCard(card: HandCard): string {
  const label = getActionLabel(getDuelActionEntry(card));
  return card.available === false ? `[${label}]` : label;
}

function tellHand(name: string, { results, reason }: HandBatchResult): string[] {
  // A hand without results still gets a line, with the reason given for the whole hand instead of
  // for one card.
  if (results.length === 0) return [`    > ${name} plays nothing: ${reason}`];
  return results.map((card) => `    > ${name} ${getActionLabel(card.action)}: ${tellCard(card)}`);
}

function tellCard({ result, reason }: HandCardResult): string {
  // Must come first: a card may have no result at all, and the words of a blocked one would read
  // as if it had taken effect.
  if (!result || result.blocked) return `refused, ${reason}`;
  // The trim removes the leading space that is left when `tellResult` returns an empty string.
  return `${tellResult(result)} (opponent ${formatSignedDuelDelta(result.opponentHp)} HP)`.trim();
}
