// An action becomes a card of a hand: with its price, its verdict, and a few words for the player.

import { distinct } from '../../../base/lists.ts';
import { oncePerRecord } from '../../../base/remember.ts';
import { copyCard } from '../../card-record.ts';
import { isCandidateSelected } from '../../field/hands.ts';
import type {
  DuelAction,
  DuelBattle,
  DuelEffects,
  DuelSide,
  HandCandidate,
  HeldCard,
  Verdict,
} from '../../types.ts';
import { describeApCost, getDuelActionApCost, getDuelApState } from '../state/action-points.ts';

/**
 * The price travels with the verdict, so a refused card can still show what it would cost.
 */
export interface PricedVerdict extends Verdict {
  costCe: number;
}

export function toHandCandidate(
  action: HeldCard,
  verdict: PricedVerdict,
  battle: DuelBattle,
  side: DuelSide,
): HandCandidate {
  const apCost = getDuelActionApCost(action);
  const legacyAp = describeApCost(apCost, getDuelApState(battle, side));
  // Being picked overrides the gate: a card that the verdict allows is still unavailable once
  // selected, and "already selected" then replaces whatever reason the verdict gave.
  const selected = isCandidateSelected(battle, side, action.id);
  const available = verdict.available && !selected;
  const refusal = selected ? '已选择' : verdict.reason || '不可用';
  const unselected = available ? 'available' : 'blocked';
  // The card is a copy of the action with the hand's fields laid over it, while the action itself
  // goes along unchanged underneath. Readers that unwrap the card therefore see none of the fields
  // added here.
  return copyCard(action, {
    action,
    actionId: action.id,
    apCost,
    ceCost: verdict.costCe,
    costCe: verdict.costCe,
    available,
    unavailableReason: available ? '' : refusal,
    riskLabel: action.riskLabel || action.risk || '风险未知',
    effectText: createEffectText(action),
    tags: createTags(action),
    source: 'existing-action-pool',
    status: 'CANDIDATE',
    selected,
    selectionStatus: selected ? 'selected' : unselected,
    legacyAp,
  });
}

/**
 * Labels appear in this order. Plain amounts count when they are not zero, negative ones included;
 * scales go through isScaled, since a scale of 1 is truthy and yet changes nothing.
 */
const EFFECT_LABELS: readonly (readonly [label: string, holds: (effects: DuelEffects) => unknown])[] = [
  ['输出调整', (effects) => isScaled(effects.outgoingScale)],
  ['承伤调整', (effects) => isScaled(effects.incomingHpScale)],
  ['闪避调整', (effects) => effects.evasionBonus],
  ['体势代价', (effects) => effects.selfHpCostRatio || effects.selfHpCostFlat],
  ['稳定度变化', (effects) => effects.stabilityDelta],
  ['领域负荷变化', (effects) => effects.domainLoadDelta || isScaled(effects.domainLoadScale)],
  ['干涉对方领域', (effects) => effects.opponentDomainLoadDelta],
  ['展开领域', (effects) => effects.activateDomain],
  ['解除领域', (effects) => effects.releaseDomain],
];

const listEffectLabels = oncePerRecord((effects: DuelEffects): readonly string[] =>
  EFFECT_LABELS.filter(([, holds]) => holds(effects)).map(([label]) => label),
);

function createEffectText({ effects, exclusiveHandSelection, description }: DuelAction): string {
  // The list is spread into a new array because a label may be pushed below, and the remembered
  // list must not grow with it.
  const labels = effects ? [...listEffectLabels(effects)] : [];
  if (exclusiveHandSelection) labels.push('单独使用');
  // An outgoing scale of 1.2 and a flat HP cost of 3 give "输出调整 / 体势代价". The description is used
  // only when there is no label at all, since an empty list joins to an empty string.
  return labels.join(' / ') || description || '调整本回合咒力节奏';
}

/**
 * 0.8 and 1.2 count; 1, 0 and a missing scale do not.
 */
function isScaled(scale: number | undefined): boolean {
  return Boolean(scale) && scale !== 1;
}

function createTags(action: DuelAction): string[] {
  const { id } = action;
  // Only an activity tactic brings its own tags along. They are copied, as the pushes below would
  // otherwise write into the action's own array.
  const tags = action.type === 'activity_tactic' ? [...(action.tags ?? [])] : [];
  // The most telling word wins: the role, else the class, else plain "domain".
  if (action.domainSpecific) tags.push(action.domainRole || action.domainClass || 'domain');
  if (action.effects?.activateDomain || id.startsWith('domain_')) tags.push('领域');
  if (id === 'residue_reading') tags.push('读解', '稳定');
  if (id === 'ce_compression') tags.push('稳定', '低消耗');
  if (action.risk) tags.push(action.risk);
  // Two of the rules can add the same tag, for instance when a tactic already carries its risk as
  // a tag. A list of one cannot repeat itself.
  return tags.length > 1 ? distinct(tags) : tags;
}
