// Special mechanisms as the rest of the game finds them.
import { applyActionPatch } from '../mechanism-scripts/apply.ts';
import { parseSafeSpecialMechanismScript } from '../mechanism-scripts/script.ts';
import {
  sanitizeHandInjectionRule,
  sanitizeResourceRule,
  sanitizeSpecialMechanismSpec,
} from '../mechanism-scripts/spec.ts';
import type { DuelAction, DuelBattle, DuelResource } from '../types.ts';
import { type Absent, withRestOf, withStatuses } from './door.ts';

export const specialMechanism = {
  parseSafeSpecialMechanismScript,
  sanitizeSpecialMechanismSpec,
  sanitizeResourceRule,
  sanitizeHandInjectionRule,
  /** What would go to a side or a battle that is not there is lost. */
  applyActionPatch: (
    action: DuelAction | Absent,
    actor?: DuelResource | null,
    opponent?: DuelResource | null,
    battle?: DuelBattle | null,
  ) => {
    if (!action) return { action, applied: [] };
    const answer = applyActionPatch(action, withStatuses(actor), withStatuses(opponent), battle ?? {});
    return { ...answer, action: withRestOf(action, answer.action) };
  },
};

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelSpecialMechanism: typeof specialMechanism;
  }
}
