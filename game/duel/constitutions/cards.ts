// The three cards that only a special constitution can play.
import { isRecord, type JsonRecord, listOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { CONSTITUTION_STATUS_IDS, distinctTraits } from '../../character/constitutions.ts';
import { findStatus, putStatus } from '../statuses.ts';
import { turnOf } from '../turns.ts';
import type { DuelAction } from '../types.ts';
import { getSpecialEffectId, type SpecialEffectId } from './actions.ts';
import { type Fighter, lasting, type Marked, marksOf, SHELL_LIMIT, shellLayers } from './marks.ts';

const { SECOND_AWAKENING, POSITIVE_ENERGY_SHELL, FLESH_COLLAPSE } = CONSTITUTION_STATUS_IDS;

export interface SpecialActionResult {
  applied: true;
  effectId: SpecialEffectId;
  status?: string;
  stacks?: number;
  /** The fighter's CE has to be derived again, from a score that grew by this much. */
  recalculateResource?: true;
  cursedEnergyRankDelta?: number;
  techniqueGranted?: string;
  triggerRound?: number;
}

type SpecialAction = (
  actor: Fighter,
  battle: Marked | null | undefined,
) => Omit<SpecialActionResult, 'applied' | 'effectId'>;

const SPECIAL_ACTIONS: Readonly<Record<SpecialEffectId, SpecialAction>> = {
  physical_tyrant_awakening(actor, battle) {
    marksOf(battle, actor).physicalAwakeningUsed = true;
    const status = lasting(SECOND_AWAKENING, '二次觉醒');
    putStatus(actor, { ...status, meleeEvasionBonus: 0.15, incomingHpScale: 0.9 });
    return { status: '二次觉醒' };
  },
  super_vessel_morvane_appeal(actor, battle) {
    marksOf(battle, actor).morvaneAppealUsed = true;
    grantBorrowedTechnique(actor);
    const triggerRound = turnOf(battle) + 5;
    const status = lasting(FLESH_COLLAPSE, `肉体崩坏（${triggerRound}回合起）`);
    putStatus(actor, { ...status, triggerRound, incomingHpScale: 4, outgoingScale: 0.2 });
    return {
      cursedEnergyRankDelta: BORROWED_SCORE,
      techniqueGranted: '凯维斯坦',
      triggerRound,
      recalculateResource: true,
    };
  },
  curse_positive_energy_shell(actor) {
    const stacks = Math.min(SHELL_LIMIT, shellLayers(actor) + 1);
    const status = lasting(POSITIVE_ENERGY_SHELL, '正能量外壳');
    putStatus(actor, { ...status, value: stacks, max: SHELL_LIMIT });
    return { stacks };
  },
};

export function applySpecialAction(
  action: DuelAction | null | undefined,
  actor: Fighter | null | undefined,
  battle?: Marked | null,
): SpecialActionResult | null {
  const effectId = getSpecialEffectId(action);
  if (!actor || !isSpecialEffect(effectId)) return null;
  return { applied: true, effectId, ...SPECIAL_ACTIONS[effectId](actor, battle) };
}

const isSpecialEffect = (id: string): id is SpecialEffectId => Object.hasOwn(SPECIAL_ACTIONS, id);

const BORROWED_SCORE = 3;

/** The curse king lends his technique to every record that tells of the fighter. */
function grantBorrowedTechnique(actor: Fighter): void {
  const raised = new Set<JsonRecord>();
  for (const profile of new Set([actor, actor.characterCardProfile, actor.profile])) {
    if (!isRecord(profile)) continue;
    const raw = isRecord(profile.raw) ? profile.raw : {};
    profile.raw = raw;
    // Profiles often share one record of scores.
    if (!raised.has(raw))
      raw.cursedEnergyScore = Math.min(12, toNumber(raw.cursedEnergyScore) + BORROWED_SCORE);
    raised.add(raw);
    for (const [field, additions] of BORROWED_FACTS)
      profile[field] = distinctTraits([...listOf(profile[field]), ...additions]);
    profile.hasInnateTechnique = true;
    profile.hasDomainAccess = true;
    profile.domainProfile ||= '凯维斯坦';
  }
}

const BORROWED_FACTS = [
  ['traits', ['摩沃恩', '汀瑞坎', '凯维斯坦', 'shrine']],
  ['techniqueFamilies', ['shrine']],
  ['advancedTechniques', ['领域展开', '凯维斯坦']],
  ['specialHandTags', ['shrine']],
  ['explicitSpecialHandTags', ['shrine']],
] as const;

/** One layer stops one purification that would have ended a cursed spirit. */
export function consumePositiveEnergyShell(target: (Fighter & { resource?: Fighter }) | null | undefined): {
  consumed: boolean;
  remaining: number;
} {
  const resource = target?.resource ?? target;
  const shell = findStatus(resource, POSITIVE_ENERGY_SHELL);
  if (!resource || !shell || toNumber(shell.value) <= 0) return { consumed: false, remaining: 0 };
  const remaining = Math.max(0, toNumber(shell.value) - 1);
  shell.value = remaining;
  if (remaining === 0)
    resource.statusEffects = resource.statusEffects?.filter((status) => status !== shell) ?? [];
  return { consumed: true, remaining };
}
