// What special constitutions do in a duel: the marks with which a body enters it, what its cards cost and may do,
// how it evades and heals. Each hook reads the constitution from the fighter itself.

import { roundStored } from '../../base/numbers.ts';
import { hashText } from '../../base/random.ts';
import {
  CONSTITUTION_STATUS_IDS,
  type ConstitutionId,
  getConstitutionIds,
  has,
} from '../../character/constitutions.ts';
import { copyCard } from '../card-record.ts';
import { findStatus, putStatus, type StatusHolder } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DomainProfile,
  DuelAction,
  DuelBattle,
  DuelCharacterProfile,
  DuelResource,
  HeldCard,
  SpecialConstitutionMarks,
  Verdict,
} from '../types.ts';
import {
  getSpecialEffectId,
  isCursedTechniqueAction,
  isCursedToolAction,
  isMeleeAction,
  type SpecialEffectId,
} from './actions.ts';
import { lasting, type Marked, marksOf, SHELL_LIMIT, shellLayers } from './marks.ts';

const {
  ZERO_CE_BODY,
  WEAPON_MASTERY,
  TYRANT_INSTINCT,
  SECOND_AWAKENING,
  FOUR_ARMS,
  CURSE_BODY_REGEN,
  FLESH_COLLAPSE,
} = CONSTITUTION_STATUS_IDS;

export function initializeResource<Body extends StatusHolder & Pick<DuelResource, 'specialConstitutions'>>(
  resource: Body,
  profile: DuelCharacterProfile,
): Body {
  const found = getConstitutionIds(profile, resource);
  resource.specialConstitutions = found;
  if (found.includes('physical_heavenly_restriction')) {
    Object.assign(resource, { isZeroCe: true, hasCe: false, ce: 0, maxCe: 0, ceRegen: 0, regenRatio: 0 });
    putStatus(resource, {
      ...lasting(ZERO_CE_BODY, '零咒力之躯'),
      techniqueEvasionBonus: 0.15,
      closedDomainSpecialEvasion: 0.12,
    });
    putStatus(resource, { ...lasting(WEAPON_MASTERY, '诸武皆通'), cursedToolDamageScale: 1.35 });
    putStatus(resource, { ...lasting(TYRANT_INSTINCT, '暴君直觉'), meleeHitRateBonus: 0.1 });
  }
  if (found.includes('four_arms'))
    putStatus(resource, { ...lasting(FOUR_ARMS, '两面四臂'), actionSelectionBonus: 1 });
  if (found.includes('curse_spirit_body')) putStatus(resource, lasting(CURSE_BODY_REGEN, '咒灵躯体恢复'));
  return resource;
}

export function getSelectionBonus(actor: DuelResource): number {
  return isBornWith(actor, 'four_arms') ? 1 : 0;
}

/** Asked for every card, so what was found when the body entered the duel answers. */
function isBornWith(fighter: DuelResource, id: ConstitutionId): boolean {
  return fighter.specialConstitutions?.includes(id) ?? has(fighter, id);
}

/** What the action costs this body instead of its price; null leaves the price as it is. */
export function getCostOverride(action: DuelAction, actor: DuelResource): number | null {
  if (getSpecialEffectId(action) === 'curse_positive_energy_shell')
    return roundStored(Math.max(0, actor.maxCe) * 0.2, 1);
  return isRestricted({ actor }) && isFreeWithoutEnergy(action) ? 0 : null;
}

/** Tools and blows: a body without cursed energy pays nothing for them, whatever is printed there. */
export function isFreeWithoutEnergy(action: DuelAction): boolean {
  return isCursedToolAction(action) || isMeleeAction(action);
}

interface Request {
  action: DuelAction;
  actor: DuelResource;
  marks: SpecialConstitutionMarks;
}

const isRestricted = ({ actor }: Pick<Request, 'actor'>): boolean =>
  isBornWith(actor, 'physical_heavenly_restriction');
/** A team with cursed energy may still have somebody in it who was born without. */
const hasRestrictedMember = ({ actor }: Request): boolean =>
  actor.characterCardProfile.teamMembers?.some((member) => has(member, 'physical_heavenly_restriction')) ===
  true;
const isHalfDown = ({ actor }: Request): boolean => actor.maxHp > 0 && actor.hp / actor.maxHp <= 0.5;

/** The first that is true refuses the action, in its words. One without an effect speaks of every action. */
const REFUSALS: readonly {
  effect?: SpecialEffectId;
  isRefused: (request: Request) => boolean;
  reason: string;
}[] = [
  {
    isRefused: (request) => isRestricted(request) && isCursedTechniqueAction(request.action),
    reason: '零咒力之躯无法使用咒力或生得术式',
  },
  {
    effect: 'physical_tyrant_awakening',
    isRefused: (request) => !isRestricted(request) && !hasRestrictedMember(request),
    reason: '需要天与咒缚（肉体强化型）',
  },
  {
    effect: 'physical_tyrant_awakening',
    isRefused: ({ marks }) => marks.physicalAwakeningUsed === true,
    reason: '本场已经觉醒',
  },
  {
    effect: 'physical_tyrant_awakening',
    isRefused: (request) => !isHalfDown(request),
    reason: '体势降至50%或以下时才能觉醒',
  },
  {
    effect: 'super_vessel_morvane_appeal',
    isRefused: ({ actor }) => !isBornWith(actor, 'super_incarnated_vessel'),
    reason: '需要超级受肉体',
  },
  {
    effect: 'super_vessel_morvane_appeal',
    isRefused: isRestricted,
    reason: '零咒力硬锁阻止受肉术式接管',
  },
  {
    effect: 'super_vessel_morvane_appeal',
    isRefused: ({ marks }) => marks.morvaneAppealUsed === true,
    reason: '本场已经呼唤过摩沃恩',
  },
  {
    effect: 'curse_positive_energy_shell',
    isRefused: ({ actor }) => !isBornWith(actor, 'curse_spirit_body'),
    reason: '需要咒灵之躯',
  },
  {
    effect: 'curse_positive_energy_shell',
    isRefused: ({ actor }) => shellLayers(actor) >= SHELL_LIMIT,
    reason: '正能量外壳已达2层',
  },
];

export function getActionAvailability(action: DuelAction, actor: DuelResource, battle: Marked): Verdict {
  const effectId = getSpecialEffectId(action);
  const request = { action, actor, marks: marksOf(battle, actor) };
  const refusal = REFUSALS.find(
    ({ effect, isRefused }) => (effect === undefined || effect === effectId) && isRefused(request),
  );
  return { available: !refusal, reason: refusal?.reason ?? '' };
}

/** A changed copy, marked so that it is changed only once. */
export function applyActionPatch(action: HeldCard, actor: DuelResource): HeldCard {
  if (action.specialConstitutionPatched) return action;
  const patched: DuelAction = copyCard(action, {
    effects: { ...action.effects },
    specialConstitutionPatched: true,
  });
  if (!isRestricted({ actor })) return patched;
  if (isCursedToolAction(action))
    patched.effects = {
      ...action.effects,
      damageScale: roundStored((action.effects?.damageScale ?? 1) * 1.35, 4),
    };
  if (isMeleeAction(action)) patched.hitRateModifier = roundStored((action.hitRateModifier ?? 0) + 0.1, 4);
  return patched;
}

export function getConditionalEvasionBonus(
  action: DuelAction,
  defender: DuelResource,
): { bonus: number; reasons: string[] } {
  const reasons: string[] = [];
  if (isCursedTechniqueAction(action) && isBornWith(defender, 'physical_heavenly_restriction'))
    reasons.push('零咒力之躯');
  if (isMeleeAction(action) && findStatus(defender, SECOND_AWAKENING)) reasons.push('二次觉醒');
  return { bonus: roundStored(reasons.length * 0.15, 4), reasons };
}

/** The body of a cursed spirit closes its wounds. */
export function applyRoundPassive(
  actor: DuelResource,
  battle: Marked,
): { applied: boolean; amount: number; formulaAmount: number } | null {
  const { hp } = actor;
  if (hp <= 0 || !isBornWith(actor, 'curse_spirit_body')) return null;
  const { cursedEnergyScore, controlScore, efficiencyScore } = actor.characterCardProfile.raw;
  const amount = Math.max(0, cursedEnergyScore * 0.5 + controlScore * 0.2 + efficiencyScore * 0.3);
  // Whoever stands above the maximum is not brought down to it by healing.
  const healed = Math.max(hp, Math.min(actor.maxHp, hp + amount));
  actor.hp = roundStored(healed, 1);
  const gained = roundStored(actor.hp - hp, 1);
  const collapse = findStatus(actor, FLESH_COLLAPSE);
  if (collapse) {
    const left = Math.max(0, (collapse.triggerRound ?? 0) - getDuelActionTurnNumber(battle));
    collapse.label = left === 0 ? '肉体崩坏' : `肉体崩坏（剩余${left}回合）`;
  }
  return { applied: gained > 0, amount: gained, formulaAmount: roundStored(amount, 1) };
}

const CLOSED = /closed|封[闭閉]|[闭閉]合/i;
const CLOSED_DOMAIN_EVASION = 0.12;

/** A closed domain may not find a body without cursed energy. Peers that play the same battle roll alike. */
export function resolveClosedDomainSpecialEvasion(
  domain: EnclosingDomain,
  defender: DuelResource,
  battle: ClosedDomainBattle,
): { checked: boolean; evaded: boolean; chance: number; roll: number } {
  const barrier = [domain.barrierType, domain.domainClass, domain.domainScript?.barrierType].join(' ');
  if (!CLOSED.test(barrier) || !isBornWith(defender, 'physical_heavenly_restriction'))
    return { checked: false, evaded: false, chance: 0, roll: 1 };
  const counter = (battle.specialConstitutionRandomCounter ?? 0) + 1;
  battle.specialConstitutionRandomCounter = counter;
  const parts = [battle.seed, battle.round, domain.id, defender.side, counter];
  const exactRoll = hashText(parts.filter(Boolean).join('|')) / 2 ** 32;
  const roll = roundStored(exactRoll, 8);
  battle.randomLog.push({ label: '零咒力之躯·领域特效规避', value: roll });
  return { checked: true, evaded: exactRoll < CLOSED_DOMAIN_EVASION, chance: CLOSED_DOMAIN_EVASION, roll };
}

export interface EnclosingDomain extends Partial<Pick<DomainProfile, 'id' | 'domainClass' | 'domainScript'>> {
  barrierType?: string;
}

export type ClosedDomainBattle = Pick<
  DuelBattle,
  'seed' | 'round' | 'randomLog' | 'specialConstitutionRandomCounter'
>;
