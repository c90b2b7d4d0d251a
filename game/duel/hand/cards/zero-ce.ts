// The cards that cost their holder no cursed energy, whatever is printed on them.

import { isFreeFromArsenal } from '../../actions/kinds.ts';
import { copyCard } from '../../card-record.ts';
import { getCostOverride } from '../../constitutions/hooks.ts';
import { buildDuelCharacterCardProfile } from '../../fighters/card-profile.ts';
import type { DuelAction, DuelResource } from '../../types.ts';

/**
 * Compared with the actionId, or with the id where the actionId is empty.
 */
const BODY_ACTION_IDS: ReadonlySet<string> = new Set([
  'zero_ce_domain_bypass',
  'zero_ce_entry',
  'sure_hit_bypass_counter',
  'cursed_tool_combo',
  'barrier_boundary_break',
]);
/**
 * Tested against the fighter's id and name in one string, whatever the case of the letters.
 */
const ZERO_CE_NAME =
  /零咒力|zero_ce|physical_heavenly_restriction|天与咒缚[（(]?肉体强化型|ruvo型|完全体天与/i;

/**
 * Either of the first two reasons frees the card by itself. An override counts only if it is
 * exactly 0; a merely lower price does not. The last reason needs both sides: a card of this kind
 * in the hands of a fighter of this kind.
 */
export function shouldUseZeroCeCost(action: DuelAction, actor: DuelResource): boolean {
  return (
    isFreeFromArsenal(action) ||
    getCostOverride(action, actor) === 0 ||
    (isZeroCeCostAction(action) && isZeroCeActor(actor))
  );
}

/** A copy without a price where the card is free; else the action itself. */
export function withZeroCeCostOverride(action: DuelAction, actor: DuelResource): DuelAction {
  // The very same object must come back here, because getAvailability compares identities to see
  // whether the price was lifted.
  if (!shouldUseZeroCeCost(action, actor)) return action;
  // The other entries of the cost are carried over, and the spread leaves the action's own cost
  // record unchanged.
  const cost = { ...action.cost, flatCe: 0, minCe: 0, ceRatio: 0 };
  return copyCard(action, { cost, costCe: 0, ceCost: 0, zeroCeCostOverride: true });
}

function isZeroCeActor(actor: DuelResource): boolean {
  // One of these signs is enough, and the name is tried only when the profile shows none.
  const { isZeroCe, hasCe, ceLimited } = buildDuelCharacterCardProfile(actor);
  return isZeroCe || !hasCe || ceLimited || ZERO_CE_NAME.test(`${actor.id ?? ''} ${actor.name}`);
}

function isZeroCeCostAction(action: DuelAction): boolean {
  return Boolean(
    BODY_ACTION_IDS.has(action.actionId || action.id) ||
      action.tags?.some(isZeroCeTag) ||
      action.characterHints?.some(isZeroCeTag) ||
      action.requiresZeroCe ||
      action.requirements?.requiresZeroCeBypass,
  );
}

/**
 * The whole tag must match, so 'zero_ce_entry' is not enough as a tag, though it is one of the
 * action ids above.
 */
function isZeroCeTag(tag: string): boolean {
  return tag === 'zero_ce' || tag === '零咒力';
}
