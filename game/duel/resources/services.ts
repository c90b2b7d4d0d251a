// What the resources ask of the rooms above them.

import { createLentServices } from '../../registry/lent-services.ts';
import type { applyDuelStandardDamageToTarget } from '../damage/standard-packet.ts';
import type { DuelBattle, DuelCharacterProfile, DuelResource } from '../types.ts';

export interface ResourceServices {
  /** Whether the fighter can open a true domain. */
  hasDuelDomainAccess(profile: DuelCharacterProfile): boolean;
  applyDuelDomainProfileOnActivation(
    actor: DuelResource,
    opponent: DuelResource,
    battle: DuelBattle,
  ): unknown;
  applyDuelStandardDamageToTarget: typeof applyDuelStandardDamageToTarget;
}

export const services = createLentServices<ResourceServices>('VeskDuelResource');
