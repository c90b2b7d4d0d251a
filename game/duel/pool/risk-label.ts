// The few words on a card that tell how risky it is, here and now.
import { recordOf } from '../../base/json.ts';
import { authoredText } from '../authored.ts';
import { getDuelActionRules } from '../rule-documents.ts';
import { getDuelStatusEffectValue } from '../statuses.ts';
import { getDomainLoadRatio } from '../techniques/situation.ts';
import type { DomainResponseId, DuelResource, HeldCard } from '../types.ts';

/** Above this share of its threshold a domain is about to break. */
export const STRAINED_DOMAIN_LOAD = 0.72;

/**
 * The tests run in order of urgency and the first match ends the search, so moving one changes
 * which warning wins. A strained domain, for example, hides the regeneration warning on the same
 * card.
 */
export function getDuelActionRiskLabel(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
): string {
  const { id, risk, costCe = 0 } = action;
  const suffers = (status: string): boolean => getDuelStatusEffectValue(actor, status) > 0;
  // An unavailable card that carries no reason falls through and is labelled like any other.
  if (!action.available && action.unavailableReason) return action.unavailableReason;
  if (id === 'domain_force_sustain' && getDomainLoadRatio(actor) > STRAINED_DOMAIN_LOAD)
    return '极高风险，可能领域崩解';
  // The limit itself is still fine: with a maxCe of 1000, a price of 80 passes and 81 is warned
  // about.
  if (costCe > 0.08 * actor.maxCe && suffers('ceRegenBlocked')) return '咒力回流断裂，慎用高消耗手法';
  if ((id === 'domain_expand' || id === 'technique_interference') && suffers('techniqueImbalance'))
    return '术式失衡中，风险上升';
  // These labels count only while the opponent's domain is up. Otherwise `domain_clash` and the
  // rest get their ordinary risk text.
  const asAnswer = opponent.domain.active ? ANSWER_LABELS.get(id) : undefined;
  if (asAnswer) return asAnswer;
  return risk ? authoredText(recordOf(getDuelActionRules().riskLabels)[risk]) || risk : '风险未知';
}

const ANSWER_LABELS: ReadonlyMap<string, string> = new Map<DomainResponseId, string>([
  ['domain_clash', '高负荷，对抗领域'],
  ['simple_domain_guard', '防必中，简易领域会磨损'],
  ['hollow_wicker_basket_guard', '防必中，行动受限'],
  ['falling_blossom_emotion', '自动迎击必中'],
  ['zero_ce_domain_bypass', '零咒力必中规避'],
  ['domain_survival_guard', '缺少硬防线，硬扛领域'],
]);
