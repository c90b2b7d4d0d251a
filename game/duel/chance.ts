// A battle's identity and its chance. A solo battle draws from a generator made from its seed. An online battle
// draws hashes that every peer works out alike, so that no generator has to travel.
import { roundStored } from '../base/numbers.ts';
import { hashText, type Random, seededRandom } from '../base/random.ts';
import { getDuelActionTurnNumber } from './turns.ts';
import type { DuelBattle, DuelCharacterProfile } from './types.ts';
import { DUEL_SYSTEM_VERSION } from './vocabulary.ts';

type Named = Pick<DuelCharacterProfile, 'id' | 'name'>;

export function hashDuelSeed(seed: string | number): number {
  return hashText(String(seed || 'duel-seed'));
}

/** The spin token tells apart two starts in one millisecond. */
export function createDuelBattleSeed(left: Named, right: Named, now: number, spinToken: number): string {
  return hashPairing(left, right, now, spinToken);
}

export function createDuelBattleId(left: Named, right: Named, seed: string, now: number): string {
  return `duel_${now.toString(36)}_${hashPairing(left, right, seed)}`;
}

export function createDuelSeededRng(seed: string): Random {
  return seededRandom(hashDuelSeed(seed) || 1);
}

/** The battle's `dealRng`: made from the same seed, with a sequence of its own. */
export function createDuelDealRng(seed: string): Random {
  return createDuelSeededRng(`${seed}|deal`);
}

/** The battle's id as a pick may hash it. Every peer of an online battle has another, so there it is left out. */
export function sharedBattleId({ mode, battleId }: Pick<DuelBattle, 'mode' | 'battleId'>): string {
  return mode === 'online' ? '' : battleId;
}

/** One logged draw. Online, each label counts by itself within a turn, so peers may draw in different orders. */
export function duelRandom(battle: DuelBattle, label = 'duel'): number {
  const value = drawsByHash(battle) ? drawOnline(battle, label || 'duel') : battle.rng();
  battle.randomLog.push({ round: getDuelActionTurnNumber(battle), label, value: roundStored(value, 8) });
  return value;
}

function buildDuelReplayKey({ battleId, seed, left, right, operations }: DuelBattle): string {
  const pairing = `${left.id || 'left'}>${right.id || 'right'}`;
  return [DUEL_SYSTEM_VERSION, battleId || 'duel', seed || 'seed', pairing, operations.join(',')].join(':');
}

export function updateDuelResourceReplayKey(battle: DuelBattle): void {
  battle.replayKey = buildDuelReplayKey(battle);
  battle.resourceState.replayKey = battle.replayKey;
}

function hashPairing(left: Named, right: Named, ...rest: (string | number)[]): string {
  const parts = [DUEL_SYSTEM_VERSION, left.id || left.name, right.id || right.name, ...rest];
  return hashDuelSeed(parts.join('|')).toString(36);
}

function drawsByHash({ mode, onlineRoomId, onlineBattleSeed }: DuelBattle): boolean {
  return mode === 'online' || onlineRoomId !== '' || onlineBattleSeed !== '';
}

function drawOnline(battle: DuelBattle, label: string): number {
  const turn = getDuelActionTurnNumber(battle);
  const key = `${battle.onlineRoomId || 'room'}:${turn}:${label}`;
  battle.onlineRandomCounters ??= {};
  const count = (battle.onlineRandomCounters[key] ?? 0) + 1;
  battle.onlineRandomCounters[key] = count;
  const seed = battle.onlineBattleSeed || battle.seed;
  const parts = ['online-deterministic-rng-v2', seed, battle.onlineRoomId, turn, label, count];
  return hashDuelSeed(parts.join('|')) / 2 ** 32;
}
