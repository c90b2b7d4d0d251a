// What must hold in every duel, whatever the cards. Each check throws what it finds.
import { getCeCap, getHpCap } from '../../game/duel/resources/resource.ts';
import { DUEL_SIDES, type DuelBattle } from '../../game/duel/types.ts';
import type { Turn } from './watcher.ts';

/**
 * Runs after each press. The bounds come first, so that a broken number among them is reported by
 * name; the walk through texts and nested values comes last.
 */
export function checkTurn(battle: DuelBattle, turn: Turn | undefined): void {
  for (const fighter of [battle.resourceState.p1, battle.resourceState.p2]) {
    checkBounds(`${fighter.name}'s HP`, fighter.hp, 0, getHpCap(fighter));
    checkBounds(`${fighter.name}'s CE`, fighter.ce, 0, getCeCap(fighter));
    checkBounds(`${fighter.name}'s stability`, fighter.stability, 0, 1);
    // The load has no cap of its own here; Number.MAX_VALUE merely rules out Infinity.
    checkBounds(`${fighter.name}'s domain load`, fighter.domain.load, 0, Number.MAX_VALUE);
  }
  for (const { name, hp, maxHp } of battle.battlefieldUnits ?? []) checkBounds(`${name}'s HP`, hp, 0, maxHp);
  for (const side of DUEL_SIDES) {
    for (const family of Object.values(battle.counterState?.sides[side] ?? {}))
      for (const { label, value, min, max } of Object.values(family)) checkBounds(label, value, min, max);
    if (turn?.sides[side].overflow) throw new Error(`The ${side} hand is stuck over its limit.`);
  }
  checkValues({ turn, notice: battle.actionUiMessage, memo: battle.lastRoundMemo });
}

/** However often a round is pressed for, a side plays one hand in it. */
export function checkHands(turns: readonly Turn[]): void {
  // A refused hand is pressed again within the same turn, so several entries can share the last
  // turn number. Only hands that were applied count.
  const turn = turns.at(-1)?.turn;
  const hands = turns.filter((other) => other.turn === turn).flatMap((press) => press.hands);
  for (const side of DUEL_SIDES) {
    const played = hands.filter((hand) => hand.side === side && hand.applied).length;
    if (played > 1) throw new Error(`The ${side} side played ${played} hands in turn ${turn}.`);
  }
}

export function checkEnd(battle: DuelBattle, endings: number): void {
  const verdicts = battle.resourceLog.filter(({ delta }) => delta.battleEnded).length;
  // Exactly one of each: an end that was never logged fails just like one logged twice.
  if (endings !== 1 || verdicts !== 1)
    throw new Error(`It ended ${endings} times, with ${verdicts} verdicts.`);
  if (!battle.battleEnded || !battle.winnerSide) throw new Error('It ended without a winner or a draw.');
  checkBounds('The last round', battle.endingRound, 1, battle.safetyRoundCap);
  checkValues(battle);
}

/** HP and CE are stored to one decimal. */
const ROUNDING = 0.051;

/**
 * Written as a negation so that NaN fails too. The tolerance is for the upper bound alone, and
 * only where that is above 1: with a cap of 120.25 a stored 120.3 passes and 120.4 throws, while a
 * stability of 1.01 throws.
 */
function checkBounds(what: string, value: number, min: number, max: number): void {
  if (!(value >= min && value <= max + (max > 1 ? ROUNDING : 0)))
    throw new Error(`${what} is ${value}, outside ${min} to ${max}.`);
}

const SLIPPED_VALUE = /undefined|NaN|Infinity|\[object /;

function checkValues(root: object): void {
  const flaw = findFlaw(root, new Set());
  if (flaw) throw new Error(`A value has gone astray at ${flaw}`);
}

/** The path to the first number that is not finite, or the first text into which a missing value has slipped. */
function findFlaw(value: unknown, seen: Set<object>): string {
  if (typeof value === 'number') return Number.isFinite(value) ? '' : `: ${value}`;
  if (typeof value === 'string') return SLIPPED_VALUE.test(value) ? `: ${value}` : '';
  // Missing values and booleans are fine as such. An object met before is skipped, or a cycle
  // would never end.
  if (typeof value !== 'object' || value === null || seen.has(value)) return '';
  seen.add(value);
  for (const [place, inner] of Object.values(value).entries()) {
    const flaw = findFlaw(inner, seen);
    // Object.values and Object.keys run in the same order, so the index finds the name. The path
    // grows from the inside out: `{ a: [1, NaN] }` gives `.a.1: NaN`. An empty result means that
    // nothing was found.
    if (flaw) return `.${Object.keys(value)[place]}${flaw}`;
  }
  return '';
}
