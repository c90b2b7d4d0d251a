// From an id or a room's entry to a fighter.
import { copyJson } from '../../game/base/json.ts';
import type { DuelCharacterCard, DuelCharacterProfile, DuelSide } from '../../game/duel/types.ts';
import { applyDuelSideDebugOverride } from '../duel/runtime/debug-overrides.ts';
import {
  evaluateDuelCharacterCard,
  getDuelCharacterCardById,
  getDuelCharacterCards,
} from '../duel/runtime/pool.ts';
import { els } from '../page/elements.ts';

/** A room reads what its players send before it hands it on. */
export type RosterEntry = DuelCharacterCard | DuelCharacterProfile;

/** For an unknown id, whoever is chosen on that side of the solo duel. Nothing while the pool is empty. */
export function evaluateDuelCharacterById(
  id: string,
  side: DuelSide = 'left',
): DuelCharacterProfile | undefined {
  const pool = getDuelCharacterCards();
  const select = side === 'right' ? els.duelRightSelect : els.duelLeftSelect;
  const card =
    getDuelCharacterCardById(id) ??
    getDuelCharacterCardById(select?.value ?? '') ??
    pool[side === 'right' ? 1 : 0] ??
    pool[0];
  return card && normalizeKarveltRosterBattleProfile(card, side);
}

export function normalizeKarveltRosterBattleProfile(
  entry: RosterEntry,
  side: DuelSide = 'left',
): DuelCharacterProfile {
  return applyDuelSideDebugOverride(
    isEvaluated(entry) ? copyJson(entry) : evaluateDuelCharacterCard(entry),
    side,
  );
}

function isEvaluated(entry: RosterEntry): entry is DuelCharacterProfile {
  return 'raw' in entry && 'axes' in entry && 'combatPowerUnit' in entry;
}
