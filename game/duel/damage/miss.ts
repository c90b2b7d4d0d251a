// What the players learn of a card or a round's event that a fighter has evaded.
import { showDuelFloatingCombatText } from '../field/floating-text.ts';
import { nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DuelBattle,
  DuelResource,
  EvasionLogEntry,
  EvasionResult,
  EventEvasionLogEntry,
} from '../types.ts';

type Evaded =
  Pick<EvasionLogEntry, 'actionId' | 'actionLabel'> | Pick<EventEvasionLogEntry, 'eventKind' | 'eventLabel'>;

/** Part of an area blow may arrive all the same, and is defended like any other. */
export function hasMissed(evasion: EvasionResult | undefined, opponentHp: number): boolean {
  return Boolean(evasion?.canonicalNoHit || (evasion?.evaded && opponentHp >= 0));
}

export function tellOfMiss(
  evaded: Evaded,
  { actor, opponent, battle }: { actor: DuelResource; opponent: DuelResource; battle: DuelBattle },
  { hitRate, roll, profile, mythicalBeastAmberAoeFullDodge }: EvasionResult,
): void {
  showDuelFloatingCombatText(battle, '未命中！', 'miss', opponent.side);
  battle.evasionLog ??= [];
  battle.evasionLog.unshift({
    round: getDuelActionTurnNumber(battle),
    ...evaded,
    actorSide: actor.side,
    opponentSide: opponent.side,
    hitRate,
    roll,
    profile,
  });
  if (mythicalBeastAmberAoeFullDodge)
    recordDuelResourceChange(battle, {
      side: opponent.side,
      title: '幻兽琥珀规避',
      detail: `${nameFighter(opponent, opponent.side)} 以电化肉体避开范围攻击余波，本次范围攻击残余伤害归零。`,
      type: 'special',
      delta: { mythicalBeastAmberAoeFullDodge },
    });
}
