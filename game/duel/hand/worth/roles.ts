// What a card is for, as far as its type and its words tell.
import { collectDuelActionSearchText, wordTest } from '../../actions/words.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, DuelEffects, HandCard } from '../../types.ts';

const EXPANSION_WORDS = /domain_expand|领域展开|凯维斯坦|瑟拉顿|维斯特哈|赞德洛|佩利索/;
/**
 * The words are sought anywhere within the type, so a longer type that contains one of them fits
 * too.
 */
const FUNCTIONAL_TYPES = /support|resource|defense|counter|summon|maintenance|trial|healing|rct/;

/**
 * An empty cardType gives way to type. Lower case matters because FUNCTIONAL_TYPES is matched with
 * case.
 */
export function getCpuActionType(card: HandCard): string {
  const { cardType, type } = getDuelActionEntry(card);
  return (cardType || type || '').toLowerCase();
}

/** By its id or its effect, whatever its words say. */
export function opensDomain({ id, cardId, effects }: DuelAction): boolean {
  return Boolean(effects?.activateDomain) || id === 'domain_expand' || cardId === 'card_domain_expand';
}

/**
 * Wider than opensDomain: a card whose type or text names an expansion passes without the id or
 * the effect.
 */
export function isDuelCpuDomainExpandAction(card: HandCard): boolean {
  const action = getDuelActionEntry(card);
  return opensDomain(action) || speaksOfExpansion(action);
}

/** It does something beside hitting: summons, keeps up, guards, strengthens or unsettles. */
export function isDuelCpuFunctionalAction(card: HandCard): boolean {
  const { summonSpec, resourceSpec, maintenanceSpec, blimmerathProxySpec, effects } =
    getDuelActionEntry(card);
  // The declared specs and the type are enough by themselves; the effects are looked at last and
  // may be missing.
  return (
    Boolean(summonSpec || resourceSpec || maintenanceSpec || blimmerathProxySpec) ||
    FUNCTIONAL_TYPES.test(getCpuActionType(card)) ||
    (effects !== undefined && changesTheFight(effects))
  );
}

/**
 * An empty status list does not count, and a delta counts with either sign. Scales are neutral at
 * 1, and a missing or 0 incomingHpScale is taken as 1. An outgoing scale of 1.2 counts, as does an
 * incoming one of 0.8.
 */
function changesTheFight(effects: DuelEffects): boolean {
  const { selfStatus, selfStatuses, opponentStatus, opponentStatuses } = effects;
  return Boolean(
    effects.activateDomain ||
      selfStatus ||
      selfStatuses?.length ||
      opponentStatus ||
      opponentStatuses?.length ||
      (effects.outgoingScale || effects.damageScale || 0) > 1 ||
      (effects.incomingHpScale || 1) < 1 ||
      effects.stabilityDelta ||
      effects.opponentStabilityDelta ||
      effects.domainLoadDelta ||
      effects.opponentDomainLoadDelta,
  );
}

/**
 * The type is put in front of the text so that an expansion named only there is found as well.
 */
const speaksOfExpansion = wordTest(
  (action) => `${getCpuActionType(action)} ${collectDuelActionSearchText(action)}`,
  EXPANSION_WORDS,
);
