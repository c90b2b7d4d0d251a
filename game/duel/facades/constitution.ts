// Special constitutions as the rest of the game finds them.

import { recordOf } from '../../base/json.ts';
import {
  applyStatContract,
  augmentProfile,
  buildEvidenceText,
  CONSTITUTION_HAND_TAGS,
  CONSTITUTION_IDS,
  CONSTITUTION_STATUS_IDS,
  getConstitutionIds,
  has,
  shiftRank,
} from '../../character/constitutions.ts';
import { DUEL_RANKS } from '../../character/ranks.ts';
import { authoredText } from '../authored.ts';
import {
  getSpecialEffectId,
  isCursedTechniqueAction,
  isCursedToolAction,
  isMeleeAction,
} from '../constitutions/actions.ts';
import { applySpecialAction, consumePositiveEnergyShell } from '../constitutions/cards.ts';
import {
  applyActionPatch,
  applyRoundPassive,
  type ClosedDomainBattle,
  getActionAvailability,
  getConditionalEvasionBonus,
  getCostOverride,
  getSelectionBonus,
  initializeResource,
  resolveClosedDomainSpecialEvasion,
} from '../constitutions/hooks.ts';
import type { Marked } from '../constitutions/marks.ts';
import type { DuelAction, DuelResource } from '../types.ts';
import { type Absent, ofCard, readCard, readProfile, readResource, withRestOf } from './door.ts';

export const specialConstitution = Object.freeze({
  namespace: 'VeskSpecialConstitution',
  version: '1.0.0-v26.7-special-constitution-contract',
  ids: Object.freeze(CONSTITUTION_IDS),
  handTags: Object.freeze(CONSTITUTION_HAND_TAGS),
  statusIds: Object.freeze(CONSTITUTION_STATUS_IDS),
  ranks: DUEL_RANKS,
  buildEvidenceText,
  getConstitutionIds,
  has,
  shiftRank,
  applyStatContract,
  augmentProfile,
  initializeResource: (resource: DuelResource, profile: unknown) =>
    initializeResource(resource, readProfile(profile)),
  isCursedToolAction: ofCard(isCursedToolAction),
  isMeleeAction: ofCard(isMeleeAction),
  isCursedTechniqueAction: ofCard(isCursedTechniqueAction),
  getSpecialEffectId: ofCard(getSpecialEffectId),
  getSelectionBonus: (actor: unknown) => getSelectionBonus(readResource(actor)),
  getCostOverride: (action: unknown, actor: unknown) =>
    getCostOverride(readCard(action), readResource(actor)),
  getActionAvailability: (action: unknown, actor: unknown, battle?: Marked | null) =>
    getActionAvailability(readCard(action), readResource(actor), battle ?? { round: 0 }),
  applyActionPatch: (action: DuelAction | Absent, actor: unknown) =>
    action && withRestOf(action, applyActionPatch(action, readResource(actor))),
  applySpecialAction: (action: unknown, actor: DuelResource | Absent, battle?: Marked | null) =>
    actor ? applySpecialAction(readCard(action), actor, battle ?? { round: 0 }) : null,
  getConditionalEvasionBonus: (action: unknown, defender: unknown) =>
    getConditionalEvasionBonus(readCard(action), readResource(defender)),
  applyRoundPassive: (actor: DuelResource | Absent, battle?: Marked | null) =>
    actor ? applyRoundPassive(actor, battle ?? { round: 0 }) : null,
  consumePositiveEnergyShell: (target: DuelResource | { resource: DuelResource } | Absent) =>
    consumePositiveEnergyShell(
      target && 'resource' in target ? target.resource : (target ?? readResource(null)),
    ),
  resolveClosedDomainSpecialEvasion(profile: unknown, defender: unknown, battle?: ClosedDomainBattle | null) {
    const { id, barrierType, domainType, type, domainClass, domainScript } = recordOf(profile);
    const barrier = buildEvidenceText(
      barrierType,
      domainType,
      type,
      domainClass,
      recordOf(domainScript).barrierType,
    );
    return resolveClosedDomainSpecialEvasion(
      { id: authoredText(id), barrierType: barrier },
      readResource(defender),
      battle ?? { seed: '', round: 0, randomLog: [] },
    );
  },
});

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskSpecialConstitution: typeof specialConstitution;
  }
}
