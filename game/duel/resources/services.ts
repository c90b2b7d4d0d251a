// What the resources ask of the rooms above them.
import type { JsonRecord } from '../../base/json.ts';
import { createLentServices } from '../../registry/lent-services.ts';
import type { DuelBattle, DuelResource } from '../types.ts';

export interface ResourceServices {
  getDuelResourceRules(): JsonRecord | null | undefined;
  duelRankValue(rank: unknown): number;
  /** Whether the fighter can open a true domain. */
  hasDuelDomainAccess(profile: unknown): boolean;
  getCurrentDuelBattle(): DuelBattle | null | undefined;
  getDuelDomainBarrierModifiers(
    profile: JsonRecord,
    actor: DuelResource,
    opponent: DuelResource | null | undefined,
    battle: DuelBattle,
  ): { domainLoadScale?: number };
  applyDuelDomainProfileOnActivation(
    actor: DuelResource,
    opponent: DuelResource | null | undefined,
    battle: DuelBattle,
    context: JsonRecord,
  ): unknown;
  updateDuelDomainTrialContext(battle: DuelBattle, patch: JsonRecord): unknown;
  invalidateDuelActionChoices(battle: DuelBattle): unknown;
  applyDuelStandardDamageToTarget(
    target: JsonRecord,
    amount: number,
    battle: DuelBattle,
    options: JsonRecord,
  ): { applied?: number; damageMitigation?: { incomingBeforeDefense?: number; totalPrevented?: number } };
}

export const RESOURCE_NAMESPACE = 'VeskDuelResource';

const domainProfile = { namespace: 'VeskDuelDomainProfile', through: 'getBinding' } as const;
const ruleSubphase = { namespace: 'VeskDuelRuleSubphase', through: 'getBinding' } as const;
const actions = { namespace: 'VeskDuelActions', through: 'get' } as const;

export const services = createLentServices<ResourceServices>(RESOURCE_NAMESPACE, {
  getDuelResourceRules: null,
  duelRankValue: null,
  hasDuelDomainAccess: null,
  getCurrentDuelBattle: null,
  getDuelDomainBarrierModifiers: domainProfile,
  applyDuelDomainProfileOnActivation: domainProfile,
  updateDuelDomainTrialContext: ruleSubphase,
  invalidateDuelActionChoices: actions,
  applyDuelStandardDamageToTarget: actions,
});
