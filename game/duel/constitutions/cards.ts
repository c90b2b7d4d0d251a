// The three cards that only a special constitution can play.

import { distinct } from '../../base/lists.ts';
import { CONSTITUTION_STATUS_IDS } from '../../character/constitutions.ts';
import { forgetFighter } from '../fighter-memory.ts';
import { findStatus, putStatus, type StatusHolder } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelAction, DuelResource } from '../types.ts';
import { getSpecialEffectId, type SpecialEffectId } from './actions.ts';
import { lasting, type Marked, marksOf, SHELL_LIMIT, shellLayers } from './marks.ts';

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

/**
 * What a handler reports beyond the two fields that applySpecialAction adds for all of them. Its
 * real work is done on the actor and the battle's marks.
 */
type SpecialAction = (
  actor: DuelResource,
  battle: Marked,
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
    // Played in turn 3, this gives 8. The status is put on at once and carries the round with it,
    // in its label as well as in its own field.
    const triggerRound = getDuelActionTurnNumber(battle) + 5;
    const status = lasting(FLESH_COLLAPSE, `肉体崩坏（${triggerRound}回合起）`);
    putStatus(actor, { ...status, triggerRound, incomingHpScale: 4, outgoingScale: 0.2 });
    // The handler raises only the score in the profile. The flag leaves deriving the CE to the
    // caller.
    return {
      cursedEnergyRankDelta: BORROWED_SCORE,
      techniqueGranted: '凯维斯坦',
      triggerRound,
      recalculateResource: true,
    };
  },
  curse_positive_energy_shell(actor) {
    // The new total is stored, not the increment. At the limit the count stays where it is, and
    // the card still reports as applied.
    const stacks = Math.min(SHELL_LIMIT, shellLayers(actor) + 1);
    const status = lasting(POSITIVE_ENERGY_SHELL, '正能量外壳');
    putStatus(actor, { ...status, value: stacks, max: SHELL_LIMIT });
    return { stacks };
  },
};

/**
 * Null means that the action is no special card and nothing was touched. Otherwise the handler has
 * already changed the actor, so call it once for each play.
 */
export function applySpecialAction(
  action: DuelAction,
  actor: DuelResource,
  battle: Marked,
): SpecialActionResult | null {
  const effectId = getSpecialEffectId(action);
  if (!isSpecialEffect(effectId)) return null;
  return { applied: true, effectId, ...SPECIAL_ACTIONS[effectId](actor, battle) };
}

/**
 * Own keys only, so an id such as toString, which every object inherits, is not taken for a
 * handler.
 */
const isSpecialEffect = (id: string): id is SpecialEffectId => Object.hasOwn(SPECIAL_ACTIONS, id);

const BORROWED_SCORE = 3;

/** The curse king lends his technique. Scores and lists may be shared with the card, so they are replaced. */
function grantBorrowedTechnique(actor: DuelResource): void {
  const profile = actor.characterCardProfile;
  // Capped at 12: a score of 7 becomes 10, and one of 10 becomes 12.
  const cursedEnergyScore = Math.min(12, profile.raw.cursedEnergyScore + BORROWED_SCORE);
  profile.raw = { ...profile.raw, cursedEnergyScore };
  for (const [field, additions] of BORROWED_FACTS)
    profile[field] = distinct([...(profile[field] ?? []), ...additions]);
  // Fighter and profile each carry these lists, so both get the tag; adding it to one alone would
  // leave them disagreeing.
  for (const holder of [actor, profile])
    for (const field of ['specialHandTags', 'explicitSpecialHandTags'] as const)
      holder[field] = distinct([...holder[field], 'shrine']);
  profile.hasInnateTechnique = true;
  profile.hasDomainAccess = true;
  // A domain that the fighter already has keeps its name.
  profile.domainProfile ||= '凯维斯坦';
  // Stands last, when every field of the profile has its new value.
  forgetFighter(profile);
}

const BORROWED_FACTS = [
  ['traits', ['摩沃恩', '汀瑞坎', '凯维斯坦', 'shrine']],
  ['techniqueFamilies', ['shrine']],
  ['advancedTechniques', ['领域展开', '凯维斯坦']],
] as const;

/** One layer stops one purification that would have ended a cursed spirit. */
export function consumePositiveEnergyShell(resource: StatusHolder): { consumed: boolean; remaining: number } {
  // With two layers, the first call lowers the value in place and reports 1 remaining. The second
  // reports 0 and takes the status off by assigning a new list, so a reference to the old list
  // still shows it. Without a shell nothing changes.
  const shell = findStatus(resource, POSITIVE_ENERGY_SHELL);
  const layers = shellLayers(resource);
  if (!shell || layers <= 0) return { consumed: false, remaining: 0 };
  const remaining = Math.max(0, layers - 1);
  shell.value = remaining;
  if (remaining === 0) resource.statusEffects = resource.statusEffects.filter((status) => status !== shell);
  return { consumed: true, remaining };
}
