// In debug mode a tester may type in a side's combat score or its power unit.
import { parseOptionalDuelNumber } from '../../../game/character/custom-texts.ts';
import { applyDuelManualCombatOverride } from '../../../game/duel/fighters/evaluation/power.ts';
import type { DuelCharacterProfile, DuelSide } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { view } from './view-port.ts';

const INPUTS = {
  left: { score: 'duelDebugLeftScore', unit: 'duelDebugLeftUnit', source: '我方调试覆盖' },
  right: { score: 'duelDebugRightScore', unit: 'duelDebugRightUnit', source: '对方调试覆盖' },
} as const;

export function applyDuelSideDebugOverride(
  profile: DuelCharacterProfile,
  side: DuelSide,
): DuelCharacterProfile {
  if (!state.debugMode) return profile;
  const { score, unit, source } = INPUTS[side];
  return applyDuelManualCombatOverride(profile, {
    combatScore: parseOptionalDuelNumber(els[score]?.value, 0, 12),
    combatUnit: parseOptionalDuelNumber(els[unit]?.value, 1, 99_999_999),
    source,
  });
}

/** The battle goes too: it was fought with the numbers that were typed in. */
export function clearDuelDebugOverrides(): void {
  for (const { score, unit } of Object.values(INPUTS))
    for (const input of [els[score], els[unit]]) if (input) input.value = '';
  state.duelBattle = null;
  view.render();
}
