// Whoever has a domain always holds the card that opens it, and the CPU opens its own against another's at once.
import { copyCard } from '../../card-record.ts';
import { buildDuelCharacterCardProfile } from '../../fighters/card-profile.ts';
import { getActionId } from '../../hand-card.ts';
import { askScenarios } from '../../scenario.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelBattle, DuelResource, HandCard } from '../../types.ts';
import { getCachedDuelActionPool, wrapActionAsCandidate } from '../cards/offers.ts';
import { isDuelCpuDomainExpandAction, opensDomain } from './roles.ts';

const PRIORITY_SOURCE = 'cpu-domain-priority';

/**
 * A domain that is already open counts, whatever the profile says.
 */
export function hasDuelCpuDomainAccess(fighter: DuelResource): boolean {
  return fighter.domain.active || buildDuelCharacterCardProfile(fighter).hasDomainAccess;
}

/**
 * For the right side alone. The opponent need not have opened a domain: access to one is enough.
 */
export function shouldDuelCpuForceDomainExpansion(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): boolean {
  return (
    actor.side === 'right' &&
    shouldGuaranteeDomainExpandHand(actor, battle) &&
    hasDuelCpuDomainAccess(opponent)
  );
}

/**
 * An open domain settles the matter before any scenario is asked. A scenario that answers false is
 * obeyed, because only null or undefined falls through to the fighter's own access.
 */
export function shouldGuaranteeDomainExpandHand(actor: DuelResource, battle: DuelBattle): boolean {
  if (actor.domain.active) return false;
  return askScenarios((scenario) => scenario.canExpand?.(battle, actor)) ?? hasDuelCpuDomainAccess(actor);
}

/** A new list with the expansion in front. A full hand loses its last card to it; a maximum of 0 is none. */
export function injectGuaranteedDomainExpandCandidate(
  cards: readonly HandCard[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  maxCount = 0,
): HandCard[] {
  const expansion = buildDuelCpuPriorityDomainCandidate(cards, actor, opponent, battle);
  if (!expansion) return [...cards];
  // The filter drops a held copy of the same id, so the expansion does not appear twice. With a
  // maximum of 5, five other cards lose their last one, but five cards that already include the
  // expansion lose none.
  const merged = [expansion, ...cards.filter((card) => getActionId(card) !== getActionId(expansion))];
  // At least one card stays, so even a maximum of 0.4, which rounds to 0, keeps the expansion.
  return maxCount ? merged.slice(0, Math.max(1, Math.round(maxCount))) : merged;
}

/**
 * A held card is preferred and the pool is searched only without one. The held card may qualify by
 * its words alone, while one from the pool must do so by id or effect.
 */
function buildDuelCpuPriorityDomainCandidate(
  cards: readonly HandCard[],
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): HandCard | undefined {
  if (!shouldGuaranteeDomainExpandHand(actor, battle)) return undefined;
  const marks = { domainHand: true, domainPriority: true };
  const held = cards.find(isDuelCpuDomainExpandAction);
  // The copy keeps the source the card came with; the priority source only fills a gap.
  if (held) return copyCard(held, { ...marks, handSource: held.handSource || PRIORITY_SOURCE });

  const action = getCachedDuelActionPool(actor, opponent, battle).find(opensDomain);
  const card = action && wrapActionAsCandidate(action, actor, opponent, battle);
  // Availability is asked only of a card from the pool, so an expansion that cannot be offered now
  // adds nothing.
  if (!card?.available) return undefined;
  return copyCard(card, {
    ...marks,
    handSource: PRIORITY_SOURCE,
    drawnRound: getDuelActionTurnNumber(battle),
  });
}
