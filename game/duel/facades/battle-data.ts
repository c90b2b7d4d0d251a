// The battle data layer, published for everybody who plays or shows a card.

import { isRecord, recordOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { authoredText } from '../authored.ts';
import {
  getBattleEfficiencyCostMultiplier,
  getBattleEfficiencyCostPerPoint,
  resolveBattleCardCeCost,
} from '../battle-cards/ce-cost.ts';
import type { CardScaling } from '../battle-cards/coefficients.ts';
import { getBattleCardCoreWeights } from '../battle-cards/core-weights.ts';
import {
  buildBattleCardEffectDescription,
  buildBattleCardSettlementDescription,
  resolveBattleCardEffect,
} from '../battle-cards/descriptions.ts';
import { resolveBattleCardDomainActionRuntime } from '../battle-cards/domain-actions.ts';
import { buildBattleDomainRuntimeProfiles } from '../battle-cards/domain-profiles.ts';
import { loadBattleData } from '../battle-cards/loading.ts';
import { calculateBattleTargetMitigation, type MitigationOptions } from '../battle-cards/mitigation.ts';
import {
  type CandidateOptions,
  type CardHolder,
  getBattleCardCandidates,
  getBattleCardMatchTags,
} from '../battle-cards/ownership.ts';
import { normalizeBattlePreviewContext } from '../battle-cards/preview-context.ts';
import { calculateBattleCardSettlement, type SettlementOptions } from '../battle-cards/settlement.ts';
import { resolveBattleCardSummonRuntime } from '../battle-cards/summons.ts';
import { validateBattleData } from '../battle-cards/validation.ts';
import { textsOf } from '../cards/reading.ts';
import type { DuelAction } from '../types.ts';
import { type Absent, ofCard, ofCardAndFighter, readCard, readFighter } from './door.ts';

/**
 * Publishes the battle card rules as one object whose entries take loosely typed cards, fighters
 * and options. Wrapped entries pass those values through the door readers first, and settlement,
 * mitigation and candidate lookups turn null options into an empty object. Other entries are the
 * imported functions themselves, so they receive exactly what the caller gave. The freeze is
 * shallow: it keeps entries from being replaced or added, nothing deeper.
 */
export const battleDataDirect = Object.freeze({
  loadBattleData,
  // A character that isRecord rejects, or battle data without a cards array, gives an empty list
  // before the rule is reached. Only the cards array is handed on, so other fields of the battle
  // data never influence the choice.
  getBattleCardCandidates: <Card extends DuelAction>(
    battleData: { readonly cards?: readonly Card[] | null } | Absent,
    character: unknown,
    options?: CandidateOptions | null,
  ): Card[] =>
    isRecord(character) && Array.isArray(battleData?.cards)
      ? getBattleCardCandidates<Card>({ cards: battleData.cards }, readCardHolder(character), options ?? {})
      : [],
  getBattleCardMatchTags: ofCard(getBattleCardMatchTags),
  getBattleCardCoreWeights: ofCard(getBattleCardCoreWeights),
  // The call inside reaches the imported function, not this method, because a method name creates
  // no binding in its own body. The check looks at the raw value before readCard, so null,
  // undefined, 0 or an empty string throws here.
  resolveBattleCardEffect(card: unknown) {
    if (!card) throw new Error('resolveBattleCardEffect requires card');
    return resolveBattleCardEffect(readCard(card));
  },
  resolveBattleCardSummonRuntime: ofCard(resolveBattleCardSummonRuntime),
  resolveBattleCardCeCost: ofCardAndFighter(resolveBattleCardCeCost),
  buildBattleCardEffectDescription: ofCard(buildBattleCardEffectDescription),
  buildBattleCardSettlementDescription: betweenFighters(buildBattleCardSettlementDescription),
  getBattleEfficiencyCostPerPoint,
  getBattleEfficiencyCostMultiplier: (fighter: unknown, scaling?: CardScaling): number =>
    getBattleEfficiencyCostMultiplier(readFighter(fighter), scaling),
  normalizeBattlePreviewContext,
  calculateBattleCardSettlement: betweenFighters(calculateBattleCardSettlement),
  calculateBattleTargetMitigation: (amount: unknown, target?: unknown, options?: MitigationOptions | null) =>
    calculateBattleTargetMitigation(toNumber(amount), readFighter(target), options ?? {}),
  buildBattleDomainRuntimeProfiles,
  resolveBattleCardDomainActionRuntime: ofCard(resolveBattleCardDomainActionRuntime),
  validateBattleData,
});

/**
 * The parameter list is borrowed from calculateBattleCardSettlement, so a rule wrapped here has to
 * accept that same card, actor, opponent and options. It must stay a hoisted function declaration,
 * since the object above calls it while the module loads.
 */
function betweenFighters<Result>(
  rule: (...values: Parameters<typeof calculateBattleCardSettlement>) => Result,
) {
  return (card: unknown, actor?: unknown, opponent?: unknown, options?: SettlementOptions | null): Result =>
    rule(readCard(card), readFighter(actor), readFighter(opponent), options ?? {});
}

/** What a character says of itself, or its profile does. */
function readCardHolder(value: unknown): CardHolder {
  const character = recordOf(value);
  const profile = recordOf(character.profile);
  // The candidates are joined with commas into a single id text. If textsOf keeps "hero" and
  // "hero-profile", the holder's id is "hero,hero-profile"; with nothing kept it is empty. No
  // duplicates are removed at this step.
  const ids = [character.id, character.characterId, character.profileId, profile.id, profile.characterId];
  const { hasDomainAccess } = recordOf(character.flags);
  // For the domain the first truthy source wins, so an empty domainId on the character falls
  // through to its profile. The access flag is copied only when it is a real boolean: false
  // survives as an explicit no, while a missing value or the text "true" leaves flags empty.
  return {
    id: textsOf(ids).join(),
    domainId: authoredText(
      character.domainId || profile.domainId || recordOf(character.domain).id || character.domainProfileId,
    ),
    cardTags: [character.cardTags, profile.cardTags].flatMap(textsOf),
    flags: typeof hasDomainAccess === 'boolean' ? { hasDomainAccess } : {},
  };
}

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskBattleDataDirect: typeof battleDataDirect;
  }
}
