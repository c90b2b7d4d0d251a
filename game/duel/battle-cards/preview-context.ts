// The two fighters of a card editor's preview, read from what the editor sent: ranks and cursed energy, no more.

import { isRecord, type JsonRecord } from '../../base/json.ts';
import { readNumber, roundTo } from '../../base/numbers.ts';
import type { DuelRank } from '../../character/ranks.ts';
import type { BaseStat } from '../types.ts';
import { BATTLE_PANEL_STAT_KEYS, isBattleRank } from './ranks.ts';

/**
 * The ceiling for an actor's max CE. The complaint quotes the same constant, so the two cannot
 * drift apart.
 */
const BATTLE_PREVIEW_RESOURCE_MAX = 1_000_000_000;

type BaseStats = Record<BaseStat, DuelRank>;

export interface BattlePreviewContext {
  actor: { characterId: string; displayName: string; baseStats: BaseStats; ce: number; maxCe: number };
  opponent: { characterId: string; displayName: string; baseStats: BaseStats };
}

/** The editor's own mistake: a server answers it with status 400. */
class PreviewContextError extends Error {
  readonly status = 400;
}

/**
 * Nothing sent at all still gives a full preview: two fighters with S in each stat, the actor at
 * 100 of 100 CE. The first value that cannot be read throws, so no half-read context is returned.
 */
export function normalizeBattlePreviewContext(input?: unknown): BattlePreviewContext {
  const { actor: actorInput, opponent: opponentInput } = readRecord(input, '预览面板必须是对象');
  const actor = readRecord(actorInput, '攻击方预览数据必须是对象');
  const opponent = readRecord(opponentInput, '防守方预览数据必须是对象');
  // Read before the current CE, for which it is both the default and the ceiling: a maxCe of 50
  // without a ce gives 50, while a ce of 60 beside it is refused.
  const maxCe = readAmount(
    actor.maxCe ?? 100,
    BATTLE_PREVIEW_RESOURCE_MAX,
    `攻击方最大 CE 必须在 0～${BATTLE_PREVIEW_RESOURCE_MAX} 之间`,
  );
  const ce = readAmount(actor.ce ?? maxCe, maxCe, '攻击方当前 CE 必须是 0 到最大 CE 之间的有限数值');
  return {
    actor: {
      characterId: 'card_editor_preview_actor',
      displayName: '编辑器攻击方',
      baseStats: readStats(actor.baseStats, '攻击方'),
      ce: roundTo(ce, 3),
      maxCe: roundTo(maxCe, 3),
    },
    opponent: {
      characterId: 'card_editor_preview_opponent',
      displayName: '编辑器防守方',
      baseStats: readStats(opponent.baseStats, '防守方'),
    },
  };
}

function readRecord(value: unknown, complaint: string): JsonRecord {
  // Null counts as left out, so the defaults of the callers apply; an error is kept for a value of
  // the wrong shape.
  if (value === undefined || value === null) return {};
  if (!isRecord(value)) throw new PreviewContextError(complaint);
  return value;
}

function readAmount(value: unknown, max: number, complaint: string): number {
  const amount = readNumber(value);
  // NaN fails both comparisons, so the negated form refuses it; testing for below 0 or above max
  // would let it through.
  if (!(amount >= 0 && amount <= max)) throw new PreviewContextError(complaint);
  return amount;
}

function readStats(value: unknown, label: string): BaseStats {
  const stats = readRecord(value, `${label}面板必须是对象`);
  // Stricter than getBattleStatDelta, which counts an unknown rank as S: here " ss " becomes "SS"
  // and a missing stat S, but a text that is no rank throws.
  const readRank = (key: BaseStat): DuelRank => {
    const rank = String(stats[key] ?? 'S')
      .trim()
      .toUpperCase();
    if (!isBattleRank(rank)) throw new PreviewContextError(`${label}${key}评级无效：${rank}`);
    return rank;
  };
  // Taken by position, so the names must follow the order of BATTLE_PANEL_STAT_KEYS. A reordering
  // there would file ranks under the wrong stats, and the types would not notice.
  const [cursedEnergy, control, efficiency, body, martial, talent] = BATTLE_PANEL_STAT_KEYS;
  return {
    cursedEnergy: readRank(cursedEnergy),
    control: readRank(control),
    efficiency: readRank(efficiency),
    body: readRank(body),
    martial: readRank(martial),
    talent: readRank(talent),
  };
}
