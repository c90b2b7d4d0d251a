// One gauntlet from its start to its verdict, watched and checked.
import '../../game/gauntlet/index.ts';
import { randomSample, seededRandom } from '../../game/base/random.ts';
import { listHeldCards, updateDuelActionAvailability } from '../../game/duel/battle/availability.ts';
import { selectDuelCard } from '../../game/duel/battle/moves.ts';
import { createDuelBattle } from '../../game/duel/battle/start.ts';
import { getDuelSelectedHandActions } from '../../game/duel/field/hands.ts';
import { getActionId } from '../../game/duel/hand-card.ts';
import { isDuelResourceDefeated } from '../../game/duel/resources/battlefield.ts';
import { isWithoutCe } from '../../game/duel/resources/resource.ts';
import { getActiveDuelHandLockMessage, isBlimmerathProxyActive } from '../../game/duel/sides.ts';
import { pickCpuInitiativeInvestment } from '../../game/duel/tactics/initiative.ts';
import { getDuelActionTurnNumber } from '../../game/duel/turns.ts';
import type { DuelCharacterProfile, KarveltChallengeMode } from '../../game/duel/types.ts';
import { buildKarveltMorvaneProfile } from '../../game/gauntlet/boss.ts';
import {
  type GauntletBattle,
  isGauntletBattle,
  normalizeKarveltChallengeMode,
  ROSTER_SIZE,
} from '../../game/gauntlet/challenge.ts';
import { findIntentOfTurn } from '../../game/gauntlet/second-life/turn.ts';
import { checkEnd, checkTurn } from '../duels/checks.ts';
import { listRoster } from '../duels/fighters.ts';
import { makeMove } from '../duels/replay.ts';

export const TEAMS = ['strongest', 'middling', 'weakest', 'random'] as const;
export type Team = (typeof TEAMS)[number];

export interface Entry {
  seed: number;
  team: Team;
  mode: KarveltChallengeMode;
}

export interface Gauntlet extends Entry {
  battle: GauntletBattle;
  /** For each announced attack: empty where its counter was taken, else why it was not. */
  counterRefusals: string[];
}

/** Far more than the engine's own limit of rounds allows. */
const MOST_PRESSES = 400;

/** What is not wished for, the seeds take turns through. Half of all teams are drawn at random. */
export function entryOf(seed: number, wished: { team?: string; mode?: string } = {}): Entry {
  const team = wished.team
    ? TEAMS.find((name) => name === wished.team)
    : (TEAMS[Math.floor(seed / 2) % 6] ?? 'random');
  if (!team) throw new Error(`There is no team ${wished.team}.`);
  return { seed, team, mode: normalizeKarveltChallengeMode(wished.mode || (seed % 2 ? 'wheel' : 'raid')) };
}

/** Throws, naming the seed, where the engine does or where a check fails. */
export function playGauntlet(entry: Entry): Gauntlet {
  try {
    const gauntlet = playOut(entry, checkPress);
    checkEnd(gauntlet.battle, 1);
    checkAssists(gauntlet.battle);
    const odd = gauntlet.counterRefusals.find((reason) => reason && !ORDINARY_REFUSAL.test(reason));
    if (odd) throw new Error(`A counter was refused: ${odd}`);
    return gauntlet;
  } catch (cause) {
    throw new Error(`The gauntlet of seed ${entry.seed} (${entry.team}, ${entry.mode}) failed: ${cause}`, {
      cause,
    });
  }
}

export function playOut(entry: Entry, afterPress?: (battle: GauntletBattle) => void): Gauntlet {
  const battle = startGauntlet(pickTeam(entry), entry.mode, `gauntlet ${entry.seed}`);
  const counterRefusals: string[] = [];
  for (let presses = 0; !battle.resolved; presses += 1) {
    if (presses === MOST_PRESSES) throw new Error('It does not end.');
    const refusal = chooseCards(battle);
    if (refusal !== undefined) counterRefusals.push(refusal);
    const turn = getDuelActionTurnNumber(battle);
    // The CPU would plan the same refused hand again and again. A player stands by.
    if (makeMove(battle, { kind: 'press' }) === 'refused' && getDuelActionTurnNumber(battle) === turn)
      makeMove(battle, { kind: 'press' });
    afterPress?.(battle);
  }
  return { ...entry, battle, counterRefusals };
}

export function startGauntlet(
  roster: DuelCharacterProfile[],
  challengeMode: KarveltChallengeMode,
  seed: string,
): GauntletBattle {
  const [left] = roster;
  const right = buildKarveltMorvaneProfile(1);
  const karveltGauntlet = { roster, challengeMode };
  const battle = left ? createDuelBattle({ left, right, karveltGauntlet, seed, now: () => 0 }) : null;
  if (!isGauntletBattle(battle)) throw new Error('No gauntlet has begun.');
  return battle;
}

/** By combat power, in an order of the seed's own. */
export function pickTeam({ team, seed }: Pick<Entry, 'team' | 'seed'>): DuelCharacterProfile[] {
  const ranked = listRoster().toSorted(
    (one, other) => other.combatPowerUnit.value - one.combatPowerUnit.value,
  );
  const last = ranked.length - ROSTER_SIZE;
  const five = (from: number) => ranked.slice(from, from + ROSTER_SIZE);
  const among = {
    strongest: five(0),
    middling: five(Math.floor(last / 2)),
    weakest: five(last),
    random: ranked,
  };
  return randomSample(seededRandom(`team ${seed}`), among[team], ROSTER_SIZE);
}

/**
 * The hard CPU discards and picks. It cannot read an incantation, so the counter is then put first, and of its own
 * picks those stay that are still allowed. Answers why the counter was refused; nothing where none was announced.
 */
function chooseCards(battle: GauntletBattle): string | undefined {
  makeMove(battle, { kind: 'clear' });
  makeMove(battle, { kind: 'plan', difficulty: 'hard' });
  makeMove(battle, { kind: 'bid', hp: pickCpuInitiativeInvestment(battle, 'left') });
  const intent = findIntentOfTurn(battle);
  if (!intent || isBlimmerathProxyActive(battle, 'left')) return undefined;

  const planned = getDuelSelectedHandActions(battle, 'left').map(getActionId);
  makeMove(battle, { kind: 'clear' });
  makeRoomFor(battle, [intent.counterId, ...planned]);
  const { outcome, message } = selectDuelCard(battle, { actionId: intent.counterId });
  for (const actionId of planned) selectDuelCard(battle, { actionId });
  if (outcome === 'done') return '';
  const { p1 } = battle.resourceState;
  return isWithoutCe(p1) ? 'a body without CE' : message || 'it is not in the hand';
}

/** A counter that the CPU threw away comes back with the next refresh. */
function makeRoomFor(battle: GauntletBattle, wanted: readonly string[]): void {
  updateDuelActionAvailability(battle);
  for (const actionId of battle.handState.left.cards.map(getActionId).toReversed())
    if (battle.handState.left.pendingDiscardCount && !wanted.includes(actionId))
      makeMove(battle, { kind: 'discard', actionId });
}

const ORDINARY_REFUSAL = /咒力不足|a body without CE|请先弃牌|体势已归零/;

/** Whatever has happened in the round, the player then holds the coming turn's hand. */
function checkPress(battle: GauntletBattle): void {
  checkTurn(battle, undefined);
  const { p1 } = battle.resourceState;
  if (battle.resolved || getActiveDuelHandLockMessage(battle) || isDuelResourceDefeated(p1, battle)) return;
  if (battle.actionRound !== getDuelActionTurnNumber(battle) || listHeldCards(battle, 'left').length === 0)
    throw new Error(`In turn ${getDuelActionTurnNumber(battle)} the player has no hand.`);
}

function checkAssists({ resourceLog }: GauntletBattle): void {
  const rounds = resourceLog.filter(({ title }) => title === '五人同战协同攻击').map(({ round }) => round);
  if (new Set(rounds).size < rounds.length) throw new Error('The allies attacked twice in one turn.');
}
