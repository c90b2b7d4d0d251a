// The word that floats above a side for a moment. There is one at a time.
import type { DuelBattle, FloatingCombatText } from '../types.ts';

const SHOWN_MS = 1000;

export function showDuelFloatingCombatText(
  battle: DuelBattle,
  text = '未命中！',
  type: FloatingCombatText['type'] = 'miss',
  side: FloatingCombatText['side'] = '',
): void {
  const createdAt = battle.now();
  battle.floatingCombatText = { text, type, side, createdAt, expiresAt: createdAt + SHOWN_MS };
}
