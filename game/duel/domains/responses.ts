// A domain can be answered. Each fighter has exactly one answer, its best; how much that takes off the domain
// depends on how far the barrier yields to it.
import { withFields } from '../../base/json.ts';
import { clamp } from '../../base/numbers.ts';
import { type DomainAbilities, type DomainFighter, getDomainAbilities } from '../domain-access.ts';
import type {
  BarrierCounterplay,
  DomainBarrier,
  DomainBarrierType,
  DomainResponseId,
  DomainResponseImpact,
  DomainResponseProfile,
  DuelAction,
  DuelBattle,
  DuelResource,
} from '../types.ts';

/** The first cards of the two sides, by which a domain shows before it stands. */
export type AnnouncedActions = Pick<DuelBattle, 'pendingAction' | 'currentAction' | 'cpuAction'>;

export function getDuelDomainResponseProfile(
  fighter: DomainFighter,
  opponent: DuelResource,
  battle: AnnouncedActions,
): DomainResponseProfile {
  return describeResponses(fighter, isDuelOpponentDomainThreat(opponent, battle));
}

export function describeResponses(fighter: DomainFighter, isThreatened: boolean): DomainResponseProfile {
  const abilities = getDomainAbilities(fighter);
  const { hasHighInterference: _untold, ...told } = abilities;
  const best = isThreatened ? findBestAnswer(abilities) : null;
  return withFields(told, { responseTier: best ?? 'none', allowedDomainResponseActions: best ? [best] : [] });
}

/** Whether the fighter can meet a domain head-on. */
export function hasDuelDomainCounterAccess(fighter: DomainFighter): boolean {
  return findBestAnswer(getDomainAbilities(fighter)) === 'domain_clash';
}

export function isDuelOpponentDomainThreat(opponent: DuelResource, battle: AnnouncedActions): boolean {
  if (opponent.domain.active) return true;
  const announced =
    opponent.side === 'left' ? (battle.pendingAction ?? battle.currentAction) : battle.cpuAction;
  return announced ? isDuelDomainActivationAction(announced) : false;
}

export function isDuelDomainActivationAction({ id, effects }: DuelAction): boolean {
  return id === 'domain_expand' || Boolean(effects?.activateDomain);
}

export function getDuelDomainProfileResponseImpact(
  response: DuelAction | null | undefined,
  { barrierType, barrierBehavior }: DomainBarrier,
): DomainResponseImpact {
  const answer = ANSWERS.find(({ id }) => id === response?.id);
  if (!response || !answer) return { effective: false, weakened: false, scale: 1, label: '缺少硬防线' };
  const yielding = Math.max(0.2, barrierBehavior.counterplayModifier[answer.counterplay]);
  return {
    effective: true,
    weakened: true,
    scale: clamp(answer.scale / yielding, 0.22, 0.95),
    label: response.label || answer.id,
    actionId: answer.id,
    barrierType,
    detail: tellImpact(answer, barrierType),
  };
}

interface Answer {
  id: DomainResponseId;
  isOpenTo(abilities: DomainAbilities): boolean;
  counterplay: keyof BarrierCounterplay;
  /** What is left of a domain whose barrier is neutral to it. */
  scale: number;
  /** It wards off the sure hit and nothing else, which against an open domain is not all. */
  onlySureHit?: true;
}

/** Best first. Whoever has none of these can only endure. */
const ANSWERS: readonly Answer[] = [
  {
    id: 'domain_clash',
    isOpenTo: (can) => can.canExpandDomain || can.hasHighInterference,
    counterplay: 'domainClash',
    scale: 0.32,
  },
  {
    id: 'simple_domain_guard',
    isOpenTo: (can) => can.hasSimpleDomain,
    counterplay: 'simpleDomain',
    scale: 0.58,
    onlySureHit: true,
  },
  {
    id: 'hollow_wicker_basket_guard',
    isOpenTo: (can) => can.hasHollowWickerBasket,
    counterplay: 'hollowWickerBasket',
    scale: 0.64,
    onlySureHit: true,
  },
  {
    id: 'falling_blossom_emotion',
    isOpenTo: (can) => can.hasFallingBlossomEmotion,
    counterplay: 'simpleDomain',
    scale: 0.66,
  },
  {
    id: 'zero_ce_domain_bypass',
    isOpenTo: (can) => can.hasZeroCeBypass,
    counterplay: 'zeroCeBypass',
    scale: 0.72,
    onlySureHit: true,
  },
];

/** Best first. */
export function listDomainAnswers(fighter: DomainFighter): DomainResponseId[] {
  const abilities = getDomainAbilities(fighter);
  return ANSWERS.filter((answer) => answer.isOpenTo(abilities)).map(({ id }) => id);
}

function findBestAnswer(abilities: DomainAbilities): DomainResponseId {
  return ANSWERS.find((answer) => answer.isOpenTo(abilities))?.id ?? 'domain_survival_guard';
}

function tellImpact({ onlySureHit }: Answer, barrierType: DomainBarrierType): string {
  if (barrierType === 'open_barrier' && onlySureHit) return '应对削弱必中组件，但未完全消除开放领域压制。';
  if (barrierType === 'rule_barrier') return '应对重点转为阻止或削弱规则子阶段。';
  if (barrierType === 'incomplete_barrier') return '未完成领域结构不稳，应对更容易撬动领域效果。';
  return '领域应对削弱专属领域完整展开。';
}
